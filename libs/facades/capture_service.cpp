/*
 * Asks the capture service of a computer how the ports of a file stand. Each status call goes
 * through Connect, which clears the last error, binds if needed and pings. The chain stops at the
 * first step that fails, so the sentence Check stored for it isn't overwritten by a later one.
 */
#include "libs/facades/capture_service.h"

#include "libs/facades/sign_service.h"
#include "platform/base/text.h"

using namespace captureclient;

bool CLxCRtdClient::Check(platform::Error error, const char* failure) {
    if (error) m_strLastError = failure;
    return error == 0;
}

bool CLxCRtdClient::Connect(Text server) {
    const std::string machine = CLxCmnSS::MachineOf(server);
    m_strLastError.clear();
    // The binding is kept while the same machine is asked, however its name is capitalised.
    if (!m_service.IsBound() || !platform::EqualNoCase(m_service.Machine(), machine))
        m_service.Bind(machine, kCaptureService);
    return Check(lxcrtdPing(m_service), "Custom RTD service unavailable.");
}

bool CLxCRtdClient::GetInputStatus(Text file, std::string& status, Text server) {
    return Connect(server) && Check(lxcrtdGetInputStatus(m_service, file, status), "Could not get file input status.");
}

bool CLxCRtdClient::GetOutputStatus(Text file, std::vector<std::string>& statuses, Text server) {
    statuses.clear();
    return Connect(server) &&
           Check(lxcrtdGetOutputStatus(m_service, file, statuses), "Could not get file output status array.");
}
