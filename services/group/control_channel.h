// The channel on which the group services of a network find each other: it agrees on a port for each new group, invites
// computers into it, and collects the signs that they have. Packets are not acknowledged here; commands are repeated
// until they are answered.
#pragma once

#include <atomic>
#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "libs/facades/sign_service.h"
#include "services/group/group.h"

namespace groupservice {

class CGsGroupManager;

class CGsControlChannel final : public CGsStack {
public:
    CGsControlChannel(GroupComputer& computer, CGsGroupManager& groups, std::unique_ptr<GroupSocket> socket);
    ~CGsControlChannel() override { Stop(); }
    using CGsStack::Stop;

    // Makes a group of the database one that this computer serves, and invites the computers of its signs. Takes
    // seconds. False when it could not be made.
    bool StartGroup(int32_t group);

    // On all computers, this one included, whether or not it could be connected so far. Waits for those that are
    // silent, up to a second.
    void StopGroup(int32_t group);

    // The same for a group that stays among those that are to be connected.
    void AskForPorts();  // that others use, before groups are connected
    bool Connect(int32_t group);
    void End(uint16_t port);

    // For those that don't take part as they should; who does is none the worse for it.
    void Invite(CGsGroup& group, const std::set<uint32_t>& hosts);
    void SendAway(uint16_t port, const std::set<uint32_t>& hosts);
    void RemindOfEnds();  // members that were away when their group ended
    void Announce();      // that this computer is there: whoever has a group for it invites it

    // The signs of that kind on all computers, after some seconds: a line for each, with tabs between its address, its
    // name and its signs. As many lines as have room.
    std::string EnumSigns(uint32_t rows, uint32_t columns, uint32_t color, size_t room);

private:
    // What computers answer to a question to all of them, in the order in which it comes
    using Answer = std::pair<uint32_t, std::string>;

    void Do(const CGsFramePacket& frame, const IncomingMessage& message) override;
    void Log(std::string_view) override {}
    void LogCommand(uint8_t command, uint32_t sender, int port = -1);

    // What computers are told, by their addresses
    using Payloads = std::multimap<uint32_t, std::string>;

    // Repeats a command until everybody has answered it as often as it was sent there. The first time it may go to all
    // computers instead. Gives those who were silent.
    enum FirstTime { ToThem, ToAll };
    std::set<uint32_t> Tell(ControlCommand command, Payloads payloads, FirstTime firstTime = ToThem);
    std::set<uint32_t> TellEnd(uint16_t port, std::set<uint32_t> hosts);

    std::optional<std::vector<GroupSign>> ReadSigns(int32_t group);
    void FindOwnSigns(std::vector<GroupSign>& signs) const;
    Payloads InvitationsTo(const CGsGroup& group, const std::set<uint32_t>& hosts) const;

    // Until nobody has answered for so many milliseconds.
    std::vector<Answer> Ask(ControlCommand command, std::string_view payload, int quiet);
    void TakeAnswer(uint32_t sender, std::string_view text);
    uint16_t FindFreePort(int32_t group);  // 0 when all are taken

    void Respond(uint32_t host, uint8_t command, uint32_t number, uint32_t status);
    void TakeInvitation(uint32_t sender, platform::ByteReader& payload);
    void TakeEnd(uint32_t sender, platform::ByteReader& payload);
    void TellPorts(uint32_t sender);
    void TellSigns(uint32_t sender, platform::ByteReader& payload);
    void TakeResponse(uint32_t sender, platform::ByteReader& payload);
    void FindComputers();

    CGsGroupManager& m_groups;
    CLxCmnSS m_service;

    platform::Lock m_starting;  // one group at a time, so that no two get the same port
    platform::Lock m_asking;    // one question at a time
    platform::Lock m_telling;   // one command at a time
    platform::Lock m_lock;
    std::set<uint16_t> m_usedPorts;
    std::optional<std::vector<Answer>> m_answers;  // while they are awaited
    platform::Event m_answered{platform::Event::Auto};
    std::atomic<uint16_t> m_ending = 0;  // the port of the group that is being stopped here
    ControlCommand m_told = kControlResponse;
    std::map<uint32_t, int> m_unanswered;  // by computer, how often
    platform::Event m_obeyed{platform::Event::Auto};
};

}  // namespace groupservice
