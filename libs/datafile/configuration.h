// What a computer is configured as, as plain values. Each struct begins with what holds where nothing is stored;
// CLxRegistry reads and writes it as a whole:
//
//     SignSettings sign;
//     CLxRegistry::GetSignConfig("North", sign);
//     sign.rows = 32;
//     CLxRegistry::SetSignConfig("North", sign);
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>

#include "common/sign_types.h"
#include "platform/time/date_text.h"

// --- A sign. Each struct is what one page of its configuration edits, so that a page changes nothing of another.

struct SignSettings {
    uint32_t rows = 64;
    uint32_t columns = 128;
    tag_LX_SIGN_COLOR color = LX_MONO1;
    tag_LX_PIXEL_TECH pixelTech = LX_INCANDESCENT;
    // The rest may be missing.
    std::string device = {};    // the card that drives it, as "\\.\Mavec_0"; empty without one
    std::string epldFile = {};  // the program that the card loads
    uint32_t dodeType = 0;      // the card's protocol, from 1
    uint32_t outputCount = 1;   // of the card
    uint32_t firstOutput = 1;
    tag_LX_OUTPUT_ORIENTATION orientation = LX_OUTPUTS_VERTICAL;

    bool operator==(const SignSettings&) const = default;
};

// How one output of the card is cut into pieces. Lists are filled up with zeros.
struct SignOutputSettings {
    std::array<uint32_t, 32> rowList{};
    std::array<uint32_t, 64> columnList{};
    std::optional<std::array<uint32_t, 16>> sections = {};

    bool operator==(const SignOutputSettings&) const = default;
};

// A place on a sign where another sign's picture is seen. Rows and columns count from 1 and may lie outside.
struct SignWindowSettings {
    std::string sign = {};
    int32_t row = 1;
    int32_t column = 1;
    bool isEnabled = false;

    bool operator==(const SignWindowSettings&) const = default;
};

// How a sign is operated.
struct SignPlaySettings {
    uint32_t signNumber = 0;  // its address among real-time data
    uint32_t rtdInput = 0;    // the input that selects its frames, 1 to 16
    uint32_t bufferFrames = 100;
    bool logsPlays = false;
    bool hasPreview = false;  // whether a sign without a card shows what is prepared for it
    uint32_t maxFrameRate = 30;
    std::string defaultSequence = {};
    bool playsAfterPowerFailure = false;
    std::string powerFailSchedule = {};
    std::string powerFailSequence = {};
    tag_LX_PLAY_SEQ_MODE powerFailMode = LX_PLAY_CONTINUOUS;
    uint32_t powerFailCount = 1;  // of plays, or the frame
};

struct VideoLinkSettings {
    std::string videoLinkPort = {};  // "COM3"; empty without a video link
    bool dimmingChangesGamma = false;
    std::array<uint32_t, 4> gammas{14, 15, 17, 18};  // sunny, cloudy, dusk and dawn, night; in tenths
};

// What each face of a sign, A to H, adds to the colours of its pixels; empty for nothing.
struct SignCalibrationFiles {
    std::array<std::string, 8> paths;
};

struct SignDimming {
    tag_LX_SIGN_DIM_MODE mode = LX_DIM_MANUAL_DIM;
    uint8_t level = 255;
    int32_t offset = 0;
};

// --- Devices and data

// An input for real-time data.
struct InputSettings {
    enum Source { Serial = 1, Ipx = 2, File = 3, Pipe = 4, Udp = 6 };  // from any other, only calls bring data
    enum Protocol { Legacy = 0, Framed = 1 };

    std::string name = {};
    int32_t sourceType = 0;
    std::string source = {};  // "COM2", "22000", "D:\Feeds\Scores.txt", "Scores1"
    int32_t protocol = Legacy;
    uint32_t size = 4096;  // from 32 to 65536; others are brought there
    int32_t baudRate = 9600;
    std::string parity = "NONE";
    int32_t dataBits = 8;
    std::string defaultTemplate = {};
    // A file of lines, each of which gets a place of its own in the text; otherwise the file is the text, and the rest
    // may be missing.
    bool isTextFile = false;
    uint32_t lineSize = 80;
    uint32_t tabSize = 8;

    bool operator==(const InputSettings&) const = default;
};

// An output for transmitted data.
struct OutputSettings {
    enum Target { None = 0, Serial = 1, Ipx = 2, Input = 3, Udp = 4 };

    std::string name = {};
    int32_t sourceType = None;
    std::string source = {};  // "COM2", "22000", "RTD3"
    int32_t protocol = 0;
    int32_t baudRate = 9600;
    std::string parity = "NONE";
    int32_t dataBits = 8;

    bool operator==(const OutputSettings&) const = default;
};

// A temperature sensor and how far it is off.
struct TempSensorSettings {
    std::string device = {};
    int32_t offset = 0;  // in fifths of a degree Fahrenheit

    double Fahrenheit() const { return offset * 0.2; }
    double Celsius() const { return offset * (1.0 / 9); }

    bool operator==(const TempSensorSettings&) const = default;
};

// How the machine finds a controller card.
struct DriverSettings {
    int32_t board = 0;                           // which one its switches make it, from 1; 0 when its address fits none
    std::optional<uint32_t> dmaBufferSize = {};  // of a Mavec card; the driver chooses it when it is missing
};

struct DateLanguageSettings {
    uint32_t id = 0;
    platform::DateNames names = platform::EnglishDateNames();

    bool operator==(const DateLanguageSettings&) const = default;
};

// Of the groups that signs of several computers form.
struct GroupingSettings {
    uint32_t controlPort = 7000;
    std::string multicastAddress = "225.6.7.8";
    std::string databaseName = "LxGroup.mdb";
};

// --- Of the user

// What the previewer shows, and who asked for it.
struct PreviewOptions {
    std::string openFile = {};
    std::string signName = {};
    tag_LX_PLAY_SEQ_MODE playMode = LX_PLAY_NONE;
    uint32_t selectedFrame = 0;
};

// Settings of the video link that the user has given a name.
struct RxViewableArea {
    uint32_t top = 0, left = 0, height = 0, width = 0;
};
struct RxWindow {
    uint32_t top = 0, bottom = 0, left = 0, right = 0;
    bool isArea = false;  // as newer units have it: the bottom is a height, and the right a width
};
struct RxColorSettings {
    uint32_t contrast = 0, brightness = 0, hue = 0, saturation = 0;
};
