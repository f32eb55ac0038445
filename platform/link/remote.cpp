/*
 * Opens TCP connections between machines and keeps those that stay silent from holding up callers.
 * ConnectRemote connects, sets the watch on the socket and greets with the key before it hands out
 * a channel. SilentMachines calls it for its users and notes a machine that times out; from then
 * on Connect refuses that one at once, while a background thread tries it again. The map of silent
 * machines and `m_trying` are shared with that thread under `m_lock`, which is not held while
 * connecting.
 */
#include "platform/link/remote.h"

#include <cerrno>
#include <optional>
#include <vector>

#include <fcntl.h>
#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>

namespace platform {
namespace {

template <class Use>
int WithAddress(const MachineAddress& address, Use use) {
    addrinfo wanted{};
    // Only numbers are accepted, so no name service is asked and none can delay the call.
    wanted.ai_flags = AI_NUMERICHOST | AI_NUMERICSERV;
    wanted.ai_socktype = SOCK_STREAM;
    addrinfo* found = nullptr;
    if (getaddrinfo(address.host.c_str(), std::to_string(address.port).c_str(), &wanted, &found)) return -1;
    int result = use(*found);
    freeaddrinfo(found);
    return result;
}

void Set(int socket, int level, int option, int value) {
    setsockopt(socket, level, option, &value, sizeof value);
}

int ResultOfConnect(int socket, int milliseconds, int cancel) {
    // This value stands when the wait ends without an answer, so a cancelled wait looks like a
    // timeout. SilentMachines::Connect tells the two apart by `m_isCancelled`.
    int why = ETIMEDOUT;
    socklen_t size = sizeof why;
    if (WaitForSocket(socket, POLLOUT, milliseconds, cancel)) getsockopt(socket, SOL_SOCKET, SO_ERROR, &why, &size);
    return why;
}

Error ErrorOfConnect(int why) {
    switch (why) {
        case ETIMEDOUT:
        // Counts as silence, too, so that SilentMachines remembers a machine that is switched off
        // in the local network.
        case EHOSTUNREACH:
            return kErrorTimeout;
        case ENETUNREACH:
            return kErrorHostUnreachable;
        case ECONNREFUSED:
            return kErrorConnectionRefused;
        default:
            return kRpcServerUnavailable;
    }
}

}  // namespace

OwnedFd ListenRemote(const MachineAddress& address) {
    return OwnedFd(WithAddress(address, [](const addrinfo& at) {
        OwnedFd socket(::socket(at.ai_family, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0));
        if (!socket) return -1;
        Set(*socket, SOL_SOCKET, SO_REUSEADDR, 1);
        if (bind(*socket, at.ai_addr, at.ai_addrlen) || listen(*socket, SOMAXCONN)) return -1;
        return socket.Release();
    }));
}

void WatchRemote(int socket) {
    Set(socket, IPPROTO_TCP, TCP_NODELAY, 1);
    Set(socket, SOL_SOCKET, SO_KEEPALIVE, 1);
    // An idle connection is given up after 4 + 3 * 2 = 10 seconds. The user timeout sets the same
    // limit for data sent but not confirmed.
    Set(socket, IPPROTO_TCP, TCP_KEEPIDLE, 4);
    Set(socket, IPPROTO_TCP, TCP_KEEPINTVL, 2);
    Set(socket, IPPROTO_TCP, TCP_KEEPCNT, 3);
    Set(socket, IPPROTO_TCP, TCP_USER_TIMEOUT, 10'000);
}

Error ConnectRemote(const MachineAddress& address, const CallKey& key, int milliseconds,
                    std::unique_ptr<Channel>& channel, int cancel) {
    // Stays when the host is not in numbers or no socket can be made, and becomes
    // kRpcServerUnavailable.
    int why = EINVAL;
    OwnedFd socket(WithAddress(address, [&](const addrinfo& to) {
        OwnedFd made(::socket(to.ai_family, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0));
        if (!made) return -1;
        Set(*made, SOL_SOCKET, SO_REUSEADDR, 1);  // its own port may be that of a service that starts meanwhile
        why = connect(*made, to.ai_addr, to.ai_addrlen) ? errno : 0;
        if (why == EINPROGRESS) why = ResultOfConnect(*made, milliseconds, cancel);
        return why ? -1 : made.Release();
    }));
    if (!socket) return ErrorOfConnect(why);

    WatchRemote(*socket);
    auto made = std::make_unique<Channel>(std::move(socket), key, true);
    if (Error error = made->Greet(milliseconds, cancel)) return error;
    channel = std::move(made);
    return 0;
}

SilentMachines::SilentMachines(int interval, int patience)
    : m_interval(interval), m_patience(patience), m_cancel(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {}

SilentMachines::~SilentMachines() {
    m_stop.Set();
    // Ends tries that are under way; otherwise Join could last as long as `m_patience`.
    CancelConnecting(true);
    m_thread.Join();
}

void SilentMachines::CancelConnecting(bool isCancelled) {
    eventfd_t ignored;
    // Set before the descriptor wakes anyone, so that a woken Connect finds it true and does not
    // note the machine as silent. The descriptor stays readable until it is taken back, which ends
    // later waits as well.
    m_isCancelled = isCancelled;
    isCancelled ? eventfd_write(*m_cancel, 1) : eventfd_read(*m_cancel, &ignored);
}

Error SilentMachines::Connect(const MachineAddress& machine, const CallKey& key, std::unique_ptr<Channel>& channel) {
    {
        std::lock_guard guard(m_lock);
        if (m_silent.contains({machine.host, machine.port})) return kErrorHostUnreachable;
    }
    Error error = ConnectRemote(machine, key, m_patience, channel, *m_cancel);
    if (error != kErrorTimeout) return error;
    if (m_isCancelled) return kRpcServerUnavailable;

    std::lock_guard guard(m_lock);
    m_silent[{machine.host, machine.port}] = key;
    // TryAgain clears `m_trying` under the same lock under which it finds the map empty. A machine
    // added before that is seen by the running thread; one added after it starts a new thread.
    if (!m_trying) {
        m_trying = true;
        m_thread = Thread("silent machines", [this] { TryAgain(); });
    }
    return kErrorHostUnreachable;
}

void SilentMachines::TryAgain() {
    const auto tryOne = [this](const Place& place, const CallKey& key) {
        std::unique_ptr<Channel> channel;
        // Any other result counts as an answer, even a refusal or a wrong key. A channel that was
        // made is dropped here; the next Connect makes its own.
        if (ConnectRemote({place.first, place.second}, key, m_patience, channel, *m_cancel) == kErrorTimeout) return;
        std::lock_guard guard(m_lock);
        m_silent.erase(place);
    };
    while (!m_stop.Wait(m_interval)) {
        std::map<Place, CallKey> silent;
        {
            std::lock_guard guard(m_lock);
            silent = m_silent;
            m_trying = !silent.empty();
        }
        if (silent.empty()) return;
        std::vector<Thread> tries;  // joined when it goes
        // The threads refer to entries of the copy `silent`, which must outlive them: it is
        // declared before `tries` and so is destroyed after it.
        for (const auto& [place, key] : silent)
            tries.emplace_back("silent machine", [&tryOne, &place, &key] { tryOne(place, key); });
    }
}

}  // namespace platform
