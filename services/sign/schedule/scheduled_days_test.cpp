// Days of a sign with schedules, an operator, power cuts, files that come and go and a clock that is set, each day
// another: whatever happens, a minute later the sign shows what is due, and tells which schedule is missing.
#include <array>
#include <random>

#include <gtest/gtest.h>

#include "platform/time/clock_watch.h"
#include "services/sign/playing/frame_gen.h"
#include "services/sign/schedule/schedule_testing.h"
#include "services/sign/sign_testing.h"

namespace signservice {

namespace {

using platform::Format;

// The schedules draw from sequences 1 to 5. Number 6 is what the operator plays, so a picture
// tells who has chosen it.
constexpr int kSequences = 5;
// The first bulb of a dark sign. Sequences count from 1, so none is taken for it.
constexpr int kDark = 0;

struct Event {
    std::string type;  // "SQX", "BLANK", "DIM"
    int sequence;
    int start, stop;  // minutes of the day
    int weekday;      // on which alone it is due, or -1

    // Both ends count: an event from 480 to 480 is due for one minute. None runs past midnight, as
    // `stop` is drawn from `start` on.
    bool IsDue(int minute, int day) const {
        return start <= minute && minute <= stop && (weekday < 0 || weekday == day);
    }
    std::string Line() const {
        // The days begin with Sunday, as tm_wday does: weekday 2 gives "--x----", and -1 gives
        // seven x.
        std::string days(7, weekday < 0 ? 'x' : '-');
        if (weekday >= 0) days[weekday] = 'x';
        return Format("%s %d.SQX %d:%02d %d:%02d %s", type.c_str(), sequence, start / 60, start % 60, stop / 60,
                      stop % 60, days.c_str());
    }
};

// Keeps its own account of events, hand-overs and files, works out from it what is due, and
// compares that with the picture and the faults of a running sign.
class Trial {
public:
    explicit Trial(uint32_t seed) : m_random(seed) {
        m_computer.SetSign("Main");
        SuiteKey("Signs\\Main").SetNumber("Power_Fail_State", 1);
        const SignConfig config = m_computer.ConfigOf("Main");
        for (int number = 1; number <= kSequences + 1; ++number)
            SaveSequence(Format("C:\\%d.SQX", number), config, 1, [&](int, CLxGphFrame& frame) {
                // Each byte of a frame holds the number of its sequence, so one bulb is enough to
                // recognise it.
                std::fill_n(frame.BulbData(), config.FrameBytes(), std::byte(number));
                // A frame can be held longer than a minute, and so still be up when other events
                // begin.
                frame.GphHdr()->holdTime = static_cast<uint32_t>(Some(1, 90)) * kFrameTicksPerSecond;
            });
        // Two schedules that hand over to one another each day.
        for (size_t i = 0; i < m_schedules.size(); ++i) {
            std::vector<std::string> lines;
            for (int count = Some(1, 6); count > 0; --count) {
                const int start = Some(0, 1439);
                const int kind = Some(0, 9);
                // Of ten events, one blanks, one dims and eight play on average; three in four are
                // due daily. The braces evaluate the draws from left to right, so their order does
                // not depend on the compiler.
                m_schedules[i].push_back({kind == 0   ? "BLANK"
                                          : kind == 1 ? "DIM"
                                                      : "SQX",
                                          Some(1, kSequences), start, Some(start, 1439), Some(0, 3) ? -1 : Some(0, 6)});
                lines.push_back(m_schedules[i].back().Line());
            }
            do m_handover[i] = Some(0, 1439);
            while (i == 1 && m_handover[1] == m_handover[0]);  // no schedule would be the right one
            lines.push_back(Format("SDX %d.SDX %d:%02d :", int(1 - i), m_handover[i] / 60, m_handover[i] % 60));
            EXPECT_EQ(SaveSchedule(PathOf(i), Rows(lines)), 0u);
        }
        Start();
    }

