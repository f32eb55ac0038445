#include "services/capture/sign_orders.h"

#include <utility>

namespace captureservice {

SignOrders::SignOrders(platform::Priority priority)
    : m_thread(
          "sign orders", [this] { Run(); }, platform::Thread::Running, priority) {}

// A computer that is always slower than what is captured does the latest.
void SignOrders::Add(Order order) {
    constexpr size_t kMostWaiting = 10'000;
    const auto orders = m_orders.Hold();
    if (orders->size() >= kMostWaiting) orders->pop_front();
    orders->push_back(std::move(order));
    m_hasCome.Set();
}

void SignOrders::Run() {
    while (platform::WaitAny({&m_exit, &m_hasCome}) != 0) {
        for (const Order& order : std::exchange(*m_orders.Hold(), {})) {
            if (m_exit.IsSet()) return;
            order(m_signs);
        }
    }
}

}  // namespace captureservice
