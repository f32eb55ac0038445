#include "apps/designer/view/frame_view.h"

#include <QMainWindow>
#include <QMdiSubWindow>
#include <QMenu>
#include <QMenuBar>
#include <QMouseEvent>
#include <QPainter>
#include <QScrollBar>
#include <QTimer>
#include <algorithm>
#include <utility>

#include "apps/designer/areas/area_commands.h"
#include "apps/designer/command_numbers.h"
#include "apps/designer/document/frame_text.h"
#include "apps/designer/drawing/block_edit.h"
#include "apps/designer/drawing/footprint.h"
#include "apps/designer/drawing/pick_color.h"
#include "apps/designer/drawing/text_edit.h"
#include "apps/designer/drawing/tool_numbers.h"
#include "apps/designer/drawing/tool_table.h"
#include "apps/designer/properties/properties_sheet.h"
#include "apps/designer/text/text_frame_part.h"
#include "apps/designer/view/edit_list.h"
#include "apps/designer/view/frame_dialogs.h"
#include "apps/designer/view/preview_part.h"
#include "apps/designer/view/tool_cursor.h"
#include "libs/datafile/graphic_frame.h"
#include "platform/window/controls.h"
#include "platform/window/icons.h"
#include "platform/window/program.h"
#include "platform/window/standard_commands.h"

namespace designer {

using namespace platform;

static constexpr int kFirstZoom = 2;
static constexpr int kScrollBorder = 10;            // pixels at the edge, where a dragging pointer scrolls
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
    m_text->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(m_text, &QWidget::customContextMenuRequested, this, [this](QPoint place) {
        QContextMenuEvent event(QContextMenuEvent::Mouse, place, m_text->mapToGlobal(place));
        contextMenuEvent(&event);  // the same for all frames
    });

    const SLxBulbLayout& sign = m_doc.Layout();
    SetSign(sign.rows, sign.columns, sign.color);
    const int zoom = Profile().GetNumber(kZoomSection, m_doc.SignName(), kFirstZoom);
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
    const bool isTool = std::ranges::find(ToolRows(), number, &ToolRow::command) != ToolRows().end();
    const bool changes =
        handler ? std::ranges::find(kForLooking, number) == std::end(kForLooking) : isTool && number != kMoveTool;
    return changes ? &kNotNow : handler;
}

// --- What is shown

void CLxeditView::Update(const View*, intptr_t hint) {
    if (hint == CLxeditDoc::kFinishEdits) return FinishEdit();
    if (hint == CLxeditDoc::kPauseEdits) return PauseEdit();
    if (hint == -m_frame) return ShowDrawing();
    if (hint < 0) return;
    // Others may have come or gone before the frame on show.
    if (m_doc.Frame(m_frame) != m_shown)
        if (const int number = m_doc.NumberOf(m_shown)) m_frame = number;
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
    return {m_frame, m_doc.FrameCount(), frame ? frame->Type() : 0, graphic ? graphic->GphHdr() : nullptr};
}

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
    m_preview = &preview;
    m_text->hide();
    ShowBulbs(Bulbs().bulbs, Picture().rect());
    m_doc.ShowTitle();
    m_bench.viewChanged();
}

void CLxeditView::EndPreview(int frame) {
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
    const int side = m_doc.Layout().quad ? 2 : 1;
    return ColorAt(shown, static_cast<uint32_t>(m_bulb.y() / side * side),
                   static_cast<uint32_t>(m_bulb.x() / side * side));
}

// Sequences of other formats may have changed the colours in which bulbs are seen.
void CLxeditView::ShowBulbs(const void* bulbs, const QRect& changed) {
    SetMonoColor(m_bench.settings.monoColor);
    QRect shown = changed;
    const auto* seen = static_cast<const std::byte*>(bulbs);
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
    viewport()->update(marks | std::exchange(m_marks, marks));
}

