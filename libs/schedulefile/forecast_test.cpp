#include "libs/schedulefile/forecast.h"

#include <map>

#include <gtest/gtest.h>

#include "libs/schedulefile/due_events.h"
#include "platform/base/text.h"

namespace {

using platform::Format;

// "SQX 8:00 17:00", with the first date and the weekdays where they matter.
ScheduleEvent Event(std::string_view text) {
    const auto words = platform::Split(text, " ");
    ScheduleRow row = {"1", "", "A.SQX", "", "", "1/1/1998", "12/31/2098", "x", "x", "x", "x", "x", "x", "x", "1"};
    row[kScheduleEventType] = words[0];
    row[kScheduleStartTime] = words[1];
    row[kScheduleStopTime] = words[2];
    if (words.size() > 3) row[words[3].ends_with(".SDX") ? kScheduleEvent : kScheduleFirstDate] = words[3];
    for (int day = 0; words.size() > 4 && day < 7; ++day)
        row[kScheduleSunday + day] = words[4][static_cast<size_t>(day)] == 'x' ? "x" : " ";
    return EventOf(row);
}

// From the 4th of July 1998, a Saturday.
std::string Told(const std::vector<std::string>& events, int days = 1, int start = 0, int stop = 1439,
                 const std::map<std::string, std::vector<std::string>>& others = {}) {
    const auto code = [](const std::string& path, const std::vector<std::string>& texts) {
        Schedule schedule{path, {}};
        for (const std::string& event : texts) schedule.events.push_back(Event(event));
        return schedule;
    };
    const auto read = [&](std::string_view path) {
        const auto found = others.find(std::string(path));
        return found == others.end() ? std::nullopt : std::optional(code(found->first, found->second));
    };
    std::vector<Schedule> schedules = {code("C:\\Day.SDX", events)};
    const std::chrono::sys_days first = std::chrono::year(1998) / 7 / 4;
    std::string told;
    for (const ForecastSpan& span :
         Forecast(schedules, {first, first + std::chrono::days(days - 1), start, stop}, read))
        told += Format("%s%d %d:%02d+%d ", span.schedule ? "other " : "", span.start.tm_mday, span.start.tm_hour,
                       span.start.tm_min, static_cast<int>(span.minutes));
    return told;
}

TEST(Forecast, TellsWhenSomethingElseIsDue) {
    const struct {
        std::vector<std::string> events;
        int days;
        const char* told;
    } cases[] = {
        {{"SQX 8:00 17:00"}, 1, "4 8:00+541 4 17:01+419 "},
        {{"SQX 8:00 17:00"}, 2, "4 8:00+541 4 17:01+899 5 8:00+541 5 17:01+419 "},
        {{"SQX 0:00 23:59"}, 3, "4 0:00+4320 "},
        {{"SQX 0:00 23:59 1/1/1998 xxxxxx-"}, 3, "5 0:00+2880 "},
        {{"SQX 0:00 23:59 7/6/1998"}, 3, "6 0:00+1440 "},
        {{"DIM 6:00 9:00", "DIM 8:00 9:00"}, 1, "4 6:00+181 4 9:01+899 "},
        {{"SQX 8:00 9:00", "SQX 9:00 10:00"}, 1, "4 8:00+60 4 9:00+1 4 9:01+60 4 10:01+839 "},
        {{"SQX 0:00 23:59", "SDX 12:00 :"}, 2, "4 0:00+720 4 12:00+720 5 0:00+720 5 12:00+720 "},  // to nobody
        {{"SQX 9:00 8:00"}, 1, ""},
        {{}, 1, ""},
    };
    for (const auto& c : cases) EXPECT_EQ(Told(c.events, c.days), c.told) << testing::PrintToString(c.events);
    EXPECT_EQ(Told({"SQX 8:00 17:00"}, 2, 9 * 60, 10 * 60), "4 9:00+122 ");
}

TEST(Forecast, FollowsHandoversAsSignsDo) {
    const std::vector<std::string> day = {"SQX 8:00 23:59", "SDX 17:00 : Night.SDX"};
    // Back in the morning; on to a third one; not at all.
    EXPECT_EQ(Told(day, 2, 0, 1439, {{"C:\\Night.SDX", {"SQX 0:00 23:59", "SDX 8:00 : Day.SDX"}}}),
              "4 8:00+540 other 4 17:00+900 5 8:00+540 other 5 17:00+420 ");
    EXPECT_EQ(Told(day, 2, 0, 1439,
                   {{"C:\\Night.SDX", {"SQX 0:00 23:59", "SDX 6:00 : Next.SDX"}}, {"C:\\Next.SDX", {"DIM 7:00 8:00"}}}),
              "4 8:00+540 other 4 17:00+780 other 5 6:00+60 other 5 7:00+61 other 5 8:01+959 ");
    EXPECT_EQ(Told(day, 2, 0, 1439, {{"C:\\Night.SDX", {"SQX 18:00 19:00"}}}),
              "4 8:00+540 other 4 17:00+60 other 4 18:00+61 other 4 19:01+1379 other 5 18:00+61 other 5 19:01+299 ");
}

// Whatever the boundaries are, each minute is told as the sign would see it.
TEST(Forecast, IsWhatIsDueInEachMinute) {
    std::vector<ScheduleEvent> events;
    for (const char* event : {"SQX 6:30 20:00", "SQX 0:00 12:00 7/5/1998", "ROT 7:00 19:00 1/1/1998 -x-x-x-",
                              "BLANK 12:15 12:45", "BRIGHT 6:00 18:00", "DIM 17:00 23:00"})
        events.push_back(Event(event));
    const std::chrono::sys_days first = std::chrono::year(1998) / 7 / 4;
    std::vector<Schedule> schedules = {{"C:\\Week.SDX", events}};
    const auto spans = Forecast(schedules, {first, first + std::chrono::days(6)});
    size_t next = 0;
    DueEvents told;
    for (int minute = 0; minute < 7 * 1440; ++minute) {
        std::tm now{};
        now.tm_year = 98;
        now.tm_mon = 6;
        now.tm_mday = 4 + minute / 1440;
        now.tm_wday = (6 + minute / 1440) % 7;
        now.tm_hour = minute % 1440 / 60;
        now.tm_min = minute % 60;
        if (next < spans.size() && spans[next].start.tm_mday == now.tm_mday &&
            spans[next].start.tm_hour == now.tm_hour && spans[next].start.tm_min == now.tm_min) {
            std::tm start = spans[next++].start;
            told = FindDueEvents(events, start);
        }
        ASSERT_EQ(FindDueEvents(events, now), told) << minute;
    }
    EXPECT_EQ(next, spans.size());
}

}  // namespace
