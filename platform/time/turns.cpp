/*
 * Runs the threads of a driven clock one at a time and moves its time only when none of them can
 * run. SleepWhile puts the caller among the waiting and hands on the turn; Wake and MoveTime make
 * waiters ready; Next takes the first of those. Each thread sleeps in real time on its own `turn`
 * word until Give sets it. m_lock guards the queues. Time stands still while a thread is marked as
 * outside, and when nothing can run, m_allWait tells whoever comes next to pass on the turn.
 */
#include "platform/time/turns.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <optional>

#include <sched.h>

#include "platform/base/text.h"
#include "platform/time/descriptors.h"

namespace platform {

struct Turns::Thread {
    explicit Thread(std::string name, bool takesTurns = true) : name(std::move(name)), takesTurns(takesTurns) {}

    std::string name;
    bool takesTurns;  // else it runs as it likes, and only its waits take part
    int outside = 0;  // how many marks say so, one within the other
    Word turn{0};

    void Give() {
        // Taken first, because the thread may delete this object after the store; waking needs the
        // address only.
        Word& given = turn;
        given.store(1, std::memory_order_release);  // from here on the thread may end
        WakeInRealTime(given);
    }

    // Its present wait.
    const Word* word = nullptr;
    int64_t until = kNever;
    bool timeUp = false;
    const char* what = "";
    std::string whose = {};
    bool endsFromOutside = false;
};

namespace {

constexpr int64_t kSuspicious = 10 * kTicksPerSecond;

thread_local Turns::Thread* t_thread = nullptr;
std::atomic<int> g_threads = 0;  // without the one that makes the clock

Turns& TheTurns() {
    static Turns& turns = *new Turns;  // threads that outlive main may still ask
    return turns;
}

}  // namespace

std::atomic<Turns*> Turns::s_driven = nullptr;

void Turns::Begin(int64_t fileTime) {
    Turns& turns = TheTurns();
    std::lock_guard guard(turns.m_lock);
    if (Driven()) turns.Fail("There is a driven clock already.");
    if (g_threads) turns.Fail("A driven clock has to be made before other threads.");
    if (!*t_threadName) std::strcpy(t_threadName, "main");
    t_thread = new Thread(t_threadName);
    turns.m_threads = {t_thread};
    turns.m_running = t_thread;
    turns.m_now = kStart;
    turns.m_startFileTime = fileTime;
    s_driven = &turns;

    // Since one thread runs at a time, one processor does, and handing over the turn takes a fraction of the time.
    sched_getaffinity(0, sizeof turns.m_processors, &turns.m_processors);
    // Threads started from here on inherit this mask; the former one is kept for End.
    cpu_set_t one;
    CPU_ZERO(&one);
    CPU_SET(sched_getcpu(), &one);
    sched_setaffinity(0, sizeof one, &one);
}

void Turns::End() {
    Turns& turns = TheTurns();
    std::lock_guard guard(turns.m_lock);
    if (turns.m_threads.size() > 1) turns.Fail("Threads outlive their driven clock.");
    s_driven = nullptr;
    turns.m_allWaitChanged.notify_all();
    sched_setaffinity(0, sizeof turns.m_processors, &turns.m_processors);
    delete t_thread;
    t_thread = nullptr;
}

Turns::Thread* Turns::Add(const std::string& name) {
    ++g_threads;
    Turns* turns = Driven();
    if (!turns) return nullptr;
    auto* thread = new Thread(name);
    std::lock_guard guard(turns->m_lock);
    turns->m_threads.push_back(thread);
    // Ready before the system has started it: if its turn comes early, Enter finds it already
    // given.
    turns->m_ready.push_back(thread);
    return thread;
}

void Turns::Remove(Thread* thread) {
    --g_threads;
    if (!thread) return;
    Turns& turns = TheTurns();
    std::lock_guard guard(turns.m_lock);
    std::erase(turns.m_ready, thread);
    turns.Forget(thread);
}

void Turns::Enter(Thread* thread) {
    t_thread = thread;
    if (!thread) return;
    Turns& turns = TheTurns();
    {
        std::unique_lock lock(turns.m_lock);
        if (turns.m_allWait) turns.PassOn(lock);  // it was started from outside, so nobody has a turn to pass on
    }
    turns.AwaitTurn(*thread);
}

void Turns::Leave() {
    --g_threads;
    if (!t_thread) return;
    Turns& turns = TheTurns();
    std::unique_lock lock(turns.m_lock);
    turns.Forget(t_thread);
    t_thread = nullptr;
    turns.PassOn(lock);
}

void Turns::Forget(Thread* thread) {
    std::erase(m_threads, thread);
    delete thread;
}

bool Turns::SleepWhile(const Word& word, uint32_t value, int64_t until, const Reason& reason) {
    std::optional<Thread> guest;
    // A thread without a turn to give waits with a record on its own stack, and is released
    // directly instead of being queued.
    if (!t_thread || t_thread->outside) guest.emplace(*t_threadName ? t_threadName : "another thread", false);
    Thread& me = guest ? *guest : *t_thread;
    // The word is looked at before timeUp, so a change that comes with the deadline counts as
    // success.
    for (me.timeUp = false; word.load(std::memory_order_acquire) == value;) {
        if (me.timeUp) return false;
        std::unique_lock lock(m_lock);
        // Whoever changes the word does so before Wake takes this lock, so either the change is
        // seen here or Wake finds the thread waiting.
        if (word.load(std::memory_order_acquire) != value) return true;
        me.word = &word;
        me.until = until;
        me.what = reason.what;
        me.whose = reason.whose;
        me.endsFromOutside = reason.outside;
        if (until <= Ticks()) {
            me.timeUp = true;
            Ready(me);  // those who are ready go first
        } else {
            m_waiting.push_back(&me);
        }
        Rest(lock, me, me.takesTurns);
    }
    return true;
}

void Turns::Wake(const Word& word, int count) {
    std::unique_lock lock(m_lock);
    for (size_t i = 0; i < m_waiting.size() && count > 0;) {
        Thread* thread = m_waiting[i];
        if (thread->word != &word) {
            ++i;
            continue;
        }
        m_waiting.erase(m_waiting.begin() + i);
        Ready(*thread);
        --count;
    }
    if (m_allWait && !m_ready.empty()) PassOn(lock);
}

void Turns::GoOutside() {
    // Marks nest, and only the outermost gives up the turn. Until its ComeBack, Next does not move
    // the time.
    if (!t_thread || t_thread->outside++) return;
    std::unique_lock lock(m_lock);
    ++m_outside;
    PassOn(lock);
}

void Turns::ComeBack() {
    if (!t_thread || !t_thread->outside || --t_thread->outside) return;
    std::unique_lock lock(m_lock);
    --m_outside;
    Ready(*t_thread);
    Rest(lock, *t_thread, false);
}

bool Turns::LookOutside() {
    Turns& turns = TheTurns();
    std::unique_lock lock(turns.m_lock);
    // End clears s_driven before it notifies, which ends this wait too.
    turns.m_allWaitChanged.wait(lock, [&] { return turns.m_allWait || !Driven(); });
    if (!Driven()) return false;
    turns.PassOn(lock);
    return true;
}

void Turns::Ready(Thread& thread) {
    if (thread.takesTurns) {
        m_ready.push_back(&thread);
    } else {
        thread.Give();
    }
}

// Unlocks, like the next one.
void Turns::PassOn(std::unique_lock<std::mutex>& lock) {
    Thread* next = Next(lock);
    lock.unlock();
    if (next) next->Give();
}

// Returns when it is the turn of `me`, or when its wait is over and it takes no turns.
void Turns::Rest(std::unique_lock<std::mutex>& lock, Thread& me, bool hadTurn) {
    // A thread that had no turn acts only when all wait: its new deadline may be the one that lets
    // time move on.
    Thread* next = hadTurn || m_allWait ? Next(lock) : nullptr;
    lock.unlock();
    // Next chose the caller itself and did not set its `turn` word, so there is nothing to wait
    // for.
    if (next == &me) return;
    if (next) next->Give();
    AwaitTurn(me);
}

Turns::Thread* Turns::Next(std::unique_lock<std::mutex>& lock) {
    // Cleared before the lock is released below, so that a Wake meanwhile only fills the queue and
    // does not pass on a second turn.
    m_allWait = false;
    while (m_ready.empty()) {
        lock.unlock();
        TellDescriptors();  // what happened outside comes before any time-out
        lock.lock();
        if (!m_ready.empty()) break;
        // Time-outs may have freed only threads that take no turns; the queue is then still empty,
        // and the loop looks again.
        if (!m_outside && MoveTime()) continue;

        auto endsFromOutside = [](Thread* thread) { return thread->endsFromOutside; };
        // No time-out is left, nobody is outside and no wait can end from there, so this is a
        // deadlock.
        if (!m_outside && std::none_of(m_waiting.begin(), m_waiting.end(), endsFromOutside))
            Fail("Every thread waits, and nothing can end it.");
        m_allWait = true;
        m_allWaitChanged.notify_all();
        return nullptr;
    }
    Thread* next = m_ready.front();
    m_ready.pop_front();
    m_running = next;
    ++m_changes;
    return next;
}

// Jumps to the earliest deadline. With waits until 30, 50 and 30, the time becomes 30, the two
// that end there are released and the one until 50 stays. Waits without an end do not move it.
bool Turns::MoveTime() {
    int64_t next = kNever;
    for (Thread* thread : m_waiting) next = std::min(next, thread->until);
    if (next == kNever) return false;
    m_now.store(next, std::memory_order_relaxed);
    std::erase_if(m_waiting, [&](Thread* thread) {
        thread->timeUp = thread->until <= next;
        if (thread->timeUp) Ready(*thread);
        return thread->timeUp;
    });
    return true;
}

// Complains only when two looks in a row, 10 seconds apart, find the same m_changes. The first
// look just notes the number: with 57 at 10 seconds and 57 at 20, the list is printed at 20, and
// the wait goes on.
void Turns::AwaitTurn(Thread& me) {
    for (int before = -1; !SleepWhileInRealTime(me.turn, 0, RealTicks() + kSuspicious);) {
        std::lock_guard guard(m_lock);
        if (before == m_changes) std::fprintf(stderr, "Nothing has moved for a while.\n%s", List().c_str());
        before = m_changes;
    }
    me.turn.store(0, std::memory_order_relaxed);
}

std::string Turns::List() const {
    std::string list;
    auto add = [&](const Thread* thread) {
        bool waits = std::find(m_waiting.begin(), m_waiting.end(), thread) != m_waiting.end();
        list += "  " + thread->name;
        if (waits) {
            list += std::string(" waits for ") + thread->what + thread->whose;
            if (thread->until != kNever)
                list += Format(", %.3f s at most", 1.0 * (thread->until - Ticks()) / kTicksPerSecond);
        } else {
            list += thread == m_running ? " runs" : thread->outside ? " waits for something outside" : " is ready";
        }
        list += "\n";
    };
    for (const Thread* thread : m_threads) add(thread);
    // Threads that take no turns are not in m_threads and are known only while they wait.
    for (const Thread* thread : m_waiting)
        if (!thread->takesTurns) add(thread);
    return list;
}

// The caller has to hold m_lock, since the list walks the queues.
void Turns::Fail(const char* why) const {
    std::fprintf(stderr, "%s\n%s", why, List().c_str());
    std::abort();
}

}  // namespace platform