void CLxeditView::paintEvent(QPaintEvent* event) {
    BulbView::paintEvent(event);
    if (m_preview) return;
    QPainter painter(viewport());
    for (const Point handle : m_live.Handles()) {
        const QRect mark = MarkAt(handle).adjusted(0, 0, -1, -1);
        painter.setPen(Qt::black);
        painter.drawRect(mark);
        painter.setPen(Qt::white);
        painter.drawRect(mark.adjusted(1, 1, -1, -1));
    }
    for (const auto& part : m_parts) part->PaintOver(painter);
}

// --- The pointer

static PointerKeys KeysOf(Qt::MouseButton button, Qt::KeyboardModifiers keys) {
    return {button != Qt::RightButton, (keys & Qt::ShiftModifier) != 0, (keys & Qt::ControlModifier) != 0};
}

PointerPlace CLxeditView::PointerAt(QPoint place, Qt::MouseButton button, Qt::KeyboardModifiers keys) const {
    return {BulbAt(place), place, button, keys};
}

void CLxeditView::mousePressEvent(QMouseEvent* event) {
    const PointerPlace place = PointerAt(event->pos(), event->button(), event->modifiers());
    if (event->buttons() == event->button()) ForgetPress();  // the end of the last one went to a dialog
    if (m_pressed || m_button != Qt::NoButton) return;
    const auto taker = std::ranges::find_if(m_parts, [&](const auto& part) { return part->Press(place); });
    if (taker != m_parts.end()) return void(m_pressed = taker->get());
    const bool draws = event->button() == Qt::LeftButton || event->button() == Qt::RightButton;
    const uint32_t tool = m_bench.tools.tool;
    if (!draws || tool == kToolBlock || !Edits()) return;
    SetCaret(place.bulb);
    if (tool == kToolMove) return;
    m_button = event->button();
    BeginStroke(place.bulb, KeysOf(m_button, place.keys));
}

void CLxeditView::mouseMoveEvent(QMouseEvent* event) {
    const PointerPlace place = PointerAt(event->pos(), event->button(), event->modifiers());
    Follow(place);
    ShowCursor(place);
    constexpr int kScrollPeriod = 30;
    const QRect inner = viewport()->rect().adjusted(kScrollBorder, kScrollBorder, -kScrollBorder, -kScrollBorder);
    if ((m_button == Qt::NoButton && !m_pressed) || inner.contains(event->pos()))
        m_scrolling.Stop();
    else if (!m_scrolling.Runs())
        m_scrolling.Start(kScrollPeriod);
}

bool CLxeditView::viewportEvent(QEvent* event) {
    if (event->type() == QEvent::Leave)
        for (const auto& part : m_parts) part->PointerAt({});
    return BulbView::viewportEvent(event);
}

void CLxeditView::Follow(const PointerPlace& place) {
    for (const auto& part : m_parts) part->PointerAt(place.bulb);
    const bool isSame = std::exchange(m_bulb, place.bulb) == place.bulb;
    if (m_pressed) m_pressed->Move(place);
    if (isSame) return;
    if (m_pressed) {
        // The part has done it all.
    } else if (m_button != Qt::NoButton || m_live.IsCollecting()) {
        ContinueStroke(place.bulb, KeysOf(m_button, place.keys));
    } else if (m_bench.tools.tool != kToolMove && Edits()) {
        MakePicture();  // now, so that the first stroke begins at once
    }
    m_bench.viewChanged();
}

void CLxeditView::ShowCursor(const PointerPlace& place) {
    std::optional<QCursor> cursor;
    for (const auto& part : m_parts)
        if (!cursor) cursor = part->Cursor(place);
    if (!cursor) cursor = CanDraw() ? m_toolCursor : QCursor();
    if (*cursor != viewport()->cursor()) viewport()->setCursor(*cursor);
}

// What lies beyond the border comes into sight while the pointer waits there.
void CLxeditView::ScrollOn() {
    if (m_doc.IsInUse()) return;
    const QPoint place = viewport()->mapFromGlobal(QCursor::pos());
    const auto scroll = [](QScrollBar& bar, int at, int size) {
        if (at < kScrollBorder) bar.setValue(bar.value() - bar.singleStep());
        if (at >= size - kScrollBorder) bar.setValue(bar.value() + bar.singleStep());
    };
    scroll(*horizontalScrollBar(), place.x(), viewport()->width());
    scroll(*verticalScrollBar(), place.y(), viewport()->height());
    Follow(PointerAt(place, m_button, QGuiApplication::keyboardModifiers()));
}

