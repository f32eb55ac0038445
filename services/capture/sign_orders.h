// What is to be done on the signs of one computer, in its order. Who is silent holds up nobody else.
#pragma once

#include <deque>
#include <functional>

#include "libs/commands/run.h"
#include "libs/facades/sign_service.h"
#include "platform/time/event.h"
#include "platform/time/guarded.h"
#include "platform/time/thread.h"

namespace captureservice {

class SignOrders {
public:
    struct Signs {
        CLxCmnSS service = {};
        commands::SignServices commands{service};
    };
    using Order = std::function<void(Signs& signs)>;  // from a thread of its own

    explicit SignOrders(platform::Priority priority);
    ~SignOrders() { m_exit.Set(); }

    void Add(Order order);

private:
    void Run();

    platform::Event m_exit;
    platform::Event m_hasCome{platform::Event::Auto};
    platform::Guarded<std::deque<Order>> m_orders;
    Signs m_signs;
    platform::Thread m_thread;
};

}  // namespace captureservice
