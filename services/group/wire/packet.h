// One datagram between group services. Messages that are too long for one travel in several.
//
//     offset  size
//          0   u8   0x16
//          1   u8   PacketType
//          2  u16   sequence, 0 to 7: what answers refer to; newer ones also repeat the message and the index
//          4  u16   how long ago somebody asked for what it says: in tenths of a second, or from 0x8000 on in minutes
//          6  u16   message, the same in all packets of a long one
//          8  u32   index of the packet in its message
//         12  u16   length n of the payload
//         14  u32   length of the message; in answers 1 where the packet was sent again
//         18   n    payload
//     18 + n  u16   sum of the payload's bytes
//     20 + n   u8   seconds beyond those minutes
//     21 + n   u8   0x17
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace groupservice {

enum class PacketType : uint8_t {
    Data = 0,
    DataAgain = 1,
    Acknowledged = 2,
    Damaged = 3,  // asks for it again
};

inline constexpr int kSequences = 8;

// Milliseconds between an acknowledged packet and the next one with its sequence number, where the acknowledgement
// names nothing else: one that the network brings late or twice must not be taken for that of the next packet.
inline constexpr int kRestOfSequence = 10;

inline constexpr size_t kMostPayload = 490;
inline constexpr size_t kLongestDatagram = 512;
inline constexpr size_t kMostFragments = 200;
inline constexpr size_t kLongestMessage = kMostFragments * kMostPayload;

struct CGsPacket {
    PacketType type = PacketType::Data;
    uint16_t sequence = 0;
    uint16_t message = 0;
    uint32_t index = 0;
    uint32_t messageLength = 0;
    std::string_view payload = {};
    int64_t age = 0;       // ticks since somebody asked for what it says, in steps
    bool isIntact = true;  // the sum was right

    bool IsData() const { return type == PacketType::Data || type == PacketType::DataAgain; }
    bool IsFragment() const { return payload.size() < messageLength; }
    std::string Write() const;

    // Nothing for what is no packet. The payload is that of the datagram.
    static std::optional<CGsPacket> Read(std::string_view datagram);
};

void SetType(std::string& datagram, PacketType type);
void SetSequence(std::string& datagram, int sequence);
void SetAge(std::string& datagram, int64_t age);

}  // namespace groupservice
