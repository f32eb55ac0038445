#include "apps/designer/frame_view.h"

#include <QMouseEvent>
#include <algorithm>

#include "apps/designer/command_numbers.h"
#include "apps/designer/frame_text.h"
#include "libs/datafile/graphic_frame.h"
#include "platform/base/prompt.h"
#include "platform/window/controls.h"
#include "platform/window/program.h"
#include "platform/window/standard_commands.h"

namespace designer {

using namespace platform;

static constexpr int kFirstZoom = 2;
static constexpr char kZoomSection[] = "ZoomMode";  // a zoom for each kind of sign

CLxeditView::CLxeditView(CLxeditDoc& document, Workbench& bench)
    : View(document), m_doc(document), m_bench(bench), m_text(new QPlainTextEdit(this)) {
    SetNumber(*this, kNumber);
    setFocusPolicy(Qt::StrongFocus);
    viewport()->setMouseTracking(true);
    m_text->setReadOnly(true);
    m_text->setFocusPolicy(Qt::ClickFocus);
    m_text->setFrameShape(NoFrame);

    const SLxBulbLayout& sign = m_doc.Layout();
    SetSign(sign.rows, sign.columns, sign.color);
    SetMonoColor(m_bench.settings.monoColor);
    const int zoom = Profile().GetNumber(kZoomSection, m_doc.SignName(), kFirstZoom);
    SetZoom(zoom > 0 ? std::min(zoom, kMostZoom) : kFirstZoom);
    AddCommands();
    Render();
}

void CLxeditView::AddCommands() {
    const auto hasFormer = EnabledIf([this] { return m_frame > 1; });
    const auto hasNext = EnabledIf([this] { return m_frame < m_doc.FrameCount(); });
    Handle(
        kFirstFrame, [this] { GoTo(1); }, hasFormer);
    Handle(
        kPreviousFrame, [this] { GoTo(m_frame - 1); }, hasFormer);
    Handle(
        kNextFrame, [this] { GoTo(m_frame + 1); }, hasNext);
    Handle(
        kLastFrame, [this] { GoTo(m_doc.FrameCount()); }, hasNext);
    Handle(kGoToFrame, [this] { AskForFrame(); });

    const auto show = [this](int added) {
        if (added > 0) GoTo(added);
    };
    Handle(kAddFrame, [=, this] { show(m_doc.InsertFrame(FourCC("grp "), m_frame + 1)); });
    Handle(kCopyFrame, [=, this] { show(m_doc.InsertFrameCopy(m_frame, m_frame + 1)); });
    Handle(kDuplicateFrame, [this] { Duplicate(); });
    Handle(
        kDeleteFrame, [this] { Delete(); }, EnabledIf([this] { return m_doc.FrameCount() > 1; }));

    const auto setDefault = [this] {
        m_bench.settings.defaultHeader = *static_cast<CLxGphFrame*>(m_doc.Frame(m_frame))->GphHdr();
    };
    Handle(kSetDefaultTransitions, setDefault, EnabledIf([this] { return HasPicture(m_doc.Frame(m_frame)); }));
    Handle(kFileInfo, [this] { ShowFileInfo(m_doc, this); });

    // Without the pointer over it the picture keeps its middle.
    const auto zoomBy = [this](int step) {
        const QPoint pointer = viewport()->mapFromGlobal(QCursor::pos());
        Zoom(BulbView::Zoom() + step, viewport()->underMouse() ? pointer : viewport()->rect().center());
        Fit();
    };
    Handle(
        kZoomIn, [=] { zoomBy(1); }, EnabledIf([this] { return BulbView::Zoom() < kMostZoom; }));
    Handle(
        kZoomOut, [=] { zoomBy(-1); }, EnabledIf([this] { return BulbView::Zoom() > 1; }));
    Handle(kSnapToImage, [this] { Fit(); });
}

// --- What is shown

void CLxeditView::Update(const View*, intptr_t) {
    m_frame = std::min(m_frame, m_doc.FrameCount());
    Render();
}

void CLxeditView::Render() {
    SetGrid(m_bench.hasGrid);
    const CLxFrame* frame = m_doc.Frame(m_frame);
    const auto* graphic = dynamic_cast<const CLxGphFrame*>(frame);
    m_text->setVisible(!graphic);
    if (graphic)
        Show({graphic->BulbData(), m_doc.Layout().size});
    else if (frame)
        m_text->setPlainText(ToQt(TextOf(*frame)));
    if (m_deleteDialog) m_deleteDialog->SetRange(m_frame, m_doc.FrameCount());
    m_bench.viewChanged();
}

void CLxeditView::resizeEvent(QResizeEvent* event) {
    BulbView::resizeEvent(event);
    m_text->setGeometry(rect());
}

void CLxeditView::Zoom(int zoom, QPoint still) {
    SetZoom(std::clamp(zoom, 1, kMostZoom), still);
    Profile().SetNumber(kZoomSection, m_doc.SignName(), BulbView::Zoom());
}

// --- The pointer

void CLxeditView::mouseMoveEvent(QMouseEvent* event) {
    const QPoint bulb = BulbAt(event->pos());
    if (std::exchange(m_bulb, bulb) != bulb) m_bench.viewChanged();
}

void CLxeditView::wheelEvent(QWheelEvent* event) {
    if (!(event->modifiers() & Qt::ControlModifier)) return BulbView::wheelEvent(event);
    if (const int way = event->angleDelta().y())
        Zoom(BulbView::Zoom() + (way > 0 ? 1 : -1), event->position().toPoint());
}

// --- Frames

void CLxeditView::GoTo(int frame) {
    m_frame = std::clamp(frame, 1, m_doc.FrameCount());
    Render();
}

void CLxeditView::AskForFrame() {
    CDlgGoToFrame dialog(this, m_frame, m_doc.FrameCount());
    if (dialog.exec() == QDialog::Accepted) GoTo(dialog.Frame());
}

void CLxeditView::Duplicate() {
    if (m_doc.FrameCount() >= CLxSequenceFile::kMaxFrames) {
        Ask({"Cannot duplicate any frames because the frame\nlimit will be exceeded. Delete some frames and try again.",
             "", PromptIcon::Warning});
        return;
    }
    CDlgDuplicateFrame dialog(this, m_frame, m_doc.FrameCount());
    if (dialog.exec() == QDialog::Accepted) m_doc.DuplicateFrames(dialog.Wanted());
}

void CLxeditView::Delete() {
    if (!m_deleteDialog) {
        m_deleteDialog = new CDlgDeleteFrame(
            this, [this](int first, int last) { m_doc.RemoveFrames(first, last); }, [this] { GoTo(m_frame + 1); });
        m_deleteDialog->setAttribute(Qt::WA_DeleteOnClose);
        m_deleteDialog->SetRange(m_frame, m_doc.FrameCount());
    }
    m_deleteDialog->show();
    m_deleteDialog->activateWindow();
}

}  // namespace designer
