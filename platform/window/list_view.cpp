/*
 * Shows the rows of a RowModel as a flat list, and fits, stores and restores its columns. The
 * model's signals lead to FitColumns, which leaves a column alone once m_widths holds a width for
 * it; such widths come from the settings or from a drag that eventFilter notices. RememberColumns
 * names the section of the settings, and without it KeepColumns stores nothing. Copying, pasting
 * and dragging go through the model's MIME data, and DragRows and AllowDragging serve other views
 * of the same rows, too.
 */
#include "platform/window/list_view.h"

#include <QApplication>
#include <QClipboard>
#include <QDrag>
#include <QHeaderView>
#include <QHelpEvent>
#include <QSignalBlocker>
#include <QToolTip>
#include <algorithm>

#include "platform/base/text.h"
#include "platform/window/controls.h"
#include "platform/window/list_delegate.h"
#include "platform/window/program.h"

namespace platform {
namespace {

constexpr std::string_view kSortedBy = "SortColumn";
constexpr std::string_view kIsDescending = "SortDescending";

// Goes by position, "ColWidth2" for the third column, so a column put in between would take over
// the stored width of another.
std::string WidthEntry(int column) {
    return Format("ColWidth%d", column);
}

}  // namespace

ListView::ListView(int number, RowModel& rows) : m_rows(rows) {
    SetNumber(*this, number);
    // The view owns the model from here on. Children are deleted after the destructor's body, so
    // KeepColumns can still read the model there.
    rows.setParent(this);
    setModel(&rows);
    setRootIsDecorated(false);
    setUniformRowHeights(true);
    setAllColumnsShowFocus(true);
    setSelectionMode(ExtendedSelection);
    setEditTriggers(SelectedClicked | EditKeyPressed);
    // Has to come before sorting is enabled, which sorts at once by the column indicated. With -1
    // the rows keep their own order.
    header()->setSortIndicator(-1, Qt::AscendingOrder);
    setSortingEnabled(true);
    header()->setSectionsMovable(false);  // the order of the columns is that of keys, copied cells and paper
    // In a stretched column that is aligned right the values would move off to the far edge.
    header()->setStretchLastSection(rows.Alignment(rows.columnCount() - 1) == Qt::AlignLeft);
    // The mouse events of a header go to its viewport, not to the header itself.
    header()->viewport()->installEventFilter(this);
    AllowDragging(*this);
    setItemDelegate(new ListDelegate(rows, this));
    connect(itemDelegate(), &QAbstractItemDelegate::commitData, this,
            [this] { scrollTo(currentIndex()); });  // what was entered may have moved the row
    // 0 stands for a column that is fitted to its texts, another value for a width to keep.
    m_widths.resize(rows.columnCount());

    connect(&rows, &RowModel::modelReset, this, [this] { FitColumns(0, RowCount() - 1); });
    connect(&rows, &RowModel::rowsInserted, this,
            [this](const QModelIndex&, int first, int last) { FitColumns(first, last); });
    connect(&rows, &RowModel::dataChanged, this,
            [this](const QModelIndex& from, const QModelIndex& to) { FitColumns(from.row(), to.row()); });
    // Gives the column back to FitColumns.
    connect(header(), &QHeaderView::sectionHandleDoubleClicked, this, [this](int column) { m_widths[column] = 0; });
    connect(header(), &QHeaderView::sortIndicatorChanged, this,
            [this](int column) { setDropIndicatorShown(column < 0); });  // sorted lists have places of their own
    // FitColumns measures with these widths, so they come first. The empty range after it fits the
    // columns to their titles.
    MeasureLetters();
    FitColumns(0, -1);
}

ListView::~ListView() {
    // After this body a hide event no longer reaches ListView's override, so a list that is still
    // shown has to store its columns here.
    KeepColumns();
}

std::vector<int> ListView::SelectedRows() const {
    std::vector<int> rows;
    for (const QItemSelectionRange& range : selectionModel()->selection()) {
        for (int row = range.top(); row <= range.bottom(); ++row) rows.push_back(row);
    }
    std::ranges::sort(rows);
    // Ranges come in the order of selecting and may name a row more than once: 5 to 6 and then 2
    // gives 2, 5, 6.
    rows.erase(std::unique(rows.begin(), rows.end()), rows.end());
    return rows;
}

int ListView::SelectedRow() const {
    const std::vector<int> rows = SelectedRows();
    // -1 for several rows as well as for none.
    return rows.size() == 1 ? rows[0] : -1;
}

void ListView::SelectRow(int row) {
    // Keeps the current column; with no current cell that is -1, hence the max.
    SelectOnly(m_rows.index(row, std::max(currentIndex().column(), 0)));
}

void ListView::SelectOnly(const QModelIndex& cell) {
    setCurrentIndex(cell);  // Shift selects from there on
    // Whatever keys are held meanwhile.
    selectionModel()->setCurrentIndex(cell, QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
    scrollTo(cell);
}

void ListView::SelectRows(const std::function<bool(int row)>& isSelected) {
    QItemSelection selection;
    // Runs one past the last row to close a run that reaches the end. With rows 1, 2 and 4 of five
    // selected, row 3 closes 1 to 2 and row 5 closes 4 to 4.
    for (int row = 0, first = 0; row <= RowCount(); ++row) {
        if (row < RowCount() && isSelected(row)) continue;
        if (first < row) selection << QItemSelectionRange(m_rows.index(first, 0), m_rows.index(row - 1, 0));
        first = row + 1;
    }
    selectionModel()->select(selection, QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
    if (selection.isEmpty() || currentIndex().isValid()) return;
    // In rows that were read anew keys go on from the selected one. Views that heard of it would scroll there.
    const QSignalBlocker quiet(selectionModel());
    selectionModel()->setCurrentIndex(selection.front().topLeft(), QItemSelectionModel::NoUpdate);
}

// Columns grow with what comes in and don't shrink again before the list was empty, so that they stand still while
// values change.
void ListView::FitColumns(int first, int last) {
    // True for the first rows after the list was empty. Then a column may also shrink: one of 120
    // stays so while its texts need 80, but becomes 80 when the list has been emptied and filled
    // again.
    const bool isFirst = !std::exchange(m_isFilled, last >= first);
    QHeaderView& titles = *header();
    const bool stretches = titles.stretchLastSection();
    // While the last column stretches, its size is that of the room left over and can't be
    // compared with what its texts need.
    titles.setStretchLastSection(false);
    for (int column = 0; column < m_rows.columnCount(); ++column) {
        // Leaves out columns with a width to keep and those whose size the header itself controls.
        if (m_widths[column] || titles.sectionResizeMode(column) != QHeaderView::Interactive) continue;
        const int needed = WidthOf(column, first, last);
        if (isFirst || needed > titles.sectionSize(column)) titles.resizeSection(column, needed);
    }
    titles.setStretchLastSection(stretches);
}

// Laying out thousands of texts takes long, so the sums of their letters tell which is the widest.
int ListView::WidthOf(int column, int first, int last) const {
    const int title = header()->sectionSizeHint(column);
    if (last < first) return title;
    int widest = first;
    for (int row = first, most = -1; row <= last; ++row) {
        int width = 0;
        // Without the cast, bytes from 128 on would be negative indexes where char is signed. A
        // letter of several bytes counts as the sum of its bytes, so this is an estimate, good
        // enough to pick a row.
        for (char c : m_rows.Text(row, column)) width += m_letterWidths[static_cast<unsigned char>(c)];
        if (width > most) {
            most = width;
            widest = row;
        }
    }
    // Just the row picked is laid out, and its real width counts, not the sum.
    return std::max(title, sizeHintForIndex(m_rows.index(widest, column)).width());
}

int ListView::sizeHintForColumn(int column) const {
    // QTreeView asks for this when the edge of a title is double-clicked. Its own answer would go
    // by the rows in view; this one looks at all of them.
    return WidthOf(column, 0, RowCount() - 1);
}

void ListView::MeasureLetters() {
    const QFontMetrics metrics = fontMetrics();
    for (size_t c = 0; c < m_letterWidths.size(); ++c)
        m_letterWidths[c] = metrics.horizontalAdvance(ToQt(std::string(1, static_cast<char>(c))));
}

void ListView::changeEvent(QEvent* event) {
    QTreeView::changeEvent(event);
    if (event->type() != QEvent::FontChange && event->type() != QEvent::StyleChange) return;
    MeasureLetters();
    // Lets columns shrink for a smaller font. Widths to keep stay as they are.
    m_isFilled = false;
    FitColumns(0, RowCount() - 1);
}

// Call it once the model has its columns: a stored sort column outside their range is ignored.
void ListView::RememberColumns(std::string_view section) {
    m_section = section;
    const ProgramSettings settings = Profile();
    for (int column = 0; int& width : m_widths) {
        // A missing or negative entry becomes 0, and the column goes on being fitted.
        width = std::max(settings.GetNumber(section, WidthEntry(column), 0), 0);
        if (width) header()->resizeSection(column, width);
        ++column;
    }
    if (const int column = settings.GetNumber(section, kSortedBy, -1); column >= 0 && column < m_rows.columnCount()) {
        const bool isDescending = settings.GetNumber(section, kIsDescending, 0);
        sortByColumn(column, isDescending ? Qt::DescendingOrder : Qt::AscendingOrder);
    }
    // Taken after the stored values were applied, so a list that nobody changes isn't written
    // back.
    m_kept = NowLeft();
}

ListView::Columns ListView::NowLeft() const {
    return {m_widths, m_rows.SortedBy(), m_rows.Order() == Qt::DescendingOrder};
}

void ListView::KeepColumns() {
    const Columns left = NowLeft();
    // Comparing first spares the settings a write each time the list is hidden.
    if (m_section.empty() || left == m_kept) return;
    const ProgramSettings settings = Profile();
    // Zeros are written too, or a width given up by double click would come back next time.
    for (int column = 0; int width : left.widths) settings.SetNumber(m_section, WidthEntry(column++), width);
    settings.SetNumber(m_section, kSortedBy, left.sortedBy);
    settings.SetNumber(m_section, kIsDescending, left.isDescending);
    m_kept = left;
}

void ListView::hideEvent(QHideEvent* event) {
    KeepColumns();
    QTreeView::hideEvent(event);
}

// Call it once per list: a second connection would turn the order twice with a click, back to
// where it was. The order turns for a click on another column, too.
void ListView::TurnOrderWithEachClick() {
    setSortingEnabled(false);
    // Disabling sorting has switched these two off along with the header's own reaction to clicks.
    header()->setSectionsClickable(true);
    header()->setSortIndicatorShown(true);
    connect(header(), &QHeaderView::sectionClicked, this, [this](int column) {
        sortByColumn(column, m_rows.Order() == Qt::AscendingOrder ? Qt::DescendingOrder : Qt::AscendingOrder);
    });
}

bool ListView::viewportEvent(QEvent* event) {
    if (event->type() != QEvent::ToolTip) return QTreeView::viewportEvent(event);
    const auto& help = static_cast<const QHelpEvent&>(*event);
    const QModelIndex cell = indexAt(help.pos());
    const bool isCut = cell.isValid() && sizeHintForIndex(cell).width() > columnWidth(cell.column());
    // An empty text hides a tip that is still showing, and the rectangle lets a tip go when the
    // mouse leaves the cell.
    QToolTip::showText(help.globalPos(), isCut ? cell.data().toString() : QString(), viewport(), visualRect(cell));
    return true;
}

bool ListView::eventFilter(QObject* object, QEvent* event) {
    QHeaderView& titles = *header();
    if (object != titles.viewport()) return QTreeView::eventFilter(object, event);
    auto widths = [&] {
        std::vector<int> widths;
        for (int column = 0; column < titles.count(); ++column) widths.push_back(titles.sectionSize(column));
        // The stretched column changes with the window and with its neighbours. Counted as 0
        // before and after, it is not taken for one that was dragged.
        if (titles.stretchLastSection()) widths.back() = 0;
        return widths;
    };
    switch (event->type()) {
        case QEvent::MouseButtonPress:
            m_widthsAtPress = widths();
            break;
        case QEvent::MouseButtonDblClick:
            // The release that follows then finds nothing to compare, so the width fitted by a
            // double click isn't kept as if it had been dragged.
            m_widthsAtPress.clear();
            break;
        case QEvent::MouseButtonRelease:
            for (size_t column = 0; column < m_widthsAtPress.size(); ++column) {
                // By now the header has resized the column. One dragged from 80 to 120 gets 120 in
                // m_widths, and FitColumns leaves it alone from then on.
                if (const int width = widths()[column]; width != m_widthsAtPress[column]) m_widths[column] = width;
            }
            m_widthsAtPress.clear();
            break;
        case QEvent::ToolTip: {
            const auto& help = static_cast<const QHelpEvent&>(*event);
            const int column = titles.logicalIndexAt(help.pos());
            // Beyond the last title the column is -1.
            const bool isCut = column >= 0 && titles.sectionSizeHint(column) > titles.sectionSize(column);
            const QString title =
                isCut ? m_rows.headerData(column, Qt::Horizontal, Qt::DisplayRole).toString() : QString();
            QToolTip::showText(help.globalPos(), title, titles.viewport(), {});
            return true;
        }
        default:
            break;
    }
    // The header still has to handle the mouse itself.
    return false;
}

void ListView::startDrag(Qt::DropActions actions) {
    DragRows(*this, m_rows, actions);
}

void ListView::Copy() const {
    // The model may return null when there is nothing to copy; otherwise the clipboard takes over
    // the data.
    if (QMimeData* data = m_rows.mimeData(selectionModel()->selectedIndexes()))
        QGuiApplication::clipboard()->setMimeData(data);
}

void ListView::Paste() {
    const std::vector<int> selected = SelectedRows();
    if (CanPaste())
        m_rows.dropMimeData(QGuiApplication::clipboard()->mimeData(), Qt::CopyAction,
                            selected.empty() ? -1 : selected[0], 0, {});
}

bool ListView::CanPaste() const {
    return m_rows.canDropMimeData(QGuiApplication::clipboard()->mimeData(), Qt::CopyAction, -1, -1, {});
}

void AllowDragging(QAbstractItemView& view) {
    view.setDragDropMode(QAbstractItemView::DragDrop);
    view.setDefaultDropAction(Qt::MoveAction);
    // Drops insert rows and don't overwrite the one under the mouse.
    view.setDragDropOverwriteMode(false);
}

void DragRows(QAbstractItemView& view, RowModel& rows, Qt::DropActions actions) {
    const QModelIndexList dragged = view.selectionModel()->selectedRows();
    if (dragged.empty()) return;
    std::vector<int> numbers;
    for (const QModelIndex& index : dragged) numbers.push_back(index.row());
    auto* drag = new QDrag(&view);
    drag->setMimeData(rows.mimeData(dragged));
    drag->setPixmap(view.viewport()->grab(view.visualRect(view.currentIndex().siblingAtColumn(0))));
    // Must come before exec, which runs until the drop is done. Rows dropped on their own list
    // reach the model within that call, and EndDrag then learns which action it came to.
    rows.BeginDrag(numbers);
    rows.EndDrag(drag->exec(actions, Qt::MoveAction));
}

}  // namespace platform
