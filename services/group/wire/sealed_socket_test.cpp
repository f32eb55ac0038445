/*
 * Lets four computers talk over a simulated network with a driven clock, and checks what they hand
 * on and whom they report. Server, member and other share a key, while the stranger is given
 * another or none and plays back what was recorded. Most of the work happens in TakeAll, since
 * sockets greet and answer while they are being read. The last case tests by itself where the key
 * comes from.
 */
#include "services/group/wire/sealed_socket.h"

#include <gmock/gmock.h>

#include "platform/time/clock.h"
#include "services/group/wire/network_testing.h"

namespace groupservice {

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr uint16_t kPort = 7001;
constexpr uint32_t kGroup = 0xE1060708;

class SealedSockets : public testing::Test {
protected:
    struct Computer {
        explicit Computer(SimulatedNetwork& all) : network(all.AddComputer()) { Start(); }
        // A new socket draws a new number, counts from 1 again and knows nobody, so this stands
        // for a program that starts anew.
        void Start() {
            socket.reset();  // its port is free again
            socket = network->Open(kPort, kGroup);
        }
        std::vector<std::string> Take() {
            std::vector<std::string> taken;
            uint32_t sender = 0;
            for (std::string datagram; socket->Receive(datagram, sender);) taken.push_back(datagram);
            return taken;
        }
        uint32_t Host() const { return network->OwnHost(); }

        std::unique_ptr<SimulatedNetwork::Computer> network;
        std::unique_ptr<GroupSocket> socket;
    };

    // Until everybody has heard and answered.
    std::vector<std::string> TakeAll(Computer& by) {
        std::vector<std::string> all;
        // Greetings are sent from within Receive, so a first contact takes several rounds of
        // reading on both sides. One call moves the clock by 5 ms.
        for (int i = 0; i < 5; ++i) {
            platform::Sleep(1);
            for (Computer* computer : {&server, &member, &other}) {
                if (!computer->socket) continue;
                const std::vector<std::string> taken = computer->Take();
                if (computer == &by) all.insert(all.end(), taken.begin(), taken.end());
            }
        }
        return all;
    }
    void Replay(uint32_t host) {
        for (const std::string& datagram : network.Recording()) stranger.socket->SendTo(datagram, host);
    }

