/*
 * Keeps signs, groups and memberships in an SQLite file. A call that needs rows makes an
 * Operation: its constructor opens the file unless it is being held open, its methods work through
 * record sets, and its destructor undoes what was not kept, closes the file and then shows the
 * first failure. Changes start with BeginChange; Add keeps its change itself, while a caller of
 * Delete has to call KeepChange. A search copies the members of its group when it is opened, so
 * that walking on needs the file again only for nested groups. Compacting and repairing use a
 * connection of their own.
 */
#include "libs/datafile/group_database.h"

#include <algorithm>
#include <utility>

#include "libs/datafile/file_names.h"
#include "libs/datafile/registry.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"

using platform::Database;
using platform::DbOpen;
using platform::DbValue;
using platform::EqualNoCase;
using platform::Error;
using platform::Format;
using platform::PromptIcon;
using platform::RecordSet;

namespace {

constexpr size_t kDeepestNesting = 10;
constexpr size_t kMostNested = 10'000;  // members in all: in a damaged database groups may have each other many times
constexpr size_t kMostSearches = 1000;  // programs that end otherwise than they should leave theirs behind

// The names go into the SQL as they stand. They need their brackets, since GROUP is a keyword
// there.
struct Table {
    const char* name;
    const char* id;
    const char* addFailure;
    const char* updateFailure;
};
constexpr Table kSigns = {"[Sign]", "[SignID]", "Error adding new record to sign table \n",
                          "Error updating new record in sign table \n"};
constexpr Table kGroups = {"[Group]", "[GroupID]", "Error adding new record to group table \n",
                           "Error updating new record in group table \n"};
// Here the id column is the number of the member, not a key of the row: the same number may stand
// in many rows.
constexpr Table kMembers = {"[MemberJoin]", "[ID]", "Error adding new record to member table \n",
                            "Error updating new record in member table \n"};

// AUTOINCREMENT makes SQLite remember the highest number given, on which HasNumbered relies.
// Nothing in [MemberJoin] forbids a row that is there twice; AddMember looks for it before it
// adds.
constexpr const char* kMakeTables[] = {
    "CREATE TABLE IF NOT EXISTS [Sign] ([SignID] INTEGER PRIMARY KEY AUTOINCREMENT, [Name] TEXT, [Machine] TEXT, "
    "[Address] TEXT, [Rows] INTEGER, [Columns] INTEGER, [ColorTech] INTEGER)",
    "CREATE TABLE IF NOT EXISTS [Group] ([GroupID] INTEGER PRIMARY KEY AUTOINCREMENT, [Name] TEXT, [Rows] INTEGER, "
    "[Columns] INTEGER, [ColorTech] INTEGER)",
    "CREATE TABLE IF NOT EXISTS [MemberJoin] ([GroupID] INTEGER, [ID] INTEGER, [Type] INTEGER)",
};

// Columns of a row, to look for or to store.
using Values = std::vector<std::pair<const char*, DbValue>>;

Values ValuesOf(const CLxFileGroup::GroupInfo& group) {
    return {{"[Name]", group.name},
            {"[Rows]", int64_t{group.rows}},
            {"[Columns]", int64_t{group.columns}},
            {"[ColorTech]", int64_t{group.color}}};
}
Values ValuesOf(const CLxFileGroup::SignInfo& sign) {
    Values values = ValuesOf(CLxFileGroup::GroupInfo{sign.name, sign.rows, sign.columns, sign.color});
    values.emplace_back("[Machine]", sign.machine);
    values.emplace_back("[Address]", sign.address);
    return values;
}
// Without the group these values fit the member's rows in whatever group it is.
Values MemberValues(int32_t member, LxMemberType type) {
    return {{"[ID]", int64_t{member}}, {"[Type]", int64_t{type}}};
}
Values MemberValues(int32_t group, int32_t member, LxMemberType type) {
    Values values = MemberValues(member, type);
    values.emplace_back("[GroupID]", int64_t{group});
    return values;
}

void Read(const RecordSet& rows, CLxFileGroup::GroupInfo& group) {
    group = {rows.GetText("[Name]"), static_cast<uint32_t>(rows.GetNumber("[Rows]")),
             static_cast<uint32_t>(rows.GetNumber("[Columns]")), ToSignColor(rows.GetNumber("[ColorTech]"))};
}
void Read(const RecordSet& rows, CLxFileGroup::SignInfo& sign) {
    CLxFileGroup::GroupInfo group;
    Read(rows, group);
    sign = {group.name, rows.GetText("[Machine]"), rows.GetText("[Address]"), group.rows, group.columns, group.color};
}

// The settings are read anew for each call, so the next opening follows a changed folder or name.
std::string DatabasePath() {
    std::string folder;
    CLxRegistry::GetDataPath(folder);
    GroupingSettings grouping;
    CLxRegistry::GetGrouping(grouping);
    return platform::Join(folder, grouping.databaseName);
}

// All tables come in one transaction: another program sees either none of them or all, so Open can
// take a file without tables for a new one.
Error MakeTables(const std::string& path) {
    Database database;
    Error error = database.Open(path, DbOpen::Create);
    if (!error) error = database.Begin();
    for (const char* sql : kMakeTables)
        if (!error) error = database.Run(sql);
    return error ? error : database.Commit();
}

Error Open(Database& database, const std::string& path, DbOpen how) {
    Error error = database.Open(path, how);
    // Only a missing file or one without tables counts as new. Any other error goes back to the
    // caller, and nothing is made over a file that merely could not be opened.
    const bool isNew = error ? error == platform::kErrorFileNotFound : database.Tables().empty();
    if (!isNew) return error;
    // MakeTables opens the path itself in a mode that may create it. Afterwards the file is opened
    // once more as the caller wanted, so that a reader gets a reading connection to a new
    // database, too.
    database.Close();
    error = MakeTables(path);
    return error ? error : database.Open(path, how);
}

// Does something to the whole file in place.
bool Maintain(const char* failure, Error (*work)(Database&)) {
    const std::string path = DatabasePath();
    Database database;
    Error error = database.Open(path, DbOpen::ReadWrite);
    if (!error) error = work(database);
    if (!error) return true;
    // Taken while the connection that failed is still open; the prompt comes after closing, so
    // that the file is not held while somebody reads it.
    const std::string message = database.Message();
    database.Close();
    platform::Ask({Format(failure, path.c_str(), message.c_str()), "", PromptIcon::Warning});
    return false;
}

}  // namespace

