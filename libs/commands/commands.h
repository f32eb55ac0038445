// The words with which scripts, command frames and capture files operate signs, one command a line:
//
//     PlaySequence Local "Main Sign" C:\Orvid\Intro.SQX N 3
//
// All that tells the commands apart stands in one table, in commands.cpp: how each is written, what it takes, who knows
// it. Parse checks a line by it and Line writes one; run.h does what they say.
#pragma once

#include <array>
#include <cstdint>
#include <limits>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

class CLxFileCRtdCmd;

namespace commands {

// Who speaks: the command frames of sequences, which the sign service runs; scripts; the files of the capture service.
// Each knows some of the commands, and those have the same words everywhere.
enum class Dialect { Frame, Script, Capture };

// In the order of the table.
enum class Id {
    Unknown = -1,
    PlaySequence,
    SetDefaultSequence,
    StopSequence,
    BlankSign,
    PlaySchedule,
    EndSchedule,
    OpenWindow,
    SelectFrame,
    SingleStep,
    QueueSequence,
    NextQueueItem,
    ClearQueue,
    QueueOpenWindow,
    SetDimming,
    SendCalibrationFile,
    SendSignConfig,
    SetRealTimeData,
    SendRTDPortData,
    Wait,
    Pause,
    RxSetBrightness,
    RxSetContrast,
    RxSetHue,
    RxSetSaturation,
    RxSetFormat,
    RxSetInput,
    RxSetSource,
    RxSetViewableArea,
    RxSetWindow,
    RxSetWindowArea,
    RxSetKeyLevels,
    RxSetGammaCorrection,
    RxSetNamedPosition,
    RxSetNamedColor,
    RxSendConfigFile,
    RxSetGammaValue,
    RxSetBlackLevel,
    RxSetFrameMode,
    RxSetDeintMode,
    RxSetBlueOnlyMode,
    RxSetFrameDelay,
    RxSetLineWidth,
    RxSetColorCorrection,
    IncludeScript,
    SelectStats,
    WaitForRTD,
    RequestStats,
    CopyPreviewedStats,
    SendRealTimeData,
    OutputStandardRtd,
    OutputEnhancedRtd,
};

// --- What there is

// What stands between a command and its arguments.
enum class Address {
    None,
    Server,   // the computer of a sign service; "Local" is this one
    Sign,     // a server and one of its signs. In a command frame "THIS" is the sign that plays the frame
    OwnSign,  // the same, but a command frame always means the sign that plays it, whatever the line names
};

struct Argument {
    enum Kind {
        Text,
        Name,      // a text that is always written between quotes
        Number,    // from `lowest` to `highest`
        Word,      // one of the words: the first counts as `lowest`, each other as one more than the word before it
        Switch,    // 1 for the first word, 0 for every other text; the second word is how that is written
        Frame,     // a number, or a word for the frame before or after the one on show; see SelectedFrame
        DimValue,  // a number whose range depends on the dimming mode before it
        Fraction,  // in tenths: "2.2" counts as 22
    };

    std::string name;  // for messages
    Kind kind = Text;
    int32_t lowest = std::numeric_limits<int32_t>::min();
    int32_t highest = std::numeric_limits<int32_t>::max();
    std::vector<std::string> words = {};
    std::vector<Dialect> optional = {};  // where it may be missing, and counts as 0 or an empty text
};

struct Row {
    std::string name;
    Address address;
    std::vector<Argument> arguments;  // more may follow where a command takes a list
    bool actsOnPreview;               // a preview does it to the preview of the sign; if not, to the sign itself
    std::array<int, 3> places;        // in the lists of the dialects, see Offered
};

const Row& RowOf(Id id);  // not for Unknown

// The commands that an operator is offered, in that order. Capture files store the place in theirs.
const std::vector<Id>& Offered(Dialect dialect);

Id Find(Dialect dialect, std::string_view name);  // regardless of case; Unknown when the dialect lacks it

// --- A command and its line

struct Command {
    struct Value {
        std::string text;    // as written, without quotes
        int32_t number = 0;  // as its argument counts, otherwise what the text begins with
    };

    Id id = Id::Unknown;
    std::string server;
    std::string sign;
    std::vector<Value> arguments = {};  // those that follow the sign
    std::string fault = {};             // what is wrong with the line, for people to read; empty when nothing is

    bool IsValid() const { return fault.empty(); }

    // Arguments count from 0. A missing one is empty and 0.
    std::string Text(size_t argument) const { return argument < arguments.size() ? arguments[argument].text : ""; }
    int32_t Number(size_t argument) const { return argument < arguments.size() ? arguments[argument].number : 0; }
};

// The command of a line, of the texts that CLxFileScript splits one into, or of a capture file. One at fault holds what
// could be read all the same; one without a known name is read as if it was for a sign.
Command Parse(Dialect dialect, std::string_view line);
Command Parse(Dialect dialect, std::span<const std::string> tokens);
Command Parse(const CLxFileCRtdCmd& stored);

// The way back. Nothing for a command at fault, and where a text cannot stand in a line: one with a line end, or one
// with a double quote that would need quotes around it.
std::optional<std::string> Line(const Command& command);
std::optional<CLxFileCRtdCmd> Stored(const Command& command);

// The same for the preview of its sign, where the command acts on that.
Command ForPreview(Command command);

// The frame that "SelectFrame" asks for while `current` is on show.
int32_t SelectedFrame(const Command& command, int32_t current);

}  // namespace commands
