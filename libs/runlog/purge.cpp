#include "libs/runlog/purge.h"

#include <chrono>

#include "libs/runlog/runlog.h"
#include "libs/runlog/tables.h"
#include "platform/base/text.h"
#include "platform/store/query.h"

using platform::Database;
using platform::Error;
using platform::Format;

namespace {

struct PlayRows {
    const char *table, *key, *time;
};
PlayRows PlaysOf(RunLog log) {
    return log == RunLog::Counts ? PlayRows{"Event", "EID", "Date"} : PlayRows{"tblEvent", "EventID", "StartTime"};
}

// Whether there are plays from before that day, and they lead up to the later ones. A year without any lies between
// them only when the sign was off for so long or, more likely, when the clock is wrong.
Error HasOldPlays(Database& database, RunLog log, const std::string& day, const std::tm& today, bool& hasThem) {
    const auto find = [&, rows = PlaysOf(log)](const char* which, const char* side) {
        return Format("(SELECT %s([%s]) FROM [%s] WHERE [%s] %s '%s')", which, rows.time, rows.table, rows.time, side,
                      day.c_str());
    };
    platform::Query plays(database, "SELECT " + find("max", "<") + ", " + find("min", ">="));
    if (!plays.Next()) return plays.Failure();
    std::string old = platform::TextOf(plays.Get(0)), next = platform::TextOf(plays.Get(1));
    if (next.empty()) next = DateText(today);
    if (!old.empty()) old.replace(0, 4, Format("%04d", platform::LeadingInt(old) + 1));
    hasThem = !old.empty() && old >= next;
    return 0;
}

// Piece by piece: where the log has nearly filled the disk, there is no room to undo it all.
Error DeletePlays(Database& database, const PlayRows& rows, const std::string& before) {
    const std::string sql =
        Format("DELETE FROM [%s] WHERE [%s] IN (SELECT [%s] FROM [%s] WHERE [%s] < ? ORDER BY [%s] LIMIT 50000)",
               rows.table, rows.key, rows.key, rows.table, rows.time, rows.time);
    Error error;
    do error = database.Run(sql, {before});
    while (!error && database.Changes());
    return error;
}

}  // namespace

Error DeletePurged(Database& database, const char* copy) {
    const std::string events = Format("%s.[Event]", copy), day = Format("(SELECT [Purged] FROM %s.[s_Replica])", copy);
    Error error = 0;
    for (const std::string& old :
         {events + " WHERE [Date] < " + day, Format("%s.[File] WHERE [Last Used] < ", copy) + day +
                                                 " AND NOT EXISTS (SELECT 1 FROM " + events +
                                                 " WHERE [Event].[FID] = [File].[FID])"})
        if (!error) error = database.Run("DELETE FROM " + old);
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

    bool hasOldPlays = false;
    Error error = HasOldPlays(database, log, before, today, hasOldPlays);
    if (error || !hasOldPlays) return error;
    if (log == RunLog::Counts) {
        error = database.Run("UPDATE [s_Replica] SET [Purged] = max(iif([Purged] > ?, '', [Purged]), ?)",
                             {DateText(today), before});
    }
    if (!error) error = DeletePlays(database, PlaysOf(log), before);
    if (!error && log == RunLog::Counts) error = DeletePurged(database, "main");
    // What a day frees is needed for the next one, and to write all others anew would keep the disk busy for long.
    return error ? error : database.Compact(0.25);
}
