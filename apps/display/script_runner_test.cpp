/*
 * Checks how CLxScripting carries out script files, against a call server that plays the sign
 * service. A test writes lines to a file and starts it; the runner's calls reach the answers set
 * up in the fixture, which note them in `told` and `previewed` for the test to compare. Tests
 * steer the service through `canPreview` and `countData`, and react to the runner's events through
 * `act`. Starting the same object again shows what it remembers from one start to the next. The
 * last tests build stats requests directly, without script or server.
 */
#include "apps/display/script_runner.h"

#include <set>

#include <gmock/gmock.h>

#include "libs/equipment/rtd_protocol.h"
#include "libs/signclient/signclient.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/link/call_server.h"
#include "platform/testing/test_root.h"
#include "platform/window/loop.h"
#include "platform/window/testing/window_testing.h"

namespace display {
namespace {

using namespace platform;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr char kScript[] = "C:\\Opening.SCX";

// Time goes by itself, so scripts of minutes run at once. What the sign service was told stands in `told`, with the
// seconds since the start.
class Scripts : public testing::Test {
protected:
    Scripts() {
        using namespace signclient;
        server.Answer(lxssPing, [] {});
        // A local of this constructor, so the answers below take it by copy; a reference would
        // dangle once the constructor returns.
        const auto tell = [this](const std::string& what) { told.push_back(Format("%g ", Seconds()) + what); };
        server.Answer(lxssBlankSign, [=](Text sign) {
            tell("blank " + std::string(sign));
            return sign != "Gone";
        });
        server.Answer(lxssSelectFrame, [=](Text, Long frame) { tell("frame " + std::to_string(frame)); });
        server.Answer(lxssPlaySequence, [=](Text, Text file, Long, Long) { tell("play " + std::string(file)); });
        // While `canPreview` is off the call fails and `previewed` stays as it was, so tests can
        // see that a port is still in preview.
        server.Answer(lxssSetRTDPreviewMode, [this](Long port, Long on) {
            if (canPreview) previewed.erase(port);
            if (on && canPreview) previewed.insert(port);
            return canPreview;
        });
        server.Answer(lxssGetRTDChangeFlag, [this](Long, Long& changes) { changes = countData(Seconds()); });
        server.Answer(lxssSendRealTimeDataPort, [this](Long port, Bytes data) {
            told.push_back(std::to_string(port) + ": " + std::string(data));
            wasSentInPreview = previewed.contains(port);
        });
        server.Answer(lxssCopyRTDCaptureToDisplay, [=, this](Long, Long leaves) {
            tell(leaves ? "live" : "static");
            return canPreview;
        });
        EXPECT_EQ(server.Start(), 0u);
    }
    ~Scripts() override {
        // The runner ends before FinishWork, and both come while the server, the clock and the
        // notes still exist.
        script.reset();
        FinishWork();
    }

    double Seconds() const { return static_cast<double>((Ticks() - started) / kTicksPerMillisecond) / 1000; }
    void Run(std::string_view text, int milliseconds = 60'000) {
        EXPECT_EQ(WriteWhole(kScript, text), 0u);
        Start(milliseconds);
    }
    // `told` and the time begin anew, while `events` and `previewed` go on from earlier starts.
    // `goesLive` stays empty for a plain start; after a preview, true takes it live and false lets
    // it stay static.
    void Start(int milliseconds = 60'000, bool isPreview = false, std::optional<bool> goesLive = {}) {
        told.clear();
        started = Ticks();
        script->StartScript(kScript, isPreview, goesLive);
        RunWindows(milliseconds);
    }
    // "+" for a line that was done, "-" for one that failed, "." for the others.
    std::string States() const {
        std::string states;
        // The state is the index: 0 gives ".", 1 gives "+" and 2 gives "-".
        for (const ScriptLine& line : script->Lines()) states += ".+-"[line.state];
        return states;
    }

