/*
 * Translates between a sign's configuration, the commands for a video unit and the text in which
 * the unit tells its settings. ReadVideoUnitSettings takes over the values found in that text,
 * IsVideoUnitConfigured compares it with the sign, and VideoUnitConfiguration builds the commands
 * that put a difference right. The comparison has to expect just what the commands write, so a
 * change to one of the two needs the same change in the other.
 */
#include "services/sign/devices/video_unit_settings.h"

#include <algorithm>
#include <numeric>
#include <optional>
#include <span>

#include "common/bulb_formats.h"
#include "libs/equipment/serial_line.h"
#include "platform/base/text.h"

namespace signservice {

using platform::Format;
using Value = VideoUnitSettings::Value;

namespace {

constexpr std::string_view kOrientationLetters = "VHQ";

// A number outside first to last is dropped and the old value stays: VY 9 leaves the frame mode as
// it was.
void Read(std::string_view text, std::string_view item, Value& value, Value first = INT32_MIN, Value last = INT32_MAX) {
    const auto found = FindNumbers<1>(text, item);
    if (found && found->front() >= first && found->front() <= last) value = found->front();
}

template <size_t N>
void Read(std::string_view text, std::string_view item, std::array<Value, N>& values) {
    values = FindNumbers<N>(text, item).value_or(values);
}

// The value is the place of the letter in letters: W in "VIWO" gives 2. An unknown letter changes
// nothing.
void ReadLetter(std::string_view text, std::string_view item, std::string_view letters, Value& value) {
    const auto found = FindItem(text, item);
    const size_t index = found && !found->empty() ? letters.find(found->front()) : letters.npos;
    if (index != letters.npos) value = static_cast<Value>(index);
}

// The unit knows one format for all signs of three colours.
Value ColorCode(const SignConfig& sign) {
    return KindOf(sign.color) == BulbKind::RGB ? LX_RGB16M : sign.color;
}
char ColorModeLetter(const SignConfig& sign) {
    return KindOf(sign.color) == BulbKind::Mono ? 'M' : 'C';
}

// The sections of a card's output, up to the first that is not there.
std::string Listed(std::span<const uint32_t> sections) {
    // Sections 32, 32, 0 become "32 32 ", with a space after the last one as well.
    std::string text;
    for (uint32_t section : sections) {
        if (section == 0) break;
        text += Format("%u ", section);
    }
    return text;
}
Value Sum(std::span<const uint32_t> sections) {
    return static_cast<Value>(std::accumulate(sections.begin(), sections.end(), 0u));
}

template <size_t N>
bool IsSame(std::string_view text, std::string_view item, const std::array<uint32_t, N>& sections) {
    const auto found = FindNumbers<N>(text, item);
    // Sections from the first zero on are not compared. Both arrays have N elements, so std::equal
    // cannot run past the end of found.
    const auto end = std::ranges::find(sections, 0u);
    return !found || std::equal(sections.begin(), end, found->begin(),
                                [](uint32_t a, Value b) { return static_cast<Value>(a) == b; });
}

}  // namespace

void ReadVideoUnitSettings(std::string_view text, tag_LX_SIGN_COLOR color, VideoUnitSettings& settings) {
    Read(text, "VB", settings.brightness);
    Read(text, "VC", settings.contrast);
    Read(text, "VH", settings.hue);
    Read(text, "VS", settings.saturation);
    ReadLetter(text, "SS", kVideoSourceLetters, settings.source);
    ReadLetter(text, "VF", kVideoFormatLetters, settings.format);
    Read(text, "VA", settings.viewableArea);
    Read(text, "SW", settings.window);
    Read(text, "WA", settings.windowArea);
    // SI 11 gives input 3, the place of 11 in the table. Unlike an unknown letter, an unknown
    // number does not keep the old value but sets input 0.
    if (const auto number = FindNumbers<1>(text, "SI")) {
        const auto input = std::ranges::find(kVideoInputNumbers, number->front());
        settings.input = input == kVideoInputNumbers.end() ? 0 : static_cast<Value>(input - kVideoInputNumbers.begin());
    }
    if (const auto levels = FindNumbers<4>(text, "SK")) {
        // The unit tells RGB levels on a scale up to 255, of which the upper bits are the bulb's
        // level: with two bits for each colour, 170 >> 6 is 2. Other signs have their levels told
        // as they are.
        const int shift = KindOf(color) == BulbKind::RGB ? 8 - static_cast<int>(LevelBits(color)) : 0;
        std::ranges::transform(*levels, settings.keyLevels.begin(), [&](Value level) { return level >> shift; });
    }
    Read(text, "VG", settings.gammaCorrection);
    if (const auto mode = FindItem(text, "VT"); mode && !mode->empty()) settings.timeConstMode = mode->front();
    Read(text, "XG", settings.gammaTenths);
    Read(text, "XB", settings.blackLevel);
    Read(text, "VY", settings.frameMode, 1, 6);
    Read(text, "XD", settings.frameDelay);
    Read(text, "LW", settings.lineWidth);
    if (const auto mode = FindNumbers<1>(text, "BO")) settings.blueOnlyMode = static_cast<char>(mode->front());
    Read(text, "VD", settings.deintMode, 1, 3);
    Read(text, "XX", settings.colorCorrection);
    Read(text, "FV", settings.verticalFilter);
    Read(text, "FH", settings.horizontalFilter);
}

bool IsVideoUnitConfigured(std::string_view text, const SignConfig& sign) {
    const std::array size{static_cast<Value>(sign.rows), static_cast<Value>(sign.columns)};
    // A missing CS yields an empty optional, which equals no size, so a text without it never
    // counts as configured.
    if (FindNumbers<2>(text, "CS") != size) return false;
    if (!IsSame(text, "CR", sign.outputs[0].rowList) || !IsSame(text, "CC", sign.outputs[0].columnList)) return false;
    if (const auto code = FindNumbers<1>(text, "CT"); code && code->front() != ColorCode(sign)) return false;
    if (const auto mode = FindItem(text, "CM"); mode && !mode->starts_with(ColorModeLetter(sign))) return false;
    if (FindItem(text, "CO")) {
        // Stands in for a CO letter that is not known, which is then taken as vertical.
        Value orientation = LX_OUTPUTS_VERTICAL;
        ReadLetter(text, "CO", kOrientationLetters, orientation);
        if (orientation != sign.orientation) return false;
    }
    for (size_t i = 0; i < sign.outputs.size(); ++i) {
        const auto& output = sign.outputs[i];
        const auto found = FindNumbers<2>(text, Format("CD%zu", i + 1));
        // The first output missing from the text ends the check, and those after it are not looked
        // at.
        if (!found) break;
        if (*found != std::array{Sum(output.rowList), Sum(output.columnList)}) return false;
    }
    return true;
}

std::vector<VideoUnitCommand> VideoUnitConfiguration(const SignConfig& sign) {
    // With a single output, CO and the CD commands are still sent, but their failure does not
    // count.
    const bool hasOutputs = sign.outputCount >= 2;
    // CT gets its extra time through the answer room, as Transact pauses one millisecond for each
    // byte of it: 225 + 5 * 6 = 255 ms for "CT 11\r", against 62 ms with the usual 32.
    std::vector<VideoUnitCommand> commands = {
        {Format("CT %d\r", ColorCode(sign)), false, 225},  // takes the unit longer
        {Format("CS %u %u\r", sign.rows, sign.columns)},
        {Format("CO %c\r", kOrientationLetters[sign.orientation]), hasOutputs},
    };
    for (size_t i = 0; i < sign.outputs.size(); ++i) {
        const auto& output = sign.outputs[i];
        commands.push_back({Format("CD%zu %d %d\r", i + 1, Sum(output.rowList), Sum(output.columnList)), hasOutputs});
    }
    const auto& first = sign.outputs[0];
    commands.push_back({"CR " + Listed(first.rowList) + "\r"});
    // Below dodeType 3 the whole width goes out as one number with no space after it; from 3 on
    // the sections are listed, such as "128 ".
    commands.push_back({"CC " + (sign.dodeType < 3 ? std::to_string(sign.columns) : Listed(first.columnList)) + "\r"});
    commands.push_back({Format("CM %c\r", ColorModeLetter(sign))});
    return commands;
}

}  // namespace signservice
