// The System Configuration: all that the machine's settings hold for the suite.
#pragma once

#include "platform/window/property_sheet.h"

namespace shell {

class ConfigSheet : public platform::PropertySheet {
public:
    enum { kBackup = 1001, kPrintReport };

    explicit ConfigSheet(QWidget* parent);

    // Pages call it when something has changed that the sign service reads only when it starts.
    void OutdateSignService() { m_isServiceOutdated = true; }
    bool IsServiceOutdated() const { return m_isServiceOutdated; }

private:
    bool m_isServiceOutdated = false;
};

// Shows the sheet, and offers to restart the sign service when that is needed.
void EditConfiguration(QWidget* parent);

void OfferRestart(QWidget* parent);  // when the service runs with older settings

}  // namespace shell
