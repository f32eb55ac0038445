#include "platform/base/root.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <cerrno>
#include <cstdlib>
#include <map>
#include <memory>
#include <mutex>
#include <optional>

#include <dirent.h>
#include <fcntl.h>
#include <grp.h>
#include <linux/openat2.h>
#include <pwd.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/xattr.h>
#include <unistd.h>

#include "platform/base/descriptor.h"
#include "platform/base/error.h"
#include "platform/base/text.h"

namespace platform {
namespace {

std::mutex g_lock;
std::optional<std::filesystem::path> g_root;
std::atomic<uint32_t> g_number = 0;

constexpr char kComputersOwn[] = "/var/lib/orvid";

// Those below it that are there. Never destroyed: threads that outlive main may still ask.
using Folders = std::map<std::string, std::filesystem::path, std::less<>>;
Folders& KnownFolders() {
    static Folders& folders = *new Folders;
    return folders;
}

struct stat About(const std::filesystem::path& path) {
    struct stat about = {};
    lstat(path.c_str(), &about);
    return about;
}

// All that RootFolder is asked for, and all files there that more than one person writes.
constexpr const char* kFolders[] = {"drive_c", "drives",   "lines",  "lines.next",
                                    "locks",   "services", "shared", "sockets"};
constexpr char kUsers[] = "users";  // each with a folder that nobody else can enter
constexpr const char* kFiles[] = {"connected.groups", "events.log", "events.old.log", "phonebook", "waiting.lists"};
constexpr char kSettings[] = "settings";  // the group changes what its files say, and can't delete them
constexpr char kCallKey[] = "calls.key";  // the administrator's, which the group only reads

// What is made in a shared root inherits its group; that is the sign of one.
bool IsShared(const std::filesystem::path& root) {
    return About(root).st_mode & S_ISGID;
}

std::filesystem::path ChooseRoot() {
    if (const char* root = std::getenv("ORVID_ROOT"); root && *root) {
        const std::filesystem::path folder = std::filesystem::absolute(root);
        return folder.has_filename() ? folder : folder.parent_path();  // shells complete names with a "/"
    }
    if (geteuid() == 0 || IsShared(kComputersOwn)) return kComputersOwn;
    return PersonalFolder("orvid");
}

// Whatever a program asks for when it makes a file or folder below this one, the group gets the owner's rights, and
// others none. The system keeps that as a list of entries: kind, rights, and a number that these don't use.
int GiveToGroup(const std::filesystem::path& folder) {
    struct Entry {
        uint16_t kind, rights;
        uint32_t number;
    };
    enum Kind : uint16_t { kOwner = 1, kGroup = 4, kOthers = 0x20 };
    const struct {
        uint32_t version = 2;
        Entry entries[3] = {{kOwner, 7, UINT32_MAX}, {kGroup, 7, UINT32_MAX}, {kOthers, 0, UINT32_MAX}};
    } list;
    return setxattr(folder.c_str(), "system.posix_acl_default", &list, sizeof list, 0) ? errno : 0;
}

int GiveFile(const std::filesystem::path& path, int flags, mode_t rights, uid_t owner, gid_t group) {
    const OwnedFd file = OpenRootFile(path, flags | O_NONBLOCK);
    if (!file) return errno == ENOENT || errno == ELOOP ? 0 : errno;  // an administrator's link is never read
    struct stat now;
    if (fstat(*file, &now) || now.st_nlink != 1) return 0;  // what has a second name may lie elsewhere
    return fchown(*file, owner, group) || fchmod(*file, rights) ? errno : 0;
}

int GiveRightsToGroup(const std::filesystem::path& path, const struct stat& now) {
    const mode_t rights = now.st_mode & S_IRWXU;  // without the right to write, the file is marked as read-only
    const bool isFolder = S_ISDIR(now.st_mode);
    const mode_t shared = rights | rights >> 3 | S_IWGRP | (isFolder ? S_ISGID : 0) | (now.st_mode & S_ISVTX);
    if (shared == (now.st_mode & 07777)) return 0;
    if (chmod(path.c_str(), shared)) return errno;
    return isFolder ? GiveToGroup(path) : 0;
}

int Share(const std::filesystem::path& path, uid_t owner, gid_t group) {
    const struct stat now = About(path);
    if (S_ISLNK(now.st_mode)) return 0;
    if (lchown(path.c_str(), now.st_uid ? now.st_uid : owner, group)) return errno;
    return GiveRightsToGroup(path, now);
}

// What is made in a shared folder is its group's from the start. Whoever moves something there could take it from
// others.
bool MayBeShared(const struct stat& now, gid_t group) {
    const passwd* owner = now.st_gid == group ? nullptr : getpwuid(now.st_uid);
    if (!owner) return true;
    std::array<gid_t, 1024> groups;
    int count = groups.size();
    getgrouplist(owner->pw_name, owner->pw_gid, groups.data(), &count);
    const auto end = groups.begin() + std::min<int>(count, groups.size());
    return now.st_uid == 0 || std::find(groups.begin(), end, group) != end;
}

// Members could put a link in the way of the walk: it holds what it has found, and never follows one. What has a second
// name may lie elsewhere, and other disks are other people's.
void ShareWhatCame(int folder, gid_t group) {
    const open_how how{O_PATH | O_NOFOLLOW | O_CLOEXEC, 0, RESOLVE_NO_XDEV};
    const std::unique_ptr<DIR, int (*)(DIR*)> names(fdopendir(dup(folder)), closedir);
    while (const dirent* entry = names ? readdir(names.get()) : nullptr) {
        const std::string_view name = entry->d_name;
        if (name == "." || name == "..") continue;
        const OwnedFd item(static_cast<int>(syscall(SYS_openat2, folder, entry->d_name, &how, sizeof how)));
        struct stat now;
        if (!item || fstat(*item, &now)) continue;
        const bool isFolder = S_ISDIR(now.st_mode);
        if (!isFolder && (!S_ISREG(now.st_mode) || now.st_nlink != 1)) continue;
        if (!MayBeShared(now, group)) continue;
        const std::string held = "/proc/self/fd/" + std::to_string(*item);
        if (now.st_gid != group && chown(held.c_str(), now.st_uid, group)) continue;
        GiveRightsToGroup(held, now);
        if (!isFolder) continue;
        if (const OwnedFd below(open(held.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)); below)
            ShareWhatCame(*below, group);
    }
}

}  // namespace

void ShareWhatCame(const std::filesystem::path& folder) {
    const OwnedFd opened(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC));
    struct stat status;
    if (opened && fstat(*opened, &status) == 0) ShareWhatCame(*opened, status.st_gid);
}

