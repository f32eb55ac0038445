/*
 * Checks which events of a schedule are due at a moment, and which rule when several are. Short
 * texts become events through EventOf, and readable dates become the std::tm that FindDueEvents
 * takes. Its results are checked both ways: by the `active` marks it leaves in the events, and by
 * the indexes it returns, which Plays spells out as one string.
 */
#include "libs/schedulefile/due_events.h"

#include <gmock/gmock.h>

#include "platform/base/text.h"
#include "platform/time/clock.h"

namespace {

// "SQX A 8:00 17:00", with further columns where they matter: first and last date, days from Sunday on, rotation.
ScheduleEvent Event(std::string_view text) {
    const auto words = platform::Split(text, " ");
    ScheduleRow row = {"1", "", "", "", "", "1/1/1998", "12/31/2098", "x", "x", "x", "x", "x", "x", "x", ""};
    constexpr int kColumns[] = {kScheduleEventType, kScheduleEvent,     kScheduleStartTime,
                                kScheduleStopTime,  kScheduleFirstDate, kScheduleLastDate};
    // Columns that the text leaves out keep their defaults, so an event without dates counts from
    // 1998 to 2098, on every weekday.
    for (size_t i = 0; i < std::min(words.size(), std::size(kColumns)); ++i) row[kColumns[i]] = words[i];
    if (words.size() > 6)
        for (int day = 0; day < 7; ++day) row[kScheduleSunday + day] = words[6][day] == 'x' ? "x" : " ";
    if (words.size() > 7) row[kScheduleRot] = words[7];
    row[kScheduleStartTime].insert(0, " ");
    return EventOf(row);
}

// The weekday matters too: strptime has to derive tm_wday from the date, since a zero left there
// would make 7/4/1998 a Sunday and fail the cases that single out Saturday.
std::tm At(const char* text) {
    std::tm moment{};
    strptime(text, "%m/%d/%Y %H:%M", &moment);
    return moment;
}

// The files of a playlist, or of what rules in its place.
std::string Plays(std::span<ScheduleEvent> events, const char* moment) {
    const DueEvents due = FindDueEvents(events, At(moment));
    std::string plays;
    for (size_t i : due.playlist) plays += events[i].event;
    const std::pair<const char*, std::optional<size_t>> others[] = {
        {" blank ", due.blank}, {" dimming ", due.dimming}, {" schedule ", due.schedule}};
    for (const auto& [what, index] : others)
        if (index) plays += what + std::string(events[*index].event);
    return plays;
}

// Both ends belong to an event: 8:05 to 17:00 is due at 17:00, not at 17:01. Dates compare as a
// whole, so 5/3/1999 lies after 5/10/1998. A hand-over with ":" for a stop lasts until 23:59, and
// begins again at 12:00 the next day.
TEST(DueEvents, KeepTheirMinutesDatesAndDays) {
    const struct {
        const char* event;
        const char* moment;  // 7/4/1998 is a Saturday
        bool isDue;
    } cases[] = {
        {"SQX A 8:05 17:00", "07/04/1998 08:04", false},
        {"SQX A 8:05 17:00", "07/04/1998 08:05", true},
        {"SQX A 8:05 17:00", "07/04/1998 17:00", true},
        {"SQX A 8:05 17:00", "07/04/1998 17:01", false},
        {"SQX A 0:00 23:59 7/4/1998 7/4/1998", "07/03/1998 12:00", false},
        {"SQX A 0:00 23:59 7/4/1998 7/4/1998", "07/04/1998 12:00", true},
        {"SQX A 0:00 23:59 7/4/1998 7/4/1998", "07/05/1998 12:00", false},
        {"SQX A 0:00 23:59 5/10/1998 12/31/1999", "05/03/1999 12:00", true},
        {"SQX A 0:00 23:59 7/4/98 12/31/99", "07/04/1998 12:00", false},
        {"SQX A 0:00 23:59 1/1/1998 1/1/2099 ------x", "07/04/1998 12:00", true},
        {"SQX A 0:00 23:59 1/1/1998 1/1/2099 xxxxxx-", "07/04/1998 12:00", false},
        {"SDX A 12:00 : 7/4/1998", "07/05/2010 23:59", true},
        {"SDX A 12:00 : 7/4/1998", "07/05/2010 11:59", false},
    };
    for (const auto& c : cases) {
        ScheduleEvent event = Event(c.event);
        FindDueEvents({&event, 1}, At(c.moment));
        EXPECT_EQ(event.active, c.isDue) << c.event << " at " << c.moment;
    }
}

// At 12:00 both BRIGHT and DIM are within their minutes, and BRIGHT rules as it comes first; DIM
// follows at 12:01. A hand-over outlasts its stop time: the one from 18:00 to 18:00 is still due
// at 18:30.
TEST(DueEvents, TheFirstOfAKindRules) {
    std::vector<ScheduleEvent> events = {Event("BRIGHT 1 6:00 12:00"), Event("SQX A 6:00 20:00"),
                                         Event("DIM 2 12:00 20:00"),   Event("BLANK 3 9:00 10:00"),
                                         Event("BLANK 4 9:30 11:00"),  Event("SDX 5 19:00 19:00"),
                                         Event("SDX 6 18:00 18:00")};
    EXPECT_EQ(Plays(events, "07/04/1998 06:00"), "A dimming 1");
    EXPECT_EQ(Plays(events, "07/04/1998 09:30"), " blank 3 dimming 1");
    // Reads the marks left by the call for 9:30, so it must stay before the next one: at 10:01
    // BLANK 3 has ended and BLANK 4 rules.
    EXPECT_EQ(events[4].active, 0u);
    EXPECT_EQ(Plays(events, "07/04/1998 10:01"), " blank 4 dimming 1");
    EXPECT_EQ(Plays(events, "07/04/1998 12:00"), "A dimming 1");
    EXPECT_EQ(Plays(events, "07/04/1998 12:01"), "A dimming 2");
    EXPECT_EQ(Plays(events, "07/04/1998 18:30"), "A dimming 2 schedule 6");
    EXPECT_EQ(Plays(events, "07/04/1998 19:00"), "A dimming 2 schedule 5");
}

// A rotation of period n plays before the first sequence and then before every n-th one after it,
// so 2 gives R A B R C D. Zero leaves it out; a period longer than the list plays it once a cycle,
// and the largest int must not overflow. Of two rotations the last counts: T with 3 plays before A
// and D, R not at all.
TEST(DueEvents, RotationsPlayInBetween) {
    const struct {
        const char* rotations;  // "name:period"
        const char* playlist;
    } cases[] = {{"", "ABCD"},      {"R:0", "ABCD"},           {"R:1", "RARBRCRD"},  {"R:2", "RABRCD"},
                 {"R:99", "RABCD"}, {"R:2147483647", "RABCD"}, {"R:1 T:3", "TABCTD"}};
    for (const auto& c : cases) {
        std::vector<ScheduleEvent> events;
        for (const char* name : {"A", "B", "C", "D"})
            events.push_back(Event(std::string("SQX ") + name + " 0:00 23:59"));
        for (std::string_view rotation : platform::Split(c.rotations, " ")) {
            ScheduleEvent event = Event("ROT " + std::string(rotation.substr(0, 1)) + " 0:00 23:59");
            event.rot = platform::LeadingInt(rotation.substr(2));
            events.push_back(event);
        }
        EXPECT_EQ(Plays(events, "07/04/1998 12:00"), c.playlist) << c.rotations;
    }
}

}  // namespace
