/*
 * Turns the area commands into edits on what is selected, or on the whole frame if nothing is. The
 * constructor ties command numbers to handlers; a handler builds an edit and hands it to the view,
 * with Apply when it is finished at once, or with Begin when an open dialog may still alter it.
 * The dialogs stay open beside the window and call back into Turn, Shadow and ChangeColor, which
 * first ask BeginChange whether the sequence can be changed now. Shadows and colour changes on
 * ranges of frames pass through ChangeFrames.
 */
#include "apps/designer/areas/area_commands.h"

#include <QMdiArea>
#include <QMdiSubWindow>
#include <QScrollBar>
#include <algorithm>
#include <utility>

#include "apps/designer/drawing/area_edits.h"
#include "apps/designer/drawing/block_edit.h"
#include "apps/designer/drawing/fill_edit.h"
#include "apps/designer/drawing/shapes.h"
#include "apps/designer/view/frame_view.h"

namespace designer {

using namespace platform;

namespace {

// Spans the edit from the upper left corner of the area to its right and bottom, which lie just
// past the last bulb: {10, 2, 14, 4} is 4 x 2 bulbs.
template <class Edit>
std::unique_ptr<Edit> Over(std::unique_ptr<Edit> edit, const BulbRect& area) {
    edit->StartAt({area.left, area.top});
    edit->ExtendTo({area.right, area.bottom});
    return edit;
}

// One window of a kind is enough.
template <class Kind>
void Open(CLxeditView& view, QPointer<Kind>& dialog, auto make) {
    if (!dialog) {
        // Colours are chosen for the dialog next, and not for a shape that still has its handles.
        if (!view.LiveAs<CLxMoveRect>()) view.FinishEdit();
        dialog = make();
        // Closing deletes the dialog, and the QPointer then turns null by itself, so the next call
        // makes a new one.
        dialog->setAttribute(Qt::WA_DeleteOnClose);
    }
    dialog->show();
    dialog->activateWindow();
}

// Positive degrees turn anticlockwise. The edit is only prepared here, so that Rotate can ask for
// its bounds and Turn can keep it live.
std::unique_ptr<CLxRotateRect> Rotation(CLxeditView& view, int degrees) {
    auto edit = std::make_unique<CLxRotateRect>();
    edit->SetQuadMode(view.IsInQuadMode());
    edit->SetAngle(degrees);
    edit->SetRect(view.Area());
    return edit;
}

}  // namespace

AreaCommands::AreaCommands(CLxeditView& view) : ViewPart(view) {
    const CommandUpdate canDraw = EnabledIf([&view] { return view.CanDraw(); });
    const auto handle = [&](int command, std::function<void()> run) {
        const auto runInFrame = [&view, run = std::move(run)] {
            if (!view.Area().IsEmpty()) run();  // what is selected may have been moved out
        };
        view.Handle(command, runInFrame, canDraw);
    };
    // Handlers read the palette when they run, so they use the colours of that moment and not
    // those of the construction.
    const Palette& palette = view.Bench().palette;
    handle(kClearArea, [&] { Fill(palette.Slot(0)); });
    handle(kFillArea, [&] { Fill(palette.Color(kForeground)); });
    handle(kClearColor, [this] { SetLevels(false); });
    handle(kFillColor, [this] { SetLevels(true); });
    handle(kInvert, [this] { Transform<CLxInvertRect>(); });
    handle(kMirror, [this] { Transform<CLxMirrorRect>(); });
    handle(kUpsideDown, [this] { Transform<CLxUpsideDownRect>(); });
    handle(kRotateHalf, [this] { Rotate(180); });
    handle(kRotateClockwise, [this] { Rotate(-90); });
    handle(kRotateAnticlockwise, [this] { Rotate(90); });
    handle(kRotateByAngle, [this] { ShowRotateDialog(); });
    handle(kShadow, [this] { ShowShadowDialog(); });
    handle(kFindChangeColor, [this] { ShowColorDialog(); });
    // These two change no bulbs, so they are registered without canDraw and without the test for
    // an empty area.
    view.Handle({
        {kQuadMode, [&view] { view.SetQuadMode(!view.IsInQuadMode()); },
         CheckedIf([&view] { return view.IsInQuadMode(); })},
        {kAreaZoom, [this] { ZoomToArea(); }, CheckedIf([this] { return m_formerZoom > 0; })},
    });
}

// For dialogs that stay open: their sequence comes to the front, with its palette. False when it cannot be changed now.
bool AreaCommands::BeginChange() {
    // Without a subwindow around the view the cast gives null and nothing is brought forward. The
    // window is activated even if the answer is then false.
    if (auto* window = qobject_cast<QMdiSubWindow*>(m_view.parentWidget()))
        window->mdiArea()->setActiveSubWindow(window);
    return !m_view.Sequence().IsPlaying() && !m_view.Area().IsEmpty();
}

std::span<const CommandRow> AreaCommands::Rows() {
    static constexpr CommandRow kRows[] = {
        {kClearArea, "&Clear", "", "Give the area the first colour of the palette"},
        {kFillArea, "&Fill", "", "Give the area the foreground's colour"},
        {kClearColor, "C&lear Color", "", "Take the levels of the foreground's colour out of the area"},
        {kFillColor, "Fill/&Add Color", "", "Give the area the levels of the foreground's colour"},
        {kInvert, "&Invert", "", "Make what is bright dark, and what is dark bright"},
        {kMirror, "&Mirror", "", "Exchange left and right"},
        {kUpsideDown, "&Upside Down", "", "Exchange top and bottom"},
        {kRotateHalf, "&Rotate 180\xB0", "", "Turn the area by half a turn"},
        {kRotateClockwise, "&CW 90\xB0", "", "Turn the area clockwise by a quarter"},
        {kRotateAnticlockwise, "CC&W 90\xB0", "", "Turn the area anticlockwise by a quarter"},
        {kRotateByAngle, "&Arbitrary...", "", "Turn the area by any angle"},
        {kShadow, "&Shadow...", "", "Give what is lit an outline or a shadow, on one frame or many"},
        {kFindChangeColor, "Find/Chan&ge Color...", "", "Put one colour in the place of another, on one frame or many"},
        {kQuadMode, "Quad Mode", "Ctrl+Alt+Q", "Keep squares of four bulbs together", "",
         "<circle cx='5' cy='5' r='2.5'/><circle cx='11' cy='5' r='2.5'/><circle cx='5' cy='11' r='2.5'/>"
         "<circle cx='11' cy='11' r='2.5'/>"},
        {kAreaZoom, "Zoom &Area", "", "Show the selected area as large as there is room for", "Zoom Area",
         "<path d='M2.5 5.5v-3h3M10.5 2.5h3v3M13.5 10.5v3h-3M5.5 13.5h-3v-3'/>"
         "<path d='M5.5 5.5h5v5h-5z' fill='currentColor'/>"},
    };
    return kRows;
}

void AreaCommands::FillMenu(QMenu& menu, Commands& commands) {
    commands.AddTo(menu, {kClearArea, kFillArea, kClearColor, kFillColor, 0, kInvert, kMirror, kUpsideDown});
    QMenu* rotate = menu.addMenu(ToQt("R&otate"));
    commands.AddTo(*rotate, {kRotateHalf, kRotateClockwise, kRotateAnticlockwise, kRotateByAngle});
    commands.AddTo(menu, {0, kShadow, kFindChangeColor, 0, kQuadMode});
}

// The dialogs check the range that is typed against this count, so it has to follow the sequence.
// A closed dialog is null here.
void AreaCommands::FrameShown() {
    const int count = m_view.Sequence().FrameCount();
    if (m_shadowDialog) m_shadowDialog->SetFrameCount(count);
    if (m_colorDialog) m_colorDialog->SetFrameCount(count);
}

// Insert without modifiers marks the bulb at the caret. The dialog is tested for null before it is
// asked, and its answer becomes the result.
bool AreaCommands::Key(const QKeyEvent& event) {
    return event.key() == Qt::Key_Insert && event.modifiers() == Qt::NoModifier && m_colorDialog &&
           m_colorDialog->AddTiePoint(PointOf(m_view.Caret()));
}

template <class Edit>
void AreaCommands::Transform() {
    m_view.Apply(Over(std::make_unique<Edit>(), m_view.Area()));
}

void AreaCommands::Fill(const BulbPattern& color) {
    m_view.Apply(FilledArea(m_view.Area(), color));
}

// Each level that the colour has is set in all bulbs, whatever they have of it; the others stay.
void AreaCommands::SetLevels(bool fills) {
    const BulbPattern& foreground = m_view.Bench().palette.Color(kForeground);
    const SLxBulbValue color = ColorAt(foreground, 0, 0);
    const auto most = static_cast<uint8_t>(MaxLevel(foreground.Layout().color));
    // A level that the colour lacks gets the range 0 to 0, one that it has gets 0 up to the
    // format's highest. With green 1 in RGB64, a bulb of 1, 2, 3 becomes 1, 0, 3 when cleared and
    // then 1, 1, 3 when filled.
    const auto high = [most](uint8_t level) { return level ? most : uint8_t{0}; };
    BulbChange change;
    if (fills) change = {color.red, color.green, color.blue, color.white};
    const BulbRect area = m_view.Area();
    const BulbRange range{{}, {high(color.blue), high(color.green), high(color.red), high(color.white)}};
    // This edit counts its last bulb in, so right and bottom are one less than for the other edits
    // here.
    m_view.Apply(Over(std::make_unique<CLxClearColorRect>(range, change),
                      {area.left, area.top, area.right - 1, area.bottom - 1}));
}

// --- Rotation

void AreaCommands::Rotate(int degrees) {
    auto edit = Rotation(m_view, degrees);
    // Bounds and selection are read before Apply takes the edit. A quarter turn keeps the middle:
    // {10, 2, 14, 4}, about (12, 3), becomes {11, 1, 13, 5}.
    const BulbRect turned = edit->GetRotatedBounds();
    const bool isSelected = m_view.LiveAs<CLxMoveRect>();
    m_view.Apply(std::move(edit));
    if (!isSelected) return;
    m_view.Select(turned);
    m_view.SetCaret({turned.left, turned.top});  // from where arrows move it on
}

// Another angle turns the area anew from where it was.
void AreaCommands::Turn(int degrees) {
    if (!BeginChange()) return;
    // A rotation that is still live only gets the new angle, so trying several angles leaves one
    // edit to undo.
    if (auto* edit = m_view.LiveAs<CLxRotateRect>()) {
        edit->SetAngle(degrees);
        return m_view.Redraw();
    }
    m_view.Begin(Rotation(m_view, degrees));
}

void AreaCommands::ShowRotateDialog() {
    Open(m_view, m_rotateDialog, [this] {
        auto* dialog = new CDlgArbitraryRotate(&m_view, [this](int degrees) { Turn(degrees); });
        // The signal comes whichever way the dialog is closed, so the last angle tried is kept as
        // an edit.
        QObject::connect(dialog, &QDialog::finished, &m_view, [this] { m_view.FinishEdit(); });
        return dialog;
    });
}

// --- Ranges of frames

// The last one is on show then, and what was selected still is: the next time is for the same area.
void AreaCommands::ChangeFrames(int first, int last, const BulbRect& area,
                                const std::function<std::unique_ptr<CLxEditObj>()>& make) {
    // Takes a maker and not an edit, because a unique_ptr can serve one frame only.
    m_view.Sequence().AddEdits(first, last, make);
    m_view.GoTo(last);
    if (area != WholeOf(m_view.Sequence().Layout())) m_view.Select(area);
}

// --- Shadow

void AreaCommands::ShowShadowDialog() {
    Open(m_view, m_shadowDialog, [this] {
        const BulbKind kind = KindOf(m_view.Sequence().Layout().color);
        // Mono and Quad signs start with an outline of 2, others with the width in the settings,
        // which Shadow writes.
        const bool isPlain = kind == BulbKind::Mono || kind == BulbKind::Quad;
        const int usual = m_view.Bench().settings.outlineWidth;
        auto* dialog = new CDlgShadow(&m_view, m_view.CurrentFrame(), m_view.Sequence().FrameCount(),
                                      {.direction = m_shadowDirection, .outline = isPlain ? 2 : usual},
                                      [this](const ShadowChoice& choice) { Shadow(choice); });
        QObject::connect(dialog, &QDialog::finished, &m_view, [this] { m_view.FinishEdit(); });
        return dialog;
    });
}

// On one frame it can be made anew with other settings, until something else is done.
void AreaCommands::Shadow(const ShadowChoice& choice) {
    if (!BeginChange()) return;
    m_shadowDirection = choice.direction;
    m_view.Bench().settings.outlineWidth = choice.outline;
    auto* former = m_view.LiveAs<CLxShadowRect>();
    // Copied, because DiscardEdit below may destroy the former shadow. A live shadow knows the
    // area it was made for, so further tries keep to it.
    const BulbRect area = former ? former->GetArea() : m_view.Area();
    const auto set = [&](CLxShadowRect& shadow) {
        const Palette& palette = m_view.Bench().palette;
        shadow.SetArea(area);
        shadow.SetOutlineSize(choice.outline);
        shadow.SetDirection(static_cast<uint32_t>(choice.direction));
        shadow.SetShadowColor(palette.Color(kForeground));
        shadow.SetBackgroundColor(palette.Color(kBackground));
        shadow.SetQuadMode(m_view.IsInQuadMode());
    };
    // Changed in place, so the new shadow is cast by the original picture and not by the former
    // shadow.
    if (!choice.isRange && former) {
        set(*former);
        return m_view.Redraw();
    }
    const auto make = [&] {
        auto shadow = std::make_unique<CLxShadowRect>();
        set(*shadow);
        return shadow;
    };
    if (!choice.isRange) return m_view.Begin(make());
    const int frame = m_view.CurrentFrame();
    // A shadow tried on frame 2 goes if the range is 2 to 4, and is not discarded if it is 3 to 4.
    if (former && choice.first <= frame && frame <= choice.last) m_view.DiscardEdit();  // or there would be two
    ChangeFrames(choice.first, choice.last, area, make);
}

// --- Find / Change Color

void AreaCommands::ShowColorDialog() {
    Open(m_view, m_colorDialog, [this] {
        // Unlike the other two dialogs this one needs no FinishEdit at its end, since ChangeColor
        // applies its edits at once and leaves none live.
        return new CDlgFindChangeColor(
            &m_view, m_view.Bench().palette, m_view.CurrentFrame(), m_view.Sequence().FrameCount(),
            [this](const ColorSearch& search) { ChangeColor(search); }, [this] { DivideImage(m_view); });
    });
}

void AreaCommands::ChangeColor(const ColorSearch& search) {
    if (!BeginChange()) return;
    const auto make = [&] {
        auto edit = std::make_unique<CLxFillEdit>();
        edit->SetColorRange(search.Range());
        edit->SetForegroundColor(search.change);
        edit->ExtendTo({0, 0});
        return edit;
    };
    if (!search.isRange) return m_view.Apply(make());
    ChangeFrames(search.first, search.last, m_view.Area(), make);
}

// --- Zoom

// As large as the main window has room for; the second time as it was before.
void AreaCommands::ZoomToArea() {
    const BulbRect area = m_view.Area();
    // Reads the former zoom and clears it in one step: 0 means the area does not fill the window
    // yet, another value is the zoom to go back to.
    int zoom = std::exchange(m_formerZoom, 0);
    if (zoom == 0) {
        constexpr int kBorders = 20, kTitle = 40;
        const auto* window = qobject_cast<QMdiSubWindow*>(m_view.parentWidget());
        const QSize room = window ? window->mdiArea()->viewport()->size() : m_view.size();
        m_formerZoom = m_view.BulbView::Zoom();
        // The smaller ratio fits both ways: room of 820 x 640 and an area of 10 x 6 give min(80,
        // 100), so 80. An empty side counts as 1, which avoids a division by zero.
        zoom = std::min((room.width() - kBorders) / std::max(area.Width(), 1),
                        (room.height() - kTitle) / std::max(area.Height(), 1));
    }
    m_view.Zoom(zoom, {});
    m_view.Fit();
    // Measured after zoom and fit, because both can move the area. The place is relative to what
    // is visible, so it is added to the bars' present values, and a QScrollBar keeps the sum
    // within its range.
    const QPoint corner = m_view.PlaceOf({area.left, area.top, 1, 1}).topLeft();
    const auto scroll = [](QScrollBar& bar, int by) { bar.setValue(bar.value() + by); };
    scroll(*m_view.horizontalScrollBar(), corner.x());
    scroll(*m_view.verticalScrollBar(), corner.y());
}

}  // namespace designer
