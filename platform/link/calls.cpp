#include "platform/link/calls.h"

#include <map>
#include <vector>

#include "platform/base/root.h"
#include "platform/link/call_handler.h"
#include "platform/link/channel.h"
#include "platform/link/local_socket.h"
#include "platform/link/remote.h"

namespace platform {
namespace {

constexpr int kPatience = 2'000;         // milliseconds for a machine or a busy service to take a connection
constexpr int kSilentInterval = 30'000;  // milliseconds between tries of a machine that does not answer
constexpr size_t kMostIdle = 4;          // connections kept for the next calls

std::mutex g_handlersLock;
std::map<std::string, std::weak_ptr<CallHandler>> g_handlers;

std::string PlaceOf(std::string_view endpoint) {
    return RootFolder().string() + '\n' + std::string(endpoint);
}

SilentMachines& TheSilentMachines() {
    static SilentMachines machines(kSilentInterval, kPatience);
    return machines;
}

Error ConnectHere(std::string_view endpoint, std::unique_ptr<Channel>& channel) {
    const int64_t until = Ticks() + kPatience * kTicksPerMillisecond;
    for (;;) {
        OwnedFd socket;
        Error error = ConnectLocal(endpoint, socket);
        if (error == 0) {
            channel = std::make_unique<Channel>(std::move(socket));
            return 0;
        }
        if (error != kErrorPipeBusy || Ticks() >= until) return kRpcServerUnavailable;
        Sleep(5);
    }
}

Error ConnectElsewhere(const std::string& machine, uint16_t interfaceNumber, std::unique_ptr<Channel>& channel) {
    auto address = AddressOfMachine(machine, interfaceNumber);
    auto key = address ? ReadCallKey() : std::nullopt;
    if (!key) return kRpcServerUnavailable;
    return TheSilentMachines().Connect(*address, *key, channel);
}

// False when the request is too long.
bool WriteRequest(uint16_t procedure, std::span<const Argument> arguments, std::string& message) {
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
    if (isSound && result && reader.Left() == 0) return result;
    isSound = isSound && Marshal::Read(Marshal::Back, arguments, reader);
    return isSound ? result : kRpcBadStubData;
}

struct Connection {
    std::unique_ptr<Channel> channel;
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
    return at == g_handlers.end() ? nullptr : at->second.lock();
}

struct Binding::Way {
    std::string machine;
    std::string endpoint;
    uint16_t interfaceNumber;
    std::mutex lock = {};
    std::vector<std::unique_ptr<Connection>> idle = {};

    bool IsHere() const { return machine == "."; }

    // `wasUsed` tells of a connection that a call went over before.
    Error Take(std::unique_ptr<Connection>& connection, bool& wasUsed) {
        {
            std::lock_guard guard(lock);
            while (!idle.empty()) {
                connection = std::move(idle.back());
                idle.pop_back();
                wasUsed = true;
                if (!connection->channel->HasUnread()) return 0;  // else the service ended since
            }
        }
        wasUsed = false;
        connection = std::make_unique<Connection>();
        return IsHere() ? ConnectHere(endpoint, connection->channel)
                        : ConnectElsewhere(machine, interfaceNumber, connection->channel);
    }

    void GiveBack(std::unique_ptr<Connection> connection) {
        connection->reader.Next();
        std::lock_guard guard(lock);
        if (idle.size() < kMostIdle) idle.push_back(std::move(connection));
    }
};

void Binding::Bind(std::string_view machine, const Interface& to) {
    std::shared_ptr<Way> way(new Way{std::string(machine), to.endpoint, to.number});
    std::lock_guard guard(m_lock);
    m_way = std::move(way);
}

void Binding::Release() {
    std::lock_guard guard(m_lock);
    m_way.reset();
}

bool Binding::IsBound() const {
    std::lock_guard guard(m_lock);
    return m_way != nullptr;
}

std::string Binding::Machine() const {
    std::lock_guard guard(m_lock);
    return m_way ? m_way->machine : std::string();
}

Error Binding::Call(uint16_t procedure, std::span<const Argument> arguments) {
    std::shared_ptr<Way> way;
    {
        std::lock_guard guard(m_lock);
        way = m_way;
    }
    if (!way) return kRpcInvalidBinding;

    bool isSound = false;
    if (auto handler = way->IsHere() ? HandlerHere(way->endpoint) : nullptr) {
        std::string request, reply;
        if (!WriteRequest(procedure, arguments, request)) return kRpcBadStubData;
        if (!handler->Handle(request, reply)) return kRpcServerUnavailable;
        return ReadReply(reply, arguments, isSound);
    }

    std::unique_ptr<Connection> connection;
    for (bool isSent = false; !isSent;) {
        bool wasUsed;
        if (Error error = way->Take(connection, wasUsed)) return error;
        if (!WriteRequest(procedure, arguments, connection->writer.Begin())) return kRpcBadStubData;

        // A message that did not go out whole was not carried out either: the service may have ended a moment ago.
        isSent = connection->writer.Send(*connection->channel);
        if (!isSent && !wasUsed) return kRpcCallFailed;
    }
    if (connection->reader.Read(*connection->channel, true) != MessageReader::Complete) return kRpcCallFailed;
    Error result = ReadReply(connection->reader.Message(), arguments, isSound);
    if (isSound) way->GiveBack(std::move(connection));
    return result;
}

}  // namespace platform
