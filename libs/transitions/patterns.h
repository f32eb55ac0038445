// The bulbs that the pattern effects bring in, step by step. Steps add up: a bulb stays once it has come.
#pragma once

#include <cstdint>

#include "libs/transitions/effects.h"

// Cells of 8 x 8, a byte for each row, the top one first; the leftmost bulb is the highest bit.
inline constexpr uint64_t kCoalescePatterns[] = {
    0x0210084001048020, 0x0102802008104004, 0x2004018020800840, 0x8008400104080110,
    0x0420040880200480, 0x0801100402401002, 0x4080021040022008, 0x1040200210010201,
};
inline constexpr uint64_t kSmallDiamondPatterns[] = {
    0x0000001818000000, 0x0000183C3C180000, 0x00183C7E7E3C1800, 0x183C7EFFFF7E3C18,
    0x3C7EFFFFFFFF7E3C, 0x7EFFFFFFFFFFFF7E, 0xFFFFFFFFFFFFFFFF,
};
inline constexpr uint64_t kSpiralPatterns[] = {
    0x0000000030300000, 0x000000003C3C0000, 0x00000C0C3C3C0000, 0x00003C3C3C3C0000,
    0x0000FCFC3C3C0000, 0x0000FCFCFCFC0000, 0x0000FCFCFCFCC0C0, 0x0000FCFCFCFCF0F0,
    0x0000FCFCFCFCFCFC, 0x0000FCFCFCFCFFFF, 0x0000FCFCFFFFFFFF, 0x0000FFFFFFFFFFFF,
    0x0303FFFFFFFFFFFF, 0x0F0FFFFFFFFFFFFF, 0x3F3FFFFFFFFFFFFF, 0xFFFFFFFFFFFFFFFF,
};
inline constexpr uint64_t kZigzagPatterns[] = {
    0x000000000000C0C0, 0x000000000000F0F0, 0x000000000000FCFC, 0x000000000000FFFF,
    0x000000000303FFFF, 0x000000000F0FFFFF, 0x000000003F3FFFFF, 0x00000000FFFFFFFF,
    0x0000C0C0FFFFFFFF, 0x0000F0F0FFFFFFFF, 0x0000FCFCFFFFFFFF, 0x0000FFFFFFFFFFFF,
    0x0303FFFFFFFFFFFF, 0x0F0FFFFFFFFFFFFF, 0x3F3FFFFFFFFFFFFF, 0xFFFFFFFFFFFFFFFF,
};
inline constexpr uint64_t kDiagonalPatterns[] = {
    0x0102040810204080, 0x03060C183060C081, 0x070E1C3870E0C183, 0x0F1E3C78F0E1C387,
    0x1F3E7CF8F1E3C78F, 0x3F7EFCF93F3F7EFC, 0x7FFEFDFBF7EFDFBF, 0xFFFFFFFFFFFFFFFF,
};

// Cells of 16 x 8.
inline constexpr uint16_t kLargeDiamondPatterns[][8] = {
    {0x0000, 0x0000, 0x0000, 0x03C0, 0x03C0, 0x0000, 0x0000, 0x0000},
    {0x0000, 0x0000, 0x03C0, 0x0FF0, 0x0FF0, 0x03C0, 0x0000, 0x0000},
    {0x0000, 0x03C0, 0x0FF0, 0x3FFC, 0x3FFC, 0x0FF0, 0x03C0, 0x0000},
    {0x03C0, 0x0FF0, 0x3FFC, 0xFFFF, 0xFFFF, 0x3FFC, 0x0FF0, 0x03C0},
    {0x0FF0, 0x3FFC, 0xFFFF, 0xFFFF, 0xFFFF, 0xFFFF, 0x3FFC, 0x0FF0},
    {0x3FFC, 0xFFFF, 0xFFFF, 0xFFFF, 0xFFFF, 0xFFFF, 0xFFFF, 0x3FFC},
    {0xFFFF, 0xFFFF, 0xFFFF, 0xFFFF, 0xFFFF, 0xFFFF, 0xFFFF, 0xFFFF},
};

// What a step of a pattern effect brings into a row (0 to 7), for 32 bulbs from the left.
constexpr uint32_t PatternRow(int32_t effect, uint32_t step, int row) {
    const auto repeat = [&](const uint64_t* patterns) {
        return static_cast<uint32_t>(patterns[step] >> (56 - 8 * row) & 0xFF) * 0x01010101;
    };
    switch (effect) {
        case kTransCoalesce:
            return repeat(kCoalescePatterns);
        case kTransKaleidoscopeLargeDiamond:
            return kLargeDiamondPatterns[step][row] * 0x00010001u;
        case kTransKaleidoscopeSmallDiamond:
            return repeat(kSmallDiamondPatterns);
        case kTransKaleidoscopeSpiral:
            return repeat(kSpiralPatterns);
        case kTransKaleidoscopeZigzag:
            return repeat(kZigzagPatterns);
        default:
            return repeat(kDiagonalPatterns);
    }
}
