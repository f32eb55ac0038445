// Runs the schedule of a sign: looks once a minute which of its events apply, and plays the sequences that are due.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/link/parameters.h"
#include "platform/time/thread.h"

class CSign;

class Scheduler {
public:
    explicit Scheduler(CSign& sign);
    ~Scheduler();  // the sign's stop event must be set

    bool Start();  // the thread waits for Resume; false when there can be none
    void Resume();
    bool Wait(int milliseconds);

    // These note what is asked for; the file is read soon after. Under the sign's lock.
    void RunSchedule(std::string_view path);
    void EndSchedule();
    void OverrideSchedule();  // an operator plays something else: the next evaluation starts the schedule's own anew

    // Under the sign's lock, too.
    const std::string& Path() const;  // of the schedule that runs
    uint32_t ChangeCount() const;
    bool GetEvents(platform::OutBytes& events, int32_t& count) const;  // 296 bytes each

    // Waits for the answer: what is wrong with a schedule, a text for each fault. Without the sign's lock.
    std::vector<std::string> Verify(std::string_view path);

private:
    struct State;

    CSign& m_sign;
    std::unique_ptr<State> m_state;
    platform::Thread m_thread;
};
