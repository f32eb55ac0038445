/*
 * Builds named pipes on local sockets, one listening socket for each instance of a pipe.
 * PipeServer::Create takes the first free instance number, Pipe::Open tries the numbers in turn
 * until one lets it in, and Accept makes the service's end of the connection. Reads, writes and
 * accepts first try without blocking and wait only when nothing can be done at once, until the
 * socket is ready, `stop` is set or the time is over.
 */
#include "platform/link/pipe.h"

#include <cerrno>
#include <optional>

#include <sys/socket.h>

#include "platform/base/text.h"
#include "platform/link/line.h"
#include "platform/link/local_socket.h"

namespace platform {
namespace {

constexpr std::string_view kStart = "\\\\.\\pipe\\";

// The name without its start; empty when it is none of a pipe.
std::string_view PlainName(std::string_view name) {
    if (!StartsWithNoCase(name, kStart)) return {};
    name.remove_prefix(kStart.size());
    // One more backslash makes the name no plain one; the empty result leads to kErrorInvalidName
    // in both Open and Create.
    return name.find('\\') == name.npos ? name : std::string_view();
}

// Each instance is a socket of its own, with the numbers 1 to 255.
std::string InstanceName(std::string_view plainName, int instance) {
    return "pipe " + std::to_string(instance) + " " + Lower(plainName);
}

}  // namespace

struct Pipe::State : Line {
    State(OwnedFd socket, OwnedFd ofClient) : Line(std::move(socket)), place(std::move(ofClient)) {}

    OwnedFd place;  // a client's right to the instance
};

Pipe::Pipe() = default;
Pipe::~Pipe() = default;
Pipe::Pipe(Pipe&&) noexcept = default;
Pipe& Pipe::operator=(Pipe&&) noexcept = default;

Error Pipe::Open(std::string_view name, int milliseconds) {
    Close();
    const std::string_view plainName = PlainName(name);
    if (plainName.empty()) return kErrorInvalidName;
    // Only a busy pipe is worth another round. If instance 1 is taken and the others do not exist,
    // `error` ends as kErrorPipeBusy and all numbers are tried again after 10 ms; if none exists,
    // Open returns at once. With 0 milliseconds there is still one full round.
    for (const int64_t until = Ticks() + milliseconds * kTicksPerMillisecond;; Sleep(10)) {
        Error error = kErrorFileNotFound;
        for (int i = 1; i <= PipeServer::kMostInstances; ++i) {
            OwnedFd socket, place;
            const Error ofThis = ConnectAlone(InstanceName(plainName, i), socket, place);
            if (ofThis == 0) {
                m_state = std::make_unique<State>(std::move(socket), std::move(place));
                return 0;
            }
            if (ofThis != kErrorFileNotFound) error = ofThis;
        }
        if (error != kErrorPipeBusy || Ticks() >= until) return error;
    }
}

void Pipe::Close() {
    m_state.reset();
}

bool Pipe::IsOpen() const {
    return m_state != nullptr;
}

Error Pipe::Read(void* data, size_t room, size_t& got, Event* stop, int milliseconds) {
    got = 0;
    if (!m_state) return kErrorInvalidHandle;
    // Receiving comes before waiting, so data that is already there is returned even when `stop`
    // is set or no time is given.
    for (const int64_t until = EndOfWait(milliseconds);;) {
        iovec place = {data, room};
        msghdr message{};
        message.msg_iov = &place;
        message.msg_iovlen = 1;
        const ssize_t size = recvmsg(*m_state->descriptor, &message, MSG_DONTWAIT);
        if (size == 0) return kErrorBrokenPipe;
        if (size > 0) {
            got = size;
            // With a room of 4, a message of 10 bytes gives `got` = 4 and kErrorMoreData. A byte
            // pipe does not set this flag: there the rest stays for the next read.
            return message.msg_flags & MSG_TRUNC ? kErrorMoreData : 0;
        }
        if (errno != EAGAIN && errno != EINTR) return ErrorFromErrno(errno);
        if (Error error = Await(m_state->readable, stop, until)) return error;
    }
}

Error Pipe::Write(const void* data, size_t size, Event* stop, int milliseconds) {
    if (!m_state) return kErrorInvalidHandle;
    return WriteAll(*m_state, data, size, stop, EndOfWait(milliseconds), [](int socket, const char* at, size_t left) {
        // Without MSG_NOSIGNAL, writing to an end that is gone would raise SIGPIPE, which by
        // default ends the process.
        return send(socket, at, left, MSG_NOSIGNAL | MSG_DONTWAIT);
    });
}

Event& Pipe::Readable() {
    m_state->readable.Arm();
    return m_state->readable;
}

struct PipeServer::Instance {
    LocalListener listener;
    // Made only once the listener has its socket, and declared after it so that it is destroyed
    // before that socket is closed.
    std::optional<DescriptorEvent> connecting;
};

PipeServer::PipeServer() = default;
PipeServer::~PipeServer() = default;
PipeServer::PipeServer(PipeServer&&) noexcept = default;
PipeServer& PipeServer::operator=(PipeServer&&) noexcept = default;

Error PipeServer::Create(std::string_view name, PipeKind kind, int instances) {
    Close();
    const std::string_view plainName = PlainName(name);
    if (plainName.empty()) return kErrorInvalidName;
    auto instance = std::make_unique<Instance>();
    Error error = kErrorPipeBusy;
    // Goes on only while a number is taken; another error ends the search. Since `error` starts as
    // busy, 0 instances give kErrorPipeBusy as well.
    for (int i = 1; i <= instances && error == kErrorPipeBusy; ++i)
        error =
            instance->listener.Open(InstanceName(plainName, i), kind == PipeKind::Byte ? SOCK_STREAM : SOCK_SEQPACKET);
    if (error) return error;
    instance->connecting.emplace(instance->listener.Socket());
    m_instance = std::move(instance);
    return 0;
}

void PipeServer::Close() {
    m_instance.reset();
}

bool PipeServer::IsOpen() const {
    return m_instance != nullptr;
}

Error PipeServer::Accept(Pipe& client, Event* stop, int milliseconds) {
    client.Close();
    if (!m_instance) return kErrorInvalidHandle;
    for (const int64_t until = EndOfWait(milliseconds);;) {
        OwnedFd socket(accept4(m_instance->listener.Socket(), nullptr, nullptr, SOCK_CLOEXEC | SOCK_NONBLOCK));
        if (socket) {
            // The service's end holds no `place`: that right belongs to the client alone.
            client.m_state = std::make_unique<Pipe::State>(std::move(socket), OwnedFd());
            return 0;
        }
        if (errno != EAGAIN && errno != EINTR) return ErrorFromErrno(errno);
        if (Error error = Await(*m_instance->connecting, stop, until)) return error;
    }
}

Event& PipeServer::Connecting() {
    m_instance->connecting->Arm();
    return *m_instance->connecting;
}

}  // namespace platform
