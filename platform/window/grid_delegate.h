// Draws the cells of a grid, and tells Qt of the editors that the grid has made.
#pragma once

#include "platform/window/list_delegate.h"

namespace platform {

class CGridListCtrl;

class GridDelegate : public ListDelegate {
public:
    explicit GridDelegate(CGridListCtrl& grid);

    // That the next cell to be edited gets. A width of 0 is the cell's.
    void SetNext(QWidget* editor, int width);

    void paint(QPainter* painter, const QStyleOptionViewItem& base, const QModelIndex& index) const override;
    QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override;

private:
    void initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const override;
    void DrawBox(QPainter& painter, const QStyleOptionViewItem& cell, bool isOn) const;
    void DrawLines(QPainter& painter, const QStyleOptionViewItem& cell, const QModelIndex& index) const;

    QWidget* createEditor(QWidget* parent, const QStyleOptionViewItem&, const QModelIndex&) const override;
    void setEditorData(QWidget*, const QModelIndex&) const override {}  // it has them
    void updateEditorGeometry(QWidget* editor, const QStyleOptionViewItem& cell, const QModelIndex&) const override;
    void setModelData(QWidget* editor, QAbstractItemModel*, const QModelIndex& index) const override;

    CGridListCtrl& m_grid;
    mutable QWidget* m_next = nullptr;
    int m_width = 0;
};

}  // namespace platform
