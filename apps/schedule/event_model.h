// The events of a schedule as the rows of a list.
#pragma once

#include <string>
#include <vector>

#include "apps/schedule/event_list.h"
#include "platform/window/row_model.h"

namespace schedule {

const std::vector<std::string>& ColumnTitles();

class EventModel : public platform::RowModel {
public:
    explicit EventModel(EventList& events);

    // After something was done to the events.
    void Changed(const std::vector<int>& rows);  // which must be rising
    void Refilled();

    int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : m_events.Count(); }
    std::string Text(int row, int column) const override { return m_events.Text(row, column); }
    void sort(int column, Qt::SortOrder order) override;

private:
    // What lists can do with their rows by themselves is up to the commands here.
    platform::CellLook Look(int, int) const override { return {}; }
    bool Write(int, int, const std::string&) override { return false; }
    bool IsLess(int, int, int) const override { return false; }
    void Rearrange(const std::vector<int>&) override {}
    void Erase(int, int) override {}
    std::string Pack(const std::vector<int>&) const override { return {}; }
    bool Unpack(std::string_view, int) override { return false; }
    bool MayLeave(int) override { return false; }

    EventList& m_events;
};

}  // namespace schedule