    void Run(int minutes) {
        // Wakes three seconds into a minute: at second 20 it sleeps 43. The scheduler looks one
        // second into it, so each check comes two seconds after that.
        platform::Sleep(1000 * (63 - platform::LocalTimeNow().tm_sec));
        const std::tm start = platform::LocalTimeNow();
        ASSERT_TRUE(m_sign->RunSchedule(PathOf(DueSchedule(start.tm_hour * 60 + start.tm_min))));
        m_runAt = platform::FileTimeNow();
        for (int minute = 0; minute < minutes; ++minute) {
            // What an action takes is subtracted, so the next check is again three seconds into a
            // minute.
            int left = 60'000;
            if (Some(0, 19) == 0) left -= DoSomething();
            platform::Sleep(left);
            const std::tm now = platform::LocalTimeNow();
            const size_t due = DueSchedule(now.tm_hour * 60 + now.tm_min);
            const int shown = Shown();
            // While the file of the due schedule is away, the other one may still rule. The due
            // one is right even then, as it may have been read before.
            const bool isRight = IsRight(due, now, shown) || (!m_isThere[due] && IsRight(1 - due, now, shown));
            ASSERT_TRUE(isRight) << shown << " is shown at " << now.tm_wday << " " << now.tm_hour << ":" << now.tm_min
                                 << ", " << m_done;
            const std::string faults = m_computer.Service().FaultsOf("Main");
            const bool isMissingTold = faults.find("cannot be read yet") != faults.npos;
            const bool areAllThere = m_isThere[0] && m_isThere[1];
            // If the due schedule runs, a missing one may be told only while a file is away. If
            // the other one runs, it must be told.
            ASSERT_TRUE(Running() == due ? !(isMissingTold && areAllThere) : isMissingTold) << faults << m_done;
        }
    }

private:
    int Some(int first, int last) { return std::uniform_int_distribution(first, last)(m_random); }

    static std::string PathOf(size_t schedule) { return Format("C:\\%d.SDX", int(schedule)); }

    void MoveSchedule(size_t number, bool isThere) {
        const std::string place = PathOf(number), away = place + ".away";
        // A file that is already where it should be is left alone, as a second move would find
        // nothing to move.
        if (std::exchange(m_isThere[number], isThere) == isThere) return;
        EXPECT_EQ(isThere ? platform::Move(away, place) : platform::Move(place, away), 0u);
    }

    int MinutesSinceRun() const {
        return static_cast<int>((platform::FileTimeNow() - m_runAt) / platform::kTicksPerSecond / 60);
    }
    // Whatever is not 1.SDX counts as 0, even when no schedule runs.
    size_t Running() const { return m_sign->State()->schedule.running.path == PathOf(1); }

    void Start() {
        m_sign = &m_computer.StartSign("Main");
        m_sign->Resume();
    }

