// One clock for everything that waits, paces or tells the time: a 64-bit counter at 10 MHz and the local date and time.
// Every blocking wait, sleep, timer and lock of the suite goes through it, so that a test can drive it.
#pragma once

#include <cstdint>
#include <ctime>

#include "platform/base/file_time.h"

namespace platform {

inline constexpr int64_t kTicksPerMillisecond = kTicksPerSecond / 1000;
inline constexpr int kForever = -1;  // milliseconds

int64_t Ticks();                 // since some fixed moment, the same in every process of the machine
void SleepUntil(int64_t ticks);  // a moment of the counter
void Sleep(int milliseconds);

int64_t FileTimeNow();  // UTC, 100 ns since 1601
std::tm LocalTimeNow();
std::tm LocalTimeOf(int64_t fileTime);
int64_t FileTimeOf(const std::tm& local);

// While one exists, time in this process stands still unless every thread waits; then it moves to the next deadline at
// once. Threads take turns: one runs until it waits, and whoever became ready first goes next, so that a test of a day
// with many threads takes an instant and always goes alike. The thread that makes it takes part as any other; it makes
// it before it starts others. Threads that wait for each other without end are listed, and the process ends.
//
// What arrives at a descriptor, in a folder or as a named event ends the waits for it before the time moves on, so two
// ends of a line within the process go alike each time. The time does not wait for another process, though: for that
// there is OutsideWait.
class DrivenClock {
public:
    explicit DrivenClock(int64_t fileTime = 0x01DC000000000000);  // what FileTimeNow gives at first
    ~DrivenClock();                                               // every other thread must have ended
    DrivenClock(const DrivenClock&) = delete;
    DrivenClock& operator=(const DrivenClock&) = delete;

    static bool Exists();  // for what keeps a time of its own, as devices do
};

// Marks a wait for something that the clock does not know: a blocking call (poll, the end of a foreign thread), or an
// event that another process is about to set. Other threads take turns meanwhile, but the time stands still, so the
// wait must not need a time-out to end. Does nothing in real time.
class OutsideWait {
public:
    OutsideWait();
    ~OutsideWait();
    OutsideWait(const OutsideWait&) = delete;
    OutsideWait& operator=(const OutsideWait&) = delete;
};

}  // namespace platform
