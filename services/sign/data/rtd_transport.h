// How data gets into an input from outside: by a serial line, datagrams, a pipe or a file that somebody writes anew.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "platform/time/event.h"
#include "platform/time/thread.h"

namespace signservice {

class CRtdInput;
struct ServiceContext;

struct RtdSettings {
    enum Source { Serial = 1, Ipx = 2, File = 3, Pipe = 4, Udp = 6 };  // from any other, only calls bring data
    enum Protocol { Legacy = 0, Framed = 1 };                          // see rtd_protocol.h

    bool Read(int input);  // 1 to 16; false when one is missing

    int sourceType = 0;
    std::string source = {};  // "COM2", "22000", "D:\Feeds\Scores.txt", "Scores1"
    int protocol = Legacy;
    uint32_t size = 0;  // of the input's text
    int baudRate = 9600;
    std::string parity = "EVEN";
    int dataBits = 8;

    // A file of lines, each of which gets a place of its own in the text; otherwise the file is the text.
    bool isTextFile = false;
    uint32_t lineSize = 80;
    uint32_t tabSize = 8;
};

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
