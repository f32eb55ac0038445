// When a frame goes to the card: the rules for sequence numbers and display times.
#pragma once

#include <cstdint>

#include "driver/card/card_interface.h"

struct FrameTiming {
    uint32_t sequence = 0;  // counts the frames after the one that began the sequence
    int64_t start = 0;      // when that one came, in ticks of the clock
    int64_t duration = 0;   // of the sequence so far, in milliseconds; for relative times
};

// Whether the frame is the next one of its sequence. After a gap none is until a sequence begins.
bool OrvidCheckSequence(FrameTiming& timing, const FRAME_HEADER& header);

// Milliseconds to wait, `now` being a moment of the clock's counter. Frames leave 1 ms before their time. Relative
// times count on a clock that starts with the sequence, so that lateness does not add up.
int64_t OrvidComputeDisplayTimeDelay(FrameTiming& timing, const FRAME_HEADER& header, int64_t now);
