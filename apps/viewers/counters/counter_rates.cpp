/*
 * Turns counter readings and frame records into what is displayed. ValueOf gives a count as it is
 * or as a rate between two readings; JitterLines goes through the records in order and measures
 * each against the one before it, overall and in its own window.
 */
#include "apps/viewers/counters/counter_rates.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/time/clock.h"

namespace counters {

namespace {

constexpr uint32_t kWindows = 16;

// A blank record has 0 ticks per second, so at least 1 is divided by.
int64_t Milliseconds(int64_t ticks, const FrameTraceEntry& record) {
    return ticks * 1000 / std::max<int64_t>(record.ticksPerSecond, 1);
}

}  // namespace

uint32_t ValueOf(const CounterRow& row, const CounterReading& now, const CounterReading& before) {
    const uint32_t value = now.counters.*row.counter;
    if (!row.isRate) return value;
    const uint32_t former = before.counters.*row.counter;
    // Two readings within the same millisecond count as 1 apart, which avoids a division by zero.
    const int64_t elapsed = std::max<int64_t>((now.ticks - before.ticks) / platform::kTicksPerMillisecond, 1);
    return value < former ? 0 : static_cast<uint32_t>(int64_t{value - former} * 1000 / elapsed);
}

std::vector<std::string> JitterLines(std::span<const FrameTraceEntry> records, uint32_t window, bool inTicks) {
    std::vector<std::string> lines;
    const FrameTraceEntry* former = nullptr;
    std::array<const FrameTraceEntry*, kWindows + 1> formerOf{};  // of the same window
    for (const FrameTraceEntry& record : records) {
        // Windows above 16 have no place in the table and are listed as 0.
        const uint32_t number = record.window <= kWindows ? record.window : 0;
        if (window != 0 && number != window) continue;
        const FrameTraceEntry* formerHere = number ? formerOf[number] : former;
        const auto time = [&](int64_t ticks) {
            return static_cast<uint32_t>(inTicks ? ticks : Milliseconds(ticks, record));
        };
        // Gaps are in milliseconds even when moments are in ticks.
        const auto since = [&](int64_t ticks, int64_t start) {
            return static_cast<int32_t>(Milliseconds(ticks - start, record));
        };
        lines.push_back(platform::Format(
            "%8u %10u %3u <%u> %8u %10u %3u %c %3d", record.sequence, time(record.due),
            former ? since(record.due, former->due) : 0, number, record.sourceSequence, time(record.sourceDue),
            formerHere ? since(record.sourceDue, formerHere->sourceDue) : 0, record.followsWindow ? '*' : ' ',
            &record == records.data() ? 0 : since(record.due, record.drawn)));
        // Were a blank record kept, the next gap would be measured from time 0.
        if (record.ticksPerSecond) former = formerOf[number] = &record;  // else it is a blank one
    }
    return lines;
}

}  // namespace counters
