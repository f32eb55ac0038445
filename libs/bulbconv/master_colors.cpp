/*
 * Gives the levels of four bulb channels their entries in a table of 256 colours and fills that
 * table. kEntries is built at compile time on a scale of 6 bits, to which Deepen brings shallower
 * levels, and kLevels is its inverse, so MasterEntry and LevelOfMasterEntry are plain look-ups
 * that agree. A MasterColors starts from the 64 presets, and BuildMasterColorTable interpolates
 * the entries from 64 up. SetUpForMono and SetUpForOthers replace lower entries only, so the
 * interpolated ones stay as they were until BuildMasterColorTable runs again.
 */
#include "libs/bulbconv/master_colors.h"

#include <algorithm>
#include <iterator>

#include "libs/bulbconv/bulbconv.h"
#include "platform/base/trace.h"

using platform::Color;

namespace {

// By entry, as 0xRRGGBB: 0xFF0000 at 2 is full red.
constexpr uint32_t kPresets[64] = {
    0x000000, 0xFAF2E6, 0xFF0000, 0x32FF4B, 0x20DCFF, 0xE18C00, 0xB4A789, 0xCD0000,  //
    0x24B242, 0x08AFC1, 0x6B4D3C, 0x8F0000, 0x136025, 0x006970, 0xFF0A00, 0x80C800,  //
    0x190B08, 0x321711, 0x4B2319, 0x5B382A, 0x7C634D, 0x8C785F, 0x998870, 0xA69778,  //
    0xC1B69B, 0xCFC5AD, 0xDDD4C1, 0xECE3D3, 0x250000, 0x490000, 0x6E0000, 0x7E0000,  //
    0x9F0000, 0xAF0000, 0xB90000, 0xC30000, 0xD70000, 0xE10000, 0xEB0000, 0xF50000,  //
    0x042805, 0x07320A, 0x0B3C0F, 0x0F4E1A, 0x177231, 0x1B843C, 0x1E933E, 0x21A340,  //
    0x27C044, 0x29CF48, 0x2CDE49, 0x2FF04A, 0x001419, 0x002832, 0x003C4B, 0x00525D,  //
    0x007E82, 0x00939B, 0x049CA7, 0x0CA5B4, 0x10B8CD, 0x14C1DA, 0x18CAE6, 0x1CD3F3,
};

constexpr Color Preset(size_t entry) {
    const uint32_t rgb = kPresets[entry];
    // Color takes blue first, which is the low byte: 0xFF0A00 becomes {0x00, 0x0A, 0xFF}.
    return {static_cast<uint8_t>(rgb), static_cast<uint8_t>(rgb >> 8), static_cast<uint8_t>(rgb >> 16)};
}

// Entries by level of 6 bits. The levels 4k + 3 are those that formats of 4 bits have, too.
constexpr std::array<uint8_t, 64> EntriesOf(uint8_t full, uint8_t of4Bits, uint8_t of6Bits) {
    std::array<uint8_t, 64> entries{};
    for (uint32_t level = 1; level < 64; ++level) {
        // Level 3 goes with those of 6 bits although 3 % 4 is 3: a 4-bit level of 0 stays 0, and 1
        // already means 7.
        if (level < 4 || level % 4 != 3) {
            entries[level] = of6Bits++;
        } else if (level == 63) {
            entries[level] = full;
        } else if (level == 43) {
            // 43 and 23 are what Deepen makes of the 2-bit levels 2 and 1. For red, where full is
            // 2, they get entries 7 and 11.
            entries[level] = full + 5;
        } else if (level == 23) {
            entries[level] = full + 9;
        } else {
            // Twelve levels end up here and 48 in the first branch. For blue they run up to 63,
            // the last preset, and to 255, the last entry.
            entries[level] = of4Bits++;
        }
    }
    return entries;
}
constexpr std::array<uint8_t, 64> kEntries[4] = {EntriesOf(2, 28, 112), EntriesOf(3, 40, 160), EntriesOf(4, 52, 208),
                                                 EntriesOf(1, 16, 64)};

// Level 0 is left out, so entry 0 and the entries that no channel uses keep 0.
constexpr std::array<uint8_t, 256> LevelsOfEntries() {
    std::array<uint8_t, 256> levels{};
    for (const auto& entries : kEntries)
        for (uint8_t level = 1; level < 64; ++level) levels[entries[level]] = level;
    return levels;
}
constexpr std::array<uint8_t, 256> kLevels = LevelsOfEntries();

// The level of 6 bits that is as bright.
constexpr uint32_t Deepen(uint32_t levelBits, uint32_t level) {
    level &= (1u << levelBits) - 1;
    // Off is off at any depth; the formulas for 2 and 4 bits would turn 0 into 3.
    if (level == 0) return 0;
    switch (levelBits) {
        case 1:
            return 63;
        case 2:
            // 1, 2 and 3 become 23, 43 and 63, the same as 5, 10 and 15 of 4 bits.
            return level * 20 + 3;
        case 4:
            return level * 4 + 3;
        default:
            return level;
    }
}

// Colours whose components may leave the range of a byte, which wraps them round.
struct Tint {
    int blue, green, red;

