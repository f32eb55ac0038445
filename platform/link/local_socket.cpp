/*
 * Finds processes of one computer by name through a Unix socket and a lock file beside it. The
 * holder keeps byte 0 of the lock file locked while it listens, so a socket file without that lock
 * is a leftover. Callers that must be alone lock byte 1 first and keep it as their place. The
 * kernel drops a lock with its last descriptor, so death frees it too.
 */
#include "platform/link/local_socket.h"

#include <cerrno>
#include <cstring>
#include <string>

#include <fcntl.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>

#include "platform/base/root.h"
#include "platform/files/native.h"

namespace platform {
namespace {

std::filesystem::path PathOf(std::string_view name) {
    return RootFolder("sockets") / FileNameFor(name, 60);
}

std::filesystem::path LockOf(std::filesystem::path path) {
    return path += ".lock";
}

// Socket addresses hold 107 characters. A root with a longer path is reached through its descriptor.
class Address {
public:
    explicit Address(const std::filesystem::path& path) {
        std::string text = path.string();
        // sun_path has 108 bytes with the final zero. The descriptor stays open as long as the
        // Address, which the path through it needs.
        if (text.size() >= sizeof m_address.sun_path) {
            m_folder = OwnedFd(open(path.parent_path().c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC));
            text = PathOfOpen(*m_folder) / path.filename();
        }
        std::memcpy(m_address.sun_path, text.c_str(), text.size() + 1);
    }
    const sockaddr* Get() const { return reinterpret_cast<const sockaddr*>(&m_address); }

private:
    OwnedFd m_folder;
    sockaddr_un m_address{AF_UNIX, {}};
};

// What is locked in the file beside a socket: the name itself, and the place of its only caller.
enum LockedByte { kName = 0, kPlace = 1 };

bool TryLock(int file, LockedByte which) {
    return LockBytes(file, F_OFD_SETLK, F_WRLCK, {which, 1});
}
bool IsLocked(int file, LockedByte which) {
    return LockBytes(file, F_OFD_GETLK, F_WRLCK, {which, 1});
}

}  // namespace

Error LocalListener::Open(std::string_view name, int type) {
    Close();
    std::filesystem::path path = PathOf(name);
    OwnedFd lock = OpenLockFile(LockOf(path));
    if (!lock) return ErrorFromErrno(errno);
    if (!TryLock(*lock, kName)) return kErrorPipeBusy;
    OwnedFd socket(::socket(AF_UNIX, type | SOCK_CLOEXEC | SOCK_NONBLOCK, 0));
    if (!socket) return ErrorFromErrno(errno);
    // Only the holder of the lock gets here, so what is removed belongs to nobody alive.
    if (unlink(path.c_str()) && errno == EISDIR) SetAside(path);
    if (bind(*socket, Address(path).Get(), sizeof(sockaddr_un)) ||
        fchmodat(AT_FDCWD, path.c_str(), kFileRights, AT_SYMLINK_NOFOLLOW) || listen(*socket, SOMAXCONN))
        return ErrorFromErrno(errno);
    m_path = std::move(path);
    m_lock = std::move(lock);
    m_socket = std::move(socket);
    return 0;
}

void LocalListener::Close() {
    if (!m_lock) return;
    // The file goes before the lock: the other way round this could remove the socket of a
    // successor.
    unlink(m_path.c_str());
    m_socket.Close();
    m_lock.Close();
}

Error ConnectLocal(std::string_view name, OwnedFd& socket) {
    const std::filesystem::path path = PathOf(name);
    int why = 0;
    // The caller does not know the holder's type; EPROTOTYPE means the other one.
    for (int type : {SOCK_STREAM, SOCK_SEQPACKET}) {
        socket = OwnedFd(::socket(AF_UNIX, type | SOCK_CLOEXEC | SOCK_NONBLOCK, 0));
        if (!socket) return ErrorFromErrno(errno);
        if (connect(*socket, Address(path).Get(), sizeof(sockaddr_un)) == 0) {
            fcntl(*socket, F_SETFL, 0);
            return 0;
        }
        why = errno;
        if (why != EPROTOTYPE) break;
    }
    socket.Close();
    // A full queue gives EAGAIN because the socket did not block while connecting; ECONNREFUSED is
    // a socket file without a listener.
    if (why == EAGAIN) return kErrorPipeBusy;
    return why == ECONNREFUSED ? kErrorFileNotFound : ErrorFromErrno(why);
}

Error ConnectAlone(std::string_view name, OwnedFd& socket, OwnedFd& place) {
    OwnedFd lock = OpenRootFile(LockOf(PathOf(name)), O_RDWR);
    if (!lock || !IsLocked(*lock, kName)) return kErrorFileNotFound;
    if (!TryLock(*lock, kPlace)) return kErrorPipeBusy;
    if (Error error = ConnectLocal(name, socket)) return error;
    // A failed connect returned above and freed the place with lock.
    place = std::move(lock);
    return 0;
}

}  // namespace platform
