// Carries messages of any length between the members of a channel. What it sends goes out in packets, up to eight at a
// time, and again to those who don't acknowledge them; a member that stays silent is given up.
#pragma once

#include <atomic>
#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <random>
#include <set>
#include <string>
#include <string_view>

#include "platform/time/clock.h"
#include "platform/time/event.h"
#include "platform/time/lock.h"
#include "platform/time/thread.h"
#include "services/group/wire/incoming_messages.h"
#include "services/group/wire/network.h"
#include "services/group/wire/send_window.h"

namespace groupservice {

struct IncomingMessage {
    std::string bytes;
    uint32_t sender = 0;
    uint16_t number = 0;  // grows with each message of its sender
    int64_t came = 0;     // moments of the counter: now, and when somebody asked for it
    int64_t asked = 0;
};

// How well the latter is known, since packets tell it in steps and take their time.
inline constexpr int64_t kStepOfMoments = platform::kTicksPerSecond;

struct Sending {
    bool isUrgent = true;                 // it overtakes what is not
    std::optional<uint16_t> number = {};  // that was taken for the message
    int64_t asked = platform::Ticks();    // the moment when somebody asked for what it says
};

// The channel to which a transport belongs. Its functions are called by the transport's thread and don't wait.
class TransportUser {
public:
    virtual ~TransportUser() = default;

    virtual bool Knows(const CGsPacket& packet, uint32_t sender) = 0;  // otherwise nothing is done with it
    virtual bool HasRoom() = 0;  // otherwise what comes is not acknowledged, so that it comes again
    virtual void Receive(IncomingMessage message) = 0;
    virtual void Log(std::string_view text) = 0;
    virtual void TellQueueCount(size_t packets) = 0;
};

class CGsTransport {
public:
    // Without acknowledgements each packet goes out once.
    enum Mode { WithAcknowledgements, WithoutAcknowledgements };

    // Messages take their numbers from the count, which the transports of a computer share: so members of several
    // groups see the order of all commands.
    CGsTransport(std::unique_ptr<GroupSocket> socket, TransportUser& user, Mode mode,
                 std::atomic<uint16_t>& messageCount);
    ~CGsTransport() { Stop(); }
    CGsTransport(const CGsTransport&) = delete;
    CGsTransport& operator=(const CGsTransport&) = delete;

    void Start(const std::string& threadName, platform::Priority priority = platform::Priority::High);
    void Stop();  // whoever waits in Send is let go

    // Waits while a thousand packets are queued. False when it was not queued as a whole.
    bool Send(std::string_view message, uint32_t host, Receivers receivers, const Sending& how = {});

    // Those who have to acknowledge what goes to all. One that is there already begins anew.
    bool AddMember(uint32_t host);             // false for one that was a member before
    void AwaitMember(uint32_t host);           // it may have started, and is added again then
    std::set<uint32_t> Members();              // but for those that are silent or awaited
    std::map<uint32_t, int64_t> AllMembers();  // with the moment when each joined, or began anew
    bool IsOnItsWay(uint16_t message);         // to somebody who may still get it
    bool IsIdle();                             // nothing waits to be sent, and all long messages have arrived

private:
    uint16_t TakeNumber();
    void Run();
    void ReceiveWaiting();
    void TakePacket(const CGsPacket& packet, uint32_t sender);
    void Answer(const CGsPacket& packet, PacketType type, uint32_t sender);
    void CheckWindow();
    void SendWaiting();
    void CheckSlot(int sequence);
    void AwaitShortQueue();
    bool Queue(const CGsPacket& content, OutgoingPacket packet);

    std::unique_ptr<GroupSocket> m_socket;
    TransportUser& m_user;
    const Mode m_mode;
    IncomingMessages m_incoming;  // as the window and the queue, under the lock

    platform::Lock m_sending;  // held for a whole message
    std::atomic<uint16_t>& m_messageCount;
    std::minstd_rand m_random;

    platform::Lock m_lock;
    std::deque<OutgoingPacket> m_queue;
    uint16_t m_packetCount = 0;  // that were sent
    SendWindow m_window;
    int64_t m_wakeAt;  // the moment of the counter when a packet may go or somebody has been silent for too long

    platform::Event m_queued{platform::Event::Auto};
    platform::Event m_room{platform::Event::Manual, true};
    platform::Event m_stop;
    platform::Thread m_thread;
};

}  // namespace groupservice
