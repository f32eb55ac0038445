/*
 * Offers a list of named presets with buttons to save and delete, for positions or for colors. A
 * PresetKind supplies the texts and the registry functions that list and remove names, while the
 * owner passes in the functions that save and load the settings themselves. Choosing an entry
 * loads it. After saving or deleting, the list is read again from the registry, so it shows what
 * is stored there.
 */
#include "apps/video/preset_box.h"

#include <QComboBox>
#include <QLineEdit>
#include <QPushButton>
#include <optional>
#include <utility>

#include "libs/commondlg/cmn_dialog.h"
#include "libs/datafile/registry.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/window/controls.h"
#include "platform/window/layout.h"

namespace video {

using namespace platform;

namespace {

constexpr int kName = 1001;

// Gives the trimmed name, or nothing if the person backs out. Existing names are offered, so that
// a preset can be saved over.
std::optional<std::string> AskForName(const PresetKind& kind, const std::string& suggested, QWidget* parent) {
    CLxCmnDialog dialog(136, kind.saveTitle, parent);
    auto* names = Make<QComboBox>(kName);
    names->setEditable(true);
    for (const std::string& name : kind.names()) names->addItem(ToQt(name));
    dialog.SetContents(Column({Form({{"&Name:", names}}), Stretch()}));
    std::string name = suggested;
    dialog.Check([&] {
        const QString entered = names->currentText().trimmed();
        if (entered.isEmpty()) return dialog.Refuse(kName, kind.missingName);
        // It would be two keys, and commands have it in quotes.
        if (entered.contains(u'\\') || entered.contains(u'"'))
            return dialog.Refuse(kName, "A name cannot contain a \\ or a \".");
        return true;
    });
    dialog.Bind(kName, name, 64);
    if (dialog.exec() != QDialog::Accepted) return std::nullopt;
    // Trimmed again, because the check above trims only its own copy of the text.
    return std::string(Trim(name));
}

}  // namespace

// The buttons take the two numbers after number, so the kinds must lie at least three apart: here
// 1050 to 1052 and 1060 to 1062.
const PresetKind kPositions = {
    .number = 1050,
    .saveText = "Sa&ve Position Settings",
    .deleteText = "Delete Postion Settings",
    .saveTitle = "Save Position Settings",
    .missingName = "A position setting name must be entered or selected in order to save the settings!",
    .missingChoice = "No position setting selected to delete!",
    .deleteQuestion = "OK to delete the positon setting",
    .names = CLxRegistry::GetRxPositionNames,
    .remove = CLxRegistry::DeleteRxPosition,
};
const PresetKind kColors = {
    .number = 1060,
    .saveText = "Sav&e Color Settings",
    .deleteText = "Delete Color Settings",
    .saveTitle = "Save Color Settings",
    .missingName = "A color setting name must be entered or selected in order to save the settings!",
    .missingChoice = "No color setting selected to delete!",
    .deleteQuestion = "OK to delete the color setting",
    .names = CLxRegistry::GetRxColorNames,
    .remove = CLxRegistry::DeleteRxColorSettings,
};

PresetBox::PresetBox(const PresetKind& kind, Access save, Access load)
    : m_kind(kind), m_save(std::move(save)), m_list(Make<QComboBox>(kind.number)) {
    auto* saves = Make<QPushButton>(kind.number + 1, kind.saveText);
    auto* deletes = Make<QPushButton>(kind.number + 2, kind.deleteText);
    // In a dialog, Enter could otherwise press one of these buttons.
    for (QPushButton* button : {saves, deletes}) button->setAutoDefault(false);
    m_list->setPlaceholderText(ToQt("Load saved settings"));
    auto* column = Column({m_list, Row({saves, deletes})});
    column->setContentsMargins(0, 0, 0, 0);
    setLayout(column);
    List({});
    // Qt sends activated only when a person chooses, so List and ClearChoice can change the row
    // without loading anything. Choosing the same entry again loads it again.
    connect(m_list, &QComboBox::activated, this, [this, load = std::move(load)] {
        if (!load(FromQt(m_list->currentText())))
            Ask({"Unable to load one or more of the settings!", "", PromptIcon::Warning});
    });
    connect(saves, &QPushButton::clicked, this, [this] { Save(); });
    connect(deletes, &QPushButton::clicked, this, [this] { Delete(); });
}

void PresetBox::ClearChoice() {
    m_list->setCurrentIndex(-1);
}

void PresetBox::List(std::string_view chosen) {
    m_list->clear();
    for (const std::string& name : m_kind.names()) m_list->addItem(ToQt(name));
    // Set even when nothing is chosen, as a combo box selects the first entry added to it. Case is
    // ignored: after saving as "night", an entry listed as "Night" is selected. A name that isn't
    // found leaves no choice.
    m_list->setCurrentIndex(chosen.empty() ? -1 : m_list->findText(ToQt(chosen), Qt::MatchFixedString));
}

void PresetBox::Save() {
    // Suggests the chosen preset, so that changing one means choosing, adjusting and saving under
    // the same name.
    const auto name = AskForName(m_kind, FromQt(m_list->currentText()), this);
    if (!name) return;
    if (!m_save(*name)) Ask({"Unable to save one or more of the settings!", "", PromptIcon::Warning});
    // Listed even after a failure, since part of the settings may have been stored under the new
    // name.
    List(*name);
}

void PresetBox::Delete() {
    const std::string name = FromQt(m_list->currentText());
    // With no row chosen the list shows only its placeholder, and there is no name to ask about.
    if (m_list->currentIndex() < 0) {
        Ask({std::string(m_kind.missingChoice), "", PromptIcon::Warning});
        return;
    }
    const std::string question = std::string(m_kind.deleteQuestion) + " \"" + name + "\"?";
    if (!SaysYes(question)) return;
    if (!m_kind.remove(name)) Ask({"Unable to delete the settings!", "", PromptIcon::Warning});
    // Leaves nothing chosen. If the removal failed, the name is still listed as long as the
    // registry gives it.
    List({});
}

}  // namespace video
