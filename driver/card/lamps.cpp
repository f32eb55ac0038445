/*
 * Corrects the light of single lamps in a picture. Prepare combines correction steps and weak
 * areas into one fixed-point gain for each lamp and colour; Shine then unpacks a picture into a
 * byte per level, multiplies, and packs it again. Both rely on Format for the layout, and the
 * gains lie in the order that LevelsOf gives. Prepare has to run first, as an empty gain table
 * leaves pictures unchanged.
 */
#include "driver/card/lamps.h"

#include <algorithm>
#include <bit>

#include "common/bulb_formats.h"
#include "common/bulb_layout.h"
#include "platform/base/bytes.h"

namespace {

constexpr uint64_t kEachByte = 0x0101010101010101;
constexpr int kGainBits = 14;
// A gain of 1.0 in fixed point, 16384.
constexpr uint32_t kUnchanged = 1 << kGainBits;
constexpr int kFull = 255;

// How the levels of a sign's lamps lie in its bulbs. There are no bulbs where a picture does not fill the sign, or the
// card was not told the format.
struct Format {
    size_t colours, bits, bulbs;  // bits of one level
    bool isPacked;

    explicit Format(const SignPicture& sign) {
        const BulbKind kind = KindOf(sign.colour);
        colours = kind == BulbKind::RGB ? 3 : kind == BulbKind::Tri ? 2 : 1;
        isPacked = IsPacked(sign.colour);
        bits = sign.bitsPerBulb / colours;
        // Also keeps an unpacked format with no bits per bulb from reaching the division below.
        const bool isKnown = isPacked ? sign.bitsPerBulb == PlanesOf(sign.colour) : bits > 0 && bits <= 8;
        bulbs = isKnown ? sign.bulbs.size() * 8 / sign.bitsPerBulb : 0;
    }
    int MaxLevel() const { return (1 << bits) - 1; }
};

// One colour after the other, red first, with a byte for each lamp.
std::vector<uint8_t> LevelsOf(const Format& format, std::span<const std::byte> from) {
    std::vector<uint8_t> levels(format.colours * format.bulbs);
    for (size_t colour = 0; colour < format.colours; ++colour) {
        uint8_t* to = &levels[colour * format.bulbs];
        // 24-bit pixels lie blue, green, red in memory; 16-bit ones have red in bits 10 to 14 and
        // blue in the lowest five.
        for (size_t i = 0; format.isPacked && i < format.bulbs; ++i)
            to[i] = format.bits == 8 ? uint8_t(from[i * 3 + 2 - colour])
                                     : uint8_t(platform::Load16(&from[i * 2]) >> (10 - 5 * colour) & 31);
        for (size_t i = 0; !format.isPacked && i < format.bulbs / 8; ++i) {
            uint64_t eight = 0;
            for (size_t bit = 0; bit < format.bits; ++bit) {
                const auto plane = from.subspan((colour * format.bits + bit) * format.bulbs / 8);
                // Copies the plane's byte eight times and keeps a different bit in each copy, bit
                // 7 in the lowest. Adding 0x7F carries any kept bit to the top of its own byte
                // without overflowing it. 0xA0 lights lamps 0 and 2.
                const uint64_t lit = uint64_t(plane[i]) * kEachByte & 0x0102040810204080;
                eight |= ((lit + 0x7F7F7F7F7F7F7F7F) >> 7 & kEachByte) << bit;
            }
            platform::Store64(to + i * 8, eight);
        }
    }
    return levels;
}

void SetLevels(const Format& format, const std::vector<uint8_t>& levels, std::span<std::byte> to) {
    for (size_t colour = 0; colour < format.colours; ++colour) {
        const uint8_t* from = &levels[colour * format.bulbs];
        for (size_t i = 0; format.isPacked && i < format.bulbs; ++i) {
            if (format.bits == 8) {
                to[i * 3 + 2 - colour] = std::byte{from[i]};
                continue;
            }
            const size_t shift = 10 - 5 * colour;
            // Keeps the other two colours and bit 15. The new level must not exceed 31, or it
            // would spill into its neighbour.
            const int others = platform::Load16(&to[i * 2]) & ~(31 << shift);
            platform::Store16(&to[i * 2], static_cast<uint16_t>(others | from[i] << shift));
        }
        for (size_t bit = 0; !format.isPacked && bit < format.bits; ++bit) {
            const auto plane = to.subspan((colour * format.bits + bit) * format.bulbs / 8);
            for (size_t i = 0; i < format.bulbs / 8; ++i) {
                const uint64_t lit = platform::Load64(from + i * 8) >> bit & kEachByte;
                // The reverse of the spreading in LevelsOf: the product gathers the lowest bits of
                // eight bytes in its top byte, the lowest byte's becoming bit 7.
                plane[i] = static_cast<std::byte>(lit * 0x8040201008040201 >> 56);
            }
        }
    }
}

}  // namespace

