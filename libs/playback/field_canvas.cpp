/*
 * Draws data fields into a sign's bulbs, one layer after another, on the picture that Begin has
 * set, so Begin has to come first. Text, and pictures that go over packed pixels, first become a
 * one-bit mask in m_shape. For an outline, CutOut widens this mask in m_outline and clears the
 * bulbs under it, and only then is the content added with OR. Both masks are reused from field to
 * field.
 */
#include "libs/playback/field_canvas.h"

#include <algorithm>

#include "common/bulb_formats.h"
#include "common/bulb_layout.h"
#include "libs/bulbconv/bulb_layers.h"
#include "platform/picture/raster.h"

namespace rop = platform::rop;
using platform::Pixels;
using platform::Rect;

namespace {

// The bulbs that a colour lights in one layer of a picture.
class ColorOfLayer {
public:
    // Packed signs take the whole colour as one pixel; on others a layer shows a single bit of the
    // levels. In the last case layers run through the bits of red, then green, then blue: with 8
    // bits a level, layer 10 is bit 2 of green, as 10 / 8 is 1 and 10 % 8 is 2.
    ColorOfLayer(tag_LX_SIGN_COLOR color, const platform::Color& levels, uint32_t layer) {
        const auto bit = [&](uint32_t level, uint32_t plane) { return level >> plane & 1; };
        const uint32_t bits = LevelBits(color);
        if (IsPacked(color)) {
            m_brush.pixel = PixelOfLevels(color, levels);
        } else if (KindOf(color) == BulbKind::Quad) {
            // Each byte is a row of two one-bit pixels in its top bits: red and blue above, green
            // and the reserved level below.
            m_square[0] = static_cast<uint8_t>(bit(levels.red, layer) << 7 | bit(levels.blue, layer) << 6);
            m_square[1] = static_cast<uint8_t>(bit(levels.green, layer) << 7 | bit(levels.reserved, layer) << 6);
            m_brush.picture = {m_square, 1, 2, 2, 1};
        } else if (KindOf(color) == BulbKind::Mono) {
            m_brush.pixel = bit(levels.red | levels.green | levels.blue | levels.reserved, layer);
        } else {
            const uint8_t components[] = {levels.red, levels.green, levels.blue};
            m_brush.pixel = bit(components[layer / bits % 3], layer % bits);
        }
    }
    // The brush may point into m_square, so a copy would refer to the bulbs of the object it was
    // made from.
    ColorOfLayer(const ColorOfLayer&) = delete;
    ColorOfLayer& operator=(const ColorOfLayer&) = delete;

    const platform::Brush& Brush() const { return m_brush; }

    static uint32_t PixelOfLevels(tag_LX_SIGN_COLOR color, const platform::Color& levels) {
        // Levels are masked to five bits, not scaled: red 31 with blue 1 gives 31 << 10 | 1, but a
        // level of 33 would become 1.
        return color == LX_RGB32KB ? (levels.red & 31u) << 10 | (levels.green & 31u) << 5 | (levels.blue & 31u)
                                   : platform::PixelOf(levels, 24);
    }

private:
    platform::Brush m_brush;
    uint8_t m_square[2] = {};
};

// The part of packed pixels that lies in the area and in the picture.
Pixels PartOf(const Pixels& picture, const Rect& area) {
    // Clips at the right and bottom only, so the area must not begin left of or above the picture.
    const int width = std::min(area.width, picture.width - area.x);
    const int height = std::min(area.height, picture.height - area.y);
    if (width <= 0 || height <= 0) return {};
    // The offset is in whole bytes, which fits packed pixels: column 5 at 24 bits begins at byte
    // 15.
    return {picture.Row(area.y) + area.x * picture.bits / 8, picture.stride, width, height, picture.bits};
}

}  // namespace

FieldCanvas::FieldCanvas(const SignSize& sign)
    : m_sign(sign),
      m_shape(static_cast<int>(sign.columns), static_cast<int>(sign.rows), 1),
      m_outline(static_cast<int>(sign.columns), static_cast<int>(sign.rows), 1) {}

// Both spans are kept without a copy, so their memory has to last until the drawing is done.
void FieldCanvas::Begin(std::span<std::byte> picture, std::span<const std::byte> background) {
    m_picture = picture;
    m_background = background;
}

template <class Visitor>
void FieldCanvas::ForEachLayer(Visitor visit) const {
    for (uint32_t i = 0; i < BulbLayers(m_sign.color); ++i) visit(BulbLayer(m_picture.data(), m_sign, i), i);
}

