/*
 * Remembers the datagrams of about the last second by hash and sender, with the cards that brought
 * each, and tells a copy by its coming over a further card.
 */
#include "platform/link/card_copies.h"

#include <algorithm>
#include <functional>

#include "platform/time/clock.h"

namespace platform {

bool CardCopies::IsCopy(std::string_view data, const DatagramAddress& from, int card) {
    constexpr int64_t kLongestDelay = kTicksPerSecond;  // wireless stations sleep between broadcasts
    constexpr size_t kMost = 1000;
    const int64_t now = Ticks();
    // Arrivals are in order of time, so the outdated ones are all in front.
    while (!m_arrivals.empty() && (m_arrivals.size() >= kMost || m_arrivals.front().time < now - kLongestDelay))
        m_arrivals.pop_front();

    const size_t content = std::hash<std::string_view>()(data);
    // A card that brings the same again shows a repetition: from cards 1, 2, 1, 2 come new, copy,
    // new, copy.
    const auto former = std::ranges::find_if(m_arrivals, [&](const Arrival& arrival) {
        return arrival.content == content && arrival.from == from && !std::ranges::count(arrival.cards, card);
    });
    const bool isCopy = former != m_arrivals.end();
    if (isCopy)
        former->cards.push_back(card);
    else
        m_arrivals.push_back({content, from, {card}, now});
    return isCopy;
}

}  // namespace platform
