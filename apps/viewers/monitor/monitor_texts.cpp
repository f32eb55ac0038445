/*
 * Words what the monitor knows of a sign, its frame, its dimming and its schedule as short texts
 * for status lines and table columns. The public functions take filled structures and return ready
 * strings, keeping no state between calls. Names are shortened only for the report of a service;
 * packed times, dates and days are unpacked for the rows of a schedule.
 */
#include "apps/viewers/monitor/monitor_texts.h"

#include <algorithm>
#include <string_view>

#include "common/four_cc.h"
#include "libs/transitions/effects.h"
#include "platform/base/text.h"
#include "platform/files/path.h"

namespace monitor {

using platform::Format;

namespace {

constexpr size_t kLongestName = 19;

// Drops the folders first, then cuts. The limit counts the dots: of the 20 characters of "Twenty
// letters North" the first 16 stay, and "..." makes them 19, while a name of exactly 19 is left
// whole.
std::string ShortName(std::string_view path) {
    const std::string_view name = platform::FileName(path);
    return name.size() > kLongestName ? std::string(name.substr(0, kLongestName - 3)) + "..." : std::string(name);
}

std::string SequenceText(const SignPlayStatus& status) {
    if (status.sequence.empty()) return "<none>";
    const char* sequence = status.sequence.c_str();
    switch (status.mode) {
        case LX_PLAY_NONE:
        case LX_PLAY_BLANK:
            return "<none>";
        case LX_PLAY_CONTINUOUS:
        case LX_PLAY_SINGLE_STEP:
        case LX_PLAY_SEL_FRAME:
            return Format("%s,  %s", sequence, kPlayModeNames[status.mode]);
        case LX_PLAY_NUM_TIMES:
            return Format("%s,  %s = %d", sequence, kPlayModeNames[status.mode], std::max(status.count, 0));
        default:
            return sequence;
    }
}

// Minutes fill the low six bits and hours the five above: 0x2F5 is 757 = 11 * 64 + 53, hence
// "11:53".
std::string TimeText(uint32_t time) {
    return Format("%2d:%02d", static_cast<int>(time >> 6 & 31), static_cast<int>(time & 63));
}

// The day has the low five bits, the month the next four and the year the twelve from bit 9 on.
std::string DateText(uint32_t date) {
    return Format("%2d/%02d/%04d", static_cast<int>(date >> 5 & 15), static_cast<int>(date & 31),
                  static_cast<int>(date >> 9 & 4095));
}

std::string DaysText(uint8_t days) {
    std::string text = "SMTWTFS";
    for (size_t day = 0; day < text.size(); ++day) {
        // Bit 0 is Sunday. Days off become blanks, so each letter keeps its column: 0x41 leaves
        // the first and the last S.
        if (!(days >> day & 1)) text[day] = ' ';
    }
    return text;
}

}  // namespace

FileTexts FileStatus(const MonitorView& view) {
    const std::string service = view.watched.service.empty() ? "Local" : view.watched.service;
    if (!view.watched.IsSign()) return {service, "<none>", "<none>"};
    const std::string& schedule = view.status.schedule;
    return {service, SequenceText(view.status), schedule.empty() || schedule == " " ? "<none>" : schedule};
}

FrameTexts FrameStatus(const MonitorView& view) {
    const uint32_t kind = static_cast<uint32_t>(view.frame.chunkKind);
    const char* name = kind == FourCC("grp ") ? "GRP" : kind == FourCC("dat ") ? "DAT" : "   ";
    FrameTexts texts = {Format("%-4s %d of %d", name, view.frame.frame, view.frame.frameCount)};
    TransDescribeFrame(&view.effects, &texts[1], &texts[2], &texts[3]);
    // Each phase gets one character in front, so the texts do not shift as the mark moves; an
    // effectPhase outside 1 to 3 marks none.
    for (int phase = 1; phase <= 3; ++phase) texts[phase].insert(0, 1, phase == view.effectPhase ? '>' : ' ');
    return texts;
}

ReportTexts ReportRow(const SignReport& sign) {
    // Without a line break find gives npos, and substr then takes the whole text.
    const std::string_view fault = std::string_view(sign.faults).substr(0, sign.faults.find('\n'));
    std::string sequence = ShortName(sign.status.sequence);
    // Added after the name was cut, so a long fault is shown whole.
    if (!fault.empty()) sequence += (sequence.empty() ? "" : ": ") + std::string(fault);
    return {ShortName(sign.name), sequence, ShortName(sign.status.schedule), std::to_string(sign.status.frame),
            DimmingText(sign.setup)};
}

ScheduleTexts ScheduleRow(int number, const ScheduleEvent& event) {
    std::string_view file = platform::FileName(FieldText(event.event));
    file.remove_suffix(platform::ExtensionOf(file).size());
    return {std::to_string(number),    event.applied ? "A" : " ", std::string(FieldText(event.eventType)),
            std::string(file),         TimeText(event.start),     TimeText(event.stop),
            DateText(event.firstDate), DateText(event.lastDate),  DaysText(event.days),
            std::to_string(event.rot)};
}

std::string DimmingText(const SignSetup& setup) {
    switch (setup.dimMode) {
        case LX_DIM_MANUAL_DIM:
            return "Manual Dim";
        case LX_DIM_MANUAL_BRIGHT:
            return "Manual Bright";
        case LX_DIM_PHOTOCELL:
            return Format("Photocell, D=%d O=%d", setup.dimLevel, setup.dimOffset);
        case LX_DIM_REMOTE_PHOTOCELL:
            return "Remote Photocell";
        case LX_DIM_SCHEDULED:
            return Format("Scheduled, D=%d", setup.dimLevel);
        case LX_DIM_MANUAL_LEVEL:
            return Format("Manual, D=%d", setup.dimLevel);
        default:
            return "<none>";
    }
}

}  // namespace monitor
