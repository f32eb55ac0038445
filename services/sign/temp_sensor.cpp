/*
 * Measures nothing: Start and Stop do nothing, and the frequency stays 0, meaning unknown.
 */
#include "services/sign/temp_sensor.h"

struct CTempSensor::State {};

CTempSensor::CTempSensor() = default;
CTempSensor::~CTempSensor() = default;
void CTempSensor::Start(ServiceContext&, int) {}
void CTempSensor::Stop() {}
uint32_t CTempSensor::GetTemperatureFreq() const {
    return 0;
}
