// The computer's log of what its services have to tell: "events.log" in the root, one line for each entry,
//
//     2026-12-31 12:04:40 <tab> error <tab> LxSign <tab> C0001002 <tab> The port "COM2" for RTD Input3 failed to open.
//
// in UTF-8, oldest first. When it grows beyond 16 megabytes it becomes "events.old.log" and starts anew.
#pragma once

#include <cstdint>
#include <filesystem>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

enum class EventType { Success = 0, Error = 1, Warning = 2, Information = 4 };

// The text of an event: "%1" to "%99" stand for the strings of the entry.
struct EventText {
    uint32_t id;
    const char* text;
};

// The texts of a source in this process. Entries without one are told by their strings.
void SetEventTexts(std::string_view source, std::span<const EventText> texts);

// An entry's text. Strings that it has no place for follow it.
std::string FillEventText(std::string_view text, const std::vector<std::string>& strings);

void ReportEvent(std::string_view source, EventType type, uint32_t id, const std::vector<std::string>& strings = {});

std::filesystem::path EventLogFile();

}  // namespace platform
