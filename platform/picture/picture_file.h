// Picture files, read and written in memory. The content decides the format, never a name.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/picture/bitmap.h"

namespace platform {

// Larger pictures are refused, and files that take longer than some seconds to read.
inline constexpr int64_t kMaxPicturePixels = int64_t{1} << 26;
inline constexpr size_t kMaxPictureBytes = size_t{1} << 28;

enum class PictureProblem {
    Damaged,  // or no picture at all
    CutOff,
    TooLarge,
};

// Width and height, for most kinds without reading the pixels.
struct PictureSize {
    int width = 0;
    int height = 0;
};
std::optional<PictureSize> ReadPictureSize(std::string_view file, PictureProblem* problem = nullptr);

// With 24 bits, or with 8 as greys from 0 black to 255 white, the way up in which it was taken. Transparent parts are
// black: unlit. Where there is none, `problem` tells why.
//
// May be called on any thread. Large pictures that are read at once wait for each other's memory.
std::optional<Bitmap> ReadPicture(std::string_view file, int bits = 24, PictureProblem* problem = nullptr);

// A program that draws, of which only the preview that it may hold can be read.
bool IsPostScript(std::string_view file);

enum class PictureFormat { Bmp, Png, Jpeg, Pcx, MacPicture, MacPaint, Photoshop, PostScript, Targa, WordPerfect };

struct PictureOutput {
    int bits = 0;                   // of a pixel: 1, 4, 8, 16, 24 or 32; 0, or what the format lacks, is the nearest
    int quality = 95;               // of JPEG, in percent
    const Bitmap* alpha = nullptr;  // of Targa, with 8 bits: 0 is transparent
};

// Empty when there is no memory for it.
std::string WritePicture(const Bitmap& bitmap, PictureFormat format, const PictureOutput& output = {});
inline std::string WriteBmp(const Bitmap& bitmap) {
    return WritePicture(bitmap, PictureFormat::Bmp);
}
inline std::string WritePng(const Bitmap& bitmap) {
    return WritePicture(bitmap, PictureFormat::Png);
}

}  // namespace platform
