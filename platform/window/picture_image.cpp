/*
 * Turns a picture into 32-bit pixels, row by row, looking colors up in its table where the pixels
 * are indices.
 */
#include "platform/window/picture_image.h"

#include <array>

namespace platform {
namespace {

constexpr QRgb RgbOf(Color color) {
    return qRgb(color.red, color.green, color.blue);
}

void CopyRow(const uint8_t* row, int bits, const std::array<QRgb, 256>& colors, QRgb* to, int width) {
    switch (bits) {
        case 24:
            // The bytes lie as blue, green, red.
            for (int x = 0; x < width; ++x, row += 3) to[x] = qRgb(row[2], row[1], row[0]);
            break;
        case 16:
            // Two bytes for a pixel, the low one first.
            for (int x = 0; x < width; ++x, row += 2) to[x] = RgbOf(ColorOf(row[0] | row[1] << 8, 16));
            break;
        case 8:
            for (int x = 0; x < width; ++x) to[x] = colors[row[x]];
            break;
        default:
            for (int x = 0; x < width; ++x) {
                const int at = x * bits;
                // The leftmost pixel has the highest bits. At 4 bits, pixel 3 starts at bit 12:
                // byte 1, shifted by 8 - 4 - 4 = 0 and masked with 15.
                to[x] = colors[row[at / 8] >> (8 - bits - at % 8) & ((1 << bits) - 1)];
            }
    }
}

}  // namespace

void CopyPicture(const Bitmap& picture, QImage& image) {
    if (image.size() != QSize(picture.Width(), picture.Height()) || image.format() != QImage::Format_RGB32)
        image = QImage(picture.Width(), picture.Height(), QImage::Format_RGB32);

    std::array<QRgb, 256> colors;
    for (size_t i = 0; i < colors.size(); ++i) colors[i] = RgbOf(picture.Info().colors[i]);
    const ConstPixels pixels = picture;
    for (int y = 0; y < pixels.height; ++y) {
        CopyRow(pixels.top + y * pixels.stride, pixels.bits, colors, reinterpret_cast<QRgb*>(image.scanLine(y)),
                pixels.width);
    }
}

}  // namespace platform
