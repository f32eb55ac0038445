/*
 * Runs work in the background while the caller waits, and shows a window with a bar and Cancel if
 * it takes longer than a moment. The work and the window share a Progress: the work reports into
 * it under a lock, and the window reads a copy at each tick of its timer. Cancelling only asks;
 * the work learns of it from the result of Report() or through the function given to OnCancel().
 */
#include "platform/window/progress.h"

#include <QAbstractButton>
#include <QApplication>
#include <QEventLoop>
#include <QLabel>
#include <QProgressBar>
#include <QPushButton>
#include <algorithm>

#include "platform/window/dialog.h"
#include "platform/window/posted_calls.h"
#include "platform/window/prompts.h"
#include "platform/window/wait_cursor.h"
#include "platform/window/window_timer.h"

namespace platform {
namespace {

constexpr int kMoment = 300;  // milliseconds that nobody needs a window for
constexpr int kLookForClicks = 10;
constexpr int kPeriod = 50;         // at which the window is brought up to date
constexpr int kLongestStop = 3000;  // after Cancel
constexpr int kSteps = 1000;        // of the bar
constexpr int kText = 1291, kBar = 1290;

class ProgressWindow : public Dialog {
public:
    ProgressWindow(std::string_view title, std::shared_ptr<Progress> progress, QWidget* parent)
        : Dialog(kProgressWindow, title, parent), m_progress(std::move(progress)) {
        auto* text = Make<QLabel>(kText, " ");
        text->setMinimumWidth(text->fontMetrics().averageCharWidth() * 50);
        SetContents(Column({text, Make<QProgressBar>(kBar)}), {kCancel});
        Control<QPushButton>(kCancel.number)->setAutoDefault(false);  // Enter may be meant for what was there before
        Show();
        m_timer.Start(kPeriod);
    }

    void reject() override {
        // A second Escape or click must neither cancel again nor start the time limit anew.
        if (m_progress->IsCancelled()) return;
        m_progress->Cancel();
        Control<QPushButton>(kCancel.number)->setEnabled(false);
        // Work that doesn't stop in time is left behind: the window closes and WaitWithProgress()
        // returns false while it may still be running. It must therefore not rely on the caller's
        // locals.
        if (!m_progress->KeepsWaiting()) m_stop.StartOnce(kLongestStop);
    }

private:
    void Show() {
        const Progress::State state = m_progress->Get();
        auto* text = Control<QLabel>(kText);
        const QString waitsFor = state.text.empty() ? windowTitle() + QStringLiteral("...") : ToQt(state.text);
        const QString shown = m_progress->IsCancelled() ? QStringLiteral("Cancelling...") : waitsFor;
        text->setText(text->fontMetrics().elidedText(shown, Qt::ElideMiddle, text->width()));
        auto* bar = Control<QProgressBar>(kBar);
        // A range of 0 to 0 makes Qt show a bar that is merely busy, for work of unknown length.
        bar->setRange(0, state.total > 0 ? kSteps : 0);
        // Scaled, since byte counts may not fit the bar's int: 3 of 4 billion gives 750.
        if (state.total > 0) bar->setValue(static_cast<int>(state.done * kSteps / state.total));
    }

    std::shared_ptr<Progress> m_progress;
    WindowTimer m_timer{[this] { Show(); }};
    WindowTimer m_stop{[this] { QDialog::reject(); }};
};

}  // namespace

bool Progress::Report(int64_t done, int64_t total, std::string_view text) {
    std::lock_guard guard(m_lock);
    m_state.done = done;
    m_state.total = total;
    m_state.text = text;
    return !IsCancelled();
}

Progress::State Progress::Get() const {
    std::lock_guard guard(m_lock);
    return m_state;
}

void Progress::OnCancel(std::function<void()> stop) {
    std::lock_guard guard(m_lock);
    m_stop = std::move(stop);
}

void Progress::Cancel() {
    m_isCancelled = true;
    std::unique_lock guard(m_lock);
    // Copied under the lock but called without it, so that it may use this Progress itself and
    // doesn't hold up a Report().
    const std::function<void()> stop = m_stop;
    guard.unlock();
    if (stop) stop();
}

void FinishClicks() {
    const auto isPressed = [](const QWidget* widget) {
        const auto* button = qobject_cast<const QAbstractButton*>(widget);
        return button && button->isDown();
    };
    QEventLoop clicks;
    WindowTimer look([&] {
        if (std::ranges::none_of(QApplication::allWidgets(), isPressed)) clicks.quit();
    });
    WindowTimer patience([&] { clicks.quit(); });  // somebody may hold one down
    // Waits only for buttons that are down without the mouse, as after animateClick(). With a
    // mouse button held, waiting without user input would never see it released.
    if (QApplication::mouseButtons() != Qt::NoButton || std::ranges::none_of(QApplication::allWidgets(), isPressed))
        return;
    look.Start(kLookForClicks);
    patience.StartOnce(kMoment);
    clicks.exec(QEventLoop::ExcludeUserInputEvents);
}

bool WaitWithProgress(QWidget* parent, std::string_view title, const std::shared_ptr<Progress>& progress,
                      std::function<void()> work) {
    ProgressWindow window(title, progress, parent ? parent : AskingWindow());
    QEventLoop moment;
    WindowTimer patience([&] { moment.quit(); });
    bool hasEnded = false;
    InBackground(&window, std::move(work), [&] {
        // Set before the loops are left, since the code after them decides by it.
        hasEnded = true;
        moment.quit();
        window.done(QDialog::Accepted);
    });
    patience.StartOnce(kMoment);
    {
        const WaitCursor busy;
        // Input stays queued during this first moment, so no click reaches the windows behind
        // before the progress window blocks them.
        moment.exec(QEventLoop::ExcludeUserInputEvents);
    }
    // Skipped when the work was quick: done() has been called by then, and nothing would close the
    // window again.
    if (!hasEnded) window.exec();
    // A program that is to end has left all loops.
    while (!hasEnded && progress->KeepsWaiting()) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    // True says that the work came to its end, which it may do after Cancel, too.
    return hasEnded;
}

}  // namespace platform
