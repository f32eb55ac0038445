/*
 * Feeds text command lines to signs and checks what comes of them. The first tests call
 * CSign::RunCommand directly and read the play request that a line leaves in the state of a sign.
 * The fixture below runs two signs, a virtual video unit and a call server, and sends each line
 * twice, once inside a frame that "Player" plays and once through the client library. It compares
 * snapshots of the state before and after, so every run starts from the same prepared state, with
 * waits long enough for the work in the background.
 */
#include <gmock/gmock.h>

#include "common/testing/video_unit.h"
#include "libs/commands/run.h"
#include "libs/datafile/calibration_file.h"
#include "libs/datafile/command_frame.h"
#include "libs/datafile/registry.h"
#include "libs/facades/sign_service.h"
#include "libs/schedulefile/schedule_file.h"
#include "platform/base/text.h"
#include "platform/link/call_server.h"
#include "platform/testing/virtual_line.h"
#include "services/sign/card/calibration.h"
#include "services/sign/data/rtd_testing.h"
#include "services/sign/sign_calls.h"
#include "services/sign/sign_testing.h"
#include "services/sign/sign_workers.h"

namespace signservice {

namespace {

constexpr char kFile[] = "C:\\Intro.SQX";

// Takes the request out and leaves an empty one, so each call sees only what was asked since the
// call before. An empty request has code 0, no file and value 0 and reads "0  0", with two spaces
// because the file between them is empty.
std::string LastRequest(CSign& sign) {
    const PlayRequest request = std::exchange(sign.State()->request, {});
    return std::to_string(request.code) + " " + request.file + " " + std::to_string(request.value);
}

TEST(SignCommands, AreUnderstoodOrRefused) {
    SignComputer computer;
    computer.SetSign("Main");
    computer.SetSign("North End");
    SaveSequence(kFile, computer.ConfigOf("Main"), 9);
    CSign& sign = computer.StartSign("Main");
    CSign& other = computer.StartSign("North End");
    // SelectFrame names no file, so it needs a current sequence to refer to. The cases with P, N
    // and 7 get C:\Intro.SQX from here.
    sign.State()->current.file = kFile;
    sign.State()->current.code = LX_PLAY_SEL_FRAME;
    // Gives NextQueueItem an entry to go on to.
    other.State()->queue.resize(1);

    const struct {
        const char* line;
        // Tells whether the line was understood, not whether anything came of it. The missing
        // C:\None.SQX gives true and still leaves no request.
        bool result;
        // Unless a case says otherwise, no request may be left. The code in front follows from the
        // command and its letter: PlaySequence with C gives 1 and with N gives 4, in upper or
        // lower case.
        const char* request = "0  0";
        // The sign on which the request must turn up; null stands for "Main".
        CSign* on = nullptr;
    } cases[] = {
        {"PlaySequence Local THIS C:\\Intro.SQX C 0", true, "1 C:\\Intro.SQX 0", &sign},
        {"playsequence local \"north end\" \"C:\\Intro.SQX\" n 5", true, "4 C:\\Intro.SQX 5", &other},
        {"PlaySequence Local THIS C:\\Intro.SQX X 0", false},
        {"PlaySequence Local THIS C:\\Intro.SQX C", false},
        {"PlaySequence Local THIS C:\\None.SQX C 0", true},
        {"StopSequence Local THIS", true, "5  0", &sign},
        {"BlankSign Local THIS", true, "6  0", &sign},
        {"BlankSign Remote THIS", false},
        {"BlankSign Local South", false},
        {"BlankSign Local", false},
        {"", false},
        {"NextQueueItem Local \"North End\"", true, "9  0", &other},
        {"SelectFrame Local THIS P", true, "3 C:\\Intro.SQX 0", &sign},
        {"SelectFrame Local THIS N", true, "3 C:\\Intro.SQX 1", &sign},
        {"SelectFrame Local THIS 7", true, "3 C:\\Intro.SQX 7", &sign},
        {"SendCalibrationFile Local THIS 8", true},
        {"SendCalibrationFile Local THIS 9", false},
        {"RxSetFormat Local THIS PAL", true},
        {"RxSetFormat Local THIS NONE", false},
        {"RxSetWindow Local THIS 1 2 3", false},
        {"RxSetNamedColor Local THIS Warm", false},
        {"RxSendConfigFile Local THIS C:\\None.TXT", false},
        {"Hello Local THIS", true},
    };
    for (const auto& one : cases) {
        // All lines enter at "Main", even those that name "North End", whose request then has to
        // appear in the state of the other sign.
        EXPECT_EQ(sign.RunCommand(one.line), one.result) << one.line;
        EXPECT_EQ(LastRequest(one.on ? *one.on : sign), one.request) << one.line;
    }

    // Nothing takes the requests away between these three, so each N counts from the frame asked
    // for last and not from the one shown: 7, then 8, then 9, the last frame of the file.
    for (const char* frame : {"7", "N", "N"}) sign.RunCommand(std::string("SelectFrame Local THIS ") + frame);
    EXPECT_EQ(LastRequest(sign), "3 C:\\Intro.SQX 9") << "though the sign has shown none of them yet";

    // An offset of 70, a level of 256 and an unknown letter are refused as a whole, which is why
    // the offset is still 0 afterwards.
    EXPECT_FALSE(sign.RunCommand("SetDimming Local THIS P 70"));
    EXPECT_FALSE(sign.RunCommand("SetDimming Local THIS M 256"));
    EXPECT_FALSE(sign.RunCommand("SetDimming Local THIS X 1"));
    EXPECT_EQ(sign.Dimming()->offset, 0);
    // Unlike P 70, this is not refused: 500 is accepted and cut down to 64.
    EXPECT_TRUE(sign.RunCommand("SetDimming Local THIS D 500"));
    EXPECT_EQ(sign.Dimming()->offset, 64);

    // Windows, rows and columns count from 1 in a line and from 0 in the state, so window 2 at 5 9
    // is windows[1] at row 4, column 8.
    EXPECT_TRUE(sign.RunCommand("OpenWindow Local THIS 2 true 5 9"));
    EXPECT_TRUE(sign.RunCommand("OpenWindow Local \"North End\" 3 FALSE 0 0"));
    // A reference into the live state, so the checks after the next command see its effect without
    // another lookup.
    const CSignWindow& window = sign.State()->windows[1];
    EXPECT_TRUE(window.isEnabled);
    EXPECT_EQ(window.row, 4);
    EXPECT_EQ(window.column, 8);
    // Without a position the window only closes; its row stays 4 for the next time it opens.
    EXPECT_TRUE(sign.RunCommand("OpenWindow Local THIS 2 FALSE"));
    EXPECT_FALSE(window.isEnabled);
    EXPECT_EQ(window.row, 4);
}

TEST(SignCommands, OfAPreviewReachNoSign) {
    SignComputer computer;
    computer.SetSign("Main");
    computer.SetSign("Hall");
    CSign& main = computer.StartSign("Main");
    CSign& hall = computer.StartSign("Hall");
    CSign& preview = computer.StartSign("_PREVIEW_Main");
    // With this partner the name "Main" means the preview itself, just as THIS does.
    preview.SetPartner(&main);
    for (const char* sign : {"THIS", "Main"}) {
        EXPECT_TRUE(preview.RunCommand(std::string("BlankSign Local ") + sign));
        EXPECT_EQ(LastRequest(preview), "6  0");
    }
    EXPECT_FALSE(preview.RunCommand("BlankSign Local Hall"));
    // Neither the accepted lines nor the refused one may have left a request on a real sign.
    for (CSign* sign : {&main, &hall}) EXPECT_EQ(LastRequest(*sign), "0  0");
}

// The loader, which doesn't run here, takes as long as the folder of the next sequence.
TEST(SignCommands, DriveOutNothingThatWasAskedForSince) {
    SignComputer computer({.isDriven = true});
    computer.SetSign("Main");
    for (const char* file : {kFile, "C:\\Next.SQX"}) SaveSequence(file, computer.ConfigOf("Main"), 1);
    CSign& sign = computer.StartSign("Main");
    sign.Workers().Resume();
    const auto play = [&] { sign.PlaySequence(kFile, LX_PLAY_CONTINUOUS, 0, Store::Yes); };
    const auto blank = [&] { sign.BlankSign(Store::Yes); };
    // The pair type is spelled out because the two lambdas have different types, and a braced list
    // in a loop needs one common type.
    for (const auto& [order, request] : {std::pair<std::function<void()>, const char*>(play, "1 C:\\Intro.SQX 0"),
                                         std::pair<std::function<void()>, const char*>(blank, "6  0")}) {
        // Due 200 ms from now, and therefore still waiting when the order below is given. The
        // order has to discard it, or it would put Next.SQX in the place of the request.
        sign.Workers().AddTimedCommand(platform::Ticks() + 200 * platform::kTicksPerMillisecond,
                                       "PlaySequence Local THIS C:\\Next.SQX C 0");
        order();
        // Goes well past the 200 ms, so a timed command that had survived would show.
        platform::Sleep(1000);
        EXPECT_EQ(LastRequest(sign), request);
    }
}

// The sign "Main" shows a sequence while "Player" plays the frame that tells it what to do. What "Player" is told for
// devices reaches its own, for which the same lines name it from outside.
class CommandsFromTwoSides : public testing::Test {
protected:
    // The order matters: settings and files come first, then the signs that use them, then the
    // server through which AskService reaches them. Checks in here are EXPECT, since ASSERT
    // returns from its function and can't be used in a constructor.
    CommandsFromTwoSides() {
        m_computer.SetSign("Main");
        m_computer.SetSign("Player", {.color = LX_RGB32KB, .hasCard = true});
        // The same port as that of m_unit, which records what the player sends there.
        SuiteKey("Signs\\Player").SetText("RAVEX_Port", "COM5");
        SuiteKey("Signs\\Player").SetText("Calibration_File_FA", "C:\\A.CAX");
        // The second window of the player shows "Main" and starts closed, so that opening it is a
        // change that State can see.
        SuiteKey("Signs\\Player\\Window2").SetText("Sign", "Main");
        SuiteKey("Signs\\Player\\Window2").SetText("Position", "1,1");
        SuiteKey("Signs\\Player\\Window2").SetNumber("Enabled", 0);
        // A hold of 432,000 frame ticks keeps the frame number from moving by itself between two
        // snapshots.
        const auto hold = [](int, CLxGphFrame& frame) { frame.GphHdr()->holdTime = 120 * 3600; };
        for (const char* file : {kFile, "C:\\Next.SQX"}) SaveSequence(file, m_computer.ConfigOf("Main"), 9, hold);
        ScheduleRow row;
        // Columns that get no value below hold a blank, not an empty text.
        row.fill(" ");
        row[kScheduleEventType] = "SQX";
        row[kScheduleEvent] = kFile;
        row[kScheduleStartTime] = row[kScheduleStopTime] = " 0:00";
        row[kScheduleFirstDate] = row[kScheduleLastDate] = "12/31/2098";
        EXPECT_EQ(SaveSchedule("C:\\Week.SDX", {row}), 0u);
        // The empty line and the missing line end are intended: the unit must be told just "VB 1"
        // and "VC 2".
        platform::WriteWhole("C:\\Unit.RXC", "VB 1\r\n\r\nVC 2");
        CLxRegistry::SetRxViewableArea("Wide", {1, 2, 3, 4});
        // "Wide" and "Newer" differ only in isArea, which decides between SW and WA. The numbers
        // go out as top, left, bottom, right, hence "5 6 7 8" from 5, 7, 6, 8 as they are written
        // here.
        CLxRegistry::SetRxWindow("Wide", {.top = 5, .bottom = 7, .left = 6, .right = 8});
        CLxRegistry::SetRxViewableArea("Newer", {1, 2, 3, 4});
        CLxRegistry::SetRxWindow("Newer", {.top = 5, .bottom = 7, .left = 6, .right = 8, .isArea = true});
        // Different numbers show which setting goes where: the first becomes contrast (VC 1), the
        // second brightness (VB 2), then hue and saturation.
        CLxRegistry::SetRxColorSettings("Warm", {1, 2, 3, 4});

        SaveCalibration();
        m_main = &m_computer.StartSign("Main");
        m_player = &m_computer.StartSign("Player");
        m_computer.Resume();
        StartRpcServer(m_calls, m_computer.Service());
        platform::Sleep(60'000);  // until the unit knows its sign
    }
    // Stops the server while the signs and the service are still there, as members are destroyed
    // only after this body.
    ~CommandsFromTwoSides() override { StopRpcServer(m_calls, m_computer.Service()); }

    void SaveCalibration() {  // another one each time
        CLxFileCalibration calibration(16, 80);
        // Goes from nothing to 0xFF, then to 0, then to 0xFF again. Two files in a row never
        // agree, so a card that still has the old one can't pass for calibrated.
        m_pixels.assign(16 * 80 * 3, m_pixels.empty() || m_pixels[0] == std::byte{0} ? std::byte{0xFF} : std::byte{0});
        ASSERT_TRUE(calibration.Open("C:\\A.CAX", LxOpenCreate));
        calibration.SetFileData(m_pixels);
        ASSERT_TRUE(calibration.WriteFile());
    }

    void PlayFrame(const char* line) {
        const SignConfig config = m_computer.ConfigOf("Player");
        {
            // The block ends the life of the file object before the player is told to open the
            // same file.
            CLxSequenceFile file;
            ASSERT_TRUE(file.OpenCreate("C:\\Frame.SQX", config.rows, config.columns, config.color, config.pixelTech));
            ASSERT_EQ(file.AddFrame(FourCC("cmd "), -1), 1);
            // The cast to a reference throws if frame 1 is not a command frame. Frames are
            // numbered from 1, commands in a frame from 0.
            ASSERT_EQ(dynamic_cast<CLxCmdFrame&>(*file.Frame(1)).AddCommand(line), 0);
            ASSERT_EQ(file.AddFrame(FourCC("grp "), -1), 2);
            ASSERT_TRUE(file.Update());
        }
        ASSERT_TRUE(m_player->PlaySequence("C:\\Frame.SQX", LX_PLAY_NUM_TIMES, 1, Store::No));
    }
    void AskService(const char* line) {
        // Takes the way of a script: the line is parsed in the script dialect and run through the
        // client library, whose last error explains a failure.
        EXPECT_TRUE(m_signs.Run(Parse(commands::Dialect::Script, line))) << line << ": " << m_services.GetLastError();
    }

    void Prepare(const char* line) {
        // Comes first because the sign gets dark only some time later, which would otherwise end
        // the sequence started below.
        AskService("EndSchedule Local Main");
        platform::Sleep(60'000);  // until it has darkened the sign
        // Sets everything that State reads to fixed values, whatever the case before has left: an
        // empty queue, manual dimming, a closed window at 1 1 and Intro.SQX playing.
        for (const char* before : {"ClearQueue Local Main", "SetDimming Local Main M 9",
                                   "OpenWindow Local Player 2 FALSE 1 1", "PlaySequence Local Main C:\\Intro.SQX C 0"})
            AskService(before);
        platform::Sleep(1000);
        AskService(line);
        // From now on the file differs from what the card has, so only a command that sends it can
        // turn the last entry of State into "calibrated".
        SaveCalibration();
        platform::Sleep(10'000);
        // Throws away what the unit was told so far, so that EffectOf reports only what its own
        // command causes.
        m_unit.TakeCommands();
    }

    // The status of the sign, its queue and its dimming, the window of the player, and whether that was calibrated.
    std::vector<std::string> State() {
        platform::OutBytes status(200), queue(200), dimming(200);
        m_main->GetStatus(status);
        m_main->GetQueue(queue);
        m_main->GetDimmingStatus(dimming);
        std::string window;
        // Counted from 0, so this is the window that the settings call Window2.
        m_player->GetWindow(1, window);
        std::vector<std::string> state;
        for (const std::string_view text : {status.Text(), queue.Text(), dimming.Text(), std::string_view(window)})
            state.emplace_back(text);
        bool isCalibrated = true;
        // Compares the card with the file saved last, part by part for face A; a single part that
        // differs makes the result false.
        for (const CalibrationBulbs& part : ToCalibrationBulbs(m_pixels, m_player->Config()))
            isCalibrated &= m_computer.CardOf("Player")->Calibration(0, part.component) == part.bulbs;
        state.push_back(isCalibrated ? "calibrated" : "");
        return state;
    }

    // What has changed, each in brackets, and what the video unit was told.
    std::string EffectOf(const char* prepare, const std::function<void()>& run) {
        Prepare(prepare);
        const auto before = State();
        run();
        platform::Sleep(20'000);
        const auto after = State();
        std::string effect;
        // An entry that has become empty shows as "[]", one that stayed the same not at all.
        // NextQueueItem gives two pairs of brackets, the new status and the emptied queue.
        for (size_t i = 0; i < after.size(); ++i)
            if (after[i] != before[i]) effect += '[' + after[i] + ']';
        for (const std::string& command : m_unit.TakeCommands())
            if (!command.starts_with("DD")) effect += command + ';';  // sequences begin with the sign's brightness
        return effect;
    }

    // Declared first and thus destroyed last, after the unit and the call server. In the same way
    // m_services has to stand before m_signs, which is built on it.
    SignComputer m_computer{{.isDriven = true}};
    VirtualVideoUnit m_unit{"COM5"};
    platform::CallServer m_calls{signclient::kSignService};
    // Set by the constructor, not owned here.
    CSign* m_main;
    CSign* m_player;
    CLxCmnSS m_services;
    commands::SignServices m_signs{m_services};
    std::vector<std::byte> m_pixels;
};

TEST_F(CommandsFromTwoSides, DoTheSame) {
    const struct {
        // Some numbers are converted on their way to the unit: key levels 1 2 3 go out as 8 16 24,
        // a gamma value of 2.3 as 23.
        const char* line;
        // In a status, the schedule comes first, then the sequence, its frame, the mode and the
        // number given with it. N 5 thus ends up as mode 4 and 5.
        const char* effect;
        // Leaves an entry in the queue while Intro.SQX plays, so that commands which empty the
        // queue have something to change.
        const char* prepare = "QueueSequence Local Main C:\\Next.SQX F 1";
    } cases[] = {
        {"PlaySequence Local Main C:\\Next.SQX N 5", "[\tC:\\Next.SQX\t1\t4\t5\t0]"},
        {"StopSequence Local Main", "[\t\t0\t6\t0\t0][]"},
        {"BlankSign Local Main", "[\t\t0\t6\t0\t0][]"},
        {"PlaySchedule Local Main C:\\Week.SDX", "[C:\\Week.SDX\tC:\\Intro.SQX\t1\t1\t0\t0]"},
        {"EndSchedule Local Main", "[\t\t0\t6\t0\t0]", "PlaySchedule Local Main C:\\Week.SDX"},
        {"SelectFrame Local Main 7", "[\tC:\\Intro.SQX\t7\t3\t7\t0]", "PlaySequence Local Main C:\\Intro.SQX F 3"},
        {"SelectFrame Local Main N", "[\tC:\\Intro.SQX\t4\t3\t4\t0]", "PlaySequence Local Main C:\\Intro.SQX F 3"},
        {"SelectFrame Local Main P", "[\tC:\\Intro.SQX\t2\t3\t2\t0]", "PlaySequence Local Main C:\\Intro.SQX F 3"},
        {"SingleStep Local Main N", "[\tC:\\Intro.SQX\t4\t2\t4\t0]", "PlaySequence Local Main C:\\Intro.SQX S 3"},
        {"SingleStep Local Main P", "[\tC:\\Intro.SQX\t2\t2\t2\t0]", "PlaySequence Local Main C:\\Intro.SQX S 3"},
        {"NextQueueItem Local Main", "[\tC:\\Next.SQX\t1\t3\t1\t0][]"},
        {"ClearQueue Local Main", "[]"},
        {"SetDimming Local Main P -20", "[2\t10\t0\t-20\t0]"},
        {"OpenWindow Local Player 2 TRUE 5 9", "[Main\t1\t4\t8]"},
        {"SendCalibrationFile Local Player 1", "[calibrated]SS V;SS O;"},
        {"RxSetBrightness Local Player 200", "VB 200;"},
        {"RxSetContrast Local Player 100", "VC 100;"},
        {"RxSetHue Local Player 200", "VH 200;"},
        {"RxSetSaturation Local Player 100", "VS 100;"},
        {"RxSetFormat Local Player PAL", "VF P;"},
        {"RxSetInput Local Player S-VIDEO2", "SI 12 ;"},
        {"RxSetSource Local Player WINDOWED", "SS W;"},
        {"RxSetViewableArea Local Player 1 2 3 4", "VA 1 2 3 4;"},
        {"RxSetWindow Local Player 1 2 3 4", "SW 1 2 3 4;"},
        {"RxSetWindowArea Local Player 1 2 3 4", "WA 1 2 3 4;"},
        {"RxSetKeyLevels Local Player 1 2 3 0", "SK 8 16 24 0;"},
        {"RxSetGammaCorrection Local Player 1", "VG 1 ;"},
        {"RxSetNamedPosition Local Player \"Wide\"", "VA 1 2 3 4;SW 5 6 7 8;"},
        {"RxSetNamedPosition Local Player \"Newer\"", "VA 1 2 3 4;WA 5 6 7 8;"},
        {"RxSetNamedColor Local Player \"Warm\"", "VC 1;VB 2;VH 3;VS 4;"},
        {"RxSetGammaValue Local Player 2.3", "XG 23 ;"},
        {"RxSetBlackLevel Local Player 7", "XB 7 ;"},
        {"RxSetFrameMode Local Player 5", "VY 5;"},
        {"RxSetDeintMode Local Player 2", "VD 2;"},
        {"RxSetBlueOnlyMode Local Player 1", "BO 1 ;"},
        {"RxSetFrameDelay Local Player 7", "XD 7 ;"},
        {"RxSetLineWidth Local Player 7", "LW 7 ;"},
        {"RxSetColorCorrection Local Player 7 8", "XX 7 8;"},
        {"RxSendConfigFile Local Player C:\\Unit.RXC", "VB 1;VC 2;"},
    };
    for (const auto& one : cases) {
        // Both runs prepare anew; the second would otherwise find its effect already there and
        // report nothing.
        EXPECT_EQ(EffectOf(one.prepare, [&] { PlayFrame(one.line); }), one.effect) << one.line;
        EXPECT_EQ(EffectOf(one.prepare, [&] { AskService(one.line); }), one.effect) << one.line;
    }
}

// What frames cannot say, scripts can.
TEST_F(CommandsFromTwoSides, ScriptsKnowMore) {
    platform::VirtualLine line("COM2");
    // Input 1 listens on the line opened above and keeps 10 bytes, the size of the buffer that is
    // read back below.
    CLxRegistry::SetInputParams(1, {.sourceType = InputSettings::Serial, .source = "COM2", .size = 10});
    ASSERT_TRUE(StartInput(m_computer.Service(), 1));

    AskService("PlaySequence Local Main C:\\Intro.SQX C 0");
    platform::Sleep(1000);
    AskService("QueueSequence Local Main C:\\Next.SQX N 5");
    // Becomes two entries in the queue, one that opens window 2 and one that moves it to 4, 8,
    // counted from 0.
    AskService("QueueOpenWindow Local Main 2 TRUE 5 9");
    platform::OutBytes queue(200);
    m_main->GetQueue(queue);
    EXPECT_EQ(queue.Text(), "1\tC:\\Next.SQX\t4\t5\n2\t2\t1\n3\t2\t4\t8\n");

    AskService("SetDefaultSequence Local Main C:\\Next.SQX F 7");
    platform::OutBytes file(100);
    int32_t mode, count;
    ASSERT_TRUE(m_main->GetDefaultSequence(file, mode, count));
    EXPECT_EQ(std::string(file.Text()) + " " + std::to_string(mode) + " " + std::to_string(count), "C:\\Next.SQX 3 7");

    // The 2 at the end is the offset: "Home 3" fills bytes 2 to 7.
    AskService("SetRealTimeData Local 1 \"Home 3\" 2");
    platform::OutBytes data(10);
    ASSERT_TRUE(m_services.GetRealTimeData("", 0, data, 0, 0));
    EXPECT_EQ(data.All().substr(2, 6), "Home 3");
    AskService("SendRTDPortData Local 1 \"to the port\"");
    EXPECT_EQ(line.Receive(11), "to the port");

    // Clears what the unit has heard before, so that the size found below can only come from
    // SendSignConfig.
    m_unit.TakeCommands();
    AskService("SendSignConfig Local Player 2");
    platform::Sleep(20'000);
    EXPECT_THAT(m_unit.TakeCommands(), testing::Contains("CS 16 80"));

    // Frames are counted from the last sequence, even where its line was at fault.
    AskService("PlaySequence Local Main C:\\Intro.SQX F 2");
    // Refused for its X, yet its 5 is what the next N counts from: the status shows frame 6 and
    // not 3, which would follow from F 2.
    EXPECT_FALSE(m_signs.Run(Parse(commands::Dialect::Script, "PlaySequence Local Main C:\\Intro.SQX X 5")));
    platform::Sleep(1000);
    AskService("SelectFrame Local Main N");
    platform::Sleep(1000);
    EXPECT_EQ(State()[0], "\tC:\\Intro.SQX\t6\t3\t6\t0");
    EXPECT_FALSE(m_signs.Run(Parse(commands::Dialect::Script, "Pause"))) << "which is for the script's own runner";
}

}  // namespace

}  // namespace signservice
