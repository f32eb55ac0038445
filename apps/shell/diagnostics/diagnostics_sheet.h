// The tests of the signs and services of this computer.
#pragma once

#include "platform/window/property_sheet.h"

namespace shell {

class DiagnosticsSheet : public platform::PropertySheet {
public:
    explicit DiagnosticsSheet(QWidget* parent);
};

}  // namespace shell
