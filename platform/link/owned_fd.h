// A descriptor of the system that is closed with its owner.
#pragma once

#include <utility>

#include <unistd.h>

namespace platform {

// Holds one descriptor and closes it when the owner goes or takes over another; a move hands the
// number on and leaves -1, which stands for none.
class OwnedFd {
public:
    explicit OwnedFd(int number = -1) : m_number(number) {}
    OwnedFd(OwnedFd&& other) noexcept : m_number(other.Release()) {}
    OwnedFd& operator=(OwnedFd&& other) noexcept {
        // Moved onto itself, it must not close: Release then takes the number out and it is put
        // back.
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

}  // namespace platform
