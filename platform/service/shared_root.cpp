#include "platform/service/shared_root.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstdlib>
#include <iterator>
#include <memory>
#include <string_view>

#include <dirent.h>
#include <fcntl.h>
#include <grp.h>
#include <pwd.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

#include "platform/base/descriptor.h"
#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/files/native.h"
#include "platform/files/place.h"
#include "platform/files/readers.h"
#include "platform/service/opening_notes.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

// All that RootFolder is asked for, and all files there that more than one person writes.
constexpr char kDrive[] = "drive_c";
constexpr const char* kFolders[] = {kDrive, "drives", "lines", "lines.next", "locks", "services", "shared", "sockets"};
constexpr char kUsers[] = "users";  // each with a folder that nobody else can enter
constexpr const char* kFiles[] = {"connected.groups", "ended.groups",  "events.log", "events.old.log",
                                  "missed.groups",    "obeyed.groups", "phonebook",  "received.groups",
                                  "waiting.lists",    "waiting.plays"};
constexpr char kSettings[] = "settings";  // the group changes what its files say, and can't delete them
constexpr char kCallKey[] = "calls.key";  // the administrator's, which the group only reads

struct stat About(const fs::path& path) {
    struct stat about = {};
    lstat(path.c_str(), &about);
    return about;
}

// Lists of rights, as the system keeps them: a version, and entries with a kind, rights, and the number of whom they
// name.
constexpr char kRights[] = "system.posix_acl_access";
constexpr char kRightsOfNew[] = "system.posix_acl_default";
struct Entry {
    uint16_t kind, rights;
    uint32_t number;
};
enum Kind : uint16_t { kOwner = 1, kGroup = 4, kOthers = 0x20 };

// Whatever a program asks for when it makes a file or folder below this one, the group gets the owner's rights, and
// others none.
int GiveToGroup(const fs::path& folder) {
    const struct {
        uint32_t version = 2;
        Entry entries[3] = {{kOwner, 7, UINT32_MAX}, {kGroup, 7, UINT32_MAX}, {kOthers, 0, UINT32_MAX}};
    } list;
    return setxattr(folder.c_str(), kRightsOfNew, &list, sizeof list, 0) ? errno : 0;
}

// Who has given rights to single people has a list, which comes along with the file. The group's are in it then, and
// the mode only tells the most that any of them may have.
int GiveToGroupInList(const fs::path& path, mode_t rights) {
    struct {
        uint32_t version;
        Entry entries[100];
    } list;
    const ssize_t size = getxattr(path.c_str(), kRights, &list, sizeof list);
    const auto end = list.entries + std::max<ssize_t>(0, size - 4) / sizeof(Entry);
    const auto group = std::find_if(list.entries, end, [](const Entry& entry) { return entry.kind == kGroup; });
    if (group == end || group->rights == rights) return 0;
    group->rights = static_cast<uint16_t>(rights);
    return setxattr(path.c_str(), kRights, &list, static_cast<size_t>(size), 0) ? errno : 0;
}

// Most tools that restore files leave that list out.
bool HasRightsOfNew(const fs::path& folder) {
    return getxattr(folder.c_str(), kRightsOfNew, nullptr, 0) > 0;
}

// Without opening the file itself: whoever closes one sets free the locks that SQLite has on it in the same process.
int Give(const fs::path& path, mode_t rights, uid_t owner, gid_t group) {
    const OwnedFd item = OpenRootFile(path, O_PATH);
    if (!item) return errno == ENOENT ? 0 : errno;
    struct stat now;  // an administrator's link is never read, and what has a second name may lie elsewhere
    if (fstat(*item, &now) || !(S_ISDIR(now.st_mode) || (S_ISREG(now.st_mode) && now.st_nlink == 1))) return 0;
    if (now.st_uid == owner && now.st_gid == group && (now.st_mode & 07777) == rights) return 0;
    const fs::path held = PathOfOpen(*item);
    return chown(held.c_str(), owner, group) || chmod(held.c_str(), rights) ? errno : 0;
}

int GiveRightsToGroup(const fs::path& path, const struct stat& now) {
    // Without the owner's right to write a file is marked as read-only, with S_ISUID a folder.
    const bool isFolder = S_ISDIR(now.st_mode);
    const mode_t rights = isFolder ? S_IRWXU : now.st_mode & S_IRWXU;
    const mode_t marks = isFolder ? S_ISGID | (now.st_mode & (S_ISUID | S_ISVTX)) : 0;
    const mode_t shared = rights | rights >> 3 | S_IWGRP | marks;
    const bool isShared = shared == (now.st_mode & 07777);
    if (!isShared && chmod(path.c_str(), shared)) return errno;
    if (now.st_uid != 0)  // root may keep a file from the group, and open it to one of them
        if (int why = GiveToGroupInList(path, shared >> 3 & 7)) return why;
    return !isFolder || (isShared && HasRightsOfNew(path)) ? 0 : GiveToGroup(path);
}

