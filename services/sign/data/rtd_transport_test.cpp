#include "services/sign/data/rtd_transport.h"

#include <cstring>
#include <filesystem>
#include <fstream>

#include <netinet/in.h>
#include <sys/socket.h>

#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/link/datagram.h"
#include "platform/link/pipe.h"
#include "platform/service/event_log.h"
#include "platform/testing/virtual_line.h"
#include "services/sign/data/rtd_file.h"
#include "services/sign/data/rtd_testing.h"
#include "services/sign/sign_testing.h"

namespace signservice {

namespace {

using platform::Sleep;

constexpr uint32_t kThisMachine = 0x7F000001;

// Time stands still while anybody is at work, so that what was sent has arrived after any sleep.
class RtdTransports : public testing::Test {
protected:
    RtdTransports() {
        m_computer.SetSign("Main");
        m_computer.StartSign("Main");
    }
    ~RtdTransports() override { m_input.Stop(); }

    void Start(const InputSettings& settings) {
        CLxRegistry::SetInputParams(3, settings);
        ASSERT_TRUE(StartInput(m_service, 3));
        Sleep(1);
    }
    static std::string Events() {
        std::string log;
        std::ifstream file(platform::EventLogFile());
        std::getline(file, log, '\0');
        return log;
    }

    SignComputer m_computer{{.isDriven = true}};
    ServiceContext& m_service = m_computer.Service();
    CRtdInput& m_input = m_service.inputs[2];
};

const std::string kWrite = Framed("0040100002\x02SCORE");

TEST_F(RtdTransports, TakeLegacyMessagesFromASerialLine) {
    platform::VirtualLine line("COM2");
    Start({.sourceType = InputSettings::Serial, .source = "COM2", .size = 64});
    line.Send("\r10010  AB");
    Sleep(90);
    line.Send("C");
    Sleep(90);
    EXPECT_EQ(Shown(m_input, 0, 3), "   ");
    Sleep(20);
    EXPECT_EQ(Shown(m_input, 0, 3), "ABC");
    line.Send("\r10010  X\x04");
    Sleep(1);
    EXPECT_EQ(Shown(m_input, 0, 3), "XBC");
}

TEST_F(RtdTransports, HearASerialLineThatIsPluggedInAgain) {
    auto line = std::make_unique<platform::VirtualLine>("COM2");
    Start({.sourceType = InputSettings::Serial, .source = "COM2", .size = 64});
    line.reset();
    Sleep(5000);
    EXPECT_FALSE(m_input.SendToPort("nobody"));
    line = std::make_unique<platform::VirtualLine>("COM2");
    Sleep(1001);
    line->Send("\r10010  ABC\x04");
    Sleep(1);
    EXPECT_EQ(Shown(m_input, 0, 3), "ABC");
    line.reset();
    Sleep(5000);
    m_input.Stop();  // while it waits for the line
}

TEST_F(RtdTransports, ReplyOnASerialLineAndSendToIt) {
    platform::VirtualLine line("COM2");
    Start({.sourceType = InputSettings::Serial, .source = "COM2", .protocol = InputSettings::Framed, .size = 64});
    EXPECT_EQ(line.Receive(19), BuildRtdReply(99, 0));
    line.Send(kWrite);
    EXPECT_EQ(line.Receive(19), BuildRtdReply(0, 1));
    EXPECT_EQ(Shown(m_input, 2, 5), "SCORE");
    EXPECT_TRUE(m_input.SendToPort("to the line"));
    EXPECT_EQ(line.Receive(11), "to the line");
}

TEST_F(RtdTransports, ServeOneClientOfAPipeAfterAnother) {
    Start({.sourceType = InputSettings::Pipe, .source = "Scores1", .protocol = InputSettings::Framed, .size = 64});
    for (const char* text : {"ABC", "DEF"}) {
        platform::Pipe client;
        ASSERT_EQ(client.Open("\\\\.\\pipe\\Scores1", 1000), 0u);
        const std::string message = Framed(std::string("0040100000\x02") + text);
        ASSERT_EQ(client.Write(message.data(), message.size(), nullptr), 0u);
        char reply[40];
        size_t size = 0;
        ASSERT_EQ(client.Read(reply, sizeof reply, size, nullptr, 1000), 0u);
        EXPECT_EQ(std::string(reply, size), BuildRtdReply(0, 1));
        EXPECT_EQ(Shown(m_input, 0, 3), text);
    }
    EXPECT_FALSE(m_input.SendToPort("nobody"));
}

// An input at a UDP port, and a program that sends to it.
class RtdDatagrams : public RtdTransports {
protected:
    RtdDatagrams() {
        EXPECT_EQ(m_sender.Open(0), 0u);
        m_port = m_sender.Port();  // a free one
        m_sender.Close();
        Start({.sourceType = InputSettings::Udp,
               .source = std::to_string(m_port),
               .protocol = InputSettings::Framed,
               .size = 64});
        EXPECT_EQ(m_sender.Open(0), 0u);
    }

