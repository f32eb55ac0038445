/*
 * Checks that Lock keeps threads apart, can be taken again by its holder and gives up on time.
 */
#include "platform/time/lock.h"

#include <gtest/gtest.h>

#include "platform/time/event.h"
#include "platform/time/thread.h"

namespace platform {
namespace {

TEST(Lock, KeepsThreadsApartHoweverTheyTakeIt) {
    Lock lock;
    int64_t count = 0;
    {
        // Leaving the block joins the threads, so the count is read only after the last of them.
        std::vector<Thread> threads;
        for (int i = 0; i < 4; ++i)
            threads.emplace_back("counter", [&, i] {
                for (int n = 0; n < 20'000; ++n) {
                    if (i == 0 && !lock.LockFor(10'000)) return;
                    if (i == 1)
                        while (!lock.try_lock()) Sleep(0);
                    if (i > 1) lock.lock();
                    Guard again(lock);
                    ++count;
                    // Undoes the first taking; the guard undoes the second at the end of the
                    // round, and only then can others enter.
                    lock.unlock();
                }
            });
    }
    EXPECT_EQ(count, 80'000);
}

TEST(Lock, GivesUpWhenTheTimeIsOver) {
    Lock lock;
    Event held, done;
    Thread holder("holder", [&] {
        Guard guard(lock);
        held.Set();
        done.Wait();
    });
    held.Wait();
    int64_t start = Ticks();
    EXPECT_FALSE(lock.try_lock());
    EXPECT_FALSE(lock.LockFor(20));
    EXPECT_GE(Ticks() - start, 20 * kTicksPerMillisecond);
    done.Set();
    EXPECT_TRUE(lock.LockFor(10'000));
    lock.unlock();
}

}  // namespace
}  // namespace platform
