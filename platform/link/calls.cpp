/*
 * Carries out calls: the procedure number and the parameters go out, the result and what returns
 * come back. A service in this very process is reached through its handler, others over
 * connections. Bindings to the same service and machine share a Way, which keeps idle connections
 * for later calls. Each try holds a Turn, which takes such a connection or gets a new one, and
 * hands it back at its end. While an EndOfCalls exists, g_ends stops new calls.
 */
#include "platform/link/calls.h"

#include <atomic>
#include <map>
#include <optional>
#include <vector>

#include <sys/socket.h>
#include <unistd.h>

#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/link/call_handler.h"
#include "platform/link/channel.h"
#include "platform/link/local_socket.h"
#include "platform/link/remote.h"

namespace platform {
namespace {

constexpr int kPatience = 2'000;                 // milliseconds for a machine or a busy service to take a connection
constexpr int kSilentInterval = 3'000;           // milliseconds between tries of machines that do not answer
constexpr size_t kMostIdle = 4;                  // connections to a service that are kept for the next calls
constexpr int kLongestLastCalls = 15'000;        // milliseconds
constexpr int64_t kKept = 60 * kTicksPerSecond;  // after the last call over a way that nobody is bound to

std::mutex g_handlersLock;
std::map<std::string, std::weak_ptr<CallHandler>> g_handlers;

std::atomic<int> g_ends = 0;  // how many EndOfCalls there are
std::atomic<int> g_lastCalls = 0;

std::string PlaceOf(std::string_view endpoint) {
    // The root folder is part of the name, so that services with the same endpoint under different
    // roots are kept apart.
    return RootFolder().string() + '\n' + std::string(endpoint);
}

SilentMachines& TheSilentMachines() {
    static SilentMachines machines(kSilentInterval, kPatience);
    return machines;
}

Error ConnectHere(std::string_view endpoint, std::unique_ptr<Channel>& channel) {
    const int64_t until = Ticks() + kPatience * kTicksPerMillisecond;
    while (!g_ends) {
        OwnedFd socket;
        Error error = ConnectLocal(endpoint, socket);
        if (error == 0) {
            channel = std::make_unique<Channel>(std::move(socket));
            return 0;
        }
        // Only a busy service is tried again, every 5 milliseconds for up to two seconds; other
        // errors end the wait at once.
        if (error != kErrorPipeBusy || Ticks() >= until) break;
        Sleep(5);
    }
    return kRpcServerUnavailable;
}

Error ConnectElsewhere(const std::optional<MachineAddress>& address, std::unique_ptr<Channel>& channel) {
    if (!address) return kRpcServerUnavailable;
    // Read for each new connection, so a changed key counts from the next one on.
    const auto key = ReadCallKey();
    if (!key) return kRpcNoKey;
    return TheSilentMachines().Connect(*address, *key, channel);
}

// False when the request is too long.
bool WriteRequest(uint16_t procedure, std::span<const Argument> arguments, std::string& message) {
    // The buffer may hold something already; only what is added here, with the four bytes of the
    // head, counts towards the limit.
    const size_t start = message.size();
    const uint16_t head[] = {kCallFormat, procedure};
    message.append(reinterpret_cast<const char*>(head), sizeof head);
    Marshal::Write(Marshal::There, arguments, message);
    return message.size() - start <= kLongestMessage;
}

// `isSound` tells whether the connection can be used again.
Error ReadReply(std::string_view message, std::span<const Argument> arguments, bool& isSound) {
    ByteReader reader(message);
    auto result = reader.Read<Error>();
    isSound = reader.Ok();
    // A failure with nothing behind it is a whole reply: 87 alone gives 87, and the connection
    // stays usable. A 0 whose parameters are missing fails in the next step and becomes
    // kRpcBadStubData.
    if (isSound && result && reader.Left() == 0) return result;
    isSound = isSound && Marshal::Read(Marshal::Back, arguments, reader);
    return isSound ? result : kRpcBadStubData;
}

struct Connection {
    std::unique_ptr<Channel> channel;
    std::optional<MachineAddress> address = {};  // of another machine
    MessageReader reader;
    MessageWriter writer;
};

}  // namespace

void SetHandlerHere(std::string_view endpoint, std::weak_ptr<CallHandler> handler) {
    std::lock_guard guard(g_handlersLock);
    g_handlers[PlaceOf(endpoint)] = std::move(handler);
}

std::shared_ptr<CallHandler> HandlerHere(std::string_view endpoint) {
    std::lock_guard guard(g_handlersLock);
    if (g_handlers.empty()) return nullptr;
    auto at = g_handlers.find(PlaceOf(endpoint));
    // The pointer given out keeps the handler alive during the call, even if its server is
    // destroyed meanwhile. One that is gone already gives null, and the call then tries the
    // socket.
    return at == g_handlers.end() ? nullptr : at->second.lock();
}

struct Binding::Way {
    const std::string machine;
    const std::string endpoint;
    const uint16_t interfaceNumber;
    Lock series = {};

