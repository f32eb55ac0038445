/*
 * Draws the pictures of the lamp tests and tells how long each stays. Draw and DimmingAt take a
 * running number and reduce it to a place in the round, so a caller may count on for as long as it
 * likes. The page paces itself by Period, while a stored sequence takes Count pictures with
 * HoldTime. Colours and gradients both get their ink from InkOf, which settles what a channel
 * means for each kind of sign.
 */
#include "apps/shell/diagnostics/lamp_tests.h"

#include <algorithm>
#include <string_view>

#include "platform/base/text.h"
#include "platform/picture/font.h"

namespace shell {

using platform::Format;

namespace {

// By the row or the column of a driver board; after the last it begins again.
constexpr std::string_view kBoardNames = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz#*";

// Never below 1, because Period and HoldTime divide by it.
int MostLevelOf(tag_LX_SIGN_COLOR color) {
    return std::max(static_cast<int>(MaxLevel(color)), 1);
}

constexpr int kDimSteps = 8;
constexpr int kDimStep = 31;  // of the level of LED signs

}  // namespace

// --- What a round is made of

int LampTest::MostLevel() const {
    return MostLevelOf(m_sign.color);
}

int LampTest::Count() const {
    switch (m_kind) {
        case Colors:
            // Every level from dark to full for each channel: 16 levels and 3 channels make 48
            // pictures.
            return (MostLevel() + 1) * Channels();
        case Gradients:
            return Channels();
        default:
            return 2;
    }
}

int LampTest::Period() const {
    const int most = MostLevel();
    switch (m_kind) {
        case Drivers:
            return 4500;
        case BrightDim:
            return m_sign.pixelTech == LX_LED ? 2500 : 3500;
        case Colors:
            // Aims at about ten seconds for a colour with many levels: with 15 as the highest,
            // each of 16 levels stays 666 ms. Signs with very few levels get a fixed time instead.
            return most < 3 ? 3333 : most == 255 ? 34 : 10'000 / most;
        case Columns:
            return 10'000;
        default:
            return 7000;
    }
}

uint16_t LampTest::HoldTime() const {
    if (m_kind != Colors) return 600;
    const int most = MostLevel();
    if (most == 255) return 4;  // as on the page
    // The result counts 120 to the second, so the added 0.004 is worth 0.48 and makes the cast
    // below round nearly to the nearest. With 1 as the highest level, 3.337 seconds become 400.
    const double seconds = (most < 3 ? 10.0 / (3 * most) : 10.0 / most) + 0.004;
    return static_cast<uint16_t>(120 * seconds);
}

std::string LampTest::Draw(SignCanvas& canvas, int number) const {
    // The patterns paint only some of the lamps, so what an earlier picture left must go first.
    canvas.Clear();
    const int levels = MostLevel() + 1;
    const int channels = KindOf(m_sign.color) == BulbKind::Tri ? 3 : 4;  // of monochrome signs the lamps by fours
    switch (m_kind) {
        case Colors:
            // Levels run fastest: with 16 levels, number 35 is channel 2 at level 3.
            return DrawColor(canvas, number / levels % channels, number % levels);
        case Columns:
            return DrawColumns(canvas, number % 2);
        case Gradients:
            return DrawGradient(canvas, number % Channels());
        default:
            return DrawDrivers(canvas, number % 2);
    }
}

LampTest::Dimming LampTest::DimmingAt(int step) const {
    if (m_sign.pixelTech == LX_LED) {
        // Steps go from bright to dim and begin again: step 0 gives level 8, sent as 248, step 7
        // gives level 1, sent as 31, and step 8 is level 8 again.
        const int level = kDimSteps - step % kDimSteps;
        return {LX_DIM_MANUAL_LEVEL, level * kDimStep, Format("Bright/Dim--Level %d", level)};
    }
    if (step % 2) return {LX_DIM_MANUAL_DIM, 0, "Driver Pattern-Dim"};
    return {LX_DIM_MANUAL_BRIGHT, 0, "Driver Patttern-Bright"};
}

// --- Colours

int LampTest::Channels() const {
    const BulbKind kind = KindOf(m_sign.color);
    return kind == BulbKind::Tri ? 3 : kind == BulbKind::Mono ? 1 : 4;
}

const char* LampTest::NameOf(int channel) const {
    constexpr const char* names[] = {"Red", "Green", "Blue", "White"};
    const BulbKind kind = KindOf(m_sign.color);
    return kind == BulbKind::Mono ? "White" : kind == BulbKind::Tri && channel == 2 ? "Amber" : names[channel];
}

// Quad formats have a lamp for each channel, white among them; others mix.
BulbPattern LampTest::InkOf(int channel, int level) const {
    const BulbKind kind = KindOf(m_sign.color);
    const auto part = [&](bool isLit) { return static_cast<uint8_t>(isLit ? level : 0); };
    // Amber and mixed white light all the colours together. On an RGB sign channel 3 at level 200
    // sets red, green and blue to 200, while a quad sign lights its white lamp alone.
    const bool isAll = (kind == BulbKind::Tri && channel == 2) || (kind == BulbKind::RGB && channel == 3);
    return BulbPattern(m_sign.color, {.blue = part(isAll || channel == 2),
                                      .green = part(isAll || channel == 1),
                                      .red = part(isAll || channel == 0),
                                      .white = part(channel == 3)});
}

std::string LampTest::DrawColor(SignCanvas& canvas, int channel, int level) const {
    BulbPattern ink = InkOf(channel, level);
    if (KindOf(m_sign.color) == BulbKind::Mono) {
        ink = BulbPattern(m_sign.color);
        // The channel picks one lamp of each two by two square: its lowest bit chooses the row and
        // the next one the column. Channel 1 lights odd rows in even columns, channel 2 even rows
        // in odd columns. The level goes into red, as InkOf does for channel 0.
        for (uint32_t row = channel % 2; row < BulbPattern::kSide; row += 2)
            for (uint32_t column = channel / 2; column < BulbPattern::kSide; column += 2)
                ink.Set(row, column, {.red = static_cast<uint8_t>(level)});
    }
    canvas.Fill(canvas.Area(), ink);
    return Format("%s--Intensity: %d", NameOf(channel), level);
}

// --- Patterns

std::string LampTest::DrawDrivers(SignCanvas& canvas, bool isInverted) const {
    const auto [height, width] = m_drivers;
    const int rows = m_sign.rows, columns = m_sign.columns;
    platform::FontRecord record{.height = height == 8 ? -8 : -14, .weight = 400};
    std::string_view("Terminal").copy(record.face, sizeof record.face);
    const platform::Font font(record);
    platform::Bitmap letters(columns, rows, 1);
    for (int down = 0; down < rows / height; ++down)
        for (int right = 0; right < columns / width; ++right) {
            // The row's letter comes first: the board eleventh from the top and fourth from the
            // left is "A3". Only whole boards are named, and names repeat after 64 rows or
            // columns.
            const std::string name = {kBoardNames[static_cast<size_t>(down) % kBoardNames.size()],
                                      kBoardNames[static_cast<size_t>(right) % kBoardNames.size()]};
            // The board's last column is left out of the centring, since the dividing line stands
            // there.
            const int x = (width - 1 - font.Width(name)) / 2, y = (height - font.Metrics().height) / 2;
            font.DrawMask(letters, right * width + std::max(x, 0), down * height + y, name);
        }

    const BulbPattern lit = canvas.InkFor(platform::kWhite), dark(m_sign.color);
    if (isInverted) canvas.Fill(canvas.Area(), lit);
    const BulbPattern& ink = isInverted ? dark : lit;
    canvas.Fill(letters, {0, 0}, ink);
    // Small boards have a line at the sign's edge, too.
    for (int x = width; x < columns + (height == 8); x += width) canvas.Fill({x - 1, 0, x, rows}, ink);
    return isInverted ? "Driver Pattern-Inverted" : "Driver Pattern-Normal";
}

std::string LampTest::DrawColumns(SignCanvas& canvas, int first) const {
    const BulbPattern lit = canvas.InkFor(platform::kWhite);
    // Even columns in one picture and odd ones in the next, so two pictures light every column
    // once.
    for (int x = first; x < m_sign.columns; x += 2) canvas.Fill({x, 0, x + 1, m_sign.rows}, lit);
    return "Column Pattern Showing";
}

std::string LampTest::DrawGradient(SignCanvas& canvas, int channel) const {
    const std::vector<int> levels = GradientLevels(m_sign.columns, m_sign.color);
    for (int x = 0; x < m_sign.columns; ++x)
        canvas.Fill({x, 0, x + 1, m_sign.rows}, InkOf(channel, levels[static_cast<size_t>(x)]));
    return std::string("Gradient--") + NameOf(channel);
}

// Where there are fewer columns than levels, some are left out: with 256 those that are hardly seen, at the dark end.
// Where there are more, levels take several columns, and the last ones another to fill the sign. The lamps of one
// colour stand in every other column of quad formats.
std::vector<int> GradientLevels(int columns, tag_LX_SIGN_COLOR color) {
    const int levels = MostLevelOf(color) + 1;
    const int lamp = KindOf(color) == BulbKind::Quad ? 2 : 1;
    const bool isMono = KindOf(color) == BulbKind::Mono;
    const int places = columns / lamp;
    const bool isFewer = places < levels;
    int level = 0, skip = 0, rest = 0;
    if (!isFewer) {
        skip = places / levels;
        rest = places % levels;
    } else if (levels == 256) {
        const int missing = levels - columns;
        // Without quad lamps, 192 columns start at level 64 and climb by one to 255. With 128
        // columns, 64 more levels must go, so skip is 2 and every second column jumps one further,
        // ending at 254.
        level = std::min(missing, 64);
        skip = missing > 64 ? columns / (missing - 64) : 0;
    } else if (levels == 64 || levels == 16) {
        skip = levels / std::max(isMono ? columns : columns / 2, 1);
    }

    std::vector<int> result(static_cast<size_t>(columns));
    for (int x = 0; x < columns;) {
        if (isFewer && x > 0) {
            if (isMono || lamp == 2)
                level += skip;
            else if (skip > 1)
                level += x % skip == 0;
            else
                level += levels / columns - 1;
        } else if (!isFewer && x > 0) {
            // The level was already raised at the end of the last pass; this takes it back until
            // skip columns have shown it. With 512 columns and 256 levels, columns 2 and 3 both
            // get level 1.
            level = x < skip ? 0 : x % skip ? level - 1 : level;
        }
        // Steps can overshoot: 64 columns of an RGB sign with 256 levels climb by 4 from 64, so
        // the last 16 columns all stay at 255.
        level = std::min(level, levels - 1);
        // With 300 columns and 256 levels rest is 44: columns 0 to 211 take a level each, and the
        // last 88 columns hold levels 212 to 255 in pairs.
        const int width = lamp * (rest && x >= columns - 2 * rest ? 2 : 1);
        // The bound keeps a wide step at the right edge inside the result.
        for (int i = x; i < std::min(x + width, columns); ++i) result[static_cast<size_t>(i)] = level;
        x += width;
        ++level;
    }
    return result;
}

}  // namespace shell