    void Send(const std::string& data, uint32_t host = kThisMachine) {
        ASSERT_EQ(m_sender.Send(data.data(), data.size(), {host, m_port}), 0u);
    }
    // Empty when there is nothing for a second.
    static std::string Received(platform::DatagramSocket& socket) {
        char data[600];
        size_t size = 0;
        platform::DatagramAddress from;
        socket.Receive(data, sizeof data, size, from, nullptr, 1000);
        return {data, size};
    }

    platform::DatagramSocket m_sender;
    uint16_t m_port = 0;
};

TEST_F(RtdDatagrams, AreRepliedToWhereTheyCameFrom) {
    Send(std::string(601, 'x'));
    Send(kWrite + Framed("0040200000\x02"
                         "A"));
    const int64_t start = platform::Ticks();
    for (int i : {1, 2}) {
        EXPECT_EQ(Received(m_sender), BuildRtdReply(0, 1));
        EXPECT_EQ((platform::Ticks() - start) / platform::kTicksPerMillisecond, 20 * i);
    }
    EXPECT_EQ(Shown(m_input, 0, 7), "A SCORE");

    Sleep(1);
    const uint32_t changes = m_input.GetChangeCount();
    Send("?");
    Sleep(1);
    EXPECT_EQ(m_input.GetChangeCount(), changes + 1);
    EXPECT_TRUE(m_input.SendToPort("request"));
    Sleep(1);
    EXPECT_EQ(m_input.GetChangeCount(), changes + 1) << "no answer yet";
    m_input.Stop();
    EXPECT_EQ(Events(), "");
}

TEST_F(RtdDatagrams, AreAnsweredOnceWhenTheyAreTooLong) {
    Send(Framed("0040000000\x02" + std::string(500, 'x')) + kWrite);
    EXPECT_EQ(Received(m_sender), BuildRtdReply(kRtdTooLong, 1));
    EXPECT_EQ(Received(m_sender), BuildRtdReply(kRtdDone, 1)) << "to the next message";
    EXPECT_EQ(Received(m_sender), "");
}

TEST_F(RtdDatagrams, AreSharedWithOthersOnlyWhenTheyAreForEverybody) {
    platform::DatagramSocket other;
    ASSERT_EQ(other.Open(m_port), 0u);
    Send(kWrite);
    EXPECT_EQ(Received(m_sender), BuildRtdReply(0, 1));
    EXPECT_EQ(Received(other), "");
    constexpr uint32_t kEverybodyHere = 0x7FFFFFFF;
    Send(kWrite, kEverybodyHere);
    EXPECT_EQ(Received(m_sender), BuildRtdReply(0, 1));
    EXPECT_EQ(Received(other), kWrite);
}

TEST_F(RtdDatagrams, AreAllTakenWhenManyComeAtOnce) {
    for (int i = 1; i <= 1000; ++i) Send(Framed(platform::Format("0040000000\x02%04d", i)));
    Sleep(1);
    EXPECT_EQ(Shown(m_input, 0, 4), "1000");
}

TEST_F(RtdDatagrams, ReachEveryInputAtTheirPort) {
    CLxRegistry::SetInputParams(4, {.sourceType = InputSettings::Udp, .source = std::to_string(m_port), .size = 64});
    ASSERT_TRUE(StartInput(m_service, 4));
    Sleep(1);
    Send("\r10010  ABC\x04");
    Send(kWrite);
    Sleep(100);
    EXPECT_EQ(Shown(m_service.inputs[3], 0, 3), "ABC");
    EXPECT_EQ(Shown(m_input, 2, 5), "SCORE");
    m_service.inputs[3].Stop();
    Send(Framed("0040100002\x02OTHER"));
    Sleep(100);
    EXPECT_EQ(Shown(m_input, 2, 5), "OTHER");
}

TEST_F(RtdDatagrams, EndLegacyMessagesWithAPause) {
    CLxRegistry::SetInputParams(4, {.sourceType = InputSettings::Udp, .source = std::to_string(m_port), .size = 64});
    ASSERT_TRUE(StartInput(m_service, 4));
    Sleep(1);
    Send("\r10010  AB");
    Sleep(90);
    Send("C");
    Sleep(90);
    EXPECT_EQ(Shown(m_service.inputs[3], 0, 3), "   ");
    Sleep(20);
    EXPECT_EQ(Shown(m_service.inputs[3], 0, 3), "ABC");
    m_service.inputs[3].Stop();
}

// The sockets of the port report an error, and from then on hear nobody.
void Break(uint16_t port) {
    const sockaddr_in nobody{AF_INET, htons(1), {htonl(kThisMachine)}, {}};
    const auto to = reinterpret_cast<const sockaddr*>(&nobody);
    for (int descriptor = 3; descriptor < 200; ++descriptor) {
        sockaddr_in own{};
        socklen_t size = sizeof own;
        if (getsockname(descriptor, reinterpret_cast<sockaddr*>(&own), &size) || own.sin_port != htons(port)) continue;
        ASSERT_EQ(connect(descriptor, to, sizeof nobody), 0);
        send(descriptor, "", 0, 0);
    }
}

TEST_F(RtdDatagrams, AreHeardAgainAfterErrors) {
    for (int i = 0; i < 3; ++i) {
        Break(m_port);
        Sleep(1000);
    }
    Send(kWrite);
    EXPECT_EQ(Received(m_sender), BuildRtdReply(0, 1));
    EXPECT_EQ(Shown(m_input, 2, 5), "SCORE");
}

TEST_F(RtdTransports, ReadAFileWheneverItChanges) {
    const char* const path = "C:\\Scores.txt";
    Start({.sourceType = InputSettings::File, .source = path, .size = 150});
    Sleep(3000);  // it is missing for a while
    ASSERT_EQ(platform::WriteWhole(path, std::string(130, 'A')), 0u);
    Sleep(1);
    EXPECT_EQ(Shown(m_input, 0, 131), std::string(130, 'A') + ' ');
    EXPECT_EQ(Captured(m_input, 129, 2), "A ");
    EXPECT_EQ(m_input.GetChangeCount(), 1u);

    platform::File file;
    ASSERT_EQ(file.Open(path, platform::Access::ReadWrite, platform::Share::ReadWrite), 0u);
    ASSERT_EQ(file.Write("12:30", 5), 0u);
    Sleep(1);
    EXPECT_EQ(Shown(m_input, 0, 6), "12:30A");
    platform::FileInfo info;
    ASSERT_EQ(platform::GetInfo(path, info), 0u);
    ASSERT_EQ(file.Seek(0), 0u);
    ASSERT_EQ(file.Write("12:31", 5), 0u);
    ASSERT_EQ(platform::SetWriteTime(path, info.writeTime), 0u);
    Sleep(120'000);
    EXPECT_EQ(Shown(m_input, 0, 6), "12:31A");
    EXPECT_EQ(m_input.GetChangeCount(), 3u);
}

// As on a share that tells of no change, and whose times are whole seconds.
TEST_F(RtdTransports, ReadAFileAgainThatHasTheSameSizeAndTime) {
    Start({.sourceType = InputSettings::File, .source = "C:\\Share\\Scores.txt", .size = 40});
    ASSERT_EQ(platform::MakeFolder("C:\\Share"), 0u);
    for (const char* text : {"12:30", "12:31"}) {
        ASSERT_EQ(platform::WriteWhole("C:\\Share\\Scores.txt", text), 0u);
        ASSERT_EQ(platform::SetWriteTime("C:\\Share\\Scores.txt", platform::kTicksPerSecond), 0u);
        Sleep(2000);
        EXPECT_EQ(Shown(m_input, 0, 5), text);
    }
}

TEST_F(RtdTransports, ReadAFileWhoseFolderWasReplaced) {
    const std::filesystem::path folder = *platform::NativePath("C:\\Scores");
    std::filesystem::create_directory(folder);
    Start({.sourceType = InputSettings::File, .source = "C:\\Scores\\Scores.txt", .size = 40});
    for (const char* text : {"12:30", "12:31", "12:32"}) {
        ASSERT_EQ(platform::WriteWhole("C:\\Scores\\Scores.txt", text), 0u);
        Sleep(6000);
        EXPECT_EQ(Shown(m_input, 0, 5), text);
        std::filesystem::remove_all(folder);
        std::filesystem::create_directory(folder);
    }
}

TEST_F(RtdTransports, ShowTheLettersOfAFileWhateverProgramWroteThem) {
    Start({.sourceType = InputSettings::File, .source = "C:\\Weather.txt", .size = 40});
    for (const char* text : {"21 \u00B0", "21 \xB0"}) {
        ASSERT_EQ(platform::WriteWhole("C:\\Weather.txt", text), 0u);
        Sleep(5000);
        EXPECT_EQ(Shown(m_input, 0, 5), "21 \xB0 ");
    }
}

TEST_F(RtdTransports, BlankWhatAShorterFileLeaves) {
    const char* const path = "C:\\Sign.txt";
    const auto write = [&](const char* text) {
        platform::File file;
        ASSERT_EQ(file.Open(path, platform::Access::ReadWrite, platform::Share::ReadWrite,
                            platform::Disposition::CreateAlways),
                  0u);
        Sleep(500);  // and some time later
        ASSERT_EQ(file.Write(text, std::strlen(text)), 0u);
    };
    Start({.sourceType = InputSettings::File, .source = path, .size = 40});
    write("CLOSED TODAY");
    Sleep(1);
    write("OPEN");
    EXPECT_EQ(Shown(m_input, 0, 12), "CLOSED TODAY");
    Sleep(1);
    EXPECT_EQ(Shown(m_input, 0, 12), "OPEN        ");
    write("");
    EXPECT_EQ(Shown(m_input, 0, 4), "OPEN");
    Sleep(501);
    EXPECT_EQ(Shown(m_input, 0, 4), "    ");
}

TEST_F(RtdTransports, TellWhatDoesNotOpen) {
    platform::SetEventTexts("LxSign", {});
    Start({.sourceType = InputSettings::Serial, .source = "COM7", .size = 64});
    EXPECT_TRUE(m_input.SetDisplayData(0, "by a call"));
    Start({.sourceType = InputSettings::Pipe, .source = "", .size = 64});
    Start({.sourceType = InputSettings::File, .source = "C:\\Missing\\Scores.txt", .size = 64});
    Sleep(3000);
    ASSERT_EQ(platform::MakeFolder("C:\\Closed.txt"), 0u);
    Start({.sourceType = InputSettings::File, .source = "C:\\Closed.txt", .size = 64});
    Sleep(3000);
    const std::string events = Events();
    for (const char* event : {"C0001002\tCOM7", "C0001005\t", "C0001004\tC:\\Missing",
                              "Closed.txt\" for RTD Input3 cannot be read yet. Access is denied."})
        EXPECT_NE(events.find(event), events.npos) << event << events;
    EXPECT_EQ(m_service.startErrors, 2u);
}

TEST(LayOutLines, GivesEachLineItsPlace) {
    const std::string text = "AB\tC\r\nLONGER THAN TEN\nX";
    EXPECT_EQ(LayOutLines(text, 10, 4, 100), "AB  C     LONGER THAX         ");
    EXPECT_EQ(LayOutLines(text, 10, 0, 12), "ABC       LO");
    EXPECT_EQ(LayOutLines("A\n", 3, 8, 100), "A     ");
    EXPECT_EQ(LayOutLines("\t\tA", 10, 8, 100), std::string(10, ' '));
    EXPECT_EQ(LayOutLines("A\nB", UINT32_MAX, 8, 5), "A    ");
    EXPECT_EQ(LayOutLines("A", 0, 8, 100).size(), 80u);
}

}  // namespace

}  // namespace signservice
