/*
 * Sets up the grid and works out its size on screen and its column widths on paper.
 */
#include "platform/window/outside_grid.h"

#include <QFontInfo>
#include <QHeaderView>
#include <QStyle>

namespace platform {

OutsideGrid::OutsideGrid(int number, OutsideRows& rows) : CGridListCtrl(number, rows) {
    SetGridStyle(GLS_ROWHEADER | GLS_COL0SELECTSROW);
    header()->setSectionsClickable(true);
}

QSize OutsideGrid::sizeHint() const {
    constexpr int kRows = 16;
    const int edge = 2 * frameWidth() + style()->pixelMetric(QStyle::PM_ScrollBarExtent);
    return {header()->length() + edge, header()->height() + kRows * fontMetrics().height() * 3 / 2 + edge};
}

int OutsideGrid::PrintedWidth(int column, int letters) const {
    // A column of 80 pixels in a 16-pixel font becomes 200 wide with letters of 40.
    return columnWidth(column) * letters / QFontInfo(font()).pixelSize();
}

}  // namespace platform
