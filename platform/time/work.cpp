/*
 * Keeps each piece of work as a thread with its optional `end`, in one list under one lock.
 * StartWork adds to the list, EndWork calls the ends, and JoinWork empties it from the back.
 * EndWork belongs before JoinWork, which would otherwise wait for work that goes on until it is
 * told.
 */
#include "platform/time/work.h"

#include <algorithm>
#include <mutex>
#include <vector>

#include "platform/time/thread.h"

namespace platform {
namespace {

struct Work {
    Thread thread;
    std::function<void()> end;
};

std::mutex g_lock;
std::vector<Work> g_work;

}  // namespace

void StartWork(std::function<void()> work, std::function<void()> end) {
    std::lock_guard guard(g_lock);
    std::erase_if(g_work, [](const Work& former) { return former.thread.HasEnded(); });
    g_work.push_back({Thread("work", std::move(work)), std::move(end)});
}

void EndWork() {
    std::lock_guard guard(g_lock);
    // The lock is held meanwhile, so an `end` must not call StartWork, EndWork or JoinWork.
    for (const Work& work : g_work)
        if (work.end) work.end();
}

bool JoinWork(int64_t until, const std::function<void()>& meanwhile) {
    constexpr int64_t kLongestWait = 20 * kTicksPerMillisecond;
    const auto wait = [&](Thread& thread) {
        const int64_t left = std::clamp<int64_t>(until - Ticks(), 0, kLongestWait);
        // Rounded up: half a millisecond left gives 1, where 0 would make the caller's loop spin.
        return thread.Join(static_cast<int>((left + kTicksPerMillisecond - 1) / kTicksPerMillisecond));
    };
    std::unique_lock guard(g_lock);
    while (!g_work.empty()) {
        Work work = std::move(g_work.back());
        g_work.pop_back();
        // Unlocked during the wait, so that the work can call StartWork itself; the loop then
        // joins what that added, too.
        guard.unlock();
        while (!wait(work.thread) && Ticks() < until)
            if (meanwhile) meanwhile();
        guard.lock();
        if (!work.thread.HasEnded()) {
            g_work.push_back(std::move(work));
            return false;
        }
    }
    return true;
}

}  // namespace platform
