// The characters of a font in one size, drawn when they are first asked for and kept.
#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "platform/picture/font.h"

namespace platform {

struct Glyph {
    int x = 0;  // of its picture, from the pen
    int y = 0;  // from the top of the cell
    int advance = 0;
    int width = 0;
    int height = 0;
    ptrdiff_t stride = 0;
    std::vector<uint8_t> rows;  // bits, or coverage from 0 to 255

    ConstPixels Picture(int bits) const { return {rows.data(), stride, width, height, bits}; }
};

// Any number of threads may ask.
class Strike {
public:
    virtual ~Strike() = default;

    const FontMetrics& Metrics() const { return m_metrics; }
    const Glyph& Sharp(char c) { return Get(m_sharp, c, false); }
    const Glyph& Smooth(char c) { return Get(m_smooth, c, true); }

protected:
    explicit Strike(const FontMetrics& metrics) : m_metrics(metrics) {}

private:
    struct Slot {
        std::once_flag drawn;
        Glyph glyph;
    };
    using Slots = std::array<Slot, 256>;

    const Glyph& Get(Slots& slots, char c, bool smooth) {
        Slot& slot = slots[static_cast<uint8_t>(c)];
        std::call_once(slot.drawn, [&] { slot.glyph = Draw(static_cast<uint8_t>(c), smooth); });
        return slot.glyph;
    }
    virtual Glyph Draw(uint8_t c, bool smooth) const = 0;

    const FontMetrics m_metrics;
    Slots m_sharp, m_smooth;
};

struct OutlineFile {
    std::string path;
    long index = 0;           // of the font in the file
    bool isBoldened = false;  // it has no such style of its own
    bool isSlanted = false;
};

// Characters of an outline font, with height and width as in a font record. Where that gives no width, `stretch` does:
// columns for every 100 rows. Dots where nobody could read such small ones, and null when the file cannot be read now.
std::shared_ptr<Strike> OutlineStrike(const OutlineFile& file, int height, int width, int stretch);

// Characters drawn dot by dot, at least five rows high. `pitch` is the columns of each, or 0 for as many as it needs.
std::shared_ptr<Strike> DotStrike(int pitch, int height);

// The figures of a counter that turns: 48 to 247 are 0 to 9 with twenty steps from each to the next. All other
// characters are those of `letters`.
std::shared_ptr<Strike> OdometerStrike(std::shared_ptr<Strike> letters);

}  // namespace platform
