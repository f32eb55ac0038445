/*
 * Lists the .rpt files of a folder and runs the chosen one over the database, for a preview or for
 * the printer. Both buttons go through MakePages, which reads the report, runs it behind a
 * progress window and lays out the groups as pages. An empty result means that a message has been
 * shown or the run was given up, so the buttons then do nothing more.
 */
#include "apps/runlog/billing_dialog.h"

#include <QComboBox>
#include <QLabel>
#include <algorithm>

#include "apps/runlog/report_pages.h"
#include "libs/commondlg/warn.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"
#include "platform/window/progress.h"

namespace runlog {

using namespace platform;

namespace {

enum { kFolder = 1001, kReports, kPrintButton, kPreviewButton };

}  // namespace

CLxRTLBillingDlg::CLxRTLBillingDlg(std::string folder, std::string database, QWidget* parent)
    : CLxCmnDialog(134, "Do Billing", parent), m_folder(std::move(folder)), m_database(std::move(database)) {
    SetContents(
        Form({{"Report File:", Row({Make<QLabel>(kFolder, Join(m_folder, "")), {Make<QComboBox>(kReports), 1}})}}),
        {{kPreviewButton, "P&review"}, {kPrintButton, "&Print"}, {2, "&Close"}});
    FillList();
    OnClick(kPreviewButton, [this] {
        if (const auto pages = MakePages()) ShowPrintPreview(this, *pages);
    });
    OnClick(kPrintButton, [this] {
        if (const auto pages = MakePages()) Print(this, *pages);
    });
}

void CLxRTLBillingDlg::FillList() {
    const std::string reports = Join(m_folder, "*.rpt");
    std::vector<std::string> names;
    for (const FileInfo& file : ReadInTime(reports, [reports] { return Find(reports, FindWhat::Files); }))
        names.push_back(file.name);
    std::ranges::sort(names, LessNoCase());
    auto* list = Control<QComboBox>(kReports);
    for (const std::string& name : names) list->addItem(ToQt(name));
    // The billing report is preselected, whatever the case of its letters. If it is missing,
    // findText gives -1, nothing is selected, and MakePages asks for a file.
    list->setCurrentIndex(list->findText(ToQt(kBillingReport), Qt::MatchFixedString));
}

std::optional<Printout> CLxRTLBillingDlg::MakePages() {
    const std::string name = FromQt(Control<QComboBox>(kReports)->currentText());
    if (name.empty()) {
        Warn("A complete report file path must be specified!");
        return {};
    }
    const std::string path = Join(m_folder, name);
    const auto report = ReadReport(path);
    if (!report) {
        Warn(path + "\n" +
             (MayWaitFor(path) ? "This is no report that can be run here." : ErrorSentence(kErrorNoAnswer)));
        return {};
    }
    const auto run = [database = m_database, report = *report](Progress& progress) -> std::optional<ReportResult> {
        progress.Report(0, 0, "Billing...");
        Database log;
        // A failed opening travels back as the failure text, and MakePages shows it once the
        // progress window is done.
        if (log.Open(database, DbOpen::Read)) return ReportResult{{}, log.Message()};
        log.SetWatch([&] { return !progress.IsCancelled(); });
        ReportResult result = RunReport(log, report);
        // Cancelling makes the watch return false, so whatever RunReport brings back then is
        // dropped without a message.
        if (progress.IsCancelled()) return {};
        return result;
    };
    // Either layer of optional may be empty, the one from RunWithProgress or the one from the work
    // itself. Both come to the same here.
    auto result = RunWithProgress(this, "Do Billing", run).value_or(std::nullopt);
    if (!result) return {};
    if (result->failure.empty()) return ReportPages(*report, std::move(result->groups));
    Warn(path + "\n" + result->failure);
    return {};
}

}  // namespace runlog
