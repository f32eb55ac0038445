/*
 * Checks the wording of signs, frames, report rows and schedule rows, and the order of the sign
 * list, against literal texts. Views and reports are filled by hand, so no service or window takes
 * part. Some tests change the same object step by step, so later expectations depend on what
 * earlier lines left in it.
 */
#include "apps/viewers/monitor/monitor_texts.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "apps/viewers/monitor/sign_choices.h"
#include "common/four_cc.h"

namespace monitor {

namespace {

using testing::ElementsAre;

// Modes are given as plain numbers to reach 7 as well, for which FileStatus has no wording and
// shows the bare name.
TEST(MonitorTexts, TellWhatASignPlays) {
    const struct {
        int mode;
        int count;
        const char* text;
    } cases[] = {
        {0, 0, "<none>"},
        {1, 0, "Intro.SQX,  Continuous"},
        {2, 0, "Intro.SQX,  Single Step"},
        {3, 7, "Intro.SQX,  Sel Frame"},
        {4, 3, "Intro.SQX,  Num Times = 3"},
        {4, -1, "Intro.SQX,  Num Times = 0"},
        {6, 0, "<none>"},
        {7, 0, "Intro.SQX"},
    };
    MonitorView view;
    view.watched = {"Local", "Main"};
    view.status.sequence = "Intro.SQX";
    for (const auto& expected : cases) {
        view.status.mode = static_cast<tag_LX_PLAY_SEQ_MODE>(expected.mode);
        view.status.count = expected.count;
        EXPECT_EQ(FileStatus(view).sequence, expected.text);
    }
    EXPECT_EQ(FileStatus(view).schedule, "<none>");
    view.status.schedule = "C:\\Week.SDX";
    EXPECT_EQ(FileStatus(view).schedule, "C:\\Week.SDX");
    view.status.sequence.clear();
    // This mode would give a text of its own; the empty name must win over it.
    view.status.mode = LX_PLAY_CONTINUOUS;
    EXPECT_EQ(FileStatus(view).sequence, "<none>") << "none of the schedule could be read";
    view.watched.sign.clear();
    EXPECT_EQ(FileStatus(view).sequence, "<none>");
    EXPECT_EQ(FileStatus(view).schedule, "<none>");
    EXPECT_EQ(FileStatus(MonitorView()).service, "Local") << "before a sign was chosen";
}

TEST(MonitorTexts, MarkWhatTheFrameDoes) {
    MonitorView view;
    view.frame.frame = 2;
    view.frame.frameCount = 12;
    view.frame.chunkKind = static_cast<int32_t>(FourCC("dat "));
    view.effectPhase = 2;
    // Worded as 2.00 below, so 120 of these units make one.
    view.effects.holdTime = 240;
    EXPECT_THAT(FrameStatus(view), ElementsAre("DAT  2 of 12", " Change", ">Steady for 2.00  ", " Stay"));
    // A chunk of another kind gets blanks as wide as a name, so the place stays in its column.
    view.frame.chunkKind = 0;
    EXPECT_EQ(FrameStatus(view)[0], "     2 of 12");
}

TEST(MonitorTexts, FitNamesIntoTheTableOfAService) {
    // One character over the limit of 19; the file name below has exactly 19 once its folder is
    // gone and stays whole.
    SignReport sign{"Twenty letters North", {}, {}};
    sign.status.sequence = "C:\\Orvid\\Nineteen letter.SQX";
    sign.status.frame = 4;
    sign.setup.dimMode = LX_DIM_PHOTOCELL;
    sign.setup.dimLevel = 90;
    sign.setup.dimOffset = -5;
    EXPECT_THAT(ReportRow(sign),
                ElementsAre("Twenty letters N...", "Nineteen letter.SQX", "", "4", "Photocell, D=90 O=-5"));
    sign.setup.dimMode = LX_DIM_SCHEDULED;
    EXPECT_EQ(DimmingText(sign.setup), "Scheduled, D=90");
    sign.faults = "Its sound is missing.\nIts card is hot.";
    EXPECT_EQ(ReportRow(sign)[1], "Nineteen letter.SQX: Its sound is missing.");
}

TEST(MonitorTexts, ListTheEventsOfASchedule) {
    ScheduleEvent event;
    SetFieldText(event.eventType, "SQX");
    SetFieldText(event.event, "Morning\\Intro.SQX");
    // 11 * 64 + 53, given raw so that one time is checked without the help of ScheduleTime.
    event.start = 0x2F5;
    event.stop = ScheduleTime(9, 5);
    event.firstDate = ScheduleDate(2001, 2, 3);
    event.lastDate = ScheduleDate(2001, 12, 31);
    // Bits 0 and 6: Sunday and Saturday.
    event.days = 0x41;
    event.applied = 1;
    EXPECT_THAT(ScheduleRow(3, event),
                ElementsAre("3", "A", "SQX", "Intro", "11:53", " 9:05", " 2/03/2001", "12/31/2001", "S     S", "0"));
}

TEST(SignChoices, ListEachServiceWithItsSigns) {
    // Marks entries that cannot be chosen with " -", so one list of strings checks both text and
    // state.
    const auto texts = [](const KnownServices& services) {
        std::vector<std::string> texts;
        for (const SignChoice& choice : SignChoices(services))
            texts.push_back(choice.text + (choice.isChoosable ? "" : " -"));
        return texts;
    };
    EXPECT_THAT(texts({}), ElementsAre("Track Display Program", "***** Local Services ***** -", "<No Local Services> -",
                                       "***** Remote Services ***** -", "<No Remote Services> -"));
    // North is known to have no signs and says so; South is not known, so nothing stands beneath
    // it.
    const KnownServices services{{{"Local", true, {{"Main", "Hall"}}}, {"North", true, {}}, {"South", false, {}}}, {}};
    EXPECT_THAT(texts(services), ElementsAre("Track Display Program", "***** Local Services ***** -", "Local",
                                             "    Main", "    Hall", "North", "    <No Signs> -", "South",
                                             "***** Remote Services ***** -", "<No Remote Services> -"));
    // Headings count too: 0 is tracking, 1 the heading, 2 the service, 3 Main and 4 Hall. The
    // indent is only in the text, not in the watched name.
    EXPECT_EQ(SignChoices(services)[4].watched, (WatchedSign{"Local", "Hall"}));
}

}  // namespace

}  // namespace monitor
