// What a schedule will do on some days, in lines of text: each moment from which on something else is due, and what
// that is.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "apps/schedule/event_dialogs.h"
#include "apps/schedule/event_list.h"
#include "libs/schedulefile/due_events.h"
#include "platform/window/progress.h"

namespace schedule {

class Verification {
public:
    // Works on copies, and may take a while. Nothing after Cancel.
    static std::optional<Verification> Run(const EventList& events, const std::string& schedule,
                                           const VerificationPlan& plan, platform::Progress& progress);

    enum class Icon { Schedule, Sequence, Rotation, Dim, Bright, Blank };
    struct Line {
        std::string text;
        Icon icon;
        int event = -1;  // its index, where there is one to tell more about
    };

    size_t Count() const { return m_moments.size(); }
    const std::tm& Start(size_t moment) const { return m_moments[moment].span.start; }
    std::string Text(size_t moment) const;
    bool IsAnythingDue(size_t moment) const { return m_moments[moment].isAnythingDue; }
    std::vector<Line> Due(size_t moment) const;  // in the order of one cycle

private:
    struct Moment {
        ForecastSpan span;
        uint64_t cycleTime = 0;  // milliseconds
        bool isAnythingDue = false;

        uint64_t Cycles() const { return cycleTime ? static_cast<uint64_t>(span.minutes) * 60'000 / cycleTime : 0; }
    };

    DueEvents DueAt(const Moment& moment) const { return FindDueEvents(m_events, moment.span.start); }

    bool m_hasRunTimes = false;
    Display m_display;
    std::vector<std::string> m_names;             // of the events
    mutable std::vector<ScheduleEvent> m_events;  // they are marked when it is asked which are due
    std::vector<uint32_t> m_runTimes;             // milliseconds
    std::vector<Moment> m_moments;
};

}  // namespace schedule
