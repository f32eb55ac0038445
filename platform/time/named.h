// Objects that the processes of one computer share by name. They end with their last holder, however it ends.
#pragma once

#include <cstddef>
#include <memory>
#include <string_view>

#include "platform/base/error.h"
#include "platform/time/event.h"

namespace platform {

// A lock that its owner's death sets free. Recursive within a thread; other threads of the process wait for it, too.
class NamedLock {
public:
    explicit NamedLock(std::string_view name);
    ~NamedLock();
    NamedLock(const NamedLock&) = delete;
    NamedLock& operator=(const NamedLock&) = delete;

    bool LockFor(int milliseconds);
    void lock() { LockFor(kForever); }
    bool try_lock() { return LockFor(0); }
    void unlock();

private:
    struct State;
    std::shared_ptr<State> m_state;
};

// An event that any process can set. Whoever waits for a manual one does not miss it when it is set and reset at once.
class NamedEvent : public Event {
public:
    explicit NamedEvent(std::string_view name, Kind kind = Manual);
    ~NamedEvent() override;

    bool IsShared() const;  // false when the system refused it: then it serves this process alone

private:
    struct State;
    std::shared_ptr<State> m_state;
};

// Memory that processes share, zero-filled when the first one opens it, gone with the last.
class SharedBlock {
public:
    SharedBlock() = default;
    ~SharedBlock();
    SharedBlock(const SharedBlock&) = delete;
    SharedBlock& operator=(const SharedBlock&) = delete;

    // `existed` tells whether somebody else has it. 2 when `create` is false and nobody does.
    Error Open(std::string_view name, size_t size, bool create = true, bool* existed = nullptr);
    void Close();
    std::byte* Data() const { return m_data; }
    size_t Size() const { return m_size; }

private:
    std::byte* m_data = nullptr;
    size_t m_size = 0;
};

}  // namespace platform
