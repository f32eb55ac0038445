#include "services/capture/orders.h"

#include <utility>

namespace captureservice {

Orders::Orders(const char* threadName, platform::Priority priority, size_t most)
    : m_most(most),
      m_thread(
          threadName, [this] { Run(); }, platform::Thread::Running, priority) {}

void Orders::Add(Order order, const commands::Command* text) {
    const auto waiting = m_waiting.Hold();
    if (text) std::erase_if(*waiting, [=](const Waiting& each) { return each.text == text; });
    if (waiting->size() >= m_most) waiting->erase(waiting->begin());
    waiting->push_back({std::move(order), text});
    m_hasCome.Set();
}

// All that waits is done before anything is replaced again, so that each text has its turn.
void Orders::Run() {
    while (platform::WaitAny({&m_exit, &m_hasCome}) != 0) {
        for (const Waiting& each : std::exchange(*m_waiting.Hold(), {})) {
            if (m_exit.IsSet()) return;
            each.order();
        }
    }
}

}  // namespace captureservice
