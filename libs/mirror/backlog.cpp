/*
 * Spaces out new attempts at refused names, and logs the reason for each name once until it
 * changes or is settled.
 */
#include "libs/mirror/backlog.h"

#include <algorithm>
#include <utility>

namespace mirror {

void Retry::PutOff() {
    using platform::kTicksPerSecond;
    // From 0 the first pause is raised to 5 seconds; then come 10, 20, 40 and 60.
    m_pause = std::clamp(2 * m_pause, 5 * kTicksPerSecond, 60 * kTicksPerSecond);
    m_due = platform::Ticks() + m_pause;
}

void Backlog::Refuse(const std::string& name, platform::Error error, const std::string& text) {
    again.insert(name);
    if (!TellOnce(name, error, text)) return;
    // A new reason starts the pauses over; a repeated one leaves them running.
    retry.Reset();
    retry.PutOff();
}

bool Backlog::TellOnce(const std::string& name, platform::Error error, const std::string& text) {
    if (std::exchange(m_refused[name], error) == error) return false;
    m_mirror.LogNamed(LogKind::Refused, text);
    return true;
}

void Backlog::Settle(platform::Error error) {
    std::erase_if(m_refused, [&](const auto& one) { return one.second == error; });
}

}  // namespace mirror
