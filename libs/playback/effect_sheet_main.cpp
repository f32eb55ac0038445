// Draws a picture of effects on their way from one frame to another, a row for each, to be judged by eye.
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "common/bulb_layout.h"
#include "libs/playback/frame_player.h"
#include "libs/transitions/effects.h"
#include "platform/picture/font.h"
#include "platform/picture/picture_file.h"
#include "platform/picture/raster.h"

namespace {

using platform::Bitmap, platform::Color;
using Bulbs = std::vector<uint8_t>;

constexpr int kPictures = 8;  // of an effect
constexpr int kScale = 2;     // pixels of a bulb's side
constexpr int kGap = 6;
constexpr int kLabel = 14;

// The defaults of main's arguments; the size is expected to be checked there before anything is
// drawn.
struct Sign {
    uint32_t rows = 32, cols = 96;
    tag_LX_SIGN_COLOR color = LX_RGB64;

    int Width() const { return static_cast<int>(cols); }
    int Height() const { return static_cast<int>(rows); }
};

// Of a sign with bit planes the first three stand for red, green and blue, whatever they mean there.
void Copy(const Sign& sign, Bulbs& bulbs, Bitmap& picture, bool toBulbs) {
    if (IsPacked(sign.color)) {
        uint8_t* pixels = picture.Data();
        // Copies raw bytes, which needs a picture of the sign's own size and depth, as Empty makes
        // it.
        toBulbs ? std::copy_n(pixels, bulbs.size(), bulbs.data()) : std::copy_n(bulbs.data(), bulbs.size(), pixels);
        return;
    }
    for (uint32_t plane = 0; plane < std::min(3u, PlanesOf(sign.color)); ++plane) {
        const platform::Pixels bits(bulbs.data() + plane * PlaneBytes(sign.rows, sign.cols),
                                    static_cast<ptrdiff_t>(PlaneRowBytes(sign.cols)), sign.Width(), sign.Height(), 1);
        // Plane 0 gives 0xFF0000, plane 1 0x00FF00 and plane 2 0x0000FF. Towards the bulbs any
        // part of a component above 0 lights the bulb.
        const uint32_t component = 0xFF0000 >> 8 * plane;
        for (int y = 0; y < sign.Height(); ++y) {
            for (int x = 0; x < sign.Width(); ++x) {
                const uint32_t pixel = platform::GetPixel(picture, x, y);
                if (toBulbs)
                    platform::SetPixel(bits, x, y, (pixel & component) != 0);
                else
                    platform::SetPixel(picture, x, y, platform::GetPixel(bits, x, y) ? pixel | component : pixel);
            }
        }
    }
}

Bitmap Empty(const Sign& sign) {
    return Bitmap(sign.Width(), sign.Height(), IsPacked(sign.color) ? static_cast<int>(PlanesOf(sign.color)) : 24);
}

// A word in a frame, so that every shift shows.
Bulbs Frame(const Sign& sign, const char* text, Color ink, Color paper) {
    Bitmap picture = Empty(sign);
    const platform::Rect whole{0, 0, sign.Width(), sign.Height()};
    const uint32_t pixel = picture.PixelFor(ink);
    platform::Fill(picture, whole, picture.PixelFor(paper));
    platform::DrawFrame(picture, whole, pixel);

    platform::FontRecord record;
    record.height = sign.Height();
    record.weight = 700;
    const platform::Font font(record);
    Bitmap mask(sign.Width(), sign.Height(), 1);
    font.DrawMask(mask, (sign.Width() - font.Width(text)) / 2, 0, text);
    using namespace platform::rop;
    // Where the mask is set the brush's colour is taken, elsewhere the picture stays, so the word
    // goes over paper and border.
    platform::Blit(picture, whole, mask, {}, (P & S) | (D & ~S), platform::Brush::Solid(pixel));

    Bulbs bulbs(BulbBytes(sign.rows, sign.cols, sign.color));
    Copy(sign, bulbs, picture, true);
    return bulbs;
}

// Fills rows from top to bottom: Begin opens one and writes its label, and each Add puts a picture
// to the right of the last. The number of rows is fixed at the start, so Begin may be called that
// many times and Add kPictures times for each.
class Sheet {
public:
    Sheet(const Sign& sign, size_t effects)
        : m_sign(sign),
          m_sheet(kPictures * (kScale * sign.Width() + kGap) + kGap,
                  static_cast<int>(effects) * (kLabel + kScale * sign.Height() + kGap), 24) {
        platform::Fill(m_sheet, {0, 0, m_sheet.Width(), m_sheet.Height()}, 0x505050);
    }

    void Begin(const std::string& label) {
        m_top = m_row++ * (kLabel + kScale * m_sign.Height() + kGap);
        m_left = kGap;
        platform::FontRecord record;
        record.height = kLabel - 1;
        platform::Font(record).DrawSmooth(m_sheet, kGap, m_top, label, platform::kWhite);
    }

