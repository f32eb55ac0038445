/*
 * Changes the colours of 24-bit pictures in place, by two routes. Where a new level depends on the
 * old level alone, ChangeLevels works out a table of 256 entries once and sends every channel
 * through it. Where the channels of a pixel depend on each other, as for hue, saturation and grey,
 * ForEachPixel hands over whole pixels, stored as blue, green, red. Equalizing, stretching and
 * contrast around the mean first read the whole picture and then derive a table from what they
 * found.
 */
#include "platform/picture/adjust.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>

namespace platform {
namespace {

// Rounds before it clamps, so formulas may return levels far outside 0 to 255. Halves go away from
// zero: 72.5 becomes 73.
uint8_t ToByte(double level) {
    return static_cast<uint8_t>(std::clamp(std::lround(level), 0L, 255L));
}

uint8_t BrightnessOf(const uint8_t* pixel) {
    return Brightness({pixel[0], pixel[1], pixel[2]});
}

template <class Change>
void ForEachPixel(Bitmap& picture, Change change) {
    if (picture.Bits() != 24) return;
    // Each row is fetched anew, since padding may follow its last pixel.
    const Pixels pixels = picture;
    for (int y = 0; y < pixels.height; ++y) {
        uint8_t* pixel = pixels.Row(y);
        for (int x = 0; x < pixels.width; ++x, pixel += 3) change(pixel);
    }
}

// Replaces every level of every colour by another one.
template <class NewLevel>
void ChangeLevels(Bitmap& picture, NewLevel newLevel) {
    std::array<uint8_t, 256> levels;
    for (int level = 0; level < 256; ++level) levels[static_cast<size_t>(level)] = ToByte(newLevel(level));
    ForEachPixel(picture, [&](uint8_t* pixel) {
        for (int channel = 0; channel < 3; ++channel) pixel[channel] = levels[pixel[channel]];
    });
}

std::array<int64_t, 256> CountBrightness(Bitmap& picture) {
    std::array<int64_t, 256> counts{};
    ForEachPixel(picture, [&](const uint8_t* pixel) { ++counts[BrightnessOf(pixel)]; });
    return counts;
}

void ChangeContrast(Bitmap& picture, int change, double middle) {
    const double share = std::clamp(change, -1000, 1000) / 1000.0;
    // The slope is 0 at -1000, where all levels fall on the middle, 1 at 0, 2 at 500 and 1000 at
    // the top, where the lower bound of 0.001 prevents a division by zero. With 500 and a middle
    // of 127.5, level 100 becomes 72.5, stored as 73.
    const double slope = share < 0 ? 1 + share : 1 / std::max(1 - share, 0.001);
    ChangeLevels(picture, [=](int level) { return middle + (level - middle) * slope; });
}

}  // namespace

void ChangeBrightness(Bitmap& picture, int change) {
    ChangeLevels(picture, [=](int level) { return level + change * 255 / 1000.0; });
}

void ChangeContrast(Bitmap& picture, int change) {
    ChangeContrast(picture, change, 127.5);
}

void ChangeContrastAroundMean(Bitmap& picture, int change) {
    const std::array<int64_t, 256> counts = CountBrightness(picture);
    double sum = 0;
    for (int level = 0; level < 256; ++level) sum += double(counts[static_cast<size_t>(level)]) * level;
    // The divisor is at least 1 because nothing is counted in a picture of another depth.
    ChangeContrast(picture, change,
                   sum / std::max<double>(double(std::accumulate(counts.begin(), counts.end(), 0L)), 1));
}

void ChangeSaturation(Bitmap& picture, int change) {
    // In thousandths: 0 at -1000, 1000 at 0 and 4000 at 1000. There a channel of 120 in a pixel of
    // brightness 100 becomes 100 + 20 * 4 = 180.
    const int share = change < 0 ? 1000 + std::max(change, -1000) : 1000 + 3 * std::min(change, 1000);
    ForEachPixel(picture, [=](uint8_t* pixel) {
        const int grey = BrightnessOf(pixel);
        for (int channel = 0; channel < 3; ++channel)
            pixel[channel] = static_cast<uint8_t>(std::clamp(grey + (pixel[channel] - grey) * share / 1000, 0, 255));
    });
}

// The brightest and the darkest colour keep their levels; the colour moves on round the circle red, green, blue.
void TurnHue(Bitmap& picture, int degrees) {
    // In sixths of the circle, from 0 to below 6; -90 degrees count as 270 and give 4.5.
    const float turn = static_cast<float>((degrees % 360 + 360) % 360) / 60;
    ForEachPixel(picture, [=](uint8_t* pixel) {
        const int blue = pixel[0], green = pixel[1], red = pixel[2];
        const int most = std::max({red, green, blue}), least = std::min({red, green, blue}), range = most - least;
        // A grey has no hue, and part would divide by zero.
        if (range == 0) return;
        const auto part = [=](int from, int to) { return static_cast<float>(from - to) / static_cast<float>(range); };
        float hue = turn + (most == red     ? part(green, blue) + 6
                            : most == green ? part(blue, red) + 2
                                            : part(red, green) + 4);
        while (hue >= 6) hue -= 6;
        // How far the hue is from each colour's own, in sixths of the circle, tells its level.
        const auto level = [=](float own) {
            // The shorter way round the circle. Pure red turned by 120 degrees has hue 2: green is
            // 0 away and gets the full level, red and blue are 2 away and get the least.
            const float away = std::abs(hue - own), distance = std::min(away, 6 - away);
            const float share = std::clamp(2 - distance, 0.0f, 1.0f);
            return static_cast<uint8_t>(static_cast<float>(least) + share * static_cast<float>(range) + 0.5f);
        };
        pixel[0] = level(4);
        pixel[1] = level(2);
        pixel[2] = level(0);
    });
}

void CorrectGamma(Bitmap& picture, double gamma) {
    // Zero, negative and NaN values leave the picture alone. With gamma 2, level 64 becomes 128.
    if (gamma > 0) ChangeLevels(picture, [=](int level) { return 255 * std::pow(level / 255.0, 1 / gamma); });
}

void Posterize(Bitmap& picture, int levels) {
    // The number of steps between levels, at least 1 as it is a divisor. Three levels give two
    // steps, and 100 goes to the middle one, 127.5, stored as 128.
    const double last = std::max(levels, 2) - 1;
    ChangeLevels(picture, [=](int level) { return std::round(level * last / 255) * 255 / last; });
}

void Invert(Bitmap& picture) {
    ChangeLevels(picture, [](int level) { return 255 - level; });
}

void TurnGrey(Bitmap& picture) {
    // The brightness is worked out before fill_n overwrites the channels it comes from.
    ForEachPixel(picture, [](uint8_t* pixel) { std::fill_n(pixel, 3, BrightnessOf(pixel)); });
}

void Equalize(Bitmap& picture) {
    // Needed here as well: with nothing counted, the search below would find no entry to read.
    if (picture.Bits() != 24) return;
    std::array<int64_t, 256> upTo = CountBrightness(picture);
    // The number of pixels of the darkest brightness present, not that brightness. It must be
    // taken before the counts turn into running sums.
    const int64_t darkest = *std::ranges::find_if(upTo, [](int64_t count) { return count > 0; });
    std::partial_sum(upTo.begin(), upTo.end(), upTo.begin());
    const int64_t others = upTo.back() - darkest;
    if (others <= 0) return;  // of one brightness
    // With 2 pixels at 50, 3 at 100 and 5 at 200, level 50 becomes 0, 100 becomes 3 * 255 / 8, or
    // 96, and 200 becomes 255. Levels below 50 would come out negative without the maximum.
    ChangeLevels(picture, [&](int level) {
        return double(std::max<int64_t>(upTo[static_cast<size_t>(level)] - darkest, 0)) * 255 / double(others);
    });
}

void StretchIntensity(Bitmap& picture) {
    int least = 255, most = 0;
    ForEachPixel(picture, [&](const uint8_t* pixel) {
        least = std::min({least, int{pixel[0]}, int{pixel[1]}, int{pixel[2]}});
        most = std::max({most, int{pixel[0]}, int{pixel[1]}, int{pixel[2]}});
    });
    // One scale serves all three channels. A picture of a single grey level, or of another depth,
    // fails the test, which also keeps the divisor above zero.
    if (most > least) ChangeLevels(picture, [=](int level) { return (level - least) * 255.0 / (most - least); });
}

}  // namespace platform
