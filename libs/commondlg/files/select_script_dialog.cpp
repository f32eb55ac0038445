/*
 * Lets a script be picked from a server's folder or a new name be typed. Choosing a server reads
 * its scripts again in the background, and selecting one copies its name into the edit field. That
 * field alone decides the result: SaveData puts the server, the name and the extension together
 * into m_strScript, so m_strScript is a bare name going in and a full path coming out.
 */
#include "libs/commondlg/files/select_script_dialog.h"

#include <QComboBox>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QStyle>
#include <vector>

#include "libs/commondlg/files/file_place.h"
#include "libs/commondlg/files/file_rows.h"
#include "libs/commondlg/icons.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/window/posted_calls.h"

using platform::FromQt;
using platform::Make;
using platform::ToQt;

namespace {

constexpr int kScripts = 1047, kServer = 1048, kName = 1049;

}  // namespace

CLxCmnDlgScriptSel::CLxCmnDlgScriptSel(QWidget* parent) : CLxCmnDlgDllBase(144, "Select Script File", parent) {
    auto* scripts = Make<QListWidget>(kScripts);
    scripts->setUniformItemSizes(true);
    const int iconSize = style()->pixelMetric(QStyle::PM_SmallIconSize);
    scripts->setIconSize({iconSize, iconSize});
    auto* servers = Make<QComboBox>(kServer);
    SetContents(platform::Column({platform::Form({{"S&elect Server:", servers}}), scripts,
                                  platform::Form({{"&Script:", Make<QLineEdit>(kName)}})}));
    resize(400, 400);

    Bind(kName, m_strScript);
    Check([this] {
        // A refused name puts the focus back into its field and keeps the dialog open.
        if (CheckFileName(FromQt(Control<QLineEdit>(kName)->text()), kNotInFileNames)) return true;
        Control<QWidget>(kName)->setFocus();
        return false;
    });
    // Comes before the connection below, so that filling the box does not read a folder for the
    // first server added; UpdateServers reads the files once at its end.
    UpdateServers();
    connect(servers, &QComboBox::currentIndexChanged, this, [this] { UpdateFileList(); });
    connect(scripts, &QListWidget::itemSelectionChanged, this, [=, this] {
        const auto selected = scripts->selectedItems();
        // Clearing the list also ends a selection. The typed name is left alone then.
        if (!selected.empty()) Control<QLineEdit>(kName)->setText(selected.constFirst()->text());
    });
    connect(scripts, &QListWidget::itemDoubleClicked, this, [this] { accept(); });

    auto* ok = Control<QPushButton>(platform::kOk.number);
    ok->setEnabled(false);
    // A name of blanks counts as none.
    connect(Control<QLineEdit>(kName), &QLineEdit::textChanged, ok,
            [ok](const QString& name) { ok->setEnabled(!name.trimmed().isEmpty()); });
    scripts->setFocus();
}

void CLxCmnDlgScriptSel::UpdateServers() {
    std::vector<std::string> servers;
    CLxRegistry::GetRegistryServers(servers);
    for (const std::string& server : servers) Control<QComboBox>(kServer)->addItem(ToQt(server));
    UpdateFileList();
}

void CLxCmnDlgScriptSel::UpdateFileList() {
    m_strServer = FromQt(Control<QComboBox>(kServer)->currentText());
    // No server is registered, so the scripts are looked for in the root of C:.
    if (m_strServer.empty()) m_strServer = "C:";
    Control<QListWidget>(kScripts)->clear();
    // Takes a copy of the server, because m_strServer may change while the reading goes on.
    auto read = [server = m_strServer] { return ReadFiles(server, "SCX"); };
    m_reading.Change();
    platform::InBackground(m_reading, read, [this](const std::vector<FileRow>& scripts) {
        for (const FileRow& script : scripts) {
            Control<QListWidget>(kScripts)->addItem(new QListWidgetItem(IconOfKind("SCX"), ToQt(script.name)));
        }
        // An empty list offers nothing to choose, so the focus moves on to the name, but only if
        // the person has not moved it elsewhere.
        if (scripts.empty() && focusWidget() == Control<QListWidget>(kScripts)) Control<QLineEdit>(kName)->setFocus();
    });
}

bool CLxCmnDlgScriptSel::SaveData() {
    if (!CLxCmnDlgDllBase::SaveData()) return false;
    // A name that is in the list is kept exactly as it is, so a script whose own name ends in
    // ".SCX" can still be chosen. Only a name typed by hand loses blanks at its end and the
    // extension.
    if (Control<QListWidget>(kScripts)->findItems(ToQt(m_strScript), Qt::MatchExactly).empty()) {
        m_strScript = WithoutEndBlanks(m_strScript);
        const std::string_view ending = platform::ExtensionOf(m_strScript);  // "Opening.SCX" was typed
        // The comparison of sizes keeps a bare ".SCX" from becoming an empty name.
        if (platform::EqualNoCase(ending, ".SCX") && ending.size() < m_strScript.size())
            m_strScript.resize(m_strScript.size() - ending.size());
    }
    // "Opening" and "Opening.SCX" both give "C:\Opening.SCX" for the server "C:".
    m_strScript = platform::Join(m_strServer, m_strScript + ".SCX");
    return true;
}
