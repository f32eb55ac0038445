// What the video unit of a sign is set to, as a person sees and changes it. The sign service has it from the unit, and
// sends what changes.
#pragma once

#include <array>
#include <bitset>
#include <cstdint>
#include <string>

#include "libs/facades/sign_service.h"

namespace video {

// In the order in which they are sent. Each is sent as a whole.
enum Setting {
    kFormat,  // tag_LX_RAVEX_VIDEO_FMT
    kViewableArea,
    kInput,   // tag_LX_RAVEX_INPUT
    kSource,  // tag_LX_RAVEX_SOURCE
    kWindow,
    kBrightness,
    kContrast,
    kHue,
    kSaturation,
    kKeyLevels,
    kGamma,       // corrected or not, the gamma in tenths, the black level
    kVideoModes,  // frame mode, de-interlace mode
    kBlueOnly,
    kLineWidth,
    kFrameDelay,
    kTimeConstMode,  // 'T' or 'V'
    kVerticalFilter,
    kHorizontalFilter,
    kSettingCount
};
using Settings = std::bitset<kSettingCount>;

// How the four numbers of areas are meant.
enum { kTop, kLeft, kHeight, kWidth, kBottom = kHeight, kRight = kWidth };

struct UnitSettings {
    using Numbers = std::array<int32_t, 4>;
    static constexpr int32_t kUnknown = -1;  // the unit has not told, and may not have it

    UnitSettings();

    Numbers& operator[](Setting setting) { return numbers[setting]; }
    const Numbers& operator[](Setting setting) const { return numbers[setting]; }

    std::array<Numbers, kSettingCount> numbers;
    bool hasWindowArea = false;  // its window has a height and a width in place of a bottom and a right end
};

inline constexpr int kMostRows = 768, kMostColumns = 1024;  // of the viewable area

UnitSettings ReadUnit(CLxCmnSS& signs, const std::string& sign, tag_LX_SIGN_COLOR color);

// Gives those that the unit has not taken, and adds a line to `failures` for each reason.
Settings SendToUnit(CLxCmnSS& signs, const std::string& sign, const UnitSettings& unit, Settings wanted,
                    std::string& failures);

// Changes what has a value that suits most signs, as the viewable area: nearly all of the video picture, in the
// proportions of the sign.
void SetDefaults(UnitSettings& unit, int32_t rows, int32_t columns);

}  // namespace video
