#include "platform/link/datagram.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <set>

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <netinet/in.h>
#include <sys/socket.h>

#include "platform/link/line.h"

namespace platform {
namespace {

constexpr int kRoomForBurst = 4 << 20;  // bytes; the system may give less

sockaddr_in ToSystem(const DatagramAddress& address) {
    sockaddr_in system{};
    system.sin_family = AF_INET;
    system.sin_port = htons(address.port);
    system.sin_addr.s_addr = htonl(address.host);
    return system;
}
DatagramAddress FromSystem(const sockaddr_in& system) {
    return {ntohl(system.sin_addr.s_addr), ntohs(system.sin_port)};
}

void Allow(int socket, int option, int isAllowed = 1) {
    setsockopt(socket, SOL_SOCKET, option, &isAllowed, sizeof isAllowed);
}

// Computers of a closed network have no way to other networks, which would tell where multicast and broadcasts go:
// there they go out where others reach this computer.
in_addr_t OwnAddress() {
    const std::vector<uint32_t> hosts = OwnHosts();
    return hosts.empty() ? INADDR_ANY : htonl(hosts.front());
}

// A datagram as the system sends and receives it, with the card and the own address that it goes by.
struct Message {
    Message(void* data, size_t size, sockaddr_in& peer) : content{data, size} {
        head.msg_name = &peer;
        head.msg_namelen = sizeof peer;
        head.msg_iov = &content;
        head.msg_iovlen = 1;
        head.msg_control = control;
        head.msg_controllen = sizeof control;
    }
    Message(const Message&) = delete;

    iovec content;
    alignas(cmsghdr) char control[CMSG_SPACE(sizeof(in_pktinfo))] = {};
    msghdr head = {};
};

bool SendFrom(in_addr_t own, int socket, const void* data, size_t size, sockaddr_in to) {
    Message message(const_cast<void*>(data), size, to);
    cmsghdr* source = CMSG_FIRSTHDR(&message.head);
    *source = {CMSG_LEN(sizeof(in_pktinfo)), IPPROTO_IP, IP_PKTINFO};
    const in_pktinfo info = {0, {own}, {0}};
    std::memcpy(CMSG_DATA(source), &info, sizeof info);
    return sendmsg(socket, &message.head, 0) >= 0;
}

// The card is 0 where the system does not tell.
ssize_t ReceiveFrom(int socket, void* data, size_t room, DatagramAddress& from, int& card) {
    sockaddr_in sender{};
    Message message(data, room, sender);
    const ssize_t size = recvmsg(socket, &message.head, MSG_TRUNC);
    if (size < 0) return size;
    from = FromSystem(sender);
    in_pktinfo info{};
    if (const cmsghdr* way = CMSG_FIRSTHDR(&message.head)) std::memcpy(&info, CMSG_DATA(way), sizeof info);
    card = info.ipi_ifindex;
    return size;
}

}  // namespace

std::string DatagramAddress::HostText() const {
    char text[INET_ADDRSTRLEN];
    const in_addr address = ToSystem(*this).sin_addr;
    return inet_ntop(AF_INET, &address, text, sizeof text);
}

bool ParseHost(std::string_view text, uint32_t& host) {
    in_addr address;
    if (inet_pton(AF_INET, std::string(text).c_str(), &address) != 1) return false;
    host = ntohl(address.s_addr);
    return true;
}

// With each address of this machine that is in use.
template <class Do>
static void ForOwnAddresses(Do what) {
    ifaddrs* first = nullptr;
    if (getifaddrs(&first)) return;
    for (const ifaddrs* at = first; at; at = at->ifa_next)
        if (at->ifa_addr && at->ifa_addr->sa_family == AF_INET && (at->ifa_flags & IFF_UP)) what(*at);
    freeifaddrs(first);
}

static uint32_t HostIn(const sockaddr* address) {
    return address ? FromSystem(*reinterpret_cast<const sockaddr_in*>(address)).host : 0;
}

std::vector<uint32_t> OwnHosts() {
    std::vector<uint32_t> hosts;
    ForOwnAddresses([&](const ifaddrs& own) { hosts.push_back(HostIn(own.ifa_addr)); });
    std::ranges::stable_partition(hosts, [](uint32_t host) { return host >> 24 != IN_LOOPBACKNET; });
    return hosts;
}

std::vector<NetworkCard> OwnCards() {
    std::vector<NetworkCard> cards;
    std::set<std::string> names;
    ForOwnAddresses([&](const ifaddrs& own) {
        if (!(own.ifa_flags & IFF_LOOPBACK) && names.insert(own.ifa_name).second)
            cards.push_back({HostIn(own.ifa_addr), HostIn(own.ifa_netmask)});
    });
    if (cards.empty()) cards.push_back({INADDR_LOOPBACK, 0xFF000000});
    return cards;
}

DatagramSocket::DatagramSocket() = default;
DatagramSocket::~DatagramSocket() = default;
DatagramSocket::DatagramSocket(DatagramSocket&&) noexcept = default;
DatagramSocket& DatagramSocket::operator=(DatagramSocket&&) noexcept = default;

Error DatagramSocket::Open(uint16_t port, uint32_t host) {
    Close();
    OwnedFd socket(::socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0));
    if (!socket) return ErrorFromErrno(errno);
    Allow(*socket, SO_BROADCAST);
    setsockopt(*socket, SOL_SOCKET, SO_RCVBUF, &kRoomForBurst, sizeof kRoomForBurst);
    const int no = 0;  // multicast that only other sockets of the computer have joined
    setsockopt(*socket, IPPROTO_IP, IP_MULTICAST_ALL, &no, sizeof no);
    const int yes = 1;  // by which card a datagram came
    setsockopt(*socket, IPPROTO_IP, IP_PKTINFO, &yes, sizeof yes);
    // A free port is one that nobody shares; others may join once it is taken. An address of this machine is open to
    // its own user alone: what is sent there reaches whoever joined last.
    const sockaddr_in address = ToSystem({host, port});
    if (port) Allow(*socket, SO_REUSEADDR);
    if (port) Allow(*socket, SO_REUSEPORT);  // by the same user
    if (bind(*socket, reinterpret_cast<const sockaddr*>(&address), sizeof address)) return ErrorFromErrno(errno);
    const bool isForEverybody = host == 0 || host == kBroadcast;
    Allow(*socket, SO_REUSEADDR, isForEverybody);
    Allow(*socket, SO_REUSEPORT, !isForEverybody);
    m_line = std::make_unique<Line>(std::move(socket));
    return 0;
}

