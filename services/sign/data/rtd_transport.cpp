#include "services/sign/data/rtd_transport.h"

#include <vector>

#include "libs/equipment/rtd_protocol.h"
#include "libs/equipment/serial_line.h"
#include "platform/base/text.h"
#include "platform/link/datagram.h"
#include "platform/link/pipe.h"
#include "platform/link/serial.h"
#include "platform/time/clock.h"
#include "platform/time/lock.h"
#include "services/sign/data/rtd_file.h"
#include "services/sign/data/rtd_input.h"
#include "services/sign/events.h"

namespace signservice {

using platform::Event;
using platform::Guard;

namespace {

constexpr int kEndOfMessage = 100;   // milliseconds without a byte
constexpr int kBetweenTries = 1000;  // to open a line whose device is gone

// Has messages done as their bytes arrive.
class Receiver {
public:
    enum Source { Stream, Datagrams };

    Receiver(Source source, const InputSettings& settings, const RtdHandlers& handlers)
        : m_source(source),
          m_protocol(settings.protocol),
          m_handlers(handlers),
          m_legacy(settings.size),
          m_framed(settings.size) {}

    template <class Reply>
    void Take(std::string_view bytes, Reply reply) {
        for (char byte : bytes) {
            if (m_protocol == InputSettings::Legacy) {
                const std::string_view message = m_legacy.AddLegacyByte(byte);
                if (!message.empty()) m_handlers.legacy(message);
            }
            if (m_protocol != InputSettings::Framed) continue;
            int32_t result = m_framed.AddFramedByte(byte);
            if (result == kRtdDone) result = m_handlers.framed(m_framed.Message());
            // On a line each byte too many is answered. In a datagram they come at once, so that one answer will do.
            if (result == kRtdTooLong && m_source == Datagrams) m_framed.DropMessage();
            const int address = m_framed.ReplyAddress();
            if (result != kRtdNoReply && address) reply(BuildRtdReply(result, address));
        }
    }

    // A message of the legacy protocol may end with nothing but a pause.
    int TimeToEnd() const { return m_legacy.IsInMessage() ? kEndOfMessage : platform::kForever; }
    void EndMessage() { m_handlers.legacy(m_legacy.EndMessage()); }

private:
    const Source m_source;
    const int m_protocol;
    const RtdHandlers& m_handlers;
    LegacyParser m_legacy;
    FramedParser m_framed;
};

// Bytes that come one after another.
class StreamTransport : public RtdTransport {
public:
    using RtdTransport::RtdTransport;

private:
    void Run() override {
        if (!Open()) return;
        Receiver receiver(Receiver::Stream, m_settings, m_handlers);
        for (;;) {
            switch (platform::WaitAny({&m_stop, &Arrived()}, receiver.TimeToEnd())) {
                case 0:
                    return;
                case platform::kTimeout:
                    receiver.EndMessage();
                    break;
                default:
                    receiver.Take(Read(), [this](std::string_view reply) { Write(reply); });
            }
        }
    }

    virtual bool Open() = 0;
    virtual Event& Arrived() = 0;
    virtual std::string_view Read() = 0;  // after Arrived; what there is, until the next call
    virtual bool Write(std::string_view data) = 0;
};

class SerialTransport : public StreamTransport {
public:
    using StreamTransport::StreamTransport;

    bool Send(std::string_view data) override { return Write(data); }

private:
    bool Open() override {
        const bool isOpen = OpenPort();
        if (!isOpen) ReportNotOpened(kInputPortNotOpened);
        return isOpen;
    }

    bool OpenPort() {
        {
            Guard guard(m_lock);
            const LineSettings line{m_settings.baudRate, m_settings.parity, m_settings.dataBits};
            if (m_port.Open(m_settings.source, line.Text())) return false;
        }
        if (m_settings.protocol == InputSettings::Framed) Write(BuildRtdReply(kRtdStarted, 0));
        return true;
    }

    // It stays closed only when it is time to end.
    Event& Arrived() override { return m_port.IsOpen() ? m_port.Readable() : m_stop; }

    std::string_view Read() override {
        size_t got = 0;
        if (m_port.Read(&m_byte, 1, got, &m_stop)) {
            m_input.ShowStatus(20, platform::Format("Errors=%d", ++m_errors));
            while (Pause(kBetweenTries) && !OpenPort()) {  // until the device is plugged in again
            }
        }
        return {&m_byte, got};
    }

    bool Write(std::string_view data) override {
        Guard guard(m_lock);
        return m_port.Write(data.data(), data.size(), &m_stop, 1000) == 0;
    }

    platform::Lock m_lock;  // for writing, and for opening the port
    platform::SerialPort m_port;
    char m_byte = 0;
    int m_errors = 0;
};

// Serves one client after another.
class PipeTransport : public StreamTransport {
public:
    using StreamTransport::StreamTransport;

private:
    bool Open() override {
        const bool isOpen = m_server.Create("\\\\.\\pipe\\" + m_settings.source, platform::PipeKind::Byte, 1) == 0;
        if (!isOpen) ReportNotOpened(kInputPipeNotOpened);
        return isOpen;
    }

    Event& Arrived() override { return m_client.IsOpen() ? m_client.Readable() : m_server.Connecting(); }

    std::string_view Read() override {
        size_t got = 0;
        if (!m_client.IsOpen())
            m_server.Accept(m_client, &m_stop, 0);
        else if (m_client.Read(m_bytes, sizeof m_bytes, got, &m_stop))
            m_client.Close();
        return {m_bytes, got};
    }

