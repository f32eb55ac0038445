// Pictures for tests.
#pragma once

#include <algorithm>
#include <cstdlib>
#include <random>

#include "platform/picture/bitmap.h"
#include "platform/picture/raster.h"

namespace platform {

// Colours that run across the picture, with squares of eight pixels.
inline Bitmap Gradient(int width, int height, int bits = 24) {
    Bitmap bitmap(width, height, bits);
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            Color color{static_cast<uint8_t>((x / 8 + y / 8) % 2 * 200), static_cast<uint8_t>(y * 255 / height),
                        static_cast<uint8_t>(x * 255 / width)};
            SetPixel(bitmap, x, y, bitmap.PixelFor(color));
        }
    }
    return bitmap;
}

// The largest difference of a colour component; 256 for pictures of different sizes.
inline int Difference(const Bitmap& a, const Bitmap& b) {
    if (a.Width() != b.Width() || a.Height() != b.Height()) return 256;
    int worst = 0;
    for (int y = 0; y < a.Height(); ++y) {
        for (int x = 0; x < a.Width(); ++x) {
            Color p = a.ColorAt(x, y), q = b.ColorAt(x, y);
            worst = std::max({worst, std::abs(p.red - q.red), std::abs(p.green - q.green), std::abs(p.blue - q.blue)});
        }
    }
    return worst;
}

// The file cut at random places, and with a few bytes changed.
template <class Use>
void Damage(const std::string& file, int times, Use use) {
    std::mt19937 random(1);
    for (int i = 0; i < times; ++i) {
        std::string bad = file;
        if (i % 4 == 0) bad.resize(random() % bad.size());
        for (int n = i % 4; n > 0; --n) {
            // Half of them where headers are.
            size_t at = random() % (n % 2 ? std::min<size_t>(bad.size(), 256) : bad.size());
            bad[at] = static_cast<char>(random() % 3 ? random() : 0xFF);
        }
        use(bad);
    }
}

}  // namespace platform
