// The window of RxPort: the size of a sign, the outputs that it is fed by, and what of the camera's picture they show.
// A box at a serial line is told what it doesn't know yet.
#pragma once

#include <cstdint>
#include <functional>
#include <string_view>
#include <vector>

#include "apps/video/output_layout.h"
#include "libs/commondlg/cmn_dialog.h"

namespace video {

class CRxPortDlg : public CLxCmnDialog {
public:
    enum Number {
        kPort = 1001,
        kRows,
        kColumns,
        kOutputs,
        kOrientation,
        kAreaX,
        kAreaY,
        kAreaRows,
        kAreaColumns,
        kAutoCenter,
        kIntegralZoom,
        kAntiGamma,
        kApply,
        kGetConfig,
        kState,
        kOutputRows = 1020,     // and three more
        kOutputColumns = 1030,  // and three more
    };

    CRxPortDlg();

private:
    QWidget* MakeNumber(int number, int32_t& value, int low, int high, std::function<void()> changed = {});
    QWidget* MakeCheck(int number, std::string_view text, bool& value);
    void SizeChanged();
    void CountChanged();
    void OrientationChanged();
    void ShowBox();

    void Apply();
    void GetConfig();

    struct ShownNumber {
        int number;
        int32_t* value;
    };
    std::vector<ShownNumber> m_numbers;
    BoxSettings m_box;
    bool m_isShowing = false;
};

}  // namespace video
