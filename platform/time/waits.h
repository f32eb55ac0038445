// What an event is inside, and how threads wait for several at once.
#pragma once

#include <mutex>
#include <span>

#include "platform/time/blocking.h"
#include "platform/time/event.h"

namespace platform {

// A thread that waits has a place in the queue of each of its events. Whoever sets one of them takes the thread out of
// all queues and tells it which it was, so an event that is set and reset at once still ends the waits for it.
//
// One lock guards all events of the process. An object of this class holds it for the few steps of a queue; whoever is
// released meanwhile is woken when the object ends, without the lock.
class Waits {
public:
    struct Thread;

    struct Place {
        Event::State* event;  // null for a null entry
        Thread* thread;
        uint32_t generation;
        Place* before;
        Place* after;
    };

    struct Thread {
        static constexpr int kWaits = -1;
        enum Call : uint32_t { None, LookAgain, Released };  // at the alarms; at the event that ended the wait

        std::span<Place> places;
        int index = kWaits;  // of the event that ended the wait
        Call call = None;    // stands from the decision on
        Word heard{None};    // the same, once the thread may go on: until then the caller needs it
        Thread* next = nullptr;
    };

    struct Alarm {
        int64_t due = kNever;
        int64_t period = 0;
        Alarm* next = nullptr;
    };

    Waits() : m_guard(s_lock) {}
    ~Waits();
    Waits(const Waits&) = delete;
    Waits& operator=(const Waits&) = delete;

    void Set(Event::State& event);
    void Reset(Event::State& event);
    bool IsSet(Event::State& event);
    void Release(Event::State& event);        // the threads whose wait it ends
    int64_t RingAlarms(Event::State& event);  // those that are due; gives the moment of the next one

    void Add(Event::State& event, Alarm& alarm);
    void Remove(Event::State& event, Alarm& alarm);
    void AlarmsChanged(Event::State& event);

    static int ForAny(std::span<Event* const> events, int64_t until);
    static std::shared_ptr<Event::State>& Of(Event& event) { return event.m_state; }

private:
    static bool Take(Event::State& event);
    static void Join(Thread& thread);
    static void Leave(Thread& thread);
    void Free(Thread& thread, int index);
    void Call(Thread& thread, Thread::Call call);

    static constinit std::mutex s_lock;

    std::unique_lock<std::mutex> m_guard;
    Thread* m_called = nullptr;
    Thread** m_end = &m_called;
};

struct Event::State {
    // A word that processes may share. Whoever waits remembers the generation, and so learns of a signal that another
    // process took back before anybody here could look.
    static constexpr uint32_t kSet = 1;
    static constexpr uint32_t kGeneration = 2;  // one more each time the event becomes set

    explicit State(Kind kind, bool set = false) : kind(kind), own(set ? kSet : 0) {}

    Kind kind;
    Word own;
    Word* word = &own;
    Word* bell = nullptr;  // rung for the other processes that share the word
    bool outside = false;  // something outside the process may set it
    Waits::Place* first = nullptr;
    Waits::Place* last = nullptr;
    Waits::Alarm* alarms = nullptr;
};

}  // namespace platform
