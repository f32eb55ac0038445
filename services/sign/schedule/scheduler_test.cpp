/*
 * Runs a sign's schedule against a driven clock and checks what the sign is asked to play, how
 * bright it is, which faults it reports and what gets logged. Most tests save a schedule file,
 * sleep to a weekday and time, call RunSchedule, sleep again so that the scheduler thread gets its
 * turn, and then take the pending request out of the sign's State(). A restart is a SignalStop and
 * a wait for the threads, followed by a new CSign of the same name that has only stored settings
 * and files to go by. The second fixture runs the whole sign with a card and judges by the
 * pictures that arrive and the rows in the log database.
 */
#include "services/sign/schedule/scheduler.h"

#include <fstream>
#include <utility>

#include <gmock/gmock.h>

#include "libs/datafile/include_frame.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/service/event_log.h"
#include "platform/store/record_set.h"
#include "platform/time/clock_watch.h"
#include "services/sign/schedule/schedule_testing.h"
#include "services/sign/sign_testing.h"

namespace signservice {

namespace {

using platform::FileName;
using platform::Format;
using testing::ElementsAre;

// A sign whose scheduler runs alone: what it asks for stays where it is noted.
class Schedules : public testing::Test {
protected:
    Schedules() {
        m_computer.SetSign("Main/North");
        for (const char* name : {"A", "B", "C", "R"})
            SaveSequence(Format("C:\\%s.SQX", name), m_computer.ConfigOf("Main/North"), 1);
        SuiteKey("Signs\\Main/North").SetNumber("Power_Fail_State", 1);
        m_sign = &StartSign();
    }

    // Resumes only the scheduler, not the sign itself, so nothing takes requests out of State()
    // before Asked() does. A test that needs the sign's own loading calls Resume() on the sign as
    // well. A restarting test has to assign the result to m_sign, because the helpers without an
    // argument read through that pointer.
    CSign& StartSign() {
        CSign& sign = m_computer.StartSign("Main/North");
        sign.Schedule().Resume();
        return sign;
    }

