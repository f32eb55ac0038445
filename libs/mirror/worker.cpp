#include "libs/mirror/worker.h"

#include "libs/mirror/disk_mirror.h"
#include "libs/mirror/registry_mirror.h"
#include "platform/base/text.h"

namespace mirror {

std::unique_ptr<CLxMirrorWorker> CLxMirrorWorker::Make(const CLxMirrorDef& definition, const MirrorHost& host) {
    if (definition.type == MirrorType::Registry) return std::make_unique<RegistryMirror>(definition, host);
    return std::make_unique<DiskMirror>(definition, host);
}

bool CLxMirrorWorker::Start() {
    Log(LogKind::State, platform::Format("Starting mirror %s", m_definition.name.c_str()));
    m_isRunning = Prepare() && !IsStopped();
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

void CLxMirrorWorkerList::Build(std::span<const CLxMirrorDef> mirrors, const MirrorHost& host) {
    StopAll();
    m_workers.clear();
    for (const CLxMirrorDef& mirror : mirrors)
        if (!mirror.name.empty() && mirror.Has(MIRROR_ENABLED))
            m_workers.push_back(CLxMirrorWorker::Make(mirror, host));
}

int CLxMirrorWorkerList::StartAll() {
    std::atomic<int> count = 0;
    std::vector<platform::Thread> starts;
    for (const auto& worker : m_workers) {
        starts.emplace_back("start mirror", [&count, &worker = *worker] {
            if (worker.IsStopped() || !worker.Start()) return;
            worker.Run();
            ++count;
        });
    }
    starts.clear();  // waits for them
    return count;
}

void CLxMirrorWorkerList::StopAll() {
    for (const auto& worker : m_workers) worker->Stop();
}

}  // namespace mirror
