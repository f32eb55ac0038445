/*
 * Lists failures by sign, cell and reason; Add puts in a new row or selects the equal one already
 * there, and closing the window empties the list.
 */
#include "apps/display/failure_window.h"

#include <QHideEvent>
#include <algorithm>
#include <utility>

namespace display {

namespace {

constexpr int kNumber = 170;
constexpr int kWidth = 640, kRows = 4;

}  // namespace

FailureWindow::FailureWindow(QWidget* parent)
    : Dialog(kNumber, "Failures", parent),
      m_list(new platform::List<SignFailure>(
          kList, {{"Sign", &SignFailure::sign}, {"Cell", &SignFailure::cell}, {"Reason", &SignFailure::reason}})) {
    m_list->setMinimumSize(kWidth, (kRows + 2) * m_list->fontMetrics().lineSpacing());
    SetContents(platform::Column({{m_list, 1}}), {platform::kClose});
    resize(minimumSizeHint());  // more covers the cells
    RememberPlace(platform::Restore::PlaceAndSize);
}

void FailureWindow::Add(SignFailure failure) {
    const auto same = std::ranges::find(m_list->Rows(), failure);
    if (same == m_list->Rows().end())
        m_list->Add(std::move(failure));
    else
        m_list->SelectRow(static_cast<int>(same - m_list->Rows().begin()));
}

// Whoever closes it has read them.
void FailureWindow::hideEvent(QHideEvent* event) {
    // A spontaneous hide comes from the window system, for instance when the window is minimized.
    // Nobody has dismissed the failures then, so the rows stay.
    if (!event->spontaneous()) m_list->SetRows({});
    Dialog::hideEvent(event);
}

}  // namespace display
