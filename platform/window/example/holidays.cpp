#include "platform/window/example/holidays.h"

#include <QCheckBox>
#include <QLineEdit>

#include "platform/base/text.h"
#include "platform/window/dialog.h"
#include "platform/window/lists.h"
#include "platform/window/spin_box.h"

using namespace platform;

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

HolidayWindow::HolidayWindow() : MainWindow("Holidays"), m_list(MakeList(kList, {"Date", "Name"})) {
    setCentralWidget(m_list);
    const auto hasRow = EnabledIf([this] { return OnlySelected(*m_list); });
    GetCommands().Add({
        {kAdd, "&Add...", "Ins", "Add a holiday", [this] { Add(); }},
        {kEdit, "&Edit...", "Return", "Change the selected holiday", [this] { Edit(); }, hasRow},
        {kDelete, "&Delete", "Del", "Delete the selected holiday", [this] { delete OnlySelected(*m_list); }, hasRow},
        {kExit, "E&xit", "Ctrl+Q", "Close the program", [this] { close(); }},
    });
    AddMenu("&File", {kExit});
    AddMenu("&Edit", {kAdd, kEdit, 0, kDelete});
    AddBar(128, "Toolbar", {kAdd, kEdit, kDelete});
}

void HolidayWindow::Add() {
    Holiday holiday;
    if (EditHoliday(holiday, this)) Show(*AddRow(*m_list, {}), holiday);
}

void HolidayWindow::Edit() {
    QTreeWidgetItem& row = *OnlySelected(*m_list);
    auto holiday = RecordOf<Holiday>(row);
    if (EditHoliday(holiday, this)) Show(row, holiday);
}

void HolidayWindow::Show(QTreeWidgetItem& row, const Holiday& holiday) {
    SetRecord(row, holiday);
    SetTexts(row, {Format("%02d/%02d", holiday.month, holiday.day), holiday.name});
    m_list->setCurrentItem(&row);
}
