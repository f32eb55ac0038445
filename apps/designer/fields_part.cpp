/*
 * Shows the fields of a data frame over the bulbs of a view and lets them be selected and moved by
 * pointer and keys. Seen has the samples drawn and leaves the field areas that painting, hit tests
 * and moves work from, so it has to come first. Dragging and the arrow keys end in MoveBy, which
 * changes the frame, reports it to the sequence and calls the editor. Without an editor the
 * pointer and keys have no effect.
 */
#include "apps/designer/fields_part.h"

#include <utility>

#include "apps/designer/frame_view.h"
#include "libs/datafile/registry.h"

namespace designer {

using platform::Rect;

namespace {

// By the input of what is shown; the last one for everything else.
constexpr QRgb kOutlines[kDataInputs] = {
    qRgb(255, 0, 0),     qRgb(255, 128, 0),   qRgb(0, 0, 255),   qRgb(255, 0, 128),
    qRgb(255, 0, 255),   qRgb(255, 128, 128), qRgb(255, 128, 255), qRgb(0, 255, 0),
    qRgb(128, 255, 0),   qRgb(0, 255, 128),   qRgb(128, 255, 128), qRgb(0, 255, 255),
    qRgb(255, 255, 0),   qRgb(128, 0, 255),   qRgb(128, 128, 255), qRgb(0, 128, 255)};

QColor OutlineOfField(const tag_LX_DATA_FLD& field) {
    const bool hasInput = field.kind == kInputText || field.kind == kInputPicture;
    return kOutlines[hasInput && field.input < kDataInputs ? field.input : kDataInputs - 1];
}

QRect ToQt(const Rect& area) {
    return {area.x, area.y, area.width, area.height};
}

// Around the place, so that nothing of the field is hidden.
void DrawBand(QPainter& painter, const QRect& place, int width, bool isCurrent) {
    // Taking the place out of the larger rectangle leaves just the border strips. With a width of
    // 3, a place of 10 by 10 gets a band that is 16 by 16 outside. The black hatching goes over
    // the white, so the current field is the plain white one.
    for (const QRect& side : QRegion(place.adjusted(-width, -width, width, width)) - place) {
        painter.fillRect(side, Qt::white);
        if (!isCurrent) painter.fillRect(side, QBrush(Qt::black, Qt::BDiagPattern));
    }
}

}  // namespace

CLxDataFrame* FieldsPart::Frame() const {
    return dynamic_cast<CLxDataFrame*>(m_view.Sequence().Frame(m_view.CurrentFrame()));
}

void FieldsPart::SetEditor(std::function<void()> changed) {
    m_editor = std::move(changed);
    m_view.viewport()->update();
}

// --- What is seen

void FieldsPart::FrameShown() {
    if (std::exchange(m_shown, Frame()) != m_shown) m_selection = {};
}

// `changed` goes in as where the bulbs differ and comes out as where the returned picture does. A
// frame that is no data frame gets its own bulbs back. The picture belongs to m_samples and is
// overwritten by the next call.
const std::byte* FieldsPart::Seen(const std::byte* bulbs, QRect& changed) {
    const CLxDataFrame* frame = Frame();
    if (!frame) return bulbs;
    const SLxBulbLayout& sign = m_view.Sequence().Layout();
    if (!m_samples) {
        std::string dataPath;
        CLxRegistry::GetDataPath(dataPath);
        m_samples.emplace(sign.rows, sign.columns, sign.color, dataPath);
    }
    const Rect drawn = m_samples->Draw(*frame, {bulbs, sign.size},
                                       {changed.x(), changed.y(), changed.width(), changed.height()});
    changed = ToQt(drawn);
    return m_samples->Picture().data();
}

void FieldsPart::PaintOver(QPainter& painter) {
    const CLxDataFrame* frame = Frame();
    if (!frame || !m_samples) return;
    const int width = static_cast<int>(m_view.Bench().settings.marqueeWidth);
    for (int i = 0; i < kMaxDataFields; ++i) {
        if (!IsUsed(i)) continue;
        const QRect place = m_view.PlaceOf(ToQt(m_samples->Areas()[static_cast<size_t>(i)]));
        if (m_editor && m_selection.Has(i)) {
            DrawBand(painter, place, width, i == m_selection.Current());
        } else {
            painter.setPen(QPen(OutlineOfField(frame->DataHdr()->fields[i]), 1, Qt::DotLine));
            // A pen one pixel wide draws one column and row past the rectangle's size: for a place
            // on pixels 10 to 29 the line runs on 9 and 30, just outside the field.
            painter.drawRect(place.adjusted(-1, -1, 0, 0));
        }
    }
}

// --- Selecting

bool FieldsPart::IsUsed(int field) const {
    return m_samples && m_samples->Areas()[static_cast<size_t>(field)].width > 0;
}

// Where areas overlap, the field with the lowest number is found; -1 means none.
int FieldsPart::FieldAt(QPoint bulb) const {
    for (int i = 0; i < kMaxDataFields; ++i) {
        if (IsUsed(i) && ToQt(m_samples->Areas()[static_cast<size_t>(i)]).contains(bulb)) return i;
    }
    return -1;
}

void FieldsPart::SelectOnly(int field) {
    m_selection.SelectOnly(field);
    m_view.viewport()->update();
}

void FieldsPart::Selected() {
    m_view.viewport()->update();
    m_editor();
}

// --- The pointer

// Beside all fields a press brings the selected one there.
bool FieldsPart::Press(const PointerPlace& place) {
    if (!m_editor || !Frame()) return false;
    const int field = FieldAt(place.bulb);
    m_isDragging = false;
    m_dragged = place.bulb;
    if (place.button != Qt::LeftButton) {
        m_selection.SelectOnly(m_selection.Current());
    } else if (place.keys & Qt::ShiftModifier) {
        m_selection.ExtendTo(field, [this](int between) { return IsUsed(between); });
    } else if (place.keys & Qt::ControlModifier) {
        m_selection.Toggle(field);
    } else if (field >= 0) {
        m_isDragging = true;
        // Pressing a field that is already selected keeps the others selected, so that a group can
        // be dragged; Alt picks it out alone.
        if (!m_selection.Has(field) || (place.keys & Qt::AltModifier)) m_selection.SelectOnly(field);
    } else if (m_selection.GetSelectedFieldCount() > 1) {
        m_selection.SelectOnly(m_selection.Current());
    } else {
        m_isDragging = true;
        const platform::Point at = PositionOf(Frame()->DataHdr()->fields[m_selection.Current()]);
        // The drag starts from the field's own position: if that is {10, 5} and the press is at
        // {30, 8}, the field is asked to move by {20, 3}, and later moves go on from there.
        m_dragged = {at.x, at.y};
        MoveBy(place.bulb - m_dragged);
    }
    Selected();
    return true;
}

void FieldsPart::Move(const PointerPlace& place) {
    if (m_isDragging && m_editor && Frame()) MoveBy(place.bulb - m_dragged);
}

void FieldsPart::MoveBy(QPoint way) {
    const platform::Point moved = Tools().MoveBy({way.x(), way.y()});
    // Counts what was really moved, not what was asked: if 5 were wanted and 3 done, the other 2
    // are asked for again at the next pointer move.
    m_dragged += QPoint(moved.x, moved.y);
    if (moved.x == 0 && moved.y == 0) return;
    FieldsChanged();
    m_editor();
}

// An arrow key counts as taken even when nothing could move, which keeps the view from handling it
// too.
bool FieldsPart::Key(const QKeyEvent& key) {
    if (!m_editor || !Frame()) return false;
    const int step = key.modifiers() & Qt::ControlModifier ? 4 : 1;
    switch (key.key()) {
        case Qt::Key_Left:
            return MoveBy({-step, 0}), true;
        case Qt::Key_Right:
            return MoveBy({step, 0}), true;
        case Qt::Key_Up:
            return MoveBy({0, -step}), true;
        case Qt::Key_Down:
            return MoveBy({0, step}), true;
        case Qt::Key_Escape:
            return m_selection.SelectOnly(m_selection.Current()), Selected(), true;
        default:
            return false;
    }
}

// Frame() must not be null here, and Seen must have drawn a data frame before.
FieldTools FieldsPart::Tools() const {
    const SLxBulbLayout& sign = m_view.Sequence().Layout();
    return {*Frame(), m_samples->Areas(), m_selection, static_cast<int>(sign.rows), static_cast<int>(sign.columns)};
}

void FieldsPart::FieldsChanged() {
    m_view.Sequence().Changed(m_view.CurrentFrame());
}

}  // namespace designer