// Others could put a link in the way of a walk by names: it holds what it has found, and never follows one.
template <class Act>
void ForEachIn(const fs::path& held, Act act) {
    const std::unique_ptr<DIR, int (*)(DIR*)> names(opendir(held.c_str()), closedir);
    while (const dirent* entry = names ? readdir(names.get()) : nullptr) {
        const std::string_view name = entry->d_name;
        if (name == "." || name == "..") continue;
        act(OwnedFd(openat(dirfd(names.get()), entry->d_name, O_PATH | O_NOFOLLOW | O_CLOEXEC)));
    }
}

// An item of a root that isn't shared yet, with all that lies in it. Its former owner may be somebody else.
int Share(const OwnedFd& item, uid_t owner, gid_t group) {
    struct stat now;
    if (!item || fstat(*item, &now) || S_ISLNK(now.st_mode)) return 0;
    const fs::path held = PathOfOpen(*item);
    if (chown(held.c_str(), now.st_uid ? now.st_uid : owner, group)) return errno;
    int why = GiveRightsToGroup(held, now);
    if (S_ISDIR(now.st_mode))
        ForEachIn(held, [&](const OwnedFd& below) { why = why ? why : Share(below, owner, group); });
    return why;
}

// What is made in a shared folder is its group's from the start. Whoever moves something there could take it from
// others: also from root, who may have left files in his folder that nobody else is to read.
bool MayBeShared(const struct stat& now, gid_t group) {
    if (now.st_gid == group) return true;
    if (now.st_uid == 0) return S_ISDIR(now.st_mode) || now.st_mode & S_IROTH;
    const passwd* owner = getpwuid(now.st_uid);
    if (!owner) return true;
    std::array<gid_t, 1024> groups;
    int count = groups.size();
    getgrouplist(owner->pw_name, owner->pw_gid, groups.data(), &count);
    const auto end = groups.begin() + std::min<int>(count, groups.size());
    return std::find(groups.begin(), end, group) != end;
}

// What has a second name may lie elsewhere. Where the administrator's link leads, or on another `disk`, there may be
// more than the data of signs. Each folder is held open until all below it is done: were that all that a process may
// open, nobody could tell any more whose a file is.
void ShareWhatCame(const OwnedFd& item, dev_t disk, gid_t group, std::vector<fs::path>& closed, int depth = 0) {
    constexpr int kDeepest = 100;
    struct stat now;
    if (depth > kDeepest || !item || fstat(*item, &now)) return;
    const bool isFolder = S_ISDIR(now.st_mode);
    if (!isFolder && (!S_ISREG(now.st_mode) || now.st_nlink != 1)) return;
    const fs::path held = PathOfOpen(*item);
    const bool isForOperators = !isFolder || now.st_dev == disk || now.st_gid == group || OperatorsHave(now, S_IWOTH);
    if (!isForOperators || !MayBeShared(now, group)) {
        std::error_code error;
        closed.push_back(fs::read_symlink(held, error));
        return;
    }
    if (now.st_gid != group && chown(held.c_str(), now.st_uid, group)) return;
    GiveRightsToGroup(held, now);
    if (isFolder)
        ForEachIn(held, [&](const OwnedFd& below) { ShareWhatCame(below, now.st_dev, group, closed, depth + 1); });
}

void ShareWhatCame(const fs::path& folder, std::vector<fs::path>& closed) {
    constexpr dev_t kNoDisk = 0;
    const struct stat own = About(folder), root = About(RootFolder());
    Place place;
    if (place.FindNative(folder) || place.IsLed()) return;
    ShareWhatCame(OwnedFd(place.Open(O_PATH).Release()), S_ISLNK(own.st_mode) ? kNoDisk : own.st_dev, root.st_gid,
                  closed);
}

int ShareContents(const fs::path& root, uid_t owner, gid_t group) {
    std::error_code error;
    for (const auto& entry : fs::directory_iterator(root, error))
        if (entry.path() != root / kUsers)
            if (int why = Share(OpenRootFile(entry.path(), O_PATH), owner, group)) return why;
    return error.value();
}

// Earlier versions let the members put things into the root itself and among the settings.
void RemoveForeignLinks(const fs::path& folder) {
    std::error_code ignored;
    for (const auto& entry : fs::directory_iterator(folder, ignored))
        if (const struct stat about = About(entry.path()); S_ISLNK(about.st_mode) && about.st_uid != 0)
            unlink(entry.path().c_str());
}

int ShareSettings(const fs::path& folder, uid_t owner, gid_t group) {
    if (!S_ISDIR(About(folder).st_mode)) return 0;
    if (int why = Give(folder, S_ISGID | 0750, owner, group)) return why;
    std::error_code error;
    for (const auto& entry : fs::directory_iterator(folder, error)) {
        if (int why = Give(entry.path(), kFileRights, owner, group)) return why;
    }
    return error.value();
}

