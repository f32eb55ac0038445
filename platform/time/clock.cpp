#include "platform/time/clock.h"

#include <atomic>

#include "platform/time/blocking.h"
#include "platform/time/turns.h"

namespace platform {
namespace {

// Somebody may set the time zone of the computer. To find that out takes longer than to tell the time.
void FollowTimeZone() {
    static std::atomic<int64_t> nextLook = 0;
    const int64_t now = RealTicks();
    if (now < nextLook) return;
    nextLook = now + kTicksPerSecond / 10;
    tzset();
}

}  // namespace

int64_t Ticks() {
    const Turns* turns = Turns::Driven();
    return turns ? turns->Ticks() : RealTicks();
}

void SleepUntil(int64_t ticks) {
    Word nobodyWakes{0};
    SleepWhile(nobodyWakes, 0, ticks, {"the time to pass"});
}

void Sleep(int milliseconds) {
    // Even a thread that only lets others go takes a moment, so that a driven clock cannot stand still under it.
    SleepUntil(milliseconds == 0 ? Ticks() + kTicksPerMillisecond / 1000 : After(milliseconds));
}

int64_t FileTimeNow() {
    if (const Turns* turns = Turns::Driven()) return turns->FileTime();
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    return FileTimeOf(now);
}

std::tm LocalTimeNow() {
    return LocalTimeOf(FileTimeNow());
}

std::tm LocalTimeOf(int64_t fileTime) {
    int64_t seconds = fileTime / kTicksPerSecond - (fileTime % kTicksPerSecond < 0);
    time_t time = seconds - kSecondsTo1970;
    std::tm local{};
    FollowTimeZone();
    localtime_r(&time, &local);
    return local;
}

int64_t FileTimeOf(const std::tm& local) {
    // The summer-time flag is only believed where it leaves the time of day alone: it tells the two hours apart that
    // the clock passes twice in autumn, and is wrong in dates that somebody put together.
    std::tm as = local;
    time_t time = mktime(&as);
    if (as.tm_hour != local.tm_hour || as.tm_min != local.tm_min) {
        as = local;
        as.tm_isdst = -1;
        time = mktime(&as);
    }
    return (time + kSecondsTo1970) * kTicksPerSecond;
}

DrivenClock::DrivenClock(int64_t fileTime) {
    Turns::Begin(fileTime);
}

DrivenClock::~DrivenClock() {
    Turns::End();
}

bool DrivenClock::Exists() {
    return Turns::Driven() != nullptr;
}

OutsideWait::OutsideWait() {
    if (Turns* turns = Turns::Driven()) turns->GoOutside();
}

OutsideWait::~OutsideWait() {
    if (Turns* turns = Turns::Driven()) turns->ComeBack();
}

}  // namespace platform
