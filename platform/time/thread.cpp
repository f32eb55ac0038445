/*
 * Runs a body in a thread that waits at a gate, and lets others wait for its end through words
 * that follow the clock. The maker and the thread share one State: `open` lets the body begin,
 * `ended` tells that it is over. Turns learns of a thread before it starts and when it leaves.
 */
#include "platform/time/thread.h"

#include <climits>
#include <system_error>
#include <thread>
#include <utility>

#include <pthread.h>
#include <sched.h>
#include <sys/prctl.h>
#include <sys/resource.h>

#include "platform/time/turns.h"

namespace platform {
namespace {

// Threads that this one starts begin at the ordinary priority again.
void Wish(Priority priority) {
    sched_param none = {};
    switch (priority) {
        case Priority::Low:
            // On Linux this reaches the calling thread alone, so Wish has to run in the thread it
            // is for.
            setpriority(PRIO_PROCESS, 0, 5);
            break;
        case Priority::Normal:
            break;
        case Priority::High:
            sched_setscheduler(0, SCHED_OTHER | SCHED_RESET_ON_FORK, &none);
            setpriority(PRIO_PROCESS, 0, -10);
            prctl(PR_SET_TIMERSLACK, 1);  // else the system may wake it 50 us late to save power
            break;
        case Priority::RealTime:
            sched_param lowest = {sched_get_priority_min(SCHED_RR)};
            if (sched_setscheduler(0, SCHED_RR | SCHED_RESET_ON_FORK, &lowest)) Wish(Priority::High);
            break;
    }
}

}  // namespace

struct Thread::State {
    std::string name;
    std::function<void()> body;
    Word open{0};
    Word ended{0};
    Turns::Thread* turn = nullptr;
    std::thread thread;

    void Open() {
        open.store(1, std::memory_order_release);
        Wake(open);
    }
    void Run(Priority priority) {
        name.copy(t_threadName, sizeof t_threadName - 1);
        pthread_setname_np(pthread_self(), t_threadName);
        Wish(priority);
        Turns::Enter(turn);
        SleepWhile(open, 0, kNever, {"its start"});
        // The exchange destroys the body, with all it captured, before `ended` is set, so whoever
        // joins finds it gone.
        std::exchange(body, nullptr)();
        ended.store(1, std::memory_order_release);
        Wake(ended, INT_MAX);
        Turns::Leave();
    }
};

Thread::Thread(std::string name, std::function<void()> body, Gate gate, Priority priority)
    : m_state(std::make_shared<State>()) {
    m_state->name = std::move(name);
    m_state->body = std::move(body);
    if (gate == Running) m_state->open = 1;
    // Queued here rather than by the new thread, so the order of turns does not depend on when the
    // system starts it.
    m_state->turn = Turns::Add(m_state->name);
    try {
        m_state->thread = std::thread([state = m_state, priority] { state->Run(priority); });
    } catch (const std::system_error&) {
        Turns::Remove(m_state->turn);
        m_state.reset();
    }
}

Thread& Thread::operator=(Thread&& other) noexcept {
    if (this != &other) {
        // Dies after the new state is in place; its destructor opens the old gate and joins.
        Thread former(std::move(*this));
        m_state = std::move(other.m_state);
    }
    return *this;
}

Thread::~Thread() {
    if (!m_state) return;
    // A suspended thread would not end by itself, and Join would wait forever.
    m_state->Open();
    Join();
}

void Thread::Resume() {
    if (m_state) m_state->Open();
}

bool Thread::Join(int milliseconds) {
    if (!m_state) return true;
    // Waits by the clock, so that a driven one can give the turn to others; the system's join
    // comes after the body is over.
    if (!SleepWhile(m_state->ended, 0, After(milliseconds), {"the end of ", m_state->name.c_str()})) return false;
    if (m_state->thread.joinable()) m_state->thread.join();
    return true;
}

bool Thread::HasEnded() const {
    return !m_state || m_state->ended.load(std::memory_order_acquire);
}

}  // namespace platform