    // Sleeps zero to 59 seconds: at second 58 a call for second 2 sleeps (2 + 60 - 58) % 60 = 4
    // seconds, and at second 2 it returns at once.
    static void SleepToSecond(int second) {
        platform::Sleep(1000 * ((second + 60 - platform::LocalTimeNow().tm_sec) % 60));
    }
    // To two seconds behind the next such moment.
    static void SleepTo(int weekday, int hour, int minute) {
        // The seconds are settled first, since this may carry the clock into the next minute; only
        // then is the time read from which whole minutes are counted. Being two seconds past the
        // minute leaves the scheduler time to have done that minute's work.
        SleepToSecond(2);
        const std::tm now = platform::LocalTimeNow();
        // Negative when the moment has already passed this week. From Monday 12:05 to Monday 12:00
        // it is -5, which becomes 10075 minutes, nearly a week. The lowest possible value is
        // -10079, so adding one week is enough to make the remainder positive. For the current
        // minute it is 0, and the call returns without moving on.
        const int minutes = ((weekday - now.tm_wday) * 24 + hour - now.tm_hour) * 60 + minute - now.tm_min;
        constexpr int kWeek = 7 * 24 * 60;
        platform::Sleep((minutes + kWeek) % kWeek * 60'000);
    }

    // In place of the loader. What the sign has been asked for since the last call: names of sequences, "dark",
    // "blank", or nothing.
    static std::string Asked(CSign& sign) {
        // Taking the request leaves an empty one behind, so a second call returns "" until
        // something new is asked for. That is how the tests tell "asked again" from "still
        // playing".
        const PlayRequest request = std::exchange(sign.State()->request, {});
        if (request.code == LX_PLAY_NONE) return "";
        // With nothing loading the request, it has to be entered as the current one here, so that
        // the scheduler finds the sign playing what it asked for.
        sign.State()->current.code = request.code;
        sign.State()->current.file = request.file;
        if (request.code == LX_PLAY_BLANK) return "blank";
        EXPECT_EQ(request.code, uint32_t{LX_PLAY_CONTINUOUS});
        CLxSequenceFile playlist;
        EXPECT_TRUE(playlist.Open(request.file, LxOpenRead)) << request.file;
        std::string names;
        for (int i = 1; i <= playlist.FrameCount(); ++i) {
            // A playlist of due sequences consists of include frames only. A frame of another kind
            // means that the scheduler had nothing to show and asked for a dark picture.
            const auto frame = dynamic_cast<CLxIncFrame*>(playlist.Frame(i));
            if (!frame) return "dark";
            EXPECT_EQ(frame->GetFieldStatus(0), 1);
            const std::string_view path = frame->GetPtrToFieldPath(0);
            EXPECT_TRUE(path.starts_with("C:\\")) << path;
            // Cuts off the four characters of ".SQX" and joins the rest in playing order: frames
            // for C:\A.SQX and C:\B.SQX give "AB".
            names += FileName(path).substr(0, FileName(path).size() - 4);
        }
        return names;
    }
    std::string Asked() { return Asked(*m_sign); }

    std::string Path() { return m_sign->State()->schedule.running.path; }

    // What people see marked in the schedule.
    std::string Marked() {
        // Goes through the events in the order of the schedule and puts a space after each type,
        // so a lit sign that is blanked gives "BRIGHT BLANK " with the space at the end.
        std::string types;
        for (const ScheduleEvent& event : m_sign->State()->schedule.running.events)
            if (event.applied) types += std::string(FieldText(event.eventType)) + " ";
        return types;
    }

    SignComputer m_computer{{.isDriven = true}};
    CSign* m_sign;
};

// Checks a whole week, minute by minute, against a list of changes. The seven day marks begin with
// Sunday, so "-x-----" is Monday and "------x" Saturday. An end time includes its minute: a blank
// from 12:00 to 12:01 is over at 12:02. Week and Weekend hand over to each other on Saturday and
// Monday at 0:00.
TEST_F(Schedules, AWeekGoesByTheMinute) {
    ASSERT_EQ(SaveSchedule("C:\\Week.SDX", Rows({"BRIGHT - 6:00 19:59", "DIM - 20:00 23:59",
                                                 "SQX A.SQX 8:00 16:59 -xxxxx-", "SQX B.SQX 8:00 16:59 -xxxxx-",
                                                 "SQX C.SQX 8:00 23:59 -xxxxx-", "ROT A.SQX 9:00 9:59 -x----- 2",
                                                 "ROT R.SQX 8:00 11:59 -x----- 2", "BLANK - 12:00 12:01 --x----",
                                                 "BLANK - 16:59 17:05 ---x---", "SDX Weekend.SDX 0:00 : ------x"})),
              0u);
    ASSERT_EQ(SaveSchedule("C:\\Weekend.SDX", Rows({"SQX C.SQX 0:00 23:59", "SDX Week.SDX 0:00 : -x-----"})), 0u);
    SleepTo(1, 7, 58);
    ASSERT_TRUE(m_sign->RunSchedule("C:\\Week.SDX"));

    std::vector<std::string> log;
    std::string last;
    // The level that BRIGHT has set since 6:00. Starting with it keeps the first look, at 7:59,
    // out of the log, as nothing is asked for then either.
    int lastLevel = 255;
    for (int minute = 0; minute < 7 * 24 * 60; ++minute) {
        platform::Sleep(60'000);
        const std::tm now = platform::LocalTimeNow();
        const std::string asked = Asked();
        const int level = *m_sign->Dimming()->scheduled;
        // While a blank is due, it is asked for anew in each minute, and the sequences due at the
        // same time must not be marked as applied.
        EXPECT_EQ(Marked() == "BRIGHT BLANK ", asked == "blank") << Marked();
        const bool isBlankStill = asked == "blank" && last == "blank";
        // Keeps only changes. A playlist is asked for once, but a blank every minute, so without
        // the second condition 12:01 on Tuesday would add another entry after 12:00.
        if ((asked.empty() || isBlankStill) && level == lastLevel) continue;
        log.push_back(Format("%d %2d:%02d %s %d", now.tm_wday, now.tm_hour, now.tm_min,
                             asked.empty() ? "goes on" : asked.c_str(), level));
        if (!asked.empty()) last = asked;
        lastLevel = level;
    }
    // On Monday R rotates in before every second sequence, which makes A, B, C into RABRC; the
    // rotation of A at 9:00 brings no new request. At midnight DIM has ended, but the level stays
    // 0 until BRIGHT at 6:00. Weekend sets no level, so the 0 of Friday evening lasts until Monday
    // 6:00. The loop ends at 7:58, just before Monday's 8:00 would come again.
    const std::vector<std::string> expected = {
        "1  8:00 RABRC 255",   "1 12:00 ABC 255",     "1 17:00 C 255",       "1 20:00 goes on 0",
        "2  0:00 dark 0",      "2  6:00 goes on 255", "2  8:00 ABC 255",     "2 12:00 blank 255",
        "2 12:02 ABC 255",     "2 17:00 C 255",       "2 20:00 goes on 0",   "3  0:00 dark 0",
        "3  6:00 goes on 255", "3  8:00 ABC 255",     "3 16:59 blank 255",   "3 17:06 C 255",
        "3 20:00 goes on 0",   "4  0:00 dark 0",      "4  6:00 goes on 255", "4  8:00 ABC 255",
        "4 17:00 C 255",       "4 20:00 goes on 0",   "5  0:00 dark 0",      "5  6:00 goes on 255",
        "5  8:00 ABC 255",     "5 17:00 C 255",       "5 20:00 goes on 0",   "6  0:00 C 0",
        "1  0:00 dark 0",      "1  6:00 goes on 255"};
    EXPECT_EQ(log, expected);
}

TEST_F(Schedules, ARestartPicksUpWhatIsDue) {
    ASSERT_EQ(SaveSchedule("C:\\Day.SDX", Rows({"SQX A.SQX 8:00 16:59", "SDX Night.SDX 17:00 :"})), 0u);
    ASSERT_EQ(
        SaveSchedule("C:\\Night.SDX", Rows({"SQX B.SQX 17:00 21:59", "SQX C.SQX 22:00 23:59", "DIM - 17:00 17:00"})),
        0u);
    // Day hands over to Night at 17:00, so what is stored by the time of the restart must be
    // Night, not the schedule that was started by hand.
    SleepTo(1, 16, 58);
    ASSERT_TRUE(m_sign->RunSchedule("C:\\Day.SDX"));
    SleepTo(1, 17, 0);
    EXPECT_EQ(Asked(), "B");
    m_sign->SignalStop();
    ASSERT_TRUE(m_sign->WaitForThreads(1000));

    // By 23:10 B has ended and C has begun, without any scheduler running at 22:00. The dimming
    // event lasted only the minute of 17:00, yet its level has to be found again.
    SleepTo(1, 23, 10);
    CSign& restarted = StartSign();
    // The scheduler works on a thread of its own; even one millisecond of sleep lets it run before
    // the result is read.
    platform::Sleep(1);
    EXPECT_EQ(Asked(restarted), "C");
    EXPECT_EQ(restarted.Dimming()->scheduled, 0) << "until the next event that dims";
}

// Live data asks for frames all the time.
TEST_F(Schedules, ComeInTimeWhateverProgramsAskForMeanwhile) {
    ASSERT_EQ(SaveSchedule("C:\\Day.SDX", Rows({"DIM - 8:00 23:59", "SQX A.SQX 8:00 23:59"})), 0u);
    m_computer.SetSign("South");
    // Started without resuming its own scheduler, so that the one built below is the only one at
    // work on this sign.
    CSign& sign = m_computer.StartSign("South");
    StoredState stored(m_computer.Service());
    // Whenever the scheduler calls back, another request is put into the same State(). The
    // playlist that is due at 8:00 must still be what stands there afterwards.
    Scheduler scheduler(sign, sign.State(), stored, [&](uint8_t) { sign.State()->Ask({.code = LX_PLAY_SEL_FRAME}); });
    ASSERT_TRUE(scheduler.Start());
    SleepTo(1, 7, 59);
    scheduler.RunSchedule(*ReadSchedule("C:\\Day.SDX"));
    scheduler.Resume();
    SleepTo(1, 8, 0);
    EXPECT_EQ(Asked(sign), "A");
    sign.SignalStop();
    // The thread uses the sign, the stored state and a lambda that holds references to locals of
    // this test, so it has to end before they go out of scope.
    scheduler.Wait(platform::kForever);
}

TEST_F(Schedules, GiveWayToRequestsForAMinute) {
    ASSERT_EQ(SaveSchedule("C:\\Day.SDX", Rows({"SQX A.SQX 0:00 23:59", "SQX B.SQX 0:00 23:59"})), 0u);
    EXPECT_EQ(platform::WriteWhole("C:\\Text.SDX", "Monday: Intro"), 0u);
    ASSERT_EQ(SaveSchedule("C:\\Empty.SDX", {}), 0u);
    SleepTo(1, 12, 0);
    ASSERT_TRUE(m_sign->RunSchedule("C:\\Day.SDX"));
    platform::Sleep(1);
    EXPECT_EQ(Asked(), "AB");
    const uint32_t changes = m_sign->GetSchedChangeFlag();

    // A file that is no schedule, one without events and one that does not exist are all refused,
    // and a refusal leaves the running schedule, its playlist and the change flag as they were.
    for (const char* path : {"C:\\Text.SDX", "C:\\Empty.SDX", "C:\\None.SDX"}) EXPECT_FALSE(m_sign->RunSchedule(path));
    SleepTo(1, 12, 5);
    EXPECT_EQ(Asked(), "");
    EXPECT_EQ(Path(), "C:\\Day.SDX");
    EXPECT_EQ(m_sign->GetSchedChangeFlag(), changes);

    // A stop by hand lasts until the next minute, when AB is asked for again. The blank by hand
    // below is different: it is still the request that stands at 12:07.
    m_sign->StopSequence(Store::Yes);
    EXPECT_GT(m_sign->GetSchedChangeFlag(), changes);
    SleepTo(1, 12, 6);
    EXPECT_EQ(Asked(), "AB");
    m_sign->BlankSign(Store::No);
    SleepTo(1, 12, 7);
    EXPECT_EQ(Asked(), "blank");

    // One buffer holds exactly the two events of the schedule, the other only one. The small one
    // is refused while two events are running, but is enough once the schedule has ended and the
    // count is 0.
    platform::OutBytes events(2 * sizeof(ScheduleEvent)), tooSmall(sizeof(ScheduleEvent));
    int32_t count = 0;
    EXPECT_TRUE(m_sign->GetSchedule(events, count));
    EXPECT_FALSE(m_sign->GetSchedule(tooSmall, count));
    EXPECT_EQ(count, 2);
    EXPECT_EQ(platform::Load<ScheduleEvent>(events.Data() + sizeof(ScheduleEvent)).applied, 1u);

    m_sign->EndSchedule();
    platform::Sleep(1);
    EXPECT_EQ(Asked(), "blank");
    SleepTo(1, 12, 10);
    EXPECT_EQ(Asked(), "");
    EXPECT_EQ(Path(), "");
    EXPECT_TRUE(m_sign->GetSchedule(tooSmall, count));
    EXPECT_EQ(count, 0);
}

// Leaving a schedule keeps what somebody asked for by hand only if that was the last thing told to
// the sign. With a play 100 seconds ago and the last word also 100 seconds ago, the play stays;
// with a last word 10 seconds ago it doesn't, and the sign goes blank, as it does where nobody
// asked for anything.
TEST_F(Schedules, CanBeLeftWithWhatOthersHaveTheSignPlay) {
    ASSERT_EQ(SaveSchedule("C:\\Day.SDX", Rows({"SQX A.SQX 12:00 12:59"})), 0u);
    SleepTo(1, 12, 5);
    const struct {
        uint32_t told;
        int secondsAgo, lastToldAgo;  // the latter of anything
        uint32_t left;
    } cases[] = {{LX_PLAY_NONE, 0, 0, LX_PLAY_BLANK},
                 {LX_PLAY_CONTINUOUS, 0, 0, LX_PLAY_CONTINUOUS},
                 {LX_PLAY_CONTINUOUS, 100, 100, LX_PLAY_CONTINUOUS},
                 {LX_PLAY_CONTINUOUS, 100, 10, LX_PLAY_BLANK},
                 {LX_PLAY_STOP, 100, 100, LX_PLAY_STOP},
                 {LX_PLAY_BLANK, 100, 100, LX_PLAY_BLANK}};
    // The six cases take about 1000 seconds together, from 12:05 to 12:21, so A is due in all of
    // them and would be asked for again if the schedule were still running.
    for (const auto& [told, secondsAgo, lastToldAgo, left] : cases) {
        ASSERT_TRUE(m_sign->RunSchedule("C:\\Day.SDX"));
        platform::Sleep(1);
        if (told == LX_PLAY_CONTINUOUS) m_sign->PlaySequence("C:\\B.SQX", told, 0, Store::Yes);
        if (told == LX_PLAY_STOP) m_sign->StopSequence(Store::Yes);
        if (told == LX_PLAY_BLANK) m_sign->BlankSign(Store::Yes);
        platform::Sleep(1000 * secondsAgo);
        m_sign->LeaveSchedule(platform::FileTimeNow() - lastToldAgo * platform::kTicksPerSecond);
        // Longer than a minute, so that the scheduler passes at least one full minute in which it
        // must not ask for anything.
        platform::Sleep(100'000);
        // Emptied for the next round, which otherwise would start with the request of this one.
        const PlayRequest request = std::exchange(m_sign->State()->request, {});
        EXPECT_EQ(request.code, left) << secondsAgo;
        EXPECT_EQ(request.file, left == LX_PLAY_CONTINUOUS ? "C:\\B.SQX" : "") << secondsAgo;
        EXPECT_EQ(Path(), "");
    }
}

TEST_F(Schedules, PlayWhereNothingCanBeWritten) {
    ASSERT_EQ(SaveSchedule("C:\\Day.SDX", Rows({"SQX A.SQX 12:00 23:59", "SQX B.SQX 12:10 23:59"})), 0u);
    // A plain file now has the name of the folder for playlists, so that folder cannot be created
    // and the playlists have to go elsewhere.
    EXPECT_EQ(platform::WriteWhole(platform::TempFolder() + "LxSign", "in the way"), 0u);
    SleepTo(1, 12, 0);
    ASSERT_TRUE(m_sign->RunSchedule("C:\\Day.SDX"));
    SleepTo(1, 12, 5);

    // Kept open while the next playlist is written. It must still have its single frame after AB
    // has been asked for: a new playlist may not overwrite the one that is being read.
    CLxSequenceFile playing;
    EXPECT_TRUE(playing.Open(m_sign->State()->request.file, LxOpenRead));
    EXPECT_EQ(Asked(), "A");
    SleepTo(1, 12, 10);
    EXPECT_EQ(Asked(), "AB");
    EXPECT_EQ(playing.FrameCount(), 1);
    // The playlists went to the memory folder instead. It is removed here so that they don't
    // outlast the test.
    std::filesystem::remove_all(*platform::NativePath(platform::MemoryFolder()));
}

// Both schedules play all day, so any gap at a handover would show up as an additional "dark"
// entry.
TEST_F(Schedules, HandOverToOneAnotherWithoutADarkMinute) {
    ASSERT_EQ(SaveSchedule("C:\\Day.SDX", Rows({"SQX A.SQX 0:00 23:59", "SDX Night.SDX 17:00 :"})), 0u);
    ASSERT_EQ(SaveSchedule("C:\\Night.SDX", Rows({"SQX B.SQX 0:00 23:59", "SDX Day.SDX 8:00 :"})), 0u);
    SleepTo(1, 7, 58);
    ASSERT_TRUE(m_sign->RunSchedule("C:\\Night.SDX"));
    const auto watch = [this](CSign& sign, int minutes) {
        std::string log;
        for (int minute = 0; minute < minutes; ++minute) {
            platform::Sleep(60'000);
            const std::tm now = platform::LocalTimeNow();
            if (const std::string asked = Asked(sign); !asked.empty())
                log += Format("%d:%02d %s ", now.tm_hour, now.tm_min, asked.c_str());
        }
        return log;
    };
    // The first look is a minute after 7:58, hence B at 7:59. Day takes over at 8:00 and Night at
    // 17:00, and nothing is asked for in between.
    EXPECT_EQ(watch(*m_sign, 24 * 60), "7:59 B 8:00 A 17:00 B ");
    // By now Night has taken over again. A sign that starts at 18:00 must go on with it and ask
    // only once within two hours.
    SleepTo(2, 18, 0);
    m_sign->SignalStop();
    ASSERT_TRUE(m_sign->WaitForThreads(1000));
    EXPECT_EQ(watch(StartSign(), 120), "18:01 B ");
}

// A level outlives the schedule that set it. DIM at 17:00 belongs to Day and still holds at 20:30,
// when Night runs; BRIGHT at 7:00 belongs to Night and still holds at 12:30 under Day.
TEST_F(Schedules, LeaveTheSignAsBrightAsTheOneBeforeHasMadeIt) {
    ASSERT_EQ(SaveSchedule("C:\\Day.SDX", Rows({"DIM - 17:00 17:01", "SDX Night.SDX 18:00 :"})), 0u);
    ASSERT_EQ(SaveSchedule("C:\\Night.SDX", Rows({"BRIGHT - 7:00 7:01", "SDX Day.SDX 8:00 :"})), 0u);
    SleepTo(1, 9, 0);
    ASSERT_TRUE(m_sign->RunSchedule("C:\\Day.SDX"));
    for (const auto& [hour, level] : {std::pair(17, 0), std::pair(20, 0), std::pair(7, 255), std::pair(12, 255)}) {
        // The hours before 17 belong to Tuesday, so that the four moments follow one another
        // within a day.
        SleepTo(hour < 17 ? 2 : 1, hour, 30);
        EXPECT_EQ(m_sign->Dimming()->scheduled, level) << "at " << hour;
        m_sign->SignalStop();
        ASSERT_TRUE(m_sign->WaitForThreads(1000));
        const int64_t eightHours = 8 * 3600 * platform::kTicksPerSecond;
        // Set ahead only after the old threads have ended, so that just the new sign sees the
        // wrong time. At 20:30 it starts at what seems to be 4:30, runs for a minute, and must
        // have the former level once the clock is put back.
        platform::SetDrivenClock(platform::FileTimeNow() + eightHours);
        m_sign = &StartSign();
        platform::Sleep(60'000);
        platform::SetDrivenClock(platform::FileTimeNow() - eightHours);
        platform::Sleep(1);
        EXPECT_EQ(m_sign->Dimming()->scheduled, level) << "after a restart with the wrong clock at " << hour;
    }
}

TEST_F(Schedules, GoOnAsIfTheSignHadNeverBeenOff) {
    ASSERT_EQ(SaveSchedule("C:\\Day.SDX", Rows({"SQX A.SQX 0:00 23:59", "SDX Night.SDX 17:00 :", "BRIGHT - 8:00 8:01",
                                                "DIM - 14:00 14:01"})),
              0u);
    ASSERT_EQ(SaveSchedule("C:\\Night.SDX", Rows({"SQX B.SQX 0:00 23:59", "SDX Day.SDX 8:00 :"})), 0u);
    ASSERT_EQ(SaveSchedule("C:\\Week.SDX", Rows({"SQX A.SQX 0:00 23:59", "SDX Weekend.SDX 0:00 : ------x"})), 0u);
    ASSERT_EQ(SaveSchedule("C:\\Weekend.SDX", Rows({"SQX B.SQX 0:00 23:59", "SDX Week.SDX 0:00 : -x-----"})), 0u);
    // In the first case Night took over while the sign was off, and the 0 comes from Day's DIM at
    // 14:00. In the second, Day is back since 8:00, with its BRIGHT. In the third, neither
    // schedule sets a level: the 0 is left from Day, which kept running until Saturday 15:00 and
    // had dimmed at 14:00.
    const struct {
        const char* schedule;
        int offOn, onOn, hour;  // days of the week
        const char* shown;
        int level;
    } cases[] = {
        {"C:\\Day.SDX", 1, 2, 1, "B", 0}, {"C:\\Day.SDX", 2, 3, 9, "A", 255}, {"C:\\Weekend.SDX", 6, 3, 9, "A", 0}};
    for (const auto& each : cases) {
        SleepTo(each.offOn, 15, 0);
        ASSERT_TRUE(m_sign->RunSchedule(each.schedule));
        m_sign->SignalStop();
        ASSERT_TRUE(m_sign->WaitForThreads(1000));
        SleepTo(each.onOn, each.hour, 0);
        m_sign = &StartSign();
        platform::Sleep(1);
        EXPECT_EQ(Asked(), each.shown) << each.schedule << " at " << each.hour;
        EXPECT_EQ(m_sign->Dimming()->scheduled, each.level) << each.schedule << " at " << each.hour;
    }
}

// A sequence played by hand stays until the schedule next has something due, and that also counts
// when it fell into the time the sign was off. B, played on Monday at 13:00, survives a restart at
// 14:00; played on Tuesday at 14:00, it is ended by A's hours on Wednesday morning.
TEST_F(Schedules, EndWhatWasPlayedByHandAlsoWhileTheSignIsOff) {
    ASSERT_EQ(SaveSchedule("C:\\Day.SDX", Rows({"SQX A.SQX 8:00 12:00"})), 0u);
    SleepTo(1, 7, 0);
    ASSERT_TRUE(m_sign->RunSchedule("C:\\Day.SDX"));
    SleepTo(1, 13, 0);
    ASSERT_TRUE(m_sign->PlaySequence("C:\\B.SQX", LX_PLAY_CONTINUOUS, 0, Store::Yes));
    // Stops the sign, lets the time until 14:00 of that day go by without it, and starts it anew.
    // If it is 14:00 of that day already, no time passes, so a restart at once can be tested as
    // well.
    const auto askedAfterRestart = [this](int day) {
        m_sign->SignalStop();
        EXPECT_TRUE(m_sign->WaitForThreads(1000));
        SleepTo(day, 14, 0);
        m_sign = &StartSign();
        platform::Sleep(1);
        return m_sign->State()->request.code;
    };
    EXPECT_EQ(askedAfterRestart(1), LX_PLAY_CONTINUOUS);
    // Changes only the stored name, with nothing to say when the sequence was played. A's hours on
    // Tuesday therefore must not end it.
    SuiteKey("Signs\\Main/North").SetText("Power_Fail_Sequence", "C:\\C.SQX");
    EXPECT_EQ(askedAfterRestart(2), LX_PLAY_CONTINUOUS) << "an earlier version played it, nobody knows when";
    m_sign->PlaySequence("C:\\B.SQX", LX_PLAY_CONTINUOUS, 0, Store::Yes);
    EXPECT_EQ(askedAfterRestart(3), LX_PLAY_BLANK);
    m_sign->StopSequence(Store::Yes);
    EXPECT_EQ(askedAfterRestart(3), LX_PLAY_STOP) << "the default sequence plays";
    EXPECT_EQ(askedAfterRestart(4), LX_PLAY_BLANK);
    m_sign->StopSequence(Store::No);
    // The clock leaps ten minutes ahead under a running scheduler. That must not make it end a
    // request that is newer than A's last hours.
    platform::SetDrivenClock(platform::FileTimeNow() + 600 * platform::kTicksPerSecond);
    platform::Sleep(1);
    EXPECT_EQ(m_sign->State()->request.code, LX_PLAY_STOP) << "a program has asked for it since";
}

// The clock goes from 2:00 to 3:00 in spring, and from 3:00 to 2:00 in autumn.
TEST_F(Schedules, KeepTheirOrderWhereSummerTimeBeginsAndEnds) {
    // Copied into a string because setenv may invalidate what getenv returned. The pointer itself
    // is used later only to tell whether the variable was set at all.
    const char* const zone = std::getenv("TZ");
    const std::string former = zone ? zone : "";
    // Summer time from the last Sunday in March at 2:00 to the last Sunday in October at 3:00,
    // which in 2026 are the two dates below. The C library takes the new zone over with tzset.
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    tzset();
    ASSERT_EQ(SaveSchedule("C:\\Night.SDX", Rows({"SQX A.SQX 0:00 2:10", "BRIGHT - 0:00 0:00", "DIM - 2:20 2:20"})),
              0u);
    for (const auto& [month, day] : {std::pair(3, 29), std::pair(10, 25)}) {
        std::tm midnight{};
        midnight.tm_year = 126;
        midnight.tm_mon = month - 1;
        midnight.tm_mday = day;
        platform::SetDrivenClock(platform::FileTimeOf(midnight));
        ASSERT_TRUE(m_sign->RunSchedule("C:\\Night.SDX"));
        platform::Sleep(60'000);
        EXPECT_EQ(m_sign->Dimming()->scheduled, 255);
        EXPECT_EQ(Asked(), "A");
        // Two and a half hours after the start local time is 3:30 in March and 2:30 in October. In
        // March 2:10 and 2:20 never came, but the end of A and the dimming must have taken effect
        // all the same.
        platform::Sleep(149 * 60'000);
        EXPECT_EQ(Asked(), "dark");
        EXPECT_EQ(m_sign->Dimming()->scheduled, 0) << "of the hour that is left out, too";
        // Asked for after everything in the schedule. If the times around the change were put in
        // the wrong order, the end of A would seem later than this request, and the restart would
        // drop it.
        m_sign->PlaySequence("C:\\B.SQX", LX_PLAY_CONTINUOUS, 0, Store::Yes);
        m_sign->SignalStop();
        ASSERT_TRUE(m_sign->WaitForThreads(1000));
        platform::Sleep(5 * 60'000);
        m_sign = &StartSign();
        platform::Sleep(1);
        EXPECT_EQ(FileName(m_sign->State()->request.file), "B.SQX") << month;
    }
    // The zone belongs to the whole process, so later tests would run in it if it were not put
    // back.
    zone ? setenv("TZ", former.c_str(), 1) : unsetenv("TZ");
    tzset();
}

// Another system of the same computer may keep local time in its clock, and the time of the network comes late.
TEST_F(Schedules, GiveBackWhatTheyEndedAtAStartWithTheWrongClock) {
    // Between 13:00 and 14:00 nothing is due by the right clock, so what was asked for by hand
    // must be playing again at 14:00, whatever the scheduler did at the wrong time.
    ASSERT_EQ(SaveSchedule("C:\\Day.SDX", Rows({"SQX A.SQX 3:00 5:00", "SQX C.SQX 15:00 20:00"})), 0u);
    SleepTo(1, 12, 0);
    ASSERT_TRUE(m_sign->RunSchedule("C:\\Day.SDX"));
    const auto setClock = [](int hours) {
        platform::SetDrivenClock(platform::FileTimeNow() + hours * 3600 * platform::kTicksPerSecond);
    };
    // From 13:00, nine hours ahead is 22:00, when C seems to have come and gone. Five hours ahead
    // is 18:00, when C seems due, and nine hours behind is 4:00, when A does.
    const struct {
        int hours;  // that the clock is ahead
        bool isDefault;
    } cases[] = {{9, false}, {9, true}, {5, false}, {-9, false}, {-9, true}};
    int day = 1;
    for (const auto& [hours, isDefault] : cases) {
        SleepTo(day, 13, 0);
        // Both branches of a conditional must be void if one is, hence the cast of PlaySequence's
        // result.
        isDefault ? m_sign->StopSequence(Store::Yes) : void(m_sign->PlaySequence("C:\\B.SQX", 0, 0, Store::Yes));
        m_sign->SignalStop();
        ASSERT_TRUE(m_sign->WaitForThreads(1000));
        setClock(hours);
        m_sign = &StartSign();
        platform::Sleep(90'000);
        // Does what loading would do: what the scheduler asked for at the wrong time becomes
        // current, and the pending request is empty when the clock is put right.
        m_sign->State()->current = std::exchange(m_sign->State()->request, {});
        setClock(-hours);
        SleepTo(day, 14, 0);
        const PlayRequest playing = m_sign->State()->Playing();
        EXPECT_EQ(playing.code, isDefault ? LX_PLAY_STOP : LX_PLAY_CONTINUOUS) << hours;
        EXPECT_EQ(playing.file, isDefault ? "" : "C:\\B.SQX") << hours;
        SleepTo(day, 15, 0);
        EXPECT_EQ(Asked(), "C");
        SleepTo(day++, 20, 1);
        EXPECT_EQ(Asked(), "dark");
    }
}

TEST_F(Schedules, EndWhatWasPlayedByHandAlsoWhereItsFileIsLate) {
    ASSERT_EQ(SaveSchedule("C:\\Day.SDX", Rows({"SQX A.SQX 8:00 12:00"})), 0u);
    SleepTo(1, 13, 0);
    ASSERT_TRUE(m_sign->RunSchedule("C:\\Day.SDX"));
    ASSERT_TRUE(m_sign->PlaySequence("C:\\B.SQX", LX_PLAY_CONTINUOUS, 0, Store::Yes));
    m_sign->SignalStop();
    ASSERT_TRUE(m_sign->WaitForThreads(1000));
    // Both files are out of reach at the start and come back one after the other, the schedule
    // first. By then A's hours on Tuesday have passed, so B must not begin to play when its file
    // appears.
    for (const char* file : {"C:\\Day.SDX", "C:\\B.SQX"}) ASSERT_EQ(platform::Move(file, file + std::string("_")), 0u);
    SleepTo(2, 14, 0);
    m_sign = &StartSign();
    // The sign itself runs here too, because the check is on what it has really loaded, not on a
    // pending request.
    m_sign->Resume();
    for (const char* file : {"C:\\Day.SDX", "C:\\B.SQX"}) {
        platform::Sleep(20'000);
        ASSERT_EQ(platform::Move(file + std::string("_"), file), 0u);
    }
    platform::Sleep(20'000);
    EXPECT_EQ(m_sign->State()->current.file, "");
}

TEST_F(Schedules, StartWhenTheirFileCanBeRead) {
    SleepTo(1, 11, 55);
    // Names a schedule whose file does not exist yet. Both signs are started from this setting and
    // have to keep trying.
    SuiteKey("Signs\\Main/North").SetText("Power_Fail_Schedule", "C:\\Late.SDX");
    CSign& first = StartSign();
    CSign& second = StartSign();
    SleepTo(1, 12, 0);
    EXPECT_EQ(Asked(first), "");
    second.PlaySequence("C:\\B.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);
    ASSERT_EQ(SaveSchedule("C:\\Late.SDX", Rows({"SQX A.SQX 0:00 23:59"})), 0u);
    // The first sign has the schedule within these 11 seconds, without waiting for the next
    // minute. The second has B by hand and keeps it until 12:01.
    platform::Sleep(11'000);
    EXPECT_EQ(Asked(first), "A");
    EXPECT_EQ(FileName(second.State()->request.file), "B.SQX") << "for the rest of the minute";
    SleepTo(1, 12, 1);
    EXPECT_EQ(Asked(second), "A");

    SuiteKey("Signs\\Main/North").SetText("Power_Fail_Schedule", "C:\\Later.SDX");
    CSign& third = StartSign();
    SleepTo(1, 12, 10);
    // Cleared before the file is saved, so that the third sign cannot read it while the setting
    // still names it.
    SuiteKey("Signs\\Main/North").SetText("Power_Fail_Schedule", "");
    ASSERT_EQ(SaveSchedule("C:\\Later.SDX", Rows({"SQX A.SQX 0:00 23:59"})), 0u);
    SleepTo(1, 12, 20);
    EXPECT_EQ(Asked(third), "") << "nobody names it any more";
}

TEST_F(Schedules, NextInTheLastMinuteOfAnEventDoesNotProlongIt) {
    ASSERT_EQ(SaveSchedule("C:\\Day.SDX", Rows({"SQX A.SQX 8:00 12:00"})), 0u);
    // 12:00 is the last minute in which A is due, as the end time is included.
    SleepTo(1, 12, 0);
    ASSERT_TRUE(m_sign->RunSchedule("C:\\Day.SDX"));
    platform::Sleep(1);
    EXPECT_EQ(Asked(), "A");
    m_sign->NextItem(Store::Yes);
    // Thrown away directly, since Asked() accepts only playlists and blanks. What it returns next
    // can come only from the scheduler.
    std::exchange(m_sign->State()->request, {});
    SleepTo(1, 12, 1);
    EXPECT_EQ(Asked(), "dark");
}

// A schedule with nothing due does not darken a sign it hasn't played on yet: B goes on from 13:00
// until A is due the next morning.
TEST_F(Schedules, LeaveASignAloneForWhichTheyHaveNothing) {
    ASSERT_EQ(SaveSchedule("C:\\Day.SDX", Rows({"SQX A.SQX 8:00 12:00"})), 0u);
    SleepTo(1, 13, 0);
    ASSERT_TRUE(m_sign->PlaySequence("C:\\B.SQX", LX_PLAY_CONTINUOUS, 0, Store::Yes));
    const uint32_t changes = m_sign->GetChangeFlag();
    ASSERT_TRUE(m_sign->RunSchedule("C:\\Day.SDX"));
    EXPECT_NE(m_sign->GetChangeFlag(), changes) << "or consoles named another one";
    SleepTo(1, 13, 10);
    EXPECT_EQ(FileName(std::exchange(m_sign->State()->request, {}).file), "B.SQX");
    SleepTo(2, 8, 0);
    EXPECT_EQ(Asked(), "A");
}

// The SQX row has its last date today, so the schedule is over after 12:04. The DIM row has no
// last date and comes every evening, but dimming alone does not keep a schedule from being over.
TEST_F(Schedules, TellWhenTheyAreOver) {
    auto rows = Rows({"SQX A.SQX 8:00 12:04", "DIM - 20:00 23:59"});
    SleepTo(1, 12, 1);
    const std::tm today = platform::LocalTimeNow();
    rows[0][kScheduleLastDate] = Format("%d/%d/%d", today.tm_mon + 1, today.tm_mday, today.tm_year + 1900);
    ASSERT_EQ(SaveSchedule("C:\\Year.SDX", rows), 0u);
    ASSERT_TRUE(m_sign->RunSchedule("C:\\Year.SDX"));
    SleepTo(1, 12, 4);
    EXPECT_EQ(m_computer.Service().FaultsOf(m_sign->Name()), "");
    SleepTo(1, 12, 5);
    EXPECT_EQ(m_computer.Service().FaultsOf(m_sign->Name()),
              "The schedule \"C:\\Year.SDX\" is over: nothing of it will be due again.");
    EXPECT_EQ(Asked(), "dark");
    platform::OutBytes status;
    m_sign->GetStatus(status);
    EXPECT_EQ(status.Text(), "C:\\Year.SDX\t\t0\t6\t0\t0") << "no sequence is on show";
    m_sign->EndSchedule();
    platform::Sleep(60'000);
    EXPECT_EQ(m_computer.Service().FaultsOf(m_sign->Name()), "");
}

// A recipe for holidays: each hands over to the other, and the usual one ends with the year.
TEST_F(Schedules, TellThatTheyAreOverWhereTheyHandOverToOneAnother) {
    SleepTo(1, 12, 1);
    // Keeps a copy of today's date, so the results don't move along with the clock. mktime carries
    // days beyond the end of the month, so the 31st plus 2 becomes a day of the next month.
    const auto dayFromNow = [today = platform::LocalTimeNow()](int days) {
        std::tm day = today;
        day.tm_mday += days;
        mktime(&day);
        return Format("%d/%d/%d", day.tm_mon + 1, day.tm_mday, day.tm_year + 1900);
    };
    // Day plays A until the day after tomorrow and hands over from tomorrow on; Holiday hands back
    // from the day after tomorrow. On that day both handovers are due at 0:00, and it has to come
    // out as Day. The day after, A's last date has passed, and the handovers, which go on without
    // end, don't count as something still due.
    auto usual = Rows({"SQX A.SQX 8:00 17:00", "SDX Holiday.SDX 0:00 :"});
    usual[0][kScheduleLastDate] = dayFromNow(2);
    usual[1][kScheduleFirstDate] = dayFromNow(1);
    auto holiday = Rows({"SQX B.SQX 8:00 17:00", "SDX Day.SDX 0:00 :"});
    holiday[1][kScheduleFirstDate] = dayFromNow(2);
    ASSERT_EQ(SaveSchedule("C:\\Day.SDX", usual), 0u);
    ASSERT_EQ(SaveSchedule("C:\\Holiday.SDX", holiday), 0u);
    ASSERT_TRUE(m_sign->RunSchedule("C:\\Day.SDX"));
    for (const char* shown : {"A", "B", "A"}) {
        platform::Sleep(1);
        EXPECT_EQ(Asked(), shown);
        EXPECT_EQ(m_computer.Service().FaultsOf(m_sign->Name()), "");
        // Leaps a whole day instead of sleeping through it; the scheduler has to work out the
        // handover at 0:00 afterwards.
        platform::SetDrivenClock(platform::FileTimeNow() + 24 * 3600 * platform::kTicksPerSecond);
    }
    platform::Sleep(1);
    EXPECT_EQ(Asked(), "dark");
    EXPECT_EQ(m_computer.Service().FaultsOf(m_sign->Name()),
              "The schedule \"C:\\Day.SDX\" is over: nothing of it will be due again.");
}

TEST_F(Schedules, TellWhoWasToTakeOverAndIsMissing) {
    ASSERT_EQ(SaveSchedule("C:\\Day.SDX", Rows({"SDX Night.SDX 17:00 :"})), 0u);
    SleepTo(1, 16, 58);
    ASSERT_TRUE(m_sign->RunSchedule("C:\\Day.SDX"));
    // At 3:00 on Tuesday the handover of the day before is still open: the scheduler must keep
    // looking for Night, and the fault must stand, although 17:00 has not come yet on this day.
    for (const int hour : {17, 3}) {  // it isn't there at night either
        SleepTo(hour == 17 ? 1 : 2, hour, 0);
        EXPECT_EQ(m_computer.Service().FaultsOf(m_sign->Name()),
                  "The schedule \"C:\\Night.SDX\" cannot be read yet. The file was not found.");
    }
    ASSERT_EQ(SaveSchedule("C:\\Night.SDX", Rows({"SQX B.SQX 17:00 23:59", "SDX Day.SDX 0:00 :"})), 0u);
    SleepTo(2, 17, 0);
    EXPECT_EQ(Asked(), "B");
    EXPECT_EQ(m_computer.Service().FaultsOf(m_sign->Name()), "");
}

TEST_F(Schedules, FollowAClockThatIsPutRight) {
    ASSERT_EQ(SaveSchedule("C:\\Day.SDX", Rows({"SQX A.SQX 8:00 11:59", "SQX B.SQX 12:00 23:59"})), 0u);
    SleepTo(1, 11, 30);
    ASSERT_TRUE(m_sign->RunSchedule("C:\\Day.SDX"));
    platform::Sleep(1);
    EXPECT_EQ(Asked(), "A");
    // 11:30 becomes 14:30, in B's hours, and then 11:30 again. The scheduler follows within a
    // millisecond, not at the next minute.
    for (const auto& [hours, shown] : {std::pair(3, "B"), std::pair(-3, "A")}) {
        platform::SetDrivenClock(platform::FileTimeNow() + hours * 3600 * platform::kTicksPerSecond);
        platform::Sleep(1);
        EXPECT_EQ(Asked(), shown);
    }
}

// Night has no row that leads back to Day, so only a clock set back to before 18:00 can undo the
// handover.
TEST_F(Schedules, TakeBackWhatTheyHandedOverWhileTheClockWasWrong) {
    ASSERT_EQ(SaveSchedule("C:\\Day.SDX", Rows({"SQX A.SQX 0:00 23:59", "SDX Night.SDX 18:00 :"})), 0u);
    ASSERT_EQ(SaveSchedule("C:\\Night.SDX", Rows({"SQX B.SQX 0:00 23:59"})), 0u);
    SleepTo(1, 11, 30);
    ASSERT_TRUE(m_sign->RunSchedule("C:\\Day.SDX"));
    platform::Sleep(1);
    EXPECT_EQ(Asked(), "A");
    const auto setClock = [](int hours) {
        platform::SetDrivenClock(platform::FileTimeNow() + hours * 3600 * platform::kTicksPerSecond);
        platform::Sleep(120'000);
    };
    // From 11:30 the clock goes to 18:30 and back, then about ten years ahead and back, which
    // undoes the handover each time. After ten hours more it is past 21:30 and B plays. Eight
    // hours more and one less stay after 18:00 of Monday, so nothing new is asked for.
    const struct {
        int hours;
        const char* shown;
    } steps[] = {{7, "B"}, {-7, "A"}, {24 * 3653 + 8, "B"}, {-24 * 3653 - 8, "A"}, {10, "B"}, {8, ""}, {-1, ""}};
    for (const auto& [hours, shown] : steps) {
        setClock(hours);
        EXPECT_EQ(Asked(), shown) << hours;
    }

    SleepTo(2, 11, 30);
    ASSERT_TRUE(m_sign->RunSchedule("C:\\Day.SDX"));
    setClock(7);
    EXPECT_EQ(Asked(), "B");
    m_sign->SignalStop();
    m_sign->WaitForThreads(platform::kForever);
    m_sign = &StartSign();
    platform::Sleep(120'000);
    EXPECT_EQ(Asked(), "B");
    // What led to Night must have been stored, as the sign has been started anew since the
    // handover and still has to find its way back to Day.
    setClock(-7);
    EXPECT_EQ(Asked(), "A") << "after a start with the wrong clock";
    setClock(14);
    EXPECT_EQ(Asked(), "B") << "at night";
    // From about 1:38 on Wednesday back to 20:38 on Tuesday. That is still after the handover at
    // 18:00, so Night stays.
    setClock(-5);
    SleepTo(3, 0, 30);
    EXPECT_EQ(Asked(), "") << "it is B's turn since 18:00";
}

// Somebody has prepared the one before for next year. The clock of an old computer begins anew after a power cut.
TEST_F(Schedules, StayTheOneThatHasTakenOverWhileTheClockIsYearsBehind) {
    ASSERT_EQ(SaveSchedule("C:\\Winter.SDX", Rows({"SQX A.SQX 0:00 23:59", "SDX Summer.SDX 12:00 :"})), 0u);
    ASSERT_EQ(SaveSchedule("C:\\Summer.SDX", Rows({"SQX B.SQX 0:00 23:59"})), 0u);
    SleepTo(1, 11, 30);
    ASSERT_TRUE(m_sign->RunSchedule("C:\\Winter.SDX"));
    SleepTo(1, 12, 30);
    // Winter no longer names Summer. If the wrong clock made the sign go back to Winter, no row
    // there would bring it to Summer again once the clock is right.
    ASSERT_EQ(SaveSchedule("C:\\Winter.SDX", Rows({"SQX A.SQX 0:00 23:59"})), 0u);
    m_sign->SignalStop();
    ASSERT_TRUE(m_sign->WaitForThreads(1000));
    // 5000 days, more than 13 years.
    const int64_t years = 5000 * 24 * 3600 * platform::kTicksPerSecond;
    platform::SetDrivenClock(platform::FileTimeNow() - years);
    m_sign = &StartSign();
    platform::Sleep(100'000);
    platform::SetDrivenClock(platform::FileTimeNow() + years);
    platform::Sleep(1);
    EXPECT_EQ(Asked(), "B");
}

TEST_F(Schedules, WhatIsAskedForAfterTheirEndStays) {
    ASSERT_EQ(SaveSchedule("C:\\Day.SDX", Rows({"SQX A.SQX 0:00 23:59"})), 0u);
    ASSERT_TRUE(m_sign->RunSchedule("C:\\Day.SDX"));
    // There is no sleep between this and the next call, so the scheduler may come to the end of
    // the schedule only after B has been asked for. It must then neither blank the sign nor clear
    // the stored name of B.
    m_sign->EndSchedule();
    ASSERT_TRUE(m_sign->PlaySequence("C:\\B.SQX", LX_PLAY_CONTINUOUS, 0, Store::Yes));
    platform::Sleep(100'000);
    EXPECT_EQ(FileName(m_sign->State()->request.file), "B.SQX");
    EXPECT_EQ(SuiteKey("Signs\\Main/North").GetText("Power_Fail_Sequence"), "C:\\B.SQX");
}

TEST_F(Schedules, OfAPreviewAreHandedToItsSign) {
    ASSERT_EQ(SaveSchedule("C:\\Day.SDX", Rows({"SQX A.SQX 0:00 23:59"})), 0u);
    // Started from the computer directly, not through the fixture's StartSign, which is why its
    // scheduler is resumed separately below.
    CSign& preview = m_computer.StartSign("_PREVIEW_Main/North");
    preview.SetPartner(m_sign);
    m_sign->SetPartner(&preview);
    preview.Schedule().Resume();
    SleepTo(1, 12, 0);
    ASSERT_TRUE(preview.RunSchedule("C:\\Day.SDX"));
    SleepTo(1, 12, 5);
    EXPECT_EQ(Asked(preview), "A");
    // Takes over from the partner what it is running at that moment. After the preview has ended
    // its schedule, the same call ends it on the real sign too.
    m_sign->ApplyPreviewCommand();
    platform::Sleep(1);
    EXPECT_EQ(Path(), "C:\\Day.SDX");
    preview.EndSchedule();
    platform::Sleep(1);
    m_sign->ApplyPreviewCommand();
    platform::Sleep(1);
    EXPECT_EQ(Path(), "");
}

TEST_F(Schedules, AreVerifiedForTheSign) {
    m_computer.SetSign("South", {.columns = 96});
    SaveSequence("C:\\Wide.SQX", m_computer.ConfigOf("South"), 1);
    ASSERT_EQ(
        SaveSchedule("C:\\Day.SDX", Rows({"SQX A.SQX 8:00 9:00", "SQX Wide.SQX 8:00 9:00", "ROT None.SQX 8:00 9:00",
                                          "BLANK - 8:00 9:00", "SDX None.SDX 8:00 9:00"})),
        0u);
    // Wide is made for a sign of 96 columns and None does not exist, so both are named. The
    // missing schedule of the SDX row is not: only the sequences are checked, unless the schedule
    // asked about is itself missing.
    EXPECT_THAT(m_sign->Schedule().Verify("C:\\Day.SDX"), ElementsAre("C:\\Wide.SQX", "C:\\None.SQX"));
    EXPECT_THAT(m_sign->Schedule().Verify("C:\\None.SDX"), ElementsAre("C:\\None.SDX"));
    m_sign->stop.Set();
    EXPECT_THAT(m_sign->Schedule().Verify("C:\\Day.SDX"), testing::IsEmpty()) << "the service that ends waits for it";
}

// The whole way: schedule, playlist, sign, card and log.
class ScheduledSign : public testing::Test {
protected:
    // The settings and files have to be there before the sign starts. The 15 seconds let the start
    // pass before the pictures are recorded.
    ScheduledSign() {
        m_computer.SetSign("Main", {.hasCard = true});
        SuiteKey("Signs\\Main").SetNumber("Run_Time_Logging", 1);
        SuiteKey("File Locations").SetText("DataPath", "C:\\");
        for (int number : {1, 2, 3}) Save(number);
        m_sign = &m_computer.StartSign("Main");
        m_computer.Resume();
        platform::Sleep(15'000);
        // Save() fills a picture with its number, so the first byte tells which sequence is on
        // show; 0 stands for a dark picture or one without data.
        m_computer.CardOf("Main")->Watch(
            [&](const SignPicture& picture) { m_shown.push_back(picture.bulbs.empty() ? 0 : int(picture.bulbs[0])); });
    }

    // A picture full of its number, for five seconds.
    void Save(int number) {
        const SignConfig config = m_computer.ConfigOf("Main");
        SaveSequence(Format("C:\\%d.SQX", number), config, 1, [&](int, CLxGphFrame& frame) {
            std::fill_n(frame.BulbData(), config.FrameBytes(), std::byte(number));
            frame.GphHdr()->holdTime = 5 * kFrameTicksPerSecond;
        });
    }
    // The assertions end only this helper, not the test that calls it. A schedule that fails to
    // run therefore shows up as a failure here, and the test goes on.
    void Run(const std::vector<std::string>& events) {
        ASSERT_EQ(SaveSchedule("C:\\Day.SDX", Rows(events)), 0u);
        ASSERT_TRUE(m_sign->RunSchedule("C:\\Day.SDX"));
    }
    // Its schedule has nothing more for today, and the default sequence is not due.
    void RestDark() {
        SuiteKey("Signs\\Main").SetNumber("Power_Fail_State", 1);
        // The default sequence is 1, so a 1 among the pictures would betray that the sign had
        // fallen back to it instead of staying dark.
        ASSERT_TRUE(m_sign->SetDefaultSequence("C:\\1.SQX", LX_PLAY_CONTINUOUS, 0, Store::Yes));
        const std::tm now = platform::LocalTimeNow();
        // The row ends in the current minute, at 12:34 as "SQX 3.SQX 0:00 12:34". It plays for the
        // rest of that minute, and after the sleep the sign is dark.
        Run({Format("SQX 3.SQX 0:00 %d:%02d", now.tm_hour, now.tm_min)});
        platform::Sleep(130'000);
    }
    // What is shown for some time from here on.
    std::vector<int> See(int seconds) {
        // What was recorded earlier is dropped, so the result holds only pictures that arrive
        // during the sleep.
        m_shown.clear();
        platform::Sleep(1000 * seconds);
        return m_shown;
    }
    static std::vector<std::string> Logged() {
        platform::Database database;
        EXPECT_EQ(database.Open("C:\\LXRTLEvt.mdb", platform::DbOpen::Read), 0u);
        platform::RecordSet files(database);
        EXPECT_EQ(files.Open("tblFile"), 0u);
        std::vector<std::string> names;
        for (; !files.AtEnd(); files.MoveNext()) names.push_back(files.GetText("FilePath"));
        return names;
    }

    static size_t Plays() {
        platform::Database database;
        EXPECT_EQ(database.Open("C:\\LXRTLEvt.mdb", platform::DbOpen::Read), 0u);
        platform::RecordSet events(database);
        EXPECT_EQ(events.Open("tblEvent"), 0u);
        return events.Count();
    }

    // Declared before the computer and so destroyed after it, because the card's callback writes
    // into it for as long as the card exists.
    std::vector<int> m_shown;
    SignComputer m_computer{{.isDriven = true}};
    CSign* m_sign;
};

TEST_F(ScheduledSign, ShowsAndLogsWhatIsDue) {
    Run({"SQX 1.SQX 0:00 23:59", "SQX 2.SQX 0:00 23:59"});
    // At five seconds each, pictures begin at about 0, 5, 10, 15 and 20 seconds, which makes five
    // within 22.
    EXPECT_THAT(See(22), ElementsAre(1, 2, 1, 2, 1));
    // The playlist that the scheduler writes is logged as a file of its own besides the sequences
    // it includes.
    EXPECT_THAT(Logged(), ElementsAre("C:\\1.SQX", "C:\\2.SQX", "C:\\Temp\\LxSign\\Main.SQX"));
}

TEST_F(ScheduledSign, ShowsWhatComesLate) {
    for (int number : {1, 2}) platform::Delete(Format("C:\\%d.SQX", number));
    // Puts a picture on the sign that has to disappear when the schedule begins without a readable
    // file. It is cut off before its five seconds are over and so leaves nothing in the log.
    m_sign->PlaySequence("C:\\3.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);
    platform::Sleep(2'000);
    Run({"SQX 1.SQX 0:00 23:59", "SQX 2.SQX 0:00 23:59"});
    EXPECT_THAT(See(15), ElementsAre(0)) << "no picture of former times stands still";
    EXPECT_FALSE(platform::Exists("C:\\LXRTLEvt.mdb")) << "nothing has played";
    EXPECT_EQ(m_computer.Service().FaultsOf("Main"),
              "The sequence \"C:\\1.SQX\" cannot be read yet. The file was not found.");
    Save(1);
    EXPECT_THAT(See(30), testing::Each(1));
    // Six pictures would fit into 30 seconds; some of the time may go by before the file is tried
    // again.
    EXPECT_GE(m_shown.size(), 4u);
    Save(2);
    platform::Sleep(11'000);
    // The look may begin with either of the two, but they have to alternate.
    EXPECT_THAT(See(20), testing::AnyOf(ElementsAre(1, 2, 1, 2), ElementsAre(2, 1, 2, 1)));
    EXPECT_EQ(m_computer.Service().FaultsOf("Main"), "");
    EXPECT_THAT(Logged(), ElementsAre("C:\\1.SQX", "C:\\Temp\\LxSign\\Main.SQX", "C:\\2.SQX"));

    std::vector<std::string> told;
    std::ifstream events(platform::EventLogFile());
    // Keeps the text after the last tab of each line. The missing 2 is told only after 1 has been
    // put right, so one fault stands at a time.
    for (std::string line; std::getline(events, line);) told.push_back(line.substr(line.rfind('\t') + 1));
    EXPECT_THAT(
        told,
        ElementsAre("Sign Main: The sequence \"C:\\1.SQX\" cannot be read yet. The file was not found.",
                    "Sign Main: Put right: The sequence \"C:\\1.SQX\" cannot be read yet. The file was not found.",
                    "Sign Main: The sequence \"C:\\2.SQX\" cannot be read yet. The file was not found."));
}

// Customers pay for what was seen.
TEST_F(ScheduledSign, DoesNotLogWhatItsCardDoesNotTake) {
    m_sign->PlaySequence("C:\\1.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);
    platform::Sleep(60'000);
    const size_t before = Plays();
    // Twelve pictures of five seconds fit into the minute; ten allow for the start.
    EXPECT_GE(before, 10u);
    m_computer.CardOf("Main")->SetAnswerTime(platform::kForever);
    platform::Sleep(120'000);
    const size_t meanwhile = Plays();
    EXPECT_LE(meanwhile, before + 2) << "a card has until the next picture to answer";
    m_computer.CardOf("Main")->SetAnswerTime(0);
    platform::Sleep(90'000);
    EXPECT_GE(Plays(), meanwhile + 10);
}

TEST_F(ScheduledSign, DoesNotLogASequenceOfWhichItsCardMissesAPart) {
    // 24 frames of five seconds make one play last 120 seconds.
    SaveSequence("C:\\Long.SQX", m_computer.ConfigOf("Main"), 24,
                 [](int, CLxGphFrame& frame) { frame.GphHdr()->holdTime = 5 * kFrameTicksPerSecond; });
    m_sign->PlaySequence("C:\\Long.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);
    platform::Sleep(130'000);
    // The card is silent from second 130 to 150, within the second play. That one ends at 240 and
    // is not counted, so at 250 there is still just the first. The third ends at 360 and is the
    // second to count at 370.
    m_computer.CardOf("Main")->SetAnswerTime(platform::kForever);
    platform::Sleep(20'000);
    m_computer.CardOf("Main")->SetAnswerTime(0);
    platform::Sleep(100'000);
    EXPECT_EQ(Plays(), 1u) << "of the second one";
    platform::Sleep(120'000);
    EXPECT_EQ(Plays(), 2u);
}

// It then shows in a rush what has waited.
TEST_F(ScheduledSign, DoesNotLogWhatItsCardTakesTooLate) {
    SaveSequence("C:\\Short.SQX", m_computer.ConfigOf("Main"), 1,
                 [](int, CLxGphFrame& frame) { frame.GphHdr()->holdTime = kFrameTicksPerSecond; });
    m_sign->PlaySequence("C:\\Short.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);
    platform::Sleep(10'500);
    EXPECT_EQ(Plays(), 10u);
    m_computer.CardOf("Main")->SetAnswerTime(4'000);
    platform::Sleep(1'000);
    m_computer.CardOf("Main")->SetAnswerTime(0);
    platform::Sleep(9'000);
    // 20.5 seconds have passed since the start, enough for 20 plays of one second. The three that
    // the card took late are missing.
    EXPECT_EQ(Plays(), 17u) << "three went by in a moment";
}

TEST_F(ScheduledSign, DoesNotLogWhatIsCutOffJustBeforeItsEnd) {
    // The picture lasts 5000 milliseconds. Cut off at 5100, it has played and counts; cut off at
    // 4900, it doesn't, so the count stays at 1 in the second round.
    for (const int milliseconds : {5'100, 4'900}) {
        m_sign->PlaySequence("C:\\1.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);
        platform::Sleep(milliseconds);
        m_sign->BlankSign(Store::No);
        platform::Sleep(2'000);
        EXPECT_EQ(Plays(), 1u) << milliseconds;
    }
}

TEST_F(ScheduledSign, IsDarkAgainAfterACountedPlayThatARestartRepeats) {
    RestDark();
    for (const bool isScheduleLate : {false, true}) {
        ASSERT_TRUE(m_sign->PlaySequence("C:\\2.SQX", LX_PLAY_NUM_TIMES, 2, Store::Yes));
        // Stops the sign within the first of the two plays, so that the restart has something left
        // to repeat.
        platform::Sleep(2'000);
        m_sign->SignalStop();
        m_sign->WaitForThreads(platform::kForever);
        // In the second round the schedule cannot be read at the start. This round has to come
        // last, as the file is not moved back.
        if (isScheduleLate) {
            ASSERT_EQ(platform::Move("C:\\Day.SDX", "C:\\Late.SDX"), 0u);
        }
        m_sign = &m_computer.StartSign("Main");
        m_sign->Resume();
        const std::vector<int> shown = See(30);
        EXPECT_THAT(shown, testing::Contains(2));
        EXPECT_EQ(shown.back(), 0) << "and not the default sequence";
    }
}

TEST_F(ScheduledSign, IsDarkAgainAfterACountedPlayWhereAnEarlierVersionLeftItDark) {
    RestDark();
    m_sign->SignalStop();
    m_sign->WaitForThreads(platform::kForever);
    // Cleared while no thread is running, so that nothing writes it again before the new sign
    // reads it. Without this entry the sign still has to be dark after the two plays.
    SuiteKey("Signs\\Main").SetText("Power_Fail_Rest", "");
    m_sign = &m_computer.StartSign("Main");
    m_sign->Resume();
    ASSERT_TRUE(m_sign->PlaySequence("C:\\2.SQX", LX_PLAY_NUM_TIMES, 2, Store::Yes));
    EXPECT_EQ(See(30).back(), 0);
}

TEST_F(ScheduledSign, GoesOnAsSoonAsSomethingElseHasEnded) {
    Run({"SQX 1.SQX 0:00 23:59"});
    platform::Sleep(12'000);
    for (const Store store : {Store::No, Store::Yes}) {
        ASSERT_TRUE(m_sign->PlaySequence("C:\\2.SQX", LX_PLAY_NUM_TIMES, 2, store));
        // Two plays of five seconds, a dark picture, and then the schedule's own sequence at once:
        // waiting for the next minute would leave no room for two pictures of 1 within 17 seconds.
        EXPECT_THAT(See(17), ElementsAre(2, 2, 0, 1, 1));
    }
    // Sending calibration or configuration interrupts the pictures as well. After eight seconds
    // the schedule's sequence has to be back by itself.
    EXPECT_EQ(m_sign->SendCalibrationFile(1), 0u);
    platform::Sleep(8'000);
    EXPECT_THAT(See(10), testing::Each(1));
    EXPECT_TRUE(m_sign->SendSignConfig(1));
    platform::Sleep(8'000);
    EXPECT_THAT(See(10), testing::Each(1));
}

}  // namespace

}  // namespace signservice
