#include "apps/rtdtest/test_sender.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "libs/equipment/serial_line.h"
#include "libs/signclient/signclient.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/link/datagram.h"
#include "platform/link/pipe.h"
#include "platform/link/serial.h"
#include "platform/time/blocking.h"

namespace rtdtest {

using platform::Error;
using platform::Event;
using platform::Format;

namespace {

constexpr size_t kLongestAnswer = 600;
constexpr int kReplyTime = 500;  // milliseconds in which what comes is a reply

}  // namespace

class RtdSender::Way {
public:
    virtual ~Way() = default;

    // The next message tries again when it fails.
    virtual Error Open() { return 0; }

    // Gives what a person is to read about it.
    virtual std::string Send(const Order& order) {
        const std::string message = m_builder.BuildMessage(order.type, order.settings, order.values);
        return !message.empty() && Write(message) ? message : std::string();
    }

    virtual std::vector<Event*> Arrivals() { return {}; }
    virtual std::string Read(size_t /*arrival*/) { return {}; }  // empty for nothing, also at the end of the line

protected:
    virtual bool Write(const std::string& /*message*/) { return false; }

private:
    MessageBuilder m_builder;
};

namespace {

class SerialWay : public RtdSender::Way {
public:
    SerialWay(const TestSettings& settings, Event& stop) : m_settings(settings), m_stop(stop) {}

    Error Open() override {
        if (m_port.IsOpen()) return 0;
        const LineSettings line{platform::LeadingInt(m_settings.baudRate), m_settings.parity,
                                platform::LeadingInt(m_settings.dataBits)};
        if (const Error error = m_port.Open(m_settings.source, line.Text())) return error;
        m_port.SetTimeouts({.betweenBytes = 20, .total = 250});
        return 0;
    }
    std::vector<Event*> Arrivals() override {
        return m_port.IsOpen() ? std::vector<Event*>{&m_port.Readable()} : std::vector<Event*>();
    }
    std::string Read(size_t) override {
        char bytes[kLongestAnswer];
        size_t got = 0;
        if (m_port.Read(bytes, sizeof bytes, got, &m_stop)) m_port.Close();
        return {bytes, got};
    }

private:
    bool Write(const std::string& message) override {
        return m_port.Write(message.data(), message.size(), &m_stop, 5000) == 0;
    }

    const TestSettings& m_settings;
    Event& m_stop;
    platform::SerialPort m_port;
};

class PipeWay : public RtdSender::Way {
public:
    PipeWay(const TestSettings& settings, Event& stop)
        : m_name(settings.source.starts_with('\\') ? settings.source : "\\\\.\\pipe\\" + settings.source),
          m_stop(stop) {}

    // Others may be about to leave the pipe.
    Error Open() override {
        if (m_pipe.IsOpen()) return 0;
        Error error = 0;
        for (const int64_t until = platform::After(5000);;) {
            error = m_pipe.Open(m_name);
            if (error != platform::kErrorPipeBusy || platform::Ticks() >= until || m_stop.Wait(10)) return error;
        }
    }
    std::vector<Event*> Arrivals() override {
        return m_pipe.IsOpen() ? std::vector<Event*>{&m_pipe.Readable()} : std::vector<Event*>();
    }
    std::string Read(size_t) override {
        char bytes[kLongestAnswer];
        size_t got = 0;
        if (m_pipe.Read(bytes, sizeof bytes, got, &m_stop, 0)) m_pipe.Close();
        return {bytes, got};
    }

private:
    bool Write(const std::string& message) override {
        if (m_pipe.Write(message.data(), message.size(), &m_stop, 5000) == 0) return true;
        m_pipe.Close();
        return false;
    }