// One operation on the database. A change that is not kept is undone. People hear of a failure when the file is closed
// again: no other program is to wait for them.
class CLxFileGroup::Operation {
public:
    explicit Operation(CLxFileGroup& file);
    ~Operation();
    Operation(const Operation&) = delete;
    Operation& operator=(const Operation&) = delete;

    bool IsOpen() const { return m_database.IsOpen(); }
    // The text is the mark of a failure, so Fail must never be given an empty one.
    bool HasFailed() const { return !m_failure.text.empty(); }
    bool Fail(std::string text, PromptIcon icon = PromptIcon::None);  // the first failure counts

    // Nobody else changes anything until it is kept or undone.
    bool BeginChange();
    bool KeepChange();
    bool Add(const Table& table, const Values& values, int32_t* id = nullptr);  // and keeps the change
    bool Delete(const Table& table, const Values& values);

    // The rows with these values, at the first one; false when there is none.
    bool Find(RecordSet& rows, const Table& table, const Values& values);
    bool Find(const Table& table, const Values& values, int32_t& id);
    template <class Info>
    bool Get(const Table& table, int32_t id, Info& info);
    int32_t GroupAfter(int32_t group);
    bool HasNumbered(int32_t group);  // whether or not it is still there

    bool IsRecursiveInclude(int32_t group, int32_t member);
    Members MembersOf(int32_t group);

private:
    bool Complete(tag_LX_GRP_MEMBER_DATA& member);  // of which type and number are known
    bool Opened(Error error) { return !error || Fail("Error opening record set!  " + m_database.Message()); }

