// The commands that a sequence carries, one line each: what to do, on which service (always "Local") and sign ("THIS"
// or a name), and how.
//
//     SetDimming Local "Main Sign" M 128
#include <array>
#include <charconv>
#include <span>
#include <utility>

#include "libs/datafile/registry.h"
#include "libs/datafile/script_file.h"
#include "platform/base/text.h"
#include "services/sign/devices/video_link.h"
#include "services/sign/service_context.h"
#include "services/sign/sign.h"

namespace signservice {

namespace {

using platform::EqualNoCase;
using platform::Error;

// What follows the command, the service and the sign.
class Arguments {
public:
    explicit Arguments(const CLxFileScript& line) : m_line(line) {}

    int Count() const { return m_line.GetTokenCount() - 3; }
    std::string Text(int index) const {
        std::string text;
        m_line.GetToken(3 + index, text);
        return text;
    }
    int32_t Number(int index) const { return platform::LeadingInt(Text(index)); }
    bool Is(int index, std::string_view word) const { return EqualNoCase(Text(index), word); }

    // The place of the word in the list, or -1.
    int Word(int index, std::span<const char* const> words) const {
        for (size_t i = 0; i < words.size(); ++i)
            if (Is(index, words[i])) return static_cast<int>(i);
        return -1;
    }

private:
    const CLxFileScript& m_line;
};

// Each is false for a line that makes no sense. What comes of the others is nobody's concern: the sequence plays on.

bool Play(CSign& sign, const Arguments& arguments) {
    constexpr std::array<const char*, 4> kModes = {"C", "S", "F", "N"};
    const int mode = arguments.Word(1, kModes);
    if (mode < 0) return false;
    sign.PlaySequence(arguments.Text(0), LX_PLAY_CONTINUOUS + mode, arguments.Number(2), Store::No);
    return true;
}

bool SelectFrame(CSign& sign, const Arguments& arguments) {
    uint32_t frame;
    {
        platform::Guard guard(sign.Lock());
        frame = sign.State().selectedFrame;
    }
    if (arguments.Is(0, "P"))
        frame -= frame > 0;
    else if (arguments.Is(0, "N"))
        ++frame;
    else
        frame = arguments.Number(0);
    sign.SelectFrame(frame);
    return true;
}

bool SetDimming(CSign& sign, const Arguments& arguments) {
    const std::string letter = platform::Upper(arguments.Text(0));
    const size_t mode = letter.size() == 1 ? kDimModeLetters.find(letter) : letter.npos;
    const int32_t value = arguments.Number(1);
    if (mode == letter.npos) return true;
    if (mode == LX_DIM_PHOTOCELL && (value < -64 || value > 64)) return false;
    if (mode == LX_DIM_MANUAL_LEVEL && (value < 0 || value > 255)) return false;
    sign.SetDimming(static_cast<uint32_t>(mode), value);
    return true;
}

// Commands count rows and columns from 1; 0 leaves the window where it is.
bool OpenWindow(CSign& sign, const Arguments& arguments) {
    const int32_t window = arguments.Number(0), row = arguments.Number(2), column = arguments.Number(3);
    sign.WindowEnable(window, arguments.Is(1, "TRUE"));
    if (row != 0 && column != 0) sign.WindowMove(window, row - 1, column - 1);
    return true;
}

// --- The video link

template <class... Values, size_t... i>
void Send(CRavexLink& link, Error (CRavexLink::*send)(Values...), const Arguments& arguments,
          std::index_sequence<i...>) {
    (link.*send)(static_cast<Values>(arguments.Number(i))...);
}

template <class... Values>
constexpr int CountOf(Error (CRavexLink::*)(Values...)) {
    return sizeof...(Values);
}

template <auto send>
bool SendNumbers(CSign& sign, const Arguments& arguments) {
    Send(sign.VideoLink(), send, arguments, std::make_index_sequence<CountOf(send)>());
    return true;
}

constexpr std::array<const char*, 4> kFormats = {"AUTO", "NTSC", "PAL", "SECAM"};
constexpr std::array<const char*, 9> kInputs = {"COMP1", "COMP2",      "COMP3", "S-VIDEO1", "S-VIDEO2",
                                                "COMP4", "COMPONENT1", "VGA1",  "SDI1"};
constexpr std::array<const char*, 4> kSources = {"ORVID", "VIDEO", "WINDOWED", "OVERLAYED"};

template <auto send, const auto& words>
bool SendWord(CSign& sign, const Arguments& arguments) {
    const int word = arguments.Word(0, words);
    if (word >= 0) (sign.VideoLink().*send)(word);
    return word >= 0;
}

bool SetNamedPosition(CSign& sign, const Arguments& arguments) {
    const std::string name = arguments.Text(0);
    uint32_t top, left, height, width, windowTop, windowBottom, windowLeft, windowRight;
    if (!CLxRegistry::GetRxViewableArea(name, top, left, height, width) ||
        !CLxRegistry::GetRxWindow(name, windowTop, windowBottom, windowLeft, windowRight))
        return false;
    sign.VideoLink().SendViewableArea(top, left, height, width);
    sign.VideoLink().SendWindow(windowTop, windowLeft, windowBottom, windowRight);
    return true;
}

bool SetNamedColor(CSign& sign, const Arguments& arguments) {
    uint32_t contrast, brightness, hue, saturation;
    if (!CLxRegistry::GetRxColorSettings(arguments.Text(0), contrast, brightness, hue, saturation)) return false;
    sign.VideoLink().SendContrast(contrast);
    sign.VideoLink().SendBrightness(brightness);
    sign.VideoLink().SendHue(hue);
    sign.VideoLink().SendSaturation(saturation);
    return true;
}

bool SetGammaValue(CSign& sign, const Arguments& arguments) {
    const std::string text = arguments.Text(0);
    float gamma = 0;
    std::from_chars(text.data(), text.data() + text.size(), gamma);
    sign.VideoLink().SendGammaValue(static_cast<int32_t>(std::clamp(gamma * 10, -1e6f, 1e6f)));
    return true;
}

bool SendConfigFile(CSign& sign, const Arguments& arguments) {
    platform::File file;
    std::string lines;
    if (file.Open(arguments.Text(0), platform::Access::Read, platform::Share::Read) != 0 ||
        platform::ReadWhole(file, lines) != 0 || lines.empty())
        return false;
    for (std::string_view line : platform::Split(lines, "\r\n")) {
        if (sign.stop.IsSet()) break;
        platform::OutBytes reply(128);
        sign.VideoLink().SendCommand(std::string(line) + "\r\n", reply, "OK");
    }
    return true;
}

// --- All commands

struct Command {
    const char* name;
    int arguments;
    bool (*run)(CSign& sign, const Arguments& arguments);
};

constexpr Command kCommandsForAnySign[] = {
    {"PlaySequence", 3, Play},
    {"StopSequence", 0, [](CSign& sign, const Arguments&) { return sign.StopSequence(Store::No), true; }},
    {"BlankSign", 0, [](CSign& sign, const Arguments&) { return sign.BlankSign(Store::No), true; }},
    {"PlaySchedule", 1,
     [](CSign& sign, const Arguments& arguments) { return sign.RunSchedule(arguments.Text(0)), true; }},
    {"EndSchedule", 0, [](CSign& sign, const Arguments&) { return sign.EndSchedule(), true; }},
    {"SelectFrame", 1, SelectFrame},
    {"SingleStep", 1,
     [](CSign& sign, const Arguments& arguments) { return sign.SingleStepFrame(arguments.Is(0, "P") ? -1 : 1), true; }},
    {"NextQueueItem", 0, [](CSign& sign, const Arguments&) { return sign.NextItem(Store::No), true; }},
    {"ClearQueue", 0, [](CSign& sign, const Arguments&) { return sign.ClearQueue(), true; }},
    {"SetDimming", 2, SetDimming},
};

constexpr Command kCommandsForThisSign[] = {
    {"OpenWindow", 4, OpenWindow},
    {"RxSetBrightness", 1, SendNumbers<&CRavexLink::SendBrightness>},
    {"RxSetContrast", 1, SendNumbers<&CRavexLink::SendContrast>},
    {"RxSetHue", 1, SendNumbers<&CRavexLink::SendHue>},
    {"RxSetSaturation", 1, SendNumbers<&CRavexLink::SendSaturation>},
    {"RxSetFormat", 1, SendWord<&CRavexLink::SendFormat, kFormats>},
    {"RxSetInput", 1, SendWord<&CRavexLink::SendInput, kInputs>},
    {"RxSetSource", 1, SendWord<&CRavexLink::SendSource, kSources>},
    {"RxSetViewableArea", 4, SendNumbers<&CRavexLink::SendViewableArea>},
    {"RxSetWindow", 4, SendNumbers<&CRavexLink::SendWindow>},
    {"RxSetWindowArea", 4, SendNumbers<&CRavexLink::SendWindowArea>},
    {"RxSetKeyLevels", 4, SendNumbers<&CRavexLink::SendKeyLevels>},
    {"RxSetGammaCorrection", 1, SendNumbers<&CRavexLink::SendGammaCorrection>},
    {"RxSetNamedPosition", 1, SetNamedPosition},
    {"RxSetNamedColor", 1, SetNamedColor},
    {"RxSetGammaValue", 1, SetGammaValue},
    {"RxSetBlackLevel", 1, SendNumbers<&CRavexLink::SendBlackLevel>},
    {"RxSetFrameMode", 1, SendNumbers<&CRavexLink::SendFrameMode>},
    {"RxSetDeintMode", 1, SendNumbers<&CRavexLink::SendDeintMode>},
    {"RxSetBlueOnlyMode", 1, SendNumbers<&CRavexLink::SendBlueOnlyMode>},
    {"RxSetFrameDelay", 1, SendNumbers<&CRavexLink::SendFrameDelay>},
    {"RxSetLineWidth", 1, SendNumbers<&CRavexLink::SendLineWidth>},
    {"RxSetColorCorrection", 2, SendNumbers<&CRavexLink::SendColorCorrection>},
    {"RxSendConfigFile", 1, SendConfigFile},
    {"SendCalibrationFile", 1,
     [](CSign& sign, const Arguments& arguments) { return sign.SendCalibrationFile(arguments.Number(0)); }},
};

}  // namespace

bool CSign::RunCommand(std::string_view commandLine) {
    CLxFileScript line;
    line.ParseLine(commandLine);
    std::string name, service, signName;
    if (!line.GetToken(0, name) || !line.GetToken(1, service) || !line.GetToken(2, signName)) return false;
    CSign* sign = EqualNoCase(signName, "THIS") ? this : m_service.FindSign(signName);
    if (!EqualNoCase(service, "Local") || !sign) return false;

    const Arguments arguments(line);
    auto run = [&](std::span<const Command> commands, CSign& on) -> std::optional<bool> {
        for (const Command& command : commands)
            if (EqualNoCase(name, command.name))
                return arguments.Count() >= command.arguments && command.run(on, arguments);
        return std::nullopt;
    };
    if (auto result = run(kCommandsForAnySign, *sign)) return *result;
    return run(kCommandsForThisSign, *this).value_or(true);
}

}  // namespace signservice
