// Runs the schedule of a sign: looks once a minute which of its events are due, and has the sign play, blank and dim as
// they say. What operators and programs ask for goes first: for the rest of the minute where it overrides the schedule,
// else until other events are due or it has ended.
#pragma once

#include <cstdint>
#include <ctime>
#include <deque>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "libs/schedulefile/schedule.h"
#include "platform/time/event.h"
#include "platform/time/thread.h"
#include "services/sign/play_state.h"

namespace signservice {

class SignBase;
class StoredState;

class Scheduler {
public:
    // `dim` sets the level that the schedule asks for. It is called while the state is held.
    Scheduler(SignBase& sign, PlayState& state, StoredState& stored, std::function<void(uint8_t level)> dim)
        : m_sign(sign), m_state(state), m_stored(stored), m_dim(std::move(dim)) {}

    bool Start();  // the thread waits for Resume; false when there can be none
    void Resume() { m_thread.Resume(); }
    bool Wait(int milliseconds) { return m_thread.Join(milliseconds); }

    void RunSchedule(Schedule schedule);
    void AwaitSchedule(std::string_view path);  // and run it as soon as it can be read, if the settings still name it
    void EndSchedule();                         // the sign is as the caller leaves it
    void OverrideSchedule();  // an operator plays something else: the next full minute belongs to the schedule again
    bool GiveBack();          // to what people had chosen before; false when there is none, or something else plays
    bool TakeSignBack();      // at once, unless something else is asked for; false when no schedule runs

    void StoreSoon() { m_wake.Set(); }  // what is noted, as soon as the disk takes it

    // The files of a schedule that the sign cannot play, or the schedule itself when it cannot be read.
    std::vector<std::string> Verify(std::string_view path) const;

private:
    // One look at what is due. Files are read meanwhile, without the lock, and others may be quicker.
    struct Look {
        bool isFullMinute;
        uint64_t asked = 0;    // the state's askCount when it began
        uint32_t changes = 0;  // and the schedule's changeCount

        bool IsOvertaken(const SLoaderState& state) const;
    };

    // The schedule that rules at a moment, by the hand-overs since another one.
    struct Ruling {
        int64_t at;
        Schedule schedule = {};
        std::string from = {};
        std::string missing = {};  // one that was to take over and can't be read
        ChosenPlay chosen = {};
        // By what was due while the sign was off, or its clock wrong:
        std::optional<ScheduleEvent> dimming = {};  // it is as bright as this one has made it,
        bool isChosenOver = false;
        bool isEndedTooSoon = false;  // what people had chosen before
    };

    void SchedulerThread();
    void ChangeTo(Schedule schedule, SLoaderState& state);
    bool ReadAwaited();
    bool EvaluateSchedule(const std::tm& now, bool isFullMinute);
    Ruling FindRuling(const ScheduleState& before, const std::tm& now) const;
    Schedule CatchUp(const Schedule& from, const ScheduleState& before, const std::tm& now, const ScheduleReader& read,
                     Ruling& ruling) const;
    void HandOver(Ruling& ruling, SLoaderState& state);
    std::optional<std::vector<std::string>> TakeDueEvents(const std::tm& now, const Look& look, const Ruling& ruling,
                                                          SLoaderState& state);
    bool Play(const std::vector<std::string>& sequences, const Look& look);
    void RestDark(const ChosenPlay& chosen, SLoaderState& state);
    void DimBy(const ScheduleEvent& event);
    void TellFaults(const std::tm& now);
    void ShowStatus() const;

    SignBase& m_sign;
    PlayState& m_state;
    StoredState& m_stored;
    const std::function<void(uint8_t level)> m_dim;
    platform::Event m_wake{platform::Event::Auto};
    platform::Thread m_thread;
    uint32_t m_wakes = 0;
    std::string m_toldUnread, m_toldEnded;  // the schedules, as faults of the sign
};

}  // namespace signservice
