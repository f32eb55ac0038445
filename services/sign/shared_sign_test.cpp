// Several people at one sign, with schedules, a preview, and programs that test its lamps, beside what somebody expects
// who looks at it. For other orders than the usual ones:
//
//     build/bin/sign_service_tests --gtest_filter=SharedSign* --gtest_shuffle --gtest_repeat=100
#include <algorithm>
#include <cmath>
#include <deque>
#include <optional>
#include <random>
#include <string>

#include <gtest/gtest.h>

#include "platform/base/text.h"
#include "services/sign/data/rtd_messages.h"
#include "services/sign/data/rtd_preview.h"
#include "services/sign/playing/frame_gen.h"
#include "services/sign/schedule/schedule_testing.h"
#include "services/sign/sign_testing.h"

namespace signservice {

namespace {

using platform::Format;

// Sequences have one picture each, known by its number. A dark sign is 0.
constexpr int kPictures = 6, kDefault = 9, kTest = 50;
// One run of a sequence, as its single picture is held this long; a play of 2 times lasts 10
// seconds.
constexpr int kPlayTime = 5;     // seconds
constexpr double kAhead = 0.35;  // before its end is found out what comes next

// What schedules have for the sign in each minute of the hour: a picture, "b" for a blank sign, "." for nothing.
constexpr const char* kSchedules[] = {
    "....11112222....b...3333....1...2.b...44........1111.....bb.",
    "............................................................",
    "2222222222222....................3333333333333333333333.....",
};

// Times are seconds since the hour began.
class Expected {
public:
    struct Play {
        int picture = 0;
        int times = 0;  // 0 is for ever
        bool operator==(const Play&) const = default;
    };

    int Shown() const { return m_tester ? kTest : m_play.picture; }
    // Half a second is more than kAhead, so nothing is ordered or compared while the sign may
    // already be deciding what follows.
    bool IsAboutToEnd() const { return m_play.times && !m_tester && m_end - m_now < 0.5; }
    bool IsSteady() const { return m_now - m_since > 1.5 && !IsAboutToEnd(); }

    // Steps through the ends of plays and the schedule's looks up to the given time, in the order
    // in which they fall due.
    void GoTo(double time) {
        for (;;) {
            // The looks are at 1, 61, 121 and so on: from 60.5 the next is 61, and from 61 itself
            // it is 121, so none is done twice.
            const double minute = std::floor((m_now - 1) / 60) * 60 + 61;  // a second after it has begun
            const bool isEndNext = m_play.times && !m_tester && m_end - kAhead < minute;
            const double next = isEndNext ? m_end - kAhead : minute;
            if (next > time) break;
            // An end that went by beneath a test picture lies in the past, and the clock must not
            // go back to it.
            m_now = std::max(m_now, next);
            isEndNext ? GoOn() : Look();
            // GoOn counted from the moment of the decision. A play of 5 seconds that is decided on
            // at 19.65 begins at 20, so its end moves from 24.65 to 25.
            if (isEndNext) m_end += kAhead;
        }
        m_now = time;
    }

    // A stored play lets the schedule start its own picture again at the next look; one that is
    // not stored stays until it ends or the schedule has something else.
    void Order(Play play, bool isStored) {
        if (isStored) Override(play);
        Begin(play);
    }
    // Waits while a test or an ordinary picture is shown; on a blank sign or the default picture
    // it plays at once, and is stored.
    void Click(Play play) { m_tester || !IsFree() ? m_queue.push_back(play) : Order(play, true); }
    void Next() {
        if (m_queue.empty()) return;
        m_applied = '.';
        TakeQueued();
    }
    // The rest is what shows where the schedule has nothing; a restart goes back to the stored
    // one.
    void End(Play rest, bool isStored) {  // "Stop/Default" or "Blank"
        m_queue.clear();
        m_rest = rest;
        if (isStored) m_storedRest = rest, Override(rest);
        Begin(rest);
    }

    void Run(const char* schedule) {
        m_schedule = schedule;
        m_applied = '.';
        // With nothing due, what plays is taken away only if it came from a schedule; what a
        // person has ordered goes on.
        if (Due() != '.' || m_isScheduled) Show();
    }
    void EndSchedule() {
        m_schedule = nullptr;
        End({}, true);
    }

    void BeginTest(int program) {
        // A second program takes over from the first without asking again about what lies beneath.
        if (!m_tester) m_wasSeen = m_now > m_since;
        m_tester = program;
        m_since = m_now;
    }
    void EndTest(int program) {
        // The picture may belong to the other program by now, which keeps it.
        if (program != m_tester) return;
        m_tester = 0;
        m_since = m_now;
        // A timed play that had been seen is not resumed but counts as over. An endless one comes
        // back, except that a blank or default picture gives way to a queue.
        if ((m_play.times && m_wasSeen) || (IsFree() && !m_queue.empty())) GoOn();
    }