    const std::string m_name;
    Event& m_stop;
    platform::Pipe m_pipe;
};

// Messages leave from a port of their own, so that replies come back to this program and to no other that listens at
// the common port. There it hears what is sent to everybody, unless another program has the port for itself.
class DatagramWay : public RtdSender::Way {
public:
    explicit DatagramWay(const TestSettings& settings)
        : m_to{settings.sourceType == kIpSocket ? settings.address : platform::kBroadcast,
               static_cast<uint16_t>(platform::LeadingInt(settings.source))} {}

    Error Open() override {
        if (!m_listener.IsOpen()) std::ignore = m_listener.Open(m_to.port, platform::kBroadcast);
        return m_sender.IsOpen() ? Error(0) : m_sender.Open(0);
    }
    std::vector<Event*> Arrivals() override {
        std::vector<Event*> arrivals;
        if (m_sender.IsOpen()) arrivals.push_back(&m_sender.Readable());
        if (m_sender.IsOpen() && m_listener.IsOpen()) arrivals.push_back(&m_listener.Readable());
        return arrivals;
    }
    std::string Read(size_t arrival) override {
        char bytes[kLongestAnswer];
        size_t got = 0;
        platform::DatagramAddress from;
        platform::DatagramSocket& socket = arrival == 0 ? m_sender : m_listener;
        if (socket.Receive(bytes, sizeof bytes, got, from, nullptr, 0) || m_sender.IsFromHere(from)) return {};
        return from.HostText() + "   " + std::string(bytes, got);
    }

private:
    bool Write(const std::string& message) override { return m_sender.Send(message.data(), message.size(), m_to) == 0; }

    const platform::DatagramAddress m_to;
    platform::DatagramSocket m_sender;
    platform::DatagramSocket m_listener;
};

// A file that a sign service watches. It exists already, and has live data alone.
class FileWay : public RtdSender::Way {
public:
    explicit FileWay(const TestSettings& settings) : m_path(settings.source) {}

    // Anew for each message, as the file may be another one by then.
    Error Open() override { return m_file.Open(m_path, platform::Access::ReadWrite, platform::Share::ReadWrite); }
    std::string Send(const Order& order) override {
        if (order.type != kRtdWriteData) return {};
        const RtdText text = BuildRtdText(order.settings);
        const bool isWritten = m_file.Seek(text.offset) == 0 && m_file.Write(text.bytes.data(), text.bytes.size()) == 0;
        m_file.Close();
        return isWritten ? text.bytes : std::string();
    }

private:
    const std::string m_path;
    platform::File m_file;
};

// Calls to the service itself, without an input's line.
class CallWay : public RtdSender::Way {
public:
    explicit CallWay(const TestSettings& settings) {
        const bool isHere = settings.source.empty() || platform::EqualNoCase(settings.source, "Local");
        m_service.Bind(isHere ? "." : settings.source, signclient::kSignService);
    }

