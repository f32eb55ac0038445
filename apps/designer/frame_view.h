// One frame of a sequence, with the commands that go through the frames and change their list.
#pragma once

#include <QPlainTextEdit>
#include <QPointer>

#include "apps/designer/frame_dialogs.h"
#include "apps/designer/sequence_doc.h"
#include "apps/designer/workbench.h"
#include "libs/bulbview/bulb_view.h"
#include "platform/window/document.h"

namespace designer {

class CLxeditView : public BulbView, public platform::View {
public:
    static constexpr int kNumber = 59648;

    CLxeditView(CLxeditDoc& document, Workbench& bench);

    CLxeditDoc& Sequence() const { return m_doc; }
    int CurrentFrame() const { return m_frame; }
    QPoint CurrentBulb() const { return m_bulb; }  // column and row of the one last under the pointer

    void GoTo(int frame);  // to the nearest one that there is

    void Update(const platform::View* sender, intptr_t hint) override;

    QSize sizeHint() const override { return PictureSize(); }

protected:
    void mouseMoveEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    void AddCommands();
    void Render();

    void Zoom(int zoom, QPoint still);
    void Fit() { FitWindow(Fit::GrowOrShrink); }

    void AskForFrame();
    void Duplicate();
    void Delete();

    CLxeditDoc& m_doc;
    Workbench& m_bench;
    int m_frame = 1;
    QPoint m_bulb;
    QPlainTextEdit* m_text;  // in place of a picture, for frames without one
    QPointer<CDlgDeleteFrame> m_deleteDialog;
};

}  // namespace designer
