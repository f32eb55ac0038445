/*
 * Chooses palettes and redraws pictures with at most 256 colours. ColorsFor gives fixed colours,
 * means of the picture's own, or both together; such a list can go to ReduceColors, which makes a
 * picture of 1, 4 or 8 bits. There each pixel is shifted by the ordered pattern or by the errors
 * owed to it, and NearestColor finds its palette index. With error diffusion, what the choice
 * missed is owed to pixels still to come, so the order of the walk matters.
 */
#include "platform/picture/reduce_colors.h"

#include <algorithm>
#include <array>
#include <cstdlib>

#include "platform/picture/transform.h"

namespace platform {
namespace {

// Channels as plain ints, so sums may exceed 255 and differences may be negative until Clamped
// brings them back to bytes.
struct Mix {
    int blue = 0;
    int green = 0;
    int red = 0;

    Mix operator+(const Mix& other) const { return {blue + other.blue, green + other.green, red + other.red}; }
    Mix operator*(int factor) const { return {blue * factor, green * factor, red * factor}; }
    Mix operator/(int divisor) const { return {blue / divisor, green / divisor, red / divisor}; }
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
            // Distance 0 is the colour itself or a copy of it. Black and white alone are 255
            // apart, so their spread is 255.
            if (distance) nearest = std::min(nearest, distance);
        }
        sum += nearest;
    }
    return sum / static_cast<int>(colors.size());
}

// The places of an 8 x 8 square in an order that spreads them evenly, 0 to 63.
int OrderAt(int x, int y) {
    int order = 0;
    // The lowest bits of x and y end up on top, which throws neighbours far apart: (0,0), (1,0),
    // (0,1) and (1,1) get 0, 32, 48 and 16. Only three bits count, so the square repeats every 8
    // places.
    for (int bit = 0; bit < 3; ++bit) order = order << 2 | ((x ^ y) >> bit & 1) << 1 | (y >> bit & 1);
    return order;
}

// What each way of dithering owes to the pixels ahead and in the next rows, for the error of one pixel.
struct Debt {
    // Counted along the walk, so it turns round with the row. Negative means behind, and occurs
    // only in later rows, as the pixels passed in this one are done.
    int ahead;
    int down;
    int share;
};
struct Diffusion {
    int whole = 1;  // the sum of the shares
    std::vector<Debt> debts = {};
};
// The farthest reach of the tables below. ReduceColors sizes its rows by these, so a table that
// reaches farther needs larger ones.
constexpr int kMostAhead = 3, kMostDown = 3;

const Diffusion& DiffusionOf(Dither dither) {
    static const Diffusion none, floydSteinberg{16, {{1, 0, 7}, {-1, 1, 3}, {0, 1, 5}, {1, 1, 1}}},
        stucki{42,
               {{1, 0, 8},
                {2, 0, 4},
                {-2, 1, 2},
                {-1, 1, 4},
                {0, 1, 8},
                {1, 1, 4},
                {2, 1, 2},
                {-2, 2, 1},
                {-1, 2, 2},
                {0, 2, 4},
                {1, 2, 2},
                {2, 2, 1}}},
        burkes{32, {{1, 0, 8}, {2, 0, 4}, {-2, 1, 2}, {-1, 1, 4}, {0, 1, 8}, {1, 1, 4}, {2, 1, 2}}},
        sierra{32,
               {{1, 0, 5},
                {2, 0, 3},
                {-2, 1, 2},
                {-1, 1, 4},
                {0, 1, 5},
                {1, 1, 4},
                {2, 1, 2},
                {-1, 2, 2},
                {0, 2, 3},
                {1, 2, 2}}},
        stevensonArce{200,
                      {{2, 0, 32},
                       {-3, 1, 12},
                       {-1, 1, 26},
                       {1, 1, 30},
                       {3, 1, 16},
                       {-2, 2, 12},
                       {0, 2, 26},
                       {2, 2, 12},
                       {-3, 3, 5},
                       {-1, 3, 12},
                       {1, 3, 12},
                       {3, 3, 5}}},
        jarvis{48,
               {{1, 0, 7},
                {2, 0, 5},
                {-2, 1, 3},
                {-1, 1, 5},
                {0, 1, 7},
                {1, 1, 5},
                {2, 1, 3},
                {-2, 2, 1},
                {-1, 2, 3},
                {0, 2, 5},
                {1, 2, 3},
                {2, 2, 1}}};
    switch (dither) {
        case Dither::FloydSteinberg:
            return floydSteinberg;
        case Dither::Stucki:
            return stucki;
        case Dither::Burkes:
            return burkes;
        case Dither::Sierra:
            return sierra;
        case Dither::StevensonArce:
            return stevensonArce;
        case Dither::Jarvis:
            return jarvis;
        default:
            return none;
    }
}

