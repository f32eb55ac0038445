// Letters of five and of seven rows, drawn dot by dot: smaller than any outline can be read.
#pragma once

#include <array>
#include <cstdint>

namespace platform {

using DotLetter = std::array<uint8_t, 8>;  // rows from the top, the leftmost dot is bit 7

// Any character of the code page; those without a drawing are shown by one that is like them.
const DotLetter& FiveRowLetter(uint8_t c);   // the sixth row is for descenders
const DotLetter& SevenRowLetter(uint8_t c);  // the eighth is for cedillas alone

}  // namespace platform
