// A sign while a person edits it: what its pages share, and the rules by which its values fit each other.
#pragma once

#include <array>
#include <optional>
#include <string>

#include "apps/shell/config/cards.h"
#include "libs/datafile/configuration.h"

namespace shell {

inline constexpr int kMostOutputs = 4;

// One output of the card: its part of the sign, and the pieces in which the card drives it.
struct OutputDraft {
    uint32_t rows = 0, columns = 0;  // 0 until they are chosen
    SignOutputSettings pieces;
    std::optional<SignOutputSettings> proposed = SignOutputSettings();  // the pieces, if nobody has changed them
    SignOutputSettings stored = {};
};

// Among how many outputs a sign is shared out, and how they lie.
struct OutputLayout {
    uint32_t count = 1;
    tag_LX_OUTPUT_ORIENTATION orientation = LX_OUTPUTS_VERTICAL;
    bool operator==(const OutputLayout&) const = default;
};

struct SignDraft {
    std::string name;
    SignSettings settings;
    SignSettings stored = {};
    bool isNew = false;
    bool hasUsualProtocol = true;  // which follows the size of the sign, like pieces that nobody has changed
    std::array<OutputDraft, kMostOutputs> outputs = {};
    std::optional<OutputLayout> layout = {};  // that the sizes of the outputs are for
};

// A sign that is new has no colours and pixels yet.
SignDraft ReadSign(std::string_view name);

inline constexpr tag_LX_SIGN_COLOR kNoColorYet{-1};
inline constexpr tag_LX_PIXEL_TECH kNoPixelsYet{0};

// Each brings the rest of the settings in line with what was chosen.
void FitSize(SignSettings& sign);
void FitDevice(SignSettings& sign);
void FitColor(SignSettings& sign);
void FitOutputCount(SignSettings& sign);
void FitOrientation(SignSettings& sign);

// Which protocols the card knows, from 1 to 3.
bool HasProtocol(const SignSettings& sign, uint32_t dodeType);

}  // namespace shell
