// What the levels of a bulb mean in each colour format.
//
// The planes of a format are those of its colours one after another, red, green, blue; the lowest bit of a level comes
// first. A colour therefore has as many planes as its levels have bits.
#pragma once

#include <cstdint>

#include "common/sign_types.h"

enum class BulbKind {
    Mono,  // one colour for all bulbs
    Quad,  // one colour for each bulb, by its place in a square of four
    Tri,   // red and green in every bulb
    RGB,
    None,
};

constexpr BulbKind KindOf(tag_LX_SIGN_COLOR color) {
    switch (color) {
        case LX_MONO1:
        case LX_MONO4:
        case LX_MONO16:
        case LX_MONO64:
            return BulbKind::Mono;
        case LX_QUAD16:
        case LX_QUAD256:
        case LX_QUAD64K:
        case LX_QUAD16M:
            return BulbKind::Quad;
        case LX_TRI3:
        case LX_TRI256:
            return BulbKind::Tri;
        case LX_RGB64:
        case LX_RGB4K:
        case LX_RGB16M:
        case LX_RGB32KB:
        case LX_RGB16MB:
            return BulbKind::RGB;
        default:
            return BulbKind::None;
    }
}
constexpr bool IsKnown(tag_LX_SIGN_COLOR color) {
    return KindOf(color) != BulbKind::None;
}

// Bits of one level.
constexpr uint32_t LevelBits(tag_LX_SIGN_COLOR color) {
    constexpr uint8_t bits[] = {1, 1, 1, 2, 2, 4, 4, 4, 6, 2, 4, 8, 6, 5, 8, 0};
    return static_cast<uint32_t>(color) < 16 ? bits[color] : 1;
}
constexpr uint32_t MaxLevel(tag_LX_SIGN_COLOR color) {
    return (1u << LevelBits(color)) - 1;
}

// From a bulb to the next one of its kind, across and down.
constexpr int BulbStep(tag_LX_SIGN_COLOR color) {
    return KindOf(color) == BulbKind::Quad ? 2 : 1;
}

// Whether signs correct each lamp by values that they are sent.
constexpr bool HasCalibration(tag_LX_SIGN_COLOR color) {
    return KindOf(color) == BulbKind::RGB && LevelBits(color) > 2;
}

// Whether each bulb has colours of its own.
constexpr bool MixesColors(tag_LX_SIGN_COLOR color) {
    return KindOf(color) == BulbKind::Tri || KindOf(color) == BulbKind::RGB;
}
