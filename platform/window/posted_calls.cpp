#include "platform/window/posted_calls.h"

#include "platform/time/event.h"
#include "platform/window/loop.h"

namespace platform {

void Post::operator()(std::function<void()> call) const {
    CallInWindows([owner = m_owner, call = std::move(call)] {
        if (owner) call();
    });
}

bool Post::AndWait(std::function<void()> call) const {
    Event done;
    bool hasRun = false;
    CallInWindows([&] {
        if (m_owner) call();
        hasRun = m_owner;
        done.Set();
    });
    done.Wait();
    return hasRun;
}

}  // namespace platform