    CLxFileGroup& m_file;
    Database& m_database;
    // While this is set a transaction is open that the destructor has to roll back.
    bool m_isChange = false;
    platform::Prompt m_failure;
};

// A connection that is already open, because it is exclusive or a Reading lasts, is used as it is.
// Otherwise exclusive goes before read-only. When opening fails the object still exists, with the
// failure noted, and its methods may be called.
CLxFileGroup::Operation::Operation(CLxFileGroup& file) : m_file(file), m_database(file.m_database) {
    if (IsOpen()) return;
    const std::string path = DatabasePath();
    const DbOpen shared = file.m_isReadOnly ? DbOpen::Read : DbOpen::ReadWrite;
    file.m_isOpen = Open(m_database, path, file.m_isExclusive ? DbOpen::Exclusive : shared) == 0;
    if (!file.m_isOpen) Fail(Format("Could not open database for grouping!  Error opening %s.", path.c_str()));
}

CLxFileGroup::Operation::~Operation() {
    // This also ends the transaction that MembersOf began for reading. On a connection that stays
    // open it would otherwise stand in the way of the next BEGIN.
    if (m_isChange) m_database.Rollback();
    if (!m_file.m_isExclusive && !m_file.m_isBeingRead) m_database.Close();
    if (HasFailed()) platform::Ask(m_failure);
}

// Gives false in any case, so that callers can return its result directly. Later failures are
// mostly consequences of the first and would hide it.
bool CLxFileGroup::Operation::Fail(std::string text, PromptIcon icon) {
    if (!HasFailed()) m_failure = {std::move(text), "", icon};
    return false;
}

// False without a message, for a read-only object as well as for a failing BEGIN; the callers
// decide whether to report it.
bool CLxFileGroup::Operation::BeginChange() {
    return m_isChange = !m_file.m_isReadOnly && m_database.Begin() == 0;
}

bool CLxFileGroup::Operation::KeepChange() {
    // When the commit fails the change still counts as open, and the destructor undoes it.
    m_isChange = m_database.Commit() != 0;
    return !m_isChange;
}

// Expects BeginChange to have been called, and reports it when that did not succeed; AddSign and
// AddGroup therefore ignore its result.
bool CLxFileGroup::Operation::Add(const Table& table, const Values& values, int32_t* id) {
    if (m_file.m_isReadOnly) return Fail("Could not append");
    if (!m_isChange) return Fail(table.addFailure);
    RecordSet rows(m_database);
    // A condition that no row meets: the record set is only wanted for appending, not for reading
    // the table.
    if (!Opened(rows.Open(table.name, "0 = 1"))) return false;
    rows.AddNew();
    for (auto& [column, value] : values) rows.Set(column, value);
    if (rows.Update()) return Fail(table.updateFailure);
    const auto newId = static_cast<int32_t>(rows.GetNumber(table.id));
    if (!KeepChange()) return Fail(table.updateFailure);
    // Written only after the commit, so that the caller never holds the number of a row that was
    // undone.
    if (id) *id = newId;
    return true;
}

// Takes away the first fitting row only. When there is none it gives false without noting a
// failure, so a caller can repeat it until the rows are used up.
bool CLxFileGroup::Operation::Delete(const Table& table, const Values& values) {
    RecordSet rows(m_database);
    return Find(rows, table, values) && rows.Delete() == 0;
}

