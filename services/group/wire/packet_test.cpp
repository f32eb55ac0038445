/*
 * Pins the bytes of packets and frames as they travel, and what reading makes of bytes that are
 * cut short, changed or strange. Ages go through writing, reading and SetAge, on both sides of the
 * place where tenths give way to minutes.
 */
#include "services/group/wire/packet.h"

#include <gtest/gtest.h>

#include "platform/time/clock.h"
#include "services/group/wire/frame.h"

namespace groupservice {

namespace {

using namespace std::string_view_literals;

TEST(Packet, HasItsBytesOnTheWire) {
    const CGsPacket packet{.type = PacketType::DataAgain,
                           .sequence = 5,
                           .message = 0x0102,
                           .index = 3,
                           .messageLength = 600,
                           .payload = "abc"};
    // 600 is 0x0258, low byte first, and the sum of abc is 97 + 98 + 99 = 294 or 0x0126. The sv
    // suffix keeps the zeros, at which a plain literal would seem to end.
    EXPECT_EQ(packet.Write(), "\x16\x01\x05\0\0\0\x02\x01\x03\0\0\0\x03\0\x58\x02\0\0abc\x26\x01\0\x17"sv);
    EXPECT_EQ((CGsPacket{.type = PacketType::Acknowledged, .sequence = 7}.Write()),
              "\x16\x02\x07\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\x17"sv);
}

TEST(Packet, IsReadOnlyWhereItIsWhole) {
    const std::string whole = CGsPacket{.messageLength = 3, .payload = "abc"}.Write();
    for (size_t size = 0; size < whole.size(); ++size) EXPECT_FALSE(CGsPacket::Read(whole.substr(0, size))) << size;
    EXPECT_EQ(CGsPacket::Read(whole)->payload, "abc");
    EXPECT_TRUE(CGsPacket::Read(whole)->isIntact);

    std::string damaged = whole;
    // Offset 19 is the second byte of the payload, so the sum becomes 316 where 294 is written.
    damaged[19] = 'x';
    EXPECT_FALSE(CGsPacket::Read(damaged)->isIntact);

    std::string strange = whole;
    strange[1] = 4;
    EXPECT_FALSE(CGsPacket::Read(strange)) << "an unknown type";
    strange = whole;
    strange[2] = 8;
    EXPECT_FALSE(CGsPacket::Read(strange)) << "a sequence number beyond the window";
}

TEST(Packet, TellsToTheSecondHowLongAgoSomebodyAsked) {
    // SetAge takes 3276 s over the limit to 3277 s, so tenths turn into minutes and seconds in
    // place. 3599 s become 60 minutes with no seconds left over.
    for (const int64_t seconds : {0, 59, 3276, 3277, 3599, 86'399}) {
        const int64_t age = seconds * platform::kTicksPerSecond;
        std::string datagram = CGsPacket{.age = age}.Write();
        EXPECT_EQ(CGsPacket::Read(datagram)->age, age);
        SetAge(datagram, age + platform::kTicksPerSecond);
        EXPECT_EQ(CGsPacket::Read(datagram)->age, age + platform::kTicksPerSecond);
    }
}

TEST(Frame, HasItsBytesOnTheWire) {
    EXPECT_EQ(CGsFramePacket{kBlankSign}.Write(), "\x01\0\0\0\0\0\0\0\0\0\0\x04"sv);
    const std::string terminate = CGsFramePacket{kTerminateGroup, "\x59\x1B"}.Write();
    EXPECT_EQ(terminate, "\x01\x01\0\0\x02\0\0\0\x59\x1B\0\0\0\x04"sv);
    EXPECT_EQ(CGsFramePacket::Read(terminate)->payload, "\x59\x1B");
    EXPECT_FALSE(CGsFramePacket::Read("\x01\x01\0\0\x03\0\0\0\x59\x1B"sv)) << "longer than what came";
}

TEST(Frame, KeepsThePlacesOfEmptyTexts) {
    platform::ByteWriter payload;
    WriteTexts(payload, {"Hall", "", "SUCCESS"});
    // An empty text travels as a space and comes back as that space, while the fourth text, which
    // was not sent, is read as empty.
    EXPECT_EQ(payload.Data(), "Hall\t \tSUCCESS");
    platform::ByteReader from(payload.Data());
    EXPECT_EQ(ReadTexts(from, 4), (std::vector<std::string>{"Hall", " ", "SUCCESS", ""}));
}

}  // namespace

}  // namespace groupservice
