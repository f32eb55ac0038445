// Finds dead lamps: a lit row and a lit column cross on the sign at one lamp, which a person before it leads to the
// dead one with the arrow keys. The page tells the driver board behind that lamp, and keeps a list for the repair.
#pragma once

#include <vector>

#include "apps/shell/diagnostics/driver_boards.h"
#include "apps/shell/diagnostics/sign_test_page.h"
#include "platform/window/key_filter.h"

namespace shell {

class PixelLocatorPage : public SignTestPage {
public:
    enum {
        kRow = kOwnControls,
        kColumn,
        kSmallDrivers,
        kLargeDrivers,
        kDriver,
        kPlaceOnDriver,
        kStart,
        kBlank,
        kInvert,
        kStuckOn,
        kStuckOff,
        kMarked,
        kClearList,
        kVerify
    };

    PixelLocatorPage();

    void PrintReport();

protected:
    bool MayChangeSign() override { return MayLoseMarks(); }
    void SignChanged() override;

private:
    bool MayLoseMarks();
    void ChooseDrivers();
    void Start();
    void Blank();
    void Draw();
    void ShowTexts();
    bool TakeKey(const QKeyEvent& key);
    void Move(int down, int right, Stride stride);
    void Mark(bool isStuckOn);
    void Verify();

    DriverSize Drivers() const { return kDriverSizes[m_drivers]; }

    int m_drivers = 0;  // of kDriverSizes
    LampPlace m_lamp;
    std::vector<DefectiveLamp> m_marked;
    bool m_isStarted = false;
    bool m_isDimmed = false;  // as a sign that is lit all over has to be
    platform::KeyFilter m_keys;
};

}  // namespace shell
