/*
 * Keeps each sent packet in a numbered place until its receivers answer, and decides when that
 * place may be taken again. The caller asks FindPlace for a place and a moment, and calls Put once
 * that moment has come. Acknowledge then frees places, while Check, run when IsDue says so, names
 * who gets a packet again and who is dropped. All of this leans on m_silentSince, which holds a
 * host just while answers are awaited from it. Nothing here locks or sends, so the caller has to
 * do both.
 */
#include "services/group/wire/send_window.h"

#include <algorithm>

#include "platform/time/blocking.h"

namespace groupservice {

namespace {

// Milliseconds. Answers take a few, and longer where a computer is busy.
constexpr int kFirstPause = 100;
constexpr int kLastPause = 3200;
// The sum of the pauses, 100 + 200 + 400 + 800 + 1600 + 3200. A packet is due again after 100,
// 300, 700, 1500 and 3100 ms, and the check at 6300 ms gives up a host that has been silent since
// it went out.
constexpr int kLongestSilence = 6300;

constexpr int64_t kSilenceToAwait = 500 * platform::kTicksPerMillisecond;  // from then on others come first
constexpr size_t kMostMissed = 100;                                        // packets

// Those of older services name no packet.
bool IsNamed(const CGsPacket& answer) {
    // Number 0 with index 0 also reads as unnamed, and such an answer is matched by its place
    // alone.
    return answer.message != 0 || answer.index != 0;
}

}  // namespace

bool SendWindow::AddMember(uint32_t host) {
    auto member = std::ranges::find(m_members, host, &Member::host);
    const bool isThere = member != m_members.end();
    // A new member has no bits set, so it owes an answer to every packet for all that is on its
    // way; Settle below starts its silence.
    if (!isThere) member = m_members.insert(member, {host});
    member->joined = platform::Ticks();
    member->isJoining = false;
    Settle(host);
    // A host stays in m_givenUp until it answers, so adding it again before that gives false too.
    return !isThere && !m_givenUp.contains(host);
}

void SendWindow::AwaitMember(uint32_t host) {
    // This only hides the host from Members; its answers are still awaited. An unknown host
    // changes nothing.
    for (Member& member : m_members) member.isJoining |= member.host == host;
}

std::set<uint32_t> SendWindow::Members() const {
    std::set<uint32_t> hosts;
    for (const Member& member : m_members) {
        const auto silent = m_silentSince.find(member.host);
        const bool isSilent = silent != m_silentSince.end() && platform::Ticks() >= silent->second + kSilenceToAwait;
        if (!isSilent && !member.isJoining) hosts.insert(member.host);
    }
    return hosts;
}

std::map<uint32_t, int64_t> SendWindow::AllMembers() const {
    std::map<uint32_t, int64_t> hosts;
    for (const Member& member : m_members) hosts[member.host] = member.joined;
    return hosts;
}

std::vector<uint32_t> SendWindow::Unreached() const {
    std::vector<uint32_t> hosts;
    for (const Member& member : m_members)
        if (member.isUnreached) hosts.push_back(member.host);
    return hosts;
}

bool SendWindow::IsAwaited(int sequence, uint32_t host) const {
    const auto& slot = m_slots[sequence];
    // What goes to one host is awaited from it even if it is no member.
    if (!slot || slot->packet.receivers == Receivers::One) return slot && slot->packet.host == host;
    const auto member = std::ranges::find(m_members, host, &Member::host);
    return member != m_members.end() && !member->Has(sequence);
}

std::vector<uint32_t> SendWindow::Awaited(int sequence) const {
    // The place must be taken, since the slot is read without a test.
    const OutgoingPacket& packet = m_slots[sequence]->packet;
    if (packet.receivers == Receivers::One) return {packet.host};
    std::vector<uint32_t> hosts;
    for (const Member& member : m_members)
        if (!member.Has(sequence)) hosts.push_back(member.host);
    return hosts;
}

int SendWindow::CountFragments() const {
    return static_cast<int>(
        std::ranges::count_if(m_slots, [](const auto& slot) { return slot && slot->packet.isFragment; }));
}

bool SendWindow::Has(uint16_t message) const {
    const auto isIt = [message](const OutgoingPacket& packet) { return packet.message == message; };
    return std::ranges::any_of(m_slots, [&](const auto& slot) { return slot && isIt(slot->packet); }) ||
           std::ranges::any_of(m_missed, [&](const auto& entry) { return std::ranges::any_of(entry.second, isIt); });
}

int64_t SendWindow::OpensAt(const OutgoingPacket& packet) const {
    int64_t opensAt = m_restsUntil[packet.sequence];
    const auto& slot = m_slots[packet.sequence];
    if (!slot) return opensAt;
    if (slot->packet.isFragment) return platform::kNever;
    // The place opens when the last of those awaited has been silent for 500 ms: with one silent
    // since 0 and another since 300 ms, at 800 ms. Each of them must have an entry in
    // m_silentSince, or at() throws.
    for (uint32_t host : Awaited(packet.sequence)) {
        if (packet.receivers == Receivers::One && packet.host == host) return platform::kNever;
        opensAt = std::max(opensAt, m_silentSince.at(host) + kSilenceToAwait);
    }
    return opensAt;
}

int64_t SendWindow::FindPlace(OutgoingPacket& packet, int from) const {
    if (packet.isFragment && CountFragments() == kSequences - 1) return platform::kNever;
    const int64_t now = platform::Ticks();
    int64_t opensAt = platform::kNever;
    int place = from;
    for (int i = 0; i < kSequences; ++i) {
        packet.sequence = (from + i) % kSequences;
        // A place that opened long ago counts as open now, so the first open one from the starting
        // number wins, not the one that has been free longest.
        const int64_t moment = std::max(OpensAt(packet), now);
        if (moment >= opensAt) continue;
        opensAt = moment;
        place = packet.sequence;
    }
    packet.sequence = place;
    return opensAt;
}

void SendWindow::Put(OutgoingPacket packet) {
    const int sequence = packet.sequence;
    // This must come before Free, which clears both the packet and the bits that tell who still
    // lacks it.
    if (m_slots[sequence]) KeepForSilent(sequence);
    Free(sequence);
    const int64_t now = platform::Ticks();
    m_slots[sequence] = Slot{std::move(packet), kFirstPause, platform::After(kFirstPause)};
    // A host that already owes answers keeps its older moment, so silence adds up over several
    // packets. If this packet is all it owes, a silence since 0 is moved to 1500 ms when it is now
    // 2000: the host still counts as silent, but is not given up before 7800.
    for (uint32_t host : Awaited(sequence)) {
        const auto [silent, isNew] = m_silentSince.try_emplace(host, now);
        // Whoever did not answer what made way holds up nobody now, and has all the time to answer this.
        if (!isNew && CountAwaited(host) == 1) silent->second = std::max(silent->second, now - kSilenceToAwait);
    }
}

void SendWindow::KeepForSilent(int sequence) {
    for (uint32_t host : Awaited(sequence)) {
        std::deque<OutgoingPacket>& missed = m_missed[host];
        missed.push_back(m_slots[sequence]->packet);
        missed.back().host = host;
        missed.back().receivers = Receivers::One;
        // The oldest goes first, so a host that comes back finds the latest hundred.
        if (missed.size() > kMostMissed) missed.pop_front();
    }
}

std::deque<OutgoingPacket> SendWindow::TakeMissed(uint32_t host) {
    auto missed = m_missed.extract(host);
    return missed ? std::move(missed.mapped()) : std::deque<OutgoingPacket>();
}

int SendWindow::CountAwaited(uint32_t host) const {
    int count = 0;
    for (int sequence = 0; sequence < kSequences; ++sequence) count += IsAwaited(sequence, host);
    return count;
}

void SendWindow::Settle(uint32_t host) {
    // An existing entry keeps its moment; Acknowledge erases it beforehand to start the silence
    // anew.
    if (CountAwaited(host) > 0)
        m_silentSince.try_emplace(host, platform::Ticks());
    else
        m_silentSince.erase(host);
}

void SendWindow::Free(int sequence) {
    m_slots[sequence].reset();
    // A bit left set would pass for an answer to the next packet in this place.
    for (Member& member : m_members) member.acknowledged &= ~(1 << sequence);
}

void SendWindow::FreeIfComplete(int sequence) {
    if (std::ranges::all_of(m_members, [=](const Member& member) { return member.Has(sequence); })) Free(sequence);
}

bool SendWindow::Acknowledge(const CGsPacket& answer, uint32_t from) {
    const int sequence = answer.sequence;
    const bool isBack = m_givenUp.erase(from) > 0;
    if (isBack) AddMember(from);
    const auto& slot = m_slots[sequence];
    const bool isLate =
        slot && IsNamed(answer) && (answer.message != slot->packet.message || answer.index != slot->packet.index);
    const bool isMeant = slot && !isLate;
    // Without a name, a late answer looks like a timely one. The place rests, so that a second
    // copy is not taken for an answer to the next packet.
    if (!IsNamed(answer)) m_restsUntil[sequence] = platform::After(kRestOfSequence);
    if (isMeant && slot->packet.receivers == Receivers::One) {
        if (slot->packet.host == from) Free(sequence);
    } else if (isMeant) {
        for (Member& member : m_members) {
            // Only a member's first answer counts, so a later one to a repeated copy can't mark it
            // as unreached.
            if (member.host != from || member.Has(sequence)) continue;
            member.acknowledged |= 1 << sequence;
            member.isUnreached = answer.messageLength > 0;
        }
        FreeIfComplete(sequence);
    }
    // Any answer, even a late one, proves the host alive: if it owes more, its silence starts
    // again from now.
    m_silentSince.erase(from);
    Settle(from);
    return isBack;
}

const OutgoingPacket* SendWindow::PacketIn(int sequence) const {
    return m_slots[sequence] ? &m_slots[sequence]->packet : nullptr;
}

int64_t SendWindow::NextCheck() const {
    int64_t next = platform::kNever;
    for (const auto& slot : m_slots)
        if (slot) next = std::min(next, slot->checkAt);
    return next;
}

bool SendWindow::IsDue(int sequence) const {
    return m_slots[sequence] && m_slots[sequence]->checkAt <= platform::Ticks();
}

SendWindow::Silent SendWindow::Check(int sequence) {
    Silent silent;
    auto& slot = m_slots[sequence];
    if (!slot) return silent;
    // A packet to all that went out while there were no members ends here.
    if (Awaited(sequence).empty()) return Free(sequence), silent;
    slot->pause = std::min(2 * slot->pause, kLastPause);
    slot->checkAt = platform::After(slot->pause);
    for (uint32_t host : Awaited(sequence)) {
        const bool isGivenUp =
            platform::Ticks() - m_silentSince.at(host) >= kLongestSilence * platform::kTicksPerMillisecond;
        (isGivenUp ? silent.givenUp : silent.sendAgain).push_back(host);
    }
    for (uint32_t host : silent.givenUp) {
        // Only members are remembered as given up; a host that was merely sent something for it
        // alone is just dropped.
        if (std::erase_if(m_members, [host](const Member& member) { return member.host == host; }))
            m_givenUp.insert(host);
        m_silentSince.erase(host);
        m_missed.erase(host);
    }

    // No answer will come for what the others have, in any place.
    for (int other = 0; other < kSequences && !silent.givenUp.empty(); ++other) {
        if (!m_slots[other]) continue;
        const OutgoingPacket& packet = m_slots[other]->packet;
        if (packet.receivers == Receivers::AllMembers)
            FreeIfComplete(other);
        else if (std::ranges::find(silent.givenUp, packet.host) != silent.givenUp.end())
            Free(other);
    }
    return silent;
}

}  // namespace groupservice
