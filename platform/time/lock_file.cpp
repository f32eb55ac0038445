/*
 * Keeps a lock over a whole file under the root, bound to the open file description, so two
 * objects exclude each other even within one process.
 */
#include "platform/time/lock_file.h"

#include <chrono>
#include <thread>

#include "platform/base/root.h"

namespace platform {
LockFile::LockFile(const char* kind, std::string_view name)
    : m_file(OpenLockFile(RootFolder(kind) / FileNameFor(name))) {}

bool LockFile::TryLock() {
    return LockBytes(*m_file, F_OFD_SETLK, F_WRLCK, kWholeFile);
}

// In real time, also where the clock is driven.
bool LockFile::LockInTime() {
    using namespace std::chrono_literals;
    const auto end = std::chrono::steady_clock::now() + 2s;
    while (!TryLock()) {
        if (std::chrono::steady_clock::now() >= end) return false;
        // F_OFD_SETLK never waits, so this asks again, at most about 20'000 times in the 2
        // seconds.
        std::this_thread::sleep_for(100us);
    }
    return true;
}

void LockFile::Unlock() {
    LockBytes(*m_file, F_OFD_SETLK, F_UNLCK, kWholeFile);
}

}  // namespace platform