    void Add(const uint8_t* picture) {
        Bitmap shown = Empty(m_sign);
        Bulbs bulbs(picture, picture + BulbBytes(m_sign.rows, m_sign.cols, m_sign.color));
        Copy(m_sign, bulbs, shown, false);
        for (int y = 0; y < shown.Height(); ++y) {
            for (int x = 0; x < shown.Width(); ++x)
                platform::Fill(m_sheet, {m_left + kScale * x, m_top + kLabel + kScale * y, kScale, kScale},
                               m_sheet.PixelFor(shown.ColorAt(x, y)));
        }
        m_left += kScale * m_sign.Width() + kGap;
    }

    bool Save(const char* name) const {
        std::ofstream file(name, std::ios::binary);
        file << platform::WritePng(m_sheet);
        // Flushing first brings out write errors that the buffer would hide. A file that could not
        // be opened fails here too.
        return file.flush().good();
    }

private:
    const Sign m_sign;
    Bitmap m_sheet;
    int m_row = 0, m_top = 0, m_left = 0;
};

// Goes up to but not including end. An empty text is found in every name, so without a part of a
// name all are taken. Upper and lower case count as different.
std::vector<int32_t> Find(const char* (*name)(int32_t), int32_t first, int32_t end, std::string_view text) {
    std::vector<int32_t> found;
    for (int32_t effect = first; effect < end; ++effect)
        if (std::string_view(name(effect)).find(text) != std::string_view::npos) found.push_back(effect);
    return found;
}

}  // namespace

int main(int count, char** arguments) {
    const auto argument = [&](int index, const char* otherwise) {
        return index < count ? arguments[index] : otherwise;
    };
    const auto number = [&](int index, uint32_t otherwise) {
        return index < count ? static_cast<uint32_t>(std::strtoul(arguments[index], nullptr, 10)) : otherwise;
    };
    Sign sign;
    sign.rows = number(3, sign.rows);
    sign.cols = number(4, sign.cols);
    sign.color = ToSignColor(number(5, sign.color));
    const uint32_t stepSize = number(6, 1);
    // Sizes are unsigned, so 0 - 1 wraps to the largest number and is refused by the same test as
    // a size beyond the maximum. Text that is no number reads as 0 and ends here as well.
    if (*argument(1, "-") == '-' || sign.rows - 1 >= kMaxRows || sign.cols - 1 >= kMaxColumns) {
        std::fputs("effect_sheet FILE.png [PART-OF-NAME [ROWS COLUMNS [COLOUR-FORMAT [STEP-SIZE]]]]\n", stderr);
        return 2;
    }

    const auto effects = Find(TransEntryName, 0, kTransEffectCount, argument(2, ""));
    // The last hold belongs to the range, hence the + 1.
    const auto holds = Find(TransHoldName, kHoldTwinkle, kHoldBijouDblCCW + 1, argument(2, ""));
    const Bulbs former = Frame(sign, "Old", {0, 255, 255, 0}, {255, 0, 0, 0});
    const Bulbs latter = Frame(sign, "New", {0, 255, 0, 0}, {0, 0, 0, 0});
    std::vector<uint8_t> gradient(sign.rows * sign.cols);
    // Rises from left to right, the same in each row: with 96 columns, column 48 gets 128 and
    // column 95 gets 253.
    for (size_t i = 0; i < gradient.size(); ++i) gradient[i] = static_cast<uint8_t>(i % sign.cols * 256 / sign.cols);

    Sheet sheet(sign, effects.size() + holds.size());
    FramePlayer player({sign.rows, sign.cols, sign.color});
    Bulbs shown(player.FrameBytes()), out(shown);
    // Each step starts from the result of the one before, so the buffers change places and shown
    // holds the latest picture.
    const auto next = [&] {
        player.Next(std::as_bytes(std::span(shown)), std::as_writable_bytes(std::span(out)));
        shown.swap(out);
    };
    for (const int32_t effect : effects) {
        const uint32_t steps = TransDisplayedSteps(effect, sign.rows, sign.cols, stepSize);
        sheet.Begin(TransEntryName(effect) + (", steps: " + std::to_string(steps)));
        // The effect before has left its last picture in shown, so each one starts again from the
        // old frame.
        shown = former;
        player.Begin({.entry = {effect, steps, stepSize}, .hold = {}, .exit = {}, .holdTime = 1},
                     std::as_bytes(std::span(latter)), nullptr, gradient.data());
        for (uint32_t step = 0, pictures = 1; step < steps; ++step) {
            next();
            // Spreads the pictures evenly: with 32 steps each fourth is shown. With 3 steps all
            // three are, since 8, 16 and 24 reach the next mark each time, and the loop below
            // skips the marks already passed. The last step is always shown.
            if ((step + 1) * kPictures < pictures * steps) continue;
            sheet.Add(shown.data());
            while (pictures * steps <= (step + 1) * kPictures) ++pictures;
        }
    }
    for (const int32_t hold : holds) {
        sheet.Begin(TransHoldName(hold));
        player.Begin({.entry = {}, .hold = {hold, kPictures}, .exit = {}, .holdTime = 1},
                     std::as_bytes(std::span(former)), nullptr);
        // The hold is given kPictures steps, so every one of them finds a place in the row.
        for (int step = 0; step < kPictures; ++step) {
            next();
            sheet.Add(shown.data());
        }
    }
    // The name is there, as a missing one has already ended the program with 2.
    return sheet.Save(arguments[1]) ? 0 : 1;
}
