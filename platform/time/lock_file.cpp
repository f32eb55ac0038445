#include "platform/time/lock_file.h"

#include "platform/base/root.h"

namespace platform {
LockFile::LockFile(const char* kind, std::string_view name)
    : m_file(OpenLockFile(RootFolder(kind) / FileNameFor(name))) {}

bool LockFile::TryLock() {
    return LockBytes(*m_file, F_OFD_SETLK, F_WRLCK, kWholeFile);
}

void LockFile::Lock() {
    LockBytes(*m_file, F_OFD_SETLKW, F_WRLCK, kWholeFile);
}

void LockFile::Unlock() {
    LockBytes(*m_file, F_OFD_SETLK, F_UNLCK, kWholeFile);
}

}  // namespace platform
