// Trees whose rows keep a record each.
//
//     QTreeWidgetItem* row = AddRow(*tree.invisibleRootItem(), {sign.name}, sign);
//     Open(RecordOf<Sign>(*row));
#pragma once

#include <QTreeWidget>
#include <QVariant>
#include <string_view>
#include <utility>
#include <vector>

namespace platform {

void SetTexts(QTreeWidgetItem& row, const std::vector<std::string_view>& texts);  // from the first column on

template <class Record>
void SetRecord(QTreeWidgetItem& row, Record record) {
    row.setData(0, Qt::UserRole, QVariant::fromValue(std::move(record)));
}

template <class Record>
Record RecordOf(const QTreeWidgetItem& row) {
    return row.data(0, Qt::UserRole).value<Record>();
}

template <class Record>
QTreeWidgetItem* AddRow(QTreeWidgetItem& parent, const std::vector<std::string_view>& texts, Record record) {
    auto* row = new QTreeWidgetItem;
    SetTexts(*row, texts);
    SetRecord(*row, std::move(record));
    parent.addChild(row);
    return row;
}

}  // namespace platform
