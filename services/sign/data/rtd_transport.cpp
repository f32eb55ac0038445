#include "services/sign/data/rtd_transport.h"

#include <algorithm>
#include <map>
#include <optional>

#include "libs/equipment/rtd_protocol.h"
#include "libs/equipment/serial_line.h"
#include "platform/base/text.h"
#include "platform/link/datagram_inbox.h"
#include "platform/link/device_keeper.h"
#include "platform/link/pipe.h"
#include "platform/link/serial.h"
#include "platform/time/blocking.h"
#include "platform/time/clock.h"
#include "platform/time/lock.h"
#include "services/sign/data/rtd_file.h"
#include "services/sign/data/rtd_input.h"
#include "services/sign/events.h"

namespace signservice {

using platform::Event;
using platform::Guard;
using platform::Ticks;

namespace {

constexpr int kEndOfMessage = 100;  // milliseconds without a byte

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
        m_lastByte = Ticks();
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

    // A message of the legacy protocol may end with nothing but a pause. Gives the moment at which it does.
    int64_t EndOfMessage() const {
        return m_legacy.IsInMessage() ? m_lastByte + kEndOfMessage * platform::kTicksPerMillisecond : platform::kNever;
    }
    void EndMessage() {
        if (Ticks() >= EndOfMessage()) m_handlers.legacy(m_legacy.EndMessage());
    }

private:
    const Source m_source;
    const int m_protocol;
    const RtdHandlers& m_handlers;
    LegacyParser m_legacy;
    FramedParser m_framed;
    int64_t m_lastByte = 0;
};

// What may be switched on after the service, go away and come back.
class DeviceTransport : public RtdTransport {
public:
    using RtdTransport::RtdTransport;

protected:
    virtual platform::Error Open() = 0;
    virtual bool IsThere() { return true; }
    virtual void Close() = 0;