    TestRoot root;
    DrivenClock clock;
    int64_t started = 0;
    std::vector<std::string> told;
    bool canPreview = true, wasSentInPreview = false;
    std::set<int> previewed;  // ports
    std::function<int(double)> countData = [](double seconds) { return static_cast<int>(seconds / 5); };
    CallServer server{signclient::kSignService};
    std::vector<ScriptEvent> events;
    std::function<void(ScriptEvent)> act = [](ScriptEvent) {};
    // Declared last, since its handler uses `events` and `act`, which have to exist before it and
    // outlive it.
    std::optional<CLxScripting> script{std::in_place, [this](ScriptEvent event, int) {
                                           events.push_back(event);
                                           act(event);
                                       }};
};

TEST_F(Scripts, RunLineByLine) {
    Run("BlankSign Local Main\r\n\r\nWait 2000\r\nBlankSign Local Gone\r\nSing Local Main\r\nPlaySequence Local Main "
        "C:\\a.SQX F 5\r\nSelectFrame Local Main N\r\n");
    // The wait of 2000 ms holds up what follows, a failed line does not. "Sing" is no command and
    // reaches no call. F 5 leaves the count at frame 5, so N asks for 6.
    EXPECT_THAT(told, ElementsAre("0 blank Main", "2 blank Gone", "2 play C:\\a.SQX", "2 frame 6"));
    EXPECT_EQ(States(), "+.+--++");
    EXPECT_EQ(script->Lines()[3].failure, "Could not blank sign");
    EXPECT_FALSE(script->IsRunning());
    EXPECT_EQ(events.front(), ScriptEvent::Loaded);
    EXPECT_EQ(events.back(), ScriptEvent::Ended);
}

TEST_F(Scripts, CountFramesFromAPlayThatIsRefused) {
    // The service hears nothing of the play with X, yet its 5 counts: N comes to 6.
    Run("PlaySequence Local Main C:\\a.SQX X 5\r\nSelectFrame Local Main N\r\n");
    EXPECT_THAT(told, ElementsAre("0 frame 6"));
}

// Each cell of a page has a script of its own.
TEST_F(Scripts, GoOnFromTheFrameOfTheLastOne) {
    std::vector<std::string> frames;
    for (const char* frame : {"7", "N", "N", "P"}) {
        Run(std::string("SelectFrame Local Main ") + frame);
        frames.push_back(told.at(0));
    }
    EXPECT_THAT(frames, ElementsAre("0 frame 7", "0 frame 8", "0 frame 9", "0 frame 8"));
}

TEST_F(Scripts, WaitForTheOperatorAndStop) {
    act = [this](ScriptEvent event) {
        if (event == ScriptEvent::Paused) told.push_back("paused");
    };
    Run("Pause\nBlankSign Local Main\nWait -1\nBlankSign Local Main\nWait 5000\nBlankSign Local Main\n");
    EXPECT_THAT(told, ElementsAre("paused"));
    script->Resume();
    RunWindows(1000);
    // `Wait -1` holds like `Pause` but raises no Paused event, or a second "paused" would stand
    // here.
    EXPECT_THAT(told, ElementsAre("paused", "60 blank Main"));
    script->Resume();
    RunWindows(1000);
    // The second Resume, at 61 seconds, lets a blank through and begins the wait of 5000 ms, which
    // would end at 66. Stopped at 62, the wait counts as done and the last line is not reached.
    script->Stop();
    RunWindows(60'000);
    EXPECT_EQ(told.size(), 3u);
    EXPECT_EQ(States(), "+++++.");
    script->Resume();
    RunWindows(1000);
    EXPECT_EQ(told.size(), 3u) << "a script that has ended stays so";
}

TEST_F(Scripts, DoNotWaitForDataThatNobodySends) {
    // No interface is set. The count would first change at 5 seconds, so 0.1 shows that the runner
    // did not wait for it.
    Run("WaitForRTD\nBlankSign Local Main");
    EXPECT_THAT(told, ElementsAre("0.1 blank Main"));
}

TEST_F(Scripts, WaitForDataAcrossARestartOfTheService) {
    // The fall from 7 to 0 must not pass for new data. The 1 at 9 seconds does, although it is
    // less than 7, so the runner has to compare with the fallen count and not with the first one.
    countData = [](double seconds) { return seconds < 3 ? 7 : seconds < 9 ? 0 : 1; };
    script->SetInterface({"Local", "Stats", 3, 801});
    Run("WaitForRTD\nBlankSign Local Main");
    EXPECT_THAT(told, ElementsAre("9 blank Main"));
}

TEST_F(Scripts, DoNotWaitForDataThatWasPreviewed) {
    countData = [](double) { return 7; };
    script->SetInterface({"Local", "Stats", 3, 801});
    EXPECT_EQ(WriteWhole(kScript, "WaitForRTD\nBlankSign Local Main"), 0u);
    Start(1000, false, true);
    EXPECT_THAT(told, ElementsAre("0 live", "0.1 blank Main"));
}

TEST_F(Scripts, IncludeOthers) {
    WriteWhole("C:\\b.SCX", "BlankSign Local B\nIncludeScript C:\\c.SCX\nIncludeScript C:\\c.SCX");
    WriteWhole("C:\\c.SCX", "BlankSign Local C");
    Run("IncludeScript C:\\b.SCX\nIncludeScript C:\\missing.SCX\nBlankSign Local A");
    EXPECT_THAT(told, ElementsAre("0 blank B", "0 blank C", "0 blank C", "0 blank A"));
    // Included lines take the place of the line that includes them: b gives its own blank and c
    // twice, then come the missing file as "-" and A.
    EXPECT_EQ(States(), "+++-+");

    std::string itself;
    // A file that includes itself would grow without end, so the load has to give up and report
    // Failed.
    for (int i = 0; i < 10; ++i) itself += std::string("IncludeScript ") + kScript + "\n";
    Run(itself);
    EXPECT_EQ(script->GetStartStatus(), CLxScripting::StartState::Failed);
    Run("");
    EXPECT_EQ(script->GetStartStatus(), CLxScripting::StartState::Failed);
}

TEST_F(Scripts, ArePreviewedOnThePreviewsOfSigns) {
    // Scripts count ports from 1 and the service from 0, so port 2 arrives as 1. The prefix goes
    // inside the quotes that the space in the name needs.
    EXPECT_EQ(WriteWhole(kScript, "BlankSign Local \"Main Sign\"\nSendRTDPortData Local 2 x"), 0u);
    Start(1000, true);
    EXPECT_THAT(told, ElementsAre("0 blank _PREVIEW_Main Sign", "1: x"));
    EXPECT_EQ(script->Lines()[0].text, "BlankSign Local \"_PREVIEW_Main Sign\"");
}

TEST_F(Scripts, AskForTheFieldsOfARequest) {
    script->SetInterface({"Local", "Stats", 3, 801});
    act = [this](ScriptEvent event) {
        if (event != ScriptEvent::AsksFields) return;
        EXPECT_EQ(script->GetRequestName(), "Player");
        EXPECT_THAT(script->GetFieldValues(), ElementsAre("%Select", "7"));
        previewed.insert(3);  // by another operator
        script->SetFieldValues({"Home", "12"});
        script->Resume();
    };
    Run("SelectStats Player FALSE 28 TRUE 1 C 2 D News Intro 4 %Select 7\nWaitForRTD\nBlankSign Local %1");
    ASSERT_EQ(told.size(), 2u);
    // Names are filled with spaces to 32 characters: News takes 4 + 28, Player 6 + 26. Numbers
    // have fixed widths too, 4 as "0004" and 28 as "00028", so one wrong width shifts all that
    // follows.
    const std::string body = "01C00002DNews" + std::string(28, ' ') + "Intro" + std::string(27, ' ') + "0004" +
                             "00028" + "Stats" + std::string(27, ' ') + "Player" + std::string(26, ' ') + "1" +
                             std::string(8, ' ') + "\x02Home\t12";
    EXPECT_EQ(told[0].substr(0, told[0].size() - 3), std::string("3: \x16") + "00000000\x01" + "801" + body + "\x04");
    EXPECT_EQ(told[1], "5 blank Home") << "after the answer";
    // `act` put port 3 in preview before the request went out, so the runner must have switched it
    // off again.
    EXPECT_FALSE(wasSentInPreview);

    const std::string request = "SelectStats Player FALSE 28 TRUE 1 C 2 D News Intro 4 %Select 7\n";
    // The count rises at 5 and at 10 seconds, and each wait needs a rise of its own.
    Run(request + "WaitForRTD\n" + request + "WaitForRTD\nBlankSign Local %1");
    EXPECT_EQ(told.back(), "10 blank Home") << "after the answer to the second one";

    // What a preview was told, signs show without another question.
    EXPECT_EQ(WriteWhole(kScript, request + request + "BlankSign Local %1"), 0u);
    Start(1000, true);
    EXPECT_EQ(told.back(), "0 blank _PREVIEW_Home");
    Start(1000, false, true);
    EXPECT_THAT(told, ElementsAre("0 live", "0 blank Home"));
    EXPECT_EQ(WriteWhole(kScript, "BlankSign Local Main"), 0u);
    Start(1000, true);
    Start(1000, false, true);
    EXPECT_THAT(told, ElementsAre("0 live", "0 blank Main"));
}

TEST_F(Scripts, EndAPreviewThatNobodyWants) {
    script->SetInterface({"Local", "Stats", 3, 801});
    EXPECT_EQ(WriteWhole(kScript, "BlankSign Local Main\nPause"), 0u);
    for (const bool staysStatic : {false, true}) {
        Start(1000, true);
        // A preview that was told to stay static is in use: EndPreview returns false, and port and
        // script go on. `Pause` keeps the script running for these checks.
        if (staysStatic) Start(1000, false, false);
        EXPECT_THAT(previewed, ElementsAre(3));
        EXPECT_EQ(script->EndPreview(), !staysStatic);
        RunWindows(100);
        EXPECT_EQ(previewed.contains(3), staysStatic);
        EXPECT_EQ(script->IsRunning(), staysStatic);
    }
    script->StartScript(kScript, true);
    EXPECT_TRUE(script->EndPreview());
    RunWindows(100);
    EXPECT_FALSE(script->IsRunning());

    Start(1000, true);
    // EndPreview returns true although the service now refuses. The runner keeps trying by itself
    // and gets through within 2 seconds of `canPreview` coming back.
    canPreview = false;
    EXPECT_TRUE(script->EndPreview());
    RunWindows(5000);
    EXPECT_THAT(previewed, ElementsAre(3));
    canPreview = true;
    RunWindows(2000);
    EXPECT_THAT(previewed, IsEmpty()) << "once the service answers again";
}

TEST_F(Scripts, PreviewEachInputThatTheyWriteTo) {
    script->SetInterface({"Local", "Stats", 3, 801});
    EXPECT_EQ(WriteWhole(kScript, "SendRTDPortData Local 1 x"), 0u);
    Start(1000, true);
    EXPECT_TRUE(wasSentInPreview);
    // The script writes to port 0 and the interface uses 3, so both have to be in preview.
    EXPECT_THAT(previewed, ElementsAre(0, 3));
    Start(1000, false, true);
    EXPECT_FALSE(wasSentInPreview);

    Start(1000, true);
    script->SetInterface({"Local", "Scores", 5, 801});
    Start(1000, true);
    EXPECT_THAT(previewed, ElementsAre(0, 5)) << "nobody can show any more what the other page has prepared";
    EXPECT_TRUE(script->EndPreview());
    RunWindows(100);
    EXPECT_THAT(previewed, IsEmpty());

    canPreview = false;
    Start(1000);
    EXPECT_THAT(told, ElementsAre("0: x")) << "a service without signs sends it, too";
}

TEST_F(Scripts, EndAPreviewThatCouldNotGoLive) {
    script->SetInterface({"Local", "Stats", 3, 801});
    EXPECT_EQ(WriteWhole(kScript, "BlankSign Local Main"), 0u);
    Start(1000, true);
    canPreview = false;
    Start(1000, false, true);
    EXPECT_THAT(told, ElementsAre("0 live")) << "nothing plays with other data than the operator has seen";
    canPreview = true;
    EXPECT_EQ(Delete(kScript), 0u);
    Start(1000, false, true);
    EXPECT_TRUE(script->EndPreview());
    RunWindows(100);
    EXPECT_THAT(previewed, IsEmpty());
}

TEST_F(Scripts, ShowNoPreviewOnSignsWhoseServiceBeganAnew) {
    script->SetInterface({"Local", "Stats", 3, 801});
    bool canPreviewAgain = true;
    act = [&](ScriptEvent event) {
        if (event != ScriptEvent::AsksFields && event != ScriptEvent::Paused) return;
        // Emptying this while the script waits acts out a service that has started again and
        // forgotten its previews.
        previewed.clear();
        canPreview = canPreviewAgain;
        script->Resume();
    };
    for (const char* lines :
         {"SelectStats Player FALSE 28 TRUE 1 C 2 D News Intro 4 Home", "Pause\nSendRTDPortData Local 4 x"}) {
        EXPECT_EQ(WriteWhole(kScript, lines), 0u);
        canPreview = canPreviewAgain = true;
        Start(1000, true);
        EXPECT_EQ(told.size(), 1u);
        EXPECT_TRUE(wasSentInPreview);
        canPreviewAgain = false;
        Start(1000, true);
        EXPECT_THAT(told, IsEmpty());
        // The single SelectStats line gives two states as well: the question is done, and the
        // request after it fails because preview is refused.
        EXPECT_EQ(States(), "+-");
    }
}

// The service tells by it what else comes in the meantime.
TEST(StatsRequest, TellsWhereItsAnswerLands) {
    const auto line =
        commands::Parse(commands::Dialect::Script, "----->RequestStats Player FALSE 28 TRUE 1 C 2 D News Intro 4");
    for (int command : {1, 801, 802})
        EXPECT_EQ(AnswerOffset(BuildStatsRequest({"Local", "Stats", 0, command}, line, {"Home"}).value()), 28u);
}

TEST(StatsRequest, RefusesNumbersThatHaveNoRoom) {
    const DataInterface interface { "Local", "Stats", 0, 1 };
    const auto build = [&](const char* line, std::vector<std::string> values) {
        return BuildStatsRequest(interface, commands::Parse(commands::Dialect::Script, line), values).value_or("none");
    };
    constexpr char kLine[] = "----->RequestStats \"Season Team\" FALSE 28 FALSE 1 C 2 D News Intro 4";
    // From place 10 come "001", 29 spaces, the offset in five digits, and the team with V for
    // Visitor and 12 in two digits. Without values, place 10 + 3 + 29 + 5 = 47 begins the part
    // with B00.
    EXPECT_EQ(build(kLine, {"Visitor", "12"}).substr(10, 3 + 29 + 5 + 6), "001" + std::string(29, ' ') + "00028STV12N");
    EXPECT_EQ(build(kLine, {}).substr(47, 6), "STB00N");
    // 100 does not fit into two digits, nor 100000 below into five, and a cut number would mean
    // something else, so no request is built.
    EXPECT_EQ(build(kLine, {"Home", "100"}), "none");
    EXPECT_EQ(build("----->RequestStats Game FALSE 100000 FALSE 1 C 2 D News Intro 4", {}), "none");
}

}  // namespace
}  // namespace display
