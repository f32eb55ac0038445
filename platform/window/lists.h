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

#include <functional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "platform/window/list_view.h"
#include "platform/window/record_model.h"

namespace platform {

template <class Record, class View = ListView>
class List : public View {
public:
    List(int number, std::vector<ListColumn<Record>> columns)
        : View(number, *new RecordModel<Record>(std::move(columns))) {}

    const std::vector<Record>& Rows() const { return Records().All(); }  // from the top

    // What is selected stays so where a row begins with the same text; or, where several may, has the same key.
    void SetRows(std::vector<Record> rows) {
        Replace(std::move(rows), [this](int row) { return this->GetCellText(row, 0); });
    }
    template <class KeyOf>
    void SetRows(std::vector<Record> rows, const KeyOf& keyOf) {
        Replace(std::move(rows), [&](int row) { return std::invoke(keyOf, Rows()[static_cast<size_t>(row)]); });
    }

    // Below the others, or where a sorted list has its place; selected.
    void Add(Record row) { Insert(this->RowCount(), std::move(row)); }
    void Insert(int before, Record row) { this->SelectRow(Records().Insert({std::move(row)}, before)); }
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
    template <class KeyAt>
    void Replace(std::vector<Record> rows, const KeyAt& keyAt) {
        std::set<std::remove_cvref_t<std::invoke_result_t<const KeyAt&, int>>> selected;
        for (int row : this->SelectedRows()) selected.insert(keyAt(row));
        Records().Set(std::move(rows));
        if (!selected.empty()) this->SelectRows([&](int row) { return selected.contains(keyAt(row)); });
    }

    RecordModel<Record>& Records() const { return static_cast<RecordModel<Record>&>(this->Model()); }
};

}  // namespace platform
