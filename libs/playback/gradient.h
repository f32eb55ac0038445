// The pictures that Gradient Transitions follow.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

std::string GradientPath(std::string_view dataPath, std::string_view name);  // "<dataPath>\Transitions\<name>.bmp"

// A grey level for each bulb, top row first, of that picture brought to the sign's size. Empty when it cannot be read:
// the frame then comes at once.
std::vector<uint8_t> LoadGradient(std::string_view dataPath, std::string_view name, uint32_t rows, uint32_t columns);
