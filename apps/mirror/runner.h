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
        std::function<void()> reflectionEnded;        // by itself
        SignIn signIn;
    };
    explicit MirrorRunner(Listener listener);
    ~MirrorRunner() override;  // they end soon, but nobody waits for a share that hangs

    void StartAll(std::span<const CLxMirrorDef> mirrors, bool isAutomatic);
    void Reflect(const CLxMirrorDef& mirror);  // brings its destination up to date once
    void StopAll();                            // nothing is told of how they start or end then

    void SetFatTolerance(bool isOn) { m_shared->usesFatTolerance = isOn; }
    void TellLog();  // what is still on its way

private:
    // What mirrors use, which may outlast the window.
    struct Shared {
        std::atomic<bool> usesFatTolerance = false;
        platform::Event isClosing;
        std::mutex lock;
        std::vector<LogLine> lines;
    };
    MirrorHost Host(bool isAutomatic = false);

    const Listener m_listener;
    const platform::Post m_post{this};
    const std::shared_ptr<Shared> m_shared = std::make_shared<Shared>();

    std::shared_ptr<CLxMirrorWorkerList> m_mirrors = std::make_shared<CLxMirrorWorkerList>();
    int m_starts = 0;
};

}  // namespace mirror
