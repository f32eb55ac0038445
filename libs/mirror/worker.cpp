#include "libs/mirror/worker.h"

#include <algorithm>
#include <utility>

#include "libs/mirror/disk_mirror.h"
#include "libs/mirror/registry_mirror.h"
#include "platform/base/text.h"
#include "platform/time/work.h"

namespace mirror {

std::unique_ptr<CLxMirrorWorker> CLxMirrorWorker::Make(const CLxMirrorDef& definition, const MirrorHost& host) {
    if (definition.type == MirrorType::Registry) return std::make_unique<RegistryMirror>(definition, host);
    return std::make_unique<DiskMirror>(definition, host);
}

bool CLxMirrorWorker::Start(std::shared_ptr<void> former) {
    Log(LogKind::State, platform::Format("Starting mirror %s", m_definition.name.c_str()));
    former.reset();
    m_isRunning = !IsStopped() && Prepare() && !IsStopped();
    return m_isRunning;
}

void CLxMirrorWorker::Run() {
    m_thread = platform::Thread("mirror", [this] { Follow(); });
}

void CLxMirrorWorker::Stop() {
    if (m_stop.IsSet()) return;
    m_stop.Set();
    if (m_isRunning) Log(LogKind::State, platform::Format("Stopping mirror %s", m_definition.name.c_str()));
}

bool CLxMirrorWorker::Fail(const std::string& why) {
    Log(LogKind::Failure, platform::Format("Error Starting mirror %s  -- %s", m_definition.name.c_str(), why.c_str()));
    return false;
}

void CLxMirrorWorker::LogNamed(LogKind kind, const std::string& text) {
    Log(kind, platform::Format("%-15.15s  %s", m_definition.name.c_str(), text.c_str()));
}

struct CLxMirrorWorkerList::Run {
    CLxMirrorDef definition;
    std::unique_ptr<CLxMirrorWorker> worker;
    platform::Thread starting;  // ends first

    bool HasFoldersOf(const CLxMirrorDef& other) const {
        return definition.type == other.type && platform::EqualNoCase(definition.source, other.source) &&
               platform::EqualNoCase(definition.destination, other.destination);
    }
};

CLxMirrorWorkerList::~CLxMirrorWorkerList() {
    StopAll();
}

void CLxMirrorWorkerList::StartAll(std::span<const CLxMirrorDef> mirrors, const MirrorHost& host,
                                   std::function<void(int count)> allStarted) {
    std::vector<CLxMirrorDef> enabled;
    for (const CLxMirrorDef& mirror : mirrors)
        if (!mirror.name.empty() && mirror.Has(MIRROR_ENABLED)) enabled.push_back(mirror);
    Start(enabled, host, false, std::move(allStarted));
}

void CLxMirrorWorkerList::Reflect(const CLxMirrorDef& mirror, const MirrorHost& host, std::function<void()> ended) {
    Start(std::span(&mirror, 1), host, true, [ended = std::move(ended)](int) {
        if (ended) ended();
    });
}

void CLxMirrorWorkerList::Start(std::span<const CLxMirrorDef> mirrors, const MirrorHost& host, bool isOnce,
                                std::function<void(int count)> allStarted) {
    StopAll();
    auto former = std::exchange(m_runs, {});
    for (const CLxMirrorDef& mirror : mirrors)
        m_runs.push_back(std::make_shared<Run>(mirror, CLxMirrorWorker::Make(mirror, host)));

    struct Count {
        std::function<void(int count)> allStarted;
        std::atomic<int> running = 0;
        ~Count() {  // with the last thread that starts one
            if (allStarted) allStarted(running);
        }
    };
    const auto count = std::make_shared<Count>(std::move(allStarted));
    for (const auto& run : m_runs) {
        const auto own =
            std::ranges::find_if(former, [&](const auto& one) { return one->HasFoldersOf(run->definition); });
        auto before = own == former.end() ? nullptr : std::move(*own);
        if (own != former.end()) former.erase(own);
        run->starting =
            platform::Thread("start mirror", [=, before = std::move(before), &worker = *run->worker]() mutable {
                if (!worker.Start(std::move(before))) return;
                isOnce ? worker.Stop() : worker.Run();
                ++count->running;
            });
    }
    if (!former.empty()) platform::StartWork([former = std::move(former)]() mutable { former.clear(); });
}

void CLxMirrorWorkerList::StopAll() {
    for (const auto& run : m_runs) run->worker->Stop();
}

}  // namespace mirror
