#include "libs/runlog/runlog.h"

#include <chrono>
#include <vector>

#include "platform/base/text.h"

using platform::Database;
using platform::DbOpen;
using platform::DbValue;
using platform::Error;
using platform::Format;
using platform::RecordSet;

namespace {

struct Table {
    const char* name;
    const char* columns;
    bool hasCopies = false;     // which are made alike
    const char* key = nullptr;  // that must not be the same in two copies
};

// In the order in which the run-time log tool expects them.
constexpr Table kCountTables[] = {
    {"Customer",
     "[Cust Name] TEXT (255), [Address Line 1] TEXT (255), [Address Line 2] TEXT (255), [City] TEXT (255), "
     "[State] TEXT (255), [ZIP] TEXT (255)",
     true, "Cust Acct"},
    {"Event",
     "[EID] INTEGER PRIMARY KEY, [FID] INTEGER, [TID] INTEGER, [Count] INTEGER, [Duration] INTEGER, [Date] TEXT "
     "COLLATE BINARY"},
    {"File", "[Filename] TEXT (255), [Cust Acct] INTEGER DEFAULT 0, [Last Used] TEXT", true, "FID"},
    {"Rates", "[Cust Acct] INTEGER DEFAULT 0, [Rate Code] TEXT (255), [Price] REAL DEFAULT 0", true},
    {"Sign", "[Sign Name] TEXT (255)", true, "SID"},
    {"Time Slot",
     "[SID] INTEGER DEFAULT 0, [Start] TEXT, [End] TEXT, [Sun] INTEGER DEFAULT 0, [Mon] INTEGER DEFAULT 0, "
     "[Tue] INTEGER DEFAULT 0, [Wed] INTEGER DEFAULT 0, [Thu] INTEGER DEFAULT 0, [Fri] INTEGER DEFAULT 0, "
     "[Sat] INTEGER DEFAULT 0, [Rate Code] TEXT (255), [Active] INTEGER DEFAULT 0",
     true, "TID"},
};
// Indexes have SQLite's own orders, so that other programs can use the file.
constexpr const char* kCountIndexes[] = {
    "CREATE INDEX IF NOT EXISTS [Events by file] ON [Event] ([FID], [TID], [Duration], [Date] COLLATE BINARY)",
    "CREATE INDEX IF NOT EXISTS [Events by date] ON [Event] ([Date] COLLATE BINARY)",
    "CREATE INDEX IF NOT EXISTS [Files by name] ON [File] ([Filename] COLLATE NOCASE)",
};
constexpr const char* kCountViews[] = {
    "CREATE VIEW [Time Slot Query] AS SELECT [Sign].[Sign Name], [Time Slot].* FROM [Time Slot] "
    "LEFT JOIN [Sign] ON [Sign].[SID] = [Time Slot].[SID]",
};

constexpr Table kPlayTables[] = {
    {"tblSign", "[SignID] INTEGER PRIMARY KEY, [SignName] TEXT (255)"},
    {"tblFile", "[FileID] INTEGER PRIMARY KEY, [FilePath] TEXT (255), [Last Used] TEXT"},
    {"tblEvent",
     "[EventID] INTEGER PRIMARY KEY, [FileID] INTEGER, [SignID] INTEGER, [Duration] INTEGER, "
     "[StartTime] TEXT COLLATE BINARY"},
};
constexpr const char* kPlayIndexes[] = {
    "CREATE INDEX IF NOT EXISTS [Files by path] ON [tblFile] ([FilePath] COLLATE NOCASE)",
    "CREATE INDEX IF NOT EXISTS [Events by time] ON [tblEvent] ([StartTime] COLLATE BINARY)",
};

Error MakeTable(Database& database, const Table& table) {
    std::string columns = table.columns;
    if (table.key)
        columns = Format("[%s] INTEGER UNIQUE DEFAULT (abs(random() %% 2147483647) + 1), ", table.key) + columns;
    if (table.hasCopies)
        columns += ", [s_Generation] INTEGER DEFAULT 0, [s_GUID] TEXT DEFAULT (hex(randomblob(16))), [s_Lineage] BLOB";
    Error error = database.Run(Format("CREATE TABLE [%s] (%s)", table.name, columns.c_str()));
    if (error || !table.hasCopies) return error;
    return database.Run(
        Format("CREATE TRIGGER [%s changes] AFTER UPDATE ON [%s] WHEN NEW.[s_Generation] = OLD.[s_Generation] BEGIN "
               "UPDATE [%s] SET [s_Generation] = [s_Generation] + 1 WHERE _rowid_ = NEW._rowid_; END",
               table.name, table.name, table.name));
}

Error MakeTables(Database& database, std::span<const Table> tables, std::span<const char* const> views) {
    Error error = database.Begin();
    if (error) return error;
    if (database.Tables().empty()) {  // nobody else was quicker
        for (const Table& table : tables)
            if (!error) error = MakeTable(database, table);
        for (const char* sql : views)
            if (!error) error = database.Run(sql);
    }
    if (!error) error = database.Commit();
    if (error) database.Rollback();
    return error;
}

std::string DateText(const std::tm& time) {
    return Format("%04d-%02d-%02d", time.tm_year + 1900, time.tm_mon + 1, time.tm_mday);
}
std::string TimeText(const std::tm& time) {
    return Format("%02d:%02d:%02d", time.tm_hour, time.tm_min, time.tm_sec);
}
std::string MomentText(const std::tm& time) {
    return DateText(time) + " " + TimeText(time);
}

// Goes to the row with that text, a new one if need be.
Error FindOrAdd(RecordSet& rows, const char* table, const char* column, const std::string& text) {
    // The index finds nearly all of them; it takes only letters of ASCII for the same in both cases.
    for (const char* filter : {"[%s] = ? COLLATE NOCASE", "[%s] = ?"}) {
        const Error error = rows.Open(table, Format(filter, column), {text});
        if (error || !rows.AtEnd()) return error;
    }
    rows.AddNew();
    rows.Set(column, text);
    return rows.Update();
}

Error FindOrAddFile(RecordSet& rows, const char* table, const char* column, const LogEntry& entry) {
    if (Error error = FindOrAdd(rows, table, column, entry.file)) return error;
    rows.Edit();
    rows.Set("Last Used", MomentText(entry.time));
    return rows.Update();
}

// The first active slot that the play ended within. Without one it counts in the sign's unknown slot.
Error FindTimeSlot(RecordSet& slots, int64_t sign, const std::tm& time) {
    constexpr const char* kDays[] = {"Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"};
    const std::string now = TimeText(time);
    Error error = slots.Open(
        "Time Slot", Format("[SID] = ? AND [Active] AND [Start] < ? AND [End] > ? AND [%s]", kDays[time.tm_wday]),
        {sign, now, now});
    if (error || !slots.AtEnd()) return error;
    error = slots.Open("Time Slot", "[SID] = ? AND NOT [Active] AND [Rate Code] = ?", {sign, kUnknownRateCode});
    if (error || !slots.AtEnd()) return error;
    slots.AddNew();
    slots.Set("SID", sign);
    slots.Set("Rate Code", kUnknownRateCode);
    return slots.Update();
}

Error CountPlay(Database& database, const LogEntry& entry) {
    RecordSet signs(database), slots(database), files(database), events(database);
    Error error = FindOrAdd(signs, "Sign", "Sign Name", entry.sign);
    if (!error) error = FindTimeSlot(slots, signs.GetNumber("SID"), entry.time);
    if (!error) error = FindOrAddFile(files, "File", "Filename", entry);
    if (error) return error;

    const DbValue file = files.Get("FID"), slot = slots.Get("TID"), duration = int64_t{entry.runTime};
    const std::string day = DateText(entry.time);
    error = events.Open("Event", "[FID] = ? AND [TID] = ? AND [Duration] = ? AND [Date] BETWEEN ? AND ?",
                        {file, slot, duration, day, day + " 23:59:59"});
    if (error) return error;
    if (events.AtEnd()) {
        events.AddNew();
        events.Set("FID", file);
        events.Set("TID", slot);
        events.Set("Duration", duration);
        events.Set("Date", MomentText(entry.time));
    } else {
        events.Edit();
    }
    events.Set("Count", events.GetNumber("Count") + 1);
    return events.Update();
}

Error AddPlay(Database& database, const LogEntry& entry) {
    RecordSet signs(database), files(database);
    Error error = FindOrAdd(signs, "tblSign", "SignName", entry.sign);
    if (!error) error = FindOrAddFile(files, "tblFile", "FilePath", entry);
    if (error) return error;
    return database.Run("INSERT INTO [tblEvent] ([FileID], [SignID], [Duration], [StartTime]) VALUES (?, ?, ?, ?)",
                        {files.Get("FileID"), signs.Get("SignID"), int64_t{entry.runTime}, MomentText(entry.time)});
}

}  // namespace

