// How data gets into an input from outside: by a serial line, datagrams, a pipe or a file that somebody writes anew.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "libs/equipment/serial_line.h"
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

struct RtdSettings {
    enum Source { Serial = 1, Ipx = 2, File = 3, Pipe = 4, Udp = 6 };  // from any other, only calls bring data
    enum Protocol { Legacy = 0, Framed = 1 };

    bool Read(int input);  // 1 to 16; false when one is missing

    int sourceType = 0;
    std::string source = {};  // "COM2", "22000", "D:\Feeds\Scores.txt", "Scores1"
    int protocol = Legacy;
    uint32_t size = 0;  // of the input's text
    LineSettings line = {};

    // A file of lines, each of which gets a place of its own in the text; otherwise the file is the text.
    bool isTextFile = false;
    uint32_t lineSize = 80;
    uint32_t tabSize = 8;
};

// Listens in a thread of its own.
class RtdTransport {
public:
    RtdTransport(SignEventLog& log, CRtdInput& input, const RtdSettings& settings, const RtdHandlers& handlers);
    virtual ~RtdTransport() = default;

    void Start(const char* threadName);
    void Stop();

    virtual bool Send(std::string_view) { return false; }  // by any thread, to whoever listens at the other end

protected:
    // Until `m_stop` is set.
    virtual void Run() = 0;

    void ReportNotOpened(uint32_t event);
    bool Pause(int milliseconds);  // false when it is time to end
    void ShowStatus(std::string_view text, int column = 20);

    SignEventLog& m_log;
    CRtdInput& m_input;
    const RtdSettings m_settings;
    const RtdHandlers m_handlers;
    platform::Event m_stop;

private:
    platform::Thread m_thread;
};

// Null when only calls bring data.
std::unique_ptr<RtdTransport> StartTransport(SignEventLog& log, CRtdInput& input, const RtdSettings& settings,
                                             const RtdHandlers& handlers);

}  // namespace signservice
