/*
 * Draws one step of a hold effect: flashing, twinkling or a border of running dots. Each step is
 * computed from the held picture and the step number alone, so steps can be drawn in any order.
 * Bit planes go through the same drawing one after another with the same step, which keeps the
 * changes on the same bulbs; a packed picture goes through it once.
 */
#include <algorithm>
#include <array>
#include <bit>
#include <cstring>

#include "common/bulb_layout.h"
#include "libs/transitions/bulb_blocks.h"
#include "libs/transitions/effects.h"
#include "libs/transitions/render.h"

namespace {

// For every eight bulbs one picked at random.
constexpr size_t kLongestRow = kMaxColumns / 8;
// Twice the longest row, because a row may begin at any of the first kLongestRow sparks and still
// needs a full row from there.
constexpr auto kSparks = [] {
    std::array<uint8_t, 2 * kLongestRow> sparks{};
    uint32_t random = 1;
    for (uint8_t& spark : sparks) {
        random = random * 1664525 + 1013904223;
        // The top three bits pick the bulb, as the low bits of such a generator repeat soon. The
        // first number is 1015568748 with top bits 1, so the first spark is 0x02.
        spark = static_cast<uint8_t>(1 << (random >> 29));
    }
    return sparks;
}();

// One bulb in eight goes dark. Each row takes its sparks from another place, the same one in all planes of a picture.
void Twinkle(const PictureLayout& layout, uint32_t step, uint8_t* output) {
    const auto bulbBytes = static_cast<size_t>(layout.bits / 8);
    const auto width = static_cast<size_t>(layout.width);
    const size_t rowBytes = layout.rowBytes;
    for (uint32_t y = 0; y < static_cast<uint32_t>(layout.height); ++y, output += rowBytes) {
        // Only step and row go in, so all planes agree. Row numbers below 2048 keep the sums of
        // different steps apart.
        const uint32_t random = (step * 2048 + y) * 2654435769u;
        const uint8_t* sparks = &kSparks[(random ^ random >> 15) % kLongestRow];
        if (layout.bits == 1) {
            for (size_t i = 0; i < rowBytes; ++i) output[i] &= static_cast<uint8_t>(~sparks[i]);
            continue;
        }
        for (size_t x = 0; x < width; x += 8) {
            const size_t bulb = x + static_cast<size_t>(std::countl_zero(sparks[x / 8]));
            // Only the last eight can reach past the edge: in a row of 20, spark 0x02 at x = 16
            // means bulb 22.
            if (bulb >= width) break;
            uint8_t* const dark = output + bulb * bulbBytes;  // of two bytes or three
            dark[0] = dark[1] = dark[bulbBytes - 1] = 0;
        }
    }
}

// A dark border with dots that run around it, one dot's length a step and four dots' lengths apart.
void Bijou(const PictureLayout& layout, int dot, bool clockwise, uint32_t step, uint8_t* output) {
    const int period = 4 * dot;
    const int bottom = layout.height - dot;
    const int right = layout.width - dot;
    const int run = dot * static_cast<int>(step % 4);
    const int edge = dot * (layout.height % 4);
    // The single border of bit planes is one bulb late along the bottom.
    const int late = dot == 1 && layout.bits == 1;

    // Adds whole periods first, since % of a negative number is not positive: -1 with period 4
    // becomes 31 % 4 = 3.
    const auto place = [&](int first) { return (first + 8 * period) % period; };
    const auto column = [&](int x, int first) {
        FillBlock(layout, output, {x, 0, dot, layout.height}, false);
        for (int y = place(first); y < layout.height; y += period) FillBlock(layout, output, {x, y, dot, dot}, true);
    };
    const auto row = [&](int y, int first) {
        const RowPattern pattern(layout, std::rotr(dot == 1 ? 0x88888888 : 0xC0C0C0C0, place(first)));
        // Clipped to the sign: the bottom of a double border on one row lies at -1, and only row 0
        // is drawn.
        for (int end = std::min(y + dot, layout.height), at = std::max(y, 0); at < end; ++at)
            pattern.Light(output + static_cast<size_t>(at) * layout.rowBytes);
    };
    // The bottom comes last, so on a sign of one row its dots are the ones that remain. Clockwise,
    // offsets grow along the top and down the right side and shrink on the other two.
    column(0, clockwise ? -run : run + dot);
    column(right, clockwise ? run + dot : -run);
    row(0, clockwise ? run : 3 * dot - run);
    row(bottom, clockwise ? dot - edge - run + late : 2 * dot + edge + run - late);
}

void Draw(const PictureLayout& layout, int32_t hold, uint32_t step, const uint8_t* held, uint8_t* output) {
    const bool odd = step % 2 == 1;
    const size_t bytes = layout.Bytes();
    if (odd && (hold == kHoldFlashOff || hold == kHoldFlashOn)) {
        std::memset(output, hold == kHoldFlashOn ? 0xFF : 0, bytes);
        return;
    }
    if (odd && hold == kHoldFlashInvert) {
        for (size_t i = 0; i < bytes; ++i) output[i] = static_cast<uint8_t>(~held[i]);
        return;
    }
    // The effects below change this copy in place; a hold number that is none of them leaves the
    // picture as held.
    std::memcpy(output, held, bytes);
    if (hold == kHoldTwinkle) Twinkle(layout, step, output);
    if (hold == kHoldBijouCW || hold == kHoldBijouCCW) Bijou(layout, 1, hold == kHoldBijouCW, step, output);
    if (hold == kHoldBijouDblCW || hold == kHoldBijouDblCCW) Bijou(layout, 2, hold == kHoldBijouDblCW, step, output);
}

}  // namespace

void TransPlaneRenderHoldPlanes(uint32_t rows, uint32_t cols, uint32_t planes, int32_t hold, uint32_t step,
                                const void* held, void* output) {
    const PictureLayout layout = PictureLayout::Plane(rows, cols);
    for (size_t plane = 0; plane < planes; ++plane) {
        const size_t at = plane * PlaneBytes(rows, cols);
        Draw(layout, hold, step, static_cast<const uint8_t*>(held) + at, static_cast<uint8_t*>(output) + at);
    }
}

void TransGdiRenderHold(uint32_t rows, uint32_t cols, uint32_t bits, int32_t hold, uint32_t step, const void* held,
                        void* output) {
    Draw(PictureLayout::Packed(rows, cols, bits), hold, step, static_cast<const uint8_t*>(held),
         static_cast<uint8_t*>(output));
}
