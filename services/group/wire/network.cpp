/*
 * Carries datagrams over UDP for SealedSocket, which CGsIpSocket supplies with the plain ways to
 * send and read. One socket serves the port, and m_ownSockets holds further ones by own address,
 * which show what address a caller used. ReceiveAny notes that address in KnownComputers, and
 * OwnFor finds it again, so that an answer leaves from where the question went. LookAtCards runs
 * before each Send and Read and renews cards, sockets and group memberships. UdpNetwork hands the
 * same key and the same KnownComputers to all its sockets.
 */
#include "services/group/wire/network.h"

#include <array>
#include <span>

#include <unistd.h>

#include "platform/base/text.h"
#include "services/group/wire/packet.h"
#include "services/group/wire/sealed_socket.h"

namespace groupservice {

namespace {

constexpr uint32_t kLoopback = 0x7F000001;

class CGsIpSocket final : public SealedSocket {
public:
    CGsIpSocket(GroupKey& key, KnownComputers& computers) : SealedSocket(key), m_computers(computers) {}

    bool Open(uint16_t port, uint32_t multicast) {
        m_port = port;
        m_multicast = multicast;
        // Both return an error, where 0 means success. LookAtCards needs m_port and m_multicast,
        // so they are set before it runs.
        if (m_socket.Open(port) || m_toUnproven.Open(0)) return false;
        LookAtCards();
        return multicast == 0 || m_hasJoined;
    }

    std::vector<platform::Event*> Readable() override {
        // The pointers lead into the sockets themselves, and LookAtCards may change m_ownSockets,
        // so the list does not outlast the next Send or Read.
        std::vector<platform::Event*> events{&m_socket.Readable()};
        for (auto& [host, socket] : m_ownSockets) events.push_back(&socket.Readable());
        return events;
    }

private:
    uint16_t Port() const override { return m_port; }
    bool IsOwn(uint32_t host) const override { return m_computers.IsOwn(host); }

    void Send(std::string_view bytes, uint32_t host) override {
        LookAtCards();
        if (IsOneHost(host)) {
            // It goes to each known address of that computer, as some may no longer be in use.
            // Errors are passed over, so that one dead address doesn't keep the rest from getting
            // it.
            for (uint32_t address : m_computers.AddressesOf(host))
                std::ignore = m_socket.Send(bytes.data(), bytes.size(), {address, m_port}, OwnFor(address));
        } else {
            // A broadcast or a group is reached through each card in turn, with that card's
            // address as the source.
            for (const platform::NetworkCard& card : m_cards)
                std::ignore = m_socket.Send(bytes.data(), bytes.size(), {host, m_port}, card.host);
        }
    }

    void SendToUnproven(std::string_view bytes, uint32_t host) override {
        for (uint32_t address : m_computers.AddressesOf(host))
            std::ignore = m_toUnproven.Send(bytes.data(), bytes.size(), {address, m_port}, OwnFor(address),
                                            platform::DatagramSocket::WhenFull::Lose);
    }

    bool Read(std::string& bytes, uint32_t& from) override {
        LookAtCards();
        std::array<char, kLongestDatagram + kSealSize> data;
        platform::DatagramAddress sender;
        size_t size = 0;
        platform::Error error;
        // What does not fit into the buffer is skipped and the next one taken, so that an overlong
        // datagram doesn't hide those behind it.
        do error = ReceiveAny(data, size, sender);
        while (error == platform::kErrorMoreData);
        if (error) return false;
        bytes.assign(data.data(), size);
        from = sender.host;
        return true;
    }

    std::optional<uint32_t> SenderOf(std::string_view bytes, uint32_t from) override {
        // The control channel has no group's multicast address; see CGsTransport::CountMessage.
        const auto numbers = m_multicast ? KnownComputers::InOrder : KnownComputers::AtRandom;
        return m_computers.SenderOf(bytes, from, platform::Ticks(), numbers);
    }
    uint32_t ComputerAt(uint32_t address) const override { return m_computers.ComputerAt(address); }
    void AreOne(uint32_t known, uint32_t address) override { m_computers.AreOne(known, address); }

    platform::Error ReceiveAny(std::span<char> data, size_t& size, platform::DatagramAddress& from) {
        platform::Error error = m_socket.Receive(data.data(), data.size(), size, from, nullptr, 0);
        // Goes on to the next socket only while there was nothing to read; a datagram or another
        // error ends the search.
        for (auto own = m_ownSockets.begin(); error == platform::kErrorTimeout && own != m_ownSockets.end(); ++own) {
            error = own->second.Receive(data.data(), data.size(), size, from, nullptr, 0);
            if (error == 0) m_computers.SetCalled(from.host, own->first);
        }
        return error;
    }

    // The address that was called may have gone with its card since then; 0 then names no source,
    // as it does for a host that never called.
    uint32_t OwnFor(uint32_t address) const {
        const uint32_t called = m_computers.CalledBy(address);
        return m_ownSockets.contains(called) ? called : 0;
    }

    // They come and go while the computer runs, and leave the group then.
    void LookAtCards() {
        constexpr int64_t kPause = platform::kTicksPerSecond;
        // Looks at most once a second, but every time while no card is known, which also makes the
        // first call look.
        if (!m_cards.empty() && platform::Ticks() - m_lastLook < kPause) return;
        m_lastLook = platform::Ticks();
        m_cards = platform::OwnCards();
        platform::OpenOwnSockets(m_port, m_ownSockets);
        m_computers.SetOwn(platform::OwnHosts(), m_cards);
        // One card that joins is enough for Open; failures on others leave m_hasJoined as it is.
        for (const platform::NetworkCard& card : m_cards)
            if (m_multicast && m_socket.Join(m_multicast, card.host) == 0) m_hasJoined = true;
    }

    KnownComputers& m_computers;
    platform::DatagramSocket m_socket;
    platform::DatagramSocket m_toUnproven;  // whatever fills it, the other one is free
    platform::OwnSockets m_ownSockets;
    uint16_t m_port = 0;
    uint32_t m_multicast = 0;
    std::vector<platform::NetworkCard> m_cards;
    bool m_hasJoined = false;
    int64_t m_lastLook = 0;
};

}  // namespace

std::unique_ptr<GroupSocket> UdpNetwork::Open(uint16_t port, uint32_t multicast) {
    // The socket keeps a reference to m_computers, so this network must outlive it. What one
    // socket learns of a computer holds for the others, too.
    auto socket = std::make_unique<CGsIpSocket>(m_key, m_computers);
    if (!socket->Open(port, multicast)) return nullptr;
    return socket;
}

std::string UdpNetwork::HostName() const {
    std::array<char, 256> name{};
    // The last byte is held back and stays 0, so that a name of full length still ends.
    gethostname(name.data(), name.size() - 1);
    return platform::FromUtf8(name.data());
}

uint32_t UdpNetwork::OwnHost() const {
    const std::vector<uint32_t> own = platform::OwnHosts();
    return own.empty() ? kLoopback : own.front();
}

uint32_t UdpNetwork::ComputerAt(uint32_t host) const {
    return m_computers.ComputerAt(host);
}

uint32_t UdpNetwork::AddressOf(uint32_t computer) const {
    return m_computers.LatestAddressOf(computer);
}

}  // namespace groupservice
