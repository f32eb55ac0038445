/*
 * Turns stored rows into events and follows hand-overs in two ways: RulingSchedule goes along
 * those due at one moment, FilesOfSchedule along all of them. Both get schedules through the
 * reader passed in and find an event's file with FileOf, relative to the schedule that names it.
 * ReadAtMost wraps a reader so that a walk over ever new paths ends.
 */
#include "libs/schedulefile/schedule.h"

#include <algorithm>
#include <set>
#include <utility>

#include "libs/datafile/file_names.h"
#include "libs/schedulefile/due_events.h"
#include "platform/base/text.h"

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

ScheduleReader ReadAtMost(size_t events, ScheduleReader read) {
    // The count lives in the function object, so a copy counts on by itself. It is tested before
    // reading, so the last schedule may go beyond the limit: with 250 and schedules of 100 events,
    // three are given.
    return [events, read = std::move(read), given = size_t{0}](std::string_view path) mutable {
        std::optional<Schedule> schedule = given > events ? std::nullopt : read(path);
        if (schedule) given += schedule->events.size();
        return schedule;
    };
}

Schedule RulingSchedule(Schedule schedule, const std::tm& now, const ScheduleReader& read) {
    struct Handover {
        Schedule from;
        ScheduleEvent event;
    };
    std::vector<Handover> way;
    for (;;) {
        const std::optional<size_t> due = FindDueEvents(schedule.events, now).schedule;
        if (!due) return schedule;
        const ScheduleEvent event = schedule.events[*due];
        const std::string path = schedule.FileOf(event);
        // The event and its path are taken before this, as the schedule itself moves into `way`.
        way.push_back({std::move(schedule), event});
        const auto isThere = [&](const Handover& one) { return platform::EqualNoCase(one.from.path, path); };
        const auto circle = std::ranges::find_if(way, isThere);
        if (circle != way.end()) {
            // Of equal ones the last: whoever rules already goes on.
            auto latest = circle;
            for (auto one = circle; one != way.end(); ++one)
                if (!IsLaterHandover(latest->event, one->event)) latest = one;
            // With Day to Night from 17:00 and Night to Day from 8:00, at 18:00 the first is the
            // latest, and the entry behind it, Night, rules. Behind the last entry the circle
            // begins again.
            return std::move((latest + 1 == way.end() ? circle : latest + 1)->from);
        }
        std::optional<Schedule> next = read(path);
        if (!next) return std::move(way.back().from);
        schedule = std::move(*next);
    }
}

std::vector<std::string> FilesOfSchedule(std::string_view path, const ScheduleReader& read) {
    std::vector<std::string> files = {std::string(path)}, schedules = files;
    std::set<std::string> known = {platform::Upper(path)};
    // By index, as the list grows meanwhile. A schedule that cannot be read stays among the files
    // but adds none.
    for (size_t i = 0; i < schedules.size(); ++i) {
        const std::optional<Schedule> schedule = read(schedules[i]);
        if (!schedule) continue;
        for (const ScheduleEvent& event : schedule->events) {
            const std::string_view type = FieldText(event.eventType);
            if (type != "SQX" && type != "ROT" && type != "SDX") continue;
            const std::string file = schedule->FileOf(event);
            if (!known.insert(platform::Upper(file)).second) continue;
            files.push_back(file);
            if (type == "SDX") schedules.push_back(file);
        }
    }
    return files;
}
