// The events of an open schedule in the order in which they are shown, and what can be done to them.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "apps/schedule/event.h"
#include "apps/schedule/refusal.h"

namespace schedule {

class EventList {
public:
    static constexpr int kMost = 5000;  // that are shown; a file may have more, which stay behind them

    void Load(std::vector<ScheduleRow> stored);
    std::vector<ScheduleRow> Stored() const;  // when they stand in the order of their numbers

    int Count() const { return static_cast<int>(m_events.size()); }
    const Event& operator[](int index) const { return m_events[static_cast<size_t>(index)]; }
    bool Has(int index) const { return index >= 0 && index < Count(); }
    uint64_t Version() const { return m_version; }  // grows whenever events come, go or move

    Display GetDisplay() const { return m_display; }
    void SetDisplay(Display display) { m_display = display; }
    std::string Text(int index, int column) const { return CellText((*this)[index], column, m_display); }

    // The files stay those that they are, seen from another schedule file.
    void MoveTo(std::string_view from, std::string_view to);

    // Without the number, which belongs to the place.
    void Change(int index, const Event& event);
    std::optional<Refusal> CheckRoom(size_t more) const;
    void Insert(int before, std::vector<Event> events);
    // By numbers, times and dates as such; events that are equal there keep their order. Gives their former indexes.
    std::vector<int> SortBy(int column);
    bool IsInNumberOrder() const { return m_isInNumberOrder; }

    // The cell of one event for others, too, as far as their kinds have it.
    void Fill(int from, const std::vector<int>& to, int column);

    // Moves times on by minutes, round midnight, and dates by days.
    void Step(const std::vector<int>& indexes, int column, int by);

    // What is removed comes back to its old places at the next Undo, once.
    enum class Removal { None, Delete, Cut };
    void Remove(const std::vector<int>& indexes, Removal how);
    Removal LastRemoval() const { return m_removal; }
    std::vector<int> Undo();  // gives where they are now

private:
    void Renumber();

    std::vector<Event> m_events;
    std::vector<ScheduleRow> m_rest;
    Display m_display;
    bool m_isInNumberOrder = true;
    uint64_t m_version = 0;
    Removal m_removal = Removal::None;
    std::vector<Event> m_removed;
};

}  // namespace schedule