// Finds the nearest of up to 256 colours, the first of equal ones. Remembers what it found: pictures repeat themselves.
class NearestColor {
public:
    // Needs 1 to 256 colours. The count is rounded up to a multiple of 16, 20 to 32; the extra
    // places tie with index 0, which wins as the lower, so Of gives no index beyond the list.
    explicit NearestColor(std::span<const Color> colors) : m_count((colors.size() + 15) / 16 * 16) {
        for (size_t i = 0; i < m_count; ++i) {  // places without a colour repeat the first one
            const Mix color = ToMix(colors[i < colors.size() ? i : 0]);
            m_blue[i] = color.blue;
            m_green[i] = color.green;
            m_red[i] = color.red;
        }
    }

    uint32_t Of(Color color) {
        const uint32_t key = PixelOf(color, 24) + 1;  // 0 is free
        // The product's top 12 bits choose one of the 4096 places. Colours that share a place
        // replace each other; the full key tells them apart, so a clash costs only another search.
        Found& found = m_found[key * 2654435761u >> 20];
        if (found.key != key) found = {key, Search(color)};
        return found.index;
    }

private:
    static constexpr size_t kMost = 256;
    struct Found {
        uint32_t key = 0;
        uint32_t index = 0;
    };

    uint32_t Search(Color color) const {
        int best = INT32_MAX;  // distance and index in one number
        for (size_t i = 0; i < m_count; ++i) {
            const int blue = m_blue[i] - color.blue, green = m_green[i] - color.green, red = m_red[i] - color.red;
            // The smallest sum has the smallest distance and, among equals, the lowest index:
            // distance 14 at index 3 gives 3587, and 3587 % 256 is 3 again. The largest, 195075 *
            // 256 + 255, still fits an int.
            best = std::min(best, (blue * blue + green * green + red * red) * int{kMost} + static_cast<int>(i));
        }
        return static_cast<uint32_t>(best) % kMost;
    }

    const size_t m_count;
    std::array<int, kMost> m_blue, m_green, m_red;
    std::vector<Found> m_found = std::vector<Found>(4096);
};

constexpr std::array<Color, 16> kSystemColors = {{{0, 0, 0},
                                                  {0, 0, 128},
                                                  {0, 128, 0},
                                                  {0, 128, 128},
                                                  {128, 0, 0},
                                                  {128, 0, 128},
                                                  {128, 128, 0},
                                                  {192, 192, 192},
                                                  {128, 128, 128},
                                                  {0, 0, 255},
                                                  {0, 255, 0},
                                                  {0, 255, 255},
                                                  {255, 0, 0},
                                                  {255, 0, 255},
                                                  {255, 255, 0},
                                                  {255, 255, 255}}};

std::vector<Color> FixedColors(int bits) {
    if (bits == 1) return {kBlack, kWhite};
    if (bits == 4) return {kSystemColors.begin(), kSystemColors.end()};
    std::vector<Color> colors;
    const auto level = [](int step) { return static_cast<uint8_t>(step * 51); };
    // A cube of six levels a channel, 0 to 255 in steps of 51: i = 45 gives blue 153, green 51 and
    // red 51.
    for (int i = 0; i < 216; ++i) colors.push_back({level(i % 6), level(i / 6 % 6), level(i / 36)});
    // Greys from 6 to 248 make up the 256. Black and white are in the cube already, and none of
    // these meets its other greys.
    for (int i = 1; i <= 40; ++i) {
        const auto grey = static_cast<uint8_t>(i * 255 / 41);
        colors.push_back({grey, grey, grey});
    }
    return colors;
}

// Halves the colours again and again where they lie farthest apart, and takes the mean of each part.
std::vector<Color> OwnColors(const Bitmap& bitmap, size_t count) {
    using Part = std::span<Color>;
    const Bitmap colors = ToDepth(bitmap, 24);
    std::vector<Color> all;
    // At most 65536 samples: a million pixels give a step of 16 and 62500 colours. That also keeps
    // the channel sums of the means within an int.
    const int64_t pixels = int64_t{colors.Width()} * colors.Height(), step = pixels / 65536 + 1;  // enough to choose by
    for (int64_t i = 0; i < pixels; i += step)
        all.push_back(colors.ColorAt(static_cast<int>(i % colors.Width()), static_cast<int>(i / colors.Width())));

    struct Widest {
        uint8_t Color::*channel;
        int width = -1;
    };
    const auto widestOf = [](Part part) {
        Widest widest{&Color::green};
        for (uint8_t Color::*channel : {&Color::green, &Color::red, &Color::blue}) {
            const auto [least, most] = std::ranges::minmax_element(part, {}, channel);
            const int width = (*most).*channel - (*least).*channel;
            if (width > widest.width) widest = {channel, width};
        }
        return widest;
    };
    struct Box {
        Part part;
        Widest widest;
    };
    std::vector<Box> boxes = {{all, widestOf(all)}};
    while (boxes.size() < count) {
        Box& box = *std::ranges::max_element(boxes, {}, [](const Box& b) { return b.widest.width; });
        // Even the widest part holds a single colour, so the caller gets fewer colours than asked
        // for.
        if (box.widest.width == 0) break;
        // Between two colours that differ, or equal ones would take two places.
        const Part part = box.part;
        std::ranges::sort(part, {}, box.widest.channel);
        // The cut falls before the first colour with the middle value, or behind the last if the
        // part begins with it: 1 1 1 5 has the middle 1 and splits into 1 1 1 and 5. As the width
        // is not 0, neither part is empty, which the division for the means relies on.
        const uint8_t middle = part[part.size() / 2].*box.widest.channel;
        auto at = std::ranges::lower_bound(part, middle, {}, box.widest.channel);
        if (at == part.begin()) at = std::ranges::upper_bound(part, middle, {}, box.widest.channel);
        const auto size = static_cast<size_t>(at - part.begin());
        const Part first = part.first(size), second = part.subspan(size);
        // Done before push_back, which may move the boxes and leave this reference dangling.
        box = {first, widestOf(first)};
        boxes.push_back({second, widestOf(second)});
    }

    std::vector<Color> means;
    for (const Box& box : boxes) {
        Mix sum;
        for (Color color : box.part) sum = sum + ToMix(color);
        means.push_back((sum / static_cast<int>(box.part.size())).Clamped());
    }
    return means;
}

}  // namespace

