/*
 * Supplies the column titles with their alignment and hands them to the base class; cells and
 * sorting come from the EventList, which is held by reference and must outlive the model.
 */
#include "apps/schedule/event_model.h"

#include <algorithm>

#include "platform/base/text.h"

namespace schedule {

using namespace platform;

const std::vector<std::string>& ColumnTitles() {
    static const std::vector<std::string> titles = [] {
        std::vector<std::string> titles;
        // Only one blank in front is dropped: " Type    " becomes "Type    ".
        constexpr std::string_view kTitles =
            "#   , Type    , Event              , Start Time, Stop Time, First Date   , Last Date   ,S,M,T,W,T,F,S,Rot";
        static_assert(std::ranges::count(kTitles, ',') + 1 >= kScheduleColumns, "the columns of the file come first");
        // The blanks behind them leave room for what the columns will hold.
        for (std::string_view title : SplitFields(kTitles, ','))
            titles.emplace_back(title.substr(title.starts_with(' ') ? 1 : 0));
        return titles;
    }();
    return titles;
}

static std::vector<ColumnTitle> AlignedTitles() {
    std::vector<ColumnTitle> titles;
    // The count of titles so far is the column of the next one, so weekdays are centred by place,
    // not by name.
    for (const std::string& title : ColumnTitles())
        titles.push_back({title, IsWeekday(static_cast<int>(titles.size())) ? Qt::AlignHCenter : Qt::AlignLeft});
    return titles;
}

EventModel::EventModel(EventList& events) : OutsideRows(AlignedTitles()), m_events(events) {}

}  // namespace schedule