void CLxeditView::mouseReleaseEvent(QMouseEvent* event) {
    if (!event->buttons()) m_scrolling.Stop();
    if (ViewPart* pressed = event->buttons() ? nullptr : std::exchange(m_pressed, nullptr))
        return pressed->Release(PointerAt(event->pos(), event->button(), event->modifiers()));
    if (event->button() != m_button) return;
    m_button = Qt::NoButton;
    EndStroke();
}

void CLxeditView::ForgetPress() {
    m_pressed = nullptr;
    m_button = Qt::NoButton;
    m_scrolling.Stop();
}

// Windows inside others close with Ctrl+W, which lights white lamps here.
bool CLxeditView::event(QEvent* event) {
    if (event->type() != QEvent::ShortcutOverride ||
        static_cast<QKeyEvent*>(event)->keyCombination() != (Qt::CTRL | Qt::Key_W))
        return BulbView::event(event);
    event->accept();
    return true;
}

void CLxeditView::keyPressEvent(QKeyEvent* event) {
    if (HeldKeysChanged(*event)) return;
    if (std::ranges::none_of(m_parts, [&](const auto& part) { return part->Key(*event); }))
        BulbView::keyPressEvent(event);
}

void CLxeditView::keyReleaseEvent(QKeyEvent* event) {
    if (!HeldKeysChanged(*event)) BulbView::keyReleaseEvent(event);
}

// Shift and Ctrl change what is being drawn at once.
bool CLxeditView::HeldKeysChanged(const QKeyEvent& key) {
    if (key.key() != Qt::Key_Shift && key.key() != Qt::Key_Control) return false;
    if (IsInStroke()) ContinueStroke(m_caret, KeysOf(m_button, key.modifiers()));
    return true;
}

// Letters that take several keys.
void CLxeditView::inputMethodEvent(QInputMethodEvent* event) {
    QKeyEvent typed(QEvent::KeyPress, 0, Qt::NoModifier, event->commitString());
    if (!event->commitString().isEmpty()) keyPressEvent(&typed);
}

void CLxeditView::focusInEvent(QFocusEvent* event) {
    BulbView::focusInEvent(event);
    viewport()->update();  // the caret
}

void CLxeditView::focusOutEvent(QFocusEvent* event) {
    BulbView::focusOutEvent(event);
    viewport()->update();
}

void CLxeditView::mouseDoubleClickEvent(QMouseEvent* event) {
    if (!m_live.IsCollecting()) return mousePressEvent(event);
    m_live.DoubleClick(*Edits(), PointOf(m_bulb));
    m_doc.Drawn(m_frame);
}

void CLxeditView::contextMenuEvent(QContextMenuEvent* event) {
    const auto* main = qobject_cast<QMainWindow*>(window());
    const uint32_t tool = m_bench.tools.tool;
    if (!main || m_pressed || (tool != kToolMove && tool != kToolBlock && Edits())) return;
    QMenu menu;
    menu.addActions(main->menuBar()->actions());
    menu.exec(event->globalPos());
}

void CLxeditView::PickColor(bool isLeft) {
    const int size = static_cast<int>(m_bench.tools.GetToolOption() >> 16);
    m_bench.palette.SetColor(isLeft ? kForeground : kBackground,
                             designer::PickColor(BulbsWithText(), PointOf(m_bulb), size));
}

// --- The tool in use

void CLxeditView::ScrollTo(const QRect& bulbs) {
    const QRect place = PlaceOf(bulbs), seen = viewport()->rect();
    const auto scroll = [](QScrollBar& bar, int first, int last, int end) {
        if (first < 0) bar.setValue(bar.value() + first);
        if (last >= end) bar.setValue(bar.value() + last - end + 1);
    };
    scroll(*horizontalScrollBar(), place.left(), place.right(), seen.width());
    scroll(*verticalScrollBar(), place.top(), place.bottom(), seen.height());
}

