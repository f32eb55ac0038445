#include "apps/mirror/runner.h"

namespace mirror {

MirrorRunner::MirrorRunner(Listener listener) : m_listener(std::move(listener)) {}

MirrorRunner::~MirrorRunner() {
    m_shared->isClosing.Set();
    StopAll();
    platform::StartWork([mirrors = std::move(m_mirrors)]() mutable { mirrors.reset(); });
}

MirrorHost MirrorRunner::Host(bool isAutomatic) {
    const auto log = [this, shared = m_shared, post = m_post](const std::string& text, LogKind kind) {
        std::lock_guard guard(shared->lock);
        shared->lines.push_back({text, kind});
        if (shared->lines.size() == 1) post([this] { TellLog(); });
    };
    // The window may be waiting for the mirrors to end; then nobody answers.
    const auto signIn = [this, shared = m_shared, post = m_post](const std::string& server,
                                                                 const std::string& refused) {
        struct Answer {
            platform::Event isGiven;
            std::optional<Account> account;
        };
        const auto answer = std::make_shared<Answer>();
        post([this, server, refused, answer] {
            answer->account = m_listener.signIn(server, refused);
            answer->isGiven.Set();
        });
        return platform::WaitAny({&shared->isClosing, &answer->isGiven}) == 0 ? std::nullopt : answer->account;
    };
    return {.log = log,
            .usesFatTolerance = [shared = m_shared] { return shared->usesFatTolerance.load(); },
            .isAutomatic = isAutomatic,
            .signIn = signIn};
}

void MirrorRunner::TellLog() {
    std::vector<LogLine> lines;
    {
        std::lock_guard guard(m_shared->lock);
        lines.swap(m_shared->lines);
    }
    if (!lines.empty()) m_listener.log(lines);
}

void MirrorRunner::StartAll(std::span<const CLxMirrorDef> mirrors, bool isAutomatic) {
    m_mirrors->StartAll(mirrors, Host(isAutomatic), [this, post = m_post, number = ++m_starts](int started) {
        post([this, started, number] {
            if (number == m_starts) m_listener.allStarted(started);
        });
    });
}

void MirrorRunner::Reflect(const CLxMirrorDef& mirror) {
    m_mirrors->Reflect(mirror, Host(), [this, post = m_post, number = ++m_starts] {
        post([this, number] {
            if (number == m_starts) m_listener.reflectionEnded();
        });
    });
}

void MirrorRunner::StopAll() {
    ++m_starts;
    m_mirrors->StopAll();
}

}  // namespace mirror
