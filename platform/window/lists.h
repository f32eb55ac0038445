// Lists with columns, and trees, whose rows keep a record each.
//
//     auto* list = MakeList(1033, {"Name", "Type"});
//     AddRow(*list, {file.name, "Sequence"}, file);
//     if (auto* row = OnlySelected(*list)) Open(RecordOf<File>(*row));
#pragma once

#include <QTreeWidget>
#include <QVariant>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/window/controls.h"

namespace platform {

// A click on a column's title sorts by it.
QTreeWidget* MakeList(int number, const std::vector<std::string_view>& columns);

void SetTexts(QTreeWidgetItem& row, const std::vector<std::string_view>& texts);

// Below a list's or tree's root, or below another row.
QTreeWidgetItem* AddRow(QTreeWidget& list, const std::vector<std::string_view>& texts);
QTreeWidgetItem* AddRow(QTreeWidgetItem& parent, const std::vector<std::string_view>& texts);

template <class Record>
void SetRecord(QTreeWidgetItem& row, Record record) {
    row.setData(0, Qt::UserRole, QVariant::fromValue(std::move(record)));
}

template <class Record>
Record RecordOf(const QTreeWidgetItem& row) {
    return row.data(0, Qt::UserRole).value<Record>();
}

template <class Parent, class Record>
QTreeWidgetItem* AddRow(Parent& parent, const std::vector<std::string_view>& texts, Record record) {
    QTreeWidgetItem* row = AddRow(parent, texts);
    SetRecord(*row, std::move(record));
    return row;
}

QTreeWidgetItem* OnlySelected(const QTreeWidget& list);  // null unless exactly one row is

}  // namespace platform
