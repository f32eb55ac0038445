/*
 * Recolours an area row by row: codes are read into a buffer, turned into levels, changed by one
 * rule object and written back. The rule is built once for the call and holds nothing that a bulb
 * could alter. Plain formats go through a row loop chosen by format. Quad formats take two rows at
 * a time and treat four codes of one lamp each as the red, green, blue and white of a single
 * value.
 */
#include "libs/bulbdraw/draw_bulb_rect.h"

#include <algorithm>
#include <span>
#include <utility>
#include <vector>

#include "libs/bulbdraw/bulb_codes.h"

namespace {

class Recolouring {
public:
    Recolouring(const BulbRange& range, const BulbChange& change, int most)
        : m_range(range), m_change(change), m_most(most) {}

    // Both ends of the range belong to it. With red 10 to 20 and blue 0 to 5, a bulb of red 15 and
    // blue 9 gets a new red from kReplaceLevels, but stays as it is with kReplaceColor.
    SLxBulbValue operator()(SLxBulbValue value, const SLxBulbValue& replacement) const {
        const auto& [low, high] = m_range;
        const bool red = low.red <= value.red && value.red <= high.red;
        const bool green = low.green <= value.green && value.green <= high.green;
        const bool blue = low.blue <= value.blue && value.blue <= high.blue;
        const bool white = low.white <= value.white && value.white <= high.white;
        const bool all = red && green && blue && white;
        switch (m_change.mode) {
            case kReplaceLevels:
                return {blue ? replacement.blue : value.blue, green ? replacement.green : value.green,
                        red ? replacement.red : value.red, white ? replacement.white : value.white};
            case kAddToLevels:
                return {Sum(value.blue, blue, m_change.blue), Sum(value.green, green, m_change.green),
                        Sum(value.red, red, m_change.red), Sum(value.white, white, m_change.white)};
            case kReplaceColor:
                return all ? replacement : value;
            case kAddToColor:
                return {Sum(value.blue, all, m_change.blue), Sum(value.green, all, m_change.green),
                        Sum(value.red, all, m_change.red), Sum(value.white, all, m_change.white)};
            default:
                return value;
        }
    }

private:
    // The sum is clamped as an int, before it is narrowed. With a highest level of 255, 250 + 10
    // gives 255 rather than 4, and 10 - 30 gives 0.
    uint8_t Sum(uint8_t level, bool isWanted, int amount) const {
        return isWanted ? static_cast<uint8_t>(std::clamp(level + amount, 0, m_most)) : level;
    }

    const BulbRange m_range;
    const BulbChange m_change;
    const int m_most;
};

// A row of bulbs that have all their colours in them. The format is known to the compiler, which makes this loop
// several times quicker.
using RecolourRow = void (*)(std::span<uint32_t> codes, uint32_t column, const SLxBulbValue* replacements,
                             const Recolouring& recolour);

template <tag_LX_SIGN_COLOR kColor>
void RecolourRowOf(std::span<uint32_t> codes, uint32_t column, const SLxBulbValue* replacements,
                   const Recolouring& recolour) {
    // Columns count from the picture's left edge, so a pattern lines up across areas that are
    // drawn separately.
    for (uint32_t& code : codes)
        code =
            CodeOfValue(kColor, 0, recolour(ValueOfCode(kColor, 0, code), replacements[column++ % BulbPattern::kSide]));
}

template <int... kColors>
RecolourRow RowFunction(tag_LX_SIGN_COLOR color, std::integer_sequence<int, kColors...>) {
    // Entry n belongs to the format with the number n. Nothing here checks the index, so
    // DrawBulbRect turns unknown formats away first.
    constexpr RecolourRow functions[] = {RecolourRowOf<tag_LX_SIGN_COLOR{kColors}>...};
    return functions[color];
}

}  // namespace

void DrawBulbRect(const BulbView& picture, const BulbRect& area, const BulbRange& range, const BulbChange& change,
                  const BulbPattern* pattern) {
    const SLxBulbLayout& layout = picture.layout;
    const tag_LX_SIGN_COLOR color = layout.color;
    const auto byte = [](int level) { return static_cast<uint8_t>(level); };
    const SLxBulbValue levels{byte(change.blue), byte(change.green), byte(change.red), byte(change.white)};
    const bool fromPattern = pattern && !pattern->IsEmpty() && change.mode == kReplaceColor;
    const Recolouring recolour(range, change, static_cast<int>(MaxLevel(color)));

    // The last column and row become ends one past the area, then it grows to squares, and the cut
    // to the picture comes last. Columns 3 to 4 of a quad format become 2 up to, but without, 6.
    BulbRect part{area.left, area.top, area.right + 1, area.bottom + 1};
    if (layout.quad) part = part.Even();
    part = Common(part, WholeOf(layout));
    if (part.IsEmpty() || !IsKnown(color)) return;
    const RecolourRow recolourRow = RowFunction(color, std::make_integer_sequence<int, LX_RGB16MB + 1>());

    const uint32_t step = layout.quad ? 2 : 1;
    const auto left = static_cast<uint32_t>(part.left);
    const auto width = static_cast<size_t>(part.Width());
    std::vector<uint32_t> upper(width + 1), lower(width + 1);  // a last square may lack its right half
    SLxBulbValue replacements[BulbPattern::kSide];
    for (auto row = static_cast<uint32_t>(part.top); row < static_cast<uint32_t>(part.bottom); row += step) {
        for (uint32_t i = 0; i < BulbPattern::kSide; i += step)
            replacements[i] = fromPattern ? ColorAt(*pattern, row % BulbPattern::kSide, i) : levels;
        const std::span<uint32_t> first(upper.data(), width), second(lower.data(), width);
        ReadCodes(picture, row, left, first);
        if (!layout.quad) {
            recolourRow(first, left, replacements, recolour);
            WriteCodes(picture, row, left, first);
            continue;
        }
        const bool hasSecond = row + 1 < layout.rows;
        // The row before may have left a result in the spare element, and lamps beyond the picture
        // must count as 0 in the range.
        upper[width] = lower[width] = 0;
        if (hasSecond)
            ReadCodes(picture, row + 1, left, second);
        else
            std::fill(lower.begin(), lower.end(), 0);
        for (size_t i = 0; i < width; i += 2) {
            // Red is the upper left lamp, green the lower left, blue the upper right and white the
            // lower right. The lamp numbers 0 to 3 below follow the same path.
            const SLxBulbValue lamps{byte(static_cast<int>(upper[i + 1])), byte(static_cast<int>(lower[i])),
                                     byte(static_cast<int>(upper[i])), byte(static_cast<int>(lower[i + 1]))};
            const SLxBulbValue changed = recolour(lamps, replacements[(left + i) % BulbPattern::kSide]);
            upper[i] = CodeOfValue(color, 0, changed);
            lower[i] = CodeOfValue(color, 1, changed);
            upper[i + 1] = CodeOfValue(color, 2, changed);
            lower[i + 1] = CodeOfValue(color, 3, changed);
        }
        WriteCodes(picture, row, left, first);
        if (hasSecond) WriteCodes(picture, row + 1, left, second);
    }
}
