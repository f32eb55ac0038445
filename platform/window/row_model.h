// The rows of a list, as Qt's views want them. Programs meet them through lists.h, which keeps a record for each.
#pragma once

#include <QAbstractTableModel>
#include <QColor>
#include <QFont>
#include <QIcon>
#include <QPersistentModelIndex>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace platform {

// How a cell differs from its list. Colours that aren't set are the desktop's.
struct CellLook {
    QIcon icon = {};
    QColor text = {};
    QColor background = {};
    QColor selectedText = {};
    QColor selectedBackground = {};
    std::optional<QFont> font = {};
};

struct ColumnTitle {
    std::string title;
    Qt::Alignment alignment = Qt::AlignLeft;
};

class RowModel : public QAbstractTableModel {
public:
    explicit RowModel(std::vector<ColumnTitle> titles) : m_titles(std::move(titles)) {}

    virtual std::string Text(int row, int column) const = 0;
    virtual CellLook Look(int row, int column) const = 0;
    // Takes what a person entered; false when the cell doesn't.
    virtual bool Write(int row, int column, const std::string& text) = 0;

    Qt::Alignment Alignment(int column) const { return m_titles[column].alignment; }
    void Remove(const std::vector<int>& rows);  // by rising numbers
    void EditInPlace(int column) { m_editable.push_back(column); }

    int SortedBy() const { return m_sortedBy; }  // -1 while the rows stand as they were given
    Qt::SortOrder Order() const { return m_order; }

    // From the start of a drag to its end, a drop on the list itself moves its rows within it. Rows that were moved to
    // elsewhere leave the list.
    void BeginDrag(const std::vector<int>& rows);
    void EndDrag(Qt::DropAction result);

    int columnCount(const QModelIndex& parent = {}) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;
    QVariant data(const QModelIndex& index, int role) const override;
    bool setData(const QModelIndex& index, const QVariant& value, int role) override;
    Qt::ItemFlags flags(const QModelIndex& index) const override;
    void sort(int column, Qt::SortOrder order) override;  // rows that are equal there keep their order

    Qt::DropActions supportedDropActions() const override { return Qt::MoveAction | Qt::CopyAction; }
    QMimeData* mimeData(const QModelIndexList& indexes) const override;
    bool canDropMimeData(const QMimeData* data, Qt::DropAction, int, int, const QModelIndex&) const override;
    bool dropMimeData(const QMimeData* data, Qt::DropAction action, int row, int column,
                      const QModelIndex& parent) override;

protected:
    virtual bool IsLess(int column, int row, int other) const = 0;
    virtual void Rearrange(const std::vector<int>& order) = 0;  // the former numbers of the rows, from the top
    virtual void Erase(int first, int last) = 0;

    // Rows that travel between lists and through the clipboard.
    virtual std::string Pack(const std::vector<int>& rows) const = 0;
    virtual bool Unpack(std::string_view bytes, int before) = 0;
    virtual bool MayLeave(int row) = 0;
    void SetFormat(std::string name) { m_format = std::move(name); }

    std::vector<int> SortedOrder() const;
    void SortAgain() { sort(m_sortedBy, m_order); }

private:
    void MoveTo(const std::vector<int>& order);

    std::vector<ColumnTitle> m_titles;
    std::vector<int> m_editable;
    int m_sortedBy = -1;
    Qt::SortOrder m_order = Qt::AscendingOrder;
    std::string m_format;  // none for lists whose rows stay
    std::vector<QPersistentModelIndex> m_dragged;
};

}  // namespace platform
