/*
 * Lets threads sleep until one of several events is set. A waiting thread looks at its events in
 * order, then hangs a place on the list of each and sleeps on a word of its own. Setting an event
 * takes threads off these lists and queues them in the Waits object, whose destructor wakes them
 * once the lock is free. Timers are alarms hung on the same events and changed under the same
 * lock.
 */
#include "platform/time/event.h"

#include <algorithm>
#include <vector>

#include "platform/time/waits.h"

namespace platform {

constinit std::mutex Waits::s_lock;

Waits::~Waits() {
    m_guard.unlock();
    while (m_called) {
        Word& heard = m_called->heard;
        Thread::Call call = m_called->call;
        m_called = m_called->next;  // with the next line the thread may be gone
        heard.store(call, std::memory_order_release);
        Wake(heard);
    }
}

void Waits::Set(Event::State& event) {
    uint32_t was = event.word->load();
    // The generation grows only when the event goes from unset to set; setting it again changes
    // nothing in the word.
    while (!(was & Event::State::kSet))
        if (event.word->compare_exchange_weak(was, was + Event::State::kGeneration + Event::State::kSet)) {
            if (event.bell) Ring(*event.bell);
            break;
        }
    Release(event);
}

void Waits::Reset(Event::State& event) {
    // An alarm already due rings first and ends its waits; otherwise it would set the event again
    // after the reset.
    RingAlarms(event);
    event.word->fetch_and(~Event::State::kSet);
}

bool Waits::IsSet(Event::State& event) {
    RingAlarms(event);
    return event.word->load() & Event::State::kSet;
}

bool Waits::Take(Event::State& event) {
    uint32_t was = event.word->load();
    if (event.kind == Event::Manual) return was & Event::State::kSet;
    while (was & Event::State::kSet)
        if (event.word->compare_exchange_weak(was, was - Event::State::kSet)) return true;
    return false;
}

void Waits::Release(Event::State& event) {
    while (Place* place = event.first) {
        // A manual event whose generation has moved on since Join was set meanwhile, and frees the
        // thread even if it is reset again. An automatic one must be taken for each thread, so one
        // signal frees one thread.
        bool missed = event.kind == Event::Manual && (event.word->load() & ~Event::State::kSet) != place->generation;
        if (!missed && !Take(event)) break;
        Free(*place->thread, static_cast<int>(place - place->thread->places.data()));
    }
}

void Waits::Add(Event::State& event, Alarm& alarm) {
    alarm.next = event.alarms;
    event.alarms = &alarm;
}

void Waits::Remove(Event::State& event, Alarm& alarm) {
    Alarm** place = &event.alarms;
    while (*place != &alarm) place = &(*place)->next;
    *place = alarm.next;
}

void Waits::AlarmsChanged(Event::State& event) {
    RingAlarms(event);
    for (Place* place = event.first; place; place = place->after) Call(*place->thread, Thread::LookAgain);
}

void Waits::Free(Thread& thread, int index) {
    Leave(thread);
    // If the thread is already queued to look again, Call changes nothing, and the index alone
    // tells it that it was released.
    thread.index = index;
    Call(thread, Thread::Released);
}

void Waits::Call(Thread& thread, Thread::Call call) {
    if (thread.call) return;  // it is in somebody's list already, and looks at everything when it wakes
    thread.call = call;
    thread.next = nullptr;
    *m_end = &thread;
    m_end = &thread.next;
}

int64_t Waits::RingAlarms(Event::State& event) {
    if (!event.alarms) return kNever;
    int64_t now = Ticks();
    int64_t next = kNever;
    bool rings = false;
    for (Alarm* alarm = event.alarms; alarm; alarm = alarm->next) {
        if (alarm->due <= now) {
            rings = true;
            // Keeps the beat in step however late it is seen: due 350, period 100 and now 580 give
            // 580 + 100 - 230 % 100 = 650.
            alarm->due = alarm->period ? now + alarm->period - (now - alarm->due) % alarm->period : kNever;
        }
        next = std::min(next, alarm->due);
    }
    if (rings) Set(event);
    return next;
}

void Waits::Join(Thread& thread) {
    for (Place& place : thread.places) {
        if (!place.event) continue;
        Event::State& event = *place.event;
        place.thread = &thread;
        place.generation = event.word->load() & ~Event::State::kSet;
        place.before = event.last;
        place.after = nullptr;
        (event.last ? event.last->after : event.first) = &place;
        event.last = &place;
    }
}

void Waits::Leave(Thread& thread) {
    for (Place& place : thread.places) {
        if (!place.event) continue;
        (place.before ? place.before->after : place.event->first) = place.after;
        (place.after ? place.after->before : place.event->last) = place.before;
    }
}

int Waits::ForAny(std::span<Event* const> events, int64_t until) {
    Place few[32];
    std::vector<Place> many(events.size() > std::size(few) ? events.size() : 0);
    Thread thread{.places = {many.empty() ? few : many.data(), events.size()}};
    Reason reason = {"an event"};
    int64_t wake = until;
    {
        Waits waits;
        for (size_t i = 0; i < events.size(); ++i) {
            Event::State* event = events[i] ? events[i]->m_state.get() : nullptr;
            thread.places[i].event = event;
            if (!event) continue;
            wake = std::min(wake, waits.RingAlarms(*event));
            if (Take(*event)) return static_cast<int>(i);
            reason.outside |= event->outside;
        }
        if (until == 0) return kTimeout;
        Join(thread);
    }
    for (;;) {
        SleepWhile(thread.heard, Thread::None, wake, reason);
        if (thread.heard.load(std::memory_order_acquire) == Thread::Released) return thread.index;
        Waits waits;
        // Another thread has queued this one but not yet written `heard`. Returning now would end
        // the life of `thread` while the other still holds a pointer to it, so the sleep goes on
        // until the word comes.
        if (thread.call != thread.heard.load(std::memory_order_acquire)) {
            wake = kNever;  // whoever called it is about to wake it, and may be a thread that takes no turns
            reason.outside = true;
            continue;
        }
        if (thread.index != Thread::kWaits) return thread.index;
        thread.call = Thread::None;
        thread.heard.store(Thread::None, std::memory_order_relaxed);
        wake = until;
        // An alarm due here may release this very thread. It is then queued in `waits`, whose
        // destructor writes `heard`, and the next round returns the index.
        for (size_t i = 0; i < events.size() && thread.index == Thread::kWaits; ++i)
            if (events[i]) wake = std::min(wake, waits.RingAlarms(*events[i]->m_state));
        // Asked after the alarms, so that one due at the very deadline counts as the event and not
        // as a time-out.
        if (thread.index == Thread::kWaits && until <= Ticks()) {
            Leave(thread);
            return kTimeout;
        }
    }
}

Event::Event(Kind kind, bool set) : m_state(std::make_shared<State>(kind, set)) {}

Event::~Event() = default;

void Event::Set() {
    Waits().Set(*m_state);
}

void Event::Reset() {
    Waits().Reset(*m_state);
}

bool Event::IsSet() const {
    return Waits().IsSet(*m_state);
}

bool Event::Wait(int milliseconds) {
    return WaitAny({this}, milliseconds) != kTimeout;
}

int WaitAny(std::span<Event* const> events, int milliseconds) {
    return Waits::ForAny(events, EndOfWait(milliseconds));
}

int WaitAny(std::initializer_list<Event*> events, int milliseconds) {
    return WaitAny(std::span(events.begin(), events.size()), milliseconds);
}

int WaitAnyUntil(std::span<Event* const> events, int64_t ticks) {
    return Waits::ForAny(events, ticks);
}

// Nobody works for a timer: whoever looks at the event rings what is due, and whoever waits for it wakes in time to do
// so.
struct Timer::State : Waits::Alarm {
    Event& event;
};

Timer::Timer(Event& event) : m_state(new State{{}, event}) {
    Waits().Add(*Waits::Of(event), *m_state);
}

Timer::~Timer() {
    // The event's list holds a bare pointer to the state, which must leave it before it is freed.
    Waits().Remove(*Waits::Of(m_state->event), *m_state);
}

void Timer::Start(int64_t dueTicks, int periodMilliseconds) {
    Waits waits;
    m_state->due = dueTicks;
    m_state->period = periodMilliseconds * kTicksPerMillisecond;
    waits.AlarmsChanged(*Waits::Of(m_state->event));
}

void Timer::Stop() {
    // Nobody is called: a waiter wakes at the former moment, finds nothing due and sleeps on.
    Waits waits;
    m_state->due = kNever;
}

}  // namespace platform
