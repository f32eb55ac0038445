// Files by stored path, each beside what it comes down to on the native file: the ratio tells what paths, share modes
// and safe replacement cost.
#include <chrono>
#include <cstdlib>
#include <filesystem>

#include <benchmark/benchmark.h>
#include <fcntl.h>
#include <unistd.h>

#include "platform/base/text.h"
#include "platform/files/mapped_file.h"
#include "platform/files/path.h"
#include "platform/store/profile_file.h"
#include "platform/testing/test_root.h"

namespace platform {
namespace {

// Compare goes through the files in a ring, 1 to 4999 and then 0, so that a round meets another
// file than the one before.
constexpr int kFiles = 5000;
const std::string kText(4000, 'x');

// Both take turns, so that whatever else the machine does falls on both.
template <class Ours, class Native>
void Compare(benchmark::State& state, Ours ours, Native native) {
    using Seconds = std::chrono::duration<double>;
    Seconds sumOurs{}, sumNative{};
    int i = 0;
    for (auto _ : state) {
        i = (i + 1) % kFiles;
        auto start = std::chrono::steady_clock::now();
        native(i);
        auto middle = std::chrono::steady_clock::now();
        ours(i);
        Seconds taken = std::chrono::steady_clock::now() - middle;
        // The library is told the time of ours alone; native counts in the ratio. With 3
        // microseconds against 2 the ratio is 1.5.
        state.SetIterationTime(taken.count());
        sumOurs += taken;
        sumNative += middle - start;
    }
    state.counters["ratio"] = sumOurs / sumNative;
}

std::string NativeName(int i) {
    // Looked up once, at the first call, so the test root and its folder must exist by then and
    // stay the same. FillRoot therefore makes the folder first.
    static const std::string folder = NativePath("C:\\Default.Lib")->string();
    return folder + Format("/Frame%d.SQX", i);
}

void OpenNative(int i) {
    close(open(NativeName(i).c_str(), O_RDONLY | O_CLOEXEC));
}

// The path is a format with a place for the number. The file closes as the lambda ends, within the
// time, just as OpenNative closes its own.
void Open(benchmark::State& state, const char* path) {
    auto ours = [&](int i) {
        File file;
        if (file.Open(Format(path, i), Access::Read, Share::ReadWrite)) std::abort();
    };
    Compare(state, ours, OpenNative);
}

void Write(benchmark::State& state) {
    auto ours = [](int i) {
        if (WriteWhole(Format("C:\\Default.Lib\\Frame%d.SQX", i), kText)) std::abort();
    };
    auto native = [](int i) {
        // Written in place without truncating, which is enough because each text has the same 4000
        // bytes. The fsync makes it wait for the disk.
        int file = open(NativeName(i).c_str(), O_WRONLY | O_CLOEXEC);
        if (write(file, kText.data(), kText.size()) < 0 || fsync(file)) std::abort();
        close(file);
    };
    Compare(state, ours, native);
}

// A page of 100 cells.
void ReadKey(benchmark::State& state) {
    auto ours = [](int i) {
        // The page is read and parsed anew for each key. Round 250 asks for CELL51.
        ProfileText text;
        if (ReadProfile("C:\\Page.dcp", text)) std::abort();
        benchmark::DoNotOptimize(text.Get(Format("CELL%d", i % 100 + 1), "PATH"));
    };
    std::string page = NativePath("C:\\Page.dcp")->string();
    auto native = [&](int) {
        // Room for the whole page in one read: its 100 cells come to 5,784 bytes.
        char bytes[16384];
        int file = open(page.c_str(), O_RDONLY | O_CLOEXEC);
        benchmark::DoNotOptimize(read(file, bytes, sizeof bytes));
        close(file);
    };
    Compare(state, ours, native);
}

BENCHMARK_CAPTURE(Open, as_spelled, "C:\\Default.Lib\\Frame%d.SQX")->UseManualTime();
// The files were created as Frame0.SQX and so on, so here a name has to be found whatever its
// case. The native side keeps the exact spelling.
BENCHMARK_CAPTURE(Open, in_capitals, "C:\\DEFAULT.LIB\\FRAME%d.SQX")->UseManualTime();
BENCHMARK(Write)->UseManualTime();
BENCHMARK(ReadKey)->UseManualTime();

void FillRoot() {
    MakeFolder("C:\\Default.Lib");
    for (int i = 0; i < kFiles; ++i) close(open(NativeName(i).c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0666));
    std::string page;
    for (int i = 1; i <= 100; ++i)
        page += Format("[CELL%d]\r\nTYPE=Sequence\r\nNAME=Cell %d\r\nPATH=C:\\Intro.SQX\r\n", i, i);
    WriteWhole("C:\\Page.dcp", page);
}

}  // namespace
}  // namespace platform

int main(int count, char** arguments) {
    platform::TestRoot root;
    // The files go into the test root, so the root comes first, and it has to last until the
    // benchmarks have run.
    platform::FillRoot();
    benchmark::Initialize(&count, arguments);
    benchmark::RunSpecifiedBenchmarks();
}
