/*
 * Runs several transports on a simulated network and a driven clock, and checks what arrives, who
 * remains a member and what is logged. In each test the first member sends, and it alone is told
 * of the others, itself included. Faults, splits and refused packets are switched on around the
 * sending; a sleep then gives pauses and repeats their time before the results are read.
 */
#include "services/group/wire/transport.h"

#include <algorithm>
#include <map>
#include <random>

#include <gtest/gtest.h>

#include "platform/time/clock.h"
#include "services/group/wire/network_testing.h"

namespace groupservice {

namespace {

constexpr uint16_t kPort = 7001;
// The first byte, 0xE1 or 225, lies in the multicast range of 224 to 239.
constexpr uint32_t kGroup = 0xE1060708;

// The seed fixes the bytes, so each run sends the same texts, with zeros and other unprintable
// values among them.
std::string Text(size_t size, uint32_t seed) {
    std::mt19937 random(seed);
    std::string text(size, '\0');
    std::ranges::generate(text, [&] { return static_cast<char>(random()); });
    return text;
}

class Member : public TransportUser {
public:
    // The order of the fields matters: host is read before the network is moved away, and
    // transport comes last, so it is built after the network and count it uses and destroyed
    // before them and the lists its thread fills.
    explicit Member(std::unique_ptr<GroupNetwork> network)
        : host(network->OwnHost()),
          m_network(std::move(network)),
          transport(m_network->Open(kPort, kGroup), *this, CGsTransport::WithAcknowledgements, m_count) {
        transport.Start("member");
    }

    bool Knows(const CGsPacket&, uint32_t) override { return true; }
    bool HasRoom() override { return hasRoom; }
    void Receive(IncomingMessage message) override { received.push_back(std::move(message.bytes)); }
    void Log(std::string_view text) override { log.emplace_back(text); }
    void TellQueueCount(size_t) override {}

    const uint32_t host;
    bool hasRoom = true;
    std::vector<std::string> received;
    std::vector<std::string> log;

private:
    const std::unique_ptr<GroupNetwork> m_network;
    std::atomic<uint16_t> m_count = 0;

public:
    CGsTransport transport;
};

class Transport : public testing::Test {
protected:
    void AddMembers(int count) {
        for (int i = 0; i < count; ++i) members.push_back(std::make_unique<Member>(network.AddComputer()));
        // The sender is its own member too, so it has to acknowledge what it sends to all and
        // counts in Members.
        for (const auto& member : members) members[0]->transport.AddMember(member->host);
    }
    bool SendToAll(std::string_view message) {
        return members[0]->transport.Send(message, kGroup, Receivers::AllMembers, {.isUrgent = false});
    }

