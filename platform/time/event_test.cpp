#include "platform/time/event.h"

#include <atomic>

#include <gtest/gtest.h>

#include "platform/time/thread.h"

namespace platform {
namespace {

TEST(Event, TheLowestIndexWinsAndOnlyItIsReset) {
    Event manual, first(Event::Auto, true), second(Event::Auto, true);
    EXPECT_EQ(WaitAny({&manual, nullptr, &first, &second}), 2);
    EXPECT_FALSE(first.IsSet());
    EXPECT_TRUE(second.IsSet());
    EXPECT_EQ(WaitAny({&manual, nullptr, &first, &second}, 0), 3);
    EXPECT_EQ(WaitAny({&manual, nullptr, &first, &second}, 1), kTimeout);
    manual.Set();
    EXPECT_TRUE(manual.Wait());
    EXPECT_TRUE(manual.Wait(0));
}

// Each signal of an automatic event ends one wait, however waits, time-outs and signals meet.
TEST(Event, NoSignalIsLostOrCountedTwice) {
    Event ping(Event::Auto), pong(Event::Auto), never, stop;
    std::atomic<int> answers = 0;
    std::vector<Thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back("answering", [&] {
            for (;;) {
                int index = WaitAnyUntil(std::array{&stop, &never, &ping}, Ticks() + 50);
                if (index == 0) return;
                if (index == kTimeout) continue;
                ++answers;
                pong.Set();
            }
        });
    for (int i = 0; i < 5'000; ++i) {
        ping.Set();
        ASSERT_TRUE(pong.Wait(10'000)) << i;
    }
    stop.Set();
    threads.clear();
    EXPECT_EQ(answers, 5'000);
}

TEST(Event, WhoeverWaitsLearnsOfOneThatIsSetAndResetAtOnce) {
    Event event;
    std::atomic<int> waiting = 0, woken = 0;
    std::vector<Thread> threads;
    for (int i = 0; i < 3; ++i)
        threads.emplace_back("waiting", [&] {
            ++waiting;
            if (event.Wait(10'000)) ++woken;
        });
    while (waiting < 3) Sleep(1);
    Sleep(20);
    event.Set();
    event.Reset();
    threads.clear();
    EXPECT_EQ(woken, 3);
}

}  // namespace
}  // namespace platform
