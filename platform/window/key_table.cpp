/*
 * Walks the menu bars of the visible main windows and makes a table row of each action that has
 * keys. AddRows goes down through submenus and carries the path so far; Cell and Name prepare the
 * texts. KeyTable puts the heading before the rows last, so that no rows give an empty text and
 * not a bare heading.
 */
#include "platform/window/key_table.h"

#include <QAction>
#include <QApplication>
#include <QMainWindow>
#include <QMenu>
#include <QMenuBar>

#include "platform/window/commands.h"

namespace platform {
namespace {

// A '|' would end the cell, '<' begin a tag.
QString Cell(QString text) {
    return text.replace(u'|', QStringLiteral("\\|")).replace(u'<', QStringLiteral("\\<"));
}

// "&Open...\tCtrl+O" becomes "Open".
QString Name(const QAction& action) {
    QString text = action.text().section(u'\t', 0, 0).remove(u'&');
    while (text.endsWith(u'.') || text.endsWith(u' ')) text.chop(1);
    return text;
}

void AddRows(const QList<QAction*>& actions, const QString& menu, QString& rows) {
    for (const QAction* action : actions) {
        if (action->menu()) AddRows(action->menu()->actions(), menu + Name(*action) + QStringLiteral(" > "), rows);
        QStringList keys;
        for (const QKeySequence& key : action->shortcuts())
            if (!key.isEmpty()) keys += key.toString(QKeySequence::NativeText);
        if (const QString own = action->property(Commands::kOwnKeys).toString(); !own.isEmpty()) keys += own;
        // An entry that opens a submenu and has no keys itself gets no row.
        if (keys.isEmpty()) continue;
        // One arg call with three texts fills the places in a single pass, so a "%2" within a text
        // stays as it is.
        rows += QStringLiteral("| %1 | %2 | %3 |\n")
                    .arg(Cell(keys.join(QStringLiteral(", "))), Cell(menu + Name(*action)), Cell(action->statusTip()));
    }
}

}  // namespace

QString KeyTable() {
    QString rows;
    for (const QWidget* window : QApplication::topLevelWidgets()) {
        const auto* main = qobject_cast<const QMainWindow*>(window);
        if (main && main->isVisible()) AddRows(main->menuBar()->actions(), {}, rows);
    }
    return rows.isEmpty() ? rows : QStringLiteral("| Key | Command | |\n|---|---|---|\n") + rows;
}

}  // namespace platform