    platform::DrivenClock clock;
    SimulatedNetwork network;
    std::vector<std::unique_ptr<Member>> members;
};

TEST_F(Transport, CarriesMessagesOfAnyLengthOverABadNetwork) {
    AddMembers(5);
    network.SetFaults({.lost = 100, .repeated = 100, .late = 100});
    std::vector<std::string> sent;
    // The sizes include an empty message and run up to many packets; the number of texts so far
    // serves as seed, so each one differs.
    for (size_t size : {1, 490, 491, 980, 65'562, 12, 98'000, 0}) sent.push_back(Text(size, sent.size()));
    for (const std::string& message : sent) ASSERT_TRUE(SendToAll(message));
    platform::Sleep(60'000);
    // Messages may be completed in another order than they were sent, so both sides are sorted.
    std::ranges::sort(sent);
    for (const auto& member : members) {
        std::ranges::sort(member->received);
        EXPECT_TRUE(member->received == sent) << member->received.size() << " messages came";
    }
    EXPECT_EQ(members[0]->transport.Members().size(), 5u);
}

TEST_F(Transport, IsAsFastWhereNoMulticastsGetThrough) {
    AddMembers(3);
    network.DropMulticasts();
    // The answer to the repeat of this message marks who hears no multicasts. The long one then
    // has 200 ms, too little if each round of packets had to wait 100 ms for its first repeat.
    SendToAll("first");
    platform::Sleep(1000);
    SendToAll(Text(98'000, 1));
    platform::Sleep(200);
    for (const auto& member : members) EXPECT_EQ(member->received.size(), 2u);
}

TEST_F(Transport, DeliversEqualCommandsEachTime) {
    AddMembers(2);
    network.SetFaults({.lost = 100, .repeated = 100, .late = 100});
    for (int i = 0; i < 200; ++i) SendToAll("blank");
    platform::Sleep(60'000);
    // The texts are all alike, so this fails both when a repeated packet is delivered twice and
    // when a new command is taken for an old one.
    EXPECT_EQ(members[1]->received.size(), 200u);
}

TEST_F(Transport, GivesUpAMemberThatIsSilentAndGoesOnWithTheOthers) {
    AddMembers(3);
    network.Split({members[2]->host});
    const int64_t start = platform::Ticks();
    for (int i = 0; i < 30; ++i) ASSERT_TRUE(SendToAll("message " + std::to_string(i)));
    platform::Sleep(10'000);
    EXPECT_EQ(members[1]->received.size(), 30u);
    // The sender itself and the one member that still answers.
    EXPECT_EQ(members[0]->transport.Members().size(), 2u);
    EXPECT_EQ(
        members[0]->log.back(),
        "Maximum retransmit to address : 10.0.0.3, removing address from group.Check connection to group member.");
    EXPECT_LT(platform::Ticks() - start, 11 * platform::kTicksPerSecond);
}

TEST_F(Transport, LetsNobodyWaitForADeadMember) {
    AddMembers(3);
    network.Split({members[2]->host});
    std::vector<std::string> sent;
    for (int i = 0; i < 30; ++i) {
        sent.push_back("message " + std::to_string(i));
        members[0]->transport.Send(sent.back(), kGroup, Receivers::AllMembers);
        members[0]->transport.Send("answer", members[0]->host, Receivers::One);
    }
    // The dead member holds up the places for 500 ms only, so 700 are enough for the others.
    platform::Sleep(700);
    EXPECT_EQ(members[1]->received, sent) << "in this order";

    // It was only unplugged, and finds what was said last.
    network.Join();
    // After 700 ms of silence the member is not yet given up, which takes 6300. Its answer to a
    // repeat releases what was kept for it, at most 30 packets and so below the limit of 100.
    platform::Sleep(7000);
    ASSERT_FALSE(members[2]->received.empty());
    EXPECT_TRUE(std::ranges::count(members[2]->received, "message 29"));
    EXPECT_EQ(members[0]->transport.Members().size(), 3u);
}

TEST_F(Transport, TakesAMemberBackThatWasTooBusyToAnswer) {
    AddMembers(3);
    members[2]->hasRoom = false;
    SendToAll("one");
    // A member without room sends no answer, so it is given up like a dead one.
    platform::Sleep(10'000);
    EXPECT_EQ(members[0]->transport.Members().size(), 2u);
    members[2]->hasRoom = true;
    // This goes to the multicast address, so the dropped member hears it as well, and its answer
    // brings it back.
    SendToAll("two");
    platform::Sleep(1000);
    EXPECT_EQ(members[0]->transport.Members().size(), 3u);
}

TEST_F(Transport, SendsToOneMemberAlone) {
    AddMembers(4);
    network.Split({members[3]->host});
    // The silent one comes first, so the second packet shows that it doesn't have to wait behind
    // it.
    for (int i : {3, 1}) members[0]->transport.Send("answer", members[i]->host, Receivers::One, {.isUrgent = false});
    platform::Sleep(60'000);
    EXPECT_EQ(members[1]->received.size(), 1u);
    EXPECT_TRUE(members[2]->received.empty());
    EXPECT_EQ(members[0]->transport.Members().size(), 3u) << "only the silent one is given up";
}

TEST_F(Transport, SendsAgainWhatAMemberHadNoRoomFor) {
    AddMembers(2);
    members[1]->hasRoom = false;
    SendToAll("command");
    platform::Sleep(1000);
    EXPECT_TRUE(members[1]->received.empty());
    members[1]->hasRoom = true;
    // The repeats after 100, 300 and 700 ms were refused; the next is due after 1500, well before
    // the member would be given up.
    platform::Sleep(5000);
    EXPECT_EQ(members[1]->received, std::vector<std::string>{"command"});
}

TEST_F(Transport, LetsSendersGoWhenItStops) {
    AddMembers(2);
    network.Split({members[1]->host});
    // The silent member keeps the places taken, so this loop fills the queue and then waits in
    // Send. Stop has to end that wait, which could otherwise last 20 seconds.
    platform::Thread sender("sender", [&] {
        while (SendToAll("message")) {
        }
    });
    platform::Sleep(500);
    members[0]->transport.Stop();
    EXPECT_TRUE(sender.Join(100));
}

}  // namespace

}  // namespace groupservice
