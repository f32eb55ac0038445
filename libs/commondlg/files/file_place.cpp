/*
 * Splits a path into its parts, joins them again and keeps the last choice in the user's registry.
 * Parse works from the right end of the path to the left, while Folder and Path build it up from
 * the server. LastPlace and KeepLastPlace go through one table of stored parts, so that what one
 * writes the other reads. The functions at the end check and tidy names that were typed.
 */
#include "libs/commondlg/files/file_place.h"

#include <algorithm>
#include <cstdint>

#include "libs/commondlg/files/file_kinds.h"
#include "libs/datafile/registry_key.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/path.h"

namespace {

constexpr char kLocations[] = "File Locations", kLastChoice[] = "Previous Selection", kTreeWidth[] = "Tree Right Edge";
constexpr char kLastPalette[] = "Previous Palette Selection";

// A part added here is both stored and restored. A changed name no longer finds what was stored
// under the old one.
constexpr struct {
    const char* name;
    std::string FilePlace::*part;
} kStoredParts[] = {
    {"Server", &FilePlace::server},   {"Sign Type", &FilePlace::signType},
    {"Library", &FilePlace::library}, {"File Extension", &FilePlace::extension},
    {"File", &FilePlace::name},
};

// Takes the last folder off the path if it ends so, and gives its name without the ending.
std::string TakeFolder(std::string_view& path, std::string_view ending) {
    std::string_view name = platform::FileName(path);
    // The path is shortened only on a match, so a part that is absent leaves the rest to the next
    // call.
    if (!platform::EqualNoCase(platform::ExtensionOf(name), ending)) return {};
    path = platform::FolderOf(path);
    name.remove_suffix(ending.size());
    return std::string(name);
}

}  // namespace

std::string ServerName(std::string_view folder) {
    // With nothing but backslashes, or nothing at all, the search gives npos, and npos + 1 wraps
    // to 0: the result is empty.
    return std::string(folder.substr(0, folder.find_last_not_of('\\') + 1));
}

FilePlace FilePlace::Parse(std::string_view path) {
    FilePlace place;
    const std::string_view extension = platform::ExtensionOf(path);
    // An extension that FindKind does not know stays on the path, so "C:\ORVID\Data.2026" as a
    // whole becomes the server.
    if (const FileKind* kind = extension.empty() ? nullptr : FindKind(extension.substr(1))) {
        // Takes the spelling of the kind, so "avi" becomes "AVI" and later comparisons may be
        // exact.
        place.extension = kind->extension;
        place.name = TakeFolder(path, extension);
    }
    while (path.ends_with('\\')) path.remove_suffix(1);
    // The order is that of the path from its right end; each call sees what the one before has
    // left.
    place.library = TakeFolder(path, ".Lib");
    place.signType = TakeFolder(path, ".Sign");
    place.server = ServerName(path);
    return place;
}

bool FilePlace::LeadsToFiles() const {
    const FileKind* kind = FindKind(extension);
    // Kinds that lie in the server's own folder must have no sign type chosen; the others need a
    // library.
    return kind && !server.empty() && (kind->isInServer ? signType.empty() : !library.empty());
}

std::string FilePlace::Folder() const {
    std::string folder = server;
    if (!signType.empty()) folder = platform::Join(folder, signType + ".Sign");
    // A library counts only below a sign type; without one the folder ends at the server.
    if (!signType.empty() && !library.empty()) folder = platform::Join(folder, library + ".Lib");
    return folder;
}

std::string FilePlace::Path() const {
    return platform::Join(Folder(), name + "." + extension);
}

FilePlace LastPlace(bool isForPalettes) {
    FilePlace place;
    CLxRegistryKey key;
    // Palettes fall back on the general choice as long as they have no key of their own.
    const bool isOpen = (isForPalettes && key.OpenUserRegistryKey(kLocations, kLastPalette)) ||
                        key.OpenUserRegistryKey(kLocations, kLastChoice);
    if (!isOpen) return place;
    for (const auto& [name, part] : kStoredParts) key.GetRegistryString(name, place.*part);
    return place;
}

void KeepLastPlace(const FilePlace& place) {
    CLxRegistryKey key;
    // The extension decides on the key, so choosing a palette leaves the place of the other files
    // alone.
    if (!key.CreateUserRegistryKey(kLocations, place.extension == "SPX" ? kLastPalette : kLastChoice)) return;
    for (const auto& [name, part] : kStoredParts) key.SetRegistryString(name, place.*part);
}

int LastTreeWidth() {
    CLxRegistryKey key;
    int width = 0;
    key.OpenUserRegistryKey(kLocations, kLastChoice);
    key.GetRegistryDword(kTreeWidth, width);
    return width;
}

void KeepTreeWidth(int width) {
    CLxRegistryKey key;
    if (key.CreateUserRegistryKey(kLocations, kLastChoice)) key.SetRegistryDword(kTreeWidth, width);
}

bool CheckFileName(std::string_view name, std::string_view forbidden) {
    // Without the cast, letters such as \xE9 would be negative where char is signed, and would
    // count as control characters.
    auto isForbidden = [&](char c) { return static_cast<uint8_t>(c) < ' ' || forbidden.find(c) != forbidden.npos; };
    if (std::ranges::none_of(name, isForbidden)) return true;
    std::string text = "A filename cannot contain any of the following characters:\n\t";
    for (char c : forbidden) text.append({c, ' '});
    // Takes off the blank after the last character.
    text.pop_back();
    platform::Ask({text, "Invalid Filename", platform::PromptIcon::Error});
    return false;
}

std::string WithoutEndBlanks(std::string_view name) {
    // A name of blanks only becomes empty, as npos + 1 is 0. Blanks at the front stay.
    return std::string(name.substr(0, name.find_last_not_of(' ') + 1));
}
