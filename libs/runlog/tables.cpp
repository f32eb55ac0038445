/*
 * Builds the SQL for the log database from the one description in LogTables, and runs it.
 * MakeLogTables leads: in a database without [s_Replica] it makes the tables, views and indexes
 * within one transaction, moving the rows of a table that is already there through a renamed one.
 * In a database that has [s_Replica] it sees only to the copy's number. Both ways end by handing
 * over the triggers, which keep s_Generation, s_Lineage and [s_Deleted] up to date from then on.
 * An error ends the work and is returned.
 */
#include "libs/runlog/tables.h"

#include <algorithm>
#include <iterator>

#include "platform/base/text.h"

using platform::Database;
using platform::EqualNoCase;
using platform::Error;
using platform::Format;
using platform::RecordSet;

namespace {

// From 1 to 2147483647. The remainder is taken before abs(), since SQLite's abs() fails with an
// overflow on the smallest 64-bit integer, which random() can return.
constexpr char kNewKey[] = "abs(random() % 2147483647) + 1";
constexpr char kNewCopy[] = "abs(random() % 1073741823) + 1";
// The name that a table bears while its rows are moved. There is one for all tables, so each has
// to be dropped before the next is renamed.
constexpr char kFormer[] = "s_Former";

// Indexes have SQLite's own orders, so that other programs can use the file.
constexpr const char* kIndexes[] = {
    "CREATE INDEX [Events by file] ON [Event] ([FID], [TID], [Duration], [Date] COLLATE BINARY)",
    "CREATE INDEX [Events by date] ON [Event] ([Date] COLLATE BINARY)",
    "CREATE INDEX [Files by name] ON [File] ([Filename] COLLATE NOCASE)",
};
// The LEFT JOIN keeps slots whose [SID] has no sign; their [Sign Name] is null.
constexpr char kSlotView[] =
    "CREATE VIEW [Time Slot Query] AS SELECT [Sign].[Sign Name], [Time Slot].* FROM [Time Slot] "
    "LEFT JOIN [Sign] ON [Sign].[SID] = [Time Slot].[SID]";

// The columns besides the key, in the order in which MakeTable creates them. s_Lineage has no
// preset, so it is null in a new row until the first change that a trigger sees.
std::vector<LogColumn> OwnColumns(const LogTable& table) {
    std::vector<LogColumn> columns = table.columns;
    if (table.isEdited) {
        columns.push_back({"s_Generation", "INTEGER", "0", false});
        columns.push_back({"s_GUID", "", "hex(randomblob(16))", false});
        columns.push_back({"s_Lineage", "", nullptr, false});
    }
    return columns;
}

std::vector<std::string> FormerColumns(Database& database) {
    // The condition "0" holds for no row: only the names of the columns are wanted.
    RecordSet rows(database);
    return rows.Open(kFormer, "0") ? std::vector<std::string>() : rows.Columns();
}

Error MakeTable(Database& database, const LogTable& table) {
    std::string columns = Format("[%s] INTEGER PRIMARY KEY", table.key);
    for (const LogColumn& column : OwnColumns(table)) {
        columns += Format(", [%s] %s", column.name, column.type);
        // SQLite takes an expression such as hex(randomblob(16)) as a default only in parentheses.
        // It is evaluated anew for each inserted row, so each gets an s_GUID of its own.
        if (column.preset) columns += Format(" DEFAULT (%s)", column.preset);
    }
    return database.Run(Format("CREATE TABLE [%s] (%s)", table.name, columns.c_str()));
}

// What a row is known by in all copies of the database. A former version took over rows without an s_GUID.
std::string IdOf(const LogTable& table, const char* row) {
    // Without an s_GUID, key 12 of [Sign] gives "Sign 12". The table's name is part of it because
    // [s_Deleted] holds the ids of all tables, whose keys may be alike.
    return Format("coalesce(nullif(%s.[s_GUID], ''), '%s ' || %s.[%s])", row, table.name, row, table.key);
}

// What people change in a row makes it newer than all its copies, also those that were changed more often, and those of
// what a log had before it came back from a backup. What they delete is noted, not what is purged. With another key a
// row is another one than its copies, which may have plays.
std::vector<std::string> TriggersOf(const LogTable& table) {
    std::string edited;
    // In [File] these are [Filename] and [Cust Acct]. [Last Used] is left out, so that writing it
    // alone doesn't make the row newer.
    for (const LogColumn& column : table.columns)
        if (column.isEdited) edited += (edited.empty() ? "" : ", ") + Format("[%s]", column.name);
    const bool isPurged = EqualNoCase(table.name, "File");
    // A write that itself sets another s_Generation, s_Lineage or s_GUID is left as it is. IS
    // compares the lineages because they may be null, where = would keep the trigger from firing.
    // If a row has generation 5000 and the clock says 4000, it gets 5001; if the clock says 9000,
    // it gets 9000. The triggers' own updates set columns that no trigger here watches, so they
    // don't set off another. A deleted file with a null [Last Used] is noted, too, by way of the 1
    // in coalesce.
    return {
        Format(
            "CREATE TRIGGER [%s changes] AFTER UPDATE OF %s ON [%s] WHEN NEW.[s_Generation] = "
            "OLD.[s_Generation] AND NEW.[s_Lineage] IS OLD.[s_Lineage] AND NEW.[s_GUID] = OLD.[s_GUID] BEGIN "
            "UPDATE [%s] SET [s_Generation] = max([s_Generation] + 1, CAST(julianday('now') * 86400000 AS INTEGER)), "
            "[s_Lineage] = (SELECT [Number] FROM [s_Replica]) WHERE _rowid_ = NEW._rowid_; END",
            table.name, edited.c_str(), table.name, table.name),
        Format("CREATE TRIGGER [%s goes] AFTER DELETE ON [%s] %s BEGIN INSERT OR IGNORE INTO [s_Deleted] VALUES "
               "(%s); END",
               table.name, table.name,
               isPurged ? "WHEN coalesce(OLD.[Last Used] >= (SELECT [Purged] FROM [s_Replica]), 1)" : "",
               IdOf(table, "OLD").c_str()),
        Format("CREATE TRIGGER [%s moves] AFTER UPDATE OF [%s] ON [%s] WHEN NEW.[%s] <> OLD.[%s] BEGIN UPDATE "
               "[%s] SET [s_GUID] = hex(randomblob(16)) WHERE _rowid_ = NEW._rowid_; END",
               table.name, table.key, table.name, table.key, table.key, table.name)};
}

// Three triggers for each edited table; [Event] has none, so its rows can go without being noted.
Error RunTriggers(Database& database) {
    std::vector<std::string> own;
    for (const LogTable& table : LogTables())
        if (table.isEdited) std::ranges::move(TriggersOf(table), std::back_inserter(own));
    return database.RunTriggers(own);
}

// The rows of the former table of that name. Columns that somebody had added stay, too.
Error TakeRows(Database& database, const LogTable& table) {
    std::vector<LogColumn> columns = OwnColumns(table);
    // The key has a preset only here, for former rows in which it is null or empty. In the new
    // table SQLite itself numbers rows that come without one.
    columns.insert(columns.begin(), {table.key, "INTEGER", kNewKey});
    std::string names, values;
    for (const std::string& former : FormerColumns(database)) {
        // SQLite has no way to write a ] within a name in brackets, so such a column can't be
        // named in the statements below.
        if (former.find(']') != former.npos) continue;
        const auto own = std::ranges::find_if(columns, [&](auto& column) { return EqualNoCase(column.name, former); });
        std::string value = Format("[%s]", former.c_str());
        if (own == columns.end()) {
            // A column that the new table lacks is added without a type, and its values are copied
            // unchanged.
            const Error error = database.Run(Format("ALTER TABLE [%s] ADD COLUMN [%s]", table.name, former.c_str()));
            if (error) return error;
        } else {
            // Empty text counts as no value: [Count] becomes coalesce(nullif([Count], ''), 0), and
            // [Filename] becomes nullif([Filename], ''). A column that the former table lacks
            // isn't listed at all, and gets its default from the new table.
            value =
                own->preset ? "coalesce(nullif(" + value + ", ''), " + own->preset + ")" : "nullif(" + value + ", '')";
        }
        names += (names.empty() ? "" : ", ") + Format("[%s]", former.c_str());
        values += (values.empty() ? "" : ", ") + value;
    }
    if (names.empty()) return 0;
    return database.Run(
        Format("INSERT INTO [%s] (%s) SELECT %s FROM [%s]", table.name, names.c_str(), values.c_str(), kFormer));
}

// A damaged file that was mended may have lost what copy it is. It gets the family back from the next copy that it is
// made alike with.
Error NumberAgain(Database& database) {
    RecordSet copy(database);
    const Error error = copy.Open("s_Replica");
    // Only an empty [s_Replica] gets a row, so a copy keeps the number that it has. [Family] stays
    // null in the new row.
    if (error || !copy.AtEnd()) return error;
    return database.Run(Format("INSERT INTO [s_Replica] ([Number]) VALUES (%s)", kNewCopy));
}

}  // namespace

