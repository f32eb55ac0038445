/*
 * Makes a wizard of a property sheet: Next and Finish both lead to accept(), which goes one page
 * on or, on the last page, closes the sheet as its base does.
 */
#include "platform/window/wizard_sheet.h"

#include <QPushButton>

namespace platform {

WizardSheet::WizardSheet(int number, std::string_view title, QWidget* parent)
    : PropertySheet(number, title, parent, {kBack, kNext, kFinish, kCancel}) {
    HideTabs();
    Tabs()->setDocumentMode(true);
    OnClick(kBack.number, [this] { Show(ActiveIndex() - 1); });
    OnClick(kNext.number, [this] { accept(); });
    OnClick(kFinish.number, [this] { accept(); });
}

void WizardSheet::PageShown() {
    auto* next = Control<QPushButton>(kNext.number);
    auto* finish = Control<QPushButton>(kFinish.number);
    Control<QPushButton>(kBack.number)->setEnabled(ActiveIndex() > 0);
    next->setVisible(!IsLast());
    finish->setVisible(IsLast());
    (IsLast() ? finish : next)->setDefault(true);
}

void WizardSheet::accept() {
    const int from = ActiveIndex();
    if (IsLast()) return PropertySheet::accept();
    // Stays on the page when it can't be left.
    if (!LeavePages()) return;
    Advance(from);
    // Counts the pages only now, since Advance() may have replaced those that follow.
    if (from + 1 < PageCount()) Show(from + 1);
}

}  // namespace platform
