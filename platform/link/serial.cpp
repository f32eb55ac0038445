/*
 * Drives serial lines through termios and a descriptor that never blocks. Open turns the stored
 * name into a device, locks it, sets the line and only then creates the State that the other
 * methods work on. Without a State, reads, writes and waits give kErrorInvalidHandle, and purges
 * do nothing. Read tries the descriptor first and waits only when nothing is there, while
 * WaitLines compares the driver's counters with those of its last look.
 */
#include "platform/link/serial.h"

#include <algorithm>
#include <cerrno>
#include <sstream>

#include <fcntl.h>
#include <linux/serial.h>
#include <poll.h>
#include <sys/file.h>
#include <sys/ioctl.h>
#include <sys/stat.h>
#include <termios.h>

#include "platform/base/text.h"
#include "platform/link/line.h"
#include "platform/store/settings.h"

namespace platform {
namespace {

constexpr int kLookAtLines = 10;  // milliseconds between looks at the modem lines

// By a name that changes.
bool IsAtUsbSocket(const std::string& device) {
    return device.starts_with("/dev/ttyUSB") || device.starts_with("/dev/ttyACM");
}

// The device is the name of a setting and the port its text, so this goes through the values until
// one matches, in upper or lower case. Gives "" when none does.
std::string DeviceOf(std::string_view name) {
    auto names = SettingsKey::Open(Hive::Machine, "HARDWARE\\DEVICEMAP\\SERIALCOMM");
    if (names)
        for (const Setting& device : names->Values())
            if (EqualNoCase(device.ToText().value_or(""), name)) return ToUtf8(device.name);
    return {};
}

// Starts from raw mode, so what `settings` leaves out means 8 data bits, no parity and one stop
// bit, while the speed stays as it was. "parity=E data=7" gives PARENB and CS7. On false `line`
// may be half changed and must not be used.
bool Apply(std::string_view settings, termios& line) {
    cfmakeraw(&line);
    // cfmakeraw clears this flag, and a break would then be read as a zero byte among the data.
    // WaitLines still learns of it from the counter.
    line.c_iflag |= IGNBRK;
    line.c_cflag &= ~(CRTSCTS | CSTOPB | CMSPAR | PARODD);
    // With CLOCAL the line works without a carrier; without CREAD nothing would be received.
    line.c_cflag |= CLOCAL | CREAD;

    std::istringstream words{Upper(settings)};
    for (std::string word; words >> word;) {
        const size_t equals = word.find('=');
        if (equals == word.npos || equals + 1 == word.size()) return false;
        const std::string name = word.substr(0, equals);
        const std::string value = word.substr(equals + 1);
        const int number = LeadingInt(value);
        if (name == "BAUD") {
            if (number <= 0 || cfsetspeed(&line, number)) return false;
        } else if (name == "PARITY") {
            // The position of the letter picks the flags: "O" is at 2, which is PARENB | PARODD.
            // "EO" would be found too, hence the check of the size.
            const size_t kind = std::string_view("NEOSM").find(value);
            if (kind > 4 || value.size() != 1) return false;
            constexpr tcflag_t kKinds[] = {0, PARENB, PARENB | PARODD, PARENB | CMSPAR, PARENB | CMSPAR | PARODD};
            line.c_cflag |= kKinds[kind];
        } else if (name == "DATA") {
            constexpr tcflag_t kSizes[] = {CS5, CS6, CS7, CS8};
            if (number < 5 || number > 8) return false;
            line.c_cflag = (line.c_cflag & ~CSIZE) | kSizes[number - 5];
        } else if (name == "STOP") {
            if (value != "1" && value != "2") return false;
            if (number == 2) line.c_cflag |= CSTOPB;
        } else {
            return false;
        }
    }
    return true;
}

// The driver counts what happens, so nothing is missed between two looks.
uint32_t Happened(const serial_icounter_struct& before, const serial_icounter_struct& now) {
    uint32_t lines = 0;
    // Tested for difference and not for order, so a counter that has wrapped round still counts as
    // changed.
    if (now.cts != before.cts) lines |= kLineCts;
    if (now.dsr != before.dsr) lines |= kLineDsr;
    if (now.dcd != before.dcd) lines |= kLineRlsd;
    if (now.rng != before.rng) lines |= kLineRing;
    if (now.brk != before.brk) lines |= kLineBreak;
    if (now.frame != before.frame || now.parity != before.parity || now.overrun != before.overrun) lines |= kLineError;
    return lines;
}

}  // namespace

// Exists just while the port is open. `lines` keeps the counters of the last look, and `device`
// the path that IsThere looks up again.
struct SerialPort::State : Line {
    State(OwnedFd open, std::string path) : Line(std::move(open)), device(std::move(path)) {}

