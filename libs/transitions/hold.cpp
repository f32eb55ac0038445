#include <bit>
#include <cstring>

#include "common/bulb_layout.h"
#include "libs/transitions/bulb_blocks.h"
#include "libs/transitions/effects.h"
#include "libs/transitions/render.h"
#include "platform/base/bytes.h"

namespace {

// Eight times eight bulbs with one of each eight picked at random: always the same ones for a step and a place, so that
// all planes of a picture agree.
uint64_t Sparks(uint32_t step, int row, size_t column) {
    uint64_t random = (uint64_t{step} << 32 | static_cast<uint64_t>(row) << 16 | column) * 0x9E3779B97F4A7C15;
    random = (random ^ random >> 30) * 0xBF58476D1CE4E5B9;
    random ^= random >> 31;

    constexpr uint64_t kEachByte = 0x0101010101010101;
    uint64_t sparks = kEachByte;
    for (int shift = 1; shift <= 4; shift *= 2, random >>= 1) {
        const uint64_t moved = (random & kEachByte) * 0xFF;
        sparks = (sparks & ~moved) | (sparks << shift & moved);
    }
    return sparks;
}

// One bulb in eight goes dark.
void Twinkle(const PictureLayout& layout, uint32_t step, uint8_t* output) {
    for (int y = 0; y < layout.height; ++y, output += layout.rowBytes) {
        for (int x = 0; x < layout.width; x += 64) {
            uint8_t sparks[8];
            platform::Store64(sparks, Sparks(step, y, static_cast<size_t>(x)));
            for (int i = 0; i < 8 && x + 8 * i < layout.width; ++i) {
                if (layout.bits == 1)
                    output[x / 8 + i] &= static_cast<uint8_t>(~sparks[i]);
                else if (const int bulb = x + 8 * i + std::countl_zero(sparks[i]); bulb < layout.width)
                    std::memset(output + bulb * layout.bits / 8, 0, static_cast<size_t>(layout.bits / 8));
            }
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

    const auto isDot = [&](int at, int first) { return (at - first + 8 * period) % period < dot; };
    const auto row = [&](int y, int first) {
        FillBlock(layout, output, {0, y, layout.width, dot}, false);
        for (int x = (first + 8 * period) % period; x < layout.width; x += period)
            FillBlock(layout, output, {x, y, dot, dot}, true);
    };
    row(0, clockwise ? run : 3 * dot - run);
    for (int y = dot; y < bottom; ++y) {
        const int up = -run, down = run + dot;
        FillBlock(layout, output, {0, y, dot, 1}, isDot(y, clockwise ? up : down));
        FillBlock(layout, output, {right, y, dot, 1}, isDot(y, clockwise ? down : up));
    }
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
