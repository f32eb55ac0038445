// Cells in rows and columns that fill the window. With Shift a cell is dragged to another place, with Ctrl a copy of
// it.
#pragma once

#include <QRubberBand>
#include <vector>

#include "apps/display/cell_button.h"

namespace display {

class CellGrid : public QWidget {
public:
    CellGrid();

    void SetGrid(int rows, int columns);
    int CellCount() const { return static_cast<int>(m_cells.size()); }
    CLxDsplyCellButton& Cell(int cell) const { return *m_cells[static_cast<size_t>(cell)]; }

    int CellInFocus() const;  // -1 for none
    // The same, or else the one that had the focus last: menus take it away.
    int FocusedCell() const { return CellInFocus() < 0 ? m_lastFocused : CellInFocus(); }
    // By rows and columns; to the first cell when none has the focus. False at the edge.
    bool MoveFocus(int down, int right);

protected:
    virtual void CellClicked(int cell) = 0;
    virtual void FocusMoved() = 0;
    virtual void CellDropped(int from, int to, bool isCopy) = 0;

    void resizeEvent(QResizeEvent* event) override;
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    void Arrange();
    int CellAt(QPoint place) const;
    bool Drag(int cell, const QMouseEvent& event);

    int m_rows = 0;
    int m_columns = 1;
    std::vector<CLxDsplyCellButton*> m_cells;
    int m_lastFocused = -1;
    int m_dragged = -1;
    bool m_isCopy = false;
    QPoint m_pressed;
    QRubberBand m_outline{QRubberBand::Rectangle, this};
};

}  // namespace display
