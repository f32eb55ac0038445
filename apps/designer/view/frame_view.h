// One frame of a sequence, to draw on. What else can be done with it is up to the parts of the view (view_part.h).
#pragma once

#include <QPlainTextEdit>

#include "apps/designer/document/sequence_doc.h"
#include "apps/designer/view/live_edit.h"
#include "apps/designer/view/view_part.h"
#include "apps/designer/workbench.h"
#include "libs/bulbview/bulb_view.h"
#include "platform/window/document.h"
#include "platform/window/window_timer.h"

namespace designer {

class CLxMoveRect;

class CLxeditView : public BulbView, public platform::View {
public:
    static constexpr int kNumber = 59648;

    CLxeditView(CLxeditDoc& document, Workbench& bench);
    ~CLxeditView() override;

    CLxeditDoc& Sequence() const { return m_doc; }
    Workbench& Bench() const { return m_bench; }
    int CurrentFrame() const { return m_frame; }

    struct OnShow {
        int frame = 0, count = 0;
        uint32_t kind = 0;                       // FourCC("grp ")
        const tag_LX_GRP_HDR* header = nullptr;  // of one with a picture
    };
    OnShow Shown() const;  // the current frame, or the one that plays in its place

    void GoTo(int frame);     // to the nearest one that there is, unless a part wants to stay
    void CarryTo(int frame);  // what was undone here can be done there

    CLxPSFrameParams* Properties() const;          // the open sheet, when it is for this view
    bool IsFree() const { return !Properties(); }  // for commands that change the list of frames

    template <class Kind>
    Kind* Part() const {  // of that kind
        for (const auto& part : m_parts)
            if (auto* found = dynamic_cast<Kind*>(part.get())) return found;
        return nullptr;
    }

    void Zoom(int zoom, QPoint still);  // as near as it gets, and for the next frame of such a sign, too
    void Fit() { FitWindow(Fit::GrowOrShrink); }

    bool ShowsTexts() const { return m_showsTexts; }  // of text frames, and samples of live data
    void ShowTexts(bool show);

    // What is on show, with all that was drawn on it; no bulbs for a frame without a picture.
    ConstBulbView Bulbs() const;
    ConstBulbView BulbsWithText() const;           // the same, and the text of a text frame unless that is hidden
    QPoint CurrentBulb() const { return m_bulb; }  // column and row of the one last under the pointer, or at the caret
    SLxBulbValue CurrentColor() const;             // of that bulb; in quad formats of its square

    // --- Edits

    // That commands are for: what is selected, or the whole frame. Empty when the selection lies beside the frame.
    BulbRect Area() const;
    void Select(const BulbRect& area);  // with the Block tool; nothing is selected after an empty area

    void FinishEdit();                             // what is under the pointer becomes part of the frame
    void Apply(std::unique_ptr<CLxEditObj> edit);  // and after it a command's own edit; what was selected stays so

    bool IsInQuadMode() const { return m_live.IsInQuadMode(); }  // squares of four bulbs stay together
    void SetQuadMode(bool isOn);

    // Its present picture takes the place of the frame, until a frame is to be shown again.
    void ShowPreview(const SequencePreview& preview);
    void EndPreview(int frame);

    void ToolChanged();               // what was under the pointer is done
    void ChoiceChanged(Choice what);  // what can still be changed takes it on

    // --- For the parts that work with the pointer and the keys

    bool CanDraw() const { return Edits(); }  // on the frame on show

    QPoint Caret() const { return m_caret; }  // where keys draw, and pasted blocks come to lie
    void SetCaret(QPoint bulb);               // to the nearest one in the frame
    void ScrollTo(const QRect& bulbs);        // as far as it takes to see them

    // The edit under the pointer, if there is one of that kind. Whoever has changed it draws it anew.
    template <class Edit>
    Edit* LiveAs() const {
        return m_live.As<Edit>();
    }
    void Begin(std::unique_ptr<CLxEditObj> edit);
    void BeginBlock(std::unique_ptr<CLxMoveRect> block);
    void Redraw();
    void DiscardEdit();

    // The text that keys go to, if there is one. Whoever has changed it says so.
    CLxTextEdit* ActiveText() const;
    void TextChanged();
    void TakeTextStyle();  // as chosen, from its caret on

    // What the tool in use does while a button is held.
    void BeginStroke(QPoint bulb, PointerKeys keys);
    void ContinueStroke(QPoint bulb, PointerKeys keys);
    void EndStroke();
    void Click(QPoint bulb, PointerKeys keys = {});  // a stroke that ends where it begins
    bool IsInStroke() const { return m_live.IsDragging(); }
    void ForgetPress();  // when somebody else has heard of its end

    void Update(const platform::View* sender, intptr_t hint) override;
    const platform::CommandHandler* FindHandler(int number) const override;

    QSize sizeHint() const override { return PictureSize(); }

protected:
    bool event(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void keyReleaseEvent(QKeyEvent* event) override;
    void inputMethodEvent(QInputMethodEvent* event) override;
    bool viewportEvent(QEvent* event) override;
    bool focusNextPrevChild(bool) override { return false; }  // tabs move the caret
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    void AddCommands();
    void Render();
    void PauseEdit();

    FrameEdits* Edits() const { return m_doc.Edits(m_frame); }
    void ShowBulbs(const void* bulbs, const QRect& changed);
    void ShowDrawing();
    void ShowMarks();
    QRect MarkAt(Point handle) const;

    PointerPlace PointerAt(QPoint place, Qt::MouseButton button, Qt::KeyboardModifiers keys) const;
    void Follow(const PointerPlace& place);
    void ShowCursor(const PointerPlace& place);
    bool HeldKeysChanged(const QKeyEvent& key);
    void PickColor(bool isLeft);
    void ScrollOn();
    void TakeTurn();
    void MakePicture();
    void Undo();
    void Redo();
    void Leave();

    CLxeditDoc& m_doc;
    Workbench& m_bench;
    int m_frame = 1;
    const SequencePreview* m_preview = nullptr;  // that is on show
    bool m_showsTexts = true;
    const CLxFrame* m_shown = nullptr;  // by which a frame is known whose number has changed
    QPoint m_bulb, m_caret;
    LiveEdit m_live;
    QCursor m_toolCursor;
    QRegion m_marks;                          // the handles as painted
    Qt::MouseButton m_button = Qt::NoButton;  // that draws, or picks a colour
    platform::WindowTimer m_scrolling;        // while it is held at the border
    QPlainTextEdit* m_text;                   // in place of a picture, for frames without one
    std::vector<std::unique_ptr<ViewPart>> m_parts;
    ViewPart* m_pressed = nullptr;  // the one that took the button
};

}  // namespace designer
