// A temperature sensor on a controller card. It counts in hertz: nine for a kelvin.
#pragma once

#include <cstdint>
#include <memory>

struct ServiceContext;

class CTempSensor {
public:
    CTempSensor();
    ~CTempSensor();

    void Start(ServiceContext& service, int index);  // 1 to 4
    void Stop();

    uint32_t GetTemperatureFreq() const;  // corrected; 0 when no temperature is known

private:
    struct State;
    std::unique_ptr<State> m_state;
};
