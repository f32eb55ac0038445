/*
 * Shows one frame of a sequence document, as bulbs or as text, and turns the pointer, keys and
 * commands into edits of it. A press is offered to the view parts first and otherwise goes to
 * m_live, which holds a shape not yet committed; Edits() holds the committed ones and m_redo those
 * undone. New edits clear m_redo, then the document is told through Drawn and the view is
 * refreshed. FinishEdit commits the pending shape before the view leaves a frame, switches tools
 * or applies another edit. During a preview its picture takes the place of the frame's.
 */
#include "apps/designer/frame_view.h"

#include <QMainWindow>
#include <QMenu>
#include <QMenuBar>
#include <QMouseEvent>
#include <QPainter>
#include <QScrollBar>
#include <algorithm>
#include <utility>

#include "apps/designer/command_numbers.h"
#include "apps/designer/draw_bar.h"
#include "apps/designer/drawing/pick_color.h"
#include "apps/designer/frame_text.h"
#include "apps/designer/properties/properties_sheet.h"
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
    : View(document),
      m_doc(document),
      m_bench(bench),
      m_live(bench.tools, bench.palette),
      m_scrolling([this] { ScrollOn(); }),
      m_text(new QPlainTextEdit(this)) {
    SetNumber(*this, kNumber);
    setFocusPolicy(Qt::StrongFocus);
    viewport()->setMouseTracking(true);
    m_text->setReadOnly(true);
    m_text->setFocusPolicy(Qt::ClickFocus);
    m_text->setFrameShape(NoFrame);

    const SLxBulbLayout& sign = m_doc.Layout();
    SetSign(sign.rows, sign.columns, sign.color);
    const int zoom = Profile().GetNumber(kZoomSection, m_doc.SignName(), kFirstZoom);
    // A stored zoom above kMostZoom is cut to it, and zero or less gives kFirstZoom.
    SetZoom(zoom > 0 ? std::min(zoom, kMostZoom) : kFirstZoom);
    AddCommands();
    m_parts = MakeViewParts(*this);
    Render();
}

// A shape that still had its handles here stays on the frame, which other windows go on showing.
CLxeditView::~CLxeditView() {
    std::exchange(m_parts, {});  // they still have a whole view
    if (m_doc.Views().size() > 1) FinishEdit();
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
    const auto isFree = EnabledIf([this] { return IsFree(); });
    Handle(
        kGoToFrame, [this] { AskForFrame(); }, isFree);

    // Takes the number of the added frame; zero or less leaves the view where it is. The handlers
    // copy this function object, as they outlive the call that makes it.
    const auto show = [this](int added) {
        if (added > 0) GoTo(added);
    };
    for (int command : {kAddFrame, kAddGraphicFrame}) {
        Handle(
            command, [=, this] { show(m_doc.InsertFrame(FourCC("grp "), m_frame + 1)); }, isFree);
    }
    Handle(
        kCopyFrame, [=, this] { show(m_doc.InsertFrameCopy(m_frame, m_frame + 1)); }, isFree);
    Handle(
        kDuplicateFrame, [this] { Duplicate(); }, isFree);
    Handle(
        kDeleteFrame, [this] { Delete(); }, EnabledIf([this] { return IsFree() && m_doc.FrameCount() > 1; }));

    const auto canUndo = [this] { return m_live.HasChanges() || (Edits() && !Edits()->IsEmpty()); };
    Handle(
        kEditUndo, [this] { Undo(); }, EnabledIf(canUndo));
    Handle(
        kEditRedo, [this] { Redo(); }, EnabledIf([this] { return Edits() && !m_redo.IsEmpty(); }));

    const auto setDefault = [this] {
        m_bench.settings.defaultHeader = *static_cast<CLxGphFrame*>(m_doc.Frame(m_frame))->GphHdr();
    };
    Handle(kSetDefaultTransitions, setDefault, EnabledIf([this] { return HasPicture(m_doc.Frame(m_frame)); }));
    Handle(kFileInfo, [this] { ShowFileInfo(m_doc, this); });

    // Without the pointer over it the picture keeps its middle.
    const auto zoomBy = [this](int step) {
        const QPoint pointer = viewport()->mapFromGlobal(QCursor::pos());
        // BulbView::Zoom() reads the zoom; the prefix is needed because this class has a Zoom of
        // its own that hides it. A step past the limits is clamped there.
        Zoom(BulbView::Zoom() + step, viewport()->underMouse() ? pointer : viewport()->rect().center());
        Fit();
    };
    Handle(
        kZoomIn, [=] { zoomBy(1); }, EnabledIf([this] { return BulbView::Zoom() < kMostZoom; }));
    Handle(
        kZoomOut, [=] { zoomBy(-1); }, EnabledIf([this] { return BulbView::Zoom() > 1; }));
    Handle(kSnapToImage, [this] { Fit(); });
}

