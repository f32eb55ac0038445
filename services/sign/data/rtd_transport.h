// How data gets into an input from outside: by a serial line, datagrams, a pipe or a file that somebody writes anew.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "libs/datafile/configuration.h"
#include "platform/time/event.h"
#include "platform/time/thread.h"

namespace signservice {

class CRtdInput;
struct ServiceContext;

using RtdSettings = InputSettings;

// Listens in a thread of its own.
class RtdTransport {
public:
    RtdTransport(ServiceContext& service, CRtdInput& input, const RtdSettings& settings);
    virtual ~RtdTransport() = default;

    void Start(const char* threadName);
    void Stop();

    virtual bool Send(std::string_view) { return false; }  // by any thread, to whoever listens at the other end

protected:
    // Until `m_service.exit` or `m_stop` is set.
    virtual void Run() = 0;

    void ReportNotOpened(uint32_t event);
    bool Pause(int milliseconds);  // false when it is time to end
    void ShowStatus(std::string_view text, int column = 20);

    ServiceContext& m_service;
    CRtdInput& m_input;
    const RtdSettings m_settings;
    platform::Event m_stop;

private:
    platform::Thread m_thread;
};

// Null when only calls bring data.
std::unique_ptr<RtdTransport> StartTransport(ServiceContext& service, CRtdInput& input, const RtdSettings& settings);

// The settings of a serial line as SerialPort has them; of the parity only the first letter counts.
std::string LineSettings(int baudRate, std::string_view parity, int dataBits);

}  // namespace signservice
