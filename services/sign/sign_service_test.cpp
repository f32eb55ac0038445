/*
 * Runs the real service program and talks to it through the client library, as consoles do. The
 * fixture prepares a computer with its settings, then Start launches the program and connects.
 * Further clients run as processes of their own, so that they can be killed in the middle of their
 * work. Since the service answers in its own time, the tests poll for a state up to a limit.
 */
#include "services/sign/sign_service.h"

#include <fstream>

#include <gmock/gmock.h>
#include <unistd.h>

#include "libs/signclient/signclient.h"
#include "platform/base/root.h"
#include "platform/link/machines.h"
#include "platform/service/event_log.h"
#include "platform/testing/other_process.h"
#include "platform/testing/test_address.h"
#include "services/sign/card/program_testing.h"
#include "services/sign/sign_testing.h"

namespace signservice {

namespace {

using namespace signclient;
using testing::ElementsAre;

// The settings have to be written before Start where the service reads them only while it starts.
// Disconnecting at the end keeps one test's connection from reaching into the next.
class SignServiceTest : public testing::Test {
protected:
    SignServiceTest() { SuiteKey("").SetNumber("DebugLevel", 6); }
    ~SignServiceTest() override { lxssDisconnectSign(); }

    void Start(const std::vector<std::string>& options = {}) {
        m_program.Start(options);
        ASSERT_EQ(lxssConnectSign("."), 0u);
    }
    static std::string Signs() {
        OutBytes signs(2000);
        lxssListSigns(signs);
        return std::string(signs.Text());
    }
    // The last one, if it does not come to what is expected.
    static std::string AwaitStatus(const char* sign, std::string_view expected) {
        // Looks up to 3000 times, 10 ms apart, so for about 30 seconds. It gives up at once when
        // the call fails. The last text is returned in either case, so that a failed comparison
        // shows what the sign really told.
        OutBytes text(100);
        for (int i = 0; i < 3000 && lxssGetStatus(sign, text) == 0 && text.Text() != expected; ++i) platform::Sleep(10);
        return std::string(text.Text());
    }
    // The entries of the log, each by its text, but for the threads of signs: these start and end side by side. Some
    // computers have a sound card.
    static std::vector<std::string> Events() {
        // An entry's text is what follows the last tab of its line.
        std::vector<std::string> events;
        std::ifstream log(platform::EventLogFile());
        for (std::string line; std::getline(log, line);)
            if (line.find(" thread for sign ") == line.npos && line.find("sound card") == line.npos)
                events.push_back(line.substr(line.rfind('\t') + 1));
        return events;
    }

