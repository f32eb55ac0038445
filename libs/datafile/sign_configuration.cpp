/*
 * Keeps the settings of each sign under a key of its own below "Signs" and moves them between that
 * key and the structures of the program. Each List overload names the values of one structure
 * once; ReadValues runs it with a ValueReader and WriteValues with a ValueWriter, so a change to a
 * list alters reading and writing together. Most lists share the sign's own key, so their value
 * names must not clash, while windows have subkeys. The CLxRegistry methods only choose key and
 * structure, and MaxFrameRateOf searches all signs through them.
 */
#include <algorithm>
#include <optional>

#include "libs/datafile/registry.h"
#include "libs/datafile/setting_values.h"
#include "platform/base/text.h"

using platform::Format;
using platform::Hive;
using platform::LeadingInt;

namespace {

std::string SignKey(std::string_view sign) {
    return CLxRegistry::BuildRegistryKey("Signs", sign);
}
std::string WindowName(int window) {
    return Format("Window%d", window);
}
std::string WindowKey(std::string_view sign, int window) {
    return SignKey(sign) + "\\" + WindowName(window);
}

// "P, 255, -12": only the first letter of the mode counts.
SignDimming ParseDimming(std::string_view text) {
    const auto pieces = platform::Split(text, ", ");
    // Without any text the index is 0, the first mode of kDimModeLetters; an unknown letter gives
    // npos and so manual dimming. The index is cast straight to the mode, so the letters must stay
    // in the order of the enum.
    const size_t letter = pieces.empty() ? 0 : kDimModeLetters.find(platform::UpperChar(pieces[0][0]));
    // Parts left out at the end have defaults: "P" alone gives 255 and 0, "P, 128" gives 128 and
    // 0.
    return {letter == kDimModeLetters.npos ? LX_DIM_MANUAL_DIM : tag_LX_SIGN_DIM_MODE(letter),
            static_cast<uint8_t>(pieces.size() > 1 ? LeadingInt(pieces[1]) : 255),
            pieces.size() > 2 ? LeadingInt(pieces[2]) : 0};
}

}  // namespace

// ReadValues and WriteValues hand List a single thing, but the value names of an output depend on
// its number, so the number travels with the settings.
struct NumberedOutput {
    int number;
    SignOutputSettings settings;
};

// --- What the settings hold of a sign

template <class Values>
void List(Values& values, SignSettings& sign) {
    // The four values up to Need(false) must be there, or reading reports the sign as incomplete.
    // What was found is still taken.
    values.Number("Rows", sign.rows);
    values.Number("Cols", sign.columns);
    // The writer passes its number through ToSignColor too, so the function has to leave valid
    // colours unchanged.
    values.Number("Color_Tech", sign.color, ToSignColor);
    values.Number("Pixel_Tech", sign.pixelTech, ToPixelTech);
    // From here on a missing value leaves its target alone and does not make the reading fail. The
    // writer ignores Need.
    values.Need(false);
    values.Text("Device", sign.device);
    values.Text("EpldFile", sign.epldFile);
    values.Number("DODE_TYPE", sign.dodeType);
    values.Number("Outputs", sign.outputCount);
    values.Number("FirstOutput", sign.firstOutput);
    // Anything above LX_OUTPUTS_QUAD becomes vertical, on reading as well as on writing.
    values.Number("Orientation", sign.orientation, [](uint32_t stored) {
        return stored <= LX_OUTPUTS_QUAD ? tag_LX_OUTPUT_ORIENTATION(stored) : LX_OUTPUTS_VERTICAL;
    });
}

