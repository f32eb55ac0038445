/*
 * Turns a packet into the bytes of one datagram and back. Write lays the fields down in the order
 * in which Read takes them up, so a change to one needs the same change to the other. An age is
 * split over two places, and the setters change a finished datagram in place, before a seal stands
 * behind it.
 */
#include "services/group/wire/packet.h"

#include <algorithm>
#include <numeric>

#include "platform/base/bytes.h"
#include "platform/time/clock.h"

namespace groupservice {

namespace {

constexpr uint8_t kStart = 0x16;
constexpr uint8_t kEnd = 0x17;

constexpr int64_t kTenth = platform::kTicksPerSecond / 10;
constexpr int64_t kMinute = 60 * platform::kTicksPerSecond;
constexpr uint16_t kMinutes = 0x8000;

uint16_t SumOf(std::string_view bytes) {
    // The sum wraps at 65536. The cast to uint8_t counts a byte 0xFF as 255 even where char is
    // signed.
    return std::accumulate(bytes.begin(), bytes.end(), uint16_t{0},
                           [](uint16_t sum, char c) { return static_cast<uint16_t>(sum + static_cast<uint8_t>(c)); });
}

bool IsInMinutes(int64_t age) {
    return age >= kMinutes * kTenth;
}

uint16_t WrittenAge(int64_t age) {
    // 3276 s are 32760 tenths and go out as 0x7FF8. 3277 s pass the limit of 32768 tenths and
    // become 54 minutes, 0x8036, with 37 in the byte for seconds. A negative age is written as 0.
    if (!IsInMinutes(age)) return static_cast<uint16_t>(std::max<int64_t>(age, 0) / kTenth);
    return static_cast<uint16_t>(kMinutes + std::min<int64_t>(age / kMinute, UINT16_MAX - kMinutes));
}

uint8_t WrittenSeconds(int64_t age) {
    return static_cast<uint8_t>(IsInMinutes(age) ? age % kMinute / platform::kTicksPerSecond : 0);
}

int64_t ReadAge(uint16_t written) {
    return written < kMinutes ? written * kTenth : (written - kMinutes) * kMinute;
}

}  // namespace

std::string CGsPacket::Write() const {
    platform::ByteWriter datagram;
    datagram.Write(kStart);
    datagram.Write(type);
    datagram.Write(sequence);
    datagram.Write(WrittenAge(age));
    datagram.Write(message);
    datagram.Write(index);
    datagram.Write(static_cast<uint16_t>(payload.size()));
    datagram.Write(messageLength);
    datagram.Bytes(payload);
    datagram.Write(SumOf(payload));
    datagram.Write(WrittenSeconds(age));
    datagram.Write(kEnd);
    return datagram.Take();
}

std::optional<CGsPacket> CGsPacket::Read(std::string_view datagram) {
    platform::ByteReader from(datagram);
    CGsPacket packet;
    from.Skip(1);
    packet.type = from.Read<PacketType>();
    packet.sequence = from.Read<uint16_t>();
    packet.age = ReadAge(from.Read<uint16_t>());
    packet.message = from.Read<uint16_t>();
    packet.index = from.Read<uint32_t>();
    const auto length = from.Read<uint16_t>();
    packet.messageLength = from.Read<uint32_t>();
    packet.payload = from.Bytes(length);
    packet.isIntact = from.Read<uint16_t>() == SumOf(packet.payload);
    packet.age += from.Read<uint8_t>() * platform::kTicksPerSecond;
    from.Skip(1);
    // A wrong sum is no reason to refuse, as isIntact tells the caller of it. Ok is asked after
    // the last read, so nothing from a datagram cut short gets out.
    if (!from.Ok() || packet.type > PacketType::Damaged || packet.sequence >= kSequences) return std::nullopt;
    return packet;
}

void SetSequence(std::string& datagram, int sequence) {
    // The low byte is enough: sequences end at 7, so byte 3 stays 0. The sum covers the payload
    // alone and still holds.
    datagram[2] = static_cast<char>(sequence);
}

void SetType(std::string& datagram, PacketType type) {
    datagram[1] = static_cast<char>(type);
}

void SetAge(std::string& datagram, int64_t age) {
    platform::Store16(datagram.data() + 4, WrittenAge(age));
    datagram[datagram.size() - 2] = static_cast<char>(WrittenSeconds(age));
}

}  // namespace groupservice
