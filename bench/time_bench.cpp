// How late threads wake, and how dear events and locks are, beside what the system itself offers. Each line measures
// both by turns and gives their ratio.

#include <algorithm>
#include <atomic>
#include <functional>
#include <mutex>
#include <vector>

#include <benchmark/benchmark.h>
#include <linux/futex.h>
#include <sys/syscall.h>
#include <unistd.h>

#include "platform/time/event.h"
#include "platform/time/lock.h"
#include "platform/time/thread.h"

namespace {

using namespace platform;

// Sets the platform layer's waits, events and locks against bare system counterparts by turns
// within one iteration, so that a slow spell tends to touch both. Waiting and waking add a sample
// per iteration to two Samples, which Report turns into medians and 99th percentiles; shorter
// calls go through Compare, in batches. Read the counters: the time that the library itself prints
// covers both halves together.
int64_t Nanoseconds() {
    timespec now;
    clock_gettime(CLOCK_MONOTONIC, &now);
    return now.tv_sec * 1'000'000'000 + now.tv_nsec;
}

class Samples {
public:
    void Add(int64_t nanoseconds) { m_all.push_back(nanoseconds); }
    // Gives microseconds. The rank is cut to a whole index: of 500 samples, 0.99 gives 494.01 and
    // so index 494. There must be at least one sample, or the size less one wraps.
    double At(double part) {
        std::sort(m_all.begin(), m_all.end());
        return m_all[static_cast<size_t>(part * (m_all.size() - 1))] / 1000.0;
    }

private:
    std::vector<int64_t> m_all;
};

void Report(benchmark::State& state, Samples& ours, Samples& bare) {
    state.counters["us"] = ours.At(0.5);
    state.counters["bare_us"] = bare.At(0.5);
    state.counters["ratio"] = ours.At(0.5) / bare.At(0.5);
    state.counters["p99_us"] = ours.At(0.99);
    state.counters["p99_ratio"] = ours.At(0.99) / bare.At(0.99);
}

// As many events as the busiest thread of a sign waits for.
struct ManyEvents {
    // The list points into this object's own array, so the object must stay where it was built.
    ManyEvents() {
        for (Event& event : events) list.push_back(&event);
    }
    Event events[26];
    std::vector<Event*> list;
};

void WakeLateness(benchmark::State& state, Priority priority) {
    ManyEvents many;
    Samples ours, bare;
    // The loop runs in the new thread because the priority is that thread's. Join must come before
    // Report, which reads what the thread gathered.
    Thread(
        "waiting",
        [&] {
            for (auto _ : state) {
                int64_t due = Ticks() + 2 * kTicksPerMillisecond;
                // Nothing sets these events, so the wait lasts until its deadline.
                WaitAnyUntil(many.list, due);
                // Ticks are of 100 ns: 30 ticks late are stored as 3,000 ns.
                ours.Add((Ticks() - due) * 100);

                int64_t bareDue = Nanoseconds() + 2'000'000;
                timespec moment = {bareDue / 1'000'000'000, bareDue % 1'000'000'000};
                clock_nanosleep(CLOCK_MONOTONIC, TIMER_ABSTIME, &moment, nullptr);
                bare.Add(Nanoseconds() - bareDue);
            }
        },
        Thread::Running, priority)
        .Join();
    Report(state, ours, bare);
}
BENCHMARK_CAPTURE(WakeLateness, Normal, Priority::Normal)->Iterations(500)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(WakeLateness, High, Priority::High)->Iterations(500)->Unit(benchmark::kMicrosecond);

class BareEvent {
public:
    void Set() {
        m_word.store(1);
        syscall(SYS_futex, &m_word, FUTEX_WAKE_PRIVATE, 1);
    }
    // The exchange takes the signal and clears it in one step. The kernel sleeps only if the word
    // is still 0, so a Set just before the call is not missed. Two Sets before a Wait count as
    // one.
    void Wait() {
        while (!m_word.exchange(0)) syscall(SYS_futex, &m_word, FUTEX_WAIT_PRIVATE, 0, nullptr);
    }

private:
    std::atomic<uint32_t> m_word = 0;
};

// There and back between two threads.
void SetToWake(benchmark::State& state) {
    Event there(Event::Auto), back(Event::Auto), stop;
    BareEvent bareThere, bareBack;
    std::atomic<bool> ends = false;
    Thread ourEcho("echo", [&] {
        while (WaitAny({&stop, &there}) != 0) back.Set();
    });
    Thread bareEcho("bare echo", [&] {
        for (;;) {
            bareThere.Wait();
            if (ends) return;
            bareBack.Set();
        }
    });
    Samples ours, bare;
    for (auto _ : state) {
        int64_t start = Nanoseconds();
        there.Set();
        back.Wait();
        int64_t middle = Nanoseconds();
        bareThere.Set();
        bareBack.Wait();
        ours.Add(middle - start);
        bare.Add(Nanoseconds() - middle);
    }
    stop.Set();
    // Must come before the last Set: the bare echo looks at this flag only after it wakes, and
    // would otherwise answer and wait again.
    ends = true;
    bareThere.Set();
    Report(state, ours, bare);
}
BENCHMARK(SetToWake)->Iterations(20'000)->Unit(benchmark::kMicrosecond);

// Batches of 1,000 spread the cost of reading the clock: 25,000 ns for a batch are 25 ns a call.
// Both sides pay for std::function, which draws the ratio towards 1.
void Compare(benchmark::State& state, const std::function<void()>& ours, const std::function<void()>& bare) {
    int64_t oursTook = 0, bareTook = 0;
    for (auto _ : state) {
        int64_t start = Nanoseconds();
        for (int i = 0; i < 1000; ++i) ours();
        int64_t middle = Nanoseconds();
        for (int i = 0; i < 1000; ++i) bare();
        oursTook += middle - start;
        bareTook += Nanoseconds() - middle;
    }
    state.counters["ns"] = oursTook / 1000.0 / state.iterations();
    state.counters["bare_ns"] = bareTook / 1000.0 / state.iterations();
    state.counters["ratio"] = 1.0 * oursTook / bareTook;
}

void SetThatWakesNobody(benchmark::State& state) {
    Event event;
    std::mutex mutex;
    Compare(
        state, [&] { event.Set(); }, [&] { std::lock_guard guard(mutex); });
}
BENCHMARK(SetThatWakesNobody);

void FreeLock(benchmark::State& state) {
    Lock lock;
    std::recursive_mutex mutex;
    Compare(
        state, [&] { std::lock_guard guard(lock); }, [&] { std::lock_guard guard(mutex); });
}
BENCHMARK(FreeLock);

}  // namespace
