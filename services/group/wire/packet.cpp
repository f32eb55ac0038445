#include "services/group/wire/packet.h"

#include <numeric>

#include "platform/base/bytes.h"

namespace groupservice {

namespace {

constexpr uint8_t kStart = 0x16;
constexpr uint8_t kEnd = 0x17;

uint16_t SumOf(std::string_view bytes) {
    return std::accumulate(bytes.begin(), bytes.end(), uint16_t{0},
                           [](uint16_t sum, char c) { return static_cast<uint16_t>(sum + static_cast<uint8_t>(c)); });
}

}  // namespace

std::string CGsPacket::Write() const {
    platform::ByteWriter datagram;
    datagram.Write(kStart);
    datagram.Write(type);
    datagram.Write(sequence);
    datagram.Write(uint16_t{0});
    datagram.Write(message);
    datagram.Write(index);
    datagram.Write(static_cast<uint16_t>(payload.size()));
    datagram.Write(messageLength);
    datagram.Bytes(payload);
    datagram.Write(SumOf(payload));
    datagram.Write(uint8_t{0});
    datagram.Write(kEnd);
    return datagram.Take();
}

std::optional<CGsPacket> CGsPacket::Read(std::string_view datagram) {
    platform::ByteReader from(datagram);
    CGsPacket packet;
    from.Skip(1);
    packet.type = from.Read<PacketType>();
    packet.sequence = from.Read<uint16_t>();
    from.Skip(2);
    packet.message = from.Read<uint16_t>();
    packet.index = from.Read<uint32_t>();
    const auto length = from.Read<uint16_t>();
    packet.messageLength = from.Read<uint32_t>();
    packet.payload = from.Bytes(length);
    packet.isIntact = from.Read<uint16_t>() == SumOf(packet.payload);
    from.Skip(2);
    if (!from.Ok() || packet.type > PacketType::Damaged || packet.sequence >= kSequences) return std::nullopt;
    return packet;
}

void SetSequence(std::string& datagram, int sequence) {
    datagram[2] = static_cast<char>(sequence);
}

void SetType(std::string& datagram, PacketType type) {
    datagram[1] = static_cast<char>(type);
}

}  // namespace groupservice
