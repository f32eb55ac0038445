#include "services/capture/timed_counter.h"

#include <algorithm>
#include <utility>

#include "platform/service/console.h"

namespace captureservice {

using platform::Guard;

void CLxCRtdTimedCounter::CountTo(std::string_view text, const Odometer::Settings& settings, Write write) {
    {
        Guard guard(m_lock);
        m_odometer.Set(settings);
        m_odometer.SetGoal(text, platform::Ticks());
        m_write = std::move(write);
    }
    m_hasGoal.Set();
    if (!m_thread.Exists())
        m_thread = platform::Thread(
            "capture counter", [this] { Run(); }, platform::Thread::Running, m_priority);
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

void CLxCRtdTimedCounter::Arrive() {
    m_exit.Set();
    m_thread.Join();
    m_odometer.Arrive();
    Send();
}

void CLxCRtdTimedCounter::Send() {
    std::string trace;
    {
        Guard guard(m_lock);
        m_write(m_odometer.Text());
        trace = m_odometer.Trace();
    }
    platform::ConsoleStatus(0, 15, trace);
}

bool Place::Overlaps(const Place& other) const {
    return text == other.text && (versions & other.versions) &&
           std::max(offset, other.offset) < std::min(End(), other.End());
}

void Counters::CountTo(const Place& place, std::string_view text, const Odometer::Settings& settings,
                       CLxCRtdTimedCounter::Write write) {
    if (text.empty() || text.size() > Odometer::kLongest) return;
    if (!m_counters.contains(place)) End(place);
    m_counters.try_emplace(place, m_priority).first->second.CountTo(text, settings, std::move(write));
}

void Counters::End(const Place& place) {
    for (auto one = m_counters.begin(); one != m_counters.end();) {
        auto& [its, counter] = *one;
        if (!its.Overlaps(place)) {
            ++one;
            continue;
        }
        if (!place.Covers(its)) counter.Arrive();
        one = m_counters.erase(one);
    }
}

}  // namespace captureservice
