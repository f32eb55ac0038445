// Calls a function among the events of the windows each time an event of the platform is set: a change of the settings,
// a signal of another process.
#pragma once

#include <functional>
#include <memory>

#include "platform/time/event.h"
#include "platform/time/thread.h"

namespace platform {

class EventWatch {
public:
    // The event outlives the watch, which resets it before each call.
    EventWatch(Event& event, std::function<void()> call);
    ~EventWatch();
    EventWatch(const EventWatch&) = delete;
    EventWatch& operator=(const EventWatch&) = delete;

private:
    struct State;
    std::unique_ptr<State> m_state;
};

}  // namespace platform
