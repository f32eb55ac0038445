// How data gets into an input from outside: by a serial line, datagrams, a pipe or a file that somebody writes anew.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string_view>

#include "libs/datafile/configuration.h"
#include "platform/time/event.h"
#include "platform/time/thread.h"

namespace signservice {

class CRtdInput;
class SignEventLog;

// What whole messages do, by their protocol; see libs/equipment/rtd_protocol.h. The framed one gives an RtdResult.
struct RtdHandlers {
    std::function<void(std::string_view message)> legacy;
    std::function<int32_t(std::string_view message)> framed;
};

// Listens in a thread of its own.
class RtdTransport {
public:
    RtdTransport(SignEventLog& log, CRtdInput& input, const InputSettings& settings, const RtdHandlers& handlers);
    virtual ~RtdTransport() = default;

    void Start(const char* threadName);
    void Stop();

    virtual bool Send(std::string_view) { return false; }  // by any thread, to whoever listens at the other end

protected:
    // Until `m_stop` is set.
    virtual void Run() = 0;

    SignEventLog& m_log;
    CRtdInput& m_input;
    const InputSettings m_settings;
    const RtdHandlers m_handlers;
    platform::Event m_stop;

private:
    platform::Thread m_thread;
};

// Null when only calls bring data.
std::unique_ptr<RtdTransport> StartTransport(SignEventLog& log, CRtdInput& input, const InputSettings& settings,
                                             const RtdHandlers& handlers);

}  // namespace signservice
