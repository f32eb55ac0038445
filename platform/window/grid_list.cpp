/*
 * Adds the selection of single cells and editing in place to a list of rows. No cell's selection
 * is stored: Qt's selection model keeps the rows, m_rules keeps one column, and a cell is selected
 * where they meet, unless a style selects whole rows. Mouse and keys change the column as well as
 * the row, and lead to EditCell(), where derived grids open an editor or toggle the value. Open()
 * passes an editor to the delegate and starts Qt's editing; texts come back through EndEditCell(),
 * and closeEditor() ends the edit.
 */
#include "platform/window/grid_list.h"

#include <QApplication>
#include <QCalendarWidget>
#include <QDialog>
#include <QMouseEvent>
#include <algorithm>

#include "platform/base/text.h"
#include "platform/window/grid_delegate.h"
#include "platform/window/qt_text.h"

namespace platform {

CGridListCtrl::CGridListCtrl(int number, RowModel& rows) : ListView(number, rows), m_delegate(new GridDelegate(*this)) {
    setItemDelegate(m_delegate);
    setAllColumnsShowFocus(false);
    setTabKeyNavigation(true);
    // Qt must not start editing by itself, as the delegate has an editor only after Open(). The
    // handlers for mouse and keys below decide when a cell is edited.
    setEditTriggers(NoEditTriggers);
    setSortingEnabled(false);
    for (int column = 0; column < rows.columnCount(); ++column) rows.EditInPlace(column);
}

void CGridListCtrl::SetGridStyle(uint32_t bits) {
    // The selected column outlives a change of style, since just the bits are replaced.
    m_rules.SetStyle(bits);
    setAllColumnsShowFocus(m_rules.Has(GLS_ROWSELECT));
    viewport()->update();
}

bool CGridListCtrl::IsCellSelected(int item, int column) const {
    // Only column 0 is asked, which relies on rows being selected as a whole.
    return m_rules.IsSelected(selectionModel()->isSelected(Model().index(item, 0)), column);
}

void CGridListCtrl::SelectCell(int item, int column) {
    // The column goes first, so that currentChanged() finds one set and picks none of its own.
    m_rules.Select(column);
    SelectOnly(Model().index(item, column));
    EnsureCellVisible(item, column);
    // A step within the same row changes no selected row, so the cells that gain and lose the
    // selection need this repaint.
    viewport()->update();
}

void CGridListCtrl::SelectColumn(int column) {
    m_rules.Select(column);
    const QModelIndex cell = currentIndex().siblingAtColumn(column);
    // NoUpdate moves the current cell and leaves the selected rows as they are, so several rows
    // can change column together.
    selectionModel()->setCurrentIndex(cell, QItemSelectionModel::NoUpdate);
    EnsureCellVisible(cell.row(), column);
    viewport()->update();
}

bool CGridListCtrl::GoByKey(const QKeyEvent& event, int skipped) {
    const bool hasCtrl = event.modifiers() & Qt::ControlModifier;
    const int column = std::max(SelectedColumn(), 0), columns = Model().columnCount();
    const auto goToColumn = [&](int by) {
        // Adding the count keeps the remainder from going negative: of 5 columns, Left from 0
        // gives (0 - 1 + 5) % 5 = 4, and Right from 4 gives 0.
        int next = hasCtrl ? (by < 0 ? 0 : columns - 1) : (column + by + columns) % columns;
        if (next == skipped) next += by;
        if (currentIndex().isValid()) SelectColumn(next);
        return true;
    };
    const auto goToRow = [&](int row) {
        // In an empty grid nothing moves, yet the key counts as handled.
        if (RowCount() > 0) SelectCell(row, hasCtrl ? 0 : column);
        return true;
    };
    const auto rowAt = [this](int y) { return indexAt({0, y}).row(); };
    switch (event.key()) {
        case Qt::Key_Left:
        case Qt::Key_Backtab:
            return goToColumn(-1);
        case Qt::Key_Right:
        case Qt::Key_Tab:
            return goToColumn(1);
        case Qt::Key_Home:
            return goToRow(hasCtrl ? 0 : rowAt(0));
        case Qt::Key_End: {
            // This is -1 when the rows end above the lower edge of the viewport, and then the last
            // row is the one to go to.
            const int bottom = rowAt(viewport()->height() - 1);
            return goToRow(hasCtrl || bottom < 0 ? RowCount() - 1 : bottom);
        }
        default:
            return false;
    }
}

void CGridListCtrl::EnsureCellVisible(int item, int column) {
    scrollTo(Model().index(item, column));
    if (column == m_rules.FirstColumn()) scrollTo(Model().index(item, 0));  // with the title of the row
}

void CGridListCtrl::EndEditCell(int item, int column, const std::optional<std::string>& text) {
    // A cancelled edit arrives here without text and leaves the record as it was.
    if (text) Model().Write(item, column, *text);
}

void CGridListCtrl::ToggleCell(int item, int column) {
    // Any text other than "TRUE" becomes "TRUE". Going through EndEditCell() lets overrides hear
    // of a toggle as they do of an editor.
    EndEditCell(item, column, EqualNoCase(GetCellText(item, column), "TRUE") ? "FALSE" : "TRUE");
}

template <class Editor>
Editor* CGridListCtrl::Open(Editor* editor, int item, int column, int width) {
    // Closing the former editor stores its text, which may move rows, so the new cell is held by
    // an index that follows them.
    const QPersistentModelIndex cell = Model().index(item, column);
    // This must come before the new editor is noted, because closeEditor() clears m_editor.
    if (m_editor) Close(m_editor);
    m_edited = cell;
    m_editor = editor;
    m_delegate->SetNext(editor, width);
    edit(m_edited, AllEditTriggers, nullptr);
    return editor;
}

void CGridListCtrl::Close(QWidget* editor) {
    // An editor can get here twice, for instance when its popup hides after the loss of focus has
    // already ended the edit.
    if (editor != m_editor) return;  // closed already
    commitData(editor);
    closeEditor(editor, QAbstractItemDelegate::SubmitModelCache);
}

QLineEdit* CGridListCtrl::CreateEditIPE(int item, int column, int width) {
    if (!m_rules.Has(GLS_EDITABLE)) return nullptr;
    auto* line = new QLineEdit(ToQt(GetCellText(item, column)));
    return Open(line, item, column, width);
}

SpinBox* CGridListCtrl::CreateSpinnerIPE(int item, int column, int low, int high, int width) {
    if (!m_rules.Has(GLS_EDITABLE)) return nullptr;
    auto* spinner = new SpinBox;
    spinner->SetStepRange(low, high);
    spinner->setValue(LeadingInt(GetCellText(item, column)));
    return Open(spinner, item, column, width);
}

QComboBox* CGridListCtrl::CreateComboBoxIPE(int item, int column, const std::vector<std::string>& texts, int width) {
    if (!m_rules.Has(GLS_EDITABLE)) return nullptr;
    auto* combo = new QComboBox;
    for (const std::string& text : texts) combo->addItem(ToQt(text));
    // MatchFixedString ignores case. A text that is not in the list gives -1, and the box starts
    // with nothing chosen.
    combo->setCurrentIndex(combo->findText(ToQt(GetCellText(item, column)), Qt::MatchFixedString));
    combo->view()->window()->installEventFilter(this);
    return Open(combo, item, column, width);
}

QDateTimeEdit* CGridListCtrl::CreateDateTimeIPE(int item, int column, const QDateTime& value, std::string_view format,
                                                int width) {
    if (!m_rules.Has(GLS_EDITABLE)) return nullptr;
    auto* edit = new QDateTimeEdit(value);
    edit->setDisplayFormat(ToQt(format));
    edit->setCalendarPopup(true);
    // Qt has a calendar to give only once the popup is switched on and the format shows some part
    // of a date, so both calls above come first and the format must name a day, month or year.
    edit->calendarWidget()->window()->installEventFilter(this);
    return Open(edit, item, column, width);
}

QPushButton* CGridListCtrl::CreateButtonIPE(int item, int column, std::string_view caption, int width) {
    if (!m_rules.Has(GLS_EDITABLE)) return nullptr;
    auto* button = new QPushButton(ToQt(caption));
    // Queued, so that handlers the caller connects to the click later still run before the button
    // is closed.
    connect(
        button, &QPushButton::clicked, this, [=, this] { Close(button); }, Qt::QueuedConnection);
    return Open(button, item, column, width);
}

// Whoever has chosen from a list or calendar that dropped down is done with the cell.
bool CGridListCtrl::eventFilter(QObject* object, QEvent* event) {
    auto* popup = qobject_cast<QWidget*>(object);
    if (event->type() == QEvent::Hide && popup && popup->isWindow()) {
        QWidget* editor = popup->parentWidget();
        // Waits until the editor has taken over the choice, since its text is read on closing.
        // With the editor as context, the call is dropped if the editor is gone by then.
        QMetaObject::invokeMethod(
            editor, [=, this] { Close(editor); }, Qt::QueuedConnection);
    }
    return ListView::eventFilter(object, event);
}

void CGridListCtrl::closeEditor(QWidget* editor, QAbstractItemDelegate::EndEditHint hint) {
    using Delegate = QAbstractItemDelegate;
    // Escape commits nothing, so this is how EndEditCell() learns of it.
    if (hint == Delegate::RevertModelCache && m_edited.isValid()) EndEditCell(m_edited.row(), m_edited.column(), {});
    m_editor = nullptr;
    const bool goesOn = hint == Delegate::EditNextItem || hint == Delegate::EditPreviousItem;
    // Given the hints for the next or previous cell, Qt would try to edit there at once. The grid
    // just selects that cell below.
    ListView::closeEditor(editor, goesOn ? Delegate::NoHint : hint);
    if (!goesOn) return;
    const auto next =
        m_rules.ColumnAfter(hint == Delegate::EditNextItem ? GridKey::Right : GridKey::Left, Model().columnCount());
    if (next) SelectCell(currentIndex().row(), *next);
}

void CGridListCtrl::currentChanged(const QModelIndex& current, const QModelIndex& previous) {
    ListView::currentChanged(current, previous);
    // Before any column was chosen it is -1. If the first current cell is in column 0 and that
    // holds titles, column 1 is taken.
    if (current.isValid() && m_rules.Column() < 0) m_rules.Select(std::max(current.column(), m_rules.FirstColumn()));
    viewport()->update();
}

void CGridListCtrl::mousePressEvent(QMouseEvent* event) {
    const QModelIndex cell = indexAt(event->pos());
    m_clicked = QModelIndex();
    if (!cell.isValid()) return ListView::mousePressEvent(event);
    // Read before Select(), which changes the answer.
    const bool wasSelected = IsCellSelected(cell.row(), cell.column());
    if (event->button() == Qt::LeftButton) {
        // Select() is true when the column changes, and the rows selected in the former one are
        // dropped before Qt handles the click.
        if (m_rules.Select(cell.column())) clearSelection();
        if (event->modifiers() == Qt::NoModifier && m_rules.ClickEdits(wasSelected)) m_clicked = cell;
    } else if (!wasSelected) {
        // Another button on a selected cell leaves the column alone.
        m_rules.Select(cell.column());
    }
    ListView::mousePressEvent(event);
    viewport()->update();
}

void CGridListCtrl::mouseDoubleClickEvent(QMouseEvent* event) {
    // The second press of a double click arrives here and not in mousePressEvent(). The first has
    // selected the cell, hence true.
    if (event->button() == Qt::LeftButton && m_rules.ClickEdits(true)) m_clicked = indexAt(event->pos());
    ListView::mouseDoubleClickEvent(event);
}

void CGridListCtrl::mouseReleaseEvent(QMouseEvent* event) {
    const QPersistentModelIndex clicked = std::exchange(m_clicked, {});
    ListView::mouseReleaseEvent(event);
    // Letting go over another cell edits nothing, so a drag that began on this one is no click.
    if (clicked.isValid() && indexAt(event->pos()) == clicked) EditCell(clicked.row(), clicked.column());
}

void CGridListCtrl::keyPressEvent(QKeyEvent* event) {
    // Left accepted, such keys don't travel on to the dialog.
    if (state() == EditingState && !hasFocus()) return;  // what an editor has no use for
    const int row = currentIndex().row();
    switch (event->key()) {
        case Qt::Key_Left:
        case Qt::Key_Backtab:
        case Qt::Key_Right:
        case Qt::Key_Tab: {
            const bool isLeft = event->key() == Qt::Key_Left || event->key() == Qt::Key_Backtab;
            // With titles and 5 columns, Right leads from -1 to 1, and there is nothing to the
            // left of 1 or to the right of 4.
            const auto next = m_rules.ColumnAfter(isLeft ? GridKey::Left : GridKey::Right, Model().columnCount());
            // At the end of a row Tab goes on to the next control.
            const bool isTab = event->key() == Qt::Key_Tab || event->key() == Qt::Key_Backtab;
            if (row >= 0 && next) SelectCell(row, *next);
            // Arrows stay in the grid even where they lead nowhere. An ignored Tab lets Qt move
            // the focus.
            return event->setAccepted(!isTab || (row >= 0 && next));
        }
        case Qt::Key_Return:
        case Qt::Key_Enter:
            // Without the style it presses the button of a dialog.
            if (!m_rules.Has(GLS_RETURNEDITS) && qobject_cast<QDialog*>(window())) return event->ignore();
            if (row >= 0 && m_rules.Has(GLS_EDITABLE) && m_rules.Column() >= 0) EditCell(row, m_rules.Column());
            return;
        case Qt::Key_Escape:
            clearSelection();
            return event->ignore();  // and closes a dialog
        default:
            return ListView::keyPressEvent(event);
    }
}

}  // namespace platform
