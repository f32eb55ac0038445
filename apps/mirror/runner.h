// Runs mirrors for a window: what takes long happens aside, and what they do is told among the window's events.
#pragma once

#include <QObject>
#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "libs/mirror/worker.h"
#include "platform/time/event.h"
#include "platform/window/posted_calls.h"

namespace mirror {

struct LogLine {
    std::string text;
    LogKind kind;
};

class MirrorRunner : public QObject {
public:
    struct Listener {
        std::function<void(const std::vector<LogLine>& lines)> log;
        std::function<void(int started)> allStarted;  // how many of them run
        std::function<void(bool wasStopped)> reflectionEnded;
        std::function<std::optional<Account>(const std::string& server)> signIn;
    };
    explicit MirrorRunner(Listener listener);
    ~MirrorRunner() override;  // stops them, and waits

    void StartAll(std::span<const CLxMirrorDef> mirrors, bool isAutomatic);
    void StopAll();
    void Reflect(const CLxMirrorDef& mirror);  // brings its destination up to date once
    void StopReflection();

    void SetFatTolerance(bool isOn) { m_usesFatTolerance = isOn; }
    void TellLog();  // what is still on its way

private:
    MirrorHost Host(bool isAutomatic = false);
    std::optional<Account> AskPerson(const std::string& server);

    const Listener m_listener;
    const platform::Post m_post{this};
    std::atomic<bool> m_usesFatTolerance = false;
    platform::Event m_isClosing;

    std::mutex m_lock;
    std::vector<LogLine> m_lines;

    std::unique_ptr<CLxMirrorWorkerList> m_mirrors;
    std::unique_ptr<CLxMirrorWorker> m_reflection;
    platform::Thread m_starting;
    int m_starts = 0;
    platform::Thread m_reflecting;
};

}  // namespace mirror
