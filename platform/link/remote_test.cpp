/*
 * Tests calls from one computer to another with both sides on this machine. The fixture keeps two
 * root folders, and a Peer process serves out of the second one while the test process calls it by
 * the name "north". Each side finds its key in the file calls.key of its own root, so a test
 * decides who may talk to whom by writing equal or different digits. Other tests put a CallServer,
 * a mute socket or a TLS server in the peer's place. Where a service has to notice a change by
 * itself, tests poll up to 500 times with pauses of 10 milliseconds.
 */
#include "platform/link/remote.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <thread>
#include <vector>

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <netinet/in.h>
#include <openssl/ssl.h>
#include <openssl/x509.h>
#include <poll.h>
#include <sys/socket.h>
#include <sys/stat.h>

#include "platform/link/peer.h"
#include "platform/link/test_calls.h"
#include "platform/store/settings.h"
#include "platform/testing/other_process.h"
#include "platform/testing/test_address.h"
#include "platform/testing/test_root.h"

namespace platform {
namespace {

using namespace test_calls;

// Both this computer and "North" are given this address, so calls go out over a socket and come
// back to the same machine.
const std::string kOwnHost = TestAddress(1);
constexpr char kNetwork[] = "Software\\Tavrion\\Orvid\\V5.0\\Network";

// Binds to port 0, so the kernel picks a free port, and getsockname then reads it back into
// `port`. Nothing accepts here: the kernel completes connections by itself up to the backlog, so a
// caller gets connected and then hears nothing. That is how the later tests play a silent machine.
OwnedFd ListenOnAnyPort(uint16_t& port) {
    OwnedFd socket(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0));
    sockaddr_in address{AF_INET, 0, {inet_addr(kOwnHost.c_str())}, {}};
    socklen_t size = sizeof address;
    EXPECT_EQ(bind(*socket, reinterpret_cast<sockaddr*>(&address), size), 0);
    EXPECT_EQ(listen(*socket, 8), 0);
    getsockname(*socket, reinterpret_cast<sockaddr*>(&address), &size);
    port = ntohs(address.sin_port);
    return socket;
}

// This computer calls the test service of a second one, "North".
class RemoteCalls : public testing::Test {
protected:
    // The folder is copied after the settings are entered, so that what they left in it is in the
    // second root too. There is no calls.key yet at that point; each test writes the keys it
    // needs, into one root or both.
    RemoteCalls() {
        auto network = SettingsKey::Create(Hive::Machine, kNetwork);
        network->SetText("Address", kOwnHost);
        SettingsKey::Create(Hive::Machine, std::string(kNetwork) + "\\Machines")->SetText("North", kOwnHost);
        std::filesystem::copy(m_root.Folder(), m_other, std::filesystem::copy_options::recursive);
        TestServiceBinding.Bind("north", kTestService);
    }
    ~RemoteCalls() override { std::filesystem::remove_all(m_other); }

    // WriteKey(root, '5') makes a file of 65 bytes: 64 digits and the line end. An existing file
    // is truncated first, so a reader may for a moment find it empty.
    static void WriteKey(const std::filesystem::path& root, char digit) {
        std::ofstream(root / "calls.key") << std::string(64, digit) << '\n';
    }

