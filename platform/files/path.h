// Paths keep the system's own form everywhere: "C:\Orvid\Data\Intro.SQX", "\\server\share\…", "\\.\Mavec_0", "COM2".
// They are stored, compared, shown and sent in that form; only this layer turns one into a native path, at the moment
// of opening. Letters and shares lead to folders: C: to "drive_c" in the root, Z: to "/", others as MapDrive says. Each
// component is looked up without regard to case; a new name keeps its spelling. ".." goes up, but never above the
// drive.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

// Where the path lies, whether or not its last component exists yet. Nothing when a folder on the way is missing, the
// letter or share is not mapped, or a name holds what no stored name may hold (a zero byte, "/"); and for devices and
// names without a drive.
std::optional<std::filesystem::path> NativePath(std::string_view path);

// The stored form of a native path, by the same table; for files that a person picked or that arrived on a command
// line.
std::optional<std::string> StoredPath(const std::filesystem::path& native);

// Whether the suite cannot reach a file that others see: its name has letters that the code page lacks.
bool HasForeignName(const std::filesystem::path& native);

// Maps a letter ("D:") or a server's share ("\\north\data") to a native folder for every process of this computer. C:
// and Z: are fixed.
bool MapDrive(std::string_view letterOrShare, const std::filesystem::path& folder);

// Where this person's own shares lie, as "server/share": those that the person signed in to, for as long as the session
// lasts. Paths lead there when nothing else is mapped.
std::filesystem::path PersonalShares();

// "A:" and "B:" where they lead to a folder, and what the person has plugged in: "Z:\media\ann\Films".
std::vector<std::string> RemovableDrives();
void SetMediaFolders(std::vector<std::string> folders);  // where a desktop mounts that; for tests

// Pieces of a stored path. Separators are "\" and, after a drive letter's colon, the colon.
std::string_view FileName(std::string_view path);                  // "Intro.SQX"
std::string_view FolderOf(std::string_view path);                  // without the last "\", except in "C:\"
std::string_view ExtensionOf(std::string_view path);               // ".SQX", or empty
std::string Join(std::string_view folder, std::string_view name);  // exactly one "\" between them

// A name that stays in its folder: not empty, "." or "..", no \ / : * ? " < > | and no control character.
bool IsPlainFileName(std::string_view name);

}  // namespace platform
