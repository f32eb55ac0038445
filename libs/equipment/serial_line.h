// Serial lines to equipment: how they are set, and the video units that obey commands at their other end.
//
//     LineSettings settings{.baudRate = 4800, .parity = "NONE"};
//     port.Open("COM2", settings.Text());
//
//     VideoUnitPort unit(stop);
//     std::string reply;
//     if (unit.Open("COM5") == 0 && unit.Transact("VB 50\r", 22, "OK", reply) == 0) …
#pragma once

#include <array>
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "platform/base/error.h"
#include "platform/link/serial.h"
#include "platform/time/lock.h"

// As configurations store them.
struct LineSettings {
    int baudRate = 9600;
    std::string parity = "EVEN";  // only its first letter counts
    int dataBits = 8;

    std::string Text() const;  // as platform::SerialPort has it
};

// Why a line couldn't be opened, for people to read.
std::string SerialFailure(std::string_view port, platform::Error error);

// What a video unit answers, or fails to.
inline constexpr platform::Error kUnitNotWritten = 1;
inline constexpr platform::Error kUnitNoEcho = 2;
inline constexpr platform::Error kUnitAnswerUnknown = 3;
inline constexpr platform::Error kUnitNotThere = 4;  // no line is open
inline constexpr platform::Error kUnitOutOfRange = 16;
inline constexpr platform::Error kUnitSyntaxError = 17;
inline constexpr platform::Error kUnitSizeMismatch = 18;
inline constexpr platform::Error kUnitInvalid = 19;
inline constexpr platform::Error kUnitTooFewParameters = 20;

inline constexpr std::string_view kNoUnitReply = "Port not configured!\r\n";  // in the place of the unit's

// What an exchange with a video unit waits for, in milliseconds.
struct VideoUnitPace {
    int patience = 250;          // until it says something
    int untilAnswer = 1000;      // after it has repeated the command
    int betweenBytes = 1000;     // of the answer, which ends when the line is quiet for longer
    bool givesTimeFirst = true;  // as much as the longest answer takes, before anything is read
};

// The line to a video unit. A command is one line of text, which the unit repeats and then answers: "OK", or what is
// wrong with it.
class VideoUnitPort {
public:
    // Once the event is set, every exchange ends at once.
    explicit VideoUnitPort(platform::Event& stop) : m_stop(stop) {}

    platform::Error Open(std::string_view name, int baudRate = 2400, const VideoUnitPace& pace = {});
    void Close();
    bool IsOpen() const { return m_isOpen; }
    bool IsThere() const { return m_port.IsThere(); }  // by the thread that opens and closes it

    // Ends when the answer is complete or the line quiet. `room` is how long the reply may be, with the repeated
    // command at its front. Without `expected` every answer will do.
    platform::Error Transact(std::string_view command, size_t room, std::string_view expected, std::string& reply);

    // Whoever holds it sends several commands with none of others in between.
    platform::Lock& Lock() { return m_lock; }

private:
    bool Pause(int milliseconds);  // false when it is time to end
    bool Write(std::string_view command);
    std::string Read(std::string_view command, size_t room, std::string_view expected);

    platform::Event& m_stop;
    platform::Lock m_lock;
    platform::SerialPort m_port;
    VideoUnitPace m_pace;
    std::atomic<bool> m_isOpen = false;
};

// What follows the name of an item where a unit tells its settings: "64 128…" after "CS".
std::optional<std::string_view> FindItem(std::string_view settings, std::string_view item);

// As many numbers as a text begins with, and zeros for the rest.
void ReadNumbers(std::string_view text, std::span<int32_t> numbers);

template <size_t N>
std::optional<std::array<int32_t, N>> FindNumbers(std::string_view settings, std::string_view item) {
    const auto text = FindItem(settings, item);
    std::array<int32_t, N> numbers;
    if (text) ReadNumbers(*text, numbers);
    return text ? std::optional(numbers) : std::nullopt;
}
