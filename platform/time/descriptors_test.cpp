/*
 * Checks DescriptorEvent on a pair of connected sockets: one thread answers bytes at one end while
 * the test asks at the other, by real time and by a driven clock.
 */
#include <string>

#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include "platform/time/event.h"
#include "platform/time/thread.h"

namespace platform {
namespace {

// Neither end blocks, so a read with nothing to fetch fails at once, which ends the inner loop of
// Answer.
struct Line {
    Line() { EXPECT_EQ(socketpair(AF_UNIX, SOCK_STREAM | SOCK_NONBLOCK, 0, ends), 0); }
    ~Line() {
        close(ends[0]);
        close(ends[1]);
    }
    int ends[2];
};

// Answers each byte with the next one of the alphabet until its stop event is set.
void Answer(int descriptor, Event& stop) {
    DescriptorEvent readable(descriptor);
    while (WaitAny({&stop, &readable}) != 0) {
        char byte;
        while (read(descriptor, &byte, 1) == 1) {
            ++byte;
            EXPECT_EQ(write(descriptor, &byte, 1), 1);
        }
        readable.Arm();
    }
}

std::string Ask(int descriptor, int count) {
    DescriptorEvent readable(descriptor), writable(descriptor, true);
    // Each answer is the next question: a brings b, so five rounds make abcdef.
    std::string answers = "a";
    for (int i = 0; i < count; ++i) {
        EXPECT_TRUE(writable.Wait(5000));
        EXPECT_EQ(write(descriptor, &answers.back(), 1), 1);
        EXPECT_TRUE(readable.Wait(5000));
        char byte = 0;
        EXPECT_EQ(read(descriptor, &byte, 1), 1);
        readable.Arm();
        // The only answer has been read, so nothing is left that could set it.
        EXPECT_FALSE(readable.IsSet());
        answers += byte;
    }
    return answers;
}

TEST(DescriptorEvent, IsSetWhileThereIsSomethingToRead) {
    Line line;
    Event stop;
    Thread answering("answering", [&] { Answer(line.ends[1], stop); });
    EXPECT_EQ(Ask(line.ends[0], 5), "abcdef");
    stop.Set();
}

TEST(DescriptorEvent, ComesBeforeATimeOutOfADrivenClock) {
    Line line;
    DrivenClock clock;
    int64_t start = Ticks();
    Event stop;
    Thread answering("answering", [&] { Answer(line.ends[1], stop); });
    EXPECT_EQ(Ask(line.ends[0], 5), "abcdef");
    // The waits had time-outs of 5 seconds, but the clock must not jump there while a byte is on
    // its way.
    EXPECT_EQ(Ticks(), start);
    stop.Set();
}

TEST(DescriptorEvent, TellsWhenTheOtherEndIsGone) {
    Line line;
    DescriptorEvent readable(line.ends[0]);
    EXPECT_FALSE(readable.IsSet());
    // After this a read would return 0 without waiting, and poll counts that as readable.
    shutdown(line.ends[1], SHUT_RDWR);
    EXPECT_TRUE(readable.Wait(5000));
}

}  // namespace
}  // namespace platform
