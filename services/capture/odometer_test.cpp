#include "services/capture/odometer.h"

#include <gtest/gtest.h>

#include "platform/time/clock.h"

namespace captureservice {

namespace {

using platform::kTicksPerMillisecond;

// Its figures with half steps as they are seen: "1^" is a 1 that has begun to turn.
std::string Seen(const std::string& text) {
    std::string seen;
    for (char c : text) {
        const int code = static_cast<uint8_t>(c) - '0';
        if (code < 0) {
            seen += c;
            continue;
        }
        seen += static_cast<char>('0' + code / 20);
        if (code % 20) seen += '^';
    }
    return seen;
}

// Runs an odometer as its thread does.
class OdometerRun {
public:
    explicit OdometerRun(const Odometer::Settings& settings) { m_odometer.Set(settings); }

    void SetGoal(std::string_view text) {
        m_odometer.SetGoal(text, m_now);
        m_odometer.Step(m_now);
        m_next = m_now + m_odometer.StepPeriod() * kTicksPerMillisecond;
    }
    std::string After(int milliseconds) {
        const int64_t end = m_now + milliseconds * kTicksPerMillisecond;
        for (; m_next <= end; m_next += m_odometer.StepPeriod() * kTicksPerMillisecond) m_odometer.Step(m_now = m_next);
        m_now = end;
        return Seen(m_odometer.Text());
    }
    bool IsCounting() const { return m_odometer.IsCounting(); }
    std::string Trace() const { return m_odometer.Trace(); }

private:
    int64_t m_now = platform::kTicksPerSecond;
    int64_t m_next = 0;
    Odometer m_odometer{m_now};
};

TEST(Odometer, ArrivesWhenTheNextValueIsExpected) {
    OdometerRun run({.longestStep = 3, .interval = 10, .updates = 10});
    run.SetGoal("  40");
    EXPECT_TRUE(run.IsCounting()) << "the first value counts from zero";
    EXPECT_EQ(run.After(10'000), "  40");
    EXPECT_FALSE(run.IsCounting());

    run.SetGoal("  50");
    EXPECT_EQ(run.After(4'500).substr(0, 4), "  44");
    EXPECT_EQ(run.After(4'300).substr(0, 3), "  4");
    EXPECT_EQ(run.After(1'100), "  50");
    EXPECT_EQ(run.After(60'000), "  50");
    run.SetGoal("  50");
    EXPECT_TRUE(run.IsCounting()) << "the same value counts from zero";
}

TEST(Odometer, ShowsTheTextAsItCame) {
    for (const char* text : {"0", "  0", "007", "1,234.5", "-12", "99999999999999999999", "   ", "12-34"}) {
        OdometerRun run({.longestStep = 1, .interval = 1, .updates = 0});
        run.SetGoal(text);
        EXPECT_EQ(run.After(600'000), text);
    }
}

TEST(Odometer, TurnsTheFigureBeforeWithA9) {
    OdometerRun run({.longestStep = 3, .interval = 20, .updates = 20});
    run.SetGoal("18");
    run.After(60'000);
    run.SetGoal("28");  // ten units of two seconds, each in twenty steps
    EXPECT_EQ(run.After(1'000), "18^");
    EXPECT_EQ(run.Trace(), "Goal 28  CtrAsc 18  Key +01  Pos/Digit 20  Intrvl 00100 02000");
    EXPECT_EQ(run.After(2'000), "1^9^");
    EXPECT_EQ(run.After(2'000), "20^");
}

TEST(Odometer, ExpectsTheNextValueAfterTheTimeBetweenTheLastOnes) {
    OdometerRun run({.longestStep = 3, .isAutomatic = true, .interval = 2, .updates = 10, .margin = 0});
    for (const char* text : {"100", "110", "120"}) {
        run.SetGoal(text);
        run.After(5'000);
    }
    run.SetGoal("130");
    EXPECT_EQ(run.After(2'600).substr(0, 2), "12");
    EXPECT_EQ(run.After(2'400), "130");
}

TEST(Odometer, GoesOnAsFastAfterANight) {
    OdometerRun run({.longestStep = 3, .isAutomatic = true, .interval = 3, .updates = 10, .margin = 0});
    for (const char* text : {"100000", "200000", "300000", "400000"}) {
        run.SetGoal(text);
        run.After(60'000);
    }
    run.After(36'000'000);
    run.SetGoal("500000");
    EXPECT_EQ(run.After(70'000), "500000");
}

}  // namespace

}  // namespace captureservice
