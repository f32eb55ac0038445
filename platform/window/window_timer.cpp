/*
 * Rings a function after a time, once or repeatedly, by a QTimer or, where a driven clock exists,
 * by that clock. Both ways lead to State::Ring(), which works out the next due time and then calls
 * the function. The due time also tells whether the timer runs.
 */
#include "platform/window/window_timer.h"

#include <QTimer>

#include "platform/time/blocking.h"
#include "platform/window/loop.h"

namespace platform {

class WindowTimer::State : public std::enable_shared_from_this<State> {
public:
    explicit State(std::function<void()> ring) : m_ring(std::move(ring)) {
        m_timer.setTimerType(Qt::PreciseTimer);
        m_timer.setSingleShot(true);
        QObject::connect(&m_timer, &QTimer::timeout, [this] { Ring(); });
    }

    void Start(int milliseconds, bool again) {
        Stop();
        // At least 1, because a period of 0 stands for ringing once.
        m_period = again ? std::max(milliseconds, 1) : 0;
        m_due = After(milliseconds);
        Arm();
    }

    void Stop() {
        m_due = kNever;
        m_timer.stop();
        StopDrivenTimer(&m_timer);
    }

    bool Runs() const { return m_due != kNever; }

private:
    void Arm() {
        if (DrivenClock::Exists()) return SetDrivenTimer(&m_timer, m_due, [this] { Ring(); });
        // Rounded up, so that the QTimer doesn't ring before the due time: a single tick left
        // makes a whole millisecond.
        const int64_t left = (m_due - Ticks() + kTicksPerMillisecond - 1) / kTicksPerMillisecond;
        m_timer.start(static_cast<int>(std::max<int64_t>(left, 0)));
    }

    void Ring() {
        if (!Runs()) return;  // stopped while the ring was on its way
        // The function may destroy the WindowTimer, which lets go of this state; the copy keeps it
        // alive until the function has returned.
        const auto keep = shared_from_this();
        if (m_period) {
            // By the clock, without falling behind or catching up with a burst.
            m_due = std::max(m_due + m_period * kTicksPerMillisecond, Ticks());
            // Armed before the function is called, so that a Stop() or Start() in it has the last
            // word.
            Arm();
        } else {
            m_due = kNever;
        }
        m_ring();
    }

    std::function<void()> m_ring;
    QTimer m_timer;
    int m_period = 0;  // milliseconds; 0 rings once
    int64_t m_due = kNever;
};

WindowTimer::WindowTimer(std::function<void()> ring) : m_state(std::make_shared<State>(std::move(ring))) {}

WindowTimer::~WindowTimer() {
    m_state->Stop();
}

void WindowTimer::Start(int milliseconds) {
    m_state->Start(milliseconds, true);
}

void WindowTimer::StartOnce(int milliseconds) {
    m_state->Start(milliseconds, false);
}

void WindowTimer::Stop() {
    m_state->Stop();
}

bool WindowTimer::Runs() const {
    return m_state->Runs();
}

}  // namespace platform
