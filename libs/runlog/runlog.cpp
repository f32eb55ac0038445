/*
 * Writes plays into one of two SQLite databases, either summed up in rows of [Event] or as a row
 * for each play, and makes, opens and mends these databases. WriteLogEntries spans one transaction
 * over a batch. For counts, FindOwnRows first settles under which keys this process counts; then
 * PlayCounts gathers the batch in memory while it looks up or adds signs, time slots and files,
 * and writes the sums at the end. The caller's OwnCounts changes only after the commit.
 */
#include "libs/runlog/runlog.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <map>
#include <random>
#include <tuple>
#include <vector>

#include "libs/runlog/tables.h"
#include "libs/runlog/time_slots.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/store/query.h"

using platform::Database;
using platform::DbOpen;
using platform::DbValue;
using platform::EqualNoCase;
using platform::Error;
using platform::Format;
using platform::kErrorAlreadyExists;
using platform::LessNoCase;
using platform::RecordSet;

namespace {

struct Table {
    const char* name;
    const char* columns;
};
constexpr Table kPlayTables[] = {
    {"tblSign", "[SignID] INTEGER PRIMARY KEY, [SignName] TEXT (255)"},
    {"tblFile", "[FileID] INTEGER PRIMARY KEY, [FilePath] TEXT (255), [Last Used] TEXT"},
    {"tblEvent",
     "[EventID] INTEGER PRIMARY KEY, [FileID] INTEGER, [SignID] INTEGER, [Duration] INTEGER, "
     "[StartTime] TEXT COLLATE BINARY"},
};
// SQLite uses an index only for comparisons with the same collation, so the NOCASE here has to
// match the first filter of FindOrAdd.
constexpr const char* kPlayIndexes[] = {
    "CREATE INDEX IF NOT EXISTS [Files by path] ON [tblFile] ([FilePath] COLLATE NOCASE)",
    "CREATE INDEX IF NOT EXISTS [Events by time] ON [tblEvent] ([StartTime] COLLATE BINARY)",
};

// Looks for tables once more within the transaction, because another process may have made them
// since the caller looked.
Error MakePlayTables(Database& database) {
    Error error = database.Begin();
    if (error) return error;
    if (database.Tables().empty()) {  // nobody else was quicker
        for (const Table& table : kPlayTables)
            if (!error) error = database.Run(Format("CREATE TABLE [%s] (%s)", table.name, table.columns));
    }
    if (!error) error = database.Commit();
    if (error) database.Rollback();
    return error;
}

std::string MomentText(const std::tm& time) {
    return DateText(time) + " " + TimeText(time);
}

// Goes to the row with that text, a new one if need be: with that key, unless it is 0 or another row has it.
Error FindOrAdd(RecordSet& rows, const char* table, const char* column, const std::string& text, const char* keyColumn,
                int64_t key) {
    // The index finds nearly all of them; it takes only letters of ASCII for the same in both cases.
    for (const char* filter : {"[%s] = ? COLLATE NOCASE", "[%s] = ?"}) {
        const Error error = rows.Open(table, Format(filter, column), {text});
        if (error || !rows.AtEnd()) return error;
    }
    rows.AddNew();
    rows.Set(column, text);
    if (!key) return rows.Update();
    rows.Set(keyColumn, key);
    const Error error = rows.Update();
    // Another row may have the key made of this name: a file that people renamed keeps the key of
    // its former name, which may then be played again. The row being added is still at hand, so
    // only its key is replaced.
    if (error != kErrorAlreadyExists) return error;
    rows.Set(keyColumn, NewKey());
    return rows.Update();
}

// Each copy of the database that counts does it in rows with keys of its own.
struct Keys {
    int64_t first, last;
};
// Copy 2 has the keys from 8589934592 to 12884901887. The first stays unused, as WriteCount starts
// one above it.
Keys KeysOf(int64_t copy) {
    return {copy << 32, (copy << 32) + UINT32_MAX};
}

// Counts many plays at a time: what they have in common is looked up and written once.
class PlayCounts {
public:
    explicit PlayCounts(Database& database) : m_database(database) {}

