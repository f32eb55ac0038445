// Pictures and colours become bulbs of a sign, and bulbs become pictures again. common/bulb_layout.h tells how bulbs
// lie in memory.
//
// Every function may be called from any thread at any time: a conversion works on the colours that held when it began.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>

#include "common/sign_types.h"
#include "platform/picture/bitmap.h"

// The levels of one bulb; those that its format lacks are 0. Mono bulbs have their level in `red`.
struct SLxBulbValue {
    uint8_t blue = 0;
    uint8_t green = 0;
    uint8_t red = 0;
    uint8_t white = 0;

    bool operator==(const SLxBulbValue&) const = default;
};

// Quad formats group single-coloured bulbs in squares of four. This is a bulb's place in its square, by which all
// functions here that take a position tell its colour: 0 red, 1 green, 2 blue, 3 white.
constexpr uint32_t QuadPosition(uint32_t row, uint32_t column) {
    return (column & 1) * 2 + (row & 1);
}

// --- Bulbs to pictures

struct BulbDIBSize {
    size_t bytes = 0;   // of the pixels
    uint32_t bits = 0;  // of one pixel
};

// Of the picture that Bulb2DIB makes. Zeros when no sign has that size or format.
BulbDIBSize CalcBulbDIBSize(uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color);

enum BulbConversionResult : int {
    kBulbsConverted = 0,
    kTooFewBytes = 1,  // for the bulbs, or for the picture that is read
    kFormatUnknown = 2,
    kDIBBufferTooSmall = 3,
};

// Shows a frame of bulbs as a picture with the top row first, in this process's colours. Bitmap serves as its place:
//
//     platform::Bitmap picture(columns, rows, CalcBulbDIBSize(rows, columns, color).bits);
//     Bulb2DIB(bulbs, bulbBytes, rows, columns, color, picture.Info(), picture.Data(), picture.Size());
BulbConversionResult Bulb2DIB(const void* bulbs, size_t bulbBytes, uint32_t rows, uint32_t columns,
                              tag_LX_SIGN_COLOR color, platform::DibInfo& info, void* pixels, size_t pixelBytes);

// --- Pictures to bulbs

// How much darker each colour gets, in 64ths of the full range; negative is brighter. RGB formats ignore it.
struct BulbColorAdjustments {
    int32_t red = 0;
    int32_t green = 0;
    int32_t blue = 0;
    int32_t white = 0;

    bool operator==(const BulbColorAdjustments&) const = default;
};

// Finds for every pixel the bulbs that show its colour best. Takes uncompressed pictures of 1, 4, 8, 16 (5:5:5), 24 and
// 32 bits, either way up. The top left corner of the picture lands on that of the sign; what is left of the sign gets
// dark. In pictures of 1 bit a set bit is a lit bulb, whatever their colours.
// 0 when it was converted, else 1.
int ConvDIB2BulbEnh(const platform::DibInfo& info, const void* pixels, size_t pixelBytes, void* bulbs, size_t bulbBytes,
                    uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color,
                    const BulbColorAdjustments& adjustments = {});

// The way back from Bulb2DIB: pixels are entries of the colour table that it made, and become exactly the levels that
// they stand for. Whatever the sign of the height, the top row comes first. Rows that a smaller picture does not reach
// keep what they hold. Formats of three colours go through ConvDIB2BulbEnh, with all that it says.
BulbConversionResult DIB2Bulb(const platform::DibInfo& info, const void* pixels, size_t pixelBytes, void* bulbs,
                              size_t bulbBytes, uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color);

// --- Single bulbs
//
// A packed level is one number for all levels of a bulb. From the highest bits down:
//
//     mono, quad           the level of the bulb's own colour
//     Tri3, Tri256         red, green           1 and 4 bits each
//     RGB64, RGB32KB       red, green, blue     2 and 5 bits each
//     RGB4K                blue, green, red     4 bits each
//     RGB16M, RGB16MB      blue, green, red     8 bits each

// The colour that a bulb shows; none for an unknown format.
std::optional<platform::Color> GetRGBValue(tag_LX_SIGN_COLOR color, uint32_t position, uint32_t packedLevel);
std::optional<platform::Color> Bulb2RGB(tag_LX_SIGN_COLOR color, uint32_t position, SLxBulbValue value);

// The levels that show a colour best.
std::optional<uint32_t> GetColorLevel(tag_LX_SIGN_COLOR color, uint32_t position, platform::Color shown);
SLxBulbValue ConvRGB2Bulb(tag_LX_SIGN_COLOR color, platform::Color shown);

// The levels that show exactly this colour, 0 where there are none; none for an unknown format. Formats of more than 64
// colours take the nearest levels.
std::optional<SLxBulbValue> RGB2Bulb(tag_LX_SIGN_COLOR color, platform::Color shown);

// --- The colours of this process

// The colour in which pictures show lit mono bulbs; settings store the numbers.
enum BulbMonoColor : int32_t { kMonoWhite = 0, kMonoRed, kMonoGreen, kMonoBlue, kMonoYellow };

// To call before the first Bulb2DIB of a sign, and whenever the user picks another mono colour.
void SetupBulb2DibTable(tag_LX_SIGN_COLOR color, int32_t monoColor);

// What the bulbs of one level look like. Mono formats have white alone, repeated in the others.
struct BulbLevelColors {
    platform::Color red, green, blue, white;
};
void SetColorValues(uint8_t level, tag_LX_SIGN_COLOR color, const BulbLevelColors& colors);
std::optional<BulbLevelColors> GetColorValues(uint8_t level,
                                              tag_LX_SIGN_COLOR color);  // mono and quad formats have them
