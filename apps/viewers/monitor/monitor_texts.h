// How the monitor puts into words what it knows of signs.
#pragma once

#include <array>
#include <string>

#include "apps/viewers/monitor/sign_watch.h"
#include "common/schedule_event.h"

namespace monitor {

struct FileTexts {
    std::string service;
    std::string sequence;
    std::string schedule;
};
FileTexts FileStatus(const MonitorView& view);

// The line at the bottom: the place in the sequence, and what the frame does when it enters, holds and leaves; a ">"
// stands before what it does at the moment.
using FrameTexts = std::array<std::string, 4>;
FrameTexts FrameStatus(const MonitorView& view);

// The rows of tables, by column.
inline constexpr std::array<const char*, 5> kReportHeadings = {"Sign", "Cur. Sequence", "Cur. Schedule", "Frame",
                                                               "Dimming Mode"};
using ReportTexts = std::array<std::string, kReportHeadings.size()>;
ReportTexts ReportRow(const SignReport& sign);

inline constexpr std::array<const char*, 10> kScheduleHeadings = {"#",    "A",          "Type",      "Event", "Start",
                                                                  "Stop", "First Date", "Last Date", "DOW",   "ROT"};
using ScheduleTexts = std::array<std::string, kScheduleHeadings.size()>;
ScheduleTexts ScheduleRow(int number, const ScheduleEvent& event);

std::string DimmingText(const SignSetup& setup);

}  // namespace monitor
