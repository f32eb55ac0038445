/*
 * Makes a pseudoterminal and enters its terminal side in the settings under the given name, while
 * the test reads and writes the other end. That end does not block: the methods try first, and
 * wait for an event only when nothing could be moved.
 */
#include "platform/testing/virtual_line.h"

#include <algorithm>
#include <cstdlib>

#include <fcntl.h>
#include <termios.h>
#include <unistd.h>

#include "platform/store/settings.h"
#include "platform/time/event.h"

namespace platform {
namespace {

constexpr char kNames[] = "HARDWARE\\DEVICEMAP\\SERIALCOMM";

// By way of the process that holds it. The terminal's own name soon belongs to another line, which whoever still knows
// the name would open.
std::string NameOf(int line) {
    return "/proc/" + std::to_string(getpid()) + "/fd/" + std::to_string(line);
}

}  // namespace

VirtualLine::VirtualLine(std::string_view name) : m_end(posix_openpt(O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC)) {
    char device[64];
    if (grantpt(m_end) || unlockpt(m_end) || ptsname_r(m_end, device, sizeof device)) std::abort();
    m_keptOpen = open(device, O_RDWR | O_NOCTTY | O_CLOEXEC);
    m_device = NameOf(m_keptOpen);
    termios way;
    tcgetattr(m_keptOpen, &way);
    // Without raw mode the terminal would echo what is sent, change line ends and hold input back
    // until a line is complete.
    cfmakeraw(&way);
    tcsetattr(m_keptOpen, TCSANOW, &way);
    std::ignore = SettingsKey::Create(Hive::Machine, kNames)->SetText(m_device, name);
}

VirtualLine::~VirtualLine() {
    // The name goes first, so nobody finds it in the settings once the line is closed.
    if (auto names = SettingsKey::Open(Hive::Machine, kNames)) std::ignore = names->DeleteValue(m_device);
    close(m_end);
    close(m_keptOpen);
}

void VirtualLine::Send(std::string_view bytes) {
    DescriptorEvent writable(m_end, true);
    while (!bytes.empty()) {
        const ssize_t sent = write(m_end, bytes.data(), bytes.size());
        if (sent > 0) {
            // A write may take only a part; the rest follows in the next round.
            bytes.remove_prefix(sent);
            continue;
        }
        writable.Arm();
        // The ten seconds count from the last progress, not from the start of the call.
        if (!writable.Wait(10'000)) std::abort();
    }
}

std::string VirtualLine::Receive(size_t size) {
    std::string bytes;
    DescriptorEvent readable(m_end);
    while (bytes.size() < size) {
        char some[1024];
        // Asks for no more than is missing, so later bytes stay for the next call: of 1500, after
        // 1024 have come, it asks for 476.
        const ssize_t got = read(m_end, some, std::min(sizeof some, size - bytes.size()));
        if (got > 0) {
            bytes.append(some, got);
            continue;
        }
        readable.Arm();
        if (!readable.Wait(10'000)) break;
    }
    return bytes;
}

std::string VirtualLine::ReceiveSome(Event& stop) {
    DescriptorEvent readable(m_end);
    for (;;) {
        char some[1024];
        const ssize_t got = read(m_end, some, sizeof some);
        if (got > 0) return std::string(some, got);
        readable.Arm();
        // Looked at only when there is nothing to read, so bytes that have already come are given
        // out even if `stop` is set. An empty result thus means `stop`.
        if (WaitAny({&stop, &readable}) == 0) return {};
    }
}

}  // namespace platform
