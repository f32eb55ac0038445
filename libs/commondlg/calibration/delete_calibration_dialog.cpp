/*
 * Lets a person choose calibration files by sign, by date or all at once, and deletes them after a
 * confirmation. The controls are read only when Delete Files is clicked: DeleteFiles turns them
 * into a CalibrationFilter, shows its pattern in the question, and then searches and deletes under
 * a progress display. Files that signs still use need a further yes each. The chosen sign lives in
 * m_sign, while the label only shows it, so the two are updated together.
 */
#include "libs/commondlg/calibration/delete_calibration_dialog.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDate>
#include <QLabel>
#include <QMenu>
#include <QToolButton>

#include "libs/commondlg/calibration/calibration_files.h"
#include "libs/commondlg/date_dialog.h"
#include "libs/commondlg/files/shell_files.h"
#include "libs/commondlg/signs/select_sign_dialog.h"
#include "libs/commondlg/warn.h"
#include "libs/datafile/calibration_file.h"
#include "libs/datafile/registry.h"
#include "libs/facades/sign_service.h"
#include "platform/base/prompt.h"
#include "platform/files/path.h"
#include "platform/time/clock.h"

using platform::Make;

namespace {

enum Control { kDelete = 3, kMatchSign = 1401, kSign, kSelectSign, kMatchDate, kDate, kDateMenu, kAll };

constexpr int kDays = 10;

bool IsYes(std::string question, const char* caption) {
    return platform::SaysYes(std::move(question), caption, platform::PromptIcon::Warning);
}

// std::tm counts months from 0 and years from 1900: 25 December 2026 becomes day 25, month 11,
// year 126. The other fields stay zero, the weekday among them, so nothing may rely on them.
std::tm ToTm(QDate day) {
    std::tm date{};
    date.tm_mday = day.day();
    date.tm_mon = day.month() - 1;
    date.tm_year = day.year() - 1900;
    return date;
}

QDate Today() {
    const std::tm today = platform::LocalTimeNow();
    return {today.tm_year + 1900, today.tm_mon + 1, today.tm_mday};
}

// Those that signs use are asked about one by one.
std::vector<std::string> WithoutKept(const std::vector<std::string>& paths) {
    // Read once for the whole list, so the answers do not take in settings that change while the
    // person is being asked.
    const UsedCalibrationFiles used;
    std::vector<std::string> chosen;
    for (const std::string& path : paths) {
        const std::string sign = used.SignOf(path);
        const std::string name(platform::FileName(path));
        // A file that no sign uses is taken without a question. A no leaves out this one file, and
        // the loop goes on with the rest.
        if (sign.empty() || IsYes("The file " + name + " is configured for the\nsign " + sign +
                                      "!  Deleting this file may affect the performace\nof the sign. Are you sure you "
                                      "want to continue?",
                                  "Delete Current"))
            chosen.push_back(path);
    }
    return chosen;
}

}  // namespace

CDlgDeleteFiles::CDlgDeleteFiles(QWidget* parent, std::string_view dateLanguage, std::string_view service,
                                 std::string_view sign)
    : CLxCmnDlgDllBase(5071, "Delete Calibration Files", parent), m_language(dateLanguage), m_sign(sign) {
    auto* signLabel = Make<QLabel>(kSign);
    signLabel->setFrameStyle(QFrame::StyledPanel | QFrame::Sunken);
    signLabel->setMinimumWidth(180);
    auto* dates = Make<QComboBox>(kDate);
    platform::TakeTyped(*dates);
    auto* menu = new QMenu(this);
    menu->addAction(platform::ToQt("&Select Date"), this, [this] { SelectDate(); });
    menu->addSeparator();
    // Row 0 is today because FillDateList adds that day first.
    menu->addAction(platform::ToQt("&Today"), this, [dates] { dates->setCurrentIndex(0); });
    auto* menuButton = Make<QToolButton>(kDateMenu);
    menuButton->setArrowType(Qt::RightArrow);
    menuButton->setToolTip(platform::ToQt("Choose a date"));
    menuButton->setMenu(menu);
    menuButton->setPopupMode(QToolButton::InstantPopup);

    auto* selectSign = Make<QToolButton>(kSelectSign, "...");
    selectSign->setToolTip(platform::ToQt("Select a sign"));
    auto* criteria = new QGridLayout;
    criteria->addWidget(Make<QCheckBox>(kMatchSign, "&Match Sign Name"), 0, 0);
    criteria->addWidget(signLabel, 0, 1);
    criteria->addWidget(selectSign, 0, 2);
    criteria->addWidget(Make<QCheckBox>(kMatchDate, "M&atch Date"), 1, 0);
    criteria->addWidget(dates, 1, 1);
    criteria->addWidget(menuButton, 1, 2);
    criteria->addWidget(Make<QCheckBox>(kAll, "D&elete All Calibration Files"), 2, 0, 1, 3);
    criteria->setColumnStretch(1, 1);
    SetContents(platform::Column({platform::Group("File Delete Criteria", criteria), platform::Stretch()}),
                {{kDelete, "&Delete Files"}, platform::kClose});

    // DeleteFiles ignores both ticks as well when all files are to go, so what is greyed out here
    // has no effect there.
    EnableWithout(kAll, {kMatchSign, kMatchDate});
    EnableWith(kMatchSign, {kSign, kSelectSign});
    EnableWith(kMatchDate, {kDate, kDateMenu});
    OnClick(kSelectSign, [this] { SelectSign(); });
    OnClick(kDelete, [this] { DeleteFiles(); });
    // Without a given sign the box starts unticked, as DeleteFiles refuses a ticked one that has
    // no sign.
    Control<QCheckBox>(kMatchSign)->setChecked(!m_sign.empty());
    ShowSign(service);
    FillDateList();
}

