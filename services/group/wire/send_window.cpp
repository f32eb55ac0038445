#include "services/group/wire/send_window.h"

#include <algorithm>

#include "platform/time/blocking.h"

namespace groupservice {

namespace {

// Milliseconds. Answers take a few, and longer where a computer is busy.
constexpr int kFirstPause = 100;
constexpr int kLastPause = 3200;

}  // namespace

void SendWindow::AddMember(uint32_t host) {
    if (std::ranges::find(m_members, host, &Member::host) == m_members.end()) m_members.push_back({host, 0});
}

std::vector<uint32_t> SendWindow::Members() const {
    std::vector<uint32_t> hosts;
    for (const Member& member : m_members) hosts.push_back(member.host);
    return hosts;
}

void SendWindow::Put(OutgoingPacket packet) {
    auto& slot = m_slots[packet.sequence];
    slot = Slot{std::move(packet), kFirstPause, platform::After(kFirstPause)};
}

void SendWindow::Free(int sequence) {
    m_slots[sequence].reset();
    m_restsUntil[sequence] = platform::After(kRestOfSequence);
    for (Member& member : m_members) member.acknowledged &= ~(1 << sequence);
}

void SendWindow::FreeIfComplete(int sequence) {
    if (std::ranges::all_of(m_members, [=](const Member& member) { return member.acknowledged >> sequence & 1; }))
        Free(sequence);
}

bool SendWindow::Acknowledge(int sequence, uint32_t from) {
    const bool isBack = m_givenUp.erase(from) > 0;
    if (isBack) AddMember(from);
    const auto& slot = m_slots[sequence];
    if (slot && slot->packet.receivers == Receivers::One) {
        if (slot->packet.host == from) Free(sequence);
    } else if (slot) {
        for (Member& member : m_members)
            if (member.host == from) member.acknowledged |= 1 << sequence;
        FreeIfComplete(sequence);
    }
    return isBack;
}

const std::string* SendWindow::PacketIn(int sequence) const {
    return m_slots[sequence] ? &m_slots[sequence]->packet.datagram : nullptr;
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
    auto& hosts = slot->pause < kLastPause ? silent.sendAgain : silent.givenUp;
    slot->pause *= 2;
    slot->checkAt = platform::After(slot->pause);
    if (slot->packet.receivers == Receivers::One) {
        hosts.push_back(slot->packet.host);
        if (!silent.givenUp.empty()) Free(sequence);
    } else {
        for (const Member& member : m_members)
            if (!(member.acknowledged >> sequence & 1)) hosts.push_back(member.host);
    }
    for (uint32_t host : silent.givenUp)
        if (std::erase_if(m_members, [host](const Member& member) { return member.host == host; }))
            m_givenUp.insert(host);

    // No answer will come for what the others have, in any place.
    for (int other = 0; other < kSequences; ++other) {
        const bool isForAll = m_slots[other] && m_slots[other]->packet.receivers == Receivers::AllMembers;
        if (isForAll && (other == sequence || !silent.givenUp.empty())) FreeIfComplete(other);
    }
    return silent;
}

}  // namespace groupservice
