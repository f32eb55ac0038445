/*
 * Copies, scales, moves and converts areas of bulbs between pictures. StretchBulbRect first brings
 * the source into the target's format through ConvertBulbs and calls itself again, then scales
 * with Resample if the sizes differ, and hands the result to Combine, which draws it under the
 * draw mode. From there on only codes are moved, so both pictures must share a format by that
 * point. StretchBulbPlanes goes through a temporary picture, because source and target areas may
 * overlap.
 */
#include "libs/bulbdraw/copy_bulbs.h"

#include <algorithm>
#include <vector>

#include "libs/bulbconv/master_colors.h"
#include "libs/bulbdraw/bulb_codes.h"
#include "libs/bulbdraw/bulb_pattern.h"
#include "libs/bulbdraw/outline.h"
#include "platform/picture/bitmap.h"
#include "platform/picture/raster.h"

namespace rop = platform::rop;

namespace {

// Bitwise work on codes: code 6 drawn over 3 gives 7 when added, 1 when subtracted, 2 when masked
// and 5 when inverted. Any other mode replaces.
int OperationOf(uint32_t drawMode) {
    switch (drawMode) {
        case kDrawAdd:
            return rop::D | rop::S;
        case kDrawSubtract:
            return rop::D & ~rop::S;
        case kDrawMask:
            return rop::D & rop::S;
        case kDrawInvert:
            return rop::D ^ rop::S;
        default:
            return rop::S;
    }
}

// Expects both pictures in one format, since layers are paired by index. Outlines depend on which
// bulbs are lit, which no bitwise operation on single layers can tell.
void Combine(const ConstBulbView& from, const BulbRect& area, const MutableBulbView& to, platform::Point at,
             const BulbCopy& how) {
    if (how.drawMode == kDrawOutline)
        return CopyBulbRectTransparent(from, area, to, at, how.outlineWidth, how.pairMode);
    for (uint32_t i = 0; i < to.Layers(); ++i)
        Blit(to.Layer(i), {at.x, at.y, area.Width(), area.Height()}, from.Layer(i), {area.left, area.top},
             OperationOf(how.drawMode));
}

// Where the bulbs of one scaled row or column come from.
class Scale {
public:
    // At least 1, so an empty target does not divide by zero.
    Scale(int first, int length, int scaledLength, bool inPairs)
        : m_first(first), m_length(length), m_scaled(std::max(scaledLength, 1)), m_inPairs(inPairs) {}