template <class Values>
void List(Values& values, SignPlaySettings& sign) {
    // Everything but the frame rate at the end is needed, so a key that lacks just one of these
    // reads as incomplete.
    values.Number("Sign_Number", sign.signNumber);
    values.Number("RTDInput", sign.rtdInput);
    values.Number("Buffer_Frames", sign.bufferFrames);
    values.Number("Run_Time_Logging", sign.logsPlays);
    values.Number("Preview", sign.hasPreview);
    values.Text("Default_Seq", sign.defaultSequence);
    values.Number("Power_Fail_State", sign.playsAfterPowerFailure);
    values.Text("Power_Fail_Schedule", sign.powerFailSchedule);
    values.Text("Power_Fail_Sequence", sign.powerFailSequence);
    // Modes run up to 12; a stored 13 would be taken as continuous play.
    values.Number("Power_Fail_Seq_Mode", sign.powerFailMode,
                  [](uint32_t stored) { return stored <= 12 ? tag_LX_PLAY_SEQ_MODE(stored) : LX_PLAY_CONTINUOUS; });
    values.Number("Power_Fail_Seq_Cnt", sign.powerFailCount);
    values.Need(false);
    values.Number("MaxFrameRate", sign.maxFrameRate);
}

template <class Values>
void List(Values& values, VideoLinkSettings& link) {
    // All six values are needed. The gammas are told apart by index alone, so the order of the
    // array has to match these names.
    values.Text("RAVEX_Port", link.videoLinkPort);
    values.Number("DimmingGamma", link.dimmingChangesGamma);
    values.Number("DimmingGammaSunny", link.gammas[0]);
    values.Number("DimmingGammaCloudy", link.gammas[1]);
    values.Number("DimmingGammaDuskDawn", link.gammas[2]);
    values.Number("DimmingGammaNight", link.gammas[3]);
}

template <class Values>
void List(Values& values, SignCalibrationFiles& files) {
    // Faces are lettered from A: index 0 is "Calibration_File_FA", index 1 "Calibration_File_FB".
    // A face without a value keeps the path it had.
    values.Need(false);
    for (size_t face = 0; face < files.paths.size(); ++face)
        values.Text(std::string("Calibration_File_F") + static_cast<char>('A' + face), files.paths[face]);
}

template <class Values>
void List(Values& values, SignWindowSettings& window) {
    // ParseNumbers gives unsigned numbers, and the casts bring negative places back: "-4, 10"
    // passes through 4294967292 and ends as row -4, column 10.
    const auto parse = [](std::string_view text) {
        const auto place = ParseNumbers<2>(text);
        return std::pair(static_cast<int32_t>(place[0]), static_cast<int32_t>(place[1]));
    };
    const auto format = [](const auto& place) { return Format("%d, %d", place.first, place.second); };
    values.Text("Sign", window.sign);
    // The pair holds references, so assigning the parsed pair to this temporary sets window.row
    // and window.column themselves. If the value is missing, both stay as they were.
    values.Text("Position", std::pair<int32_t&, int32_t&>(window.row, window.column), parse, format);
    values.Number("Enabled", window.isEnabled);
}

// The sections of the first output have a number, its other lists have none.
template <class Values>
void List(Values& values, NumberedOutput& output) {
    // Output 1 has "RowList", "ColList" and "Section1"; output 2 has "RowList2", "ColList2" and
    // "Section2".
    const std::string number = std::to_string(output.number), otherNumber = output.number == 1 ? "" : number;
    // Sizes 16, 16, 8 and then zeros are stored as "16, 16, 8" and filled up with zeros again on
    // reading. A zero ends the list, so nothing behind one is stored.
    values.Text("RowList" + otherNumber, output.settings.rowList, ParseNumbers<32>, FormatNumbers<32>);
    values.Text("ColList" + otherNumber, output.settings.columnList, ParseNumbers<64>, FormatNumbers<64>);
    values.Text("Section" + number, output.settings.sections, ParseNumbers<16>, FormatNumbers<16>);
}

// --- Where it lies

bool CLxRegistry::GetLocalSignList(std::vector<std::string>& signs) {
    return EnumerateKeys(BuildRegistryKey("Signs"), signs);
}

bool CLxRegistry::GetSignConfig(std::string_view sign, SignSettings& settings) {
    return ReadValues(SignKey(sign), settings);
}
bool CLxRegistry::SetSignConfig(std::string_view sign, const SignSettings& settings) {
    return WriteValues(SignKey(sign), settings);
}