    TestRoot m_root;
    // Declared after m_root, since members are initialized in that order and this one asks m_root
    // for its folder.
    std::filesystem::path m_other = m_root.Folder().string() + "-north";
};

TEST_F(RemoteCalls, ReachWhoeverHasTheSameKey) {
    WriteKey(m_root.Folder(), '5');
    WriteKey(m_other, '5');
    Peer north(m_other);
    // "0 open" is the greeting of a peer that has a key at its start; without one it is "0
    // closed", as in TellWhatIsWrongWithTheKeys.
    ASSERT_EQ(north.Greeting(), "0 open");

    std::string text;
    EXPECT_EQ(WhoCalls(text), 0u);
    EXPECT_EQ(text, "127.0.0.1");
    // Large data goes both ways, first in a reply and then in a parameter, each far more than one
    // TCP segment holds.
    OutBytes bytes(2'000'000), other(20);
    EXPECT_EQ(Fill(2'000'000, bytes, other), 0u);
    EXPECT_EQ(bytes.Size(), 2'000'000u);
    EXPECT_EQ(Describe("a", std::string(1'000'000, 'y'), 1, 2, 'z', text), 0u);
    EXPECT_EQ(text, "a/1000000/1/2/z");

    // The binding is shared by the whole process and stays on "South" until the next fixture binds
    // it to "north" again.
    TestServiceBinding.Bind("South", kTestService);  // has no address
    EXPECT_EQ(Ping(), kRpcServerUnavailable);
}

TEST_F(RemoteCalls, GoWhereTheMachineIsNow) {
    WriteKey(m_root.Folder(), '5');
    WriteKey(m_other, '5');
    Peer north(m_other);
    // Uses the first address once, so that a connection or address kept past the move would lead
    // Rename to the wrong machine.
    EXPECT_EQ(Ping(), 0u);

    // Another computer takes its place, and the first one still runs.
    const std::string host = TestAddress(2);
    // Must come before the successor starts, so that it listens at the second address and not at
    // the one of the first service.
    SettingsKey::Create(Hive::Machine, kNetwork)->SetText("Address", host);
    TestService successor;
    ASSERT_EQ(successor.Start(), 0u);
    SetAddressOfMachine("North", host);
    std::string former;
    EXPECT_EQ(Rename("Main", "Hall", former), 0u);
    // The first service could have answered 0 as well; only the name in the successor's own object
    // shows who got the call.
    EXPECT_EQ(successor.thing.name, "Hall");
}

TEST_F(RemoteCalls, TellWhenAProgramOnTheOtherMachineHasEnded) {
    WriteKey(m_root.Folder(), '5');
    // Runs in the child processes: each calls until it gets an answer, so the server holds a watch
    // for it, and then rests until it is killed.
    const auto call = [] {
        while (Ping() != 0) Sleep(10);
        OtherProcess::Rest();
        return 0;
    };
    std::mutex lock;
    std::vector<std::function<bool()>> watches;
    // The handler of Ping adds to `watches` while the test may be counting, so both take the lock.
    const auto countEnded = [&] {
        const std::lock_guard guard(lock);
        return std::ranges::count_if(watches, [](const auto& hasEnded) { return hasEnded(); });
    };
    CallServer server(kTestService);
    // WatchCaller() takes no argument, so it has to be called inside the handler, while there is a
    // caller to watch.
    server.Answer(Ping, [&] {
        const std::lock_guard guard(lock);
        watches.push_back(WatchCaller());
    });
    ASSERT_EQ(server.Start(), 0u);
    OtherProcess first(call), second(call);
    EXPECT_EQ(countEnded(), 0);
    for (OtherProcess* program : {&first, &second}) {
        // `before` is 0 in the first round and 1 in the second. A watch that ended along with the
        // other program would raise the count by two and fail the test.
        const auto before = countEnded();
        program->Kill();
        for (int i = 0; i < 500 && countEnded() == before; ++i) Sleep(10);
        EXPECT_EQ(countEnded(), before + 1);
    }
}

// The key comes, is replaced and goes while the service runs.
TEST_F(RemoteCalls, TellWhatIsWrongWithTheKeys) {
    Peer north(m_other);
    EXPECT_EQ(north.Greeting(), "0 closed");
    EXPECT_EQ(Ping(), kRpcNoKey);
    WriteKey(m_root.Folder(), '5');
    // Only the caller has a key so far. The peer without one keeps its port closed, so the
    // connection is refused, as again in the last case below.
    EXPECT_EQ(Ping(), kErrorConnectionRefused);
    // The cases build on each other and must stay in this order: one running service gets another
    // key, then the right one, then none.
    const struct {
        std::function<void()> change;
        Error result;
    } cases[] = {
        {[&] { WriteKey(m_other, '6'); }, kRpcOtherKey},
        {[&] { WriteKey(m_other, '5'); }, 0},
        {[&] { std::filesystem::remove(m_other / "calls.key"); }, kErrorConnectionRefused},
    };
    for (const auto& [change, result] : cases) {
        change();
        Error now = 0;
        // `now` starts as 0, which is also what the second case waits for, so `i == 0` makes sure
        // of at least one real call.
        for (int i = 0; i < 500 && (i == 0 || now != result); ++i) {
            Sleep(10);
            now = Ping();
        }
        EXPECT_EQ(now, result);
    }
}

TEST_F(RemoteCalls, ComplainOfNoKeyThatIsBeingWritten) {
    std::string told;
    CallServer server(kTestService);
    server.Answer(Ping, [] {});
    // `told` is declared before the server and so outlives the callback that refers to it.
    ASSERT_EQ(server.Start([&told](const std::string& text) { told += text; }), 0u);
    // Leaves an empty file for some 50 milliseconds, like a program that has created the key but
    // not yet written it.
    std::ofstream(m_root.Folder() / "calls.key").flush();
    Sleep(50);
    WriteKey(m_root.Folder(), '5');
    for (int i = 0; i < 500 && Ping() != 0; ++i) Sleep(10);
    EXPECT_EQ(Ping(), 0u);
    EXPECT_EQ(told, "");
}

TEST_F(RemoteCalls, ComeOnceAnotherProgramHasLeftThePort) {
    WriteKey(m_root.Folder(), '5');
    OwnedFd taken = ListenRemote(OwnAddress(kTestService.number));
    ASSERT_TRUE(taken);
    std::vector<std::string> told;
    CallServer server(kTestService);
    server.Answer(Ping, [] {});
    ASSERT_EQ(server.Start([&told](const std::string& text) { told.push_back(text); }), 0u);
    // Start gives 0 although the port is taken; only this tells that nobody gets in from the
    // network yet.
    EXPECT_FALSE(server.IsOpenToOthers());
    taken.Close();
    for (int i = 0; i < 500 && Ping() != 0; ++i) Sleep(10);
    EXPECT_EQ(Ping(), 0u);
    // Stopped before the messages are counted. There must be two in all, however often the server
    // tried for the port.
    EXPECT_TRUE(server.Stop(1000));
    EXPECT_EQ(told.size(), 2u);
}

TEST(CallKeys, AreReadWhereNoStrangerCan) {
    TestRoot root;
    const std::filesystem::path file = root.Folder() / "calls.key";
    const std::string digits(64, '5');
    // The rights of folder and file count together. In a folder of 0700 a file of 0644 passes,
    // since nobody else gets in. Under 0755 a file of 0640 is refused because of its group, yet
    // under 02775, with the set-group-ID bit, it passes, and 0644 is refused.
    const struct {
        mode_t folder, rights;
        std::string text;
        const char* refusal;  // a part of it
    } cases[] = {
        {0700, 0600, digits + "\n", nullptr},
        {0700, 0644, digits, nullptr},
        {0755, 0600, digits, nullptr},
        {0755, 0640, digits, "Strangers"},
        {02770, 0660, digits, nullptr},  // shared by a group
        {02775, 0640, digits, nullptr},
        {02775, 0644, digits, "Strangers"},
        {0700, 0600, digits + "5", "64 hexadecimal digits"},
        {0700, 0600, std::string(64, 'x'), "64 hexadecimal digits"},
    };
    std::string refusal;
    EXPECT_FALSE(ReadCallKey(&refusal));
    EXPECT_EQ(refusal, "") << "none is nothing to complain about";
    for (const auto& c : cases) {
        std::ofstream(file) << c.text;
        // The umask and the round before decide which rights the file has after writing, so they
        // are set outright each time.
        chmod(root.Folder().c_str(), c.folder);
        chmod(file.c_str(), c.rights);
        refusal.clear();
        EXPECT_EQ(ReadCallKey(&refusal).has_value(), !c.refusal) << std::oct << c.folder << ' ' << c.rights;
        // Where no refusal is expected this looks for "", which is found in any string, so it
        // tests only the cases that name one.
        EXPECT_NE(refusal.find(c.refusal ? c.refusal : ""), refusal.npos) << refusal;
    }
}

// Strangers keep connections open, ever more of them. They take neither what the service may open nor anybody's place.
TEST_F(RemoteCalls, GetThroughWhileStrangersCrowdTheDoor) {
    constexpr int kStrangers = 700;
    WriteKey(m_root.Folder(), '5');
    WriteKey(m_other, '5');
    Peer north(m_other);
    const auto address = *AddressOfMachine("North", kTestService.number);
    std::vector<OwnedFd> strangers;
    const auto arrive = [&] {
        sockaddr_in to{AF_INET, htons(address.port), {inet_addr(kOwnHost.c_str())}, {}};
        strangers.emplace_back(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0));
        return connect(*strangers.back(), reinterpret_cast<sockaddr*>(&to), sizeof to) == 0;
    };
    for (int i = 0; i < kStrangers; ++i) {
        ASSERT_TRUE(arrive()) << i;
        // Calls at i = 0, 100 and so on up to 600; for the other values the first half is already
        // true and no call is made.
        ASSERT_TRUE(i % 100 || Ping() == 0) << i;
    }
    const std::filesystem::directory_iterator open("/proc/" + std::to_string(north.Process()) + "/fd");
    EXPECT_LT(std::distance(begin(open), end(open)), 100);
    // A fresh program on the second root calls its own machine, ".", so the crowd must not shut
    // out local callers either. What it changes in its environment and binding stays in the child
    // process.
    EXPECT_EQ(OtherProcess([&] {
                  setenv("ORVID_ROOT", m_other.c_str(), 1);
                  ForgetRootFolder();
                  TestServiceBinding.Bind(".", kTestService);
                  return static_cast<int>(Ping());
              }).Result(),
              0);

