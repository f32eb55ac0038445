/*
 * Looks up the name and length of an entry or exit effect in one table, and turns operator speeds
 * into stored delays and back. Names and step counts reach the table through one lookup that sends
 * unknown numbers to its first row. Frame descriptions are put together from the same names and
 * speeds, and no state is kept between calls.
 */
#include "libs/transitions/effects.h"

#include <algorithm>

#include "common/frame_records.h"
#include "platform/base/text.h"

namespace {

struct Effect {
    const char* name;
    uint32_t (*steps)(uint32_t rows, uint32_t cols);
};

template <uint32_t count>
uint32_t Fixed(uint32_t, uint32_t) {
    return count;
}
uint32_t Cols(uint32_t, uint32_t cols) {
    return cols;
}
uint32_t Rows(uint32_t rows, uint32_t) {
    return rows;
}
uint32_t HalfCols(uint32_t, uint32_t cols) {
    return (cols + 1) / 2;
}
uint32_t HalfRows(uint32_t rows, uint32_t) {
    return (rows + 1) / 2;
}
uint32_t EvenRows(uint32_t rows, uint32_t) {
    return (rows + 1) & ~1u;
}
// The zoom wins eight columns to each side a step, and a rest of nine columns or more gets a step
// of its own: 80 columns give 87 / 16 = 5, 8 columns give 15 / 16 = 0.
uint32_t Zoom(uint32_t, uint32_t cols) {
    return (cols + 7) / 16;
}
uint32_t Pageturn(uint32_t rows, uint32_t cols) {
    return (rows + cols + 7) / 8;
}
uint32_t Diamond(uint32_t rows, uint32_t cols) {
    return (rows + cols) / 2;
}

// The effect number is the index, so the rows must stand in the order of TransEffect.
constexpr Effect kEffects[] = {
    {"Change", Fixed<0>},
    {"Blank", Fixed<0>},
    {"Coalesce", Fixed<8>},
    {"Venetian Left", Fixed<8>},
    {"Venetian Right", Fixed<8>},
    {"Venetian Up", Fixed<8>},
    {"Venetian Down", Fixed<8>},
    {"Roll Left", Cols},
    {"Roll Right", Cols},
    {"Roll Up", Rows},
    {"Roll Down", Rows},
    {"Scroll Left", Cols},
    {"Scroll Right", Cols},
    {"Scroll Up", Rows},
    {"Scroll Down", Rows},
    {"Wand Left", Cols},
    {"Wand Right", Cols},
    {"Wand Up", Rows},
    {"Wand Down", Rows},
    {"Wand In", HalfCols},
    {"Wand Out", HalfCols},
    {"Wand Close", HalfRows},
    {"Wand Open", HalfRows},
    {"Unveil Left", Cols},
    {"Unveil Right", Cols},
    {"Unveil Up", Rows},
    {"Unveil Down", Rows},
    {"Unveil In", HalfCols},
    {"Unveil Out", HalfCols},
    {"Unveil Close", HalfRows},
    {"Unveil Open", HalfRows},
    {"Zoom Top Out", Zoom},
    {"Zoom Center Out", Zoom},
    {"Zoom Bottom Out", Zoom},
    {"Zoom Top In", Zoom},
    {"Zoom Center In", Zoom},
    {"Zoom Bottom In", Zoom},
    {"Pageturn Bottom Left", Pageturn},
    {"Pageturn Bottom Right", Pageturn},
    {"Pageturn Top Left", Pageturn},
    {"Pageturn Top Right", Pageturn},
    {"Splice Narrow", Rows},
    {"Splice Wide", Rows},
    {"Slot Machine", EvenRows},
    {"Radar", Fixed<24>},
    {"Kaleidoscope Large Diamond", Fixed<7>},
    {"Kaleidoscope Small Diamond", Fixed<7>},
    {"Kaleidoscope Spiral", Fixed<16>},
    {"Kaleidoscope Zigzag", Fixed<16>},
    {"Kaleidoscope Diagonal", Fixed<8>},
    {"Wand Diamond Out", Diamond},
    {"Wand Diamond In", Diamond},
    {"Gradient Transition", Fixed<255>},
    {"Fade", Fixed<255>},
};
// Catches a row too few or too many, but not two rows that have changed places.
static_assert(std::size(kEffects) == kTransEffectCount);

constexpr const char* kHoldNames[] = {"Twinkle",  "Flash Off", "Flash On",     "Flash Invert",
                                      "Bijou CW", "Bijou CCW", "Bijou Dbl CW", "Bijou Dbl CCW"};

const Effect& Find(int32_t effect) {
    return kEffects[effect >= 0 && effect < kTransEffectCount ? effect : kTransChange];
}

// In seconds; below a tenth as a fraction.
std::string HoldTime(uint32_t ticks) {
    const float seconds = static_cast<float>(ticks * (1.0 / kFrameTicksPerSecond));
    // The test for 0 keeps it from dividing by zero. Twelve ticks become the float nearest to 0.1,
    // which lies slightly above the double 0.1, so they read 0.10 and not as a fraction; 6 ticks
    // read 1/20.
    if (seconds < 0.1 && seconds != 0) return platform::Format("1/%2.0f", 1 / seconds);
    return platform::Format("%-6.2f", seconds);
}

}  // namespace