    Tint(int b, int g, int r) : blue(b), green(g), red(r) {}
    Tint(Color color) : blue(color.blue), green(color.green), red(color.red) {}

    Tint operator+(Tint other) const { return {blue + other.blue, green + other.green, red + other.red}; }
    Tint operator-(Tint other) const { return {blue - other.blue, green - other.green, red - other.red}; }
    // Drops the remainder of each component: 25 / 6 is 4.
    Tint operator/(int by) const { return {blue / by, green / by, red / by}; }
    Color Wrapped() const {
        return {static_cast<uint8_t>(blue), static_cast<uint8_t>(green), static_cast<uint8_t>(red)};
    }
};

// One step darker; a component that the step would take to 0 or below is 0.
Color Darker(Color color, Tint step) {
    auto less = [](int value, int by) { return static_cast<uint8_t>(value > by ? value - by : 0); };
    return {less(color.blue, step.blue), less(color.green, step.green), less(color.red, step.red)};
}

}  // namespace

uint8_t MasterEntry(uint32_t channel, uint32_t levelBits, uint32_t level) {
    // The channel is not checked and has to be below 4.
    return kEntries[channel][Deepen(levelBits, level)];
}

uint8_t LevelOfMasterEntry(uint8_t entry) {
    return kLevels[entry];
}

MasterColors::MasterColors() {
    for (size_t entry = 0; entry < std::size(kPresets); ++entry) m_colors[entry] = Preset(entry);
    BuildMasterColorTable();
}

void MasterColors::SetUpForOthers() {
    // Covers all that SetUpForMono changes, which is entries 0 to 27. Colours from 30 up that were
    // given through Set remain.
    for (size_t entry = 0; entry < 30; ++entry) m_colors[entry] = Preset(entry);
}

void MasterColors::SetUpForMono(int32_t monoColor) {
    // This also darkens the red, green and blue entries of 1 and 2 bits. The white ones, 1, 6 and
    // 10, come back in the loop below.
    std::fill_n(m_colors.begin(), 16, platform::kBlack);
    for (uint8_t entry : kTri3Entries) m_colors[entry] = Preset(entry);
    for (uint32_t level = 0; level < 16; ++level) {
        const uint8_t entry = MasterEntry(kWhiteBulb, 4, level);
        // Spreads 0 to 15 over 0 to 255: level 5 gives 85 in entry 10, level 15 gives 255 in entry
        // 1.
        const auto shade = static_cast<uint8_t>(17 * level);
        // Any other monoColor leaves 1, 6 and 10 black and 16 to 27 as they are.
        switch (monoColor) {
            case kMonoWhite:
                m_colors[entry] = Preset(entry);
                break;
            case kMonoRed:
                m_colors[entry] = {0, 0, shade};
                break;
            case kMonoGreen:
                m_colors[entry] = {0, shade, 0};
                break;
            case kMonoBlue:
                m_colors[entry] = {shade, 0, 0};
                break;
            case kMonoYellow:
                m_colors[entry] = {0, shade, shade};
                break;
        }
    }
}

void MasterColors::BuildMasterColorTable() {
    platform::Trace("BuildMasterColorTable: Filling out remainder of master color table. \n");
    for (const auto& entries : kEntries) {
        auto color = [&](uint32_t level) -> Color& { return m_colors[entries[level]]; };

        // Below and just above the darkest level of 4 bits, steps are a sixth of the way to the next.
        Tint step = (Tint(color(11)) - color(7)) / 6;
        // With the preset white, red is 25 at level 7 and 50 at level 11, so its step is 4. Levels
        // 6 down to 1 get 21, 17, 13, 9, 5 and 1, levels 8 to 10 get 29, 33 and 37.
        color(6) = (Tint(color(7)) - step).Wrapped();
        for (uint32_t level = 5; level > 0; --level) color(level) = Darker(color(level + 1), step);

        // The levels 4k + 3 are only read, so running this again on unchanged lower entries gives
        // the same colours. From 7 the step of a sixth is kept; later steps are a quarter of the
        // gap.
        for (uint32_t from = 7; from < 63; from += 4) {
            if (from > 7) step = (Tint(color(from + 4)) - color(from)) / 4;
            Tint tint = color(from);
            for (uint32_t level = from + 1; level < from + 4; ++level) {
                tint = tint + step;
                color(level) = tint.Wrapped();
            }
        }
    }
}
