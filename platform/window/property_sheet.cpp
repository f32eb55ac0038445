/*
 * Runs a dialog of several pages as one: accept() and Apply both go through ApplyPages, and
 * accept() closes the sheet just when that succeeds. Pages are turned by tabs, keys or an optional
 * list of titles, and PageShown keeps that list at the active page.
 */
#include "platform/window/property_sheet.h"

#include <QListWidget>
#include <QPushButton>

namespace platform {

PropertySheet::PropertySheet(int number, std::string_view title, QWidget* parent,
                             std::initializer_list<DialogButton> buttons)
    : Dialog(number, title, parent), m_row(Row({{Tabs(), 1}})) {
    SetContents(m_row, buttons);
    if (FindControl(*this, kApply.number)) OnClick(kApply.number, [this] { ApplyPages(); });
    TurnPagesWithKeys(*this, [this](int step) { Turn(step); });
}

void PropertySheet::Turn(int step) {
    int next = ActiveIndex();
    // Wraps at both ends: with 3 pages, -1 from page 0 gives (0 - 1 + 3) % 3 = 2. Disabled pages
    // are passed over, so one must be enabled for the loop to end.
    do next = (next + step + PageCount()) % PageCount();
    while (!Tabs()->isTabEnabled(next));
    TabChosen(next);
}

void PropertySheet::ListTitles() {
    m_titles = new QListWidget;
    for (int i = 0; i < PageCount(); ++i) m_titles->addItem(Tabs()->tabText(i).remove(u'&'));
    const int scrollBar = style()->pixelMetric(QStyle::PM_ScrollBarExtent);
    m_titles->setFixedWidth(m_titles->sizeHintForColumn(0) + 2 * m_titles->frameWidth() + scrollBar);
    m_row->insertWidget(0, m_titles);
    HideTabs();
    connect(m_titles, &QListWidget::currentRowChanged, this, [this](int row) {
        // Setting the row below, or in PageShown, comes back here, and this ends it.
        if (row == ActiveIndex()) return;
        SetActive(row);
        m_titles->setCurrentRow(ActiveIndex());  // the page in front may have refused
        m_titles->setFocus();
    });
}

void PropertySheet::PageShown() {
    if (m_titles) m_titles->setCurrentRow(ActiveIndex());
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
    // Saving waits until the page in front lets go, and a refusal of either leaves the pages
    // unaccepted and Apply as it was.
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
