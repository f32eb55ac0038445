/*
 * Prints plain lines, and status texts that are placed by escape sequences once a colour has been
 * set. A status text is cut and cleaned first, then written under a lock that services share.
 */
#include "platform/service/console.h"

#include <atomic>
#include <cstdio>

#include <poll.h>
#include <sys/ioctl.h>
#include <unistd.h>

#include "platform/base/text.h"
#include "platform/time/named.h"

namespace platform {
namespace {

std::atomic<int> g_colorCode = 0;  // none: nothing is written

}  // namespace

void PrintToConsole(std::string_view text) {
    std::fputs(ToUtf8(text).c_str(), stdout);
    std::fflush(stdout);
}

void EnableConsoleStatus(ConsoleColor color) {
    if (isatty(STDOUT_FILENO)) g_colorCode = color == ConsoleColor::Green ? 92 : 94;
}

void ConsoleStatus(int column, int row, std::string_view text) {
    const int color = g_colorCode;
    winsize window{};
    if (!color || ioctl(STDOUT_FILENO, TIOCGWINSZ, &window) || row >= window.ws_row) return;
    // At column 76 of 80, four characters remain; past the edge, none. Control characters become
    // dots, so that a text cannot move the cursor itself.
    std::string plain(text.substr(0, std::max(0, window.ws_col - column)));
    for (char& c : plain)
        if (static_cast<uint8_t>(c) < ' ' || c == 0x7F) c = '.';
    // Saves the cursor and restores it afterwards, so that ordinary output goes on where it was.
    // Terminals count from 1.
    const std::string all =
        Format("\0337\033[%d;%dH\033[%dm", row + 1, column + 1, color) + ToUtf8(plain) + "\033[0m\0338";

    static NamedLock& lock = *new NamedLock("LXSTDIO");
    if (!lock.LockFor(1000)) return;
    pollfd console{STDOUT_FILENO, POLLOUT, 0};
    // Does not wait: a console that takes nothing now loses this text, and the lock is soon free
    // again.
    if (poll(&console, 1, 0) == 1) [[maybe_unused]]
        ssize_t written = write(STDOUT_FILENO, all.data(), all.size());
    lock.unlock();
}

}  // namespace platform
