#include "platform/window/wizard_sheet.h"

#include <QPushButton>
#include <QTabBar>

namespace platform {

WizardSheet::WizardSheet(int number, std::string_view title, QWidget* parent)
    : PropertySheet(number, title, parent, {kNext, kBack, kFinish, kCancel}) {
    m_tabs->tabBar()->hide();
    m_tabs->setDocumentMode(true);
    OnClick(kBack.number, [this] { Back(); });
    OnClick(kNext.number, [this] { accept(); });
    OnClick(kFinish.number, [this] { accept(); });
}

void WizardSheet::showEvent(QShowEvent* event) {
    PropertySheet::showEvent(event);
    UpdateButtons();
}

void WizardSheet::UpdateButtons() {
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
    if (!ActivePage()->Leave()) return;
    Advance(from);
    if (from + 1 < PageCount()) Show(from + 1);
    UpdateButtons();
}

void WizardSheet::Back() {
    Show(ActiveIndex() - 1);
    UpdateButtons();
}

}  // namespace platform
