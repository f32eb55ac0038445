#include "platform/files/native.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <vector>

#include <fcntl.h>
#include <unistd.h>

#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/files/share_marks.h"

namespace platform {
namespace {

constexpr std::string_view kUnfinished = "\u2192new";  // servers of shares take it, too
constexpr size_t kLongestName = 255;

}  // namespace

void NativeFile::Close() {
    if (m_number < 0) return;
    DropMarks(m_number, kAllMarks);
    close(std::exchange(m_number, -1));
}

bool IsAt(const std::filesystem::path& path, const struct stat& opened) {
    struct stat there;
    return stat(path.c_str(), &there) == 0 && there.st_ino == opened.st_ino && there.st_dev == opened.st_dev;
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

bool RenameNew(const std::filesystem::path& from, const std::filesystem::path& to) {
    if (renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_NOREPLACE) == 0) return true;
    if (errno != EINVAL) return false;
    // Not every file system can promise it.
    struct stat status;
    if (lstat(to.c_str(), &status) == 0) {
        errno = EEXIST;
        return false;
    }
    return rename(from.c_str(), to.c_str()) == 0;
}

Error SetLength(int descriptor, uint64_t size) {
    auto set = [&] { return ftruncate(descriptor, static_cast<off_t>(size)) == 0 ? 0 : ErrorFromErrno(errno); };
    struct stat status;
    if (fstat(descriptor, &status) != 0) return ErrorFromErrno(errno);
    if (size >= static_cast<uint64_t>(status.st_size)) return set();

    Claim claim(descriptor, kRemoves, kMaps);
    return claim.IsGranted() ? set() : kErrorUserMappedFile;
}

std::optional<std::string> StoredName(std::string_view native) {
    if (native.find('\\') != native.npos) return std::nullopt;
    if (std::all_of(native.begin(), native.end(), [](char c) { return static_cast<signed char>(c) > 0; }))
        return std::string(native);
    std::string stored = FromUtf8(native);
    if (ToUtf8(stored) != native) return std::nullopt;
    return stored;
}

std::filesystem::path UnfinishedName(const std::filesystem::path& target) {
    std::string name = target.filename().native().substr(0, kLongestName - kUnfinished.size());
    return target.parent_path() / name.append(kUnfinished);
}

bool IsUnfinished(std::string_view native) {
    return native.ends_with(kUnfinished);
}

bool HasForeignName(const std::filesystem::path& native) {
    const std::string name = native.filename();
    return !IsUnfinished(name) && !StoredName(name);
}

}  // namespace platform
