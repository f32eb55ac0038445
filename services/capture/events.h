// What the capture service tells the event log.
#pragma once

#include <span>
#include <string>

#include "platform/service/event_log.h"

namespace captureservice {

inline constexpr const char* kServiceName = "LxCRtdS";

inline constexpr uint32_t kInformation = 0x40000200;  // any text
inline constexpr uint32_t kServiceStarting = 0x40000201;
inline constexpr uint32_t kServiceStarted = 0x40000202;

std::span<const platform::EventText> CaptureEventTexts();

void ReportCapture(platform::EventType type, const std::string& text);

}  // namespace captureservice
