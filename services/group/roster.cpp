/*
 * Keeps for each sign of a group how the last command ended there. Expect marks all signs as
 * awaited, TakeAnswer clears that one by one, HaveAnswered tells whether to wait on, and Failures
 * sums up. A lock guards the entries, since the methods may be called from several threads.
 */
#include "services/group/roster.h"

#include <algorithm>

#include "common/sign_groups.h"
#include "platform/base/text.h"
#include "services/group/group_log.h"

namespace groupservice {

// A sign may belong to several of the groups that make up one.
Roster::Roster(const std::vector<GroupSign>& signs) {
    for (const GroupSign& sign : signs) {
        // A name counts only together with its computer, and without regard to case: "Lobby" and
        // "LOBBY" on one host are one entry, on two hosts they are two. The first one stays.
        const auto isIt = [&](const Entry& entry) {
            return entry.last.sign.host == sign.host && platform::EqualNoCase(entry.last.sign.name, sign.name);
        };
        if (std::ranges::any_of(m_entries, isIt)) continue;
        m_entries.push_back({.last = {.sign = sign}});
    }
}

std::set<uint32_t> Roster::Hosts() const {
    platform::Guard guard(m_lock);
    std::set<uint32_t> hosts;
    for (const Entry& entry : m_entries) hosts.insert(entry.last.sign.host);
    return hosts;
}

bool Roster::Has(uint32_t host) const {
    platform::Guard guard(m_lock);
    return std::ranges::any_of(m_entries, [host](const Entry& entry) { return entry.last.sign.host == host; });
}

void Roster::FindComputers(const GroupNetwork& network) {
    platform::Guard guard(m_lock);
    // Answers and sets of hosts are compared with the addresses stored here, so they have to be
    // those the network gives.
    for (Entry& entry : m_entries) entry.last.sign.host = network.ComputerAt(entry.last.sign.host);
}

std::vector<GroupSign> Roster::SignsOf(const std::set<uint32_t>& hosts) const {
    platform::Guard guard(m_lock);
    std::vector<GroupSign> signs;
    for (const Entry& entry : m_entries)
        if (hosts.contains(entry.last.sign.host)) signs.push_back(entry.last.sign);
    return signs;
}

void Roster::Expect(uint8_t command) {
    platform::Guard guard(m_lock);
    // From now on late answers to another command no longer fit and are passed over.
    m_command = command;
    for (Entry& entry : m_entries) entry.isAwaited = true;
}

uint8_t Roster::LastCommand() const {
    platform::Guard guard(m_lock);
    return m_command;
}

void Roster::TakeAnswer(uint32_t host, std::string_view sign, uint8_t command, uint32_t status, std::string_view text) {
    platform::Guard guard(m_lock);
    for (Entry& entry : m_entries) {
        const GroupSign& known = entry.last.sign;
        if (command != m_command || known.host != host || !platform::EqualNoCase(known.name, sign)) continue;
        // The new entry is complete, with a copy of the sign, before it replaces the one `known`
        // refers to. It is no longer awaited.
        entry = {.last = {known, status, std::string(text)}};
    }
}

bool Roster::HaveAnswered(const std::set<uint32_t>& hosts) const {
    platform::Guard guard(m_lock);
    // Signs on hosts outside the set hold nothing up; with an empty set the result is true.
    return std::ranges::all_of(
        m_entries, [&](const Entry& entry) { return !entry.isAwaited || !hosts.contains(entry.last.sign.host); });
}

std::vector<Roster::Failure> Roster::Failures(const std::set<uint32_t>& silentHosts) const {
    platform::Guard guard(m_lock);
    std::vector<Failure> failures;
    for (const Entry& entry : m_entries) {
        // The order decides: a sign that is both silent and awaited is reported as not connected.
        // For an awaited one the stored status is still that of an earlier command, so it is not
        // used.
        if (silentHosts.contains(entry.last.sign.host))
            failures.push_back({entry.last.sign, LX_GROUP_NOT_CONNECTED, StatusText(LX_GROUP_NOT_CONNECTED)});
        else if (entry.isAwaited)  // it was away at that time
            failures.push_back({entry.last.sign, LX_GROUP_DATA_NOT_RECEIVED, StatusText(LX_GROUP_DATA_NOT_RECEIVED)});
        else if (entry.last.status != LX_GROUP_SUCCESS)
            failures.push_back(entry.last);
    }
    return failures;
}

}  // namespace groupservice
