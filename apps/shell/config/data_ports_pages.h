// The inputs for real-time data and the outputs for transmitted data of this computer's sign service.
#pragma once

#include "apps/shell/config/config_page.h"
#include "libs/datafile/configuration.h"

namespace shell {

class InputsPage : public ConfigListPage {
public:
    enum { kInputs = 1001, kEdit };

    InputsPage();

private:
    platform::List<NumberedRow<InputSettings>>* m_list;
};

class OutputsPage : public ConfigListPage {
public:
    enum { kOutputs = 1001, kEdit };

    OutputsPage();

private:
    platform::List<NumberedRow<OutputSettings>>* m_list;
};

}  // namespace shell
