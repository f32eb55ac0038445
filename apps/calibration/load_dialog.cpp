/*
 * Offers the files found for one face of a sign in a folder, and hands back the folder and the
 * file that were picked. A change of the folder's text fills the list anew, by way of a function
 * given to ShowFiles. Folder and file are bound to their controls, and the caller reads them after
 * OK.
 */
#include "apps/calibration/load_dialog.h"

#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <algorithm>

#include "apps/calibration/folder_files.h"
#include "libs/commondlg/calibration/calibration_files.h"
#include "libs/datafile/calibration_file.h"
#include "platform/base/prompt.h"
#include "platform/files/path.h"

namespace calibration {

using platform::Make;

namespace {

enum Control { kSign = 1001, kCurrent, kFolder, kBrowse, kFiles };

// The newest first.
std::vector<platform::FileInfo> FilesOf(const FaceOfSign& face, const std::string& folder) {
    const std::string pattern = CLxFileCalibration::PatternOfNames(face.sign, face.face);
    std::vector<platform::FileInfo> found = platform::Find(platform::Join(folder, pattern), platform::FindWhat::Files);
    DropFilesOfOthers(face.sign, found);
    std::erase_if(found, [](const platform::FileInfo& file) { return file.size == 0; });  // its saving was cut short
    std::ranges::sort(found, std::greater(), &platform::FileInfo::writeTime);
    return found;
}

}  // namespace

CDlgLoadCalFile::CDlgLoadCalFile(QWidget* parent, const FaceOfSign& face, const std::string& currentFile)
    : CLxCmnDialog(130, "Load Calibration File", parent), m_face(face), m_folder(face.folder) {
    auto* files = Make<QListWidget>(kFiles);
    files->setMinimumSize(320, 180);
    SetContents(platform::Column({
        platform::Form({{"Sign Name:", Make<QLabel>(kSign, face.sign)},
                        {"Current Calibration File:", Make<QLabel>(kCurrent, currentFile)},
                        {"&Path to Calibration Files:", MakeFolderRow(kFolder, kBrowse)}}),
        platform::Form({{"&Calibration File:", {files, 1}}}),
    }));
    Bind(kFolder, m_folder);
    Bind(kFiles, m_file);
    // Without a selected line the check answers false after the prompt, so GetFile isn't left
    // without a choice of the person.
    Check([this, files] {
        if (!files->selectedItems().empty()) return true;
        platform::Ask({"Please select a calibration file to load", "", platform::PromptIcon::Warning});
        return false;
    });
    // A double click takes the same way out as OK.
    connect(files, &QListWidget::itemDoubleClicked, this, [this] { accept(); });
    connect(Control<QLineEdit>(kFolder), &QLineEdit::textChanged, this, [this] { FillFileList(); });
    files->setFocus();
}

void CDlgLoadCalFile::FillFileList() {
    const std::string folder = platform::FromQt(Control<QLineEdit>(kFolder)->text());
    // The function holds its own copies of the face and the folder, so it needs neither the dialog
    // nor the text field when it runs, and later typing doesn't change what it looks for.
    ShowFiles(Control<QListWidget>(kFiles), m_listed, [face = m_face, folder] { return FilesOf(face, folder); });
}

}  // namespace calibration
