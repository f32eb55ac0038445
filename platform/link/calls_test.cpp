/*
 * Calls a test service that runs in another process or in this one, and checks the errors, values
 * and times that come back. SetUp binds TestServiceBinding, so calls that name no binding go over
 * it. The tests of CallsAnywhere run once for each of the two places; the others start, kill or
 * stop the service themselves. Some go past the binding and write raw bytes to the service's
 * socket, to send what a proper client would not.
 */
#include "platform/link/calls.h"

#include <atomic>
#include <csignal>
#include <thread>

#include <gmock/gmock.h>
#include <sys/socket.h>

#include "platform/link/channel.h"
#include "platform/link/local_socket.h"
#include "platform/link/peer.h"
#include "platform/link/test_calls.h"
#include "platform/testing/test_root.h"
#include "platform/time/event.h"
#include "platform/time/thread.h"

namespace platform {
namespace {

using namespace test_calls;
using testing::ElementsAre;

class Calls : public testing::TestWithParam<bool> {
protected:
    void SetUp() override { TestServiceBinding.Bind(".", kTestService); }

    TestRoot m_root;
};

// Both to another process and within one.
class CallsAnywhere : public Calls {
protected:
    // The parameter chooses the place: true starts a Peer, false a TestService in this process.
    // The members hold whichever it is, so that it lives until the test is over.
    void SetUp() override {
        Calls::SetUp();
        if (GetParam()) {
            m_peer.emplace();
        } else {
            m_here.emplace();
            ASSERT_EQ(m_here->Start(), 0u);
        }
    }

private:
    std::optional<Peer> m_peer;
    std::optional<TestService> m_here;
};

// The name of the place ends the test's name, as in Calls/CallsAnywhere.FailWithNumbers/WithinOne,
// so that one place can be run alone.
INSTANTIATE_TEST_SUITE_P(Calls, CallsAnywhere, testing::Bool(),
                         [](const auto& info) { return info.param ? "ToAnotherProcess" : "WithinOne"; });

TEST_P(CallsAnywhere, CarryEveryKindBothWays) {
    std::string text;
    // -70000 does not fit into 16 bits nor -300 into 8, so a number that travels in too few bytes
    // would show in the text.
    EXPECT_EQ(Describe("Zwi\xE9", Bytes("a\0b", 3), -70000, -300, 'x', text), 0u);
    EXPECT_EQ(text, "Zwi\xE9/3/-70000/-300/x");
    // A text ends at its first zero: of the eight characters given only "cut" arrives.
    EXPECT_EQ(Describe(std::string_view("cut\0here", 8), {}, 0, 0, 'x', text), 0u);
    EXPECT_EQ(text, "cut/0/0/0/x");

    Long number = 7, before = 0;
    Short half = 0;
    Char letter = 0;
    // The text goes both ways: it still holds the answer of the call before and comes back with
    // "!" behind it.
    EXPECT_EQ(Count(number, before, half, letter, text), 0u);
    EXPECT_EQ(number, 8);
    EXPECT_EQ(before, 7);
    EXPECT_EQ(half, 3);
    EXPECT_EQ(letter, 'h');
    EXPECT_EQ(text, "cut/0/0/0/x!");

    // The former content must be gone afterwards, not stand before the new elements.
    Texts texts = {"former"};
    EXPECT_EQ(List(3, texts), 0u);
    EXPECT_THAT(texts, ElementsAre("0", "1", "2"));
    EXPECT_EQ(WhoCalls(text), 0u);
    EXPECT_EQ(text, std::to_string(geteuid()));
}

// "some text" takes 10 bytes with its final zero, so a room of 10 just holds it and one of 9 does
// not. The case of 3,000,000 bytes needs a message far above the usual size, and a text room of
// 100 gives back only the 10 bytes written.
TEST_P(CallsAnywhere, NeverFillABufferBeyondItsRoom) {
    struct {
        size_t room, textRoom;
        Long size;
        Error result;
        size_t gives;
        std::string text;
    } cases[] = {
        {10, 10, 10, 0, 10, std::string("some text", 10)},
        {10, 9, 11, 2, 0, std::string(1, '\0')},  // the table's refusal, and what was written all the same
        {0, 0, 0, 0, 0, ""},
        {3'000'000, 100, 3'000'000, 0, 3'000'000, std::string("some text", 10)},
    };
    for (const auto& one : cases) {
        OutBytes bytes(one.room), text(one.textRoom);
        EXPECT_EQ(Fill(one.size, bytes, text), one.result);
        EXPECT_EQ(bytes.Size(), one.gives);
        EXPECT_EQ(text.All(), one.text);
    }
}

// Names are found whatever their case. The refused renaming to an empty name still brings back the
// former one, so results travel along with an error, too.
TEST_P(CallsAnywhere, FindTheObjectThatTheFirstParameterNames) {
    std::string former;
    EXPECT_EQ(Rename("other", "North", former), 87u);
    EXPECT_EQ(Rename("MAIN", "North", former), 0u);
    EXPECT_EQ(former, "Main");
    EXPECT_EQ(Rename("North", "", former), 87u);
    EXPECT_EQ(former, "North");
}

TEST_P(CallsAnywhere, FailWithNumbers) {
    EXPECT_EQ(Missing(), kRpcBadStubData);
    EXPECT_EQ(Fault(), kRpcCallFailed);
    // The data alone is as long as a whole message may be, so with anything around it the message
    // is too long. The Ping afterwards shows that the service can still be called.
    std::string tooLong(kLongestMessage, 'x'), text;
    EXPECT_EQ(Describe("", tooLong, 0, 0, 'x', text), kRpcBadStubData);
    EXPECT_EQ(Ping(), 0u);

    TestServiceBinding.Release();
    EXPECT_EQ(Ping(), kRpcInvalidBinding);
}

TEST_F(Calls, GoOnAfterTheServiceWasRestartedOrKilled) {
    EXPECT_EQ(Ping(), kRpcServerUnavailable);
    {
        Peer peer;
        EXPECT_EQ(peer.Greeting(), "0 closed");
        EXPECT_EQ(Peer().Greeting(), "231 closed");  // a second one under the same name
        EXPECT_EQ(Ping(), 0u);
    }
    EXPECT_EQ(Ping(), kRpcServerUnavailable);

    Peer peer;
    EXPECT_EQ(Ping(), 0u);
    EXPECT_EQ(Crash(), kRpcCallFailed);  // in the middle of the call
    // Only when the crashed process is gone is it certain that the next call finds nobody.
    peer.Wait();
    EXPECT_EQ(Ping(), kRpcServerUnavailable);
    Peer next;
    EXPECT_EQ(Ping(), 0u);
}

TEST_F(Calls, ASlowOneHoldsUpNoOther) {
    Peer peer;
    std::atomic<int> failed = 0;
    const int64_t start = Ticks();
    {
        // The threads join at the end of this block, so the time and the count below cover every
        // call. One after another, 30 waits of a second would take 30 seconds; the limit is 10.
        std::vector<std::jthread> slow;
        for (int i = 0; i < 30; ++i) slow.emplace_back([&] { failed += Wait(1000) != 0; });
        for (int i = 0; i < 10; ++i) failed += Ping() != 0;
    }
    EXPECT_LT(Ticks() - start, 10 * kTicksPerSecond);  // side by side, not one after another
    EXPECT_EQ(failed, 0);
}

TEST_F(Calls, NobodyWaitsOnceTheyEnd) {
    Peer peer;
    Binding other;
    other.Bind(".", kTestService);
    EXPECT_EQ(Ping(other), 0u);
    std::atomic<Error> first, second;
    // Resetting an optional joins its thread, which gives the test a point at which both calls
    // have ended.
    std::optional<std::jthread> callers[] = {std::jthread([&] { first = Wait(20'000); }),
                                             std::jthread([&] { second = Wait(other, 20'000); })};
    // Both calls have to be on their way before the end begins; otherwise they would be refused as
    // new ones, with 1722 instead of 1726.
    Sleep(50);
    const int64_t start = Ticks();
    {
        const EndOfCalls end;
        for (auto& caller : callers) caller.reset();
        EXPECT_EQ(first, kRpcCallFailed);
        EXPECT_EQ(second, kRpcCallFailed);
        EXPECT_EQ(Ping(), kRpcServerUnavailable);
    }
    EXPECT_LT(Ticks() - start, 5 * kTicksPerSecond);
    EXPECT_EQ(Ping(), 0u);
    EXPECT_EQ(kill(peer.Process(), SIGKILL), 0);  // it still waits
}

TEST_F(Calls, LastOnesGoBeforeTheEnd) {
    Peer peer;
    std::atomic<Error> last = kRpcServerUnavailable;
    // The mark is made with the closure, in the test's own thread, and so exists before EndOfCalls
    // is constructed below. Made inside the thread, it could come too late. It goes only after the
    // result is stored, which the check at the end relies on.
    std::jthread caller([&, mark = std::make_unique<LastCalls>()]() mutable {
        Sleep(50);
        last = Ping();
        mark.reset();
    });
    const EndOfCalls end;
    EXPECT_EQ(last, 0u);
}

TEST_F(Calls, GarbageCostsOnlyItsOwnConnection) {
    Peer peer;
    // Four bytes of length, lowest first and not counting themselves, then the error: 0xF7 + 6 *
    // 256 = 1783.
    const std::string badData("\4\0\0\0\xF7\6\0\0", 8);  // 1783
    struct {
        std::string sent, reply;
    } cases[] = {
        {std::string("\xFF\xFF\xFF\xFFnonsense", 12), ""},                   // longer than any message
        {std::string("\4\0\0\0\2\0\0\0", 8), badData},                       // another format
        {std::string("\4\0\0\0\1\0\1\0", 8), badData},                       // parameters are missing
        {std::string("\x0C\0\0\0\1\0\1\0\xFF\xFF\0\0ab\0\0", 16), badData},  // a text longer than the message
        {std::string("\x08\0\0\0\1\0\0\0more", 12), badData},                // something behind the last parameter
        {std::string("\x10\0\0\0\1", 5), ""},                                // and then it leaves
    };
    for (const auto& one : cases) {
        OwnedFd socket;
        ASSERT_EQ(ConnectLocal(kTestService.endpoint, socket), 0u);
        ASSERT_EQ(send(*socket, one.sent.data(), one.sent.size(), MSG_NOSIGNAL), ssize_t(one.sent.size()));
        // Tells the service that nothing more comes, while its reply can still be read. The last
        // case needs this: 16 bytes are announced and one is sent.
        shutdown(*socket, SHUT_WR);
        char reply[64];
        ssize_t size = recv(*socket, reply, sizeof reply, 0);
        // A connection closed without a reply gives 0 or -1 here, and both count as an empty
        // reply.
        EXPECT_EQ(std::string(reply, std::max<ssize_t>(size, 0)), one.reply);
        EXPECT_EQ(Ping(), 0u);
    }
}

TEST_F(Calls, HalvesOfLongOnesDontFillTheMemory) {
    Peer peer;
    const std::string half("\0\0\0\4", 4);  // of 64 MB
    const std::string more(40 << 20, 'x');
    std::vector<OwnedFd> sockets(10);
    int taken = 0;
    for (OwnedFd& socket : sockets) {
        ASSERT_EQ(ConnectLocal(kTestService.endpoint, socket), 0u);
        // The channel closes only its duplicate. The original stays open in the vector, so the
        // service goes on holding the unfinished message while the next ones arrive. Write fails
        // where the service hangs up instead of taking all 40 MB.
        taken += Channel(OwnedFd(dup(*socket))).Write(half + more);
    }
    EXPECT_GT(taken, 1);
    EXPECT_LT(taken, 8);
    EXPECT_EQ(Ping(), 0u);
}

TEST_F(Calls, KeepToADrivenClock) {
    DrivenClock clock;
    TestService service;
    ASSERT_EQ(service.Start(), 0u);
    const int64_t start = Ticks();
    // The hour passes on the driven clock alone, so the difference can be checked to the tick.
    EXPECT_EQ(Wait(3'600'000), 0u);
    EXPECT_EQ(Ticks() - start, 3600 * kTicksPerSecond);

    // The same from another process.
    OwnedFd socket;
    ASSERT_EQ(ConnectLocal(kTestService.endpoint, socket), 0u);
    // The length 8, the head of the call, and 0x36EE80 = 3,600,000 milliseconds: a second hour,
    // which makes 7200 seconds since the start.
    const std::string wait("\x08\0\0\0\1\0\6\0\x80\xEE\x36\0", 12);
    ASSERT_EQ(send(*socket, wait.data(), wait.size(), MSG_NOSIGNAL), ssize_t(wait.size()));
    EXPECT_TRUE(DescriptorEvent(*socket).Wait());
    EXPECT_EQ(Ticks() - start, 7200 * kTicksPerSecond);
}

TEST_F(Calls, StoppingLetsThoseEndThatRun) {
    DrivenClock clock;
    auto service = std::make_unique<TestService>();
    ASSERT_EQ(service->Start(), 0u);
    std::atomic<Error> result{1};
    Thread caller("caller", [&] { result = Wait(100); });
    Sleep(30);
    // The call began about 30 milliseconds ago and needs 100. Ten more end at about 40, so Stop
    // gives up waiting and the call is still running; new ones are refused already.
    EXPECT_FALSE(service->Stop(10));
    EXPECT_EQ(Ping(), kRpcServerUnavailable);
    EXPECT_EQ(result, 1u);
    service.reset();  // waits
    caller.Join();
    EXPECT_EQ(result, 0u);
}

}  // namespace
}  // namespace platform
