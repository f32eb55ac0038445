#include "platform/time/lock_file.h"

#include <cerrno>

#include <fcntl.h>
#include <unistd.h>

#include "platform/base/root.h"

namespace platform {
namespace {

bool Apply(int descriptor, int command, short type) {
    struct flock whole = {};
    whole.l_type = type;
    int result;
    do {
        result = fcntl(descriptor, command, &whole);
    } while (result && errno == EINTR);
    return result == 0;
}

}  // namespace

LockFile::LockFile(const char* kind, std::string_view name)
    : m_descriptor(open((RootFolder(kind) / FileNameFor(name)).c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {}

LockFile::~LockFile() {
    if (m_descriptor >= 0) close(m_descriptor);
}

bool LockFile::TryLock() {
    return Apply(m_descriptor, F_OFD_SETLK, F_WRLCK);
}

void LockFile::Lock() {
    Apply(m_descriptor, F_OFD_SETLKW, F_WRLCK);
}

void LockFile::Unlock() {
    Apply(m_descriptor, F_OFD_SETLK, F_UNLCK);
}

}  // namespace platform
