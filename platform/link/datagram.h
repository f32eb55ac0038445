// Datagrams: UDP with broadcast and multicast. Sockets of the older IPX network are ports with the socket's number, and
// its broadcasts are UDP's, so that all programs of the suite still meet.
#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/error.h"
#include "platform/time/event.h"

namespace platform {

struct Line;

struct DatagramAddress {
    uint32_t host = 0;  // 225.6.7.8 is 0xE1060708
    uint16_t port = 0;

    std::string HostText() const;  // "225.6.7.8"
    bool operator==(const DatagramAddress&) const = default;
};

inline constexpr uint32_t kBroadcast = 0xFFFFFFFF;

// A dotted quad and nothing else; false leaves `host` alone.
bool ParseHost(std::string_view text, uint32_t& host);

// The addresses of this machine, those that others can reach first. Own datagrams come back with one of them.
std::vector<uint32_t> OwnHosts();

struct NetworkCard {
    uint32_t host = 0;  // one address of this machine there
    uint32_t mask = 0;  // the bits that it shares with all others of its network
};

// Those by which others can be reached; without any, that for programs of this machine.
std::vector<NetworkCard> OwnCards();

class DatagramSocket {
public:
    DatagramSocket();
    ~DatagramSocket();
    DatagramSocket(DatagramSocket&&) noexcept;
    DatagramSocket& operator=(DatagramSocket&&) noexcept;

    // Receives what comes to the port, also beside other sockets that are open on it. Port 0 takes a free one. With an
    // address of this machine it receives what is sent to that alone, which then reaches no socket without one, and no
    // other user opens the port but with a broadcast address. With kBroadcast it receives what is sent to everybody,
    // and takes nothing from others.
    Error Open(uint16_t port, uint32_t host = 0);
    // Of multicast; own datagrams come back. At the network card with that address of this machine, or the usual one.
    Error Join(uint32_t group, uint32_t own = 0);
    void Close();  // nobody may wait for it any more
    bool IsOpen() const;
    uint16_t Port() const;

    // From that address of this machine, or the usual one. What goes to many leaves by its card.
    // Datagrams for a computer that isn't there fill the socket for seconds: what may get lost need not wait for that.
    enum class WhenFull { Wait, Lose };
    Error Send(const void* data, size_t size, const DatagramAddress& to, uint32_t own = 0,
               WhenFull whenFull = WhenFull::Wait);
    bool IsFromHere(const DatagramAddress& sender) const;  // whether this very socket sent it

    // Waits for one datagram. 234 for one longer than `room`, which is lost; 995 when `stop` is set, 1460 when the time
    // ran out. `card` gets the number of the network card that it came by.
    Error Receive(void* data, size_t room, size_t& got, DatagramAddress& from, Event* stop, int milliseconds = kForever,
                  int* card = nullptr);

    // For waits beside other events: set when there is something to receive. Ask for it anew before each wait.
    Event& Readable();

private:
    std::unique_ptr<Line> m_line;
};

// By the address of this machine that each is for.
using OwnSockets = std::map<uint32_t, DatagramSocket>;

// Beside a socket for everything that comes to a port: what is sent to an address of this machine then reaches a socket
// with that address, and no program of another user. Addresses come and go, so call it again now and then; nobody may
// wait for the sockets meanwhile.
void OpenOwnSockets(uint16_t port, OwnSockets& sockets);

}  // namespace platform
