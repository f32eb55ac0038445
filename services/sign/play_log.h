// Proof of play: every sequence that a sign has played to its end is written to the databases of the run-time log, by
// the one thread of the service that opens databases. It reads and checks schedules, too.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

struct ServiceContext;

class PlayLog {
public:
    PlayLog();
    ~PlayLog();  // the service's exit event must be set

    void Start(ServiceContext& service);
    bool Wait(int milliseconds);

    // Any thread; quick. `runTime` in milliseconds is that of one pass, `fileTime` the local end of it.
    void AddLogEntry(std::string_view sign, std::string_view sequence, uint32_t runTime);

    // Calls the function on the thread of the databases, soon.
    void Do(std::function<void()> task);

private:
    class Thread;
    std::unique_ptr<Thread> m_thread;
};
