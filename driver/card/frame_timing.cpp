/*
 * Checks frame numbers against a running counter and turns display times into waits, keeping both
 * states in the caller's FrameTiming.
 */
#include "driver/card/frame_timing.h"

#include <algorithm>

#include "platform/time/clock.h"

using platform::kTicksPerMillisecond;

bool OrvidCheckSequence(FrameTiming& timing, const FRAME_HEADER& header) {
    // Advances on refused frames too, so 0, 1, 3, 4 meets 0, 1, 2, 3.
    timing.sequence = header.Sequence == 0 ? 0 : timing.sequence + 1;
    return header.Sequence == timing.sequence;
}

int64_t OrvidComputeDisplayTimeDelay(FrameTiming& timing, const FRAME_HEADER& header, int64_t now) {
    if (header.Sequence == 0) {
        timing.start = now;
        timing.duration = 0;
    }
    int64_t remaining;
    if (header.Mode == 0) {
        remaining = (static_cast<int64_t>(header.Time) - now) / kTicksPerMillisecond;
    } else {
        // Only the lower 32 bits of Time count here.
        const int64_t due = timing.duration + static_cast<uint32_t>(header.Time);
        // The first frame's own time is not carried over to the next.
        if (header.Sequence != 0) timing.duration = due;
        remaining = due - (now - timing.start) / kTicksPerMillisecond;
    }
    return std::max<int64_t>(remaining - 1, 0);
}
