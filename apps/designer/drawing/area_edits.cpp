#include "apps/designer/drawing/area_edits.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "libs/bulbdraw/bulb_codes.h"
#include "libs/bulbdraw/copy_bulbs.h"
#include "libs/bulbdraw/outline.h"
#include "platform/picture/raster.h"

namespace designer {
namespace {

namespace rop = platform::rop;

using Codes = std::vector<uint32_t>;

void ReadRow(const ConstBulbView& picture, int row, int left, Codes& codes) {
    ReadCodes(picture, static_cast<uint32_t>(row), static_cast<uint32_t>(left), codes);
}
void WriteRow(const BulbView& picture, int row, int left, const Codes& codes) {
    WriteCodes(picture, static_cast<uint32_t>(row), static_cast<uint32_t>(left), codes);
}

// Columns that can change places while every lamp keeps its colour: from an even one to an even one.
BulbRect WithEvenColumns(const BulbRect& area) {
    const int last = area.right - 1;
    return {area.left & ~1, area.top, (last & ~1) + 1, area.bottom};
}

}  // namespace

void CLxInvertRect::Draw(FramePicture& picture) const {
    const BulbView bulbs = picture.Change(Area());
    const uint32_t all = bulbs.layout.color == LX_RGB32KB ? 0x7FFF : 0xFFFFFF;  // the highest bit has no meaning there
    for (uint32_t i = 0; i < bulbs.Layers(); ++i)
        Fill(bulbs.Layer(i), Area(), rop::D ^ rop::P, platform::Brush::Solid(all));
}

void CLxMirrorRect::Draw(FramePicture& picture) const {
    const BulbRect frame = WholeOf(picture.Layout());
    BulbRect area = Common(Area(), frame);
    if (InQuads() && !IsPacked(picture.Layout().color) && !area.IsEmpty()) {
        area = WithEvenColumns(area);
        area = Common({area.left, area.top & ~1, area.right, (area.bottom + 1) & ~1}, frame);
    }
    if (area.IsEmpty()) return;
    const BulbView bulbs = picture.Change(area);
    Codes codes(static_cast<size_t>(area.Width()));
    for (int row = area.top; row < area.bottom; ++row) {
        ReadRow(bulbs, row, area.left, codes);
        std::reverse(codes.begin(), codes.end());
        WriteRow(bulbs, row, area.left, codes);
    }
}

void CLxUpsideDownRect::Draw(FramePicture& picture) const {
    BulbRect area = Common(Area(), WholeOf(picture.Layout()));
    if (InQuads() && !IsPacked(picture.Layout().color) && !area.IsEmpty()) {
        area = WithEvenColumns(area);
        area = {area.left, area.top | 1, area.right, area.bottom & ~1};
    }
    if (area.IsEmpty()) return;
    const BulbView bulbs = picture.Change(area);
    Codes upper(static_cast<size_t>(area.Width())), lower = upper;
    for (int top = area.top, bottom = area.bottom - 1; top < bottom; ++top, --bottom) {
        ReadRow(bulbs, top, area.left, upper);
        ReadRow(bulbs, bottom, area.left, lower);
        WriteRow(bulbs, top, area.left, lower);
        WriteRow(bulbs, bottom, area.left, upper);
    }
}

void CLxRotateRect::SetRect(const BulbRect& area) {
    m_area = area;
    StartAt({area.left, area.top});
    ExtendTo({area.right, area.bottom});
}

BulbRect CLxRotateRect::Turned() const {
    return InQuads() ? m_area.Even() : m_area;
}

namespace {

struct Turn {
    explicit Turn(int degrees)
        : sine(static_cast<int64_t>(std::sin(degrees * 0.017453292522222223) * 1'000'000)),
          cosine(static_cast<int64_t>(std::cos(degrees * 0.017453292522222223) * 1'000'000)) {}

