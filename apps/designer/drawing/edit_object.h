// What all edits of a frame have in common. An edit is made by a tool or a command, fed with bulbs while the pointer
// moves, and kept afterwards: it is its own record and can draw itself again.
//
// Its life: SetColorSide and the settings of its class, the patterns, the draw mode, StartAt and SetQuadMode; then
// ExtendTo for every bulb that the pointer reaches, each time followed by Render. Release tells whether it stays under
// the pointer when the button is up. FrameEdits::Commit takes it into the history.
#pragma once

#include <cstdint>
#include <vector>

#include "apps/designer/drawing/frame_picture.h"
#include "libs/bulbdraw/bulb_pattern.h"
#include "platform/picture/pixels.h"

namespace designer {

using platform::Point;

class CLxEditObj {
public:
    explicit CLxEditObj(uint32_t toolNumber = 0) : m_toolNumber(toolNumber) {}
    virtual ~CLxEditObj() = default;
    CLxEditObj(const CLxEditObj&) = delete;
    CLxEditObj& operator=(const CLxEditObj&) = delete;

    virtual const char* ClassName() const = 0;        // in lists of edits
    uint32_t Number() const { return m_toolNumber; }  // tool_numbers.h

    // An empty edit has changed nothing; it leaves no record.
    virtual bool IsEmpty() const { return m_isEmpty; }

    // Whether the edit stands for the whole frame as it made it: redone on another frame, it puts that picture there.
    virtual bool HoldsPicture() const { return false; }

    // --- Settings

    // 1, the left button, draws with the foreground's colour; 0 with that of the background. Comes before all colours.
    void SetColorSide(uint32_t side) { m_colorSide = side; }
    virtual void SetForegroundPattern(const BulbPattern&) {}
    virtual void SetBackgroundPattern(const BulbPattern&) {}
    virtual void SetForegroundColor(const BulbPattern&) {}
    virtual void SetBackgroundColor(const BulbPattern&) {}
    virtual void SetShadowColor(const BulbPattern&) {}
    virtual void SetDrawMode(uint32_t mode) { m_drawMode = mode; }  // a line width, a size, a shape: each class tells
    void SetQuadMode(uint32_t isOn) { m_quadMode = isOn != 0; }     // squares of four bulbs stay together

    // Shift and Ctrl, for those edits that heed them.
    virtual void SetConstrain(uint32_t) {}
    virtual void SetFromCentre(uint32_t) {}

    // --- Under the pointer

    virtual void StartAt(Point bulb);
    virtual void ExtendTo(Point bulb);
    virtual void Replay();  // exchanges both ends
    Point GetStartPoint() const { return m_start; }
    virtual Point GetCurrentPoint() const { return m_current; }
    virtual BulbRect GetBounds() const { return m_bounds; }  // of all bulbs reached

    // A pointer that moves without drawing: drags a selected handle, which may leave the frame.
    virtual void MovePointer(Point bulb) { m_current = bulb; }

    // True when the edit stays under the pointer after its button was released there.
    virtual bool Release(Point) { return false; }

    // The bulbs by which the edit can be reshaped. They are marked in the window, 3 x 3 bulbs each, and never drawn.
    virtual std::vector<Point> Handles() const { return {}; }
    virtual bool SelectHandle(Point) { return false; }  // false when none lies there: the press ends the edit
    virtual void Finish() {}                            // no handles any more

    // --- Drawing

    // Draws the whole edit on a picture that has all earlier ones and nothing else.
    virtual void Draw(FramePicture& picture) const = 0;

    // Brings the picture up to date with the edit under the pointer. Strokes draw only what is new.
    virtual void Render(FramePicture& picture);

protected:
    void SetEmpty(bool isEmpty) { m_isEmpty = isEmpty; }
    uint32_t ColorSide() const { return m_colorSide; }
    uint32_t DrawMode() const { return m_drawMode; }
    bool InQuads() const { return m_quadMode; }

    Point m_start, m_current;
    BulbRect m_bounds;

private:
    const uint32_t m_toolNumber;
    bool m_isEmpty = true;
    uint32_t m_colorSide = 1;
    uint32_t m_drawMode = 0;
    bool m_quadMode = false;
};

// Edits in one colour, that of their side.
class OnePatternEdit : public CLxEditObj {
public:
    using CLxEditObj::CLxEditObj;
    void SetForegroundPattern(const BulbPattern& pattern) override {
        if (ColorSide() == 1) m_pattern = pattern;
    }
    void SetBackgroundPattern(const BulbPattern& pattern) override {
        if (ColorSide() == 0) m_pattern = pattern;
    }

protected:
    BulbPattern m_pattern;
};

// Edits that draw lines in the colour of their side and fill with the other one.
class TwoPatternEdit : public CLxEditObj {
public:
    using CLxEditObj::CLxEditObj;
    void SetForegroundPattern(const BulbPattern& pattern) override {
        (ColorSide() == 1 ? m_linePattern : m_fillPattern) = pattern;
    }
    void SetBackgroundPattern(const BulbPattern& pattern) override {
        (ColorSide() == 1 ? m_fillPattern : m_linePattern) = pattern;
    }

protected:
    BulbPattern m_linePattern, m_fillPattern;
};

}  // namespace designer
