// The rows of a list whose records are of one type.
#pragma once

#include <functional>
#include <iterator>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/window/list_column.h"

namespace platform {

// How rows travel between lists, and through the clipboard. Dragging moves them, with Ctrl it copies them.
template <class Record>
struct RowFormat {
    std::string name;  // of lists that understand each other
    std::function<std::string(const std::vector<Record>&)> write;
    std::function<std::vector<Record>(std::string_view)> read;
    std::function<bool(Record&)> mayJoin = {};         // asked before a row comes in from elsewhere
    std::function<bool(const Record&)> mayLeave = {};  // asked before a row goes that was moved elsewhere
};

// The records lie in the order in which they are shown, so a row is also the index into m_records.
// Sorting moves the records themselves, and a row number kept from before may then mean another
// record.
template <class Record>
class RecordModel : public RowModel {
public:
    // The base is set up first and takes its copy of the columns before they are moved into
    // m_columns.
    explicit RecordModel(std::vector<ListColumn<Record>> columns)
        : RowModel({columns.begin(), columns.end()}), m_columns(std::move(columns)) {}

    const std::vector<Record>& All() const { return m_records; }

    void Set(std::vector<Record> records) {
        beginResetModel();
        m_records = std::move(records);
        // The order is worked out after the new records are in place, since SortedOrder() counts
        // and compares those.
        Rearrange(SortedOrder());
        endResetModel();
    }

    // Where the first of them ended up.
    int Insert(std::vector<Record> records, int before) {
        // Without records the last row would come before the first, which beginInsertRows() does
        // not allow.
        if (records.empty()) return -1;
        // The last row counts as inserted: two records before row 3 become rows 3 and 4.
        beginInsertRows({}, before, before + static_cast<int>(records.size()) - 1);
        m_records.insert(m_records.begin() + before, std::move_iterator(records.begin()),
                         std::move_iterator(records.end()));
        endInsertRows();
        // A persistent index follows its row when sorting moves it; `before` would not.
        const QPersistentModelIndex first = index(before, 0);
        SortAgain();
        return first.row();
    }

    void Change(int row, Record record) {
        m_records[row] = std::move(record);
        Changed(row);
    }

    bool Write(int row, int column, const std::string& text) override {
        // False, without any signal, if the column cannot be written or its function refuses the
        // text.
        if (!m_columns[column].write || !m_columns[column].write(m_records[row], text)) return false;
        Changed(row);
        return true;
    }

    void SetWrite(int column, std::function<bool(Record&, const std::string&)> write) {
        m_columns[column].write = std::move(write);
    }
    void SetLook(std::function<CellLook(const Record&, int column)> look) { m_look = std::move(look); }
    void Exchange(RowFormat<Record> format) {
        // The name is read before the format is moved away.
        SetFormat(format.name);
        m_format = std::move(format);
    }

    int rowCount(const QModelIndex& parent = {}) const override {
        return parent.isValid() ? 0 : static_cast<int>(m_records.size());
    }
    std::string Text(int row, int column) const override { return m_columns[column].text(m_records[row]); }
    CellLook Look(int row, int column) const override { return m_look ? m_look(m_records[row], column) : CellLook(); }

private:
    bool IsLess(int column, int row, int other) const override {
        return m_columns[column].isLess(m_records[row], m_records[other]);
    }
    // Each place names the old row that comes there: {2, 0, 1} turns A, B, C into C, A, B. Each
    // row must occur exactly once, since its record is moved out.
    void Rearrange(const std::vector<int>& order) override {
        std::vector<Record> records;
        records.reserve(order.size());
        for (int row : order) records.push_back(std::move(m_records[row]));
        m_records = std::move(records);
    }
    void Erase(int first, int last) override {
        // `last` is erased too, hence the 1.
        m_records.erase(m_records.begin() + first, m_records.begin() + last + 1);
    }
    void Changed(int row) {
        // The signal goes out while the record is still at `row`; sorting may move it afterwards.
        Q_EMIT dataChanged(index(row, 0), index(row, columnCount() - 1));
        SortAgain();
    }

    std::string Pack(const std::vector<int>& rows) const override {
        std::vector<Record> records;
        for (int row : rows) records.push_back(m_records[row]);
        return m_format.write(records);
    }
    bool Unpack(std::string_view bytes, int before) override {
        std::vector<Record> records = m_format.read(bytes);
        const size_t count = records.size();
        // mayJoin gets the record itself and may change it before it is inserted.
        if (m_format.mayJoin) std::erase_if(records, [this](Record& record) { return !m_format.mayJoin(record); });
        // If one of three is refused, the other two still come in, but the result is false.
        // Nothing read at all is false as well.
        const bool haveAll = count > 0 && records.size() == count;
        Insert(std::move(records), before);
        return haveAll;  // else they stay where they came from, too
    }
    bool MayLeave(int row) override { return !m_format.mayLeave || m_format.mayLeave(m_records[row]); }

    std::vector<ListColumn<Record>> m_columns;
    std::vector<Record> m_records;
    std::function<CellLook(const Record&, int)> m_look;
    RowFormat<Record> m_format;
};

}  // namespace platform
