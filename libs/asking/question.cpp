#include "libs/asking/question.h"

#include <deque>
#include <map>
#include <mutex>

#include "platform/window/posted_calls.h"

namespace asking {
namespace {

// What a window asks one service, one after another.
class Line : public std::enable_shared_from_this<Line> {
public:
    explicit Line(QObject* window) : m_post(window) {}

    void Add(std::function<Hearing()> ask) {
        ++m_unheard;
        std::lock_guard guard(m_lock);
        m_waiting.push_back(std::move(ask));
        if (std::exchange(m_isBusy, true)) return;
        platform::StartWork([line = shared_from_this()] {
            while (const auto next = line->Next()) line->Report(next());
        });
    }

    bool IsAwaited() const { return m_unheard > 0; }

private:
    std::function<Hearing()> Next() {
        std::lock_guard guard(m_lock);
        m_isBusy = !m_waiting.empty();
        if (!m_isBusy) return {};
        auto next = std::move(m_waiting.front());
        m_waiting.pop_front();
        return next;
    }

    void Report(Hearing hear) {
        m_post([line = shared_from_this(), hear = std::move(hear)] {
            --line->m_unheard;
            hear();
        });
    }

    const platform::Post m_post;
    int m_unheard = 0;  // of the thread of the windows alone
    std::mutex m_lock;
    std::deque<std::function<Hearing()>> m_waiting;
    bool m_isBusy = false;
};

using Lines = std::map<std::string, std::shared_ptr<Line>>;  // by service
std::map<const QObject*, Lines> g_lines;                     // by window, as long as it lives

}  // namespace

void Ask(QObject* window, const std::string& service, std::function<Hearing()> ask) {
    const auto [lines, isNew] = g_lines.try_emplace(window);
    if (isNew) QObject::connect(window, &QObject::destroyed, [window] { g_lines.erase(window); });
    std::shared_ptr<Line>& line = lines->second[service];
    if (!line) line = std::make_shared<Line>(window);
    line->Add(std::move(ask));
}

bool Awaits(const QObject* window, const std::string& service) {
    const auto lines = g_lines.find(window);
    if (lines == g_lines.end()) return false;
    const auto line = lines->second.find(service);
    return line != lines->second.end() && line->second->IsAwaited();
}

}  // namespace asking
