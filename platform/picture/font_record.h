// A font as files, settings and calls carry it; font.h draws with it.
#pragma once

#include <cstdint>

namespace platform {

struct FontRecord {
    int32_t height = 0;  // in pixels: below 0 of the characters, above 0 of the cell, 0 a default size
    int32_t width = 0;   // of the average character; 0 is the natural one
    int32_t escapement = 0;
    int32_t orientation = 0;
    int32_t weight = 0;  // 400 normal, 700 bold
    uint8_t italic = 0;
    uint8_t underline = 0;
    uint8_t strikeOut = 0;
    uint8_t charSet = 0;
    uint8_t outputPrecision = 0;
    uint8_t clipPrecision = 0;
    uint8_t quality = 0;
    uint8_t pitchAndFamily = 0;
    char face[32] = {};  // without a zero at the end when it fills the field

    bool operator==(const FontRecord&) const = default;
};
static_assert(sizeof(FontRecord) == 60);

}  // namespace platform
