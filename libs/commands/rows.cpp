#include "libs/commands/rows.h"

#include <algorithm>
#include <span>

#include "common/sign_types.h"
#include "common/video_link.h"
#include "platform/base/text.h"

namespace commands {

namespace {

// The places of commands that a dialect knows but does not offer, and of those that it does not know.
constexpr int kHidden = -1;
constexpr int kUnknown = -2;

// A name table, or a word for each letter.
std::vector<std::string> WordsOf(std::span<const char* const> names) {
    return {names.begin(), std::ranges::find(names, std::string_view())};
}
std::vector<std::string> WordsOf(std::string_view letters) {
    std::vector<std::string> words;
    for (char letter : letters) words.emplace_back(1, letter);
    return words;
}

Argument Number(const char* name, int32_t lowest, int32_t highest) {
    return {name, Argument::Number, lowest, highest};
}
Argument Number(const char* name) {
    return {name, Argument::Number};
}
Argument Word(const char* name, std::vector<std::string> words, int32_t first = 0) {
    return {name, Argument::Word, first, first + static_cast<int32_t>(words.size()) - 1, words};
}
Argument Switch(const char* name, const char* on, const char* off) {
    return {.name = name, .kind = Argument::Switch, .words = {on, off}};
}

// What may be left out everywhere, and what scripts and capture files may leave out but command frames need.
Argument Optional(Argument argument) {
    argument.optional = {Dialect::Frame, Dialect::Script, Dialect::Capture};
    return argument;
}
Argument OptionalOutside(Argument argument) {
    argument.optional = {Dialect::Script, Dialect::Capture};
    return argument;
}

std::vector<Row> MakeRows() {
    using enum Address;
    constexpr int x = kUnknown, o = kHidden;

    const std::vector<Argument> nothing;
    const std::vector<Argument> play = {{"file"}, Word("mode", WordsOf("CSFN"), LX_PLAY_CONTINUOUS), Number("count")};
    // Rows and columns count from 1, those of the sign service from 0; 0 leaves the window where it is.
    const std::vector<Argument> window = {Number("window"), Switch("state", "TRUE", "FALSE"), Optional(Number("row")),
                                          Optional(Number("column"))};
    const std::vector<Argument> area = {Number("top"), Number("left"), Number("height"), Number("width")};
    const std::vector<Argument> levels = {OptionalOutside(Number("red level")), OptionalOutside(Number("green level")),
                                          OptionalOutside(Number("blue level")),
                                          OptionalOutside(Number("white level"))};
    const std::vector<Argument> name = {{"name", Argument::Name}};
    // Inputs count from 1, those of the sign service from 0.
    const Argument input = Number("input", 1, 16);
    // What is asked for, where the answer goes, and what a sign shows with it. The values of its fields follow.
    const std::vector<Argument> request = {{"format"},       Switch("append", "TRUE", "FALSE"),
                                           Number("offset"), Switch("display", "TRUE", "FALSE"),
                                           Number("sign"),   {"display mode"},
                                           Number("count"),  {"drive"},
                                           {"library"},      {"sequence"},
                                           Number("frame")};

    // Last come whether a preview does it to the preview of the sign, and the places in the lists of command frames,
    // scripts and capture files: x is not known there, o not offered.
    return {
        {"PlaySequence", Sign, play, true, {0, 0, 3}},
        {"SetDefaultSequence", Sign, play, true, {x, 1, 4}},
        {"StopSequence", Sign, nothing, true, {1, 2, 5}},
        {"BlankSign", Sign, nothing, true, {2, 3, 6}},
        {"PlaySchedule", Sign, {{"file"}}, true, {3, 4, 7}},
        {"EndSchedule", Sign, nothing, true, {4, 5, 8}},
        {"OpenWindow", OwnSign, window, true, {8, 6, 9}},
        {"SelectFrame", Sign, {{.name = "frame", .kind = Argument::Frame, .words = {"N", "P"}}}, true, {5, 7, 10}},
        {"SingleStep", Sign, {OptionalOutside(Switch("direction", "P", "N"))}, true, {6, 8, 11}},
        {"QueueSequence", Sign, play, true, {x, 9, 12}},
        {"NextQueueItem", Sign, nothing, true, {o, 10, 13}},
        {"ClearQueue", Sign, nothing, true, {o, 11, 14}},
        {"QueueOpenWindow", Sign, window, true, {x, 12, 15}},
        {"SetDimming",
         Sign,
         {Word("mode", WordsOf(kDimModeLetters)), OptionalOutside({"value", Argument::DimValue})},
         true,
         {7, 13, 16}},
        {"SendCalibrationFile", OwnSign, {Number("face", 1, 8)}, false, {o, 14, x}},
        {"SendSignConfig", Sign, {Number("output")}, false, {x, 15, x}},
        {"SetRealTimeData", Server, {input, {"data"}, OptionalOutside(Number("offset"))}, false, {x, 16, 17}},
        {"SendRTDPortData", Server, {input, {"data"}}, false, {x, 17, 18}},
        {"Wait", None, {OptionalOutside(Number("time"))}, false, {x, 18, 19}},
        {"Pause", None, nothing, false, {x, 19, x}},

        {"RxSetBrightness", OwnSign, {Number("brightness", 0, 255)}, true, {9, 20, 20}},
        {"RxSetContrast", OwnSign, {Number("contrast", 0, 127)}, true, {10, 21, 21}},
        {"RxSetHue", OwnSign, {Number("hue", 0, 255)}, true, {11, 22, 23}},
        {"RxSetSaturation", OwnSign, {Number("saturation", 0, 127)}, true, {12, 23, 22}},
        {"RxSetFormat", OwnSign, {Word("format", WordsOf(kRavexVideoFormatNames))}, true, {13, 24, 24}},
        // Wizards show COMP4 behind COMP3, and that of capture files no SDI1.
        {"RxSetInput", OwnSign, {Word("input", WordsOf(kRavexInputNames))}, true, {14, 25, 25}},
        {"RxSetSource", OwnSign, {Word("source", WordsOf(kRavexSourceNames))}, true, {15, 26, 26}},
        {"RxSetViewableArea", OwnSign, area, true, {16, 27, 27}},
        {"RxSetWindow",
         OwnSign,
         {Number("top"), Number("left"), Number("bottom"), Number("right")},
         true,
         {17, 28, 28}},
        {"RxSetWindowArea", OwnSign, area, true, {18, 29, x}},
        {"RxSetKeyLevels", OwnSign, levels, true, {19, 30, 29}},
        {"RxSetGammaCorrection", OwnSign, {Number("correction")}, true, {20, 31, 30}},
        {"RxSetNamedPosition", OwnSign, name, true, {28, 32, 32}},
        {"RxSetNamedColor", OwnSign, name, true, {29, 33, 31}},
        {"RxSendConfigFile", OwnSign, {{"file"}}, false, {30, 34, x}},
        {"RxSetGammaValue", OwnSign, {{"gamma", Argument::Fraction}}, true, {21, 35, x}},
        {"RxSetBlackLevel", OwnSign, {Number("level")}, true, {22, 36, x}},
        {"RxSetFrameMode", OwnSign, {Number("mode")}, true, {23, 37, x}},
        {"RxSetDeintMode", OwnSign, {Number("mode")}, true, {24, 38, x}},
        {"RxSetBlueOnlyMode", OwnSign, {Number("mode")}, true, {25, 39, x}},
        {"RxSetFrameDelay", OwnSign, {Number("delay")}, true, {26, 40, x}},
        {"RxSetLineWidth", OwnSign, {Number("width")}, true, {27, 41, x}},
        {"RxSetColorCorrection", OwnSign, {Number("U gain"), Number("V gain")}, true, {o, 42, x}},

        // What only a runner of scripts can do. It writes the two with arrows and stars itself.
        {"IncludeScript", None, {{"file"}}, false, {x, 43, x}},
        {"SelectStats", None, request, false, {x, 44, x}},
        {"WaitForRTD", None, nothing, false, {x, 45, x}},
        {"----->RequestStats", None, request, false, {x, o, x}},
        {"***CopyPreviewedStats***", None, nothing, false, {x, o, x}},

        // What only the capture service can do, with the bytes that it caught. Windows and messages spell the last two
        // "OutputStandardRTD" and "OutputEnhancedRTD". More numbers may follow.
        {"SendRealTimeData", None, {Number("offset"), Number("length"), {"server"}, input}, false, {x, x, 0}},
        {"OutputStandardRtd", None, {Number("offset"), Number("length"), Number("output")}, false, {x, x, 1}},
        {"OutputEnhancedRtd", None, {Number("record type", 0, 11), Number("output")}, false, {x, x, 2}},
    };
}

const std::vector<Row>& Rows() {
    static const std::vector<Row> rows = MakeRows();
    return rows;
}

std::vector<Id> MakeOffer(Dialect dialect) {
    std::vector<Id> offer(std::ranges::count_if(Rows(), [&](const Row& row) { return row.PlaceIn(dialect) >= 0; }));
    for (size_t i = 0; i < Rows().size(); ++i)
        if (const int place = Rows()[i].PlaceIn(dialect); place >= 0) offer[place] = static_cast<Id>(i);
    return offer;
}

}  // namespace

const Row& RowOf(Id id) {
    return Rows()[static_cast<size_t>(id)];
}

const std::vector<Id>& Offered(Dialect dialect) {
    static const std::array offers = {MakeOffer(Dialect::Frame), MakeOffer(Dialect::Script),
                                      MakeOffer(Dialect::Capture)};
    return offers[static_cast<size_t>(dialect)];
}

Id Find(Dialect dialect, std::string_view name) {
    const auto row = std::ranges::find_if(Rows(), [&](const Row& one) {
        return one.PlaceIn(dialect) != kUnknown && platform::EqualNoCase(one.name, name);
    });
    return row == Rows().end() ? Id::Unknown : static_cast<Id>(row - Rows().begin());
}

}  // namespace commands
