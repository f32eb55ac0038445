#include "services/group/wire/network.h"

#include <algorithm>
#include <array>

#include <unistd.h>

#include "platform/base/text.h"
#include "services/group/wire/packet.h"

namespace groupservice {

namespace {

constexpr uint32_t kLoopback = 0x7F000001;

class CGsIpSocket : public GroupSocket {
public:
    bool Open(uint16_t port, uint32_t multicast) {
        m_port = port;
        return m_socket.Open(port) == 0 && (multicast == 0 || m_socket.Join(multicast) == 0);
    }

    void SendTo(std::string_view datagram, uint32_t host) override {
        m_socket.Send(datagram.data(), datagram.size(), {host, m_port});
    }

    // A computer with several addresses sends to itself from any of them, but is one member of a group.
    bool Receive(std::string& datagram, uint32_t& sender) override {
        std::array<char, kLongestDatagram> data;
        platform::DatagramAddress from;
        size_t size = 0;
        platform::Error error;
        do error = m_socket.Receive(data.data(), data.size(), size, from, nullptr, 0);
        while (error == platform::kErrorMoreData);
        if (error) return false;
        datagram.assign(data.data(), size);
        if (from.host != m_lastSender) {
            const std::vector<uint32_t> own = platform::OwnHosts();
            m_lastSender = from.host;
            m_lastMember = std::ranges::find(own, from.host) == own.end() ? from.host : own.front();
        }
        sender = m_lastMember;
        return true;
    }

    platform::Event& Readable() override { return m_socket.Readable(); }

private:
    platform::DatagramSocket m_socket;
    uint16_t m_port = 0;
    uint32_t m_lastSender = 0;
    uint32_t m_lastMember = 0;
};

}  // namespace

std::unique_ptr<GroupSocket> UdpNetwork::Open(uint16_t port, uint32_t multicast) {
    auto socket = std::make_unique<CGsIpSocket>();
    if (!socket->Open(port, multicast)) return nullptr;
    return socket;
}

std::string UdpNetwork::HostName() const {
    std::array<char, 256> name{};
    gethostname(name.data(), name.size() - 1);
    return platform::FromUtf8(name.data());
}

uint32_t UdpNetwork::OwnHost() const {
    const std::vector<uint32_t> own = platform::OwnHosts();
    return own.empty() ? kLoopback : own.front();
}

}  // namespace groupservice
