// Inputs and messages for tests of real-time data.
#pragma once

#include <string>
#include <string_view>

#include "libs/datafile/registry.h"
#include "platform/base/text.h"
#include "services/sign/data/rtd_input.h"
#include "services/sign/data/rtd_transport.h"

namespace signservice {

// What signs show of an input, and what is prepared; "-" when the range is refused.
inline std::string Shown(const CRtdInput& input, uint32_t offset, uint32_t length) {
    std::string data;
    return input.GetDisplayData(offset, length, data, false) ? data : "-";
}
inline std::string Captured(const CRtdInput& input, uint32_t offset, uint32_t length) {
    std::string data;
    return input.GetCaptureData(offset, length, data) ? data : "-";
}

// A whole message of the framed protocol, and a reply to one.
inline std::string Framed(std::string_view typeAndBody, char address = '1') {
    std::string message = address + std::string("0000000\x01").append(typeAndBody) + '\x04';
    uint8_t sum = 0;
    for (char c : message) sum = static_cast<uint8_t>(sum + c);
    return '\x16' + message + platform::Format("%02X\x17", sum);
}
inline std::string Reply(int result, char address = '1') {
    return Framed(platform::Format("900%02d", result), address);
}

}  // namespace signservice
