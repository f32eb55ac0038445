// Pixels that lie somewhere in memory: in a bitmap, in a bit plane of a sign's bulbs, in a block from a file.
#pragma once

#include <cstddef>
#include <cstdint>
#include <type_traits>

namespace platform {

// As colour tables and 24-bit pixels hold it.
struct Color {
    uint8_t blue = 0;
    uint8_t green = 0;
    uint8_t red = 0;
    uint8_t reserved = 0;

    bool operator==(const Color&) const = default;
};
inline constexpr Color kBlack{0, 0, 0};
inline constexpr Color kWhite{255, 255, 255};

// Colours as pixels of 16 or 24 bits, and back: 5:5:5 with red on top, or blue, green, red.
constexpr uint32_t PixelOf(Color color, int bits) {
    return bits == 16 ? (color.red >> 3) << 10 | (color.green >> 3) << 5 | color.blue >> 3
                      : color.red << 16 | color.green << 8 | color.blue;
}
constexpr Color ColorOf(uint32_t pixel, int bits) {
    const auto byte = [=](int shift) { return static_cast<uint8_t>(pixel >> shift); };
    const auto wide = [=](int shift) {  // the highest level becomes 255
        return static_cast<uint8_t>((pixel >> shift & 31) << 3 | (pixel >> shift & 31) >> 2);
    };
    return bits == 16 ? Color{wide(0), wide(5), wide(10)} : Color{byte(0), byte(8), byte(16)};
}

// How bright a colour looks, 0 to 255.
constexpr uint8_t Brightness(Color color) {
    return static_cast<uint8_t>((color.blue * 11 + color.green * 59 + color.red * 30 + 50) / 100);
}

struct Point {
    int x = 0;
    int y = 0;
};
struct Rect {
    int x = 0;
    int y = 0;
    int width = 0;
    int height = 0;
};

constexpr bool IsEmpty(const Rect& area) {
    return area.width <= 0 || area.height <= 0;
}

constexpr bool Overlap(const Rect& a, const Rect& b) {
    return !IsEmpty(a) && !IsEmpty(b) && a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height &&
           b.y < a.y + a.height;
}

// A view of somebody else's pixels. Rows begin at whole bytes; in a byte the leftmost pixel has the highest bits.
template <class Byte>
struct BasicPixels {
    using Address = std::conditional_t<std::is_const_v<Byte>, const void*, void*>;

    Byte* top = nullptr;   // the top row
    ptrdiff_t stride = 0;  // bytes from one row to the row below it, negative in pictures stored bottom row first
    int width = 0;
    int height = 0;
    int bits = 1;  // 1, 4, 8, 16 or 24

    BasicPixels() = default;
    BasicPixels(Address topRow, ptrdiff_t rowBytes, int columns, int rows, int pixelBits)
        : top(static_cast<Byte*>(topRow)), stride(rowBytes), width(columns), height(rows), bits(pixelBits) {}

    Byte* Row(int y) const { return top + y * stride; }
    BasicPixels UpsideDown() const {
        return height ? BasicPixels(Row(height - 1), -stride, width, height, bits) : *this;
    }

    operator BasicPixels<const uint8_t>() const { return {top, stride, width, height, bits}; }
};
using Pixels = BasicPixels<uint8_t>;
using ConstPixels = BasicPixels<const uint8_t>;

// Single pixels; outside a picture there are zeros, and nothing is written.
uint32_t GetPixel(const ConstPixels& picture, int x, int y);
void SetPixel(const Pixels& picture, int x, int y, uint32_t pixel);

}  // namespace platform