Error DatagramSocket::Join(uint32_t group, uint32_t own) {
    if (!m_line) return kErrorInvalidHandle;
    const auto joinAt = [&](in_addr_t own) {
        const ip_mreq membership = {{htonl(group)}, {own}};
        return setsockopt(*m_line->descriptor, IPPROTO_IP, IP_ADD_MEMBERSHIP, &membership, sizeof membership) == 0;
    };
    if (own) return joinAt(htonl(own)) ? 0 : ErrorFromErrno(errno);
    return joinAt(INADDR_ANY) || (errno == ENODEV && joinAt(OwnAddress())) ? 0 : ErrorFromErrno(errno);
}

void DatagramSocket::Close() {
    m_line.reset();
}

bool DatagramSocket::IsOpen() const {
    return m_line != nullptr;
}

uint16_t DatagramSocket::Port() const {
    sockaddr_in own{};
    socklen_t size = sizeof own;
    if (m_line) getsockname(*m_line->descriptor, reinterpret_cast<sockaddr*>(&own), &size);
    return FromSystem(own).port;
}

Error DatagramSocket::Send(const void* data, size_t size, const DatagramAddress& to, uint32_t own, WhenFull whenFull) {
    if (!m_line) return kErrorInvalidHandle;
    const sockaddr_in address = ToSystem(to);
    for (;;) {
        if (own ? SendFrom(htonl(own), *m_line->descriptor, data, size, address)
                : sendto(*m_line->descriptor, data, size, 0, reinterpret_cast<const sockaddr*>(&address),
                         sizeof address) >= 0)
            return 0;
        if (!own && errno == ENETUNREACH && SendFrom(OwnAddress(), *m_line->descriptor, data, size, address)) return 0;
        if (errno != EAGAIN && errno != EINTR) return ErrorFromErrno(errno);
        if (whenFull == WhenFull::Lose) return kErrorTimeout;
        if (const Error error = Await(m_line->writable, nullptr, EndOfWait(kForever))) return error;
    }
}

bool DatagramSocket::IsFromHere(const DatagramAddress& sender) const {
    if (sender.port != Port()) return false;
    const std::vector<uint32_t> hosts = OwnHosts();
    return std::find(hosts.begin(), hosts.end(), sender.host) != hosts.end();
}

Error DatagramSocket::Receive(void* data, size_t room, size_t& got, DatagramAddress& from, Event* stop,
                              int milliseconds, int* card) {
    got = 0;
    if (!m_line) return kErrorInvalidHandle;
    for (const int64_t until = EndOfWait(milliseconds);;) {
        int itsCard = 0;
        const ssize_t size = ReceiveFrom(*m_line->descriptor, data, room, from, itsCard);
        if (size >= 0) {
            if (card) *card = itsCard;
            if (static_cast<size_t>(size) > room) return kErrorMoreData;
            got = size;
            return 0;
        }
        if (errno != EAGAIN && errno != EINTR) return ErrorFromErrno(errno);
        if (until == 0 && errno == EAGAIN) return kErrorTimeout;
        if (Error error = Await(m_line->readable, stop, until)) return error;
    }
}

Event& DatagramSocket::Readable() {
    m_line->readable.Arm();
    return m_line->readable;
}

void OpenOwnSockets(uint16_t port, OwnSockets& sockets) {
    const std::vector<uint32_t> hosts = OwnHosts();
    std::erase_if(sockets, [&](const auto& own) { return std::ranges::find(hosts, own.first) == hosts.end(); });
    for (const uint32_t host : hosts) {
        DatagramSocket socket;
        if (!sockets.contains(host) && socket.Open(port, host) == 0) sockets.emplace(host, std::move(socket));
    }
}

}  // namespace platform
