// Who runs when, and what time it is, while a driven clock exists: one thread at a time has the turn, and keeps it
// until it waits.
#pragma once

#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <string>
#include <vector>

#include <sched.h>

#include "platform/time/blocking.h"

namespace platform {

class Turns {
public:
    struct Thread;

    static Turns* Driven() { return s_driven.load(std::memory_order_acquire); }  // null in real time
    static void Begin(int64_t fileTime);
    static void End();

    int64_t Ticks() const { return m_now.load(std::memory_order_relaxed); }
    int64_t FileTime() const { return m_startFileTime + Ticks() - kStart; }
    void SetFileTime(int64_t fileTime) { m_startFileTime += fileTime - FileTime(); }

    bool SleepWhile(const Word& word, uint32_t value, int64_t until, const Reason& reason);
    void Wake(const Word& word, int count);
    void GoOutside();
    void ComeBack();

    // Every platform thread passes these, driven or not. Its place in the order is that of its making, whenever the
    // system gets round to starting it.
    static Thread* Add(const std::string& name);
    static void Remove(Thread* thread);  // instead of Enter, when it could not be started
    static void Enter(Thread* thread);   // first thing in the thread; waits for its first turn
    static void Leave();                 // last thing in the thread

    // Something has happened outside the process. The threads learn of it when none of them can run, so that they are
    // at the same point each time. False in real time: then the caller tells them.
    static bool LookOutside();

private:
    static constexpr int64_t kStart = 1000 * kTicksPerSecond;  // as if the machine had run for a while

    void PassOn(std::unique_lock<std::mutex>& lock);
    void Rest(std::unique_lock<std::mutex>& lock, Thread& me, bool hadTurn);
    void AwaitTurn(Thread& me);
    Thread* Next(std::unique_lock<std::mutex>& lock);
    bool MoveTime();
    void Ready(Thread& thread);
    void Forget(Thread* thread);
    std::string List() const;
    [[noreturn]] void Fail(const char* why) const;

    static std::atomic<Turns*> s_driven;

    std::mutex m_lock;
    std::condition_variable m_allWaitChanged;
    std::atomic<int64_t> m_now = kStart;
    std::atomic<int64_t> m_startFileTime = 0;
    cpu_set_t m_processors = {};  // that the process had before
    std::vector<Thread*> m_threads;
    std::deque<Thread*> m_ready;
    std::vector<Thread*> m_waiting;  // in the order in which their waits began
    const Thread* m_running = nullptr;
    int m_outside = 0;
    bool m_allWait = false;  // nobody has the turn
    int m_changes = 0;       // of the turn
};

}  // namespace platform
