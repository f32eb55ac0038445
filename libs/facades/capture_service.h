// The way of every program to the capture services of this computer and of others.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "libs/captureclient/captureclient.h"

// Used by one thread at a time. "", "Local" and "." are this computer. Windows ask through libs/asking/ask_service.h.
class CLxCRtdClient {
public:
    using Text = std::string_view;

    CLxCRtdClient() = default;
    CLxCRtdClient(const CLxCRtdClient&) = delete;
    CLxCRtdClient& operator=(const CLxCRtdClient&) = delete;

    // What went wrong in the last operation, for the user to read; empty when nothing did.
    const std::string& GetLastError() const { return m_strLastError; }

    bool Connect(Text server = {});  // true when the service answers

    // How the ports of an active capture file stand, as libs/captureclient/captureclient.h has it.
    bool GetInputStatus(Text file, std::string& status, Text server = {});
    bool GetOutputStatus(Text file, std::vector<std::string>& statuses, Text server = {});

private:
    bool Check(platform::Error error, const char* failure);

    std::string m_strLastError;
    platform::Binding m_service;
};