// The last days, which leave out every 29 February but today.
void CDlgDeleteFiles::FillDateList() {
    auto* dates = Control<QComboBox>(kDate);
    const QDate today = Today();
    // Counts rows, not days, so a day left out is made up for by an earlier one. On 5 March 2028
    // the list runs from 5 to 1 March and then from 28 to 24 February. The box must be empty at
    // the start.
    for (QDate day = today; dates->count() < kDays; day = day.addDays(-1)) {
        if (day != today && day.month() == 2 && day.day() == 29) continue;
        dates->addItem(platform::ToQt(CLxFileCalibration::DateText(ToTm(day), m_language)));
    }
    dates->setCurrentIndex(0);
}

void CDlgDeleteFiles::ShowSign(std::string_view service) {
    const std::string machine = CLxCmnSS::MachineOf(service);
    // A machine of "." is this computer: the sign "Main" shows as "Local\Main" there, and with the
    // machine's name in front otherwise. Without a sign the label is blank.
    const std::string text = m_sign.empty() ? "" : (machine == "." ? "Local" : machine) + "\\" + m_sign;
    Control<QLabel>(kSign)->setText(platform::ToQt(text));
}

void CDlgDeleteFiles::SelectSign() {
    CLxCmnDlgSelectSign dialog(this);
    // Cancelling, or accepting without a sign, leaves the earlier choice and its label as they
    // were.
    if (dialog.exec() != Accepted) return;
    if (dialog.m_strSign.empty()) {
        platform::Ask({"Must select a sign!"});
        return;
    }
    m_sign = dialog.m_strSign;
    ShowSign(dialog.m_strService);
}

void CDlgDeleteFiles::SelectDate() {
    const auto* button = Control<QWidget>(kDateMenu);
    // Five pixels to the left of the button and five below it, in screen coordinates, which
    // SetStartLocation expects.
    const QPoint corner = button->mapToGlobal(QPoint(-5, button->height() + 5));
    CLxCmnDlgDate dialog(this);
    dialog.SetStartLocation(corner.x(), corner.y());
    if (dialog.exec() != Accepted) return;
    const QDate day(dialog.GetYear(), dialog.GetMonth(), dialog.GetDay());
    // Set as text rather than as a row, because the day may be older than those in the list.
    Control<QComboBox>(kDate)->setEditText(platform::ToQt(CLxFileCalibration::DateText(ToTm(day), m_language)));
}

void CDlgDeleteFiles::DeleteFiles() {
    const bool isAll = Control<QCheckBox>(kAll)->isChecked();
    // An empty filter matches every calibration file, and with "all" ticked it stays that way.
    CalibrationFilter filter;
    if (!isAll && Control<QCheckBox>(kMatchSign)->isChecked()) {
        filter.sign = m_sign;
        // Must stop here: an empty sign in the filter would mean the files of all signs, not of
        // none.
        if (m_sign.empty()) {
            platform::Ask({"Must select a sign!"});
            return;
        }
    }
    if (!isAll && Control<QCheckBox>(kMatchDate)->isChecked()) {
        filter.date = platform::FromQt(Control<QComboBox>(kDate)->currentText());
        // The date becomes part of a path, where these characters would lead to another folder or
        // drive.
        if (filter.date.find_first_of("\\/:") != std::string::npos) {
            Refuse(kDate, "A date cannot contain \\, / or :.");
            return;
        }
    }
    const std::string pattern = filter.Pattern();
    const std::string question =
        isAll ? "This will delete all calibration files in " + std::string(platform::FolderOf(pattern)) +
                    ".\nAre you sure you want to continue?"
              : "Are you sure you want to delete calibration files that\nmeet the criteria \"" + pattern + "\"?";
    if (!IsYes(question, "Confirm Delete")) return;

    // The search runs only now, after the confirmation, and the questions about files in use come
    // up during this work. The filter is captured as a copy.
    const auto failure = platform::RunWithProgress(this, "Delete Calibration Files", [filter](platform::Progress& to) {
        FileWork work{&to};
        lxcmnDeleteFile(WithoutKept(filter.Find()), 0, &work);
        return work.failure;
    });
    // No result and an empty text both pass without a warning.
    if (failure && !failure->empty()) Warn(*failure);
}
