/*
 * Puts the group editor together: the tree of groups, the members of the selected one, and the
 * signs on the network that fit its kind. The selection in the tree leads, and ShowGroup fills the
 * other panes from it. Tree and member list share m_editor, which reports changes to
 * GroupsChanged, and that reads the tree again in a later turn of the loop. Compacting and
 * repairing the database go through Maintain, and closing offers to restart a running group
 * service when something has changed.
 */
#include "libs/commondlg/groups/group_edit_dialog.h"

#include <QLabel>
#include <QLineEdit>
#include <QMenuBar>
#include <QPushButton>
#include <utility>

#include "libs/commondlg/fields.h"
#include "libs/commondlg/groups/group_branches.h"
#include "libs/commondlg/groups/group_service_dialog.h"
#include "libs/commondlg/groups/kept_splitter.h"
#include "libs/commondlg/pane_menu.h"
#include "libs/commondlg/warn.h"
#include "platform/base/error.h"
#include "platform/base/prompt.h"
#include "platform/window/icons.h"
#include "platform/window/posted_calls.h"

using platform::Ask;
using platform::Column;
using platform::Make;
using platform::PromptIcon;
using platform::Row;
using platform::ToQt;

namespace {

// The numbers up to kRemoveAll belong to controls, those from 32806 on to commands. Entries
// without one count on, so kRemoveSelected is 1316 and kAddAll 1317, and the tests use these
// values.
enum Number {
    kGroups = 1035,
    kMembers = 1037,
    kAvailable = 1039,
    kSignType = 1041,
    kAddSelected = 1315,
    kRemoveSelected,
    kAddAll,
    kRemoveAll,

    kAddGroup = 32806,
    kDeleteGroup,
    kCompact,
    kRepair,
    kRefresh,
    kAddMember,
    kDeleteMember,
    kClose,
};

QLayout* Titled(std::string_view title, QWidget* control, std::string_view tip) {
    control->setToolTip(ToQt(tip));
    return Column({LabelOf(title, control), {control, 1}});
}

QPushButton* MakeArrow(int number, std::string_view text, std::string_view shapes, std::string_view tip) {
    auto* button = Make<QPushButton>(number, text);
    button->setIcon(platform::LineIcon(shapes));
    button->setToolTip(ToQt(tip));
    return button;
}

}  // namespace

CLxCmnDlgGroupEdit::CLxCmnDlgGroupEdit(QWidget* parent, int32_t group)
    : CLxCmnDlgDllBase(5195, "Edit Groups", parent),
      m_editor([this] { GroupsChanged(); }),
      m_groups(new GroupTree(kGroups, m_editor)),
      m_members(new MemberList(kMembers, m_editor, [this](int32_t opened) { m_groups->OpenBelow(opened); })),
      m_available(new AvailableSigns(kAvailable)),
      m_commands(*this) {
    // Cancel serves as Close: reject() leads to accept(), so Escape and the window's close button
    // also pass the question about a restart.
    SetContents(MakeContents(), {{platform::kCancel.number, "&Close"}});
    LeaveEnterToPanes(*this);
    AddCommands();
    resize(920, 620);
    RememberPlace(platform::Restore::PlaceAndSize);

    ForgetCopiedMembers();
    m_groups->Refresh();
    m_groups->SelectGroup(group);
    // Connected after SelectGroup, so that opening shows the group once, by the call below, and
    // not at each step of the selection.
    connect(m_groups, &QTreeWidget::itemSelectionChanged, this, [this] { ShowGroup(); });
    ShowGroup();
}

CLxCmnDlgGroupEdit::~CLxCmnDlgGroupEdit() {
    ForgetCopiedMembers();
}

QLayout* CLxCmnDlgGroupEdit::MakeContents() {
    auto* type = Make<QLineEdit>(kSignType);
    type->setReadOnly(true);
    // Its text can be marked with the mouse and copied, but Tab passes it by.
    type->setFocusPolicy(Qt::ClickFocus);
    constexpr char kUp[] = "<path d='M8 13V3.5M3.5 8L8 3.5 12.5 8'/>";
    constexpr char kDown[] = "<path d='M8 3v9.5M3.5 8L8 12.5 12.5 8'/>";
    // Members lie above the available signs, so up adds and down removes.
    auto* arrows = Row({MakeArrow(kAddSelected, "Add", kUp, "Add Selected Sign(s) to Group"),
                        MakeArrow(kAddAll, "Add All", kUp, "Add All Available Signs to Group"), platform::Stretch(),
                        MakeArrow(kRemoveSelected, "Remove", kDown, "Delete Selected Member(s) from Group"),
                        MakeArrow(kRemoveAll, "Remove All", kDown, "Delete All Members from Group")});

    auto* columns = new KeptSplitter(Qt::Horizontal, "TreeRightEdge", 290);
    columns->addWidget(Pane(Column({Titled("Groups:", m_groups, "Displays the configured groups on the local system."),
                                    Row({new QLabel(ToQt("Sign Type:")), {type, 1}})})));
    auto* rows = new KeptSplitter(Qt::Vertical, "AvailableBottomEdge", 240);
    rows->addWidget(
        Pane(Column({Titled("Members:", m_members, "Displays the members of the current group."), arrows})));
    rows->addWidget(
        Pane(Column({Titled("Available Signs:", m_available,
                            "Displays the available signs on the network that\nmatch the sign type criteria.")})));
    columns->addWidget(rows);
    return Column({{columns, 1}, Row({new GroupServiceButton, platform::Stretch()})});
}

