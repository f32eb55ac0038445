#include "services/sign/data/rtd_preview.h"

#include <algorithm>
#include <string>

#include "services/sign/data/rtd_input.h"
#include "services/sign/service_context.h"
#include "services/sign/sign.h"

namespace signservice {

namespace {

// Whether another program prepares something on the preview of the sign, for another input.
bool IsOthers(const ServiceContext& service, const CRtdInput& input, const CSign& sign) {
    const std::string program = sign.Previewer();
    return !program.empty() && program != input.Previewer() &&
           std::ranges::any_of(service.inputs, [&](const CRtdInput& other) {
               return other.GetPreviewMode() && other.Previewer() == program;
           });
}

}  // namespace

bool SetPreviewMode(ServiceContext& service, CRtdInput& input, bool on) {
    if (service.signs.empty() || !input.IsStarted()) return false;
    if (input.SwitchPreview(on) == on) return true;  // no news for a script that waits for data
    for (const auto& sign : service.signs) {
        if (IsOthers(service, input, *sign)) continue;
        if (on) {
            sign->ClearPreviewCommand();
            sign->CopyPartnerPlayState();
        } else if (sign->IsPreview()) {
            sign->EndPreview();
        }
    }
    input.SignalChange();
    return true;
}

bool CopyCaptureToDisplay(ServiceContext& service, CRtdInput& input, bool leavePreview) {
    if (service.signs.empty() || !input.ShowCaptured()) return false;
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
