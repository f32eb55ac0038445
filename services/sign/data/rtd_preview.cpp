#include "services/sign/data/rtd_preview.h"

#include "services/sign/data/rtd_input.h"
#include "services/sign/service_context.h"
#include "services/sign/sign.h"

namespace signservice {

bool SetPreviewMode(ServiceContext& service, CRtdInput& input, bool on) {
    if (service.signs.empty() || !input.IsStarted()) return false;
    const bool was = input.SwitchPreview(on);
    for (const auto& sign : service.signs) {
        if (on && !was) {
            sign->ClearPreviewCommand();
            sign->CopyPartnerPlayState();
        } else if (!on && was && sign->IsPreview()) {
            sign->EndPreview();
        }
    }
    input.SignalChange();
    return true;
}

bool CopyCaptureToDisplay(ServiceContext& service, CRtdInput& input, bool leavePreview) {
    if (service.signs.empty() || !input.ShowCaptured()) return false;
    for (const auto& sign : service.signs) sign->ApplyPreviewCommand();
    if (leavePreview) SetPreviewMode(service, input, false);
    input.SignalChange();
    return true;
}

void EndLeftPreviews(ServiceContext& service) {
    for (CRtdInput& input : service.inputs)
        if (input.IsLeftPreviewing()) SetPreviewMode(service, input, false);
}

}  // namespace signservice
