#include "services/capture/sign_inputs.h"

#include "platform/base/text.h"
#include "services/capture/events.h"

namespace captureservice {

namespace {

std::string WhyRefused(CLxCmnSS& signs, const std::string& server, int32_t input, int32_t offset) {
    const std::string name = platform::Format("Input%d", input + 1), place = " on \"" + server + '"';
    if (!signs.ConnectService(server)) return name + place + ": " + signs.GetLastError();
    signclient::OutBytes first(1);
    if (!signs.GetRealTimeData(server, input, first, 0, 0))  // the list of ports shows the first words
        return name + " is not set up" + place + ". Save it on \"RTD Inputs\" in the configuration there.";
    return name + place + platform::Format(" ends before offset %d.", offset + 1);
}

}  // namespace

void SignInputs::Set(CLxCmnSS& signs, const std::string& server, int32_t input, std::string_view text, int32_t offset) {
    const std::string why = signs.SetRealTimeData(server, input, text, offset, 0)
                                ? std::string()
                                : WhyRefused(signs, server, input, offset);
    platform::Guard guard(m_lock);
    const std::pair key(server, input);
    if (why.empty()) {
        m_troubles.erase(key);
    } else if (std::string& known = m_troubles[key]; known != why) {
        known = why;
        ReportCapture(platform::EventType::Warning, "What was captured is lost. " + why);
    }
}

std::vector<std::string> SignInputs::Troubles() const {
    platform::Guard guard(m_lock);
    std::vector<std::string> troubles;
    for (const auto& [input, trouble] : m_troubles) troubles.push_back(trouble);
    return troubles;
}

}  // namespace captureservice
