#include "platform/link/datagram_inbox.h"

#include <algorithm>
#include <deque>
#include <map>
#include <utility>
#include <vector>

#include "platform/link/card_copies.h"
#include "platform/time/blocking.h"
#include "platform/time/lock.h"
#include "platform/time/thread.h"

namespace platform {
namespace {

constexpr size_t kLongest = 65'536;     // bytes of any datagram
constexpr size_t kMostBytes = 4 << 20;  // that wait in an inbox
constexpr size_t kMostDatagrams = 20'000;
constexpr int kAfterError = 100;                         // milliseconds
constexpr int64_t kBetweenLooks = 60 * kTicksPerSecond;  // at the addresses of this machine

}  // namespace

struct DatagramInbox::Box {
    void Add(const Datagram& datagram) {
        Guard guard(lock);
        if (bytes + datagram.data.size() > kMostBytes || datagrams.size() >= kMostDatagrams) return;
        bytes += datagram.data.size();
        datagrams.push_back(datagram);
        arrived.Set();
    }

    Event arrived;
    Lock lock;  // for what follows
    std::deque<Datagram> datagrams;
    size_t bytes = 0;
};

class DatagramInbox::SharedPort {
public:
    static std::shared_ptr<SharedPort> Open(uint16_t port, Hears what, Error& error);
    ~SharedPort() {
        m_stop.Set();
        m_thread = {};
    }

    void Add(std::shared_ptr<Box> box) {
        Guard guard(m_lock);
        m_boxes.push_back(std::move(box));
    }
    void Remove(const std::shared_ptr<Box>& box) {
        Guard guard(m_lock);
        std::erase(m_boxes, box);
    }
    uint16_t Number() const { return m_number; }

    Error Send(std::string_view data, const DatagramAddress& to, uint32_t own) {
        Guard guard(m_lock);
        const auto from = m_ownSockets.find(own);
        DatagramSocket& socket = from == m_ownSockets.end() ? m_socket : from->second;
        return socket.Send(data.data(), data.size(), to, 0, DatagramSocket::WhenFull::Lose);
    }

private:
    void Listen();
    bool TakeAll(DatagramSocket& socket, uint32_t to);  // false for one that fails
    void OpenAnew();

    Hears m_hears = Hears::Port;
    uint16_t m_number = 0;
    DatagramSocket m_socket;
    Event m_stop;
    Lock m_lock;  // for the boxes, and for changing the sockets and sending through them
    std::vector<std::shared_ptr<Box>> m_boxes;
    OwnSockets m_ownSockets;
    std::vector<char> m_bytes = std::vector<char>(kLongest);
    CardCopies m_copies;
    Thread m_thread;
};

std::shared_ptr<DatagramInbox::SharedPort> DatagramInbox::SharedPort::Open(uint16_t port, Hears what, Error& error) {
    static Lock lock;
    static std::map<std::pair<uint16_t, Hears>, std::weak_ptr<SharedPort>> ports;
    Guard guard(lock);
    std::weak_ptr<SharedPort>& known = ports[{port, what}];
    if (auto shared = known.lock(); shared && port) return shared;
    auto shared = std::make_shared<SharedPort>();
    error = shared->m_socket.Open(port);
    if (error) return nullptr;
    shared->m_hears = what;
    shared->m_number = shared->m_socket.Port();
    shared->m_thread = Thread(
        "datagrams", [port = shared.get()] { port->Listen(); }, Thread::Running, Priority::High);
    known = shared;
    return shared;
}

void DatagramInbox::SharedPort::Listen() {
    for (int64_t nextLook = 0;;) {
        if (m_hears == Hears::All && Ticks() >= nextLook) {
            Guard guard(m_lock);
            OpenOwnSockets(m_number, m_ownSockets);
            nextLook = Ticks() + kBetweenLooks;
        }
        std::vector<Event*> events{&m_stop, &m_socket.Readable()};
        for (auto& [host, socket] : m_ownSockets) events.push_back(&socket.Readable());
        if (WaitAnyUntil(events, m_hears == Hears::All ? nextLook : kNever) == 0) return;
        bool areWell = TakeAll(m_socket, 0);
        for (auto& [host, socket] : m_ownSockets) areWell &= TakeAll(socket, host);
        if (areWell) continue;
        if (m_stop.Wait(kAfterError)) return;
        OpenAnew();
        nextLook = 0;
    }
}

bool DatagramInbox::SharedPort::TakeAll(DatagramSocket& socket, uint32_t to) {
    while (!m_stop.IsSet()) {
        Datagram datagram;
        size_t size = 0;
        int card = 0;
        datagram.error = socket.Receive(m_bytes.data(), m_bytes.size(), size, datagram.from, nullptr, 0, &card);
        if (datagram.error == kErrorTimeout) return true;
        datagram.data.assign(m_bytes.data(), size);
        if (!datagram.error && m_copies.IsCopy(datagram.data, datagram.from, card)) continue;
        datagram.to = to;
        Guard guard(m_lock);
        for (const auto& box : m_boxes) box->Add(datagram);
        if (datagram.error) return false;
    }
    return true;
}

void DatagramInbox::SharedPort::OpenAnew() {
    DatagramSocket next;
    if (next.Open(m_number)) return;
    Guard guard(m_lock);
    m_socket = std::move(next);
    m_ownSockets.clear();
}

// --- DatagramInbox

DatagramInbox::DatagramInbox() : m_box(std::make_shared<Box>()) {}
DatagramInbox::~DatagramInbox() {
    Close();
}

Error DatagramInbox::Open(uint16_t port, Hears what) {
    Close();
    Error error = 0;
    m_port = SharedPort::Open(port, what, error);
    if (m_port) m_port->Add(m_box);
    return error;
}

void DatagramInbox::Close() {
    if (!m_port) return;
    m_port->Remove(m_box);
    m_port.reset();
    while (Take()) {
    }
}

uint16_t DatagramInbox::Port() const {
    return m_port ? m_port->Number() : 0;
}

Event& DatagramInbox::Arrived() {
    return m_box->arrived;
}

std::optional<Datagram> DatagramInbox::Take() {
    Guard guard(m_box->lock);
    if (m_box->datagrams.empty()) return {};
    std::optional<Datagram> next = std::move(m_box->datagrams.front());
    m_box->datagrams.pop_front();
    m_box->bytes -= next->data.size();
    if (m_box->datagrams.empty()) m_box->arrived.Reset();
    return next;
}

Error DatagramInbox::Send(std::string_view data, const DatagramAddress& to, uint32_t own) {
    return m_port ? m_port->Send(data, to, own) : kErrorInvalidHandle;
}

}  // namespace platform
