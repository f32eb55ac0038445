/*
 * Answers the questions of Qt's views for a list of rows, while a derived class holds the records
 * and supplies their text, look and comparison. Sorting and dragging within the list both end in
 * MoveTo(), with an order in which each place names the old row that comes there. BeginDrag()
 * remembers the dragged rows. A move within the list takes them up in dropMimeData(); otherwise
 * EndDrag() finds them still there and removes those that moved elsewhere.
 */
#include "platform/window/row_model.h"

#include <algorithm>
#include <numeric>

#include "platform/window/formats.h"
#include "platform/window/qt_text.h"

namespace platform {

int RowModel::columnCount(const QModelIndex& parent) const {
    // A valid parent is a cell, and cells have no children.
    return parent.isValid() ? 0 : static_cast<int>(m_titles.size());
}

QVariant RowModel::headerData(int section, Qt::Orientation orientation, int role) const {
    if (orientation != Qt::Horizontal || section < 0 || section >= columnCount()) return {};
    if (role == Qt::DisplayRole) return ToQt(m_titles[section].title);
    if (role == Qt::TextAlignmentRole) return QVariant(m_titles[section].alignment | Qt::AlignVCenter);
    return {};
}

QVariant RowModel::data(const QModelIndex& index, int role) const {
    if (!index.isValid()) return {};
    // An empty variant leaves the colour to the view.
    auto colour = [](const QColor& set) { return set.isValid() ? QVariant(set) : QVariant(); };
    switch (role) {
        case Qt::DisplayRole:
        case Qt::EditRole:
            return ToQt(Text(index.row(), index.column()));
        case Qt::TextAlignmentRole:
            if (Alignment(index.column()) == Qt::AlignLeft) return {};  // or as the view has it
            return QVariant(Alignment(index.column()) | Qt::AlignVCenter);
        case Qt::ForegroundRole:
            return colour(Look(index.row(), index.column()).text);
        case Qt::BackgroundRole:
            return colour(Look(index.row(), index.column()).background);
        case Qt::FontRole:
            if (auto font = Look(index.row(), index.column()).font) return *font;
            return {};
        case Qt::DecorationRole:
            if (const QIcon icon = Look(index.row(), index.column()).icon; !icon.isNull()) return icon;
            return {};
        default:
            return {};
    }
}

bool RowModel::setData(const QModelIndex& index, const QVariant& value, int role) {
    return role == Qt::EditRole && index.isValid() && Write(index.row(), index.column(), FromQt(value.toString()));
}

Qt::ItemFlags RowModel::flags(const QModelIndex& index) const {
    // The invalid index stands for the space outside the rows. Only that accepts drops, so rows
    // land between others and never on one.
    if (!index.isValid()) return m_format.empty() ? Qt::NoItemFlags : Qt::ItemIsDropEnabled;
    Qt::ItemFlags flags = Qt::ItemIsSelectable | Qt::ItemIsEnabled | Qt::ItemNeverHasChildren;
    if (!m_format.empty()) flags |= Qt::ItemIsDragEnabled;
    if (std::ranges::count(m_editable, index.column())) flags |= Qt::ItemIsEditable;
    return flags;
}

std::vector<int> RowModel::SortedOrder() const {
    std::vector<int> order(rowCount());
    std::iota(order.begin(), order.end(), 0);
    if (m_sortedBy >= 0) {
        // Stable, so rows that compare equal keep their present order. Without a sorted column the
        // order remains 0, 1, 2 and so on.
        std::ranges::stable_sort(order, [this](int a, int b) {
            // Descending swaps the two rows instead of reversing the result, which would also turn
            // round the equal ones.
            return m_order == Qt::AscendingOrder ? IsLess(m_sortedBy, a, b) : IsLess(m_sortedBy, b, a);
        });
    }
    return order;
}

void RowModel::sort(int column, Qt::SortOrder order) {
    // A column beyond the last one ends the sorting, as -1 does.
    m_sortedBy = column < columnCount() ? column : -1;
    m_order = order;
    MoveTo(SortedOrder());
}

// What is selected stays so.
void RowModel::MoveTo(const std::vector<int>& order) {
    // An ascending order moves nothing, so the views are not troubled.
    if (std::ranges::is_sorted(order)) return;
    Q_EMIT layoutAboutToBeChanged({}, VerticalSortHint);
    Rearrange(order);
    std::vector<int> places(order.size());
    // The inverse of the order: {2, 0, 1} gives {1, 2, 0}, so what was in row 0 is now in row 1.
    for (size_t place = 0; place < order.size(); ++place) places[order[place]] = static_cast<int>(place);
    // Asked for only after layoutAboutToBeChanged, in answer to which views may still make
    // persistent indexes.
    const QModelIndexList from = persistentIndexList();
    QModelIndexList to;
    for (const QModelIndex& old : from) to << index(places[old.row()], old.column());
    changePersistentIndexList(from, to);
    Q_EMIT layoutChanged({}, VerticalSortHint);
}

// The rows must be ascending and without duplicates. They go from the end, so that the numbers
// still to come stay right: of {1, 2, 5}, 5 goes first, then 1 and 2 together.
void RowModel::Remove(const std::vector<int>& rows) {
    for (size_t end = rows.size(); end > 0;) {
        size_t begin = end - 1;  // of neighbours, which go at once
        while (begin > 0 && rows[begin - 1] == rows[begin] - 1) --begin;
        beginRemoveRows({}, rows[begin], rows[end - 1]);
        Erase(rows[begin], rows[end - 1]);
        endRemoveRows();
        end = begin;
    }
}

QMimeData* RowModel::mimeData(const QModelIndexList& indexes) const {
    if (m_format.empty() || indexes.empty()) return nullptr;
    std::vector<int> rows;
    for (const QModelIndex& index : indexes) rows.push_back(index.row());
    std::ranges::sort(rows);
    // There is an index for each cell, so a row with three selected columns comes three times but
    // is packed once.
    rows.erase(std::unique(rows.begin(), rows.end()), rows.end());
    auto* data = new QMimeData;
    AddFormat(*data, m_format, Pack(rows));
    return data;
}

bool RowModel::canDropMimeData(const QMimeData* data, Qt::DropAction, int, int, const QModelIndex&) const {
    return !m_format.empty() && HasFormat(data, m_format);
}

bool RowModel::dropMimeData(const QMimeData* data, Qt::DropAction action, int row, int column,
                            const QModelIndex& parent) {
    if (!canDropMimeData(data, action, row, column, parent)) return false;
    // Qt gives -1 for a drop that is not between rows; such rows go to the end.
    const int before = row < 0 ? rowCount() : row;
    // Rows from another list, or copies, come in as new records. The format was checked above, so
    // there is something to read.
    if (m_dragged.empty() || action != Qt::MoveAction) return Unpack(*ReadFormat(data, m_format), before);
    if (m_sortedBy >= 0) return std::exchange(m_dragged, {}), true;  // each row has its place already

    std::vector<int> order(rowCount());
    std::iota(order.begin(), order.end(), 0);
    std::vector<bool> isDragged(order.size());
    // Emptied here, so that EndDrag() does not remove rows that have only changed places.
    for (const QPersistentModelIndex& dragged : std::exchange(m_dragged, {})) {
        if (dragged.isValid()) isDragged[dragged.row()] = true;
    }
    // Gathers the dragged rows on both sides of the gap. With rows 1 and 3 of five dropped before
    // 3, the first part becomes 0, 2, 1 and the second stays 3, 4.
    std::stable_partition(order.begin(), order.begin() + before, [&](int at) { return !isDragged[at]; });
    std::stable_partition(order.begin() + before, order.end(), [&](int at) { return isDragged[at]; });
    MoveTo(order);
    return true;
}

void RowModel::BeginDrag(const std::vector<int>& rows) {
    // Persistent, so they still point to the same rows if others are inserted or sorted during the
    // drag.
    for (int row : rows) m_dragged.emplace_back(index(row, 0));
}

void RowModel::EndDrag(Qt::DropAction result) {
    const auto dragged = std::exchange(m_dragged, {});
    // After a copy or a drag that was given up, the rows stay.
    if (result != Qt::MoveAction) return;
    std::vector<int> rows;
    for (const QPersistentModelIndex& index : dragged) {
        if (index.isValid() && MayLeave(index.row())) rows.push_back(index.row());
    }
    // Remove() needs them ascending, and the drag may have begun with them in another order.
    std::ranges::sort(rows);
    Remove(rows);
}

}  // namespace platform
