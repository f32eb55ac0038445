// The counters of a sign as its service tells them, in numbers and lines that people read.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "common/frame_trace.h"
#include "common/perf_data.h"

namespace counters {

struct CounterReading {
    PerfSlot counters{};
    int64_t ticks = 0;  // the moment of the clock's counter
};

struct CounterRow {
    const char* label;
    uint32_t PerfSlot::*counter;
    bool isRate;  // by the second
};
inline constexpr std::array<CounterRow, 10> kCounterRows = {{
    {"Frames Loaded/Sec:", &PerfSlot::framesLoaded, true},
    {"Frames Written/Sec:", &PerfSlot::framesWritten, true},
    {"Frames Buffered:", &PerfSlot::framesBuffered, false},
    {"Frames Starved/Sec:", &PerfSlot::framesStarved, true},
    {"RTD Fields Formated/Sec:", &PerfSlot::fieldsFormatted, true},
    {"Effect Frames/Sec:", &PerfSlot::effectFrames, true},
    {"Frames Late/Sec:", &PerfSlot::framesLate, true},
    {"Late Time/Sec:", &PerfSlot::lateTime, true},
    {"Window Frames/Sec:", &PerfSlot::windowFrames, true},
    {"Writes Buffered:", &PerfSlot::writesBuffered, false},
}};

// Rates are 0 where a counter has gone back: its service has started anew.
uint32_t ValueOf(const CounterRow& row, const CounterReading& now, const CounterReading& before);

// A line for each record of the window, or of all windows for 0. Times are in milliseconds, or in ticks.
std::vector<std::string> JitterLines(std::span<const FrameTraceEntry> records, uint32_t window, bool inTicks);

}  // namespace counters
