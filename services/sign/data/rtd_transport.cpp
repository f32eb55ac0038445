#include "services/sign/data/rtd_transport.h"

#include "platform/base/text.h"
#include "platform/link/datagram.h"
#include "platform/link/pipe.h"
#include "platform/link/serial.h"
#include "platform/service/console.h"
#include "platform/time/lock.h"
#include "services/sign/data/rtd_file.h"
#include "services/sign/data/rtd_messages.h"
#include "services/sign/data/rtd_protocol.h"
#include "services/sign/events.h"
#include "services/sign/service_context.h"

namespace signservice {

using platform::Event;
using platform::Guard;

namespace {

constexpr int kEndOfMessage = 100;  // milliseconds without a byte

// Has messages done as their bytes arrive.
class Receiver {
public:
    Receiver(ServiceContext& service, CRtdInput& input, const RtdSettings& settings)
        : m_service(service),
          m_input(input),
          m_protocol(settings.protocol),
          m_legacy(settings.size),
          m_framed(settings.size) {}

    template <class Reply>
    void Take(std::string_view bytes, Reply reply) {
        for (char byte : bytes) {
            if (m_protocol == RtdSettings::Legacy) {
                const std::string_view message = m_legacy.AddLegacyByte(byte);
                if (!message.empty()) ProcessLegacyMessage(m_service, m_input, message);
            }
            if (m_protocol != RtdSettings::Framed) continue;
            int32_t result = m_framed.AddFramedByte(byte);
            if (result == kDone) result = ProcessFramedMessage(m_service, m_input, m_framed.Message());
            const int address = m_framed.ReplyAddress();
            if (result != kNoReply && address) reply(BuildRtdReply(result, address));
        }
    }

    // A message of the legacy protocol may end with nothing but a pause.
    int TimeToEnd() const { return m_legacy.IsInMessage() ? kEndOfMessage : platform::kForever; }
    void EndMessage() { ProcessLegacyMessage(m_service, m_input, m_legacy.EndMessage()); }

private:
    ServiceContext& m_service;
    CRtdInput& m_input;
    const int m_protocol;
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
        Receiver receiver(m_service, m_input, m_settings);
        for (;;) {
            switch (platform::WaitAny({&m_service.exit, &m_stop, &Arrived()}, receiver.TimeToEnd())) {
                case 0:
                case 1:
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
        {
            Guard guard(m_lock);
            const std::string line = LineSettings(m_settings.baudRate, m_settings.parity, m_settings.dataBits);
            if (m_port.Open(m_settings.source, line)) {
                ReportNotOpened(kInputPortNotOpened);
                return false;
            }
        }
        if (m_settings.protocol == RtdSettings::Framed) Write(BuildRtdReply(kStarted, 0));
        return true;
    }

    Event& Arrived() override { return m_port.Readable(); }

    std::string_view Read() override {
        size_t got = 0;
        if (m_port.Read(&m_byte, 1, got, &m_stop)) {
            ShowStatus(platform::Format("Errors=%d", ++m_errors));
            Pause(1000);  // the device is gone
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

    bool Send(std::string_view data) override {
        const auto port = static_cast<uint16_t>(platform::LeadingInt(m_settings.source));
        return SendTo(data, {platform::kBroadcast, port});
    }

private:
    static constexpr int kMostErrors = 500;       // one after another
    static constexpr int kPauseBeforeReply = 20;  // so that senders have time to listen

    void Run() override {
        if (!Open()) return;
        Receiver receiver(m_service, m_input, m_settings);
        char data[600];
        for (int errors = 0; errors <= kMostErrors;) {
            if (platform::WaitAny({&m_service.exit, &m_stop, &m_socket.Readable()}) < 2) return;
            size_t size = 0;
            platform::DatagramAddress from;
            const platform::Error error = m_socket.Receive(data, sizeof data, size, from, &m_stop, 0);
            if (error == platform::kErrorTimeout || error == platform::kErrorMoreData) continue;
            errors = error ? errors + 1 : 0;
            if (error) {
                ReportError(error, errors);
                if (!Pause(100)) return;
            } else if (size > 0) {
                receiver.Take({data, size}, [&](std::string_view reply) {
                    if (Pause(kPauseBeforeReply)) SendTo(reply, from);
                });
                m_input.SignalChange();
            }
        }
    }

    bool Open() {
        {
            Guard guard(m_lock);
            if (m_socket.Open(static_cast<uint16_t>(platform::LeadingInt(m_settings.source)))) {
                ReportNotOpened(kInputSocketNotOpened);
                return false;
            }
        }
        if (m_settings.protocol == RtdSettings::Framed) Send(BuildRtdReply(kStarted, 0));
        return true;
    }

    bool SendTo(std::string_view data, const platform::DatagramAddress& to) {
        Guard guard(m_lock);
        return m_socket.Send(data.data(), data.size(), to) == 0;
    }

    void ReportError(platform::Error error, int count) {
        m_service.Report(platform::EventType::Error, kInputSocketFailed,
                         {m_settings.source, std::to_string(m_input.Index()), platform::Format("%08x", error)});
        ShowStatus(platform::Format("Error=%u  Count=%d   ", error, count), 40);
    }

    platform::Lock m_lock;  // for sending, and for opening the socket
    platform::DatagramSocket m_socket;
};

}  // namespace

RtdTransport::RtdTransport(ServiceContext& service, CRtdInput& input, const RtdSettings& settings)
    : m_service(service), m_input(input), m_settings(settings) {}

void RtdTransport::Start(const char* threadName) {
    m_thread = platform::Thread(threadName, [this, threadName] {
        Run();
        ShowStatus(platform::Format("Done %s ", threadName));
    });
}

void RtdTransport::Stop() {
    m_stop.Set();
    m_thread.Join();
}

void RtdTransport::ReportNotOpened(uint32_t event) {
    m_service.ReportStartError(event, {m_settings.source, std::to_string(m_input.Index())});
}

bool RtdTransport::Pause(int milliseconds) {
    return platform::WaitAny({&m_service.exit, &m_stop}, milliseconds) == platform::kTimeout;
}

void RtdTransport::ShowStatus(std::string_view text, int column) {
    platform::ConsoleStatus(column, 25 + m_input.Index(), text);
}

std::unique_ptr<RtdTransport> StartTransport(ServiceContext& service, CRtdInput& input, const RtdSettings& settings) {
    std::unique_ptr<RtdTransport> transport;
    const char* threadName = "";
    switch (settings.sourceType) {
        case RtdSettings::Serial:
            transport = std::make_unique<SerialTransport>(service, input, settings);
            threadName = "RTDComThread";
            break;
        case RtdSettings::Ipx:
        case RtdSettings::Udp:
            transport = std::make_unique<DatagramTransport>(service, input, settings);
            threadName = "RTDIpxThread";
            break;
        case RtdSettings::File:
            transport = std::make_unique<FileTransport>(service, input, settings);
            threadName = "RTDFileThread";
            break;
        case RtdSettings::Pipe:
            transport = std::make_unique<PipeTransport>(service, input, settings);
            threadName = "RTDPipeThread";
            break;
    }
    if (transport) transport->Start(threadName);
    return transport;
}

std::string LineSettings(int baudRate, std::string_view parity, int dataBits) {
    return platform::Format("baud=%d parity=%c data=%d stop=1", baudRate, parity.empty() ? 'N' : parity[0], dataBits);
}

}  // namespace signservice
