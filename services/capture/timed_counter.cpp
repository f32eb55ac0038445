#include "services/capture/timed_counter.h"

#include <algorithm>

#include "platform/service/console.h"
#include "services/capture/sign_inputs.h"

namespace captureservice {

using platform::Guard;

namespace {

template <class List, class Item>
void AddOnce(List& list, const Item& item) {
    if (std::ranges::find(list, item) == list.end()) list.push_back(item);
}

}  // namespace

CLxCRtdTimedCounter::~CLxCRtdTimedCounter() {
    m_exit.Set();
}

template <class Change>
bool CLxCRtdTimedCounter::SetGoal(const Odometer::Settings& settings, std::string_view text, Change change) {
    if (text.empty() || text.size() > Odometer::kLongest) return false;
    {
        Guard guard(m_lock);
        m_odometer.Set(settings);
        m_odometer.SetGoal(text, platform::Ticks());
        change(m_targets);
    }
    m_hasGoal.Set();
    if (!m_thread.Exists())
        m_thread = platform::Thread(
            "capture counter", [this] { Run(); }, platform::Thread::Running, m_priority);
    return true;
}

bool CLxCRtdTimedCounter::SendToSign(const Odometer::Settings& settings, const std::string& server, int32_t input,
                                     std::string_view text, int32_t offset) {
    return SetGoal(settings, text, [&](Targets& targets) {
        AddOnce(targets.servers, server);
        targets.input = input;
        targets.offset = offset;
    });
}

bool CLxCRtdTimedCounter::SendToPort(const Odometer::Settings& settings, CLxCRtdPort& port, std::string_view text,
                                     Record record) {
    return SetGoal(settings, text, [&](Targets& targets) {
        AddOnce(targets.ports, &port);
        targets.record = std::move(record);
    });
}

void CLxCRtdTimedCounter::Run() {
    platform::Event isDue(platform::Event::Auto);
    platform::Timer timer(isDue);
    for (int period = 0, patience = platform::kForever;;) {
        const int what = platform::WaitAny({&m_exit, &m_hasGoal, &isDue}, patience);
        if (what == 0) return;
        if (what != platform::kTimeout) {
            Guard guard(m_lock);
            m_odometer.Step(platform::Ticks());
            patience = m_odometer.SendPeriod();
            if (what == 1 || period != m_odometer.StepPeriod()) {
                period = m_odometer.StepPeriod();
                timer.Start(platform::Ticks() + period * platform::kTicksPerMillisecond, period);
            }
        }
        Send();
    }
}

// The capture goes on meanwhile, whatever a sign service takes.
void CLxCRtdTimedCounter::Send() {
    Targets targets;
    std::string text, trace;
    {
        Guard guard(m_lock);
        targets = m_targets;
        text = m_odometer.Text();
        trace = m_odometer.Trace();
    }
    for (CLxCRtdPort* port : targets.ports) targets.record(*port, text);
    for (const std::string& server : targets.servers)
        m_inputs.Set(m_signs, server, targets.input, text, targets.offset);
    platform::ConsoleStatus(0, 15, trace);
}

}  // namespace captureservice