    // Nor may one stay for ever without a word.
    EXPECT_TRUE(WaitForSocket(*strangers.back(), POLLIN, 10'000));
    EXPECT_EQ(Ping(), 0u);
}

// On walls of screens each sign has a program that watches it.
TEST_F(RemoteCalls, GetThroughWhileManyOthersAreConnected) {
    WriteKey(m_root.Folder(), '5');
    WriteKey(m_other, '5');
    Peer north(m_other);
    // Unlike the strangers above these callers have the key, and the vector keeps all 200
    // connected during the Ping.
    std::vector<std::unique_ptr<Channel>> others(200);
    for (auto& other : others)
        ASSERT_EQ(ConnectRemote(*AddressOfMachine("North", kTestService.number), *ReadCallKey(), 10'000, other), 0u);
    EXPECT_EQ(Ping(), 0u);
}

TEST_F(RemoteCalls, OfStrangersAreRefusedUnread) {
    WriteKey(m_root.Folder(), '6');
    WriteKey(m_other, '5');
    Peer north(m_other);
    EXPECT_EQ(Crash(), kRpcOtherKey);  // would end the service

    // Somebody who just sends a call gets no answer but the end of the connection.
    const auto address = *AddressOfMachine("North", kTestService.number);
    OwnedFd stranger(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0));
    sockaddr_in to{AF_INET, htons(address.port), {inet_addr(kOwnHost.c_str())}, {}};
    ASSERT_EQ(connect(*stranger, reinterpret_cast<sockaddr*>(&to), sizeof to), 0);
    const char crash[] = {4, 0, 0, 0, 1, 0, 8, 0};
    ASSERT_EQ(send(*stranger, crash, sizeof crash, MSG_NOSIGNAL), ssize_t(sizeof crash));
    char reply[64];
    // recv blocks until data, an error or the end of the connection comes, so the test goes on
    // only when the service is done with this stranger.
    while (recv(*stranger, reply, sizeof reply, 0) > 0) {
    }

    WriteKey(m_root.Folder(), '5');
    EXPECT_EQ(Ping(), 0u);  // it still runs
}

TEST_F(RemoteCalls, BelieveNoCertificate) {
    MachineAddress machine{kOwnHost, 0};
    OwnedFd door = ListenOnAnyPort(machine.port);
    // Needs a thread of its own, since accept and SSL_accept wait for the client that connects
    // below.
    std::thread impostor([&] {
        SSL_CTX* context = SSL_CTX_new(TLS_server_method());
        EVP_PKEY* key = EVP_EC_gen("P-256");
        X509* certificate = X509_new();
        X509_gmtime_adj(X509_getm_notBefore(certificate), 0);
        X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
        X509_set_pubkey(certificate, key);
        // Signed with its own key, so nothing but the certificate itself vouches for this server.
        X509_sign(certificate, key, EVP_sha256());
        EXPECT_EQ(SSL_CTX_use_certificate(context, certificate), 1);
        EXPECT_EQ(SSL_CTX_use_PrivateKey(context, key), 1);
        SSL* ssl = SSL_new(context);
        OwnedFd socket(accept(*door, nullptr, nullptr));
        SSL_set_fd(ssl, *socket);
        // SSL_accept gives 1 only for a completed handshake, so the client must have broken it
        // off.
        EXPECT_NE(SSL_accept(ssl), 1);
        SSL_free(ssl);
        X509_free(certificate);
        EVP_PKEY_free(key);
        SSL_CTX_free(context);
    });
    std::unique_ptr<Channel> channel;
    EXPECT_EQ(ConnectRemote(machine, CallKey{}, 1000, channel), kRpcOtherKey);
    // The thread uses `door` by reference and must end before that goes.
    impostor.join();
}

TEST_F(RemoteCalls, WaitForASilentMachineOnlyOnce) {
    MachineAddress machine{kOwnHost, 0};
    OwnedFd silent = ListenOnAnyPort(machine.port);
    SilentMachines machines(50, 40);
    std::unique_ptr<Channel> channel;
    auto timeOfConnect = [&] {
        const int64_t start = Ticks();
        EXPECT_EQ(machines.Connect(machine, CallKey{}, channel), kErrorHostUnreachable);
        return (Ticks() - start) / kTicksPerMillisecond;
    };
    // The first attempt waits the full 40 milliseconds; the second gets the same error from what
    // the first one found out.
    EXPECT_GE(timeOfConnect(), 40);
    EXPECT_LT(timeOfConnect(), 10);

    // Once the machine says something again, and be it "no", it is asked itself.
    silent.Close();
    Sleep(120);
    // The closed port has refused in the meantime, which counts as an answer. Now it is mute
    // again, and a full wait shows that the machine itself was asked.
    silent = ListenRemote(machine);
    ASSERT_TRUE(silent);
    EXPECT_GE(timeOfConnect(), 40);
}

TEST_F(RemoteCalls, ReachAMachineThatIsBackWhateverOthersDo) {
    constexpr int kPatience = 100;
    SilentMachines machines(10, kPatience);
    std::vector<OwnedFd> silent(20);
    std::vector<MachineAddress> addresses;
    std::vector<std::thread> callers;
    for (OwnedFd& door : silent) {
        addresses.push_back({kOwnHost, 0});
        door = ListenOnAnyPort(addresses.back().port);
    }
    // Started only when the list is complete: each thread holds a reference to its element, which
    // a later push_back could leave dangling.
    for (const MachineAddress& address : addresses)
        callers.emplace_back([&] {
            std::unique_ptr<Channel> channel;
            EXPECT_EQ(machines.Connect(address, CallKey{}, channel), kErrorHostUnreachable);
        });
    for (std::thread& caller : callers) caller.join();

    // The other 19 stay silent. Asking them one after another, at 100 milliseconds each, would
    // take 1900, more than the 1000 allowed below.
    silent.back().Close();
    const int64_t start = Ticks();
    std::unique_ptr<Channel> channel;
    while (machines.Connect(addresses.back(), CallKey{}, channel) == kErrorHostUnreachable) Sleep(5);
    EXPECT_LT(Ticks() - start, 10 * kPatience * kTicksPerMillisecond);
}

}  // namespace
}  // namespace platform
