// Work aside that has to follow a person's hand: of all that is asked for while something is being done, only the last
// is done next. What was done is always shown, so that a window moves along.
#pragma once

#include <functional>
#include <utility>

#include "platform/window/posted_calls.h"

class NewestWork {
public:
    explicit NewestWork(QObject* window) : m_window(window) {}
    NewestWork(const NewestWork&) = delete;
    NewestWork& operator=(const NewestWork&) = delete;

    // As platform::InBackground. Both end with the window.
    template <class Work, class Done>
    void Ask(Work work, Done done) {
        m_next = [this, work = std::move(work), done = std::move(done)] {
            platform::InBackground(m_window, work, [this, done](auto result) {
                m_isBusy = false;
                done(std::move(result));
                Begin();
            });
        };
        Begin();
    }

    bool IsBusy() const { return m_isBusy; }

private:
    void Begin() {
        if (m_isBusy || !m_next) return;
        m_isBusy = true;
        std::exchange(m_next, nullptr)();
    }

    QObject* const m_window;
    std::function<void()> m_next;
    bool m_isBusy = false;
};
