/*
 * Shows one frame of a sequence, as bulbs if it has a picture and as text otherwise, and passes
 * paints and changes on to the view's parts. A change in the document arrives in Update(), which
 * repaints the drawing alone or calls Render() for the whole frame; Bulbs() chooses between
 * preview, edits at hand and stored drawing. m_frame is the number on show, counted from 1, and
 * m_shown the frame itself, by which the view finds its place again when the list changes. While
 * m_preview is set, the preview is shown instead.
 */
#include "apps/designer/view/frame_view.h"

#include <QContextMenuEvent>
#include <QMdiSubWindow>
#include <QPainter>
#include <QScrollBar>
#include <QTimer>
#include <algorithm>
#include <utility>

#include "apps/designer/areas/area_commands.h"
#include "apps/designer/command_numbers.h"
#include "apps/designer/document/frame_text.h"
#include "apps/designer/drawing/tool_numbers.h"
#include "apps/designer/drawing/tool_table.h"
#include "apps/designer/properties/properties_sheet.h"
#include "apps/designer/text/text_frame_part.h"
#include "apps/designer/view/edit_list.h"
#include "apps/designer/view/frame_dialogs.h"
#include "apps/designer/view/preview_part.h"
#include "libs/datafile/graphic_frame.h"
#include "platform/window/controls.h"
#include "platform/window/program.h"
#include "platform/window/standard_commands.h"

