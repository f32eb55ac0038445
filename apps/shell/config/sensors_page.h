// The temperature sensors of this computer's sign service, on its controller cards.
#pragma once

#include "apps/shell/config/config_page.h"
#include "libs/datafile/configuration.h"

namespace shell {

using SensorRow = NumberedRow<TempSensorSettings>;

class SensorsPage : public ConfigListPage {
public:
    enum { kSensors = 1001, kEdit };
    enum { kDevice = 1001, kOffset, kFahrenheit, kCelsius };  // of the dialog for one

    SensorsPage();

private:
    platform::List<SensorRow>* m_list;
};

}  // namespace shell
