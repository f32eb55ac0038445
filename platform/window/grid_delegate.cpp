/*
 * Paints the cells of a grid and places the editors over them. paint() starts from the option that
 * initStyleOption() fills, where a cell counts as selected by the grid's own rules and not by its
 * row alone, lets the style draw the content, and puts box and lines on top. The grid makes its
 * editors itself and leaves each with SetNext(), which must come before the edit() it is meant
 * for, because createEditor() hands that one over and forgets it. On commit, setModelData() gives
 * the text back to the grid, which stores it.
 */
#include "platform/window/grid_delegate.h"

#include <QComboBox>
#include <QLineEdit>
#include <QPainter>
#include <QPushButton>
#include <QStyle>
#include <algorithm>
#include <utility>

#include "platform/window/grid_list.h"
#include "platform/window/qt_text.h"

namespace platform {
namespace {

// sizeHint() adds this room to the first column and paint() takes it from the content, so the text
// keeps its full width beside the marker.
constexpr int kMarkerRoom = 8;
constexpr QLatin1String kTrue{"TRUE"}, kFalse{"FALSE"};

// The whole text must match, in either case: "true" is a flag, while an empty text or "TRUE " is
// not.
bool IsFlag(const QString& text) {
    return text.compare(kTrue, Qt::CaseInsensitive) == 0 || text.compare(kFalse, Qt::CaseInsensitive) == 0;
}

// Between the colours of cells and texts: the lines of many desktops vanish on dark cells.
QColor LineColour(const QPalette& colours, double strength) {
    QColor line = colours.color(QPalette::Text);
    line.setAlphaF(static_cast<float>(strength));
    return line;
}

void DrawMarker(QPainter& painter, const QStyleOptionViewItem& cell) {
    // In a cell 20 high with its top at 0 and its right edge at 99, half is 5, right 96 and middle
    // 10, so the triangle is (91, 5), (96, 10), (91, 15). Its 5 pixels and the margin of 3 just
    // fill kMarkerRoom.
    const double half = cell.rect.height() / 4.0, right = cell.rect.right() - 3.0;
    const double middle = cell.rect.top() + cell.rect.height() / 2.0;
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(
        cell.palette.brush(cell.state & QStyle::State_Selected ? QPalette::HighlightedText : QPalette::Text));
    painter.drawPolygon(QPolygonF({{right - half, middle - half}, {right, middle}, {right - half, middle + half}}));
    painter.restore();
}

// Date editors come under QAbstractSpinBox. A button has no text to store and gives nothing, which
// EndEditCell() takes as it takes a cancelled edit.
std::optional<std::string> TextOf(QWidget& editor) {
    if (auto* combo = qobject_cast<QComboBox*>(&editor)) return FromQt(combo->currentText());
    if (auto* line = qobject_cast<QLineEdit*>(&editor)) return FromQt(line->text());
    if (auto* spin = qobject_cast<QAbstractSpinBox*>(&editor)) return FromQt(spin->text());
    return {};
}

}  // namespace

GridDelegate::GridDelegate(CGridListCtrl& grid) : ListDelegate(grid.Model(), &grid), m_grid(grid) {}

void GridDelegate::SetNext(QWidget* editor, int width) {
    m_next = editor;
    m_width = width;
}

void GridDelegate::paint(QPainter* painter, const QStyleOptionViewItem& base, const QModelIndex& index) const {
    QStyleOptionViewItem cell = base;
    initStyleOption(&cell, index);
    const GridRules& rules = m_grid.m_rules;
    const bool isTitle = index.column() == 0 && rules.Has(GLS_ROWHEADER);
    if (isTitle) {
        cell.backgroundBrush = cell.palette.button();
        cell.palette.setBrush(QPalette::Text, cell.palette.buttonText());
    }
    // The first column under GLS_ROWHEADER is left out, so a title that reads "TRUE" stays text.
    const bool isFlag = rules.Has(GLS_CHECKBOXES) && !isTitle && IsFlag(cell.text);
    const bool isOn = isFlag && cell.text.compare(kTrue, Qt::CaseInsensitive) == 0;
    // Without its text the style draws just the ground of the cell, and DrawBox() fills the place.
    // isOn has to be read before this.
    if (isFlag) cell.text.clear();
    if (index.column() == 0 && rules.Has(GLS_ROWMARKER)) {
        const bool isSelected = cell.state & QStyle::State_Selected;
        // The style paints a narrower cell further down, so the strip under the marker needs its
        // ground from here.
        painter->fillRect(cell.rect, isSelected ? cell.palette.highlight() : cell.backgroundBrush);
        if (index.row() == m_grid.currentIndex().row()) DrawMarker(*painter, cell);
        cell.rect.adjust(0, 0, -kMarkerRoom, 0);
    }
    m_grid.style()->drawControl(QStyle::CE_ItemViewItem, &cell, painter, &m_grid);
    if (isFlag) DrawBox(*painter, cell, isOn);
    // Back to full width, or the lines would stop short of the marker's strip.
    cell.rect = base.rect;
    DrawLines(*painter, cell, index);
}

QSize GridDelegate::sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const {
    const bool hasMarker = index.column() == 0 && m_grid.m_rules.Has(GLS_ROWMARKER);
    return ListDelegate::sizeHint(option, index) + QSize(hasMarker ? kMarkerRoom : 0, 0);
}

void GridDelegate::initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const {
    ListDelegate::initStyleOption(option, index);
    const bool isTitle = index.column() == 0 && m_grid.m_rules.Has(GLS_ROWHEADER);
    // The base option may be marked as selected because its row is. This takes the mark from cells
    // outside the selected column, and from titles unless a click on them selects the row.
    if (!m_grid.IsCellSelected(index.row(), index.column()) || (isTitle && !m_grid.m_rules.Has(GLS_COL0SELECTSROW)))
        option->state &= ~QStyle::State_Selected;
}

void GridDelegate::DrawBox(QPainter& painter, const QStyleOptionViewItem& cell, bool isOn) const {
    QStyleOptionViewItem box = cell;
    const QStyle& style = *m_grid.style();
    const QSize size(style.pixelMetric(QStyle::PM_IndicatorWidth, &cell, &m_grid),
                     style.pixelMetric(QStyle::PM_IndicatorHeight, &cell, &m_grid));
    box.rect = QStyle::alignedRect(cell.direction, Qt::AlignCenter, size, cell.rect);
    box.state = (cell.state & ~(QStyle::State_Selected | QStyle::State_HasFocus)) |
                (isOn ? QStyle::State_On : QStyle::State_Off);
    style.drawPrimitive(QStyle::PE_IndicatorItemViewItemCheck, &box, &painter, &m_grid);
    painter.save();
    painter.setPen(QPen(LineColour(cell.palette, 0.5), 0));
    // The half pixels put the thin pen on the outermost pixels of the box: one that starts at 10
    // and is 13 wide gets its outline from 10.5 to 22.5.
    painter.drawRect(QRectF(box.rect).adjusted(0.5, 0.5, -0.5, -0.5));
    painter.restore();
}

void GridDelegate::DrawLines(QPainter& painter, const QStyleOptionViewItem& cell, const QModelIndex& index) const {
    const RowModel& rows = m_grid.Model();
    const auto lines =
        m_grid.m_rules.LinesOf(index.row() == rows.rowCount() - 1, index.column() == rows.columnCount() - 1);
    painter.save();
    painter.setPen(QPen(LineColour(cell.palette, 0.2), 0));
    // bottomLeft() and bottomRight() of a QRect still lie inside it, so each cell draws on its own
    // last pixels and not on its neighbour's.
    if (lines.below) painter.drawLine(cell.rect.bottomLeft(), cell.rect.bottomRight());
    if (lines.right) painter.drawLine(cell.rect.topRight(), cell.rect.bottomRight());
    painter.restore();
}

QWidget* GridDelegate::createEditor(QWidget* parent, const QStyleOptionViewItem&, const QModelIndex&) const {
    // Handing the editor over once keeps a later edit from getting the same widget again. With
    // none waiting, null tells Qt to open no editor.
    QWidget* editor = std::exchange(m_next, nullptr);
    if (editor) editor->setParent(parent);
    return editor;
}

// Over the cell, and as wide as its contents need.
void GridDelegate::updateEditorGeometry(QWidget* editor, const QStyleOptionViewItem& cell, const QModelIndex&) const {
    QRect place = cell.rect.adjusted(-1, -1, 0, 0);
    if (qobject_cast<QPushButton*>(editor)) {
        // Buttons keep to the right end and leave the rest of the cell in sight: with the right
        // edge at 199 and a width of 30, the left edge goes to 169.
        place.setLeft(place.right() - (m_width ? m_width : editor->sizeHint().width()));
    } else {
        place.setWidth(m_width ? m_width : std::max(place.width(), editor->minimumSizeHint().width()));
        // An editor wider than its cell moves left to stay in view. For a cell from 100 to 149, a
        // needed width of 80 and a viewport of 160, it first spans 99 to 178 and then 80 to 159.
        // If the cell itself reaches beyond the viewport, the cell's edge is the limit instead.
        place.moveRight(std::min(place.right(), std::max(cell.rect.right(), m_grid.viewport()->width() - 1)));
    }
    editor->setGeometry(place);
}

void GridDelegate::setModelData(QWidget* editor, QAbstractItemModel*, const QModelIndex& index) const {
    // The model passed in is left alone, since derived grids override EndEditCell() and would miss
    // a direct write.
    m_grid.EndEditCell(index.row(), index.column(), TextOf(*editor));
}

}  // namespace platform
