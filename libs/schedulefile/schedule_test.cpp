/*
 * Checks the walks over hand-overs on schedules made in memory, without files. Each test supplies
 * a reader of its own that builds events from a short table, and RulingAt wraps this for the
 * questions about one moment. The cases cover chains, circles, ties, schedules that are missing
 * and paths that never repeat.
 */
#include "libs/schedulefile/schedule.h"

#include <map>

#include <gmock/gmock.h>

namespace {

struct Handover {
    const char* to;
    uint32_t hour;
    uint32_t firstYear = 2000;
    uint8_t days = 0x7F;
};

using Schedules = std::map<std::string, std::vector<Handover>>;

// Asks on 1 January 2026 at the full hour. Each hand-over lasts from its hour until 23:59, so one
// from 17 is not yet due at 16. `from` has to be among the schedules, as its result is used
// unchecked.
std::string RulingAt(const Schedules& schedules, const std::string& from, int hour, int weekday = 3) {
    // Unlike ReadSchedule this also gives schedules without events, which serve as the ends of
    // chains.
    const auto read = [&](std::string_view path) -> std::optional<Schedule> {
        const auto found = schedules.find(std::string(path));
        if (found == schedules.end()) return {};
        Schedule schedule{found->first, {}};
        for (const Handover& handover : found->second) {
            ScheduleEvent& event = schedule.events.emplace_back();
            SetFieldText(event.eventType, "SDX");
            SetFieldText(event.event, handover.to);
            event.start = ScheduleTime(handover.hour, 0);
            event.stop = ScheduleTime(23, 59);
            event.firstDate = ScheduleDate(handover.firstYear, 1, 1);
            event.lastDate = ScheduleDate(2100, 1, 1);
            event.days = handover.days;
        }
        return schedule;
    };
    std::tm now{};
    now.tm_year = 126;
    now.tm_mday = 1;
    now.tm_hour = hour;
    now.tm_wday = weekday;
    return RulingSchedule(*read(from), now, read).path;
}

TEST(Schedule, TheLatestHandoverOfTheDayCountsFromWhereverOneStarts) {
    const Schedules daily = {{"C:\\Day", {{"C:\\Night", 17}}}, {"C:\\Night", {{"C:\\Day", 8}}}};
    // At 12 the hand-over of 17 is not due, so each way ends at C. At 18 all three are due and
    // form a circle, in which the one of 17 counts and leads to A.
    const Schedules shifts = {{"C:\\A", {{"C:\\B", 8}}}, {"C:\\B", {{"C:\\C", 12}}}, {"C:\\C", {{"C:\\A", 17}}}};
    // Both are due from midnight, so the first date decides: that of 2026 is later than that of
    // 2025, and Summer rules.
    const Schedules seasons = {{"C:\\Summer", {{"C:\\Winter", 0, 2025}}}, {"C:\\Winter", {{"C:\\Summer", 0, 2026}}}};
    // No circle, so the hours are not compared: A leads to B from 12, and B on to C although that
    // is due since 8.
    const Schedules late = {{"C:\\A", {{"C:\\B", 12}}}, {"C:\\B", {{"C:\\C", 8}}}, {"C:\\C", {}}};
    // The hours do not rise along the circle. The latest, 6, leads from D to A, wherever the walk
    // enters.
    const Schedules round = {
        {"C:\\A", {{"C:\\B", 1}}}, {"C:\\B", {{"C:\\C", 5}}}, {"C:\\C", {{"C:\\D", 2}}}, {"C:\\D", {{"C:\\A", 6}}}};
    const struct {
        const Schedules& schedules;
        int hour;
        const char* ruling;
    } cases[] = {{daily, 8, "C:\\Day"}, {daily, 16, "C:\\Day"}, {daily, 17, "C:\\Night"},   {daily, 23, "C:\\Night"},
                 {shifts, 12, "C:\\C"}, {shifts, 18, "C:\\A"},  {seasons, 0, "C:\\Summer"}, {seasons, 12, "C:\\Summer"},
                 {late, 12, "C:\\C"},   {round, 12, "C:\\A"}};
    for (const auto& each : cases)
        for (const auto& [from, handovers] : each.schedules)
            EXPECT_EQ(RulingAt(each.schedules, from, each.hour), each.ruling) << from << " at " << each.hour;

    // Before 8 neither hand-over is due, so the schedule that one starts from stays.
    EXPECT_EQ(RulingAt(daily, "C:\\Night", 7), "C:\\Night") << "since yesterday";
    const Schedules equal = {{"C:\\A", {{"C:\\B", 8}}}, {"C:\\B", {{"C:\\A", 8}}}};
    // Of equal hand-overs the last one walked counts, and in a circle that one leads back to the
    // start.
    for (const char* from : {"C:\\A", "C:\\B"})
        EXPECT_EQ(RulingAt(equal, from, 12), from) << "both have the same right";
    EXPECT_EQ(RulingAt({{"C:\\A", {{"C:\\A", 0}}}}, "C:\\A", 12), "C:\\A");
    EXPECT_EQ(RulingAt({{"C:\\A", {{"C:\\Gone", 8}}}}, "C:\\A", 12), "C:\\A");
    // Three are due, and the one that started last, at 10, is followed. B and D do not exist, so
    // following either would leave A in force.
    EXPECT_EQ(RulingAt({{"C:\\A", {{"C:\\B", 9}, {"C:\\C", 10}, {"C:\\D", 8}}}, {"C:\\C", {}}}, "C:\\A", 12), "C:\\C");
}

// Its folder may have a link to itself, and the schedule names the one behind that.
TEST(Schedule, ThatLeadsOnAndOnComesToAnEnd) {
    // The file is named relative to its schedule, so each step leads one folder deeper. No path
    // comes twice, and the search for a circle never ends the walk.
    const auto read = [](std::string_view path) {
        Schedule schedule{std::string(path), std::vector<ScheduleEvent>(100)};
        SetFieldText(schedule.events[0].eventType, "SDX");
        SetFieldText(schedule.events[0].event, "Again\\Day.SDX");
        schedule.events[0].stop = schedule.events[0].lastDate = UINT32_MAX;
        schedule.events[0].days = 0x7F;
        return std::optional(schedule);
    };
    // The first schedule is read outside the limit. After three more the count is 300, above 250,
    // so the fourth is refused and the third stays in force.
    EXPECT_EQ(RulingSchedule(*read("C:\\Day.SDX"), {}, ReadAtMost(250, read)).path, "C:\\Again\\Again\\Again\\Day.SDX");
}

TEST(Schedule, NeedsAllThatItMayComeTo) {
    const auto read = [](std::string_view path) -> std::optional<Schedule> {
        const std::map<std::string_view, std::vector<std::pair<const char*, const char*>>> schedules = {
            {"C:\\A.Lib\\Day.SDX",
             {{"SQX", "Intro.SQX"},
              {"DIM", " "},
              {"ROT", "..\\B.Lib\\Ad.SQX"},
              {"SDX", "Night.SDX"},
              {"SDX", "Gone.SDX"}}},
            {"C:\\A.Lib\\Night.SDX", {{"SQX", "INTRO.sqx"}, {"SQX", "Moon.SQX"}, {"SDX", "day.SDX"}}}};
        const auto found = schedules.find(path);
        if (found == schedules.end()) return {};
        Schedule schedule{std::string(path), {}};
        for (const auto& [type, file] : found->second) {
            ScheduleEvent& event = schedule.events.emplace_back();
            SetFieldText(event.eventType, type);
            SetFieldText(event.event, file);
        }
        return schedule;
    };
    // Night.SDX names Intro.SQX in other letters and leads back to Day.SDX; neither is listed
    // twice. Gone.SDX is listed though it cannot be read, and DIM names no file. Moon.SQX comes
    // last, as Night.SDX is read only after all events of Day.SDX.
    EXPECT_THAT(FilesOfSchedule("C:\\A.Lib\\Day.SDX", read),
                testing::ElementsAre("C:\\A.Lib\\Day.SDX", "C:\\A.Lib\\Intro.SQX", "C:\\B.Lib\\Ad.SQX",
                                     "C:\\A.Lib\\Night.SDX", "C:\\A.Lib\\Gone.SDX", "C:\\A.Lib\\Moon.SQX"));
}

}  // namespace