    // Gives the milliseconds that it took.
    int DoSomething() {
        // Not by FileTimeNow: that would count the jump when the clock is set below.
        const int64_t start = platform::Ticks();
        platform::Sleep(Some(1, 40'000));
        const Store store = Some(0, 1) ? Store::Yes : Store::No;
        const std::string other = Format("C:\\%d.SQX", kSequences + 1);
        switch (Some(0, 9)) {
            case 0:
                m_done = "power cut";
                // Asked before the sign stops. The new one has to read this schedule from its file
                // before it can run it.
                MoveSchedule(Running(), true);
                m_sign->SignalStop();
                m_sign->WaitForThreads(platform::kForever);
                Start();
                break;
            case 1:
                m_done = "play";
                m_sign->PlaySequence(other, LX_PLAY_CONTINUOUS, 0, Store::Yes);
                break;
            case 2:
                m_done = "blank";
                m_sign->BlankSign(Store::Yes);
                break;
            case 3:
                m_done = "stop";
                m_sign->StopSequence(Store::Yes);
                break;
            case 4:
                m_done = "next";
                m_sign->NextItem(store);
                break;
            case 5:
                m_done = "frame by frame";
                m_sign->PlaySequence(other, LX_PLAY_SINGLE_STEP, 1, Store::Yes);
                m_sign->SingleStepFrame(1);
                break;
            case 6:
                m_done = "calibrate";
                m_sign->SendCalibrationFile(1);
                break;
            case 7:
            case 8:
                m_done = "files";
                for (size_t i = 0; i < m_schedules.size(); ++i) MoveSchedule(i, Some(0, 1));
                break;
            case 9:
                m_done = "clock";
                // To catch up after a jump, the scheduler reads the schedules that ruled in
                // between; with one away, what was due could not be told.
                for (size_t i = 0; i < m_schedules.size(); ++i) MoveSchedule(i, true);
                // Up to ten hours either way, but not behind the start of the schedule: 90 minutes
                // after it, from -90 to 600. Whole minutes keep the checks at the same second.
                platform::SetDrivenClock(platform::FileTimeNow() + Some(std::max(-600, -MinutesSinceRun()), 600) * 60 *
                                                                       platform::kTicksPerSecond);
                break;
        }
        return static_cast<int>((platform::Ticks() - start) / platform::kTicksPerMillisecond);
    }

    int Shown() const {
        int number = kDark;
        m_sign->FrameGen().Pictures().ReadAt(
            platform::Ticks(), [&](const ShownPicture& picture) { number = static_cast<int>(picture.bulbs[0]); });
        return number;
    }

    // Each rules from the hand-over of the other one to its own.
    size_t DueSchedule(int minute) const {
        // With hand-overs at 480 and 1200, schedule 1 rules from 480 to 1199. Before and after
        // that it is 0, which took over last, if need be the day before.
        const bool isAfterFirst = minute >= m_handover[0], isAfterSecond = minute >= m_handover[1];
        return isAfterFirst == isAfterSecond ? m_handover[0] > m_handover[1] : isAfterFirst;
    }

    // Where nothing is due, what the operator has chosen stays.
    bool IsRight(size_t schedule, const std::tm& now, int shown) const {
        bool isAnyDue = false, isShownDue = false;
        for (const Event& event : m_schedules[schedule]) {
            if (!event.IsDue(now.tm_hour * 60 + now.tm_min, now.tm_wday)) continue;
            // A blank goes before all sequences, wherever it stands in the list. Dimming is not
            // checked.
            if (event.type == "BLANK") return shown == kDark;
            isAnyDue = isAnyDue || event.type == "SQX";
            // Several sequences can be due at once and take turns, so any of them will do.
            isShownDue = isShownDue || (event.type == "SQX" && event.sequence == shown);
        }
        return isAnyDue ? isShownDue : shown == kDark || shown == kSequences + 1;
    }

    std::mt19937 m_random;
    SignComputer m_computer{{.isDriven = true}};
    CSign* m_sign = nullptr;
    std::array<std::vector<Event>, 2> m_schedules;
    std::array<int, 2> m_handover;
    std::array<bool, 2> m_isThere = {true, true};  // their files
    int64_t m_runAt = 0;
    // The latest action, for the messages; it may lie many minutes back.
    std::string m_done = "nothing was done";
};

TEST(ScheduledDays, ShowWhatIsDueInEachMinute) {
    const char* wanted = std::getenv("ORVID_SEED");
    const uint32_t seed = wanted ? static_cast<uint32_t>(std::strtoul(wanted, nullptr, 10)) : std::random_device()();
    const char* count = std::getenv("ORVID_TRIALS");
    // A failed ASSERT leaves only Run, so the loop itself has to ask whether to go on.
    for (int i = 0; i < (count ? std::atoi(count) : 3) && !testing::Test::HasFailure(); ++i) {
        // Each trial has a seed of its own: if the third from 100 fails, 102 runs it first.
        SCOPED_TRACE("ORVID_SEED=" + std::to_string(seed + i));
        Trial(seed + i).Run(2 * 24 * 60);
    }
}

}  // namespace

}  // namespace signservice
