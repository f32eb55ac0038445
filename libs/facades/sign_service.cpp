#include "libs/facades/sign_service.h"

#include "platform/base/text.h"

using platform::Guard;
using namespace signclient;

platform::Lock CLxCmnSS::m_cs;

CLxCmnSS::~CLxCmnSS() {
    Guard guard(m_cs);
    DisconnectService();
}

bool CLxCmnSS::ConnectService(Text server, Text user, Text password, Text domain) {
    m_strLastError.clear();
    server = server.substr(0, server.find('\n'));  // the phone-book entry behind it is dialled by others
    if (server.empty() || platform::EqualNoCase(server, "Local")) server = ".";
    return IsConnected(server) ||
           Check(lxssConnectSignAsUser(server, user, password, domain), "Sign service unavailable.");
}

bool CLxCmnSS::IsConnected(Text server) const {
    return lxssIsServer(server) && lxssPing() == 0;
}

void CLxCmnSS::DisconnectService() {
    lxssDisconnectSign();
}

std::string CLxCmnSS::GetLastError() const {
    Guard guard(m_cs);
    return m_strLastError;
}

bool CLxCmnSS::PlayFile(Text sign, Text file, int32_t mode, int32_t count) {
    if (file.ends_with("SQX") || file.ends_with("AVI")) return PlaySequence(sign, file, mode, count);
    if (file.ends_with("SDX")) return PlaySchedule(sign, file);
    if (file.ends_with("SCX")) return PlayScript(sign, file);
    return false;
}

bool CLxCmnSS::GetWindowState(Text sign, int32_t window, SignWindow& state) {
    m_strLastError.clear();
    std::optional<SignWindow> found;
    if (!Check(GetWindow(sign, window, found), "Could not get window state") || !found) return false;
    state = std::move(*found);
    return true;
}

bool CLxCmnSS::SetWindowState(Text sign, int32_t window, bool open, int32_t row, int32_t column) {
    m_strLastError.clear();
    return Check(lxssWindowEnable(sign, window, open), open ? "Could not open window" : "Could not close window") &&
           (row == 0 || column == 0 ||
            Check(lxssWindowMove(sign, window, row - 1, column - 1), "Could not move window"));
}

bool CLxCmnSS::QueueWindowState(Text sign, int32_t window, bool open, int32_t row, int32_t column) {
    m_strLastError.clear();
    return Check(lxssQueueWindowEnable(sign, window, open),
                 open ? "Could not queue open window" : "Could not queue close window") &&
           (row == 0 || column == 0 ||
            Check(lxssQueueWindowMove(sign, window, row - 1, column - 1), "Could not queue window move"));
}

bool CLxCmnSS::SetRTDPreviewMode(int32_t input, bool isPreview) {
    return Check(lxssSetRTDPreviewMode(input, isPreview), "Could not set RTD preview mode.");
}

bool CLxCmnSS::GetRTDPreviewMode(int32_t input, bool& isPreview) {
    Long mode = 0;
    if (!Check(lxssGetRTDPreviewMode(input, mode), "Could not get RTD preview mode.")) return false;
    isPreview = mode != 0;
    return true;
}

bool CLxCmnSS::CopyRTDCaptureToDisplay(int32_t input, bool leavePreview) {
    return Check(lxssCopyRTDCaptureToDisplay(input, leavePreview),
                 "Could not copy RTD capture buffer to display buffer.");
}
