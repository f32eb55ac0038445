// Operators prepare the next text of an input on preview signs, while the signs themselves show the present one.
#pragma once

namespace signservice {

class CRtdInput;
struct ServiceContext;

// Preview signs begin as their signs are, and are dark afterwards. False without signs, or when the input is not
// started.
bool SetPreviewMode(ServiceContext& service, CRtdInput& input, bool on);

// Shows what was prepared, and has the signs do what their previews were asked to do meanwhile.
bool CopyCaptureToDisplay(ServiceContext& service, CRtdInput& input, bool leavePreview);

// Ends the previews of programs that have ended: nobody else can show what was prepared there, and the signs would wait
// for it for ever.
void EndLeftPreviews(ServiceContext& service);

}  // namespace signservice
