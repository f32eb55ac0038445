// Sockets between the processes of a computer, found by name. The folder "sockets" of the root decides who may reach
// them.
#pragma once

#include <filesystem>
#include <string_view>

#include "platform/base/error.h"
#include "platform/link/owned_fd.h"

namespace platform {

// The one who is found under a name. The name is held by a lock, so it is free again when its holder dies.
class LocalListener {
public:
    LocalListener() = default;
    ~LocalListener() { Close(); }

    // `type` is SOCK_STREAM or SOCK_SEQPACKET. 231 when somebody else has the name.
    Error Open(std::string_view name, int type);
    // Admits `waiting` callers at a time that are not accepted yet; 0 refuses all.
    Error Listen(int waiting);
    void Close();
    int Socket() const { return *m_socket; }  // another one after each Listen that follows a 0

private:
    std::filesystem::path m_path;
    int m_type = 0;
    OwnedFd m_lock;
    OwnedFd m_socket;
};

// Never waits. 2 when nobody has the name, 231 when its holder takes no more callers for the moment.
Error ConnectLocal(std::string_view name, OwnedFd& socket);

}  // namespace platform
