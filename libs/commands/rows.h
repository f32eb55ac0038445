// What commands there are: a row for each tells how it is written, what it takes and who knows it.
#pragma once

#include <array>
#include <cstdint>
#include <limits>
#include <string>
#include <string_view>
#include <vector>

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
    std::array<int, 3> places;        // in the lists of the dialects, below 0 where it is not offered

    int PlaceIn(Dialect dialect) const { return places[static_cast<size_t>(dialect)]; }
};

const Row& RowOf(Id id);  // not for Unknown

// The commands that an operator is offered, in that order. Capture files store the place in theirs.
const std::vector<Id>& Offered(Dialect dialect);

Id Find(Dialect dialect, std::string_view name);  // regardless of case; Unknown when the dialect lacks it

}  // namespace commands
