// Puts a part of one sign's picture onto another sign's.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "common/bulb_layout.h"

// Row and column, from 0, may lie outside; what does not overlap is left out.
void MergeWindow(std::span<std::byte> picture, const SignSize& size, std::span<const std::byte> source,
                 const SignSize& sourceSize, int32_t row, int32_t column);
