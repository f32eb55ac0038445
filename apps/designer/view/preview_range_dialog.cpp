/*
 * Lets the person choose a first and a last frame and refuses a pair that cannot be played. The
 * two boxes are bound to m_first and m_last, from which Range is made. Each number is checked when
 * its box is left, and both again, with their order, when the dialog is confirmed.
 */
#include "apps/designer/view/preview_range_dialog.h"

#include <QLabel>
#include <algorithm>

#include "apps/designer/number_rules.h"
#include "libs/commondlg/warn.h"
#include "platform/base/text.h"

namespace designer {

using namespace platform;

static constexpr int kFirst = 2681, kLast = 2682, kFrameCount = 2725;
static constexpr int kAround = 10;  // frames on either side of the one on show

// Proposes the frames around the current one, cut to those that exist: 15 of 100 gives 5 to 25,
// and 2 of 4 gives 1 to 4.
CDlgPreviewRange::CDlgPreviewRange(QWidget* parent, int currentFrame, int frameCount)
    : CLxCmnDialog(5157, "Preview Range", parent),
      m_first(std::max(currentFrame - kAround, 1)),
      m_last(std::min(currentFrame + kAround, frameCount)) {
    const auto box = [&](int number) { return NumberBox(number, 1, frameCount); };
    SetContents(Column({
                    Make<QLabel>(kFrameCount, Format("Total number of frames:  %4d", frameCount)),
                    Form({{"&From:", Row({box(kFirst), Make<QLabel>(0, "to"), box(kLast), Stretch()})}}),
                }),
                {{kOk.number, "&Preview"}, kCancel});
    Bind(kFirst, m_first);
    Bind(kLast, m_last);

    const auto value = [this](int number) { return Control<SpinBox>(number)->value(); };
    // The result is false in every case, so a check can warn and fail in one expression.
    const auto refuse = [this](int number, const char* text) {
        Warn(text, "Frame Range Error");
        FocusAndSelect(*Control<SpinBox>(number));
        return false;
    };
    // Captures by copy, since the checks run after the constructor has returned.
    const auto isFirstRight = [=] {
        if (value(kFirst) > frameCount)
            return refuse(kFirst, "The start frame must be less than the total number of frames!");
        return value(kFirst) >= 1 || refuse(kFirst, "Please enter a positive integer");
    };
    const auto isLastRight = [=] {
        if (value(kLast) < 1) return refuse(kLast, "Please enter a positive integer!");
        return value(kLast) <= frameCount ||
               refuse(kLast, "The end frame must be less than the total number of frames!");
    };
    OnLeft(kFirst, isFirstRight);
    OnLeft(kLast, isLastRight);
    // The order of the two is compared once each is known to be in range, so one mistake brings
    // one warning.
    Check([=] {
        if (!isFirstRight() || !isLastRight()) return false;
        return value(kFirst) <= value(kLast) ||
               refuse(kFirst, "The start frame must be before or the same as the end frame!");
    });
}

}  // namespace designer