    SignComputer m_computer;
    SignServiceProgram m_program;
};

TEST_F(SignServiceTest, RunsEverySignAndEndsInOrder) {
    for (const char* name : {"Main", "North", "South"}) m_computer.SetSign(name);
    SuiteKey("Signs\\North").SetNumber("Preview", 1);
    SaveSequence("C:\\Intro.SQX", m_computer.ConfigOf("Main"), 1);
    Start();
    // The preview comes after all signs, not next to its own.
    EXPECT_EQ(Signs(), "Main\nNorth\nSouth\n_PREVIEW_North");

    // Names of signs are found whatever their case: Main is called main here and South is called
    // SOUTH below.
    EXPECT_EQ(lxssPlaySequence("main", "C:\\Intro.SQX", LX_PLAY_SEL_FRAME, 1), 0u);
    EXPECT_EQ(lxssSetDimming("South", LX_DIM_MANUAL_LEVEL, 128), 0u);
    EXPECT_EQ(AwaitStatus("Main", "\tC:\\Intro.SQX\t1\t3\t1\t0"), "\tC:\\Intro.SQX\t1\t3\t1\t0");
    OutBytes text(100);
    EXPECT_EQ(lxssGetConfig("SOUTH", text), 0u);
    // The 128 near the end is the level set above; the 0 after it is the offset.
    EXPECT_THAT(std::string(text.Text()), testing::MatchesRegex("16\t80\t0\t3\t\t5\t[0-9]+\t128\t0"));

    EXPECT_EQ(m_program.Run("-debug"), 0);  // a second one leaves
    EXPECT_EQ(lxssPing(), 0u);
    m_program.Stop();
    EXPECT_EQ(lxssPing(), platform::kRpcServerUnavailable);
    EXPECT_THAT(Events(), ElementsAre("The sign service is starting.", "The RPC thread is starting.",
                                      "The sign service is started.", "The sign service is stopping.",
                                      "The RPC thread is being requested to stop.", "The sign service is stopped."));
}

// Its computer loses power while an operator asks for one thing after another.
TEST_F(SignServiceTest, ComesBackToWhatItsSettingsTell) {
    m_computer.SetSign("Main");
    auto settings = SuiteKey("Signs\\Main");
    settings.SetNumber("Power_Fail_State", 1);
    settings.SetText("Default_Seq", "C:\\C.SQX");
    for (const char* path : {"C:\\A.SQX", "C:\\B.SQX", "C:\\C.SQX"}) {
        SaveSequence(path, m_computer.ConfigOf("Main"), 1,
                     [](int, CLxGphFrame& frame) { frame.GphHdr()->holdTime = 120 * 60; });
    }
    // Each round starts the service on the settings that the killed one has left, and those decide
    // what has to be on show. The first round finds no noted sequence at all.
    for (int round = 0; round < 6; ++round) {
        // The process turns into the service by execl, so that Kill hits the service itself. It
        // returns 1 only if that fails.
        platform::OtherProcess service([program = SignServiceProgram::Path()] {
            return std::freopen("/dev/null", "w", stdout) ? execl(program.c_str(), "LXSS", "-debug", nullptr) : 1;
        });
        while (lxssConnectSign(".") != 0) platform::Sleep(1);
        const auto sequence = settings.GetText("Power_Fail_Sequence");
        const char* expected = !sequence                  ? "\t\t0\t6\t0\t0"
                               : *sequence == ""          ? "\tC:\\C.SQX\t1\t1\t0\t0"
                               : *sequence == "C:\\A.SQX" ? "\tC:\\A.SQX\t1\t1\t0\t0"
                                                          : "\tC:\\B.SQX\t1\t4\t7\t0";
        EXPECT_EQ(AwaitStatus("Main", expected), expected);
        platform::OtherProcess client([round]() -> int {
            lxssConnectSign(".");
            for (int i = 0;; ++i) {
                lxssPlaySequence("Main", "C:\\A.SQX", LX_PLAY_CONTINUOUS, 0);
                // The service is killed while the client keeps asking. Since this comes in turn
                // number round, right after A.SQX was asked for, a later round kills it after more
                // requests.
                if (i == round) platform::OtherProcess::LetGoOn();
                lxssPlaySequence("Main", "C:\\B.SQX", LX_PLAY_NUM_TIMES, 7);
                lxssStopSequence("Main");
                // This round rests after its first stop and never gets to turn 2, so the kill
                // meets a service whose last order was a stop.
                if (round == 2) platform::OtherProcess::Rest();
            }
        });
        service.Kill();
    }
}

// What an operator prepares ends with the console, however that ends; what is on show by then stays.
TEST_F(SignServiceTest, GoesOnWithLiveDataWhenTheProgramThatPreviewsIsGone) {
    m_computer.SetSign("Main");
    CLxRegistry::SetInputParams(1, {.size = 32});
    Start();
    // Reads exactly the six characters of "Home 0" or "Home 1".
    const auto shown = [] {
        OutBytes text(6);
        lxssGetRealTimeDataEx(0, text, 0, 0);
        return std::string(text.All());
    };
    // In the first case the console only previews, and the display has to catch up with "Home 1"
    // once it is gone. In the second it has put its capture on display, and "Home 0" has to stay.
    for (const bool isStatic : {false, true}) {
        lxssSetRealTimeDataEx(0, "Home 0", 0, 0);
        platform::OtherProcess console([isStatic] {
            lxssConnectSign(".");
            if (lxssSetRTDPreviewMode(0, 1) || (isStatic && lxssCopyRTDCaptureToDisplay(0, 0))) return 1;
            platform::OtherProcess::Rest();
        });
        lxssSetRealTimeDataEx(0, "Home 1", 0, 0);
        // Longer than the second between two looks for ended programs, so a service that took the
        // living console for dead would show it here.
        platform::Sleep(1500);
        if (!isStatic) {
            EXPECT_NE(lxssCopyRTDCaptureToDisplay(0, 0), 0u) << "nobody shows what another one tries";
        }
        EXPECT_EQ(shown(), "Home 0");
        console.Kill();
        // A change may take up to 30 seconds. Where nothing may change, 1.5 seconds are enough for
        // a look by the service to pass.
        for (int i = 0; i < (isStatic ? 150 : 3000) && shown() != "Home 1"; ++i) platform::Sleep(10);
        EXPECT_EQ(shown(), isStatic ? "Home 0" : "Home 1");
        lxssSetRTDPreviewMode(0, 0);
    }
}

// What a program at another computer tries ends with it, though others there go on.
TEST_F(SignServiceTest, IsAsBrightAsBeforeWhenAProgramElsewhereThatTriesItIsGone) {
    const std::string host = platform::TestAddress(1);
    SuiteKey("Network").SetText("Address", host);
    // North is this same computer under its test address, so the calls take the way of calls from
    // elsewhere.
    platform::SetAddressOfMachine("North", host);
    std::ofstream(platform::RootFolder() / platform::kCallKeyFile) << std::string(64, '5');
    m_computer.SetSign("Main");
    Start();
    // The text of the configuration ends with level and offset.
    const auto hasLevel = [](const char* level) {
        OutBytes text(100);
        return lxssGetConfig("Main", text) == 0 && text.Text().ends_with(level);
    };
    ASSERT_EQ(lxssConnectSign("North"), 0u);
    // Set without holding the sign, so it is stored. It is the level that has to come back.
    EXPECT_EQ(lxssSetDimming("Main", LX_DIM_MANUAL_LEVEL, 100), 0u);
    platform::OtherProcess program([] {
        Long wasHeld = 0;
        // Holding the sign makes the 250 a trial: it shows at once but isn't stored.
        if (lxssConnectSign("North") || lxssHoldSign("Main", 1, wasHeld)) return 1;
        if (lxssSetDimming("Main", LX_DIM_MANUAL_LEVEL, 250)) return 1;
        platform::OtherProcess::Rest();
    });
    EXPECT_TRUE(hasLevel("\t250\t0"));
    program.Kill();
    // The test itself stays connected to North meanwhile, so the service has to tell the ended
    // program from one that goes on.
    for (int i = 0; i < 1000 && !hasLevel("\t100\t0"); ++i) platform::Sleep(10);
    EXPECT_TRUE(hasLevel("\t100\t0"));
}

// Several operators ask at once. What its settings hold is what it was asked for last.
TEST_F(SignServiceTest, ShowsWhatItWasAskedForLast) {
    m_computer.SetSign("Main");
    auto settings = SuiteKey("Signs\\Main");
    settings.SetNumber("Power_Fail_State", 1);
    for (const char* path : {"C:\\A.SQX", "C:\\B.SQX"}) SaveSequence(path, m_computer.ConfigOf("Main"), 1);
    Start();
    for (int round = 0; round < 20; ++round) {
        const auto ask = [round](int client) {
            lxssConnectSign(".");
            // Both clients are let loose before their first request, so that their calls mix.
            platform::OtherProcess::LetGoOn();
            for (int i = 0; i < 50; ++i) {
                // Client 1 moves on by 4 each time and goes through all five values. Client 2
                // moves by 5 and so repeats one request throughout a round, the one given by round
                // % 5.
                const int what = (i * (client + 3) + round) % 5;
                const platform::Error error =
                    what == 0 ? lxssBlankSign("Main")
                    : what == 1
                        ? lxssEndSchedule("Main")
                        : lxssPlaySequence("Main", what == 2 ? "C:\\A.SQX" : "C:\\B.SQX", LX_PLAY_CONTINUOUS, 0);
                if (error) return 1;
            }
            return 0;
        };
        platform::OtherProcess first([&] { return ask(1); }), second([&] { return ask(2); });
        EXPECT_EQ(first.Result(), 0);
        EXPECT_EQ(second.Result(), 0);
        const std::string sequence = settings.GetText("Power_Fail_Sequence").value_or("");
        // Which client came last is open. The test only demands that what is on show agrees with
        // what the settings hold.
        const std::string expected = sequence.empty() ? "\t\t0\t6\t0\t0" : "\t" + sequence + "\t1\t1\t0\t0";
        ASSERT_EQ(AwaitStatus("Main", expected), expected) << round;
    }
}

TEST_F(SignServiceTest, ClientsMayDieInTheirCallsAndCallUntilItEnds) {
    m_computer.SetSign("Main", {.rows = 64, .columns = 512, .color = LX_RGB16M});
    Start();
    // Calls without end until one fails. Only the two errors of a server that has gone count as a
    // good end; another one gives 1.
    const auto callUntilItFails = [] {
        lxssConnectSign(".");
        platform::Error error = 0;
        for (OutBytes bulbs(200'000); error == 0; platform::OtherProcess::LetGoOn()) error = lxssGetBulb("Main", bulbs);
        return error == platform::kRpcCallFailed || error == platform::kRpcServerUnavailable ? 0 : 1;
    };
    // Each is killed while it is calling, and the service has to survive all 20.
    for (int i = 0; i < 20; ++i) platform::OtherProcess(callUntilItFails).Kill();
    platform::OtherProcess client(callUntilItFails);
    EXPECT_EQ(lxssPing(), 0u);
    // Stops the service under a client that is still calling, which must get an error and not
    // hang.
    m_program.Stop();
    EXPECT_EQ(client.Result(), 0);
}

TEST_F(SignServiceTest, DeletesTheTemporaryFilesOfKilledPrograms) {
    std::string left, held;
    ASSERT_TRUE(CLxRiffFile::GetTmpLxFile(left) && CLxRiffFile::GetTmpLxFile(held));
    platform::File file;
    // Held open without sharing, as by a running program, so the service can't delete it. The
    // other file has no holder.
    ASSERT_EQ(file.Open(held, platform::Access::ReadWrite, platform::Share::None), 0u);
    Start();
    // The stop cuts short the wait that comes before the deletion, so the test needn't sit through
    // it.
    m_program.Stop();
    EXPECT_THAT(CLxRiffFile::FindTmpLxFiles(), ElementsAre(held));
}

TEST_F(SignServiceTest, HasPlaceFor24SignsPreviewsIncluded) {
    for (int i = 0; i < 23; ++i) SuiteKey("Signs\\Sign" + std::to_string(10 + i)).SetNumber("Preview", 1);
    // The 23 signs take 23 of the 24 places, though only the first is started, so a single preview
    // fits. If signs that aren't started took no place, previews of Sign11 and others would be
    // listed as well.
    Start({"/one_sign"});
    EXPECT_EQ(Signs(), "Sign10\n_PREVIEW_Sign10");
}

}  // namespace

}  // namespace signservice