// A member could lead the drive to a larger disk. Where all members can write there the link becomes the
// administrator's, which everybody follows.
std::string TakeOverDriveLink(const fs::path& drive, gid_t group) {
    const auto link = ReadLink(AT_FDCWD, drive);
    if (!link || !link->isOthers) return {};
    Place inside;
    struct stat about;
    std::error_code error;
    fs::path folder = link->target;
    if (inside.FindNative(drive / "new") == 0) {
        folder = fs::read_symlink(PathOfOpen(inside.Folder()), error);
        const bool isForAll = inside.MayChange() && fstat(inside.Folder(), &about) == 0 && !(about.st_mode & S_ISVTX);
        const fs::path next = drive.native() + ".next";
        unlink(next.c_str());
        if (isForAll && !error && symlink(folder.c_str(), next.c_str()) == 0 &&
            rename(next.c_str(), drive.c_str()) == 0)
            return {};
    }
    const std::string note =
        "The link " + drive.native() + " to " + QuotedForShell(folder) +
        " was removed, since not every operator can work there. The signs have an empty folder now.\n";
    if (About(folder).st_uid == 0) return note;  // any folder of the system
    return note + "To give them that one:\n" + LinesToOpen(folder, group) + "    mv " + drive.native() + " " +
           drive.native() + ".new\n    ln -sT " + QuotedForShell(folder) + " " + drive.native() +
           "\nThen install again.\n";
}

// Members make folders beside those of others, and whoever finds his own made by somebody else has no settings.
std::string SetAsideFoldersOfOthers(const fs::path& users, gid_t group) {
    std::string notes;
    std::error_code error;
    for (const auto& entry : fs::directory_iterator(users, error)) {
        const std::string name = entry.path().filename();
        const struct stat about = About(entry.path());
        const bool isNumber = name.find_first_not_of("0123456789") == name.npos;
        const auto user = static_cast<uid_t>(std::strtoul(name.c_str(), nullptr, 10));
        if (!isNumber || (S_ISDIR(about.st_mode) && about.st_uid == user)) continue;
        const fs::path aside = SetAside(entry.path());
        if (mkdir(entry.path().c_str(), 0700) == 0) std::ignore = lchown(entry.path().c_str(), user, group);
        notes += "What " + NameOfUser(about.st_uid) + " had put in the place of the settings of " + NameOfUser(user) +
                 " is " + aside.native() + " now.\n";
    }
    return notes;
}

}  // namespace

int ShareWhatCame(uid_t owner, gid_t group, std::vector<fs::path>* closed) {
    const fs::path root = RootFolder();
    const bool hasRightsOfNew = HasRightsOfNew(root);
    if (!hasRightsOfNew && !IsRootShared()) return 0;  // it was replaced, and is to be installed again
    if (int why = Give(root, S_ISGID | 0750, owner, group)) return why;
    if (!hasRightsOfNew)
        if (int why = GiveToGroup(root)) return why;
    std::vector<fs::path> found;
    for (const char* name : kFolders) ShareWhatCame(root / name, found);
    if (closed) *closed = found;
    if (int why = Give(root / kUsers, S_ISVTX | S_ISGID | 0770, owner, group)) return why;
    for (const char* name : kFiles)
        if (int why = Give(root / name, kFileRights, owner, group)) return why;
    if (int why = ShareSettings(root / kSettings, owner, group)) return why;
    return Give(root / kCallKey, 0640, 0, group);
}

int ShareRootFolder(uid_t owner, gid_t group, std::string* notes) {
    const fs::path root = RootFolder(), users = root / kUsers;
    std::string told;
    if (!IsRootShared())
        if (int why = ShareContents(root, owner, group)) return why;
    if (int why = Give(root, S_ISGID | 0750, owner, group)) return why;
    if (!IsRootShared()) return EPERM;  // some disks of other systems don't say that they keep no rights
    told += TakeOverDriveLink(root / kDrive, group);
    RemoveForeignLinks(root);
    RemoveForeignLinks(root / kSettings);

    std::error_code error;
    for (const char* name : kFolders)
        if (mkdir((root / name).c_str(), 0770) == 0 && chown((root / name).c_str(), owner, group)) return errno;
    mkdir(users.c_str(), 0770);
    for (const char* name : kFiles)
        if (!OpenRootFile(root / name, O_WRONLY | O_CREAT | O_EXCL) && errno != EEXIST) return errno;
    std::vector<fs::path> closed;
    if (int why = ShareWhatCame(owner, group, &closed)) return why;
    const fs::path drive = fs::canonical(root / kDrive, error);
    if (!ClosedAbove(drive).empty() && std::ranges::find(closed, drive) == closed.end()) closed.push_back(drive);
    told += NotesOn(closed, group) + SetAsideFoldersOfOthers(users, group);
    if (notes) *notes = told;
    return 0;
}

}  // namespace platform
