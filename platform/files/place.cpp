/*
 * Keeps the place of a file as an open folder and a name in it, so that looking, opening, moving
 * and removing act in that same folder even if the way to it is renamed meanwhile. Find or
 * FindNative has to come first. FindNative tries to open the folder in one call that refuses
 * links, and leaves the rest to Walk, which goes name by name and notes in m_isLed whether a link
 * of somebody else was on the way. MayRead and MayChange later weigh that note, and whether the
 * process serves readers, against the rights on the files and folders.
 */
#include "platform/files/place.h"

#include <algorithm>
#include <cerrno>
#include <utility>
#include <vector>

#include <fcntl.h>
#include <linux/openat2.h>
#include <sys/syscall.h>
#include <unistd.h>

#include "platform/base/root.h"
#include "platform/files/disk_kind.h"
#include "platform/files/path.h"
#include "platform/files/readers.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

constexpr int kFolder = O_PATH | O_DIRECTORY | O_CLOEXEC;  // also wakes a disk that is mounted on demand

// The folder and all above it, up to the top. None when that can't be told.
std::vector<struct stat> WayUpFrom(int folder) {
    std::vector<struct stat> way;
    OwnedFd at;
    for (struct stat about;; way.push_back(about)) {
        at = OwnedFd(openat(at ? *at : folder, at ? ".." : ".", kFolder));
        // Part of a way is never returned; callers take an empty one for a refusal.
        if (!at || fstat(*at, &about) != 0) return {};
        // ".." of the top is the top itself, so meeting the same folder twice ends the climb:
        // "/a/b" gives b, a and "/".
        if (!way.empty() && IsSameFile(about, way.back())) return way;
    }
}

}  // namespace

Error Place::Find(std::string_view path, LastLink last) {
    fs::path native;
    if (Error error = FindNativePath(path, native)) return error;
    return FindNative(native, last);
}

Error Place::FindNative(const fs::path& native, LastLink last) {
    m_isLed = false;
    // A path that ends in a slash, or is "/", stands for the folder itself.
    m_name = native.has_filename() ? native.filename().native() : ".";
    constexpr open_how kWithoutLinks{kFolder, 0, RESOLVE_NO_SYMLINKS};  // as most ways are
    // Fails when there is a link on the way, and also where the kernel lacks the call; either way
    // Walk takes over.
    const auto folder =
        syscall(SYS_openat2, AT_FDCWD, native.parent_path().c_str(), &kWithoutLinks, sizeof kWithoutLinks);
    m_folder = std::make_shared<OwnedFd>(static_cast<int>(folder));
    // What bears the name is not looked at here, so a link or a device is no error in this case.
    if (folder >= 0 && last == LastLink::Kept) return 0;
    struct stat there;
    bool isThere = folder >= 0 && Look(there, LastLink::Kept);
    if (folder < 0 || (isThere && S_ISLNK(there.st_mode))) {
        if (Error error = Walk(native, last)) return error;
        isThere = last == LastLink::Followed && Look(there, LastLink::Kept);
    }
    const bool isDevice = isThere && !S_ISREG(there.st_mode) && !S_ISDIR(there.st_mode) && !S_ISLNK(there.st_mode);
    return isDevice ? kErrorAccessDenied : 0;  // some act as soon as they are opened
}

