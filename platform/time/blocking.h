// How a thread blocks: it sleeps while a word of memory holds a value, until somebody changes the word and wakes it.
// Every wait within the process comes down to this, so this is where a driven clock steps in.
#pragma once

#include <atomic>
#include <cstdint>

#include "platform/time/clock.h"

namespace platform {

using Word = std::atomic<uint32_t>;

inline constexpr int64_t kNever = INT64_MAX;  // a moment of the counter that does not come

int64_t After(int milliseconds);  // the moment of the counter when they are over; kForever gives kNever

// False when the moment came first. `what` says what the thread waits for, for whoever reads about a deadlock.
bool SleepWhile(const Word& word, uint32_t value, int64_t until, const char* what);

// The word may be gone already when its sleeper saw the change before the call.
void Wake(const Word& word, int count = 1);

}  // namespace platform
