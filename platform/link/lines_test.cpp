/*
 * Exercises datagram sockets, the detection of copies between network cards, named pipes and
 * serial ports through their public calls. The pipe and serial fixtures read into one string and
 * append "!" and the error number to whatever data arrived, so a test compares both at once. Waits
 * with a limit of 10,000 ms are meant to succeed, and fail a test instead of hanging it. Helper
 * threads are declared after what they use, so they are joined before it goes.
 */
#include <filesystem>
#include <thread>

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include "platform/base/descriptor.h"
#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/link/card_copies.h"
#include "platform/link/datagram.h"
#include "platform/link/pipe.h"
#include "platform/link/serial.h"
#include "platform/store/settings.h"
#include "platform/testing/other_process.h"
#include "platform/testing/test_root.h"
#include "platform/testing/virtual_line.h"

namespace platform {
namespace {

using testing::ElementsAre;

constexpr uint32_t kThisMachine = 0x7F000001;

class Datagrams : public testing::Test {
protected:
    std::string Receive(DatagramSocket& socket, DatagramAddress& from) {
        char data[600];
        size_t size = 0;
        EXPECT_EQ(socket.Receive(data, sizeof data, size, from, nullptr, 10'000), 0u);
        return {data, size};
    }
    DatagramAddress m_from;
};

TEST_F(Datagrams, ReachAPortAndItsSender) {
    DatagramSocket a, b;
    ASSERT_EQ(a.Open(0), 0u);
    ASSERT_EQ(b.Open(0), 0u);
    ASSERT_EQ(a.Send("question", 8, {kThisMachine, b.Port()}), 0u);
    EXPECT_EQ(Receive(b, m_from), "question");
    EXPECT_EQ(m_from, (DatagramAddress{kThisMachine, a.Port()}));
    ASSERT_EQ(b.Send("answer", 6, m_from), 0u);
    EXPECT_TRUE(a.Readable().Wait(10'000));
    EXPECT_EQ(Receive(a, m_from), "answer");

    char few[4];
    size_t size = 9;
    ASSERT_EQ(a.Send("too long", 8, {kThisMachine, b.Port()}), 0u);
    ASSERT_EQ(a.Send("next", 4, {kThisMachine, b.Port()}), 0u);
    // Eight bytes meet room for four: the call fails with kErrorMoreData and the rest of that
    // datagram is gone, so the next read gives "next", not "long".
    EXPECT_EQ(b.Receive(few, sizeof few, size, m_from, nullptr), kErrorMoreData);
    EXPECT_EQ(Receive(b, m_from), "next");
}

TEST_F(Datagrams, OfTheNetworkReachEverySocketOfThePort) {
    if (OwnHosts().empty() || OwnHosts().front() == kThisMachine) GTEST_SKIP() << "this machine has no network";
    const uint32_t group = 0xE1060708;
    DatagramSocket a, b;
    ASSERT_EQ(a.Open(0), 0u);
    ASSERT_EQ(b.Open(a.Port()), 0u);
    ASSERT_EQ(a.Join(group), 0u);
    ASSERT_EQ(b.Join(group), 0u);
    for (uint32_t to : {kBroadcast, group}) {
        ASSERT_EQ(a.Send("all", 3, {to, a.Port()}), 0u);
        for (DatagramSocket* socket : {&a, &b}) {
            EXPECT_EQ(Receive(*socket, m_from), "all");
            EXPECT_THAT(OwnHosts(), testing::Contains(m_from.host));
        }
    }
}

// A machine with a cable and a wireless card, and a scoreboard that says "next" each time a key is pressed.
TEST(CardCopies, AreToldFromWhatASenderRepeats) {
    DrivenClock clock;
    CardCopies copies;
    const DatagramAddress board{0x0A000001, 17000}, other{0x0A000002, 17000};
    constexpr int kCable = 2, kWireless = 3;
    // Rows count from 0, as in the failure message. Rows 0 and 1 are one sender repeating itself
    // on the cable, so both are new. Row 2 brings the first of them over the wireless card and row
    // 4 the second, hence copies; row 3 has another sender. Row 5 is a third "next" that the
    // wireless card delivers first, so row 7 on the cable is its copy. Row 9 comes 2000 ms after
    // row 8, too late to be its copy.
    const struct {
        const char* data;
        DatagramAddress from;
        int card;
        bool isCopy;
        int pause = 0;  // milliseconds before it
    } cases[] = {
        {"next", board, kCable, false},        {"next", board, kCable, false, 50},
        {"next", board, kWireless, true, 200}, {"next", other, kWireless, false},
        {"next", board, kWireless, true},      {"next", board, kWireless, false},  // before the cable
        {"last", board, kCable, false},        {"next", board, kCable, true},
        {"next", board, kCable, false, 2000},  {"next", board, kWireless, false, 2000},  // the cable is out
    };
    for (const auto& one : cases) {
        Sleep(one.pause);
        EXPECT_EQ(copies.IsCopy(one.data, one.from, one.card), one.isCopy) << &one - cases;
    }
}

TEST_F(Datagrams, ToThisMachineCannotBeTakenByOtherUsers) {
    if (geteuid() != 0) GTEST_SKIP() << "only the administrator can become others";
    DatagramSocket all, own, next;
    ASSERT_EQ(all.Open(0), 0u);
    ASSERT_EQ(own.Open(all.Port(), kThisMachine), 0u);
    ASSERT_EQ(next.Open(all.Port()), 0u) << "another program of the user";
    const auto canOpen = [&](in_addr_t host) {
        const OwnedFd socket(::socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0));
        const int yes = 1;
        // Both reuse options are set, so that a refusal is not merely due to a missing one.
        for (int option : {SO_REUSEADDR, SO_REUSEPORT}) setsockopt(*socket, SOL_SOCKET, option, &yes, sizeof yes);
        const sockaddr_in address{AF_INET, htons(all.Port()), {htonl(host)}, {}};
        return bind(*socket, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0;
    };
    // A process of its own, since setuid cannot be taken back here. It gives 1 when the change of
    // user failed and 2 when a bind went the wrong way; the broadcast address must still be free,
    // which shows that this user can bind to the port at all.
    OtherProcess stranger([&] {
        if (setuid(65534) != 0) return 1;
        return canOpen(INADDR_ANY) || canOpen(kThisMachine) || !canOpen(kBroadcast) ? 2 : 0;
    });
    EXPECT_EQ(stranger.Result(), 0);
}

TEST_F(Datagrams, WaitUntilToldToStop) {
    DatagramSocket socket;
    ASSERT_EQ(socket.Open(0), 0u);
    Event stop;
    std::jthread other([&] {
        Sleep(20);
        stop.Set();
    });
    char data[4];
    size_t size;
    EXPECT_EQ(socket.Receive(data, sizeof data, size, m_from, &stop), kErrorOperationAborted);
    EXPECT_EQ(socket.Receive(data, sizeof data, size, m_from, nullptr, 0), kErrorTimeout);
}

TEST(Hosts, AreDottedQuads) {
    uint32_t host = 5;
    for (const char* wrong : {"", "1.2.3", "1.2.3.4.5", "1.2.3.256", "localhost", " 1.2.3.4", "1.2.3.4 "}) {
        EXPECT_FALSE(ParseHost(wrong, host)) << wrong;
        EXPECT_EQ(host, 5u);
    }
    ASSERT_TRUE(ParseHost("225.6.7.8", host));
    EXPECT_EQ((DatagramAddress{host, 1}).HostText(), "225.6.7.8");
}

class Pipes : public testing::Test {
protected:
    static std::string Read(Pipe& pipe, size_t room = 100) {
        std::string data(room, 0);
        size_t size = 0;
        const Error error = pipe.Read(data.data(), room, size, nullptr, 10'000);
        data.resize(size);
        return error ? data + "!" + std::to_string(error) : data;
    }
    static void Write(Pipe& pipe, std::string_view data) {
        EXPECT_EQ(pipe.Write(data.data(), data.size(), nullptr), 0u);
    }
    TestRoot m_root;
};

TEST_F(Pipes, ServeOneClientAfterAnother) {
    Pipe client, other, served;
    PipeServer server, second;
    EXPECT_EQ(client.Open("\\\\.\\pipe\\Scores1"), kErrorFileNotFound);
    ASSERT_EQ(server.Create("\\\\.\\pipe\\Scores1", PipeKind::Byte, 1), 0u);
    EXPECT_EQ(second.Create("\\\\.\\PIPE\\scores1", PipeKind::Byte, 1), kErrorPipeBusy);
    EXPECT_EQ(server.Accept(served, nullptr, 0), kErrorTimeout);

    ASSERT_EQ(client.Open("\\\\.\\pipe\\scores1"), 0u);
    Write(client, "12");  // before anybody accepts
    Write(client, "34");
    EXPECT_EQ(other.Open("\\\\.\\pipe\\Scores1"), kErrorPipeBusy);
    EXPECT_TRUE(server.Connecting().Wait(10'000));
    ASSERT_EQ(server.Accept(served, nullptr), 0u);
    // A byte pipe forgets where writes ended: "12" and "34" come as "123" and then "4".
    EXPECT_EQ(Read(served, 3), "123");
    EXPECT_EQ(Read(served), "4");
    Write(served, "reply");
    EXPECT_EQ(Read(client), "reply");

    std::jthread leaves([&] {
        Sleep(20);
        client.Close();
    });
    EXPECT_EQ(other.Open("\\\\.\\pipe\\Scores1", 10'000), 0u);
    EXPECT_EQ(Read(served), "!109");
    Write(other, "next");
    ASSERT_EQ(server.Accept(served, nullptr), 0u);
    EXPECT_EQ(Read(served), "next");
}

TEST_F(Pipes, OutliveAClientThatIsKilled) {
    PipeServer server;
    ASSERT_EQ(server.Create("\\\\.\\pipe\\Scores1", PipeKind::Byte), 0u);
    OtherProcess client([] {
        Pipe pipe;
        if (pipe.Open("\\\\.\\pipe\\Scores1") == 0) Write(pipe, "half a mess");
        OtherProcess::Rest();
        return 0;
    });
    Pipe served, next;
    ASSERT_EQ(server.Accept(served, nullptr, 10'000), 0u);
    EXPECT_EQ(next.Open("\\\\.\\pipe\\Scores1"), kErrorPipeBusy);
    client.Kill();
    EXPECT_EQ(Read(served), "half a mess");
    EXPECT_EQ(Read(served), "!109");
    EXPECT_EQ(served.Write("?", 1, nullptr), kErrorBrokenPipe);
    // The place is free though served is still open: the death of the client gave it up.
    EXPECT_EQ(next.Open("\\\\.\\pipe\\Scores1"), 0u);
}

TEST_F(Pipes, KeepMessagesTogetherAndDropWhatNobodyReads) {
    PipeServer first, second;
    ASSERT_EQ(first.Create("\\\\.\\pipe\\pipe_group3", PipeKind::Message), 0u);
    ASSERT_EQ(second.Create("\\\\.\\pipe\\pipe_group3", PipeKind::Message), 0u);
    Pipe clients[2], served[2];
    for (Pipe& client : clients) ASSERT_EQ(client.Open("\\\\.\\pipe\\pipe_group3"), 0u);
    ASSERT_EQ(first.Accept(served[0], nullptr, 0), 0u);
    ASSERT_EQ(second.Accept(served[1], nullptr, 0), 0u);

    Write(served[0], "record 1");
    Write(served[0], "record 2");
    Write(served[0], "3");
    EXPECT_EQ(Read(clients[0]), "record 1");
    // Room for four of eight bytes: the read gives "reco" with 234 and drops "rd 2", so the next
    // read starts at "3".
    EXPECT_EQ(Read(clients[0], 4), "reco!234");
    EXPECT_EQ(Read(clients[0]), "3");

    Error error = 0;
    // Fills the pipe without waiting until a write finds no room; the bound ends the loop if that
    // never happens. The oldest message is intact afterwards, so it is the new one that is
    // dropped.
    for (int i = 0; i < 100'000 && !error; ++i) error = served[1].Write("123456789012", 12, nullptr, 0);
    EXPECT_EQ(error, kErrorTimeout);
    EXPECT_EQ(Read(clients[1]), "123456789012");
}

TEST_F(Pipes, HavePlainNames) {
    PipeServer server;
    // A name needs the pipe prefix of this machine, something after it, and no further backslash.
    // Slashes and dots count as plain characters, as the name below shows.
    for (const char* name : {"", "Scores1", "\\\\.\\pipe\\", "\\\\.\\pipe\\a\\b", "\\\\other\\pipe\\a"})
        EXPECT_EQ(server.Create(name, PipeKind::Byte), kErrorInvalidName) << name;
    EXPECT_EQ(server.Create("\\\\.\\pipe\\../a/b", PipeKind::Byte), 0u);
    Pipe client;
    EXPECT_EQ(client.Open("\\\\.\\pipe\\../a/b"), 0u);
}

class SerialLines : public testing::Test {
protected:
    static std::string Read(SerialPort& port, size_t room) {
        std::string data(room, 0);
        size_t size = 0;
        const Error error = port.Read(data.data(), room, size, nullptr);
        data.resize(size);
        return error ? data + "!" + std::to_string(error) : data;
    }
    TestRoot m_root;
};

TEST_F(SerialLines, CarryBytesAsTheyAre) {
    VirtualLine line("COM2");
    SerialPort port, other;
    // Opening the same object twice works; a second object is refused while the first has the
    // line.
    for (int i = 0; i < 2; ++i) ASSERT_EQ(port.Open("\\\\.\\com2", "baud=9600 parity=E data=8 stop=1"), 0u);
    EXPECT_EQ(other.Open("COM2", "baud=9600"), kErrorSharingViolation);

    std::string all;
    // All 256 values, since a terminal's usual processing would change or swallow some, such as
    // CR, XON and Ctrl-C.
    for (int i = 0; i < 256; ++i) all += static_cast<char>(i);
    line.Send(all);
    EXPECT_TRUE(port.Readable().Wait(10'000));
    EXPECT_EQ(Read(port, 256), all);
    EXPECT_EQ(port.Write(all.data(), all.size(), nullptr), 0u);
    EXPECT_EQ(line.Receive(256), all);

    line.Send("old");
    // Without this wait the old bytes could arrive after the purge and be read as new.
    ASSERT_TRUE(port.Readable().Wait(10'000));
    port.PurgeInput();
    line.Send("new");
    EXPECT_EQ(Read(port, 3), "new");
}

TEST_F(SerialLines, EndTheirReadsByTheTimeouts) {
    // A read of ten bytes may take total + 10 × perByte: 250 + 50 = 300 ms in the first two rows.
    // In the third that would be 40,020 ms, but 50 ms of silence after "OK" end it first, and in
    // the fourth that silence is the only limit. With no timeouts the read lasts until all ten
    // bytes are there, which they are at once.
    const struct {
        SerialTimeouts timeouts;
        const char* sent;
        int milliseconds;
    } cases[] = {
        {{.betweenBytes = 1000, .perByte = 5, .total = 250}, "", 300},
        {{.betweenBytes = 1000, .perByte = 5, .total = 250}, "OK", 300},
        {{.betweenBytes = 50, .perByte = 2, .total = 40'000}, "OK", 50},
        {{.betweenBytes = 50}, "OK", 50},
        {{}, "0123456789", 0},
    };
    DrivenClock clock;
    VirtualLine line("COM2");
    SerialPort port;
    ASSERT_EQ(port.Open("COM2", "baud=2400 parity=N data=8 stop=1"), 0u);
    for (const auto& one : cases) {
        port.SetTimeouts(one.timeouts);
        line.Send(one.sent);
        const int64_t start = Ticks();
        EXPECT_EQ(Read(port, 10), one.sent);
        EXPECT_EQ((Ticks() - start) / kTicksPerMillisecond, one.milliseconds);
    }
}

TEST_F(SerialLines, EndWhenToldOrUnplugged) {
    auto line = std::make_unique<VirtualLine>("COM2");
    SerialPort port;
    ASSERT_EQ(port.Open("COM2", "baud=9600"), 0u);
    Event stop;
    std::jthread other([&] {
        Sleep(20);
        stop.Set();
    });
    char byte;
    size_t size;
    uint32_t happened;
    EXPECT_EQ(port.Read(&byte, 1, size, &stop), kErrorOperationAborted);
    EXPECT_EQ(port.WaitLines(kLineCts | kLineRing, happened, &stop), kErrorOperationAborted);
    EXPECT_EQ(port.WaitLines(kLineCts | kLineRing, happened, nullptr, 0), kErrorTimeout);
    // 1,048,576 bytes, more than the line buffers while nobody reads, so the write has to give up
    // after 10 ms.
    const std::string much(1 << 20, 'x');  // that nobody takes
    EXPECT_EQ(port.Write(much.data(), much.size(), nullptr, 10), kErrorTimeout);
    EXPECT_TRUE(port.IsThere());
    line.reset();
    EXPECT_FALSE(port.IsThere());
    EXPECT_EQ(port.Read(&byte, 1, size, nullptr), kErrorReadFault);
}

TEST_F(SerialLines, AreKnownByTheirSocketWhateverAdapterIsThere) {
    VirtualLine first("COM100"), second("COM101");
    SettingsKey names = *SettingsKey::Open(Hive::Machine, "HARDWARE\\DEVICEMAP\\SERIALCOMM");
    // COM7 is a link named socket instead of a device; plugIn points it at the device whose port
    // name it is given. Values() lists devices by name, with the port as text.
    const std::filesystem::path socket = RootFolder() / "socket";
    names.SetText(socket.string(), "COM7");
    const auto plugIn = [&](const char* port) {
        std::filesystem::remove(socket);
        for (const Setting& device : names.Values())
            if (names.GetText(device.name) == port) std::filesystem::create_symlink(device.name, socket);
    };
    SerialPort port;
    EXPECT_NE(port.Open("COM7", "baud=9600"), 0u);
    for (VirtualLine* adapter : {&first, &second}) {
        plugIn(adapter == &first ? "COM100" : "COM101");
        // In the second round the first adapter still works, but the link now leads to the other
        // one, so the open port counts as gone and has to be opened anew.
        EXPECT_FALSE(port.IsThere());
        ASSERT_EQ(port.Open("COM7", "baud=9600"), 0u);
        EXPECT_TRUE(port.IsThere());
        adapter->Send("x");
        EXPECT_EQ(Read(port, 1), "x");
    }
}

TEST_F(SerialLines, AreOpenedByNameWithSettingsThatExist) {
    VirtualLine line("COM102"), early("COM99");
    SettingsKey::Create(Hive::Machine, "HARDWARE\\DEVICEMAP\\SERIALCOMM")->SetText("/dev/missing", "COM100");
    SerialPort port;
    // COM100 is listed with a device that does not exist, COM101 is not listed.
    for (const char* name : {"", "\\\\.\\", "COM100", "COM101"})
        EXPECT_EQ(port.Open(name, "baud=9600"), kErrorFileNotFound) << name;
    // Parity is one letter, so EVEN is refused, while the lower-case o further down is accepted.
    for (const char* settings : {"baud=9601", "baud=", "baud", "parity=X", "parity=EVEN", "data=9", "stop=3", "x=1"})
        EXPECT_EQ(port.Open("COM102", settings), kErrorInvalidParameter) << settings;
    EXPECT_EQ(port.Open("COM102", "baud=19200 parity=o data=7 stop=2"), 0u);

    std::vector<std::string> ports = SerialPorts();  // those of the machine come first
    ASSERT_GE(ports.size(), 2u);
    // Order is by number, as text would put COM102 before COM99, and COM100 is left out for its
    // missing device.
    EXPECT_THAT(std::vector(ports.end() - 2, ports.end()), ElementsAre("COM99", "COM102"));
}

}  // namespace
}  // namespace platform