namespace designer {

using namespace platform;

static constexpr int kFirstZoom = 2;
static constexpr char kZoomSection[] = "ZoomMode";  // a zoom for each kind of sign

CLxeditView::CLxeditView(CLxeditDoc& document, Workbench& bench)
    : View(document),
      m_doc(document),
      m_bench(bench),
      m_live(bench),
      m_scrolling([this] { ScrollOn(); }),
      m_text(new QPlainTextEdit(this)) {
    SetNumber(*this, kNumber);
    setFocusPolicy(Qt::StrongFocus);
    setInputMethodHints(Qt::ImhMultiLine);
    viewport()->setMouseTracking(true);
    m_text->setReadOnly(true);
    m_text->setFocusPolicy(Qt::ClickFocus);
    m_text->setFrameShape(NoFrame);
    // With room for nothing but the scroll bar, that would come and go for ever.
    m_text->setMinimumWidth(2 * style()->pixelMetric(QStyle::PM_ScrollBarExtent));
    m_text->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(m_text, &QWidget::customContextMenuRequested, this, [this](QPoint place) {
        QContextMenuEvent event(QContextMenuEvent::Mouse, place, m_text->mapToGlobal(place));
        contextMenuEvent(&event);  // the same for all frames
    });

    const SLxBulbLayout& sign = m_doc.Layout();
    SetSign(sign.rows, sign.columns, sign.color);
    const int zoom = Profile().GetNumber(kZoomSection, m_doc.SignName(), kFirstZoom);
    // A stored zoom of 0 or less gives kFirstZoom, and one above kMostZoom gives kMostZoom.
    SetZoom(zoom > 0 ? std::min(zoom, kMostZoom) : kFirstZoom);
    AddCommands();
    m_parts = MakeViewParts(*this);
    ToolChanged();
    Render();
    QTimer::singleShot(0, this, [this] {  // once it has its place in the window
        Fit();
        // Zoomed while it filled the main window, the picture has another size than before.
        if (const auto* window = qobject_cast<QMdiSubWindow*>(parentWidget()))
            connect(window, &QMdiSubWindow::windowStateChanged, this, [this](Qt::WindowStates former) {
                if (former & Qt::WindowMaximized) Fit();
            });
    });
}

// A shape that still had its handles here stays on the frame, which other windows go on showing.
CLxeditView::~CLxeditView() {
    // m_parts is already empty while the parts are destroyed, so Part() finds none of them from
    // then on.
    std::exchange(m_parts, {});  // they still have a whole view
    if (m_doc.Views().size() > 1) FinishEdit();
}

void CLxeditView::AddCommands() {
    // Without the pointer over it the picture keeps its middle.
    const auto zoomBy = [this](int step) {
        const QPoint pointer = viewport()->mapFromGlobal(QCursor::pos());
        Zoom(BulbView::Zoom() + step, viewport()->underMouse() ? pointer : viewport()->rect().center());
        Fit();
    };
    Handle({
        {kEditUndo, [this] { Undo(); },
         EnabledIf([this] { return Edits() && (m_live.HasChanges() || !Edits()->IsEmpty()); })},
        {kEditRedo, [this] { Redo(); }, EnabledIf([this] { return Edits() && !m_live.undone.IsEmpty(); })},
        {kEditList, [this] { ShowEditList(*Edits(), m_live.undone, this); }, EnabledIf([this] { return CanDraw(); })},
        {kFileInfo, [this] { ShowFileInfo(m_doc, this); }},
        {kFileProperties, [this] { m_doc.EditProperties(this); }},
        {kZoomIn, [=] { zoomBy(1); }, EnabledIf([this] { return BulbView::Zoom() < kMostZoom; })},
        {kZoomOut, [=] { zoomBy(-1); }, EnabledIf([this] { return BulbView::Zoom() > 1; })},
    });
}

// While a sequence plays, it is for looking at.
const CommandHandler* CLxeditView::FindHandler(int number) const {
    const CommandHandler* handler = View::FindHandler(number);
    if (!m_doc.IsPlaying()) return handler;
    static const CommandHandler kNotNow{[] {}, EnabledIf([] { return false; })};
    constexpr int kForLooking[] = {kPreview,  kStopPreview, kPausePreview, kZoomIn,       kZoomOut,
                                   kAreaZoom, kFileInfo,    kPrint,        kPrintPreview, kPrintSetup};
    // Tools are stopped even where this view has no handler for them, except the move tool; other
    // commands without a handler are passed on as null.
    const bool isTool = std::ranges::find(ToolRows(), number, &ToolRow::command) != ToolRows().end();
    const bool changes =
        handler ? std::ranges::find(kForLooking, number) == std::end(kForLooking) : isTool && number != kMoveTool;
    return changes ? &kNotNow : handler;
}

// --- What is shown

void CLxeditView::Update(const View*, intptr_t hint) {
    if (hint == CLxeditDoc::kFinishEdits) return FinishEdit();
    if (hint == CLxeditDoc::kPauseEdits) return PauseEdit();
    // The named hints must be tested before this. Another negative hint is the number of a frame
    // whose drawing changed: -5 repaints a view that shows frame 5, and views of other frames
    // ignore it. From 0 up the whole frame is rendered again.
    if (hint == -m_frame) return ShowDrawing();
    if (hint < 0) return;
    // Others may have come or gone before the frame on show.
    if (m_doc.Frame(m_frame) != m_shown)
        if (const int number = m_doc.NumberOf(m_shown)) m_frame = number;
    // With a frame put in before it, frame 5 is found again as 6. For a deleted frame NumberOf()
    // gives 0, so the number stays and is limited to the last: 10 becomes 9 if 9 are left.
    m_frame = std::min(m_frame, m_doc.FrameCount());
    Render();
}

CLxeditView::OnShow CLxeditView::Shown() const {
    if (m_preview) {
        // The header in the result points into what the preview holds, so it is for use at once
        // and not for keeping.
        const CLxPreviewEngine::Place& place = m_preview->Shown();
        return {static_cast<int>(place.frame), static_cast<int>(place.frameCount), place.kind, &place.header};
    }
    const CLxFrame* frame = m_doc.Frame(m_frame);
    const auto* graphic = dynamic_cast<const CLxGphFrame*>(frame);
    return {m_frame, m_doc.FrameCount(), frame ? frame->Type() : 0, graphic ? graphic->GphHdr() : nullptr};
}

// A null pointer in the result means that the frame has no picture; Render() then shows text.
ConstBulbView CLxeditView::Bulbs() const {
    if (m_preview) return {m_doc.Layout(), m_preview->Picture().data()};
    if (Edits() && !Edits()->IsAsStored()) return Edits()->Picture().Shown();
    return {m_doc.Layout(), m_doc.Drawing(m_frame)};
}

ConstBulbView CLxeditView::BulbsWithText() const {
    const auto* texts = Part<TextFramePart>();  // gone before the rest of the view
    const std::byte* picture = texts && !m_preview ? texts->Picture() : nullptr;
    return picture ? ConstBulbView{m_doc.Layout(), picture} : Bulbs();
}

void CLxeditView::ShowPreview(const SequencePreview& preview) {
    // Kept as a pointer, so the preview must live until EndPreview() is called.
    m_preview = &preview;
    m_text->hide();
    ShowBulbs(Bulbs().bulbs, Picture().rect());
    m_doc.ShowTitle();
    m_bench.viewChanged();
}

void CLxeditView::EndPreview(int frame) {
    // Cleared first, or Render() would draw the preview again instead of the frame.
    m_preview = nullptr;
    GoTo(frame);
}

void CLxeditView::Render() {
    SetGrid(m_bench.hasGrid, QColor(64, 64, 64));
    m_shown = m_doc.Frame(m_frame);
    const void* bulbs = Bulbs().bulbs;
    if (window()->focusWidget() == m_text) setFocus();  // or the next control would get the keys of a text that hides
    m_text->setVisible(!bulbs);
    const QRect whole = Picture().rect();
    if (bulbs)
        ShowBulbs(bulbs, whole);
    else if (m_shown)
        m_text->setPlainText(ToQt(TextOf(*m_shown)));
    // The parts hear of the frame after m_shown and the picture are up to date.
    for (const auto& part : m_parts) part->FrameShown();
    m_bench.viewChanged();
}

void CLxeditView::ShowDrawing() {
    const FramePicture& picture = Edits()->Picture();
    ShowBulbs(picture.Shown().bulbs, QRectOf(picture.Changed().Bounds()));  // parts may have changes of their own
    ShowMarks();
}

void CLxeditView::resizeEvent(QResizeEvent* event) {
    BulbView::resizeEvent(event);
    m_text->setGeometry(rect());
}

void CLxeditView::Zoom(int zoom, QPoint still) {
    SetZoom(std::clamp(zoom, 1, kMostZoom), still);
    Profile().SetNumber(kZoomSection, m_doc.SignName(), BulbView::Zoom());
}

void CLxeditView::ShowTexts(bool show) {
    m_showsTexts = show;
    Render();
}

SLxBulbValue CLxeditView::CurrentColor() const {
    const ConstBulbView shown = BulbsWithText();
    if (!shown.bulbs) return {};
    // In a quad layout the bulbs go in blocks of 2 by 2, and the first of the block counts: bulb
    // 7, 5 becomes 6, 4.
    const int side = m_doc.Layout().quad ? 2 : 1;
    return ColorAt(shown, static_cast<uint32_t>(m_bulb.y() / side * side),
                   static_cast<uint32_t>(m_bulb.x() / side * side));
}

// Sequences of other formats may have changed the colours in which bulbs are seen.
void CLxeditView::ShowBulbs(const void* bulbs, const QRect& changed) {
    SetMonoColor(m_bench.settings.monoColor);
    QRect shown = changed;
    const auto* seen = static_cast<const std::byte*>(bulbs);
    // Each part gets the picture that the one before it returned, so their order matters. A
    // preview is shown without them.
    if (!m_preview)
        for (const auto& part : m_parts) seen = part->Seen(seen, shown);
    Show({seen, m_doc.Layout().size}, shown);
}

QRect CLxeditView::MarkAt(Point handle) const {
    return PlaceOf({handle.x - 1, handle.y - 1, 3, 3});
}

void CLxeditView::ShowMarks() {
    QRegion marks;
    for (const Point handle : m_live.Handles()) marks += MarkAt(handle);
    // Both the new marks and the former ones, or moved handles would leave their old marks behind.
    viewport()->update(marks | std::exchange(m_marks, marks));
}

void CLxeditView::paintEvent(QPaintEvent* event) {
    BulbView::paintEvent(event);
    if (m_preview) return;
    QPainter painter(viewport());
    for (const Point handle : m_live.Handles()) {
        // drawRect() with a pen paints one pixel beyond the width and height, so without this the
        // mark would stick out of the region that ShowMarks() repaints.
        const QRect mark = MarkAt(handle).adjusted(0, 0, -1, -1);
        painter.setPen(Qt::black);
        painter.drawRect(mark);
        painter.setPen(Qt::white);
        painter.drawRect(mark.adjusted(1, 1, -1, -1));
    }
    for (const auto& part : m_parts) part->PaintOver(painter);
}

void CLxeditView::ScrollTo(const QRect& bulbs) {
    const QRect place = PlaceOf(bulbs), seen = viewport()->rect();
    const auto scroll = [](QScrollBar& bar, int first, int last, int end) {
        if (first < 0) bar.setValue(bar.value() + first);
        // right() and bottom() of a QRect are the last pixel itself: with an end of 400 and a last
        // pixel of 410 the bar moves by 11, and 410 lands on 399.
        if (last >= end) bar.setValue(bar.value() + last - end + 1);
    };
    scroll(*horizontalScrollBar(), place.left(), place.right(), seen.width());
    scroll(*verticalScrollBar(), place.top(), place.bottom(), seen.height());
}

// --- Frames

CLxPSFrameParams* CLxeditView::Properties() const {
    // The sheet hangs on the bench and may belong to another view, in which case it counts as none
    // here.
    CLxPSFrameParams* sheet = m_bench.properties;
    return sheet && &sheet->View() == this ? sheet : nullptr;
}

// In another window something may still be at hand on the frame.
void CLxeditView::Leave() {
    FinishEdit();
    const bool isSeen = std::ranges::any_of(m_doc.Views(), [this](const View* view) {
        return view != this && static_cast<const CLxeditView*>(view)->m_frame == m_frame;
    });
    if (!isSeen) m_doc.Left(m_frame);
}

void CLxeditView::GoTo(int frame) {
    // A part may refuse, and then nothing has been changed yet.
    if (!std::ranges::all_of(m_parts, [](const auto& part) { return part->MayLeave(); })) return;
    Leave();
    m_live.undone.Clear();
    // Callers may pass a number beyond the ends: with 10 frames, 11 gives 10 and 0 gives 1.
    m_frame = std::clamp(frame, 1, m_doc.FrameCount());
    Render();
}

// Unlike GoTo(), this hands the edits to m_live.undone instead of clearing it, and neither asks
// the parts nor clamps the number, so `frame` must lie in 1 to the frame count. FinishEdit() comes
// first, so that a shape still at hand is dealt with before the edits are handed over.
void CLxeditView::CarryTo(int frame) {
    FinishEdit();
    if (Edits()) m_live.undone.Leave(*Edits());
    Leave();
    m_frame = frame;
    Render();
}

}  // namespace designer
