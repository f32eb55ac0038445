// Datagrams that arrived at a port, until somebody has time for them. A thread of its own takes them from the network,
// which keeps few. All inboxes of a process at one port get all that comes: sockets of their own would share out what
// is sent to this computer alone.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "platform/link/datagram.h"

namespace platform {

struct Datagram {
    std::string data;
    DatagramAddress from;
    uint32_t to = 0;  // the address of this machine that it was sent to, where OpenOwnSockets tells
    Error error = 0;  // instead of all that
};

class DatagramInbox {
public:
    enum class Hears {
        Port,  // with other programs
        All,   // what is sent to this machine alone is for this process, see OpenOwnSockets
    };

    DatagramInbox();
    ~DatagramInbox();

    Error Open(uint16_t port, Hears what);
    void Close();  // nobody may wait for it any more
    bool IsOpen() const { return m_port != nullptr; }
    uint16_t Port() const;

    Event& Arrived();  // set while there is something to take
    std::optional<Datagram> Take();

    // From the port, and from that address of this machine where it is one that was heard.
    Error Send(std::string_view data, const DatagramAddress& to, uint32_t own = 0);

private:
    struct Box;
    class SharedPort;

    const std::shared_ptr<Box> m_box;
    std::shared_ptr<SharedPort> m_port;
};

}  // namespace platform