    std::mutex lock = {};
    std::vector<std::unique_ptr<Connection>> idle = {};
    std::vector<int> busy = {};  // the sockets of calls on their way
    int64_t lastUse = Ticks();

    bool IsHere() const { return machine == "."; }

    // Where the machine is now: another computer may have taken its place while the former one still answers.
    std::optional<MachineAddress> Address() const {
        return IsHere() ? std::nullopt : AddressOfMachine(machine, interfaceNumber);
    }

    std::unique_ptr<Connection> TakeIdle() {
        // Looked up before the lock is taken, so that other calls on this way need not wait for
        // it.
        const auto address = Address();
        std::lock_guard guard(lock);
        while (!idle.empty() && !g_ends) {
            auto connection = std::move(idle.back());
            idle.pop_back();
            // Between calls a service has nothing to say, so something to read means that the
            // connection is over. It is closed here and the next one is tried.
            const bool hasEnded = connection->channel->HasUnread();
            if (hasEnded || connection->address != address) continue;
            busy.push_back(connection->channel->Socket());
            return connection;
        }
        return nullptr;
    }

    Error Connect(std::unique_ptr<Connection>& connection) {
        auto made = std::make_unique<Connection>();
        made->address = Address();
        Error error = IsHere() ? ConnectHere(endpoint, made->channel) : ConnectElsewhere(made->address, made->channel);
        if (error) return error;
        std::lock_guard guard(lock);
        // EndOfCalls raises g_ends before it takes this lock. Either the new value is seen here,
        // or the socket is in `busy` in time to be shut down there.
        if (g_ends) return kRpcServerUnavailable;
        busy.push_back(made->channel->Socket());
        connection = std::move(made);
        return 0;
    }

    bool IsUnused() {
        std::lock_guard guard(lock);
        return Ticks() - lastUse > kKept;
    }

    void End(std::unique_ptr<Connection> connection, bool isSound) {
        if (isSound) connection->reader.Next();
        std::lock_guard guard(lock);
        // Taken out before the connection can be closed: the system may give the number to another
        // file at once, and EndOfCalls would shut that down.
        std::erase(busy, connection->channel->Socket());
        lastUse = Ticks();
        // A connection beyond the fourth idle one, or one that is not sound, is closed when
        // `connection` goes out of scope.
        if (isSound && idle.size() < kMostIdle) idle.push_back(std::move(connection));
    }
};

// A connection that a call goes over.
struct Binding::Turn {
    Way& way;
    // Has to be declared before `wasUsed`, which is set from it. A null here means that Call has
    // to connect.
    std::unique_ptr<Connection> connection = way.TakeIdle();
    const bool wasUsed = connection != nullptr;
    // Stays false on every early return. A connection left in the middle of a call must not be
    // used again, or the next call could read the reply of this one.
    bool isSound = false;  // it can be used again

    ~Turn() {
        if (connection) way.End(std::move(connection), isSound);
    }
};

// To all services that this process calls.
struct Binding::Ways {
    std::mutex lock;
    std::map<std::string, std::shared_ptr<Way>> all;

    static Ways& Get() {
        static Ways ways;
        return ways;
    }

