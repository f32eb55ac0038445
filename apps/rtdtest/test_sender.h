// Takes messages to the input of a sign service, by the way that a person has chosen, and hears what comes back.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "apps/rtdtest/test_message.h"
#include "platform/time/event.h"
#include "platform/time/lock.h"
#include "platform/time/thread.h"

namespace rtdtest {

struct Order {
    uint32_t type = 0;  // RtdType
    TestSettings settings;
    CommandValues values;
    bool isQuiet = false;  // one of many, which nobody wants to read
};

class RtdSender {
public:
    enum Line { Sent, Reply, Received, Failure };
    using Report = std::function<void(Line line, std::string text)>;  // in the sender's thread

    RtdSender(const TestSettings& settings, Report report);
    ~RtdSender();

    // One that is still to be sent is replaced: what comes too fast is out of date.
    void Send(Order order);

    class Way;

private:
    void Run();

    const TestSettings m_settings;
    const Report m_report;
    platform::Event m_stop;
    platform::Event m_hasOrder{platform::Event::Auto};
    platform::Lock m_lock;
    std::optional<Order> m_order;
    platform::Thread m_thread;
};

}  // namespace rtdtest
