// What a schedule will do on some days, in lines of text: each moment from which on something else is due, and what
// that is.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "apps/schedule/event_dialogs.h"
#include "apps/schedule/event_list.h"
#include "libs/schedulefile/forecast.h"
#include "platform/base/text.h"
#include "platform/window/progress.h"

namespace schedule {

class Verification {
public:
    // Works on copies, and may take a while. After Cancel it has what was found so far.
    static Verification Run(EventList events, const std::string& schedule, const VerificationPlan& plan,
                            platform::Progress& progress);
    bool IsComplete() const { return m_isComplete; }

    enum class Icon { Schedule, Sequence, Rotation, Dim, Bright, Blank };
    struct Line {
        std::string text;
        Icon icon;
        std::string sequence = {};  // its full path, where there is one to tell more about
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

    DueEvents DueAt(const Moment& moment) const {
        return FindDueEvents(m_schedules, moment.span.schedule, moment.span.start);
    }
    void AddTimes(Moment& moment, size_t index, platform::Progress& progress);
    std::string NameOf(std::string_view file) const;

    bool m_isComplete = false;
    bool m_hasRunTimes = false;
    Display m_display;
    mutable std::vector<Schedule> m_schedules;  // this one and those that follow; marked when it is asked what is due
    std::map<std::string, uint32_t, platform::LessNoCase> m_runTimes;  // milliseconds, by paths
    std::vector<Moment> m_moments;
};

}  // namespace schedule
