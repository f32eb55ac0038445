/*
 * Finds out which file is meant by typed text and whether it is there. LookFor sends text with a
 * backslash to LookForPath, which takes the place from the path itself; a plain name is looked for
 * in the place on show, completed by WithLibrary if a library is missing.
 */
#include "libs/commondlg/files/typed_file.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"

namespace {

TypedFile LookForPath(const FilePlace& typed) {
    const auto native = platform::NativePath(typed.name);
    std::string path = (native ? platform::StoredPath(*native) : std::nullopt).value_or(typed.name);
    // A path without a file name is a folder if it exists. Otherwise it gets the extension on show
    // and is tried as a file.
    if (FilePlace::Parse(path).name.empty()) {
        if (platform::Exists(path)) return {.place = FilePlace::Parse(path), .isFolder = true};
        path += "." + typed.extension;
    }
    const std::string folder(platform::FolderOf(path));
    FilePlace place = FilePlace::Parse(path);
    if (!platform::EqualNoCase(place.Path(), path))  // it lies in no library
        place = {.server = folder, .name = place.name, .extension = place.extension};
    return {.place = place, .exists = platform::MayExist(path), .hasFolder = platform::Exists(folder)};
}

// Without a library it is the usual one.
FilePlace WithLibrary(const FilePlace& place) {
    if (place.LeadsToFiles() || place.signType.empty()) return place;
    FilePlace usual = place;
    usual.library = "Default";
    return usual.LeadsToFiles() && platform::Exists(usual.Folder()) ? usual : place;
}

}  // namespace

bool IsPath(std::string_view typed) {
    return typed.find('\\') != typed.npos;
}

bool HasLetterOrDigit(std::string_view name) {
    // A letter is known by having two cases, so "--" has none.
    return std::ranges::any_of(
        name, [](char c) { return (c >= '0' && c <= '9') || platform::UpperChar(c) != platform::LowerChar(c); });
}

TypedFile LookFor(const FilePlace& typed) {
    if (IsPath(typed.name)) return LookForPath(typed);
    if (!HasLetterOrDigit(typed.name)) return {.place = typed};
    FilePlace place = WithLibrary(typed);
    const bool exists = platform::MayExist(place.Path());
    const std::string_view ending = platform::ExtensionOf(place.name);
    // The name is first tried as typed, so a file "Intro.SQX.SQX" is found before the ending is
    // cut off and "Intro" is tried.
    if (exists || !platform::EqualNoCase(ending, "." + place.extension)) return {.place = place, .exists = exists};
    place.name.resize(place.name.size() - ending.size());  // "Intro.SQX" was typed
    return {.place = place, .exists = platform::MayExist(place.Path())};
}