// A step of correction is 1/255 of the light that a lamp would have, as those who measure signs count on.
void Lamps::Prepare(const SignPicture& sign, std::span<const Correction> corrections) {
    m_gains.clear();
    const Format format(sign);
    if (format.bulbs == 0) return;
    std::vector<uint8_t> steps(format.colours * format.bulbs);
    for (const auto& [component, bulbs] : corrections) {
        // Corrections of another size, or for signs that are not RGB, are passed over.
        if (bulbs.size() != sign.bulbs.size() || KindOf(sign.colour) != BulbKind::RGB) continue;
        const std::vector<uint8_t> levels = LevelsOf(format, bulbs);
        for (size_t i = 0; i < steps.size(); ++i)
            steps[i] |= levels[i] << (8 - format.bits) >> std::countl_zero(component) & component;
    }
    // Leaves the gains empty, so that Shine has nothing to do.
    if (m_weak.empty() && std::ranges::all_of(steps, [](uint8_t step) { return step == 0; })) return;

    std::vector<uint8_t> light(steps.size(), kFull);
    for (const WeakLamps& weak : m_weak) {
        const uint32_t left[] = {weak.red, weak.green, weak.blue};
        const uint32_t rows = std::min(weak.row + weak.rows, sign.rows);
        const uint32_t columns = std::min(weak.column + weak.columns, sign.columns);
        for (size_t colour = 0; colour < format.colours; ++colour)
            for (uint32_t row = weak.row; row < rows; ++row)
                for (uint32_t column = weak.column; column < columns; ++column)
                    light[colour * format.bulbs + size_t{row} * sign.columns + column] =
                        static_cast<uint8_t>(std::min<uint32_t>(left[colour], kFull));
    }
    m_gains.resize(steps.size());
    for (size_t i = 0; i < steps.size(); ++i) {
        // The step is signed, so the factor is 127 to 382 and the product stays below 2^32. Full
        // light with a step of -51 gives 16384 * 204 / 255, rounded to 13107.
        const uint32_t product = kUnchanged * light[i] * static_cast<uint32_t>(kFull + int8_t(steps[i]));
        m_gains[i] = static_cast<uint16_t>((product + kFull * kFull / 2) / (kFull * kFull));
    }
}

void Lamps::Shine(SignPicture& picture) const {
    const Format format(picture);
    // A picture with a different number of levels than the prepared sign stays as it is.
    if (m_gains.empty() || m_gains.size() != format.colours * format.bulbs) return;
    std::vector<uint8_t> levels = LevelsOf(format, picture.bulbs);
    for (size_t i = 0; i < levels.size(); ++i) {
        // Rounds to the nearest level: 200 with a gain of 13107 becomes 160. Gains above 1.0 can
        // pass the top level, hence the limit below.
        const uint32_t level = (levels[i] * m_gains[i] + kUnchanged / 2) >> kGainBits;
        levels[i] = static_cast<uint8_t>(std::min<uint32_t>(level, format.MaxLevel()));
    }
    SetLevels(format, levels, picture.bulbs);
}
