/*
 * Feeds frame headers with fixed moments to the sequence check and the delay computation, so no
 * test depends on the real clock. The tables run in order on one FrameTiming where earlier frames
 * matter.
 */
#include "driver/card/frame_timing.h"

#include <gtest/gtest.h>

#include "platform/time/clock.h"

namespace {

using platform::kTicksPerMillisecond;

constexpr int64_t kStart = 5'000'000'000;

TEST(FrameTiming, AGapRefusesFramesUntilASequenceBegins) {
    struct {
        uint32_t number;
        bool isAccepted;
        // The counter goes on through the refused frames; the second 3 meets a counter of 4. Frame
        // 0 sets it back.
        uint32_t counter;
    } frames[] = {{0, true, 0}, {1, true, 1}, {3, false, 2}, {4, false, 3}, {3, false, 4}, {0, true, 0}, {1, true, 1}};
    FrameTiming timing;
    for (auto& frame : frames) {
        EXPECT_EQ(OrvidCheckSequence(timing, {.Sequence = frame.number}), frame.isAccepted) << frame.number;
        EXPECT_EQ(timing.sequence, frame.counter);
    }
}

TEST(FrameTiming, AbsoluteTimesCountFromNow) {
    struct {
        int64_t ticksAhead;
        int64_t delay;
    } frames[] = {{-100, 0},
                  {0, 0},
                  {1 * 10'000, 0},
                  {2 * 10'000 - 1, 0},
                  {2 * 10'000, 1},
                  {100 * 10'000 + 9'999, 99},
                  {INT64_MAX - kStart, (INT64_MAX - kStart) / 10'000 - 1}};
    for (auto& frame : frames)
        for (uint32_t number : {0, 7}) {
            FrameTiming timing;
            const FRAME_HEADER header{.Sequence = number, .Time = static_cast<uint64_t>(kStart + frame.ticksAhead)};
            EXPECT_EQ(OrvidComputeDisplayTimeDelay(timing, header, kStart), frame.delay) << frame.ticksAhead;
        }
}

TEST(FrameTiming, RelativeTimesCountFromTheBeginningOfTheSequence) {
    struct {
        uint32_t number;
        int64_t arrives;  // milliseconds after the first
        uint64_t time;
        int64_t delay;
    } frames[] = {
        {0, 0, 0, 0},      {1, 0, 100, 99},
        {2, 99, 100, 100}, {3, 350, 100, 0},
        {4, 350, 100, 49}, {0, 500, 30, 29},  // waits for its own time, which is no part of the next one's
        {1, 505, 100, 94}, {2, 700, 0xABCD'0000'0064, 0},
    };
    FrameTiming timing;
    for (auto& frame : frames) {
        const FRAME_HEADER header{.Mode = 1, .Sequence = frame.number, .Time = frame.time};
        EXPECT_EQ(OrvidComputeDisplayTimeDelay(timing, header, kStart + frame.arrives * kTicksPerMillisecond),
                  frame.delay)
            << frame.number << " at " << frame.arrives;
    }
}

}  // namespace
