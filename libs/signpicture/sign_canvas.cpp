/*
 * Paints into the layers of a picture of bulbs. An ink is a pattern made for one color format, and
 * each layer of the picture is filled from the same layer of the ink. Marks are made by clearing
 * strips, and whatever reaches past the sign is cut off.
 */
#include "libs/signpicture/sign_canvas.h"

#include <algorithm>

#include "platform/picture/raster.h"

using platform::Brush;
namespace rop = platform::rop;

BulbPattern SignCanvas::InkFor(platform::Color shown) const {
    const tag_LX_SIGN_COLOR color = Layout().color;
    SLxBulbValue levels = ConvRGB2Bulb(color, shown);
    // Mono signs take their level from red, so the strongest part is moved there; pure blue would
    // otherwise stay dark.
    if (KindOf(color) == BulbKind::Mono) levels.red = std::max({levels.red, levels.green, levels.blue});
    return BulbPattern(color, levels);
}

void SignCanvas::Fill(const BulbRect& area, const BulbPattern& ink) {
    const MutableBulbView bulbs = m_picture;
    // An ink of another format has other layers, so nothing is painted.
    if (ink.Layout().color != Layout().color) return;
    for (uint32_t i = 0; i < bulbs.Layers(); ++i)
        platform::Fill(bulbs.Layer(i), area, rop::P, Brush::Pattern(ConstBulbView(ink).Layer(i)));
}

void SignCanvas::Fill(const platform::ConstPixels& mask, platform::Point at, const BulbPattern& ink) {
    const MutableBulbView bulbs = m_picture;
    if (ink.Layout().color != Layout().color) return;
    // Set bits of the mask take the ink, the others keep what is there.
    for (uint32_t i = 0; i < bulbs.Layers(); ++i)
        Blit(bulbs.Layer(i), {at.x, at.y, mask.width, mask.height}, mask, {0, 0},
             (rop::S & rop::P) | (~rop::S & rop::D), Brush::Pattern(ConstBulbView(ink).Layer(i)));
}

void SignCanvas::DrawOutline(const BulbRect& area, int width) {
    const auto [left, top, right, bottom] = area;
    const BulbRect ring = area.Grown(std::max(width, 0));
    // The upper and lower strips include the corners. A negative width counts as 0 and draws
    // nothing.
    Clear({ring.left, ring.top, ring.right, top});
    Clear({ring.left, bottom, ring.right, ring.bottom});
    Clear({ring.left, top, left, bottom});
    Clear({right, top, ring.right, bottom});
}

void SignCanvas::DrawCrosshairs(const BulbRect& area, int width, int length) {
    const auto [left, top, right, bottom] = area;
    // Centers the bars: from 6 to 10 with width 2, x is 7.
    const int x = left + (area.Width() - width) / 2, y = top + (area.Height() - width) / 2;
    if (top > 0) Clear({x, top - length, x + width, top});
    if (bottom < Area().bottom - 1) Clear({x, bottom, x + width, bottom + length});
    if (left > 0) Clear({left - length, y, left, y + width});
    if (right < Area().right - 1) Clear({right, y, right + length, y + width});
}
