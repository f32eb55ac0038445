/*
 * Puts threads to sleep on a word by futex and wakes them. SleepWhile and Wake hand over to Turns
 * while a driven clock exists, and go to the kernel otherwise. Listen and Ring go to the kernel in
 * either case, without the private flag, so that they work between processes.
 */
#include "platform/time/blocking.h"

#include <algorithm>
#include <cerrno>
#include <climits>
#include <ctime>

#include <linux/futex.h>
#include <sys/syscall.h>
#include <unistd.h>

#include "platform/time/turns.h"

namespace platform {
namespace {

int FutexWait(const Word& word, int operation, uint32_t value, int64_t until) {
    // The system takes moments of a clock that stands still while the machine sleeps, so it gets what is left.
    const int64_t left = until == kNever ? 0 : std::max<int64_t>(until - RealTicks(), 0);
    // A tick is 100 ns: 25,000,000 left make 2 s and 500,000,000 ns. A moment already past gives
    // 0, since the kernel refuses negative times.
    const timespec pause = {left / kTicksPerSecond, left % kTicksPerSecond * 100};
    const long result = syscall(SYS_futex, &word, operation, value, until == kNever ? nullptr : &pause);
    return result < 0 ? errno : 0;
}

}  // namespace

int64_t After(int milliseconds) {
    return milliseconds < 0 ? kNever : Ticks() + milliseconds * kTicksPerMillisecond;
}

bool SleepWhile(const Word& word, uint32_t value, int64_t until, const Reason& reason) {
    if (Turns* turns = Turns::Driven()) return turns->SleepWhile(word, value, until, reason);
    return SleepWhileInRealTime(word, value, until);
}

void Wake(const Word& word, int count) {
    if (Turns* turns = Turns::Driven()) return turns->Wake(word, count);
    WakeInRealTime(word, count);
}

bool SleepWhileInRealTime(const Word& word, uint32_t value, int64_t until) {
    // A futex wait may also end by a signal or without cause, so only the word itself counts.
    // After a time-out it is read once more, and a change at the last moment still counts as one.
    while (word.load(std::memory_order_acquire) == value)
        if (FutexWait(word, FUTEX_WAIT_PRIVATE, value, until) == ETIMEDOUT)
            return word.load(std::memory_order_acquire) != value;
    return true;
}

void WakeInRealTime(const Word& word, int count) {
    syscall(SYS_futex, &word, FUTEX_WAKE_PRIVATE, count);
}

// Waits once and may return early, so the caller has to look at the bell again.
void Listen(const Word& bell, uint32_t heard, int64_t until) {
    FutexWait(bell, FUTEX_WAIT, heard, until);
}

void Ring(Word& bell) {
    // Changed before the wake: a listener just about to sleep then finds another value and does
    // not sleep.
    bell.fetch_add(1);
    syscall(SYS_futex, &bell, FUTEX_WAKE, INT_MAX);
}

int64_t RealTicks() {
    timespec now;
    // This clock goes on while the machine sleeps.
    clock_gettime(CLOCK_BOOTTIME, &now);
    return now.tv_sec * kTicksPerSecond + now.tv_nsec / 100;
}

}  // namespace platform
