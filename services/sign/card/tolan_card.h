// Loads the program of a Tolan card. That takes up to a minute, so the card remembers which one it has.
#pragma once

#include <cstdint>
#include <string>

#include "platform/link/device.h"

namespace signservice {

class SignBase;

enum TolanControl : uint32_t {
    kTolanWriteInformation = 0x8003283C,  // takes TolanInformation
    kTolanReadInformation = 0x80032840,   // gives it
    kTolanPrepare = 0x80032850,           // before the size, and when a sign ends
};

// What the card remembers.
struct TolanInformation {
    uint32_t reserved[3]{};  // the card's own
    char program[12]{};      // the name of its file
    uint16_t date = 0;       // year - 1980, month, day in 7, 4 and 5 bits
    uint16_t time = 0;       // hour, minute, half the second in 5, 6 and 5 bits
};
static_assert(sizeof(TolanInformation) == 28);

// One sign of the computer does so at a time; the others wait.
void DownloadTolan(SignBase& sign, platform::Device card, const std::string& file);

}  // namespace signservice
