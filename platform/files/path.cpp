/*
 * Turns stored paths such as "C:\Orvid\x" into native ones and back. On the way in, a path is cut
 * into a root and names: the root picks a folder, either a fixed one, the target of a link below
 * "drives" or one of the person's own shares, and the names are then looked up from there. On the
 * way back, the drives are gathered and the one whose folder lies deepest above the native path
 * gives the root. MapDrive changes this table by replacing a link on disk, so there is no copy in
 * memory to keep in step.
 */
#include "platform/files/path.h"

#include <algorithm>
#include <climits>
#include <cstdio>
#include <system_error>
#include <vector>

#include <fcntl.h>
#include <mntent.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/files/folder_names.h"
#include "platform/files/native.h"
#include "platform/files/place.h"
#include "platform/files/slow_folders.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

// Compared as plain prefixes, so the slash at the end matters: without it "/mediacenter" would
// count as well.
std::vector<std::string> g_mediaFolders = {"/media/", "/run/media/"};

bool IsLetterPath(std::string_view path) {
    return path.size() >= 2 && path[1] == ':' && UpperChar(path[0]) >= 'A' && UpperChar(path[0]) <= 'Z';
}

// The length of what names a drive or a share, "C:" or "\\north\data"; 0 when the path begins with neither.
size_t RootLength(std::string_view path) {
    if (IsLetterPath(path)) return 2;
    if (!path.starts_with("\\\\")) return 0;
    // In "\\north\data\x" the server ends at 7 and the share at 12, which is the length returned.
    size_t server = std::min(path.find('\\', 2), path.size());
    // "\\.\Mavec_0" ends here, since "." is no plain name, and so does "\\north", which has no
    // share.
    if (server == path.size() || !IsPlainFileName(path.substr(2, server - 2))) return 0;
    size_t end = std::min(path.find('\\', server + 1), path.size());
    return IsPlainFileName(path.substr(server + 1, end - server - 1)) ? end : 0;
}

// Drives other than C: and Z: are symbolic links, "drives/D:" and "drives/NORTH/DATA" in the root.
fs::path DriveLink(std::string_view root) {
    // Capitals make "d:" and "D:" find the same link; "\\north\data" becomes "NORTH/DATA".
    std::string name = ToUtf8(Upper(IsLetterPath(root) ? root : root.substr(2)));
    std::replace(name.begin(), name.end(), '\\', '/');
    return RootFolder("drives") / name;
}

bool IsFixed(std::string_view root) {
    return EqualNoCase(root, "C:") || EqualNoCase(root, "Z:");
}

std::optional<fs::path> FolderBehind(std::string_view root) {
    if (IsFixed(root)) return EqualNoCase(root, "C:") ? RootFolder("drive_c") : fs::path("/");
    // The link of somebody else stays on the way, so that whoever opens something there sees whose it is.
    const fs::path drive = DriveLink(root);
    // Joining with an absolute target drops the parent folder; a relative target counts from where
    // the link lies.
    if (const auto link = ReadLink(AT_FDCWD, drive)) return link->isOthers ? drive : drive.parent_path() / link->target;
    if (IsLetterPath(root)) return std::nullopt;
    const fs::path shares = PersonalShares();
    struct stat status;  // everybody can make folders where it lies
    // lstat doesn't follow a link put under that name, and unless this account owns what is there,
    // the shares lead nowhere.
    if (lstat(shares.parent_path().c_str(), &status) || status.st_uid != geteuid()) return std::nullopt;
    // Here the names are in small letters, while the links in "drives" are in capitals.
    std::string share = ToUtf8(Lower(root.substr(2)));
    std::replace(share.begin(), share.end(), '\\', '/');
    std::error_code error;
    return fs::exists(shares / share, error) ? std::optional(shares / share) : std::nullopt;
}

// The names on the way down, with "." and ".." carried out. ".." above the root stays there.
std::optional<std::vector<std::string_view>> NamesBelowRoot(std::string_view rest) {
    // The system would take these for a separator or the end of the path, and the name would lead
    // somewhere else.
    if (rest.find('/') != rest.npos || rest.find('\0') != rest.npos) return std::nullopt;
    // These are views into the caller's path and must not outlive it.
    std::vector<std::string_view> names;
    while (!rest.empty()) {
        size_t end = std::min(rest.find('\\'), rest.size());
        std::string_view name = rest.substr(0, end);
        // The last name has no separator behind it, and removing more than is left would be
        // undefined.
        rest.remove_prefix(std::min(end + 1, rest.size()));
        if (name == "..") {
            // Worked out on the names alone, so "Missing\..\x" leads to "x" even if there is no
            // "Missing".
            if (!names.empty()) names.pop_back();
        } else if (!name.empty() && name != ".") {
            names.push_back(name);
        }
    }
    return names;
}

