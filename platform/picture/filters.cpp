/*
 * Changes the pixels of 24-bit bitmaps in place. Many of the filters only choose a Kernel of three
 * by three shares and leave the work to Apply. Average and Median slide a window of any size over
 * a copy of the picture, while Mosaic, AddNoise and Halftone handle the pixels themselves. Other
 * depths are turned away in Apply, or at the start of the filters that do without it.
 */
#include "platform/picture/filters.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <numbers>
#include <vector>

#include "platform/picture/adjust.h"

namespace platform {
namespace {

// What a pixel takes from itself and its eight neighbours, row by row.
struct Kernel {
    std::array<int, 9> shares;
    // The sum is divided by this before the offset is added. When the shares add up to it, even
    // areas keep their level; a negative one swaps bright and dark.
    int whole = 1;
    int offset = 0;
    bool isAbsolute = false;  // darker counts like brighter
};

// Pictures go on with their outermost pixels.
void Apply(Bitmap& picture, const Kernel& kernel) {
    if (picture.Bits() != 24) return;
    const Pixels pixels = picture;
    const size_t bytes = static_cast<size_t>(pixels.width) * 3;
    // Copies are needed because row y is overwritten while row y + 1 still has to read it.
    std::array<std::vector<uint8_t>, 3> rows;  // above, this, below, each with a pixel more at either end
    const auto take = [&](std::vector<uint8_t>& to, int y) {
        const uint8_t* row = pixels.Row(std::clamp(y, 0, pixels.height - 1));
        to.assign(row, row + 3);
        to.insert(to.end(), row, row + bytes);
        to.insert(to.end(), row + bytes - 3, row + bytes);
    };
    // The first turn of the loop moves these two up, so that the top row also serves as the row
    // above itself.
    take(rows[1], 0);
    take(rows[2], 0);
    std::vector<int> sums(bytes);
    for (int y = 0; y < pixels.height; ++y) {
        // This row becomes the one above and the one below becomes this; the vector left over is
        // filled with the next row.
        std::rotate(rows.begin(), rows.begin() + 1, rows.end());
        take(rows[2], y + 1);
        std::fill(sums.begin(), sums.end(), 0);
        for (size_t i = 0; i < kernel.shares.size(); ++i) {
            if (kernel.shares[i] == 0) continue;
            // The extra pixel in front makes offset 0 the left neighbour, 3 the pixel itself and 6
            // the right one.
            const uint8_t* from = rows[i / 3].data() + i % 3 * 3;
            for (size_t x = 0; x < bytes; ++x) sums[x] += kernel.shares[i] * from[x];
        }
        uint8_t* to = pixels.Row(y);
        for (size_t x = 0; x < bytes; ++x) {
            const int sum = kernel.isAbsolute ? std::abs(sums[x]) : sums[x];
            to[x] = static_cast<uint8_t>(std::clamp(sum / kernel.whole + kernel.offset, 0, 255));
        }
    }
}

// More where that side is brighter than the other one.
std::array<int, 9> TowardsSide(Direction side) {
    // The number of the side is where the shares start on this ring. Number 0 gives 1 1 1, 0 0 0,
    // -1 -1 -1; number 1 turns that by one place into 0 1 1, -1 0 1, -1 -1 0. They add up to zero,
    // so even areas give 0.
    constexpr int kPlaces[] = {1, 2, 5, 8, 7, 6, 3, 0};  // in the kernel, from north clockwise
    constexpr int kShares[] = {1, 1, 0, -1, -1, -1, 0, 1};
    std::array<int, 9> shares{};
    for (size_t i = 0; i < 8; ++i)
        shares[static_cast<size_t>(kPlaces[(static_cast<size_t>(side) + i) % 8])] = kShares[i];
    return shares;
}

// The rows or columns around `at` in a window of `size`, kept within 0 to `count` - 1.
struct Window {
    int size;
    int count;
    // A size of 3 covers at - 1 to at + 1; an even size reaches one further back than forward, 4
    // from at - 2 to at + 1.
    int First(int at) const { return at - size / 2; }
    int Kept(int at) const { return std::clamp(at, 0, count - 1); }
};

}  // namespace

void Mosaic(Bitmap& picture, int size) {
    if (picture.Bits() != 24 || size < 2) return;
    const Pixels pixels = picture;
    for (int top = 0; top < pixels.height; top += size) {
        for (int left = 0; left < pixels.width; left += size) {
            const int bottom = std::min(top + size, pixels.height), right = std::min(left + size, pixels.width);
            for (int channel = 0; channel < 3; ++channel) {
                int sum = 0;
                for (int y = top; y < bottom; ++y)
                    for (int x = left; x < right; ++x) sum += pixels.Row(y)[x * 3 + channel];
                // Blocks at the right and bottom edge may be smaller, so each is divided by its
                // own area: 10 columns in blocks of 4 leave a last one of 2.
                const auto mean = static_cast<uint8_t>(sum / ((bottom - top) * (right - left)));
                for (int y = top; y < bottom; ++y)
                    for (int x = left; x < right; ++x) pixels.Row(y)[x * 3 + channel] = mean;
            }
        }
    }
}

void Average(Bitmap& picture, int size) {
    if (picture.Bits() != 24 || size < 2) return;
    const Bitmap before = picture;
    const ConstPixels from = before;
    const Pixels to = picture;
    const Window rows{size, from.height}, columns{size, from.width};
    // Kept up to date from row to row, and summed along the row in the same way, so the time for a
    // pixel does not grow with the size.
    std::vector<int> sums(static_cast<size_t>(from.width) * 3);  // of each column within the window
    const auto add = [&](int y, int sign) {
        const uint8_t* row = from.Row(rows.Kept(y));
        for (size_t x = 0; x < sums.size(); ++x) sums[x] += sign * row[x];
    };
    for (int i = 0; i < size; ++i) add(rows.First(0) + i, 1);
    for (int y = 0; y < to.height; ++y) {
        if (y > 0) {
            // For size 3 and y = 5, row 3 leaves and row 6 enters. Rows beyond the edge go through
            // Kept both times, so what was added is also what is taken away.
            add(rows.First(y - 1), -1);
            add(rows.First(y) + size - 1, 1);
        }
        for (int channel = 0; channel < 3; ++channel) {
            const auto column = [&](int x) { return sums[static_cast<size_t>(columns.Kept(x) * 3 + channel)]; };
            int sum = 0;
            for (int i = 0; i < size; ++i) sum += column(columns.First(0) + i);
            for (int x = 0; x < to.width; ++x) {
                if (x > 0) sum += column(columns.First(x) + size - 1) - column(columns.First(x - 1));
                // Repeated edge pixels count as often as they are repeated, so the divisor is the
                // same everywhere.
                to.Row(y)[x * 3 + channel] = static_cast<uint8_t>(sum / (size * size));
            }
        }
    }
}

void Median(Bitmap& picture, int size) {
    if (picture.Bits() != 24 || size < 2) return;
    const Bitmap before = picture;
    const ConstPixels from = before;
    const Pixels to = picture;
    const Window rows{size, from.height}, columns{size, from.width};
    const int half = size * size / 2;
    std::vector<const uint8_t*> window(static_cast<size_t>(size));
    for (int y = 0; y < to.height; ++y) {
        for (int i = 0; i < size; ++i) window[static_cast<size_t>(i)] = from.Row(rows.Kept(rows.First(y) + i));
        for (int channel = 0; channel < 3; ++channel) {
            // How often each level lies in the window, which moves along the row, and how many lie below the median.
            std::array<int, 256> counts{};
            // At all times below is the number of counted pixels darker than median. Whatever
            // changes counts or median has to change it too.
            int median = 0, below = 0;
            const auto add = [&](int x, int count) {
                const int at = columns.Kept(x) * 3 + channel;
                for (const uint8_t* row : window) {
                    counts[row[at]] += count;
                    below += row[at] < median ? count : 0;
                }
            };
            for (int i = 0; i < size - 1; ++i) add(columns.First(0) + i, 1);
            for (int x = 0; x < to.width; ++x) {
                // With the window full, the median moves on from its last place, down while more
                // than half are darker, then up. For size 3 half is 4, so it ends at the fifth of
                // nine levels.
                add(columns.First(x) + size - 1, 1);
                while (below > half) below -= counts[static_cast<size_t>(--median)];
                // Ends at 255 at the latest, as the full window holds more than half.
                while (below + counts[static_cast<size_t>(median)] <= half)
                    below += counts[static_cast<size_t>(median++)];
                to.Row(y)[x * 3 + channel] = static_cast<uint8_t>(median);
                add(columns.First(x), -1);
            }
        }
    }
}

void Sharpen(Bitmap& picture, int change) {
    const int around = -std::clamp(change, -100, 100);
    Kernel kernel{{}, 800};
    kernel.shares.fill(around);
    // The shares add up to 800 for any change. At 100 a pixel counts twice and loses the mean of
    // its neighbours; at -100 only that mean is left, which blurs.
    kernel.shares[4] = 800 - 8 * around;
    Apply(picture, kernel);
}

void EnhanceEdges(Bitmap& picture) {
    Apply(picture, {{0, -1, 0, -1, 5, -1, 0, -1, 0}});
}

void AddNoise(Bitmap& picture, int percent, NoiseChannel channel) {
    if (picture.Bits() != 24) return;
    const Pixels pixels = picture;
    // A fixed start gives the same picture the same noise each time.
    uint32_t random = 1;
    for (int y = 0; y < pixels.height; ++y) {
        uint8_t* pixel = pixels.Row(y);
        for (int x = 0; x < pixels.width; ++x, pixel += 3) {
            random = random * 1664525 + 1013904223;
            // The top nine bits give -256 to 255; 50 percent makes that -128 to 127. One number
            // serves the whole pixel, so with All its three bytes move together.
            const int noise = (static_cast<int>(random >> 23) - 256) * percent / 100;
            for (int i = 0; i < 3; ++i) {
                if (channel == NoiseChannel::All || static_cast<int>(channel) == 3 - i)
                    pixel[i] = static_cast<uint8_t>(std::clamp(pixel[i] + noise, 0, 255));
            }
        }
    }
}

void Emboss(Bitmap& picture, Direction direction, int depth) {
    TurnGrey(picture);
    // Even areas become 128. With depth 100 and the three pixels of that side 10 brighter than
    // those opposite, the sum 3000 / -100 gives 98, so depth works as a percentage.
    Kernel kernel{TowardsSide(direction), -100, 128};
    for (int& share : kernel.shares) share *= depth;
    Apply(picture, kernel);
}

void Gradient(Bitmap& picture, Direction direction) {
    // Sums below zero end as black, so only edges that are brighter on the chosen side show.
    Apply(picture, {TowardsSide(direction)});
}

void Laplacian(Bitmap& picture, LaplacianWay way) {
    // Picked by the number of way, so the order must match the enum. Each set adds up to zero and
    // leaves even areas black.
    constexpr std::array<int, 9> kShares[] = {{0, -1, 0, -1, 4, -1, 0, -1, 0}, {-1, -1, -1, -1, 8, -1, -1, -1, -1},
                                              {1, -2, 1, -2, 4, -2, 1, -2, 1}, {-1, 0, -1, 0, 4, 0, -1, 0, -1},
                                              {0, 0, 0, -1, 2, -1, 0, 0, 0},   {0, -1, 0, 0, 2, 0, 0, -1, 0}};
    Apply(picture, {kShares[static_cast<size_t>(way)]});
}

void Sobel(Bitmap& picture, EdgeWay way) {
    // The first set compares the rows above and below, the second the columns left and right.
    constexpr std::array<int, 9> kShares[] = {{-1, -2, -1, 0, 0, 0, 1, 2, 1}, {-1, 0, 1, -2, 0, 2, -1, 0, 1}};
    Apply(picture, {kShares[static_cast<size_t>(way)], 1, 0, true});
}

void Prewitt(Bitmap& picture, EdgeWay way) {
    constexpr std::array<int, 9> kShares[] = {{-1, -1, -1, 0, 0, 0, 1, 1, 1}, {-1, 0, 1, -1, 0, 1, -1, 0, 1}};
    Apply(picture, {kShares[static_cast<size_t>(way)], 1, 0, true});
}

void ShiftAndDifference(Bitmap& picture, ShiftWay way) {
    // A pixel less its neighbour at the upper left, at the left, or above.
    constexpr std::array<int, 9> kShares[] = {
        {-1, 0, 0, 0, 1, 0, 0, 0, 0}, {0, 0, 0, -1, 1, 0, 0, 0, 0}, {0, -1, 0, 0, 1, 0, 0, 0, 0}};
    Apply(picture, {kShares[static_cast<size_t>(way)], 1, 0, true});
}

void FindLines(Bitmap& picture, LineWay way) {
    // Lines one pixel wide, along the row, the column and the two diagonals. Those darker than
    // their surroundings fall below zero and stay black.
    constexpr std::array<int, 9> kShares[] = {{-1, -1, -1, 2, 2, 2, -1, -1, -1},
                                              {-1, 2, -1, -1, 2, -1, -1, 2, -1},
                                              {2, -1, -1, -1, 2, -1, -1, -1, 2},
                                              {-1, -1, 2, -1, 2, -1, 2, -1, -1}};
    Apply(picture, {kShares[static_cast<size_t>(way)]});
}

void Halftone(Bitmap& picture, HalftoneWay way, int degrees) {
    if (picture.Bits() != 24) return;
    TurnGrey(picture);
    // The angle by which the wave moves on with each pixel: a dot repeats every six pixels for
    // Print, otherwise every four.
    const double angle = degrees * std::numbers::pi / 180,
                 turn = 2 * std::numbers::pi / (way == HalftoneWay::Print ? 6 : 4);
    const double right = std::cos(angle) * turn, down = std::sin(angle) * turn;
    // Highest in the middle of a dot.
    const auto height = [](double u, double v) { return std::cos(u) + std::cos(v); };
    // Of all heights, sorted, as many are above that of level n as pixels are to be lit.
    constexpr int kSamples = 64;
    std::vector<double> heights;
    for (int i = 0; i < kSamples * kSamples; ++i) {
        const auto at = [](int step) { return (step + 0.5) * 2 * std::numbers::pi / kSamples; };
        heights.push_back(height(at(i % kSamples), at(i / kSamples)));
    }
    std::ranges::sort(heights, std::greater());
    std::array<double, 256> least;
    // Level 128 takes place 2056 of 4096, so about half of the pixels lie above it.
    for (size_t level = 0; level < 255; ++level) least[level] = heights[level * heights.size() / 255];
    // Heights run from -2 to 2, so black lights no pixel and white lights all.
    least[0] = 3;
    least[255] = -3;

    const Pixels pixels = picture;
    for (int y = 0; y < pixels.height; ++y) {
        uint8_t* pixel = pixels.Row(y);
        for (int x = 0; x < pixels.width; ++x, pixel += 3) {
            // One byte is enough to read, as the picture is grey by now.
            const bool isLit = height(x * right + y * down, y * right - x * down) >= least[*pixel];
            std::fill_n(pixel, 3, isLit ? 255 : 0);
        }
    }
}

}  // namespace platform
