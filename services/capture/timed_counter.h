// Shows the numbers that a capture file wants to see counted: see odometer.h for how they run. All of them share one
// counter, and every number also goes wherever an earlier one went.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "libs/facades/sign_service.h"
#include "platform/time/event.h"
#include "platform/time/lock.h"
#include "platform/time/thread.h"
#include "services/capture/odometer.h"

namespace captureservice {

class CLxCRtdPort;
class SignInputs;

class CLxCRtdTimedCounter {
public:
    using Record = std::function<void(CLxCRtdPort& port, std::string_view text)>;  // writes one

    CLxCRtdTimedCounter(SignInputs& inputs, platform::Priority priority) : m_inputs(inputs), m_priority(priority) {}
    ~CLxCRtdTimedCounter();
    CLxCRtdTimedCounter(const CLxCRtdTimedCounter&) = delete;
    CLxCRtdTimedCounter& operator=(const CLxCRtdTimedCounter&) = delete;

    // A text of 1 to 20 characters; others are refused. Inputs count from 0. The port outlives the counter.
    bool SendToSign(const Odometer::Settings& settings, const std::string& server, int32_t input, std::string_view text,
                    int32_t offset);
    bool SendToPort(const Odometer::Settings& settings, CLxCRtdPort& port, std::string_view text, Record record);

private:
    struct Targets {
        std::vector<CLxCRtdPort*> ports;
        Record record;
        std::vector<std::string> servers;
        int32_t input = 0;
        int32_t offset = 0;
    };

    template <class Change>
    bool SetGoal(const Odometer::Settings& settings, std::string_view text, Change change);
    void Run();
    void Send();

    SignInputs& m_inputs;
    const platform::Priority m_priority;
    platform::Event m_exit;
    platform::Event m_hasGoal{platform::Event::Auto};

    platform::Lock m_lock;  // for these two
    Odometer m_odometer{platform::Ticks()};
    Targets m_targets;

    CLxCmnSS m_signs;  // the thread's own
    platform::Thread m_thread;
};

}  // namespace captureservice