// Two values make the filter "[ID] = ? AND [Type] = ?". The values are bound in the same order and
// never become part of the SQL; the column names do, and come from constants here. False means no
// row or a failure, which HasFailed tells apart.
bool CLxFileGroup::Operation::Find(RecordSet& rows, const Table& table, const Values& values) {
    std::string filter;
    std::vector<DbValue> wanted;
    for (auto& [column, value] : values) {
        filter.append(filter.empty() ? "" : " AND ").append(column).append(" = ?");
        wanted.push_back(value);
    }
    return Opened(rows.Open(table.name, filter, std::move(wanted))) && !rows.AtEnd();
}

bool CLxFileGroup::Operation::Find(const Table& table, const Values& values, int32_t& id) {
    RecordSet rows(m_database);
    if (!Find(rows, table, values)) return false;
    id = static_cast<int32_t>(rows.GetNumber(table.id));
    return true;
}

template <class Info>
bool CLxFileGroup::Operation::Get(const Table& table, int32_t id, Info& info) {
    RecordSet rows(m_database);
    if (!Find(rows, table, {{table.id, int64_t{id}}})) return false;
    Read(rows, info);
    return true;
}

// With groups 3, 5 and 9, the one after 3 is 5 and after 9 comes -1. A failure gives -1, too.
int32_t CLxFileGroup::Operation::GroupAfter(int32_t group) {
    RecordSet rows(m_database);
    if (!Opened(rows.Open(kGroups.name, "[GroupID] > ?", {int64_t{group}})) || rows.AtEnd()) return -1;
    return static_cast<int32_t>(rows.GetNumber(kGroups.id));
}

// SQLite keeps in sqlite_sequence the highest number that a table has given out, and deleting rows
// does not lower it. If groups 1 to 7 were added and 7 was deleted, 7 still gives true and 8 gives
// false. Before the first group there is no such row, and the result is false.
bool CLxFileGroup::Operation::HasNumbered(int32_t group) {
    RecordSet rows(m_database);
    return Opened(rows.Open("[sqlite_sequence]", "[name] = 'Group' AND [seq] >= ?", {int64_t{group}})) && !rows.AtEnd();
}

// Whether the member is that group, or has it in itself at any depth.
bool CLxFileGroup::Operation::IsRecursiveInclude(int32_t group, int32_t member) {
    // Collects member and all groups below it, then looks for a row that has group in one of them.
    // If 5 has 7 and 7 has 2, then adding 5 to 2 finds the row of 2 in 7 and is refused. UNION
    // drops groups already collected, so the query ends even where a damaged database has a
    // circle. The 2 must stay the number under which group members are stored, and the first
    // parameter is group, the second member.
    constexpr char kIsBelow[] =
        "[Type] = 2 AND [ID] = ? AND [GroupID] IN (WITH RECURSIVE below (member) AS (SELECT ? UNION SELECT [ID] FROM "
        "[MemberJoin] JOIN below ON [GroupID] = member WHERE [Type] = 2) SELECT member FROM below)";
    RecordSet rows(m_database);
    return group == member ||
           (Opened(rows.Open(kMembers.name, kIsBelow, {int64_t{group}, int64_t{member}})) && !rows.AtEnd());
}

// As it stands at one moment: others may be deleting a member, and the rest would be taken for missing behind it.
CLxFileGroup::Members CLxFileGroup::Operation::MembersOf(int32_t group) {
    Members members;
    // A plain BEGIN, not BeginChange: it works for read-only objects and does not keep others from
    // writing, yet all reads below see the same state. There is nothing to keep, so setting
    // m_isChange just lets the destructor end it.
    m_isChange = m_database.Run("BEGIN") == 0;
    RecordSet rows(m_database);
    for (Find(rows, kMembers, {{"[GroupID]", int64_t{group}}}); !rows.AtEnd(); rows.MoveNext()) {
        tag_LX_GRP_MEMBER_DATA member;
        member.id = static_cast<int32_t>(rows.GetNumber("[ID]"));
        member.type = static_cast<LxMemberType>(rows.GetNumber("[Type]"));
        // Runs its own query while rows stands on the current membership. For a member that is not
        // there only id and type are filled in, and the other fields must not be used.
        const bool isThere = Complete(member);
        members.push_back({member, isThere});
    }
    // The loop also ends when reading breaks off, so the record set is asked whether that was the
    // reason. Callers must check HasFailed before they trust the list.
    Opened(rows.Failure());
    return members;
}

