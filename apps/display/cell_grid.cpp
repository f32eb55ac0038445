/*
 * Fills a widget with buttons and turns their events into three calls to the derived class: a
 * click, a move of the focus and a drop. SetGrid adds and deletes buttons only at the end, so a
 * cell keeps its index while it lives, and Arrange then gives them their places, as it does after
 * a resize. The grid filters the events of its buttons, and Drag follows press, move and release
 * through m_dragged, which is -1 when nothing is held.
 */
#include "apps/display/cell_grid.h"

#include <QApplication>
#include <QMouseEvent>
#include <algorithm>
#include <utility>

#include "platform/window/controls.h"

namespace display {

namespace {

constexpr int kGap = 1;
constexpr int kLeastWidth = 320, kLeastHeight = 140, kMostNeeded = 360;
constexpr int kLeastRow = 18;  // in which a caption can be read
constexpr int kFirstNumber = 102;
constexpr size_t kMostCells = CLxFileDCPage::kCells;

}  // namespace

CellGrid::CellGrid() {
    setMinimumSize(kLeastWidth, kLeastHeight);
}

void CellGrid::SetGrid(int rows, int columns) {
    // Done first, while the held cell still exists: the loop below may delete it.
    if (m_dragged >= 0) Cell(std::exchange(m_dragged, -1)).unsetCursor();  // Ctrl+Tab has left its page
    m_outline.hide();
    m_rows = std::max(1, rows);
    m_columns = std::max(1, columns);
    // 10 rows ask for 180; 5 ask for 90 and get 140; 30 ask for 540 and get 360.
    setMinimumHeight(std::clamp(m_rows * kLeastRow, kLeastHeight, kMostNeeded));
    const size_t count = std::min(static_cast<size_t>(m_rows) * static_cast<size_t>(m_columns), kMostCells);
    while (m_cells.size() > count) {
        // Deleted while still in the list, so that eventFilter can find its number if it loses the
        // focus now.
        delete m_cells.back();
        m_cells.pop_back();
    }
    m_lastFocused = -1;  // a cell tells of the focus that it loses, also when it goes
    while (m_cells.size() < count) {
        const int cell = CellCount();
        auto* button = new CLxDsplyCellButton(this);
        platform::SetNumber(*button, kFirstNumber + cell);
        button->installEventFilter(this);
        connect(button, &QAbstractButton::clicked, this, [this, cell] { CellClicked(cell); });
        button->show();
        m_cells.push_back(button);
    }
    Arrange();
}

void CellGrid::Arrange() {
    for (int cell = 0; cell < CellCount(); ++cell) {
        const int row = cell / m_columns, column = cell % m_columns;
        // Edges are worked out from the whole width, so that the remainder is spread and the last
        // column reaches the end: 100 wide with 3 columns has edges at 0, 33, 66 and 100.
        const int left = width() * column / m_columns, top = height() * row / m_rows;
        Cell(cell).setGeometry(left, top, width() * (column + 1) / m_columns - left - kGap,
                               height() * (row + 1) / m_rows - top - kGap);
    }
}

void CellGrid::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    Arrange();
}

int CellGrid::CellInFocus() const {
    const auto focused = std::ranges::find(m_cells, window()->focusWidget());
    return focused == m_cells.end() ? -1 : static_cast<int>(focused - m_cells.begin());
}

bool CellGrid::MoveFocus(int down, int right) {
    const int focused = FocusedCell();
    const int cell = focused < 0 ? 0 : focused + down * m_columns + right;
    if (cell < 0 || cell >= CellCount()) return false;
    Cell(cell).setFocus();
    return true;
}

int CellGrid::CellAt(QPoint place) const {
    const auto found =
        std::ranges::find_if(m_cells, [=](const QWidget* cell) { return cell->geometry().contains(place); });
    return found == m_cells.end() ? -1 : static_cast<int>(found - m_cells.begin());
}

bool CellGrid::eventFilter(QObject* object, QEvent* event) {
    const int cell = static_cast<int>(std::ranges::find(m_cells, object) - m_cells.begin());
    switch (event->type()) {
        case QEvent::FocusOut:
            // Set before FocusMoved, whose override may ask for FocusedCell.
            m_lastFocused = cell;
            [[fallthrough]];
        case QEvent::FocusIn:
            FocusMoved();
            break;
        case QEvent::ContextMenu:
            Cell(cell).setFocus();
            break;
        case QEvent::MouseButtonPress:
        case QEvent::MouseMove:
        case QEvent::MouseButtonRelease:
            return Drag(cell, static_cast<const QMouseEvent&>(*event));
        case QEvent::MouseButtonDblClick:
            return true;  // the first half has played the cell, and Next would only lead to it again
        default:
            break;
    }
    return false;
}

// The cell lands under the middle of its outline.
bool CellGrid::Drag(int cell, const QMouseEvent& event) {
    // A press with Shift or Ctrl is kept from the button, so that no click follows. With both keys
    // held, Ctrl wins and it is a copy.
    if (event.type() == QEvent::MouseButtonPress) {
        const auto held = event.modifiers() & (Qt::ShiftModifier | Qt::ControlModifier);
        if (event.button() != Qt::LeftButton || !held) return false;
        Cell(cell).setFocus();
        m_dragged = cell;
        m_isCopy = held.testFlag(Qt::ControlModifier);
        m_pressed = event.position().toPoint();
        return true;
    }
    if (m_dragged < 0) return false;
    if (event.type() == QEvent::MouseMove) {
        const QPoint way = event.position().toPoint() - m_pressed;
        // Until the pointer has gone far enough the outline stays hidden, and the release then
        // drops nothing. Once it shows, short ways count too.
        if (m_outline.isHidden() && way.manhattanLength() < QApplication::startDragDistance()) return true;
        Cell(cell).setCursor(m_isCopy ? Qt::DragCopyCursor : Qt::DragMoveCursor);
        m_outline.setGeometry(Cell(m_dragged).geometry().translated(way));
        m_outline.show();
        return true;
    }
    const int from = std::exchange(m_dragged, -1);
    Cell(cell).unsetCursor();
    if (m_outline.isHidden()) return true;
    m_outline.hide();
    // The hidden outline keeps its geometry. A drop in a gap or outside the cells finds -1 and
    // changes nothing.
    const int to = CellAt(m_outline.geometry().center());
    if (to < 0 || to == from) return true;
    Cell(to).setFocus();
    CellDropped(from, to, m_isCopy);
    return true;
}

}  // namespace display
