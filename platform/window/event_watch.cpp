/*
 * A thread of its own waits for the event and posts the call through `owner` each time it is set,
 * until the destructor sets `stop` and joins the thread.
 */
#include "platform/window/event_watch.h"

#include <QObject>

#include "platform/window/posted_calls.h"

namespace platform {

struct EventWatch::State {
    State(Event& event, std::function<void()> call)
        : event(event), call(std::move(call)), thread("event watch", [this, post = Post(&owner)] { Run(post); }) {}

    void Run(const Post& post) {
        while (WaitAny({&stop, &event}) != 0) {
            // Reset before posting, so that a Set from here on wakes the loop again and leads to
            // another call.
            event.Reset();
            post(call);
        }
    }

    Event& event;
    std::function<void()> call;
    Event stop;
    QObject owner;
    // Declared last, so that the members it uses exist before it is made.
    Thread thread;
};

EventWatch::EventWatch(Event& event, std::function<void()> call)
    : m_state(std::make_unique<State>(event, std::move(call))) {}

EventWatch::~EventWatch() {
    m_state->stop.Set();
    m_state->thread.Join();
}

}  // namespace platform
