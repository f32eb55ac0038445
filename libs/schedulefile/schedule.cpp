#include "libs/schedulefile/schedule.h"

#include <utility>

#include "libs/datafile/file_names.h"
#include "libs/schedulefile/due_events.h"

std::string Schedule::FileOf(const ScheduleEvent& event) const {
    return CLxFiles::GetFullPath(FieldText(event.event), path);
}

std::optional<Schedule> ReadSchedule(std::string_view path) {
    std::vector<ScheduleRow> rows;
    if (LoadSchedule(path, rows) || rows.empty()) return {};
    Schedule schedule{std::string(path), {}};
    for (const ScheduleRow& row : rows) schedule.events.push_back(EventOf(row));
    return schedule;
}

// Each hand-over is later than the one before, so that there is an end to them.
Schedule RulingSchedule(Schedule schedule, const std::tm& now, const ScheduleReader& read) {
    std::optional<ScheduleEvent> last;
    for (;;) {
        const std::optional<size_t> due = FindDueEvents(schedule.events, now).schedule;
        if (!due) return schedule;
        const ScheduleEvent handover = schedule.events[*due];
        if (last && !IsLaterHandover(handover, *last)) return schedule;
        std::optional<Schedule> next = read(schedule.FileOf(handover));
        if (!next) return schedule;
        schedule = std::move(*next);
        last = handover;
    }
}
