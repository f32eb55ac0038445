/*
 * Converts single colours between what a screen shows and the levels of a bulb, in both
 * directions. Packed levels pass through Unpack and Pack, which know where each format keeps its
 * colours; between them travels an SLxBulbValue. Mono, quad and three-colour Tri formats are
 * looked up in a copy of the master colours, Tri256 and RGB64 in the shared palettes, and the
 * other RGB formats are computed by shifts. RGB2Bulb looks for exact matches where a format has a
 * table, while ConvRGB2Bulb computes levels for any colour.
 */
#include <algorithm>

#include "common/bulb_formats.h"
#include "libs/bulbconv/bulbconv.h"
#include "libs/bulbconv/master_colors.h"
#include "libs/bulbconv/process_colors.h"
#include "libs/bulbconv/shared_colors.h"

using platform::Color;

namespace {

// The member for the colour of a quad position.
uint8_t SLxBulbValue::*LevelAt(uint32_t position) {
    constexpr uint8_t SLxBulbValue::*levels[] = {&SLxBulbValue::red, &SLxBulbValue::green, &SLxBulbValue::blue,
                                                 &SLxBulbValue::white};
    // The mask lets callers pass any position; 4 means red again.
    return levels[position & 3];
}

SLxBulbValue Unpack(tag_LX_SIGN_COLOR color, uint32_t position, uint32_t packed) {
    const uint32_t bits = LevelBits(color);
    // With 4 bits to a level, a packed 0x5A in a Tri format gives green 10 from place 0 and red 5
    // from place 1.
    auto level = [&](uint32_t place) { return static_cast<uint8_t>(packed >> place * bits & MaxLevel(color)); };
    SLxBulbValue value;
    switch (KindOf(color)) {
        case BulbKind::Quad:
            value.*LevelAt(position) = level(0);
            return value;
        case BulbKind::Tri:
            return {0, level(0), level(1), 0};
        case BulbKind::RGB:
            // These two keep blue in the lowest bits, the other RGB formats red. Pack must make
            // the same distinction.
            if (color == LX_RGB64 || color == LX_RGB32KB) return {level(0), level(1), level(2), 0};
            return {level(2), level(1), level(0), 0};
        default:
            // A mono level travels in red, where Bulb2RGB expects it, whatever the position.
            value.red = level(0);
            return value;
    }
}

uint32_t Pack(tag_LX_SIGN_COLOR color, uint32_t position, SLxBulbValue value) {
    const uint32_t bits = LevelBits(color);
    switch (KindOf(color)) {
        case BulbKind::Tri:
            return value.red << bits | value.green;
        case BulbKind::RGB:
            if (color == LX_RGB64 || color == LX_RGB32KB)
                return value.red << 2 * bits | value.green << bits | value.blue;
            return value.blue << 2 * bits | value.green << bits | value.red;
        default:
            // Mono comes here too. ConvRGB2Bulb fills all four levels, so a mono bulb takes the
            // one of the lamp that its position would have in a quad.
            return value.*LevelAt(position);
    }
}

// Half of the grey in a colour is left to the white bulbs, where a format has them.
SLxBulbValue RGB2rgbwLevels(Color shown, uint32_t maxLevel, BulbKind kind) {
    uint32_t white = 0, taken = 0;
    if (kind == BulbKind::Mono || kind == BulbKind::Quad) {
        const uint32_t grey = std::min({shown.red, shown.green, shown.blue});
        // The quotient reaches maxLevel + 1 at full grey, hence the limit. With maxLevel 15, a
        // grey of 100 gives white 6.
        white = std::min(maxLevel, grey * (maxLevel + 1) / 255);
        // If white rounds down to 0, nothing is taken, or a faint grey would be lost from the
        // colour bulbs as well.
        if (white) taken = grey / 2;
    }
    auto level = [&](uint32_t component) {
        // What is left is stretched over the range that is left. With maxLevel 15 and 50 taken, a
        // component of 200 gives 150 * 16 / 205 = 11. No component is below the grey, so the
        // subtraction can't wrap, and taken is at most 127, so the divisor is never 0.
        return static_cast<uint8_t>(std::min(maxLevel, (component - taken) * (maxLevel + 1) / (255 - taken)));
    };
    return {level(shown.blue), level(shown.green), level(shown.red), static_cast<uint8_t>(white)};
}

// The lowest level with exactly this colour, 0 if there is none.
uint8_t FindLevel(const MasterColors& colors, uint32_t channel, uint32_t levelBits, Color shown) {
    // A result of 0 can mean a match at level 0 or no match; callers can't tell which.
    for (uint32_t level = 0; level < 1u << levelBits; ++level)
        if (colors[MasterEntry(channel, levelBits, level)] == shown) return static_cast<uint8_t>(level);
    return 0;
}

// Of a colour in a palette, or 0.
template <class Palette>
uint32_t FindIndex(const Palette& palette, Color shown) {
    const auto found = std::ranges::find(palette, shown);
    // Index 0 is black in both palettes, so a colour that isn't found becomes a dark bulb.
    return found == palette.end() ? 0 : static_cast<uint32_t>(found - palette.begin());
}

}  // namespace

