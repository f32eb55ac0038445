// A mirror that runs: it brings its destination up to date, and again whenever something changes.
//
//     CLxMirrorWorkerList mirrors;
//     mirrors.StartAll(file.Slots(), {.log = …});
#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "libs/mirror/mirror_def.h"
#include "libs/mirror/net_connection.h"
#include "platform/time/event.h"
#include "platform/time/thread.h"

namespace mirror {

// What a line of the log tells. Programs have a colour for each.
enum class LogKind {
    Copied = 1,
    Deleted = 2,
    Refused = 4,  // a file that could not be copied or deleted
    AllStarted = 5,
    AllStopped = 6,
    State = 7,  // of one mirror
    FolderMade = 8,
    FolderDeleted = 9,
    Failure = 10,
    ValueRefused = 11,
    ValueSet = 12,
    KeyMade = 13,
};

struct MirrorHost {
    // Any thread; lines of one mirror come in order. It must not wait for a thread that waits for mirrors to end.
    std::function<void(const std::string& text, LogKind kind)> log;

    // Whether files count as new only when they are four seconds newer, as disks with coarse times need it.
    std::function<bool()> usesFatTolerance = [] { return false; };

    // The computer starts them, and no person sees to it that disks and shares are there.
    bool isAutomatic = false;

    // Who the person is on a server that does not know this user. Without it such a mirror does not start.
    SignIn signIn = {};
};

class CLxMirrorWorker {
public:
    static std::unique_ptr<CLxMirrorWorker> Make(const CLxMirrorDef& definition, const MirrorHost& host);

    virtual ~CLxMirrorWorker() = default;  // derived ones stop and wait first
    CLxMirrorWorker(const CLxMirrorWorker&) = delete;
    CLxMirrorWorker& operator=(const CLxMirrorWorker&) = delete;

    // The first pass, once the `former` run has ended. False when it was stopped, or can never mirror, which the log
    // tells. Where only a disk or another computer is away, Run waits for it.
    bool Start(std::shared_ptr<void> former = {});
    void Run();   // goes on in a thread of its own
    void Stop();  // any thread; what is being copied stays as it was
    bool IsStopped() const { return m_stop.IsSet(); }
    void Wait() { m_thread.Join(); }

    const CLxMirrorDef& Definition() const { return m_definition; }
    const MirrorHost& Host() const { return m_host; }
    void LogNamed(LogKind kind, const std::string& text);  // the mirror's name stands before it, in 15 characters

protected:
    CLxMirrorWorker(const CLxMirrorDef& definition, const MirrorHost& host) : m_definition(definition), m_host(host) {}

    virtual bool Prepare() = 0;
    virtual void Follow() = 0;  // until it is stopped

    bool Fail(const std::string& why);  // tells why it does not start, and is false
    void Log(LogKind kind, const std::string& text) { m_host.log(text, kind); }

    const CLxMirrorDef m_definition;
    const MirrorHost m_host;
    platform::Event m_stop;

private:
    std::atomic<bool> m_isRunning = false;
    platform::Thread m_thread;
};

class CLxMirrorWorkerList {
public:
    CLxMirrorWorkerList() = default;
    ~CLxMirrorWorkerList();
    CLxMirrorWorkerList(const CLxMirrorWorkerList&) = delete;
    CLxMirrorWorkerList& operator=(const CLxMirrorWorkerList&) = delete;

    // Stops those that run, and starts all that are enabled. Each waits for its own folders and its own former run
    // alone, however long a share takes to answer. Once all have started, `allStarted` gets how many run.
    void StartAll(std::span<const CLxMirrorDef> mirrors, const MirrorHost& host,
                  std::function<void(int count)> allStarted = {});

    // The same for a single pass of one mirror, which ends then.
    void Reflect(const CLxMirrorDef& mirror, const MirrorHost& host, std::function<void()> ended = {});

    void StopAll();  // any thread

private:
    struct Run;
    void Start(std::span<const CLxMirrorDef> mirrors, const MirrorHost& host, bool isOnce,
               std::function<void(int count)> allStarted);

    std::vector<std::shared_ptr<Run>> m_runs;
};

}  // namespace mirror
