// Groups of settings that CLxRegistry reads and writes at once. Each field points to where its value goes, or comes
// from. What is left out is neither read nor written, and nobody misses it:
//
//     CLxRegistry::GetSignConfig("North", {.rows = &rows, .columns = &columns})
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>

#include "common/sign_types.h"

// A sign as its card drives it.
struct SignConfigFields {
    uint32_t* rows = nullptr;
    uint32_t* columns = nullptr;
    tag_LX_SIGN_COLOR* color = nullptr;
    tag_LX_PIXEL_TECH* pixelTech = nullptr;
    std::string* device = nullptr;        // "\\.\Mavec_0"
    std::span<uint32_t> rowList = {};     // of output 1, filled up with zeros
    std::span<uint32_t> columnList = {};  // the same
    std::string* epldFile = nullptr;      // what the card loads
    uint32_t* dodeType = nullptr;         // the protocol, from 1
    uint32_t* outputs = nullptr;
    uint32_t* firstOutput = nullptr;
    tag_LX_OUTPUT_ORIENTATION* orientation = nullptr;
};

// How a sign is operated.
struct AdvSignConfigFields {
    int* signNumber = nullptr;
    int* rtdInput = nullptr;
    int* bufferFrames = nullptr;
    std::string* defaultSequence = nullptr;
    bool* powerFailState = nullptr;  // whether something plays after a power failure
    std::string* powerFailSchedule = nullptr;
    std::string* powerFailSequence = nullptr;
    tag_LX_PLAY_SEQ_MODE* powerFailMode = nullptr;
    int* powerFailCount = nullptr;
    std::string* ravexPort = nullptr;  // "COM3"; empty without a video link
    bool* runTimeLogging = nullptr;
    uint32_t* maxFrameRate = nullptr;  // nobody misses this one
    bool* preview = nullptr;
};

// A sign's video link. Gammas are stored in tenths.
struct SignRavexFields {
    std::string* port = nullptr;
    bool* dimmingGamma = nullptr;
    int* sunny = nullptr;
    int* cloudy = nullptr;
    int* duskDawn = nullptr;
    int* night = nullptr;
};

inline constexpr int kSerialSource = 1;  // as source type: the source is a port such as "COM2"

// An input for real-time data.
struct InputFields {
    std::string* name = nullptr;
    int* sourceType = nullptr;
    std::string* source = nullptr;
    int* protocol = nullptr;
    uint32_t* size = nullptr;  // from 32 to 65536, and brought there before it is written
    int* baudRate = nullptr;
    std::string* parity = nullptr;
    int* dataBits = nullptr;
    std::string* defaultTemplate = nullptr;
    bool* textFile = nullptr;      // false when missing
    uint32_t* lineSize = nullptr;  // missed only with a text file, and so is the tab size
    uint32_t* tabSize = nullptr;
};

// An output for transmitted data.
struct OutputFields {
    std::string* name = nullptr;
    int* sourceType = nullptr;
    std::string* source = nullptr;
    int* protocol = nullptr;
    int* baudRate = nullptr;
    std::string* parity = nullptr;
    int* dataBits = nullptr;
};

// A temperature sensor and how far it is off.
struct TempSensorFields {
    std::string* device = nullptr;
    int* offset = nullptr;  // in fifths of a degree Fahrenheit
    double* fahrenheit = nullptr;
    double* celsius = nullptr;
};

// The names of dates in one language.
struct DateLanguageFields {
    std::array<std::string, 12>* months = nullptr;
    std::array<std::string, 12>* monthAbbreviations = nullptr;
    std::array<std::string, 7>* weekdays = nullptr;  // from Sunday
    std::array<std::string, 7>* weekdayAbbreviations = nullptr;
    uint32_t* languageId = nullptr;
};

// What the previewer shows.
struct PreviewFields {
    std::string* signName = nullptr;
    tag_LX_PLAY_SEQ_MODE* playMode = nullptr;
    uint32_t* selectedFrame = nullptr;
};
