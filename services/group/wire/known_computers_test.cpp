/*
 * Plays datagrams from four addresses to one KnownComputers and checks whom it names as their
 * sender. The steps build on each other: first come matches that must join nobody, then two that
 * join kOne and kSecondCard, then what follows from that.
 */
#include "services/group/wire/known_computers.h"

#include <gtest/gtest.h>

#include "platform/time/clock.h"
#include "services/group/wire/packet.h"

namespace groupservice {

namespace {

using platform::kTicksPerMillisecond;

constexpr uint32_t kOne = 0x0A000002, kSecondCard = 0x0A010002, kOther = 0x0A010003, kTwin = 0x0A000009;

// Equal arguments give equal bytes, and so equal hashes.
std::string Datagram(uint16_t message, PacketType type = PacketType::Data) {
    return CGsPacket{.type = type, .message = message, .messageLength = 5, .payload = "where"}.Write();
}

TEST(KnownComputers, TellByWhatIsSaidTwiceWhoHasTwoCards) {
    KnownComputers computers;
    computers.SetOwn({0x0A000001, 0x0A010001}, {{0x0A000001, 0xFFFFFF00}, {0x0A010001, 0xFFFFFF00}});
    int64_t now = 0;
    // Each call moves the clock on by 1 ms. The 55 calls before the jump below stay within the 100
    // ms for which a datagram is remembered.
    const auto sender = [&](const std::string& datagram, uint32_t from,
                            KnownComputers::Numbers numbers = KnownComputers::AtRandom) {
        return computers.SenderOf(datagram, from, now += kTicksPerMillisecond, numbers);
    };
    for (uint16_t i = 10; i < 20; ++i) {  // twins that were installed alike
        for (uint32_t host : {kOne, kTwin}) EXPECT_EQ(sender(Datagram(i), host), host);
        // These two are in different networks and match ten times; only InOrder keeps them apart.
        for (uint32_t host : {kTwin, kOther}) EXPECT_EQ(sender(Datagram(i + 100), host, KnownComputers::InOrder), host);
    }
    for (int i = 0; i < 3; ++i) {  // acknowledgements are all alike
        EXPECT_EQ(sender(Datagram(1, PacketType::Acknowledged), kOne), kOne);
        EXPECT_EQ(sender(Datagram(1, PacketType::Acknowledged), kOther), kOther);
    }
    EXPECT_EQ(sender(Datagram(1), kOne), kOne);
    EXPECT_EQ(sender(Datagram(1), kOther), kOther) << "that may be chance";
    EXPECT_EQ(sender(Datagram(2), kOne), kOne);
    EXPECT_EQ(sender(Datagram(2), kSecondCard), kSecondCard);
    EXPECT_EQ(sender(Datagram(3), kOne), kOne);
    EXPECT_EQ(sender(Datagram(3), kSecondCard), std::nullopt);
    EXPECT_EQ(sender(Datagram(4), kSecondCard), kOne);
    EXPECT_EQ(sender(Datagram(4), kOne), std::nullopt);
    EXPECT_EQ(sender(Datagram(5), kOther), kOther);
    EXPECT_EQ(computers.AddressesOf(kOne), (std::vector<uint32_t>{kOne, kSecondCard}));
    EXPECT_EQ(computers.LatestAddressOf(kOne), kSecondCard);

    // The copy of message 4 that was remembered is 203 ms old at the next call, so it no longer
    // counts.
    now += 200 * kTicksPerMillisecond;
    EXPECT_EQ(sender(Datagram(4), kSecondCard), kOne) << "a new one, with the number of an old one";
}

}  // namespace

}  // namespace groupservice
