/*
 * Holds the events of an open schedule and changes them by their index in the list. Two orders are
 * in play: that of m_events, which is shown, and that of the numbers in the kScheduleIndex cells.
 * SortBy with another column can part them, Renumber makes the shown order the number order again,
 * and m_isInNumberOrder tells which state holds. Remove keeps what it took out last, and Undo
 * merges that back by number. m_version rises when rows are renumbered, reordered or removed.
 */
#include "apps/schedule/event_list.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <tuple>

#include "platform/base/text.h"

namespace schedule {

using namespace platform;

void EventList::Load(std::vector<ScheduleRow> stored) {
    const size_t shown = std::min<size_t>(stored.size(), kMost);
    // Rows beyond kMost are kept as they were read, without ReadEvent, and Stored() puts them back
    // behind the events.
    m_rest.assign(std::make_move_iterator(stored.begin() + static_cast<ptrdiff_t>(shown)),
                  std::make_move_iterator(stored.end()));
    stored.resize(shown);
    m_events.clear();
    for (ScheduleRow& row : stored) m_events.push_back(ReadEvent(std::move(row)));
    m_removed.clear();
    m_removal = Removal::None;
    Renumber();
}

std::vector<ScheduleRow> EventList::Stored() const {
    std::vector<ScheduleRow> rows;
    rows.reserve(m_events.size() + m_rest.size());
    for (const Event& event : m_events) rows.push_back(StoredEvent(event));
    rows.insert(rows.end(), m_rest.begin(), m_rest.end());
    return rows;
}

void EventList::Renumber() {
    for (int number = 0; Event & event : m_events) event[kScheduleIndex] = std::to_string(++number);
    m_isInNumberOrder = true;
    ++m_version;
}

void EventList::MoveTo(std::string_view from, std::string_view to) {
    std::map<std::string, std::string> moved;  // other computers take their time to tell whether a file is there
    const auto move = [&](auto& events) {
        for (auto& event : events) {
            // Events often share a file, so each distinct path is worked out once and then looked
            // up.
            const auto [file, isNew] = moved.try_emplace(event[kScheduleEvent]);
            if (isNew) file->second = MovedFile(file->first, from, to);
            event[kScheduleEvent] = file->second;
        }
    };
    move(m_events);
    move(m_removed);
    move(m_rest);
}

void EventList::Change(int index, const Event& event) {
    Event& changed = m_events[static_cast<size_t>(index)];
    // The first cell keeps its value, whatever the given event holds there.
    std::copy(event.begin() + 1, event.end(), changed.begin() + 1);
}

std::optional<Refusal> EventList::CheckRoom(size_t more) const {
    if (m_events.size() + more <= kMost) return {};
    return Refusal{Format("A schedule shows at most %d events.", kMost), "Schedule Full"};
}

void EventList::Insert(int before, std::vector<Event> events) {
    m_events.insert(m_events.begin() + before, std::make_move_iterator(events.begin()),
                    std::make_move_iterator(events.end()));
    // In a list sorted by another column, this turns the order on show into the order of the
    // numbers.
    Renumber();
}

// What cells are compared by. Those that hold no such value come first.
static int ValueOf(const Event& event, int column) {
    if (IsTime(column)) return ReadTime(event[column]).value_or(-1);
    if (!IsDate(column)) return LeadingInt(event[column]);
    const auto date = ReadDate(event[column]);
    // Days count from 1970 and are negative before it, so -1 would mean 31 December 1969 and can't
    // stand for a missing date as it does for a missing time.
    return date ? std::chrono::sys_days(*date).time_since_epoch().count() : INT32_MIN;
}

std::vector<int> EventList::SortBy(int column) {
    const bool hasValues = column == kScheduleIndex || column == kScheduleRot || IsTime(column) || IsDate(column);
    std::vector<std::tuple<int, std::string, int>> places;
    for (int index = 0; index < Count(); ++index) {
        places.emplace_back(hasValues ? ValueOf((*this)[index], column) : 0,
                            hasValues ? std::string() : Text(index, column), index);
    }
    // The former index comes last in the tuple, so equal cells keep their order.
    std::ranges::sort(places);

    std::vector<int> order;
    std::vector<Event> sorted;
    for (const auto& [value, text, index] : places) {
        // order[n] is the index that the event now at n had before.
        order.push_back(index);
        sorted.push_back(std::move(m_events[static_cast<size_t>(index)]));
    }
    m_events = std::move(sorted);
    if (column == kScheduleIndex) {
        Renumber();  // some may have gone meanwhile
    } else if (!std::ranges::is_sorted(order)) {
        m_isInNumberOrder = false;
        ++m_version;
    }
    return order;
}

void EventList::Fill(int from, const std::vector<int>& to, int column) {
    // A copy, since the target indexes may include the source itself.
    const Event source = (*this)[from];
    const std::string& kind = source[kScheduleEventType];
    if (!HasCell(kind, column)) return;
    for (int index : to) {
        Event& event = m_events[static_cast<size_t>(index)];
        if (column == kScheduleEventType) {
            SetKind(event, kind);
            continue;
        }
        // A schedule goes only to hand-overs, and a sequence only to other kinds.
        const bool isOtherFile = column == kScheduleEvent && IsHandover(event[kScheduleEventType]) != IsHandover(kind);
        if (HasCell(event[kScheduleEventType], column) && !isOtherFile) event[column] = source[column];
    }
}

void EventList::Step(const std::vector<int>& indexes, int column, int by) {
    for (int index : indexes) {
        std::string& text = m_events[static_cast<size_t>(index)][column];
        // Times wrap around: one minute back from 0:00 is the last minute of the day. The added
        // kDayMinutes keeps the remainder from going negative for steps of up to a day.
        if (const auto time = IsTime(column) ? ReadTime(text) : std::nullopt)
            text = TimeText((*time + by + kDayMinutes) % kDayMinutes, true);
        if (const auto date = IsDate(column) ? ReadDate(text) : std::nullopt)
            text = DateText(std::chrono::sys_days(*date) + std::chrono::days(by));
    }
}

static int NumberOf(const Event& event) {
    return LeadingInt(event[kScheduleIndex]);
}

void EventList::Remove(const std::vector<int>& indexes, Removal how) {
    m_removal = how;
    m_removed.clear();
    std::vector<int> numbers;
    for (const Event& event : m_events) numbers.push_back(NumberOf(event));
    std::ranges::sort(numbers);
    std::vector<Event> kept;
    auto next = indexes.begin();
    for (int index = 0; Event & event : m_events) {
        // The indexes must be ascending and without duplicates; one out of order would never match
        // and would block those after it.
        const bool isRemoved = next != indexes.end() && *next == index++;
        if (isRemoved) ++next;
        (isRemoved ? m_removed : kept).push_back(std::move(event));
    }
    m_events = std::move(kept);
    // Between the numbers of a sorted list are gaps where others were removed before.
    for (Event& event : m_removed) {
        // The rank among the numbers still present replaces the number itself. With 1, 3 and 4
        // left, removing 3 gives it rank 2, its place once the others are renumbered.
        const auto place = std::ranges::lower_bound(numbers, NumberOf(event)) - numbers.begin();
        event[kScheduleIndex] = std::to_string(place + 1);
    }
    if (m_isInNumberOrder || m_events.empty()) Renumber();
    ++m_version;
}

std::vector<int> EventList::Undo() {
    // The ranks given by Remove refer to number order, so that is restored first.
    if (!m_isInNumberOrder) SortBy(kScheduleIndex);
    std::ranges::sort(m_removed, {}, NumberOf);
    std::vector<int> places;
    std::vector<Event> all;
    auto others = m_events.begin();
    for (Event& event : m_removed) {
        // Others go in until the rank is reached. With A and D left and ranks 2 and 3 to restore,
        // A comes first, the two land at indexes 1 and 2, and D follows behind the loop.
        for (; std::ssize(all) + 1 < NumberOf(event) && others != m_events.end(); ++others)
            all.push_back(std::move(*others));
        places.push_back(static_cast<int>(all.size()));
        all.push_back(std::move(event));
    }
    std::move(others, m_events.end(), std::back_inserter(all));
    m_events = std::move(all);
    m_removed.clear();
    m_removal = Removal::None;
    Renumber();
    return places;
}

}  // namespace schedule
