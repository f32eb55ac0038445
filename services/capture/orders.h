// What is to be done for somebody who may be slow or silent, in its order. Nobody else waits for him.
#pragma once

#include <cstddef>
#include <cstdint>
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
    // For how many milliseconds he has run who is to do it; nothing while he is silent.
    using RunTime = std::function<std::optional<int32_t>()>;

    // Somebody who is always slower than the equipment does the latest `most` of what waits for him.
    Orders(const char* threadName, platform::Priority priority, size_t most, RunTime runTime = {});
    ~Orders() { m_exit.Set(); }

    void Add(std::function<void()> order);

    // Shows a text, instead of those that still wait to be shown there. One that fails is tried again, and one that was
    // shown is shown again to who has started anew: he has forgotten it.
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
    std::vector<Order> Do(std::vector<Order> due);  // what is to be tried again
    std::vector<Order> TakeForgotten();

    const size_t m_most;
    const RunTime m_runTime;
    platform::Event m_exit;
    platform::Event m_hasCome{platform::Event::Auto};
    platform::Guarded<std::vector<Order>> m_waiting;
    std::vector<Order> m_shown;  // texts that may be forgotten
    int64_t m_lastLook = 0;      // whether they are
    platform::Thread m_thread;
};

}  // namespace captureservice
