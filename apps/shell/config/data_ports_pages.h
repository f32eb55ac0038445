// The inputs for real-time data and the outputs for transmitted data of this computer's sign service.
#pragma once

#include "apps/shell/config/config_page.h"
#include "libs/datafile/configuration.h"

namespace shell {

template <class Settings>
struct PortRow {
    int number;
    Settings settings;
};

class InputsPage : public ConfigListPage {
public:
    enum { kInputs = 1001, kEdit };

    InputsPage();

private:
    platform::List<PortRow<InputSettings>>* m_list;
};

class OutputsPage : public ConfigListPage {
public:
    enum { kOutputs = 1001, kEdit };

    OutputsPage();

private:
    platform::List<PortRow<OutputSettings>>* m_list;
};

}  // namespace shell
