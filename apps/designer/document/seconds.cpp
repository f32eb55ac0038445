/*
 * Reads typed times into ticks and writes ticks as seconds, with fractions such as 1/30 both ways.
 */
#include "apps/designer/document/seconds.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

#include "common/frame_records.h"
#include "platform/base/text.h"

namespace designer {
namespace {

double LeadingNumber(std::string_view text) {
    std::string digits(platform::Trim(text));
    std::ranges::replace(digits, ',', '.');
    // Text without a number leaves this 0, and from_chars stops at the first character that does
    // not belong, so "1/30" gives 1.
    double number = 0;
    std::from_chars(digits.data(), digits.data() + digits.size(), number);
    return number;
}

}  // namespace

uint32_t TicksOf(std::string_view text, double rounding) {
    double seconds = LeadingNumber(text);
    if (const size_t slash = text.find_last_of("/\\"); slash != std::string_view::npos)
        seconds /= LeadingNumber(text.substr(slash + 1));
    // Catches division by zero, as in 1/0 or 0/0.
    if (!std::isfinite(seconds) || seconds < 0) return 0;
    constexpr double kMost = std::numeric_limits<uint32_t>::max();
    // 1/30 becomes (0.0333 + 0.004) * 120 = 4.48, cut to 4 ticks; the limit keeps the cast in
    // range.
    return static_cast<uint32_t>(std::min((seconds + rounding) * kFrameTicksPerSecond, kMost));
}

double SecondsOf(uint32_t ticks) {
    return ticks * 1.0 / kFrameTicksPerSecond;
}

std::string HoldText(uint32_t ticks) {
    const double seconds = SecondsOf(ticks);
    // Zero ticks print as 0.00 and do not reach the division; 4 ticks are 0.033 seconds and print
    // as 1/30.
    return ticks == 0 || seconds >= 0.1 ? platform::Format("%.2f", seconds) : platform::Format("1/%.0f", 1 / seconds);
}

}  // namespace designer
