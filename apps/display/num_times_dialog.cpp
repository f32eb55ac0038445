/*
 * Runs a dialog with one spin box bound to m_number, with 1 and 10000 as its limits; DoModal puts
 * the caller's number there first and returns the edited one on acceptance.
 */
#include "apps/display/num_times_dialog.h"

#include "platform/window/layout.h"
#include "platform/window/spin_box.h"

namespace display {

namespace {

constexpr int kTimes = 1016;

}  // namespace

CLxDsplyDlgNumTimes::CLxDsplyDlgNumTimes(QWidget* parent) : CLxCmnDialog(128, "Number of Times", parent) {
    SetContents(platform::Form({{"# Times", platform::Make<platform::SpinBox>(kTimes)}}));
    Bind(kTimes, m_number, 1, 10000);
}

std::optional<int> CLxDsplyDlgNumTimes::DoModal(int number) {
    m_number = number;
    return exec() == Accepted ? std::optional(m_number) : std::nullopt;
}

}  // namespace display
