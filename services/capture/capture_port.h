// A line to equipment outside: a serial one, or the datagrams that everybody at a port hears. It may be plugged in
// later, and again.
#pragma once

#include <atomic>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "libs/datafile/capture_file.h"
#include "platform/link/datagram.h"
#include "platform/link/datagram_inbox.h"
#include "platform/link/device_keeper.h"
#include "platform/link/serial.h"
#include "platform/time/event.h"
#include "platform/time/guarded.h"
#include "platform/time/lock.h"
#include "platform/time/thread.h"
#include "services/capture/orders.h"

namespace captureservice {

class CLxCRtdPort {
public:
    // Hears what comes in, in a thread of the port's.
    class Consumer {
    public:
        virtual void Received(std::string_view bytes) = 0;
        virtual void LinesChanged(uint32_t lines) = 0;  // bits of platform::SerialLine
        virtual void Interrupted() = 0;                 // what comes next does not follow what came before

    protected:
        ~Consumer() = default;
    };

    // The consumer outlives the port. Without one it only sends.
    CLxCRtdPort(const CLxFileCRtdPort& settings, platform::Priority priority, Consumer* consumer = nullptr);
    ~CLxCRtdPort();
    CLxCRtdPort(const CLxCRtdPort&) = delete;
    CLxCRtdPort& operator=(const CLxCRtdPort&) = delete;

    std::string GetStatus() const;  // "COM1,9600,8,N"

    // Returns at once, from any thread. What a slow line cannot take is lost.
    void Write(std::string data);

    // In the legacy protocol of libs/equipment/rtd_protocol.h, with a count of the port's own.
    void WriteStandardRecord(int32_t address, std::string_view data);

private:
    bool IsSerial() const { return m_settings.GetType() == CLxFileCRtdPort::kSerial; }

    void Read();
    platform::Error Open();
    void Close();
    void Tell(platform::Error error) const;
    void ReadLine();
    void ReadDatagrams();

    void Send(std::string_view data);

    void SetStatus(std::string status);

    const CLxFileCRtdPort m_settings;
    Consumer* const m_consumer;
    uint32_t m_lines = 0;  // that somebody wants to hear of
    platform::Event m_stop;

    platform::Guarded<std::string> m_status;

    platform::Lock m_lineLock;  // for opening and closing the line, and for sending
    platform::SerialPort m_line;
    platform::DatagramInbox m_inbox;
    platform::DatagramSocket m_sender;
    std::vector<char> m_bytes = std::vector<char>(2048);
    platform::DeviceKeeper m_device{{.open = [this] { return Open(); },
                                     .isThere = [this] { return !IsSerial() || m_line.IsThere(); },
                                     .close = [this] { Close(); },
                                     .tell = [this](platform::Error error) { Tell(error); }}};

    platform::Thread m_reader;
    uint32_t m_count = 1;  // of standard records that were sent
    Orders m_orders;
};

}  // namespace captureservice
