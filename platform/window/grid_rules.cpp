#include "platform/window/grid_rules.h"

#include <algorithm>
#include <utility>

namespace platform {

bool GridRules::IsSelected(bool isRowSelected, int column) const {
    const bool areRowsSelected = Has(GLS_ROWSELECT) || (Has(GLS_COL0SELECTSROW) && m_column == 0);
    return isRowSelected && (areRowsSelected || column == m_column);
}

bool GridRules::Select(int column) {
    return !Has(GLS_ROWSELECT) && std::exchange(m_column, column) != column;
}

std::optional<int> GridRules::ColumnAfter(GridKey key, int columns) const {
    if (Has(GLS_ROWSELECT)) return {};
    const int next = key == GridKey::Left ? m_column - 1 : std::max(m_column + 1, FirstColumn());
    if (next < FirstColumn() || next >= columns) return {};
    return next;
}

// Of lines that are left out, the one that closes the grid stays, unless there are none of the other kind either.
GridRules::Lines GridRules::LinesOf(bool isLastRow, bool isLastColumn) const {
    const bool noRows = Has(GLS_NOHORZLINES), noColumns = Has(GLS_NOVERTLINES);
    return {!noRows || (!noColumns && isLastRow), !noColumns || (!noRows && isLastColumn)};
}

}  // namespace platform
