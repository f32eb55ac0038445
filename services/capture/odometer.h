// A number that runs to its next value as the figures of a mileage counter do, and gets there about when the value
// after that is expected. One figure counts; those right of it spin, and those left of it turn where it passes from 9
// to 0.
#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <string_view>

namespace captureservice {

class Odometer {
public:
    static constexpr size_t kLongest = 20;  // characters of a text

    struct Settings {
        int32_t longestStep = 3;   // seconds that the counting figure may take for one unit
        bool isAutomatic = false;  // the time between values is that between the last ones
        int32_t interval = 60;     // seconds between values; automatic: how many of the last ones count
        int32_t updates = 10;      // a second, at most; 0 is as good as 10
        int32_t margin = 15;       // automatic: percent that are added to the time, from 1 to 99
    };
    explicit Odometer(int64_t now);
    void Set(const Settings& settings) { m_settings = settings; }

    // The next value, with blanks before it and separators in it as it is to be shown. What is no higher than the last
    // one counts from zero. Times are ticks of the clock.
    void SetGoal(std::string_view text, int64_t now);

    void Step(int64_t now);  // when StepPeriod has passed, and after SetGoal
    void Arrive();           // at once

    // Its figures as "Lx Odometer" has them: 48 to 247 are 0 to 9 with twenty steps from each to the next. Spinning
    // ones go on with each call.
    std::string Text();

    std::string Trace() const;  // what it is about, for the console

    bool IsCounting() const { return m_key >= 0; }
    int StepPeriod() const { return m_period; }  // milliseconds
    int SendPeriod() const;                      // in which a number that counts is to be shown again

private:
    void MeasureInterval(int64_t now);
    bool Plan(int64_t now);
    void Advance();
    int Updates() const;

    Settings m_settings;
    std::string m_text;      // the goal as it came
    std::string m_goal;      // its figures alone, as Text has them
    std::string m_current;   // those reached so far; right of the counting one they are 0,
    std::string m_spinning;  // and these are shown

    int m_key = -1;      // the place of the counting figure
    int m_advance = 20;  // of its twenty steps each time
    int m_period = 0;

    int64_t m_lastGoal;               // when it came
    std::deque<int64_t> m_intervals;  // between the last ones
    int64_t m_interval = 0;
};

}  // namespace captureservice
