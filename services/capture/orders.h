// What is to be done for somebody who may be slow or silent, in its order. Nobody else waits for him.
#pragma once

#include <cstddef>
#include <functional>
#include <vector>

#include "libs/commands/commands.h"
#include "platform/time/event.h"
#include "platform/time/guarded.h"
#include "platform/time/thread.h"

namespace captureservice {

class Orders {
public:
    using Order = std::function<void()>;  // from a thread of its own

    // Somebody who is always slower than the equipment does the latest `most` of what waits for him.
    Orders(const char* threadName, platform::Priority priority, size_t most);
    ~Orders() { m_exit.Set(); }

    // One that only shows the text of a command replaces its former one while that still waits.
    void Add(Order order, const commands::Command* text = nullptr);

private:
    struct Waiting {
        Order order;
        const commands::Command* text;
    };

    void Run();

    const size_t m_most;
    platform::Event m_exit;
    platform::Event m_hasCome{platform::Event::Auto};
    platform::Guarded<std::vector<Waiting>> m_waiting;
    platform::Thread m_thread;
};

}  // namespace captureservice
