#include "apps/mirror/runner.h"

#include "libs/commondlg/files/shell_files.h"

namespace mirror {

MirrorRunner::MirrorRunner(Listener listener) : m_listener(std::move(listener)) {}

MirrorRunner::~MirrorRunner() {
    m_isClosing.Set();
    StopAll();
    StopReflection();
    m_starting.Join();
    m_mirrors.reset();
    m_reflecting.Join();
}

MirrorHost MirrorRunner::Host(bool isAutomatic) {
    return {.log =
                [this](const std::string& text, LogKind kind) {
                    std::lock_guard guard(m_lock);
                    m_lines.push_back({text, kind});
                    if (m_lines.size() == 1) m_post([this] { TellLog(); });
                },
            .deleteFile = [](const std::string& path) { return lxcmnDeleteFile(path, kDeleteWithoutAsking); },
            .usesFatTolerance = [this] { return m_usesFatTolerance.load(); },
            .isAutomatic = isAutomatic,
            .signIn = [this](const std::string& server) { return AskPerson(server); }};
}

void MirrorRunner::TellLog() {
    std::vector<LogLine> lines;
    {
        std::lock_guard guard(m_lock);
        lines.swap(m_lines);
    }
    if (!lines.empty()) m_listener.log(lines);
}

// The window may be waiting for the mirrors to end; then nobody answers.
std::optional<Account> MirrorRunner::AskPerson(const std::string& server) {
    struct Answer {
        platform::Event isGiven;
        std::optional<Account> account;
    };
    const auto answer = std::make_shared<Answer>();
    m_post([this, server, answer] {
        answer->account = m_listener.signIn(server);
        answer->isGiven.Set();
    });
    return platform::WaitAny({&m_isClosing, &answer->isGiven}) == 0 ? std::nullopt : answer->account;
}

void MirrorRunner::StartAll(std::span<const CLxMirrorDef> mirrors, bool isAutomatic) {
    struct Former {
        std::unique_ptr<CLxMirrorWorkerList> mirrors;
        platform::Thread starting;
    };
    auto former = std::make_shared<Former>(Former{std::move(m_mirrors), std::move(m_starting)});
    m_mirrors = std::make_unique<CLxMirrorWorkerList>();
    m_mirrors->Build(mirrors, Host(isAutomatic));
    auto start = [this, former = std::move(former), now = m_mirrors.get(), number = ++m_starts]() mutable {
        former.reset();  // those that still copy, or ask the person, end first
        const int started = now->StartAll();
        m_post([this, started, number] {
            if (number == m_starts) m_listener.allStarted(started);
        });
    };
    m_starting = platform::Thread("start mirrors", std::move(start));
}

void MirrorRunner::StopAll() {
    if (m_mirrors) m_mirrors->StopAll();
}

void MirrorRunner::Reflect(const CLxMirrorDef& mirror) {
    m_reflecting.Join();
    m_reflection = CLxMirrorWorker::Make(mirror, Host());
    m_reflecting = platform::Thread("reflect", [this] {
        m_reflection->Start();
        const bool wasStopped = m_reflection->IsStopped();
        m_reflection->Stop();
        m_post([this, wasStopped] { m_listener.reflectionEnded(wasStopped); });
    });
}

void MirrorRunner::StopReflection() {
    if (m_reflection) m_reflection->Stop();
}

}  // namespace mirror
