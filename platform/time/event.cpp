#include "platform/time/event.h"

#include <mutex>
#include <vector>

#include "platform/time/blocking.h"

namespace platform {

// A thread that waits for any of several events has a place in the queue of each. Whoever sets one of them takes the
// thread out of all queues and tells it which, so an event that is set and reset at once still ends the waits for it.
struct Waits {
    struct Thread;

    struct Place {
        Thread* thread;
        Event::State* event;
        Place* before;
        Place* after;
    };

    struct Thread {
        std::span<Place> places;
        int index = kTimeout;  // of the event that ended the wait
        Word released{0};
        Thread* next = nullptr;  // of those that one Set releases
    };

    static bool Take(Event::State& event);
    static void Append(Place& place);
    static void Leave(Thread& thread);
    static int Any(std::span<Event* const> events, int64_t until);
};

struct Event::State {
    Kind kind;
    bool set;
    Waits::Place* first = nullptr;
    Waits::Place* last = nullptr;
};

namespace {

// One lock for all events of the process. It is held for the few steps of a queue, never while a thread is woken.
constinit std::mutex g_events;

}  // namespace

bool Waits::Take(Event::State& event) {
    bool set = event.set;
    if (event.kind == Event::Auto) event.set = false;
    return set;
}

void Waits::Append(Place& place) {
    Event::State& event = *place.event;
    place.before = event.last;
    place.after = nullptr;
    (event.last ? event.last->after : event.first) = &place;
    event.last = &place;
}

void Waits::Leave(Thread& thread) {
    for (Place& place : thread.places) {
        if (!place.event) continue;
        (place.before ? place.before->after : place.event->first) = place.after;
        (place.after ? place.after->before : place.event->last) = place.before;
    }
}

int Waits::Any(std::span<Event* const> events, int64_t until) {
    Place few[32];
    std::vector<Place> many;
    Thread thread;
    {
        std::lock_guard guard(g_events);
        for (size_t i = 0; i < events.size(); ++i)
            if (events[i] && Take(*events[i]->m_state)) return static_cast<int>(i);
        if (until == 0) return kTimeout;

        if (events.size() > std::size(few)) many.resize(events.size());
        thread.places = {many.empty() ? few : many.data(), events.size()};
        for (size_t i = 0; i < events.size(); ++i) {
            thread.places[i].thread = &thread;
            thread.places[i].event = events[i] ? events[i]->m_state.get() : nullptr;
            if (events[i]) Append(thread.places[i]);
        }
    }
    if (!SleepWhile(thread.released, 0, until, "an event")) {
        std::unique_lock lock(g_events);
        if (thread.index == kTimeout) {
            Leave(thread);
        } else {
            lock.unlock();  // somebody is about to release it and still needs it
            SleepWhile(thread.released, 0, kNever, "an event");
        }
    }
    return thread.index;
}

Event::Event(Kind kind, bool set) : m_state(new State{kind, set}) {}

Event::~Event() = default;

void Event::Set() {
    Waits::Thread* released = nullptr;
    Waits::Thread** end = &released;
    {
        std::lock_guard guard(g_events);
        m_state->set = true;
        while (m_state->first && Waits::Take(*m_state)) {
            Waits::Place* place = m_state->first;
            Waits::Thread* thread = place->thread;
            thread->index = static_cast<int>(place - thread->places.data());
            Waits::Leave(*thread);
            *end = thread;
            end = &thread->next;
        }
    }
    while (released) {
        Word& word = released->released;
        released = released->next;  // from the next line on the thread may be gone
        word.store(1, std::memory_order_release);
        Wake(word);
    }
}

void Event::Reset() {
    std::lock_guard guard(g_events);
    m_state->set = false;
}

bool Event::IsSet() const {
    std::lock_guard guard(g_events);
    return m_state->set;
}

bool Event::Wait(int milliseconds) {
    return WaitAny({this}, milliseconds) != kTimeout;
}

int WaitAny(std::span<Event* const> events, int milliseconds) {
    return Waits::Any(events, milliseconds == 0 ? 0 : After(milliseconds));
}

int WaitAny(std::initializer_list<Event*> events, int milliseconds) {
    return WaitAny(std::span(events.begin(), events.size()), milliseconds);
}

int WaitAnyUntil(std::span<Event* const> events, int64_t ticks) {
    return Waits::Any(events, ticks);
}

}  // namespace platform
