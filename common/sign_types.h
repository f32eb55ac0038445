// Enumerations and name tables that nearly every program shares. Values are stored in files and sent in calls.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

// The colour format of a sign: how many bits a bulb has and what they mean.
enum tag_LX_SIGN_COLOR : int32_t {
    LX_MONO1 = 0,
    LX_QUAD16 = 1,
    LX_TRI3 = 2,
    LX_QUAD256 = 3,
    LX_MONO4 = 4,
    LX_QUAD64K = 5,
    LX_MONO16 = 6,
    LX_TRI256 = 7,
    LX_QUAD16M = 8,
    LX_RGB64 = 9,
    LX_RGB4K = 10,
    LX_RGB16M = 11,
    LX_MONO64 = 12,
    LX_RGB32KB = 13,  // packed pixels of 16 bits
    LX_RGB16MB = 14,  // packed pixels of 24 bits
    LX_NO_COLOR = 15,
};

enum tag_LX_PIXEL_TECH : int32_t { LX_INCANDESCENT = 1, LX_REFLECTIVE = 2, LX_LED = 3 };

// How a sequence plays, numbered alike in settings, calls and commands; 0 asks for nothing.
enum tag_LX_PLAY_SEQ_MODE : int32_t {
    LX_PLAY_NONE = 0,
    LX_PLAY_CONTINUOUS = 1,
    LX_PLAY_SINGLE_STEP = 2,
    LX_PLAY_SEL_FRAME = 3,
    LX_PLAY_NUM_TIMES = 4,
    LX_PLAY_STOP = 5,
    LX_PLAY_BLANK = 6,
    LX_PLAY_VIDEO = 7,
    LX_PLAY_FRAME = 8,
    LX_PLAY_NEXT = 9,
    LX_PLAY_CAL = 10,
};

// What decides how bright a sign is.
enum tag_LX_SIGN_DIM_MODE : int32_t {
    LX_DIM_MANUAL_DIM = 0,
    LX_DIM_MANUAL_BRIGHT = 1,
    LX_DIM_PHOTOCELL = 2,
    LX_DIM_REMOTE_PHOTOCELL = 3,
    LX_DIM_SCHEDULED = 4,
    LX_DIM_MANUAL_LEVEL = 5,  // 0 to 255, given with it
};

// How the outputs of a controller card share a sign's picture.
enum tag_LX_OUTPUT_ORIENTATION : int32_t {
    LX_OUTPUTS_VERTICAL = 0,    // one below another
    LX_OUTPUTS_HORIZONTAL = 1,  // side by side
    LX_OUTPUTS_QUAD = 2,        // four, two above two
};

// The compression level of a sequence file.
enum tag_LX_COMPRESS_TYPE : int32_t { LX_COMPRESS_OFF = 0, LX_COMPRESS_LOSSLESS = 10, LX_COMPRESS_LOSSY = 30 };

// How one picture is stored.
enum tag_LX_BULB_COMPRESS_TYPE : int32_t {
    LX_BULB_RAW = 0,
    LX_BULB_RLE = 1,
    LX_BULB_TOP4 = 2,
    LX_BULB_TOP2 = 3,
    LX_BULB_TOP1 = 4,
    LX_BULB_RLE_WORD = 5,
    LX_BULB_CINEPAK = 6,
    LX_BULB_RGB24 = 7,
    LX_BULB_XOR_RLE = 8,
};

// Name tables, indexed by value; an empty text stands where there is no name and ends a table.
inline constexpr std::array<const char*, 16> kSignColorNames = {
    "Mono1",   "Quad16", "Tri3",  "Quad256", "Mono4",  "Quad64K", "Mono16",  "Tri256",
    "Quad16M", "RGB64",  "RGB4K", "RGB16M",  "Mono64", "RGB32KB", "RGB16MB", ""};
inline constexpr std::array<const char*, 16> kSignColorTitles = {"Monochrome",
                                                                 "Quad Color",
                                                                 "Tri Color (RG LED)",
                                                                 "Quad Color 256 Shades",
                                                                 "Monochrome 4 Shades",
                                                                 "Quad Color 65,000 Shades",
                                                                 "Monochrome 16 Shades",
                                                                 "Tri color (RG LED) 256 Shades",
                                                                 "Quad Color 16 Million Shades",
                                                                 "RGB LED 64 Shades",
                                                                 "RGB LED 4096 Shades",
                                                                 "RGB LED 16 Million Shades",
                                                                 "Monochrome 64 Shades",
                                                                 "RGB LED 32,768 Shades (DIB)",
                                                                 "RGB LED 16 Million Shades (DIB)",
                                                                 ""};
inline constexpr std::array<const char*, 5> kPixelTechNames = {"", "Incandescent", "Reflective", "LED", ""};
inline constexpr std::array<const char*, 5> kPixelTechShortNames = {"", "Incand", "Reflect", "LED", ""};
inline constexpr std::array<const char*, 5> kPixelTechLetters = {"", "I", "R", "L", ""};
inline constexpr std::array<const char*, 12> kPlayModeNames = {"",           "Continuous", "Single Step", "Sel Frame",
                                                               "Num Times",  "Play Stop",  "Play Blank",  "Play Video",
                                                               "Play Frame", "Play Next",  "Play Cal",    ""};
inline constexpr std::array<const char*, 4> kPageTypeNames = {"Quick Display", "Scripting", "Interface", ""};

// The preview of a sign is a sign of its own, named like it with this before.
inline constexpr std::string_view kPreviewPrefix = "_PREVIEW_";

// The letters of the dimming modes in commands and settings, indexed by value.
inline constexpr std::string_view kDimModeLetters = "DBPRSM";

// Numbers from files and calls: a value outside the range counts as the first one.
constexpr tag_LX_SIGN_COLOR ToSignColor(int64_t value) {
    return value >= 0 && value <= 15 ? static_cast<tag_LX_SIGN_COLOR>(value) : LX_MONO1;
}
constexpr tag_LX_PIXEL_TECH ToPixelTech(int64_t value) {
    return value >= 1 && value <= 3 ? static_cast<tag_LX_PIXEL_TECH>(value) : LX_INCANDESCENT;
}
