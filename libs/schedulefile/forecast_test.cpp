/*
 * Checks forecasts, traces and the end of schedules against expected values and against slower
 * ways to the same answer. Schedules are written as short texts, and ReaderOf serves them by path
 * in place of files, so hand-overs can lead to known schedules or to nobody. Told spells out spans
 * for comparison. One test compares a week minute by minute with FindDueEvents; another lets Plan
 * make up random schedules and work out by itself, hour by hour, who rules and what plays.
 */
#include "libs/schedulefile/forecast.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <numeric>
#include <random>

#include <gtest/gtest.h>

#include "libs/schedulefile/due_events.h"
#include "platform/base/text.h"

namespace {

using platform::Format;

// "SQX 8:00 17:00", with the first date, the weekdays and the last date where they matter, or "SDX 8:00 : B.SDX".
ScheduleEvent Event(std::string_view text) {
    // The first three words have fixed places; the rest are told apart by their looks. A date as
    // the fourth word is the first date, a later one the last date, except that a hand-over's is
    // the first date wherever it stands, since its fourth word names the file. What is neither a
    // file nor a date must be seven marks, from Sunday on.
    const auto words = platform::Split(text, " ");
    ScheduleRow row = {"1", "", "A.SQX", "", "", "1/1/1998", "12/31/2098", "x", "x", "x", "x", "x", "x", "x", "1"};
    row[kScheduleEventType] = words[0];
    row[kScheduleStartTime] = words[1];
    row[kScheduleStopTime] = words[2];
    for (size_t i = 3; i < words.size(); ++i) {
        if (words[i].ends_with(".SDX"))
            row[kScheduleEvent] = words[i];
        else if (words[i].find('/') != words[i].npos)
            row[i == 3 || words[0] == "SDX" ? kScheduleFirstDate : kScheduleLastDate] = words[i];
        else
            for (size_t day = 0; day < 7; ++day) row[kScheduleSunday + day] = words[i][day] == 'x' ? "x" : " ";
    }
    return EventOf(row);
}

using Schedules = std::map<std::string, std::vector<std::string>>;  // the events of each, by its path

ScheduleReader ReaderOf(const Schedules& schedules) {
    // Holds the map by reference, so the map must outlive the reader. Events are made anew at each
    // call, which keeps `active` marks of one run out of the next. A path that isn't in the map
    // counts as unreadable.
    return [&schedules](std::string_view path) -> std::optional<Schedule> {
        const auto found = schedules.find(std::string(path));
        if (found == schedules.end()) return {};
        Schedule schedule{found->first, {}};
        for (const std::string& event : found->second) schedule.events.push_back(Event(event));
        return schedule;
    };
}

std::tm At(const char* text) {
    std::tm moment{};
    strptime(text, "%m/%d/%Y %H:%M", &moment);
    return moment;
}

// From the 4th of July 1998, a Saturday.
std::string Told(const std::vector<std::string>& events, int days = 1, int start = 0, int stop = 1439,
                 Schedules others = {}) {
    others["C:\\Day.SDX"] = events;
    const ScheduleReader read = ReaderOf(others);
    // Starts with one schedule at index 0, so a span with another index belongs to one that has
    // joined by a hand-over, and is told as "other".
    std::vector<Schedule> schedules = {*read("C:\\Day.SDX")};
    const std::chrono::sys_days first = std::chrono::year(1998) / 7 / 4;
    std::string told;
    for (const ForecastSpan& span :
         Forecast(schedules, {first, first + std::chrono::days(days - 1), start, stop}, read))
        told += Format("%s%d %d:%02d+%d ", span.schedule ? "other " : "", span.start.tm_mday, span.start.tm_hour,
                       span.start.tm_min, static_cast<int>(span.minutes));
    return told;
}

// From 8:00 to 17:00, both included, makes 541 minutes, and from 17:01 to midnight 419. Time with
// nothing due is a span too, except before the first event. A second DIM from 8:00 on changes
// nothing while the first one rules, but two sequences that share 9:00 make a span of one minute
// there. A hand-over to nobody counts as something due, so it splits the day at 12:00.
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
    // Asked about 9:00 to 10:00 on two days, it counts just those 61 minutes of each, and joins
    // them as the same sequence is due.
    EXPECT_EQ(Told({"SQX 8:00 17:00"}, 2, 9 * 60, 10 * 60), "4 9:00+122 ");
}

