// What is to be done for somebody who may be slow or silent, in its order. Nobody else waits for him.
#pragma once

#include <cstddef>
#include <functional>
#include <optional>
#include <vector>

#include "platform/time/event.h"
#include "platform/time/guarded.h"
#include "platform/time/thread.h"
#include "services/capture/timed_counter.h"

namespace captureservice {

// They are done by a thread of its own.
class Orders {
public:
    // Somebody who is always slower than the equipment does the latest `most` of what waits for him.
    Orders(const char* threadName, platform::Priority priority, size_t most);
    ~Orders() { m_exit.Set(); }

    void Add(std::function<void()> order);

    // Shows a text, instead of those that still wait to be shown there. One that fails is tried again.
    void AddText(const Place& place, std::function<bool()> show);

private:
    struct Order {
        std::function<bool()> run;
        std::optional<Place> place;  // of a text
        bool isDone = false;         // and only waits until a former text is shown, which it covers in part
    };

    void Add(Order order);
    static void Put(Order order, std::vector<Order>& into);
    void Run();
    std::vector<Order> Do(std::vector<Order> due) const;  // what is to be tried again

    const size_t m_most;
    platform::Event m_exit;
    platform::Event m_hasCome{platform::Event::Auto};
    platform::Guarded<std::vector<Order>> m_waiting;
    platform::Thread m_thread;
};

}  // namespace captureservice
