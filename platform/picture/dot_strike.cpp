/*
 * Makes a strike from the dot letters, enlarged by whole numbers so that each dot stays a sharp
 * square. The height given at construction settles the letter table, the side of the squares and
 * the metrics; Draw then builds one glyph at a time from them.
 */
#include <algorithm>
#include <bit>

#include "platform/picture/dot_letters.h"
#include "platform/picture/strike.h"

namespace platform {
namespace {

// Up to six rows the five-row letters, up to eleven the seven-row ones, then these with each dot as a square.
class Dots : public Strike {
public:
    Dots(int pitch, int height)
        : Strike(MetricsFor(pitch, height)),
          m_letter(height < 7 ? FiveRowLetter : SevenRowLetter),
          m_pitch(pitch),
          m_side(Side(height)) {}

private:
    // From 12 on rounds height / 8: 12 to 19 give squares of 2, 20 gives 3.
    static int Side(int height) { return height < 12 ? 1 : (height + 4) / 8; }
    static FontMetrics MetricsFor(int pitch, int height) {
        const int side = Side(height);
        FontMetrics metrics;
        metrics.height = side > 1 ? 8 * side : std::clamp(height, 5, 8);
        metrics.ascent = height < 7 ? 5 : 7 * side;
        metrics.averageWidth = (pitch ? pitch : height < 7 ? 4 : 6) * side;
        return metrics;
    }

    Glyph Draw(uint8_t c, bool smooth) const override {
        const DotLetter letter = m_letter(c);
        const auto ink = [](const DotLetter& dots) {
            uint8_t columns = 0;
            for (uint8_t row : dots) columns |= row;
            return columns;
        };
        // Figures take the room of a zero, so that a clock stands still.
        const uint8_t columns = ink(c >= '0' && c <= '9' ? m_letter('0') : letter);
        // Bits 0x70 start at column 1 and are 8 - 4 - 1 = 3 wide. An empty letter counts as two
        // wide, so a space advances by three dots.
        const int first = columns ? std::countl_zero(columns) : 0;
        const int width = columns ? 8 - std::countr_zero(columns) - first : 2;

        Glyph glyph;
        glyph.advance = (m_pitch ? m_pitch : width + 1) * m_side;
        // With a fixed pitch the ink is centred in all columns but the last, which stays as a gap.
        // Otherwise it starts at the pen.
        glyph.x = (m_pitch ? (m_pitch - 1 - width) / 2 - first : -first) * m_side;
        if (!ink(letter)) return glyph;
        glyph.width = glyph.height = 8 * m_side;
        // Smooth glyphs take a byte for each pixel, others a bit, and 8 * m_side bits are m_side
        // bytes.
        glyph.stride = smooth ? glyph.width : m_side;
        glyph.rows.resize(static_cast<size_t>(glyph.stride * glyph.height));
        for (int y = 0; y < glyph.height; ++y) {
            for (int x = 0; x < glyph.width; ++x) {
                if (!(letter[static_cast<size_t>(y / m_side)] << x / m_side & 0x80)) continue;
                auto at = static_cast<size_t>(y * glyph.stride + (smooth ? x : x / 8));
                glyph.rows[at] |= static_cast<uint8_t>(smooth ? 0xFF : 0x80 >> x % 8);
            }
        }
        return glyph;
    }

    const DotLetter& (*m_letter)(uint8_t);
    const int m_pitch;
    const int m_side;  // of a dot's square
};

}  // namespace

std::shared_ptr<Strike> DotStrike(int pitch, int height) {
    return std::make_shared<Dots>(pitch, height);
}

}  // namespace platform
