// The rows of a list whose records belong to somebody else: a document, which its views change by commands. The list
// only shows and sorts them.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/window/row_model.h"

namespace platform {

class OutsideRows : public RowModel {
public:
    using RowModel::RowModel;

    // After something was done to the records.
    void Changed(const std::vector<int>& rows);  // which must be rising
    void Refilled();

    void sort(int column, Qt::SortOrder order) override;

protected:
    // Gives the former numbers of the rows, from the top.
    virtual std::vector<int> SortBy(int column) = 0;

private:
    CellLook Look(int, int) const override { return {}; }
    bool Write(int, int, const std::string&) override { return false; }
    bool IsLess(int, int, int) const override { return false; }
    void Rearrange(const std::vector<int>&) override {}
    void Erase(int, int) override {}
    std::string Pack(const std::vector<int>&) const override { return {}; }
    bool Unpack(std::string_view, int) override { return false; }
    bool MayLeave(int) override { return false; }
};

}  // namespace platform
