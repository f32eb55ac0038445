// The demonstration as a sequence: its pictures with the effects by which they come, stay and go.
#pragma once

#include <string>
#include <string_view>

#include "common/sign_types.h"

namespace demo {

inline constexpr tag_LX_SIGN_COLOR kDemoColor = LX_RGB16MB;
inline constexpr tag_LX_PIXEL_TECH kDemoPixelTech = LX_LED;

// Where it lies among the sequences of the data folder.
std::string DemoSequencePath(std::string_view dataPath);

// Draws it anew, whatever was there. Gives what went wrong, or an empty text.
std::string WriteDemoSequence(const std::string& path);

}  // namespace demo