// Goes on from the folder that `path` is.
Error Locate(std::string& path, const std::vector<std::string_view>& names) {
    // Most paths are spelled as the disk has them, and one look at the whole tells.
    std::string whole = path;
    for (std::string_view name : names) whole.append("/").append(ToUtf8(name));
    struct stat status;
    // lstat also finds a last name that is a link to nothing.
    if (lstat(whole.c_str(), &status) == 0) return path = std::move(whole), 0;

    // Each name is searched in the folder found so far, so the order counts. After an error `path`
    // holds the part that was found, and FindNativePath hands that on.
    for (std::string spelling; std::string_view name : names) {
        if (const Error error = SpellingIn(path, name, spelling)) return error;
        path.append("/").append(spelling);
    }
    return 0;
}

struct Drive {
    std::string root;  // "C:", "\\\\NORTH\\DATA"
    fs::path folder;
};

// All through which a native path may be reached, and others.
std::vector<Drive> DrivesFor(const fs::path& path) {
    // The fixed drives come first because StoredPath keeps the earlier of two equally deep
    // folders.
    std::vector<Drive> drives = {{"Z:", "/"}, {"C:", RootFolder("drive_c")}};
    const fs::path links = RootFolder("drives");
    std::error_code error;
    constexpr auto kOthersToo = fs::directory_options::skip_permission_denied;
    for (const fs::directory_entry& link : fs::recursive_directory_iterator(links, kOthersToo, error)) {
        std::string root = FromUtf8(link.path().lexically_relative(links).native());
        if (size_t share = root.find('/'); share != root.npos) root.replace(share, 1, "\\").insert(0, "\\\\");
        // The walk also meets server folders such as "NORTH" and unfinished links such as
        // "D:.417", whose root is shorter than the whole name.
        if (RootLength(root) != root.size() || !link.is_symlink()) continue;
        // Both ways in are listed, since FolderBehind answers with the target or, for a link of
        // somebody else, with the link itself.
        drives.push_back({root, fs::read_symlink(link, error)});
        drives.push_back({root, link.path()});
    }
    const fs::path shares = PersonalShares(), own = path.lexically_relative(shares);
    // A path outside the shares begins with ".." here, and one without both server and share is
    // too short to name a drive.
    if (auto share = own.begin(); share != own.end() && *share != ".." && ++share != own.end())
        if (auto server = StoredName(own.begin()->native()), name = StoredName(share->native()); server && name)
            drives.push_back({"\\\\" + *server + "\\" + *name, shares / *own.begin() / *share});
    return drives;
}

}  // namespace

std::optional<fs::path> NativePath(std::string_view path) {
    fs::path native;
    return FindNativePath(path, native) ? std::nullopt : std::optional(native);
}

Error FindNativePath(std::string_view path, fs::path& native) {
    size_t length = RootLength(path);
    if (length == 0) return kErrorPathNotFound;
    // Asked before the first look at the disk, which might wait for a share that is gone.
    if (!MayWaitFor(path)) return kErrorNoAnswer;
    auto names = NamesBelowRoot(path.substr(length));
    auto root = FolderBehind(path.substr(0, length));
    if (!names || !root) return kErrorPathNotFound;
    native = *root;
    if (names->empty()) return 0;
    // Every name is added with a "/" before it, so the root of the system has to start out empty
    // to avoid "//usr".
    std::string found = native == "/" ? std::string() : native.string();
    const Error error = Locate(found, *names);
    native = std::move(found);
    return error;
}

std::optional<std::string> StoredPath(const fs::path& native) {
    std::error_code nowhere;
    // An empty path has no absolute form and ends as an error here.
    const fs::path path = fs::absolute(native, nowhere).lexically_normal();
    if (nowhere) return std::nullopt;

    Drive closest;
    for (Drive& drive : DrivesFor(path)) {
        // Evens out the end: "/mnt/d" and "/mnt/d/" both become "/mnt/d", while "/" stays.
        drive.folder = (drive.folder / "").lexically_normal().parent_path();
        // Compared name by name, so that "/disk" is not taken to be above "/disk2/x".
        const auto end = std::mismatch(drive.folder.begin(), drive.folder.end(), path.begin(), path.end()).first;
        // For "/mnt/d/x", D: at "/mnt/d" wins over Z: at "/" with 6 characters against 1, and the
        // result is "D:\x".
        if (end == drive.folder.end() && drive.folder.native().size() > closest.folder.native().size())
            closest = std::move(drive);
    }
    std::string stored = closest.root;
    for (const fs::path& part : path.lexically_relative(closest.folder)) {
        // The drive's own folder gives ".", and a slash at the end gives an empty part.
        if (part.empty() || part == ".") continue;
        const auto name = StoredName(part.native());
        if (!name) return std::nullopt;
        stored.append("\\").append(*name);
    }
    return stored == closest.root ? stored + '\\' : stored;
}

