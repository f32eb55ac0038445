// Pictures in data fields, whose names arrive as real-time data.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "common/bulb_layout.h"
#include "platform/picture/bitmap.h"

// The file that a name stands for: a whole path, or one below "<dataPath>\Bitmaps", ".bmp" unless it says otherwise.
// Empty for names that lead out of that folder.
std::string FieldPicturePath(std::string_view dataPath, std::string_view name);

struct FieldPictureSize {
    int width = 0;
    int height = 0;
    bool isStretched = false;  // else the picture's top left part is shown
};

// The bulbs of a part of a sign, beginning at an even row and column so that single-coloured bulbs keep their colours.
struct FieldPicture {
    platform::Rect area;           // that the picture takes on the sign
    platform::Rect part;           // of which there are bulbs
    std::vector<std::byte> bulbs;  // as of a sign of that size; none when there is no picture
};

// Without a size the picture has its own.
FieldPicture LoadFieldPicture(std::string_view path, platform::Point at, const std::optional<FieldPictureSize>& size,
                              const SignSize& sign);
