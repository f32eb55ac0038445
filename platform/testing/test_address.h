#pragma once

#include <string>

#include <unistd.h>

#include "platform/base/text.h"

namespace platform {

// Of a computer of this test, up to 3: an address of this machine at which no other test that runs has taken a port.
inline std::string TestAddress(int computer) {
    const int number = getpid() * 4 + computer;
    return Format("127.%d.%d.%d", number >> 16 & 255, number >> 8 & 255, number & 255);
}

}  // namespace platform
