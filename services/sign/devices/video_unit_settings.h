// What a video unit can be set to, as commands and as it tells itself.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "common/video_link.h"
#include "services/sign/sign_config.h"

namespace signservice {

// As the unit was last told, or told itself; -1 where it is not known.
struct VideoUnitSettings {
    using Value = int32_t;
    using Area = std::array<Value, 4>;

    Value format = LX_RAVEX_AUTO;
    Value input = LX_RAVEX_COMP1;
    Value source = LX_RAVEX_OVERLAYED;
    Area viewableArea{0, 0, 120, 320};
    Area windowArea{-1, -1, -1, -1};
    Area window{-1, -1, -1, -1};
    Value brightness = 0;
    Value contrast = 0;
    Value hue = 0;
    Value saturation = 0;
    Area keyLevels{};  // in levels of the sign's bulbs
    Value gammaCorrection = 1;
    Value gammaTenths = -1;
    Value blackLevel = -1;
    char timeConstMode = 'V';
    char blueOnlyMode = -1;
    Value frameMode = -1;
    Value deintMode = -1;
    Value frameDelay = -1;
    Value lineWidth = -1;
    std::array<Value, 2> colorCorrection{-1, -1};
    Value verticalFilter = -1;
    Value horizontalFilter = -1;
};

// How commands name formats, inputs and sources, by their value.
inline constexpr std::string_view kVideoFormatLetters = "ANPS";
inline constexpr std::string_view kVideoSourceLetters = "VIWO";
inline constexpr std::array<int, 9> kVideoInputNumbers = {1, 2, 3, 11, 12, 4, 21, 31, 41};

// Enough for the unit's answer to a setting, after the repeated command.
inline constexpr size_t kAnswerRoom = 32;

// Takes over what is in the unit's configuration text. What is missing stays.
void ReadVideoUnitSettings(std::string_view text, tag_LX_SIGN_COLOR color, VideoUnitSettings& settings);

// Whether the unit knows the sign. What the text leaves out is right, except for the size.
bool IsVideoUnitConfigured(std::string_view text, const SignConfig& sign);

// The commands that tell the unit about its sign, in their order.
struct VideoUnitCommand {
    std::string text;
    bool isNeeded = true;  // its failure counts
    size_t answerRoom = kAnswerRoom;
};
std::vector<VideoUnitCommand> VideoUnitConfiguration(const SignConfig& sign);

}  // namespace signservice
