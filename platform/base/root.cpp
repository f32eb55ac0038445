/*
 * Chooses the root folder, makes it and its subfolders on demand, and opens, reads or renames
 * files there. The choice and the subfolders found so far stay in one map under a mutex, so later
 * calls need no look at the disk. ForgetRootFolder empties that map and raises a counter, by which
 * holders of things from the old root notice the change. The set-group-ID bit of the root tells
 * whether it is shared, and so which rights new subfolders get.
 */
#include "platform/base/root.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <iterator>
#include <map>
#include <mutex>

#include <fcntl.h>
#include <grp.h>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/base/descriptor.h"
#include "platform/base/error.h"
#include "platform/base/text.h"

namespace platform {
namespace {

// Guards the map of KnownFolders. It is not recursive, so nobody may call RootFolder or
// FolderRights while holding it.
std::mutex g_lock;
std::atomic<uint32_t> g_number = 0;

constexpr char kComputersOwn[] = "/var/lib/orvid";

// The root, which has no name, and those below it that are there. Never destroyed: threads that outlive main may still
// ask.
using Folders = std::map<std::string, std::filesystem::path, std::less<>>;
Folders& KnownFolders() {
    static Folders& folders = *new Folders;
    return folders;
}

// Describes a link itself, not its target. If nothing is there the zeros remain, which IsShared
// takes for not shared.
struct stat About(const std::filesystem::path& path) {
    struct stat about = {};
    lstat(path.c_str(), &about);
    return about;
}

// What is made in a shared root inherits its group; that is the sign of one.
bool IsShared(const std::filesystem::path& root) {
    return About(root).st_mode & S_ISGID;
}

std::filesystem::path ChooseRoot() {
    if (const char* root = std::getenv("ORVID_ROOT"); root && *root) {
        const std::filesystem::path folder = std::filesystem::absolute(root);
        // "/srv/a/" becomes "/srv/a". Otherwise parent_path in RootFolder would name the root
        // itself, and create_directories would make it with default rights instead of 0700.
        return folder.has_filename() ? folder : folder.parent_path();  // shells complete names with a "/"
    }
    std::error_code closed;  // it may be a link to a larger disk
    std::filesystem::path own = std::filesystem::weakly_canonical(kComputersOwn, closed);
    if (closed) own = kComputersOwn;
    // The path has to be resolved by now, as IsShared would look at the bits of a link and not at
    // those of the folder behind it.
    if (geteuid() == 0 || IsShared(own)) return own;
    return PersonalFolder("orvid");
}

}  // namespace

std::filesystem::path PersonalFolder(const char* name) {
    const char* home = std::getenv("HOME");
    const passwd* user = home && *home ? nullptr : getpwuid(geteuid());
    if (user) home = user->pw_dir;
    // Never a place where others could have been first.
    return std::filesystem::path(home && *home ? home : "/nonexistent") / ".local/share" / name;
}

std::filesystem::path RootFolder() {
    std::lock_guard guard(g_lock);
    std::filesystem::path& root = KnownFolders()[""];
    if (root.empty()) {
        root = ChooseRoot();
        std::error_code ignored;  // whoever opens something there is told
        std::filesystem::create_directories(root.parent_path(), ignored);
        // A root that exists already makes this fail and keeps its rights, the sign of sharing
        // included.
        mkdir(root.c_str(), 0700);
    }
    return root;
}

// Every look at a path asks for one.
std::filesystem::path RootFolder(const char* kind) {
    {
        std::lock_guard guard(g_lock);
        if (const auto known = KnownFolders().find(kind); known != KnownFolders().end()) return known->second;
    }
    // The lock is free from here to the next guard, since RootFolder and FolderRights take it
    // themselves.
    const std::filesystem::path root = RootFolder(), inMemory = std::filesystem::path(kRunFolder) / kind;
    std::filesystem::path folder = root / kind;
    std::error_code missing;
    // The folder in memory counts only if it exists and the root is the computer's own: with
    // ORVID_ROOT=/tmp/a, "locks" stays /tmp/a/locks. Elsewhere the process that makes the folder
    // also sets its rights, as the umask may have cut those of mkdir; EEXIST means it was there
    // before.
    if (std::filesystem::exists(inMemory, missing) && std::filesystem::equivalent(root, kComputersOwn, missing))
        folder = inMemory;
    else if (mkdir(folder.c_str(), 0700) == 0)
        chmod(folder.c_str(), FolderRights());
    else if (errno != EEXIST)
        return folder;
    std::lock_guard guard(g_lock);
    // ForgetRootFolder may have run in between, and a folder of the old root must not enter the
    // map of the next one.
    if (KnownFolders()[""] == root) KnownFolders().emplace(kind, folder);
    return folder;
}

mode_t FolderRights() {
    return IsRootShared() ? 02770 : 0700;
}

OwnedFd OpenRootFile(const std::filesystem::path& file, int flags) {
    return OwnedFd(open(file.c_str(), flags | O_CLOEXEC | O_NOFOLLOW | O_NONBLOCK, kFileRights));
}

OwnedFd OpenLockFile(const std::filesystem::path& file) {
    constexpr int kInTheWay[] = {EACCES, EISDIR, ELOOP, ENXIO};  // a closed file, a folder, a link, a socket
    OwnedFd opened = OpenRootFile(file, O_RDWR | O_CREAT);
    struct stat about;
    // A pipe or device can open without an error, so the kind is tested too. Errors outside the
    // list, such as EMFILE, say nothing against the file and must not get it moved away.
    const bool isInTheWay = opened ? fstat(*opened, &about) == 0 && !S_ISREG(about.st_mode)
                                   : std::ranges::find(kInTheWay, errno) != std::end(kInTheWay);
    if (!isInTheWay) return opened;
    SetAside(file);
    return OpenRootFile(file, O_RDWR | O_CREAT);
}

std::filesystem::path SetAside(const std::filesystem::path& item) {
    std::string aside;
    int number = 0;
    // Tries "x.1", then "x.2" and so on. RENAME_NOREPLACE tests and renames in one step, so two
    // processes at once cannot overwrite what the other set aside.
    do aside = item.native() + Format(".%d", ++number);
    while (renameat2(AT_FDCWD, item.c_str(), AT_FDCWD, aside.c_str(), RENAME_NOREPLACE) && errno == EEXIST);
    return aside;
}

std::string ReadRootFile(const std::filesystem::path& file) {
    const OwnedFd opened = OpenRootFile(file, O_RDONLY);
    struct stat about;
    if (!opened || fstat(*opened, &about) || about.st_size > static_cast<off_t>(kLargestRootFile)) return {};
    std::string bytes(static_cast<size_t>(about.st_size), '\0');
    // A file that shrank since fstat gives a short count and so nothing, rather than text with
    // zeros at its end. Callers cannot tell an empty file from an unreadable one.
    return pread(*opened, bytes.data(), bytes.size(), 0) == std::ssize(bytes) ? bytes : std::string();
}

bool IsRootShared() {
    return IsShared(RootFolder());
}

std::string RootRefusal() {
    const std::filesystem::path root = RootFolder();
    if (access(root.c_str(), IsShared(root) ? R_OK | X_OK : R_OK | W_OK | X_OK) == 0) return {};
    // Taken at once, before lstat or getgrgid can change errno.
    const Error why = ErrorFromErrno(errno);
    const struct stat about = About(root);
    const group* operators = about.st_mode & S_ISGID ? getgrgid(about.st_gid) : nullptr;
    // Joining the group helps only against denied access; other causes, or a group without an
    // entry, get the general sentence.
    if (operators && why == kErrorAccessDenied)
        return Format(
            "Only members of the group \"%s\" operate the signs of this computer.\nOnce its administrator has "
            "added you, log in again.",
            operators->gr_name);
    return Format("The folder \"%s\" cannot be used. %s", FromUtf8(root.string()).c_str(), ErrorSentence(why).c_str());
}

std::string FileNameFor(std::string_view objectName, size_t longest) {
    std::string name;
    uint64_t hash = 0xCBF29CE484222325;
    for (char c : objectName) {
        // "a/b" becomes "a%2Fb". "%" is escaped as well, so no name can pose as the escaped form
        // of another, and so is ".", so ".." cannot lead out of the folder.
        bool plain = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_' || c == '-';
        name += plain ? std::string(1, c) : Format("%%%02X", static_cast<uint8_t>(c));
        hash = (hash ^ static_cast<uint8_t>(c)) * 0x100000001B3;
    }
    if (name.size() <= longest) return name;
    // The hash covers the whole name, so long names with the same beginning still differ. With 150
    // the result has 150 + 1 + 16 = 167 characters, within the 255 bytes Linux file systems
    // commonly allow.
    return name.substr(0, longest) + Format("%%%016llX", static_cast<unsigned long long>(hash));
}

void ForgetRootFolder() {
    std::lock_guard guard(g_lock);
    // Paths handed out earlier are copies and stay valid, but still name the old root.
    KnownFolders().clear();
    ++g_number;
}

uint32_t RootNumber() {
    return g_number;
}

}  // namespace platform
