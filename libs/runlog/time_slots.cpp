/*
 * Holds the active time slots by key and tells which of them a moment falls in. Read fills
 * m_active through Put, which can also replace or remove a single slot later. At compares times as
 * text, which works because TimeText pads them to "hh:mm:ss", and IsUsed tries At over a whole
 * week.
 */
#include "libs/runlog/time_slots.h"

#include <algorithm>

#include "libs/runlog/runlog.h"
#include "libs/runlog/tables.h"

using platform::Error;
using platform::RecordSet;

Error TimeSlots::Read(platform::Database& database, int64_t sign) {
    RecordSet slots(database);
    const Error error = slots.Open("Time Slot", "[SID] = ? AND [Active]", {sign});
    for (; !slots.AtEnd(); slots.MoveNext()) Put(slots);
    return error;
}

void TimeSlots::Put(const RecordSet& row) {
    const int64_t key = row.GetNumber("TID");
    // Erased first, so that a slot that is no longer active disappears.
    m_active.erase(key);
    if (!row.GetNumber("Active")) return;
    Slot slot = {row.GetText("Start"), row.GetText("End"), {}};
    for (size_t day = 0; day < slot.days.size(); ++day) slot.days[day] = row.GetNumber(kLogDays[day]);
    if (slot.start == "00:00:00") slot.start = "";  // a whole day has its first and its last second, too
    if (slot.end == "23:59:59") slot.end = "24:00:00";
    m_active[key] = slot;
}

int64_t TimeSlots::At(const std::tm& moment) const {
    const std::string now = TimeText(moment);
    // On Sunday, (0 + 6) % 7 is 6, Saturday.
    const size_t today = static_cast<size_t>(moment.tm_wday), yesterday = (today + 6) % 7;
    const auto isWithin = [&](const auto& one) {
        const Slot& slot = one.second;
        if (slot.start <= slot.end) return slot.days[today] && slot.start < now && slot.end > now;
        // It goes on past midnight, and belongs to the day on which it began.
        return (slot.days[today] && slot.start < now) || (slot.days[yesterday] && slot.end > now);
    };
    const auto ends = [&](const auto& one) {
        const Slot& slot = one.second;
        return slot.end == now && slot.days[slot.start <= slot.end ? today : yesterday];
    };
    const auto begins = [&](const auto& one) { return one.second.start == now && one.second.days[today]; };
    auto slot = std::ranges::find_if(m_active, isWithin);
    // Both bounds are exclusive. At 12:00:00 neither 08:00:00 to 12:00:00 nor 12:00:00 to 18:00:00
    // matches, so the one that begins is taken, but only if another ends then.
    if (slot == m_active.end() && std::ranges::any_of(m_active, ends)) slot = std::ranges::find_if(m_active, begins);
    return slot == m_active.end() ? 0 : slot->first;
}

bool TimeSlots::IsUsed(int64_t key) const {
    std::tm moment{};
    // One second past the minute, since a slot doesn't yet hold at its very start.
    moment.tm_sec = 1;
    for (moment.tm_wday = 0; moment.tm_wday < 7; ++moment.tm_wday)
        for (moment.tm_hour = 0; moment.tm_hour < 24; ++moment.tm_hour)
            for (moment.tm_min = 0; moment.tm_min < 60; ++moment.tm_min)
                if (At(moment) == key) return true;
    return false;
}
