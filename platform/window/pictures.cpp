/*
 * Makes a Qt image of a bitmap, with the same pixel layout where Qt has one, so that rows can be
 * copied whole. Pictures of 4 bits are spread to a byte for each pixel.
 */
#include "platform/window/pictures.h"

#include <cstring>

namespace platform {
namespace {

QImage::Format FormatOf(int bits) {
    switch (bits) {
        case 1:
            return QImage::Format_Mono;
        case 16:
            return QImage::Format_RGB555;
        case 24:
            return QImage::Format_BGR888;
        default:
            return QImage::Format_Indexed8;
    }
}

}  // namespace

QImage ToQt(const Bitmap& bitmap) {
    if (bitmap.IsEmpty()) return {};
    const ConstPixels pixels = bitmap;
    QImage image(bitmap.Width(), bitmap.Height(), FormatOf(bitmap.Bits()));
    if (bitmap.Bits() <= 8) {
        image.setColorCount(1 << bitmap.Bits());
        for (int i = 0; i < image.colorCount(); ++i) {
            const Color color = bitmap.Info().colors[i];
            image.setColor(i, qRgb(color.red, color.green, color.blue));
        }
    }
    if (bitmap.Bits() != 4) {
        // Only the bytes with pixels, rounded up: 10 pixels of 1 bit take 17 / 8 = 2. The padding
        // of the rows may differ.
        const size_t size = (static_cast<size_t>(bitmap.Width()) * static_cast<size_t>(bitmap.Bits()) + 7) / 8;
        for (int y = 0; y < bitmap.Height(); ++y)
            std::memcpy(image.scanLine(y), bitmap.Data() + y * pixels.stride, size);
        return image;
    }
    for (int y = 0; y < bitmap.Height(); ++y) {
        const uint8_t* row = bitmap.Data() + y * pixels.stride;
        // The left pixel is in the high half: 0x5A gives 5, then 10.
        for (int x = 0; x < bitmap.Width(); ++x) image.scanLine(y)[x] = x % 2 ? row[x / 2] & 15 : row[x / 2] >> 4;
    }
    return image;
}

}  // namespace platform
