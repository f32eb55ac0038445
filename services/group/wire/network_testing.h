// A network within the process, for tests on a driven clock: any number of computers, whose packets it loses, repeats
// and delays as told, always alike.
#pragma once

#include <algorithm>
#include <cstdint>
#include <map>
#include <memory>
#include <random>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "platform/time/event.h"
#include "platform/time/guarded.h"
#include "platform/time/lock.h"
#include "services/group/wire/sealed_socket.h"

namespace groupservice {

// Passes datagrams between sockets in memory, with arrival times on the platform's clock. Each
// Socket enters itself in m_sockets; its Send calls Carry, which picks the sockets that are meant,
// applies split, loss, delay and repetition, and puts the datagram into their m_coming. There it
// waits until Read finds that its time has come, while a timer sets off the event that Readable
// gives out. The network's m_lock guards all of this, the queues of the sockets included. The
// network must outlive its computers and sockets, which refer to it.
class SimulatedNetwork {
public:
    // Of a thousand packets on their way to a computer
    struct Faults {
        int lost = 0;
        int repeated = 0;
        int late = 0;  // so that others overtake them
    };

    // Without a key, the computers begin with none.
    explicit SimulatedNetwork(std::optional<platform::CallKey> key = platform::CallKey{1, 2, 3}) : m_key(key) {}

    class Computer : public GroupNetwork {
        SimulatedNetwork& m_network;
        const uint32_t m_host;

    public:
        Computer(SimulatedNetwork& network, uint32_t host) : m_network(network), m_host(host) {}
        std::unique_ptr<GroupSocket> Open(uint16_t port, uint32_t multicast) override {
            return std::make_unique<Socket>(m_network, m_key, m_host, port, multicast);
        }
        std::string HostName() const override { return "Computer" + std::to_string(m_host & 0xFFFF); }
        uint32_t OwnHost() const override { return firstCard; }

        // Changes only what OwnHost tells; packets still carry m_host.
        uint32_t firstCard = m_host;  // it may have others, too, and speak by those
        // Begins as the network's key. A test may change it for this computer alone, and m_key
        // reads it through the function below.
        platform::Guarded<std::optional<platform::CallKey>> key{m_network.m_key};
        std::vector<std::string> told;  // of the key

    private:
        GroupKey m_key{[this](const std::string& text) { told.push_back(text); },
                       [this](std::string*) { return *key.Hold(); }};
    };

    std::unique_ptr<Computer> AddComputer() { return std::make_unique<Computer>(*this, kFirstHost + m_computers++); }
    static constexpr uint32_t kFirstHost = 0x0A000001;  // 10.0.0.1

    void SetFaults(const Faults& faults) {
        platform::Guard guard(m_lock);
        m_faults = faults;
    }
    // Milliseconds that a packet is on its way
    void SetDelay(int milliseconds) {
        platform::Guard guard(m_lock);
        // Holds for what is sent from now on; packets already on their way keep their time of
        // arrival.
        m_way = milliseconds * platform::kTicksPerMillisecond;
    }
    void DropMulticasts() {
        platform::Guard guard(m_lock);
        m_carriesMulticasts = false;
    }
    // Those computers reach each other, the others too, and nothing gets from one side to the other.
    void Split(const std::set<uint32_t>& side) {
        platform::Guard guard(m_lock);
        m_side = side;
    }
    // With an empty side all computers are on the other one, so nothing separates them.
    void Join() { Split({}); }

    // Somebody on the way makes what one computer sends look as if another had sent it.
    void Rewrite(uint32_t sender, uint32_t as) {
        platform::Guard guard(m_lock);
        // One rewriting at a time; the next call replaces it. Before the first, the pair is 0 and
        // 0, which is no computer's address here.
        m_rewritten = {sender, as};
    }

    // What was sent so far, as it stood on the wire.
    std::vector<std::string> Recording() {
        platform::Guard guard(m_lock);
        return m_recording;
    }

private:
    class Socket : public SealedSocket {
    public:
        Socket(SimulatedNetwork& network, GroupKey& key, uint32_t host, uint16_t port, uint32_t multicast)
            : SealedSocket(key), m_network(network), m_host(host), m_port(port), m_multicast(multicast) {
            platform::Guard guard(m_network.m_lock);
            m_network.m_sockets.push_back(this);
        }
        // Leaves the list under the lock, so that Carry cannot deliver to a socket that is going
        // away.
        ~Socket() override {
            platform::Guard guard(m_network.m_lock);
            std::erase(m_network.m_sockets, this);
        }

