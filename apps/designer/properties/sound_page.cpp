/*
 * Shows a sound frame's settings in a form and writes them back to its record. The constructor
 * copies the record into members, as numbers and text, and binds these to the controls. Browse and
 * Accept work on the members, and the record itself stays as it was until Accept puts a changed
 * copy in its place.
 */
#include "apps/designer/properties/sound_page.h"

#include <QComboBox>
#include <QLineEdit>
#include <QPushButton>
#include <algorithm>

#include "apps/designer/document/seconds.h"
#include "apps/designer/properties/time_box.h"
#include "common/record_text.h"
#include "libs/commondlg/choice_box.h"
#include "platform/base/text.h"
#include "platform/window/path_edit.h"
#include "platform/window/prompts.h"
#include "platform/window/spin_box.h"

namespace designer {

using namespace platform;

namespace {

constexpr int kMode = 2691, kDelay = 2693, kPath = 2681, kBrowse = 2692, kHoldTime = 2633;

}  // namespace

CLxPPSndFrameParams::CLxPPSndFrameParams(CLxeditView& view, CLxSndFrame& frame)
    : FramePage(5125, view, frame), m_frame(frame) {
    const tag_LX_SND_FRM& record = *frame.SndFrame();
    m_mode = record.mode;
    // The box holds an int, so a larger delay is cut to fit instead of turning negative:
    // 3000000000 becomes 2147483647.
    m_delay = static_cast<int>(std::min<uint32_t>(record.delayTime, INT_MAX));
    m_path = FieldText(record.path);
    m_holdTime = Format("%3.7f", SecondsOf(record.holdTime));

    constexpr int kLetters = 50;
    auto* path = Make<PathEdit>(kPath);
    path->setMinimumWidth(kLetters * path->fontMetrics().averageCharWidth());
    auto* delay = Make<SpinBox>(kDelay);
    delay->setRange(0, INT_MAX);
    SetContents(Column({
        Form({
            {"&Mode:", MakeChoice(kMode, {"Stop", "Play", "Play if silent"})},
            {"&Delay:", delay},
            {"&Path:", Row({{path, 1}, Make<QPushButton>(kBrowse, "&Browse ...")})},
            {"&Hold Time:",
             MakeTimeBox(kHoldTime, {"0.000",  "0.033",  "0.042",  "0.050",  "0.058",  "0.066", "0.100", "0.200",
                                     "0.300",  "0.400",  "0.500",  "0.600",  "0.700",  "0.800", "0.900", "1.000",
                                     "2.000",  "3.000",  "4.000",  "5.000",  "6.000",  "7.000", "8.000", "9.000",
                                     "10.000", "20.000", "30.000", "40.000", "50.000", "60.000"})},
        }),
        Stretch(),
    }));
    // The rows stand for the stored modes 0, 1 and 2, in the order of the names above.
    BindRows(kMode, m_mode, {0, 1, 2});
    Bind(kDelay, m_delay);
    Bind(kPath, m_path, sizeof record.path - 1);
    Bind(kHoldTime, m_holdTime);
    OnClick(kBrowse, [this] { Browse(); });
}

void CLxPPSndFrameParams::Browse() {
    // The typed values must be in the members first: the dialog starts from m_path, and ShowData
    // later fills the controls from the members again.
    if (!SaveData()) return;
    const auto chosen = AskForFile({.path = m_path, .extension = "wav", .filters = {{"Wave Files", "*.wav"}}}, this);
    if (!chosen) return;
    m_path = *chosen;
    ShowData();
    DataChanged();
}

void CLxPPSndFrameParams::Accept() {
    constexpr double kLastDigit = 1e-7;  // that the text shows
    // Starting from the frame's own record keeps the fields that the page doesn't show.
    tag_LX_SND_FRM record = *m_frame.SndFrame();
    record.mode = static_cast<uint16_t>(m_mode);
    record.delayTime = static_cast<uint32_t>(m_delay);
    // Seven decimals turn 1/30 second into 0.0333333, a little less than it was, so TicksOf is
    // told the size of the last digit.
    record.holdTime = TicksOf(m_holdTime, kLastDigit);
    SetFieldText(record.path, m_path);
    Store(*m_frame.SndFrame(), record);
}

}  // namespace designer