const char* TransEntryName(int32_t effect) {
    return Find(effect).name;
}

const char* TransHoldName(int32_t hold) {
    return hold >= kHoldTwinkle && hold <= kHoldBijouDblCCW ? kHoldNames[hold - kHoldTwinkle] : "Steady";
}

const char* TransExitName(int32_t effect) {
    if (effect == kTransCoalesce) return "Dissolve";
    // Compares addresses, so that 0 and unknown numbers, which share the first row, both read as
    // Stay.
    return &Find(effect) == kEffects ? "Stay" : Find(effect).name;
}

uint32_t TransGetStepCount(int32_t effect, uint32_t rows, uint32_t cols) {
    return Find(effect).steps(rows, cols);
}

uint32_t TransDisplayedSteps(int32_t effect, uint32_t rows, uint32_t cols, uint32_t stepSize) {
    // Counts whole steps only: 80 steps at size 3 are 26, and the last 2 are not displayed. The
    // inner max keeps a size of 0 from dividing by zero.
    return std::max(1u, TransGetStepCount(effect, rows, cols) / std::max(1u, stepSize));
}

int32_t TransSpeedToDelay(uint32_t speed, uint32_t* multiplier) {
    if (speed == 0) speed = 1;
    *multiplier = speed > 120 ? 8 : speed > 60 ? 4 : speed > 30 ? 2 : 1;
    // Speed 100 gives 4 * 120 / 100 = 4, hence delay 0. The quotient is made signed before 4 is
    // taken off, because high speeds go below zero: 241 gives 3 - 4 = -1.
    return static_cast<int32_t>(*multiplier * 120 / speed) - 4;
}

uint32_t TransDelayToSpeed(int32_t delay, uint32_t multiplier) {
    if (multiplier != 2 && multiplier != 4 && multiplier != 8) multiplier = 1;
    const uint32_t ticks = static_cast<uint32_t>(delay) + 4;  // a delay below -4 wraps: speed 0
    // Divides before it multiplies, so 121, stored as delay 3 with multiplier 8, comes back as 8 *
    // 17 = 136. Delay -4 makes 0 ticks and counts as one.
    return multiplier * (120 / (ticks == 0 ? 1 : ticks));
}

void TransDescribeFrame(const tag_LX_GRP_HDR* header, std::string* entry, std::string* hold, std::string* exit) {
    if (header == nullptr) return;
    const auto speed = [](int32_t delay, uint32_t multiplier) {
        return platform::Format("@%u", TransDelayToSpeed(delay, multiplier));
    };
    if (entry) {
        *entry = TransEntryName(header->entryEffect);
        if (header->entryEffect != 0) *entry += speed(header->entryDelay, header->entryMultiplier);
    }
    if (hold) {
        *hold = TransHoldName(header->holdEffect);
        if (header->holdEffect != 0) *hold += speed(header->holdDelay, 1);
        *hold += " for " + HoldTime(header->holdTime);
    }
    if (exit) {
        *exit = TransExitName(header->exitEffect);
        // Stay and Blank are done at once and get no speed; negative numbers drop out here as
        // well.
        if (header->exitEffect > 1) *exit += speed(header->exitDelay, header->exitMultiplier);
    }
}
