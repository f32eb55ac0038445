// The machine settings of other computers, for who has the key for calls. The sign service there gives and takes them.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "platform/link/call_server.h"
#include "platform/link/calls.h"
#include "platform/store/settings.h"

namespace platform {

struct KeyContents {
    std::vector<Setting> values;
    std::vector<std::string> subKeys;
};

// 2 when there is no such key.
Error ReadKeyOf(std::string_view machine, std::string_view path, KeyContents& contents);

// Makes the key unless it is there, and writes the values, all or none.
Error WriteKeyOf(std::string_view machine, std::string_view path, std::span<const Setting> values);

class SettingsServer {
public:
    SettingsServer();
    Error Start() { return m_calls.Start(); }

private:
    CallServer m_calls;
};

}  // namespace platform
