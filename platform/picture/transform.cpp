#include "platform/picture/transform.h"

#include "platform/base/bytes.h"

namespace platform {

Bitmap ToDepth(const Bitmap& bitmap, int bits) {
    if (bitmap.Bits() == bits) return bitmap;
    if (bits != 16 && bits != 24) return {};
    Bitmap result(bitmap.Width(), bitmap.Height(), bits);
    Pixels pixels = result;
    for (int y = 0; y < pixels.height; ++y) {
        uint8_t* to = pixels.Row(y);
        for (int x = 0; x < pixels.width; ++x, to += bits / 8) {
            Color color = bitmap.ColorAt(x, y);
            if (bits == 24) {
                to[0] = color.blue, to[1] = color.green, to[2] = color.red;
            } else {
                Store16(to, static_cast<uint16_t>(result.PixelFor(color)));
            }
        }
    }
    return result;
}

}  // namespace platform
