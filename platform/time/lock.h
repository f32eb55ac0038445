// Locks within a process. Both go through the clock and can be taken again by the thread that holds them.
#pragma once

#include <memory>
#include <mutex>

#include "platform/time/clock.h"

namespace platform {

// Serves std::lock_guard and std::unique_lock.
class Lock {
public:
    Lock();
    ~Lock();
    Lock(const Lock&) = delete;
    Lock& operator=(const Lock&) = delete;

    void lock();
    bool try_lock();
    bool LockFor(int milliseconds);
    void unlock();

private:
    struct State;
    std::unique_ptr<State> m_state;
};

using Guard = std::lock_guard<Lock>;

}  // namespace platform
