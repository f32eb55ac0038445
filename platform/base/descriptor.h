// Descriptors of the system: closed with their owner, and locks that belong to an open file.
#pragma once

#include <utility>

#include <fcntl.h>
#include <unistd.h>

namespace platform {

class OwnedFd {
public:
    explicit OwnedFd(int number = -1) : m_number(number) {}
    OwnedFd(OwnedFd&& other) noexcept : m_number(other.Release()) {}
    OwnedFd& operator=(OwnedFd&& other) noexcept {
        if (this != &other) Close();
        m_number = other.Release();
        return *this;
    }
    ~OwnedFd() { Close(); }

    explicit operator bool() const { return m_number >= 0; }
    int operator*() const { return m_number; }
    int Release() { return std::exchange(m_number, -1); }
    void Close() {
        if (m_number >= 0) close(Release());
    }

private:
    int m_number;
};

struct ByteRange {
    off_t first, count;
};
inline constexpr ByteRange kWholeFile{0, 0};

// Locks some bytes for the open file itself, not for the process. For F_OFD_GETLK: whether somebody else's lock is in
// the way.
bool LockBytes(int descriptor, int command, short type, ByteRange bytes);

// From its return on, what a file holds outlives a power failure, or which files a folder holds. False with an errno.
bool FlushToDisk(const char* path);

}  // namespace platform
