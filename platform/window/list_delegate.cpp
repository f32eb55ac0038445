/*
 * Colours selected cells as the model's Look says, and claims Enter and Insert for an editor that
 * is open in a cell.
 */
#include "platform/window/list_delegate.h"

#include <QKeyEvent>

namespace platform {

void ListDelegate::initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const {
    QStyledItemDelegate::initStyleOption(option, index);
    const CellLook look = m_rows.Look(index.row(), index.column());
    // Changes the option's own palette, so the colour holds for this cell; an invalid colour
    // leaves the usual one.
    if (look.selectedText.isValid()) option->palette.setColor(QPalette::HighlightedText, look.selectedText);
    if (look.selectedBackground.isValid()) option->palette.setColor(QPalette::Highlight, look.selectedBackground);
}

bool ListDelegate::eventFilter(QObject* editor, QEvent* event) {
    // Qt asks this before it looks for a shortcut. Once accepted, the key reaches the editor as an
    // ordinary key press and triggers no command.
    if (event->type() == QEvent::ShortcutOverride) {
        const int key = static_cast<QKeyEvent*>(event)->key();
        if (key == Qt::Key_Return || key == Qt::Key_Enter || key == Qt::Key_Insert) event->accept();
    }
    return QStyledItemDelegate::eventFilter(editor, event);
}

}  // namespace platform
