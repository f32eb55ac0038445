// How long work takes, alone and beside memcpy of the same picture.
#pragma once

#include <algorithm>
#include <chrono>
#include <cstring>
#include <numeric>
#include <vector>

#include <benchmark/benchmark.h>

#include "platform/picture/bitmap.h"

inline double Seconds(const auto& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    benchmark::ClobberMemory();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// The best of many short rounds: other programs that run meanwhile spoil only some of them.
inline double BestSeconds(const auto& work) {
    using Clock = std::chrono::steady_clock;
    constexpr int kTimes = 20;
    std::chrono::duration<double> best = std::chrono::seconds(1);
    for (int round = 0; round < 200; ++round) {
        const auto start = Clock::now();
        for (int i = 0; i < kTimes; ++i) {
            work();
            benchmark::ClobberMemory();
        }
        best = std::min<std::chrono::duration<double>>(best, (Clock::now() - start) / double{kTimes});
    }
    return best.count();
}

// How long work and a yardstick took altogether. They take turns, so that other programs slow both; the slowest tenth
// of each is left out. For benchmarks that use manual time.
struct TimesInTurns {
    double work;
    double yardstick;
};
inline TimesInTurns MeasureInTurns(benchmark::State& state, const auto& work, const auto& yardstick) {
    std::vector<double> working, measuring;
    for (auto _ : state) {
        working.push_back(Seconds(work));
        state.SetIterationTime(working.back());
        measuring.push_back(Seconds(yardstick));
    }
    const auto total = [](std::vector<double>& times) {
        std::sort(times.begin(), times.end());
        return std::accumulate(times.begin(), times.end() - static_cast<ptrdiff_t>(times.size() / 10), 0.0);
    };
    return {total(working), total(measuring)};
}

// "memcpys" says how many copies of the picture the work takes.
inline void CompareWithMemcpy(benchmark::State& state, const platform::Bitmap& picture, const auto& work) {
    std::vector<uint8_t> copy(picture.Size());
    const double yardstick = BestSeconds([&] { std::memcpy(copy.data(), picture.Data(), picture.Size()); });
    state.counters["memcpys"] = BestSeconds(work) / yardstick;
    for (auto _ : state) {
        work();
        benchmark::ClobberMemory();
    }
}