    void SwitchPreview(bool on) {
        // Orders from before the preview was switched on do not go live; switching it on while it
        // is on already keeps them.
        if (on && !m_isPreviewed) m_ordered.reset();
        m_isPreviewed = on;
    }
    void OrderOnPreview(Play play, bool isEnd) { m_ordered = {play, isEnd}; }
    void GoLive() {
        if (!m_isPreviewed || !m_ordered) return;
        // Taken out, so a second "live" does nothing until there is a new order.
        const auto [play, isEnd] = *std::exchange(m_ordered, {});
        isEnd ? End(play, false) : Order(play, false);
    }

    // The queue, the preview's order and a test are gone, while the schedule stays. What was
    // stored plays first, and gives way at once if the schedule has a picture or a blank for this
    // minute.
    void Restart(double time) {  // when it is ready to play
        m_now = time;
        m_queue.clear();
        m_ordered.reset();
        m_applied = '.';
        m_rest = m_storedRest;
        Begin(m_stored.value_or(Play{}));
        if (Due() != '.') Show();
    }

private:
    char Due() const { return m_schedule ? m_schedule[static_cast<int>(m_now / 60) % 60] : '.'; }
    static Play PlayOf(char due) { return {due == '.' || due == 'b' ? 0 : due - '0'}; }
    bool IsFree() const { return m_play.picture == 0 || m_play.picture == kDefault; }

    void Override(Play stored) {
        m_applied = '.';
        m_stored = stored;
    }
    // Ends a test picture as well, unlike BeginBeneath, which lets it cover the new play.
    void Begin(Play play) {
        m_tester = 0;
        BeginBeneath(play);
    }
    void BeginBeneath(Play play) {
        m_isScheduled = false;
        m_play = play;
        m_since = m_now;
        m_end = m_now + play.times * kPlayTime;
    }
    void TakeQueued() {
        const Play next = m_queue.front();
        m_queue.pop_front();
        m_stored = next;
        Begin(next);
    }
    // What follows an end, by rank: the queue, the schedule, then the rest or, without a schedule,
    // the default picture.
    void GoOn() {
        if (!m_queue.empty()) return TakeQueued();
        if (Due() != '.') return Show();
        Begin(m_schedule ? m_rest : Play{kDefault});
    }
    void Look() {
        const bool isOver = m_isScheduled && m_play != PlayOf(Due());
        // A blank is enforced at every look, even on what a person has played since; a picture
        // that was applied last is not started again.
        if (Due() == 'b' || Due() != m_applied || isOver) Show();
    }
    void Show() {
        const char due = Due();
        // Once the schedule has changed, nothing that was stored before returns: its gaps and a
        // restart in one of them give a blank sign.
        if (due != m_applied) m_rest = m_storedRest = {}, m_stored = Play{};
        if (due == 'b') m_queue.clear();
        // A blank is noted as '.', so that the same picture before and after it counts as new.
        m_applied = due == 'b' ? '.' : due;
        PlayOf(due).picture ? Begin(PlayOf(due)) : BeginBeneath({});
        // Set last, as Begin and BeginBeneath clear it.
        m_isScheduled = due != 'b';
    }

    double m_now = 0;
    double m_since = 0;  // it is shown
    double m_end = 0;
    Play m_play;             // also beneath a test picture
    int m_tester = 0;        // the program whose picture that is
    bool m_wasSeen = false;  // what it covers
    Play m_rest{kDefault};   // where a schedule has nothing
    Play m_storedRest{kDefault};
    std::deque<Play> m_queue;
    const char* m_schedule = nullptr;
    bool m_isScheduled = false;  // what plays
    char m_applied = '.';        // what the schedule showed last, unless a person has played something since
    std::optional<Play> m_stored;
    bool m_isPreviewed = false;
    std::optional<std::pair<Play, bool>> m_ordered;  // on the preview
};

class HourAtASign {
public:
    explicit HourAtASign(uint32_t seed) : m_random(seed) {
        m_computer.SetSign("Main");
        SuiteKey("Signs\\Main").SetNumber("Power_Fail_State", 1);
        SuiteKey("Signs\\Main").SetText("Default_Seq", File(kDefault));
        const SignConfig config = m_computer.ConfigOf("Main");
        for (int picture = 1; picture <= kDefault; ++picture)
            SaveSequence(File(picture), config, 1, [&](int, CLxGphFrame& frame) {
                // Every bulb has the number of the picture, so Watch can tell from one of them
                // what is shown.
                std::fill_n(frame.BulbData(), config.FrameBytes(), std::byte(picture));
                frame.GphHdr()->holdTime = kPlayTime * kFrameTicksPerSecond;
            });
        for (size_t i = 0; i < std::size(kSchedules); ++i) SaveHour(i);
        CLxRegistry::SetInputParams(1, {.size = 60});
        EXPECT_TRUE(StartInput(m_computer.Service(), 1));

        // Waits for the next full hour, the one that SaveHour wrote the schedules for; Now counts
        // its seconds from there.
        std::tm hour = platform::LocalTimeNow();
        ++hour.tm_hour;
        hour.tm_min = hour.tm_sec = 0;
        platform::SleepUntil(platform::Ticks() + platform::FileTimeOf(hour) - platform::FileTimeNow());
        m_start = platform::Ticks();
        m_preview = &m_computer.StartSign("_PREVIEW_Main");
        m_preview->Resume();
        StartService();
    }

