/*
 * Hands calls to the thread of the windows and asks the listener there, just before running them.
 */
#include "platform/window/posted_calls.h"

#include "platform/time/event.h"
#include "platform/window/loop.h"

namespace platform {

void Post::operator()(std::function<void()> call) const {
    CallInWindows([listener = m_listener, call = std::move(call)] {
        if (listener.Listens()) call();
    });
}

bool Post::AndWait(std::function<void()> call) const {
    Event done;
    bool hasRun = false;
    // References will do, since done.Wait() keeps these locals alive until the call is over.
    CallInWindows([&] {
        if (m_listener.Listens()) call();
        hasRun = m_listener.Listens();
        done.Set();
    });
    done.Wait();
    return hasRun;
}

}  // namespace platform
