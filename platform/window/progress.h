// Long work that a person waits for. It runs in a thread of its own; a window tells how far it is and has a Cancel
// button as soon as it takes more than a moment.
//
//     const auto written = RunWithProgress(this, "Adding Frames", [frames = std::move(frames)](Progress& progress) {
//         int done = 0;
//         while (done < std::ssize(frames) && progress.Report(done, std::ssize(frames))) Write(frames[done++]);
//         return done;
//     });
#pragma once

#include <QWidget>
#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

namespace platform {

inline constexpr int kProgressWindow = 5191;

class Progress {
public:
    // As often as there is something to tell, from any thread. An unknown total is 0. False once the person has
    // cancelled: the work then ends, with what it has.
    bool Report(int64_t done, int64_t total, std::string_view text = {});

    struct State {
        int64_t done = 0;
        int64_t total = 0;
        std::string text;
    };
    State Get() const;

    // The person waits until the work has ended, also after Cancel. For work on what windows show.
    void KeepWaiting() { m_keepsWaiting = true; }
    bool KeepsWaiting() const { return m_keepsWaiting; }

    // Ends what the work may be waiting for when the person cancels. It is called in the thread of the windows, perhaps
    // after the work has ended.
    void OnCancel(std::function<void()> stop);

    void Cancel();
    bool IsCancelled() const { return m_isCancelled; }

private:
    mutable std::mutex m_lock;
    State m_state;
    std::function<void()> m_stop;
    std::atomic<bool> m_isCancelled = false;
    std::atomic<bool> m_keepsWaiting = false;
};

// Keeps everything but its own window from being used until the work has ended. False when the person has cancelled it
// and it went on nevertheless, as it does when a machine does not answer.
bool WaitWithProgress(QWidget* parent, std::string_view title, const std::shared_ptr<Progress>& progress,
                      std::function<void()> work);

// A button that was pressed by a key acts a moment later. Before work on what windows show, so that it comes first.
void FinishClicks();

// What the work gave, also after Cancel; nothing when it did not stop. As it may go on then, it must hold all that it
// needs and touch nothing that windows show.
template <class Work>
auto RunWithProgress(QWidget* parent, std::string_view title, Work work) {
    using Result = std::invoke_result_t<Work, Progress&>;
    auto progress = std::make_shared<Progress>();
    auto result = std::make_shared<std::optional<Result>>();
    auto run = [=, work = std::move(work)]() mutable { result->emplace(work(*progress)); };
    const bool hasEnded = WaitWithProgress(parent, title, progress, std::move(run));
    return hasEnded ? std::move(*result) : std::nullopt;
}

}  // namespace platform
