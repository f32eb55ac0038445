// Picture files, read and written in memory. The content decides the format, never a name.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/picture/bitmap.h"

namespace platform {

// Larger pictures are refused, and files that take longer than some seconds to read.
inline constexpr int64_t kMaxPicturePixels = int64_t{1} << 25;
inline constexpr size_t kMaxPictureBytes = size_t{1} << 28;

// Width and height without reading the pixels.
struct PictureSize {
    int width = 0;
    int height = 0;
};
std::optional<PictureSize> ReadPictureSize(std::string_view file);

// With 24 bits, or with 8 as greys from 0 black to 255 white. Transparent parts are black: unlit. None when the file is
// damaged, too large, or no picture.
std::optional<Bitmap> ReadPicture(std::string_view file, int bits = 24);

std::string WriteBmp(const Bitmap& bitmap);
std::string WritePng(const Bitmap& bitmap);

}  // namespace platform
