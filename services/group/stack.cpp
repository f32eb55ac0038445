/*
 * Does what messages from other computers say, on a thread of its own. The transport's side puts
 * them into a queue through Receive, which wakes the thread; Run takes them one by one, hands
 * those that are frames to Do, and calls LookAround when it is due. The queue and its size share
 * one lock, which is not held during Do. Start belongs at the end of a derived constructor and
 * Stop at the beginning of its destructor, since the thread calls virtual methods.
 */
#include "services/group/stack.h"

#include "platform/base/text.h"
#include "platform/service/console.h"
#include "platform/time/blocking.h"
#include "services/group/group_computer.h"

namespace groupservice {

namespace {

constexpr size_t kMostWaiting = 100 * kLongestMessage;  // bytes of messages
// Counted on top of the bytes, so that a flood of tiny messages fills the queue, too.
constexpr size_t kSizeOfMessage = sizeof(IncomingMessage);

}  // namespace

CGsStack::CGsStack(GroupComputer& computer, uint16_t port, std::unique_ptr<GroupSocket> socket, CGsTransport::Mode mode,
                   int row)
    : m_computer(computer),
      m_row(row),
      m_port(port),
      m_transport(std::move(socket), *this, mode, computer.messageCount) {}

void CGsStack::Start(const std::string& name) {
    m_thread = platform::Thread(
        name, [this] { Run(); }, platform::Thread::Running, m_computer.priority);
    m_transport.Start(name + " net", m_computer.priority);
}

void CGsStack::Stop() {
    // Comes first, so that Run begins no further message; those still in the queue are not done
    // any more.
    m_stop.Set();
    m_transport.Stop();
    m_thread = {};
}

void CGsStack::ShowStatus(std::string_view text) const {
    platform::ConsoleStatus(25, m_row, text);
}

uint16_t CGsStack::TakeNumber() {
    return m_computer.messageCount++;
}

bool CGsStack::SendToAll(uint8_t command, std::string_view payload, const Sending& how) {
    return m_transport.Send(CGsFramePacket{command, payload}.Write(), m_computer.multicast, Receivers::AllMembers, how);
}

bool CGsStack::SendTo(uint32_t host, uint8_t command, std::string_view payload, const Sending& how) {
    return m_transport.Send(CGsFramePacket{command, payload}.Write(), host, Receivers::One, how);
}

// Receive itself does not look at the limit, so the last message let in may exceed it.
bool CGsStack::HasRoom() {
    platform::Guard guard(m_lock);
    return m_size < kMostWaiting;
}

void CGsStack::Receive(IncomingMessage message) {
    {
        platform::Guard guard(m_lock);
        // Before the move, which may empty the message. NextMessage takes off the same sum.
        m_size += message.bytes.size() + kSizeOfMessage;
        m_messages.push_back(std::move(message));
    }
    m_came.Set();  // whoever wakes needs the lock
}

void CGsStack::TellQueueCount(size_t packets) {
    PostToPipes(LX_GROUP_PACKETS_QUEUED, 0, static_cast<uint32_t>(packets));
    // The blanks at the end wipe out the digits of a longer number that stood there before.
    platform::ConsoleStatus(10, m_row + 1,
                            platform::Format("Transport Layer -- outgoing queue items = %zu     ", packets));
}

std::optional<IncomingMessage> CGsStack::NextMessage() {
    platform::Guard guard(m_lock);
    if (m_messages.empty()) return std::nullopt;
    IncomingMessage message = std::move(m_messages.front());
    m_messages.pop_front();
    m_size -= message.bytes.size() + kSizeOfMessage;
    return message;
}

void CGsStack::Run() {
    platform::Event* const events[] = {&m_stop, &m_came};
    int64_t looked = platform::Ticks();
    while (!m_stop.IsSet()) {
        const int pause = TimeToLook();
        const int64_t next =
            pause == platform::kForever ? platform::kNever : looked + pause * platform::kTicksPerMillisecond;
        if (const auto message = NextMessage()) {
            if (const auto frame = CGsFramePacket::Read(message->bytes)) Do(*frame, *message);
        } else {
            platform::WaitAnyUntil(events, next);
        }
        // Reached after a message as well as after a wait, so a steady stream of messages delays
        // LookAround by no more than one Do.
        if (platform::Ticks() < next) continue;
        LookAround();
        looked = platform::Ticks();
    }
}

}  // namespace groupservice
