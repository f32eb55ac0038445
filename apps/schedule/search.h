// Looks for a text in one column of a schedule, and puts another in its place.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "apps/schedule/event_list.h"

namespace schedule {

inline constexpr char kFindCaption[] = "Find / Replace";

class Search {
public:
    // The same text as before in the same column goes on with what was found, unless events have come, gone or moved.
    // `schedule` is their file. False when nothing is found.
    bool Begin(const EventList& events, std::string_view schedule, int column, std::string_view text);
    void Forget() { m_found.clear(); }

    std::optional<int> Next();  // the index of an event; nothing behind the last one

private:
    int m_column = 0;
    std::string m_text;
    uint64_t m_version = 0;
    std::vector<int> m_found;
    size_t m_next = 0;
};

// Files, times and dates are checked first.
std::optional<Refusal> ReplaceCell(EventList& events, std::string_view schedule, int index, int column,
                                   std::string_view text);

}  // namespace schedule
