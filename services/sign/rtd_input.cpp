/*
 * Stands in for an RTD input where there is none: Start fails, and whatever is set, read or sent
 * is refused. Each result is fixed and nothing is kept, so arguments and the order of calls make
 * no difference.
 */
#include "services/sign/rtd_input.h"

struct CRtdInput::State {};

CRtdInput::CRtdInput() = default;
CRtdInput::~CRtdInput() = default;
bool CRtdInput::Start(ServiceContext&, int) {
    return false;
}
void CRtdInput::Stop() {}
bool CRtdInput::SetDisplayData(uint32_t, std::string_view, bool) {
    return false;
}
bool CRtdInput::SetCaptureData(uint32_t, std::string_view, bool) {
    return false;
}
// The string is left as it was, so only the result tells a caller that there is nothing in it.
bool CRtdInput::GetDisplayData(uint32_t, uint32_t, std::string&, bool) const {
    return false;
}
bool CRtdInput::GetCaptureData(uint32_t, uint32_t, std::string&) const {
    return false;
}
bool CRtdInput::BlankDisplayData(uint32_t, uint32_t, bool) {
    return false;
}
bool CRtdInput::BlankCaptureData(uint32_t, uint32_t, bool) {
    return false;
}
// The result is a number here and not a bool: 87, whatever the input.
int32_t CRtdInput::SetFieldData(uint32_t, std::string_view, int32_t, bool, char, char, uint32_t) {
    return 87;
}
bool CRtdInput::SendToPort(std::string_view) {
    return false;
}
bool CRtdInput::TestAndClearChange(const CSign&) {
    return false;
}
uint32_t CRtdInput::GetChangeCount() const {
    return 0;
}
bool CRtdInput::SetPreviewMode(bool) {
    return false;
}
bool CRtdInput::GetPreviewMode() const {
    return false;
}
bool CRtdInput::CopyCaptureToDisplay(bool) {
    return false;
}
bool GetRtdLastSelectedFrame(const ServiceContext&, std::string_view, int32_t&) {
    return false;
}