void CLxeditView::SetCaret(QPoint bulb) {
    const QRect frame = Picture().rect();
    m_caret = m_bulb = {std::clamp(bulb.x(), 0, frame.right()), std::clamp(bulb.y(), 0, frame.bottom())};
    viewport()->update();  // a part may mark it
    m_bench.viewChanged();
}

// One edit at a time can be under the pointer of a frame.
void CLxeditView::TakeTurn() {
    m_doc.UpdateAllViews(this, CLxeditDoc::kFinishEdits);
    MakePicture();
}

// Until something is drawn on it, it looks as the frame does.
void CLxeditView::MakePicture() {
    Edits()->Picture();
    Edits()->WasShown();
}

void CLxeditView::BeginStroke(QPoint bulb, PointerKeys keys) {
    if (m_bench.tools.tool == kToolGetColor) return PickColor(keys.isLeft);
    TakeTurn();
    m_caret = bulb;
    m_live.Press(*Edits(), PointOf(bulb), keys);
    m_doc.Drawn(m_frame);
}

void CLxeditView::ContinueStroke(QPoint bulb, PointerKeys keys) {
    if (m_bench.tools.tool == kToolGetColor) return PickColor(keys.isLeft);
    m_caret = bulb;
    m_live.Move(*Edits(), PointOf(bulb), keys);
    m_doc.Drawn(m_frame);
}

void CLxeditView::EndStroke() {
    if (!Edits() || !m_live.IsDragging()) return;
    m_live.Release(*Edits(), PointOf(m_caret));
    m_doc.Drawn(m_frame);
}

void CLxeditView::Click(QPoint bulb, PointerKeys keys) {
    BeginStroke(bulb, keys);
    EndStroke();
}

void CLxeditView::Begin(std::unique_ptr<CLxEditObj> edit) {
    if (!Edits()) return;
    TakeTurn();
    m_live.Begin(*Edits(), std::move(edit));
    Redraw();
}

void CLxeditView::BeginBlock(std::unique_ptr<CLxMoveRect> block) {
    block->SetDrawMode(m_bench.tools.GetToolOption());
    block->SetOutlineWidth(m_bench.settings.outlineWidth);
    Begin(std::move(block));
}

void CLxeditView::Redraw() {
    m_live.Redraw(*Edits());
    if (!Edits()->Picture().Changed().IsEmpty()) m_doc.Drawn(m_frame);
    viewport()->update();
}

// --- The text

CLxTextEdit* CLxeditView::ActiveText() const {
    for (const auto& part : m_parts)
        if (CLxTextEdit* text = part->Text()) return text;
    return nullptr;
}

void CLxeditView::TextChanged() {
    const auto part = std::ranges::find_if(m_parts, [](const auto& each) { return each->Text(); });
    if (part == m_parts.end()) return;
    (*part)->TextChanged();
    const BulbRect caret = (*part)->Text()->Caret();
    ScrollTo({caret.left, caret.top, 1, caret.Height()});
    m_bench.viewChanged();
}

void CLxeditView::TakeTextStyle() {
    CLxTextEdit* text = ActiveText();
    if (!text) return viewport()->update();
    text->SetStyle(m_bench.text);
    TextChanged();
}

// --- Edits

void CLxeditView::FinishEdit() {
    m_button = Qt::NoButton;
    if (!Edits() || !m_live.HasEdit()) return;
    viewport()->update();
    m_live.Commit(*Edits());
    if (!Edits()->Picture().Changed().IsEmpty()) m_doc.Drawn(m_frame);  // or what was only begun would stay in sight
}

// What is typed next goes on where the text ended.
void CLxeditView::PauseEdit() {
    if (const auto* text = LiveAs<CLxTextEdit>(); text && !text->IsEmpty()) {
        const BulbRect caret = text->Caret();
        SetCaret({caret.left, caret.top});
    }
    FinishEdit();
}

void CLxeditView::DiscardEdit() {
    if (!Edits() || !m_live.HasEdit()) return;
    m_live.Discard(*Edits());
    m_doc.Drawn(m_frame);
    viewport()->update();
}

