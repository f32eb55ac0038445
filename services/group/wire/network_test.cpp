#include "services/group/wire/network.h"

#include <gtest/gtest.h>
#include <unistd.h>

namespace groupservice {

namespace {

// Holds on computers without any other network, too.
TEST(UdpNetwork, BringsBackWhatGoesToAllToAGroupAndToOneself) {
    constexpr uint32_t kGroup = 0xE1060708;
    UdpNetwork network;
    const auto port = static_cast<uint16_t>(20'000 + getpid() % 20'000);
    const auto socket = network.Open(port, kGroup);
    ASSERT_TRUE(socket);
    for (uint32_t host : {platform::kBroadcast, kGroup, network.OwnHost(), 0x7F000001u}) {
        socket->SendTo("question", host);
        std::string datagram;
        uint32_t sender = 0;
        EXPECT_TRUE(socket->Readable().Wait(2000)) << HostText(host);
        EXPECT_TRUE(socket->Receive(datagram, sender));
        EXPECT_EQ(datagram, "question");
        EXPECT_EQ(sender, network.OwnHost()) << "by whatever way it came";
    }
}

}  // namespace

}  // namespace groupservice
