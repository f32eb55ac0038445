// A temperature sensor on a controller card. It counts in hertz: nine for a kelvin.
#pragma once

#include <cstdint>
#include <deque>
#include <string>

#include "libs/datafile/configuration.h"
#include "platform/link/device.h"
#include "platform/time/event.h"
#include "platform/time/lock.h"
#include "platform/time/thread.h"

namespace signservice {

class SignEventLog;

class CTempSensor {
public:
    CTempSensor() = default;
    ~CTempSensor();

    void Start(int index, SignEventLog& log);  // 1 to 4
    void Stop();

    // Corrected by the offset of the settings; 0 when no temperature is known. A sensor that is not set up has 15 C.
    uint32_t GetTemperatureFreq() const;

private:
    void SensorThread(SignEventLog& log);
    void ReadFrequency(const platform::Device& card);
    void ReadPhotocell(const platform::Device& card) const;
    void Tell(int column, const std::string& text) const;

    int m_index = 0;
    TempSensorSettings m_settings;  // a step of the offset is a hertz
    platform::Event m_stop;
    platform::Thread m_thread;

    mutable platform::Lock m_lock;  // of what follows
    uint32_t m_frequency = 2600;    // average; 0 after a failure
    std::deque<uint32_t> m_samples;
};

}  // namespace signservice