    int64_t sine, cosine;  // in millionths
};

// Nearest, so that no row or column of the area counts more than the others.
int WholeOfMillionths(int64_t value) {
    return static_cast<int>(std::floor(static_cast<double>(value) / 1'000'000 + 0.5));
}

}  // namespace

BulbRect CLxRotateRect::GetRotatedBounds() const {
    const BulbRect area = Turned();
    if (m_angle % 180 == 0) return area;
    const int step = InQuads() ? 2 : 1;
    if (m_angle % 90 == 0) {  // the same block on its side, around the same middle
        const int shift = static_cast<int>(std::floor((area.Width() - area.Height()) / (2.0 * step))) * step;
        const int left = area.left + shift, top = area.top - shift;
        return {left, top, left + area.Height(), top + area.Width()};
    }
    const Turn turn(m_angle);
    const int x = (area.left + area.right) / 2, y = (area.top + area.bottom) / 2;
    BulbRect bounds{x, y, x, y};
    for (int cornerX : {area.left, area.right}) {
        for (int cornerY : {area.top, area.bottom}) {
            const int64_t dx = cornerX - x, dy = cornerY - y;
            const int toX = x + static_cast<int>((dx * turn.cosine - dy * turn.sine) / 1'000'000);
            const int toY = y + static_cast<int>((dx * turn.sine + dy * turn.cosine) / 1'000'000);
            bounds = {std::min(bounds.left, toX), std::min(bounds.top, toY), std::max(bounds.right, toX),
                      std::max(bounds.bottom, toY)};
        }
    }
    return InQuads() ? bounds.Even() : bounds;
}

void CLxRotateRect::Draw(FramePicture& picture) const {
    const int quarters = m_angle % 90 == 0 ? (m_angle / 90 % 4 + 4) % 4 : -1;
    if (quarters == 0) return;
    ClearBulbs(picture.Change(Turned()), Turned());
    if (quarters > 0)
        DrawQuarterTurns(picture, quarters);
    else
        DrawTurned(picture);
}

namespace {

// The bulbs of an area before it was turned, quick to reach one by one. Outside the frame they are dark.
class AreaCodes {
public:
    AreaCodes(const ConstBulbView& picture, const BulbRect& area)
        : m_area(Common(area, WholeOf(picture.layout))),
          m_rows(static_cast<size_t>(std::max(m_area.Height(), 0)),
                 Codes(static_cast<size_t>(std::max(m_area.Width(), 0)))) {
        for (size_t i = 0; i < m_rows.size(); ++i)
            ReadRow(picture, m_area.top + static_cast<int>(i), m_area.left, m_rows[i]);
    }
    uint32_t At(int column, int row) const {
        if (!m_area.Contains(column, row)) return 0;
        return m_rows[static_cast<size_t>(row - m_area.top)][static_cast<size_t>(column - m_area.left)];
    }

private:
    const BulbRect m_area;
    std::vector<Codes> m_rows;
};

}  // namespace

void CLxRotateRect::DrawQuarterTurns(FramePicture& picture, int quarters) const {
    const BulbRect area = Turned(), target = GetRotatedBounds(), part = Common(target, WholeOf(picture.Layout()));
    if (part.IsEmpty()) return;
    const AreaCodes source(picture.Before(), area);
    const BulbView bulbs = picture.Change(part);
    // Whole squares are turned as such: the lamps in them keep their places.
    const int within = InQuads() ? 1 : 0;
    const int lastColumn = (area.Width() - 1) & ~within, lastRow = (area.Height() - 1) & ~within;
    Codes codes(static_cast<size_t>(part.Width()));
    for (int row = part.top; row < part.bottom; ++row) {
        for (int column = part.left; column < part.right; ++column) {
            const int x = (column - target.left) & ~within, y = (row - target.top) & ~within;
            const int fromX = quarters == 1 ? lastColumn - y : quarters == 2 ? lastColumn - x : y;
            const int fromY = quarters == 1 ? x : quarters == 2 ? lastRow - y : lastRow - x;
            codes[static_cast<size_t>(column - part.left)] =
                source.At(area.left + fromX + (column & within), area.top + fromY + (row & within));
        }
        WriteRow(bulbs, row, part.left, codes);
    }
}

void CLxRotateRect::DrawTurned(FramePicture& picture) const {
    const Turn turn(m_angle);
    const BulbRect area = Turned(), bounds = GetRotatedBounds();
    const BulbRect part =
        Common({bounds.left, bounds.top, bounds.right + 1, bounds.bottom + 1}, WholeOf(picture.Layout()));
    if (part.IsEmpty()) return;
    const int within = InQuads() ? 1 : 0;
    const int middleX = (area.left + area.right) / 2 & ~within, middleY = (area.top + area.bottom) / 2 & ~within;
    const AreaCodes source(picture.Before(), area);
    const BulbView bulbs = picture.Change(part);
    Codes codes(static_cast<size_t>(part.Width()));
    for (int row = part.top; row < part.bottom; ++row) {
        ReadRow(bulbs, row, part.left, codes);
        const int64_t dy = (row & ~within) - middleY;
        for (int column = part.left; column < part.right; ++column) {
            const int64_t dx = (column & ~within) - middleX;
            const int fromX = middleX + WholeOfMillionths(turn.cosine * dx - turn.sine * dy);
            const int fromY = middleY + WholeOfMillionths(turn.sine * dx + turn.cosine * dy);
            if (area.Contains(fromX, fromY))
                codes[static_cast<size_t>(column - part.left)] =
                    source.At((fromX & ~within) + (column & within), (fromY & ~within) + (row & within));
        }
        WriteRow(bulbs, row, part.left, codes);
    }
}

void CLxClearColorRect::Draw(FramePicture& picture) const {
    const BulbRect area = Area();
    const BulbRect changed{area.left, area.top, area.right + 1, area.bottom + 1};
    DrawBulbRect(picture.Change(picture.Layout().quad ? changed.Even() : changed), area, m_range, m_change);
}

void CLxShadowRect::SetArea(const BulbRect& area) {
    StartAt({area.left, area.top});
    ExtendTo({area.right, area.bottom});
}

void CLxShadowRect::Draw(FramePicture& picture) const {
    const BulbRect wanted = InQuads() ? Area().Even() : Area(), area = Common(wanted, WholeOf(picture.Layout()));
    if (area.IsEmpty()) return;
    const platform::Bitmap lit = LitBulbs(picture.Before(), area, InQuads());
    const platform::Bitmap covered = WithOutline(lit, m_size, m_direction);
    const BulbView bulbs = picture.Change(area);
    const auto paintUnlit = [&](uint32_t layer, const platform::Bitmap& stays, const BulbPattern& color) {
        if (color.Layout().color != bulbs.layout.color || color.IsEmpty()) return;
        Blit(bulbs.Layer(layer), area, stays, {0, 0}, (rop::S & rop::D) | (~rop::S & rop::P),
             platform::Brush::Pattern(ConstBulbView(color).Layer(layer)));
    };
    for (uint32_t i = 0; i < bulbs.Layers(); ++i) {
        paintUnlit(i, lit, m_shadow);
        paintUnlit(i, covered, m_background);
    }
}

}  // namespace designer