    platform::DrivenClock clock;
    SimulatedNetwork network;
    Computer server{network}, member{network}, other{network}, stranger{network};
};

TEST_F(SealedSockets, TakeWhatComputersWithTheKeySayOnce) {
    server.socket->SendTo("one", kGroup);
    server.socket->SendTo("two", kGroup);
    EXPECT_THAT(TakeAll(member), ElementsAre("one", "two")) << "though it had not heard of the server";
    member.socket->SendTo("answer", server.Host());
    EXPECT_THAT(TakeAll(server), ElementsAre("answer"));
    network.SetFaults({.repeated = 1000, .late = 500});
    for (int i = 0; i < 20; ++i) server.socket->SendTo(std::to_string(i), member.Host());
    platform::Sleep(100);
    // The number is enough here, as late ones may change the order. Repeats are dropped by their
    // counts, and nobody is reported for them.
    EXPECT_EQ(TakeAll(member).size(), 20u);
    EXPECT_THAT(member.network->told, IsEmpty());
}

TEST_F(SealedSockets, GetToKnowEachOtherOverASlowLine) {
    network.SetDelay(800);
    server.socket->SendTo("too old when it is known", member.Host());
    // The datagram arrives after 800 ms and the greeting is back at 1600 ms. After more than a
    // second of silence the answer names a first count beyond that datagram, so it is dropped.
    // 10'000 calls take 50 s, within the 60 s of a proof.
    for (int i = 0; i < 10'000; ++i) TakeAll(member);
    EXPECT_LT(network.Recording().size(), 10u) << "greetings come to an end";
    server.socket->SendTo("known", member.Host());
    platform::Sleep(800);
    EXPECT_THAT(member.Take(), ElementsAre("known"));
}

TEST_F(SealedSockets, RefuseStrangersAndTellOfThemOnce) {
    stranger.network->key->emplace(platform::CallKey{4, 5, 6});
    platform::Sleep(1000);
    for (int i = 0; i < 3; ++i) stranger.socket->SendTo("forged", kGroup);
    stranger.network->key->reset();
    platform::Sleep(1000);
    // These five bytes are shorter than the 36 that a seal takes, while the forged ones are long
    // enough and fail at the check of it.
    for (int i = 0; i < 3; ++i) stranger.socket->SendTo("plain", member.Host());
    EXPECT_THAT(TakeAll(member), IsEmpty());
    EXPECT_THAT(member.network->told, ElementsAre(testing::StartsWith("10.0.0.4 takes no part in groups")));
}

TEST_F(SealedSockets, KnowWhoSaysSomething) {
    for (Computer* computer : {&server, &other}) {
        computer->socket->SendTo("known", kGroup);
        EXPECT_THAT(TakeAll(member), ElementsAre("known"));
    }
    network.Rewrite(server.Host(), other.Host());
    // The server's number now comes from the other's address, where it is not proven, so this
    // waits. The member greets that address, and the answer from there marks what waits, so that
    // it goes without a report after 10 s.
    server.socket->SendTo("in another's name", kGroup);
    EXPECT_THAT(TakeAll(member), IsEmpty());
    network.Rewrite({}, {});
    platform::Sleep(10'000);
    server.socket->SendTo("again", kGroup);
    EXPECT_THAT(TakeAll(member), ElementsAre("again"));
    EXPECT_THAT(member.network->told, IsEmpty()) << "the other has done nothing";
}

TEST_F(SealedSockets, BlameNobodyWhoStartedAnewBeforeItWasKnown) {
    server.socket->SendTo("last words", kGroup);
    platform::Sleep(1);
    // The member has greeted by now, but the old socket is gone before it can answer. Its last
    // words stay under a number that nobody proves, and run out before the third start.
    EXPECT_THAT(member.Take(), IsEmpty());
    server.Start();
    server.socket->SendTo("again", kGroup);
    EXPECT_THAT(TakeAll(member), ElementsAre("again"));
    platform::Sleep(10'000);
    server.Start();
    server.socket->SendTo("later", kGroup);
    EXPECT_THAT(TakeAll(member), ElementsAre("later"));
    EXPECT_THAT(member.network->told, IsEmpty());
}

TEST_F(SealedSockets, RefuseRecordings) {
    // Without a key the stranger's socket sends bytes as they are, so recordings leave it
    // unchanged. With one it would seal them anew.
    stranger.network->key->reset();
    server.socket->SendTo("for all", kGroup);
    server.socket->SendTo("for the member", member.Host());
    EXPECT_THAT(TakeAll(member), ElementsAre("for all", "for the member"));

    platform::Sleep(1000);
    // The server's number is known, but not proven at the stranger's address. Nobody answers the
    // greetings that go there, so nothing is handed on.
    for (int i = 0; i < 3; ++i) Replay(member.Host());
    Replay(other.Host());
    EXPECT_THAT(TakeAll(other), IsEmpty());
    const auto otherPort = member.network->Open(kPort + 1, kGroup);
    const auto fromThere = stranger.network->Open(kPort + 1, kGroup);
    for (const std::string& datagram : network.Recording()) fromThere->SendTo(datagram, member.Host());
    platform::Sleep(10);
    std::string datagram;
    uint32_t sender = 0;
    EXPECT_FALSE(otherPort->Receive(datagram, sender));

    platform::Sleep(1000);
    // The recorded greetings name the number that the member had before, so they prove nothing to
    // its new socket.
    member.Start();
    Replay(member.Host());
    EXPECT_THAT(TakeAll(member), IsEmpty()) << "it has forgotten what it had heard";
    server.Start();
    Replay(member.Host());
    EXPECT_THAT(TakeAll(member), IsEmpty());
    server.socket->SendTo("again", kGroup);
    EXPECT_THAT(TakeAll(member), ElementsAre("again"));
    platform::Sleep(10'000);
    server.socket->SendTo("later", kGroup);
    EXPECT_THAT(TakeAll(member), ElementsAre("later"));
    for (const Computer* told : {&member, &other})
        EXPECT_THAT(told->network->told, ElementsAre(testing::StartsWith("10.0.0.4 takes no part in groups")));
}

// The member never heard the server, and somebody else did.
TEST_F(SealedSockets, RefuseRecordingsOfWhatWasLost) {
    stranger.network->key->reset();
    member.socket->SendTo("question", server.Host());
    platform::Sleep(1);
    network.Split({member.Host()});
    EXPECT_THAT(server.Take(), IsEmpty()) << "it greets the member first";
    server.socket->SendTo("lost", kGroup);
    server.socket.reset();
    platform::Sleep(5000);
    network.Join();
    // The recorded greeting names the member's number, but with the count of its question. That
    // was no greeting, so the server is not proven and its lost words are not handed on.
    Replay(member.Host());
    EXPECT_THAT(TakeAll(member), IsEmpty());
}

// The member knows the server, which then falls silent or speaks on.
TEST_F(SealedSockets, RefuseOldRecordingsOfAKnownComputer) {
    stranger.network->key->reset();
    for (const int saidMeanwhile : {0, 25}) {
        server.socket->SendTo("heard", kGroup);
        EXPECT_THAT(TakeAll(member), ElementsAre("heard"));
        network.Split({member.Host()});
        server.socket->SendTo("lost", kGroup);
        platform::Sleep(1);
        network.Join();
        // 25 times 3 s is longer than the 60 s of a proof, so the proof must be renewed on the way
        // for nothing to wait.
        for (int i = 0; i < saidMeanwhile; ++i) {
            platform::Sleep(3000);
            server.socket->SendTo("on", kGroup);
            platform::Sleep(1);
            EXPECT_THAT(member.Take(), ElementsAre("on")) << "at once";
            TakeAll(member);
        }
        // A proof ends after 60 s, and 10 s later the next greeting makes the member forget the
        // server with its counts. After 75 s old words must be refused without them.
        if (saidMeanwhile == 0) platform::Sleep(75'000);
        Replay(member.Host());
        EXPECT_THAT(TakeAll(member), IsEmpty());
        platform::Sleep(1000);
    }
    server.socket->SendTo("again", kGroup);
    EXPECT_THAT(TakeAll(member), ElementsAre("again"));
}

TEST(GroupKey, LetsNobodyInThatCannotBeUsed) {
    const platform::DrivenClock clock;
    std::optional<platform::CallKey> inFile;
    std::string fault;
    std::vector<std::string> told;
    GroupKey key([&](const std::string& text) { told.push_back(text); },
                 [&](std::string* refusal) { return *refusal = fault, inFile; });
    for (int i = 0; i < 3; ++i, platform::Sleep(1100)) EXPECT_EQ(key.Get(), std::nullopt);
    EXPECT_EQ(told.size(), 1u) << "that anybody gets in";

    inFile = platform::CallKey{1, 2, 3};
    platform::Sleep(1100);
    EXPECT_EQ(key.Get(), inFile);
    inFile.reset();
    // A file that is refused differs from none at all. Without a key sockets would send and take
    // datagrams unsealed, so here the key is one of its own making, and it stays the same.
    fault = "Strangers have rights to it.";
    platform::Sleep(1100);
    const auto own = key.Get();
    EXPECT_TRUE(own && *own != platform::CallKey{} && *own != (platform::CallKey{1, 2, 3}));
    platform::Sleep(1100);
    EXPECT_EQ(key.Get(), own) << "its own signs obey it";
}

}  // namespace

}  // namespace groupservice