    platform::DeviceKeeper m_device{
        {.open = [this] { return Open(); },
         .isThere = [this] { return IsThere(); },
         .close = [this] { Close(); },
         .tell =
             [this](platform::Error error) {
                 m_log.ReportDevice(NotOpened(), {m_settings.source, std::to_string(m_input.Index())}, error);
             }}};

private:
    virtual uint32_t NotOpened() const = 0;  // the event that tells of it
};

// Bytes that come one after another.
class StreamTransport : public DeviceTransport {
public:
    using DeviceTransport::DeviceTransport;

private:
    void Run() override {
        Receiver receiver(Receiver::Stream, m_settings, m_handlers);
        for (;;) {
            const int64_t look = m_device.Look();
            Event* const events[] = {&m_stop, m_device.IsOpen() ? &Arrived() : nullptr};
            switch (platform::WaitAnyUntil(events, std::min(look, receiver.EndOfMessage()))) {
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

    virtual Event& Arrived() = 0;
    virtual std::string_view Read() = 0;  // after Arrived; what there is, until the next call
    virtual bool Write(std::string_view data) = 0;
};

class SerialTransport : public StreamTransport {
public:
    using StreamTransport::StreamTransport;

    bool Send(std::string_view data) override { return Write(data); }

private:
    uint32_t NotOpened() const override { return kInputPortNotOpened; }

    platform::Error Open() override {
        {
            Guard guard(m_lock);
            const LineSettings line{m_settings.baudRate, m_settings.parity, m_settings.dataBits};
            if (platform::Error error = m_port.Open(m_settings.source, line.Text())) return error;
        }
        if (m_settings.protocol == InputSettings::Framed) Write(BuildRtdReply(kRtdStarted, 0));
        return 0;
    }
    bool IsThere() override { return m_port.IsThere(); }
    void Close() override {
        Guard guard(m_lock);
        m_port.Close();
    }

    Event& Arrived() override { return m_port.Readable(); }

    std::string_view Read() override {
        size_t got = 0;
        if (m_port.Read(&m_byte, 1, got, &m_stop)) {
            m_input.ShowStatus(20, platform::Format("Errors=%d", ++m_errors));
            m_device.Close();
        }
        return {&m_byte, got};
    }

    bool Write(std::string_view data) override {
        Guard guard(m_lock);
        return m_port.Write(data.data(), data.size(), &m_stop, 1000) == 0;
    }

    platform::Lock m_lock;  // for writing, and for opening and closing the port
    platform::SerialPort m_port;
    char m_byte = 0;
    int m_errors = 0;
};

// Serves one client after another.
class PipeTransport : public StreamTransport {
public:
    using StreamTransport::StreamTransport;

private:
    uint32_t NotOpened() const override { return kInputPipeNotOpened; }

    platform::Error Open() override {
        return m_server.Create("\\\\.\\pipe\\" + m_settings.source, platform::PipeKind::Byte, 1);
    }
    void Close() override { m_server.Close(); }

    Event& Arrived() override { return m_client.IsOpen() ? m_client.Readable() : m_server.Connecting(); }

    std::string_view Read() override {
        size_t got = 0;
        if (!m_client.IsOpen())
            std::ignore = m_server.Accept(m_client, &m_stop, 0);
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

class DatagramTransport : public DeviceTransport {
public:
    using DeviceTransport::DeviceTransport;

    bool Send(std::string_view data) override {
        Guard guard(m_lock);
        m_lastSent = data;
        return m_inbox.Send(data, {platform::kBroadcast, m_inbox.Port()}) == 0;
    }

private:
    static constexpr size_t kLongest = 600;
    static constexpr int64_t kBeforeReply = 20 * platform::kTicksPerMillisecond;  // so that senders have time to listen

    struct Reply {
        std::string data;
        platform::DatagramAddress to;
        uint32_t from;
    };

    uint32_t NotOpened() const override { return kInputSocketNotOpened; }

    // Others have their copy of what is sent to everybody, and of nothing else.
    platform::Error Open() override {
        {
            Guard guard(m_lock);
            const auto port = static_cast<uint16_t>(platform::LeadingInt(m_settings.source));
            if (platform::Error error = m_inbox.Open(port, platform::DatagramInbox::Hears::All)) return error;
        }
        if (m_settings.protocol == InputSettings::Framed) Send(BuildRtdReply(kRtdStarted, 0));
        return 0;
    }
    void Close() override {
        Guard guard(m_lock);
        m_inbox.Close();
    }

    void Run() override {
        Receiver receiver(Receiver::Datagrams, m_settings, m_handlers);
        for (int errors = 0;;) {  // since the last datagram
            const int64_t look = m_device.Look();
            Event* const events[] = {&m_stop, m_device.IsOpen() ? &m_inbox.Arrived() : nullptr};
            const int64_t nextReply = m_replies.empty() ? platform::kNever : m_replies.begin()->first;
            if (platform::WaitAnyUntil(events, std::min({look, nextReply, receiver.EndOfMessage()})) == 0) return;
            SendReplies();
            const std::optional<platform::Datagram> datagram = m_inbox.Take();
            if (!datagram) {
                receiver.EndMessage();
                continue;
            }
            errors = datagram->error ? errors + 1 : 0;
            if (datagram->error)
                ReportError(datagram->error, errors);
            else if (!datagram->data.empty() && datagram->data.size() <= kLongest)
                TakeDatagram(*datagram, receiver);
        }
    }

    void TakeDatagram(const platform::Datagram& datagram, Receiver& receiver) {
        int64_t due = Ticks();
        receiver.Take(datagram.data, [&](std::string_view reply) {
            m_replies.emplace(due += kBeforeReply, Reply{std::string(reply), datagram.from, datagram.to});
        });
        // What goes to everybody comes back here, too, and is not the answer that a script waits for.
        Guard guard(m_lock);
        if (datagram.data != m_lastSent) m_input.SignalChange();
    }

    void SendReplies() {
        for (; !m_replies.empty() && m_replies.begin()->first <= Ticks(); m_replies.erase(m_replies.begin())) {
            const Reply& reply = m_replies.begin()->second;
            std::ignore = m_inbox.Send(reply.data, reply.to, reply.from);  // who lost it asks again
        }
    }

    void ReportError(platform::Error error, int count) {
        if (count == 1)
            m_log.Report(
                platform::EventType::Error, kInputSocketFailed,
                {m_settings.source, std::to_string(m_input.Index()), platform::Format("%08x", uint32_t{error})});
        m_input.ShowStatus(40, platform::Format("Error=%u  Count=%d   ", uint32_t{error}, count));
    }

    platform::Lock m_lock;  // for opening, closing, and sending by other threads
    platform::DatagramInbox m_inbox;
    std::string m_lastSent;
    std::multimap<int64_t, Reply> m_replies;  // by the moment at which they are due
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
