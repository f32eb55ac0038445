// Sockets between the processes of a computer, found by name. The folder "sockets" of the root decides who may reach
// them.
#pragma once

#include <filesystem>
#include <string_view>

#include "platform/base/descriptor.h"
#include "platform/base/error.h"

namespace platform {

// The one who is found under a name. The name is held by a lock, so it is free again when its holder dies.
class LocalListener {
public:
    LocalListener() = default;
    ~LocalListener() { Close(); }

    // Admits callers from here on. `type` is SOCK_STREAM or SOCK_SEQPACKET. 231 when somebody else has the name.
    Error Open(std::string_view name, int type);
    void Close();
    int Socket() const { return *m_socket; }

private:
    std::filesystem::path m_path;
    OwnedFd m_lock;
    OwnedFd m_socket;
};

// Never waits. 2 when nobody has the name, 231 when too many callers wait for its holder.
Error ConnectLocal(std::string_view name, OwnedFd& socket);

// The same where the holder takes one caller at a time: 231 while another one keeps its `place`, which is given up by
// closing it.
Error ConnectAlone(std::string_view name, OwnedFd& socket, OwnedFd& place);

}  // namespace platform
