#include "apps/rtdtest/test_sender.h"

#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <sys/socket.h>

#include "libs/signclient/signclient.h"
#include "platform/files/path.h"
#include "platform/link/call_server.h"
#include "platform/link/datagram.h"
#include "platform/link/pipe.h"
#include "platform/testing/virtual_line.h"
#include "services/sign/data/rtd_testing.h"
#include "services/sign/schedule/schedule_testing.h"
#include "services/sign/sign_calls.h"
#include "services/sign/sign_testing.h"

namespace rtdtest {

namespace {

using platform::Format;

constexpr uint32_t kHere = 0x7F000001;

// Between two programs that each have a serial port.
class Cable {
public:
    Cable(std::string_view one, std::string_view other) : m_one(one), m_other(other) {}
    ~Cable() { m_end.Set(); }

private:
    void Carry(platform::VirtualLine& from, platform::VirtualLine& to) {
        for (std::string some; !(some = from.ReceiveSome(m_end)).empty();) to.Send(some);
    }

    platform::VirtualLine m_one, m_other;
    platform::Event m_end;
    platform::Thread m_there{"there", [this] { Carry(m_one, m_other); }};
    platform::Thread m_back{"back", [this] { Carry(m_other, m_one); }};
};

// A single reply that tells of success, perhaps behind the address of who sent it.
bool IsDone(const std::string& reply) {
    const size_t start = reply.find('\x16');
    return start < reply.size() && reply.substr(start) == BuildRtdReply(kRtdDone, reply[start + 1] - '0');
}

// A sign service with a sign, all that messages can name, and an input.
class Senders : public testing::Test {
protected:
    Senders() {
        m_computer.SetSign("Main");
        signservice::SuiteKey("Signs\\Main").SetNumber("Sign_Number", 1);
        m_sign = &m_computer.StartSign("Main");
        const std::string sequence = m_sign->BuildSignPath("C:\\ORVID", "Default", "Intro", "SQX");
        const std::string library(platform::FolderOf(sequence));
        for (std::string_view folder :
             {std::string_view("C:\\ORVID"), platform::FolderOf(library), std::string_view(library)})
            platform::MakeFolder(folder);
        signservice::SaveSequence(sequence, m_sign->Config(), 3);
        signservice::SaveSequence(platform::Join(library, "Frames.SQX"), m_sign->Config(), 3);
        EXPECT_EQ(SaveSchedule(platform::Join(library, "Week.SDX"), signservice::Rows({"SQX Intro.SQX 0:00 23:59"})),
                  0u);
        m_computer.Service().dataPath = "C:\\ORVID";
        m_computer.Resume();

        m_values.file.name = "Intro";
        m_values.from.name = m_values.to.name = "Frames";  // which does not play
        m_values.frame = 2;
        m_values.dimmedSign = 1;
        m_values.playMode = 2;  // frames can be selected from then on
        m_values.count = 1;
        m_values.ranges[0] = {0, 5};
        m_settings.text = "12\tAB\v";
    }
    ~Senders() override { Input().Stop(); }

    signservice::CRtdInput& Input() { return m_computer.Service().inputs[0]; }
    void Listen(InputSettings settings) {
        settings.size = 1000;
        if (m_settings.isEnhanced) settings.protocol = InputSettings::Framed;
        CLxRegistry::SetInputParams(1, settings);
        ASSERT_TRUE(signservice::StartInput(m_computer.Service(), 1));
    }

    void Connect() {
        m_sender = std::make_unique<RtdSender>(m_settings, [this](RtdSender::Line line, const std::string& text) {
            platform::Guard guard(m_lock);
            m_lines.emplace_back(line, text);
        });
    }
    // What the list shows for it, in a line of that kind.
    std::string Send(uint32_t type, RtdSender::Line kind, int milliseconds = 5000) {
        m_sender->Send({type, m_settings, m_values});
        const int64_t until = platform::Ticks() + milliseconds * platform::kTicksPerMillisecond;
        for (; platform::Ticks() < until; platform::Sleep(1)) {
            platform::Guard guard(m_lock);
            const auto line = std::ranges::find(m_lines, kind, &std::pair<RtdSender::Line, std::string>::first);
            if (line == m_lines.end()) continue;
            const std::string text = line->second;
            m_lines.clear();
            return text;
        }
        return "nothing";
    }

