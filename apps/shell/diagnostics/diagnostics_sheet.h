// The tests of the signs and services of this computer.
#pragma once

#include "platform/window/property_sheet.h"

namespace shell {

class DiagnosticsSheet : public platform::PropertySheet {
public:
    enum { kPrint = 0x3030 };  // pages have the low ones

    explicit DiagnosticsSheet(QWidget* parent);

    void reject() override;

protected:
    void PageShown() override;
};

}  // namespace shell