std::filesystem::path PersonalFolder(const char* name) {
    const char* home = std::getenv("HOME");
    const passwd* user = home && *home ? nullptr : getpwuid(geteuid());
    if (user) home = user->pw_dir;
    // Never a place where others could have been first.
    return std::filesystem::path(home && *home ? home : "/nonexistent") / ".local/share" / name;
}

std::filesystem::path RootFolder() {
    std::lock_guard guard(g_lock);
    if (!g_root) {
        g_root = ChooseRoot();
        std::error_code ignored;  // whoever opens something there is told
        std::filesystem::create_directories(g_root->parent_path(), ignored);
        mkdir(g_root->c_str(), 0700);
    }
    return *g_root;
}

// Every look at a path asks for one.
std::filesystem::path RootFolder(const char* kind) {
    {
        std::lock_guard guard(g_lock);
        if (const auto known = KnownFolders().find(kind); known != KnownFolders().end()) return known->second;
    }
    std::filesystem::path folder = RootFolder() / kind;
    if (mkdir(folder.c_str(), 0700) == 0)
        chmod(folder.c_str(), FolderRights());
    else if (errno != EEXIST)
        return folder;
    std::lock_guard guard(g_lock);
    if (g_root == folder.parent_path()) KnownFolders().emplace(kind, folder);
    return folder;
}

mode_t FolderRights() {
    return IsRootShared() ? 02770 : 0700;
}

OwnedFd OpenRootFile(const std::filesystem::path& file, int flags) {
    return OwnedFd(open(file.c_str(), flags | O_CLOEXEC | O_NOFOLLOW, kFileRights));
}

