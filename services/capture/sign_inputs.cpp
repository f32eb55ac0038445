#include "services/capture/sign_inputs.h"

#include "platform/base/text.h"
#include "services/capture/events.h"

namespace captureservice {

namespace {

constexpr int32_t kWhole = -1;  // in place of an offset

struct Refusal {
    int32_t offset;  // of the text that has no place there, or kWhole where the input takes none
    std::string why;
};

Refusal WhyRefused(CLxCmnSS& signs, const std::string& server, int32_t input, int32_t offset) {
    const std::string name = platform::Format("Input%d", input + 1), place = " on \"" + server + '"';
    if (!signs.ConnectService(server)) return {kWhole, name + place + ": " + signs.GetLastError()};
    signclient::OutBytes first(1);
    if (!signs.GetRealTimeData(server, input, first, 0, 0))  // the list of ports shows the first words
        return {kWhole, name + " is not set up" + place + ". Save it on \"RTD Inputs\" in the configuration there."};
    return {offset, name + place + platform::Format(" ends before offset %d.", offset + 1)};
}

}  // namespace

bool SignInputs::Set(CLxCmnSS& signs, const std::string& server, int32_t input, std::string_view text, int32_t offset) {
    const bool isTaken = signs.SetRealTimeData(server, input, text, offset, 0);
    const Refusal refusal = isTaken ? Refusal() : WhyRefused(signs, server, input, offset);
    platform::Guard guard(m_lock);
    std::map<int32_t, std::string>& troubles = m_troubles[{server, input}];
    if (isTaken) {
        troubles.erase(kWhole);
        troubles.erase(offset);
        return true;
    }
    std::erase_if(troubles, [&](const auto& former) { return (former.first == kWhole) != (refusal.offset == kWhole); });
    if (std::exchange(troubles[refusal.offset], refusal.why) != refusal.why)
        ReportCapture(platform::EventType::Warning, "What was captured is not shown. " + refusal.why);
    return false;
}

std::vector<std::string> SignInputs::Troubles() const {
    platform::Guard guard(m_lock);
    std::vector<std::string> troubles;
    for (const auto& [input, itsTroubles] : m_troubles)
        for (const auto& [offset, trouble] : itsTroubles) troubles.push_back(trouble);
    return troubles;
}

}  // namespace captureservice
