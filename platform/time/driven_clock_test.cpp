#include <string>
#include <vector>

#include <gtest/gtest.h>

#include "platform/base/text.h"
#include "platform/time/event.h"
#include "platform/time/lock.h"
#include "platform/time/thread.h"

namespace platform {
namespace {

constexpr int64_t kSecond = kTicksPerSecond;

// A day in a small sign service: a loader that feeds a player through a lock and events, a player that keeps to the beat
// and gives up waiting when the loader is late, a timer that ticks each minute, and a log of what happened when.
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
        Thread idle("idle", [&] {
            while (WaitAny({&m_exit, &minute}) != 0) {
                Guard guard(m_lock);
                Sleep(300);  // the others have to wait for the lock
                Tell("minute", m_loaded);
            }
        });
        Sleep(24 * 3600 * 1000);
        m_exit.Set();
        player.Join();
        loader.Join();
        idle.Join();
        Tell("end", m_loaded);
        return m_log;
    }

private:
    void Load() {
        for (int n = 0; WaitAny({&m_exit, &m_wanted}, 10'000) != 0; ++n) {
            Sleep(n * 7919 % 1500);
            Guard guard(m_lock);
            ++m_loaded;
            m_ready.Set();
        }
    }
    void Play() {
        for (int64_t due = m_start;; due += kSecond) {
            if (WaitAnyUntil(std::array{&m_exit}, due) == 0) return;
            m_wanted.Set();
            if (!m_ready.Wait(900)) Tell("late", due);
            if (!m_lock.LockFor(100)) {
                Tell("busy", due);
                continue;
            }
            Tell("played", m_loaded);
            m_lock.unlock();
        }
    }
    void Tell(const char* what, int64_t value) {
        m_log.push_back(Format("%lld %s %lld", static_cast<long long>(Ticks() - m_start), what,
                               static_cast<long long>(value)));
    }

    int64_t m_start = 0;
    int64_t m_loaded = 0;
    Event m_exit, m_wanted{Event::Auto}, m_ready{Event::Auto};
    Lock m_lock;
    std::vector<std::string> m_log;
};

TEST(DrivenClock, ADayOfManyThreadsGoesAlikeEachTime) {
    std::vector<std::string> first = Day().Run();
    EXPECT_GT(first.size(), 86'400u);
    EXPECT_TRUE(first.back().starts_with("864000000000 end"));
    EXPECT_EQ(Day().Run(), first);
}

}  // namespace
}  // namespace platform
