// A list whose cells are selected one by one and edited in place:
//
//     class WindowList : public List<SignWindow, CGridListCtrl> {
//         void EditCell(int item, int column) override {
//             CGridListCtrl::EditCell(item, column);
//             if (column == kEnabled) ToggleCell(item, column);
//             if (column == kRow) CreateSpinnerIPE(item, column, -2048, 2048);
//         }
//     };
//
// What is entered becomes the value of the record, as the column has it.
#pragma once

#include <QComboBox>
#include <QDateTimeEdit>
#include <QLineEdit>
#include <QPersistentModelIndex>
#include <QPointer>
#include <QPushButton>
#include <optional>
#include <string>
#include <string_view>

#include "platform/window/grid_rules.h"
#include "platform/window/list_view.h"
#include "platform/window/spin_box.h"

namespace platform {

class GridDelegate;

class CGridListCtrl : public ListView {
public:
    CGridListCtrl(int number, RowModel& rows);

    void SetGridStyle(uint32_t bits);  // of GridStyle

    // Of the selected rows, the cells in one column are selected, unless whole rows are.
    int SelectedColumn() const { return m_rules.Column(); }
    bool IsCellSelected(int item, int column) const;
    void SelectCell(int item, int column);
    void SelectColumn(int column);  // of the rows that are selected
    void EnsureCellVisible(int item, int column);

protected:
    // Keys as in a sheet: Left, Right and Tab go round through the columns, with Ctrl to the ends, and leave out
    // `skipped`; Home and End go to the first and last row in sight, with Ctrl of all. False for other keys.
    bool GoByKey(const QKeyEvent& event, int skipped = -1);

    // A person wants to edit a cell. Derived grids open an editor over it, or change it at once.
    virtual void EditCell(int item, int column) { EnsureCellVisible(item, column); }

    // Stores the text; there is none when the person cancelled.
    virtual void EndEditCell(int item, int column, const std::optional<std::string>& text);

    void ToggleCell(int item, int column);  // between "TRUE" and "FALSE"

    // Editors over a cell, with its text. They end when they lose the focus: Return and clicks elsewhere store, Escape
    // cancels. Null when the grid cannot be edited. A width of 0 is the cell's.
    QLineEdit* CreateEditIPE(int item, int column, int width = 0);
    SpinBox* CreateSpinnerIPE(int item, int column, int low, int high, int width = 0);
    QComboBox* CreateComboBoxIPE(int item, int column, const std::vector<std::string>& texts, int width = 0);
    QDateTimeEdit* CreateDateTimeIPE(int item, int column, const QDateTime& value, std::string_view format,
                                     int width = 0);
    // At the right end of the cell. Stores nothing: what it does is up to whoever hears the click.
    QPushButton* CreateButtonIPE(int item, int column, std::string_view caption, int width = 0);

    void currentChanged(const QModelIndex& current, const QModelIndex& previous) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void closeEditor(QWidget* editor, QAbstractItemDelegate::EndEditHint hint) override;
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    friend class GridDelegate;

    template <class Editor>
    Editor* Open(Editor* editor, int item, int column, int width);
    void Close(QWidget* editor);

    GridRules m_rules;
    GridDelegate* m_delegate;
    QPersistentModelIndex m_clicked;  // to be edited when the button is let go over it
    QPersistentModelIndex m_edited;
    QPointer<QWidget> m_editor;
};

}  // namespace platform
