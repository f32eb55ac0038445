// Freehand edits: pencil, brush and eraser. A step costs what it draws, however long the stroke has become.
#pragma once

#include <cstddef>
#include <vector>

#include "apps/designer/drawing/edit_object.h"
#include "apps/designer/drawing/tool_numbers.h"
#include "libs/bulbdraw/draw_bulb_rect.h"

namespace designer {

// The pencil: every bulb on the way, in the colour that the pattern has there.
class CLxPointEdit : public OnePatternEdit {
public:
    CLxPointEdit() : CLxPointEdit(kToolPencil) {}
    const char* ClassName() const override { return "CLxPointEdit"; }

    void SetForegroundPattern(const BulbPattern& pattern) override;
    void SetBackgroundPattern(const BulbPattern& pattern) override;

    void ExtendTo(Point bulb) override;
    void Draw(FramePicture& picture) const override { DrawFrom(picture, 0); }
    void Render(FramePicture& picture) override;

    const std::vector<Point>& Stroke() const { return m_stroke; }

protected:
    using OnePatternEdit::OnePatternEdit;

    virtual void AddWayTo(Point bulb);  // appends what lies between the last bulb and this one, and this one
    virtual void DrawFrom(FramePicture& picture, size_t first) const;
    void DrawAnew() { m_stamp = 0; }  // after a change that concerns the whole stroke

    std::vector<Point> m_stroke;

private:
    size_t m_drawn = 0;    // bulbs of the stroke that are in the picture
    uint64_t m_stamp = 0;  // of the picture, when they were drawn
};

inline constexpr uint32_t kEraserShape = 12;  // follows the shapes of brushes

BulbRuns BrushShape(uint32_t drawMode);  // around the bulb at (0, 0)

// The brush draws with one of twelve shapes, its draw mode. As an eraser it has a square whose size stands in the high
// half of the draw mode, and can take single colours out of the bulbs instead: those that its foreground colour has.
class CLxBrushEdit : public CLxPointEdit {
public:
    explicit CLxBrushEdit(uint32_t toolNumber) : CLxPointEdit(toolNumber) {}
    const char* ClassName() const override { return "CLxBrushEdit"; }
    bool HoldsPicture() const override { return true; }

    void SetForegroundColor(const BulbPattern& color) override;
    void SetDrawMode(uint32_t mode) override;

    // Clears the colours of the foreground instead of painting: the right button does, and Shift while it is held.
    void SetChannelMode(uint32_t isOn);

    void Replay() override;

protected:
    void AddWayTo(Point bulb) override;
    void DrawFrom(FramePicture& picture, size_t first) const override;

private:
    int EraserSize() const { return static_cast<int>(DrawMode() >> 16); }

    BulbRuns m_shape;
    bool m_clearsChannels = false;
    BulbRange m_channels;
};

}  // namespace designer
