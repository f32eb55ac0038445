// Inputs and messages for tests of real-time data.
#pragma once

#include <string>
#include <string_view>

#include "libs/datafile/registry.h"
#include "libs/equipment/rtd_protocol.h"
#include "platform/base/text.h"
#include "services/sign/data/rtd_input.h"
#include "services/sign/data/rtd_messages.h"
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

// A whole message of the framed protocol: "00007" blanks sign 7.
inline std::string Framed(std::string_view typeAndBody, int address = 1) {
    const auto type = static_cast<uint32_t>(platform::LeadingInt(typeAndBody.substr(0, 3)));
    return BuildRtdMessage(type, typeAndBody.substr(3), address);
}

}  // namespace signservice