    const std::string device;
    SerialTimeouts timeouts;
    serial_icounter_struct lines{};
};

// Defined here because unique_ptr needs the complete State to delete it.
SerialPort::SerialPort() = default;
SerialPort::~SerialPort() = default;
SerialPort::SerialPort(SerialPort&&) noexcept = default;
SerialPort& SerialPort::operator=(SerialPort&&) noexcept = default;

Error SerialPort::Open(std::string_view name, std::string_view settings) {
    // Comes first because a flock belongs to one opening of the file: the port's own old lock
    // would keep it from opening the same device again. The old line is closed even if the new one
    // fails.
    Close();
    if (name.starts_with("\\\\.\\")) name.remove_prefix(4);
    if (name.empty()) return kErrorFileNotFound;
    std::string device = DeviceOf(name);
    // A ttyUSB or ttyACM name may belong to another adapter by now. SerialPorts moves such an
    // entry to the path of the socket, which the second look then finds.
    if (device.empty() || IsAtUsbSocket(device)) {
        SerialPorts();  // it may have been plugged in since they were named
        device = DeviceOf(name);
    }
    // If no device was found, this opens "" and fails with ENOENT. O_NONBLOCK also keeps open from
    // waiting for a carrier.
    OwnedFd line(open(device.c_str(), O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC));
    termios way;
    if (!line || tcgetattr(*line, &way)) return ErrorFromErrno(errno);
    // Locked before anything is set, so a line that another program has locked keeps its settings.
    if (flock(*line, LOCK_EX | LOCK_NB)) return ErrorFromErrno(errno);
    if (!Apply(settings, way)) return kErrorInvalidParameter;
    // A line that knows no parity refuses it only where nothing else changes: when it is opened again.
    if (tcsetattr(*line, TCSANOW, &way) && errno != EINVAL) return ErrorFromErrno(errno);
    const int on = TIOCM_DTR | TIOCM_RTS;
    ioctl(*line, TIOCMBIS, &on);  // virtual lines have neither
    m_state = std::make_unique<State>(std::move(line), std::move(device));
    // WaitLines thus reports only what happens from now on, not what the driver counted earlier.
    ioctl(*m_state->descriptor, TIOCGICOUNT, &m_state->lines);
    return 0;
}

void SerialPort::Close() {
    m_state.reset();
}

bool SerialPort::IsOpen() const {
    return m_state != nullptr;
}

bool SerialPort::IsThere() const {
    if (!m_state) return false;
    // With no events asked for, poll reports only errors and a hang-up, so 0 means that the line
    // is still connected.
    pollfd line = {*m_state->descriptor, 0, 0};
    struct stat own, now;
    return poll(&line, 1, 0) == 0 && fstat(*m_state->descriptor, &own) == 0 &&
           stat(m_state->device.c_str(), &now) == 0 && own.st_rdev == now.st_rdev;
}

void SerialPort::SetTimeouts(const SerialTimeouts& timeouts) {
    if (m_state) m_state->timeouts = timeouts;
}

Error SerialPort::Read(void* data, size_t size, size_t& got, Event* stop) {
    got = 0;
    if (!m_state) return kErrorInvalidHandle;
    const auto [betweenBytes, perByte, total] = m_state->timeouts;
    // With total 50 and perByte 2, a read of 100 bytes may take 250 milliseconds. A sum of 0 means
    // no limit.
    const int64_t limit = total + static_cast<int64_t>(perByte) * static_cast<int64_t>(size);
    const int64_t end = limit ? Ticks() + limit * kTicksPerMillisecond : EndOfWait(kForever);
    // The limit between bytes starts with the first byte and moves on with each arrival, but never
    // past `end`.
    int64_t until = end;
    while (got < size) {
        const ssize_t now = read(*m_state->descriptor, static_cast<char*>(data) + got, size - got);
        if (now > 0) {
            got += now;
            if (betweenBytes) until = std::min(end, EndOfWait(betweenBytes));
        } else if (now == 0 || errno == EIO) {
            // In raw mode a read that finds nothing fails with EAGAIN, so 0 bytes mean that the
            // device has hung up.
            return kErrorReadFault;
        } else if (errno == EAGAIN) {
            if (Error error = Await(m_state->readable, stop, until)) return error == kErrorTimeout ? 0 : error;
        } else if (errno != EINTR) {
            return ErrorFromErrno(errno);
        }
    }
    return 0;
}

// `room` must not be 0: a read of no bytes gives 0 too, which is taken for a device that is gone.
Error SerialPort::ReadArrived(void* data, size_t room, size_t& got) {
    got = 0;
    if (!m_state) return kErrorInvalidHandle;
    const ssize_t now = read(*m_state->descriptor, data, room);
    if (now > 0) got = now;
    if (now > 0 || (now < 0 && (errno == EAGAIN || errno == EINTR))) return 0;
    return now == 0 || errno == EIO ? kErrorReadFault : ErrorFromErrno(errno);
}

Error SerialPort::Write(const void* data, size_t size, Event* stop, int milliseconds) {
    if (!m_state) return kErrorInvalidHandle;
    // The deadline is set once, for all of the data and not for each part.
    return WriteAll(*m_state, data, size, stop, EndOfWait(milliseconds), write);
}

void SerialPort::PurgeInput() {
    if (m_state) tcflush(*m_state->descriptor, TCIFLUSH);
}

void SerialPort::PurgeOutput() {
    if (m_state) tcflush(*m_state->descriptor, TCOFLUSH);
}

// Needs an open port. The event belongs to the State, so the reference ends with Close or the next
// Open.
Event& SerialPort::Readable() {
    m_state->readable.Arm();
    return m_state->readable;
}

Error SerialPort::WaitLines(uint32_t wanted, uint32_t& happened, Event* stop, int milliseconds) {
    happened = 0;
    if (!m_state) return kErrorInvalidHandle;
    for (const int64_t until = EndOfWait(milliseconds);;) {
        serial_icounter_struct now{};
        const bool hasLines = ioctl(*m_state->descriptor, TIOCGICOUNT, &now) == 0;
        // The new counters replace the old ones at once, so changes outside `wanted` are used up
        // and not reported by a later wait.
        if (hasLines) happened = Happened(std::exchange(m_state->lines, now), now) & wanted;
        if (happened) return 0;
        Event* const events[] = {stop};
        // Nothing signals a change of the lines, so the wait is cut into steps of 10 milliseconds.
        // The time is checked only after a look, so a wait of 0 still reports what has happened
        // already.
        if (WaitAnyUntil(events, hasLines ? std::min(until, EndOfWait(kLookAtLines)) : until) == 0)
            return kErrorOperationAborted;
        if (until <= Ticks()) return kErrorTimeout;
    }
}

}  // namespace platform