    bool Write(std::string_view data) override {
        return m_client.Write(data.data(), data.size(), &m_stop, kEndOfMessage) == 0;
    }

    platform::PipeServer m_server;
    platform::Pipe m_client;
    char m_bytes[512];
};

class DatagramTransport : public RtdTransport {
public:
    using RtdTransport::RtdTransport;

    bool Send(std::string_view data) override { return SendFrom(m_socket, data, {platform::kBroadcast, Port()}); }

private:
    static constexpr int kMostErrors = 500;                                   // one after another
    static constexpr int kPauseBeforeReply = 20;                              // so that senders have time to listen
    static constexpr int64_t kBetweenLooks = 60 * platform::kTicksPerSecond;  // at the addresses of this computer

    void Run() override {
        if (!Open()) return;
        Receiver receiver(Receiver::Datagrams, m_settings, m_handlers);
        for (int64_t nextLook = 0; m_errors <= kMostErrors;) {
            if (platform::Ticks() >= nextLook) {
                // Others have their copy of what is sent to everybody, and of nothing else.
                platform::OpenOwnSockets(m_socket.Port(), m_ownSockets);
                nextLook = platform::Ticks() + kBetweenLooks;
            }
            std::vector<Event*> events{&m_stop, &m_socket.Readable()};
            for (auto& [host, socket] : m_ownSockets) events.push_back(&socket.Readable());
            if (platform::WaitAnyUntil(events, nextLook) == 0 || !TakeDatagram(m_socket, receiver)) return;
            for (auto& [host, socket] : m_ownSockets)
                if (!TakeDatagram(socket, receiver)) return;
        }
    }

    // If there is one. False when it is time to end.
    bool TakeDatagram(platform::DatagramSocket& socket, Receiver& receiver) {
        char data[600];
        size_t size = 0;
        platform::DatagramAddress from;
        const platform::Error error = socket.Receive(data, sizeof data, size, from, &m_stop, 0);
        if (error == platform::kErrorTimeout || error == platform::kErrorMoreData) return true;
        m_errors = error ? m_errors + 1 : 0;
        if (error) {
            ReportError(error);
            return Pause(100);
        }
        if (size == 0) return true;
        receiver.Take({data, size}, [&](std::string_view reply) {
            if (Pause(kPauseBeforeReply)) SendFrom(socket, reply, from);
        });
        m_input.SignalChange();
        return true;
    }

    bool Open() {
        {
            Guard guard(m_lock);
            if (m_socket.Open(Port())) {
                ReportNotOpened(kInputSocketNotOpened);
                return false;
            }
        }
        if (m_settings.protocol == InputSettings::Framed) Send(BuildRtdReply(kRtdStarted, 0));
        return true;
    }

    bool SendFrom(platform::DatagramSocket& socket, std::string_view data, const platform::DatagramAddress& to) {
        Guard guard(m_lock);
        return socket.Send(data.data(), data.size(), to) == 0;
    }

    void ReportError(platform::Error error) {
        m_log.Report(platform::EventType::Error, kInputSocketFailed,
                     {m_settings.source, std::to_string(m_input.Index()), platform::Format("%08x", error)});
        m_input.ShowStatus(40, platform::Format("Error=%u  Count=%d   ", error, m_errors));
    }

    uint16_t Port() const { return static_cast<uint16_t>(platform::LeadingInt(m_settings.source)); }

    platform::Lock m_lock;  // for sending, and for opening the first socket
    platform::DatagramSocket m_socket;
    platform::OwnSockets m_ownSockets;
    int m_errors = 0;
};

}  // namespace

RtdTransport::RtdTransport(SignEventLog& log, CRtdInput& input, const InputSettings& settings,
                           const RtdHandlers& handlers)
    : m_log(log), m_input(input), m_settings(settings), m_handlers(handlers) {}

void RtdTransport::Start(const char* threadName) {
    m_thread = platform::Thread(threadName, [this, threadName] {
        Run();
        m_input.ShowStatus(20, platform::Format("Done %s ", threadName));
    });
}

void RtdTransport::Stop() {
    m_stop.Set();
    m_thread.Join();
}

void RtdTransport::ReportNotOpened(uint32_t event) {
    m_log.ReportStartError(event, {m_settings.source, std::to_string(m_input.Index())});
}

bool RtdTransport::Pause(int milliseconds) {
    return !m_stop.Wait(milliseconds);
}

std::unique_ptr<RtdTransport> StartTransport(SignEventLog& log, CRtdInput& input, const InputSettings& settings,
                                             const RtdHandlers& handlers) {
    std::unique_ptr<RtdTransport> transport;
    const char* threadName = "";
    switch (settings.sourceType) {
        case InputSettings::Serial:
            transport = std::make_unique<SerialTransport>(log, input, settings, handlers);
            threadName = "RTDComThread";
            break;
        case InputSettings::Ipx:
        case InputSettings::Udp:
            transport = std::make_unique<DatagramTransport>(log, input, settings, handlers);
            threadName = "RTDIpxThread";
            break;
        case InputSettings::File:
            transport = std::make_unique<FileTransport>(log, input, settings, handlers);
            threadName = "RTDFileThread";
            break;
        case InputSettings::Pipe:
            transport = std::make_unique<PipeTransport>(log, input, settings, handlers);
            threadName = "RTDPipeThread";
            break;
    }
    if (transport) transport->Start(threadName);
    return transport;
}

}  // namespace signservice