std::optional<Color> GetRGBValue(tag_LX_SIGN_COLOR color, uint32_t position, uint32_t packedLevel) {
    // Comes before the format is looked at, so level 0 gives master entry 0 even for a format that
    // Bulb2RGB answers with nothing.
    if (packedLevel == 0) return CurrentColors()[0];
    return Bulb2RGB(color, position, Unpack(color, position, packedLevel));
}

std::optional<Color> Bulb2RGB(tag_LX_SIGN_COLOR color, uint32_t position, SLxBulbValue value) {
    const uint32_t bits = LevelBits(color);
    switch (KindOf(color)) {
        case BulbKind::Mono:
            return CurrentColors()[MasterEntry(kWhiteBulb, bits, value.red)];
        case BulbKind::Quad:
            return CurrentColors()[MasterEntry(position & 3, bits, value.*LevelAt(position))];
        case BulbKind::Tri:
            // Red is the high bit of the code: red 1 and green 0 pick entry 2. The masks here and
            // below keep levels that are too high inside the tables.
            if (color == LX_TRI3) return CurrentColors()[kTri3Entries[(value.red & 1) * 2 + (value.green & 1)]];
            return SharedColors::Instance().Tri256()[(value.red & 15) * 16 + (value.green & 15)];
        case BulbKind::RGB: {
            if (color == LX_RGB64)
                return SharedColors::Instance()
                    .RGB64()[(value.red & 3) * 16 + (value.green & 3) * 4 + (value.blue & 3)];
            // The low bits stay 0, so with 5 bits the highest level, 31, shows as 248 and not 255.
            auto component = [bits](uint8_t level) { return static_cast<uint8_t>(level << (8 - bits)); };
            return Color{component(value.blue), component(value.green), component(value.red)};
        }
        default:
            return std::nullopt;
    }
}

std::optional<uint32_t> GetColorLevel(tag_LX_SIGN_COLOR color, uint32_t position, Color shown) {
    // Checked here because ConvRGB2Bulb returns a value for whatever format it is given.
    if (!IsKnown(color)) return std::nullopt;
    return Pack(color, position, ConvRGB2Bulb(color, shown));
}

SLxBulbValue ConvRGB2Bulb(tag_LX_SIGN_COLOR color, Color shown) {
    if (KindOf(color) != BulbKind::RGB) return RGB2rgbwLevels(shown, MaxLevel(color), KindOf(color));
    // Keeps the highest bits without rounding: with 5 bits, 200 becomes 25, which Bulb2RGB turns
    // back into 200.
    auto level = [&](uint8_t component) { return static_cast<uint8_t>(component >> (8 - LevelBits(color))); };
    return {level(shown.blue), level(shown.green), level(shown.red), 0};
}

std::optional<SLxBulbValue> RGB2Bulb(tag_LX_SIGN_COLOR color, Color shown) {
    const uint32_t bits = LevelBits(color);
    // One copy serves all searches below, so the lamps of a quad are matched against the same
    // colours even if another thread changes them meanwhile.
    const MasterColors colors = CurrentColors();
    SLxBulbValue value;
    switch (color) {
        case LX_MONO1:
        case LX_MONO4:
        case LX_MONO16:
        case LX_MONO64:
            value.red = FindLevel(colors, kWhiteBulb, bits, shown);
            return value;
        case LX_QUAD16:
        case LX_QUAD256:
            // Each lamp is searched on its own channel, and one without a match gets 0 while the
            // others keep theirs.
            for (uint32_t position = 0; position < 4; ++position)
                value.*LevelAt(position) = FindLevel(colors, position, bits, shown);
            return value;
        case LX_QUAD64K:
        case LX_QUAD16M:
            value.red = FindLevel(colors, kRedBulb, bits, shown);
            return value;
        case LX_TRI3:
            for (uint32_t code = 0; code < 4; ++code)
                if (colors[kTri3Entries[code]] == shown) return Unpack(color, 0, code);
            return value;
        case LX_TRI256:
            // The palette index is also the packed level, red above green, so Unpack can split it.
            return Unpack(color, 0, FindIndex(SharedColors::Instance().Tri256(), shown));
        case LX_RGB64:
            return Unpack(color, 0, FindIndex(SharedColors::Instance().RGB64(), shown));
        default:
            if (!IsKnown(color)) return std::nullopt;
            return ConvRGB2Bulb(color, shown);
    }
}
