/*
 * Builds new pictures by asking, for each new pixel, which old ones it comes from. Nearest scaling
 * and the flips make lists of old columns and rows, and Rearranged copies raw pixel values by
 * them. Smooth scaling works out weighted shares for columns and rows separately, then sums rows
 * and mixes columns out of these sums. Rotation instead traces each new pixel back into the old
 * picture and mixes the four around that place. Mixing needs 8 or 24 bits, so other depths pass
 * through ToDepth first.
 */
#include "platform/picture/transform.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <vector>

namespace platform {
namespace {

// Where each row or column of the new picture comes from.
std::vector<int> Sources(int from, int to) {
    // Rounds down, so 10 to 5 gives 0, 2, 4, 6, 8 and 10 to 20 gives 0, 0, 1, 1 and so on. The
    // last entry stays below `from`, and equal sizes give each index itself, which the flips build
    // on. The product is taken in 64 bits, as two large sizes would overflow an int.
    std::vector<int> sources(static_cast<size_t>(to));
    for (int i = 0; i < to; ++i) sources[static_cast<size_t>(i)] = static_cast<int>(int64_t{i} * from / to);
    return sources;
}

// A picture like `bitmap` whose pixel (x, y) is the old one at (columns[x], rows[y]).
Bitmap Rearranged(const Bitmap& bitmap, const std::vector<int>& columns, const std::vector<int>& rows) {
    // Starting from the old description and changing only the size keeps the depth, so raw values
    // can be copied without going through colours.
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

// The old rows or columns that a new one is mixed of, and how much of each.
struct Mixture {
    // MixtureOf counts this from the start of the part; Mixtures turns it into a place in the
    // whole picture.
    int first = 0;
    std::vector<float> shares;
};

// Smaller pictures get the mean of what each pixel covers, larger ones run straight from one old pixel to the next.
Mixture MixtureOf(int64_t i, int from, int to) {
    Mixture mixture;
    if (from < to) {
        // Compares the centres of pixels. From 2 to 40, new pixel 20 lies at 20.5 * 2 / 40 - 0.5 =
        // 0.525 and gets shares of 0.475 and 0.525 from old pixels 0 and 1. The clamp keeps the
        // outermost pixels at the plain edge colour.
        const double center = std::clamp((double(i) + 0.5) * from / to - 0.5, 0.0, from - 1.0);
        mixture.first = static_cast<int>(center);
        const double second = center - mixture.first;
        mixture.shares = {static_cast<float>(1 - second)};
        // At the last old pixel the remainder is 0, and a second share would point past the end.
        if (second > 0) mixture.shares.push_back(static_cast<float>(second));
        return mixture;
    }
    // Whole numbers keep the borders exact. From 5 to 2, each old pixel has 2 parts and each new
    // one covers 5: the first takes 2, 2 and 1 of them, which makes shares of 0.4, 0.4 and 0.2.
    // With equal sizes there is a single share of 1, so the pixel is copied unchanged.
    const int64_t begin = i * from, end = begin + from;  // in parts of an old pixel, `to` of them
    mixture.first = static_cast<int>(begin / to);
    for (int64_t at = mixture.first; at * to < end; ++at) {
        const int64_t covered = std::min(end, (at + 1) * to) - std::max(begin, at * to);
        mixture.shares.push_back(static_cast<float>(double(covered) / from));
    }
    return mixture;
}

// For `to` new pixels out of `from` old ones, which begin at `offset` in a picture of `all`. Those that it lacks are
// left out, which makes them black.
std::vector<Mixture> Mixtures(int offset, int from, int to, int all) {
    std::vector<Mixture> mixtures;
    mixtures.reserve(static_cast<size_t>(to));
    for (int i = 0; i < to; ++i) {
        Mixture mixture = MixtureOf(i, from, to);
        std::vector<float>& shares = mixture.shares;
        const int64_t first = int64_t{mixture.first} + offset, count = static_cast<int64_t>(shares.size());
        // How many shares lie before the picture. With offset -3, 8 old pixels to 2 and a picture
        // of 20, the first mixture starts at -3 with 4 shares: 3 are missing, and one of 0.25
        // stays for pixel 0. The others aren't scaled up, so borders fade to black.
        const int64_t missing = std::clamp<int64_t>(-first, 0, count);
        // The end has to be cut before the beginning, since `all - first` counts from the share
        // that is still in front. The lower bound leaves enough for the erase below, and a mixture
        // wholly behind the picture becomes empty.
        shares.resize(static_cast<size_t>(std::clamp<int64_t>(all - first, missing, count)));
        shares.erase(shares.begin(), shares.begin() + missing);
        // MixColumns takes the address at this place even when there are no shares, so it must be
        // a valid one.
        mixture.first = shares.empty() ? 0 : static_cast<int>(first + missing);
        mixtures.push_back(std::move(mixture));
    }
    return mixtures;
}

// One row out of the sums of old ones.
template <size_t kChannels>
void MixColumns(const std::vector<float>& sums, const std::vector<Mixture>& columns, uint8_t* pixel) {
    for (const Mixture& column : columns) {
        std::array<float, kChannels> mixed;
        // The cast below cuts off the fraction; starting at one half makes it round to the
        // nearest.
        mixed.fill(0.5f);
        // Channels lie side by side in the sums, so the pointer passes through all channels of one
        // old pixel before the next share.
        const float* sum = &sums[static_cast<size_t>(column.first) * kChannels];
        for (float share : column.shares)
            for (float& level : mixed) level += share * *sum++;
        for (float level : mixed) *pixel++ = static_cast<uint8_t>(level);
    }
}

// Mixes rows first: they are long, and most of them go at that.
Bitmap Mixed(const ConstPixels& from, const Rect& part, int width, int height) {
    Bitmap result(width, height, from.bits);
    if (result.IsEmpty()) return result;
    const Pixels to = result;
    const std::vector<Mixture> columns = Mixtures(part.x, part.width, width, from.width);
    const std::vector<Mixture> rows = Mixtures(part.y, part.height, height, from.height);
    const int bytes = from.bits / 8;
    // The byte at which a column begins, held within the picture. It takes 64 bits because the
    // right edge of a part may exceed an int.
    const auto place = [&](int64_t x) { return static_cast<size_t>(std::clamp<int64_t>(x, 0, from.width) * bytes); };
    const size_t begin = place(part.x), end = place(int64_t{part.x} + part.width);
    std::vector<float> sums(place(from.width));
    for (int y = 0; y < height; ++y) {
        const Mixture& mixture = rows[static_cast<size_t>(y)];
        // A row with no shares leaves the sums at zero and so comes out black.
        std::fill(sums.begin(), sums.end(), 0.0f);
        for (size_t i = 0; i < mixture.shares.size(); ++i) {
            const uint8_t* row = from.Row(mixture.first + static_cast<int>(i));
            const float share = mixture.shares[i];
            // Only columns inside the part are summed. The mixtures of columns are cut to the same
            // range, so MixColumns uses none of the rest.
            for (size_t x = begin; x < end; ++x) sums[x] += share * static_cast<float>(row[x]);
        }
        bytes == 3 ? MixColumns<3>(sums, columns, to.Row(y)) : MixColumns<1>(sums, columns, to.Row(y));
    }
    return result;
}

}  // namespace

Bitmap Resize(const Bitmap& bitmap, int width, int height, Scaling scaling) {
    if (bitmap.IsEmpty() || width < 1 || height < 1) return {};
    if (scaling == Scaling::Nearest) {
        return Rearranged(bitmap, Sources(bitmap.Width(), width), Sources(bitmap.Height(), height));
    }
    // Nothing to mix, so the picture keeps its depth here, whatever that is.
    if (width == bitmap.Width() && height == bitmap.Height()) return bitmap;
    return ResizePart(bitmap, {0, 0, bitmap.Width(), bitmap.Height()}, width, height);
}

Bitmap ResizePart(const Bitmap& bitmap, const Rect& part, int width, int height) {
    if (bitmap.IsEmpty() || IsEmpty(part) || width < 1 || height < 1) return {};
    // Values of 8 bits are mixed as they are, as levels of grey and not as places in a colour
    // table.
    if (bitmap.Bits() == 8 || bitmap.Bits() == 24) return Mixed(bitmap, part, width, height);
    return Mixed(ToDepth(bitmap, 24), part, width, height);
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

Bitmap Rotate(const Bitmap& bitmap, double degrees) {
    const double angle = degrees * std::numbers::pi / 180;
    // Right angles have to be exact, or the picture grows by a pixel.
    const auto exact = [](double value) { return std::abs(value) < 1e-9 ? 0 : value; };
    const double sine = exact(std::sin(angle)), cosine = exact(std::cos(angle));
    const double width = bitmap.Width(), height = bitmap.Height();
    // The small deduction keeps rounding noise just above a whole number from adding a pixel,
    // while a true fraction still rounds up: 141.42 becomes 142.
    const auto grown = [](double size) { return static_cast<int>(std::ceil(size - 1e-6)); };
    Bitmap result(grown(std::abs(width * cosine) + std::abs(height * sine)),
                  grown(std::abs(width * sine) + std::abs(height * cosine)), 24);
    if (result.IsEmpty() || bitmap.IsEmpty()) return {};

    const Bitmap colors = ToDepth(bitmap, 24);
    const ConstPixels from = colors;
    const Pixels to = result;
    for (int y = 0; y < to.height; ++y) {
        uint8_t* pixel = to.Row(y);
        for (int x = 0; x < to.width; ++x, pixel += 3) {
            // Measured from the middle of the new picture to the middle of the pixel, then turned
            // back by the angle. For 12 by 5 at 90 degrees, new pixel (4, 0) has right 2 and down
            // -5.5, which leads to column 0 and row 0: the old top left corner is now at the top
            // right.
            const double right = x + 0.5 - to.width / 2.0, down = y + 0.5 - to.height / 2.0;
            const double column = right * cosine + down * sine + width / 2 - 0.5;
            const double row = down * cosine - right * sine + height / 2 - 0.5;
            if (column <= -1 || row <= -1 || column >= width || row >= height) continue;
            // Places between -1 and 0 must go to -1, which a bare cast would make 0. The tiny
            // addition lets 2.9999999 count as 3.
            const int left = static_cast<int>(std::floor(column + 1e-6)),
                      top = static_cast<int>(std::floor(row + 1e-6));
            double mixed[3] = {0.5, 0.5, 0.5};
            for (int corner = 0; corner < 4; ++corner) {
                const int x2 = left + corner % 2, y2 = top + corner / 2;
                // A neighbour outside adds nothing, so slanted edges blend into black.
                if (x2 < 0 || y2 < 0 || x2 >= from.width || y2 >= from.height) continue;
                // The closer the neighbour, the larger its share: at column 2.25, column 2 gets
                // 0.75 and column 3 gets 0.25, each times the share of the row. The maximum stops
                // noise from making a share negative.
                const double share = std::max(0.0, 1 - std::abs(column - x2)) * std::max(0.0, 1 - std::abs(row - y2));
                const uint8_t* source = from.Row(y2) + x2 * 3;
                for (int channel = 0; channel < 3; ++channel) mixed[channel] += share * source[channel];
            }
            for (int channel = 0; channel < 3; ++channel) pixel[channel] = static_cast<uint8_t>(mixed[channel]);
        }
    }
    return result;
}

Bitmap ToDepth(const Bitmap& bitmap, int bits) {
    if (bitmap.Bits() == bits) return bitmap;
    // An empty picture is the answer to any other depth, unless the bitmap has it already.
    if (bits != 16 && bits != 24) return {};
    Bitmap result(bitmap.Width(), bitmap.Height(), bits);
    for (int y = 0; y < result.Height(); ++y) {
        for (int x = 0; x < result.Width(); ++x) SetPixel(result, x, y, result.PixelFor(bitmap.ColorAt(x, y)));
    }
    return result;
}

Bitmap ToGrey(const Bitmap& bitmap) {
    Bitmap grey(bitmap.Width(), bitmap.Height(), 8);
    // Pictures of 8 bits go through their colours too, so the new value is a brightness and not
    // the old index.
    for (int y = 0; y < grey.Height(); ++y)
        for (int x = 0; x < grey.Width(); ++x) SetPixel(grey, x, y, Brightness(bitmap.ColorAt(x, y)));
    return grey;
}

}  // namespace platform
