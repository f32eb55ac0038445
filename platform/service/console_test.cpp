/*
 * Runs services in other processes on a pseudo-terminal, and compares the exact bytes that arrive
 * at its other end. A second service then writes with nobody reading, and has to finish all the
 * same.
 */
#include "platform/service/console.h"

#include <gtest/gtest.h>
#include <pty.h>
#include <unistd.h>

#include "platform/testing/other_process.h"
#include "platform/testing/test_root.h"

namespace platform {
namespace {

TEST(Console, ShowsTextsAtTheirPlaces) {
    TestRoot root;
    const winsize size = {24, 80, 0, 0};
    int screen, program;
    ASSERT_EQ(openpty(&screen, &program, nullptr, nullptr, &size), 0);
    OtherProcess service([&] {
        dup2(program, STDOUT_FILENO);
        ConsoleStatus(0, 0, "too early");
        EnableConsoleStatus(ConsoleColor::Green);
        ConsoleStatus(0, 24, "below the window");
        // Four columns are left at 76, so the sequence that would clear the screen is cut off.
        ConsoleStatus(76, 3, "Done\033[2J");
        // The byte C4 comes out as the two bytes C3 84 of UTF-8, and the line feed as a dot.
        ConsoleStatus(2, 3, "\xC4\n");
        return 0;
    });
    EXPECT_EQ(service.Result(), 0);
    // Only two of the four texts appear: one came before the colour was set, and row 24 is outside
    // a window with rows 0 to 23.
    const std::string expected =
        "\0337\033[4;77H\033[92mDone\033[0m\0338"
        "\0337\033[4;3H\033[92m\xC3\x84.\033[0m\0338";
    std::string shown;
    for (char text[200]; shown.size() < expected.size();) {  // terminals give what they have so far
        const ssize_t length = read(screen, text, sizeof text);
        ASSERT_GT(length, 0) << shown;
        shown.append(text, static_cast<size_t>(length));
    }
    EXPECT_EQ(shown, expected);

    OtherProcess busyService([&] {  // nobody reads
        dup2(program, STDOUT_FILENO);
        EnableConsoleStatus(ConsoleColor::Green);
        // Far more than a terminal holds unread, so this ends only because texts are dropped.
        for (int i = 0; i < 10'000; ++i) ConsoleStatus(0, 0, std::string(i % 80, 'x'));
        return 0;
    });
    EXPECT_EQ(busyService.Result(), 0);
    close(screen);
    close(program);
}

}  // namespace
}  // namespace platform
