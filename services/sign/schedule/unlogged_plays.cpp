#include "services/sign/schedule/unlogged_plays.h"

#include <vector>

#include "libs/datafile/registry.h"
#include "platform/base/text.h"
#include "platform/store/settings.h"
#include "services/sign/events.h"

namespace signservice {

using platform::Format;
using platform::Hive;

namespace {

// By sign. Not below the sign's own key: that is copied to other computers, which have lost none of these.
const std::string kWaiting = std::string(platform::kProductKey) + "\\LXSS\\Waiting Plays";

}  // namespace

void UnloggedPlays::Start() {
    std::vector<std::string> signs;
    CLxRegistry::GetLocalSignList(signs);
    for (const std::string& sign : signs) {
        const uint32_t lost = platform::ReadNumber(Hive::User, kWaiting, sign).value_or(0);
        if (lost == 0) continue;
        AddLost(sign, lost);
        m_stored[sign] = lost;
    }
    SetWaiting({});
}

void UnloggedPlays::SetWaiting(const std::map<std::string, WaitingPlays>& plays) {
    for (const auto& [sign, waiting] : plays) {
        m_events.SetFault(
            sign, SignFault::WaitingPlays,
            Format("Plays that are not in the run-time log yet: %u. %s", waiting.count, waiting.why.c_str()));
        uint32_t& stored = m_stored[sign];
        if (stored != waiting.count && Store(sign, waiting.count)) stored = waiting.count;
    }
    std::erase_if(m_stored, [&](const auto& sign) {
        if (plays.contains(sign.first)) return false;
        m_events.EndFault(sign.first, SignFault::WaitingPlays);
        return sign.second == 0 || Store(sign.first, 0);
    });
}

void UnloggedPlays::AddLost(const std::string& sign, uint32_t plays) {
    const auto lost = m_lost.Hold();
    (*lost)[sign] += plays;
    m_events.SetFault(
        sign, SignFault::LostPlays,
        Format("Plays that are missing in the run-time log for good: %u. It could not be written in time.",
               (*lost)[sign]));
}

// False when there is no room for it.
bool UnloggedPlays::Store(const std::string& sign, uint32_t waiting) {
    const platform::Setting value = platform::Setting::Number(sign, waiting);
    return platform::WriteSettings(Hive::User, kWaiting, std::span(&value, 1)) == 0;
}

}  // namespace signservice
