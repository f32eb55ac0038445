#include "platform/link/call_server.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <list>
#include <vector>

#include <netdb.h>
#include <poll.h>
#include <sys/epoll.h>
#include <sys/eventfd.h>
#include <sys/inotify.h>
#include <sys/socket.h>
#include <sys/syscall.h>
#include <sys/timerfd.h>
#include <unistd.h>

#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/link/call_handler.h"
#include "platform/link/channel.h"
#include "platform/link/local_socket.h"
#include "platform/link/remote.h"
#include "platform/time/event.h"
#include "platform/time/thread.h"
#include "platform/time/turns.h"

namespace platform {
namespace {

constexpr size_t kFewestThreads = 3;
constexpr size_t kMostThreads = 256;
constexpr ptrdiff_t kMostLocal = 512;
constexpr ptrdiff_t kMostRemote = 256;  // leaves the process enough of what it may open
constexpr ptrdiff_t kMostStrangers = 64;
constexpr int kTimeToProve = 3;       // seconds for another machine to prove its key; callers wait for two
constexpr int kTimeToWriteKey = 200;  // milliseconds: whoever installs a file gives it its owner and rights last

thread_local const Caller* t_caller = nullptr;

struct Connection {
    std::unique_ptr<Channel> channel;
    Caller caller;
    MessageReader reader = {};
    MessageWriter writer = {};
    std::mutex handover = {};  // held by a thread that puts it back
    std::atomic<bool> isStranger = caller.isRemote;

    Connection(std::unique_ptr<Channel> over, Caller by) : channel(std::move(over)), caller(std::move(by)) {}
};

}  // namespace

const Caller* CurrentCaller() {
    return t_caller;
}

std::function<bool()> WatchCaller() {
    if (t_caller && t_caller->isRemote)
        return [machine = std::weak_ptr(t_caller->machine)] { return machine.expired(); };
    const int process = t_caller ? t_caller->process : 0;
    const auto end = std::make_shared<OwnedFd>(process ? static_cast<int>(syscall(SYS_pidfd_open, process, 0)) : -1);
    if (process && !*end && errno == ESRCH) return [] { return true; };
    return [end] {
        pollfd ended = {**end, POLLIN, 0};
        return poll(&ended, 1, 0) > 0;
    };
}

bool CallServer::IncomingCall::Begin(std::span<const Argument> arguments) {
    if (Marshal::Read(Marshal::There, arguments, m_request)) return true;
    End({}, kRpcBadStubData);
    return false;
}

void CallServer::IncomingCall::End(std::span<const Argument> arguments, Error result) {
    m_reply.append(reinterpret_cast<const char*>(&result), sizeof result);
    Marshal::Write(Marshal::Back, arguments, m_reply);
}

// Connections wait in one set of the system. Each thread takes what is ready next, answers it and puts it back: one
// without a call costs no thread, and a call is answered by the thread that it wakes.
struct CallServer::State : CallHandler {
    explicit State(const Interface& of) : interface(of) {}

    const Interface& interface;
    std::vector<std::function<void(IncomingCall&)>> answers = {};
    OwnedFd set{epoll_create1(EPOLL_CLOEXEC)};
    OwnedFd end{eventfd(0, EFD_CLOEXEC)};  // readable when the threads are to end
    std::atomic<size_t> idleThreads = 0;

    std::mutex lock = {};  // guards what follows
    LocalListener listener = {};
    OwnedFd remoteListener{};
    bool isRemoteFull = false;  // the next one is admitted when somebody is dropped
    OwnedFd patience{timerfd_create(CLOCK_MONOTONIC, TFD_NONBLOCK | TFD_CLOEXEC)};  // with strangers
    OwnedFd keyWatch{inotify_init1(IN_NONBLOCK | IN_CLOEXEC)};
    std::optional<CallKey> key = {};
    std::function<void(const std::string&)> tell = {};
    std::list<std::unique_ptr<Connection>> connections = {};  // oldest first
    std::list<Thread> threads = {};
    size_t running = 0;
    bool isOpen = false;
    Event quiet{Event::Manual, true};  // nothing runs