void CLxCmnDlgGroupEdit::AddCommands() {
    // These look at the panes when they are called, not now, so they follow the selection. A group
    // below 0 means that none is selected.
    const auto hasGroup = platform::EnabledIf([this] { return m_groups->SelectedGroup() >= 0; });
    const auto hasMember = platform::EnabledIf([this] { return !m_members->SelectedRows().empty(); });
    m_commands.Add({
        {kAddGroup, "&Add Group...", "", "", [this] { m_groups->AddGroup(); }},
        {kDeleteGroup, "&Delete Group", "", "", [this] { m_groups->DeleteSelected(); }, hasGroup},
        {kAddMember, "&Add Member...", "", "", [this] { m_members->AddMember(); }, hasGroup},
        {kDeleteMember, "&Delete Member", "", "", [this] { m_members->DeleteSelected(true); }, hasMember},
        {kClose, "&Close", "", "", [this] { accept(); }},
        {kRefresh, "&Refresh", "", "", [this] { Refresh(); }},
        {kCompact, "&Compact", "", "",
         [this] {
             Maintain(
                 "Compacting the group database defragments the database file and will free up diskspace.  Press "
                 "the Yes button to continue with compaction. Press No to cancel.",
                 CLxFileGroup::CompactGroupDatabase, "Grouping database compacted successfully.");
         }},
        {kRepair, "&Repair", "", "",
         [this] {
             Maintain(
                 "Repairing the grouping database will attempt to repair the database if it has been marked as "
                 "possibly corrupt by an incomplete write operation.  Press the Yes button to continue with the "
                 "repair.  Press No to cancel.",
                 CLxFileGroup::RepairGroupDatabase, "Grouping database repaired successfully.");
         }},
    });
    auto* bar = new QMenuBar;
    m_commands.AddTo(*bar->addMenu(ToQt("&Group")), {kAddGroup, kDeleteGroup, 0, kAddMember, kDeleteMember, 0, kClose});
    m_commands.AddTo(*bar->addMenu(ToQt("&View")), {kRefresh});
    m_commands.AddTo(*bar->addMenu(ToQt("&Database")), {kCompact, kRepair});
    // A plain dialog has no menu bar of its own, so the layout holds this one and takes it over.
    layout()->setMenuBar(bar);

    OnClick(kAddSelected, [this] { Add(m_available->SelectedSigns()); });
    OnClick(kAddAll, [this] { Add(m_available->AllSigns()); });
    OnClick(kRemoveSelected, [this] { m_members->DeleteSelected(true); });
    OnClick(kRemoveAll, [this] { m_members->DeleteAll(); });
    m_available->AddCommands([this] { Add(m_available->SelectedSigns()); });
}

// Once for everything that changes together.
void CLxCmnDlgGroupEdit::GroupsChanged() {
    // exchange returns the former value: of three changes in one go the first posts, and the other
    // two find true and return, so one Refresh follows.
    if (std::exchange(m_isOutdated, true)) return;
    platform::Post(this)([this] {
        // Cleared before Refresh, so that a change reported while it runs is posted again and not
        // lost.
        m_isOutdated = false;
        m_groups->Refresh();
    });
}

void CLxCmnDlgGroupEdit::ShowGroup() {
    const int32_t group = m_groups->SelectedGroup();
    // The same group is only read again; Show is for a change to another one.
    group == m_members->Group() ? m_members->Refresh() : m_members->Show(group);
    const auto info = m_editor.Info(group);
    // Without a group there is no info, yet the text and the available signs below both need a
    // kind, so a fixed one stands in.
    const CLxFileGroup::GroupInfo kind = info.value_or(CLxFileGroup::GroupInfo{"", 7, 16});
    Control<QLineEdit>(kSignType)->setText(ToQt(SignTypeText(kind.rows, kind.columns, kind.color)));
    m_available->Show(kind);
}

void CLxCmnDlgGroupEdit::Refresh() {
    m_groups->Refresh();
    m_available->Refresh();
}

void CLxCmnDlgGroupEdit::Add(std::vector<GroupMember> signs) {
    if (signs.empty())
        Ask({"Must select sign(s) to add!"});
    else
        m_members->AddMembers(std::move(signs));
}

void CLxCmnDlgGroupEdit::Maintain(const char* question, bool (*work)(), const char* success) {
    if (CLxCmnDlgGroupService::IsRunning()) {
        Ask({"The grouping service must be stopped in order to complete this operation!"});
        CLxCmnDlgGroupService(this).DoServiceControl();
    }
    // Nothing is run without a Yes, and when work returns false the tree isn't read again and no
    // success is told.
    if (!SaysYes(question, "", PromptIcon::Information) || !work()) return;
    GroupsChanged();
    Ask({success, "", PromptIcon::Information});
}

// A connected group has the members that it had when it was connected.
void CLxCmnDlgGroupEdit::accept() {
    // Goes from left to right: the question appears only after a change and with the service
    // running, and the service is started only if stopping it succeeded. The dialog closes in any
    // case, also after a No.
    if (m_editor.HasChanged() && CLxCmnDlgGroupService::IsRunning() &&
        SaysYes("The group service needs to be restarted.  Restart now?", "Group Service", PromptIcon::Warning) &&
        CLxCmnDlgGroupService::StopLxGS(this, false))
        CLxCmnDlgGroupService::StartLxGS(this);
    CLxCmnDlgDllBase::accept();
}

void OpenGroupEditor(QWidget* parent, int32_t group) {
    // Comes before the dialog is made, as its constructor reads the groups at once.
    if (CLxFileGroup::Answers())
        CLxCmnDlgGroupEdit(parent, group).DoEditGroups();
    else
        Warn("The groups cannot be read. " + platform::ErrorSentence(platform::kErrorNoAnswer));
}