// While a sequence plays, it is for looking at.
const CommandHandler* CLxeditView::FindHandler(int number) const {
    const CommandHandler* handler = View::FindHandler(number);
    if (!m_doc.IsPlaying()) return handler;
    static const CommandHandler kNotNow{[] {}, EnabledIf([] { return false; })};
    constexpr int kForLooking[] = {kPreview,  kStopPreview, kPausePreview, kZoomIn,       kZoomOut,
                                   kFileInfo, kSnapToImage, kPrint,        kPrintPreview, kPrintSetup};
    const std::vector<int> tools = DrawBar::Tools();
    // With a handler, whatever is not listed for looking is blocked; without one, the tools of the
    // draw bar except kMoveTool are. So kDeleteFrame gets the disabled handler, kZoomIn keeps its
    // own, and a number unknown to both stays null.
    const bool changes = handler ? std::ranges::find(kForLooking, number) == std::end(kForLooking)
                                 : number != kMoveTool && std::ranges::find(tools, number) != tools.end();
    return changes ? &kNotNow : handler;
}

// --- What is shown

void CLxeditView::Update(const View*, intptr_t hint) {
    if (hint == CLxeditDoc::kFinishEdits) return FinishEdit();
    // Frames may have been removed: a view at frame 7 goes on with 5 if just 5 are left.
    m_frame = std::min(m_frame, m_doc.FrameCount());
    Render();
}

CLxeditView::OnShow CLxeditView::Shown() const {
    if (m_preview) {
        const CLxPreviewEngine::Place& place = m_preview->Shown();
        return {static_cast<int>(place.frame), static_cast<int>(place.frameCount), place.kind, &place.header};
    }
    const CLxFrame* frame = m_doc.Frame(m_frame);
    const auto* graphic = dynamic_cast<const CLxGphFrame*>(frame);
    return {m_frame, m_doc.FrameCount(), frame->Type(), graphic ? graphic->GphHdr() : nullptr};
}

// Tried in this order: the preview, the picture with edits, the stored bulbs. A frame without
// edits is shown from its own bulbs, so no edit picture has to be made for it. Null makes Render
// show text instead.
const void* CLxeditView::Bulbs() const {
    if (m_preview) return m_preview->Picture().data();
    const auto* graphic = dynamic_cast<const CLxGphFrame*>(m_doc.Frame(m_frame));
    if (graphic && Edits() && (m_live.HasChanges() || !Edits()->IsEmpty())) return Edits()->Picture().Shown().bulbs;
    return graphic ? graphic->BulbData() : nullptr;
}

void CLxeditView::ShowPreview(const SequencePreview& preview) {
    // Not owned: the preview has to live until EndPreview.
    m_preview = &preview;
    m_text->hide();
    ShowBulbs(Bulbs());
    m_doc.ShowTitle();
    m_bench.viewChanged();
}

void CLxeditView::EndPreview(int frame) {
    // Cleared first, because Bulbs would otherwise go on returning the preview's picture when GoTo
    // renders.
    m_preview = nullptr;
    GoTo(frame);
}

