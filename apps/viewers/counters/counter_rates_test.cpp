/*
 * Checks rates and listed lines against numbers worked out by hand. Readings and records are made
 * up here, so neither a service nor a running clock is needed.
 */
#include "apps/viewers/counters/counter_rates.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/time/clock.h"

namespace counters {

namespace {

using testing::ElementsAre;

TEST(CounterRates, AreByTheSecond) {
    CounterReading before, now;
    now.ticks = 500 * platform::kTicksPerMillisecond;
    // Close to the upper end, where a signed 32-bit number would not do: 15 more in 500
    // milliseconds are 30 a second.
    before.counters.framesWritten = UINT32_MAX - 20;
    now.counters.framesWritten = UINT32_MAX - 5;
    before.counters.framesLoaded = 9;
    now.counters.framesBuffered = 7;
    EXPECT_EQ(ValueOf(kCounterRows[1], now, before), 30u);
    EXPECT_EQ(ValueOf(kCounterRows[0], now, before), 0u);  // the service has started anew
    EXPECT_EQ(ValueOf(kCounterRows[2], now, before), 7u);
}

TEST(CounterRates, JitterIsListedByWindow) {
    const auto record = [](uint32_t picture, uint32_t window, int64_t milliseconds, uint32_t follows) {
        FrameTraceEntry made{};
        made.sequence = picture;
        made.sourceSequence = 100 + picture;
        made.followsWindow = follows;
        made.window = window;
        made.due = milliseconds * 10'000;
        // The source is due 5 milliseconds before the frame, and drawing is 7 before it, hence the
        // 7 that ends the lines.
        made.sourceDue = made.due - 50'000;
        made.drawn = made.due - 70'000;
        made.ticksPerSecond = 10'000'000;
        return made;
    };
    // The blank record leaves the next gap at 0. Window 17 is listed as 0, and its source gap of
    // 10 is measured from the record before it, though that is of window 3.
    const FrameTraceEntry records[] = {FrameTraceEntry{}, record(1, 3, 1000, 0), record(2, 1, 1030, 1),
                                       record(3, 3, 1070, 0), record(4, 17, 1080, 0)};
    EXPECT_THAT(JitterLines(records, 0, false),
                ElementsAre("       0          0   0 <0>        0          0   0     0",
                            "       1       1000   0 <3>      101        995   0     7",
                            "       2       1030  30 <1>      102       1025   0 *   7",
                            "       3       1070  40 <3>      103       1065  70     7",
                            "       4       1080  10 <0>      104       1075  10     7"));
    // Window 1 is left out, so the gap runs from 1000 to 1070. It stays 70 milliseconds although
    // the moments are now in ticks.
    EXPECT_THAT(JitterLines(records, 3, true),
                ElementsAre("       1   10000000   0 <3>      101    9950000   0     7",
                            "       3   10700000  70 <3>      103   10650000  70     7"));
}

}  // namespace

}  // namespace counters
