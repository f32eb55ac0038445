#include "platform/window/example/holidays.h"

#include <QCheckBox>
#include <QLineEdit>

#include "platform/base/text.h"
#include "platform/window/dialog.h"
#include "platform/window/spin_box.h"

using namespace platform;

static int DayOfYear(const Holiday& holiday) {
    return holiday.month * 31 + holiday.day;
}

static std::string DateText(const Holiday& holiday) {
    return Format("%d/%d", holiday.month, holiday.day);
}

bool EditHoliday(Holiday& holiday, QWidget* parent) {
    Dialog dialog(210, "Holiday", parent);
    dialog.SetContents(Column({
        Form({
            {"&Name:", Make<QLineEdit>(1001)},
            {"&Month:", Make<SpinBox>(1002)},
            {"&Day:", Make<SpinBox>(1003)},
        }),
        Make<QCheckBox>(1004, "&Signs stay dark"),
    }));
    dialog.Bind(1001, holiday.name, 32);
    dialog.Bind(1002, holiday.month, 1, 12);
    dialog.Bind(1003, holiday.day, 1, 31);
    dialog.Bind(1004, holiday.isDark);
    return dialog.exec() == QDialog::Accepted;
}

HolidayWindow::HolidayWindow()
    : MainWindow("Holidays"),
      m_list(new List<Holiday>(kList, {{"Date", DayOfYear, DateText}, {"Name", &Holiday::name}})) {
    m_list->RememberColumns("List");
    setCentralWidget(m_list);
    const auto hasRow = EnabledIf([this] { return m_list->Selected(); });
    GetCommands().Add({
        {kAdd, "&Add...", "Ins", "Add a holiday", [this] { Add(); }},
        {kEdit, "&Edit...", "Return", "Change the selected holiday", [this] { Edit(); }, hasRow},
        {kDelete, "&Delete", "Del", "Delete the selected holiday", [this] { m_list->RemoveSelected(); }, hasRow},
        {kExit, "E&xit", "Ctrl+Q", "Close the program", [this] { close(); }},
    });
    AddMenu("&File", {kExit});
    AddMenu("&Edit", {kAdd, kEdit, 0, kDelete});
    AddBar(128, "Toolbar", {kAdd, kEdit, kDelete});
}

void HolidayWindow::Add() {
    Holiday holiday;
    if (EditHoliday(holiday, this)) m_list->Add(holiday);
}

void HolidayWindow::Edit() {
    Holiday holiday = *m_list->Selected();
    if (EditHoliday(holiday, this)) m_list->Change(m_list->SelectedRow(), holiday);
}
