#include "apps/calibration/load_dialog.h"

#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QToolButton>
#include <algorithm>

#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/window/posted_calls.h"
#include "platform/window/prompts.h"

namespace calibration {

using platform::Make;

namespace {

enum Control { kSign = 1001, kCurrent, kFolder, kBrowse, kFiles };

std::vector<std::string> FilesOf(const FaceOfSign& face, const std::string& folder) {
    const std::string pattern = face.sign + platform::Format(".*.F%c.*.CAX", 'A' + face.face - 1);
    std::vector<platform::FileInfo> found = platform::Find(platform::Join(folder, pattern), platform::FindWhat::Files);
    std::ranges::sort(found, std::greater(), &platform::FileInfo::writeTime);
    std::vector<std::string> names;
    for (platform::FileInfo& file : found) names.push_back(std::move(file.name));
    return names;
}

}  // namespace

CDlgLoadCalFile::CDlgLoadCalFile(QWidget* parent, const FaceOfSign& face, const std::string& currentFile)
    : CLxCmnDialog(130, "Load Calibration File", parent), m_face(face), m_folder(face.folder) {
    auto* folder = Make<QLineEdit>(kFolder);
    auto* files = Make<QListWidget>(kFiles);
    files->setMinimumSize(320, 180);
    auto* browse = Make<QToolButton>(kBrowse, "...");
    browse->setToolTip(platform::ToQt("Select a folder"));
    SetContents(platform::Column({
        platform::Form({{"Sign Name:", Make<QLabel>(kSign, face.sign)},
                        {"Current Calibration File:", Make<QLabel>(kCurrent, currentFile)},
                        {"&Path to Calibration Files:", platform::Row({{folder, 1}, browse})}}),
        platform::Form({{"&Calibration File:", {files, 1}}}),
    }));
    Bind(kFolder, m_folder);
    Bind(kFiles, m_file);
    Check([this, files] {
        if (!files->selectedItems().empty()) return true;
        platform::Ask({"Please select a calibration file to load", "", platform::PromptIcon::Warning});
        return false;
    });
    connect(files, &QListWidget::itemDoubleClicked, this, [this] { accept(); });
    connect(folder, &QLineEdit::textChanged, this, [this] { FillFileList(); });
    OnClick(kBrowse, [this, folder] {
        const auto chosen = platform::AskForFile({.kind = platform::FileQuestion::Folder,
                                                  .title = "Select Calibration Folder",
                                                  .path = platform::FromQt(folder->text())},
                                                 this);
        if (chosen) folder->setText(platform::ToQt(*chosen));
    });
    files->setFocus();
}

// The newest first. Folders may lie on a machine that does not answer.
void CDlgLoadCalFile::FillFileList() {
    const std::string folder = platform::FromQt(Control<QLineEdit>(kFolder)->text());
    platform::InBackground(
        this, [face = m_face, folder] { return FilesOf(face, folder); },
        [this, round = ++m_round](const std::vector<std::string>& names) {
            if (round != m_round) return;
            auto* files = Control<QListWidget>(kFiles);
            files->clear();
            for (const std::string& name : names) files->addItem(platform::ToQt(name));
            files->setCurrentRow(0);
        });
}

}  // namespace calibration
