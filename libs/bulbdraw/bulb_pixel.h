// Single bulbs of a picture, read and written by row and column in every colour format.
#pragma once

#include <cstddef>
#include <cstdint>

#include "common/bulb_formats.h"
#include "common/bulb_layout.h"
#include "libs/bulbconv/bulbconv.h"

// A bulb's code is all its bits as one number: bit k lies in plane k, or in the packed pixel. Code 0 is dark in every
// format. Moving codes moves light; in quad formats its colour comes from the place where it lands.

// `position` is the bulb's QuadPosition; the other formats ignore it.
constexpr SLxBulbValue ValueOfCode(tag_LX_SIGN_COLOR color, uint32_t position, uint32_t code) {
    const uint32_t bits = LevelBits(color), most = MaxLevel(color);
    const auto level = [=](uint32_t place) { return static_cast<uint8_t>(code >> place * bits & most); };
    switch (KindOf(color)) {
        case BulbKind::Mono:
            return {0, 0, level(0), 0};
        case BulbKind::Quad: {
            const uint8_t lamp = level(0);
            return {position == 2 ? lamp : uint8_t{0}, position == 1 ? lamp : uint8_t{0},
                    position == 0 ? lamp : uint8_t{0}, position == 3 ? lamp : uint8_t{0}};
        }
        case BulbKind::Tri:
            return {0, level(1), level(0), 0};
        case BulbKind::RGB:
            return IsPacked(color) ? SLxBulbValue{level(0), level(1), level(2), 0}
                                   : SLxBulbValue{level(2), level(1), level(0), 0};
        default:
            return {};
    }
}

// Bits of a level that the format lacks are lost.
constexpr uint32_t CodeOfValue(tag_LX_SIGN_COLOR color, uint32_t position, const SLxBulbValue& value) {
    const uint32_t bits = LevelBits(color), most = MaxLevel(color);
    const auto at = [=](uint8_t level, uint32_t place) { return (level & most) << place * bits; };
    switch (KindOf(color)) {
        case BulbKind::Mono:
            return at(value.red, 0);
        case BulbKind::Quad:
            return at(position == 0   ? value.red
                      : position == 1 ? value.green
                      : position == 2 ? value.blue
                                      : value.white,
                      0);
        case BulbKind::Tri:
            return at(value.red, 0) | at(value.green, 1);
        case BulbKind::RGB:
            return at(value.green, 1) |
                   (IsPacked(color) ? at(value.blue, 0) | at(value.red, 2) : at(value.red, 0) | at(value.blue, 2));
        default:
            return 0;
    }
}

// What has to be known of a picture to find its bulbs. It travels through the clipboard as it lies here.
struct SLxBulbLayout {
    uint32_t planes = 0;       // of packed bulbs the bits of a pixel
    uint32_t planeStride = 0;  // bytes
    uint32_t rowStride = 0;    // bytes from row to row within a plane
    uint32_t rows = 0;
    uint32_t columns = 0;
    uint32_t quad = 0;  // 1 in quad formats
    uint32_t size = 0;  // bytes of the whole picture
    tag_LX_SIGN_COLOR color = LX_MONO1;

    SLxBulbLayout() = default;
    SLxBulbLayout(uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color);
    explicit SLxBulbLayout(const SignSize& sign) : SLxBulbLayout(sign.rows, sign.columns, sign.color) {}
    operator SignSize() const { return {rows, columns, color}; }

    // 0 when there is such a bulb, else 1. Values that cannot be read are all 0.
    int GetBulbPixel(uint32_t row, uint32_t column, const void* bulbs, SLxBulbValue& value) const;
    int SetBulbPixel(uint32_t row, uint32_t column, void* bulbs, const SLxBulbValue& value) const;

    bool operator==(const SLxBulbLayout&) const = default;
};
static_assert(sizeof(SLxBulbLayout) == 32);
