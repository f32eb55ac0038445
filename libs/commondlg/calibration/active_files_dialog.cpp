/*
 * Lets a person assign calibration files to the eight faces of one sign and writes the differences
 * when asked to. LoadSign reads the assignment into m_former and m_files; the controls change
 * m_files alone, and Save compares the two face by face. Whatever leaves the sign, be it accept,
 * reject or the choice of another one, goes through Save if the changes are to be kept.
 * RefreshFaceList must follow a change of m_files, as it rewrites the list and sets which controls
 * are enabled.
 */
#include "libs/commondlg/calibration/active_files_dialog.h"

#include <QComboBox>
#include <QLabel>
#include <QListWidget>
#include <QPushButton>
#include <QShortcut>
#include <QToolButton>

#include "libs/commondlg/signs/select_sign_dialog.h"
#include "libs/datafile/registry.h"
#include "libs/facades/sign_service.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"

using platform::Make;
using platform::ToQt;

namespace {

enum Control { kSetFile = 3, kRemoveFile = 4, kSign = 1421, kSelectSign, kFaces, kFiles };

}  // namespace

CDlgActiveFiles::CDlgActiveFiles(QWidget* parent, std::string_view sign, std::string_view title)
    : CLxCmnDlgDllBase(5072, title, parent) {
    auto* select = Make<QToolButton>(kSelectSign, "...");
    select->setToolTip(ToQt("Select a sign"));
    auto* faces = Make<QListWidget>(kFaces);
    faces->setSelectionMode(QAbstractItemView::ExtendedSelection);
    faces->setMinimumWidth(360);
    // Eight rows are made once and later only get new texts, so a row's number is its face's
    // index.
    for (int face = 0; face < 8; ++face) faces->addItem(QString());
    auto* files = Make<QComboBox>(kFiles);
    SetContents(platform::Column({
        platform::Form({{"Sign:", platform::Row({{Make<QLabel>(kSign), 1}, select})},
                        {"&Calibration Files:", {faces, 1}},
                        {"&New Calibration File:", files}}),
        platform::Row({platform::Stretch(), Make<QPushButton>(kSetFile, "Set &File"),
                       Make<QPushButton>(kRemoveFile, "&Remove File")}),
    }));
    OnClick(kSelectSign, [this] { SelectSign(); });
    OnClick(kSetFile, [this, files] { SetFile(platform::FromQt(files->currentData().toString())); });
    OnClick(kRemoveFile, [this] { SetFile({}); });
    connect(new QShortcut(QKeySequence::Delete, this), &QShortcut::activated, this, [this] { SetFile({}); });
    connect(faces, &QListWidget::itemSelectionChanged, this, [this] { EnableControls(); });
    // Comes last because it fills the controls made above.
    LoadSign(std::string(sign));
}

void CDlgActiveFiles::LoadSign(const std::string& sign) {
    m_sign = sign;
    m_former = {};
    // The result is not looked at; m_former was emptied before, so nothing of the previous sign is
    // left in it.
    CLxRegistry::GetSignCalibration(sign, m_former);
    m_files = m_former;
    auto* files = Control<QComboBox>(kFiles);
    files->clear();
    if (!sign.empty())
        for (const std::string& path : CalibrationFilter{sign, {}}.FindWhole())
            files->addItem(ToQt(platform::FileName(path)), ToQt(path));
    files->model()->sort(0);
    Control<QLabel>(kSign)->setText(ToQt(sign.empty() ? "" : "Local\\" + sign));
    RefreshFaceList();
}

void CDlgActiveFiles::RefreshFaceList() {
    for (int face = 0; face < 8; ++face) {
        const std::string file(platform::FileName(m_files.paths.at(static_cast<size_t>(face))));
        // Index 0 is shown as face A and index 7 as face H.
        Control<QListWidget>(kFaces)->item(face)->setText(
            ToQt(platform::Format("Face %c:     %s", 'A' + face, file.c_str())));
    }
    EnableControls();
}

void CDlgActiveFiles::EnableControls() {
    const bool hasFace = !m_sign.empty() && !Control<QListWidget>(kFaces)->selectedItems().empty();
    for (const int control : {kFaces, kFiles}) Control<QWidget>(control)->setEnabled(!m_sign.empty());
    Control<QWidget>(kSetFile)->setEnabled(hasFace && Control<QComboBox>(kFiles)->count() > 0);
    Control<QWidget>(kRemoveFile)->setEnabled(hasFace);
}

void CDlgActiveFiles::SetFile(const std::string& path) {
    auto* faces = Control<QListWidget>(kFaces);
    // The Delete key comes here even while the buttons are disabled, so the sign and the selection
    // are checked again. An empty path takes the file from the face.
    for (size_t face = 0; face < m_files.paths.size(); ++face)
        if (!m_sign.empty() && faces->item(static_cast<int>(face))->isSelected()) m_files.paths.at(face) = path;
    RefreshFaceList();
}

// What was chosen for the former sign is kept.
void CDlgActiveFiles::SelectSign() {
    CLxCmnDlgSelectSign dialog(this);
    if (dialog.exec() != Accepted) return;
    if (dialog.m_strSign.empty()) {
        platform::Ask({"Must select a sign!"});
    } else if (CLxCmnSS::MachineOf(dialog.m_strService) != ".") {
        platform::Ask({"Service must be local to complete this operation!"});
    } else if (Save()) {
        LoadSign(dialog.m_strSign);
    }
}

bool CDlgActiveFiles::Save() {
    for (size_t face = 0; face < m_files.paths.size(); ++face) {
        const std::string& path = m_files.paths.at(face);
        // Faces count from 1 in the changes, so index 0 is set as face 1. The first failure ends
        // the loop, with earlier faces already set; m_former keeps its old values, so another
        // attempt sets them again.
        if (path != m_former.paths.at(face) && !m_changes.Set(m_sign, static_cast<int>(face) + 1, path)) return false;
    }
    return true;
}

void CDlgActiveFiles::accept() {
    if (Save()) CLxCmnDlgDllBase::accept();
}

void CDlgActiveFiles::reject() {
    // Yes goes through accept, so the dialog stays open if saving fails. No closes it and writes
    // nothing.
    if (m_files.paths != m_former.paths && platform::SaysYes("Save changes to sign " + m_sign + "?", "Save Changes"))
        return accept();
    CLxCmnDlgDllBase::reject();
}