fs::path PersonalShares() {
    const char* session = getenv("XDG_RUNTIME_DIR");
    // Other accounts can write in "/dev/shm" too, hence the account's number in the name and the
    // look at the owner in FolderBehind. The root in the name keeps the shares of several roots
    // apart.
    const fs::path base = session && *session == '/' ? fs::path(session) : fs::path("/dev/shm");
    return base / Format("orvid-shares-%u-%s", geteuid(), FileNameFor(FromUtf8(RootFolder().string())).c_str()) /
           "network";
}

bool MapDrive(std::string_view letterOrShare, const fs::path& folder) {
    // The root must be the whole text: "D:\" has 3 characters but a root of 2, and is refused.
    if (letterOrShare.empty() || RootLength(letterOrShare) != letterOrShare.size() || IsFixed(letterOrShare))
        return false;
    const fs::path link = DriveLink(letterOrShare);
    std::error_code error;
    fs::create_directories(link.parent_path(), error);
    Place place;
    if (place.FindNative(link, Place::LastLink::Kept) || !place.MayChange()) return false;
    // The new link is made under a name of this process and then moved over the old one, so others
    // see either the former target or the new one, never a gap.
    const Place next = place.Beside(place.Name() + Format(".%d", getpid()));
    // A relative target would later count from the link's folder instead of the current one.
    const fs::path target = fs::absolute(folder).lexically_normal();
    return symlinkat(target.c_str(), next.Folder(), next.Name().c_str()) == 0 && next.MoveTo(place);
}

void SetMediaFolders(std::vector<std::string> folders) {
    g_mediaFolders = std::move(folders);
}

std::vector<std::string> RemovableDrives() {
    std::vector<std::string> drives = {"A:", "B:"};
    std::erase_if(drives, [](const std::string& drive) { return !FolderBehind(drive); });
    FILE* mounts = setmntent("/proc/self/mounts", "re");
    if (!mounts) return drives;
    mntent mount;
    char buffer[2 * PATH_MAX];
    while (getmntent_r(mounts, &mount, buffer, sizeof buffer)) {
        // Both views point into `buffer`, which the next entry overwrites.
        const std::string_view folder = mount.mnt_dir, device = mount.mnt_fsname;
        const auto isAbove = [&](const std::string& media) { return folder.starts_with(media); };
        if (std::ranges::none_of(g_mediaFolders, isAbove)) continue;
        if (!device.starts_with("/dev/")) continue;      // a share, which may not answer
        if (access(mount.mnt_dir, R_OK) != 0) continue;  // somebody else's
        std::string drive = StoredPath(folder).value_or("");
        if (drive.ends_with('\\')) drive.pop_back();  // it has a letter of its own
        // When A: leads to this mount, StoredPath gives "A:\", which has been cut to "A:" and is
        // in the list already.
        if (!drive.empty() && std::ranges::find(drives, drive) == drives.end()) drives.push_back(std::move(drive));
    }
    endmntent(mounts);
    return drives;
}

std::string_view FileName(std::string_view path) {
    size_t last = path.rfind('\\');
    if (last != path.npos) return path.substr(last + 1);
    return IsLetterPath(path) ? path.substr(2) : path;
}

std::string_view FolderOf(std::string_view path) {
    std::string_view folder = path.substr(0, path.size() - FileName(path).size());
    // "C:\" has to keep its separator, because "C:" alone is no longer the same folder in stored
    // form.
    bool isDrive = folder.size() == 3 && IsLetterPath(folder);
    return folder.ends_with('\\') && !isDrive ? folder.substr(0, folder.size() - 1) : folder;
}

std::string_view ExtensionOf(std::string_view path) {
    // Cutting off the folder first keeps the dot in "x.Lib\y" from counting.
    std::string_view name = FileName(path);
    size_t dot = name.rfind('.');
    return dot == name.npos ? std::string_view() : name.substr(dot);
}

std::string Join(std::string_view folder, std::string_view name) {
    while (folder.ends_with('\\')) folder.remove_suffix(1);
    while (name.starts_with('\\')) name.remove_prefix(1);
    return std::string(folder).append("\\").append(name);
}

bool IsPlainFileName(std::string_view name) {
    if (name.empty() || name == "." || name == "..") return false;
    return std::all_of(name.begin(), name.end(), [](char c) {
        // Without the cast, letters such as "\xE4" would be negative where char is signed, and
        // pass for control characters.
        return static_cast<uint8_t>(c) >= ' ' && std::string_view("\\/:*?\"<>|").find(c) == std::string_view::npos;
    });
}

}  // namespace platform
