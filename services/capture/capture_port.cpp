#include "services/capture/capture_port.h"

#include <algorithm>
#include <vector>

#include "libs/equipment/rtd_protocol.h"
#include "libs/equipment/serial_line.h"
#include "platform/base/text.h"

namespace captureservice {

using platform::Format;
using platform::Guard;

namespace {

constexpr int kBetweenTries = 1000;       // milliseconds until a line is opened again
constexpr int kLookAtLines = 10;          // milliseconds between two looks at the modem lines
constexpr size_t kMostQueued = 1 << 20;   // bytes that wait for a slow line
constexpr size_t kLongestDatagram = 545;  // of those that are sent
constexpr size_t kRoom = 65536;           // for any datagram

}  // namespace

CLxCRtdPort::CLxCRtdPort(const CLxFileCRtdPort& settings, platform::Priority priority, Consumer* consumer)
    : m_settings(settings), m_consumer(consumer) {
    const std::pair<int, uint32_t> lines[] = {{settings.GetCTSTrans(), platform::kLineCts},
                                              {settings.GetDSRTrans(), platform::kLineDsr},
                                              {settings.GetRLSDTrans(), platform::kLineRlsd},
                                              {settings.GetRINGTrans(), platform::kLineRing}};
    for (const auto& [transmission, line] : lines)
        if (consumer && transmission >= 0) m_lines |= line;
    if (settings.GetType() != CLxFileCRtdPort::kSerial && settings.GetType() != CLxFileCRtdPort::kIpxSocket) {
        SetStatus("Error: Read thread ended");
        return;
    }
    m_isOpen = Open();
    m_reader = platform::Thread(
        "capture input", [this] { Read(); }, platform::Thread::Running, priority);
    m_writer = platform::Thread(
        "capture output", [this] { WriteQueued(); }, platform::Thread::Running, priority);
}

CLxCRtdPort::~CLxCRtdPort() {
    m_stop.Set();
    if (m_reader.Exists()) m_reader.Join();
    if (m_writer.Exists()) m_writer.Join();
}

std::string CLxCRtdPort::GetStatus() const {
    Guard guard(m_lock);
    return m_status;
}

void CLxCRtdPort::SetStatus(std::string status) {
    Guard guard(m_lock);
    m_status = std::move(status);
}

// --- In

bool CLxCRtdPort::Open() {
    Guard guard(m_lineLock);
    const int port = m_settings.GetPort();
    if (IsSerial()) {
        const int baud = m_settings.GetBaud(), dataBits = m_settings.GetDatabits();
        const std::string& parity = m_settings.GetParity();
        const bool isOpen = m_line.Open(Format("COM%d", port), LineSettings{baud, parity, dataBits}.Text()) == 0;
        SetStatus(isOpen ? Format("COM%d,%d,%d,%s", port, baud, dataBits, parity.c_str())
                         : Format("Error: COM%d Failed to open", port));
        return isOpen;
    }
    // Records leave from a port of their own: whoever answers one then reaches this service and no other of the
    // computer, and it can tell its own from what others say. Without a consumer it must not listen, or it would keep
    // from others what is sent to this computer alone.
    const bool isOpen = m_sender.Open(0) == 0 && (!m_consumer || m_listener.Open(static_cast<uint16_t>(port)) == 0);
    SetStatus(Format(isOpen ? "IPX Socket %d" : "Error: IPX Socket %d failed to open", port));
    return isOpen;
}

void CLxCRtdPort::Read() {
    while (!m_stop.IsSet()) {
        if (m_isOpen && IsSerial()) ReadLine();
        if (m_isOpen && !IsSerial()) ReadDatagrams();
        if (m_stop.Wait(kBetweenTries)) return;
        m_isOpen = Open();
    }
}

void CLxCRtdPort::ReadLine() {
    std::vector<char> bytes(2048);
    for (;;) {
        if (platform::WaitAny({&m_stop, &m_line.Readable()}, m_lines ? kLookAtLines : platform::kForever) == 0) return;
        size_t got = 0;
        if (m_line.ReadArrived(bytes.data(), bytes.size(), got)) {
            SetStatus(Format("Error: COM%d Failed to open", m_settings.GetPort()));
            if (m_consumer) m_consumer->Interrupted();
            return;
        }
        if (m_consumer && got) m_consumer->Received({bytes.data(), got});
        uint32_t happened = 0;
        if (m_lines && m_line.WaitLines(m_lines, happened, nullptr, 0) == 0) m_consumer->LinesChanged(happened);
    }
}

void CLxCRtdPort::ReadDatagrams() {
    if (!m_consumer) {
        m_stop.Wait();
        return;
    }
    std::vector<char> bytes(kRoom);
    for (;;) {
        size_t got = 0;
        platform::DatagramAddress sender;
        switch (m_listener.Receive(bytes.data(), bytes.size(), got, sender, &m_stop)) {
            case 0:
                if (got && !m_sender.IsFromHere(sender)) m_consumer->Received({bytes.data(), got});
                break;
            case platform::kErrorOperationAborted:
                return;
            default:
                if (m_stop.Wait(kBetweenTries)) return;
        }
    }
}

// --- Out

bool CLxCRtdPort::Write(std::string data) {
    if (!m_writer.Exists()) return false;
    {
        Guard guard(m_lock);
        if (m_queued + data.size() > kMostQueued) return false;
        m_queued += data.size();
        m_queue.push_back(std::move(data));
    }
    m_isQueued.Set();
    return true;
}

bool CLxCRtdPort::WriteStandardRecord(int32_t address, std::string_view data) {
    LegacyMessage message{.text = data};
    message.frame = static_cast<uint32_t>(std::max(address, 0)) % 1000;
    Guard guard(m_lock);
    m_count = m_count % 9 + 1;
    return Write(BuildLegacyMessage(message, static_cast<uint32_t>(m_count)));
}

void CLxCRtdPort::WriteQueued() {
    while (platform::WaitAny({&m_stop, &m_isQueued}) != 0) {
        std::deque<std::string> queue;
        {
            Guard guard(m_lock);
            std::swap(queue, m_queue);
        }
        for (const std::string& data : queue) {
            Send(data);
            Guard guard(m_lock);
            m_queued -= data.size();
        }
    }
}

// What fails is lost, and the next one is tried anew.
void CLxCRtdPort::Send(std::string_view data) {
    Guard guard(m_lineLock);
    if (IsSerial()) {
        m_line.Write(data.data(), data.size(), &m_stop);
        return;
    }
    const platform::DatagramAddress everybody{platform::kBroadcast, static_cast<uint16_t>(m_settings.GetPort())};
    for (; !data.empty(); data.remove_prefix(std::min(data.size(), kLongestDatagram)))
        if (m_sender.Send(data.data(), std::min(data.size(), kLongestDatagram), everybody)) return;
}

}  // namespace captureservice
