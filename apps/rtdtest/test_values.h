// What a person has chosen in the test program: how it reaches the input of a sign service, and what its messages say.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "libs/equipment/rtd_protocol.h"

namespace rtdtest {

enum SourceType { kNoSource, kComPort, kIpxSocket, kFile, kNamedPipe, kApi, kIpSocket };

// Lies in test documents.
struct TestSettings {
    int32_t sourceType = kComPort;
    std::string source = "COM1";
    int32_t isEnhanced = 0;  // the framed protocol, else the legacy one
    std::string baudRate = "9600";
    std::string parity = "None";
    std::string dataBits = "8";
    std::string sign;
    std::string input = "1";
    int32_t asksForReply = 1;

    int32_t formatsTimer = 0;
    int32_t sendsColor = 0;
    int32_t sendsFont = 0;  // and whether it flashes
    int32_t red = 3, green = 3, blue = 3, white = 3;
    int32_t font = 0;  // from 1; 0 is that of the field
    int32_t flashes = 0;

    int32_t target = 0;  // 0 what signs show, 1 what is prepared, 2 both
    int32_t signals = 1;
    uint32_t offset = 0;
    std::string text = "Type Real Time Data here.";
    std::string leftSeparator = "\t";
    std::string rightSeparator = "\x11";
    uint32_t address = 0xFFFFFFFF;  // of an IP socket; this is everybody
};

std::string WriteDocument(const TestSettings& settings);
void ReadDocument(std::string_view bytes, TestSettings& settings);  // what a short one lacks stays

struct FilePlace {
    int drive = 2;  // from A
    std::string library = "Default";
    std::string name;
    int frame = 1;

    RtdFile File() const { return {static_cast<char>('A' + drive), library, name}; }
};

// What the dialogs of the other commands remember until the program ends.
struct CommandValues {
    int sign = 1;
    int frame = 0;
    int dimmedSign = 0;
    int dimming = 1;  // tag_LX_SIGN_DIM_MODE up to the schedule's

    int startedSign = 1;
    int playMode = 0;  // on and on, step by step, one frame, a number of times
    int count = 0;
    FilePlace file;

    int capturedSign = 1;
    FilePlace from, to;
    int isAlone = 0;

    int blankTarget = 0;
    int blankSignals = 1;
    std::array<RtdRange, 10> ranges{};
};

}  // namespace rtdtest
