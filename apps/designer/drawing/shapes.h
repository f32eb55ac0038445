// Lines, curves, rectangles and ellipses, drawn while they are dragged. All but lines keep handles after that.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "apps/designer/drawing/edit_object.h"
#include "apps/designer/drawing/tool_numbers.h"

namespace designer {

// The draw mode is the width. Shift keeps to multiples of 45 degrees, Ctrl makes the start the middle.
class CLxLineEdit : public OnePatternEdit {
public:
    CLxLineEdit() : OnePatternEdit(kToolLine) {}
    const char* ClassName() const override { return "CLxLineEdit"; }
    bool IsEmpty() const override;  // also after a click
    void SetConstrain(uint32_t isOn) override { m_isConstrained = isOn != 0; }
    void SetFromCentre(uint32_t isOn) override { m_isFromCentre = isOn != 0; }
    void Draw(FramePicture& picture) const override;

private:
    bool m_isConstrained = false;
    bool m_isFromCentre = false;
};

// A curve through its first and last point, bent towards the two between. It takes each of the four where the button is
// released, and ends early at a double click. The draw mode is the width.
class CLxBezierEdit : public OnePatternEdit {
public:
    CLxBezierEdit() : OnePatternEdit(kToolBezier) {}
    const char* ClassName() const override { return "CLxBezierEdit"; }
    bool IsEmpty() const override;  // also while all points are in one place

    // True as long as more points are wanted: the pointer then bends the curve with no button down.
    bool IsCollecting() const { return m_isCollecting; }
    bool AddControlPoint(Point bulb);  // true when it was the last one
    bool FinishAt(Point bulb);

    void MovePointer(Point bulb) override;
    bool Release(Point bulb) override;
    std::vector<Point> Handles() const override;
    bool SelectHandle(Point bulb) override;
    void Finish() override;
    void Draw(FramePicture& picture) const override;

private:
    std::array<Point, 4> Points() const;  // those that are not placed yet follow the pointer

    std::array<Point, 4> m_points;
    size_t m_count = 0;  // points placed
    bool m_isCollecting = true;
    bool m_hasHandles = false;
    int m_selected = -1;
};

// What rectangles and ellipses share. The draw mode has the line's width in its high half and the style in its low one.
// Shift makes both sides alike, Ctrl makes the start the middle.
class BoxEdit : public TwoPatternEdit {
public:
    using TwoPatternEdit::TwoPatternEdit;
    void SetConstrain(uint32_t isOn) override { m_isConstrained = isOn != 0; }
    void SetFromCentre(uint32_t isOn) override { m_isFromCentre = isOn != 0; }

    void MovePointer(Point bulb) override;
    bool Release(Point bulb) override;
    std::vector<Point> Handles() const override;
    bool SelectHandle(Point bulb) override;
    void Finish() override;
    void Draw(FramePicture& picture) const override;

    BulbRect Shape() const;  // as dragged: its sides may be exchanged

protected:
    enum Style : uint32_t { kOutline = 0, kOutlineAndFill = 1, kFill = 2 };
    uint32_t FillStyle() const { return DrawMode() & 0xFFFF; }

    virtual BulbRect DraggedShape() const;
    virtual void AddOutline(BulbRuns& runs, const BulbRect& area, int width) const = 0;
    virtual void AddInside(BulbRuns& runs, const BulbRect& area) const = 0;

private:
    bool m_isConstrained = false;
    bool m_isFromCentre = false;
    bool m_isPlaced = false;  // the shape no longer follows the two points
    bool m_hasHandles = false;
    int m_selected = -1;
    BulbRect m_shape;
};

class CLxEllipseEdit : public BoxEdit {
public:
    CLxEllipseEdit() : BoxEdit(kToolEllipse) {}
    const char* ClassName() const override { return "CLxEllipseEdit"; }

protected:
    void AddOutline(BulbRuns& runs, const BulbRect& area, int width) const override {
        AddEllipseOutline(runs, area, width);
    }
    void AddInside(BulbRuns& runs, const BulbRect& area) const override { AddEllipse(runs, area); }
};

// Also fills areas for commands, without ever having handles.
class CLxFillRect : public BoxEdit {
public:
    explicit CLxFillRect(uint32_t toolNumber = kToolRectangle) : BoxEdit(toolNumber) {}
    const char* ClassName() const override { return "CLxFillRect"; }
    bool Release(Point bulb) override { return Number() != kToolAreaFill && BoxEdit::Release(bulb); }

protected:
    BulbRect DraggedShape() const override;
    void AddOutline(BulbRuns& runs, const BulbRect& area, int width) const override {
        AddRectOutline(runs, area, width);
    }
    void AddInside(BulbRuns& runs, const BulbRect& area) const override;
};

// What gives a whole area one colour.
std::unique_ptr<CLxFillRect> FilledArea(const BulbRect& area, const BulbPattern& color);

}  // namespace designer