    // Without pairs, first 5 and length 4 scaled to 8 takes place 7 from 5 + 28 / 8 = 8. In pairs
    // both places start from the even one and keep their own parity: first 2 and length 2 scaled
    // to 8 takes place 7 from 3, as 2 + 12 / 8 is 3, rounded to 2, plus 1.
    int operator()(int at) const {
        const int even = m_inPairs ? at & ~1 : at;
        const int from = m_first + static_cast<int>(int64_t{even} * m_length / m_scaled);
        return m_inPairs ? (from & ~1) + (at & 1) : from;
    }

private:
    int m_first, m_length, m_scaled;
    bool m_inPairs;
};

// The part of the scaled area that is wanted, counted from its top left corner.
BulbPicture Resample(const ConstBulbView& from, const BulbRect& area, const BulbSize& scaled, const BulbRect& part,
                     bool inPairs) {
    BulbPicture result(static_cast<uint32_t>(part.Height()), static_cast<uint32_t>(part.Width()), from.layout.color);
    const BulbRect there = Common(area.Grown(1), WholeOf(from.layout));  // pairs may reach one further
    if (there.IsEmpty()) return result;

    const Scale rowOf(area.top, area.Height(), scaled.height, inPairs);
    const Scale columnOf(area.left, area.Width(), scaled.width, inPairs);
    // The index one past the real columns; its code is never filled, so it stays 0 and serves the
    // places outside the picture.
    const size_t dark = static_cast<size_t>(there.Width());
    std::vector<size_t> places;
    for (int x = part.left; x < part.right; ++x) {
        const int column = columnOf(x);
        places.push_back(there.left <= column && column < there.right ? static_cast<size_t>(column - there.left)
                                                                      : dark);
    }
    std::vector<uint32_t> codes(dark + 1), row(places.size());
    // A row that cannot occur, so the first one is read. Enlarged rows repeat their source, and
    // then the mapped codes are used again.
    int read = there.top - 1;
    for (int y = part.top; y < part.bottom; ++y) {
        const int source = rowOf(y);
        if (source < there.top || source >= there.bottom) continue;
        if (source != read) {
            ReadCodes(from, static_cast<uint32_t>(source), static_cast<uint32_t>(there.left),
                      std::span(codes).first(dark));
            for (size_t i = 0; i < row.size(); ++i) row[i] = codes[places[i]];
            read = source;
        }
        WriteCodes(result, static_cast<uint32_t>(y - part.top), 0, row);
    }
    return result;
}

// Of single-coloured bulbs, whatever a window shows at the moment. Copies must not depend on that.
const MasterColors& TrueColors() {
    static const MasterColors colors;
    return colors;
}

// One bulb for each square of four lamps. White lamps count for all colours where no other is lit; on signs without
// levels every colour gets its share of them.
SLxBulbValue MergeSquare(const SLxBulbValue& lamps, tag_LX_SIGN_COLOR from, uint32_t most) {
    const auto level = [](uint32_t value) { return static_cast<uint8_t>(value); };
    if (most == 1) {  // full light or none
        const bool isWhite = lamps.red == 0 && lamps.green == 0 && lamps.blue == 0;
        // Lit from above half: of 255 levels 128 counts and 127 does not.
        const auto lit = [&](uint32_t lamp) { return level(2 * (isWhite ? lamps.white : lamp) > MaxLevel(from)); };
        return {lit(lamps.blue), lit(lamps.green), lit(lamps.red), 0};
    }
    if (MaxLevel(from) == 1) {
        // A coloured lamp gives two thirds of full light to its colour, the white one a third to
        // each.
        const auto mixed = [&](uint32_t lamp) { return level((2 * lamp + lamps.white) * most / 3); };
        return {mixed(lamps.blue), mixed(lamps.green), mixed(lamps.red), 0};
    }
    const auto shown = [&](BulbChannel lamp, uint32_t of) {
        return TrueColors()[MasterEntry(lamp, LevelBits(from), of)];
    };
    platform::Color mixed{shown(kBlueBulb, lamps.blue).blue, shown(kGreenBulb, lamps.green).green,
                          shown(kRedBulb, lamps.red).red};
    if (lamps.red == 0 && lamps.green == 0 && lamps.blue == 0) {
        const platform::Color white = shown(kWhiteBulb, lamps.white);
        // Sums stop at 255, as a byte would wrap round.
        const auto sum = [&](int a, int b) { return level(static_cast<uint32_t>(std::min(a + b, 255))); };
        mixed = {sum(mixed.blue, white.blue), sum(mixed.green, white.green), sum(mixed.red, white.red)};
    }
    // Rounds down: 200 becomes 2 where most is 3.
    return {level(mixed.blue * most / 255), level(mixed.green * most / 255), level(mixed.red * most / 255), 0};
}

// Keeps the size of the source, so the merged bulbs fill only the top left quarter.
// StretchBulbRect halves its area to match.
BulbPicture MergeQuads(const ConstBulbView& picture, tag_LX_SIGN_COLOR color) {
    BulbPicture merged(picture.layout.rows, picture.layout.columns, color);
    for (uint32_t row = 0; row < picture.layout.rows; row += 2)
        for (uint32_t column = 0; column < picture.layout.columns; column += 2)
            merged.layout.SetBulbPixel(
                row / 2, column / 2, merged.bulbs.data(),
                MergeSquare(ColorAt(picture, row, column), picture.layout.color, MaxLevel(color)));
    return merged;
}

}  // namespace

void ClearBulbs(const MutableBulbView& picture, const BulbRect& area) {
    for (uint32_t i = 0; i < picture.Layers(); ++i) Fill(picture.Layer(i), area, 0);
}

