// Data that threads share, which nobody gets without its lock:
//
//     platform::Guarded<State> shared;
//     shared->count = 1;                 // locked for the expression
//     const auto state = shared.Hold();  // until the end of the block
//     if (state->count == 1) ++state->count;
#pragma once

#include <utility>

#include "platform/time/lock.h"

namespace platform {

template <class T>
class Guarded {
public:
    template <class U>
    class Held {
    public:
        Held(Lock& lock, U& data) : m_guard(lock), m_data(data) {}
        U* operator->() const { return &m_data; }
        U& operator*() const { return m_data; }

    private:
        Guard m_guard;
        U& m_data;
    };

    template <class... Values>
    explicit Guarded(Values&&... values) : m_data{std::forward<Values>(values)...} {}

    // The thread that holds it may ask for it again.
    Held<T> Hold() { return {m_lock, m_data}; }
    Held<const T> Hold() const { return {m_lock, m_data}; }
    Held<T> operator->() { return Hold(); }
    Held<const T> operator->() const { return Hold(); }

private:
    mutable Lock m_lock;
    T m_data;
};

}  // namespace platform