    signservice::SignComputer m_computer;
    signservice::CSign* m_sign;
    TestSettings m_settings;
    CommandValues m_values;
    platform::Lock m_lock;
    std::vector<std::pair<RtdSender::Line, std::string>> m_lines;
    std::unique_ptr<RtdSender> m_sender;
};

TEST_F(Senders, HaveEveryRequestAnsweredByEveryWay) {
    m_settings.isEnhanced = 1;
    const Cable cable("COM1", "COM2");
    platform::DatagramSocket free;
    ASSERT_EQ(free.Open(0), 0u);
    const std::string port = std::to_string(free.Port());
    free.Close();
    const struct {
        int32_t type;
        std::string source;
        InputSettings input;
    } ways[] = {
        {kComPort, "COM1", {.sourceType = InputSettings::Serial, .source = "COM2"}},
        {kNamedPipe, "LXRTD1", {.sourceType = InputSettings::Pipe, .source = "LXRTD1"}},
        {kIpxSocket, port, {.sourceType = InputSettings::Ipx, .source = port}},
        {kIpSocket, port, {.sourceType = InputSettings::Udp, .source = port}},
    };
    for (const auto& way : ways) {
        Listen(way.input);
        m_settings.sourceType = way.type;
        m_settings.source = way.source;
        m_settings.address = kHere;
        Connect();
        // It has to listen first, and says then that it does.
        for (int tries = 0; tries < 10; ++tries)
            if (IsDone(Send(kRtdBlankSign, RtdSender::Reply, 1000))) break;
        for (uint32_t type : {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 101, 803, 804}) {
            m_values.file.name = type == kRtdRunSchedule || type == kRtdRunScheduleLong ? "Week" : "Intro";
            const std::string reply = Send(type, RtdSender::Reply);
            EXPECT_TRUE(IsDone(reply)) << "type " << type << " by way " << way.type << ": " << reply;
        }
        EXPECT_EQ(signservice::Shown(Input(), 77, 3), " AB") << "of the fields";
        m_sender.reset();
        Input().Stop();
    }
}

TEST_F(Senders, WriteLiveDataIntoAFile) {
    ASSERT_EQ(platform::WriteWhole("C:\\File.rtd", "Score: 00 Time: 00"), 0u);
    m_settings.sourceType = kFile;
    m_settings.source = "C:\\File.rtd";
    m_settings.offset = 7;
    m_settings.text = "42";
    Connect();
    EXPECT_EQ(Send(kRtdWriteData, RtdSender::Sent), "42");
    std::string content;
    ASSERT_EQ(platform::ReadWhole("C:\\File.rtd", content), 0u);
    EXPECT_EQ(content, "Score: 42 Time: 00");
}

TEST_F(Senders, CallTheServiceItself) {
    platform::CallServer calls(signclient::kSignService);
    signservice::AnswerSignCalls(calls, m_computer.Service());
    ASSERT_EQ(calls.Start(), 0u);
    Listen({});
    m_settings.sourceType = kApi;
    m_settings.source = ".";
    m_settings.sign = "Main";
    Connect();
    ASSERT_TRUE(m_sign->PlaySequence(m_sign->BuildSignPath("C:\\ORVID", "Default", "Intro", "SQX"), LX_PLAY_SEL_FRAME,
                                     1, signservice::Store::No));
    const std::pair<uint32_t, const char*> cases[] = {
        {kRtdSelectFrame, "Sign=Main Frame=2"},
        {kRtdDimSign, "Sign=Main Dimming=1"},
        {kRtdBlankSign, "Blank Sign=Main"},
        {kRtdEndSchedule, "End Schedule Sign=Main"},
        {kRtdWriteData, "12\tAB\v"},
        {kRtdBlankRanges, "Blank RTD buffers"},
        {kRtdWriteFields, "12\tAB\v"},
    };
    m_settings.rightSeparator = "\v";
    for (const auto& [type, line] : cases) EXPECT_EQ(Send(type, RtdSender::Sent), line);
    m_settings.sign = "None";
    EXPECT_EQ(Send(kRtdBlankSign, RtdSender::Sent), "Blank Sign=None   Error 87");
    m_sender.reset();
}

TEST_F(Senders, SendThoughAnotherProgramHasThePortForItself) {
    platform::DatagramSocket receiver;
    ASSERT_EQ(receiver.Open(0, kHere), 0u);
    const int other = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    const sockaddr_in place{.sin_family = AF_INET,
                            .sin_port = htons(receiver.Port()),
                            .sin_addr = {htonl(platform::kBroadcast)},
                            .sin_zero = {}};
    ASSERT_EQ(bind(other, reinterpret_cast<const sockaddr*>(&place), sizeof place), 0);
    m_settings.sourceType = kIpSocket;
    m_settings.address = kHere;
    m_settings.source = std::to_string(receiver.Port());
    Connect();
    EXPECT_NE(Send(kRtdWriteData, RtdSender::Sent, 1000), "nothing");

    char bytes[100];
    size_t got = 0;
    platform::DatagramAddress from;
    ASSERT_EQ(receiver.Receive(bytes, sizeof bytes, got, from, nullptr, 1000), 0u);
    ASSERT_EQ(receiver.Send("Done", 4, from), 0u);
    EXPECT_NE(Send(kRtdWriteData, RtdSender::Received, 1000), "nothing");
    close(other);
}

TEST_F(Senders, EndAtOnceWhileOthersHaveThePipe) {
    platform::PipeServer server;
    ASSERT_EQ(server.Create("\\\\.\\pipe\\Scores", platform::PipeKind::Byte, 1), 0u);
    platform::Pipe other;
    ASSERT_EQ(other.Open("\\\\.\\pipe\\Scores"), 0u);
    m_settings.sourceType = kNamedPipe;
    m_settings.source = "Scores";
    Connect();
    platform::Sleep(200);
    const int64_t start = platform::Ticks();
    m_sender.reset();
    EXPECT_LT(platform::Ticks() - start, platform::kTicksPerSecond);
}

}  // namespace

}  // namespace rtdtest
