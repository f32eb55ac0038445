// The events of a schedule as the rows of a list.
#pragma once

#include <string>
#include <vector>

#include "apps/schedule/event_list.h"
#include "platform/window/outside_rows.h"

namespace schedule {

const std::vector<std::string>& ColumnTitles();

class EventModel : public platform::OutsideRows {
public:
    explicit EventModel(EventList& events);

    int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : m_events.Count(); }
    std::string Text(int row, int column) const override { return m_events.Text(row, column); }

private:
    std::vector<int> SortBy(int column) override { return m_events.SortBy(column); }

    EventList& m_events;
};

}  // namespace schedule
