/*
 * Shows the members of one group and passes additions and removals on to the GroupEditor. Show
 * chooses the group, and Refresh reads its kind and members anew. What is pasted, dropped or
 * entered in the dialog goes through Join, which needs an m_arrival made beforehand for the
 * current group. Join collects the keys of new members in m_added, and the next Refresh selects
 * their rows. Adding and deleting do not call Refresh themselves.
 */
#include "libs/commondlg/groups/member_list.h"

#include "libs/commondlg/groups/add_dialogs.h"
#include "libs/commondlg/groups/group_branches.h"
#include "libs/commondlg/icons.h"
#include "libs/commondlg/pane_menu.h"
#include "libs/commondlg/warn.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"

using platform::Ask;
using platform::EnabledIf;
using platform::Format;
using platform::PromptIcon;

namespace {

enum Command {
    // The others count on from here, up to 1072 for kRefresh, so a new entry in the middle
    // renumbers those after it.
    kPaste = 1065,
    kCopy,
    kCut,
    kDelete,
    kAddMember,
    kDeleteAll,
    kOpen,
    kRefresh,
};

constexpr char kNotInserted[] = "Could not insert %s!  Invalid data.";
constexpr char kNotPasted[] = "Could not paste %s!  Invalid data.";

const char* TypeText(const GroupMember& member) {
    return member.type == LX_MEMBER_GROUP ? "Group" : "Sign";
}

std::string Description(const GroupMember& member) {
    // A group has no computer of its own, so its kind stands here instead of machine and address.
    if (member.type == LX_MEMBER_GROUP) return SignTypeText(member.rows, member.columns, member.color);
    return std::string(FieldText(member.machine)) + "   " + std::string(FieldText(member.address));
}

}  // namespace

MemberList::MemberList(int number, GroupEditor& editor, std::function<void(int32_t)> open)
    : List(number, {{"Name", [](const GroupMember& member) { return FieldText(member.name); }},
                    {"Member Type", TypeText},
                    {"Description", Description}}),
      m_editor(editor),
      m_open(std::move(open)),
      m_commands(*this),
      m_refusal(kNotInserted) {
    SetLook([](const GroupMember& member, int column) {
        if (column) return platform::CellLook();
        return platform::CellLook{.icon = member.type == LX_MEMBER_GROUP ? GroupIcon() : IconOf(FileIcon::SignFolder)};
    });
    Exchange({.name = kMemberFormat,
              .write = WriteMembers,
              .read =
                  [this](std::string_view bytes) {
                      // Each paste or drop starts with a new arrival, made before the members are
                      // read because Join uses it for each of them. It takes the group and the
                      // refusal text as they are at this moment.
                      m_arrival.emplace(m_editor, m_group, m_refusal, true);
                      return ReadMembers(bytes);
                  },
              .mayJoin = [this](GroupMember& member) { return Join(member); },
              .mayLeave = [this](const GroupMember& member) { return m_editor.RemoveMember(m_group, member); }});
    sortByColumn(0, Qt::AscendingOrder);
    AddCommands();
    connect(this, &QAbstractItemView::doubleClicked, this, [this] { Open(); });
}

void MemberList::AddCommands() {
    const auto hasGroup = EnabledIf([this] { return m_info.has_value(); });
    const auto hasRows = EnabledIf([this] { return !SelectedRows().empty(); });
    m_commands.Add({
        {kOpen, "&Open", "Return", "", [this] { Open(); }, EnabledIf([this] { return HasGroupSelected(); })},
        {kCut, "Cu&t", "Ctrl+X", "", [this] { Cut(); }, hasRows},
        {kCopy, "&Copy", "Ctrl+C", "", [this] { Copy(); }, hasRows},
        {kPaste, "&Paste", "Ctrl+V", "", [this] { PasteMembers(); }, EnabledIf([this] {
             const std::vector<GroupMember> copied = CopiedMembers();
             // Only the first copied member is compared with the group's kind. The others are left
             // to Join.
             return m_info && !copied.empty() && IsOfKind(copied.front(), *m_info);
         })},
        {kDelete, "&Delete", "Del", "", [this] { DeleteSelected(true); }, hasRows},
        {kDeleteAll, "&Delete All", "", "", [this] { DeleteAll(); }, EnabledIf([this] { return RowCount() > 0; })},
        {kAddMember, "Add &Member...", "Ins", "", [this] { AddMember(); }, hasGroup},
        {kRefresh, "&Refresh", "F5", "", [this] { Refresh(); }},
    });
    SetPaneMenu(*this, m_commands, {kOpen, 0, kCut, kCopy, kPaste, 0, kDelete, kDeleteAll, 0, kAddMember, 0, kRefresh});
}

