// The packets of a channel that are on their way: at most one for each sequence number, until all who are to have it
// have acknowledged it.
#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <map>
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
    uint16_t message = 0;
    uint32_t index = 0;
    uint32_t host = 0;  // where it goes, or the multicast address
    int64_t asked = 0;  // the moment of the counter when somebody asked for what it says
    Receivers receivers = Receivers::AllMembers;
    bool isFragment = false;
    bool isUrgent = false;
};

class SendWindow {
public:
    bool AddMember(uint32_t host);                   // false for one that was a member before
    void AwaitMember(uint32_t host);                 // it may have started, and is added again then
    std::set<uint32_t> Members() const;              // but for those that are silent or awaited
    std::map<uint32_t, int64_t> AllMembers() const;  // with the moment when each joined, or began anew

    // Members that last heard what went to all only when it was sent again, to them alone: many routers and switches
    // carry no multicasts.
    std::vector<uint32_t> Unreached() const;

    bool IsFree(int sequence) const { return !m_slots[sequence]; }
    int CountFragments() const;        // of long messages
    bool Has(uint16_t message) const;  // somebody has not acknowledged it

    // Gives the packet the place that it may take first, from that of the sequence number on, and tells the moment of
    // the counter; never while it has to wait for answers. A place is kept for whoever was heard lately, and for long
    // messages, which leave one to short ones. Else nobody waits for those that are silent: what they miss is kept
    // until they are heard again or given up.
    int64_t FindPlace(OutgoingPacket& packet, int from) const;
    void Put(OutgoingPacket packet);
    std::deque<OutgoingPacket> TakeMissed(uint32_t host);  // as it was sent, for it alone

    // True when it comes from one that had been given up, and is a member again.
    bool Acknowledge(const CGsPacket& answer, uint32_t from);
    const std::set<uint32_t>& GivenUp() const { return m_givenUp; }  // they have not answered since
    const OutgoingPacket* PacketIn(int sequence) const;              // null when the place is free

    // When to look next who has not answered; never while nothing is on its way.
    int64_t NextCheck() const;
    bool IsDue(int sequence) const;

    // Who has not answered. They get the packet again, each time after twice the pause, and are given up when they have
    // been silent for six seconds: a network that loses every tenth packet costs nobody the group. What was for them
    // alone is dropped.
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
        int64_t joined = 0;
        bool isJoining = false;  // again
        bool isUnreached = false;
        uint8_t acknowledged = 0;  // a bit for each sequence number

        bool Has(int sequence) const { return acknowledged >> sequence & 1; }
    };

    int64_t OpensAt(const OutgoingPacket& packet) const;
    bool IsAwaited(int sequence, uint32_t host) const;
    std::vector<uint32_t> Awaited(int sequence) const;  // of a place that is taken
    int CountAwaited(uint32_t host) const;              // answers
    void Settle(uint32_t host);                         // whether answers are awaited from it
    void Free(int sequence);
    void FreeIfComplete(int sequence);
    void KeepForSilent(int sequence);

    std::array<std::optional<Slot>, kSequences> m_slots;
    std::array<int64_t, kSequences> m_restsUntil{};  // see kRestOfSequence
    std::map<uint32_t, int64_t> m_silentSince;       // moments, of those from whom answers are awaited
    std::map<uint32_t, std::deque<OutgoingPacket>> m_missed;
    std::vector<Member> m_members;
    std::set<uint32_t> m_givenUp;  // some may be members again, but silent
};

}  // namespace groupservice