    void Watch(int socket, void* what, int how);
    epoll_event NextReady() const;
    void AddThread();
    void Work();
    void OpenToOthers();
    void LookAtKey();
    void Admit(void* door);
    bool HasPlace(bool isRemote);
    std::unique_ptr<Connection> FromHere(OwnedFd socket) const;
    std::unique_ptr<Connection> FromElsewhere(OwnedFd socket, const sockaddr_storage& from) const;
    void SendStrangersAway();
    bool Serve(Connection& connection);
    void Drop(Connection& connection);

    bool Enter();
    void Answer(std::string_view request, std::string& reply, const Caller& caller);
    void Leave();
    bool Handle(std::string_view request, std::string& reply) override;
};

void CallServer::State::Watch(int socket, void* what, int how) {
    epoll_event event = {EPOLLIN | EPOLLONESHOT, {.ptr = what}};
    epoll_ctl(*set, how, socket, &event);
}

// Threads wait in the system itself, which saves a call one change of threads; but with a driven clock time would stand
// still as long as they do.
epoll_event CallServer::State::NextReady() const {
    epoll_event event;
    if (Turns::Driven()) {
        DescriptorEvent ready(*set);
        for (; epoll_wait(*set, &event, 1, 0) < 1; ready.Arm()) ready.Wait();
    } else {
        while (epoll_wait(*set, &event, 1, -1) < 1) {
        }
    }
    return event;
}

void CallServer::State::AddThread() {
    std::lock_guard guard(lock);
    if (isOpen && threads.size() < kMostThreads) threads.emplace_back("calls", [this] { Work(); });
}

void CallServer::State::Work() {
    for (;;) {
        ++idleThreads;
        const epoll_event event = NextReady();
        size_t othersIdle = --idleThreads;
        if (event.data.ptr == &end) return;
        if (othersIdle == 0) AddThread();  // this one may be away for long
        if (event.data.ptr == &listener || event.data.ptr == &remoteListener) {
            Admit(event.data.ptr);
        } else if (event.data.ptr == &keyWatch) {
            LookAtKey();
        } else if (event.data.ptr == &patience) {
            SendStrangersAway();
        } else {
            auto& connection = *static_cast<Connection*>(event.data.ptr);
            { std::lock_guard afterTheLast(connection.handover); }
            if (Serve(connection)) {
                std::lock_guard guard(connection.handover);
                Watch(connection.channel->Socket(), &connection, EPOLL_CTL_MOD);
            } else {
                Drop(connection);
            }
        }
    }
}

// By the key that is there now. Whoever came with another one has to come again.
void CallServer::State::OpenToOthers() {
    std::string refusal;
    {
        std::lock_guard guard(lock);
        if (!isOpen) return;
        const std::optional<CallKey> former = std::exchange(key, ReadCallKey(&refusal));
        if (key && key == former && remoteListener) return;
        for (const auto& connection : connections)
            if (connection->caller.isRemote) shutdown(connection->channel->Socket(), SHUT_RDWR);
        remoteListener.Close();
        isRemoteFull = false;
        const MachineAddress address = OwnAddress(interface.number);
        if (key) remoteListener = ListenRemote(address);
        if (remoteListener) Watch(*remoteListener, &remoteListener, EPOLL_CTL_ADD);
        if (key && !remoteListener)
            refusal = Format("Other computers cannot call: port %u of \"%s\" is not free.", address.port,
                             address.host.c_str());
    }
    if (tell && !refusal.empty()) tell(refusal);
}

void CallServer::State::LookAtKey() {
    const auto hasChanged = [this] {
        alignas(inotify_event) char events[4096];
        bool isAboutKey = false;
        for (ssize_t size; (size = read(*keyWatch, events, sizeof events)) > 0;)
            isAboutKey |= std::string_view(events, size).find(kCallKeyFile) != std::string_view::npos;
        return isAboutKey;
    };
    if (hasChanged()) {
        Sleep(kTimeToWriteKey);
        hasChanged();
        OpenToOthers();
    }
    Watch(*keyWatch, &keyWatch, EPOLL_CTL_MOD);
}

// One caller at a time: others get the lock in between, however many come.
void CallServer::State::Admit(void* door) {
    const bool isRemote = door == &remoteListener;
    std::unique_lock guard(lock);
    const auto socket = [&] { return isRemote ? *remoteListener : listener.Socket(); };
    if (!isOpen || socket() < 0) return;
    const bool hasPlace = HasPlace(isRemote);
    if (isRemote && isRemoteFull) return;

    sockaddr_storage from{};
    socklen_t size = sizeof from;
    OwnedFd accepted(accept4(socket(), reinterpret_cast<sockaddr*>(&from), &size, SOCK_CLOEXEC));
    if (!accepted && (errno == EMFILE || errno == ENFILE)) {  // others have to end first
        guard.unlock();
        Sleep(100);
        guard.lock();
        if (!isOpen) return;
    }
    if (accepted && hasPlace) {
        connections.push_back(isRemote ? FromElsewhere(std::move(accepted), from) : FromHere(std::move(accepted)));
        Watch(connections.back()->channel->Socket(), connections.back().get(), EPOLL_CTL_ADD);
    }
    Watch(socket(), door, EPOLL_CTL_MOD);
}

// Whoever does not prove the key must not keep those out who can: the one that came first has to go.
bool CallServer::State::HasPlace(bool isRemote) {
    const auto isAlike = [&](const auto& connection) { return connection->caller.isRemote == isRemote; };
    const auto isStranger = [](const auto& connection) { return connection->isStranger.load(); };
    if (std::ranges::count_if(connections, isAlike) < (isRemote ? kMostRemote : kMostLocal) &&
        (!isRemote || std::ranges::count_if(connections, isStranger) < kMostStrangers))
        return true;
    const auto stranger = std::ranges::find_if(connections, isStranger);
    if (!isRemote || stranger == connections.end()) return false;
    shutdown((*stranger)->channel->Socket(), SHUT_RDWR);
    isRemoteFull = true;
    return false;
}

std::unique_ptr<Connection> CallServer::State::FromHere(OwnedFd socket) const {
    ucred peer{};
    socklen_t size = sizeof peer;
    getsockopt(*socket, SOL_SOCKET, SO_PEERCRED, &peer, &size);
    return std::make_unique<Connection>(std::make_unique<Channel>(std::move(socket)),
                                        Caller{false, peer.uid, {}, peer.pid});
}

std::unique_ptr<Connection> CallServer::State::FromElsewhere(OwnedFd socket, const sockaddr_storage& from) const {
    char host[NI_MAXHOST] = "";
    getnameinfo(reinterpret_cast<const sockaddr*>(&from), sizeof from, host, sizeof host, nullptr, 0, NI_NUMERICHOST);
    WatchRemote(*socket);
    const itimerspec end = {{}, {kTimeToProve, 0}};  // the last one has as long, the others had longer
    timerfd_settime(*patience, 0, &end, nullptr);
    const auto other = std::ranges::find(connections, host, [](const auto& one) { return one->caller.address; });
    return std::make_unique<Connection>(
        std::make_unique<Channel>(std::move(socket), *key, false),
        Caller{true, 0, host, 0, other == connections.end() ? std::make_shared<char>() : (*other)->caller.machine});
}

void CallServer::State::SendStrangersAway() {
    std::lock_guard guard(lock);
    uint64_t times;
    if (read(*patience, &times, sizeof times) > 0)
        for (const auto& connection : connections)
            if (connection->isStranger) shutdown(connection->channel->Socket(), SHUT_RDWR);
    Watch(*patience, &patience, EPOLL_CTL_MOD);
}

// False when the connection is over.
bool CallServer::State::Serve(Connection& connection) {
    MessageReader::State state = connection.reader.Read(*connection.channel, false);
    connection.isStranger = !connection.channel->IsTrusted();
    if (state != MessageReader::Complete) return state == MessageReader::Partial;
    if (!Enter()) return false;

    Answer(connection.reader.Message(), connection.writer.Begin(), connection.caller);
    const bool isSent = connection.writer.Send(*connection.channel);
    Leave();
    connection.reader.Next();
    return isSent;
}

void CallServer::State::Drop(Connection& connection) {
    std::lock_guard guard(lock);
    std::erase_if(connections, [&](const auto& one) { return one.get() == &connection; });
    if (std::exchange(isRemoteFull, false) && remoteListener) Watch(*remoteListener, &remoteListener, EPOLL_CTL_MOD);
}

bool CallServer::State::Enter() {
    std::lock_guard guard(lock);
    if (!isOpen) return false;
    if (running++ == 0) quiet.Reset();
    return true;
}

void CallServer::State::Leave() {
    std::lock_guard guard(lock);
    if (--running == 0) quiet.Set();
}

void CallServer::State::Answer(std::string_view request, std::string& reply, const Caller& caller) {
    const size_t start = reply.size();
    const Caller* former = std::exchange(t_caller, &caller);
    Error failure = kRpcBadStubData;
    ByteReader head(request);
    const bool isKnown = head.Read<uint16_t>() == kCallFormat;
    const size_t procedure = head.Read<uint16_t>();
    if (isKnown && head.Ok() && procedure < answers.size() && answers[procedure]) {
        IncomingCall call(head, reply);
        try {
            answers[procedure](call);
            failure = 0;
        } catch (...) {
            failure = kRpcCallFailed;
        }
        if (reply.size() - start > kLongestMessage) failure = kRpcBadStubData;
    }
    if (failure) {
        reply.resize(start);
        IncomingCall(head, reply).End({}, failure);
    }
    t_caller = former;
}

bool CallServer::State::Handle(std::string_view request, std::string& reply) {
    if (!Enter()) return false;
    Answer(request, reply, {false, geteuid(), {}});
    Leave();
    return true;
}

CallServer::CallServer(const Interface& of) : m_state(std::make_shared<State>(of)) {}

CallServer::~CallServer() {
    Stop(kForever);
}

void CallServer::SetAnswer(uint16_t procedure, std::function<void(IncomingCall&)> answer) {
    if (m_state->answers.size() <= procedure) m_state->answers.resize(procedure + 1);
    m_state->answers[procedure] = std::move(answer);
}

Error CallServer::Start(std::function<void(const std::string&)> tell) {
    State& state = *m_state;
    state.tell = std::move(tell);
    {
        std::lock_guard guard(state.lock);
        if (Error error = state.listener.Open(state.interface.endpoint, SOCK_STREAM)) return error;
        state.Watch(state.listener.Socket(), &state.listener, EPOLL_CTL_ADD);
        state.isOpen = true;
    }
    if (state.interface.number) {
        inotify_add_watch(*state.keyWatch, RootFolder().c_str(),
                          IN_CLOSE_WRITE | IN_MOVED_TO | IN_MOVED_FROM | IN_DELETE | IN_ATTRIB);
        state.Watch(*state.keyWatch, &state.keyWatch, EPOLL_CTL_ADD);
        state.Watch(*state.patience, &state.patience, EPOLL_CTL_ADD);
        state.OpenToOthers();
    }
    for (size_t i = 0; i < kFewestThreads; ++i) state.AddThread();
    SetHandlerHere(state.interface.endpoint, m_state);
    return 0;
}

bool CallServer::IsOpenToOthers() const {
    std::lock_guard guard(m_state->lock);
    return static_cast<bool>(m_state->remoteListener);
}

bool CallServer::Stop(int milliseconds) {
    State& state = *m_state;
    {
        std::lock_guard guard(state.lock);
        if (state.isOpen) SetHandlerHere(state.interface.endpoint, {});
        state.isOpen = false;
        state.listener.Close();
        state.remoteListener.Close();
    }
    bool isQuiet = state.quiet.Wait(milliseconds);

    eventfd_write(*state.end, 1);
    epoll_event event = {EPOLLIN, {.ptr = &state.end}};
    epoll_ctl(*state.set, EPOLL_CTL_ADD, *state.end, &event);
    {
        std::lock_guard guard(state.lock);
        for (const auto& connection : state.connections) shutdown(connection->channel->Socket(), SHUT_RDWR);
    }
    if (!isQuiet) return false;
    state.threads.clear();
    state.connections.clear();
    return true;
}

}  // namespace platform
