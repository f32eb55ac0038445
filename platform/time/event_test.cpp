/*
 * Checks which event ends a wait, when timers ring, and that signals are neither lost nor doubled
 * when waits and time-outs meet. Cases that compare exact moments hold a DrivenClock. The others
 * use deadlines that have passed, or several threads at once.
 */
#include "platform/time/event.h"

#include <atomic>

#include <gtest/gtest.h>

#include "platform/time/thread.h"

namespace platform {
namespace {

TEST(Event, TheLowestIndexWinsAndOnlyItIsReset) {
    Event manual, first(Event::Auto, true), second(Event::Auto, true);
    // The unset event and the null entry are passed over but keep their indices; `first` is reset
    // by this wait, so the next one finds `second`.
    EXPECT_EQ(WaitAny({&manual, nullptr, &first, &second}), 2);
    EXPECT_FALSE(first.IsSet());
    EXPECT_TRUE(second.IsSet());
    EXPECT_EQ(WaitAny({&manual, nullptr, &first, &second}, 0), 3);
    EXPECT_EQ(WaitAny({&manual, nullptr, &first, &second}, 1), kTimeout);
    manual.Set();
    EXPECT_TRUE(manual.Wait());
    EXPECT_TRUE(manual.Wait(0));
}

// Each signal of an automatic event ends one wait, however waits, time-outs, timers and signals meet.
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
    Timer timer(never);
    for (int i = 0; i < 2'000; ++i) {
        timer.Start(Ticks() + 3600 * kTicksPerSecond);  // has them all look at their time-outs anew
        ping.Set();
        // The next ping is sent only after a pong, so a lost signal shows here and a doubled one
        // in the count.
        ASSERT_TRUE(pong.Wait(10'000)) << i;
    }
    stop.Set();
    threads.clear();
    EXPECT_EQ(answers, 2'000);
}

TEST(Event, WhoeverWaitsLearnsOfOneThatIsSetAndResetAtOnce) {
    DrivenClock clock;
    Event event;
    int woken = 0;
    std::vector<Thread> threads;
    for (int i = 0; i < 3; ++i) threads.emplace_back("waiting", [&] { woken += event.Wait(1000); });
    Sleep(1);
    event.Set();
    // Set has already released the waiting threads under the lock, so this reset cannot take the
    // signal back from them.
    event.Reset();
    threads.clear();
    EXPECT_EQ(woken, 3);
}

TEST(Timer, SetsItsEventAtItsMomentsUntilItIsStopped) {
    DrivenClock clock;
    int64_t start = Ticks();
    Event beat(Event::Auto);
    Timer timer(beat);
    timer.Start(start + 50 * kTicksPerMillisecond, 100);
    std::vector<int64_t> beats;
    for (int i = 0; i < 3; ++i) {
        EXPECT_TRUE(beat.Wait(1000));
        beats.push_back((Ticks() - start) / kTicksPerMillisecond);
    }
    EXPECT_EQ(beats, (std::vector<int64_t>{50, 150, 250}));

    // The pause runs from 250 to 580, over the beats 350, 450 and 550. The next is due at 650:
    // after the wait that ends at 630, and just at the end of the one that follows.
    Sleep(330);  // beats that nobody takes are one, and do not shift the next
    EXPECT_TRUE(beat.IsSet());
    beat.Reset();
    EXPECT_FALSE(beat.Wait(50));
    EXPECT_TRUE(beat.Wait(20));
    EXPECT_EQ((Ticks() - start) / kTicksPerMillisecond, 650);

    timer.Stop();
    EXPECT_FALSE(beat.Wait(1000));
}

TEST(Event, AMomentThatIsOverEndsWaitsAtOnce) {
    Event never;
    for (int64_t moment : {Ticks() - 1, int64_t{1}, int64_t{-1}, -3600 * kTicksPerSecond}) {
        SleepUntil(moment);
        EXPECT_EQ(WaitAnyUntil(std::array{&never}, moment), kTimeout) << moment;
    }
}

TEST(Timer, CanBeStartedWhileAThreadWaits) {
    DrivenClock clock;
    Event other, due;
    Timer timer(due);
    int64_t start = Ticks();
    int index = kTimeout;
    Thread thread("waiting", [&] { index = WaitAny({&other, &due}); });
    Sleep(10);
    // The thread waits without a deadline, so Start has to call it to make it learn of the moment.
    timer.Start(start + 30 * kTicksPerMillisecond);
    thread.Join();
    EXPECT_EQ(index, 1);
    EXPECT_EQ(Ticks(), start + 30 * kTicksPerMillisecond);
}

TEST(Timer, StartsAnewWithoutEndingWaitsForItsEvent) {
    DrivenClock clock;
    Event other, late;
    Timer timer(late);
    int index = kTimeout;
    Thread thread("waiting", [&] { index = WaitAny({&late, &other}); });
    for (int i = 0; i < 20'000; ++i) {  // as a watchdog is put off while all is well
        Sleep(10);
        // Each start comes 10 ms before the last moment is reached, so `late` is never set, and
        // being called to look again must not end the wait.
        timer.Start(Ticks() + 20 * kTicksPerMillisecond);
    }
    other.Set();
    other.Reset();
    thread.Join();
    EXPECT_EQ(index, 1);
}

}  // namespace
}  // namespace platform
