/*
 * Tells the views of a list what happened to its records, and keeps selections with their records
 * when the order changes.
 */
#include "platform/window/outside_rows.h"

namespace platform {

void OutsideRows::Changed(const std::vector<int>& rows) {
    if (!rows.empty()) Q_EMIT dataChanged(index(rows.front(), 0), index(rows.back(), columnCount() - 1));
}

void OutsideRows::Refilled() {
    beginResetModel();
    endResetModel();
}

void OutsideRows::sort(int column, Qt::SortOrder) {
    if (column < 0) return;
    Q_EMIT layoutAboutToBeChanged({}, VerticalSortHint);
    const std::vector<int> former = SortBy(column);
    std::vector<int> places(former.size());
    // SortBy() giving {2, 0, 1} means that row 2 is now on top, so places becomes {1, 2, 0}, from
    // old row to new.
    for (int place = 0; int row : former) places[static_cast<size_t>(row)] = place++;
    const QModelIndexList from = persistentIndexList();
    QModelIndexList to;
    for (const QModelIndex& old : from) to << index(places[static_cast<size_t>(old.row())], old.column());
    changePersistentIndexList(from, to);
    Q_EMIT layoutChanged({}, VerticalSortHint);
}

}  // namespace platform
