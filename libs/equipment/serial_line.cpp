/*
 * Holds exchanges with a unit that repeats each command before it answers, and picks values out of
 * the settings it tells. Transact keeps the lock from emptying the buffers to the verdict: Write
 * sends byte by byte, Read collects the reply, and Judge turns it into an error code. Read also
 * asks Judge at line ends whether the answer is already there. The waits in between watch the stop
 * event, so setting it cuts an exchange short.
 */
#include "libs/equipment/serial_line.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/time/clock.h"

using platform::Error;
using platform::Guard;

namespace {

// In milliseconds.
constexpr int kPerByte = 5;
constexpr int kForByte = 250;  // until the line takes it

// Everybody else waits during an exchange, so callers cannot make it as long as they like.
constexpr size_t kLongestCommand = 500;
constexpr size_t kLongestReply = 1200;

constexpr struct {
    std::string_view text;
    platform::Error error;
} kComplaints[] = {{"OUT OF RANGE", kUnitOutOfRange},
                   {"SYNTAX ERROR", kUnitSyntaxError},
                   {"SIZE MISMATCH", kUnitSizeMismatch},
                   {"INVALID", kUnitInvalid},
                   {"TOO FEW PARAMETERS", kUnitTooFewParameters}};

int64_t EndOf(int milliseconds) {
    return platform::Ticks() + milliseconds * platform::kTicksPerMillisecond;
}

// Bytes before the echo are passed over. For the command "VB 50\r" and the reply "VB 50\r\nOK\r\n"
// the answer is "\nOK\r\n", which holds "OK" and gives 0. An empty `expected` is found in any
// answer, so the echo alone is then enough.
Error Judge(std::string_view reply, std::string_view command, std::string_view expected) {
    const size_t echo = reply.find(command);
    if (echo == reply.npos) return kUnitNoEcho;
    const std::string_view answer = reply.substr(echo + command.size());
    if (answer.find(expected) != answer.npos) return 0;
    for (const auto& complaint : kComplaints)
        if (answer.find(complaint.text) != answer.npos) return complaint.error;
    return kUnitAnswerUnknown;
}

}  // namespace

std::string LineSettings::Text() const {
    return platform::Format("baud=%d parity=%c data=%d stop=1", baudRate, parity.empty() ? 'N' : parity[0], dataBits);
}

std::string SerialFailure(std::string_view port, Error error) {
    const std::string name(port);
    if (error == platform::kErrorSharingViolation) return name + " is in use by another program.";
    if (error == platform::kErrorFileNotFound) return "This computer has no port " + name + ".";
    return name + ": " + platform::ErrorSentence(error);
}

Error VideoUnitPort::Open(std::string_view name, int baudRate, const VideoUnitPace& pace) {
    Guard guard(m_lock);
    m_pace = pace;
    if (Error error = m_port.Open(name, LineSettings{baudRate, "NONE"}.Text())) return error;
    m_port.PurgeInput();
    m_port.PurgeOutput();
    m_isOpen = true;
    return 0;
}

void VideoUnitPort::Close() {
    Guard guard(m_lock);
    m_isOpen = false;
    m_port.Close();
}

Error VideoUnitPort::Transact(std::string_view command, size_t room, std::string_view expected, std::string& reply) {
    reply.clear();
    if (command.size() > kLongestCommand) return platform::kErrorInvalidParameter;
    Guard guard(m_lock);
    if (!m_isOpen) {
        reply = kNoUnitReply.substr(0, room);
        return kUnitNotThere;
    }
    // Late bytes of an earlier exchange could otherwise pass for the echo or the answer of this
    // one.
    m_port.PurgeInput();
    m_port.PurgeOutput();
    if (!Write(command)) return kUnitNotWritten;
    // The pause below and the deadline in Read both grow with `room`, so the cap bounds them. With
    // 40 bytes of room and a command of 6 the pause is 40 + 5 * 6 = 70 ms.
    room = std::min(room, kLongestReply);
    const int longest = static_cast<int>(room) + kPerByte * static_cast<int>(command.size());
    if (m_pace.givesTimeFirst && !Pause(longest)) return kUnitNoEcho;
    reply = Read(command, room, expected);
    return Judge(reply, command, expected);
}

bool VideoUnitPort::Pause(int milliseconds) {
    return !m_stop.Wait(milliseconds);
}

// The unit loses bytes that follow each other at once.
bool VideoUnitPort::Write(std::string_view command) {
    // all_of ends at the first byte that fails or whose pause is cut short, so no later byte is
    // sent.
    return std::ranges::all_of(command, [&](char byte) {
        return m_port.Write(&byte, 1, &m_stop, kForByte + kPerByte) == 0 && Pause(kPerByte);
    });
}

// Until the line is quiet, or the last line of the answer is there.
std::string VideoUnitPort::Read(std::string_view command, size_t room, std::string_view expected) {
    // The limit for the whole reply, however steadily its bytes come: 250 + 5 * 40 = 450 ms with
    // the default patience and 40 bytes of room.
    const int64_t end = EndOf(m_pace.patience + kPerByte * static_cast<int>(room));
    std::string reply;
    while (reply.size() < room) {
        enum { Stop, Readable };
        platform::Event* const events[] = {&m_stop, &m_port.Readable()};
        const bool hasAnswer = reply.size() > command.size() + 1;  // behind the repeated command and its line feed
        const int quiet = hasAnswer ? m_pace.betweenBytes : m_pace.untilAnswer;
        // Before the first byte only `end` counts; after it each byte starts the quiet time anew,
        // though not beyond `end`.
        const int64_t until = reply.empty() ? end : std::min(end, EndOf(quiet));
        char byte;
        size_t got;
        if (platform::WaitAnyUntil(events, until) != Readable || m_port.Read(&byte, 1, got, &m_stop) != 0) break;
        reply += byte;
        // With nothing expected, Judge would accept the bare echo and cut off the answer, so
        // reading goes on until quiet or a full reply. Otherwise the line of the echo alone counts
        // as an unknown answer, and the loop continues.
        if (byte != '\n' || expected.empty()) continue;
        const Error result = Judge(reply, command, expected);
        if (result != kUnitNoEcho && result != kUnitAnswerUnknown) break;
    }
    return reply;
}

// The blank is part of the search, so "CD1" isn't found in "CD10 5". The result points into
// `settings` and is valid no longer than that text.
std::optional<std::string_view> FindItem(std::string_view settings, std::string_view item) {
    const size_t at = settings.find(std::string(item) + ' ');
    if (at == settings.npos) return std::nullopt;
    return settings.substr(at + item.size() + 1);
}

// "64 128\r\n" fills three numbers with 64, 128 and 0. The first word that doesn't begin like a
// number ends the reading and leaves zeros from there on.
void ReadNumbers(std::string_view text, std::span<int32_t> numbers) {
    std::ranges::fill(numbers, 0);
    for (int32_t& number : numbers) {
        text.remove_prefix(std::min(text.find_first_not_of(" \r\n"), text.size()));
        if (text.empty() || (text[0] != '-' && (text[0] < '0' || text[0] > '9'))) break;
        number = platform::LeadingInt(text);
        text.remove_prefix(std::min(text.find_first_of(" \r\n"), text.size()));
    }
}