TEST(Forecast, FollowsHandoversAsSignsDo) {
    // The stop at 23:59 doesn't show in the results: the hand-over takes effect in its first
    // minute, so the day's sequence has 540 minutes from 8:00 until 17:00.
    const std::vector<std::string> day = {"SQX 8:00 23:59", "SDX 17:00 : Night.SDX"};
    // Back in the morning; on to a third one; not at all.
    EXPECT_EQ(Told(day, 2, 0, 1439, {{"C:\\Night.SDX", {"SQX 0:00 23:59", "SDX 8:00 : Day.SDX"}}}),
              "4 8:00+540 other 4 17:00+900 5 8:00+540 other 5 17:00+420 ");
    // The third schedule hands over to nobody, so the first one doesn't come back at 8:00. Its
    // quiet time from 18:00 to 7:00 is one span of 780 minutes across midnight.
    EXPECT_EQ(
        Told(day, 2, 0, 1439,
             {{"C:\\Night.SDX", {"SQX 0:00 23:59", "SDX 18:00 : Next.SDX"}}, {"C:\\Next.SDX", {"DIM 7:00 8:00"}}}),
        "4 8:00+540 other 4 17:00+60 other 4 18:00+780 other 5 7:00+61 other 5 8:01+959 ");
    // The second one keeps ruling on the next day, where nothing of the first one's plays at 8:00.
    // From 19:01 until 18:00 the next day makes 299 + 1080 = 1379 minutes.
    EXPECT_EQ(Told(day, 2, 0, 1439, {{"C:\\Night.SDX", {"SQX 18:00 19:00"}}}),
              "4 8:00+540 other 4 17:00+60 other 4 18:00+61 other 4 19:01+1379 other 5 18:00+61 other 5 19:01+299 ");
}

TEST(Forecast, KnowsWhoTakesOverLaterWhereItBegins) {
    // At 13:00 Day hands over to B, due since 8:00, and B back to Day, due since 12:00, so Day
    // rules as if nothing had happened. B's hand-over at 14:00 must be noticed all the same,
    // though B itself never rules here: from then on the way leads from Day through B to C.
    EXPECT_EQ(Told({"SQX 0:00 23:59", "SDX 8:00 : B.SDX"}, 1, 13 * 60, 1439,
                   {{"C:\\B.SDX", {"SDX 12:00 : Day.SDX", "SDX 14:00 : C.SDX"}}, {"C:\\C.SDX", {"SQX 0:00 23:59"}}}),
              "4 13:00+60 other 4 14:00+600 ");
}

// The minute of 17:00 still counts, 17:01 no longer. A sequence that first comes in 2000 has to be
// found across the empty weeks before it. DIM keeps a schedule going if there is no sequence at
// all, but not beside one that has expired. A hand-over matters if its schedule can be read and
// has a sequence to show.
TEST(Forecast, TellsWhenASignShowsNothingMore) {
    const struct {
        std::vector<std::string> events;
        const char* moment;  // 7/4/1998 is a Saturday
        bool isOver;
        Schedules others = {};
    } cases[] = {
        {{"SQX 8:00 17:00 1/1/1998 7/4/1998"}, "07/04/1998 17:00", false},
        {{"SQX 8:00 17:00 1/1/1998 7/4/1998"}, "07/04/1998 17:01", true},
        {{"SQX 8:00 17:00 1/1/1998 7/4/1998"}, "07/05/1998 00:00", true},
        {{"SQX 8:00 17:00 1/1/1998 7/10/1998 -----x-"}, "07/04/1998 12:00", false},
        {{"SQX 8:00 17:00 1/1/1998 7/9/1998 -----x-"}, "07/04/1998 12:00", true},  // no Friday is left
        {{"SQX 8:00 17:00 1/1/1998 7/11/1998 ------x"}, "07/04/1998 18:00", false},
        {{"SQX 8:00 17:00 2/27/2000 12/31/2000 x------"}, "07/04/1998 12:00", false},
        {{"SQX 8:00 17:00 1/1/1998 12/31/2098 -------"}, "07/04/1998 12:00", true},
        {{"SQX 17:00 8:00"}, "07/04/1998 12:00", true},
        {{"SQX 8:00 17:00 1/1/1997 1/1/1998", "DIM 20:00 23:59"}, "07/04/1998 12:00", true},
        {{"DIM 20:00 23:59"}, "07/04/1998 12:00", false},
        {{"SQX 8:00 17:00 1/1/1997 1/1/1998", "SDX 8:00 : B.SDX"}, "07/04/1998 12:00", true},
        {{"SQX 8:00 17:00 1/1/1997 1/1/1998", "SDX 8:00 : B.SDX 2/27/2001"},
         "07/04/1998 12:00",
         false,
         {{"C:\\B.SDX", {"SQX 8:00 17:00"}}}},
        // The usual schedule is over, and what the holiday's has isn't shown: it goes back at once.
        {{"SQX 8:00 17:00 1/1/1998 7/10/1998", "SDX 0:00 : B.SDX 7/4/1998"},
         "07/11/1998 00:00",
         true,
         {{"C:\\B.SDX", {"SQX 8:00 17:00", "SDX 0:00 : Day.SDX 7/5/1998"}}}},
    };
    for (const auto& one : cases) {
        Schedules schedules = one.others;
        schedules["C:\\Day.SDX"] = one.events;
        const ScheduleReader read = ReaderOf(schedules);
        EXPECT_EQ(IsOver(*read("C:\\Day.SDX"), At(one.moment), read), one.isOver)
            << testing::PrintToString(one.events) << " at " << one.moment;
    }
}

