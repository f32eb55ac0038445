/*
 * Does the groundwork on native files: closing them together with their share marks, copying,
 * changing lengths, reading links, and telling which native names have a stored form. What writes
 * or changes a length returns errno as an Error. SetLength cuts a file only under a claim against
 * mappings, made with the same kind of marks that Close drops. Unfinished names are built and
 * recognised by one common ending.
 */
#include "platform/files/native.h"

#include <algorithm>
#include <cerrno>
#include <climits>
#include <cstdio>
#include <vector>

#include <fcntl.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include "platform/base/descriptor.h"
#include "platform/base/file_time.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/files/share_marks.h"
#include "platform/files/slow_folders.h"

namespace platform {
namespace {

constexpr std::string_view kUnfinished = "\u2192new";  // servers of shares take it, too
constexpr size_t kLongestName = 255;

}  // namespace

void NativeFile::Close() {
    if (m_number < 0) return;
    const int error = errno;  // whoever closes a file may still have to tell what failed
    // The number is taken out first, so a second Close does nothing. The work holds a copy of it
    // and not this object, which may be gone before a slow close ends.
    DoOrLeaveBehind([number = std::exchange(m_number, -1)] {
        DropMarks(number, kAllMarks);
        close(number);
    });
    errno = error;
}

bool HasRoom(const std::filesystem::path& there, uint64_t bytes, double freePart) {
    struct statvfs disk;
    if (statvfs(there.c_str(), &disk) != 0 || disk.f_blocks == 0) return true;  // some shares do not tell
    const double kept = freePart * static_cast<double>(disk.f_blocks);
    // With 1,000,000 blocks of 4096 bytes and a `freePart` of 0.1, 409,600,000 bytes must stay
    // free besides `bytes`. f_bavail leaves out what is reserved for the superuser.
    return disk.f_bavail * disk.f_frsize >= bytes + static_cast<uint64_t>(kept) * disk.f_frsize;
}

int64_t FileClockNow() {
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    return FileTimeOf(now);
}

std::filesystem::path PathOfOpen(int descriptor) {
    return Format("/proc/self/fd/%d", descriptor);
}

bool MakeOwnFolder(const std::filesystem::path& folder) {
    struct stat status;
    // May fail because the folder exists already; lstat decides, and as it follows no link, a link
    // to a folder is refused.
    mkdir(folder.c_str(), 0700);
    return lstat(folder.c_str(), &status) == 0 && S_ISDIR(status.st_mode) && status.st_uid == geteuid();
}

std::optional<LinkRead> ReadLink(int folder, const std::string& name) {
    // Opens the link itself, so owner and target belong together even if the name is given to
    // another link meanwhile.
    const OwnedFd link(openat(folder, name.c_str(), O_PATH | O_NOFOLLOW | O_CLOEXEC));
    struct stat about;
    if (!link || fstat(*link, &about) != 0 || !S_ISLNK(about.st_mode)) return std::nullopt;
    char target[PATH_MAX];
    const ssize_t size = readlinkat(*link, "", target, sizeof target);
    if (size <= 0) return std::nullopt;
    return LinkRead{std::string(target, static_cast<size_t>(size)), about.st_uid != 0 && about.st_uid != geteuid()};
}

Error WriteAll(int descriptor, const void* data, size_t size) {
    auto at = static_cast<const char*>(data);
    while (size > 0) {
        ssize_t written = write(descriptor, at, size);
        if (written < 0 && errno == EINTR) continue;
        if (written < 0) return ErrorFromErrno(errno);
        at += written;
        size -= static_cast<size_t>(written);
    }
    return 0;
}

Error CopyAll(int from, int to, const std::function<bool(size_t bytes)>& goesOn) {
    // Who may end a copy wants to do so soon, however slow the way is.
    std::vector<char> buffer(goesOn ? 1 << 14 : 1 << 18);
    // Reading by offset leaves the position of `from` alone, while `to` is written from where it
    // stands. With `goesOn`, 40,000 bytes go in pieces of 16,384, 16,384 and 7,232; a refusal
    // after the last one still counts.
    for (off_t at = 0;;) {
        ssize_t count = pread(from, buffer.data(), buffer.size(), at);
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) return ErrorFromErrno(errno);
        if (count == 0) return 0;
        if (Error error = WriteAll(to, buffer.data(), static_cast<size_t>(count))) return error;
        if (goesOn && !goesOn(static_cast<size_t>(count))) return kErrorOperationAborted;
        at += count;
    }
}

Error SetLength(int descriptor, uint64_t size) {
    auto set = [&] { return ftruncate(descriptor, static_cast<off_t>(size)) == 0 ? 0 : ErrorFromErrno(errno); };
    struct stat status;
    if (fstat(descriptor, &status) != 0) return ErrorFromErrno(errno);
    if (size >= static_cast<uint64_t>(status.st_size)) return set();

    // Only a cut takes pages away from a mapping. The claim lives in a variable so that it covers
    // set() and not just the check.
    Claim claim(descriptor, kRemoves, kMaps);
    return claim.IsGranted() ? set() : kErrorUserMappedFile;
}

std::optional<std::string> StoredName(std::string_view native) {
    if (native.find('\\') != native.npos) return std::nullopt;
    // Bytes from 0x80 on are negative here and go there and back through the code page, where a
    // lost character shows as a difference.
    if (std::all_of(native.begin(), native.end(), [](char c) { return static_cast<signed char>(c) > 0; }))
        return std::string(native);
    std::string stored = FromUtf8(native);
    if (ToUtf8(stored) != native) return std::nullopt;
    return stored;
}

std::string UnfinishedName(const std::string& target, int writer) {
    // The arrow takes three bytes in UTF-8: writer 12 makes an ending of 8 bytes and leaves 247
    // for the target's name, writer 0 adds no number and leaves 249.
    const std::string end = (writer ? std::to_string(writer) : "").append(kUnfinished);
    return target.substr(0, kLongestName - end.size()) + end;
}

bool IsUnfinished(std::string_view native) {
    return native.ends_with(kUnfinished);
}

bool HasForeignName(const std::filesystem::path& native) {
    const std::string name = native.filename();
    return !IsUnfinished(name) && !StoredName(name);
}

}  // namespace platform
