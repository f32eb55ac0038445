// Shows the numbers that a capture file wants to see counted: see odometer.h for how they run.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <string_view>

#include "platform/time/event.h"
#include "platform/time/lock.h"
#include "platform/time/thread.h"
#include "services/capture/odometer.h"

namespace captureservice {

// One number, which is shown again and again until the counter goes.
class CLxCRtdTimedCounter {
public:
    using Write = std::function<void(std::string_view text)>;  // returns at once

    explicit CLxCRtdTimedCounter(platform::Priority priority) : m_priority(priority) {}
    ~CLxCRtdTimedCounter() { m_exit.Set(); }
    CLxCRtdTimedCounter(const CLxCRtdTimedCounter&) = delete;
    CLxCRtdTimedCounter& operator=(const CLxCRtdTimedCounter&) = delete;

    void CountTo(std::string_view text, const Odometer::Settings& settings, Write write);
    void Arrive();  // at once, and write no more

private:
    void Run();
    void Send();

    const platform::Priority m_priority;
    platform::Event m_exit;
    platform::Event m_hasGoal{platform::Event::Auto};

    platform::Lock m_lock;  // for these two
    Odometer m_odometer{platform::Ticks()};
    Write m_write;

    platform::Thread m_thread;
};

// A part of a text that is shown somewhere.
struct Place {
    std::string text;       // names it
    uint32_t versions = 1;  // bits: what signs show, and what is prepared
    int64_t offset = 0;
    int64_t length = 1;

    int64_t End() const { return offset + length; }
    bool Overlaps(const Place& other) const;
    bool Covers(const Place& other) const {
        return text == other.text && offset <= other.offset && other.End() <= End();
    }
    auto operator<=>(const Place&) const = default;
};

// Each number counts at a place of its own, until something else is written there.
class Counters {
public:
    explicit Counters(platform::Priority priority) : m_priority(priority) {}

    // A text of 1 to 20 characters; others are left out.
    void CountTo(const Place& place, std::string_view text, const Odometer::Settings& settings,
                 CLxCRtdTimedCounter::Write write);

    // To be called before anything is written there. No number writes there afterwards. One of which a part will still
    // be seen arrives.
    void End(const Place& place);

private:
    const platform::Priority m_priority;
    std::map<Place, CLxCRtdTimedCounter> m_counters;
};

}  // namespace captureservice