    // Writes new signs, slots and files at once but only gathers the counts, so it needs the
    // caller's transaction and a Write at the end. It must not be called again after an error: the
    // name has been entered with key 0 by then and would pass for known.
    Error Add(const LogEntry& entry) {
        int64_t slot = 0;
        Sign* sign = nullptr;
        File* file = nullptr;
        Error error = FindSign(entry.sign, sign);
        if (!error) error = FindTimeSlot(*sign, entry.time, slot);
        if (!error) error = FindFile(entry.file, file);
        if (error) return error;
        const std::string moment = MomentText(entry.time);
        file->lastUsed = moment;
        // The day is part of the key, the time isn't: plays at 08:00:00 and 23:59:59 with the same
        // duration share a count. The moment of the first one becomes the date of the row.
        Count& count = m_counts[{file->key, slot, entry.runTime, DateText(entry.time)}];
        if (count.plays++ == 0) count.first = moment;
        return 0;
    }

    Error Write(int64_t copy) {
        Error error = 0;
        for (const auto& [name, file] : m_files)
            if (!error)
                error = m_database.Run("UPDATE [File] SET [Last Used] = ? WHERE [FID] = ?", {file.lastUsed, file.key});
        for (const auto& [what, count] : m_counts)
            if (!error) error = WriteCount(KeysOf(copy), what, count);
        return error;
    }

private:
    struct Sign {
        int64_t key = 0;
        TimeSlots slots = {};
        int64_t unknownSlot = 0;
    };
    struct File {
        int64_t key = 0;
        std::string lastUsed = {};
    };
    struct Count {
        int64_t plays = 0;
        std::string first = {};
    };
    using What = std::tuple<int64_t, int64_t, int64_t, std::string>;  // file, slot, duration, day

    Error FindSign(const std::string& name, Sign*& sign) {
        const auto [found, isNew] = m_signs.try_emplace(name);
        sign = &found->second;
        if (!isNew) return 0;
        RecordSet signs(m_database);
        const Error error = FindOrAdd(signs, "Sign", "Sign Name", name, "SID", KeyOf(name));
        sign->key = signs.GetNumber("SID");
        return error ? error : sign->slots.Read(m_database, sign->key);
    }

    Error FindTimeSlot(Sign& sign, const std::tm& time, int64_t& key) {
        Error error = 0;
        key = sign.slots.At(time);
        if (!key && !sign.unknownSlot) error = FindUnknownSlot(sign);
        if (!key) key = sign.unknownSlot;
        return error;
    }

    Error FindUnknownSlot(Sign& sign) {
        RecordSet slots(m_database);
        Error error =
            slots.Open("Time Slot", "[SID] = ? AND NOT [Active] AND [Rate Code] = ?", {sign.key, kUnknownRateCode});
        if (!error && slots.AtEnd()) {
            slots.AddNew();
            // Made of code and sign, "UNKNOWN3" for sign 3, so that copies which add this slot
            // separately give it the same key.
            slots.Set("TID", KeyOf(kUnknownRateCode + std::to_string(sign.key)));
            slots.Set("SID", sign.key);
            slots.Set("Rate Code", kUnknownRateCode);
            error = slots.Update();
            if (error == kErrorAlreadyExists) {  // people made another slot of it
                slots.Set("TID", NewKey());
                error = slots.Update();
            }
        }
        sign.unknownSlot = slots.GetNumber("TID");
        return error;
    }

    Error FindFile(const std::string& name, File*& file) {
        const auto [found, isNew] = m_files.try_emplace(name);
        file = &found->second;
        if (!isNew) return 0;
        RecordSet files(m_database);
        const Error error = FindOrAdd(files, "File", "Filename", name, "FID", KeyOf(name));
        file->key = files.GetNumber("FID");
        return error;
    }

    Error WriteCount(const Keys& keys, const What& what, const Count& count) {
        const auto& [file, slot, duration, day] = what;
        // Dates compare as texts: "1998-07-04 08:00:00" lies between "1998-07-04" and "1998-07-04
        // 23:59:59". The range of keys keeps these plays out of rows that other copies count in,
        // even when all else is the same.
        const Error error = m_database.Run(
            "UPDATE [Event] SET [Count] = [Count] + ? WHERE [EID] = (SELECT [EID] FROM [Event] WHERE [FID] = ? AND "
            "[TID] = ? AND [Duration] = ? AND [Date] BETWEEN ? AND ? AND [EID] BETWEEN ? AND ? LIMIT 1)",
            {count.plays, file, slot, duration, day, day + " 23:59:59", keys.first, keys.last});
        if (error || m_database.Changes()) return error;
        // Without a row in the range max gives NULL, and the first key becomes keys.first + 1.
        return m_database.Run(
            "INSERT INTO [Event] ([EID], [FID], [TID], [Duration], [Date], [Count]) SELECT coalesce(max([EID]), ?) + "
            "1, ?, ?, ?, ?, ? FROM [Event] WHERE [EID] BETWEEN ? AND ?",
            {keys.first, file, slot, duration, count.first, count.plays, keys.first, keys.last});
    }

