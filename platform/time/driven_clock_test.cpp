/*
 * Tests the driven clock, whose time moves on only when no thread can run, so that a day passes
 * quickly and goes alike in each run. Besides such a day they cover the order of threads that wake
 * together, local time, waits for something outside the clock, and the messages for threads that
 * block each other and for a clock made too late.
 */
#include <string>
#include <thread>
#include <vector>

#include <gtest/gtest.h>
#include <unistd.h>

#include "platform/base/text.h"
#include "platform/time/event.h"
#include "platform/time/lock.h"
#include "platform/time/thread.h"

namespace platform {
namespace {

constexpr int64_t kSecond = kTicksPerSecond;

// A day in a small sign service: a loader that feeds a player through a lock and events, a player that keeps to the
// beat and gives up when the loader or the lock keeps it waiting, a timer for the minutes, and a log of what happened
// when.
class Day {
public:
    std::vector<std::string> Run() {
        DrivenClock clock;
        m_start = Ticks();
        Event minute(Event::Auto);
        Timer timer(minute);
        timer.Start(m_start + 60 * kSecond, 60'000);

        Thread loader("loader", [&] { Load(); });
        Thread player("player", [&] { Play(); });
        Thread keeper("keeper", [&] {
            while (WaitAny({&m_exit, &minute}) != 0) {
                Guard guard(m_lock);
                // Keeps the lock for 300 ms, longer than the 100 ms that Play waits for it, so
                // that a beat can find it busy.
                Sleep(300);
                Tell("minute", m_loaded);
            }
        });
        // On the driven clock this costs little real time. Then m_exit, which stands first in the
        // waits of all three threads, ends their loops.
        Sleep(24 * 3600 * 1000);
        m_exit.Set();
        player.Join();
        loader.Join();
        keeper.Join();
        Tell("end", m_loaded);
        return m_log;
    }

private:
    void Load() {
        for (int n = 0; WaitAny({&m_exit, &m_wanted}, 15'000) != 0; ++n) {
            // A delay that varies, but alike in each run: 0, 419, 838, 1257 ms. The fourth exceeds
            // the 900 ms that Play waits, which makes it log "late".
            Sleep(n * 7919 % 1500);
            Guard guard(m_lock);
            ++m_loaded;
            m_ready.Set();
        }
    }
    void Play() {
        // Due times are added up from the start rather than taken from the present, so a late beat
        // does not shift those after it.
        for (int64_t due = m_start;; due += 10 * kSecond) {
            if (WaitAnyUntil(std::array{&m_exit}, due) == 0) return;
            m_wanted.Set();
            if (!m_ready.Wait(900)) Tell("late", m_loaded);
            if (m_lock.LockFor(100)) {
                Tell("played", m_loaded);
                m_lock.unlock();
            } else {
                Tell("busy", m_loaded);
            }
        }
    }
    void Tell(const char* what, int value) {
        m_log.push_back(Format("%.4f %s %d", 1.0 * (Ticks() - m_start) / kSecond, what, value));
    }

    int64_t m_start = 0;
    int m_loaded = 0;
    Event m_exit, m_wanted{Event::Auto}, m_ready{Event::Auto};
    Lock m_lock;
    std::vector<std::string> m_log;
};

TEST(DrivenClock, ADayOfManyThreadsGoesAlikeEachTime) {
    std::vector<std::string> first = Day().Run();
    std::string all;
    for (const std::string& line : first) all += line + "\n";
    // Equal logs would prove little if one of these cases had never come up.
    for (const char* what : {"played", "late", "busy", "minute"}) EXPECT_NE(all.find(what), std::string::npos) << what;
    EXPECT_TRUE(first.back().starts_with("86400.0000 end")) << first.back();
    for (int i = 0; i < 3; ++i) EXPECT_EQ(Day().Run(), first);
}

TEST(DrivenClock, WhoWaitedFirstGoesFirst) {
    DrivenClock clock;
    std::string order;
    int64_t start = Ticks();
    Event go;
    std::vector<Thread> threads;
    for (char name = 'a'; name <= 'd'; ++name)
        threads.emplace_back(std::string(1, name), [&, name] {
            // So d begins to wait for the tenth second at 0 s, c at 1, b at 2 and a at 3, the
            // reverse of the order in which they were started.
            SleepUntil(start + ('d' - name) * kSecond);  // d, c, b, a
            SleepUntil(start + 10 * kSecond);
            order += name;
            go.Wait();
            order += name;
        });
    Sleep(20'000);
    go.Set();
    // Setting go lets no other thread run before this one waits, so the mark comes ahead of the
    // second round.
    order += '!';
    threads.clear();
    EXPECT_EQ(order, "dcba!dcba");
    EXPECT_EQ(Ticks(), start + 20 * kSecond);
}

TEST(DrivenClock, LocalTimeMovesWithTheCounter) {
    std::tm evening = {};
    evening.tm_year = 99;
    evening.tm_mon = 11;
    evening.tm_mday = 31;
    evening.tm_hour = 23;
    DrivenClock clock(FileTimeOf(evening));
    EXPECT_EQ(LocalTimeNow().tm_hour, 23);
    // An hour after 23:00 on 31 December 1999 it is midnight of 1 January 2000, a Saturday: year
    // 100, day 0, weekday 6.
    Sleep(3600 * 1000);
    std::tm newYear = LocalTimeNow();
    EXPECT_EQ(newYear.tm_year, 100);
    EXPECT_EQ(newYear.tm_yday, 0);
    EXPECT_EQ(newYear.tm_hour, 0);
    EXPECT_EQ(newYear.tm_wday, 6);
}

TEST(DrivenClock, AWaitOutsideLetsOthersRunButNotTheTime) {
    DrivenClock clock;
    int64_t start = Ticks();
    int laps = 0;
    int64_t woke = 0;
    Event lap(Event::Auto), counted(Event::Auto);
    Thread sleeper("sleeper", [&] {
        Sleep(1000);
        woke = Ticks();
    });
    Thread runner("runner", [&] {
        for (; laps < 3; counted.Set()) {
            lap.Wait();
            ++laps;
        }
    });
    // Lets both threads reach their first wait, and moves the clock by the 1 ms expected below.
    Sleep(1);
    {
        OutsideWait outside;
        for (int i = 0; i < 3; ++i) {
            // Real time, of which the driven clock takes no notice.
            usleep(2000);
            lap.Set();
            counted.Wait();
        }
        runner.Join();
        EXPECT_EQ(Ticks(), start + kTicksPerMillisecond);
    }
    EXPECT_EQ(laps, 3);
    sleeper.Join();
    EXPECT_EQ(woke, start + kSecond);
}

TEST(DrivenClock, AThreadThatIsStartedFromOutsideRuns) {
    int ends[2];
    ASSERT_EQ(pipe(ends), 0);
    char byte = 0;
    {
        DrivenClock clock;
        // Declared before outside and so destroyed after it, when the outside wait is over.
        Thread thread;
        OutsideWait outside;
        thread = Thread("writer", [&] { EXPECT_EQ(write(ends[1], "x", 1), 1); });
        EXPECT_EQ(read(ends[0], &byte, 1), 1);
    }
    EXPECT_EQ(byte, 'x');
    close(ends[0]);
    close(ends[1]);
}

// Sleep(0) asks for no time itself, yet the clock has to reach the 1 ms of the other thread, or
// the loop would not end.
TEST(DrivenClock, ThreadsThatOnlyLetOthersGoSeeTheTimePass) {
    DrivenClock clock;
    bool done = false;
    Thread thread("other", [&] {
        Sleep(1);
        done = true;
    });
    while (!done) Sleep(0);
}

TEST(DrivenClockDeathTest, NamesThreadsThatWaitForEachOther) {
    // Runs the statement in a newly started process, as a fork of one with threads would keep only
    // the calling thread.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_DEATH(
        {
            DrivenClock clock;
            Lock lock;
            Event never;
            Thread holder("holder", [&] {
                // Held for good, since nobody sets never: main and other both wait for holder, and
                // no time-out can free them.
                Guard guard(lock);
                never.Wait();
            });
            Thread other("other", [&] { Guard guard(lock); });
            holder.Join();
        },
        "main waits for the end of holder\n.*holder waits for an event\n.*other waits for a lock held by holder");
}

// The thread early still waits for done when the clock is made, so the constructor has to end the
// process.
TEST(DrivenClockDeathTest, HasToBeMadeBeforeOtherThreads) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_DEATH(
        {
            Event done;
            Thread early("early", [&] { done.Wait(); });
            DrivenClock clock;
        },
        "before other threads");
}

}  // namespace
}  // namespace platform
