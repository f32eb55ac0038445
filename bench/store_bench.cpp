// Settings read by their full path: alone, and while another process writes the very value that is read. Each read is
// held against the last write that had returned before it.
#include <atomic>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <thread>
#include <unordered_map>
#include <vector>

#include <benchmark/benchmark.h>
#include <sqlite3.h>
#include <sys/mman.h>

#include "platform/base/text.h"
#include "platform/store/settings.h"
#include "platform/store/settings_watch.h"
#include "platform/testing/other_process.h"
#include "platform/testing/test_root.h"

namespace platform {
namespace {

using Clock = std::chrono::steady_clock;

// Times reads, writes and change notices of the settings store, and sets the reads beside a hash
// table in memory and a bare SQLite table. main measures these two first and keeps them in
// globals, by which Report divides. Each benchmark then makes its own root and fills it with the
// same settings before it opens a key. Where another process writes, a shared counter tells the
// reader how far it has got, or the value itself carries the time of the write.
constexpr char kSigns[] = "Software\\Tavrion\\Orvid\\V5.0\\Signs";
// Has to be one of the signs 0 to 23 that FillSettings makes; BareRead also counts on the 7.
constexpr char kSign[] = "Software\\Tavrion\\Orvid\\V5.0\\Signs\\Sign7";
constexpr char kValue[] = "Value7";

double Microseconds(Clock::duration duration) {
    return std::chrono::duration<double, std::micro>(duration).count();
}

// A configuration of 24 signs.
void FillSettings() {
    std::string text = "REGEDIT4\n";
    for (int sign = 0; sign < 24; ++sign) {
        text += Format("[HKEY_LOCAL_MACHINE\\%s\\Sign%d]\n", kSigns, sign);
        for (int value = 0; value < 40; ++value) text += Format("\"Value%d\"=dword:00000000\n", value);
    }
    // Without the settings every figure would be meaningless, so the program ends here.
    if (ImportSettings(Hive::Machine, kSigns, text)) std::abort();
}

// A value found in a table in memory.
double MemoryRead() {
    std::unordered_map<std::string, uint32_t> table;
    for (int i = 0; i < 1000; ++i) table[Format("%s\\Sign%d\\%s", kSigns, i, kValue)] = i;
    std::string name = std::string(kSign) + "\\" + kValue;
    constexpr int kReads = 1'000'000;
    auto start = Clock::now();
    // Keeps the compiler from dropping a look-up whose result nobody uses. The name is among the
    // thousand, so find never gives the end.
    for (int i = 0; i < kReads; ++i) benchmark::DoNotOptimize(table.find(name)->second);
    return Microseconds(Clock::now() - start) / kReads;
}

// A prepared statement that reads one number by a key of the same length, with nobody else at the file.
double BareRead(const std::string& path) {
    sqlite3* file;
    sqlite3_open(path.c_str(), &file);
    // The open transaction takes in all inserts that follow; otherwise each of the thousand would
    // be committed by itself.
    sqlite3_exec(file, "PRAGMA journal_mode = WAL; CREATE TABLE t (k TEXT PRIMARY KEY, v) WITHOUT ROWID; BEGIN",
                 nullptr, nullptr, nullptr);
    for (int i = 0; i < 1000; ++i)
        sqlite3_exec(file, Format("INSERT INTO t VALUES ('%s\\Sign%d\\%s', %d)", kSigns, i, kValue, i).c_str(), nullptr,
                     nullptr, nullptr);
    sqlite3_exec(file, "COMMIT", nullptr, nullptr, nullptr);
    sqlite3_stmt* read;
    sqlite3_prepare_v2(file, "SELECT v FROM t WHERE k = ?", -1, &read, nullptr);
    std::string name = std::string(kSign) + "\\" + kValue;
    constexpr int kReads = 50'000;
    auto start = Clock::now();
    for (int i = 0; i < kReads; ++i) {
        // SQLITE_STATIC makes SQLite use the string where it is, without a copy, so the name has
        // to outlive the loop.
        sqlite3_bind_text(read, 1, name.data(), static_cast<int>(name.size()), SQLITE_STATIC);
        if (sqlite3_step(read) != SQLITE_ROW || sqlite3_column_int(read, 0) != 7) std::abort();
        // A statement that has been stepped takes no new binding until it is reset.
        sqlite3_reset(read);
    }
    double each = Microseconds(Clock::now() - start) / kReads;
    sqlite3_finalize(read);
    sqlite3_close(file);
    return each;
}

// Microseconds per read; both have to be set before the first Report.
double g_memoryRead, g_bareRead;

void Report(benchmark::State& state, Clock::duration took) {
    double each = Microseconds(took) / static_cast<double>(state.iterations());
    state.counters["us"] = each;
    state.counters["x_memory"] = each / g_memoryRead;
    state.counters["x_bare_sqlite"] = each / g_bareRead;
}

// The argument is the writer's pause in microseconds, -1 for no writer.
void ReadWhileWritten(benchmark::State& state) {
    TestRoot root;
    FillSettings();
    // A shared mapping made before the writer starts is seen by both processes. It comes filled
    // with zeros, so the count starts at 0, like the value in the settings.
    auto written = static_cast<std::atomic<uint32_t>*>(
        mmap(nullptr, 4096, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    auto pause = std::chrono::microseconds(state.range(0));
    OtherProcess writer([&] {
        if (pause.count() < 0) return 0;
        auto key = SettingsKey::Open(Hive::Machine, kSign);
        OtherProcess::LetGoOn();
        for (uint32_t i = 1;; ++i) {
            // The count follows only when the write has returned, so it never runs ahead of the
            // store.
            if (key->SetNumber(kValue, i)) return 1;
            *written = i;
            if (pause.count()) std::this_thread::sleep_for(pause);
        }
    });

    uint32_t first = *written;
    auto start = Clock::now();
    for (auto _ : state) {
        // Taken before the read, so the value may be newer but not older: with 41 here, 41 and 42
        // pass and 40 is a missed write.
        uint32_t atLeast = *written;
        auto value = ReadNumber(Hive::Machine, kSign, kValue);
        if (!value || *value < atLeast) {
            state.SkipWithError("a read missed the last write");
            break;
        }
    }
    auto took = Clock::now() - start;
    Report(state, took);
    state.counters["writes/s"] = (*written - first) / Microseconds(took) * 1e6;
    // The writer's loop has no end of its own, and it uses the mapping that goes next.
    writer.Kill();
    munmap(written, 4096);
}
BENCHMARK(ReadWhileWritten)->ArgName("pause")->Arg(-1)->Arg(1000)->Arg(0)->UseRealTime();

void Write(benchmark::State& state) {
    TestRoot root;
    FillSettings();
    auto key = SettingsKey::Open(Hive::Machine, kSign);
    for (auto _ : state)
        if (key->SetNumber(kValue, 1)) state.SkipWithError("a write failed");
}
BENCHMARK(Write)->UseRealTime();

// From the write in another process to the return of the wait here.
void Watch(benchmark::State& state) {
    TestRoot root;
    FillSettings();
    OtherProcess writer([] {
        auto key = SettingsKey::Open(Hive::Machine, kSign);
        OtherProcess::LetGoOn();
        for (;;) {
            // The steady clock is the same for all processes of a machine, so the reader can
            // subtract this from its own time.
            auto now = std::chrono::duration_cast<std::chrono::microseconds>(Clock::now().time_since_epoch());
            key->SetNumber(kValue, static_cast<uint32_t>(now.count()));
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return 0;
    });
    SettingsWatch watch(Hive::Machine, kSigns, true);
    for (auto _ : state) {
        watch.Arm();
        watch.Changed().Wait();
        auto now = std::chrono::duration_cast<std::chrono::microseconds>(Clock::now().time_since_epoch());
        // Both sides keep the low 32 bits, which wrap after some 71 minutes. The unsigned
        // difference stays right across that: 5 minus 4294967290 gives 11.
        uint32_t took = static_cast<uint32_t>(now.count()) - *ReadNumber(Hive::Machine, kSign, kValue);
        state.SetIterationTime(took * 1e-6);
    }
}
// Counts the time set by hand; the loop's own time would include the wait for the next write.
BENCHMARK(Watch)->UseManualTime();

}  // namespace
}  // namespace platform

int main(int argc, char** argv) {
    using namespace platform;
    benchmark::Initialize(&argc, argv);
    {
        TestRoot root;
        g_memoryRead = MemoryRead();
        g_bareRead = BareRead(root.Folder() / "bare.db");
    }
    std::printf("a look into a table in memory %.3f us, a bare SQLite read %.2f us\n", g_memoryRead, g_bareRead);
    benchmark::RunSpecifiedBenchmarks();
}
