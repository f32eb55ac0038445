// A line to equipment outside: a serial one, or the datagrams that everybody at a port hears. It opens itself again
// when its device was gone.
#pragma once

#include <atomic>
#include <cstdint>
#include <deque>
#include <string>
#include <string_view>

#include "libs/datafile/capture_file.h"
#include "platform/link/datagram.h"
#include "platform/link/serial.h"
#include "platform/time/event.h"
#include "platform/time/lock.h"
#include "platform/time/thread.h"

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

    // Returns at once, from any thread. What a slow line cannot take is lost: false.
    bool Write(std::string data);

    // In the legacy protocol of libs/equipment/rtd_protocol.h, with a count of the port's own.
    bool WriteStandardRecord(int32_t address, std::string_view data);

private:
    bool IsSerial() const { return m_settings.GetType() == CLxFileCRtdPort::kSerial; }

    void Read();
    bool Open();
    void ReadLine();       // until the device is gone, or it is time to end
    void ReadDatagrams();  // until it is time to end

    void WriteQueued();
    void Send(std::string_view data);

    void SetStatus(std::string status);

    const CLxFileCRtdPort m_settings;
    Consumer* const m_consumer;
    uint32_t m_lines = 0;  // that somebody wants to hear of
    platform::Event m_stop;

    mutable platform::Lock m_lock;  // for these four
    std::string m_status;
    std::deque<std::string> m_queue;
    size_t m_queued = 0;  // bytes, with those on their way
    int m_count = 1;      // of standard records

    platform::Event m_isQueued{platform::Event::Auto};

    platform::Lock m_lineLock;  // for opening the line, and for sending
    platform::SerialPort m_line;
    platform::DatagramSocket m_listener;
    platform::DatagramSocket m_sender;
    bool m_isOpen = false;  // the reader's own

    platform::Thread m_reader;
    platform::Thread m_writer;
};

}  // namespace captureservice