// A service that is to end waits for whoever looks.
TEST(Forecast, IsNotOverWhereThatTakesTooLongToFindOut) {
    // The one sequence expired long before the moment asked about, so an unlimited search would
    // find the schedule over. No event hands over, so the default reader isn't called.
    Schedule schedule{"C:\\Years.SDX", {Event("SQX 8:00 17:00 1/1/1998 1/2/1998")}};
    for (uint32_t day = 0; day < 4000; ++day) {
        ScheduleEvent& event = schedule.events.emplace_back(Event("DIM 20:00 23:59"));
        // Gives each event a day of its own, 28 to a month and 336 to a year, so that the date
        // exists in every month. The last one, 3999, falls on 11/24/2011.
        event.firstDate = event.lastDate = ScheduleDate(2000 + day / 336, 1 + day / 28 % 12, 1 + day % 28);
    }
    EXPECT_FALSE(IsOver(schedule, At("07/04/1998 12:00")));
    // Leaves the sequence and 99 of the dimmings, few enough to be searched to the end.
    schedule.events.resize(100);
    EXPECT_TRUE(IsOver(schedule, At("07/04/1998 12:00")));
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
    // What the latest span promises. It starts as nothing due, which must hold until the first
    // span begins.
    DueEvents told;
    for (int minute = 0; minute < 7 * 1440; ++minute) {
        std::tm now{};
        now.tm_year = 98;
        now.tm_mon = 6;
        now.tm_mday = 4 + minute / 1440;
        // The 4th is a Saturday, 6, and the 5th starts over at 0.
        now.tm_wday = (6 + minute / 1440) % 7;
        now.tm_hour = minute % 1440 / 60;
        now.tm_min = minute % 60;
        if (next < spans.size() && spans[next].start.tm_mday == now.tm_mday &&
            spans[next].start.tm_hour == now.tm_hour && spans[next].start.tm_min == now.tm_min) {
            std::tm start = spans[next++].start;
            // Found anew at the start of the span, as a span tells when and by which schedule, but
            // not which events.
            told = FindDueEvents(events, start);
        }
        ASSERT_EQ(FindDueEvents(events, now), told) << minute;
    }
    // A span left over would be one whose start was never met, being out of order or outside the
    // week.
    EXPECT_EQ(next, spans.size());
}