void CLxeditView::Render() {
    SetGrid(m_bench.hasGrid, QColor(64, 64, 64));
    const void* bulbs = Bulbs();
    m_text->setVisible(!bulbs);
    if (bulbs)
        ShowBulbs(bulbs);
    else
        m_text->setPlainText(ToQt(TextOf(*m_doc.Frame(m_frame))));
    if (m_deleteDialog) m_deleteDialog->SetRange(m_frame, m_doc.FrameCount());
    for (const auto& part : m_parts) part->FrameShown();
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

SLxBulbValue CLxeditView::CurrentColor() const {
    const void* bulbs = Bulbs();
    if (!bulbs) return {};
    const SLxBulbLayout& sign = m_doc.Layout();
    // On a quad sign the colour is read from the first bulb of a group of 2 by 2: column 7 becomes
    // 7 / 2 * 2 = 6.
    const int side = sign.quad ? 2 : 1;
    const ConstBulbView shown{sign, bulbs};
    return ColorAt(shown, static_cast<uint32_t>(m_bulb.y() / side * side),
                   static_cast<uint32_t>(m_bulb.x() / side * side));
}

// Sequences of other formats may have changed the colours in which bulbs are seen.
void CLxeditView::ShowBulbs(const void* bulbs) {
    SetMonoColor(m_bench.settings.monoColor);
    Show({static_cast<const std::byte*>(bulbs), m_doc.Layout().size});
}

void CLxeditView::paintEvent(QPaintEvent* event) {
    BulbView::paintEvent(event);
    if (m_preview) return;
    QPainter painter(viewport());
    for (const Point handle : m_live.Handles()) {
        // A handle at {10, 6} is marked by the 3 by 3 bulbs from {9, 5}. One pixel is taken off
        // right and bottom, since drawRect draws one past the size. White inside black shows on
        // dark and light bulbs alike.
        const QRect mark = PlaceOf({handle.x - 1, handle.y - 1, 3, 3}).adjusted(0, 0, -1, -1);
        painter.setPen(Qt::black);
        painter.drawRect(mark);
        painter.setPen(Qt::white);
        painter.drawRect(mark.adjusted(1, 1, -1, -1));
    }
    for (const auto& part : m_parts) part->PaintOver(painter);
}

// --- The pointer

void CLxeditView::mousePressEvent(QMouseEvent* event) {
    const PointerPlace place{BulbAt(event->pos()), event->button(), event->modifiers()};
    if (m_pressed) return;
    const auto taker = std::ranges::find_if(m_parts, [&](const auto& part) { return part->Press(place); });
    // The first part to take the press gets the moves and the release too; until then further
    // presses are ignored.
    if (taker != m_parts.end()) return void(m_pressed = taker->get());
    const bool draws = event->button() == Qt::LeftButton || event->button() == Qt::RightButton;
    if (!draws || m_button != Qt::NoButton || m_bench.tools.tool == kToolMove || !Edits()) return;
    m_button = event->button();
    m_bulb = BulbAt(event->pos());
    if (m_bench.tools.tool == kToolGetColor) return PickColor();
    const PointerKeys keys{m_button == Qt::LeftButton, (event->modifiers() & Qt::ShiftModifier) != 0,
                           (event->modifiers() & Qt::ControlModifier) != 0};
    if (m_live.Press(*Edits(), {m_bulb.x(), m_bulb.y()}, keys)) m_redo.Clear();
    m_doc.Drawn(*this, m_frame);
    ShowEdits();
    m_bench.viewChanged();
}

void CLxeditView::mouseMoveEvent(QMouseEvent* event) {
    if (m_pressed) return m_pressed->Move({BulbAt(event->pos()), event->button(), event->modifiers()});
    Follow(event->pos(), event->modifiers());
    constexpr int kBorder = 10, kScrollPeriod = 30;
    const QRect inner = viewport()->rect().adjusted(kBorder, kBorder, -kBorder, -kBorder);
    // While a button is down within 10 pixels of the edge or beyond it, the timer goes on
    // scrolling, as a resting pointer sends no moves.
    if (m_button == Qt::NoButton || inner.contains(event->pos()))
        m_scrolling.Stop();
    else if (!m_scrolling.Runs())
        m_scrolling.Start(kScrollPeriod);
}

void CLxeditView::Follow(QPoint place, Qt::KeyboardModifiers keys) {
    const QPoint bulb = BulbAt(place);
    // Moves within the same bulb end here, so strokes advance bulb by bulb.
    if (std::exchange(m_bulb, bulb) == bulb) return;
    if (m_button != Qt::NoButton && m_bench.tools.tool == kToolGetColor) {
        PickColor();
    } else if (m_bench.tools.tool != kToolMove && m_button == Qt::NoButton && !m_live.IsCollecting()) {
        if (Edits()) Edits()->Picture();  // made now, so that the first stroke begins at once
    } else if (m_live.IsDragging() || m_live.IsCollecting()) {
        // While points are being collected no button need be down; that counts as the left one.
        m_live.Move(*Edits(), {bulb.x(), bulb.y()},
                    {m_button != Qt::RightButton, (keys & Qt::ShiftModifier) != 0, (keys & Qt::ControlModifier) != 0});
        ShowEdits();
    }
    m_bench.viewChanged();
}

// What lies beyond the border comes into sight while the pointer waits there.
void CLxeditView::ScrollOn() {
    const QPoint place = viewport()->mapFromGlobal(QCursor::pos());
    const auto scroll = [](QScrollBar& bar, int at, int size) {
        // The outer eighth on either side scrolls: with a width of 800, below 100 goes back and
        // above 700 goes on.
        if (at < size / 8) bar.setValue(bar.value() - bar.singleStep());
        if (at > size - size / 8) bar.setValue(bar.value() + bar.singleStep());
    };
    scroll(*horizontalScrollBar(), place.x(), viewport()->width());
    scroll(*verticalScrollBar(), place.y(), viewport()->height());
    // After scrolling, another bulb may lie below the resting pointer, so the stroke is carried on
    // to it.
    Follow(place, QGuiApplication::keyboardModifiers());
}

void CLxeditView::mouseReleaseEvent(QMouseEvent* event) {
    // buttons() holds what is still down, so a part is released with the last button.
    if (ViewPart* pressed = event->buttons() ? nullptr : std::exchange(m_pressed, nullptr))
        return pressed->Release({BulbAt(event->pos()), event->button(), event->modifiers()});
    if (event->button() != m_button) return;
    m_button = Qt::NoButton;
    m_scrolling.Stop();
    if (!Edits() || !m_live.Release(*Edits(), {m_bulb.x(), m_bulb.y()})) return viewport()->update();
    m_redo.Clear();
    m_doc.Drawn(*this, m_frame);
    ShowEdits();
}

void CLxeditView::keyPressEvent(QKeyEvent* event) {
    // none_of stops at the first part that takes the key, and the base class then does not see it.
    if (std::ranges::none_of(m_parts, [&](const auto& part) { return part->Key(*event); }))
        BulbView::keyPressEvent(event);
}

void CLxeditView::mouseDoubleClickEvent(QMouseEvent* event) {
    // Qt sends the second press of a double click as this event. It is passed on as a press, or
    // quick clicks would be lost.
    if (!m_live.IsCollecting()) return mousePressEvent(event);
    m_live.DoubleClick(*Edits(), {m_bulb.x(), m_bulb.y()});
    ShowEdits();
}

void CLxeditView::contextMenuEvent(QContextMenuEvent* event) {
    const auto* main = qobject_cast<QMainWindow*>(window());
    // Where the frame can be drawn on, the right button belongs to the drawing tools, so the menu
    // opens only with the move tool or without edits.
    if (!main || (m_bench.tools.tool != kToolMove && Edits())) return;
    QMenu menu;
    menu.addActions(main->menuBar()->actions());
    menu.exec(event->globalPos());
}

void CLxeditView::PickColor() {
    // The size sits above the lower 16 bits of the option: 0x30001 gives 3.
    const int size = static_cast<int>(m_bench.tools.GetToolOption() >> 16);
    m_bench.palette.SetColor(m_button == Qt::LeftButton ? kForeground : kBackground,
                             designer::PickColor(Edits()->Picture().Shown(), {m_bulb.x(), m_bulb.y()}, size));
}

// --- Edits

void CLxeditView::FinishEdit() {
    // Forgetting the button ends a stroke that is still held; its later release no longer matches
    // m_button and is ignored.
    m_button = Qt::NoButton;
    if (!Edits() || !m_live.Commit(*Edits())) return;
    m_redo.Clear();
    m_doc.Drawn(*this, m_frame);
    ShowEdits();
}

void CLxeditView::Apply(std::unique_ptr<CLxEditObj> edit) {
    // A pending shape is committed first, so that it comes before the new edit and Undo takes them
    // back in reverse order.
    FinishEdit();
    if (!Edits() || !Edits()->Commit(std::move(edit))) return;
    m_redo.Clear();
    m_doc.Drawn(*this, m_frame);
    ShowEdits();
}

BulbRect CLxeditView::Area() const {
    return {0, 0, static_cast<int>(m_doc.Layout().columns), static_cast<int>(m_doc.Layout().rows)};
}

void CLxeditView::ToolChanged() {
    FinishEdit();
    viewport()->setCursor(m_bench.tools.tool == kToolMove ? Qt::ArrowCursor : Qt::CrossCursor);
    viewport()->update();
}

void CLxeditView::ChoiceChanged() {
    if (!m_live.HasChanges()) return;
    m_live.Restyle(*Edits());
    ShowEdits();
}

void CLxeditView::Undo() {
    // A pending shape is discarded without passing through m_redo, so Redo does not bring it back;
    // committed edits do pass through it.
    if (m_live.HasChanges())
        m_live.Discard(*Edits());
    else
        m_redo.Undo(*Edits());
    m_doc.Drawn(*this, m_frame);
    ShowEdits();
}

void CLxeditView::Redo() {
    if (m_live.HasChanges()) return;
    m_redo.Redo(*Edits());
    m_doc.Drawn(*this, m_frame);
    ShowEdits();
}

// The picture of a frame that nobody looks at can be made again.
void CLxeditView::Leave() {
    FinishEdit();
    if (Edits()) Edits()->Close();
}

void CLxeditView::wheelEvent(QWheelEvent* event) {
    if (!(event->modifiers() & Qt::ControlModifier)) return BulbView::wheelEvent(event);
    if (const int way = event->angleDelta().y())
        Zoom(BulbView::Zoom() + (way > 0 ? 1 : -1), event->position().toPoint());
}

// --- Frames

CLxPSFrameParams* CLxeditView::Properties() const {
    CLxPSFrameParams* sheet = m_bench.properties;
    // The workbench has one sheet for its views, and it may belong to another one; the result is
    // null then.
    return sheet && &sheet->View() == this ? sheet : nullptr;
}

void CLxeditView::GoTo(int frame) {
    if (!std::ranges::all_of(m_parts, [](const auto& part) { return part->MayLeave(); })) return;
    // Leave needs the old m_frame, since committing reports that number to the document. The clamp
    // below lets callers ask for a frame past the end, as the delete dialog may with m_frame + 1.
    Leave();
    m_redo.Clear();
    m_frame = std::clamp(frame, 1, m_doc.FrameCount());
    Render();
}

void CLxeditView::AskForFrame() {
    CDlgGoToFrame dialog(this, m_frame, m_doc.FrameCount());
    if (dialog.exec() != QDialog::Accepted || dialog.Frame() == m_frame) return;
    FinishEdit();
    // Has to come after committing and before Leave, which closes the edits. Unlike GoTo, this
    // path does not clear m_redo unless a pending shape was committed.
    if (Edits()) m_redo.Leave(*Edits());  // what was undone here can be done there
    Leave();
    m_frame = dialog.Frame();
    Render();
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
        // The dialog is not modal, so a preview may start while it is open; removing then does
        // nothing, as IsPlaying() ends the expression. Render keeps the dialog's range up to date
        // as frames change.
        m_deleteDialog = new CDlgDeleteFrame(
            this, [this](int first, int last) { m_doc.IsPlaying() || m_doc.RemoveFrames(first, last); },
            [this] { GoTo(m_frame + 1); });
        m_deleteDialog->setAttribute(Qt::WA_DeleteOnClose);
        m_deleteDialog->SetRange(m_frame, m_doc.FrameCount());
    }
    m_deleteDialog->show();
    m_deleteDialog->activateWindow();
}

}  // namespace designer
