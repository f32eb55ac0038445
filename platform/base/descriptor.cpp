/*
 * Takes or queries byte-range locks through fcntl and forces what a path names to disk, answering
 * both with a plain bool.
 */
#include "platform/base/descriptor.h"

#include <cerrno>

namespace platform {

bool LockBytes(int descriptor, int command, short type, ByteRange bytes) {
    // The braces also zero l_pid, which the F_OFD commands demand.
    struct flock lock {};
    lock.l_type = type;
    lock.l_whence = SEEK_SET;
    lock.l_start = bytes.first;
    lock.l_len = bytes.count;
    int result;
    // A signal can interrupt a waiting lock command; that is no failure, so it asks again.
    do result = fcntl(descriptor, command, &lock);
    while (result != 0 && errno == EINTR);
    return result == 0 && (command != F_OFD_GETLK || lock.l_type != F_UNLCK);
}

bool FlushToDisk(const char* path) {
    const OwnedFd opened(open(path, O_RDONLY | O_CLOEXEC));
    return opened && fsync(*opened) == 0;
}

}  // namespace platform
