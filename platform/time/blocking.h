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

// The same for waits that take place only if there is time for them: 0 when there is none.
inline int64_t EndOfWait(int milliseconds) {
    return milliseconds ? After(milliseconds) : 0;
}

// What a thread waits for, for whoever reads about a deadlock.
struct Reason {
    const char* what;
    const char* whose = "";
    bool outside = false;  // another process may end the wait
};

// False when the moment came first.
bool SleepWhile(const Word& word, uint32_t value, int64_t until, const Reason& reason);

// The word may be gone already when its sleeper saw the change before the call.
void Wake(const Word& word, int count = 1);

// The same on the machine's own clock, driven or not.
bool SleepWhileInRealTime(const Word& word, uint32_t value, int64_t until);
void WakeInRealTime(const Word& word, int count = 1);
int64_t RealTicks();

// The same for a word in memory that processes share. Ring changes it and wakes whoever listens.
void Listen(const Word& bell, uint32_t heard, int64_t until = kNever);
void Ring(Word& bell);

// The name of the running thread. Its address tells threads apart.
inline constinit thread_local char t_threadName[16] = "";

}  // namespace platform
