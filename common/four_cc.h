// Four characters that name a kind of chunk in files, in the order in which they stand there.
#pragma once

#include <cstdint>

constexpr uint32_t FourCC(const char (&text)[5]) {
    uint32_t value = 0;
    for (int i = 3; i >= 0; --i) value = value << 8 | static_cast<uint8_t>(text[i]);
    return value;
}
