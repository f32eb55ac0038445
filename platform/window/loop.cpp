/*
 * Runs functions in the thread of the windows and, while a driven clock exists, does the waiting
 * that Qt would otherwise do. Calls go into a queue whose bell, an eventfd, wakes Qt's loop; they
 * also set an event, which ends a wait on the driven clock. Timers of that clock stand in g_timers
 * until they are due. JoinLoopToClock ties the bell and the waiting to Qt and needs the
 * application to exist.
 */
#include "platform/window/loop.h"

#include <QAbstractEventDispatcher>
#include <QCoreApplication>
#include <QSocketNotifier>
#include <deque>
#include <map>
#include <mutex>
#include <vector>

#include <sys/eventfd.h>

#include "platform/time/blocking.h"
#include "platform/time/event.h"
#include "platform/time/work.h"

namespace platform {
namespace {

struct DrivenTimer {
    int64_t due;
    std::function<void()> ring;
};

// Has no lock, so it belongs to the thread of the windows.
std::map<QObject*, DrivenTimer> g_timers;

Event& Called() {
    static Event called(Event::Auto);
    return called;
}

// The calls on their way. The bell can be read while there are any; a call may open a dialog, whose loop then goes on
// with the next one.
class CallQueue {
public:
    int Bell() const { return m_bell; }

    void Add(std::function<void()> call) {
        std::lock_guard guard(m_lock);
        // The first call rings the bell and taking the last one silences it, both under the lock,
        // so that the bell never disagrees with the queue.
        if (m_calls.empty()) eventfd_write(m_bell, 1);
        m_calls.push_back(std::move(call));
    }

    std::function<void()> Take() {
        std::lock_guard guard(m_lock);
        if (m_calls.empty()) return {};
        auto call = std::move(m_calls.front());
        m_calls.pop_front();
        eventfd_t ignored;
        if (m_calls.empty()) eventfd_read(m_bell, &ignored);
        return call;
    }

private:
    const int m_bell = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    std::mutex m_lock;
    std::deque<std::function<void()>> m_calls;
};

CallQueue& Calls() {
    static CallQueue calls;
    return calls;
}

int64_t FirstDue() {
    int64_t first = kNever;
    for (const auto& [timer, state] : g_timers) first = std::min(first, state.due);
    return first;
}

void RingTimers() {
    const int64_t now = Ticks();
    std::vector<QObject*> due;
    for (const auto& [timer, state] : g_timers) {
        if (state.due <= now) due.push_back(timer);
    }
    for (QObject* timer : due) {
        // Taken out of the map first, a timer can be set anew by its own function. Queued, the
        // function runs from the loop, and Qt drops it if the timer object is gone by then.
        QMetaObject::invokeMethod(timer, std::move(g_timers.extract(timer).mapped().ring), Qt::QueuedConnection);
    }
}

// Qt is about to wait for events. The wait takes place here, by the driven clock; Qt then looks again at once.
void WaitByDrivenClock() {
    if (!DrivenClock::Exists()) return;
    auto* loop = QAbstractEventDispatcher::instance();
    // Waits only if Qt found nothing to do. Either a new call or the earliest timer ends the wait.
    if (!loop->processEvents(QEventLoop::AllEvents)) {
        Event* called = &Called();
        WaitAnyUntil({&called, 1}, FirstDue());
        RingTimers();
    }
    loop->wakeUp();
}

}  // namespace

void JoinLoopToClock() {
    QObject::connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::aboutToBlock, WaitByDrivenClock);
    auto* bell = new QSocketNotifier(Calls().Bell(), QSocketNotifier::Read, qApp);
    QObject::connect(bell, &QSocketNotifier::activated, RunNextCall);
}

void CallInWindows(std::function<void()> call) {
    Calls().Add(std::move(call));
    Called().Set();
}

void RunNextCall() {
    // Take has let go of the lock by now, so the call may add others or run a loop of its own.
    if (const auto call = Calls().Take()) call();
}

bool FinishWork(int64_t until) {
    return JoinWork(until, RunNextCall);
}

void SetDrivenTimer(QObject* timer, int64_t due, std::function<void()> ring) {
    g_timers[timer] = {due, std::move(ring)};
}

void StopDrivenTimer(QObject* timer) {
    g_timers.erase(timer);
}

}  // namespace platform
