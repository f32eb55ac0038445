/*
 * Shows the fields of a data frame with their samples, and turns presses, drags and arrow keys
 * into changes of the frame. Seen draws the samples and so provides the areas by which PaintOver
 * and the hit tests find the fields. Mouse and keys do something only while an editor is set by
 * Edit. A change of place is written straight into the frame's header, then the sequence is told
 * to draw it and the editor hears of it.
 */
#include "apps/designer/view/fields_part.h"

#include <algorithm>
#include <utility>

#include "apps/designer/view/frame_view.h"
#include "libs/commondlg/arrow_step.h"
#include "libs/datafile/registry.h"

namespace designer {

using platform::Rect;

namespace {

// By the input of what is shown; the last one for everything else.
constexpr QRgb kOutlines[kDataInputs] = {
    qRgb(255, 0, 0),   qRgb(255, 128, 0),   qRgb(0, 0, 255),     qRgb(255, 0, 128),
    qRgb(255, 0, 255), qRgb(255, 128, 128), qRgb(255, 128, 255), qRgb(0, 255, 0),
    qRgb(128, 255, 0), qRgb(0, 255, 128),   qRgb(128, 255, 128), qRgb(0, 255, 255),
    qRgb(255, 255, 0), qRgb(128, 0, 255),   qRgb(128, 128, 255), qRgb(0, 128, 255)};

QColor OutlineOfField(const tag_LX_DATA_FLD& field) {
    const bool hasInput = field.kind == kInputText || field.kind == kInputPicture;
    // Inputs beyond the table, and kinds without an input, share the last colour.
    return kOutlines[hasInput && field.input < kDataInputs ? field.input : kDataInputs - 1];
}

bool IsEdge(int grip) {
    // Relies on the tracker's numbering, in which edges and corners come before Inside.
    return grip != platform::RectTracker::Nothing && grip < platform::RectTracker::Inside;
}

// Around the place, so that nothing of the field is hidden.
void DrawBand(QPainter& painter, const QRect& place, int width, bool isCurrent) {
    // Taking the place out of the larger rectangle leaves a ring, which the region hands out as
    // separate rectangles. Other selected fields are hatched, and the current one stays white.
    for (const QRect& side : QRegion(place.adjusted(-width, -width, width, width)) - place) {
        painter.fillRect(side, Qt::white);
        if (!isCurrent) painter.fillRect(side, QBrush(Qt::black, Qt::BDiagPattern));
    }
}

}  // namespace

CLxDataFrame* FieldsPart::Frame() const {
    return dynamic_cast<CLxDataFrame*>(m_view.Sequence().Frame(m_view.CurrentFrame()));
}

std::shared_ptr<void> FieldsPart::Edit(std::function<void(Change)> changed) {
    const auto set = [this](std::function<void(Change)> editor) {
        m_editor = std::move(editor);
        m_view.viewport()->update();
    };
    set(std::move(changed));
    // The pointer owns nothing: its deleter clears the editor instead of deleting this part, so
    // the part must outlive it. Let go of an earlier result before calling Edit again, since the
    // deleter clears whichever editor is set by then.
    return {this, [set](void*) { set({}); }};
}

// --- What is seen

void FieldsPart::FrameShown() {
    if (std::exchange(m_shown, Frame()) != m_shown) m_selection = {};
}

SampleFields& FieldsPart::Samples() {
    // Made on first use, and kept from then on with the layout and data path of that moment.
    if (!m_samples) {
        std::string dataPath;
        CLxRegistry::GetDataPath(dataPath);
        m_samples.emplace(m_view.Sequence().Layout(), dataPath);
    }
    return *m_samples;
}

const std::byte* FieldsPart::Seen(const std::byte* bulbs, QRect& changed) {
    const CLxDataFrame* frame = Frame();
    if (!frame) return bulbs;
    const SLxBulbLayout& sign = m_view.Sequence().Layout();
    const Rect drawn =
        Samples().Draw(*frame, {bulbs, sign.size}, {changed.x(), changed.y(), changed.width(), changed.height()});
    // The samples are drawn even while texts are hidden, so that they keep up with changes to the
    // bulbs.
    if (!m_view.ShowsTexts()) return bulbs;
    changed = QRectOf(drawn);
    // The bands lie outside the fields, so more than the drawn bulbs must be painted again: at a
    // marquee width of 3, four pixels on each side.
    const int around = MarqueeWidth() + 1;
    if (!changed.isEmpty())
        m_view.viewport()->update(m_view.PlaceOf(changed).adjusted(-around, -around, around, around));
    return m_samples->Picture().data();
}

int FieldsPart::MarqueeWidth() const {
    return m_view.Bench().settings.marqueeWidth;
}

void FieldsPart::PaintOver(QPainter& painter) {
    const CLxDataFrame* frame = Frame();
    if (!frame || !m_samples || !m_view.ShowsTexts()) return;
    for (int i = 0; i < kMaxDataFields; ++i) {
        if (!IsUsed(i)) continue;
        const QRect place = m_view.PlaceOf(QRectOf(m_samples->Areas()[static_cast<size_t>(i)]));
        if (m_editor && m_selection.Has(i)) {
            DrawBand(painter, place, MarqueeWidth(), i == m_selection.Current());
        } else {
            painter.setPen(QPen(OutlineOfField(frame->DataHdr()->fields[i]), 1, Qt::DotLine));
            // drawRect reaches one pixel beyond the width at the right and below. For a place over
            // pixels 10 to 14 the line falls on 9 and 15, just outside the field.
            painter.drawRect(place.adjusted(-1, -1, 0, 0));
        }
    }
    if (const auto picture = SizedPicture()) {
        // The tracker counts from the corner of the picture, not of the viewport, so the painter
        // is moved there and back.
        painter.translate(m_view.Origin());
        picture->Draw(painter);
        painter.translate(-m_view.Origin());
    }
}

// --- Selecting

bool FieldsPart::IsEditing() const {
    return m_editor && Frame() && m_view.CanDraw() && m_view.ShowsTexts();
}

bool FieldsPart::IsUsed(int field) const {
    // An area without width marks a field that shows nothing, and before the samples are made no
    // field counts as used.
    return m_samples && m_samples->Areas()[static_cast<size_t>(field)].width > 0;
}

bool FieldsPart::IsOn(int field, QPoint bulb) const {
    return IsUsed(field) && QRectOf(m_samples->Areas()[static_cast<size_t>(field)]).contains(bulb);
}

bool FieldsPart::IsOnSelected(QPoint bulb) const {
    return std::ranges::any_of(m_selection.GetSelectedFields(), [&](int field) { return IsOn(field, bulb); });
}

int FieldsPart::FieldAt(QPoint bulb) const {
    // Where fields overlap, the one with the lowest number is found.
    for (int i = 0; i < kMaxDataFields; ++i) {
        if (IsOn(i, bulb)) return i;
    }
    return -1;
}

void FieldsPart::SelectOnly(int field) {
    m_selection.SelectOnly(field);
    m_view.viewport()->update();
}

void FieldsPart::Selected() {
    m_view.viewport()->update();
    // Calls the editor unchecked, so callers must have passed IsEditing first. SelectOnly, in
    // contrast, tells the editor nothing.
    m_editor(Change::Selection);
}

// --- The pointer

// A picture of a size of its own, whose edges can be pulled. Other fields are as large as their contents.
std::optional<platform::RectTracker> FieldsPart::SizedPicture() const {
    const CLxDataFrame* frame = Frame();
    if (!m_editor || !frame || m_selection.GetSelectedFieldCount() > 1) return {};
    const tag_LX_DATA_FLD& field = frame->DataHdr()->fields[m_selection.Current()];
    const auto size = PictureSizeOf(field);
    if (field.kind != kInputPicture || !size) return {};
    const platform::Point at = PositionOf(field);
    const SLxBulbLayout& sign = m_view.Sequence().Layout();
    platform::RectTracker tracker;
    // The rectangle is in bulbs counted from 0, while the scale gives the pixels of one bulb, so
    // pointer places can be handed over in pixels.
    tracker.rect = {at.x, at.y, size->width, size->height};
    tracker.picture = {0, 0, static_cast<int>(sign.columns), static_cast<int>(sign.rows)};
    tracker.scale = m_view.SideOfBulb();
    return tracker;
}

// Beside all fields a press brings the selected one there.
bool FieldsPart::Press(const PointerPlace& place) {
    if (!IsEditing()) return false;
    // Sent before anything is touched, so the listener still finds the frame and the selection as
    // they were.
    m_editor(Change::Begins);
    m_isDragging = false;
    m_sizing = place.button == Qt::LeftButton ? SizedPicture() : std::nullopt;
    const QPoint pointer = place.pointer - m_view.Origin();
    // Edges come before fields, so a picture can be pulled even where another field lies under its
    // edge. The selection stays as it is.
    if (m_sizing && IsEdge(m_sizing->GripAt(pointer))) return m_sizing->Press(pointer), true;
    m_sizing.reset();

    const int field = FieldAt(place.bulb);
    m_dragged = place.bulb;
    if (place.button != Qt::LeftButton) {
        m_selection.SelectOnly(m_selection.Current());
    } else if (place.keys & Qt::ShiftModifier) {
        m_selection.ExtendTo(field, [this](int between) { return IsUsed(between); });
    } else if (place.keys & Qt::ControlModifier) {
        m_selection.Toggle(field);
    } else if (field >= 0) {
        m_isDragging = true;
        // A copy lies on the field that it was made of, and is the one to be moved.
        if (!IsOnSelected(place.bulb) || (place.keys & Qt::AltModifier)) m_selection.SelectOnly(field);
    } else if (m_selection.GetSelectedFieldCount() > 1) {
        m_selection.SelectOnly(m_selection.Current());
    } else {
        m_isDragging = true;
        // Measures from the field's own corner, so the field jumps to the pointer: from 10, 5 a
        // press at 30, 9 asks for a move by 20, 4. The drag then goes on from there.
        m_dragged = QPointOf(PositionOf(Frame()->DataHdr()->fields[m_selection.Current()]));
        MoveBy(place.bulb - m_dragged);
    }
    Selected();
    return true;
}

void FieldsPart::Move(const PointerPlace& place) {
    if (!IsEditing()) return;
    if (m_isDragging) MoveBy(place.bulb - m_dragged);
    if (!m_sizing) return;
    m_sizing->Drag(place.pointer - m_view.Origin());
    // Cuts off what was pulled beyond the sign. If nothing is left, the field keeps its last size.
    const QRect area = m_sizing->rect & m_sizing->picture;
    if (area.isEmpty()) return;
    tag_LX_DATA_FLD& field = Frame()->DataHdr()->fields[m_selection.Current()];
    // Fields count columns and rows from 1, the tracker from 0.
    field.column = static_cast<uint16_t>(area.x() + 1);
    field.row = static_cast<uint16_t>(area.y() + 1);
    field.picture.width = static_cast<uint16_t>(area.width());
    field.picture.height = static_cast<uint16_t>(area.height());
    FieldsMoved();
}

std::optional<QCursor> FieldsPart::Cursor(const PointerPlace& place) const {
    if (!IsEditing()) return {};
    const auto picture = SizedPicture();
    const QPoint pointer = place.pointer - m_view.Origin();
    if (picture && IsEdge(picture->GripAt(pointer))) return picture->Cursor(pointer);
    return FieldAt(place.bulb) < 0 ? Qt::ArrowCursor : Qt::SizeAllCursor;
}

void FieldsPart::MoveBy(QPoint way) {
    const QPoint moved = QPointOf(Tools().MoveBy(PointOf(way)));
    // Goes on only by what the fields really moved. If the pointer asks for 5 bulbs and they can
    // go 2, the other 3 remain, and the fields wait until the pointer has come back that far.
    m_dragged += moved;
    if (!moved.isNull()) FieldsMoved();
}

bool FieldsPart::Key(const QKeyEvent& key) {
    if (!IsEditing()) return false;
    // An arrow key counts as used even when the fields could not move.
    if (const QPoint step = GetArrowKeyStep(key); !step.isNull()) return MoveBy(step), true;
    if (key.key() != Qt::Key_Escape) return false;
    // Escape gives up a selection of several fields but keeps the current one.
    m_selection.SelectOnly(m_selection.Current());
    Selected();
    return true;
}

// Fields of a frame whose picture is damaged are seen nowhere, but can be moved all the same.
FieldTools FieldsPart::Tools() {
    const SLxBulbLayout& sign = m_view.Sequence().Layout();
    // The frame is dereferenced unchecked, so a data frame must be the one shown.
    return {*Frame(), Samples().Areas(), m_selection, static_cast<int>(sign.rows), static_cast<int>(sign.columns)};
}

// Only what is seen of the frame has changed, and only where the fields are.
void FieldsPart::FieldsMoved() {
    m_view.Sequence().Drawn(m_view.CurrentFrame());
    m_editor(Change::Place);
}

}  // namespace designer
