#include "services/capture/orders.h"

#include <algorithm>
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
        due = Do(std::move(due));
    }
}

std::vector<Orders::Order> Orders::Do(std::vector<Order> due) const {
    std::vector<Order> left, shown;
    for (Order& order : due) {
        if (m_exit.IsSet()) return {};
        const auto overlaps = [&](const Order& former) {
            return order.place && former.place && order.place->Overlaps(*former.place);
        };
        if (!order.isDone || std::ranges::any_of(shown, overlaps)) {
            order.isDone = order.run();
            if (order.isDone) shown.push_back(order);
        }
        if (!order.isDone || std::ranges::any_of(left, overlaps)) left.push_back(std::move(order));
    }
    return left;
}

}  // namespace captureservice
