// Puts a part of one sign's picture onto another sign's.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "common/sign_types.h"

struct SignSize {
    uint32_t rows = 0;
    uint32_t columns = 0;
    tag_LX_SIGN_COLOR color = LX_MONO1;
};

// Row and column, from 0, may lie outside; what does not overlap is left out.
void MergeWindow(std::span<std::byte> picture, const SignSize& size, std::span<const std::byte> source,
                 const SignSize& sourceSize, int32_t row, int32_t column);
