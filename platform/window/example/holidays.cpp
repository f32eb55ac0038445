#include "platform/window/example/holidays.h"

#include <QCheckBox>
#include <QLineEdit>

#include "platform/base/text.h"
#include "platform/window/dialog.h"
#include "platform/window/lists.h"
#include "platform/window/printing.h"
#include "platform/window/property_sheet.h"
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

bool EditTexts(PageTexts& texts, QWidget* parent) {
    PropertySheet sheet(211, "Page Texts", parent, {kOk, kCancel, kApply});
    auto addPage = [&](std::string_view title, std::string& text) {
        sheet.AddPage(title, [&text] {
            auto* page = new Page(212);
            page->SetContents(Column({Form({{"&Text:", Make<QLineEdit>(1001)}}), Stretch()}));
            page->Bind(1001, text, 64);
            return page;
        });
    };
    addPage("Abo&ve", texts.above);
    addPage("&Below", texts.below);
    return sheet.exec() == QDialog::Accepted;
}

HolidayWindow::HolidayWindow() : MainWindow("Holidays"), m_list(MakeList(kList, {"Date", "Name"})) {
    setCentralWidget(m_list);
    const auto hasRow = EnabledIf([this] { return OnlySelected(*m_list); });
    GetCommands().Add({
        {kAdd, "&Add...", "Ins", "Add a holiday", [this] { Add(); }},
        {kEdit, "&Edit...", "Return", "Change the selected holiday", [this] { Edit(); }, hasRow},
        {kDelete, "&Delete", "Del", "Delete the selected holiday", [this] { delete OnlySelected(*m_list); }, hasRow},
        {kTexts, "Page &Texts...", "", "Change what is printed around the holidays",
         [this] { EditTexts(m_texts, this); }},
        {kSetUp, "P&rint Setup...", "", "Choose a printer and paper", [this] { SetUpPrinter(this); }},
        {kPreview, "Print Pre&view", "", "Show the printed pages", [this] { ShowPrintPreview(this, Pages()); }},
        {kPrint, "&Print...", "Ctrl+P", "Print the holidays", [this] { Print(this, Pages()); }},
        {kExit, "E&xit", "Ctrl+Q", "Close the program", [this] { close(); }},
    });
    AddMenu("&File", {kPrint, kPreview, kSetUp, 0, kExit});
    AddMenu("&Edit", {kAdd, kEdit, 0, kDelete, 0, kTexts});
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

Printout HolidayWindow::Pages() const {
    std::vector<std::string> lines = {m_texts.above, ""};
    for (int i = 0; i < m_list->topLevelItemCount(); ++i) {
        const auto holiday = RecordOf<Holiday>(*m_list->topLevelItem(i));
        lines.push_back(Format("%02d/%02d  %s", holiday.month, holiday.day, holiday.name.c_str()));
    }
    lines.insert(lines.end(), {"", m_texts.below});
    return TextPages(m_texts.above, lines);
}