// Schedules that play, end and hand over to one another at full hours in July 1998, some of which are missing.
class Plan {
public:
    explicit Plan(uint32_t seed) {
        std::mt19937 random(seed);
        const auto some = [&](int first, int last) { return std::uniform_int_distribution(first, last)(random); };
        // At most four schedules with two hand-overs each take 8 of the 24 hours, so this doesn't
        // run empty. Different hours leave no ties for RulingAt to settle.
        std::vector<int> hours(24);  // no two hand-overs have the same right
        std::iota(hours.begin(), hours.end(), 0);
        std::ranges::shuffle(hours, random);
        const int count = some(1, 4);
        for (int number = 0; number < count; ++number) {
            std::vector<std::string>& events = m_texts[Format("C:\\%d.SDX", number)];
            for (int sequences = some(1, 2); sequences > 0; --sequences) {
                // Drawn ahead of the rest because they are the lower limits of the stop hour and
                // the last date. Stops at minute 59 let changes fall on full hours, which is why
                // the test can go by the hour. One sequence in four, on average, lasts into 1999.
                const int start = some(0, 23), first = some(1, 31);
                events.push_back(Format("SQX %d:00 %d:59 7/%d/1998 xxxxxxx 7/%d/%d", start, some(start, 23), first,
                                        some(first, 31), some(0, 3) ? 1998 : 1999));
            }
            // Schedules are numbered from 0 to `count` - 1, so a hand-over to `count` leads to
            // nobody. One may also lead back to its own schedule.
            for (int handovers = some(0, 2); handovers > 0; --handovers, hours.pop_back())
                events.push_back(Format("SDX %d:00 : %d.SDX 7/%d/1998", hours.back(), some(0, count), some(1, 31)));
        }
        for (const auto& [path, texts] : m_texts) m_schedules[path] = *Read(path);
    }

    std::optional<Schedule> Read(std::string_view path) const { return ReaderOf(m_texts)(path); }

    bool Plays(const std::string& path, const std::tm& now) const { return !Due(path, now, "SQX").empty(); }

    // Who rules then, after `from` did.
    std::string RulingAt(std::string from, const std::tm& now) const {
        // `hours[k]` is when way[k] hands over to way[k + 1], so this list is one longer than
        // `hours` whenever a round begins.
        std::vector<std::string> way = {from};
        std::vector<uint32_t> hours;
        for (;;) {
            const ScheduleEvent* next = nullptr;
            for (const ScheduleEvent* event : Due(way.back(), now, "SDX"))
                if (!next || event->start > next->start) next = event;
            const std::string path = next ? "C:\\" + std::string(FieldText(next->event)) : "";
            if (!m_schedules.contains(path)) return way.back();
            hours.push_back(next->start);
            // Where `path` came first, or the length so far if it is new, in which case the way
            // goes on. In a circle the latest hand-over decides: with A to B at 8:00 and B to A at
            // 12:00, the way is A, B, A, the second hour is the latest, and way[2], which is A,
            // rules.
            const auto circle = std::ranges::find(way, path) - way.begin();
            way.push_back(path);
            if (size_t(circle) + 1 < way.size())
                return way[size_t(std::max_element(hours.begin() + circle, hours.end()) - hours.begin()) + 1];
        }
    }

private:
    std::vector<const ScheduleEvent*> Due(const std::string& path, const std::tm& now, std::string_view type) const {
        const uint32_t date = ScheduleDate(now.tm_year + 1900, now.tm_mon + 1, now.tm_mday);
        std::vector<const ScheduleEvent*> due;
        // Any weekday would do in place of 1, as the events of a plan have them all.
        for (const ScheduleEvent& event : m_schedules.at(path).events)
            if (FieldText(event.eventType) == type && InRange(ScheduleTime(now.tm_hour, 0), date, 1, event))
                due.push_back(&event);
        return due;
    }

    Schedules m_texts;
    std::map<std::string, Schedule> m_schedules;
};

