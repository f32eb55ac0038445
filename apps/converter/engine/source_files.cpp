/*
 * Tells from names what a file is, which files of a folder are offered, what a sequence will be
 * called and how large a sign is. GetFileKind is the one place that sorts by ending, and
 * FindSourceFiles filters with it. The two functions for signs first step out of a library with
 * SignFolderOf, so both accept the sign's folder or a library in it.
 */
#include "apps/converter/engine/source_files.h"

#include <algorithm>

#include "libs/datafile/file_names.h"
#include "libs/import/picture_kinds.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"

using platform::EqualNoCase;

namespace converter {
namespace {

constexpr std::string_view kSequence = "SQX";

std::string_view WithoutExtension(std::string_view path) {
    // The extension includes its dot, so "Intro.bmp" leaves "Intro".
    return path.substr(0, path.size() - platform::ExtensionOf(path).size());
}

std::string_view SignFolderOf(std::string_view folder) {
    return EqualNoCase(platform::ExtensionOf(folder), ".Lib") ? platform::FolderOf(folder) : folder;
}

}  // namespace

FileKind GetFileKind(std::string_view path) {
    const std::string_view extension = platform::ExtensionOf(path);
    const auto is = [&](std::string_view other) { return EqualNoCase(extension, other); };
    if (is(".AVI")) return FileKind::Film;
    if (is(".SEQ")) return FileKind::OlderSequence;
    return IsPictureName(path) ? FileKind::Picture : FileKind::Unknown;
}

SourceFolder FindSourceFiles(std::string_view folder) {
    SourceFolder found;
    std::vector<platform::FileInfo> entries;
    // No folder gives an empty list without an error.
    if (!folder.empty()) found.error = platform::ReadFolder(folder, entries, &found.foreign);
    const auto isOther = [](std::string_view name) {
        return GetFileKind(name) == FileKind::Unknown && !EqualNoCase(platform::ExtensionOf(name), ".MSG");
    };
    // The same test as for the files, so that nobody is asked to rename a file that is not offered
    // anyway.
    std::erase_if(found.foreign, isOther);
    for (platform::FileInfo& entry : entries)
        if (!entry.isFolder && !isOther(entry.name))
            found.files.push_back({std::move(entry.name), entry.size, entry.writeTime});
    return found;
}

std::string SequenceName(std::string_view fileName) {
    return NameInLibrary(WithoutExtension(fileName)).append(".").append(kSequence);
}

std::string StillSequenceName(std::string_view typed) {
    if (typed.empty()) return "STILL_IMAGES.SQX";
    const bool hasEnding = EqualNoCase(platform::ExtensionOf(typed), ".SQX") || IsPictureName(typed);
    // The added dot is the ending that SequenceName cuts off; without it, " Patrick" would be
    // lost.
    return SequenceName(hasEnding ? typed : std::string(typed) + ".");  // "St. Patrick" has none
}

std::optional<SignSize> GetSignFromFolder(std::string_view folder) {
    const std::string_view sign = platform::FileName(SignFolderOf(folder));
    if (!EqualNoCase(platform::ExtensionOf(sign), ".Sign")) return {};
    // "16x96.Mono1.I.Sign" gives "16", "96", "Mono1", "I" and "Sign"; the first three are used.
    const auto parts = platform::Split(sign, "xX.");
    if (parts.size() < 4) return {};
    const int rows = platform::LeadingInt(parts[0]), columns = platform::LeadingInt(parts[1]);
    // Empty names in the table are passed over, so an empty part of the folder name matches none.
    const auto color =
        std::ranges::find_if(kSignColorNames, [&](const char* name) { return *name && EqualNoCase(name, parts[2]); });
    // The position becomes the colour itself, so the table has to keep the order of
    // tag_LX_SIGN_COLOR.
    const auto index = color - kSignColorNames.begin();
    // Checked while still signed: a negative number would turn into a huge one in the cast below.
    if (rows < 1 || columns < 1 || rows > int{kMaxRows} || columns > int{kMaxColumns} || index >= LX_NO_COLOR)
        return {};
    return SignSize{static_cast<uint32_t>(rows), static_cast<uint32_t>(columns), static_cast<tag_LX_SIGN_COLOR>(index)};
}

std::string GetSignDisplayName(std::string_view folder) {
    return std::string(WithoutExtension(platform::FileName(SignFolderOf(folder))));
}

}  // namespace converter
