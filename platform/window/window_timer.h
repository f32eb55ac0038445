// Timers of windows, by the clock of the suite. They run while a modal dialog is open, too.
#pragma once

#include <functional>
#include <memory>

namespace platform {

class WindowTimer {
public:
    explicit WindowTimer(std::function<void()> ring);
    ~WindowTimer();
    WindowTimer(const WindowTimer&) = delete;
    WindowTimer& operator=(const WindowTimer&) = delete;

    void Start(int milliseconds);  // again and again; a timer that runs begins anew
    void StartOnce(int milliseconds);
    void Stop();
    bool Runs() const;

private:
    class State;
    std::shared_ptr<State> m_state;
};

}  // namespace platform
