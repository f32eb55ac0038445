// How well a window of a sign keeps up with the sign that it shows: a record for each picture, which the sign service
// tells to its clients.
#pragma once

#include <cstdint>

struct FrameTraceEntry {
    uint32_t sequence;        // number of the picture that the window is on
    uint32_t sourceSequence;  // number of the picture in the window
    uint32_t followsWindow;   // 1 when the former was made only because the latter changed
    uint32_t window;          // from 1
    int64_t due;              // moments of the clock's counter at which the two are shown
    int64_t sourceDue;
    int64_t drawn;  // and at which the window was drawn
    int64_t ticksPerSecond;
    uint32_t unused[4];
};
static_assert(sizeof(FrameTraceEntry) == 64);
