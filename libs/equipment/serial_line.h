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

enum VideoUnitError : uint32_t {
    kUnitNotWritten = 1,
    kUnitNoEcho = 2,
    kUnitAnswerUnknown = 3,
    kUnitNotThere = 4,  // no line is open
    kUnitOutOfRange = 16,
    kUnitSyntaxError = 17,
    kUnitSizeMismatch = 18,
    kUnitInvalid = 19,
    kUnitTooFewParameters = 20,
};

// The line to a video unit. A command is one line of text, which the unit repeats and then answers: "OK", or what is
// wrong with it.
class VideoUnitPort {
public:
    // Once the event is set, every exchange ends at once.
    explicit VideoUnitPort(platform::Event& stop) : m_stop(stop) {}

    // Some units take long to answer, so `patience` is how many milliseconds they have to begin.
    platform::Error Open(std::string_view name, int baudRate = 2400, int patience = 250);
    void Close();
    bool IsOpen() const { return m_isOpen; }
    bool IsThere() const { return m_port.IsThere(); }  // by the thread that opens and closes it

    // Takes its time: the unit is slow, and so is the line. `room` is how long the reply may be, with the repeated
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
    int m_patience = 0;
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
