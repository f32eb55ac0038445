#include "platform/time/lock.h"

#ifdef __SANITIZE_THREAD__
#include <sanitizer/tsan_interface.h>
#endif

#include "platform/time/blocking.h"

namespace platform {
namespace {

// Two bits of Lock::State::word.
constexpr uint32_t kHeld = 1;
constexpr uint32_t kAwaited = 2;  // somebody is in the queue

constexpr int64_t kPatience = kTicksPerMillisecond;

struct Sleeper {
    enum : uint32_t { Asleep, Called, Owner };  // called to try again, or made the owner

    const char* thread;
    int64_t since;
    Word state{Asleep};
    Sleeper* next = nullptr;
};

constinit std::mutex g_queues;  // guards the queues of all locks; taken only when threads meet at one

// The thread sanitizer names locks that threads take in different orders, if it is told of each.
#ifdef __SANITIZE_THREAD__
bool TellTaken(void* lock, bool isTried) {
    const unsigned how = isTried ? __tsan_mutex_try_lock : 0;
    __tsan_mutex_pre_lock(lock, how);
    __tsan_mutex_post_lock(lock, how, 0);
    return true;
}
void TellLeft(void* lock) {
    __tsan_mutex_pre_unlock(lock, 0);
    __tsan_mutex_post_unlock(lock, 0);
}
#else
bool TellTaken(void*, bool) {
    return true;
}
void TellLeft(void*) {}
#endif

}  // namespace

// The one who unlocks calls the first in the queue and leaves the lock free, so that whoever runs can take it: quickest
// for all while locks are held briefly. A thread that has waited longer than kPatience is made the owner instead, else
// it might starve beside one that lets go and locks again at once.
struct Lock::State {
    Word word{0};
    std::atomic<const char*> owner{nullptr};
    int depth = 0;
    Sleeper* first = nullptr;

    bool TryLock(const char* thread) {
        uint32_t free = 0;
        if (!word.compare_exchange_strong(free, kHeld, std::memory_order_acquire, std::memory_order_relaxed))
            return false;
        Own(thread);
        return true;
    }
    void Own(const char* thread) {
        owner.store(thread, std::memory_order_relaxed);
        depth = 1;
    }
    bool Queue(const char* thread, int64_t until);
    void Leave(Sleeper& sleeper);
    void Call();
};

bool Lock::State::Queue(const char* thread, int64_t until) {
    Sleeper me{thread, Ticks()};
    std::unique_lock guard(g_queues);
    for (bool again = false;; again = true) {
        if (!(word.fetch_or(kAwaited, std::memory_order_acquire) & kHeld)) {
            word.store(first ? kHeld | kAwaited : kHeld, std::memory_order_relaxed);
            Own(thread);
            return true;
        }
        Sleeper** place = &first;
        while (*place && !again) place = &(*place)->next;  // one that was called keeps its place in front
        me.next = *place;
        *place = &me;
        me.state.store(Sleeper::Asleep, std::memory_order_relaxed);

        const char* holder = owner.load(std::memory_order_relaxed);
        guard.unlock();
        SleepWhile(me.state, Sleeper::Asleep, until, {"a lock held by ", holder ? holder : ""});
        guard.lock();

        switch (me.state.load(std::memory_order_relaxed)) {
            case Sleeper::Owner:
                return true;
            case Sleeper::Asleep:
                Leave(me);
                return false;
        }
    }
}

void Lock::State::Leave(Sleeper& sleeper) {
    Sleeper** place = &first;
    while (*place != &sleeper) place = &(*place)->next;
    *place = sleeper.next;
    if (!first) word.fetch_and(~kAwaited, std::memory_order_relaxed);
}

void Lock::State::Call() {
    std::unique_lock guard(g_queues);
    Sleeper* called = first;
    if (!called) {  // it gave up meanwhile
        word.store(0, std::memory_order_release);
        return;
    }
    first = called->next;
    uint32_t awaited = first ? kAwaited : 0;
    Word& state = called->state;
    if (Ticks() - called->since > kPatience) {
        Own(called->thread);
        word.store(kHeld | awaited, std::memory_order_relaxed);
        state.store(Sleeper::Owner, std::memory_order_release);
    } else {
        word.store(awaited, std::memory_order_release);
        state.store(Sleeper::Called, std::memory_order_release);
    }
    guard.unlock();
    Wake(state);
}

Lock::Lock() : m_state(new State) {}

Lock::~Lock() = default;

void Lock::lock() {
    LockFor(kForever);
}

bool Lock::try_lock() {
    return LockFor(0);
}

bool Lock::LockFor(int milliseconds) {
    const char* thread = t_threadName;
    if (m_state->owner.load(std::memory_order_relaxed) == thread) {
        ++m_state->depth;
        return true;
    }
    const bool isTried = milliseconds == 0;
    const bool isTaken = m_state->TryLock(thread) || (!isTried && m_state->Queue(thread, After(milliseconds)));
    return isTaken && TellTaken(m_state.get(), isTried);
}

void Lock::unlock() {
    if (--m_state->depth > 0) return;
    TellLeft(m_state.get());
    m_state->owner.store(nullptr, std::memory_order_relaxed);
    uint32_t held = kHeld;
    if (!m_state->word.compare_exchange_strong(held, 0, std::memory_order_release, std::memory_order_relaxed))
        m_state->Call();
}

}  // namespace platform
