#include "libs/servicedata/service_data.h"

#include <utility>

namespace {

constexpr char kThisComputer[] = ".";
constexpr int32_t kShown = 0;  // the data that signs show, not those prepared for them

}  // namespace

bool ServiceData::ShowsSamples() {
    platform::Guard guard(CLxCmnSS::m_cs);
    m_isConnected = m_service.ConnectService(kThisComputer);
    return !m_isConnected;
}

bool ServiceData::TestAndClearChange(uint32_t input) {
    int32_t changes = 0;
    if (!m_isConnected || !m_service.GetRTDChangeFlag(kThisComputer, static_cast<int32_t>(input), changes))
        return false;
    return std::exchange(m_changes.at(input), changes) != changes;
}

bool ServiceData::GetData(uint32_t input, uint32_t offset, uint32_t length, std::string& data) {
    platform::OutBytes bytes(length);
    if (!m_isConnected || !m_service.GetRealTimeData(kThisComputer, static_cast<int32_t>(input), bytes,
                                                     static_cast<int32_t>(offset), kShown))
        return false;
    data = bytes.All();
    return true;
}

uint32_t ServiceData::GetTemperatureFreq(uint32_t sensor) {
    int32_t frequency = 0;
    if (m_isConnected) m_service.GetTemperatureFreq(kThisComputer, static_cast<int32_t>(sensor), frequency);
    return static_cast<uint32_t>(frequency);
}
