// A switch between network devices that loses, repeats and delays packets, in place of a bridge. Needs the rights of an
// administrator.
#pragma once

#include <algorithm>
#include <chrono>
#include <cstdint>
#include <map>
#include <queue>
#include <random>
#include <string>
#include <thread>
#include <vector>

#include <arpa/inet.h>
#include <linux/if_packet.h>
#include <net/ethernet.h>
#include <net/if.h>
#include <poll.h>
#include <sys/socket.h>

#include "platform/base/descriptor.h"

// Of a thousand packets on their way to a device
struct NetworkFaults {
    int lost = 0;
    int repeated = 0;
    int late = 0;  // by some milliseconds, so that others overtake them
};

class BadNetwork {
public:
    BadNetwork(const std::vector<std::string>& devices, NetworkFaults faults) : m_faults(faults) {
        for (const std::string& device : devices) m_ports.push_back(Open(device));
        m_thread = std::jthread([this](const std::stop_token& stop) {
            while (!stop.stop_requested()) Carry();
        });
    }

private:
    using Clock = std::chrono::steady_clock;
    struct Frame {
        Clock::time_point arrives;
        size_t port;
        std::string bytes;
        bool operator<(const Frame& other) const { return arrives > other.arrives; }
    };

    // Before each frame stands what its sender left to the network card: sums that are still to be made.
    static constexpr size_t kCardHeader = 10;
    static constexpr size_t kAddress = 6, kLongest = 70'000;

    static platform::OwnedFd Open(const std::string& device) {
        platform::OwnedFd port(socket(AF_PACKET, SOCK_RAW | SOCK_NONBLOCK | SOCK_CLOEXEC, 0));
        const int on = 1;
        setsockopt(*port, SOL_PACKET, PACKET_VNET_HDR, &on, sizeof on);
        setsockopt(*port, SOL_PACKET, PACKET_IGNORE_OUTGOING, &on, sizeof on);
        sockaddr_ll address{};
        address.sll_family = AF_PACKET;
        address.sll_protocol = htons(ETH_P_ALL);
        address.sll_ifindex = static_cast<int>(if_nametoindex(device.c_str()));
        bind(*port, reinterpret_cast<const sockaddr*>(&address), sizeof address);
        packet_mreq all{};
        all.mr_ifindex = address.sll_ifindex;
        all.mr_type = PACKET_MR_PROMISC;
        setsockopt(*port, SOL_PACKET, PACKET_ADD_MEMBERSHIP, &all, sizeof all);
        return port;
    }

    void Carry() {
        std::vector<pollfd> waiting;
        for (const platform::OwnedFd& port : m_ports) waiting.push_back({*port, POLLIN, 0});
        const Clock::duration left = m_coming.empty()
                                         ? std::chrono::milliseconds(100)
                                         : std::max(Clock::duration(), m_coming.top().arrives - Clock::now());
        const timespec wait{0, static_cast<long>(std::chrono::nanoseconds(left).count())};
        ppoll(waiting.data(), waiting.size(), &wait, nullptr);

        std::string frame(kLongest, 0);
        for (size_t from = 0; from < m_ports.size(); ++from)
            for (ssize_t size; (size = recv(*m_ports[from], frame.data(), frame.size(), 0)) > 0;)
                Take(from, frame.substr(0, static_cast<size_t>(size)));
        for (; !m_coming.empty() && m_coming.top().arrives <= Clock::now(); m_coming.pop())
            send(*m_ports[m_coming.top().port], m_coming.top().bytes.data(), m_coming.top().bytes.size(), 0);
    }

    void Take(size_t from, const std::string& frame) {
        if (frame.size() < kCardHeader + 2 * kAddress) return;
        const std::string to = frame.substr(kCardHeader, kAddress);
        m_places[frame.substr(kCardHeader + kAddress, kAddress)] = from;
        const auto place = m_places.find(to);
        const auto happens = [this](int perThousand) { return static_cast<int>(m_random() % 1000) < perThousand; };
        for (size_t port = 0; port < m_ports.size(); ++port) {
            if (port == from || (place != m_places.end() && place->second != port) || happens(m_faults.lost)) continue;
            const auto delay = std::chrono::microseconds(happens(m_faults.late) ? 1000 + m_random() % 3000 : 0);
            m_coming.push({Clock::now() + delay, port, frame});
            if (happens(m_faults.repeated))
                m_coming.push({Clock::now() + delay + std::chrono::microseconds(300), port, frame});
        }
    }

    const NetworkFaults m_faults;
    std::vector<platform::OwnedFd> m_ports;
    std::map<std::string, size_t> m_places;  // the device behind which an address is
    std::priority_queue<Frame> m_coming;
    std::mt19937 m_random{1};
    std::jthread m_thread;
};
