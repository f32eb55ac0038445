#include "services/capture/odometer.h"

#include <algorithm>
#include <iterator>
#include <numeric>
#include <vector>

#include "platform/base/text.h"
#include "platform/time/clock.h"

namespace captureservice {

namespace {

constexpr int kZero = '0', kUnit = 20, kEnd = kZero + 10 * kUnit;
constexpr int kIdlePeriod = 5000;  // milliseconds in which a number that stands is shown again

bool IsFigure(char c) {
    return (c >= '0' && c <= '9') || c == ' ';
}

char Encoded(char figure) {
    return static_cast<char>(kZero + kUnit * (figure == ' ' ? 0 : figure - '0'));
}

// The figures of a text without its separators; blanks are 0.
std::string FiguresOf(std::string_view text) {
    std::string figures;
    for (char c : text)
        if (IsFigure(c)) figures += Encoded(c);
    return figures;
}

int CodeOf(char c) {
    return static_cast<uint8_t>(c);
}
void Turn(char& figure, int steps) {
    const int code = CodeOf(figure) + steps;
    figure = static_cast<char>(code >= kEnd ? code - 10 * kUnit : code);
}
bool IsWhole(char figure) {
    return (CodeOf(figure) - kZero) % kUnit == 0;
}

}  // namespace

Odometer::Odometer(int64_t now) : m_lastGoal(now) {}

void Odometer::SetGoal(std::string_view text, int64_t now) {
    const std::string figures = FiguresOf(text);
    if (figures.size() != m_goal.size() || figures <= m_goal) {
        m_current = m_spinning = std::string(figures.size(), kZero);
        m_key = -1;
    }
    m_text = text;
    m_goal = figures;
    MeasureInterval(now);
    m_lastGoal = now;
}

void Odometer::MeasureInterval(int64_t now) {
    if (!m_settings.isAutomatic) {
        m_interval = m_settings.interval * platform::kTicksPerSecond;
        return;
    }
    m_intervals.push_back(now - m_lastGoal);
    while (std::ssize(m_intervals) > std::max(1, m_settings.interval)) m_intervals.pop_front();
    // Without pauses: a night without values says nothing of the time between them.
    std::vector<int64_t> intervals(m_intervals.begin(), m_intervals.end());
    std::ranges::sort(intervals);
    const int64_t longest = 10 * intervals[(intervals.size() - 1) / 2];
    const auto pauses = std::ranges::upper_bound(intervals, longest);
    m_interval = std::accumulate(intervals.begin(), pauses, int64_t{0}) / (pauses - intervals.begin());
    if (m_settings.margin > 0 && m_settings.margin < 100) m_interval += m_interval * m_settings.margin / 100;
}

void Odometer::Step(int64_t now) {
    if (m_goal > m_current) {
        const bool isAtUnit = m_key < 0 || IsWhole(m_current[static_cast<size_t>(m_key)]);
        if (!isAtUnit || Plan(now)) {
            Advance();
            return;
        }
    }
    Arrive();
}

void Odometer::Arrive() {
    m_current = m_goal;
    m_key = -1;
    m_period = kIdlePeriod;
}

// The figure farthest to the left that has more than one unit to go, and enough time for none of them to take too long.
// False when the rest can be shown at once.
bool Odometer::Plan(int64_t now) {
    const int64_t left = std::max<int64_t>(1, (m_interval - (now - m_lastGoal)) / platform::kTicksPerMillisecond);
    const int64_t longest = int64_t{1000} * std::max(0, m_settings.longestStep);
    int64_t units = 0;
    for (size_t i = 0; i < m_goal.size(); ++i) {
        constexpr int64_t kMost = 1'000'000'000'000;  // more make no difference
        units = std::min(units * 10 + (CodeOf(m_goal[i]) - CodeOf(m_current[i])) / kUnit, kMost);
        if (units <= 1 || left / units > longest) continue;

        const int64_t time = std::max<int64_t>(left / units ? left / units : longest / 3, 1);
        constexpr int kStepsForTime[] = {1, 1, 2, 2, 4, 5, 5, 5, 5, 5, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 20};
        const int64_t place = std::min<int64_t>(Updates() / 2 * time / 1000, std::ssize(kStepsForTime) - 1);
        const int steps = kStepsForTime[place];
        m_advance = kUnit / steps;
        m_period = std::max(1, static_cast<int>(time / steps));
        for (size_t right = i + 1; right < m_current.size(); ++right) {
            const bool spinsAlready = IsCounting() && static_cast<int>(right) > m_key;
            if (!spinsAlready) m_spinning[right] = m_current[right];
            m_current[right] = kZero;
        }
        m_key = static_cast<int>(i);
        return true;
    }
    return false;
}

void Odometer::Advance() {
    for (int i = m_key; i >= 0; --i) {
        char& figure = m_current[static_cast<size_t>(i)];
        const bool isPast9 = CodeOf(figure) + m_advance > kEnd - kUnit;
        Turn(figure, m_advance);
        if (!isPast9) break;
    }
}

std::string Odometer::Text() {
    // No two figures spin alike.
    constexpr int kTurns[] = {13, 17, 19, 23, 29, 31, 37, 41, 43, 47, 53, 57, 59, 61, 67, 71, 73, 79, 83};
    std::string figures = m_current;
    if (IsCounting()) {
        for (size_t i = static_cast<size_t>(m_key) + 1; i < figures.size(); ++i) {
            Turn(m_spinning[i], kTurns[i - static_cast<size_t>(m_key) - 1]);
            figures[i] = m_spinning[i];
        }
    }
    std::string text = m_text;
    bool isLeading = IsCounting();
    for (size_t i = 0, next = 0; i < text.size(); ++i) {
        if (!IsFigure(text[i])) continue;
        const char figure = figures[next++];
        isLeading = isLeading && figure == kZero;
        const bool isBlank = IsCounting() ? isLeading : text[i] == ' ';
        text[i] = isBlank ? ' ' : figure;
    }
    return text;
}

std::string Odometer::Trace() const {
    const auto digits = [](std::string figures) {
        for (char& figure : figures) figure = static_cast<char>('0' + (CodeOf(figure) - kZero) / kUnit);
        return figures;
    };
    const int steps = kUnit / m_advance;
    return platform::Format("Goal %s  CtrAsc %s  Key %+2.2d  Pos/Digit %2.2d  Intrvl %5.5d %5.5lld",
                            digits(m_goal).c_str(), digits(m_current).c_str(), m_key, steps, m_period,
                            1LL * m_period * steps);
}

int Odometer::Updates() const {
    return m_settings.updates ? std::clamp(m_settings.updates, 1, 1000) : 10;
}

int Odometer::SendPeriod() const {
    return IsCounting() ? 1000 / Updates() : platform::kForever;
}

}  // namespace captureservice
