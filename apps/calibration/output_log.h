// What the program did, for the list at its bottom and the file beside it.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "libs/bulbdraw/bulb_picture.h"
#include "libs/datafile/calibration_file.h"

namespace calibration {

enum class LogType { File, Area, Sign, Import };

// The bit of CLxCalOutputSettings::types that shows it.
constexpr uint32_t BitOf(LogType type) {
    constexpr uint32_t bits[] = {1, 4, 8, 2};
    return bits[static_cast<int>(type)];
}

using Log = std::function<void(LogType type, bool isWell, const std::string& text)>;

// "Offset pixel data at row=1, col=9, (8 x 8) -- data : R=1, G=0, B=0"
std::string DescribeChange(const char* what, const BulbRect& area, PixelCorrection value);
std::string DescribeArea(const BulbRect& area);  // "row=1, col=9, (8 x 8)", height first

}  // namespace calibration
