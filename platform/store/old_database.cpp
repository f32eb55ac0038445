#include "platform/store/old_database.h"

#include <algorithm>
#include <array>
#include <filesystem>
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include <poll.h>
#include <signal.h>
#include <sqlite3.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include "platform/base/descriptor.h"
#include "platform/base/spawn.h"
#include "platform/base/text.h"
#include "platform/files/native.h"
#include "platform/files/path.h"
#include "platform/store/database.h"

namespace platform {
namespace {

constexpr int kLongestSilence = 30'000;      // milliseconds
constexpr size_t kLongestLine = 256u << 20;  // a row has its texts in it
constexpr uint64_t kMostOfFile = 200;        // times its size: damaged ones can lead round and round
constexpr rlim_t kMostMemory = 1u << 30;

// The name by which the tools find the file that they are given: the one that is open here, whatever lies at its path.
constexpr int kGivenFile = 3;
constexpr char kGivenName[] = "/dev/fd/3";

using TakeLine = std::function<Error(std::string_view line)>;

// Hands on what the tool answers, which may be many times as large as the memory. 13 when it fails.
Error Ask(const File& file, std::vector<std::string> command, const TakeLine& take) {
    int ends[2];
    if (pipe2(ends, O_CLOEXEC)) return ErrorFromErrno(errno);
    const OwnedFd out(ends[0]);
    OwnedFd in(ends[1]);

    pid_t tool;
    std::vector<std::string> environment = {"LC_ALL=C.UTF-8", "MDB_JET3_CHARSET=CP1252"};
    if (Spawn(std::move(command), {{*in, STDOUT_FILENO}, {file.Descriptor(), kGivenFile}}, tool,
              std::move(environment)))
        return kErrorInvalidData;
    const rlimit memory{kMostMemory, kMostMemory};
    prlimit(tool, RLIMIT_AS, &memory, nullptr);
    in.Close();

    Error error = 0;
    std::string lines;
    std::array<char, 1 << 16> part;
    ssize_t got = -1;
    for (uint64_t left = file.Size() * kMostOfFile; !error && lines.size() <= kLongestLine;) {
        pollfd wait{*out, POLLIN, 0};
        if (poll(&wait, 1, kLongestSilence) <= 0) break;
        got = read(*out, part.data(), part.size());
        if (got <= 0 || static_cast<uint64_t>(got) > left) break;
        left -= static_cast<uint64_t>(got);
        const std::string_view more(part.data(), static_cast<size_t>(got));
        const size_t end = more.rfind('\n');
        lines += more.substr(0, end);
        if (end == more.npos) continue;
        for (std::string_view line : SplitLines(lines))
            if (!error) error = take(line);
        lines = more.substr(end + 1);
    }
    if (got != 0) kill(tool, SIGKILL);
    int result = -1;
    while (waitpid(tool, &result, 0) < 0 && errno == EINTR) {
    }
    if (error) return error;
    return got != 0 || result != 0 ? kErrorInvalidData : lines.empty() ? Error() : take(lines);
}

struct Column {
    std::string name;
    std::string type;  // "int", "varchar (20)", "datetime"
};
struct Table {
    std::string utf8Name;
    std::vector<Column> columns;
};

// The tools describe tables as one of the databases that they know wants it:
//
//     CREATE TABLE `Sign`
//      (
//      `SignID`    int not null auto_increment unique,
//      `Name`      varchar (50),
Error ReadTables(const File& file, std::vector<Table>& tables) {
    const auto take = [&](std::string_view line) {
        const size_t first = line.find('`'), last = line.rfind('`');
        if (first == last) return Error();
        const std::string name(line.substr(first + 1, last - first - 1));
        if (line.starts_with("CREATE TABLE")) {
            tables.push_back({name, {}});
        } else if (!tables.empty() && Trim(line.substr(0, first)).empty()) {
            tables.back().columns.push_back({FromUtf8(name), std::string(Trim(line.substr(last + 1)))});
        }
        return Error();
    };
    return Ask(
        file,
        {"mdb-schema", "--no-indexes", "--no-relations", "--no-default-values", "--no-comments", kGivenName, "mysql"},
        take);
}

// The first word of the tools' types says enough: SQLite goes by "int", "char", "text", "blob" and "float" in it.
std::string TypeOf(const Column& column) {
    if (column.type.find("auto_increment") != std::string::npos) return "INTEGER PRIMARY KEY AUTOINCREMENT";
    if (column.type.starts_with("date")) return "TEXT";  // in the order of the indexes for them
    const auto end = std::ranges::find_if_not(column.type, [](char c) { return c >= 'a' && c <= 'z'; });
    return std::string(column.type.begin(), end) + " COLLATE FOLDED";
}

// The old engine keeps moments alone: a time of day lies on its day 0, a date has midnight.
std::string_view MomentText(std::string_view moment) {
    constexpr std::string_view kNoDate = "1899-12-30 ", kNoTime = " 00:00:00";
    if (moment.starts_with(kNoDate)) return moment.substr(kNoDate.size());
    return moment.ends_with(kNoTime) ? moment.substr(0, moment.size() - kNoTime.size()) : moment;
}

// Each line has the cells of a row by the names of their columns. Empty texts are left out as missing values are, and
// far more common.
Error AddRows(SqlFile& database, const Table& table, const File& file) {
    std::string insert = "INSERT INTO " + QuotedName(FromUtf8(table.utf8Name)) + " VALUES (";
    for (size_t i = 0; i < table.columns.size(); ++i) insert += i ? ", ?" : "?";
    insert += ")";
    const auto add = [&](std::string_view line) {
        if (Trim(line).empty()) return Error();
        SqlRows row = database.Run(insert);
        for (int parameter = 0; const Column& column : table.columns) {
            ++parameter;
            if (column.type.find("char") != std::string::npos) row.Bind(parameter, std::string_view());
        }
        SqlRows cells = database.Run("SELECT key, atom FROM json_each(?)", FromUtf8(line));
        while (cells.Next()) {
            const auto column = std::ranges::find(table.columns, cells.Text(0), &Column::name);
            if (column == table.columns.end()) continue;
            const int parameter = static_cast<int>(column - table.columns.begin()) + 1;
            const bool isMoment = column->type.starts_with("date");
            if (cells.Type(1) == SQLITE_INTEGER) row.Bind(parameter, cells.Number(1));
            if (cells.Type(1) == SQLITE_FLOAT) row.Bind(parameter, cells.Real(1));
            if (cells.Type(1) == SQLITE_TEXT)
                row.Bind(parameter, isMoment ? MomentText(cells.Text(1)) : std::string_view(cells.Text(1)));
        }
        const Error error = cells.Failure();
        return error ? error : row.Finish();
    };
    return Ask(file, {"mdb-json", "-D", "%Y-%m-%d", "-T", "%Y-%m-%d %H:%M:%S", "--", kGivenName, table.utf8Name}, add);
}

}  // namespace

bool IsOldDatabase(const File& file) {
    constexpr std::string_view kMark("\0\1\0\0Standard ", 13);  // "Jet DB", or "ACE DB" of its last years
    std::array<char, kMark.size()> start;
    return pread(file.Descriptor(), start.data(), start.size(), 0) == std::ssize(start) &&
           std::string_view(start.data(), start.size()) == kMark;
}

Error ReadOldDatabase(const File& file, SqlFile& database) {
    std::vector<Table> tables;
    if (const Error error = ReadTables(file, tables)) return error;
    Error error = database.Run("BEGIN").Finish();
    for (const Table& table : tables) {
        if (table.columns.empty()) continue;
        std::string columns;
        for (const Column& column : table.columns)
            columns.append(columns.empty() ? "" : ", ").append(QuotedName(column.name)).append(" " + TypeOf(column));
        const std::string make = "CREATE TABLE " + QuotedName(FromUtf8(table.utf8Name)) + " (" + columns + ")";
        if (!error) error = database.Run(make).Finish();
        if (!error) error = AddRows(database, table, file);
        if (error) return error;
    }
    return error ? error : database.Run("COMMIT").Finish();
}

Error ReplaceOldDatabase(std::string_view path) {
    File old;
    Error error = old.Open(path, Access::ReadWrite, Share::None);
    if (error || !IsOldDatabase(old)) return error;  // or somebody else was quicker
    std::string kept = std::string(path) + ".old", fresh;
    for (int i = 2; Exists(kept); ++i) kept = std::string(path) + ".old" + std::to_string(i);
    error = MakeTempFile("new", fresh, FolderOf(path));
    if (error) return error;
    {
        SqlFile database;
        error = database.OpenStored(fresh, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
        if (!error) error = ReadOldDatabase(old, database);
    }
    if (!error) error = WriteWhole(kept, [&](File& to) { return CopyAll(old.Descriptor(), to.Descriptor()); });
    if (!error) {
        error = Replace(fresh, old);
        if (error) std::ignore = Delete(kept);  // whoever tries again and again would fill the disk
    }
    if (error) std::ignore = Delete(fresh);
    return error;
}

}  // namespace platform
