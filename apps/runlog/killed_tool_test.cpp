/*
 * Checks that killing the tool at odd moments loses no data. One process logs plays without a
 * break, while a second one adds customers, copies, synchronizes and repairs the same database and
 * is killed twenty times. Both count their successes in shared memory, which outlives the killed
 * processes. At the end these counts are compared with the sums in the log and, after a last
 * synchronization, in the replica.
 */
#include <atomic>

#include <gmock/gmock.h>
#include <sys/mman.h>

#include "apps/runlog/rtl_set.h"
#include "libs/datafile/registry.h"
#include "libs/runlog/replicas.h"
#include "libs/runlog/runlog.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/store/repair.h"
#include "platform/testing/other_process.h"
#include "platform/testing/test_root.h"
#include "platform/time/clock.h"
#include "services/sign/events.h"
#include "services/sign/schedule/play_log.h"

namespace runlog {
namespace {

using namespace platform;

constexpr char kLog[] = "C:\\Data\\LXRTL.mdb", kReplica[] = "C:\\Replica.mdb";

// Lies in a shared mapping without being constructed: the zero bytes of the fresh memory are the
// starting counts.
struct Seen {
    std::atomic<int> plays, customers;
    std::atomic<int> done[4];  // how often each of the tool's works succeeded
    std::atomic<bool> isOver;
};

int LogPlays(Seen& seen) {
    signservice::SignEventLog events;
    signservice::PlayLog log(events);
    log.Start(0);
    OtherProcess::LetGoOn();
    while (!seen.isOver) {
        log.AddLogEntry("Main", "C:\\A.SQX", 5000);
        ++seen.plays;
        Sleep(1);
    }
    return log.Stop(kForever) ? 0 : 1;
}

int EditAndMaintain(Seen& seen) {
    OtherProcess::LetGoOn();
    // There is no way out of this loop but the kill. A failed opening is simply tried again.
    for (;;) {
        Database log;
        if (log.Open(kLog, DbOpen::ReadWrite)) continue;
        CLxRTLSet customers(log, EditorKind::Customers);
        const bool isKept = !customers.Open() && !customers.Add() && !customers.SaveRecord({{"Cust Name", "Ann"}});
        // Counted after the save, so a kill in between leaves a customer in the table that the
        // count lacks.
        if (isKept) ++seen.customers, ++seen.done[0];
        if (!log.CopyTo("C:\\Small.mdb", true)) ++seen.done[1];
        if (!Synchronize(log, kReplica)) ++seen.done[2];
        log.Close();
        if (!RepairDatabase(kLog)) ++seen.done[3];
    }
}

int64_t Sum(const char* path, const char* table, const char* column) {
    Database log;
    EXPECT_EQ(log.Open(path, DbOpen::ReadWrite), 0u) << log.Message();
    EXPECT_EQ(log.Check(), 0u) << path;
    RecordSet rows(log);
    EXPECT_EQ(rows.Open(table), 0u);
    int64_t sum = 0;
    // Without a column this counts the rows that have a customer name. A row that was added but
    // not filled in before a kill adds 0.
    for (; !rows.AtEnd(); rows.MoveNext()) sum += column ? rows.GetNumber(column) : !rows.GetText("Cust Name").empty();
    return sum;
}

// Signs go on logging while the tool works, and however often it is killed.
TEST(KilledTool, LosesNoPlayAndNoCustomer) {
    TestRoot root;
    ASSERT_TRUE(CLxRegistry::SetFileLocations("C:\\Data", "C:\\Data"));
    ASSERT_EQ(MakeFolder("C:\\Data"), 0u);
    {
        Database log;
        ASSERT_EQ(OpenRunTimeLog(log, RunLog::Counts, kLog), 0u);
        ASSERT_EQ(MakeReplica(log, kReplica), 0u);
    }
    // Mapped before the processes start, so that all of them write to the same memory.
    auto* seen =
        static_cast<Seen*>(mmap(nullptr, sizeof(Seen), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    ASSERT_NE(seen, MAP_FAILED);
    OtherProcess service([&] { return LogPlays(*seen); });
    for (int i = 0; i < 20; ++i) {
        // In a thread without windows, which doesn't ask first whether folders answer: it has little time.
        OtherProcess tool([&] {
            Thread("tool", [&] { EditAndMaintain(*seen); }).Join();
            return 0;
        });
        // The waits grow from 60 to 193 ms, so the kills hit different steps of the work.
        Sleep(60 + 7 * i);
        tool.Kill();
    }
    seen->isOver = true;
    EXPECT_EQ(service.Result(), 0);
    // A work that didn't succeed once would leave the test without proof for it.
    for (const auto& done : seen->done) EXPECT_GT(done, 0) << "work " << &done - seen->done;

    EXPECT_EQ(Sum(kLog, "Event", "Count"), seen->plays);
    const int64_t customers = Sum(kLog, "Customer", nullptr);
    EXPECT_GE(customers, seen->customers);  // one may be saved that nobody heard of any more
    Database log;
    ASSERT_EQ(log.Open(kLog, DbOpen::ReadWrite), 0u);
    // The last kill may have left the replica behind, so it is brought up to date before the sums
    // are compared.
    ASSERT_EQ(Synchronize(log, kReplica), 0u) << log.Message();
    log.Close();
    EXPECT_EQ(Sum(kReplica, "Event", "Count"), seen->plays);
    EXPECT_EQ(Sum(kReplica, "Customer", nullptr), customers);
    munmap(seen, sizeof(Seen));
}

}  // namespace
}  // namespace runlog
