#include "services/sign/devices/temp_sensor.h"

#include <mutex>
#include <numeric>

#include "libs/datafile/registry.h"
#include "platform/base/bytes.h"
#include "platform/base/text.h"
#include "platform/link/device_keeper.h"
#include "platform/service/console.h"
#include "services/sign/card/card_control.h"
#include "services/sign/events.h"

namespace signservice {

using platform::Format;
using platform::Guard;

namespace {

constexpr int kFirstRow = 49;  // of the console
constexpr int kDeviceColumn = 0;
constexpr int kPhotocellColumn = 15;
constexpr int kFrequencyColumn = 25;

constexpr int kStartTime = 2000;  // milliseconds
constexpr int kPeriod = 5000;
constexpr size_t kSamples = 4;

// Pulses in a second; 0 when nothing was read.
uint32_t ReadSample(const platform::Device& card) {
    std::byte reading[8]{};
    if (DriverIoctl(card, kCardGetTemperature, {}, reading)) return 0;
    const uint64_t pulses = platform::Load32(reading);
    const uint32_t milliseconds = platform::Load32(reading + 4);
    return milliseconds ? static_cast<uint32_t>(pulses * 1000 / milliseconds) : 0;
}

}  // namespace

CTempSensor::~CTempSensor() {
    Stop();
}

void CTempSensor::Start(int index, SignEventLog& log) {
    m_index = index;
    CLxRegistry::GetTempSensorConfig(index, m_settings);
    if (m_settings.device.empty()) return;
    m_thread = platform::Thread(
        Format("sensor %d", index), [this, &log] { SensorThread(log); }, platform::Thread::Running,
        platform::Priority::Low);
}

void CTempSensor::Stop() {
    m_stop.Set();
    m_thread = {};
}

uint32_t CTempSensor::GetTemperatureFreq() const {
    Guard guard(m_lock);
    return m_frequency > 2000 && m_frequency < 3000 ? m_frequency + m_settings.offset : 0;
}

void CTempSensor::SensorThread(SignEventLog& log) {
    if (m_stop.Wait(kStartTime)) return;
    platform::Device card;
    platform::DeviceKeeper device({
        .open = [&] { return card.Open(m_settings.device, platform::Share::Read); },
        .isThere = [&] { return card.IsOpen(); },
        .close = [&] { card.Close(); },
        .tell =
            [&](platform::Error error) {
                log.ReportDevice(kSensorNotOpened, {m_settings.device, std::to_string(m_index)}, error);
            },
    });
    do {
        device.Look();
        Tell(kDeviceColumn, m_settings.device);
        ReadPhotocell(card);
        ReadFrequency(card);
    } while (!m_stop.Wait(kPeriod));
    Tell(kFrequencyColumn, "Done    ");
}

// The average so far weighs as much as two samples. After a failure it starts anew.
void CTempSensor::ReadFrequency(const platform::Device& card) {
    const uint32_t sample = ReadSample(card);
    std::unique_lock guard(m_lock);
    if (sample == 0) {
        m_samples.clear();
        m_frequency = 0;
    } else {
        if (m_frequency == 0) m_frequency = sample;
        if (m_samples.size() == kSamples) m_samples.pop_front();
        m_samples.push_back(sample);
        const uint64_t sum = std::accumulate(m_samples.begin(), m_samples.end(), uint64_t{2} * m_frequency);
        m_frequency = static_cast<uint32_t>(sum / (m_samples.size() + 2));
    }
    const std::string text = Format("Freq:%-4u", m_frequency);
    guard.unlock();
    Tell(kFrequencyColumn, text);
}

// For the console only: signs are dimmed by the photocell of their own card.
void CTempSensor::ReadPhotocell(const platform::Device& card) const {
    std::byte reading{};
    if (DriverIoctl(card, kCardGetPhotocell, {}, {&reading, 1}) == 0)
        Tell(kPhotocellColumn, Format("Photo:%-4d", std::to_integer<int>(reading)));
}

void CTempSensor::Tell(int column, const std::string& text) const {
    platform::ConsoleStatus(column, kFirstRow + m_index, text);
}

}  // namespace signservice