// A type other than group is looked up as a sign. For a group, sign stays as it was made, so that
// machine and address become empty texts.
bool CLxFileGroup::Operation::Complete(tag_LX_GRP_MEMBER_DATA& member) {
    SignInfo sign;
    GroupInfo group;
    if (member.type == LX_MEMBER_GROUP) {
        if (!Get(kGroups, member.id, group)) return false;
    } else {
        if (!Get(kSigns, member.id, sign)) return false;
        group = {sign.name, sign.rows, sign.columns, sign.color};
    }
    SetFieldText(member.name, group.name);
    SetFieldText(member.machine, sign.machine);
    SetFieldText(member.address, sign.address);
    member.rows = group.rows;
    member.columns = group.columns;
    member.color = group.color;
    return true;
}

// Closing first makes the next Operation open the file with the new settings instead of going on
// with the old connection. IsOpen then makes such an Operation, which also creates a missing
// database.
bool CLxFileGroup::OpenDatabase(bool readOnly, bool exclusive) {
    CloseDatabase();
    m_isReadOnly = readOnly;
    m_isExclusive = exclusive;
    return IsOpen();
}

bool CLxFileGroup::Answers() {
    return platform::MayWaitFor(DatabasePath());
}

bool CLxFileGroup::CloseDatabase() {
    m_database.Close();
    return std::exchange(m_isOpen, false);
}

// The result is taken before the temporary Operation closes the file again. It tells whether the
// file can be opened, not whether it is being held open.
bool CLxFileGroup::IsOpen() {
    return Operation(*this).IsOpen();
}

bool CLxFileGroup::AddSign(const SignInfo& sign, int32_t* id) {
    Operation operation(*this);
    operation.BeginChange();
    return operation.Add(kSigns, ValuesOf(sign), id);
}

bool CLxFileGroup::AddGroup(const GroupInfo& group, int32_t* id) {
    Operation operation(*this);
    operation.BeginChange();
    return operation.Add(kGroups, ValuesOf(group), id);
}

bool CLxFileGroup::AddMember(int32_t group, int32_t member, LxMemberType type) {
    Operation operation(*this);
    if (m_isReadOnly) return false;
    // The change begins before the checks, so that no other program can add a membership between
    // looking and adding, which could close a circle or repeat the row.
    if (!operation.BeginChange()) return operation.Fail(kMembers.addFailure);
    if (type == LX_MEMBER_GROUP && operation.IsRecursiveInclude(group, member))
        return operation.Fail("Error adding group!  A group cannot be added to itself. (recursive group include)",
                              PromptIcon::Warning);
    const Values values = MemberValues(group, member, type);
    int32_t known;
    // A membership that is already there gives false without a message. HasFailed is needed
    // because both lookups also say false when their query fails, and that must not pass for "not
    // there".
    return !operation.Find(kMembers, values, known) && !operation.HasFailed() && operation.Add(kMembers, values);
}

bool CLxFileGroup::DeleteSign(int32_t sign, bool alsoMemberships) {
    return Delete(sign, LX_MEMBER_SIGN, alsoMemberships);
}

bool CLxFileGroup::DeleteGroup(int32_t group, bool alsoMemberships) {
    return Delete(group, LX_MEMBER_GROUP, alsoMemberships);
}

bool CLxFileGroup::Delete(int32_t id, LxMemberType type, bool alsoMemberships) {
    const Table& table = type == LX_MEMBER_SIGN ? kSigns : kGroups;
    Operation operation(*this);
    // When the sign or group itself is not found, its memberships are left alone, too.
    if (!operation.BeginChange() || !operation.Delete(table, {{table.id, int64_t{id}}})) return false;
    while (alsoMemberships && operation.Delete(kMembers, MemberValues(id, type))) continue;
    return !operation.HasFailed() && operation.KeepChange();
}

