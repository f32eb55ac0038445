// For tests: bulbs and pictures read one by one, as slowly and plainly as the layout can be told.
#pragma once

#include <cstdlib>
#include <ostream>
#include <vector>

#include "common/bulb_layout.h"
#include "libs/bulbconv/bulbconv.h"

// The plus turns the bytes into int; a stream would write a uint8_t as a character.
inline std::ostream& operator<<(std::ostream& out, const SLxBulbValue& value) {
    return out << "red " << +value.red << " green " << +value.green << " blue " << +value.blue << " white "
               << +value.white;
}
namespace platform {
// It stands in the namespace of Color, because that is where test output looks for it.
inline std::ostream& operator<<(std::ostream& out, const Color& color) {
    return out << "red " << +color.red << " green " << +color.green << " blue " << +color.blue;
}
}  // namespace platform

// The order of the members matters: the default size of `bytes` is worked out from the three
// before it, so it is enough to give rows, columns and colour.
struct TestBulbs {
    uint32_t rows, columns;
    tag_LX_SIGN_COLOR color;
    std::vector<uint8_t> bytes = std::vector<uint8_t>(BulbBytes(rows, columns, color));

    void Randomize() {
        for (uint8_t& byte : bytes) byte = static_cast<uint8_t>(std::rand());
    }

    // Single-coloured bulbs have their level in `red`.
    SLxBulbValue At(uint32_t row, uint32_t column) const {
        if (color == LX_RGB16MB) {
            const uint8_t* at = &bytes[row * PackedRowBytes(columns, 24) + column * 3];
            return {at[0], at[1], at[2], 0};
        }
        if (color == LX_RGB32KB) {
            const uint8_t* at = &bytes[row * PackedRowBytes(columns, 16) + column * 2];
            // The low byte comes first, and each component has 5 bits, the first field the lowest.
            // Bytes 0x41 and 0x0C make 3137, which is 1 + 2 * 32 + 3 * 1024, so the fields are 1,
            // 2 and 3. The top bit is ignored.
            const int word = at[0] + at[1] * 256;
            return {Bits(word % 32), Bits(word / 32 % 32), Bits(word / 1024 % 32), 0};
        }
        // Puts a level together from consecutive planes, the first of which has the lowest bit: a
        // bulb lit in the first and third of four planes has level 1 + 4 = 5.
        auto level = [&](uint32_t firstPlane, uint32_t planes) {
            int sum = 0;
            for (uint32_t plane = 0; plane < planes; ++plane) {
                const size_t at = (firstPlane + plane) * PlaneBytes(rows, columns) + row * PlaneRowBytes(columns);
                // The leftmost bulb is the highest bit of its byte: column 10 is in byte 1, at bit
                // 7 - 2 = 5.
                sum += (bytes[at + column / 8] >> (7 - column % 8) & 1) << plane;
            }
            return Bits(sum);
        };
        // The lowest planes belong to the third field, the next to the second, and the highest to
        // the first. With LX_RGB64 these are planes 0 and 1, 2 and 3, 4 and 5. A format without a
        // case of its own gives all its planes to the third field as one level.
        switch (color) {
            case LX_TRI3:
                return {0, level(1, 1), level(0, 1), 0};
            case LX_TRI256:
                return {0, level(4, 4), level(0, 4), 0};
            case LX_RGB64:
                return {level(4, 2), level(2, 2), level(0, 2), 0};
            case LX_RGB4K:
                return {level(8, 4), level(4, 4), level(0, 4), 0};
            case LX_RGB16M:
                return {level(16, 8), level(8, 8), level(0, 8), 0};
            default:
                return {0, 0, level(0, PlanesOf(color)), 0};
        }
    }

private:
    static uint8_t Bits(int value) { return static_cast<uint8_t>(value); }
};

// At reads LX_RGB32KB and LX_RGB16MB as packed pixels and the others plane by plane, so a test
// that goes through this list covers both layouts.
constexpr tag_LX_SIGN_COLOR kAllFormats[] = {LX_MONO1,   LX_QUAD16, LX_TRI3,   LX_QUAD256, LX_MONO4,
                                             LX_QUAD64K, LX_MONO16, LX_TRI256, LX_QUAD16M, LX_RGB64,
                                             LX_RGB4K,   LX_RGB16M, LX_MONO64, LX_RGB32KB, LX_RGB16MB};
