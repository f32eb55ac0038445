/*
 * Offers the names of the keys below a given registry key for loading, or asks for a name to save
 * under. Both dialogs bind m_strName to their control, and the caller takes the name from there
 * once the dialog was accepted.
 */
#include "libs/commondlg/settings_dialogs.h"

#include <QLineEdit>
#include <QListWidget>
#include <vector>

#include "libs/commondlg/warn.h"
#include "libs/datafile/registry_key.h"
#include "platform/base/text.h"

using platform::Make;

namespace {

constexpr int kNames = 2531, kName = 2532;

}  // namespace

CLxCmnDlgLoadSettings::CLxCmnDlgLoadSettings(QWidget* parent, std::string_view key, std::string_view title)
    : CLxCmnDlgDllBase(5054, title, parent) {
    auto* list = Make<QListWidget>(kNames);
    SetContents(platform::Column({list}), {{1, "&Load"}, {2, "&Cancel"}});
    connect(list, &QListWidget::itemDoubleClicked, this, [this] { accept(); });
    Bind(kNames, m_strName);

    CLxRegistryKey settings;
    std::vector<std::string> names;
    // A key that cannot be opened is treated like one without sets: the list stays empty.
    if (settings.OpenRegistryKey(platform::Hive::User, key)) settings.EnumerateKeys(names);
    for (const std::string& name : names) list->addItem(platform::ToQt(name));
    // Begins with the first name in the list.
    if (!names.empty()) m_strName = names.front();
}

void CLxCmnDlgLoadSettings::accept() {
    // Both the Load button and a double click end here. With nothing selected the dialog simply
    // stays open.
    if (!Control<QListWidget>(kNames)->selectedItems().empty()) CLxCmnDlgDllBase::accept();
}

CLxCmnDlgSaveSettings::CLxCmnDlgSaveSettings(QWidget* parent, std::string_view title)
    : CLxCmnDlgDllBase(5055, title, parent) {
    SetContents(platform::Column({platform::Form({{"&Name:", Make<QLineEdit>(kName)}}), platform::Stretch()}),
                {{1, "&Save"}, {2, "&Cancel"}});
    // Returning false keeps the dialog open. A name of blanks alone counts as none.
    Check([this] {
        const QString name = Control<QLineEdit>(kName)->text();
        if (name.contains(u'\\')) return Refuse(kName, "A name cannot contain a \\.");  // it would be two keys
        if (!name.trimmed().isEmpty()) return true;
        Warn("You must enter a name before saving.", "Unable to Save");
        Control<QLineEdit>(kName)->setFocus();
        return false;
    });
    Bind(kName, m_strName);
}

bool CLxCmnDlgSaveSettings::DoSaveSettings() {
    if (exec() != Accepted) return false;
    // The check looks at a trimmed copy only, so the blanks are cut off here: "Night games " is
    // handed on as "Night games".
    m_strName = platform::Trim(m_strName);
    return true;
}
