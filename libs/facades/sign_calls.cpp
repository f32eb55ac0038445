/*
 * Turns the texts and numbers of the sign service into the structs and strings that programs use.
 * Each function makes one call through the binding it is given and returns the service's error, 0
 * for success. Tab-separated answers are read either by StatusFields, which walks along one line
 * and tolerates missing fields, or by splitting lines and checking their length. Numbers are
 * brought into range here, so that callers can use them as enums or places.
 */
#include "libs/facades/sign_calls.h"

#include <algorithm>

#include "libs/facades/sign_service.h"
#include "platform/base/text.h"

using platform::LeadingInt;

// Colour and pixel technology are used as indexes into the name tables, so both must be valid enum
// values. GetConfig sees to that by replacing numbers out of range.
std::string SizeAndKind(const SignSetup& setup) {
    return platform::Format("%dx%d %s  %s", setup.rows, setup.columns, kSignColorNames[setup.color],
                            kPixelTechShortNames[setup.pixelTech]);
}

namespace signclient {
namespace {

constexpr size_t kMostWindows = 16;

// Places count from 0 at the service.
int32_t PlaceFrom(std::string_view text) {
    // The limit comes before the addition, so that the largest number cannot overflow: "0" gives
    // 1, and INT32_MAX stays INT32_MAX.
    return std::min(LeadingInt(text), INT32_MAX - 1) + 1;
}

// The fields of a status text, one after another. A missing one leaves its target as it was.
class StatusFields {
public:
    // The fields are views into `text`, so the buffer behind it must outlive this object.
    explicit StatusFields(std::string_view text) : m_fields(platform::SplitFields(text, '\t')) {}

