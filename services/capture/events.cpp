#include "services/capture/events.h"

namespace captureservice {

std::span<const platform::EventText> CaptureEventTexts() {
    static constexpr platform::EventText kTexts[] = {
        {kInformation, "%1\n"},
        {kServiceStarting, "The custom real-time data service is starting.\n"},
        {kServiceStarted, "The custom real-time data service is started.\n"},
    };
    return kTexts;
}

void ReportCapture(platform::EventType type, const std::string& text) {
    platform::ReportEvent(kServiceName, type, kInformation, {text});
}

}  // namespace captureservice
