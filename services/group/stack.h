// What the control channel and the groups have in common: a transport to the other computers, a thread that does what
// their messages say, and pipes that tell programs how far it is.
#pragma once

#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>

#include "services/group/group_log.h"
#include "services/group/progress_pipes.h"
#include "services/group/wire/frame.h"
#include "services/group/wire/transport.h"

namespace groupservice {

struct GroupComputer;

class CGsStack : public ProgressPipes, protected TransportUser {
public:
    // On a console, its status stands in the row and its transport's in the next one.
    CGsStack(GroupComputer& computer, uint16_t port, std::unique_ptr<GroupSocket> socket, CGsTransport::Mode mode,
             int row);
    CGsStack(const CGsStack&) = delete;
    CGsStack& operator=(const CGsStack&) = delete;

    uint16_t GetPort() const { return m_port; }
    bool AddMember(uint32_t host) { return m_transport.AddMember(host); }  // false for one that was a member before
    void AwaitMember(uint32_t host) { m_transport.AwaitMember(host); }  // it may have started, and is added again then
    std::set<uint32_t> Members() { return m_transport.Members(); }      // but for those that are silent or awaited
    std::map<uint32_t, int64_t> AllMembers() { return m_transport.AllMembers(); }  // with the moment when each joined

    void ShowStatus(std::string_view text) const;  // what is being done

    bool IsBusy() { return !m_transport.IsIdle(); }
    bool IsOnItsWay(uint16_t message) { return m_transport.IsOnItsWay(message); }  // to somebody who may still get it

    uint16_t TakeNumber();  // for a message
    // See CGsTransport::Send.
    bool SendToAll(uint8_t command, std::string_view payload, const Sending& how = {});
    bool SendTo(uint32_t host, uint8_t command, std::string_view payload, const Sending& how = {});

protected:
    // For the constructors and destructors of derived classes: the thread calls them.
    void Start(const std::string& name);
    void Stop();
    platform::Event& StopEvent() { return m_stop; }

    virtual void Do(const CGsFramePacket& frame, const IncomingMessage& message) = 0;

    // What there is to do every few milliseconds, however many messages come.
    virtual int TimeToLook() { return platform::kForever; }
    virtual void LookAround() {}

    GroupComputer& m_computer;
    const int m_row;

private:
    bool Knows(const CGsPacket&, uint32_t) override { return true; }
    bool HasRoom() override;
    void Receive(IncomingMessage message) override;
    void TellQueueCount(size_t packets) override;
    std::optional<IncomingMessage> NextMessage();
    void Run();

    const uint16_t m_port;
    platform::Lock m_lock;
    std::deque<IncomingMessage> m_messages;
    size_t m_size = 0;  // of them all
    platform::Event m_came{platform::Event::Auto};
    platform::Event m_stop;
    platform::Thread m_thread;
    CGsTransport m_transport;
};

}  // namespace groupservice
