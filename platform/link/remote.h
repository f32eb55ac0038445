// Connections to other machines, and the memory of those that do not answer.
#pragma once

#include <atomic>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <utility>

#include "platform/base/error.h"
#include "platform/link/channel.h"
#include "platform/link/machines.h"
#include "platform/time/event.h"
#include "platform/time/thread.h"

namespace platform {

// A socket that takes connections at the address; none when it cannot be had.
OwnedFd ListenRemote(const MachineAddress& address);

// 1225 when the machine refuses, 1825 when it has another key, 1460 when it says nothing for that long, 1232 when this
// one has no network. `cancel` is a descriptor that ends the wait once it can be read.
Error ConnectRemote(const MachineAddress& address, const CallKey& key, int milliseconds,
                    std::unique_ptr<Channel>& channel, int cancel = -1);

// Finds out when a connection to a machine that went silent is lost, within ten seconds.
void WatchRemote(int socket);

// A machine that did not answer is refused from then on without a wait, with 1232, while it is tried again in the
// background every `interval` until it answers. No machine waits for the others there.
class SilentMachines {
public:
    SilentMachines(int interval, int patience);  // milliseconds
    ~SilentMachines();

    Error Connect(const MachineAddress& machine, const CallKey& key, std::unique_ptr<Channel>& channel);

    // Ends all waits of Connect at once, until it is taken back.
    void CancelConnecting(bool isCancelled);

private:
    using Place = std::pair<std::string, uint16_t>;

    void TryAgain();

    const int m_interval;
    const int m_patience;
    std::mutex m_lock;
    std::map<Place, CallKey> m_silent;
    bool m_trying = false;
    Event m_stop;
    std::atomic<bool> m_isCancelled = false;
    OwnedFd m_cancel;  // readable when connecting is cancelled
    Thread m_thread;
};

}  // namespace platform
