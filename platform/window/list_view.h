// What every list of lists.h can do, whatever its records are.
#pragma once

#include <QTreeView>
#include <array>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/window/row_model.h"

namespace platform {

// Columns are as wide as their contents until a person makes them wider or narrower; a double click on the line beside
// a title fits that column again. A text that has no room shows under the pointer.
class ListView : public QTreeView {
public:
    ListView(int number, RowModel& rows);  // owns the rows
    ~ListView() override;

    RowModel& Model() const { return m_rows; }
    int RowCount() const { return m_rows.rowCount(); }
    std::string GetCellText(int row, int column) const { return m_rows.Text(row, column); }

    std::vector<int> SelectedRows() const;  // from the top
    int SelectedRow() const;                // -1 unless exactly one is
    void SelectRow(int row);                // and shows it
    void SelectRows(const std::function<bool(int row)>& isSelected);
    void RemoveSelected() { m_rows.Remove(SelectedRows()); }

    // The widths that a person gave to columns, and the order of sorting, come back with the next list that has the
    // same section of the program's settings.
    void RememberColumns(std::string_view section);

    // Every click on a title turns the order, whichever column was sorted before.
    void TurnOrderWithEachClick();

    // Of lists that exchange rows.
    void Copy() const;
    void Paste();  // above the selected row, or below all
    bool CanPaste() const;

protected:
    void SelectOnly(const QModelIndex& cell);

    int sizeHintForColumn(int column) const override;
    void changeEvent(QEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    bool viewportEvent(QEvent* event) override;
    bool eventFilter(QObject* object, QEvent* event) override;  // of the titles
    void startDrag(Qt::DropActions actions) override;

private:
    struct Columns {
        std::vector<int> widths;
        int sortedBy = -1;
        bool isDescending = false;
        bool operator==(const Columns&) const = default;
    };

    void MeasureLetters();
    void FitColumns(int first, int last);
    int WidthOf(int column, int first, int last) const;
    Columns NowLeft() const;
    void KeepColumns();

    RowModel& m_rows;
    std::array<int, 256> m_letterWidths;
    std::vector<int> m_widths;  // that a person gave to columns, 0 for none
    std::vector<int> m_widthsAtPress;
    Columns m_kept;
    std::string m_section;
    bool m_isFilled = false;
};

// How rows are dragged in and out of every view of a list.
void AllowDragging(QAbstractItemView& view);
void DragRows(QAbstractItemView& view, RowModel& rows, Qt::DropActions actions);

}  // namespace platform
