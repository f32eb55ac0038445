/*
 * Answers as for a sign without a video unit: no line is opened, no thread runs, and nothing is
 * sent. Whatever would send or query gives error 4, which means just that, and looks at no
 * argument, so neither range nor syntax errors come from here. The methods that read back leave
 * their references as they were. No call depends on an earlier one, so they may come in any order.
 */
#include "services/sign/video_link.h"

// Empty, but it must be complete before the destructor below, where unique_ptr needs to know how
// to delete it.
struct CRavexLink::State {};

CRavexLink::CRavexLink(CSign& sign) : m_sign(sign) {}
CRavexLink::~CRavexLink() = default;
void CRavexLink::Start() {}
void CRavexLink::Resume() {}
// True at once, however many milliseconds are given, so a caller is never held up here.
bool CRavexLink::Wait(int) {
    return true;
}
// Agrees with the error 4 of the sending methods: a caller that asks here first can spare itself
// the sending.
bool CRavexLink::IsOpen() const {
    return false;
}
platform::Error CRavexLink::SendFormat(Value) {
    return platform::Error{4};
}
platform::Error CRavexLink::SendInput(Value) {
    return platform::Error{4};
}
platform::Error CRavexLink::SendSource(Value) {
    return platform::Error{4};
}
platform::Error CRavexLink::SendViewableArea(Value, Value, Value, Value) {
    return platform::Error{4};
}
platform::Error CRavexLink::SendWindowArea(Value, Value, Value, Value) {
    return platform::Error{4};
}
platform::Error CRavexLink::SendWindow(Value, Value, Value, Value) {
    return platform::Error{4};
}
platform::Error CRavexLink::SendBrightness(Value) {
    return platform::Error{4};
}
platform::Error CRavexLink::SendContrast(Value) {
    return platform::Error{4};
}
platform::Error CRavexLink::SendHue(Value) {
    return platform::Error{4};
}
platform::Error CRavexLink::SendSaturation(Value) {
    return platform::Error{4};
}
platform::Error CRavexLink::SendKeyLevels(Value, Value, Value, Value) {
    return platform::Error{4};
}
platform::Error CRavexLink::SendGammaCorrection(Value) {
    return platform::Error{4};
}
platform::Error CRavexLink::SendGammaValue(Value) {
    return platform::Error{4};
}
platform::Error CRavexLink::SendBlackLevel(Value) {
    return platform::Error{4};
}
platform::Error CRavexLink::SendTimeConstMode(char) {
    return platform::Error{4};
}
platform::Error CRavexLink::SendFrameMode(Value) {
    return platform::Error{4};
}
platform::Error CRavexLink::SendDeintMode(Value) {
    return platform::Error{4};
}
platform::Error CRavexLink::SendBlueOnlyMode(char) {
    return platform::Error{4};
}
platform::Error CRavexLink::SendFrameDelay(Value) {
    return platform::Error{4};
}
platform::Error CRavexLink::SendLineWidth(Value) {
    return platform::Error{4};
}
platform::Error CRavexLink::SendColorCorrection(Value, Value) {
    return platform::Error{4};
}
platform::Error CRavexLink::SendVerticalFilter(Value) {
    return platform::Error{4};
}
platform::Error CRavexLink::SendHorizontalFilter(Value) {
    return platform::Error{4};
}
platform::Error CRavexLink::SendSignConfig() {
    return platform::Error{4};
}
// The reply is not touched, nor is the text of the two queries below; only the error tells that
// there is no answer.
platform::Error CRavexLink::SendCommand(std::string_view, platform::OutBytes&, std::string_view) {
    return platform::Error{4};
}
platform::Error CRavexLink::QueryConfig(platform::OutBytes&) {
    return platform::Error{4};
}
platform::Error CRavexLink::GetStatus(platform::OutBytes&) {
    return platform::Error{4};
}
// The level is dropped, and as nothing is returned, the caller isn't told.
void CRavexLink::PostDimming(uint8_t) {}
// Stays 0, so whoever compares it with an earlier count sees no change and has no reason to read
// again.
uint32_t CRavexLink::GetChangeCount() const {
    return 0;
}
// Writes to none of its references, like those below: a variable keeps what it held before the
// call, so give it a value first.
void CRavexLink::ReadFmtInpSrc(Value&, Value&, Value&) const {}
void CRavexLink::ReadViewableArea(Value&, Value&, Value&, Value&) const {}
void CRavexLink::ReadWindowArea(Value&, Value&, Value&, Value&) const {}
void CRavexLink::ReadWindow(Value&, Value&, Value&, Value&) const {}
void CRavexLink::ReadBCHS(Value&, Value&, Value&, Value&) const {}
void CRavexLink::ReadKeyLevels(Value&, Value&, Value&, Value&) const {}
void CRavexLink::ReadGammaData(Value&, Value&, Value&) const {}
void CRavexLink::ReadTimeConstMode(char&) const {}
void CRavexLink::ReadVideoModes(Value&, Value&) const {}
void CRavexLink::ReadBlueOnlyMode(char&) const {}
void CRavexLink::ReadFrameDelay(Value&) const {}
void CRavexLink::ReadLineWidth(Value&) const {}
void CRavexLink::ReadColorCorrection(Value&, Value&) const {}
void CRavexLink::ReadVerticalFilter(Value&) const {}
void CRavexLink::ReadHorizontalFilter(Value&) const {}
