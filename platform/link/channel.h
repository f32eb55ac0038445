// A connection that carries calls: a local socket, or TLS to another machine.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/descriptor.h"
#include "platform/base/error.h"
#include "platform/link/machines.h"

namespace platform {

// Waits until a socket can be read (POLLIN) or written (POLLOUT), or until `cancel` can be read, which is "false".
bool WaitForSocket(int socket, short what, int milliseconds, int cancel = -1);

class Channel {
public:
    explicit Channel(OwnedFd socket);                            // to a process of this machine
    Channel(OwnedFd socket, const CallKey& key, bool isCaller);  // to another machine, which has to prove its key
    ~Channel();
    Channel(const Channel&) = delete;
    Channel& operator=(const Channel&) = delete;

    int Socket() const { return *m_socket; }
    bool IsTrusted() const;  // false until the other machine has proven its key

    // The number of the program at the other machine, once that is trusted. 0 where it does not tell, as in former
    // versions.
    int32_t Process() const;

    // Proves the key to each other now, rather than with the first message. 1825 when the other end has another key,
    // 1460 when it says nothing for that long, or when `cancel` can be read.
    Error Greet(int milliseconds, int cancel = -1);

    static constexpr ptrdiff_t kNothingYet = -1;
    ptrdiff_t Read(void* data, size_t room, bool wait);  // 0 once the connection is broken
    bool Write(std::string_view bytes);                  // gives up on one that takes nothing for half a minute
    bool HasUnread() const;                              // something came that nobody asked for, the end included

private:
    struct Tls;

    OwnedFd m_socket;
    std::unique_ptr<Tls> m_tls;
};

// Takes the messages out of a channel, one after another. Each begins with its length, u32 without itself.
class MessageReader {
public:
    enum State { Complete, Partial, Broken };

    MessageReader() = default;
    ~MessageReader();
    MessageReader(const MessageReader&) = delete;
    MessageReader& operator=(const MessageReader&) = delete;

    State Read(Channel& channel, bool wait);
    std::string_view Message() const { return {m_bytes.data() + 4, m_have - 4}; }  // once complete, until Next
    void Next();

private:
    std::vector<char> m_bytes;
    size_t m_have = 0;
};

// Sends them.
class MessageWriter {
public:
    std::string& Begin();  // for the message to be appended to
    bool Send(Channel& channel);

private:
    std::string m_bytes;
};

}  // namespace platform
