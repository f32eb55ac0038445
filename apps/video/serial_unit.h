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
    // The unit has so many milliseconds to begin. Gives what keeps the line from being used, for the person to read;
    // nothing when it can be used.
    std::string Open(const std::string& port, int baudRate, int patience);

    // As VideoUnitPort has it, with room for a whole configuration. The answer comes without the repeated command. Work
    // that has been cancelled exchanges nothing any more.
    platform::Error Exchange(std::string_view command, std::string& answer, const platform::Progress* of = nullptr);

    void Interrupt();  // after Cancel: ends an exchange at once, and returns when it has ended
    void Close();

private:
    platform::Event m_stop;
    VideoUnitPort m_port{m_stop};
};

}  // namespace video