void FieldCanvas::Restore(const Rect& area, bool isOverlay) {
    // Without a background there is nothing to bring back, and the picture stays as it is.
    if (isOverlay && m_background.empty()) return;
    ForEachLayer([&](const Pixels& layer, uint32_t i) {
        if (!isOverlay) return Fill(layer, area, 0);
        Blit(layer, area, BulbLayer(m_background.data(), m_sign, i), {area.x, area.y}, rop::S);
    });
}

// A field on black blackens its place even when it has nothing to show; one with an outline leaves
// the picture alone.
void FieldCanvas::DrawNothing(const FieldPlace& place) {
    if (place.outline == 0) Restore(place.area, false);
}

void FieldCanvas::Draw(const FieldPlace& place, const platform::Font& font, const TextLook& text) {
    const Rect& area = place.area;
    const int leading = font.Metrics().internalLeading;  // lies above the area and is cut off
    // Clearing just the area is enough, because the later copies read the mask nowhere else.
    Fill(m_shape, area, 0);
    font.DrawMask(m_shape, text.x, area.y - leading, text.text);
    if (place.outline) CutOut(place);

    ForEachLayer([&](const Pixels& layer, uint32_t i) {
        if (text.isSmooth && IsPacked(m_sign.color)) {
            // The part begins at the area's corner, so the text is placed relative to it, and what
            // lies above its first row falls away.
            const Pixels part = PartOf(layer, area);
            if (!place.outline) Fill(layer, area, 0);
            const uint32_t pixel = ColorOfLayer::PixelOfLevels(m_sign.color, text.levels);
            font.DrawSmooth(part, text.x - area.x, -leading, text.text, platform::ColorOf(pixel, layer.bits));
            return;
        }
        const ColorOfLayer color(m_sign.color, text.levels, i);
        // On black, P & S also puts out the bulbs beside the characters. With an outline, D keeps
        // the picture there, while CutOut has already cleared the bulbs that take the colour.
        Blit(layer, area, m_shape, {area.x, area.y}, place.outline ? rop::D | (rop::P & rop::S) : rop::P & rop::S,
             color.Brush());
    });
}

void FieldCanvas::Draw(const FieldPlace& place, const FieldPicture& picture) {
    const Rect& area = place.area;
    const Rect& part = picture.part;
    if (picture.bulbs.empty()) return DrawNothing(place);
    // The bulbs may begin one row or column before the area: for an area at column 5 and a part at
    // column 4, copying starts at 1.
    const platform::Point from{area.x - part.x, area.y - part.y};
    const SignSize size{static_cast<uint32_t>(part.height), static_cast<uint32_t>(part.width), m_sign.color};
    const auto source = [&](uint32_t layer) { return BulbLayer(picture.bulbs.data(), size, layer); };

    if (place.outline && IsPacked(m_sign.color)) {  // levels of packed pixels cannot be added to others
        const platform::ConstPixels pixels = source(0);
        // Black pixels stay out of the mask, so the picture below shows through them.
        for (int y = area.y; y < area.y + area.height; ++y) {
            for (int x = area.x; x < area.x + area.width; ++x)
                SetPixel(m_shape, x, y, GetPixel(pixels, x - part.x, y - part.y) != 0);
        }
        CutOut(place);
    }
    ForEachLayer([&](const Pixels& layer, uint32_t i) {
        Blit(layer, area, source(i), from, place.outline ? rop::D | rop::S : rop::S);
    });
}

// Expects the finished mask in m_shape and has to run before the content is drawn, since it clears
// the shape's own bulbs too.
void FieldCanvas::CutOut(const FieldPlace& place) {
    const Rect& area = place.area;
    // At column 0 with an outline of 1 this begins at -1, so the raster calls get rectangles that
    // reach over the edge.
    const Rect covered = place.Covered();
    Fill(m_outline, covered, 0);
    Blit(m_outline, area, m_shape, {area.x, area.y}, rop::S);
    // Each ring adds copies moved straight and diagonally by its distance. With an outline of 2 a
    // bulb spreads 1 and 2 places in eight directions.
    for (int ring = 1; ring <= place.outline; ++ring) {
        for (int y : {-ring, 0, ring}) {
            for (int x : {-ring, 0, ring})
                Blit(m_outline, {area.x + x, area.y + y, area.width, area.height}, m_shape, {area.x, area.y},
                     rop::S | rop::D);
        }
    }
    ForEachLayer([&](const Pixels& layer, uint32_t) {
        Blit(layer, covered, m_outline, {covered.x, covered.y}, rop::D & ~rop::S);
    });
}
