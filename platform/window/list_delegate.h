// Draws the cells of lists, and keeps the keys of a program's commands from whoever types into one.
#pragma once

#include <QStyledItemDelegate>

#include "platform/window/row_model.h"

namespace platform {

class ListDelegate : public QStyledItemDelegate {
public:
    ListDelegate(RowModel& rows, QObject* parent) : QStyledItemDelegate(parent), m_rows(rows) {}

protected:
    void initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const override;
    bool eventFilter(QObject* editor, QEvent* event) override;

    RowModel& m_rows;
};

}  // namespace platform
