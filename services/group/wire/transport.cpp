/*
 * Cuts messages into packets, queues them, and lets one thread send, repeat and receive them. Send
 * runs on the caller's thread and ends in Queue, which wakes Run; each round of Run takes what has
 * arrived, checks overdue packets and then sends what the window has a place for. The queue, the
 * window and the incoming messages are shared under m_lock, while m_sending keeps one message's
 * packets together as they are queued. m_stop ends both the thread and any sender that waits.
 */
#include "services/group/wire/transport.h"

#include <algorithm>
#include <iterator>
#include <vector>

#include "platform/base/text.h"
#include "platform/time/blocking.h"

namespace groupservice {

namespace {

using platform::Guard;

constexpr size_t kMostQueued = 1000;
constexpr size_t kQueuedBeforeLong = 100;  // from so many on, long messages wait that are not urgent
constexpr int kMostReceivedAtOnce = 1000;  // all answers that wait, before anybody counts as silent

// Milliseconds
constexpr int kTimeForRoom = 20'000;
constexpr int kPause = 10;

// The datagram already holds its sequence number, which SendWaiting wrote before the window got
// it. The age is worked out anew for each repeat, and the type lets the receiver tell in its
// answer that it heard a repeat.
std::string AsSentAgain(const OutgoingPacket& packet) {
    std::string datagram = packet.datagram;
    SetType(datagram, PacketType::DataAgain);
    SetAge(datagram, platform::Ticks() - packet.asked);
    return datagram;
}

}  // namespace

CGsTransport::CGsTransport(std::unique_ptr<GroupSocket> socket, TransportUser& user, Mode mode,
                           std::atomic<uint16_t>& messageCount)
    : m_socket(std::move(socket)),
      m_user(user),
      m_mode(mode),
      m_messageCount(messageCount),
      m_random(static_cast<uint32_t>(platform::Ticks())),
      m_wakeAt(platform::kNever) {}

void CGsTransport::Start(const std::string& threadName, platform::Priority priority) {
    m_thread = platform::Thread(
        threadName, [this] { Run(); }, platform::Thread::Running, priority);
}

void CGsTransport::Stop() {
    // This has to come first, since Run returns only on this event.
    m_stop.Set();
    m_thread = {};
}

bool CGsTransport::AddMember(uint32_t host) {
    // Packets never enter the window in this mode, so there are no answers to await from anybody.
    if (m_mode == WithoutAcknowledgements) return false;
    Guard guard(m_lock);
    m_incoming.Forget(host);
    return m_window.AddMember(host);
}

void CGsTransport::AwaitMember(uint32_t host) {
    Guard guard(m_lock);
    m_window.AwaitMember(host);
}

std::set<uint32_t> CGsTransport::Members() {
    Guard guard(m_lock);
    return m_window.Members();
}

std::map<uint32_t, int64_t> CGsTransport::AllMembers() {
    Guard guard(m_lock);
    return m_window.AllMembers();
}

bool CGsTransport::IsOnItsWay(uint16_t message) {
    Guard guard(m_lock);
    // SendWaiting moves a packet from the queue to the window under the same lock, so it can't be
    // overlooked between the two.
    return m_window.Has(message) || std::ranges::find(m_queue, message, &OutgoingPacket::message) != m_queue.end();
}

bool CGsTransport::IsIdle() {
    Guard guard(m_lock);
    return m_queue.empty() && m_window.CountFragments() == 0;
}

// ---- Sending

// Questions to all are as short as they are alike. By their numbers others tell whose they are, see KnownComputers.
uint16_t CGsTransport::TakeNumber() {
    return m_mode == WithAcknowledgements ? m_messageCount++ : static_cast<uint16_t>(m_random() >> 8);
}

bool CGsTransport::Send(std::string_view message, uint32_t host, Receivers receivers, const Sending& how) {
    const bool isShort = message.size() <= kMostPayload;
    // Waiting before m_sending is taken lets urgent and short messages pass in the meantime.
    if (!isShort && !how.isUrgent) AwaitShortQueue();
    Guard guard(m_sending);
    const OutgoingPacket to{.message = how.number ? *how.number : TakeNumber(),
                            .host = host,
                            .asked = how.asked,
                            .receivers = receivers,
                            .isFragment = !isShort,
                            .isUrgent = how.isUrgent};
    CGsPacket packet{.message = to.message, .messageLength = static_cast<uint32_t>(message.size())};
    // The body runs at least once, so an empty message still goes out as one packet. One byte more
    // than kMostPayload makes two, with index 0 and 1.
    do {
        packet.payload = message.substr(packet.index * kMostPayload, kMostPayload);
        // Packets of this message that were queued before the stop stay in the queue.
        if (!Queue(packet, to)) return false;
    } while (++packet.index * kMostPayload < message.size());
    return true;
}

// A file that fills the queue would hold up commands.
void CGsTransport::AwaitShortQueue() {
    const auto isShort = [this] {
        Guard guard(m_lock);
        return m_queue.size() < kQueuedBeforeLong;
    };
    // The lock is held only to read the size, so the transport's thread can empty the queue
    // between two looks.
    while (!isShort() && !m_stop.Wait(kPause)) {
    }
}

bool CGsTransport::Queue(const CGsPacket& content, OutgoingPacket packet) {
    // If no room appears for 20 seconds, everything queued is dropped, parts of other messages
    // included, and this packet starts the new queue.
    if (platform::WaitAny({&m_stop, &m_room}, kTimeForRoom) == platform::kTimeout) {
        m_user.Log("Could not access outgoing queue -- freeing queue");
        Guard guard(m_lock);
        m_queue.clear();
        m_room.Set();
    }
    if (m_stop.IsSet()) return false;

    packet.datagram = content.Write();
    packet.index = content.index;
    size_t count;
    {
        Guard guard(m_lock);
        // Urgent ones go first, in the order of time; but short ones don't wait for long ones, see
        // SendWindow::FindPlace.
        const auto goesFirst = [&](const OutgoingPacket& other) {
            // The search runs from the back and inserts behind the first match. With an urgent
            // short packet, an urgent fragment and an ordinary packet queued, a new urgent short
            // one goes between the first two, and a new urgent fragment behind the second. Without
            // a match it goes to the front.
            return other.isUrgent && (packet.isFragment || !other.isFragment);
        };
        const auto place =
            packet.isUrgent ? std::find_if(m_queue.rbegin(), m_queue.rend(), goesFirst).base() : m_queue.end();
        m_queue.insert(place, std::move(packet));
        count = m_queue.size();
        if (count >= kMostQueued) m_room.Reset();
    }
    m_user.TellQueueCount(count);
    m_queued.Set();
    return true;
}

// ---- The transport's thread

void CGsTransport::Run() {
    for (;;) {
        std::vector<platform::Event*> events = m_socket->Readable();
        // m_stop must stay at index 0, which is what the wait below is compared with.
        events.insert(events.begin(), {&m_stop, &m_queued});
        if (platform::WaitAnyUntil(events, m_wakeAt) == 0) return;
        // Answers are taken first, so nobody counts as silent whose answer already waits in the
        // socket. Sending comes last to use the places that were freed, and sets m_wakeAt for the
        // next wait.
        ReceiveWaiting();
        CheckWindow();
        SendWaiting();
    }
}

void CGsTransport::CheckWindow() {
    Guard guard(m_lock);
    for (int sequence = 0; sequence < kSequences; ++sequence)
        if (m_window.IsDue(sequence)) CheckSlot(sequence);
}

void CGsTransport::SendWaiting() {
    Guard guard(m_lock);
    int64_t opensAt = platform::kNever;
    for (auto at = m_queue.begin(); at != m_queue.end();) {
        // The search starts one number further after each packet sent, so the places are used in
        // turn.
        const int64_t moment = m_window.FindPlace(*at, m_packetCount % kSequences);
        if (platform::Ticks() < moment) {
            opensAt = std::min(opensAt, moment);
            // Everything behind a fragment that can't go waits with it, which keeps long messages
            // in order. The arrival of an answer wakes the thread again.
            if (at->isFragment) break;
            ++at;  // it may be for somebody who is silent, and nobody else waits for that
            continue;
        }
        OutgoingPacket packet = std::move(*at);
        at = m_queue.erase(at);
        // Place and age are known only now, not when the packet was queued.
        SetSequence(packet.datagram, packet.sequence);
        SetAge(packet.datagram, platform::Ticks() - packet.asked);
        ++m_packetCount;
        m_room.Set();
        m_user.TellQueueCount(m_queue.size());
        m_socket->SendTo(packet.datagram, packet.host);
        // Those who don't hear multicasts get their copy at once instead of after the first pause
        // of 100 ms. The multicast still goes out before it, so a member that hears it first loses
        // the mark.
        if (packet.receivers == Receivers::AllMembers)
            for (uint32_t host : m_window.Unreached()) m_socket->SendTo(AsSentAgain(packet), host);
        // Without acknowledgements the window stays empty, so every place is open at once and each
        // packet is forgotten here.
        if (m_mode == WithAcknowledgements) m_window.Put(std::move(packet));
    }
    m_wakeAt = std::min(opensAt, m_window.NextCheck());
}

void CGsTransport::CheckSlot(int sequence) {
    // Both this datagram and the copy of GivenUp below are taken before Check, which may free the
    // place and adds to that set. Hosts that were already given up are not logged again.
    const std::string datagram = AsSentAgain(*m_window.PacketIn(sequence));
    const auto log = [this, known = m_window.GivenUp()](uint32_t host, const char* what, const char* then) {
        if (!known.contains(host)) m_user.Log(what + HostText(host) + then);
    };
    const SendWindow::Silent silent = m_window.Check(sequence);
    for (uint32_t host : silent.sendAgain) {
        log(host, "No ACK received from address : ", ", retransmitting packet");
        m_socket->SendTo(datagram, host);
    }
    for (uint32_t host : silent.givenUp) {
        // Packets to all stay queued, since the others still need them.
        std::erase_if(m_queue, [host](const OutgoingPacket& packet) {
            return packet.receivers == Receivers::One && packet.host == host;
        });
        m_room.Set();
        log(host,
            "Maximum retransmit to address : ", ", removing address from group.Check connection to group member.");
    }
}

void CGsTransport::ReceiveWaiting() {
    std::string datagram;
    uint32_t sender = 0;
    for (int i = 0; i < kMostReceivedAtOnce && m_socket->Receive(datagram, sender); ++i)
        if (const auto packet = CGsPacket::Read(datagram)) TakePacket(*packet, sender);
}

void CGsTransport::Answer(const CGsPacket& packet, PacketType type, uint32_t sender) {
    const CGsPacket answer{.type = type,
                           .sequence = packet.sequence,
                           .message = packet.message,
                           .index = packet.index,
                           .messageLength = packet.type == PacketType::DataAgain};
    m_socket->SendTo(answer.Write(), sender);
}

void CGsTransport::TakePacket(const CGsPacket& packet, uint32_t sender) {
    if (!m_user.Knows(packet, sender)) return;
    if (packet.IsData()) {
        if (!packet.isIntact) return Answer(packet, PacketType::Damaged, sender);
        if (!m_user.HasRoom()) return;
        // A packet that came before is acknowledged too, since the first answer may have been
        // lost.
        Answer(packet, PacketType::Acknowledged, sender);
        const int64_t now = platform::Ticks();
        std::optional<std::string> message;
        {
            Guard guard(m_lock);
            message = m_incoming.Add(packet, sender, now);
        }
        // The lock is released by now, so the user can work on the message without holding up
        // senders.
        if (message) m_user.Receive({std::move(*message), sender, packet.message, now, now - packet.age});
        return;
    }
    if (m_mode == WithoutAcknowledgements) return;

    Guard guard(m_lock);
    if (packet.type == PacketType::Acknowledged) {
        if (m_window.Acknowledge(packet, sender))
            m_user.Log("Answer from address : " + HostText(sender) + ", adding address to group again.");
        // Having answered, the host gets what it missed, ahead of the queue and in its old order.
        // SendWaiting, later in the same round, gives these packets new places.
        std::deque<OutgoingPacket> missed = m_window.TakeMissed(sender);
        for (OutgoingPacket& packet : missed) SetType(packet.datagram, PacketType::DataAgain);
        m_queue.insert(m_queue.begin(), std::move_iterator(missed.begin()), std::move_iterator(missed.end()));
        return;
    }
    // With the place free there is nothing to repeat. Otherwise the packet goes out at once, but
    // the host's silence and the next check stay as they were.
    if (m_window.IsFree(packet.sequence)) return;
    m_user.Log("NAK received from address : " + HostText(sender) + ", retransmitting packet");
    m_socket->SendTo(AsSentAgain(*m_window.PacketIn(packet.sequence)), sender);
}

}  // namespace groupservice
