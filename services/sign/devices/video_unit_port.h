// The line to a video unit. A command is one line of text, which the unit repeats and then answers: "OK", or what is
// wrong with it.
#pragma once

#include <atomic>
#include <cstddef>
#include <string>
#include <string_view>

#include "platform/base/error.h"
#include "platform/link/serial.h"
#include "platform/time/lock.h"

namespace signservice {

class CSign;

enum VideoUnitError : platform::Error {
    kCommandNotWritten = 1,
    kNoEcho = 2,
    kAnswerUnknown = 3,
    kNoVideoUnit = 4,
    kOutOfRange = 16,
    kSyntaxError = 17,
    kSizeMismatch = 18,
    kInvalid = 19,
    kTooFewParameters = 20,
};

// Enough for the unit's answer to a setting, after the repeated command.
inline constexpr size_t kAnswerRoom = 32;

class VideoUnitPort {
public:
    explicit VideoUnitPort(CSign& sign) : m_sign(sign) {}

    platform::Error Open(std::string_view name);
    void Close();
    bool IsOpen() const { return m_isOpen; }

    // Takes its time: the unit is slow, and so is the line. `room` is how long the reply may be, with the repeated
    // command at its front. Without `expected` every answer will do. Ends at once when the sign does.
    platform::Error Transact(std::string_view command, size_t room, std::string_view expected, std::string& reply);

    // Whoever holds it sends several commands with none of others in between.
    platform::Lock& Lock() { return m_lock; }

private:
    bool Write(std::string_view command);
    std::string Read(std::string_view command, size_t room, std::string_view expected);

    CSign& m_sign;
    platform::Lock m_lock;
    platform::SerialPort m_port;
    std::atomic<bool> m_isOpen = false;
};

}  // namespace signservice