    // Gives the first fault, with what came before.
    std::string Run() {
        // No step begins after 3400, so that even a pause of 150 seconds ends within the hour that
        // the schedules cover.
        while (Now() < 3400 && m_fault.empty()) {
            Watch(std::uniform_real_distribution(0.05, 1.0)(m_random) * (Chance(3) ? 150 : 20));
            while (IsMinuteYoung() || m_expected.IsAboutToEnd()) Watch(0.6);
            if (m_fault.empty()) DoSomething();
        }
        return m_fault;
    }

private:
    static std::string File(int picture) { return Format("C:\\%d.SQX", picture); }
    static std::string ScheduleFile(size_t i) { return Format("C:\\Hour%zu.SDX", i); }

    void SaveHour(size_t i) {
        // Expected knows nothing of these two, so they must not change which picture is shown.
        std::vector<std::string> events = {"DIM - 0:00 23:59", "BRIGHT - 0:05 23:10"};
        const std::string hour = kSchedules[i];
        const int next = (platform::LocalTimeNow().tm_hour + 1) % 24;
        // Each run of equal minutes becomes one event, its last minute included: "1111" from
        // minute 4 on gives :04 to :07.
        for (size_t from = 0, to; from < hour.size(); from = to) {
            to = std::min(hour.find_first_not_of(hour[from], from), hour.size());
            const std::string time = Format(" %d:%02zu %d:%02zu", next, from, next, to - 1);
            if (hour[from] == 'b') events.push_back("BLANK -" + time);
            if (hour[from] > '0' && hour[from] <= '9') events.push_back(Format("SQX %c.SQX", hour[from]) + time);
        }
        ASSERT_EQ(SaveSchedule(ScheduleFile(i), Rows(events)), 0u);
    }

    // Used for a restart, too, so the partners are set anew each time.
    void StartService() {
        m_sign = &m_computer.StartSign("Main");
        m_sign->SetPartner(m_preview);
        m_preview->SetPartner(m_sign);
        m_sign->Resume();
        platform::Sleep(1000);
    }

    double Now() const { return double(platform::Ticks() - m_start) / platform::kTicksPerSecond; }
    // The schedule takes its turn, or might do so between the start of the service and the first look at the sign.
    bool IsMinuteYoung() const { return std::fmod(Now() + 1, 60) < 3.2; }
    bool Chance(uint32_t of) { return m_random() % of == 0; }

    void Watch(double seconds) {
        for (const double end = Now() + seconds; Now() < end && m_fault.empty();) {
            // Sleeps at most 3.1 seconds before it looks again, so a wrong picture that stays
            // longer is noticed; the extra millisecond makes sure that the loop gets on.
            platform::Sleep(static_cast<int>(1000 * std::min(end - Now(), 3.1)) + 1);
            m_expected.GoTo(Now());
            int shown = 0;
            m_sign->FrameGen().Pictures().ReadAt(platform::Ticks(),
                                                 [&](const ShownPicture& picture) { shown = int(picture.bulbs[0]); });
            // Nothing is compared in the first 1.5 seconds of a picture, close to its end, or from
            // second 59 of a minute to 2.2 of the next, where sign and model may differ for a
            // moment.
            if (m_expected.IsSteady() && !IsMinuteYoung() && shown != m_expected.Shown())
                m_fault = Format("%s%7.2f shows %d, not %d\n", m_log.c_str(), Now(), shown, m_expected.Shown());
        }
    }

