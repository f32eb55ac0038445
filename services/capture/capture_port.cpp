/*
 * Runs one port of a capture file, a serial line or a datagram socket, for reading and writing. A
 * reader thread waits for data, for the next look at the device or for the stop, and hands what
 * came to the consumer. Records to send are queued in m_orders, so callers do not wait for a slow
 * line. Opening, closing and sending share m_lineLock, so that no record meets a port that is just
 * changing.
 */
#include "services/capture/capture_port.h"

#include <algorithm>
#include <array>

#include "libs/equipment/rtd_protocol.h"
#include "libs/equipment/serial_line.h"
#include "platform/base/text.h"
#include "platform/time/blocking.h"
#include "services/capture/events.h"

namespace captureservice {

using platform::Format;
using platform::Guard;

namespace {

constexpr int kLookAtLines = 10;          // milliseconds between two looks at the modem lines
constexpr size_t kMostRecords = 100;      // that wait for a slow line
constexpr size_t kLongestDatagram = 545;  // of those that are sent

}  // namespace

CLxCRtdPort::CLxCRtdPort(const CLxFileCRtdPort& settings, platform::Priority priority, Consumer* consumer)
    : m_settings(settings), m_consumer(consumer), m_orders("capture output", priority, kMostRecords) {
    const std::pair<int, uint32_t> lines[] = {{settings.GetCTSTrans(), platform::kLineCts},
                                              {settings.GetDSRTrans(), platform::kLineDsr},
                                              {settings.GetRLSDTrans(), platform::kLineRlsd},
                                              {settings.GetRINGTrans(), platform::kLineRing}};
    // Only lines with a transmission of 0 or higher are watched, and only for a consumer. ReadLine
    // relies on this: if m_lines is not 0, there is a consumer.
    for (const auto& [transmission, line] : lines)
        if (consumer && transmission >= 0) m_lines |= line;
    // Without a known type there is no reader thread, hence the check for one in the destructor.
    if (settings.GetType() != CLxFileCRtdPort::kSerial && settings.GetType() != CLxFileCRtdPort::kIpxSocket) {
        SetStatus("Error: Read thread ended");
        return;
    }
    // The first look is over before the reader starts, so the two never look at the same time.
    m_device.Look();
    m_reader = platform::Thread(
        "capture input", [this] { Read(); }, platform::Thread::Running, priority);
}

CLxCRtdPort::~CLxCRtdPort() {
    // The stop ends the reader's wait and is also given to m_line.Write. The reader must be gone
    // before the members it uses.
    m_stop.Set();
    if (m_reader.Exists()) m_reader.Join();
}

std::string CLxCRtdPort::GetStatus() const {
    return *m_status.Hold();
}

void CLxCRtdPort::SetStatus(std::string status) {
    *m_status.Hold() = std::move(status);
}

// --- In

platform::Error CLxCRtdPort::Open() {
    Guard guard(m_lineLock);
    const int port = m_settings.GetPort();
    if (IsSerial()) {
        const int baud = m_settings.GetBaud(), dataBits = m_settings.GetDatabits();
        const std::string& parity = m_settings.GetParity();
        const platform::Error error = m_line.Open(Format("COM%d", port), LineSettings{baud, parity, dataBits}.Text());
        SetStatus(error ? Format("Error: COM%d Failed to open", port)
                        : Format("COM%d,%d,%d,%s", port, baud, dataBits, parity.c_str()));
        return error;
    }
    // Records leave from a port of their own: whoever answers one then reaches this service and no other of the
    // computer, and it can tell its own from what others say. Without a consumer it must not listen, or it would keep
    // from others what is sent to this computer alone.
    platform::Error error = m_sender.Open(0);
    if (!error && m_consumer) error = m_inbox.Open(static_cast<uint16_t>(port), platform::DatagramInbox::Hears::Port);
    SetStatus(Format(error ? "Error: IPX Socket %d failed to open" : "IPX Socket %d", port));
    return error;
}

void CLxCRtdPort::Close() {
    {
        // The lock ends with this block, so the consumer is not called while it is held.
        Guard guard(m_lineLock);
        m_line.Close();
    }
    SetStatus(Format("Error: COM%d Failed to open", m_settings.GetPort()));
    // Lets the consumer drop a transmission that was cut off, so that it is not joined to what
    // comes after the port is back.
    if (m_consumer) m_consumer->Interrupted();
}

void CLxCRtdPort::Tell(platform::Error error) const {
    const std::string name = Format(IsSerial() ? "port \"COM%d\"" : "IPX or IP socket \"%d\"", m_settings.GetPort());
    ReportCapture(error ? platform::EventType::Error : platform::EventType::Information,
                  "The " + name + (error ? " failed to open." : " is open now."));
}

void CLxCRtdPort::Read() {
    for (;;) {
        int64_t until = m_device.Look();
        platform::Event* arrived = nullptr;
        if (m_device.IsOpen() && IsSerial()) arrived = &m_line.Readable();
        if (m_device.IsOpen() && !IsSerial()) arrived = &m_inbox.Arrived();
        // Changes of the modem lines do not set the arrival event, so the wait is cut to 10 ms and
        // they are looked at each time it runs out.
        if (m_device.IsOpen() && m_lines) until = std::min(until, platform::After(kLookAtLines));
        // The stop is first, so 0 means the end. While the device is closed arrived is null, and
        // only the stop or the time ends the wait.
        if (platform::WaitAnyUntil(std::array{&m_stop, arrived}, until) == 0) return;
        if (!m_device.IsOpen()) continue;
        IsSerial() ? ReadLine() : ReadDatagrams();
    }
}

void CLxCRtdPort::ReadLine() {
    size_t got = 0;
    if (m_line.ReadArrived(m_bytes.data(), m_bytes.size(), got)) return m_device.Close();
    // Without a consumer the bytes are still read, but dropped.
    if (m_consumer && got) m_consumer->Received({m_bytes.data(), got});
    uint32_t happened = 0;
    if (m_lines && m_line.WaitLines(m_lines, happened, nullptr, 0) == 0) m_consumer->LinesChanged(happened);
}

void CLxCRtdPort::ReadDatagrams() {
    // Takes all that wait, not just one. The inbox is opened only for a consumer, so none is
    // missing here.
    while (const auto datagram = m_inbox.Take())
        if (!datagram->data.empty() && !m_sender.IsFromHere(datagram->from)) m_consumer->Received(datagram->data);
}

// --- Out

void CLxCRtdPort::Write(std::string data) {
    m_orders.Add([this, data = std::move(data)] { Send(data); });
}

void CLxCRtdPort::WriteStandardRecord(int32_t address, std::string_view data) {
    // Negative addresses become 0 and higher ones keep their last three digits: 1234 gives 234.
    const uint32_t frame = static_cast<uint32_t>(std::max(address, 0)) % 1000;
    m_orders.Add([=, this, data = std::string(data)] {
        // Runs from 1 to 9 and then starts at 1 again. It is counted when the order is carried
        // out, so the numbers follow the order of sending.
        m_count = m_count % 9 + 1;
        Send(BuildLegacyMessage({.frame = frame, .text = data}, m_count));
    });
}

// What fails is lost, and the next one is tried anew.
void CLxCRtdPort::Send(std::string_view data) {
    Guard guard(m_lineLock);
    if (IsSerial()) {
        std::ignore = m_line.Write(data.data(), data.size(), &m_stop);
        return;
    }
    const platform::DatagramAddress everybody{platform::kBroadcast, static_cast<uint16_t>(m_settings.GetPort())};
    // 1200 bytes go out as 545, 545 and 110. If one piece fails, the rest is not sent.
    for (; !data.empty(); data.remove_prefix(std::min(data.size(), kLongestDatagram)))
        if (m_sender.Send(data.data(), std::min(data.size(), kLongestDatagram), everybody)) return;
}

}  // namespace captureservice
