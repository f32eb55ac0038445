#include "services/sign/data/rtd_preview.h"

#include <algorithm>
#include <string>
#include <utility>

#include "services/sign/data/rtd_input.h"
#include "services/sign/data/rtd_messages.h"
#include "services/sign/service_context.h"
#include "services/sign/sign.h"

namespace signservice {

namespace {

// Whether the preview of the sign shows what somebody prepares for another input: the same program, or one that has
// told the preview something.
bool IsInUse(const ServiceContext& service, const CRtdInput& input, const CSign& sign) {
    const std::string programs[] = {sign.Previewer(), input.Previewer()};
    return std::ranges::any_of(service.inputs, [&](const CRtdInput& other) {
        return &other != &input && other.IsPreparing() && std::ranges::count(programs, other.Previewer());
    });
}

}  // namespace

bool SetPreviewMode(ServiceContext& service, CRtdInput& input, bool on) {
    if (service.signs.empty() || !input.IsStarted()) return false;
    if (on) input.AwaitAnswerForSigns();
    if (input.SwitchPreview(on) == on) return true;  // no news for a script that waits for data
    for (const auto& sign : service.signs) {
        if (IsInUse(service, input, *sign)) continue;
        if (on) {
            sign->ClearPreviewCommand();
            sign->CopyPartnerPlayState();
        } else if (sign->IsPreview()) {
            sign->EndPreview();
        }
    }
    for (const auto& [number, frame] : std::exchange(*input.missedFrames.Hold(), {}))
        if (!on) GoToFrame(service, input, number, frame);
    input.SignalChange();
    return true;
}

bool CopyCaptureToDisplay(ServiceContext& service, CRtdInput& input, bool leavePreview) {
    if (service.signs.empty() || !input.ShowCaptured()) return false;
    input.missedFrames.Hold()->clear();  // signs do what their previews were asked for last
    for (const auto& sign : service.signs) {
        const std::string program = sign->Previewer();
        if (program.empty() || program == input.Previewer()) sign->ApplyPreviewCommand();
    }
    if (leavePreview) SetPreviewMode(service, input, false);
    input.SignalChange();
    return true;
}

void EndLeftPreviews(ServiceContext& service) {
    for (CRtdInput& input : service.inputs)
        if (input.IsLeftPreviewing()) SetPreviewMode(service, input, false);
}

}  // namespace signservice