// With anyGroup the group is left out of the filter, and the first membership found goes. If a
// step gives false, the destructor undoes the change.
bool CLxFileGroup::DeleteMember(int32_t group, int32_t member, LxMemberType type, bool anyGroup) {
    Operation operation(*this);
    return operation.BeginChange() &&
           operation.Delete(kMembers, anyGroup ? MemberValues(member, type) : MemberValues(group, member, type)) &&
           operation.KeepChange();
}

int32_t CLxFileGroup::GetFirstGroupID() {
    // SQLite numbers such rows from 1, so 0 lies before the first group.
    m_lastGroup = 0;
    return GetNextGroupID();
}

int32_t CLxFileGroup::GetNextGroupID() {
    const int32_t next = Operation(*this).GroupAfter(m_lastGroup);
    // Keeps the place when the end gives -1: after group 9 it stays 9, and a later call finds
    // groups added since. Storing the -1 would start over at the first group.
    m_lastGroup = std::max(m_lastGroup, next);
    return next;
}

bool CLxFileGroup::GetSignInfo(const SignInfo& sign, int32_t& id) {
    return Operation(*this).Find(kSigns, ValuesOf(sign), id);
}
bool CLxFileGroup::GetSignInfo(int32_t id, SignInfo& sign) {
    return Operation(*this).Get(kSigns, id, sign);
}
bool CLxFileGroup::GetGroupInfo(const GroupInfo& group, int32_t& id) {
    return Operation(*this).Find(kGroups, ValuesOf(group), id);
}
bool CLxFileGroup::GetGroupInfo(int32_t id, GroupInfo& group) {
    return Operation(*this).Get(kGroups, id, group);
}

// Deleted means that the number was given out and the row is gone. The last check keeps a failed
// lookup from passing for a missing row.
bool CLxFileGroup::WasGroupDeleted(int32_t id) {
    Operation operation(*this);
    GroupInfo group;
    return operation.HasNumbered(id) && !operation.Get(kGroups, id, group) && !operation.HasFailed();
}

bool CLxFileGroup::IsValidGroupName(std::string_view name) {
    int32_t id;
    return !Operation(*this).Find(kGroups, {{"[Name]", std::string(name)}}, id);
}

uint32_t CLxFileGroup::FindMemberOpen(int32_t group) {
    Operation operation(*this);
    Members members = operation.MembersOf(group);
    if (operation.HasFailed()) return 0;
    // The numbers rise, so the first entry of the map is the oldest search. With 1000 searches
    // there, opening another drops it, and its number then finds nothing.
    if (m_searches.size() >= kMostSearches) m_searches.erase(m_searches.begin());
    // Counting up before use leaves 0 free as the sign of failure.
    m_searches[++m_lastSearch].groups.push_back(std::move(members));
    return m_lastSearch;
}

// Takes from the outermost list only and gives nested groups as members. FindNextSignMember takes
// from the same list, so a caller should walk a search with one of the two.
bool CLxFileGroup::FindNextMember(uint32_t search, tag_LX_GRP_MEMBER_DATA& member) {
    auto found = m_searches.find(search);
    return found != m_searches.end() && TakeMember(found->second.groups.front(), member);
}

