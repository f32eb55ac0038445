// Named pipes between the processes of a computer, under their stored names: "\\.\pipe\Scores1". A byte pipe carries a
// stream; a message pipe keeps each write together as one read.
#pragma once

#include <cstddef>
#include <memory>
#include <string_view>

#include "platform/base/error.h"
#include "platform/time/event.h"

namespace platform {

enum class PipeKind { Byte, Message };

// One end of a connected pipe.
class Pipe {
public:
    Pipe();
    ~Pipe();
    Pipe(Pipe&&) noexcept;
    Pipe& operator=(Pipe&&) noexcept;

    // Connects to a pipe that a service made. 2 when there is none of that name; 231 when all its instances are taken
    // and none came free within the time.
    Error Open(std::string_view name, int milliseconds = 0);
    void Close();  // nobody may wait for it any more
    bool IsOpen() const;

    // At least one byte, or one message. 109 when the other end is gone, 234 for a message longer than `room`, whose
    // rest is lost, 995 when `stop` is set, 1460 when the time ran out.
    Error Read(void* data, size_t room, size_t& got, Event* stop, int milliseconds = kForever);

    // All of it. Waits while the other end does not read, but not longer than told: with 0 it never waits, and what
    // does not go out at once is lost.
    Error Write(const void* data, size_t size, Event* stop, int milliseconds = kForever);

    // For waits beside other events: set when there is something to read or the other end is gone. Ask for it anew
    // before each wait.
    Event& Readable();

private:
    friend class PipeServer;
    struct State;
    std::unique_ptr<State> m_state;
};

// The service's end: one instance of a pipe, which serves one client after another.
class PipeServer {
public:
    PipeServer();
    ~PipeServer();
    PipeServer(PipeServer&&) noexcept;
    PipeServer& operator=(PipeServer&&) noexcept;

    static constexpr int kMostInstances = 255;

    // 123 unless the name is "\\.\pipe\" and a plain name; 231 when as many `instances` of it exist, here or in other
    // processes.
    Error Create(std::string_view name, PipeKind kind, int instances = kMostInstances);
    void Close();
    bool IsOpen() const;

    // Waits for the next client, which can connect and write before; the one that `client` was is let go.
    Error Accept(Pipe& client, Event* stop, int milliseconds = kForever);

    // Set when a client waits to be accepted. Ask for it anew before each wait.
    Event& Connecting();

private:
    struct Instance;
    std::unique_ptr<Instance> m_instance;
};

}  // namespace platform
