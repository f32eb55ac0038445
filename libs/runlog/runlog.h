// The run-time log: what the signs of a computer have played. It is two databases in the data folder.
//
//   LXRTL.mdb     plays counted by file, time slot and day, and what is needed to bill them:
//     [Customer]   Cust Acct, Cust Name, Address Line 1, Address Line 2, City, State, ZIP
//     [Event]      EID, FID, TID, Count, Duration, Date
//     [File]       FID, Filename, Cust Acct (0 for nobody), Last Used
//     [Rates]      RID, Cust Acct, Rate Code, Price for one play
//     [Sign]       SID, Sign Name
//     [Time Slot]  TID, SID, Start, End, Sun … Sat, Rate Code, Active
//   LXRTLEvt.mdb  a row for each play:
//     [tblSign]    SignID, SignName
//     [tblFile]    FileID, FilePath, Last Used
//     [tblEvent]   EventID, FileID, SignID, Duration, StartTime
//
// Dates are local and stored as texts, "1998-07-04 21:05:00"; Start and End are times of day, "21:05:00". Yes and no
// are 1 and 0. Durations are the run time of one pass, in milliseconds.
//
// The first database can be kept in several copies that are made alike now and then; see replicas.h.
#pragma once

#include <array>
#include <cstdint>
#include <ctime>
#include <span>
#include <string>
#include <string_view>

#include "platform/store/record_set.h"
#include "platform/store/repair.h"

enum class RunLog { Counts, Plays };

inline constexpr std::string_view RunLogFileName(RunLog log) {
    return log == RunLog::Counts ? "LXRTL.mdb" : "LXRTLEvt.mdb";
}

// The rate code of the slot, never active, that counts the plays outside of all active ones.
inline constexpr char kUnknownRateCode[] = "UNKNOWN";

// The columns of a time slot's days, from Sunday on.
inline constexpr std::array<const char*, 7> kLogDays = {"Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"};

struct LogEntry {
    std::string sign;
    std::string file;
    uint32_t runTime = 0;
    std::tm time{};  // when it ended
};

// Opens a database of the log, and makes it when it is missing. One of an earlier version is brought up to date.
platform::Error OpenRunTimeLog(platform::Database& database, RunLog log, std::string_view path);

// As platform::RepairDatabase, and also where the log can't tell any more what tables it has. By its file name it is
// known which of the two it is.
platform::Error RepairRunTimeLog(std::string_view path, platform::RepairReport& report);

// Whether its tables are those of the database of counts, as far as it has any.
bool ValidateDatabase(const platform::Database& database);

// The rows of [Event] in which a service counts its plays of a day. Nobody else ever does, and the service goes on with
// new ones as soon as a play is missing there: the database is another one then, has come back from a copy, or was
// mended or purged. So of two copies of a row the one with more plays has all of the other.
struct OwnCounts {
    int64_t number = 0;  // of the copy that the database is since then
    std::string day;
    int64_t plays = 0;
};

// Writes all of them or, when it fails, none. Whoever logs on and on keeps `own` for as long as the process runs.
platform::Error WriteLogEntries(platform::Database& database, RunLog log, std::span<const LogEntry> entries,
                                OwnCounts& own);

// Keys of signs and files are made of their names, so that copies of the database which get to know them apart agree.
int64_t KeyOf(std::string_view name);
// For what people add. It grows with the time: counted keys would be the same in two copies.
int64_t NewKey();

// Deletes what was played before the same day so many months ago, and gives the room back. Nothing is deleted when that
// month has no such day, nor with 0 months. Plays that are more than a year older than all that stays wait until more
// has grown old: the clock may be wrong.
platform::Error PurgeRunTimeLog(platform::Database& database, RunLog log, const std::tm& today, uint32_t months);
