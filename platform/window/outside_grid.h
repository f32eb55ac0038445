// The grid in which a document is edited that keeps its rows itself: a row for each record, a cell for each of its
// values. Of the selected rows the cells in one column are selected, or all with the first column.
#pragma once

#include <algorithm>

#include "platform/window/grid_list.h"
#include "platform/window/outside_rows.h"

namespace platform {

class OutsideGrid : public CGridListCtrl {
public:
    OutsideGrid(int number, OutsideRows& rows);

    QSize sizeHint() const override;  // has room for all columns

protected:
    OutsideRows& Rows() const { return static_cast<OutsideRows&>(Model()); }
    int Column() const { return std::max(SelectedColumn(), 0); }
    int PrintedWidth(int column, int letters) const;  // as wide as here, with letters of that height
};

}  // namespace platform