void MemberList::Show(int32_t group) {
    m_group = group;
    Refresh();
}

void MemberList::Refresh() {
    // Rows must not change under a drag. startDrag calls Refresh when it is over, which makes up
    // for what was skipped here.
    if (m_isDragging) return;
    m_info = m_editor.Info(m_group);
    // Computers may have signs of the same name.
    const auto keyOf = [](const GroupMember& member) { return std::pair(member.type, member.id); };
    // A group without info, such as one that is gone, leaves the list empty. The key has the type
    // in it, as a sign and a group may have the same id.
    SetRows(m_info ? m_editor.Members(m_group) : std::vector<GroupMember>(), keyOf);
    if (m_added.empty()) return;
    SelectRows([&](int row) { return m_added.contains(keyOf(Rows()[static_cast<size_t>(row)])); });
    // Selected once only, so that later refreshes do not bring this selection back.
    m_added.clear();
}

// Rows stay where they are until they have arrived elsewhere and can leave.
void MemberList::startDrag(Qt::DropActions actions) {
    m_isDragging = true;
    List::startDrag(actions);
    m_isDragging = false;
    Refresh();
}

bool MemberList::HasGroupSelected() const {
    const GroupMember* member = Selected();
    return member && member->type == LX_MEMBER_GROUP;
}

void MemberList::Open() {
    // A double click on a sign gets here, too, and does nothing.
    if (HasGroupSelected()) m_open(Selected()->id);
}

// What was copied is all there before anything goes.
void MemberList::Cut() {
    Copy();
    // If nothing has reached the clipboard, the members stay. Otherwise they go without a
    // question.
    if (!CopiedMembers().empty()) DeleteSelected(false);
}

void MemberList::PasteMembers() {
    // The arrival picks this text up while Paste runs, so it is set before and put back after.
    // Otherwise a later drop would be refused with the words for pasting.
    m_refusal = kNotPasted;
    Paste();
    m_refusal = kNotInserted;
}

bool MemberList::Join(GroupMember& member) {
    const bool isAdded = m_arrival->Add(member);
    // The id is read after Add, as a member from AddMember comes without one.
    if (isAdded) m_added.emplace(member.type, member.id);
    return isAdded;
}

void MemberList::AddMembers(std::vector<GroupMember> members) {
    m_arrival.emplace(m_editor, m_group, kNotInserted, true);
    for (GroupMember& member : members) Join(member);
}

void MemberList::AddMember() {
    if (!m_info) {
        Ask({"Must have a valid group!"});
        return;
    }
    std::vector<std::string> names;
    // Only groups with the same kind of sign as this one are offered.
    for (const GroupEditor::Group& group : m_editor.Groups())
        if (IsOfKind(group, *m_info)) names.push_back(group.name);
    CLxCmnDlgGroupAddMember dialog(this, names);
    if (dialog.exec() != QDialog::Accepted) return;
    // Rows, columns and color come from the group, so the new member is of its kind. Machine and
    // address are filled in for a sign only.
    GroupMember member{.type = dialog.m_isSign ? LX_MEMBER_SIGN : LX_MEMBER_GROUP,
                       .rows = m_info->rows,
                       .columns = m_info->columns,
                       .color = m_info->color};
    SetFieldText(member.name, dialog.m_isSign ? dialog.m_signName : dialog.m_groupName);
    if (dialog.m_isSign) {
        SetFieldText(member.machine, dialog.m_machine);
        SetFieldText(member.address, dialog.m_address);
    }
    AddMembers({member});
}

void MemberList::DeleteSelected(bool asks) {
    std::vector<GroupMember> members;
    // Copies, since the rows may change during the question or while members are removed.
    for (int row : SelectedRows()) members.push_back(Rows()[static_cast<size_t>(row)]);
    if (members.empty()) {
        Ask({"Must select members to delete!"});
        return;
    }
    const std::string what = members.size() == 1 ? std::string(FieldText(members[0].name))
                                                 : Format("these %d items", static_cast<int>(members.size()));
    if (asks && !SaysYes("Are you sure you want to delete " + what + "?", "Delete", PromptIcon::Question,
                         platform::PromptAnswer::No))
        return;
    bool haveAllGone = true;
    // Goes on after a failure: if the second of three cannot be removed, the first and third still
    // go, and there is one warning at the end.
    for (const GroupMember& member : members) haveAllGone &= m_editor.RemoveMember(m_group, member);
    if (!haveAllGone) Warn("Error deleting item(s)!");
}

void MemberList::DeleteAll() {
    // Selects all rows and takes the same way as a deletion by hand, with its question. An empty
    // list ends in the message that nothing is selected.
    SelectRows([](int) { return true; });
    DeleteSelected(true);
}
