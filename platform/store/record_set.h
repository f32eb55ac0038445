// Databases as the suite uses them: single files under their old names (.mdb, .SDX), tables of typed columns, record
// sets that are moved through and edited. Values are always bound, never pasted into a command.
//
// Databases of the engine that the suite had before are read as if they were of this kind. The first who opens one to
// write puts a new file into its place; the old one stays beside it, as "Week.SDX.old".
#pragma once

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "platform/base/error.h"

namespace platform {

using DbValue = std::variant<std::monostate, int64_t, double, std::string>;

// For null they give an empty text and 0. A text counts as the number that it begins with.
std::string TextOf(const DbValue& value);
int64_t NumberOf(const DbValue& value);
double RealOf(const DbValue& value);

enum class DbOpen { Read, ReadWrite, Exclusive, Create };  // Create: read and write, and make the file when missing

class Database {
public:
    Database();
    ~Database();
    Database(Database&&) noexcept;
    Database& operator=(Database&&) noexcept;

    Error Open(std::string_view path, DbOpen how);  // 13 when it is no database, 32 when it is held exclusively
    void Close();
    bool IsOpen() const;
    const std::string& Message() const;  // of the last failure, for people

    // Runs one statement with `?` for each value. Waits up to `BusyLimit` for other processes. Columns that it makes as
    // TEXT compare without regard to case, as all names of the suite do.
    Error Run(std::string_view sql, std::initializer_list<DbValue> values = {});
    Error Run(std::string_view sql, const std::vector<DbValue>& values);
    int64_t Changes() const;
    void SetBusyLimit(int milliseconds);  // 2,000 at first

    std::vector<std::string> Tables() const;  // in the order of their making, without the engine's own
    Error Compact(double leastShare = 0);     // gives back the room that nothing needs, if it is so much of the file
    Error Check();                            // 0 when the file is whole

    // Writes all that it holds to a new file, without the room that nothing needs. 183 when there is a file already
    // that it may not take the place of. Others can read meanwhile, but not write.
    Error CopyTo(std::string_view path, bool overwrite = false);

    // Opens a second database beside it until it closes. That one's tables are other.[File] in statements. What a
    // transaction does to both is kept or lost as one, as long as neither is taken to another computer meanwhile.
    Error OpenOther(std::string_view path);

    // Views and triggers of the file don't run, since whoever may write it could have put one there that never ends.
    // From now on views do, for a person who can cancel that, or these triggers, each of them a statement that makes
    // one; all others are taken away.
    void RunViews();
    Error RunTriggers(const std::vector<std::string>& own);

    // Asked now and then while a statement runs, which ends with 995 when the answer is false.
    void SetWatch(std::function<bool()> goesOn);

    // All that is done between is kept or lost as one.
    Error Begin();
    Error Commit();
    void Rollback();

private:
    friend class Query;
    friend class RecordSet;
    struct Connection;
    std::unique_ptr<Connection> m_connection;
};

// The rows of a query, in memory by their keys and read when they are reached: rows that others add do not appear, rows
// that others delete are passed over. Columns are found by name, without regard to case; tables and columns may stand
// in brackets. It must not outlive its database.
class RecordSet {
public:
    explicit RecordSet(Database& database);
    ~RecordSet();

    // `filter` and `order` may be empty: Open("Event", "[SID] = ? AND [Start] > ?", {4, when}, "[Start]"). Without an
    // order rows come as they were added.
    Error Open(std::string_view table, std::string_view filter = {}, std::vector<DbValue> values = {},
               std::string_view order = {});
    Error Requery();

    size_t Count() const;
    bool HasSameRows(const RecordSet& other) const;  // of the same table, in whatever order
    std::vector<std::string> Columns() const;
    bool AtEnd() const;  // behind the last row, before the first, or no row at all
    bool MoveFirst();
    bool MoveNext();
    bool MoveLast();
    bool MoveTo(size_t row);
    size_t Position() const;  // from 0; Count() when there is no current row
    bool FindFirst(std::string_view filter, const std::vector<DbValue>& values = {});  // stays where it is without one
    Error Failure() const;  // of the last move: 0 when there was just no row

    DbValue Get(std::string_view column) const;
    std::string GetText(std::string_view column) const;  // empty for null
    int64_t GetNumber(std::string_view column) const;    // 0 for null

    // AddNew or Edit, then Set for each column, then Update. A new row becomes the current one. After a failure the
    // values stay for another Update; a move drops them. 259 when there is no current row, or no longer.
    void AddNew();
    void Edit();
    void Set(std::string_view column, DbValue value);
    Error Update();
    Error Delete();  // leaves no current row; MoveNext goes to the one behind it

private:
    struct Rows;
    std::unique_ptr<Rows> m_rows;
};

}  // namespace platform
