// Runs the schedule of a sign: looks once a minute which of its events are due, and has the sign play, blank and dim as
// they say. A schedule is read on the thread of the databases; everything else happens on the thread of its own.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "common/schedule_event.h"
#include "platform/link/parameters.h"
#include "platform/time/event.h"
#include "platform/time/thread.h"

namespace signservice {

class CSign;

class Scheduler {
public:
    explicit Scheduler(CSign& sign) : m_sign(sign) {}

    bool Start();  // the thread waits for Resume; false when there can be none
    void Resume();
    bool Wait(int milliseconds);  // the sign's stop event must be set before the end

    // These note what is asked for; the file is read soon after. A schedule that cannot be read leaves the present one
    // running. Under the sign's lock.
    void RunSchedule(std::string_view path);
    void EndSchedule();
    void OverrideSchedule();  // an operator plays something else: the next evaluation starts the schedule's own anew

    // Under the sign's lock, too.
    const std::string& Path() const { return m_path; }  // of the schedule that runs
    uint32_t ChangeCount() const { return m_changeCount; }
    bool GetEvents(platform::OutBytes& events, int32_t& count) const;  // each a ScheduleEvent

    // Waits for the answer: the files of a schedule that the sign cannot play, or the schedule itself when it cannot be
    // read. Without the sign's lock.
    std::vector<std::string> Verify(std::string_view path) const;

private:
    enum class Handover { No, Yes };  // whether another schedule may take over

    void Ask(std::string path);
    void ReadSchedule();
    void SchedulerThread();
    void EvaluateSchedule(Handover handover);
    std::string WritePlaylist(const std::vector<std::string>& sequences) const;
    void ShowStatus() const;

    CSign& m_sign;
    platform::Event m_changed{platform::Event::Auto};  // a schedule has been read or ended
    platform::Thread m_thread;
    uint32_t m_wakes = 0;

    // Under the sign's lock.
    std::optional<std::string> m_request;  // the schedule to run, empty to end the present one
    std::string m_path;
    std::vector<ScheduleEvent> m_events;
    bool m_hasEnded = false;     // and the sign is still to be blanked
    bool m_playsFormer = false;  // the sign still plays what a schedule before this one had it play
    uint32_t m_changeCount = 0;  // grows with everything that happens to the events or by them
};

}  // namespace signservice