TEST(Forecast, KnowsWhatASignWillDoWhateverThePlan) {
    constexpr int kDays = 60;
    const char* wanted = std::getenv("ORVID_SEED");
    const uint32_t seed = wanted ? static_cast<uint32_t>(std::strtoul(wanted, nullptr, 10)) : std::random_device()();
    const char* count = std::getenv("ORVID_TRIALS");
    for (int i = 0; i < (count ? std::atoi(count) : 20) && !testing::Test::HasFailure(); ++i) {
        // Names the seed of this very plan, so that ORVID_SEED set to it makes the failing plan
        // the first one.
        SCOPED_TRACE("ORVID_SEED=" + std::to_string(seed + i));
        const Plan plan(seed + i);
        const auto read = [&](std::string_view path) { return plan.Read(path); };
        std::vector<Schedule> schedules = {*plan.Read("C:\\0.SDX")};
        const std::chrono::sys_days first = std::chrono::year(1998) / 7 / 4;
        const auto spans = Forecast(schedules, {first, first + std::chrono::days(kDays - 1)}, read);
        // The entry at 0 stands for the time before the first span, and gives std::prev something
        // to find there.
        std::map<time_t, bool> changes = {{0, false}};
        for (const ForecastSpan& span : spans) {
            std::tm start = span.start;
            changes[timegm(&start)] = !FindDueEvents(schedules, span.schedule, span.start).playlist.empty();
        }

        std::tm now = At("07/04/1998 00:00");
        std::string ruling = "C:\\0.SDX";
        std::vector<std::pair<std::string, std::tm>> hours;
        size_t played = 0;  // hours until the last one
        for (int hour = 0; hour < kDays * 24; ++hour, ++now.tm_hour) {
            // Also puts `now` in order, so it must come before other uses: hour 24 becomes 0:00 of
            // the next day.
            const time_t time = timegm(&now);
            ruling = plan.RulingAt(ruling, now);
            // Asks from the schedule that ruled an hour ago, as a sign would, not from the first
            // one each time.
            ASSERT_EQ(RulingSchedule(*read(hours.empty() ? "C:\\0.SDX" : hours.back().first), now, read).path, ruling);
            ASSERT_EQ(std::prev(changes.upper_bound(time))->second, plan.Plays(ruling, now)) << hour;
            hours.emplace_back(ruling, now);
            if (plan.Plays(ruling, now)) played = hours.size();
        }
        // Steps of 7 hours reach each hour of the day in turn, as 7 and 24 have no common divisor.
        // The last 14 days are left out, since `played` can't know what would still play after the
        // 60 days.
        for (size_t hour = 0; hour < hours.size() - 14 * 24; hour += 7)
            ASSERT_EQ(IsOver(*read(hours[hour].first), hours[hour].second, read), hour >= played) << hour;
    }
}

// At 20:20 DIM still rules, being listed before the BRIGHT that began at 20:15; at 20:31 it has
// stopped and BRIGHT counts. At 6:59 what counts is from the evening before. Hand-overs don't
// reset it: Late is dim at 18:30 because Early dimmed at 17:00.
TEST(Forecast, BrightnessCountsUntilTheNextOne) {
    const Schedules schedules = {
        {"C:\\Day.SDX", {"BRIGHT 7:00 7:01", "DIM 20:00 20:30", "SQX 0:00 23:59", "BRIGHT 20:15 20:40"}},
        {"C:\\Early.SDX", {"DIM 17:00 17:01", "SDX 18:00 : Late.SDX"}},
        {"C:\\Late.SDX", {"BRIGHT 7:00 7:01", "SDX 8:00 : Early.SDX"}}};
    const struct {
        const char *schedule, *time, *last;
    } cases[] = {{"C:\\Day.SDX", "06:59", "BRIGHT"}, {"C:\\Day.SDX", "20:20", "DIM"},
                 {"C:\\Day.SDX", "20:31", "BRIGHT"}, {"C:\\Early.SDX", "16:59", "BRIGHT"},
                 {"C:\\Early.SDX", "17:30", "DIM"},  {"C:\\Late.SDX", "18:30", "DIM"},
                 {"C:\\Late.SDX", "06:59", "DIM"},   {"C:\\Late.SDX", "07:00", "BRIGHT"}};
    const ScheduleReader read = ReaderOf(schedules);
    for (const auto& [schedule, time, expected] : cases) {
        const std::tm now = At((std::string("07/04/1998 ") + time).c_str());
        const auto traces = TracesOf(*read(schedule), At("07/03/1998 00:00"), now, read);
        EXPECT_EQ(FieldText(traces.dimming->eventType), expected) << schedule << " at " << time;
    }
    // Within this hour no dimming is due, and what came before `since` isn't looked at, so there
    // is none to tell.
    EXPECT_FALSE(TracesOf(*read("C:\\Day.SDX"), At("07/04/1998 06:00"), At("07/04/1998 06:59"), read).dimming);
}

}  // namespace
