/*
 * Builds event lists from one-line texts, sorts, cuts, restores, fills and steps them, and
 * compares the outcome with a flat string of numbers and files. The lists go through Load as
 * stored rows, so the way from row to event is tested along with them. One test sets random
 * operations against a plain vector that models the stored order. The searches at the end read a
 * list through Search and change it through ReplaceCell, with files seen from one fixed schedule
 * path.
 */
#include "apps/schedule/event_list.h"

#include <random>

#include <gmock/gmock.h>

#include "apps/schedule/event_testing.h"
#include "apps/schedule/search.h"

namespace schedule {
namespace {

using testing::ElementsAre;

// The texts carry no number, so the numbers that the tests expect come from the places here: the
// first text becomes event 1.
EventList ListOf(const std::vector<const char*>& events) {
    std::vector<ScheduleRow> rows;
    for (const char* event : events) rows.push_back(StoredEvent(TestEvent(event)));
    EventList list;
    list.Load(std::move(rows));
    return list;
}

// "1 A.SQX 2 B.SQX"
std::string Files(const EventList& list) {
    // A blank follows each file, also the last one, so expected strings end with a blank. An event
    // without a file leaves two, as in "3  ".
    std::string files;
    for (int index = 0; index < list.Count(); ++index)
        files += list[index][kScheduleIndex] + " " + list[index][kScheduleEvent] + " ";
    return files;
}

TEST(EventLists, SortByWhatTheirTextsMean) {
    // Compared as texts, "10:00" would come before "9:30", "10/9/2026" before "2/1/2026" and "10"
    // before "9". C and B both start at 9:30 and keep their order. The cases share one list, so
    // each sort starts from the order that the last one left.
    EventList list = ListOf({"SQX A 10:00 23:00 2/1/2026", "ROT C 9:30 21:00 12/1/2025 1/1/2027 10",
                             "ROT B 9:30 21:00 10/9/2026 1/1/2027 9"});
    const struct {
        int column;
        const char* files;
    } cases[] = {{kScheduleStartTime, "2 C 3 B 1 A "},
                 {kScheduleFirstDate, "2 C 1 A 3 B "},
                 {kScheduleRot, "1 A 3 B 2 C "},
                 {kScheduleEvent, "1 A 3 B 2 C "},
                 {kScheduleIndex, "1 A 2 C 3 B "}};
    for (const auto& c : cases) {
        list.SortBy(c.column);
        EXPECT_EQ(Files(list), c.files) << c.column;
        // None of the other orders happens to be 1 2 3, so only the sort by number may report
        // number order.
        EXPECT_EQ(list.IsInNumberOrder(), c.column == kScheduleIndex);
    }
}

TEST(EventLists, PutBackWhatWasRemoved) {
    for (const int sortedBy : {kScheduleIndex, kScheduleStartTime}) {
        EventList list = ListOf({"SQX A 9:00", "SQX B 8:00", "SQX C 7:00", "SQX D 6:00", "SQX E 5:00"});
        // Taken ahead of the sort: Undo has to bring back the order of numbers, even when the
        // removal was made in a list sorted by time.
        const std::string before = Files(list);
        list.SortBy(sortedBy);
        list.Remove({0, 1, 3}, EventList::Removal::Cut);
        // By start time the list shows E D C B A, so indexes 0, 1 and 3 are E, D and B. C and A
        // keep their numbers 3 and 1 there, while a list in number order closes the gaps and
        // counts from 1 again.
        EXPECT_EQ(Files(list), sortedBy == kScheduleIndex ? "1 C 2 E " : "3 C 1 A ");
        EXPECT_EQ(list.Undo().size(), 3u);
        EXPECT_EQ(Files(list), before);
        EXPECT_EQ(list.LastRemoval(), EventList::Removal::None);
    }
    EventList list = ListOf({"SQX A", "SQX B", "SQX C"});
    list.Remove({2}, EventList::Removal::Delete);
    list.Remove({1}, EventList::Removal::Delete);
    // Only the last removal is held: B returns to place 2, and C, removed before it, stays away.
    list.Undo();
    EXPECT_EQ(Files(list), "1 A 2 B ");
}

// The list as it is stored stands beside: a sorted list shows the same events in another order.
TEST(EventLists, PutBackWhatWasRemovedWhateverCameBefore) {
    // The fixed seed makes a failing run repeatable; the run and step in the message tell where it
    // broke.
    std::mt19937 random(5);
    const auto pick = [&](size_t count) { return static_cast<size_t>(random()) % count; };
    // Takes the list by value, so sorting the copy leaves the order of the tested list alone.
    const auto files = [](EventList list) {
        list.SortBy(kScheduleIndex);
        std::vector<std::string> files;
        for (int index = 0; index < list.Count(); ++index) files.push_back(list[index][kScheduleEvent]);
        return files;
    };
    for (int run = 0; run < 2'000; ++run) {
        EventList list = ListOf({"SQX D", "SQX B", "SQX F", "SQX A", "SQX E", "SQX C"});
        // The model: stored holds the files in number order, former what they were before the last
        // removal, or nothing when no Undo is due.
        std::vector<std::string> stored = files(list), former;
        for (int step = 0; step < 12; ++step) {
            // Insertion waits for number order, since the place is then the same in the list and
            // in the model. Steps give each new file a name of its own, which the removal by name
            // below relies on. Clearing former keeps Undo from being called until something is
            // removed again.
            if (list.IsInNumberOrder() && pick(5) == 0) {
                const std::string file = std::to_string(step);
                const size_t before = pick(stored.size() + 1);
                list.Insert(static_cast<int>(before), {TestEvent(("SQX " + file).c_str())});
                stored.insert(stored.begin() + static_cast<ptrdiff_t>(before), file);
                former.clear();
            } else if (pick(3) == 0) {
                list.SortBy(pick(2) ? kScheduleIndex : kScheduleEvent);
            } else if (!former.empty() && pick(2)) {
                list.Undo();
                // The exchange empties former, as a removal can be undone only once.
                stored = std::exchange(former, {});
            } else if (!stored.empty()) {
                former = stored;
                std::vector<int> removed;
                for (int index = 0; index < list.Count(); ++index) {
                    // About one event in four goes. When none is picked, former equals stored, and
                    // an Undo after that must change nothing.
                    if (pick(4)) continue;
                    removed.push_back(index);
                    // Indexes follow the shown order, which may be sorted, so the model finds the
                    // event by its file.
                    std::erase(stored, list[index][kScheduleEvent]);
                }
                list.Remove(removed, EventList::Removal::Cut);
            }
            ASSERT_EQ(files(list), stored) << run << " " << step;
            // Insertion above needs number order, so a list emptied while sorted has to count as
            // ordered again.
            ASSERT_TRUE(list.Count() > 0 || list.IsInNumberOrder()) << "or nothing could be added";
        }
    }
}

TEST(EventLists, KeepWhatIsMoreThanTheyShow) {
    std::vector<ScheduleRow> rows(10'000, StoredEvent(TestEvent("SQX A 9:00 10:00")));
    // Index 4999 is the last row shown and 5000 the first that stays behind.
    rows[4999][kScheduleEvent] = "Last.SQX";
    rows[5000][kScheduleEvent] = "Rest.SQX";
    EventList list;
    list.Load(std::move(rows));
    EXPECT_EQ(list.Count(), EventList::kMost);
    EXPECT_TRUE(list.CheckRoom(1));
    list.Remove({0}, EventList::Removal::Delete);
    // One removal leaves 4999 shown, which makes room for one more: no row from behind moves up to
    // fill the gap.
    EXPECT_FALSE(list.CheckRoom(1));
    const std::vector<ScheduleRow> stored = list.Stored();
    ASSERT_EQ(stored.size(), 9'999u);
    // Both marked rows move up by one and remain neighbours, so the rows behind follow the shown
    // ones without a gap.
    EXPECT_EQ(stored[4998][kScheduleEvent] + stored[4999][kScheduleEvent], "Last.SQXRest.SQX");
}

TEST(EventLists, FillOnlyCellsThatAnEventHas) {
    EventList list = ListOf({"SQX A.SQX 8:00 17:00", "SDX N.SDX 18:00 - 1/1/2026 -", "DIM - 9:00 10:00"});
    // The SDX event keeps its own file and gets no stop time; the DIM event has no file but takes
    // 17:00.
    for (const int column : {kScheduleEvent, kScheduleStopTime}) list.Fill(0, {0, 1, 2}, column);
    EXPECT_EQ(Files(list), "1 A.SQX 2 N.SDX 3  ");
    EXPECT_EQ(list[1][kScheduleStopTime] + "," + list[2][kScheduleStopTime], ",17:00");
    // The source has no stop time here, and its empty cell must not wipe out those of the others.
    list.Fill(1, {0, 1, 2}, kScheduleStopTime);
    EXPECT_EQ(list[0][kScheduleStopTime], "17:00");
}

TEST(EventLists, StepThroughTheDayAndTheCalendar) {
    EventList list = ListOf({"SQX A 23:50 23:59 3/5/1998"});
    // 23:50 and 15 minutes make 24:05, shown as 0:05; an hour back from there is 23:05 again.
    list.Step({0}, kScheduleStartTime, 15);
    EXPECT_EQ(list[0][kScheduleStartTime], "0:05");
    list.Step({0}, kScheduleStartTime, -60);
    EXPECT_EQ(list[0][kScheduleStartTime], "23:05");
    list.Step({0}, kScheduleFirstDate, -7);
    EXPECT_EQ(list[0][kScheduleFirstDate], "2/26/1998");
}

// --- Search

constexpr char kSchedule[] = "C:\\Data\\Main.Lib\\Week.SDX";

// Gathers the rows in the order in which Next gives them; a Begin that fails leaves the result
// empty.
std::vector<int> Found(const EventList& list, int column, const char* text) {
    Search search;
    std::vector<int> found;
    if (search.Begin(list, kSchedule, column, text))
        while (const auto index = search.Next()) found.push_back(*index);
    return found;
}

TEST(Searches, FindWhatMeansTheSame) {
    const EventList list = ListOf({"SQX Intro.SQX 8:00 17:00 7/4/2026", "SQX ..\\Other.Lib\\Intro.SQX 8:30 20:00",
                                   "ROT INTRO.SQX 8:00 17:00 7/4/2026", "DIM - 8:00 17:00"});
    // Files are compared as full paths seen from the folder of kSchedule and without regard to
    // case, so the short name and the absolute path find rows 0 and 2 but not the one in
    // Other.Lib. A name without its ending finds nothing.
    EXPECT_THAT(Found(list, kScheduleEvent, " intro.sqx"), ElementsAre(0, 2));
    EXPECT_THAT(Found(list, kScheduleEvent, "..\\other.lib\\intro.sqx"), ElementsAre(1));
    EXPECT_THAT(Found(list, kScheduleEvent, "C:\\Data\\Main.Lib\\Intro.SQX"), ElementsAre(0, 2));
    EXPECT_THAT(Found(list, kScheduleStopTime, "5:00 PM"), ElementsAre(0, 2, 3));
    EXPECT_THAT(Found(list, kScheduleStartTime, "08:30"), ElementsAre(1));
    EXPECT_THAT(Found(list, kScheduleFirstDate, "07/04/2026"), ElementsAre(0, 2));
    EXPECT_THAT(Found(list, kScheduleEvent, "Intro"), ElementsAre());
}

TEST(Searches, ReplaceOnlyByWhatSuitsTheColumn) {
    const struct {
        const char* event;
        int column;
        const char* text;
        const char* result;  // kind and cell, or the start of a refusal
    } cases[] = {
        {"SQX A.SQX", kScheduleEvent, "B.sqx", "SQX B.sqx|"},
        {"ROT A.SQX", kScheduleEvent, "C:\\Data\\L\\B.SQX", "ROT ..\\L\\B.SQX|"},
        {"SQX A.SQX", kScheduleEvent, "N.SDX", "SDX N.SDX|"},
        {"SDX N.SDX 8:00 - 1/1/2026 -", kScheduleEvent, "A.SQX", "SQX A.SQX|"},
        {"SQX A.SQX", kScheduleEvent, "B", "Please specify the event as a sequence(.SQX) or schedule(.SDX)"},
        {"SQX A.SQX", kScheduleStopTime, "09:30 pm", "SQX 21:30|"},
        {"SQX A.SQX", kScheduleStopTime, "21:30", "Please enter a time value in the format HH:MM [AM|PM]."},
        {"SQX A.SQX", kScheduleStopTime, "99:99 PM", "Please enter a time value in the format HH:MM [AM|PM]."},
        {"SQX A.SQX", kScheduleLastDate, "07/04/2026", "SQX 7/4/2026|"},
        {"SQX A.SQX", kScheduleLastDate, "7/4/26", "Please enter a date value in the format MM/DD/YYYY."},
        {"SDX N.SDX 8:00 - 1/1/2026 -", kScheduleLastDate, "7/4/2026", "SDX |"},
    };
    for (const auto& c : cases) {
        EventList list = ListOf({c.event});
        const auto refusal = ReplaceCell(list, kSchedule, 0, c.column, c.text);
        // The bar added to a cell marks its end, so StartsWith demands the whole cell but only the
        // beginning of a refusal. In the last case the SDX event has no last date: the cell stays
        // empty and nothing is refused.
        const std::string cell = list[0][kScheduleEventType] + " " + list[0][static_cast<size_t>(c.column)];
        EXPECT_THAT(refusal ? refusal->text : cell + "|", testing::StartsWith(c.result)) << c.text;
    }
}

}  // namespace
}  // namespace schedule
