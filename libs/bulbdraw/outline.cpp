/*
 * Makes masks of one bit for each bulb and draws with them. LitBulbs marks what is lit,
 * WithOutline widens such a mask by laying moved copies over it, and CopyBulbRectTransparent
 * darkens the target under the result before it adds the source. Masks keep the size of the area,
 * so an outline is cut off at its edge.
 */
#include "libs/bulbdraw/outline.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "libs/bulbdraw/bulb_codes.h"
#include "platform/picture/raster.h"

namespace rop = platform::rop;
using platform::Bitmap;

namespace {

// The leftmost bulb is the highest bit of a byte, so 0xAA picks the left bulbs of the pairs and
// 0x55 the right ones. An upper 0x40 over a lower 0x00 gives 0xC0 in both rows. For an odd last
// row both pointers name the same row.
void LightSquares(const platform::Pixels& mask) {
    const auto bytes = static_cast<size_t>((mask.width + 7) / 8);
    for (int y = 0; y < mask.height; y += 2) {
        uint8_t* upper = mask.Row(y);
        uint8_t* lower = mask.Row(std::min(y + 1, mask.height - 1));
        for (size_t i = 0; i < bytes; ++i) {
            const int both = upper[i] | lower[i];
            upper[i] = lower[i] = static_cast<uint8_t>(both | (both & 0x55) << 1 | (both & 0xAA) >> 1);
        }
    }
}

void Stamp(Bitmap& to, const Bitmap& mask, int dx, int dy) {
    Blit(to, {dx, dy, mask.Width(), mask.Height()}, mask, {0, 0}, rop::S | rop::D);
}

// Adds what the mask covers when it is moved on by up to `steps` such steps. Each time as many as there are already.
void Trail(Bitmap& mask, int steps, int dx, int dy) {
    // Once `done` steps are covered, a copy moved by up to `done + 1` joins on without a gap. Five
    // steps take three stamps, by 1, 2 and 2.
    for (int done = 0; done < steps;) {
        const int more = std::min(done + 1, steps - done);
        // Stamped from a copy, as source and target would otherwise overlap.
        Stamp(mask, Bitmap(mask), more * dx, more * dy);
        done += more;
    }
}

}  // namespace

Bitmap LitBulbs(const ConstBulbView& picture, const BulbRect& area, bool bySquares) {
    if (area.IsEmpty()) return {};
    Bitmap mask(area.Width(), area.Height(), 1);
    if (IsPacked(picture.layout.color)) {
        std::vector<uint32_t> codes(static_cast<size_t>(area.Width()));
        for (int row = area.top; row < area.bottom; ++row) {
            ReadCodes(picture, static_cast<uint32_t>(row), static_cast<uint32_t>(area.left), codes);
            uint8_t* to = platform::Pixels(mask).Row(row - area.top);
            for (size_t i = 0; i < codes.size(); ++i)
                to[i / 8] = static_cast<uint8_t>(to[i / 8] | (codes[i] != 0) << (7 - i % 8));
        }
    } else {
        for (uint32_t i = 0; i < picture.layout.planes; ++i)
            Blit(mask, {0, 0, mask.Width(), mask.Height()}, picture.Layer(i), {area.left, area.top}, rop::S | rop::D);
    }
    if (bySquares) LightSquares(mask);
    return mask;
}

Bitmap WithOutline(const Bitmap& lit, int width, uint32_t direction) {
    if (direction == kOutlineAround) {  // a square is a row of bulbs, repeated in a column
        const auto grow = [width](Bitmap& mask, int size, int dx, int dy) {
            Bitmap backwards = mask;
            Trail(mask, std::min(width, size), dx, dy);
            Trail(backwards, std::min(width, size), -dx, -dy);
            Stamp(mask, backwards, 0, 0);
        };
        // With a width of 2 a single bulb first becomes a row of five, then a square of five by
        // five.
        Bitmap square = lit;
        grow(square, lit.Width(), 1, 0);
        grow(square, lit.Height(), 0, 1);
        return square;
    }
    if (direction > kShadowDownLeft) return lit;

    const int right = direction == kShadowUpRight || direction == kShadowDownRight ? 1 : -1;
    const int down = direction == kShadowDownRight || direction == kShadowDownLeft ? 1 : -1;
    Bitmap shadow = WithOutline(lit, 1, kOutlineAround);
    if (width < 1) return shadow;
    Bitmap band(lit.Width(), lit.Height(), 1);
    // Towards the lower right the offsets are (2,2), (2,1), (1,2), (2,0) and (0,2), a corner one
    // step beyond the rim. Trail then draws it out along the diagonal, so a width of 3 reaches the
    // offset 4.
    for (int i = 0; i < 3; ++i) {  // it is three bulbs wide
        Stamp(band, lit, right * 2, down * (2 - i));
        Stamp(band, lit, right * (2 - i), down * 2);
    }
    Trail(band, std::min(width - 1, std::max(lit.Width(), lit.Height())), right, down);
    Stamp(shadow, band, 0, 0);
    return shadow;
}

void CopyBulbRectTransparent(const ConstBulbView& from, const BulbRect& wanted, const MutableBulbView& to,
                             platform::Point at, int outlineWidth, bool bySquares) {
    const BulbRect area = Common(wanted, WholeOf(from.layout));
    // What is cut off at the source's edge moves the target too: a left of -3 with `at.x` 10 reads
    // from column 0 and lands at 13.
    const platform::Rect target{at.x + area.left - wanted.left, at.y + area.top - wanted.top, area.Width(),
                                area.Height()};
    const Bitmap covered = WithOutline(LitBulbs(from, area, bySquares), outlineWidth, kOutlineAround);
    if (covered.IsEmpty()) return;
    for (uint32_t i = 0; i < to.Layers(); ++i) {
        // Unlit bulbs of the source have nothing to add. Both steps need the source as it was.
        Bitmap source(area.Width(), area.Height(), to.Layer(i).bits);
        const platform::Rect all{0, 0, source.Width(), source.Height()};
        Blit(source, all, from.Layer(i), {area.left, area.top}, rop::S);
        // Darkening comes first because the mask also covers the lit bulbs themselves; the other
        // way round it would wipe what was added.
        Blit(to.Layer(i), target, covered, {0, 0}, rop::D & ~rop::S);
        Blit(to.Layer(i), target, source, {0, 0}, rop::S | rop::D);
    }
}
