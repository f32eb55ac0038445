/*
 * Builds and fills plain lists on Qt's own tree widget, for rows that are nothing but texts:
 * MakeList gives the empty list, already sorted by its first column, and AddRow puts rows under
 * its invisible root.
 */
#include "platform/window/lists.h"

#include <QHeaderView>

#include "platform/window/qt_text.h"

namespace platform {

void SetTexts(QTreeWidgetItem& row, const std::vector<std::string_view>& texts) {
    for (int column = 0; std::string_view text : texts) row.setText(column++, ToQt(text));
}

QTreeWidget* MakeList(int number, const std::vector<std::string_view>& columns) {
    auto* list = Make<QTreeWidget>(number);
    QStringList titles;
    for (std::string_view column : columns) titles << ToQt(column);
    list->setHeaderLabels(titles);
    list->setRootIsDecorated(false);
    list->setUniformRowHeights(true);
    list->setAllColumnsShowFocus(true);
    list->setSortingEnabled(true);
    list->sortByColumn(0, Qt::AscendingOrder);
    return list;
}

QTreeWidgetItem* AddRow(QTreeWidget& list, const std::vector<std::string_view>& texts) {
    return AddRow(*list.invisibleRootItem(), texts);
}

// The parent owns the row from here on. A sorted list may move it, so keep the pointer and not a
// row number.
QTreeWidgetItem* AddRow(QTreeWidgetItem& parent, const std::vector<std::string_view>& texts) {
    auto* row = new QTreeWidgetItem;
    SetTexts(*row, texts);
    parent.addChild(row);
    return row;
}

// Null for several rows as well as for none.
QTreeWidgetItem* OnlySelected(const QTreeWidget& list) {
    const auto selected = list.selectedItems();
    return selected.size() == 1 ? selected.constFirst() : nullptr;
}

}  // namespace platform
