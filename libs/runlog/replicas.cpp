/*
 * Makes further copies of a log and makes two copies alike. MakeReplica builds the copy under a
 * temporary name and numbers it anew, as Synchronize refuses two logs with the same number.
 * Synchronize then has Take bring all that is new from main to the other copy and after that the
 * other way, each in a transaction of its own.
 */
#include "libs/runlog/replicas.h"

#include "libs/runlog/purge.h"
#include "libs/runlog/tables.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/time/clock.h"

using platform::Database;
using platform::DbOpen;
using platform::Error;
using platform::Format;
using platform::RecordSet;

namespace {

// What one has and the other lacks, or has in an older version.
std::string TakeNewer(const LogTable& table, const char* to, const char* from) {
    const auto take = [&, columns = ColumnList(table)](const std::string& which) {
        return Format(
            "INSERT INTO %s.[%s] (%s) SELECT %s FROM %s.[%s] AS theirs WHERE %s ON CONFLICT ([%s]) DO UPDATE SET ", to,
            table.name, columns.c_str(), columns.c_str(), from, table.name, which.c_str(), table.key);
    };
    // The higher count wins and they are not added: 5 here and 8 there give 8, so a second run
    // changes nothing. SQLite wants a WHERE between the SELECT and ON CONFLICT, or it takes ON for
    // part of a join; hence "true".
    if (!table.isEdited) return take("true") + "[Count] = excluded.[Count] WHERE excluded.[Count] > [Event].[Count]";
    const std::string deleted =
        Format("SELECT 1 FROM %s.[s_Deleted] AS gone WHERE gone.[s_GUID] = theirs.[s_GUID]", to);
    std::string sql =
        take("NOT EXISTS (" + deleted + ")") +
        "[s_Generation] = excluded.[s_Generation], [s_Lineage] = excluded.[s_Lineage], [s_GUID] = excluded.[s_GUID]";
    for (const LogColumn& column : table.columns)
        if (column.isEdited) sql += Format(", [%s] = excluded.[%s]", column.name, column.name);
    // Compared from left to right: generation 3 beats generation 2 whatever follows, and the GUID
    // decides between equals, so both copies choose the same row. A null lineage counts as 0,
    // since a comparison with null would not be true.
    const auto version = [](const char* row) {
        return Format("([%s].[s_Generation], coalesce([%s].[s_Lineage], 0), [%s].[s_GUID])", row, row, row);
    };
    return sql + " WHERE " + version("excluded") + " > " + version(table.name);
}

// Only one of them is written in a transaction: of two that are, one whose stick is pulled out or whose computer goes
// off meanwhile could be mended nowhere but beside the other one.
Error Take(Database& database, const char* to, const char* from) {
    Error error = database.Run("BEGIN");
    const auto run = [&](const std::string& sql) {
        if (!error) error = database.Run(sql);
    };
    // Comes first, as the deletions below and TakeNewer both go by this list.
    run(Format("INSERT OR IGNORE INTO %s.[s_Deleted] SELECT * FROM %s.[s_Deleted]", to, from));
    // The latest day of both that isn't after today: of 2026-03-10 and 2040-05-01, on 2026-04-15,
    // the first is kept. Without such a day it becomes empty.
    run(
        Format("UPDATE %s.[s_Replica] SET [Purged] = (SELECT coalesce(max([Purged]), '') FROM (SELECT [Purged] FROM "
               "main.[s_Replica] UNION SELECT [Purged] FROM other.[s_Replica]) WHERE [Purged] <= '%s'), [Family] = "
               "coalesce([s_Replica].[Family], theirs.[Family]) FROM %s.[s_Replica] AS theirs",
               to, DateText(platform::LocalTimeNow()).c_str(), from));
    for (const LogTable& table : LogTables())
        if (table.isEdited)
            run(Format("DELETE FROM %s.[%s] WHERE [s_GUID] IN (SELECT [s_GUID] FROM %s.[s_Deleted])", to, table.name,
                       to));
    for (const LogTable& table : LogTables()) run(TakeNewer(table, to, from));
    // The later day is taken even where the version of the row here is the newer one.
    run(
        Format("UPDATE %s.[File] SET [Last Used] = newer.[Last Used] FROM %s.[File] AS newer WHERE newer.[FID] = "
               "[File].[FID] AND newer.[Last Used] > coalesce([File].[Last Used], '')",
               to, from));
    // After the merge, which may have brought back plays that were already purged here.
    if (!error) error = DeletePurged(database, to);
    if (!error) error = database.Commit();
    if (error) database.Rollback();
    return error;
}

}  // namespace

Error MakeReplica(Database& database, std::string_view path) {
    if (platform::Exists(path)) return platform::kErrorAlreadyExists;
    std::string fresh;
    // In the folder of `path`, so that Move only renames it and nothing half made is ever seen
    // under the final name.
    Error error = platform::MakeTempFile("new", fresh, platform::FolderOf(path));
    if (error) return error;
    error = database.CopyTo(fresh, true);
    {
        // Closed at the end of this block, before the file is moved or deleted.
        Database replica;
        if (!error) error = replica.Open(fresh, DbOpen::ReadWrite);
        if (!error) error = NumberAnew(replica);
    }
    if (!error) error = platform::Move(fresh, path);
    if (error) std::ignore = platform::Delete(fresh);
    return error;
}

Error Synchronize(Database& database, std::string_view path) {
    {
        Database other;
        if (Error error = other.Open(path, DbOpen::Read)) return error;
        RecordSet own(database), others(other);
        if (Error error = own.Open("s_Replica")) return error;
        if (others.Open("s_Replica")) return platform::kErrorInvalidData;
        const std::string family = own.GetText("Family"), otherFamily = others.GetText("Family");
        // Logs of different families are not mixed; one without a family goes with any and gets
        // the other's in Take.
        if (!family.empty() && !otherFamily.empty() && family != otherFamily) return platform::kErrorInvalidData;
        if (own.GetNumber("Number") == others.GetNumber("Number")) return platform::kErrorAlreadyExists;
    }
    Error error = database.OpenOther(path);
    for (const char* copy : {"main", "other"})
        if (!error) error = GiveIds(database, copy);
    // If the second Take fails, the other copy already has everything, and a later run makes up
    // for the rest.
    if (!error) error = Take(database, "other", "main");
    return error ? error : Take(database, "main", "other");
}