void CLxeditView::Apply(std::unique_ptr<CLxEditObj> edit) {
    const BulbRect selected = m_live.As<CLxMoveRect>() ? Area() : BulbRect{};
    if (!Edits() || Area().IsEmpty()) return;
    TakeTurn();
    m_live.Begin(*Edits(), std::move(edit));
    FinishEdit();
    Select(selected);
}

BulbRect CLxeditView::Area() const {
    const BulbRect whole = WholeOf(m_doc.Layout());
    const auto* block = m_live.As<CLxMoveRect>();
    return block ? Common(block->Selection(), whole) : whole;
}

void CLxeditView::Select(const BulbRect& area) {
    FinishEdit();
    if (area.IsEmpty()) return;
    auto block = std::make_unique<CLxMoveRect>();
    block->LiftBlock(IsInQuadMode() ? area.Even() : area);
    BeginBlock(std::move(block));
}

void CLxeditView::SetQuadMode(bool isOn) {
    m_live.SetQuadMode(isOn);
    const auto* block = m_live.As<CLxMoveRect>();
    if (block && block->IsEmpty()) return Select(Area());  // whole squares from now on
    if (m_live.HasEdit()) Redraw();
}

void CLxeditView::ToolChanged() {
    PauseEdit();
    for (const auto& part : m_parts) part->ToolChanged();
    setAttribute(Qt::WA_InputMethodEnabled, m_bench.tools.tool == kToolText);
    const uint32_t tool = m_bench.tools.tool;
    m_toolCursor = tool == kToolMove ? QCursor()
                   : tool == kToolText
                       ? QCursor(Qt::IBeamCursor)
                       : ToolCursor(LineIcon(RowOf(tool).icon), devicePixelRatioF(), !HasFootprint(tool));
    ShowCursor(PointerAt(viewport()->mapFromGlobal(QCursor::pos()), Qt::NoButton, {}));
    viewport()->update();
}

void CLxeditView::ChoiceChanged(Choice what) {
    for (const auto& part : m_parts) part->ChoiceChanged(what);
    if (!m_live.HasEdit()) return;
    m_live.Take(what);
    Redraw();
}

void CLxeditView::Undo() {
    if (m_live.As<CLxTextEdit>()) FinishEdit();  // so that Redo brings back what took long to type
    TakeTurn();
    const bool isUnfinished = m_live.HasChanges();
    m_live.Discard(*Edits());
    if (!isUnfinished) m_live.undone.Undo(*Edits());
    m_doc.Drawn(m_frame);
    viewport()->update();
}

void CLxeditView::Redo() {
    if (m_live.HasChanges()) return;
    TakeTurn();
    m_live.Discard(*Edits());
    m_live.undone.Redo(*Edits());
    m_doc.Drawn(m_frame);
    viewport()->update();
}

// In another window something may still be at hand on the frame.
void CLxeditView::Leave() {
    FinishEdit();
    const bool isSeen = std::ranges::any_of(m_doc.Views(), [this](const View* view) {
        return view != this && static_cast<const CLxeditView*>(view)->m_frame == m_frame;
    });
    if (!isSeen) m_doc.Left(m_frame);
}

void CLxeditView::wheelEvent(QWheelEvent* event) {
    if (!(event->modifiers() & Qt::ControlModifier)) return BulbView::wheelEvent(event);
    if (const int way = event->angleDelta().y())
        Zoom(BulbView::Zoom() + (way > 0 ? 1 : -1), event->position().toPoint());
}

// --- Frames

CLxPSFrameParams* CLxeditView::Properties() const {
    CLxPSFrameParams* sheet = m_bench.properties;
    return sheet && &sheet->View() == this ? sheet : nullptr;
}

void CLxeditView::GoTo(int frame) {
    if (!std::ranges::all_of(m_parts, [](const auto& part) { return part->MayLeave(); })) return;
    Leave();
    m_live.undone.Clear();
    m_frame = std::clamp(frame, 1, m_doc.FrameCount());
    Render();
}

void CLxeditView::CarryTo(int frame) {
    FinishEdit();
    if (Edits()) m_live.undone.Leave(*Edits());
    Leave();
    m_frame = frame;
    Render();
}

}  // namespace designer