// Built at the first call and kept, so references and pointers into it stay valid. Two values in a
// column mean no preset. [Event] alone is not edited, and so has no s_ columns.
const std::vector<LogTable>& LogTables() {
    // In the order of their names, by which the run-time log tool knows such a database.
    static const std::vector<LogTable> tables = {
        {"Customer",
         "Cust Acct",
         {{"Cust Name", "TEXT (255)"},
          {"Address Line 1", "TEXT (255)"},
          {"Address Line 2", "TEXT (255)"},
          {"City", "TEXT (255)"},
          {"State", "TEXT (255)"},
          {"ZIP", "TEXT (255)"}}},
        {"Event",
         "EID",
         {{"FID", "INTEGER"},
          {"TID", "INTEGER"},
          {"Count", "INTEGER", "0"},
          {"Duration", "INTEGER"},
          {"Date", "TEXT COLLATE BINARY"}},
         false},
        {"File",
         "FID",
         {{"Filename", "TEXT (255)"}, {"Cust Acct", "INTEGER", "0"}, {"Last Used", "TEXT", nullptr, false}}},
        {"Rates", "RID", {{"Cust Acct", "INTEGER", "0"}, {"Rate Code", "TEXT (255)"}, {"Price", "REAL", "0"}}},
        {"Sign", "SID", {{"Sign Name", "TEXT (255)"}}},
        {"Time Slot",
         "TID",
         {{"SID", "INTEGER", "0"},
          {"Start", "TEXT"},
          {"End", "TEXT"},
          {"Sun", "INTEGER", "0"},
          {"Mon", "INTEGER", "0"},
          {"Tue", "INTEGER", "0"},
          {"Wed", "INTEGER", "0"},
          {"Thu", "INTEGER", "0"},
          {"Fri", "INTEGER", "0"},
          {"Sat", "INTEGER", "0"},
          {"Rate Code", "TEXT (255)"},
          {"Active", "INTEGER", "0"}}},
    };
    return tables;
}

