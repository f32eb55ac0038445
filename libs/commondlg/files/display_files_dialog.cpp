/*
 * Lists page and group files of one folder and removes or copies those selected, in one of three
 * modes. The constructor derives m_from and m_to from the mode, and both the listing and accept()
 * go by them. The lists are read in the background and fill by themselves, while the chosen work
 * runs under a progress window. The dialog closes after the work even when it has failed.
 */
#include "libs/commondlg/files/display_files_dialog.h"

#include <QLabel>
#include <QListWidget>

#include "libs/commondlg/files/shell_files.h"
#include "libs/commondlg/warn.h"
#include "libs/datafile/file_names.h"
#include "libs/datafile/registry.h"
#include "platform/files/path.h"
#include "platform/window/posted_calls.h"
#include "platform/window/progress.h"

using platform::Make;

namespace {

constexpr int kPages = 1245, kGroups = 1246, kSelectAll = 1247, kPrompt = 1248;
constexpr struct {
    int list;
    const char* pattern;
} kLists[] = {{kPages, "*.dcp"}, {kGroups, "*.dcg"}};

// Indexed by LX_DSPLYFM_MODE, so the rows must keep the order of its values: 0 removes, 1 sends, 2
// gets.
constexpr struct {
    const char* prompt;
    const char* title;
} kTexts[] = {
    {"Select Files to Remove:", "Remove Files"},
    {"Select Files to Send To Floppy:", "Send To Floppy"},
    {"Select Files to Get From Floppy:", "Get From Floppy"},
};

// The one that was plugged in last; empty when there is none.
std::string LastDisk() {
    const std::vector<std::string> drives = platform::RemovableDrives();
    return drives.empty() ? std::string() : drives.back();
}

QListWidget* MakeList(int number) {
    auto* list = Make<QListWidget>(number);
    list->setSelectionMode(QAbstractItemView::ExtendedSelection);
    list->setUniformItemSizes(true);
    return list;
}

}  // namespace

CLxCmnDlgDsplyFileMgr::CLxCmnDlgDsplyFileMgr(LX_DSPLYFM_MODE mode, QWidget* parent)
    : CLxCmnDlgDllBase(181, "Display File Management", parent), m_mode(mode) {
    CLxRegistry::GetDataPath(m_from);
    const bool needsDisk = mode != LX_DSPLYFM_REMOVE;
    if (needsDisk) m_to = LastDisk();
    const bool lacksDisk = needsDisk && m_to.empty();
    // Made before the swap below, while m_to still holds the disk, so the label names the disk in
    // both copying modes. When removing, m_to is empty and so is the label.
    auto* disk = new QLabel(platform::ToQt(lacksDisk ? "Plug in a memory stick, and open this window again." : m_to));
    // Up to here the way is from the data folder to the disk; getting files goes the other way
    // round.
    if (mode == LX_DSPLYFM_GET) std::swap(m_from, m_to);
    auto column = [](std::string_view title, QListWidget* list) {
        return platform::Column({new QLabel(platform::ToQt(title)), list});
    };
    SetContents(platform::Column({
                    platform::Row({Make<QLabel>(kPrompt, kTexts[mode].prompt), disk, platform::Stretch()}),
                    platform::Row({column("Display Page Files", MakeList(kPages)),
                                   column("Display Group Files", MakeList(kGroups))}),
                }),
                {{1, kTexts[mode].title}, {kSelectAll, "Select All"}, platform::kCancel});
    Control<QWidget>(1)->setDisabled(lacksDisk);
    OnClick(kSelectAll, [this] {
        for (const auto& [list, pattern] : kLists) Control<QListWidget>(list)->selectAll();
    });
    for (const auto& [number, pattern] : kLists) {
        // Runs in the background, so it holds its own copy of the full pattern and touches neither
        // the dialog nor a widget. Only the second function, which receives the names, adds to the
        // list.
        auto read = [pattern = platform::Join(m_from, pattern)] {
            std::vector<std::string> names;
            CLxFiles::FindFiles(names, pattern, false);
            return names;
        };
        auto* list = Control<QListWidget>(number);
        platform::InBackground(list, read, [list](const std::vector<std::string>& names) {
            for (const std::string& name : names) list->addItem(platform::ToQt(name));
        });
    }
}

std::vector<std::string> CLxCmnDlgDsplyFileMgr::SelectedPaths() const {
    std::vector<std::string> paths;
    // Walking the rows keeps the order of the lists, with all pages before the groups, whatever
    // order the person clicked in.
    for (const auto& [number, pattern] : kLists) {
        const auto* list = Control<QListWidget>(number);
        for (int row = 0; row < list->count(); ++row) {
            if (list->item(row)->isSelected())
                paths.push_back(platform::Join(m_from, platform::FromQt(list->item(row)->text())));
        }
    }
    return paths;
}

void CLxCmnDlgDsplyFileMgr::accept() {
    const auto failure = platform::RunWithProgress(
        this, kTexts[m_mode].title,
        [removes = m_mode == LX_DSPLYFM_REMOVE, paths = SelectedPaths(), to = m_to](platform::Progress& progress) {
            FileWork work{&progress};
            // The results of both calls are passed over, because what went wrong is gathered in
            // work.failure; an empty text means there is nothing to report.
            removes ? lxcmnDeleteFile(paths, 0, &work) : lxcmnCopyFile(paths, to, &work);
            return work.failure;
        });
    if (failure && !failure->empty()) Warn(*failure);
    QDialog::accept();
}
