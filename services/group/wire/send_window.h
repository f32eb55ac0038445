// The packets of a channel that are on their way: at most one for each sequence number, until all who are to have it
// have acknowledged it.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "services/group/wire/packet.h"

namespace groupservice {

enum class Receivers { AllMembers, One };

struct OutgoingPacket {
    int sequence = 0;
    std::string datagram = {};
    uint32_t host = 0;  // where it goes, or the multicast address
    Receivers receivers = Receivers::AllMembers;
};

class SendWindow {
public:
    void AddMember(uint32_t host);
    std::vector<uint32_t> Members() const;

    bool IsFree(int sequence) const { return !m_slots[sequence]; }
    void Put(OutgoingPacket packet);

    // A moment of the counter: see kRestOfSequence.
    int64_t RestsUntil(int sequence) const { return m_restsUntil[sequence]; }

    // True when it comes from one that had been given up, and is a member again: its computer was only busy.
    bool Acknowledge(int sequence, uint32_t from);
    const std::string* PacketIn(int sequence) const;  // null when the place is free

    // When to look next who has not answered; never while nothing is on its way.
    int64_t NextCheck() const;
    bool IsDue(int sequence) const;

    // Who has not answered. They get the packet again, each time after twice the pause, and are given up when they have
    // been silent for six seconds: a network that loses every tenth packet costs nobody the group.
    struct Silent {
        std::vector<uint32_t> sendAgain;
        std::vector<uint32_t> givenUp;
    };
    Silent Check(int sequence);

private:
    struct Slot {
        OutgoingPacket packet;
        int pause;  // milliseconds until the next check
        int64_t checkAt;
    };
    struct Member {
        uint32_t host;
        uint8_t acknowledged;  // a bit for each sequence number
    };

    void Free(int sequence);
    void FreeIfComplete(int sequence);

    std::array<std::optional<Slot>, kSequences> m_slots;
    std::array<int64_t, kSequences> m_restsUntil{};
    std::vector<Member> m_members;
    std::set<uint32_t> m_givenUp;
};

}  // namespace groupservice
