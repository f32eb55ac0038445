#include "platform/window/property_sheet.h"

#include <QPushButton>

namespace platform {

PropertySheet::PropertySheet(int number, std::string_view title, QWidget* parent,
                             std::initializer_list<DialogButton> buttons)
    : Dialog(number, title, parent) {
    SetContents(Column({Tabs()}), buttons);
    if (FindControl(*this, kApply.number)) OnClick(kApply.number, [this] { ApplyPages(); });
}

void PropertySheet::setVisible(bool visible) {
    if (visible && !isVisible()) {
        SetModified(false);
        KeepAllValues();
        ShowPages();  // before the sheet takes its size from them
    }
    Dialog::setVisible(visible);
}

void PropertySheet::SetModified(bool modified) {
    if (auto* apply = FindControl(*this, kApply.number)) apply->setEnabled(modified);
}

bool PropertySheet::ApplyPages() {
    if (!LeavePages() || !SaveData()) return false;
    AcceptPages();
    SetModified(false);
    return true;
}

void PropertySheet::accept() {
    if (ApplyPages()) QDialog::accept();
}

void PropertySheet::reject() {
    CancelPages();
    Dialog::reject();
}

int PropertySheet::HelpNumber() const {
    const Page* page = ActivePage();
    return page ? page->Number() : Dialog::HelpNumber();
}

}  // namespace platform
