#include "platform/picture/transform.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <vector>

#include "platform/picture/magick.h"
#include "platform/picture/raster.h"

namespace platform {
namespace {

// Where each row or column of the new picture comes from.
std::vector<int> Sources(int from, int to) {
    std::vector<int> sources(static_cast<size_t>(to));
    for (int i = 0; i < to; ++i) sources[static_cast<size_t>(i)] = static_cast<int>(int64_t{i} * from / to);
    return sources;
}

// A picture like `bitmap` whose pixel (x, y) is the old one at (columns[x], rows[y]).
Bitmap Rearranged(const Bitmap& bitmap, const std::vector<int>& columns, const std::vector<int>& rows) {
    DibInfo info = bitmap.Info();
    info.width = static_cast<int>(columns.size());
    info.height = static_cast<int>(rows.size());
    Bitmap result(info);
    const ConstPixels from = bitmap;
    const Pixels to = result;
    for (int y = 0; y < to.height; ++y) {
        const int source = rows[static_cast<size_t>(y)];
        for (int x = 0; x < to.width; ++x) SetPixel(to, x, y, GetPixel(from, columns[static_cast<size_t>(x)], source));
    }
    return result;
}

struct Mix {
    int blue = 0;
    int green = 0;
    int red = 0;

    Mix operator+(const Mix& other) const { return {blue + other.blue, green + other.green, red + other.red}; }
    Mix operator*(int factor) const { return {blue * factor, green * factor, red * factor}; }
    Color Clamped() const {
        auto byte = [](int level) { return static_cast<uint8_t>(std::clamp(level, 0, 255)); };
        return {byte(blue), byte(green), byte(red)};
    }
};
Mix ToMix(Color color) {
    return {color.blue, color.green, color.red};
}

// How far a colour is from its neighbour on average: ordered dithering has to bridge that.
int Spread(std::span<const Color> colors) {
    int sum = 0;
    for (size_t i = 0; i < colors.size(); ++i) {
        int nearest = 255;
        for (size_t j = 0; j < colors.size(); ++j) {
            const Mix d = ToMix(colors[i]) + ToMix(colors[j]) * -1;
            const int distance = std::max({std::abs(d.blue), std::abs(d.green), std::abs(d.red)});
            if (distance) nearest = std::min(nearest, distance);
        }
        sum += nearest;
    }
    return sum / static_cast<int>(colors.size());
}

// The places of an 8 x 8 square in an order that spreads them evenly, 0 to 63.
int OrderAt(int x, int y) {
    int order = 0;
    for (int bit = 0; bit < 3; ++bit) order = order << 2 | ((x ^ y) >> bit & 1) << 1 | (y >> bit & 1);
    return order;
}

}  // namespace

Bitmap Resize(const Bitmap& bitmap, int width, int height, Scaling scaling) {
    if (bitmap.IsEmpty() || width < 1 || height < 1) return {};
    if (scaling == Scaling::Nearest || (width == bitmap.Width() && height == bitmap.Height())) {
        return Rearranged(bitmap, Sources(bitmap.Width(), width), Sources(bitmap.Height(), height));
    }
    const magick::Session session;
    const magick::Owned<Image> image = magick::ToImage(bitmap);
    magick::Complaint complaint;
    const magick::Owned<Image> resized(image ? ResizeImage(image.get(), static_cast<unsigned long>(width),
                                                           static_cast<unsigned long>(height), TriangleFilter, 1,
                                                           complaint)
                                             : nullptr);
    return resized ? magick::FromImage(resized.get(), bitmap.Bits() == 8 ? 8 : 24) : Bitmap();
}

Bitmap FlipVertical(const Bitmap& bitmap) {
    std::vector<int> rows = Sources(bitmap.Height(), bitmap.Height());
    std::reverse(rows.begin(), rows.end());
    return Rearranged(bitmap, Sources(bitmap.Width(), bitmap.Width()), rows);
}

Bitmap FlipHorizontal(const Bitmap& bitmap) {
    std::vector<int> columns = Sources(bitmap.Width(), bitmap.Width());
    std::reverse(columns.begin(), columns.end());
    return Rearranged(bitmap, columns, Sources(bitmap.Height(), bitmap.Height()));
}

Bitmap ToDepth(const Bitmap& bitmap, int bits) {
    if (bitmap.Bits() == bits) return bitmap;
    if (bits != 16 && bits != 24) return {};
    Bitmap result(bitmap.Width(), bitmap.Height(), bits);
    for (int y = 0; y < result.Height(); ++y) {
        for (int x = 0; x < result.Width(); ++x) SetPixel(result, x, y, result.PixelFor(bitmap.ColorAt(x, y)));
    }
    return result;
}

Bitmap ReduceColors(const Bitmap& bitmap, std::span<const Color> colors, Dither dither) {
    if (bitmap.IsEmpty() || colors.empty() || colors.size() > 256) return {};
    Bitmap result(bitmap.Width(), bitmap.Height(), colors.size() <= 2 ? 1 : colors.size() <= 16 ? 4 : 8);
    // Places without a colour repeat the first one, which is then found before them.
    std::fill(std::begin(result.Info().colors), std::end(result.Info().colors), colors[0]);
    std::copy(colors.begin(), colors.end(), result.Info().colors);
    result.Info().colorsUsed = static_cast<uint32_t>(colors.size());

    const int spread = dither == Dither::Ordered ? Spread(colors) : 0;
    const int width = bitmap.Width();
    // What is still owed to the pixels of this row and the next, in sixteenths, with one place more at either end.
    std::vector<Mix> owed(static_cast<size_t>(width) + 2), next(owed.size());
    for (int y = 0; y < bitmap.Height(); ++y) {
        const int step = y % 2 ? -1 : 1;  // to and fro, so that errors do not drift to one side
        for (int x = step > 0 ? 0 : width - 1; x >= 0 && x < width; x += step) {
            const int shift = (2 * OrderAt(x, y) - 63) * spread / 128;
            const size_t place = static_cast<size_t>(x) + 1;
            const Mix debt = owed[place];
            const Mix wanted = ToMix(bitmap.ColorAt(x, y)) + Mix{debt.blue / 16, debt.green / 16, debt.red / 16} +
                               Mix{shift, shift, shift};
            const uint32_t pixel = result.PixelFor(wanted.Clamped());
            SetPixel(result, x, y, pixel);
            if (dither != Dither::ErrorDiffusion) continue;
            const Mix error = ToMix(wanted.Clamped()) + ToMix(result.Info().colors[pixel]) * -1;
            const size_t ahead = place + static_cast<size_t>(step), behind = place - static_cast<size_t>(step);
            owed[ahead] = owed[ahead] + error * 7;
            next[behind] = next[behind] + error * 3;
            next[place] = next[place] + error * 5;
            next[ahead] = next[ahead] + error;
        }
        owed.swap(next);
        std::fill(next.begin(), next.end(), Mix{});
    }
    return result;
}

}  // namespace platform
