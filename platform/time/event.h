// Events and waits for any of several.
#pragma once

#include <initializer_list>
#include <memory>
#include <span>

#include "platform/time/clock.h"

namespace platform {

class WatchedDescriptor;

class Event {
public:
    enum Kind { Manual, Auto };  // an automatic one is reset by the one wait that it ends

    explicit Event(Kind kind = Manual, bool set = false);
    virtual ~Event();  // nobody may wait for it any more
    Event(const Event&) = delete;
    Event& operator=(const Event&) = delete;

    void Set();
    void Reset();
    bool IsSet() const;
    bool Wait(int milliseconds = kForever);  // false when the time ran out

private:
    friend class Waits;
    struct State;
    std::shared_ptr<State> m_state;
};

inline constexpr int kTimeout = -1;

// The index of the first event in the list that is set; null entries are never set. Only that one, if automatic, is
// reset.
int WaitAny(std::span<Event* const> events, int milliseconds = kForever);
int WaitAny(std::initializer_list<Event*> events, int milliseconds = kForever);
int WaitAnyUntil(std::span<Event* const> events, int64_t ticks);  // a moment of the counter

// Sets its event at a moment, and again every `period`; the event is the caller's and outlives the timer. Costs no
// thread: whoever waits for the event wakes at the moment itself.
class Timer {
public:
    explicit Timer(Event& event);
    ~Timer();
    void Start(int64_t dueTicks, int periodMilliseconds = 0);
    void Stop();

private:
    struct State;
    std::unique_ptr<State> m_state;
};

// An event that is set while a descriptor can be read (or, `forWriting`, written), so that threads can wait for sockets
// and lines beside everything else. Arm it again after each read; the descriptor must stay open as long as it lives.
class DescriptorEvent : public Event {
public:
    explicit DescriptorEvent(int descriptor, bool forWriting = false);
    ~DescriptorEvent() override;
    void Arm();

private:
    std::unique_ptr<WatchedDescriptor> m_watched;
};

}  // namespace platform