BulbPicture ConvertBulbs(const ConstBulbView& picture, tag_LX_SIGN_COLOR color, bool mergeQuads) {
    const SLxBulbLayout& layout = picture.layout;
    if (mergeQuads && layout.quad && MixesColors(color)) return MergeQuads(picture, color);

    BulbPicture converted(layout.rows, layout.columns, color);
    platform::Bitmap shown = ShownBulbs(picture);
    if (shown.IsEmpty()) return converted;
    // The colour table of these bitmaps follows what windows show, so it is replaced before
    // colours are matched.
    if (const BulbKind kind = KindOf(layout.color); kind == BulbKind::Mono || kind == BulbKind::Quad)
        std::ranges::copy(TrueColors().All(), shown.Info().colors);
    if (layout.color == LX_TRI3) {
        // Windows show its green lamps as yellowish as they look. In other formats that would light red ones, too.
        constexpr platform::Color kLamps[] = {{}, {0, 210, 0}, {0, 0, 255}, {0, 210, 255}};
        // The lamps run dark, green, red, both; kTri3Entries tells which table entry each one has.
        for (size_t lit = 0; lit < std::size(kLamps); ++lit) shown.Info().colors[kTri3Entries[lit]] = kLamps[lit];
    }
    ConvDIB2BulbEnh(shown.Info(), shown.Data(), shown.Size(), converted.bulbs.data(), converted.bulbs.size(),
                    layout.rows, layout.columns, color);
    return converted;
}

void StretchBulbRect(const ConstBulbView& from, const BulbRect& fromArea, const MutableBulbView& to,
                     const BulbRect& toArea, const BulbCopy& how) {
    if (from.layout.color != to.layout.color) {
        const BulbPicture converted = ConvertBulbs(from, to.layout.color, how.mergeQuads);
        // ConvertBulbs merges under this same condition, so the two have to change together: {4,
        // 2, 8, 4} becomes {2, 1, 4, 2}.
        const bool isHalf = how.mergeQuads && from.layout.quad && MixesColors(to.layout.color);
        const BulbRect area =
            isHalf ? BulbRect{fromArea.left / 2, fromArea.top / 2, fromArea.right / 2, fromArea.bottom / 2} : fromArea;
        // Formats are equal now, so this goes only one level deep.
        return StretchBulbRect(converted, area, to, toArea, how);
    }
    const BulbSize size{toArea.Width(), toArea.Height()};
    if (size.width == fromArea.Width() && size.height == fromArea.Height())
        return Combine(from, fromArea, to, {toArea.left, toArea.top}, how);

    // Only what shows, and what casts an outline into it.
    BulbRect part = Common(toArea, WholeOf(to.layout).Grown(how.drawMode == kDrawOutline ? how.outlineWidth : 0))
                        .Moved(-toArea.left, -toArea.top);
    // Starts on an even place, since Scale maps squares as wholes counted from the target's
    // corner.
    if (how.pairMode) part = {part.left & ~1, part.top & ~1, part.right, part.bottom};
    if (part.IsEmpty()) return;
    const BulbPicture scaled = Resample(from, fromArea, size, part, how.pairMode);
    Combine(scaled, WholeOf(scaled.layout), to, {toArea.left + part.left, toArea.top + part.top}, how);
}

void StretchBulbPlanes(const MutableBulbView& picture, const BulbRect& fromArea, const BulbRect& toArea,
                       const BulbCopy& how) {
    if (fromArea.IsEmpty()) return;
    BulbPicture moved(static_cast<uint32_t>(fromArea.Height()), static_cast<uint32_t>(fromArea.Width()),
                      picture.layout.color);
    // The source is copied out before it is cleared, and cleared before drawing, or an overlapping
    // target would lose bulbs.
    Combine(picture, fromArea, moved, {0, 0}, {});
    ClearBulbs(picture, fromArea);
    StretchBulbRect(moved, WholeOf(moved.layout), picture, toArea, how);
}
