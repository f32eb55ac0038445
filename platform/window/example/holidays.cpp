/*
 * Edits a list of holidays that a file keeps as lines of text. The window makes a HolidayFile for
 * each document and a HolidayView to show it. The view works on its own copy of the rows: its
 * commands change them through dialogs, and Changed() then hands them to the file, from which Save
 * writes. Printing takes the rows and the page texts straight from the view.
 */
#include "platform/window/example/holidays.h"

#include <QCheckBox>
#include <QLineEdit>
#include <cstdio>

#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/window/dialog.h"
#include "platform/window/printing.h"
#include "platform/window/progress.h"
#include "platform/window/property_sheet.h"
#include "platform/window/spin_box.h"
#include "platform/window/standard_commands.h"
#include "platform/window/status_bar.h"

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
        // This captures the string that `text` refers to, a member of `texts`, and not the
        // parameter, so it may run after addPage has returned. Both pages can use 1001, as each
        // binds its own field.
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

static Holiday ReadHoliday(std::string_view line) {
    Holiday holiday;
    int isDark = 0, name = 0;
    // `%n` stores how many characters came before the name, so a name with blanks stays whole: "5
    // 1 1 Labour Day" gives 6, and the name starts there. If a number is missing, `name` stays 0,
    // the whole line becomes the name, and fields not read keep their defaults.
    std::sscanf(std::string(line).c_str(), "%d %d %d %n", &holiday.month, &holiday.day, &isDark, &name);
    holiday.isDark = isDark;
    holiday.name = line.substr(static_cast<size_t>(name));
    return holiday;
}

bool HolidayFile::Open(const std::string& path) {
    // The inner optional is empty when the file could not be read, which the person is told, or
    // when Report asked to stop.
    auto read = RunWithProgress(nullptr, "Open", [path](Progress& progress) -> std::optional<std::vector<Holiday>> {
        std::string text;
        if (ReadWhole(path, text)) return Ask({path + "\ncannot be read."}), std::nullopt;
        std::vector<Holiday> read;
        for (const std::string_view line : SplitLines(text)) {
            // The lines are views into `text`, so the difference of the pointers is how far
            // reading has come.
            if (!progress.Report(line.data() - text.data(), std::ssize(text), path)) return {};
            read.push_back(ReadHoliday(line));
        }
        return read;
    });
    if (!read || !*read) return false;
    // Replaced only now, so a failed or stopped reading leaves the old holidays in place.
    holidays = std::move(**read);
    return true;
}

bool HolidayFile::Save(const std::string& path) {
    std::string text;
    for (const Holiday& holiday : holidays)
        text += Format("%d %d %d %s\n", holiday.month, holiday.day, holiday.isDark, holiday.name.c_str());
    // WriteWhole, like ReadWhole, gives something true when it fails.
    if (!WriteWhole(path, text)) return true;
    Ask({path + "\ncannot be written."});
    return false;
}

// Not the real day of the year but a number that rises with the date. With 31 for every month, 31
// January gives 62 and 1 February 63, so no two dates from the dialog share one.
static int DayOfYear(const Holiday& holiday) {
    return holiday.month * 31 + holiday.day;
}

static std::string DateText(const Holiday& holiday) {
    return Format("%d/%d", holiday.month, holiday.day);
}

HolidayView::HolidayView(HolidayFile& file)
    : List(kNumber, {{"Date", DayOfYear, DateText}, {"Name", &Holiday::name}}), View(file), m_file(file) {
    RememberColumns("List");
    SetRows(file.holidays);
    const auto hasRow = EnabledIf([this] { return Selected(); });
    Handle(HolidayWindow::kAdd, [this] {
        Holiday holiday;
        // Add comes first, since Changed() copies the rows as they are by then.
        if (EditHoliday(holiday, this)) Add(holiday), Changed();
    });
    const auto edit = [this] {
        // The dialog works on a copy, so the row changes only when it is accepted. Selected() can
        // be dereferenced because `hasRow` keeps the command off without a selection.
        Holiday holiday = *Selected();
        if (EditHoliday(holiday, this)) Change(SelectedRow(), holiday), Changed();
    };
    Handle(HolidayWindow::kEdit, edit, hasRow);
    const auto remove = [this] { RemoveSelected(), Changed(); };
    Handle(HolidayWindow::kDelete, remove, hasRow);
    // No Changed() here: the texts belong to the view, and Save does not write them.
    Handle(HolidayWindow::kTexts, [this] { EditTexts(m_texts, this); });
    Handle(kPrint, [this] { Print(this, Pages()); });
    Handle(kPrintPreview, [this] { ShowPrintPreview(this, Pages()); });
}

Printout HolidayView::Pages() const {
    std::vector<std::string> lines = {m_texts.above, ""};
    // Five places fit the longest date, "12/24", so a shorter one such as "7/4" gets two blanks in
    // front and the names line up.
    for (const Holiday& holiday : Rows()) lines.push_back(Format("%5s  ", DateText(holiday).c_str()) + holiday.name);
    lines.insert(lines.end(), {"", m_texts.below});
    return TextPages(m_texts.above, lines);
}

void HolidayView::Changed() {
    // Needed after every change of the rows, since Save sees only the file's copy.
    m_file.holidays = Rows();
    m_file.SetModified();
}

// The view's function may cast to HolidayFile because the function before it makes no other kind
// of document.
HolidayWindow::HolidayWindow()
    : SingleDocumentWindow("Holidays", {[] { return std::make_unique<HolidayFile>(); },
                                        [](Document& file) { return new HolidayView(static_cast<HolidayFile&>(file)); },
                                        {"Holidays", "*.hol"}}) {
    GetCommands().Add({
        {kAdd, "&Add...", "Ins", "Add a holiday"},
        {kEdit, "&Edit...", "Return", "Change the selected holiday"},
        {kDelete, "&Delete", "Del", "Delete the selected holiday"},
        {kTexts, "Page &Texts...", "", "Change what is printed around the holidays"},
        {kPrint},
        {kPrintPreview},
        {kPrintSetup},
    });
    AddMenu("&File");
    AddMenu("&Edit", {kAdd, kEdit, 0, kDelete, 0, kTexts});
    AddMenu("&Help");
    AddBar(128, "Toolbar", {kFileNew, kFileOpen, kFileSave, 0, kAdd, kEdit, kDelete});
    auto* status = new StatusBar;
    status->AddLockKeys();
    setStatusBar(status);
    // The view handles the commands for holidays, so they need a document from the start.
    NewDocument();
}