    Database& m_database;
    std::map<std::string, Sign, LessNoCase> m_signs;
    std::map<std::string, File, LessNoCase> m_files;
    std::map<What, Count> m_counts;
};

Error CountedBy(Database& database, int64_t copy, int64_t& plays) {
    const Keys keys = KeysOf(copy);
    platform::Query sum(database,
                        Format("SELECT coalesce(sum([Count]), 0) FROM [Event] WHERE [EID] BETWEEN %lld AND %lld",
                               static_cast<long long>(keys.first), static_cast<long long>(keys.last)));
    if (sum.Next()) plays = platform::NumberOf(sum.Get(0));
    return sum.Failure();
}

// Those of `own`, if they are all there, else new ones.
Error FindOwnRows(Database& database, const std::string& day, OwnCounts& own) {
    int64_t plays = 0;
    Error error = CountedBy(database, own.number, plays);
    // With number 0 the process hasn't counted yet. A new day also calls for new rows, and so does
    // a sum that differs, say 12 plays remembered but 10 in the database.
    if (error || (own.number && own.day == day && own.plays == plays)) return error;
    // The number drawn may have plays already; then another is drawn. The new OwnCounts starts
    // with 0 plays, so its range must be empty.
    do {
        RecordSet copy(database);
        error = NumberAnew(database);
        if (!error) error = copy.Open("s_Replica");
        own = {copy.GetNumber("Number"), day};
        if (!error) error = CountedBy(database, own.number, plays);
    } while (!error && plays);
    return error;
}

Error CountPlays(Database& database, std::span<const LogEntry> entries, OwnCounts& own) {
    // Needs at least one entry. In a batch that goes over midnight the last day counts for `own`,
    // while WriteCount still parts the rows by day.
    Error error = FindOwnRows(database, DateText(entries.back().time), own);
    PlayCounts counts(database);
    for (const LogEntry& entry : entries)
        if (!error) error = counts.Add(entry);
    own.plays += static_cast<int64_t>(entries.size());
    return error ? error : counts.Write(own.number);
}

Error AddPlay(Database& database, const LogEntry& entry) {
    RecordSet signs(database), files(database);
    Error error = FindOrAdd(signs, "tblSign", "SignName", entry.sign, "", 0);
    if (!error) error = FindOrAdd(files, "tblFile", "FilePath", entry.file, "", 0);
    if (error) return error;
    files.Edit();
    files.Set("Last Used", MomentText(entry.time));
    if ((error = files.Update())) return error;
    return database.Run("INSERT INTO [tblEvent] ([FileID], [SignID], [Duration], [StartTime]) VALUES (?, ?, ?, ?)",
                        {files.Get("FileID"), signs.Get("SignID"), int64_t{entry.runTime}, MomentText(entry.time)});
}

// At the edge of a damaged place a row may have its beginning only. Its last columns tell: the date of plays, which a
// bill would show, and by what the row is known in other copies of the database. Those have it whole, and theirs holds.
void TendHalfRows(Database& database) {
    // SQLite's datetime gives NULL for a text that is no date.
    std::ignore = database.Run("DELETE FROM [Event] WHERE datetime([Date]) IS NULL");
    // An id with a character outside of printable ASCII is a damaged one; char(0) is looked for
    // separately, as GLOB reads no further than that. Failures are passed over, since the repair
    // itself has succeeded by then.
    for (const LogTable& table : LogTables())
        if (table.isEdited)
            std::ignore =
                database.Run(Format("UPDATE [%s] SET [s_Generation] = -1, [s_GUID] = hex(randomblob(16)) WHERE "
                                    "[s_GUID] GLOB '*[^ -~]*' OR instr([s_GUID], char(0))",
                                    table.name));
}

}  // namespace