// The order is that of a newly made table. Columns that TakeRows added are not in the list.
std::string ColumnList(const LogTable& table) {
    std::string list = Format("[%s]", table.key);
    for (const LogColumn& column : OwnColumns(table)) list += Format(", [%s]", column.name);
    return list;
}

// tm_year counts from 1900 and tm_mon from 0, so 98, 6, 4 gives "1998-07-04". With the leading
// zeros, text sorts as the dates do.
std::string DateText(const std::tm& day) {
    return Format("%04d-%02d-%02d", day.tm_year + 1900, day.tm_mon + 1, day.tm_mday);
}

std::string TimeText(const std::tm& moment) {
    return Format("%02d:%02d:%02d", moment.tm_hour, moment.tm_min, moment.tm_sec);
}

// [Family] stays, so the copy still belongs with the others.
Error NumberAnew(Database& database) {
    return database.Run(Format("UPDATE [s_Replica] SET [Number] = %s", kNewCopy));
}

Error GiveIds(Database& database, const char* copy) {
    Error error = database.Run(Format("DELETE FROM %s.[s_Deleted] WHERE [s_GUID] = ''", copy));
    for (const LogTable& table : LogTables()) {
        if (error || !table.isEdited) continue;
        // The id is made of the table's name and the key, not at random, so that the same row gets
        // the same id in each copy. The update touches no column that a trigger watches, and so
        // the row doesn't become newer.
        error = database.Run(Format("UPDATE %s.[%s] SET [s_GUID] = %s WHERE [s_GUID] = ''", copy, table.name,
                                    IdOf(table, Format("[%s]", table.name).c_str()).c_str()));
    }
    return error;
}

Error MakeLogTables(Database& database) {
    const auto has = [&](const char* name) {
        return std::ranges::any_of(database.Tables(), [&](const auto& table) { return EqualNoCase(table, name); });
    };
    // [s_Replica] is made in the same transaction as the tables, so where it exists they were
    // made, too.
    if (has("s_Replica")) {
        const Error error = NumberAgain(database);
        return error ? error : RunTriggers(database);
    }
    Error error = database.Begin();
    if (error) return error;
    if (!has("s_Replica")) {  // nobody else was quicker
        const auto run = [&](const std::string& sql) {
            // After the first error the remaining statements are passed over, and the error is
            // kept for the end.
            if (!error) error = database.Run(sql);
        };
        // The view names tables that are about to be renamed, and kSlotView could not be created
        // while one of that name exists.
        run("DROP VIEW IF EXISTS [Time Slot Query]");
        for (const LogTable& table : LogTables()) {
            const bool isTakenOver = has(table.name);
            if (isTakenOver) run(Format("ALTER TABLE [%s] RENAME TO [%s]", table.name, kFormer));
            if (!error) error = MakeTable(database, table);
            if (!isTakenOver) continue;
            if (!error) error = TakeRows(database, table);
            // SQLite drops the indexes of a table with it, which frees their names for kIndexes.
            run(Format("DROP TABLE [%s]", kFormer));
        }
        run("CREATE TABLE [s_Replica] ([Number] INTEGER, [Family], [Purged] DEFAULT '')");
        run(Format("INSERT INTO [s_Replica] ([Number], [Family]) VALUES (%s, hex(randomblob(16)))", kNewCopy));
        run("CREATE TABLE [s_Deleted] ([s_GUID] PRIMARY KEY)");
        for (const char* sql : kIndexes) run(sql);
        run(kSlotView);
    }
    if (!error) error = database.Commit();
    // Also after a failed commit, so that the transaction doesn't stay open.
    if (error) database.Rollback();
    return error ? error : RunTriggers(database);
}
