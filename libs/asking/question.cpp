/*
 * Keeps a line of questions for each pair of window and service, worked off by at most one thread
 * at a time. Ask adds to the line, the thread runs the question, and the Hearing that comes back
 * is posted to the thread of the windows. g_lines and the count of unheard answers belong to that
 * thread and need no lock; the queue is shared and has m_lock. When a window is destroyed its
 * lines are closed, but what waits in them is still asked.
 */
#include "libs/asking/question.h"

#include <atomic>
#include <deque>
#include <map>
#include <mutex>

#include "platform/time/event.h"
#include "platform/window/posted_calls.h"

namespace asking {
namespace {

// An idle thread ends after this time without a new question; the next Add starts another.
constexpr int kPatience = 150;  // milliseconds

// What a window asks one service, one after another.
class Line : public std::enable_shared_from_this<Line> {
public:
    explicit Line(QObject* window) : m_post(window) {}

    void Add(std::function<Hearing()> ask) {
        ++m_unheard;
        std::lock_guard guard(m_lock);
        m_waiting.push_back(std::move(ask));
        m_wake.Set();
        // m_hasThread changes only under the lock, together with a look at the queue, so no
        // question is left without a thread. The thread holds the line by shared_ptr and may
        // outlive its entry in g_lines.
        if (std::exchange(m_hasThread, true)) return;
        platform::StartWork([line = shared_from_this()] {
            while (const auto next = line->Next()) line->Report(next());
        });
    }

    // Nothing more comes.
    void Close() {
        m_isOpen = false;
        m_wake.Set();
    }

    bool IsAwaited() const { return m_unheard > 0; }

private:
    // The thread stays for a while, since windows that ask every moment are common.
    std::function<Hearing()> Next() {
        std::unique_lock guard(m_lock);
        while (m_waiting.empty() && m_isOpen) {
            // Add needs the lock to bring what this waits for.
            guard.unlock();
            const bool isWoken = m_wake.Wait(kPatience);
            guard.lock();
            // A question may have come between the end of the wait and the lock, so the queue is
            // looked at once more below before the thread gives up.
            if (!isWoken) break;
        }
        m_hasThread = !m_waiting.empty();
        if (!m_hasThread) return {};
        auto next = std::move(m_waiting.front());
        m_waiting.pop_front();
        return next;
    }

    void Report(Hearing hear) {
        m_post([line = shared_from_this(), hear = std::move(hear)] {
            // Counted down first, so that a window which asks AwaitsService while it hears the
            // last answer gets false and may ask again.
            --line->m_unheard;
            hear();
        });
    }

    const platform::Post m_post;
    int m_unheard = 0;  // of the thread of the windows alone
    std::mutex m_lock;
    std::deque<std::function<Hearing()>> m_waiting;
    bool m_hasThread = false;
    std::atomic<bool> m_isOpen = true;
    platform::Event m_wake{platform::Event::Auto};
};

using Lines = std::map<std::string, std::shared_ptr<Line>>;  // by service
std::map<const QObject*, Lines> g_lines;                     // by window, as long as it lives

}  // namespace

void Ask(QObject* window, const std::string& service, std::function<Hearing()> ask) {
    const auto [lines, isNew] = g_lines.try_emplace(window);
    if (isNew)
        QObject::connect(window, &QObject::destroyed, [window] {
            // Taken out of the map as well as closed, since a later window may get the same
            // address and must start with new lines.
            const auto closed = g_lines.extract(window);
            for (const auto& [service, line] : closed.mapped()) line->Close();
        });
    std::shared_ptr<Line>& line = lines->second[service];
    if (!line) line = std::make_shared<Line>(window);
    line->Add(std::move(ask));
}

Patience::Patience(QObject* window, int milliseconds, std::function<void()> ring)
    : QObject(window), m_timer([this, ring = std::move(ring)] {
          // Set before ringing, so that a late failure finds it and isn't told a second time.
          m_isOver = true;
          ring();
      }) {
    m_timer.StartOnce(milliseconds);
}

bool Awaits(const QObject* window, const std::string& service) {
    const auto lines = g_lines.find(window);
    if (lines == g_lines.end()) return false;
    const auto line = lines->second.find(service);
    return line != lines->second.end() && line->second->IsAwaited();
}

}  // namespace asking