std::vector<Color> ColorsFor(const Bitmap& bitmap, int bits, Palette palette) {
    if (palette == Palette::Fixed || bitmap.IsEmpty() || (palette == Palette::Identity && bits < 8))
        return FixedColors(bits);
    if (palette == Palette::Optimized) return OwnColors(bitmap, size_t{1} << bits);
    // Up to 240 own colours follow the 16 system colours, whatever bits says, so own ones start at
    // index 16.
    std::vector<Color> colors = OwnColors(bitmap, 256 - kSystemColors.size());
    colors.insert(colors.begin(), kSystemColors.begin(), kSystemColors.end());
    return colors;
}

// apart must be at least 1, as it divides the coordinates. It sets how far errors travel, and how
// large a block of pixels shares one place of the ordered pattern.
Bitmap ReduceColors(const Bitmap& bitmap, std::span<const Color> colors, Dither dither, int apart) {
    if (bitmap.IsEmpty() || colors.empty() || colors.size() > 256) return {};
    Bitmap result(bitmap.Width(), bitmap.Height(), colors.size() <= 2 ? 1 : colors.size() <= 16 ? 4 : 8);
    std::fill(std::begin(result.Info().colors), std::end(result.Info().colors), colors[0]);
    std::copy(colors.begin(), colors.end(), result.Info().colors);
    result.Info().colorsUsed = static_cast<uint32_t>(colors.size());
    NearestColor nearest(colors);
    const bool areGreys =
        std::ranges::all_of(colors, [](Color color) { return color.blue == color.green && color.green == color.red; });

    const int spread = dither == Dither::Ordered ? Spread(colors) : 0, width = bitmap.Width();
    // Room on both sides, so debts of edge pixels need no check; those that land there are not
    // collected.
    const int margin = kMostAhead * apart;
    const Diffusion& diffusion = DiffusionOf(dither);
    // What is still owed to the pixels of this row and the next ones, with places for those beside the picture.
    std::vector owed(static_cast<size_t>(kMostDown * apart + 1),
                     std::vector<Mix>(static_cast<size_t>(width + 2 * margin)));
    for (int y = 0; y < bitmap.Height(); ++y) {
        const int step = y / apart % 2 ? -1 : 1;  // to and fro, so that errors do not drift to one side
        for (int x = step > 0 ? 0 : width - 1; x >= 0 && x < width; x += step) {
            // Shifts by nearly half the spread either way: 255 gives -125 to 125. Between black
            // and white, a grey of 100 falls to 0 at order 0 and rises to 225, nearer white, at
            // order 63.
            const int shift = spread ? (2 * OrderAt(x / apart, y / apart) - 63) * spread / 128 : 0, place = x + margin;
            const Color color = bitmap.ColorAt(x, y);
            const uint8_t brightness = areGreys ? Brightness(color) : uint8_t{0};
            // Debts are kept undivided and divided once here, so their rounding strikes once a
            // pixel: an error of 10 at share 7 of 16 is stored as 70.
            const Mix wanted = ToMix(areGreys ? Color{brightness, brightness, brightness} : color) +
                               owed[0][static_cast<size_t>(place)] / diffusion.whole + Mix{shift, shift, shift};
            const uint32_t pixel = nearest.Of(wanted.Clamped());
            SetPixel(result, x, y, pixel);
            // Measured from the clamped colour, so no error exceeds 255 and debts cannot pile up:
            // 270 against white owes nothing, not 15.
            const Mix error = ToMix(wanted.Clamped()) + ToMix(result.Info().colors[pixel]) * -1;
            for (const Debt& debt : diffusion.debts) {
                Mix& to = owed[static_cast<size_t>(debt.down * apart)]
                              [static_cast<size_t>(place + debt.ahead * apart * step)];
                to = to + error * debt.share;
            }
        }
        // The finished row becomes the farthest one ahead. It has to be cleared, or its old debts
        // would be paid twice.
        std::rotate(owed.begin(), owed.begin() + 1, owed.end());
        std::fill(owed.back().begin(), owed.back().end(), Mix{});
    }
    return result;
}

}  // namespace platform