Error OpenRunTimeLog(Database& database, RunLog log, std::string_view path) {
    Error error = database.Open(path, DbOpen::Create);
    const bool isCounts = log == RunLog::Counts;
    if (!error && database.Tables().empty())
        error = isCounts ? MakeTables(database, kCountTables, kCountViews) : MakeTables(database, kPlayTables, {});
    for (const char* sql : isCounts ? std::span<const char* const>(kCountIndexes) : kPlayIndexes)
        if (!error) error = database.Run(sql);
    if (error) database.Close();
    return error;
}

Error WriteLogEntries(Database& database, RunLog log, std::span<const LogEntry> entries) {
    Error error = database.Begin();
    if (error) return error;
    for (const LogEntry& entry : entries)
        if (!error) error = log == RunLog::Counts ? CountPlay(database, entry) : AddPlay(database, entry);
    if (!error) error = database.Commit();
    if (error) database.Rollback();
    return error;
}

Error PurgeRunTimeLog(Database& database, RunLog log, const std::tm& today, uint32_t months) {
    using namespace std::chrono;
    int64_t monthNumber = int64_t{today.tm_mon} + 1 - months;
    int yearNumber = today.tm_year + 1900;
    if (monthNumber < 1) monthNumber += 12, --yearNumber;
    if (months == 0 || monthNumber < 1) return 0;
    const year_month_day first = year(yearNumber) / static_cast<int>(monthNumber) / today.tm_mday;
    if (!first.ok()) return 0;
    const std::string before = Format("%04d-%02d-%02d", yearNumber, static_cast<int>(monthNumber), today.tm_mday);

    constexpr const char* kOldCounts[] = {"DELETE FROM [Event] WHERE [Date] < ?",
                                          "DELETE FROM [File] WHERE [Last Used] < ?"};
    constexpr const char* kOldPlays[] = {"DELETE FROM [tblEvent] WHERE [StartTime] < ?"};
    int64_t deleted = 0;
    for (const char* sql : log == RunLog::Counts ? std::span<const char* const>(kOldCounts) : kOldPlays) {
        if (Error error = database.Run(sql, {before})) return error;
        deleted += database.Changes();
    }
    return deleted ? database.Compact() : 0;
}
