// A colour as palettes, dialogs and drawing tools pass it around: 16 x 16 bulbs that repeat over a frame from its top
// left corner.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <span>

#include "libs/bulbdraw/bulb_picture.h"

class BulbPattern {
public:
    static constexpr uint32_t kSide = 16;

    BulbPattern() = default;  // paints nothing

    // One colour. In quad formats it is that of all four lamps.
    explicit BulbPattern(tag_LX_SIGN_COLOR color, const SLxBulbValue& value = {}) : m_layout(kSide, kSide, color) {
        for (uint32_t row = 0; row < kSide; ++row)
            for (uint32_t column = 0; column < kSide; ++column) Set(row, column, value);
    }
    // As palettes store it. A wrong number of bytes gives a pattern that paints nothing.
    BulbPattern(tag_LX_SIGN_COLOR color, std::span<const uint8_t> bulbs) : m_layout(kSide, kSide, color) {
        if (bulbs.size() == m_layout.size)
            std::copy(bulbs.begin(), bulbs.end(), m_bulbs.begin());
        else
            m_layout = {};
    }

    bool IsEmpty() const { return m_layout.size == 0; }
    const SLxBulbLayout& Layout() const { return m_layout; }
    std::span<const uint8_t> Bulbs() const { return {m_bulbs.data(), m_layout.size}; }
    operator ConstBulbView() const { return {m_layout, m_bulbs.data()}; }

    void Set(uint32_t row, uint32_t column, const SLxBulbValue& value) {
        m_layout.SetBulbPixel(row % kSide, column % kSide, m_bulbs.data(), value);
    }

    bool operator==(const BulbPattern&) const = default;

private:
    SLxBulbLayout m_layout;
    alignas(8) std::array<uint8_t, 768> m_bulbs{};
};

// What shows a colour best. Mono bulbs have but one level: each gets that of its place, as if it were one of four
// lamps, so that no bright colour is dark.
inline BulbPattern PatternOf(tag_LX_SIGN_COLOR color, platform::Color shown) {
    BulbPattern pattern(color, ConvRGB2Bulb(color, shown));
    if (KindOf(color) != BulbKind::Mono) return pattern;
    for (uint32_t row = 0; row < BulbPattern::kSide; ++row) {
        for (uint32_t column = 0; column < BulbPattern::kSide; ++column) {
            const uint32_t level = GetColorLevel(color, QuadPosition(row, column), shown).value_or(0);
            pattern.Set(row, column, {.red = static_cast<uint8_t>(level)});
        }
    }
    return pattern;
}

// The levels of a bulb, in quad formats those of all four lamps of the square that begins there.
inline SLxBulbValue ColorAt(const ConstBulbView& picture, uint32_t row, uint32_t column) {
    const auto bulb = [&](uint32_t down, uint32_t right) {
        SLxBulbValue value;
        picture.layout.GetBulbPixel(row + down, column + right, picture.bulbs, value);
        return value;
    };
    if (!picture.layout.quad) return bulb(0, 0);
    return {bulb(0, 1).blue, bulb(1, 0).green, bulb(0, 0).red, bulb(1, 1).white};
}
