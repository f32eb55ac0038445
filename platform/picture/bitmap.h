// A picture in memory: pixels, colour table and the header that goes with them into files and to the bulb conversion.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/picture/pixels.h"

namespace platform {

// The header of a device-independent bitmap with room for every colour.
struct DibInfo {
    uint32_t size = 40;
    int32_t width = 0;
    int32_t height = 0;  // negative: the top row is stored first
    uint16_t planes = 1;
    uint16_t bits = 0;
    uint32_t compression = 0;
    uint32_t imageSize = 0;
    int32_t xPixelsPerMeter = 0;
    int32_t yPixelsPerMeter = 0;
    uint32_t colorsUsed = 0;
    uint32_t colorsImportant = 0;
    Color colors[256] = {};
};
static_assert(sizeof(DibInfo) == 40 + 1024);

inline constexpr int kMaxPictureSide = 32768;  // twice the longest sign

// Rows are stored from the top, each padded to four bytes.
class Bitmap {
public:
    Bitmap() = default;

    // All pixels 0. The colours are black and white with 1 bit, rising greys with 4 and 8. An impossible size or depth
    // gives an empty bitmap.
    Bitmap(int width, int height, int bits);

    // Of the size, depth and colours of a header, whichever way up it stores its rows.
    explicit Bitmap(const DibInfo& info);

    bool IsEmpty() const { return m_data.empty(); }
    int Width() const { return m_width; }
    int Height() const { return m_height; }
    int Bits() const { return m_info.bits; }

    uint8_t* Data() { return m_data.data(); }
    const uint8_t* Data() const { return m_data.data(); }
    size_t Size() const { return m_data.size(); }

    // With a negative height. A conversion may write header and colours of a picture of the same size and depth here.
    DibInfo& Info() { return m_info; }
    const DibInfo& Info() const { return m_info; }

    operator Pixels() { return {Data(), m_stride, m_width, m_height, m_info.bits}; }
    operator ConstPixels() const { return {Data(), m_stride, m_width, m_height, m_info.bits}; }

    // The pixel value that shows a colour best.
    uint32_t PixelFor(Color color) const;
    Color ColorAt(int x, int y) const;  // outside that of pixel value 0

private:
    int m_width = 0;
    int m_height = 0;
    ptrdiff_t m_stride = 0;
    DibInfo m_info;
    std::vector<uint8_t> m_data;
};

// Header, colour table and pixels in one block, bottom row first, as clipboards and files want it.
std::string ToDib(const Bitmap& bitmap);

// Takes uncompressed pictures of 1, 4, 8, 16, 24 and 32 bits; the last become 24. None when the block is damaged.
std::optional<Bitmap> FromDib(std::string_view block);

}  // namespace platform
