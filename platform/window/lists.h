// Lists of records. Columns say what they show of a record, and a click on a title sorts by it: numbers as numbers,
// texts without regard to case.
//
//     auto* files = new List<File>(1033, {{"Name", &File::name},
//                                         {"Size", &File::size, SizeText},  // sorted by one, showing the other
//                                         {"Type", [](const File& file) { return TypeOf(file.name); }}});
//     files->SetRows(ReadFiles(folder));
//     if (const File* file = files->Selected()) Open(*file);
//
// What lists can do whatever their records are stands in list_view.h. List<Record, CGridListCtrl> is a grid of cells.
#pragma once

#include <algorithm>
#include <concepts>
#include <functional>
#include <initializer_list>
#include <iterator>
#include <set>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "platform/window/cell_values.h"
#include "platform/window/list_view.h"

namespace platform {

// Numbers stand on the right.
template <class Record>
struct ListColumn : ColumnTitle {
    // Shows a value and sorts by it: a member of the record, or what a function makes of the record. What a person
    // enters in place becomes the member's value.
    template <class Value>
    ListColumn(std::string_view title, Value value)
        : ListColumn(title, value, [value](const Record& record) { return CellText(std::invoke(value, record)); }) {
        using Type = std::remove_cvref_t<std::invoke_result_t<Value, const Record&>>;
        if constexpr (std::is_member_object_pointer_v<Value> && requires(Type & read) { ReadCell("", read); }) {
            write = [value](Record& record, const std::string& text) {
                ReadCell(text, record.*value);
                return true;
            };
        }
    }

    // Sorts by the value and shows a text of its own.
    template <class Value, class Text>
    ListColumn(std::string_view title, Value value, Text text)
        : ColumnTitle{std::string(title), PlaceOf<std::invoke_result_t<Value, const Record&>>()},
          text([text](const Record& record) { return std::string(std::invoke(text, record)); }),
          isLess([value](const Record& a, const Record& b) {
              return IsCellLess(std::invoke(value, a), std::invoke(value, b));
          }) {}

    template <class Value, class Text>
    ListColumn(std::string_view title, Value value, Text text, Qt::AlignmentFlag place)
        : ListColumn(title, value, text) {
        alignment = place;
    }

    std::function<std::string(const Record&)> text;
    std::function<bool(const Record&, const Record&)> isLess;
    std::function<bool(Record&, const std::string&)> write = {};

private:
    template <class Value>
    static constexpr Qt::AlignmentFlag PlaceOf() {
        using Type = std::remove_cvref_t<Value>;
        return std::is_arithmetic_v<Type> && !std::same_as<Type, bool> ? Qt::AlignRight : Qt::AlignLeft;
    }
};

// Columns of records that are texts already, by their titles.
template <class Record, class Titles>
std::vector<ListColumn<Record>> TextColumns(const Titles& titles) {
    std::vector<ListColumn<Record>> columns;
    for (size_t column = 0; const auto& title : titles) {
        columns.push_back({title, [column](const Record& texts) -> const std::string& { return texts[column]; }});
        ++column;
    }
    return columns;
}

// How rows travel between lists, and through the clipboard. Dragging moves them, with Ctrl it copies them.
template <class Record>
struct RowFormat {
    std::string name;  // of lists that understand each other
    std::function<std::string(const std::vector<Record>&)> write;
    std::function<std::vector<Record>(std::string_view)> read;
    std::function<bool(Record&)> mayJoin = {};         // asked before a row comes in from elsewhere
    std::function<bool(const Record&)> mayLeave = {};  // asked before a row goes that was moved elsewhere
};

template <class Record>
class RecordModel : public RowModel {
public:
    explicit RecordModel(std::vector<ListColumn<Record>> columns)
        : RowModel({columns.begin(), columns.end()}), m_columns(std::move(columns)) {}

    const std::vector<Record>& All() const { return m_records; }

    void Set(std::vector<Record> records) {
        beginResetModel();
        m_records = std::move(records);
        Rearrange(SortedOrder());
        endResetModel();
    }

    // Where the first of them ended up.
    int Insert(std::vector<Record> records, int before) {
        if (records.empty()) return -1;
        beginInsertRows({}, before, before + static_cast<int>(records.size()) - 1);
        m_records.insert(m_records.begin() + before, std::move_iterator(records.begin()),
                         std::move_iterator(records.end()));
        endInsertRows();
        const QPersistentModelIndex first = index(before, 0);
        SortAgain();
        return first.row();
    }

    void Change(int row, Record record) {
        m_records[row] = std::move(record);
        Changed(row);
    }

    bool Write(int row, int column, const std::string& text) override {
        if (!m_columns[column].write || !m_columns[column].write(m_records[row], text)) return false;
        Changed(row);
        return true;
    }

    void SetWrite(int column, std::function<bool(Record&, const std::string&)> write) {
        m_columns[column].write = std::move(write);
    }
    void SetLook(std::function<CellLook(const Record&, int column)> look) { m_look = std::move(look); }
    void Exchange(RowFormat<Record> format) {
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
    void Rearrange(const std::vector<int>& order) override {
        std::vector<Record> records;
        records.reserve(order.size());
        for (int row : order) records.push_back(std::move(m_records[row]));
        m_records = std::move(records);
    }
    void Erase(int first, int last) override {
        m_records.erase(m_records.begin() + first, m_records.begin() + last + 1);
    }
    void Changed(int row) {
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
        if (m_format.mayJoin) std::erase_if(records, [this](Record& record) { return !m_format.mayJoin(record); });
        const bool isAny = !records.empty();
        Insert(std::move(records), before);
        return isAny;
    }
    bool MayLeave(int row) override { return !m_format.mayLeave || m_format.mayLeave(m_records[row]); }

    std::vector<ListColumn<Record>> m_columns;
    std::vector<Record> m_records;
    std::function<CellLook(const Record&, int)> m_look;
    RowFormat<Record> m_format;
};

template <class Record, class View = ListView>
class List : public View {
public:
    List(int number, std::vector<ListColumn<Record>> columns)
        : View(number, *new RecordModel<Record>(std::move(columns))) {}

    const std::vector<Record>& Rows() const { return Records().All(); }  // from the top

    // What is selected stays so where a row begins with the same text.
    void SetRows(std::vector<Record> rows) {
        std::set<std::string> selected;
        for (int row : this->SelectedRows()) selected.insert(this->GetCellText(row, 0));
        Records().Set(std::move(rows));
        if (!selected.empty()) this->SelectRows([&](int row) { return selected.contains(this->GetCellText(row, 0)); });
    }

    // Below the others, or where a sorted list has its place; selected.
    void Add(Record row) { this->SelectRow(Records().Insert({std::move(row)}, this->RowCount())); }
    void Change(int row, Record record) { Records().Change(row, std::move(record)); }

    const Record* Selected() const {  // null unless exactly one is
        const int row = this->SelectedRow();
        return row < 0 ? nullptr : &Rows()[row];
    }

    void SetLook(std::function<CellLook(const Record&, int column)> look) { Records().SetLook(std::move(look)); }

    // F2, or a click on what is selected, edits such a cell. `write` is told what was entered, and may refuse it.
    void EditInPlace(int column, std::function<bool(Record&, const std::string&)> write = {}) {
        if (write) Records().SetWrite(column, std::move(write));
        Records().EditInPlace(column);
    }

    void Exchange(RowFormat<Record> format) { Records().Exchange(std::move(format)); }

private:
    RecordModel<Record>& Records() const { return static_cast<RecordModel<Record>&>(this->Model()); }
};

}  // namespace platform