bool CLxRegistry::GetSignOutput(std::string_view sign, int output, SignOutputSettings& settings) {
    // Starts from the caller's settings, so that values missing from the key come back unchanged
    // when the whole is copied out below, even if the result is false.
    NumberedOutput numbered{output, settings};
    const bool isComplete = ReadValues(SignKey(sign), numbered);
    settings = numbered.settings;
    return isComplete;
}
bool CLxRegistry::SetSignOutput(std::string_view sign, int output, const SignOutputSettings& settings) {
    return WriteValues(SignKey(sign), NumberedOutput{output, settings});
}

bool CLxRegistry::GetAdvSignConfig(std::string_view sign, SignPlaySettings& settings) {
    return ReadValues(SignKey(sign), settings);
}
bool CLxRegistry::SetAdvSignConfig(std::string_view sign, const SignPlaySettings& settings) {
    return WriteValues(SignKey(sign), settings);
}

bool CLxRegistry::GetSignRavexConfig(std::string_view sign, VideoLinkSettings& settings) {
    return ReadValues(SignKey(sign), settings);
}
bool CLxRegistry::SetSignRavexConfig(std::string_view sign, const VideoLinkSettings& settings) {
    return WriteValues(SignKey(sign), settings);
}

bool CLxRegistry::GetSignCalibration(std::string_view sign, SignCalibrationFiles& files) {
    return ReadValues(SignKey(sign), files);
}
// A key that this made would be a sign for the service at its next start.
bool CLxRegistry::SetSignCalibration(std::string_view sign, const SignCalibrationFiles& files) {
    // Opening comes first because it shows whether the sign exists; if it does not, nothing is
    // written and the result is false.
    return platform::SettingsKey::Open(Hive::Machine, SignKey(sign)) && WriteValues(SignKey(sign), files);
}

bool CLxRegistry::GetSignDimming(std::string_view sign, SignDimming& dimming) {
    // Uses the reader directly, as there is no List for dimming. A ValueReader never calls the
    // format function, so nullptr will do for it.
    ValueReader values(Hive::Machine, SignKey(sign));
    values.Text("DimmingData", dimming, ParseDimming, nullptr);
    return values.IsComplete();
}

bool CLxRegistry::GetSignWindow(std::string_view sign, int window, SignWindowSettings& settings) {
    // Windows count from 1 to 16; other numbers fail before any key is opened, and the settings
    // stay untouched.
    return window >= 1 && window <= 16 && ReadValues(WindowKey(sign, window), settings);
}
bool CLxRegistry::SetSignWindow(std::string_view sign, int window, const SignWindowSettings& settings) {
    // A window that names no sign is not stored empty: its whole subkey goes.
    if (settings.sign.empty()) return DeleteRegistryKey(Hive::Machine, SignKey(sign), WindowName(window));
    return WriteValues(WindowKey(sign, window), settings);
}

// Takes the lowest limit of all signs with the same rows, columns and colour: with limits of 30
// and 20 the result is 20. Without such a sign it is the default of SignPlaySettings.
uint32_t MaxFrameRateOf(const SignSize& sign) {
    std::vector<std::string> names;
    CLxRegistry::GetLocalSignList(names);
    std::optional<uint32_t> slowest;
    for (const std::string& name : names) {
        // Made anew for each sign, because reading leaves the targets of missing values alone:
        // otherwise a sign without MaxFrameRate would take over that of the sign before it.
        SignSettings known;
        SignPlaySettings play;
        // Signs whose needed settings are incomplete do not count. One that lacks only
        // MaxFrameRate does, with the default rate.
        if (CLxRegistry::GetSignConfig(name, known) && known.rows == sign.rows && known.columns == sign.columns &&
            known.color == sign.color && CLxRegistry::GetAdvSignConfig(name, play))
            slowest = std::min(slowest.value_or(UINT32_MAX), play.maxFrameRate);
    }
    return slowest.value_or(SignPlaySettings().maxFrameRate);
}
