// The network as group services see it: sockets that carry datagrams to one computer, to a group or to all. Tests put a
// network of their own in its place (network_testing.h).
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/link/datagram.h"
#include "services/group/wire/group_key.h"
#include "services/group/wire/known_computers.h"

namespace groupservice {

class GroupSocket {
public:
    virtual ~GroupSocket() = default;

    virtual void SendTo(std::string_view datagram, uint32_t host) = 0;  // to its own port there
    virtual bool Receive(std::string& datagram, uint32_t& sender) = 0;  // false when none is there
    virtual std::vector<platform::Event*> Readable() = 0;               // any of them; ask anew before each wait
};

class GroupNetwork {
public:
    virtual ~GroupNetwork() = default;

    // Also receives what is sent to the multicast address, unless that is 0. Null when it cannot be opened.
    virtual std::unique_ptr<GroupSocket> Open(uint16_t port, uint32_t multicast = 0) = 0;

    virtual std::string HostName() const = 0;
    virtual uint32_t OwnHost() const = 0;  // by which others know this computer

    // A computer may have several addresses. As a sender it has always the same one, and this tells it for each.
    virtual uint32_t ComputerAt(uint32_t host) const { return host; }
    virtual uint32_t AddressOf(uint32_t computer) const { return computer; }  // one that it still has
};

// Whether one computer can have the address, in a network that others reach.
constexpr bool IsOneHost(uint32_t host) {
    return host >> 24 != 0 && host >> 28 < 14;
}
constexpr bool IsMulticast(uint32_t host) {
    return host >> 28 == 14;
}

constexpr bool IsLoopback(uint32_t host) {
    return host >> 24 == 127;
}

inline std::string HostText(uint32_t host) {
    return platform::DatagramAddress{host}.HostText();
}

// The computer's own network. What goes to many leaves by each of its cards.
class UdpNetwork : public GroupNetwork {
public:
    explicit UdpNetwork(GroupKey::Tell tell = {}) : m_key(std::move(tell)) {}

    std::unique_ptr<GroupSocket> Open(uint16_t port, uint32_t multicast) override;
    std::string HostName() const override;
    uint32_t OwnHost() const override;
    uint32_t ComputerAt(uint32_t host) const override;
    uint32_t AddressOf(uint32_t computer) const override;

private:
    GroupKey m_key;
    KnownComputers m_computers;
};

}  // namespace groupservice