// Follows the links by itself, to see whose they are.
Error Place::Walk(const fs::path& native, LastLink last) {
    constexpr int kMostLinks = 40;
    struct stat there;  // the system follows no links of others in folders of everybody
    const fs::path followed = last == LastLink::Kept ? native.parent_path() : native;
    // Walk reads the links itself and would pass where the system refuses to follow one, so the
    // system is asked first. Other errors come up again on the way.
    if (stat(followed.c_str(), &there) != 0 && errno == EACCES) return kErrorAccessDenied;

    OwnedFd folder;
    std::vector<fs::path> names;  // still to go, the next one last
    // Puts the names of `way` before those still to go, in reverse: with c left, "a/b" makes it c,
    // b, a. A relative target goes on from the folder reached, an absolute one from "/".
    const auto go = [&](const fs::path& way) {
        if (way.is_absolute()) folder = OwnedFd(open("/", kFolder));
        m_name = ".";
        const fs::path below = way.relative_path();
        const std::vector<fs::path> next(below.begin(), below.end());
        names.insert(names.end(), next.rbegin(), next.rend());
    };
    go(native);
    for (int links = 0; !names.empty();) {
        m_name = names.back().empty() ? "." : names.back().native();
        names.pop_back();
        // ".." is opened even at the end, since the place then is that folder itself, with "." as
        // its name.
        const bool isLast = names.empty() && m_name != "..";
        OwnedFd next(isLast ? -1 : openat(*folder, m_name.c_str(), kFolder | O_NOFOLLOW));
        if (next) {
            folder = std::move(next);
            m_name = ".";
            continue;
        }
        // Taken at once, because ReadLink may change errno. For the last name, which was not
        // opened, it is not used.
        const Error error = errno == ENOENT ? Error{kErrorPathNotFound} : ErrorFromErrno(errno);
        if (const auto link = isLast && last == LastLink::Kept ? std::nullopt : ReadLink(*folder, m_name)) {
            // Ends the walk when links lead to each other in a circle.
            if (++links > kMostLinks) return ErrorFromErrno(ELOOP);
            m_isLed |= link->isOthers;
            go(link->target);
        } else if (!isLast) {
            return error;
        }
    }
    m_folder = std::make_shared<OwnedFd>(std::move(folder));
    m_isLed = m_isLed && IsRootShared();  // else everybody has a root of his own
    return 0;
}

fs::path Place::Path() const {
    return PathOfOpen(Folder()) / m_name;
}

// The copy shares the open folder and the note about links of others, so nothing is opened or
// judged again.
Place Place::Beside(std::string name) const {
    Place place = *this;
    place.m_name = std::move(name);
    return place;
}

// The folders are compared by what they are and not by their paths, the names by exact spelling.
// If a folder can't be examined, the answer is no.
bool Place::operator==(const Place& other) const {
    struct stat folder, others;
    return m_name == other.m_name && fstat(Folder(), &folder) == 0 && fstat(other.Folder(), &others) == 0 &&
           IsSameFile(folder, others);
}

bool Place::Look(struct stat& there, LastLink link) const {
    return fstatat(Folder(), m_name.c_str(), &there, link == LastLink::Kept ? AT_SYMLINK_NOFOLLOW : 0) == 0;
}

bool Place::LookAnew(struct stat& there) const {
    const NativeFile opened = Open(O_RDONLY);  // shares ask then
    struct statx anew;
    // The result is not used: the call is there to make a network file system fetch the attributes
    // anew, which Look then reads.
    statx(Folder(), m_name.c_str(), AT_STATX_FORCE_SYNC, STATX_BASIC_STATS, &anew);
    return Look(there);
}

bool Place::Holds(const struct stat& opened) const {
    struct stat there;
    return Look(there) && IsSameFile(there, opened);
}

// Without O_NONBLOCK a pipe would hold up whoever opens it, only to be refused.
NativeFile Place::Open(int flags, mode_t rights) const {
    // With O_NOFOLLOW a link that has been put at the name since it was found makes the opening
    // fail instead of leading elsewhere.
    constexpr int kAlways = O_NOFOLLOW | O_NOCTTY | O_NONBLOCK | O_CLOEXEC;
    return NativeFile(openat(Folder(), m_name.c_str(), flags | kAlways, rights));
}

NativeFile Place::OpenToClaim() const {
    // O_PATH finds the file without really opening it, so a pipe doesn't block and a device
    // doesn't act. Only a regular file is then opened for reading, by way of this descriptor, so
    // it is the very file that was examined.
    OwnedFd found(openat(Folder(), m_name.c_str(), O_PATH | O_CLOEXEC));
    struct stat there;
    if (!found || fstat(*found, &there) != 0 || !S_ISREG(there.st_mode)) return NativeFile(found.Release());
    return NativeFile(open(PathOfOpen(*found).c_str(), O_RDONLY | O_CLOEXEC));
}

bool Place::MoveTo(const Place& target) const {
    return renameat(Folder(), m_name.c_str(), target.Folder(), target.m_name.c_str()) == 0;
}

