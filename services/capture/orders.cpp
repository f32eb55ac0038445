#include "services/capture/orders.h"

#include <utility>

namespace captureservice {

Orders::Orders(const char* threadName, platform::Priority priority, size_t most)
    : m_most(most),
      m_thread(
          threadName, [this] { Run(); }, platform::Thread::Running, priority) {}

void Orders::Add(std::function<void()> order) {
    const auto once = [order = std::move(order)] {
        order();
        return true;
    };
    Add({once, {}});
}

void Orders::AddText(const Place& place, std::function<bool()> show) {
    Add({std::move(show), place});
}

void Orders::Add(Order order) {
    const auto waiting = m_waiting.Hold();
    Put(std::move(order), *waiting);
    if (waiting->size() > m_most) waiting->erase(waiting->begin());
    m_hasCome.Set();
}

void Orders::Put(Order order, std::vector<Order>& into) {
    if (order.place)
        std::erase_if(into, [&](const Order& former) { return former.place && order.place->Covers(*former.place); });
    into.push_back(std::move(order));
}

void Orders::Run() {
    constexpr int kUntilRetry = 1000;
    std::vector<Order> due;  // all of it is done before anything is replaced, so that each text has its turn
    while (platform::WaitAny({&m_exit, &m_hasCome}, due.empty() ? platform::kForever : kUntilRetry) != 0) {
        for (Order& order : std::exchange(*m_waiting.Hold(), {})) Put(std::move(order), due);
        std::erase_if(due, [this](const Order& order) { return m_exit.IsSet() || order.run(); });
    }
}

}  // namespace captureservice
