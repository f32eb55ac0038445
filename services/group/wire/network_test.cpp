/*
 * Runs UdpNetwork on the real sockets of the computer it is on. The tests check that a socket
 * hears what it sends to itself and to many, that answers leave from the address that was called,
 * and that nobody else can bind the service's addresses.
 */
#include "services/group/wire/network.h"

#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include "platform/base/descriptor.h"

namespace groupservice {

namespace {

// Holds on computers without any other network, too.
TEST(UdpNetwork, BringsBackWhatGoesToAllToAGroupAndToOneself) {
    constexpr uint32_t kGroup = 0xE1060708;
    UdpNetwork network;
    // Between 20000 and 39999, by process, so that test runs side by side seldom meet on one port.
    const auto port = static_cast<uint16_t>(20'000 + getpid() % 20'000);
    const auto socket = network.Open(port, kGroup);
    ASSERT_TRUE(socket);
    for (uint32_t host : {platform::kBroadcast, kGroup, network.OwnHost(), 0x7F000001u}) {
        socket->SendTo("question", host);
        std::string datagram;
        uint32_t sender = 0;
        EXPECT_TRUE(platform::WaitAny(socket->Readable(), 2000) != platform::kTimeout) << HostText(host);
        EXPECT_TRUE(socket->Receive(datagram, sender));
        EXPECT_EQ(datagram, "question");
        EXPECT_EQ(sender, network.OwnHost()) << "by whatever way it came";
    }
}

TEST(UdpNetwork, AnswersFromTheAddressThatWasCalled) {
    constexpr uint32_t kCaller = 0x7F000002;
    UdpNetwork network;
    const auto port = static_cast<uint16_t>(20'000 + getpid() % 20'000);
    const auto socket = network.Open(port, 0);
    platform::DatagramSocket caller;
    // The caller takes the same port number, because SendTo answers to the socket's own port at
    // the other host.
    ASSERT_TRUE(socket && caller.Open(port, kCaller) == 0);
    // The caller stays the same while the called address changes, so each round must replace what
    // the last one noted for it.
    for (uint32_t host : platform::OwnHosts()) {
        std::string datagram(20, 0);
        uint32_t sender = 0;
        size_t size = 0;
        platform::DatagramAddress from;
        EXPECT_EQ(caller.Send("question", 8, {host, port}, kCaller), 0u);
        EXPECT_TRUE(platform::WaitAny(socket->Readable(), 2000) != platform::kTimeout) << HostText(host);
        EXPECT_TRUE(socket->Receive(datagram, sender));
        socket->SendTo("answer", sender);
        EXPECT_EQ(caller.Receive(datagram.data(), datagram.size(), size, from, nullptr, 2000), 0u);
        EXPECT_EQ(from.HostText(), HostText(host));
    }
}

// Whoever opened an address of the computer would take what is sent there from the service.
TEST(UdpNetwork, SharesNoAddressWithOtherUsers) {
    UdpNetwork network;
    const auto port = static_cast<uint16_t>(20'000 + getpid() % 20'000);
    const auto socket = network.Open(port, 0);
    ASSERT_TRUE(socket);
    for (uint32_t host : platform::OwnHosts()) {
        const platform::OwnedFd other(::socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0));
        const int yes = 1;  // as much as other users can ask for
        // On Linux two UDP sockets can share an address and port if both set this option. The bind
        // below therefore fails only as long as the service's sockets go without it.
        setsockopt(*other, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
        const sockaddr_in address{AF_INET, htons(port), {htonl(host)}, {}};
        EXPECT_NE(bind(*other, reinterpret_cast<const sockaddr*>(&address), sizeof address), 0) << HostText(host);
    }
}

}  // namespace

}  // namespace groupservice
