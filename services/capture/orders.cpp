#include "services/capture/orders.h"

#include <algorithm>
#include <utility>

#include "platform/time/blocking.h"
#include "platform/time/clock.h"

namespace captureservice {

Orders::Orders(const char* threadName, platform::Priority priority, size_t most, RunTime runTime)
    : m_most(most),
      m_runTime(std::move(runTime)),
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
    constexpr int kUntilRetry = 1000, kUntilLook = 5000;
    std::vector<Order> due;  // all of it is done before anything is replaced, so that each text has its turn
    int64_t nextLook = 0;
    const auto pause = [&] { return !due.empty() ? kUntilRetry : !m_shown.empty() ? kUntilLook : platform::kForever; };
    while (platform::WaitAny({&m_exit, &m_hasCome}, pause()) != 0) {
        std::vector<Order> all;
        if (platform::Ticks() >= nextLook) {
            all = TakeForgotten();
            nextLook = platform::After(kUntilLook);
        }
        for (Order& order : due) Put(std::move(order), all);
        for (Order& order : std::exchange(*m_waiting.Hold(), {})) Put(std::move(order), all);
        due = Do(std::move(all));
    }
}

std::vector<Orders::Order> Orders::TakeForgotten() {
    const int64_t now = platform::Ticks();
    bool areForgotten = false;
    if (!m_shown.empty()) {
        const auto runTime = m_runTime();
        if (!runTime) return {};
        areForgotten = *runTime * platform::kTicksPerMillisecond < platform::Ticks() - m_lastLook;
    }
    m_lastLook = now;
    if (!areForgotten) return {};
    for (Order& order : m_shown) order.isDone = false;
    return std::exchange(m_shown, {});
}

std::vector<Orders::Order> Orders::Do(std::vector<Order> due) {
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
        if (!order.isDone || std::ranges::any_of(left, overlaps))
            left.push_back(std::move(order));
        else if (order.place && m_runTime)
            Put(std::move(order), m_shown);
    }
    return left;
}

}  // namespace captureservice
