// How long work takes, alone and beside memcpy of the same picture.
#pragma once

#include <algorithm>
#include <chrono>
#include <cstring>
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