        std::vector<platform::Event*> Readable() override {
            platform::Guard guard(m_network.m_lock);
            // There is one timer for all that is coming. Once it has gone off for one packet, it
            // has to be set again for the next.
            if (!m_coming.empty()) m_timer.Start(m_coming.begin()->first);
            return {&m_readable};
        }

    private:
        friend class SimulatedNetwork;

        uint16_t Port() const override { return m_port; }
        bool IsOwn(uint32_t host) const override { return host == m_host; }
        void Send(std::string_view bytes, uint32_t host) override { m_network.Carry(*this, bytes, host); }

        // The map is sorted by time of arrival, so if the first packet is not due yet, none is.
        // Packets of the same moment keep the order in which they were sent.
        bool Read(std::string& bytes, uint32_t& from) override {
            platform::Guard guard(m_network.m_lock);
            const auto first = m_coming.begin();
            if (first == m_coming.end() || first->first > platform::Ticks()) return false;
            std::tie(bytes, from) = std::move(first->second);
            m_coming.erase(first);
            return true;
        }

        // Carry holds the lock. The timer is set for the earliest packet, which need not be this
        // one.
        void Take(int64_t when, std::string_view datagram, uint32_t sender) {
            m_coming.emplace(when, std::pair(std::string(datagram), sender));
            m_timer.Start(m_coming.begin()->first);
        }

        SimulatedNetwork& m_network;
        const uint32_t m_host;
        const uint16_t m_port;
        const uint32_t m_multicast;
        std::multimap<int64_t, std::pair<std::string, uint32_t>> m_coming;
        platform::Event m_readable{platform::Event::Auto};
        // Comes after m_readable, which must exist when the timer is made with it.
        platform::Timer m_timer{m_readable};
    };

    void Carry(const Socket& from, std::string_view datagram, uint32_t host) {
        platform::Guard guard(m_lock);
        // Recorded before any fault, so lost packets are there, too, but only the first hundred.
        if (m_recording.size() < 100) m_recording.emplace_back(datagram);
        const uint32_t sender = from.m_host == m_rewritten.first ? m_rewritten.second : from.m_host;
        // With 250, the numbers 0 to 249 of 0 to 999 count, a quarter; 0 never happens and 1000
        // always does.
        const auto happens = [&](int perThousand) { return static_cast<int>(m_random() % 1000) < perThousand; };
        for (Socket* to : m_sockets) {
            // The sender's own socket is not left out, so it hears its broadcasts and what goes to
            // its own group.
            const bool isMeant =
                host == to->m_host || (host == to->m_multicast && m_carriesMulticasts) || host == platform::kBroadcast;
            if (to->m_port != from.m_port || !isMeant) continue;
            // Goes by the true sender, even where Rewrite shows another one.
            if (m_side.contains(from.m_host) != m_side.contains(to->m_host) || happens(m_faults.lost)) continue;
            // With the usual 0.2 ms on the way, a late packet takes 2 ms, and those sent shortly
            // after it overtake it.
            const int64_t arrives = platform::Ticks() + m_way * (happens(m_faults.late) ? 10 : 1);
            to->Take(arrives, datagram, sender);
            // The second copy arrives one more m_way after the first.
            if (happens(m_faults.repeated)) to->Take(arrives + m_way, datagram, sender);
        }
    }

    const std::optional<platform::CallKey> m_key;  // that all computers have
    platform::Lock m_lock;
    uint32_t m_computers = 0;
    std::vector<Socket*> m_sockets;
    std::set<uint32_t> m_side;
    std::pair<uint32_t, uint32_t> m_rewritten;
    std::vector<std::string> m_recording;
    Faults m_faults;
    bool m_carriesMulticasts = true;
    int64_t m_way = platform::kTicksPerMillisecond / 5;
    // A fixed seed, so that the same sends meet the same faults in every run.
    std::mt19937 m_random{1};
};

}  // namespace groupservice