    std::shared_ptr<Way> To(std::string_view machine, const Interface& service) {
        // A process that was forked off has connections of its own.
        const std::string place = PlaceOf(service.endpoint) + '\n' + Lower(machine) + '\n' + std::to_string(getpid());
        std::lock_guard guard(lock);
        std::erase_if(all, [&](const auto& one) {
            // A count of one means that only this map has the way: no binding and no running call.
            // New holders get it from here under the same lock, so none can appear in between.
            return one.first != place && one.second.use_count() == 1 && one.second->IsUnused();
        });
        std::shared_ptr<Way>& way = all[place];
        if (!way) way.reset(new Way{std::string(machine), service.endpoint, service.number});
        return way;
    }
};

void Binding::Bind(std::string_view machine, const Interface& to) {
    // Nothing is connected yet; that the service is missing shows in the first Call.
    std::shared_ptr<Way> way = Ways::Get().To(machine, to);
    std::lock_guard guard(m_lock);
    m_way = std::move(way);
}

void Binding::Release() {
    std::lock_guard guard(m_lock);
    m_way.reset();
}

std::shared_ptr<Binding::Way> Binding::GetWay() const {
    std::lock_guard guard(m_lock);
    return m_way;
}

bool Binding::IsBound() const {
    return GetWay() != nullptr;
}

std::string Binding::Machine() const {
    const auto way = GetWay();
    return way ? way->machine : std::string();
}

std::shared_ptr<Lock> Binding::SeriesLock() const {
    const auto way = GetWay();
    // Points to the lock but shares ownership of the whole way, so the lock outlives a Release.
    // Null when nothing is bound.
    return {way, way ? &way->series : nullptr};
}

Error Binding::Call(uint16_t procedure, std::span<const Argument> arguments) {
    // The call holds the way itself, so Bind or Release in another thread cannot take it away in
    // the middle.
    const std::shared_ptr<Way> way = GetWay();
    if (!way) return kRpcInvalidBinding;
    if (g_ends) return kRpcServerUnavailable;

    if (auto handler = way->IsHere() ? HandlerHere(way->endpoint) : nullptr) {
        std::string request, reply;
        bool isSound = false;
        if (!WriteRequest(procedure, arguments, request)) return kRpcBadStubData;
        if (!handler->Handle(request, reply)) return kRpcServerUnavailable;
        return ReadReply(reply, arguments, isSound);
    }

    for (;;) {
        Turn turn{*way};
        if (!turn.wasUsed) {
            if (Error error = way->Connect(turn.connection)) return error;
        }
        Connection& connection = *turn.connection;
        if (!WriteRequest(procedure, arguments, connection.writer.Begin())) return kRpcBadStubData;

        // A message that did not go out whole was not carried out either: the service may have ended a moment ago.
        if (!connection.writer.Send(*connection.channel)) {
            // A kept connection may have ended since its last call. Its Turn closes it and the
            // loop takes another; when a new one fails too, the service is really not to be
            // reached.
            if (turn.wasUsed) continue;
            return kRpcCallFailed;
        }
        // Not tried again from here on: the request went out whole, and the service may have
        // carried it out.
        if (connection.reader.Read(*connection.channel, true) != MessageReader::Complete) return kRpcCallFailed;
        return ReadReply(connection.reader.Message(), arguments, turn.isSound);
    }
}

LastCalls::LastCalls() {
    ++g_lastCalls;
}

LastCalls::~LastCalls() {
    --g_lastCalls;
}

bool LastCalls::AreHeard() {
    return g_ends == 0;
}

EndOfCalls::EndOfCalls() {
    // Calls go on as usual during this wait, which ends when the last LastCalls is gone, or after
    // 15 seconds.
    const int64_t until = Ticks() + kLongestLastCalls * kTicksPerMillisecond;
    while (g_lastCalls && Ticks() < until) Sleep(10);
    ++g_ends;
    TheSilentMachines().CancelConnecting(true);
    // The lock of all ways comes before that of a single one, as in Ways::To; the other order
    // could block both threads.
    std::lock_guard guard(Binding::Ways::Get().lock);
    for (const auto& [place, way] : Binding::Ways::Get().all) {
        std::lock_guard wayGuard(way->lock);
        // Wakes the threads that wait for a reply, and their calls fail. Closing the sockets is
        // left to their Turns.
        for (int socket : way->busy) shutdown(socket, SHUT_RDWR);
    }
}

EndOfCalls::~EndOfCalls() {
    // Several may exist at once; calls are possible again when the last one is gone.
    if (--g_ends == 0) TheSilentMachines().CancelConnecting(false);
}

}  // namespace platform