Error OpenRunTimeLog(Database& database, RunLog log, std::string_view path) {
    Error error = database.Open(path, DbOpen::Create);
    if (!error && log == RunLog::Counts) error = MakeLogTables(database);
    if (!error && log == RunLog::Plays) {
        if (database.Tables().empty()) error = MakePlayTables(database);
        for (const char* sql : kPlayIndexes)  // which files of former years lack
            if (!error) error = database.Run(sql);
    }
    if (error) database.Close();
    return error;
}

Error RepairRunTimeLog(std::string_view path, platform::RepairReport& report) {
    // Any name but that of the log of plays is taken for a database of counts, as replicas have
    // names of their own.
    const bool hasPlays = EqualNoCase(platform::FileName(path), RunLogFileName(RunLog::Plays));
    std::string empty;
    // A new, empty database shows RepairDatabase which tables belong there. The end of the block
    // closes it before it is used, and it is deleted whether the repair succeeds or not.
    Error error = platform::MakeTempFile("new", empty, platform::FolderOf(path));
    if (error) return error;
    {
        Database database;
        error = OpenRunTimeLog(database, hasPlays ? RunLog::Plays : RunLog::Counts, empty);
    }
    if (!error) error = platform::RepairDatabase(path, report, empty);
    std::ignore = platform::Delete(empty);
    Database mended;
    if (!error && !hasPlays && !report.damagedFile.empty() && !mended.Open(path, DbOpen::ReadWrite))
        TendHalfRows(mended);
    return error;
}

bool ValidateDatabase(const Database& database) {
    std::vector<std::string> names = database.Tables();
    std::erase_if(names, [](const std::string& name) { return platform::StartsWithNoCase(name, "s_"); });
    std::ranges::sort(names, LessNoCase());
    const auto isSame = [](const std::string& name, const LogTable& table) { return EqualNoCase(name, table.name); };
    // Tables that sort after those of the log are cut off and don't matter, while one that sorts
    // in between makes the comparison fail. LogTables() has to be in the same order. Without
    // tables the answer is true.
    names.resize(std::min(names.size(), LogTables().size()));
    return std::equal(names.begin(), names.end(), LogTables().begin(), isSame);
}

Error WriteLogEntries(Database& database, RunLog log, std::span<const LogEntry> entries, OwnCounts& own) {
    if (entries.empty()) return 0;
    Error error = database.Begin();
    if (error) return error;
    // Counting works on a copy: after a rollback the caller's sum must still be the one in the
    // database, or FindOwnRows would start new rows the next time.
    OwnCounts counted = own;
    if (log == RunLog::Counts) error = CountPlays(database, entries, counted);
    for (const LogEntry& entry : entries)
        if (!error && log == RunLog::Plays) error = AddPlay(database, entry);
    if (!error) error = database.Commit();
    if (error)
        database.Rollback();
    else
        own = counted;
    return error;
}

// Upper case makes "New" and "NEW" one key. The result has 48 bits and is odd, thus positive and
// never 0, which FindOrAdd takes for no key. With another formula a name would no longer get the
// key that it has in existing databases.
int64_t KeyOf(std::string_view name) {
    uint64_t hash = 14695981039346656037u;
    for (const char c : name) hash = (hash ^ static_cast<uint8_t>(platform::UpperChar(c))) * 1099511628211u;
    return static_cast<int64_t>((hash ^ hash >> 48) & 0xFFFFFFFFFFFF) | 1;
}

int64_t NewKey() {
    using namespace std::chrono;
    // Where the clock is years behind, keys of other copies and of former processes must not come again.
    static std::atomic<int64_t> last = int64_t{std::random_device{}()} << 8;
    static thread_local std::minstd_rand random(std::random_device{}());
    const auto age = duration_cast<milliseconds>(system_clock::now() - sys_days(2020y / January / 1)).count();
    // Ten keys for a millisecond, one of them picked at random: 1000 ms give 10000 to 10009. When
    // that isn't above the last key, as with a clock set back, the last one plus 1 is taken, so
    // keys grow within the process. If another thread was quicker, compare_exchange_weak puts its
    // key into `former` and the loop tries again.
    int64_t former = last, key;
    do key = std::max(int64_t{age} * 10 + static_cast<int64_t>(random() % 10), former + 1);
    while (!last.compare_exchange_weak(former, key));
    return key;
}
