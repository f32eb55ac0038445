#include "libs/servicedata/service_data.h"

#include <utility>

#include "libs/asking/ask_service.h"
#include "libs/datafile/registry.h"

namespace {

constexpr char kThisComputer[] = "Local";
constexpr int32_t kShown = 0;  // the data that signs show, not those prepared for them

std::string ReadInput(CLxCmnSS& service, uint32_t input) {
    InputSettings settings{.size = 0};
    CLxRegistry::GetInputParams(static_cast<int>(input) + 1, settings);
    if (settings.size == 0) return {};  // there is no such input
    platform::OutBytes data(settings.size);
    return service.GetRealTimeData(static_cast<int32_t>(input), data, 0, kShown) ? std::string(data.All()) : "";
}

// None for a range that is not wholly within them, as there is none in an input that is not in use.
bool Take(const std::string& all, uint32_t offset, uint32_t length, std::string& data) {
    if (all.empty() || offset > all.size() || length > all.size() - offset) return false;
    data.assign(all, offset, length);
    return true;
}

}  // namespace

void ServiceData::AskForNews() {
    if (AwaitsService(&m_asker, kThisComputer)) return;
    std::map<uint32_t, int32_t> known;
    for (uint32_t i = 0; i < m_inputs.size(); ++i) {
        if (m_inputs[i].changes == kUnread || !m_inputs[i].data.empty()) known[i] = m_inputs[i].changes;
    }
    const auto ask = [known, temperatures = m_temperatures](CLxCmnSS& service, News& news) {
        for (const auto& [input, before] : known) {
            int32_t changes = 0;
            service.GetRTDChangeFlag(static_cast<int32_t>(input), changes);
            if (changes != before) news.inputs[input] = {changes, ReadInput(service, input), true};
        }
        for (const auto& [sensor, former] : temperatures) {
            int32_t frequency = 0;
            service.GetTemperatureFreq(static_cast<int32_t>(sensor), frequency);
            news.temperatures[sensor] = static_cast<uint32_t>(frequency);
        }
        return true;
    };
    AskService(
        &m_asker, kThisComputer, ask,
        [this](News news) {
            m_isConnected = true;
            for (auto& [input, its] : news.inputs) m_inputs[input] = std::move(its);
            for (const auto& [sensor, frequency] : news.temperatures) m_temperatures[sensor] = frequency;
        },
        [this](const std::string&) {
            m_isConnected = false;
            m_inputs = {};
            m_temperatures = kSensors;
        });
}

bool ServiceData::IsRefreshing() {
    return m_isConnected && AwaitsService(&m_asker, kThisComputer);
}

// A frame comes on: inputs that were not in use may be by now.
bool ServiceData::ShowsSamples() {
    for (Input& input : m_inputs) {
        if (input.data.empty()) input.changes = kUnread;
    }
    AskForNews();
    return !m_isConnected;
}

bool ServiceData::TestAndClearChange(uint32_t input) {
    AskForNews();
    return std::exchange(m_inputs.at(input).isNew, false);
}

bool ServiceData::GetData(uint32_t input, uint32_t offset, uint32_t length, std::string& data) {
    return Take(m_inputs.at(input).data, offset, length, data);
}

uint32_t ServiceData::GetTemperatureFreq(uint32_t sensor) {
    AskForNews();
    return m_temperatures[sensor];
}

// --- As they are now

bool StillServiceData::ShowsSamples() {
    if (!m_isConnected) m_isConnected = m_service.On(kThisComputer, [] { return true; });
    return !*m_isConnected;
}

bool StillServiceData::GetData(uint32_t input, uint32_t offset, uint32_t length, std::string& data) {
    if (ShowsSamples()) return false;
    const auto [known, isNew] = m_inputs.try_emplace(input);
    if (isNew) m_service.On(kThisComputer, [&] { return known->second = ReadInput(m_service, input), true; });
    return Take(known->second, offset, length, data);
}

uint32_t StillServiceData::GetTemperatureFreq(uint32_t sensor) {
    if (ShowsSamples()) return 0;
    const auto [known, isNew] = m_temperatures.try_emplace(sensor);
    int32_t frequency = 0;
    if (isNew && m_service.On(kThisComputer,
                              [&] { return m_service.GetTemperatureFreq(static_cast<int32_t>(sensor), frequency); }))
        known->second = static_cast<uint32_t>(frequency);
    return known->second;
}
