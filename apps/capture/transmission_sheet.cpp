#include "apps/capture/transmission_sheet.h"

#include <QCheckBox>
#include <QHeaderView>
#include <QLineEdit>
#include <QPushButton>
#include <utility>

#include "apps/capture/capture_texts.h"
#include "apps/capture/command_numbers.h"
#include "apps/capture/command_wizard.h"
#include "apps/capture/sync_dialog.h"
#include "libs/commondlg/pane_menu.h"
#include "libs/commondlg/warn.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"

namespace captureeditor {

using namespace platform;

namespace {

bool Agrees(std::string question) {
    return Ask({std::move(question), "", PromptIcon::Question, PromptButtons::OkCancel}) == PromptAnswer::Ok;
}

template <class Item>
void AddPaneCommands(ItemList<Item>& list, Commands& commands, int cut, int copy, int paste) {
    const auto hasAny = EnabledIf([&list] { return !list.SelectedRows().empty(); });
    commands.Add({
        {cut, "Cu&t", "Ctrl+X", "", [&list] { list.Cut(); }, hasAny},
        {copy, "&Copy", "Ctrl+C", "", [&list] { list.Copy(); }, hasAny},
        {paste, "&Paste", "Ctrl+V", "", [&list] { list.PasteItems(); }, EnabledIf([&list] { return list.CanPaste(); })},
    });
    SetPaneMenu(list, commands, {cut, copy, paste});
}

}  // namespace

CLxCRtdPSTransSetup::CLxCRtdPSTransSetup(const CLxFileCRtdTrans& transmission, QWidget* parent)
    : PropertySheet(130, "Transmission Setup", parent), m_transmission(transmission) {
    AddPage("General", [this] { return new CLxCRtdPPTransGeneral(m_transmission); });
    AddPage("Capture Configuration", [this] { return new CLxCRtdPPTransCapture(m_transmission); });
    AddPage("Output Commands", [this] { return new CLxCRtdPPTransCmd(m_transmission); });
    RememberPlace(Restore::PlaceAndSize);
    resize(620, 360);
}

bool EditTransmission(CLxFileCRtdTrans& transmission, QWidget* parent) {
    CLxCRtdPSTransSetup sheet(transmission, parent);
    if (sheet.exec() != QDialog::Accepted) return false;
    transmission = sheet.Transmission();
    return true;
}

// --- General

CLxCRtdPPTransGeneral::CLxCRtdPPTransGeneral(CLxFileCRtdTrans& transmission) : Page(131), m_transmission(transmission) {
    SetContents(Column({Form({{"Transmission &Description:", Make<QLineEdit>(kDescription)}}),
                        Make<QCheckBox>(kEnabled, "&Enable/Disable Transmission"), Stretch()}));
    Bind(kDescription, m_description);
    Bind(kEnabled, m_isEnabled);
}

void CLxCRtdPPTransGeneral::Enter() {
    m_isEnabled = m_transmission.GetEnabled();
    m_description = m_transmission.GetDescription();
    Page::Enter();
}

bool CLxCRtdPPTransGeneral::SaveData() {
    if (!Page::SaveData()) return false;
    m_transmission.SetEnabled(m_isEnabled);
    m_transmission.SetDescription(m_description);
    return true;
}

// --- Capture Configuration

// A transmission has one rule for its start and one for its end.
static bool MayJoin(CLxFileCRtdSync& rule) {
    if (rule.GetType() == CLxFileCRtdSync::kOffset) return true;
    Warn("Cannot duplicate start or end sync objects.\nNot pasted");
    return false;
}

static std::pair<int, int> PlaceOf(const CLxFileCRtdSync& rule) {
    return {rule.GetType(), rule.GetOffset()};
}

CLxCRtdPPTransCapture::CLxCRtdPPTransCapture(CLxFileCRtdTrans& transmission)
    : Page(132),
      m_transmission(transmission),
      m_rules(new ItemList<CLxFileCRtdSync>(
          kRules,
          {{"Type", PlaceOf, &CLxFileCRtdSync::GetDescription}, {"Range", RangeText}, {"Individual Bytes", BytesText}},
          "CLxFileCRtdSync", MayJoin)),
      m_commands(*m_rules) {
    SetContents(Row({{m_rules, 1},
                     Column({Make<QPushButton>(kAdd, "&Add"), Make<QPushButton>(kEdit, "&Edit"),
                             Make<QPushButton>(kRemove, "&Remove"), Stretch()})}));
    OnClick(kAdd, [this] {
        CLxFileCRtdSync rule;
        if (EditRule(rule)) m_rules->Add(rule);
    });
    OnClick(kEdit, [this] { EditSelected(); });
    OnClick(kRemove, [this] { Remove(); });
    connect(m_rules, &QAbstractItemView::doubleClicked, this, [this] { EditSelected(); });
    AddPaneCommands(*m_rules, m_commands, kCutRules, kCopyRules, kPasteRules);
    m_rules->Model().sort(0, Qt::AscendingOrder);
}

void CLxCRtdPPTransCapture::Enter() {
    std::vector<CLxFileCRtdSync> rules;
    for (int i = 0; i < m_transmission.GetSyncCount(); ++i) rules.push_back(*m_transmission.GetSyncPtr(i));
    m_rules->SetRows(std::move(rules));
    Page::Enter();
}

bool CLxCRtdPPTransCapture::Leave() {
    m_transmission.RemoveAllSyncs();
    for (const CLxFileCRtdSync& rule : m_rules->Rows()) m_transmission.AddSync(-1, rule);
    return Page::Leave();
}

bool CLxCRtdPPTransCapture::EditRule(CLxFileCRtdSync& rule) {
    const auto has = [this](int type) {
        return std::ranges::any_of(m_rules->Rows(), [=](const auto& each) { return each.GetType() == type; });
    };
    CLxCRtdDlgSync dialog(rule, has(CLxFileCRtdSync::kStart), has(CLxFileCRtdSync::kEnd), this);
    return dialog.exec() == QDialog::Accepted;
}

void CLxCRtdPPTransCapture::EditSelected() {
    if (!m_rules->Selected()) return;
    CLxFileCRtdSync rule = *m_rules->Selected();
    if (EditRule(rule)) m_rules->Change(m_rules->SelectedRow(), rule);
}

void CLxCRtdPPTransCapture::Remove() {
    const CLxFileCRtdSync* rule = m_rules->Selected();
    if (rule && Agrees(Format("Delete sync object %d: %s", m_rules->SelectedRow() + 1, rule->GetDescription().c_str())))
        m_rules->RemoveSelected();
}

// --- Output Commands

CLxCRtdPPTransCmd::CLxCRtdPPTransCmd(CLxFileCRtdTrans& transmission)
    : Page(133),
      m_transmission(transmission),
      m_list(new ItemList<CLxFileCRtdCmd>(kList, {{"Command", CommandText}}, "CLxFileCRtdCmd")),
      m_commands(*m_list) {
    m_list->setHeaderHidden(true);
    SetContents(Row({{m_list, 1},
                     Column({Make<QPushButton>(kAdd, "&Add"), Make<QPushButton>(kInsert, "&Insert"),
                             Make<QPushButton>(kEdit, "&Edit"), Make<QPushButton>(kRemove, "&Remove"), Stretch()})}));
    OnClick(kAdd, [this] { AddNew(m_list->RowCount()); });
    OnClick(kInsert, [this] {
        if (m_list->Selected())
            AddNew(m_list->SelectedRow());
        else
            Ask({"Select location to insert command."});
    });
    OnClick(kEdit, [this] { EditSelected(); });
    OnClick(kRemove, [this] { Remove(); });
    connect(m_list, &QAbstractItemView::doubleClicked, this, [this] { EditSelected(); });
    AddPaneCommands(*m_list, m_commands, kCutCommands, kCopyCommands, kPasteCommands);
}

void CLxCRtdPPTransCmd::Enter() {
    std::vector<CLxFileCRtdCmd> commands;
    for (int i = 0; i < m_transmission.GetCmdCount(); ++i) commands.push_back(*m_transmission.GetCmdPtr(i));
    m_list->SetRows(std::move(commands));
    Page::Enter();
}

bool CLxCRtdPPTransCmd::Leave() {
    m_transmission.RemoveAllCmds();
    for (const CLxFileCRtdCmd& command : m_list->Rows()) m_transmission.AddCmd(-1, command);
    return Page::Leave();
}

void CLxCRtdPPTransCmd::AddNew(int before) {
    CLxFileCRtdCmd command;
    if (EditCommand(command, this)) m_list->Insert(before, command);
}

void CLxCRtdPPTransCmd::EditSelected() {
    if (!m_list->Selected()) {
        Ask({"Select command item to edit"});
        return;
    }
    CLxFileCRtdCmd command = *m_list->Selected();
    if (EditCommand(command, this)) m_list->Change(m_list->SelectedRow(), command);
}

void CLxCRtdPPTransCmd::Remove() {
    const CLxFileCRtdCmd* command = m_list->Selected();
    if (!command)
        Ask({"Select command to remove."});
    else if (Agrees(Format("Delete command %d: %s", m_list->SelectedRow() + 1, CommandName(*command).c_str())))
        m_list->RemoveSelected();
}

}  // namespace captureeditor
