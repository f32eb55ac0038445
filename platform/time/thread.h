// Threads that start behind a gate and end because they are woken and joined; nothing is ever killed.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "platform/time/clock.h"

namespace platform {

enum class Priority { Low, Normal, High, RealTime };  // a wish; a refusal is ignored

class Thread {
public:
    enum Gate { Running, Suspended };

    Thread() = default;
    Thread(std::string name, std::function<void()> body, Gate gate = Running, Priority priority = Priority::Normal);
    Thread(Thread&&) noexcept = default;
    Thread& operator=(Thread&& other) noexcept;  // joins what it held
    ~Thread();                                   // opens the gate and joins

    bool Exists() const { return m_state != nullptr; }
    void Resume();
    bool Join(int milliseconds = kForever);  // false when it still runs
    bool HasEnded() const;

private:
    struct State;
    std::shared_ptr<State> m_state;
};

}  // namespace platform
