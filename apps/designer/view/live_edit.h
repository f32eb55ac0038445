// The edit under the pointer of a window: made when a button goes down, fed while the pointer moves, and part of the
// frame when it has ended. Shapes stay after that, to be pulled by their handles.
#pragma once

#include <memory>
#include <vector>

#include "apps/designer/drawing/frame_edits.h"
#include "apps/designer/workbench.h"

namespace designer {

struct PointerKeys {
    bool isLeft = true;  // the button; the right one draws in the background's colour
    bool hasShift = false;
    bool hasCtrl = false;
};

void TakeChoice(CLxEditObj& edit, Choice what, const Workbench& bench);

class LiveEdit {
public:
    explicit LiveEdit(const Workbench& bench) : m_bench(bench) {}

    // What was undone in the window. As soon as another edit becomes part of a frame there is nothing to redo.
    RedoList undone;

    // These draw into the frame's picture.
    void Press(FrameEdits& frame, Point bulb, PointerKeys keys);
    void Move(FrameEdits& frame, Point bulb, PointerKeys keys);
    void Release(FrameEdits& frame, Point bulb);
    void DoubleClick(FrameEdits& frame, Point bulb);

    // One that was made elsewhere: a selection, a pasted block, the edit of a command. Whoever begins or changes it
    // draws it.
    void Begin(FrameEdits& frame, std::unique_ptr<CLxEditObj> edit);
    void Redraw(FrameEdits& frame) { m_edit->Render(frame.Picture()); }
    template <class Edit>
    Edit* As() const {  // null when it is of another kind, or when there is none
        return dynamic_cast<Edit*>(m_edit.get());
    }

    void Commit(FrameEdits& frame);
    void Discard(FrameEdits& frame);

    void Take(Choice what) {  // that was chosen anew
        if (m_edit) TakeChoice(*m_edit, what, m_bench);
    }
    void SetQuadMode(bool isOn);  // squares of four bulbs stay together
    bool IsInQuadMode() const { return m_isInQuadMode; }

    bool HasEdit() const { return m_edit != nullptr; }
    bool HasChanges() const { return m_edit && !m_edit->IsEmpty(); }
    bool IsDragging() const { return m_isDragging; }
    bool IsCollecting() const;  // more points for a curve: it follows the pointer without a button
    std::vector<Point> Handles() const { return m_edit ? m_edit->Handles() : std::vector<Point>(); }

private:
    std::unique_ptr<CLxEditObj> Make(Point bulb, PointerKeys keys) const;

    const Workbench& m_bench;
    std::unique_ptr<CLxEditObj> m_edit;
    bool m_isInQuadMode = false;
    bool m_isLeft = true;
    bool m_isDragging = false;
    bool m_hasHandle = false;  // that the pointer pulls
};

}  // namespace designer
