// What a sign is, whatever it plays: all that its card and the devices beside it know of it. Nothing of it changes once
// the sign has started, so no lock guards it.
#pragma once

#include <cstdint>
#include <string>

#include "platform/time/event.h"
#include "services/sign/sign_config.h"

namespace signservice {

class SignEventLog;

class SignBase {
public:
    explicit SignBase(SignEventLog& log) : m_log(log) {}

    const std::string& Name() const { return m_name; }
    uint32_t Number() const { return m_number; }  // its place in the service, from 1
    bool IsPreview() const { return m_isPreview; }
    const SignConfig& Config() const { return m_config; }
    SignEventLog& Log() const { return m_log; }

    bool Pause(int milliseconds) { return !stop.Wait(milliseconds); }  // false, and at once, when the sign ends

    platform::Event stop;  // the sign or the whole service ends

protected:
    std::string m_name;
    uint32_t m_number = 0;
    bool m_isPreview = false;
    SignConfig m_config;

private:
    SignEventLog& m_log;
};

}  // namespace signservice
