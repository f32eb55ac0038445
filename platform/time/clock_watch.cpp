#include "platform/time/clock_watch.h"

#include <algorithm>
#include <limits>
#include <mutex>
#include <vector>

#include <sys/timerfd.h>

#include "platform/base/descriptor.h"
#include "platform/time/turns.h"

namespace platform {
namespace {

// Those that a driven clock has to tell itself.
std::mutex g_lock;
std::vector<Event*> g_driven;

}  // namespace

// A timer that is never due, but that the system ends when the clock is set.
struct ClockWatch::State {
    State() : timer(timerfd_create(CLOCK_REALTIME, TFD_NONBLOCK | TFD_CLOEXEC)), wasSet((Start(), *timer)) {
        std::lock_guard guard(g_lock);
        g_driven.push_back(&wasSet);
    }
    ~State() {
        std::lock_guard guard(g_lock);
        std::erase(g_driven, &wasSet);
    }

    void Start() const {
        constexpr itimerspec never{{}, {std::numeric_limits<time_t>::max(), 0}};
        timerfd_settime(*timer, TFD_TIMER_ABSTIME | TFD_TIMER_CANCEL_ON_SET, &never, nullptr);
    }

    const OwnedFd timer;
    DescriptorEvent wasSet;
};

ClockWatch::ClockWatch() : m_state(std::make_unique<State>()) {}
ClockWatch::~ClockWatch() = default;

Event& ClockWatch::WasSet() {
    return m_state->wasSet;
}

void ClockWatch::Arm() {
    m_state->Start();
    m_state->wasSet.Arm();
}

void SetDrivenClock(int64_t fileTime) {
    Turns::Driven()->SetFileTime(fileTime);
    std::lock_guard guard(g_lock);
    for (Event* event : g_driven) event->Set();
}

}  // namespace platform
