// A video unit, or the box that divides a picture, at a serial line of this computer. Windows give it to slow work and
// can interrupt that.
#pragma once

#include <string>
#include <string_view>

#include "libs/equipment/serial_line.h"
#include "platform/time/event.h"
#include "platform/window/progress.h"

namespace video {

class SerialUnit {
public:
    // What keeps the line from being used, for the person to read; empty when nothing does.
    std::string Open(const std::string& port, int baudRate, int patience);

    // As VideoUnitPort has it. The answer comes without the repeated command. Work that has been cancelled exchanges
    // nothing any more.
    platform::Error Exchange(std::string_view command, size_t room, std::string& answer,
                             const platform::Progress* of = nullptr);

    void Interrupt();  // after Cancel: ends an exchange at once, and returns when it has ended
    void Close();

private:
    platform::Event m_stop;
    VideoUnitPort m_port{m_stop};
};

}  // namespace video
