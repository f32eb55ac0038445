/*
 * Keeps the inputs and temperatures of the service on this computer, so that callers get them
 * without waiting for it. AskForNews sends one request at a time with the change counts known so
 * far, and its answer replaces only the inputs that changed. TestAndClearChange and
 * GetTemperatureFreq start such a request and return what is stored, while GetData only reads the
 * store. A failed request drops everything stored until the service answers again.
 */
#include "libs/servicedata/service_data.h"

#include <algorithm>
#include <utility>

#include "libs/asking/ask_service.h"
#include "libs/datafile/registry.h"

namespace {

constexpr char kThisComputer[] = "Local";
constexpr int32_t kShown = 0;  // the data that signs show, not those prepared for them

std::string ReadInput(CLxCmnSS& service, uint32_t input) {
    InputSettings settings{.size = 0};
    // Settings count inputs from 1, the service from 0. The size stays 0 unless the settings fill
    // it in.
    CLxRegistry::GetInputParams(static_cast<int>(input) + 1, settings);
    if (settings.size == 0) return {};  // there is no such input
    platform::OutBytes data(settings.size);
    return service.GetRealTimeData(static_cast<int32_t>(input), data, 0, kShown) ? std::string(data.All()) : "";
}

// None for a range that is not wholly within them, as there is none in an input that is not in use.
bool Take(const std::string& all, uint32_t offset, uint32_t length, std::string& data) {
    // The offset is checked first, so the subtraction cannot wrap, as a sum of offset and length
    // might. Of 10 bytes, offset 8 with length 3 is refused, since only 2 are left.
    if (all.empty() || offset > all.size() || length > all.size() - offset) return false;
    data.assign(all, offset, length);
    return true;
}

}  // namespace

void ServiceData::AskForNews() {
    if (AwaitsService(&m_asker, kThisComputer)) return;
    std::map<uint32_t, int32_t> known;
    for (uint32_t i = 0; i < m_inputs.size(); ++i) {
        // An input that was read and found empty is left out until ShowsSamples marks it as
        // unread.
        if (m_inputs[i].changes == kUnread || !m_inputs[i].data.empty()) known[i] = m_inputs[i].changes;
    }
    const auto ask = [known, temperatures = m_temperatures](CLxCmnSS& service, News& news) {
        for (const auto& [input, before] : known) {
            int32_t changes = 0;
            service.GetRTDChangeFlag(static_cast<int32_t>(input), changes);
            // The count is fetched before the data. If the data changes in between, the next
            // request sees another count and reads it again.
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
    // A request without a connection is an attempt to reach the service, not a refresh.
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
    // Each change is reported once: the first call after new data gives true, the next false. An
    // input out of range throws.
    return std::exchange(m_inputs.at(input).isNew, false);
}

bool ServiceData::GetData(uint32_t input, uint32_t offset, uint32_t length, std::string& data) {
    return Take(m_inputs.at(input).data, offset, length, data);
}

uint32_t ServiceData::GetTemperatureFreq(uint32_t sensor) {
    AskForNews();
    return m_temperatures[sensor];
}

// A copy of the data without the change counts, which later answers do not alter.
StillServiceData ServiceData::AsItIs() const {
    StillServiceData still;
    still.m_showsSamples = !m_isConnected;
    std::ranges::transform(m_inputs, still.m_inputs.begin(), &Input::data);
    still.m_temperatures = m_temperatures;
    return still;
}

bool StillServiceData::GetData(uint32_t input, uint32_t offset, uint32_t length, std::string& data) {
    return Take(m_inputs.at(input), offset, length, data);
}
