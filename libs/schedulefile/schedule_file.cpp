#include "libs/schedulefile/schedule_file.h"

#include "platform/files/file.h"
#include "platform/store/record_set.h"

using platform::Database;
using platform::DbOpen;
using platform::DbValue;
using platform::Error;

namespace {

constexpr char kTable[] = "[LxSched]";

struct Column {
    const char* name;
    size_t size;  // of the longest text
};
constexpr std::array<Column, kScheduleColumns> kColumns = {{{"Index", 5},
                                                            {"EventType", 6},
                                                            {"Event", 255},
                                                            {"StartTime", 10},
                                                            {"StopTime", 10},
                                                            {"FirstDate", 12},
                                                            {"LastDate", 12},
                                                            {"Sunday", 4},
                                                            {"Monday", 4},
                                                            {"Tuesday", 4},
                                                            {"Wednesday", 4},
                                                            {"Thursday", 4},
                                                            {"Friday", 4},
                                                            {"Saturday", 4},
                                                            {"Rot", 6}}};
constexpr size_t kMostRows = 99'999;          // that can be numbered
constexpr uint64_t kLargestFile = 256 << 20;  // of as many, whatever their texts

// The command with a text for each column behind it: "… ([Index], [EventType], …)".
template <class Text>
std::string ForAllColumns(std::string sql, Text text) {
    for (const Column& column : kColumns) sql.append(&column == &kColumns[0] ? " (" : ", ").append(text(column));
    return sql + ")";
}

Error MakeTable(Database& database) {
    return database.Run(ForAllColumns(std::string("CREATE TABLE ") + kTable, [](const Column& column) {
        return "[" + std::string(column.name) + "] TEXT (" + std::to_string(column.size) + ")";
    }));
}

// An empty set of rows tells whether there is such a table.
Error CheckTable(Database& database) {
    platform::RecordSet none(database);
    const Error error = none.Open(kTable, "0 = 1");
    const bool isSchedule = !error && none.Columns().size() >= kScheduleColumns;
    return isSchedule || error == platform::kErrorSharingViolation ? error : platform::kErrorInvalidData;
}

Error ReplaceRows(Database& database, const std::vector<ScheduleRow>& rows) {
    Error error = database.Begin();
    if (!error) error = database.Tables().empty() ? MakeTable(database) : CheckTable(database);
    if (!error) error = database.Run(std::string("DELETE FROM ") + kTable);
    const std::string insert =
        ForAllColumns(ForAllColumns(std::string("INSERT INTO ") + kTable,
                                    [](const Column& column) { return "[" + std::string(column.name) + "]"; }) +
                          " VALUES",
                      [](const Column&) { return "?"; });
    for (size_t i = 0; i < rows.size() && !error; ++i) {
        std::vector<DbValue> values(rows[i].begin(), rows[i].end());
        values[kScheduleIndex] = std::to_string(i + 1);
        for (size_t column = 0; column < kScheduleColumns; ++column)
            if (std::get<std::string>(values[column]).size() > kColumns[column].size)
                return platform::kErrorInvalidParameter;
        error = database.Run(insert, values);
    }
    return error ? error : database.Commit();
}

}  // namespace

Error LoadSchedule(std::string_view path, std::vector<ScheduleRow>& rows) {
    rows.clear();
    platform::FileInfo file;
    Error error = platform::GetInfo(path, file);
    if (!error && file.size > kLargestFile) error = platform::kErrorInvalidData;
    Database database;
    if (!error) error = database.Open(path, DbOpen::Read);
    if (!error) error = database.Run("BEGIN");  // whoever saves it waits: all events are of one schedule
    if (!error) error = CheckTable(database);
    if (!error) error = database.Check();  // of a file that is still being copied some events can be read, too
    if (error) return error;

    platform::RecordSet events(database);
    error = events.Open(kTable);
    if (!error && events.Count() > kMostRows) error = platform::kErrorInvalidData;
    if (error) return error;
    rows.reserve(events.Count());
    for (; !events.AtEnd(); events.MoveNext()) {
        ScheduleRow& row = rows.emplace_back();
        for (size_t column = 0; column < kScheduleColumns; ++column) {
            const char* name = kColumns[column].name;
            row[column] = events.Get(name) == DbValue() ? "NULL" : events.GetText(name);
        }
    }
    return events.Failure();
}

Error SaveSchedule(std::string_view path, const std::vector<ScheduleRow>& rows) {
    // In a copy, which then takes its place: some shares tell nobody who is at work with a database, and whoever reads
    // it on the other computer meanwhile would undo the change.
    std::string next, bytes;
    Database database;
    Error error = platform::MakeTempFile("Lx", next);
    if (!error) error = database.Open(path, DbOpen::ReadWrite);  // keeps one of former years beside it
    database.Close();
    if (!error) error = platform::Copy(path, next, true);
    if (error == platform::kErrorFileNotFound) error = 0;  // it is new
    if (!error) error = database.Open(next, DbOpen::Create);
    if (!error) error = ReplaceRows(database, rows);
    database.Close();
    if (!error) error = platform::ReadWhole(next, bytes);
    if (!error) error = platform::WriteWhole(path, bytes);
    std::ignore = platform::Delete(next);
    return error;
}