    Error Open() override { return signclient::lxssPing(m_service); }
    std::string Send(const Order& order) override;

private:
    platform::Binding m_service;
};

std::string CallWay::Send(const Order& order) {
    using namespace signclient;
    const auto& [type, settings, values, isQuiet] = order;
    const std::string& sign = settings.sign;
    const int32_t input = platform::LeadingInt(settings.input) - 1;
    const auto offset = static_cast<int32_t>(settings.offset);
    const auto told = [](platform::Error error, std::string text) {
        return error ? text + Format("   Error %u", uint32_t{error}) : text;
    };
    switch (type) {
        case kRtdBlankSign:
            return told(lxssBlankSign(m_service, sign), "Blank Sign=" + sign);
        case kRtdDimSign:
            return told(lxssSetDimming(m_service, sign, values.dimming, 0),
                        Format("Sign=%s Dimming=%d", sign.c_str(), values.dimming));
        case kRtdSelectFrame:
            return told(lxssSelectFrame(m_service, sign, values.frame),
                        Format("Sign=%s Frame=%d", sign.c_str(), values.frame));
        case kRtdWriteData: {
            if (settings.target == 1) return {};
            const RtdText text = BuildRtdText(settings);
            return told(lxssSetRealTimeDataEx(m_service, input, text.bytes, static_cast<int32_t>(text.offset), 0),
                        text.bytes);
        }
        case kRtdEndSchedule:
            return told(lxssEndSchedule(m_service, sign), "End Schedule Sign=" + sign);
        case kRtdBlankRanges: {
            platform::Error error = 0;
            for (const RtdRange& range : values.ranges)
                if (range.length)
                    error = std::max<uint32_t>(
                        error, lxssBlankRealTimeData(m_service, input, static_cast<int32_t>(range.length),
                                                     static_cast<int32_t>(range.offset), values.blankTarget));
            return told(error, "Blank RTD buffers");
        }
        case kRtdWriteFields: {
            constexpr int32_t kFieldWidth = 40;
            const auto first = [](const std::string& text) { return text.empty() ? '\0' : text[0]; };
            return told(
                lxssSetTSDRealTimeData(m_service, input, settings.text, offset, settings.target, settings.signals,
                                       first(settings.leftSeparator), first(settings.rightSeparator), kFieldWidth),
                settings.text);
        }
        default:
            return {};
    }
}

std::string WhyNot(const TestSettings& settings, Error error) {
    if (settings.sourceType == kComPort) return SerialFailure(settings.source, error);
    return settings.source + ": " + platform::ErrorSentence(error);
}

std::unique_ptr<RtdSender::Way> MakeWay(const TestSettings& settings, Event& stop) {
    switch (settings.sourceType) {
        case kComPort:
            return std::make_unique<SerialWay>(settings, stop);
        case kNamedPipe:
            return std::make_unique<PipeWay>(settings, stop);
        case kIpxSocket:
        case kIpSocket:
            return std::make_unique<DatagramWay>(settings);
        case kFile:
            return std::make_unique<FileWay>(settings);
        case kApi:
            return std::make_unique<CallWay>(settings);
        default:
            return std::make_unique<RtdSender::Way>();
    }
}

}  // namespace

RtdSender::RtdSender(const TestSettings& settings, Report report)
    : m_settings(settings), m_report(std::move(report)), m_thread("rtd sender", [this] { Run(); }) {}

RtdSender::~RtdSender() {
    m_stop.Set();
}

void RtdSender::Send(Order order) {
    {
        platform::Guard guard(m_lock);
        m_order = std::move(order);
    }
    m_hasOrder.Set();
}

void RtdSender::Run() {
    const std::unique_ptr<Way> way = MakeWay(m_settings, m_stop);
    Error failure = 0;
    const auto open = [&](bool isQuiet) {
        const Error former = std::exchange(failure, way->Open());
        if (failure && !(isQuiet && failure == former)) m_report(Failure, WhyNot(m_settings, failure));
        return failure == 0;
    };
    open(true);
    int64_t repliesEnd = 0;
    for (bool isQuiet = false;;) {
        std::vector<Event*> events = way->Arrivals();
        events.insert(events.begin(), {&m_stop, &m_hasOrder});
        const int what = platform::WaitAny(events);
        if (what == 0) return;
        if (what > 1) {
            std::string text = way->Read(static_cast<size_t>(what) - 2);
            const bool isReply = what == 2 && platform::Ticks() < repliesEnd;  // what all can hear is none
            if (!text.empty() && !(isReply && isQuiet)) m_report(isReply ? Reply : Received, std::move(text));
            continue;
        }
        std::optional<Order> order;
        {
            platform::Guard guard(m_lock);
            order.swap(m_order);
        }
        if (!order || !open(order->isQuiet)) continue;
        const std::string text = way->Send(*order);
        isQuiet = order->isQuiet;
        if (order->settings.isEnhanced && order->settings.asksForReply)
            repliesEnd = platform::Ticks() + kReplyTime * platform::kTicksPerMillisecond;
        if (!text.empty() && !isQuiet) m_report(Sent, text);
    }
}

}  // namespace rtdtest
