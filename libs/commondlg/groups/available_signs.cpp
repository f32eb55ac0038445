/*
 * Lists the signs of one kind that computers report, for copying into groups. Show and Refresh
 * start a search, Ask sends the question and Hear turns the answer into rows. One question runs at
 * a time: m_kind is what is wanted now and m_asked what the running question is about, and an
 * answer for another kind leads to a new question. Messages such as "Looking for signs..." are
 * rows too, marked by kNote, and SignsOf removes them wherever rows leave the list.
 */
#include "libs/commondlg/groups/available_signs.h"

#include <algorithm>

#include "libs/asking/ask_service.h"
#include "libs/commondlg/icons.h"
#include "libs/commondlg/pane_menu.h"

namespace {

enum Command { kRefresh = 1035, kCopy, kAdd };

// Rows made by Hear keep the default type of GroupMember, which must differ from this one or they
// would be dropped as notes.
constexpr LxMemberType kNote{};  // a row that only says something

std::vector<GroupMember> SignsOf(std::vector<GroupMember> rows) {
    std::erase_if(rows, [](const GroupMember& row) { return row.type == kNote; });
    return rows;
}

}  // namespace

AvailableSigns::AvailableSigns(int number)
    : List(number, {{"Name", [](const GroupMember& sign) { return FieldText(sign.name); }},
                    {"Machine", [](const GroupMember& sign) { return FieldText(sign.machine); }},
                    {"Address", [](const GroupMember& sign) { return FieldText(sign.address); }}}),
      m_commands(*this) {
    SetLook([](const GroupMember& sign, int column) {
        return column || sign.type == kNote ? platform::CellLook()
                                            : platform::CellLook{.icon = IconOf(FileIcon::SignFolder)};
    });
    // Rows can be copied out but not pasted in or removed. Writing goes through SignsOf, so a note
    // doesn't end up among copied members.
    Exchange({.name = kMemberFormat,
              .write = [](const std::vector<GroupMember>& rows) { return WriteMembers(SignsOf(rows)); },
              .read = ReadMembers,
              .mayJoin = [](GroupMember&) { return false; },
              .mayLeave = [](const GroupMember&) { return false; }});
    setDragDropMode(DragOnly);
    sortByColumn(0, Qt::AscendingOrder);
}

void AvailableSigns::AddCommands(std::function<void()> add) {
    // With just a note selected there are no signs, so adding and copying are disabled.
    const auto hasSigns = platform::EnabledIf([this] { return !SelectedSigns().empty(); });
    m_commands.Add({
        {kAdd, "&Add to Current Group", "Return", "", std::move(add), hasSigns},
        {kCopy, "&Copy", "Ctrl+C", "", [this] { CopyMembers(SelectedSigns()); }, hasSigns},
        {kRefresh, "&Refresh", "F5", "", [this] { Refresh(); }},
    });
    SetPaneMenu(*this, m_commands, {kAdd, 0, kCopy, 0, kRefresh});
}

void AvailableSigns::Show(const CLxFileGroup::GroupInfo& kind) {
    // A note counts as a row, so a running search or an empty result for the same kind doesn't
    // start another search. Refresh does that on request.
    if (RowCount() && IsOfKind(kind, m_kind)) return;
    m_kind = kind;
    Refresh();
}

void AvailableSigns::Refresh() {
    ShowNote("Looking for signs...");
    // A question already under way is not doubled. When its answer arrives, hear compares the
    // kinds and asks again if needed.
    if (!AwaitsService<CLxCmnGS>(this)) Ask();
}

// A person who has gone on to another kind meanwhile hears of that one alone.
void AvailableSigns::Ask() {
    m_asked = m_kind;
    const auto hear = [this](const std::vector<std::string>& computers) {
        // If 7 rows were asked for and 8 are wanted by now, the answer is dropped and Ask runs for
        // 8.
        IsOfKind(m_asked, m_kind) ? Hear(computers) : Ask();
    };
    // The question carries its own copy of the kind, so a later change of m_kind can't alter it. A
    // failure is heard as an empty list and ends in the note that there are no signs.
    AskService(
        this,
        [kind = m_kind](CLxCmnGS& groups, std::vector<std::string>& computers) {
            return groups.GetAvailableSignList(static_cast<int32_t>(kind.rows), static_cast<int32_t>(kind.columns),
                                               kind.color, computers);
        },
        hear, [hear](const std::string&) { hear({}); });
}

void AvailableSigns::Hear(const std::vector<std::string>& computers) {
    std::vector<GroupMember> rows;
    for (const std::string& computer : computers) {
        std::string machine, address;
        std::vector<std::string> signs;
        // One listing holds a machine, its address and all its signs. A machine with three signs
        // gives three rows with the same machine and address.
        CLxCmnGS::ParseMachineListing(computer, machine, address, signs);
        for (const std::string& name : signs) {
            GroupMember& sign = rows.emplace_back();
            SetFieldText(sign.name, name);
            SetFieldText(sign.machine, machine);
            SetFieldText(sign.address, address);
            // The answer doesn't repeat the kind. Taking it from m_kind is right because Hear is
            // called only while that equals m_asked.
            sign.rows = m_kind.rows;
            sign.columns = m_kind.columns;
            sign.color = m_kind.color;
        }
    }
    if (rows.empty()) return ShowNote("No available signs");
    SetRows(std::move(rows));
}

void AvailableSigns::ShowNote(std::string_view text) {
    GroupMember note{.type = kNote};
    SetFieldText(note.name, text);
    SetRows({note});
}

std::vector<GroupMember> AvailableSigns::SelectedSigns() const {
    std::vector<GroupMember> selected;
    for (int row : SelectedRows()) selected.push_back(Rows()[static_cast<size_t>(row)]);
    return SignsOf(std::move(selected));
}

std::vector<GroupMember> AvailableSigns::AllSigns() const {
    return SignsOf(Rows());
}

void AvailableSigns::startDrag(Qt::DropActions) {
    // Offers copying alone, whatever actions the view allows, so a drop elsewhere doesn't take the
    // signs from here.
    if (!SelectedSigns().empty()) platform::DragRows(*this, Model(), Qt::CopyAction);
}
