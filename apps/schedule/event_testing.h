// Events for tests: "SQX A.SQX 8:00 17:00", then perhaps the first and last dates and the rotation.
#pragma once

#include <string>
#include <string_view>

#include "apps/schedule/event.h"
#include "platform/base/text.h"

namespace schedule {

inline Event TestEvent(std::string_view text) {
    const auto words = platform::Split(text, " ");
    Event event = NewEvent(Date(std::chrono::year(2026) / 1 / 1));
    SetKind(event, words[0]);
    constexpr int kColumns[] = {kScheduleEvent,     kScheduleStartTime, kScheduleStopTime,
                                kScheduleFirstDate, kScheduleLastDate,  kScheduleRot};
    for (size_t i = 1; i < words.size(); ++i) event[kColumns[i - 1]] = words[i] == "-" ? "" : words[i];
    return event;
}

}  // namespace schedule