bool Place::MoveToNew(const Place& target) const {
    if (renameat2(Folder(), m_name.c_str(), target.Folder(), target.m_name.c_str(), RENAME_NOREPLACE) == 0) return true;
    // EINVAL here means that the file system doesn't know the flag; other errors, such as a name
    // that is taken, are final.
    if (errno != EINVAL) return false;
    // Not every file system can promise it.
    struct stat there;
    if (!target.Look(there, LastLink::Kept)) return MoveTo(target);
    // Gives the caller the same reason as the call above would have.
    errno = EEXIST;
    return false;
}

bool Place::Remove() const {
    return unlinkat(Folder(), m_name.c_str(), 0) == 0;
}

bool Place::SetTimes(const timespec (&times)[2]) const {
    return utimensat(Folder(), m_name.c_str(), times, AT_SYMLINK_NOFOLLOW) == 0;
}

bool Place::SetRights(mode_t rights) const {
    // chmod by name would follow a link, and fchmod refuses a descriptor opened with O_PATH; hence
    // the way through its path.
    const OwnedFd item(openat(Folder(), m_name.c_str(), O_PATH | O_NOFOLLOW | O_CLOEXEC));
    return item && chmod(PathOfOpen(*item).c_str(), rights) == 0;
}

void Place::Flush() const {
    // m_folder was opened with O_PATH, which fsync refuses. Flushing the folder is what makes a
    // new or moved name last through a power failure.
    const OwnedFd folder(openat(Folder(), ".", O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    if (folder) fsync(*folder);
}

// Whether the process may use a right that it has. That of a service doesn't count where only its own account has it.
bool Place::Counts(const struct stat& about, mode_t right) const {
    // Where OperatorsHave says no, a service may still use the right on what another account owns,
    // and any other process may unless a link of others led here.
    return OperatorsHave(about, right) || (IsForReaders() ? about.st_uid != geteuid() : !m_isLed);
}

bool Place::IsWayOpen() const {
    const std::vector<struct stat> way = WayUpFrom(Folder());
    // The look at empty is needed, as all_of is true for an empty way.
    return !way.empty() && std::ranges::all_of(way, [&](const auto& folder) { return Counts(folder, S_IXOTH); });
}

bool Place::MayRead(int opened) const {
    // For an ordinary process that no stranger's link has led, the system's own check of rights is
    // enough.
    if (!IsForReaders() && !m_isLed) return true;
    struct stat about, memory;
    if (fstat(opened, &about) != 0) return false;
    // A file that everybody may read can still lie below a closed folder, so both are asked.
    if (Counts(about, S_IROTH) && IsWayOpen()) return true;
    if (!IsForReaders()) return false;
    const auto isMemory = [&](const auto& folder) { return IsSameFile(folder, memory); };
    // Fills `memory` before any_of compares with it; the order of the two must stay.
    const bool isInMemory = stat(NativeMemoryFolder().c_str(), &memory) == 0 &&
                            std::ranges::any_of(WayUpFrom(Folder()), isMemory);  // it has written there for itself
    return isInMemory || DiskKindOf(PathOfOpen(opened)) != DiskKind::Own;
}

bool Place::MayChange() const {
    if (!IsForReaders() && !m_isLed) return true;
    struct stat folder, there, root;
    if (fstat(Folder(), &folder) != 0) return false;
    const bool isThere = Look(there, LastLink::Kept);
    // In a folder with mode 1777, the right to write doesn't include replacing a file of another
    // account. Such a file must then be writable itself.
    const bool isKept = isThere && (folder.st_mode & S_ISVTX);  // nobody removes there what is another's
    const bool may =
        (!isKept && Counts(folder, S_IWOTH)) || (isThere && S_ISREG(there.st_mode) && OperatorsHave(there, S_IWOTH));
    if (!IsForReaders()) return may && IsWayOpen();
    if (may) return true;
    const std::vector<struct stat> way = WayUpFrom(Folder());
    // A service without the right may still change what lies outside the root. Below the root, or
    // when the way or the root can't be examined, the answer is no.
    return !way.empty() && stat(RootFolder().c_str(), &root) == 0 &&
           std::ranges::none_of(way, [&](const auto& above) { return IsSameFile(above, root); });
}

}  // namespace platform
