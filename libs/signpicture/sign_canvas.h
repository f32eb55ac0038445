// A picture of a sign's own lamps, outside any sequence: painted here, then shown by a HeldSign or stored in a frame.
//
//     SignCanvas canvas(rows, columns, color);
//     canvas.Fill(module, canvas.InkFor({.red = 255}));
//     canvas.DrawCrosshairs(module, 2, 8);
//     sign.Show(canvas.Bulbs());
//
// Whatever lies outside the sign is left out.
#pragma once

#include <cstddef>
#include <span>

#include "libs/bulbdraw/bulb_pattern.h"
#include "libs/bulbdraw/bulb_picture.h"
#include "libs/bulbdraw/copy_bulbs.h"

class SignCanvas {
public:
    SignCanvas() = default;  // of no sign
    SignCanvas(uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color) : m_picture(rows, columns, color) {}

    bool IsEmpty() const { return m_picture.bulbs.empty(); }
    const SLxBulbLayout& Layout() const { return m_picture.layout; }
    BulbRect Area() const { return WholeOf(m_picture.layout); }

    // Lights the lamps that make up the colour, as brightly as it asks for. Where all lamps have one colour, any lights
    // them. Exact levels make an ink, too: BulbPattern(color, {.red = 7}).
    BulbPattern InkFor(platform::Color shown) const;

    void Clear(const BulbRect& area) { ClearBulbs(*this, area); }  // dark
    void Clear() { Clear(Area()); }
    void Fill(const BulbRect& area, const BulbPattern& ink);
    // Where a picture of 1 bit is set, whose top left corner comes to `at`: letters, for one.
    void Fill(const platform::ConstPixels& mask, platform::Point at, const BulbPattern& ink);

    // Dark marks around an area of a lit sign: a ring, and a bar on each side that does not lie at the sign's edge.
    void DrawOutline(const BulbRect& area, int width);
    void DrawCrosshairs(const BulbRect& area, int width, int length);

    std::span<const std::byte> Bulbs() const { return std::as_bytes(std::span(m_picture.bulbs)); }
    operator MutableBulbView() { return m_picture; }  // for everything else that can be done to bulbs

private:
    BulbPicture m_picture;
};
