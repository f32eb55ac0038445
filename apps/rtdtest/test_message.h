// The messages that equipment would send, made of what a person has chosen.
#pragma once

#include <cstdint>
#include <string>

#include "apps/rtdtest/test_values.h"

namespace rtdtest {

// The text for an input, behind the codes for colour, font and flashing that go before it into the input.
struct RtdText {
    std::string bytes;
    uint32_t offset = 0;  // of the first byte
};
RtdText BuildRtdText(const TestSettings& settings);

class MessageBuilder {
public:
    // `type` is an RtdType. Empty for what the legacy protocol lacks: it has live data, frames and dimming.
    std::string BuildMessage(uint32_t type, const TestSettings& settings, const CommandValues& values);

private:
    int m_count = 0;  // of the messages, as far as one digit goes
};

}  // namespace rtdtest
