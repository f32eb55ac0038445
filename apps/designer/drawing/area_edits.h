// Edits that commands make of a whole area at once: turned, mirrored, inverted, recoloured, shadowed. The area goes
// from StartAt to ExtendTo.
#pragma once

#include "apps/designer/drawing/edit_object.h"
#include "apps/designer/drawing/tool_numbers.h"
#include "libs/bulbdraw/draw_bulb_rect.h"

namespace designer {

class AreaEdit : public CLxEditObj {
public:
    using CLxEditObj::CLxEditObj;
    bool HoldsPicture() const override { return true; }

protected:
    BulbRect Area() const { return {m_start.x, m_start.y, m_current.x, m_current.y}; }
};

// Every level becomes as far from dark as it was from the brightest.
class CLxInvertRect : public AreaEdit {
public:
    const char* ClassName() const override { return "CLxInvertRect"; }
    void Draw(FramePicture& picture) const override;
};

// Left and right change places; in quad mode so that every lamp keeps its colour.
class CLxMirrorRect : public AreaEdit {
public:
    const char* ClassName() const override { return "CLxMirrorRect"; }
    void Draw(FramePicture& picture) const override;
};

class CLxUpsideDownRect : public AreaEdit {
public:
    const char* ClassName() const override { return "CLxUpsideDownRect"; }
    void Draw(FramePicture& picture) const override;
};

// Turns an area around its middle, anticlockwise. Quarter turns bring every bulb of it to a place of its own.
class CLxRotateRect : public AreaEdit {
public:
    CLxRotateRect() : AreaEdit(kToolRotation) {}
    const char* ClassName() const override { return "CLxRotateRect"; }

    void SetRect(const BulbRect& area);
    void SetAngle(int degrees) { m_angle = degrees; }
    BulbRect GetRotatedBounds() const;

    void Draw(FramePicture& picture) const override;

private:
    BulbRect Turned() const;  // the area, in quad mode of whole squares
    void DrawQuarterTurns(FramePicture& picture, int quarters) const;
    void DrawTurned(FramePicture& picture) const;

    BulbRect m_area;
    int m_angle = 0;
};

// Here the point of ExtendTo is the last bulb of the area.
class CLxClearColorRect : public AreaEdit {
public:
    CLxClearColorRect(const BulbRange& range, const BulbChange& change) : m_range(range), m_change(change) {}
    const char* ClassName() const override { return "CLxClearColorRect"; }
    void Draw(FramePicture& picture) const override;

private:
    const BulbRange m_range;
    const BulbChange m_change;
};

// Gives the lit bulbs an outline or a shadow, and all other bulbs of the area the background's colour.
class CLxShadowRect : public AreaEdit {
public:
    CLxShadowRect() : AreaEdit(kToolShadow) {}
    const char* ClassName() const override { return "CLxShadowRect"; }

    void SetArea(const BulbRect& area);
    BulbRect GetArea() const { return Area(); }
    void SetBackgroundColor(const BulbPattern& color) override { m_background = color; }
    void SetShadowColor(const BulbPattern& color) override { m_shadow = color; }
    void SetOutlineSize(int bulbs) { m_size = bulbs; }
    void SetDirection(uint32_t direction) { m_direction = direction; }  // libs/bulbdraw/outline.h

    void Draw(FramePicture& picture) const override;

private:
    BulbPattern m_background, m_shadow;
    int m_size = 1;
    uint32_t m_direction = 0;
};

}  // namespace designer
