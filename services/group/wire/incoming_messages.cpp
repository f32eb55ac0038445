#include "services/group/wire/incoming_messages.h"

#include <algorithm>
#include <functional>
#include <numeric>
#include <utility>

#include "platform/time/clock.h"

namespace groupservice {

namespace {

using platform::kTicksPerMillisecond;

// A network repeats a packet at once, but a busy computer may find it later. Senders repeat it while its place in the
// window is taken.
constexpr int64_t kTimeOfNetwork = 100 * kTicksPerMillisecond;
constexpr int64_t kTimeOfSender = 30'000 * kTicksPerMillisecond;

// What strangers can make this computer remember.
constexpr size_t kMostHeld = 100 * kLongestMessage;
constexpr size_t kMostPartials = 2000;
constexpr size_t kMostSenders = 2000;
constexpr size_t kMostShorts = 200;  // of each sender

uint16_t SumOf(std::string_view bytes) {
    return static_cast<uint16_t>(std::hash<std::string_view>()(bytes));
}

}  // namespace

size_t IncomingMessages::Partial::Size() const {
    return std::accumulate(fragments.begin(), fragments.end(), size_t{0},
                           [](size_t size, const std::string& fragment) { return size + fragment.size(); });
}

std::optional<std::string> IncomingMessages::Add(const CGsPacket& packet, uint32_t sender, int64_t now) {
    if (packet.messageLength > kLongestMessage) return std::nullopt;
    if (packet.IsFragment()) return AddFragment(packet, sender, now);
    if (IsRepeated(packet, sender, now)) return std::nullopt;
    return std::string(packet.payload);
}

// Some senders count long messages only: two commands of theirs may differ in nothing but their sequence number, and
// every eighth has the same again. Others repeat with another sequence number what somebody missed for long.
bool IncomingMessages::IsRepeated(const CGsPacket& packet, uint32_t sender, int64_t now) {
    if (m_shorts.size() >= kMostSenders && !m_shorts.contains(sender)) m_shorts.clear();
    Shorts& shorts = m_shorts[sender];
    const size_t hash = std::hash<std::string_view>()(packet.payload) ^ packet.message;
    const int64_t time = packet.type == PacketType::DataAgain ? kTimeOfSender : kTimeOfNetwork;
    const auto isIt = [&](const Short& other) { return other.came && other.hash == hash && now - other.came < time; };
    Short& last = shorts.last[packet.sequence];
    if (isIt(last)) return true;
    if (packet.type == PacketType::DataAgain && shorts.areNumbered && std::ranges::any_of(shorts.all, isIt))
        return true;
    last = {hash, now};
    shorts.all.push_back(last);
    if (shorts.all.size() > kMostShorts) shorts.all.pop_front();
    shorts.areNumbered = std::exchange(shorts.number, packet.message) != packet.message;
    return false;
}

std::optional<std::string> IncomingMessages::AddFragment(const CGsPacket& packet, uint32_t sender, int64_t now) {
    const size_t count = (packet.messageLength + kMostPayload - 1) / kMostPayload;
    const size_t expected = packet.index + 1 < count ? kMostPayload : packet.messageLength - (count - 1) * kMostPayload;
    if (packet.index >= count || packet.payload.size() != expected) return std::nullopt;

    ForgetOld(now);
    Partial& partial = m_partials[{sender, packet.message}];
    const uint16_t sum = SumOf(packet.payload);
    const auto isOther = [&] {
        return partial.length != packet.messageLength || now - partial.last > kTimeOfSender ||
               (partial.sums[packet.index] && partial.sums[packet.index] != sum);
    };
    if (isOther()) {  // a new one, of a sender that has started again
        m_held -= partial.Size();
        partial = {packet.messageLength, std::vector<std::string>(count), {}, count};
        partial.sums.resize(count);
    }
    partial.last = now;
    if (partial.sums[packet.index]) return std::nullopt;
    partial.sums[packet.index] = sum;
    partial.fragments[packet.index] = packet.payload;
    m_held += packet.payload.size();
    if (--partial.missing > 0) return std::nullopt;

    // The sums stay for a while, so that late repetitions don't begin it anew.
    std::string message = std::accumulate(partial.fragments.begin(), partial.fragments.end(), std::string());
    m_held -= message.size();
    partial.fragments = {};
    return message;
}

IncomingMessages::Partials::iterator IncomingMessages::Erase(Partials::iterator at) {
    m_held -= at->second.Size();
    return m_partials.erase(at);
}

void IncomingMessages::ForgetOld(int64_t now) {
    if (m_held < kMostHeld && m_partials.size() < kMostPartials) return;
    for (auto at = m_partials.begin(); at != m_partials.end();)
        at = now - at->second.last > kTimeOfSender ? Erase(at) : std::next(at);
    while (m_held >= kMostHeld || m_partials.size() >= kMostPartials)
        Erase(std::ranges::min_element(m_partials, {}, [](const auto& entry) { return entry.second.last; }));
}

void IncomingMessages::Forget(uint32_t sender) {
    m_shorts.erase(sender);
    for (auto at = m_partials.lower_bound({sender, 0}); at != m_partials.end() && at->first.first == sender;)
        at = Erase(at);
}

}  // namespace groupservice
