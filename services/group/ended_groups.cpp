/*
 * Keeps the pairs of computer and port that still have to be told of an end, in a map under one
 * lock. Add notes who was silent, All gives those to remind and drops entries after a day, and
 * Remove strikes one that has answered. KeepIn has to come first if they are to outlast a restart,
 * and Save writes them when something has changed.
 */
#include "services/group/ended_groups.h"

#include "platform/time/clock.h"

namespace groupservice {

namespace {

constexpr size_t kMostKept = 1000;
constexpr int64_t kTimeToRemind = 24 * 3600 * platform::kTicksPerSecond;

}  // namespace

void EndedGroups::KeepIn(const std::string& path, const KeptFile::Tell& tell) {
    platform::Guard guard(m_lock);
    const std::string bytes =
        m_file.Open(path, "Signs that were away may act with groups that they are no longer in", tell);
    for (platform::ByteReader from(bytes); from.Left() > 0;) {
        const Member member{from.Read<uint32_t>(), from.Read<uint16_t>()};
        const int64_t told = ReadMoment(from);
        // A record that breaks off ends the reading; those before it count.
        if (!from.Ok()) break;
        m_members[member] = {told};
    }
}

void EndedGroups::Save() {
    platform::ByteWriter to;
    {
        platform::Guard guard(m_lock);
        if (!m_file.TakeChanges()) return;
        for (const auto& [member, told] : m_members) {
            if (told.membership != Was) continue;
            to.Write(member.first);
            to.Write(member.second);
            WriteMoment(to, told.when);
        }
    }
    // Written after the lock is released, so that a slow disk holds up nobody.
    m_file.Write(to.Data());
}

void EndedGroups::Add(uint16_t port, const std::set<uint32_t>& silent, Membership membership) {
    platform::Guard guard(m_lock);
    for (const uint32_t host : silent) {
        // When full, even a known pair is not renewed.
        if (m_members.size() >= kMostKept) return;
        m_members[{host, port}] = {platform::Ticks(), membership};
        m_file.Change();
    }
}

void EndedGroups::Remove(uint32_t host, uint16_t port) {
    platform::Guard guard(m_lock);
    FindComputers();
    // With port 0 this is the first entry at or behind that computer, so the next line must check
    // whose it is.
    const auto member = port ? m_members.find({host, port}) : m_members.lower_bound({host, 0});
    if (member == m_members.end() || member->first.first != host) return;
    m_members.erase(member);
    m_file.Change();
}

std::set<EndedGroups::Member> EndedGroups::All() {
    platform::Guard guard(m_lock);
    FindComputers();
    std::erase_if(m_members,
                  [now = platform::Ticks()](const auto& member) { return now - member.second.when >= kTimeToRemind; });
    std::set<Member> all;
    for (const auto& [member, told] : m_members) all.insert(member);
    return all;
}

// For callers that hold m_lock. Entries of one computer under two addresses fall together if their
// ports are equal.
void EndedGroups::FindComputers() {
    for (const auto& [member, told] : std::exchange(m_members, {}))
        m_members[{m_network.ComputerAt(member.first), member.second}] = told;
}

}  // namespace groupservice
