/*
 * Draws figures that roll like those of a mileage counter, on top of the glyphs of another strike.
 * Character codes from kZero up to kEnd mean a figure and how far it has turned towards the next;
 * other codes show the plain letter. The constructor measures the window that holds the ink of all
 * ten figures, and Draw puts the parts of two figures that show in it together.
 */
#include <algorithm>

#include "platform/picture/strike.h"

namespace platform {
namespace {

// Code 48 + 20 * figure + step: 75 is 27 past zero, thus figure 1, turned by 7 of 20 steps towards
// 2.
constexpr int kZero = 48, kSteps = 20;  // from one figure to the next
constexpr int kEnd = kZero + 10 * kSteps;

// The ten figures stand below each other on a drum that turns upwards behind a window as high as they are.
class Odometer : public Strike {
public:
    // The base class is made before m_letters, so it reads the metrics before the pointer is moved
    // away.
    explicit Odometer(std::shared_ptr<Strike> letters) : Strike(letters->Metrics()), m_letters(std::move(letters)) {
        // Starts below any row, so that the first ink sets it. Without ink the height ends up 0.
        m_top = Metrics().height;
        int bottom = 0;
        for (char figure = '0'; figure <= '9'; ++figure) {
            const Glyph& glyph = m_letters->Sharp(figure);
            for (int row = 0; row < glyph.height; ++row) {
                const uint8_t* bits = glyph.rows.data() + row * glyph.stride;
                if (std::all_of(bits, bits + (glyph.width + 7) / 8, [](uint8_t some) { return some == 0; })) continue;
                m_top = std::min(m_top, glyph.y + row);
                bottom = std::max(bottom, glyph.y + row + 1);
            }
        }
        m_height = std::max(0, bottom - m_top);
    }

private:
    // How much of a pixel is ink; places count as those of glyphs do.
    static uint8_t Ink(const Glyph& glyph, int x, int y, bool smooth) {
        x -= glyph.x, y -= glyph.y;
        if (x < 0 || x >= glyph.width || y < 0 || y >= glyph.height) return 0;
        const uint8_t* row = glyph.rows.data() + y * glyph.stride;
        // A sharp pixel comes as 0x80 or 0, ready for Draw to shift to its place in the byte.
        return smooth ? row[x] : row[x / 8] << x % 8 & 0x80;
    }

    Glyph Draw(uint8_t c, bool smooth) const override {
        const auto letter = [&](int of) -> const Glyph& {
            return smooth ? m_letters->Smooth(static_cast<char>(of)) : m_letters->Sharp(static_cast<char>(of));
        };
        if (c < kZero || c >= kEnd) return letter(c);
        const int figure = (c - kZero) / kSteps, step = (c - kZero) % kSteps;
        const Glyph &leaving = letter('0' + figure), &coming = letter('0' + (figure + 1) % 10);
        if (step == 0) return leaving;

        Glyph glyph;
        // Wide enough for both figures, so that neither is cut at the sides.
        glyph.x = std::min(leaving.x, coming.x);
        glyph.y = m_top;
        glyph.advance = leaving.advance;
        glyph.width = std::max(leaving.x + leaving.width, coming.x + coming.width) - glyph.x;
        glyph.height = m_height;
        glyph.stride = smooth ? glyph.width : (glyph.width + 7) / 8;
        glyph.rows.resize(static_cast<size_t>(glyph.stride * glyph.height));
        // With a height of 16 the distance is 18. At step 10 the drum has turned 9 rows: rows 0 to
        // 6 show rows 9 to 15 of the leaving figure, rows 7 and 8 are the gap, and rows 9 to 15
        // show rows 0 to 6 of the coming one.
        const int distance = m_height + std::max(1, m_height / 8);  // between two figures
        const int turned = distance * step / kSteps;
        for (int y = 0; y < glyph.height; ++y) {
            const int place = y + turned;
            const Glyph& from = place < m_height ? leaving : coming;
            const int row = place < m_height ? place : place - distance;
            if (row < 0) continue;
            uint8_t* to = glyph.rows.data() + y * glyph.stride;
            for (int x = 0; x < glyph.width; ++x) {
                const uint8_t ink = Ink(from, glyph.x + x, m_top + row, smooth);
                if (smooth)
                    to[x] = ink;
                else
                    to[x / 8] |= ink >> x % 8;
            }
        }
        return glyph;
    }

    const std::shared_ptr<Strike> m_letters;
    int m_top = 0;  // of the window, from that of the cell
    int m_height = 0;
};

}  // namespace

std::shared_ptr<Strike> OdometerStrike(std::shared_ptr<Strike> letters) {
    return std::make_shared<Odometer>(std::move(letters));
}

}  // namespace platform