// The lists form a stack, with the group being walked at the back. If group 1 has sign 4, group 2
// and sign 5, and group 2 has sign 8, the calls give 4, 8 and 5. The first list is never popped,
// so back() is valid even at the end.
bool CLxFileGroup::FindNextSignMember(uint32_t search, tag_LX_GRP_MEMBER_DATA& member) {
    auto found = m_searches.find(search);
    if (found == m_searches.end()) return false;
    auto& [groups, nestedCount] = found->second;
    for (;;) {
        while (groups.size() > 1 && groups.back().empty()) groups.pop_back();
        Members& members = groups.back();
        // The list can be empty here only if it is the outermost, and then TakeMember gives the
        // false that ends the walk.
        if (members.empty() || members.front().data.type != LX_MEMBER_GROUP) return TakeMember(members, member);
        const int32_t nested = members.front().data.id;
        // Has to happen before the push_back below, which may move the lists and leave the
        // reference members dangling. It also makes the walk go on behind this group when the
        // nested list is used up.
        members.pop_front();
        // The outermost list counts as the first level, so groups found in the tenth are passed
        // over while the signs beside them still come. The count is compared before reading: at
        // 9,990 a group of 50 is still opened and makes it 10,040, after which no further one is.
        if (groups.size() == kDeepestNesting || nestedCount > kMostNested) continue;
        Operation operation(*this);
        groups.push_back(operation.MembersOf(nested));
        nestedCount += groups.back().size();
        if (operation.HasFailed()) return false;
    }
}

// A member that is not there is used up as well: the result is false and member stays unchanged,
// but the next call goes on behind it. The entry is copied because pop_front destroys it.
bool CLxFileGroup::TakeMember(Members& members, tag_LX_GRP_MEMBER_DATA& member) {
    if (members.empty()) return false;
    const Member next = members.front();
    members.pop_front();
    if (next.isThere) member = next.data;
    return next.isThere;
}

// False for 0, for a search already closed, and for one dropped by FindMemberOpen.
bool CLxFileGroup::FindMemberClose(uint32_t search) {
    return m_searches.erase(search) > 0;
}

bool CLxFileGroup::CompactGroupDatabase() {
    return Maintain(
        "Error compacting %s!  Make sure the grouping service is stopped and no other\n"
        "applications are currently using the database. Error = %s",
        [](Database& database) { return database.Compact(); });
}

bool CLxFileGroup::RepairGroupDatabase() {
    return Maintain(
        "Error repairing %s!  Make sure the grouping service is stopped and no other\n"
        "applications are currently using the database. Error = %s",
        [](Database& database) {
            const Error error = database.Compact();  // lays out anew all that can be reached
            // The check runs only on a file that could be laid out anew; otherwise the first error
            // is the one reported.
            return error ? error : database.Check();
        });
}

// For a folder named "16x80.Tri3.I.Sign" the x is at 2 and columnsAt is 3; the next dot is at 5
// and colorAt is 6. That gives 16 rows, 80 columns and the color name "Tri3", which ends at the
// dot at 10. Rows and columns are written before the color is checked, so they count only when the
// result is true.
bool CLxFileGroup::ParseLxSignString(std::string_view path, uint32_t& rows, uint32_t& columns,
                                     tag_LX_SIGN_COLOR& color) {
    if (EqualNoCase(platform::ExtensionOf(path), ".Lib")) path = platform::FolderOf(path);
    const std::string_view name = platform::FileName(path);
    // A bare name without a folder in front of it is refused, too.
    if (!EqualNoCase(platform::ExtensionOf(path), ".Sign") || name.size() == path.size()) return false;
    const size_t columnsAt = name.find('x') + 1;
    const size_t colorAt = name.find('.', columnsAt) + 1;
    // Without an x, find gives npos, and adding 1 wraps it round to 0.
    if (columnsAt == 0) return false;
    rows = platform::LeadingInt(name);
    columns = platform::LeadingInt(name.substr(columnsAt));
    const std::string_view colorName = name.substr(colorAt, name.find('.', colorAt) - colorAt);
    const tag_LX_SIGN_COLOR nearest = CLxFiles().StringToColorTech(colorName);
    // The lookup gives some color for other texts as well, so its name is compared with the text.
    // In "16x80.Sign" the text is "Sign", which is refused here unless a color is called that.
    if (!EqualNoCase(colorName, kSignColorNames[nearest])) return false;
    color = nearest;
    return true;
}