// Its members could put links in the way of a walk through a root that is shared already, and it needs none.
static int ShareContents(const std::filesystem::path& root, uid_t owner, gid_t group) {
    std::error_code error;
    std::filesystem::recursive_directory_iterator at(root, error), end;
    for (; !error && at != end; at.increment(error)) {
        if (at->path().parent_path() == root / kUsers)
            at.disable_recursion_pending();
        else if (int why = Share(at->path(), owner, group))
            return why;
    }
    return error.value();
}

// Earlier versions let the members put things into the root itself and among the settings.
static void RemoveForeignLinks(const std::filesystem::path& folder) {
    std::error_code ignored;
    for (const auto& entry : std::filesystem::directory_iterator(folder, ignored))
        if (const struct stat about = About(entry.path()); S_ISLNK(about.st_mode) && about.st_uid != 0)
            unlink(entry.path().c_str());
}

static int ShareSettings(const std::filesystem::path& folder, uid_t owner, gid_t group) {
    if (!S_ISDIR(About(folder).st_mode)) return 0;
    if (chown(folder.c_str(), owner, group) || chmod(folder.c_str(), S_ISGID | 0750)) return errno;
    RemoveForeignLinks(folder);
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(folder, error)) {
        if (!S_ISREG(About(entry.path()).st_mode)) continue;
        if (int why = GiveFile(entry.path(), O_WRONLY, kFileRights, owner, group)) return why;
    }
    return error.value();
}

int ShareRootFolder(uid_t owner, gid_t group) {
    const std::filesystem::path root = RootFolder();
    if (!IsShared(root))
        if (int why = ShareContents(root, owner, group)) return why;
    if (chown(root.c_str(), owner, group) || chmod(root.c_str(), S_ISGID | 0750)) return errno;
    if (int why = GiveToGroup(root)) return why;
    RemoveForeignLinks(root);

    for (const char* name : kFolders)
        if (mkdir((root / name).c_str(), 0770) == 0 && chown((root / name).c_str(), owner, group)) return errno;
    const std::filesystem::path users = root / kUsers;
    mkdir(users.c_str(), 0770);
    if (chown(users.c_str(), owner, group) || chmod(users.c_str(), S_ISVTX | S_ISGID | 0770)) return errno;
    for (const char* name : kFiles)
        if (int why = GiveFile(root / name, O_WRONLY | O_CREAT, kFileRights, owner, group)) return why;
    if (int why = ShareSettings(root / kSettings, owner, group)) return why;
    return GiveFile(root / kCallKey, O_RDONLY, 0640, 0, group);
}

bool IsRootShared() {
    return IsShared(RootFolder());
}

std::string RootRefusal() {
    const std::filesystem::path root = RootFolder();
    if (access(root.c_str(), IsShared(root) ? R_OK | X_OK : R_OK | W_OK | X_OK) == 0) return {};
    const Error why = ErrorFromErrno(errno);
    const struct stat about = About(root);
    const group* operators = about.st_mode & S_ISGID ? getgrgid(about.st_gid) : nullptr;
    if (operators && why == kErrorAccessDenied)
        return Format(
            "Only members of the group \"%s\" operate the signs of this computer.\nOnce its administrator has "
            "added you, log in again.",
            operators->gr_name);
    return Format("The folder \"%s\" cannot be used. %s", FromUtf8(root.string()).c_str(),
                  std::string(Trim(ErrorText(why))).c_str());
}

std::string FileNameFor(std::string_view objectName, size_t longest) {
    std::string name;
    uint64_t hash = 0xCBF29CE484222325;
    for (char c : objectName) {
        bool plain = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_' || c == '-';
        name += plain ? std::string(1, c) : Format("%%%02X", static_cast<uint8_t>(c));
        hash = (hash ^ static_cast<uint8_t>(c)) * 0x100000001B3;
    }
    if (name.size() <= longest) return name;
    return name.substr(0, longest) + Format("%%%016llX", static_cast<unsigned long long>(hash));
}

void ForgetRootFolder() {
    std::lock_guard guard(g_lock);
    g_root.reset();
    KnownFolders().clear();
    ++g_number;
}

uint32_t RootNumber() {
    return g_number;
}

}  // namespace platform
