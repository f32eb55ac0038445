// A year of 24 signs, five million plays: how long it takes to write, and to open and bill it as the run-time log tool
// does, beside a bare SQLite that runs the same query.
#include <cstdio>
#include <cstdlib>
#include <string>
#include <vector>

#include <benchmark/benchmark.h>
#include <sqlite3.h>
#include <strings.h>

#include "apps/runlog/report.h"
#include "apps/runlog/report_pages.h"
#include "bench/timing.h"
#include "libs/runlog/runlog.h"
#include "platform/base/text.h"
#include "platform/testing/test_root.h"

namespace {

using platform::Database;
using platform::DbOpen;
using platform::Format;

constexpr char kLog[] = "C:\\LXRTL.mdb";
constexpr int kDays = 365, kSigns = 24, kPlaysADay = 571, kCustomers = 60, kFiles = 600, kFilesAtATime = 50;

void Must(bool isTrue, const Database& database) {
    if (isTrue) return;
    std::fprintf(stderr, "%s\n", database.Message().c_str());
    std::exit(1);
}

// What a sign shows changes each month. Every play counts at one of three rates, which each customer has.
std::vector<LogEntry> PlaysOfDay(int day) {
    std::vector<LogEntry> plays;
    for (int i = 0; i < kPlaysADay; ++i) {
        const int second = static_cast<int>(86400LL * i / kPlaysADay);
        std::tm time{};
        time.tm_year = 126, time.tm_mday = day + 1, time.tm_hour = 12;
        mktime(&time);
        time.tm_hour = second / 3600, time.tm_min = second / 60 % 60, time.tm_sec = second % 60;
        for (int sign = 0; sign < kSigns; ++sign) {
            const int file = (time.tm_mon * kFilesAtATime + i % kFilesAtATime) % kFiles;
            plays.push_back({Format("Sign%d", sign), Format("C:\\Data\\Default.Lib\\Spot%d.SQX", file), 8000, time});
        }
    }
    return plays;
}

void MakeYear() {
    Database log;
    OwnCounts own;
    Must(!OpenRunTimeLog(log, RunLog::Counts, kLog), log);
    const LogEntry first = PlaysOfDay(0)[0];
    std::vector<LogEntry> one(kSigns, first);
    for (int sign = 0; sign < kSigns; ++sign) one[sign].sign = Format("Sign%d", sign);
    Must(!WriteLogEntries(log, RunLog::Counts, one, own), log);
    for (const auto& [rate, start, end] : {std::array{"DAY", "06:00:00", "16:00:00"},
                                           {"EVENING", "16:00:00", "23:00:00"},
                                           {"NIGHT", "23:00:00", "06:00:00"}}) {
        Must(!log.Run("INSERT INTO [Time Slot] ([SID], [Rate Code], [Start], [End], [Sun], [Mon], [Tue], [Wed], [Thu], "
                      "[Fri], [Sat], [Active]) SELECT [SID], ?, ?, ?, 1, 1, 1, 1, 1, 1, 1, 1 FROM [Sign]",
                      {rate, start, end}),
             log);
        for (int customer = 1; customer <= kCustomers; ++customer)
            Must(!log.Run("INSERT INTO [Rates] ([Cust Acct], [Rate Code], [Price]) VALUES (?, ?, 0.35)",
                          {customer, rate}),
                 log);
    }
    for (int customer = 1; customer <= kCustomers; ++customer)
        Must(!log.Run("INSERT INTO [Customer] ([Cust Acct], [Cust Name]) VALUES (?, ?)",
                      {customer, Format("Customer %d", customer)}),
             log);
    const double took = Seconds([&] {
        for (int day = 0; day < kDays; ++day) Must(!WriteLogEntries(log, RunLog::Counts, PlaysOfDay(day), own), log);
    });
    Must(!log.Run("UPDATE [File] SET [Cust Acct] = [FID] % ? + 1", {kCustomers}), log);
    std::printf("%d plays written in %.1f s\n", kDays * kSigns * kPlaysADay, took);
}

int CompareFolded(void*, int sizeA, const void* a, int sizeB, const void* b) {
    const int order = strncasecmp(static_cast<const char*>(a), static_cast<const char*>(b), std::min(sizeA, sizeB));
    return order ? order : sizeA - sizeB;
}

int64_t BareQuery(const std::filesystem::path& file, const std::string& sql) {
    sqlite3* database;
    sqlite3_stmt* rows;
    sqlite3_open(file.c_str(), &database);
    sqlite3_create_collation(database, "FOLDED", SQLITE_UTF8, nullptr, CompareFolded);
    if (sqlite3_prepare_v2(database, sql.c_str(), -1, &rows, nullptr)) std::abort();
    int64_t count = 0;
    while (sqlite3_step(rows) == SQLITE_ROW) ++count;
    sqlite3_finalize(rows);
    sqlite3_close(database);
    return count;
}

// As the tool does it, up to the pages.
int64_t OpenAndBill(const runlog::Report& report) {
    Database log;
    Must(!log.Open(kLog, DbOpen::Read) && ValidateDatabase(log), log);
    Must(!OpenRunTimeLog(log, RunLog::Counts, kLog), log);
    log.SetWatch([] { return true; });
    runlog::ReportResult result = runlog::RunReport(log, report);
    Must(result.failure.empty(), log);
    int64_t rows = 0;
    for (const runlog::ReportGroup& group : result.groups) rows += std::ssize(group.rows);
    benchmark::DoNotOptimize(runlog::ReportPages(report, std::move(result.groups)));
    return rows;
}

void BillAYear(benchmark::State& state) {
    const platform::TestRoot root;
    MakeYear();
    runlog::MakeBillingReport("C:");
    const auto report = runlog::ReadReport("C:\\lxrtl.rpt");
    const std::filesystem::path file = root.Folder() / "drive_c" / "LXRTL.mdb";
    int64_t billed = 0, bare = 0;
    const TimesInTurns times = MeasureInTurns(
        state, [&] { billed = OpenAndBill(*report); }, [&] { bare = BareQuery(file, report->query); });
    if (billed != bare) state.SkipWithError("the bills lack rows");
    state.counters["rows"] = static_cast<double>(billed);
    state.counters["x_bare_query"] = times.work / times.yardstick;
    state.counters["MB"] = static_cast<double>(std::filesystem::file_size(file)) / 1e6;
}
BENCHMARK(BillAYear)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(5);

}  // namespace
