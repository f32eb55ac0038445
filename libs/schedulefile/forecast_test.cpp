#include "libs/schedulefile/forecast.h"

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
    if (words.size() > 3) row[kScheduleFirstDate] = words[3];
    for (int day = 0; words.size() > 4 && day < 7; ++day)
        row[kScheduleSunday + day] = words[4][static_cast<size_t>(day)] == 'x' ? "x" : " ";
    return EventOf(row);
}

// From the 4th of July 1998, a Saturday.
std::string Told(const std::vector<std::string>& events, int days = 1, int start = 0, int stop = 1439) {
    std::vector<ScheduleEvent> coded;
    for (const std::string& event : events) coded.push_back(Event(event));
    const std::chrono::sys_days first = std::chrono::year(1998) / 7 / 4;
    std::string told;
    for (const ForecastSpan& span : Forecast(coded, {first, first + std::chrono::days(days - 1), start, stop}))
        told += Format("%d %d:%02d+%d ", span.start.tm_mday, span.start.tm_hour, span.start.tm_min,
                       static_cast<int>(span.minutes));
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
        {{"SQX 0:00 23:59", "SDX 12:00 :"}, 2, "4 0:00+720 4 12:00+1 5 0:00+720 5 12:00+1 "},
        {{"SDX 0:00 :"}, 3, "4 0:00+3 "},
        {{"SQX 9:00 8:00"}, 1, ""},
        {{}, 1, ""},
    };
    for (const auto& c : cases) EXPECT_EQ(Told(c.events, c.days), c.told) << testing::PrintToString(c.events);
    EXPECT_EQ(Told({"SQX 8:00 17:00"}, 2, 9 * 60, 10 * 60), "4 9:00+122 ");
}

// Whatever the boundaries are, each minute is told as the sign would see it.
TEST(Forecast, IsWhatIsDueInEachMinute) {
    std::vector<ScheduleEvent> events;
    for (const char* event : {"SQX 6:30 20:00", "SQX 0:00 12:00 7/5/1998", "ROT 7:00 19:00 1/1/1998 -x-x-x-",
                              "BLANK 12:15 12:45", "BRIGHT 6:00 18:00", "DIM 17:00 23:00"})
        events.push_back(Event(event));
    const std::chrono::sys_days first = std::chrono::year(1998) / 7 / 4;
    const auto spans = Forecast(events, {first, first + std::chrono::days(6)});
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
