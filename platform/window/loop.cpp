#include "platform/window/loop.h"

#include <QAbstractEventDispatcher>
#include <QCoreApplication>
#include <map>

#include "platform/time/blocking.h"
#include "platform/time/event.h"

namespace platform {
namespace {

struct DrivenTimer {
    int64_t due;
    std::function<void()> ring;
};

std::map<QObject*, DrivenTimer> g_timers;

Event& Called() {
    static Event called(Event::Auto);
    return called;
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
        QMetaObject::invokeMethod(timer, std::move(g_timers.extract(timer).mapped().ring), Qt::QueuedConnection);
    }
}

// Qt is about to wait for events. The wait takes place here, by the driven clock; Qt then looks again at once.
void WaitByDrivenClock() {
    if (!DrivenClock::Exists()) return;
    auto* loop = QAbstractEventDispatcher::instance();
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
}

void CallInWindows(std::function<void()> call) {
    if (!qApp) return;
    QMetaObject::invokeMethod(qApp, std::move(call), Qt::QueuedConnection);
    Called().Set();
}

void SetDrivenTimer(QObject* timer, int64_t due, std::function<void()> ring) {
    g_timers[timer] = {due, std::move(ring)};
}

void StopDrivenTimer(QObject* timer) {
    g_timers.erase(timer);
}

}  // namespace platform
