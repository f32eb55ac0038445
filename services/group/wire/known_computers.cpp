/*
 * Traces a datagram back to one computer, whichever of its addresses it came from. SenderOf
 * compares the hash of a data packet with those heard a moment ago; when two addresses have
 * matched twice, AreOne joins them, and from then on whichever copy comes second is dropped.
 * Joined addresses lead to one address in m_computers, where ComputerAt looks them up. The public
 * methods call one another while they hold m_lock, so it must be a lock that its holder can take
 * again.
 */
#include "services/group/wire/known_computers.h"

#include <algorithm>
#include <functional>

#include "platform/time/clock.h"
#include "services/group/wire/packet.h"

namespace groupservice {

namespace {

constexpr int64_t kTimeOfNetwork = 100 * platform::kTicksPerMillisecond;
constexpr size_t kMostHeard = 1000;

// Two computers may happen to say the same at the same time, but not twice.
constexpr int64_t kTimeOfChance = 60 * platform::kTicksPerSecond;
constexpr size_t kMostAlike = 1000;

constexpr size_t kMostCallers = 1000;

}  // namespace

void KnownComputers::SetOwn(std::vector<uint32_t> addresses, std::vector<platform::NetworkCard> cards) {
    platform::Guard guard(m_lock);
    m_cards = std::move(cards);
    // The new addresses stay in front, because ComputerAt names this computer by the first one.
    for (uint32_t former : m_own)  // others may still know it by that
        if (std::ranges::find(addresses, former) == addresses.end()) addresses.push_back(former);
    m_own = std::move(addresses);
}

bool KnownComputers::AreInOneNetwork(uint32_t one, uint32_t other) const {
    return std::ranges::any_of(m_cards, [=](const platform::NetworkCard& card) {
        return ((one ^ card.host) & card.mask) == 0 && ((other ^ card.host) & card.mask) == 0;
    });
}

std::optional<uint32_t> KnownComputers::SenderOf(std::string_view datagram, uint32_t from, int64_t now,
                                                 Numbers numbers) {
    platform::Guard guard(m_lock);
    const uint32_t sender = ComputerAt(from);
    const auto packet = CGsPacket::Read(datagram);
    if (!packet || !packet->IsData()) return sender;  // answers are all alike

    // The front is the oldest. Fewer than kMostHeard remain, which leaves room for one more.
    while (!m_heard.empty() && (now - m_heard.front().when > kTimeOfNetwork || m_heard.size() >= kMostHeard))
        m_heard.pop_front();
    const size_t hash = std::hash<std::string_view>()(datagram);
    // The same bytes from the same address tell nothing of a second card, so they go through as a
    // repetition.
    const auto first =
        std::ranges::find_if(m_heard, [=](const Heard& heard) { return heard.hash == hash && heard.from != from; });
    if (first == m_heard.end()) {
        m_heard.push_back({hash, from, now});
        return sender;
    }
    const uint32_t known = ComputerAt(first->from);
    if (known == sender) return std::nullopt;
    if (numbers == InOrder || AreInOneNetwork(first->from, from)) return sender;

    std::erase_if(m_alike, [=](const auto& pair) { return now - pair.second > kTimeOfChance; });
    // minmax puts the smaller address first, so the pair is the same whichever of the two was
    // heard first.
    if (m_alike.erase(std::minmax(known, sender)) > 0) {
        AreOne(known, sender);
        return std::nullopt;
    }
    // When the map is full, a new pair is not remembered until older ones have run out.
    if (m_alike.size() < kMostAlike) m_alike.emplace(std::minmax(known, sender), now);
    return sender;
}

void KnownComputers::AreOne(uint32_t known, uint32_t address) {
    platform::Guard guard(m_lock);
    const uint32_t computer = ComputerAt(known), former = ComputerAt(address);
    m_latest[computer] = address;
    if (computer == former) return;
    // Keeps the map one step deep: if C led to B and B now joins A, both lead to A.
    for (auto& [other, its] : m_computers)
        if (its == former) its = computer;
    m_computers[former] = computer;
}

void KnownComputers::SetCalled(uint32_t caller, uint32_t own) {
    platform::Guard guard(m_lock);
    if (m_called.size() >= kMostCallers) m_called.clear();  // who calls again is known again
    m_called[caller] = own;
}

uint32_t KnownComputers::CalledBy(uint32_t caller) const {
    platform::Guard guard(m_lock);
    const auto called = m_called.find(caller);
    return called == m_called.end() ? 0 : called->second;
}

bool KnownComputers::IsOwn(uint32_t address) const {
    platform::Guard guard(m_lock);
    return std::ranges::find(m_own, address) != m_own.end();
}

uint32_t KnownComputers::ComputerAt(uint32_t address) const {
    platform::Guard guard(m_lock);
    if (IsOwn(address)) return m_own.front();
    const auto found = m_computers.find(address);
    return found == m_computers.end() ? address : found->second;
}

std::vector<uint32_t> KnownComputers::AddressesOf(uint32_t computer) const {
    platform::Guard guard(m_lock);
    std::vector<uint32_t> addresses = {computer};
    for (const auto& [address, known] : m_computers)
        if (known == computer) addresses.push_back(address);
    return addresses;
}

uint32_t KnownComputers::LatestAddressOf(uint32_t computer) const {
    platform::Guard guard(m_lock);
    const auto latest = m_latest.find(computer);
    return latest == m_latest.end() ? computer : latest->second;
}

}  // namespace groupservice
