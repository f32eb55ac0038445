/*
 * Tests single events: reading and writing their times, dates, rows and clipboard texts, changing
 * their kind, describing them and checking what was entered for them. Tables set an input beside
 * its outcome, and a loop runs the same call over all rows. TestEvent makes events from short
 * texts in which "-" empties a cell. Expected descriptions and messages are compared by their
 * wording, blanks included, so a change of wording has to be made here as well.
 */
#include "apps/schedule/event.h"

#include <gmock/gmock.h>

#include "apps/schedule/clipboard_text.h"
#include "apps/schedule/entry_checks.h"
#include "apps/schedule/event_testing.h"

namespace schedule {
namespace {

using testing::ElementsAre;

TEST(Moments, AreReadHoweverTheyAreWritten) {
    // Minutes count from midnight: 9:05 pm is 21 * 60 + 5 = 1265. An hour above 12 stands even
    // with AM, so "14:05 AM" is 845, while "12:00 AM" is 0. One digit will do for hour or minute,
    // but three digits for the hour are refused.
    const struct {
        const char* text;
        int minutes;  // -1 for no time
        const char* short24;
        const char* short12;
    } times[] = {
        {"0:00", 0, "0:00", "12:00 AM"},
        {" 9:5", 545, "9:05", "9:05 AM"},
        {"12:30", 750, "12:30", "12:30 PM"},
        {"21:05", 1265, "21:05", "9:05 PM"},
        {"12:00 AM", 0, "0:00", "12:00 AM"},
        {"9:05 pm", 1265, "21:05", "9:05 PM"},
        {"14:05 AM", 845, "14:05", "2:05 PM"},
        {"24:00", -1, "", ""},
        {"9:60", -1, "", ""},
        {":", -1, "", ""},
        {"y", -1, "", ""},
        {"9:30 XM", -1, "", ""},
        {"009:30", -1, "", ""},
        {"-1:30", -1, "", ""},
    };
    for (const auto& time : times) {
        EXPECT_EQ(ReadTime(time.text).value_or(-1), time.minutes) << time.text;
        // What is no time has no text to compare.
        if (time.minutes < 0) continue;
        EXPECT_EQ(TimeText(time.minutes, true), time.short24);
        EXPECT_EQ(TimeText(time.minutes, false), time.short12);
    }
    // A year needs exactly four digits, and the day must exist: 2026 has no February 29.
    for (const char* text : {"7/4/98", "2/29/2026", "13/1/2026", "7/4", "", "Monday", "7/4/20266"})
        EXPECT_FALSE(ReadDate(text)) << text;
    EXPECT_EQ(DateText(*ReadDate("07/04/1998")), "7/4/1998");
    // 2029 has no February 29, so the day falls back to the 28th instead of running over into
    // March.
    EXPECT_EQ(DateText(YearAfter(*ReadDate("2/29/2028"))), "2/28/2029");
}

TEST(Events, ComeBackFromTheirRowsAsTheyWere) {
    // A stored row pads times to five places and writes a blank for an empty cell. The byte E9 is
    // not valid UTF-8 here and has to pass through unchanged.
    const ScheduleRow row = {
        "1", "SQX", "..\\B\\Caf\xE9.SQX", " 8:05", " 17:30", "7/4/1998", "1/1/2099", "x", " ", " ", "x", " ", " ",
        "x", " "};
    EXPECT_EQ(StoredEvent(ReadEvent(row)), row);
    // Without paths both the folder and the ending are left out.
    EXPECT_EQ(CellText(ReadEvent(row), kScheduleEvent, {.showsPaths = false}), "Caf\xE9");
    EXPECT_EQ(CellText(ReadEvent(row), kScheduleStopTime, {.is24Hour = false}), "5:30 PM");
    EXPECT_FALSE(HasCell("SQX", kScheduleColumns)) << "the list may have more columns than the file";

    ScheduleRow handover = row;
    handover[kScheduleEventType] = "SDX";
    // An SDX event has no stop time or last date, so what the row holds there is dropped in
    // reading and written back as a blank.
    EXPECT_EQ(ReadEvent(handover)[kScheduleStopTime], "");
    EXPECT_EQ(StoredEvent(ReadEvent(handover))[kScheduleLastDate], " ");
}

TEST(Events, ChangeTheirKindWithAllThatGoesWithIt) {
    Event event = TestEvent("SQX A.SQX 8:00 17:00 7/4/2026 7/9/2026");
    event[kScheduleSunday + 1] = "";
    // The ending decides the kind here: .SDX turns the event into SDX and empties the stop time
    // and last date, while the cleared Monday and the other days stay as they are.
    SetFile(event, "Night.SDX");
    EXPECT_EQ(event[kScheduleEventType], "SDX");
    EXPECT_EQ(event[kScheduleStopTime] + event[kScheduleLastDate], "");
    EXPECT_EQ(event[kScheduleSunday + 1], "x");
    SetKind(event, "ROT");
    // The cells that SDX had emptied are filled anew: the end of the day, and one year after the
    // first date of 7/4/2026. The count begins at 0, with which a ROT event has no effect until it
    // is set.
    EXPECT_EQ(event[kScheduleStopTime] + " " + event[kScheduleLastDate], "23:59 7/4/2027");
    EXPECT_EQ(event[kScheduleRot], "0");
    // A sequence file suits ROT as well as SQX, so the kind is kept.
    SetFile(event, "B.SQX");
    EXPECT_EQ(event[kScheduleEventType], "ROT");
    SetKind(event, "DIM");
    EXPECT_EQ(event[kScheduleEvent] + event[kScheduleRot], "");
}

TEST(Events, AreDescribedInWords) {
    Event event = TestEvent("SQX A.SQX 8:00 17:00 7/4/2026 7/9/2026");
    // The double blank after "between" belongs to the expected text; the ROT description further
    // down has a single one.
    EXPECT_EQ(Describe(event, {}), "A.SQX is scheduled to run between  8:00 and 17:00 from 7/4/2026 through 7/9/2026");
    event[kScheduleSunday + 1] = event[kScheduleSunday + 2] = "";
    // Both settings are off: 12-hour times, and files without folder and ending.
    EXPECT_EQ(Describe(event, {false, false}),
              "A is scheduled to run between  8:00 AM and 5:00 PM from 7/4/2026 "
              "through 7/9/2026 except for Monday, Tuesday");
    event[kScheduleSunday] = "";
    // Monday and Tuesday are still off from above. Once Sunday joins them, two blanks follow its
    // comma.
    EXPECT_THAT(Describe(event, {}), testing::EndsWith("except for Sunday,  Monday, Tuesday"));
    EXPECT_THAT(Describe(TestEvent("ROT R.SQX 8:00 9:00 7/4/2026 7/9/2026 3"), {}),
                testing::StartsWith("R.SQX is scheduled to run once every 3 Events between 8:00"));
    EXPECT_THAT(Describe(TestEvent("DIM - 8:00 9:00"), {}), testing::StartsWith("Display will DIM between  8:00"));
    EXPECT_EQ(Describe(TestEvent("SDX N.SDX 18:00 - 7/4/2026 -"), {}),
              "Schedule will switch to N.SDX at 18:00 on  7/4/2026");
    // A reason takes the place of the whole description. DIM from 22:00 to 2:00 is among them: a
    // span is not carried over midnight.
    const std::pair<const char*, const char*> withoutEffect[] = {
        {"SQX - 8:00 9:00", "it has no file"},
        {"SQX N.SDX 8:00 9:00", "its file is a schedule"},
        {"SDX A.SQX 8:00", "its file is no schedule"},
        {"DIM - 22:00 2:00", "it stops before it starts"},
        {"SQX A.SQX 8:00 9:00 7/4/2026 7/3/2026", "its last date lies before the first"},
        {"ROT A.SQX 8:00 9:00 7/4/2026 7/5/2026 0", "its rotation count is 0"},
    };
    for (const auto& [one, reason] : withoutEffect)
        EXPECT_EQ(Describe(TestEvent(one), {}), std::string("This event has no effect, since ") + reason);
    for (int day = kScheduleSunday; day <= kScheduleSaturday; ++day) SetDay(event, day, false);
    EXPECT_THAT(Describe(event, {}), testing::EndsWith("it has no day of the week"));
}

TEST(Events, TravelAsTexts) {
    const Event event = TestEvent("SQX A.SQX 8:00 17:00 7/4/2026 7/9/2026");
    const std::string text = EventText(event, {false, false});
    // The text follows the 12-hour display, but the file keeps its ending although paths are
    // hidden, since the reader needs the whole name. Number and rotation are blanks of fixed
    // width, and a bar closes the last field too.
    EXPECT_EQ(text, "   |SQX|A.SQX|8:00 AM|5:00 PM|7/4/2026|7/9/2026|x|x|x|x|x|x|x|  |\r\n");
    const Event handover = TestEvent("SDX N.SDX 18:00 - 7/4/2026 -");
    // Two lines in different clocks are read in one go and give events equal to the first ones.
    EXPECT_THAT(ReadEvents(text + EventText(handover, {}), "C:\\S.SDX"), ElementsAre(event, handover));

    // An absolute file becomes relative to the schedule that takes it in: from C:\M, C:\L\A.SQX is
    // ..\L\A.SQX.
    EXPECT_EQ(
        ReadEvents(" 1|SQX|C:\\L\\A.SQX|8:00|9:00|7/4/2026|7/9/2026|x||||||| |", "C:\\M\\S.SDX").at(0)[kScheduleEvent],
        "..\\L\\A.SQX");
    // In turn: plain text, a line without its last field, an unknown kind, a bad time and a year
    // of two digits. Each gives no event at all rather than one with gaps.
    for (const char* wrong :
         {" Try this", " 1|SQX|A.SQX|8:00|9:00|7/4/2026|7/9/2026|x|||||||",
          " 1|XXX|A.SQX|8:00|9:00|7/4/2026|7/9/2026|x||||||| |", " 1|SQX|A.SQX|8:00|late|7/4/2026|7/9/2026|x||||||| |",
          " 1|SQX|A.SQX|8:00|9:00|7/4/2026|7/9/26|x||||||| |"})
        EXPECT_TRUE(ReadEvents(wrong, "C:\\S.SDX").empty()) << wrong;
}

TEST(Events, TakeTimesAndDatesThatSuitTheOtherOne) {
    // Equal times and dates are allowed, so a stop at 8:00 passes and a start at 17:01 does not. A
    // text that is no time or date, such as "y", leaves the cell alone without a refusal.
    const struct {
        int column;
        const char* text;
        const char* result;  // in the cell, or the caption of a refusal
    } cases[] = {
        {kScheduleStopTime, "7:59 AM", "Can't Paste Time"},
        {kScheduleStopTime, "8:00 AM", "8:00"},
        {kScheduleStartTime, "17:00", "17:00"},
        {kScheduleStartTime, "17:01", "Can't Paste Time"},
        {kScheduleStartTime, "y", "8:00"},
        {kScheduleFirstDate, "7/10/2026", "Can't Paste Date"},
        {kScheduleLastDate, "7/4/2026", "7/4/2026"},
        {kScheduleLastDate, "ue", "7/9/2026"},
    };
    for (const auto& c : cases) {
        // Made anew for each case, so that no pasted value becomes the limit for the next.
        Event event = TestEvent("SQX A.SQX 8:00 17:00 7/4/2026 7/9/2026");
        const auto refusal = PasteMoment(event, c.column, c.text);
        EXPECT_EQ(refusal ? refusal->caption : event[static_cast<size_t>(c.column)], c.result) << c.text;
    }
}

TEST(Entries, AreRefusedForTheFirstThingThatIsWrong) {
    // Its two dates are equal, which the check accepts.
    const EventEntry good{"SQX", "A.SQX", {9, 5}, {9, 10}, "7/4/2026", "7/4/2026"};
    // Changes a copy, so a case differs from the good entry only by what it names.
    const auto with = [&](auto change) {
        EventEntry entry = good;
        change(entry);
        return entry;
    };
    const char* const kOrder = "Stop Time must be equal to or later than the Start Time.";
    const struct {
        EventEntry entry;
        bool is24Hour;
        const char* caption;
        const char* text;
    } cases[] = {
        {with([](auto& e) { e.kind = "sqx", e.start.hour = 99; }), true, "Event Type Error",
         "Event Type must be one of the valid types."},
        {with([](auto& e) { e.start.hour = {}, e.stop.hour = {}; }), true, "Start Time Error",
         "Start Time must have a valid time."},
        {with([](auto& e) { e.stop.hour = {}; }), true, "Stop Time Error", "Stop Time must have a valid time."},
        {with([](auto& e) { e.start.hour = 24; }), true, "Start Hour Error",
         "Start time hour must be between 0 and 23."},
        {with([](auto& e) { e.stop.hour = 13; }), false, "Stop Hour Error", "Stop time hour must be between 1 and 12."},
        {with([](auto& e) {
             // With the 12-hour clock this is 11:30 PM, minute 1410, against 12:15 AM, minute 15,
             // though 12:15 looks later.
             e.start = {11, 30, true}, e.stop = {12, 15, false};
         }),
         false, "Stop Time Error", kOrder},
        {with([](auto& e) { e.stop.minute = 60; }), true, "Stop Minute Error",
         "Stop time minute must be between 0 and 59."},
        {with([](auto& e) { e.start.minute = 50; }), true, "Stop Time Error", kOrder},
        {with([](auto& e) { e.first = "7/4/26"; }), true, "First Date Error",
         "First Date must contain a valid date.\n(month/day/year)"},
        {with([](auto& e) { e.last = "2/30/2026"; }), true, "Last Date Error",
         "Last Date must contain a valid date.\n(month/day/year)"},
        {with([](auto& e) { e.last = "7/3/2026"; }), true, "First Date Error",
         "First Date must be equal to or earlier than the Last Date."},
        {with([](auto& e) { e.file = ""; }), true, "Event Error", "Event must contain valid data."},
        {with([](auto& e) { e.file = "N.SDX"; }), true, "Event Error", "Event must be a SQX file."},
        {with([](auto& e) { e.kind = "SDX"; }), true, "Event Error", "Event must be a SDX file."},
        {with([](auto& e) { e.kind = "SDX", e.file = "n.sdx", e.first = ""; }), true, "Start Date Error",
         "First Date must contain a valid date.\n(month/day/year)"},
    };
    for (const auto& c : cases) {
        const auto refusal = CheckEvent(c.entry, c.is24Hour);
        // Ends the test when nothing is refused, as the next lines read the refusal.
        ASSERT_TRUE(refusal) << c.text;
        EXPECT_EQ(refusal->text, c.text);
        EXPECT_EQ(refusal->caption, c.caption) << c.text;
    }
    EXPECT_FALSE(CheckEvent(good, true));
    // A file with an ending other than .SQX passes for SQX; an .SDX file is refused above.
    EXPECT_FALSE(CheckEvent(with([](auto& e) { e.file = "Clip.avi"; }), true));
    // SDX needs neither stop time nor last date, and BLANK needs no file.
    EXPECT_FALSE(CheckEvent(with([](auto& e) { e.kind = "SDX", e.file = "n.sdx", e.stop = {}, e.last = ""; }), true));
    EXPECT_FALSE(CheckEvent(with([](auto& e) { e.kind = "BLANK", e.file = ""; }), true));
}

}  // namespace
}  // namespace schedule
