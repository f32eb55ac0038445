/*
 * Answers the data fields from the service's lists of inputs and sensors, whose indexes count from
 * 0. GetData and GetTemperatureFreq check the index first and give false or 0 for one past the
 * end.
 */
#include "services/sign/playing/live_data.h"

#include "services/sign/service_context.h"
#include "services/sign/sign.h"

namespace signservice {

bool SignLiveData::TestAndClearChange(uint32_t input) {
    if (m_texts == Texts::Captured) return true;  // the sign itself has yet to learn of changes
    auto& inputs = m_sign.Service().inputs;
    // Changes are cleared by sign number, so one sign's look leaves those of the others.
    return input < inputs.size() && inputs[input].TestAndClearChange(m_sign.Number());
}

bool SignLiveData::GetData(uint32_t input, uint32_t offset, uint32_t length, std::string& data) {
    const auto& inputs = m_sign.Service().inputs;
    if (input >= inputs.size()) return false;
    return m_texts == Texts::Captured ? inputs[input].GetCaptureData(offset, length, data)
                                      : inputs[input].GetDisplayData(offset, length, data, m_sign.IsPreview());
}

uint32_t SignLiveData::GetTemperatureFreq(uint32_t sensor) {
    const auto& sensors = m_sign.Service().sensors;
    return sensor < sensors.size() ? sensors[sensor].GetTemperatureFreq() : 0;
}

}  // namespace signservice