    void Next(std::string& text) {
        if (m_next < m_fields.size()) text = m_fields[m_next];
        // Moves on even past the end, so that once a field is missing the later ones count as
        // missing too.
        ++m_next;
    }
    void Next(int32_t& number) { Next(number, INT32_MIN, INT32_MAX); }
    void Next(int32_t& number, int32_t lowest, int32_t highest) {
        if (m_next < m_fields.size()) number = std::clamp(LeadingInt(m_fields[m_next]), lowest, highest);
        ++m_next;
    }
    // `other` stands for a value out of range.
    template <class Enum>
    void Next(Enum& value, int32_t lowest, int32_t highest, Enum other) {
        // Starts from the present value, so a missing field keeps it, provided that it lies within
        // the range itself.
        int32_t number = value;
        Next(number);
        value = number >= lowest && number <= highest ? static_cast<Enum>(number) : other;
    }
    void Skip() { ++m_next; }

private:
    std::vector<std::string_view> m_fields;
    size_t m_next = 0;
};

}  // namespace

Error ListSigns(Service& service, std::vector<std::string>& signs) {
    OutBytes names;
    if (Error error = lxssListSigns(service, names)) return error;
    for (std::string_view name : platform::Split(names.Text(), "\t\n")) signs.emplace_back(name);
    return 0;
}

Error GetQueue(Service& service, Text sign, std::vector<LX_DISPLAY_QUEUE>& queue) {
    OutBytes text;
    if (Error error = lxssGetQueue(service, sign, text)) return error;
    for (std::string_view line : platform::Split(text.Text(), "\n")) {
        const auto fields = platform::Split(line, "\t");
        // A field that is not there reads as 0. The length checks below keep such zeros out of the
        // entries.
        const auto number = [&](size_t field) { return field < fields.size() ? LeadingInt(fields[field]) : 0; };
        LX_DISPLAY_QUEUE entry;
        entry.nType = number(0);
        switch (entry.nType) {
            case LX_DISPLAY_QUEUE::Sequence:
                // A line too short for its type ends the reading with success, and the entries
                // before it stay in the queue.
                if (fields.size() < 4) return 0;
                entry.szSequence = fields[1];
                entry.nPlayMode = number(2);
                entry.nCount = number(3);
                break;
            case LX_DISPLAY_QUEUE::WindowOpen:
                if (fields.size() < 3) return 0;
                entry.nWindow = number(1);
                entry.nArg1 = number(2) != 0;
                break;
            // For example, the fields 3, 2, 0 and 40 move window 2 to row 0, column 40. These
            // places stay counted from 0, unlike those of SignWindow.
            case LX_DISPLAY_QUEUE::WindowMove:
                if (fields.size() < 4) return 0;
                entry.nWindow = number(1);
                entry.nArg1 = number(2);
                entry.nArg2 = number(3);
                break;
            default:
                // Types unknown here are passed over, and reading goes on with the next line.
                continue;
        }
        queue.push_back(std::move(entry));
    }
    return 0;
}

Error GetStatus(Service& service, Text sign, SignPlayStatus& status) {
    OutBytes text;
    if (Error error = lxssGetStatus(service, sign, text)) return error;
    StatusFields fields(text.Text());
    fields.Next(status.schedule);
    fields.Next(status.sequence);
    if (CLxCmnSS::IsPlaylist(status.sequence)) status.sequence.clear();  // it begins, or nothing of it can be read
    fields.Next(status.frame);
    // A mode outside 0 to 12 becomes continuous play, so the result can be used as an enum.
    fields.Next(status.mode, 0, 12, LX_PLAY_CONTINUOUS);
    fields.Next(status.count);
    return 0;
}

Error GetFrameStatus(Service& service, Text sign, SignFrameStatus& status) {
    // Filled aside and moved over at the end, so a failed call leaves the caller's status
    // untouched.
    SignFrameStatus now;
    OutBytes sequence;
    Long mode;
    if (Error error =
            lxssGetFrameStatus(service, sign, sequence, now.frame, mode, now.count, now.frameCount, now.chunkKind))
        return error;
    now.sequence = sequence.Text();
    now.mode = static_cast<tag_LX_PLAY_SEQ_MODE>(mode);
    status = std::move(now);
    return 0;
}

Error GetConfig(Service& service, Text sign, SignSetup& setup) {
    OutBytes text;
    if (Error error = lxssGetConfig(service, sign, text)) return error;
    // The order of the reads is the order of the fields in the text, so the two skips must stay in
    // their places. A dim level of 300 becomes 255, and an unknown colour becomes LX_MONO1.
    StatusFields fields(text.Text());
    fields.Next(setup.rows);
    fields.Next(setup.columns);
    fields.Next(setup.color, LX_MONO1, LX_NO_COLOR, LX_MONO1);
    fields.Next(setup.pixelTech, LX_INCANDESCENT, LX_LED, LX_INCANDESCENT);
    fields.Skip();  // always empty
    fields.Next(setup.dimMode, LX_DIM_MANUAL_DIM, LX_DIM_MANUAL_LEVEL, LX_DIM_MANUAL_DIM);
    fields.Skip();  // the mode in effect
    fields.Next(setup.dimLevel, 0, 255);
    fields.Next(setup.dimOffset, -64, 64);
    return 0;
}

Error GetSignFaults(Service& service, Text sign, std::string& faults) {
    OutBytes text;
    const Error error = lxssGetSignFaults(service, sign, text);
    // Taken over before the error is looked at, so a failed call replaces the caller's old text as
    // well. The next two functions treat their texts likewise.
    faults = text.Text();
    return error;
}

Error GetSchedSeqStatus(Service& service, Text sign, std::string& schedule, std::string& sequence, Long& frameCount) {
    OutBytes scheduleText, sequenceText;
    // Cleared first, so that no count from an earlier sequence remains if the call fails without
    // setting it.
    frameCount = 0;
    Error error = lxssGetSchedSeqStatus(service, sign, scheduleText, sequenceText, frameCount);
    schedule = scheduleText.Text();
    sequence = sequenceText.Text();
    return error;
}

Error GetDefaultSequence(Service& service, Text sign, std::string& file, Long& mode, Long& count) {
    OutBytes text;
    Error error = lxssGetDefaultSequence(service, sign, text, mode, count);
    file = text.Text();
    return error;
}

Error GetWindow(Service& service, Text sign, Long number, std::optional<SignWindow>& window) {
    OutBytes text;
    // Emptied before the call, so an error never leaves an earlier window behind.
    window.reset();
    if (Error error = lxssListWindows(service, sign, text)) return error;
    const auto lines = platform::Split(text.Text(), "\n");
    // The test for less than 1 must come first, since a negative number would turn into a huge
    // size_t. With three lines, number 4 gives success and no window.
    if (number < 1 || static_cast<size_t>(number) > std::min(lines.size(), kMostWindows)) return 0;
    const auto fields = platform::Split(lines[number - 1], "\t");
    if (fields.size() < 4) return 0;
    window = {std::string(fields[0]), LeadingInt(fields[1]) != 0, PlaceFrom(fields[2]), PlaceFrom(fields[3])};
    return 0;
}

Error RunSchedule(Service& service, Text sign, Text file) {
    return lxssRunSchedule(service, sign, file, 0);
}

Error SetDimming(Service& service, Text sign, tag_LX_SIGN_DIM_MODE mode, Long value) {
    // The range depends on the mode: a level of 300 is sent as 255, a photocell offset of -100 as
    // -64. Values for other modes pass unchanged.
    if (mode == LX_DIM_MANUAL_LEVEL) value = std::clamp(value, 0, 255);
    if (mode == LX_DIM_PHOTOCELL) value = std::clamp(value, -64, 64);
    return lxssSetDimming(service, sign, mode, value);
}

}  // namespace signclient
