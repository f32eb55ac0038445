// Serial lines by their stored names: "COM2", "\\.\COM2". The machine settings map each name to a device:
//
//     HARDWARE\DEVICEMAP\SERIALCOMM    /dev/ttyS1 = "COM2"
//
// An adapter at a USB socket is known by the socket, "/dev/serial/by-path/…", since its own name changes.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/error.h"
#include "platform/time/event.h"

namespace platform {

// The names of the lines of this machine, in the order of their numbers; others follow. Enters devices that have no
// name yet, and leaves out those that are not plugged in.
std::vector<std::string> SerialPorts();

// Limits of a read in milliseconds; 0 is none. A read ends when its buffer is full, when `betweenBytes` passed since
// the last byte, or when `total` + `perByte` for each byte asked for passed since its start.
struct SerialTimeouts {
    int betweenBytes = 0;
    int perByte = 0;
    int total = 0;
};

// What happened on the modem lines, as bits of a mask.
enum SerialLine : uint32_t {
    kLineCts = 0x8,
    kLineDsr = 0x10,
    kLineRlsd = 0x20,  // carrier
    kLineBreak = 0x40,
    kLineError = 0x80,  // framing, parity, overrun
    kLineRing = 0x100,
};

class SerialPort {
public:
    SerialPort();
    ~SerialPort();
    SerialPort(SerialPort&&) noexcept;
    SerialPort& operator=(SerialPort&&) noexcept;

    // `settings` as in "baud=9600 parity=E data=8 stop=1"; parity N, E, O, M or S. DTR and RTS are on, and nothing
    // controls the flow. 2 when no device has the name, 32 when somebody else has it open, 87 for settings that no
    // line has.
    Error Open(std::string_view name, std::string_view settings);
    void Close();
    bool IsOpen() const;
    bool IsThere() const;  // open, and its device has neither gone nor come back as another one

    // Ends by the time-outs with what came till then, perhaps nothing, and success. 995 when `stop` is set, 30 when the
    // device is gone.
    void SetTimeouts(const SerialTimeouts& timeouts);
    Error Read(void* data, size_t size, size_t& got, Event* stop);
    Error ReadArrived(void* data, size_t room, size_t& got);  // what there is, perhaps nothing; never waits
    Error Write(const void* data, size_t size, Event* stop, int milliseconds = kForever);  // 1460: some of it is lost

    // Drops what waits in the line's queues.
    void PurgeInput();
    void PurgeOutput();

    // For waits beside other events: set when there is something to read. Ask for it anew before each wait.
    Event& Readable();

    // Waits until something of `wanted` happens: 0 and what it was, or 995 when `stop` is set. A device without such
    // lines never has any.
    Error WaitLines(uint32_t wanted, uint32_t& happened, Event* stop, int milliseconds = kForever);

private:
    struct State;
    std::unique_ptr<State> m_state;
};

}  // namespace platform
