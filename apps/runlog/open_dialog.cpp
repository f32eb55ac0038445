/*
 * Lets a person name a database file and checks the answer, for the open dialog here and for the
 * maintenance dialogs. A dialog places PathField in its contents first; BrowseFor and CheckPath
 * then find the controls by the same numbers. Browsing only fills in the text field, so typed and
 * picked paths go through the same check.
 */
#include "apps/runlog/open_dialog.h"

#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>

#include "libs/datafile/registry.h"
#include "libs/runlog/runlog.h"
#include "platform/base/text.h"
#include "platform/files/disk_kind.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"
#include "platform/window/path_edit.h"
#include "platform/window/prompts.h"

namespace runlog {

using namespace platform;

namespace {

// These numbers belong to this dialog: kPath is 1003 here but 1002 in the maintenance dialogs,
// which is why the shared functions take the numbers as arguments.
enum { kConfigured = 1001, kDifferent, kPath, kBrowse };

}  // namespace

std::string ConfiguredLog() {
    std::string folder;
    CLxRegistry::GetDataPath(folder);
    return Join(folder, RunLogFileName(RunLog::Counts));
}

QLayout* PathField(int pathNumber, int browseNumber) {
    auto* path = Make<PathEdit>(pathNumber);
    path->setMinimumWidth(path->fontMetrics().averageCharWidth() * 50);
    auto* browse = Make<QPushButton>(browseNumber, "&...");
    browse->setToolTip(ToQt("Look for the file"));
    // Qt makes push buttons in a dialog auto-default, and then Enter could press this one instead
    // of the dialog's main button.
    browse->setAutoDefault(false);
    return Row({{path, 1}, browse});
}

void BrowseFor(CLxCmnDialog& dialog, int pathNumber, int browseNumber, std::string_view title, bool mustExist,
               std::function<void()> chosen) {
    // The handler runs long after this call, so it keeps the title as a string; the dialog is held
    // by reference.
    dialog.OnClick(browseNumber, [&dialog, pathNumber, title = std::string(title), mustExist, chosen] {
        auto* path = dialog.Control<QLineEdit>(pathNumber);
        const auto file = AskForFile({.kind = mustExist ? FileQuestion::Open : FileQuestion::Save,
                                      .title = title,
                                      .path = FromQt(path->text()),
                                      .extension = "mdb",
                                      .filters = {{"Databases", "*.mdb"}, {"All Files", "*.*"}}},
                                     &dialog);
        if (!file) return;
        path->setText(ToQt(*file));
        // Called after the field has its new text, because the compact dialog's callbacks read it
        // from there. A cancelled question changes nothing and calls nothing.
        chosen();
    });
}

bool CheckPath(CLxCmnDialog& dialog, int pathNumber, std::string_view ifEmpty, bool mustExist) {
    const std::string path = FromQt(dialog.Control<QLineEdit>(pathNumber)->text());
    if (Trim(path).empty()) return dialog.Refuse(pathNumber, ifEmpty);
    const auto isHere = [path] {  // a folder that doesn't answer is another computer's
        const auto folder = NativePath(FolderOf(path));
        // Either sign is enough: a path that begins with two backslashes, or a folder on an Smb
        // disk, such as a mapped drive.
        return !path.starts_with("\\\\") && !(folder && DiskKindOf(*folder) == DiskKind::Smb);
    };
    // Suspected is only an existing log with the standard file name at a place other than the
    // configured one. Other names pass, and the disk is not asked about them.
    const bool isWritten =
        mustExist && EqualNoCase(FileName(path), RunLogFileName(RunLog::Counts)) && !EqualNoCase(path, ConfiguredLog());
    return !isWritten || ReadInTime(path, isHere) ||
           dialog.Refuse(pathNumber,
                         "Signs of another computer may write this log.\nMake a replica of it there, or copy the file "
                         "to this computer.");
}

CLxRTLOpenDlg::CLxRTLOpenDlg(QWidget* parent) : CLxCmnDialog(130, "Open Database", parent) {
    auto* group =
        Group("LXRTL Database:", Column({
                                     Make<QRadioButton>(kConfigured, "Open From &Configured Orvid Data Path (default)"),
                                     Make<QRadioButton>(kDifferent, "Open From a &Different Location"),
                                     Form({{"Path:", PathField(kPath, kBrowse)}}),
                                 }));
    SetContents(Column({group}), {{1, "&Open"}, kCancel});
    BindChoice({kConfigured, kDifferent}, m_place);
    Bind(kPath, m_path);
    Check([this] { return CheckPath(*this, kPath, "You must specify a location for a Run Time Logging Database!"); });
    BrowseFor(*this, kPath, kBrowse, "Open Database");
    EnableWith(kDifferent, {kPath, kBrowse});
    // m_path is bound to the text field whichever button is chosen, so going back to the default
    // has to restore its path there.
    OnClick(kConfigured, [this] { Control<QLineEdit>(kPath)->setText(ToQt(ConfiguredLog())); });
}

}  // namespace runlog
