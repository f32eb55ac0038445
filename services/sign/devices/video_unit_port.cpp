/*
 * Exchanges one command at a time with a video unit on a serial line and turns the reply into an
 * error code. Transact clears the line, writes the command byte by byte, pauses, reads and lets
 * Judge decide. Open, Close and Transact share one lock, so the port cannot be closed in the
 * middle of an exchange.
 */
#include "services/sign/devices/video_unit_port.h"

#include <algorithm>

#include "services/sign/service_context.h"
#include "services/sign/sign.h"

namespace signservice {

using platform::Error;
using platform::Guard;

namespace {

// At 2400 baud a byte of ten bits, with its start and stop bit, takes about 4.2 ms. kPerByte
// rounds that up and has to follow any change of the rate.
constexpr const char* kSettings = "baud=2400 parity=N data=8 stop=1";
constexpr const char* kNoUnitReply = "Port not configured!\r\n";

// In milliseconds.
constexpr int kPerByte = 5;
constexpr int kForReply = 250;
constexpr int kBetweenBytes = 1000;

// Everybody else waits during an exchange, so callers cannot make it as long as they like.
constexpr size_t kLongestCommand = 500;
constexpr size_t kLongestReply = 1200;

constexpr struct {
    std::string_view text;
    VideoUnitError error;
} kComplaints[] = {{"OUT OF RANGE", kOutOfRange},
                   {"SYNTAX ERROR", kSyntaxError},
                   {"SIZE MISMATCH", kSizeMismatch},
                   {"INVALID", kInvalid},
                   {"TOO FEW PARAMETERS", kTooFewParameters}};

int64_t EndOf(int milliseconds) {
    return platform::Ticks() + milliseconds * platform::kTicksPerMillisecond;
}

// Text ahead of the echo is ignored. An empty expected is found in any answer, so then the echo
// alone is enough for success.
Error Judge(std::string_view reply, std::string_view command, std::string_view expected) {
    const size_t echo = reply.find(command);
    if (echo == reply.npos) return kNoEcho;
    const std::string_view answer = reply.substr(echo + command.size());
    if (answer.find(expected) != answer.npos) return 0;
    for (const auto& complaint : kComplaints)
        if (answer.find(complaint.text) != answer.npos) return complaint.error;
    return kAnswerUnknown;
}

}  // namespace

Error VideoUnitPort::Open(std::string_view name) {
    Guard guard(m_lock);
    if (Error error = m_port.Open(name, kSettings)) return error;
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
    // A caller that holds Lock() around several commands takes the lock here again, so it has to
    // let the same thread in twice.
    Guard guard(m_lock);
    if (!m_isOpen) {
        reply = std::string_view(kNoUnitReply).substr(0, room);
        return kNoVideoUnit;
    }
    m_port.PurgeInput();
    m_port.PurgeOutput();
    if (!Write(command)) return kCommandNotWritten;
    room = std::min(room, kLongestReply);
    // One millisecond for each byte of room, so a larger room also gives the unit more time before
    // the reading starts.
    if (!m_sign.Pause(static_cast<int>(room) + kPerByte * static_cast<int>(command.size()))) return kNoEcho;
    reply = Read(command, room, expected);
    return Judge(reply, command, expected);
}

// The unit loses bytes that follow each other at once.
bool VideoUnitPort::Write(std::string_view command) {
    return std::ranges::all_of(command, [&](char byte) {
        return m_port.Write(&byte, 1, &m_sign.stop, kForReply + kPerByte) == 0 && m_sign.Pause(kPerByte);
    });
}

// Until the line is quiet, or the last line of the answer is there.
std::string VideoUnitPort::Read(std::string_view command, size_t room, std::string_view expected) {
    const int64_t end = EndOf(kForReply + kPerByte * static_cast<int>(room));
    std::string reply;
    while (reply.size() < room) {
        enum { Exit, Stop, Readable };
        platform::Event* const events[] = {&m_sign.Service().exit, &m_sign.stop, &m_port.Readable()};
        // The gap between bytes matters only for a room above 150 bytes. With 32 the whole reading
        // ends after 250 + 160 = 410 ms.
        const int64_t until = reply.empty() ? end : std::min(end, EndOf(kBetweenBytes));
        char byte;
        size_t got;
        if (platform::WaitAnyUntil(events, until) != Readable || m_port.Read(&byte, 1, got, &m_sign.stop) != 0) break;
        reply += byte;
        if (byte != '\n' || expected.empty()) continue;
        // No echo or no known answer can still change with the next line; any other result is
        // final.
        const Error result = Judge(reply, command, expected);
        if (result != kNoEcho && result != kAnswerUnknown) break;
    }
    return reply;
}

}  // namespace signservice
