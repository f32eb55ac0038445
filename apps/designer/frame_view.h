// One frame of a sequence, to draw on, with the commands that go through the frames and change their list.
#pragma once

#include <QPlainTextEdit>
#include <QPointer>

#include "apps/designer/frame_dialogs.h"
#include "apps/designer/live_edit.h"
#include "apps/designer/sequence_doc.h"
#include "apps/designer/view_part.h"
#include "apps/designer/workbench.h"
#include "libs/bulbview/bulb_view.h"
#include "platform/window/document.h"
#include "platform/window/window_timer.h"

namespace designer {

class CLxeditView : public BulbView, public platform::View {
public:
    static constexpr int kNumber = 59648;

    CLxeditView(CLxeditDoc& document, Workbench& bench);
    ~CLxeditView() override;

    CLxeditDoc& Sequence() const { return m_doc; }
    Workbench& Bench() const { return m_bench; }
    int CurrentFrame() const { return m_frame; }
    QPoint CurrentBulb() const { return m_bulb; }  // column and row of the one last under the pointer

    struct OnShow {
        int frame = 0, count = 0;
        uint32_t kind = 0;                       // FourCC("grp ")
        const tag_LX_GRP_HDR* header = nullptr;  // of one with a picture
    };
    OnShow Shown() const;  // the current frame, or the one that plays in its place

    SLxBulbValue CurrentColor() const;  // of that bulb; in quad formats of its square

    void GoTo(int frame);  // to the nearest one that there is, unless a part wants to stay

    CLxPSFrameParams* Properties() const;          // the open sheet, when it is for this view
    bool IsFree() const { return !Properties(); }  // for commands that change the list of frames

    BulbRect Area() const;  // that commands are for: what is selected, or the whole frame

    void FinishEdit();                             // what is under the pointer becomes part of the frame
    void Apply(std::unique_ptr<CLxEditObj> edit);  // and after it a command's own edit

    // Its present picture takes the place of the frame, until a frame is to be shown again.
    void ShowPreview(const SequencePreview& preview);
    void EndPreview(int frame);

    void ToolChanged();    // what was under the pointer is done
    void ChoiceChanged();  // of colours or options: a shape that can still be changed takes them on

    void Update(const platform::View* sender, intptr_t hint) override;
    const platform::CommandHandler* FindHandler(int number) const override;

    QSize sizeHint() const override { return PictureSize(); }

protected:
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    void AddCommands();
    void Render();

    const void* Bulbs() const;  // on show; null for a frame without a picture
    FrameEdits* Edits() const { return m_doc.Edits(m_frame); }
    void ShowBulbs(const void* bulbs);
    void ShowEdits() { ShowBulbs(Edits()->Picture().Shown().bulbs); }
    void Follow(QPoint place, Qt::KeyboardModifiers keys);
    void PickColor();
    void ScrollOn();
    void Undo();
    void Redo();
    void Leave();

    void Zoom(int zoom, QPoint still);
    void Fit() { FitWindow(Fit::GrowOrShrink); }

    void AskForFrame();
    void Duplicate();
    void Delete();

    CLxeditDoc& m_doc;
    Workbench& m_bench;
    int m_frame = 1;
    const SequencePreview* m_preview = nullptr;  // that is on show
    QPoint m_bulb;
    LiveEdit m_live;
    RedoList m_redo;
    Qt::MouseButton m_button = Qt::NoButton;  // that draws, or picks a colour
    platform::WindowTimer m_scrolling;        // while it is held at the border
    QPlainTextEdit* m_text;                   // in place of a picture, for frames without one
    QPointer<CDlgDeleteFrame> m_deleteDialog;
    std::vector<std::unique_ptr<ViewPart>> m_parts;
    ViewPart* m_pressed = nullptr;  // the one that took the button
};

}  // namespace designer
