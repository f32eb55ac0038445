#include "services/group/wire/group_key.h"

#include "platform/base/bytes.h"
#include "platform/link/seal.h"
#include "platform/time/clock.h"
#include "services/group/wire/network.h"

namespace groupservice {

namespace {

using platform::kTicksPerSecond;

constexpr int64_t kTimeOfRefusal = 3600 * kTicksPerSecond;
constexpr size_t kMostRefused = 50;  // that are told of in that time, whatever addresses somebody pretends to have

platform::CallKey KeyOfNobody() {
    platform::CallKey key;
    for (size_t i = 0; i < key.size(); i += sizeof(uint64_t)) platform::Store64(&key[i], platform::DrawNumber());
    return key;
}

}  // namespace

std::optional<platform::CallKey> GroupKey::Get() {
    platform::Guard guard(m_lock);
    if (platform::Ticks() >= m_nextLook) LookAtFile();
    return m_key;
}

void GroupKey::LookAtFile() {
    m_nextLook = platform::Ticks() + kTicksPerSecond;
    std::string refusal;  // who takes calls tells it
    const auto key = m_read(&refusal);
    const State former = std::exchange(m_state, key ? Usable : refusal.empty() ? Missing : Unusable);
    if (m_state != Unusable)
        m_key = key;
    else if (former != Unusable)
        m_key = KeyOfNobody();
    if (m_state == Missing && former != Missing && m_tell)
        m_tell("There is no key \"calls.key\", so anybody in the network can command the signs through groups.");
}

void GroupKey::TellRefused(uint32_t host) {
    platform::Guard guard(m_lock);
    const int64_t now = platform::Ticks();
    std::erase_if(m_refused, [now](const auto& refused) { return refused.second <= now; });
    if (m_refused.size() >= kMostRefused || !m_refused.emplace(host, now + kTimeOfRefusal).second || !m_tell) return;
    m_tell(HostText(host) + " takes no part in groups: it lacks the key \"calls.key\", or repeats what others said.");
}

}  // namespace groupservice