    void DoSomething() {
        const auto isStored = static_cast<bool>(m_random() % 2);
        const Store store = isStored ? Store::Yes : Store::No;
        const Expected::Play play{1 + static_cast<int>(m_random() % kPictures), static_cast<int>(m_random() % 3)};
        const uint32_t mode = play.times ? LX_PLAY_NUM_TIMES : LX_PLAY_CONTINUOUS;
        const int program = 1 + static_cast<int>(m_random() % 2);
        const auto note = [&](const char* what) {
            m_log += Format("%7.2f %s: %d times %d, stored %d, program %d\n", Now(), what, play.picture, play.times,
                            isStored, program);
        };
        switch (m_random() % 20) {
            case 0:
            case 1:
                note("play");
                m_sign->PlaySequence(File(play.picture), mode, play.times, store);
                return m_expected.Order(play, isStored);
            case 2:
            case 3:
                note("click");
                m_sign->QueueSequence(File(play.picture), mode, play.times, Store::Yes);
                return m_expected.Click(play);
            case 4:
                note("next");
                m_sign->NextItem(Store::Yes);
                return m_expected.Next();
            case 5:
                note("stop");
                m_sign->StopSequence(store);
                return m_expected.End({kDefault}, isStored);
            case 6:
                note("blank");
                m_sign->BlankSign(store);
                return m_expected.End({}, isStored);
            case 7: {
                const size_t schedule = m_random() % std::size(kSchedules);
                note(kSchedules[schedule]);
                EXPECT_TRUE(m_sign->RunSchedule(ScheduleFile(schedule)));
                return m_expected.Run(kSchedules[schedule]);
            }
            case 8:
                if (Chance(2)) return;
                note("end schedule");
                m_sign->EndSchedule();
                return m_expected.EndSchedule();
            case 9:
            case 10:
                note("test picture");
                m_sign->ShowFrame(std::string(m_sign->Config().FrameBytes(), char{kTest}), std::to_string(program));
                return m_expected.BeginTest(program);
            case 11:
            case 12:
                note(isStored ? "end of test" : "killed test");
                // Both ways have to lead to the same picture, so Expected hears of the same
                // EndTest.
                if (isStored)
                    m_sign->EndFrame(std::to_string(program));
                else
                    m_sign->holders->Add(std::to_string(program), [] { return true; });
                m_sign->LetGoForEnded();
                return m_expected.EndTest(program);
            case 13:
                note("calibration and configuration");
                // Expected is not told, as neither may change what is shown.
                EXPECT_EQ(m_sign->SendCalibrationFile(1), 0u);
                EXPECT_TRUE(m_sign->SendSignConfig(1));
                return;
            case 14:
                note("restart");
                m_sign->SignalStop();
                EXPECT_TRUE(m_sign->WaitForThreads(10'000));
                // Half a second is allowed for the start. StartService sleeps for a whole one, so
                // the sign is looked at only after that.
                m_expected.Restart(Now() + 0.5);
                return StartService();
            case 15:
                note(isStored ? "preview" : "no preview");
                SetPreviewMode(m_computer.Service(), Input(), isStored);
                return m_expected.SwitchPreview(isStored);
            case 16:
                note("play on the preview");
                m_preview->PlaySequence(File(play.picture), mode, play.times, store);
                // The main sign stays as it is until the order goes live.
                return m_expected.OrderOnPreview(play, false);
            case 17:
                note(isStored ? "stop on the preview" : "blank on the preview");
                isStored ? m_preview->StopSequence(store) : m_preview->BlankSign(store);
                return m_expected.OrderOnPreview({isStored ? kDefault : 0}, true);
            default:
                note("live");
                CopyCaptureToDisplay(m_computer.Service(), Input(), false);
                return m_expected.GoLive();
        }
    }
    CRtdInput& Input() { return m_computer.Service().inputs[0]; }

    SignComputer m_computer{{.isDriven = true}};
    CSign* m_sign = nullptr;
    CSign* m_preview = nullptr;
    Expected m_expected;
    int64_t m_start = 0;
    std::mt19937 m_random;
    std::string m_log, m_fault;
};

TEST(SharedSign, ShowsWhatPeopleExpect) {
    const auto first = static_cast<uint32_t>(testing::UnitTest::GetInstance()->random_seed());
    // With a seed of 7 the hours are 21, 22 and 23, with 8 they are 24 to 26, so runs with rising
    // seeds have none in common.
    for (uint32_t hour = 0; hour < 3; ++hour) EXPECT_EQ(HourAtASign(3 * first + hour).Run(), "");
}

}  // namespace

}  // namespace signservice
