/*
 * Checks the sign facade against three kinds of counterpart: the real service inside this process,
 * the real service as a program of its own, and a call server whose answers each test writes
 * itself. One table holds the facade's operations with their failure texts; it runs once where
 * each must succeed, and again where the sign or input does not exist or the service is stopped.
 * The scripted server shows what the facade makes of replies that are cut short or out of range,
 * and which calls it sends. The last test reaches this same computer under another name, to cover
 * services behind a dialled connection.
 */
#include "libs/facades/sign_service.h"

#include <algorithm>
#include <atomic>
#include <filesystem>
#include <fstream>
#include <functional>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "common/testing/video_unit.h"
#include "common/video_link.h"
#include "libs/datafile/calibration_file.h"
#include "libs/remoteclient/remoteclient.h"
#include "platform/link/call_server.h"
#include "platform/testing/virtual_line.h"
#include "services/sign/card/program_testing.h"
#include "services/sign/data/rtd_testing.h"
#include "services/sign/schedule/schedule_testing.h"
#include "services/sign/sign_calls.h"
#include "services/sign/sign_testing.h"

namespace {

using namespace signservice;

using platform::Bytes;
using platform::OutBytes;
using testing::ElementsAre;

// Expected wherever no connection comes about: for an unknown computer, a stopped service, or a
// site that is not connected. It replaces the operation's own text.
constexpr char kAway[] = "Sign service unavailable.";
constexpr char kIntro[] = "C:\\Intro.SQX";

// What operations are asked of, and where they leave their answers.
struct Target {
    // Passed as "main" where operations must succeed, although the sign is set up as "Main": names
    // match whatever their case.
    std::string sign;
    // Also passed as the sensor's number, to GetTemperatureFreq.
    int32_t input;
    // A whole frame of the sign's own size where ShowFrame must succeed.
    std::string bulbs;

    // Shared by the operations that return numbers. The table checks only success and text, so it
    // does not matter that each overwrites what the one before left.
    int32_t a = 0, b = 0, c = 0, d = 0;
    char letter = 0;
    bool flag = false;
    OutBytes bytes{200};
    std::string text = {}, text2 = {};
    std::vector<LX_DISPLAY_QUEUE> queue = {};
    SignPlayStatus status = {};
    SignFrameStatus frame = {};
    SignSetup setup = {};
    SignWindow window = {};
};

// An operation with its text for a sign, input or sensor that does not exist. `server` is empty, or one name.
struct Operation {
    // Printed when an expectation fails, since the loops over the table share the same lines.
    const char* name;
    // The whole text that GetLastError must give, compared for equality, so an added reason would
    // fail the test too.
    const char* failure;
    // The form without a server's name. It needs an object that is connected already.
    std::function<bool(CLxCmnSS&, Target&)> here;
    // The form with the server's name first, which connects by itself.
    std::function<bool(CLxCmnSS&, Target&, const char*)> on;
};

// Makes both forms from one generic callable: the first passes no server, the second passes it as
// an extra last argument. The callable is captured by value, so the table's entries don't depend
// on the temporary it came from.
template <class Call>
Operation Make(const char* name, const char* failure, Call call) {
    return {name, failure, [call](CLxCmnSS& signs, Target& t) { return call(signs, t); },
            [call](CLxCmnSS& signs, Target& t, const char* server) { return call(signs, t, server); }};
}

// The pack `server` holds nothing or one name, and its comma vanishes with it. So BlankSign with
// t.sign becomes signs.BlankSign(t.sign) in one form and signs.BlankSign(server, t.sign) in the
// other. The arguments are evaluated at each call, with the Target of that test.
#define OPERATION(failure, name, ...) \
    Make(#name, failure, [](CLxCmnSS& signs, Target& t, auto... server) { return signs.name(server..., __VA_ARGS__); })

// In an order in which all succeed on a sign that shows a sequence.
const Operation kOperations[] = {
    OPERATION("Could not play sequence", PlaySequence, t.sign, kIntro, LX_PLAY_SEL_FRAME, 1),
    OPERATION("Could not show selected frame", SelectFrame, t.sign, 2),
    OPERATION("Could not play sequence", PlayFile, t.sign, kIntro, LX_PLAY_SINGLE_STEP, 1),
    OPERATION("Could not single step", SingleStep, t.sign, 1),
    OPERATION("Could not queue sequence", QueueSequence, t.sign, kIntro, LX_PLAY_NUM_TIMES, 2),
    OPERATION("Could not get queue from service", GetQueue, t.sign, t.queue),
    OPERATION("Could not execute \"Next\" command", NextItem, t.sign),
    OPERATION("Could not clear queue", ClearQueue, t.sign),
    OPERATION("Could not set default sequence", SetDefaultSequence, t.sign, kIntro, LX_PLAY_CONTINUOUS, 0),
    OPERATION("Could not get default sequence from sign service", GetDefaultSequence, t.sign, t.text, t.a, t.b),
    OPERATION("Could not get default sequence flag from sign service", GetDefaultSeqFlag, t.sign, t.a),
    OPERATION("Sequence is not valid", CheckSequence, t.sign, kIntro),
    OPERATION("Could not run schedule", PlaySchedule, t.sign, "C:\\Week.SDX"),
    OPERATION("Could not run schedule", PlayFile, t.sign, "C:\\Week.SDX", 0, 0),
    OPERATION("Could not end schedule", EndSchedule, t.sign),

    OPERATION("Could not get change flag from service.", GetChangeFlag, t.sign, t.a),
    OPERATION("Could not get schedule change flag from service.", GetSchedChangeFlag, t.sign, t.a),
    OPERATION("Could not get photocell status from service.", GetPhotocellStatus, t.sign, t.a),
    OPERATION("Could not get temerature frequency from service.", GetTemperatureFreq, t.input, t.a),
    OPERATION("Could not get sign status from service.", GetSignStatus, t.sign, t.status),
    OPERATION("Could not get sequence/schedule status from service", GetSignSchedSeq, t.sign, t.text, t.text2, t.a),
    OPERATION("Could not get frame status from service.", GetFrameStatus, t.sign, t.frame),
    OPERATION("Could not get effect status from service.", GetEffectStatus, t.sign, t.a, t.bytes),
    OPERATION("Could not get schedule from service.", GetSchedule, t.sign, t.bytes, t.a),
    OPERATION("Could not get sign configuration from service", GetSignConfig, t.sign, t.setup),
    OPERATION("Could not get bulb data from sign service", GetBulb, t.sign, t.bytes, t.a),

    OPERATION("Could not set dimming mode", SetDimming, t.sign, LX_DIM_MANUAL_LEVEL, 99),
    OPERATION("Could not show bulb data (ShowFrame)", ShowFrame, t.sign, t.bulbs),
    OPERATION("Could not get window state", GetWindowState, t.sign, 16, t.window),
    OPERATION("Could not open window", SetWindowState, t.sign, 1, true, 1, 1),
    OPERATION("Could not close window", SetWindowState, t.sign, 1, false, 0, 1),
    OPERATION("Could not queue open window", QueueWindowState, t.sign, 1, true, 1, 1),
    OPERATION("Could not queue close window", QueueWindowState, t.sign, 1, false, 0, 1),
    OPERATION("Could not stop sequence", StopSequence, t.sign),
    OPERATION("Could not blank sign", BlankSign, t.sign),

    OPERATION("Could not enable face", SetFaceEnable, t.sign, 15),
    OPERATION("Could not send calibration data", SendCalibration, t.sign, std::string(16 * 80 * 3, 'x'), 0),
    OPERATION("Could not send calibration file data", SendCalibrationFile, t.sign, 1),
    OPERATION("Could not send sign configuration info", SendSignConfig, t.sign, 3),

    OPERATION("Could not set real time data", SetRealTimeData, t.input, "Home", 2, 0),
    OPERATION("Could not set real time data", SetRealTimeDataString, t.input, std::string("Guests"), 2, 0),
    OPERATION("Could not get real time data", GetRealTimeData, t.input, t.bytes, 0, 0),
    OPERATION("Could not get RTD change flag from service.", GetRTDChangeFlag, t.input, t.a),
    OPERATION("Could not get last selected frame number from service.", GetRTDLastSelectedFrame, t.sign, t.a),
    OPERATION("Could not send data out real time data input port", SendRealTimeDataPort, t.input, Bytes("a\0b", 3)),
    OPERATION("Could not send data out real time data input port", SendRealTimeDataPortString, t.input, "text"),
    OPERATION("Could not set RTD preview mode.", SetRTDPreviewMode, t.input, true),
    OPERATION("Could not get RTD preview mode.", GetRTDPreviewMode, t.input, t.flag),
    OPERATION("Could not copy RTD capture buffer to display buffer.", CopyRTDCaptureToDisplay, t.input, false),

    OPERATION("Could not get change flag for Ravex", RxGetChangeFlag, t.sign, t.a),
    OPERATION("Could not get status from Ravex", RxGetStatus, t.sign, t.bytes),
    OPERATION("Could not get configuration from Ravex", RxGetConfig, t.sign, t.bytes),
    OPERATION("Could not set Brightness on Ravex", RxSetBrightness, t.sign, 1),
    OPERATION("Could not set Contrast on Ravex", RxSetContrast, t.sign, 1),
    OPERATION("Could not set Saturation on Ravex", RxSetSaturation, t.sign, 1),
    OPERATION("Could not set Hue on Ravex", RxSetHue, t.sign, 1),
    OPERATION("Could not set Video Format on Ravex", RxSetFormat, t.sign, LX_RAVEX_PAL),
    OPERATION("Could not set Input on Ravex", RxSetInput, t.sign, LX_RAVEX_COMP2),
    OPERATION("Could not set Data Source for Ravex", RxSetSource, t.sign, LX_RAVEX_VIDEO),
    OPERATION("Could not set Viewable Area on Ravex", RxSetViewableArea, t.sign, 1, 2, 3, 4),
    OPERATION("Could not set Orvid Window position Ravex", RxSetWindow, t.sign, 1, 2, 3, 4),
    OPERATION("Could not set Window Area on Ravex", RxSetWindowArea, t.sign, 1, 2, 3, 4),
    OPERATION("Could not send Key Color levels to Ravex", RxSetKeyLevels, t.sign, 1, 2, 3, 4),
    OPERATION("Could not send gamma correction flag to Ravex", RxSetGammaCorrection, t.sign, 1),
    OPERATION("Could not set Time Constant Mode on Ravex", RxSetTimeConstMode, t.sign, 'V'),
    OPERATION("Could not send Gamma Value to Ravex", RxSendGammaValue, t.sign, 22),
    OPERATION("Could not send Black Level to Ravex", RxSendBlackLevel, t.sign, 1),
    OPERATION("Could not send Frame Mode to Ravex", RxSendFrameMode, t.sign, 1),
    OPERATION("Could not send Deinterlace Mode to Ravex", RxSendDeintMode, t.sign, 1),
    OPERATION("Could not send Blue Only Mode to Ravex", RxSendBlueOnlyMode, t.sign, 'E'),
    OPERATION("Could not send Frame Delay to Ravex", RxSendFrameDelay, t.sign, 1),
    OPERATION("Could not send Line Width to Ravex", RxSendLineWidth, t.sign, 1),
    OPERATION("Could not send Color Correction to Ravex", RxSendColorCorrection, t.sign, 1, 2),
    OPERATION("Could not send Vertical Filter to Ravex", RxSendVerticalFilter, t.sign, 1),
    OPERATION("Could not send Horizontal Filter to Ravex", RxSendHorizontalFilter, t.sign, 1),
    OPERATION("Could not read Format, Input, and Source from Ravex", RxReadFmtInpSrc, t.sign, t.a, t.b, t.c),
    OPERATION("Could not read Viewable Area from Ravex", RxReadViewableArea, t.sign, t.a, t.b, t.c, t.d),
    OPERATION("Could not read Orvid Window position Ravex", RxReadWindow, t.sign, t.a, t.b, t.c, t.d),
    OPERATION("Could not read Window Area from Ravex", RxReadWindowArea, t.sign, t.a, t.b, t.c, t.d),
    OPERATION("Could not read Brightness, Contrast, Hue, and Saturation from Ravex", RxReadBCHS, t.sign, t.a, t.b, t.c,
              t.d),
    OPERATION("Could not read Key Color levels from Ravex", RxReadKeyLevels, t.sign, t.a, t.b, t.c, t.d),
    OPERATION("Could not read gamma correction flag from Ravex", RxReadGammaCorrection, t.sign, t.a),
    OPERATION("Could not read Time Constant Mode from Ravex", RxReadTimeConstMode, t.sign, t.letter),
    OPERATION("Could not get Gamma Data from Ravex", RxReadGammaData, t.sign, t.a, t.b, t.c),
    OPERATION("Could not get Video Modes from Ravex", RxReadVideoModes, t.sign, t.a, t.b),
    OPERATION("Could not read Blue Only Mode from Ravex", RxReadBlueOnlyMode, t.sign, t.letter),
    OPERATION("Could not read Frame Delay from Ravex", RxReadFrameDelay, t.sign, t.a),
    OPERATION("Could not read Line Width from Ravex", RxReadLineWidth, t.sign, t.a),
    OPERATION("Could not read Color Correction from Ravex", RxReadColorCorrection, t.sign, t.a, t.b),
    OPERATION("Could not read Vertical Filter from Ravex", RxReadVerticalFilter, t.sign, t.a),
    OPERATION("Could not read Horizontal Filter from Ravex", RxReadHorizontalFilter, t.sign, t.a),
    OPERATION("Could not send command to Ravex", RxSendCommand, t.sign, "VB 9\r", t.bytes, "OK"),
};

// A service in this process, with every device that a sign can have, whose time goes by itself.
TEST(SignFacade, EveryOperationSucceeds) {
    SignComputer computer({.isDriven = true});
    // The port has to be the one in RAVEX_Port below, as "COM2" has to be the source of input 1;
    // otherwise the sign and the input would look for their devices elsewhere.
    VirtualVideoUnit unit("COM5");
    platform::VirtualLine line("COM2");
    computer.SetSign("Main", {.color = LX_RGB32KB, .hasCard = true});
    SuiteKey("Signs\\Main").SetText("RAVEX_Port", "COM5");
    SuiteKey("Signs\\Main").SetText("Calibration_File_FA", "C:\\A.CAX");
    CLxRegistry::SetInputParams(1, {.sourceType = InputSettings::Serial, .source = "COM2", .size = 200});
    // Needs SetSign before it, because the sequence is made for the configuration of "Main".
    SaveSequence(kIntro, computer.ConfigOf("Main"), 3);
    // The row runs from 0:00 to 23:59, so that the hour at which the test runs hardly matters.
    ASSERT_EQ(SaveSchedule("C:\\Week.SDX", Rows({"SQX Intro.SQX 0:00 23:59 -------"})), 0u);
    CLxFileCalibration calibration(16, 80);
    ASSERT_TRUE(calibration.Open("C:\\A.CAX", LxOpenCreate));
    // Three bytes for each of 16 x 80 places, 3840 in all, the same size that the table hands to
    // SendCalibration.
    calibration.SetFileData(std::vector<std::byte>(16 * 80 * 3));
    ASSERT_TRUE(calibration.WriteFile());
    calibration.Close();

    // Comes after the settings and files above, so that the sign finds them all when it starts.
    computer.StartSign("Main");
    ServiceContext& service = computer.Service();
    ASSERT_TRUE(StartInput(service, 1));
    computer.Resume();
    // The facade still goes through calls here, although the service that answers them lives in
    // the same process.
    platform::CallServer calls(signclient::kSignService);
    StartRpcServer(calls, service);
    platform::Sleep(60'000);  // until the unit knows its sign

    CLxCmnSS signs;
    Target t{.sign = "main", .input = 0, .bulbs = std::string(computer.ConfigOf("Main").FrameBytes(), '\0')};
    for (const Operation& operation : kOperations) {
        // The empty name is this computer, so each operation connects for itself and none relies
        // on the one before for that.
        EXPECT_TRUE(operation.on(signs, t, "")) << operation.name << ": " << signs.GetLastError();
        EXPECT_EQ(signs.GetLastError(), "") << operation.name;
        // Gives the sign time to carry out one order before the next builds on it: SelectFrame,
        // for example, needs the sequence that PlaySequence has just asked for.
        platform::Sleep(100);
    }
    // Ends the answering while both the server and the service context that it uses still exist.
    StopRpcServer(calls, service);
}

// The program in a process of its own.
class SignFacadeApart : public testing::Test {
protected:
    // Called by the tests rather than run as SetUp, so that a test can set up other signs before
    // the service starts.
    void Start() {
        m_computer.SetSign("Main");
        // Differs from "Main" in size and colour, so that a configuration read for the wrong sign
        // would show.
        m_computer.SetSign("North", {.rows = 32, .columns = 96, .color = LX_QUAD16});
        SaveSequence(kIntro, m_computer.ConfigOf("Main"), 3);
        m_service.Start();
    }

    // Declared before the program and the facade, so it is destroyed last: the settings and files
    // outlast the service that uses them.
    SignComputer m_computer;
    SignServiceProgram m_service;
    CLxCmnSS m_signs;
};

TEST_F(SignFacadeApart, AnOperatorRunsASign) {
    Start();
    // GetSignList adds to the list and does not clear it, so this entry must still stand in front
    // afterwards.
    std::vector<std::string> names{"known before"};
    ASSERT_TRUE(m_signs.GetSignList("", names));
    EXPECT_THAT(names, ElementsAre("known before", "Main", "North"));

    SignSetup setup;
    ASSERT_TRUE(m_signs.GetSignConfig("", "North", setup));
    EXPECT_EQ(setup.rows, 32);
    EXPECT_EQ(setup.columns, 96);
    EXPECT_EQ(setup.color, LX_QUAD16);
    EXPECT_EQ(setup.pixelTech, LX_LED);
    EXPECT_EQ(SizeAndKind(setup), "32x96 Quad16  LED");

    // The counter is read before and after playing. Only a difference is expected, because its
    // size says nothing by itself.
    int32_t changes = 0, now = 0;
    ASSERT_TRUE(m_signs.GetChangeFlag("", "Main", changes));
    // With LX_PLAY_SEL_FRAME the count names the frame to show: the 2 here is both the frame that
    // the loop waits for and the count that comes back in the status.
    ASSERT_TRUE(m_signs.PlayFile("", "Main", kIntro, LX_PLAY_SEL_FRAME, 2));
    SignPlayStatus status;
    // The order may be accepted before the sign shows the frame, so this asks again until frame 2
    // is there, for 20 seconds at the longest.
    for (int64_t end = platform::Ticks() + 20 * platform::kTicksPerSecond;
         status.frame != 2 && platform::Ticks() < end;) {
        ASSERT_TRUE(m_signs.GetSignStatus("", "Main", status));
        platform::Sleep(1);
    }
    EXPECT_EQ(status.sequence, kIntro);
    EXPECT_EQ(status.mode, LX_PLAY_SEL_FRAME);
    EXPECT_EQ(status.count, 2);
    ASSERT_TRUE(m_signs.GetChangeFlag("", "Main", now));
    EXPECT_NE(now, changes);

    ASSERT_TRUE(m_signs.QueueSequence("", "Main", kIntro, LX_PLAY_NUM_TIMES, 5));
    ASSERT_TRUE(m_signs.QueueWindowState("", "Main", 2, true, 3, 9));
    std::vector<LX_DISPLAY_QUEUE> queue;
    ASSERT_TRUE(m_signs.GetQueue("", "Main", queue));
    // One sequence and one window order make three entries, because the window order is queued as
    // an opening and a move. What plays already is not among them.
    ASSERT_EQ(queue.size(), 3u);
    EXPECT_EQ(queue[0].szSequence, kIntro);
    EXPECT_EQ(queue[0].nPlayMode, LX_PLAY_NUM_TIMES);
    EXPECT_EQ(queue[0].nCount, 5);
    EXPECT_EQ(queue[1].nType, LX_DISPLAY_QUEUE::WindowOpen);
    EXPECT_EQ(queue[1].nArg1, 1);
    EXPECT_EQ(queue[2].nType, LX_DISPLAY_QUEUE::WindowMove);
    EXPECT_EQ(queue[2].nWindow, 2);
    // Callers count rows and columns from 1, the queue from 0: row 3 and column 9 arrive as 2 and
    // 8.
    EXPECT_EQ(queue[2].nArg1, 2);
    EXPECT_EQ(queue[2].nArg2, 8);

    // A level beyond the last one is the last one.
    ASSERT_TRUE(m_signs.SetDimming("", "Main", LX_DIM_MANUAL_LEVEL, 300));
    ASSERT_TRUE(m_signs.GetSignConfig("", "Main", setup));
    EXPECT_EQ(setup.dimLevel, 255);
    // In photocell mode the same parameter sets an offset instead of a level. It is held to its
    // lowest value, so -100 reads back as -64.
    ASSERT_TRUE(m_signs.SetDimming("", "Main", LX_DIM_PHOTOCELL, -100));
    ASSERT_TRUE(m_signs.GetSignConfig("", "Main", setup));
    EXPECT_EQ(setup.dimOffset, -64);
}

TEST_F(SignFacadeApart, ListsAreWhole) {
    std::vector<std::string> names;
    // Gives 24 names of 26 characters. Starting at 10 keeps all numbers at two digits, so their
    // order as text and as numbers is the same, and the list can be compared as it stands.
    for (int i = 10; i < 34; ++i) {
        names.push_back("A sign with a long name " + std::to_string(i));
        m_computer.SetSign(names.back());
    }
    const std::string file = "C:\\" + std::string(200, 'x') + ".SQX";
    SaveSequence(file, m_computer.ConfigOf(names[0]), 1);
    // Starts the program directly, because Start() would add "Main" and "North" to the list.
    m_service.Start();

    std::vector<std::string> found;
    EXPECT_TRUE(m_signs.GetSignList(".", found));
    EXPECT_EQ(found, names);
    ASSERT_TRUE(m_signs.PlaySequence(".", names[0], file, LX_PLAY_SEL_FRAME, 1));  // which stays
    // While the selected frame stays, nothing is taken from the queue, so exactly 20 entries are
    // left. Each path has 207 characters, 4140 together, which makes for a long reply.
    for (int i = 0; i < 20; ++i) ASSERT_TRUE(m_signs.QueueSequence(".", names[0], file, LX_PLAY_CONTINUOUS, 0));
    std::vector<LX_DISPLAY_QUEUE> queue;
    EXPECT_TRUE(m_signs.GetQueue(".", names[0], queue));
    ASSERT_EQ(queue.size(), 20u);
    EXPECT_EQ(queue.back().szSequence, file);
}

TEST_F(SignFacadeApart, TheConnectionComesBackByItself) {
    Start();
    EXPECT_TRUE(m_signs.BlankSign("LOCAL", "Main"));
    EXPECT_TRUE(m_signs.IsConnected("."));
    // The connection is known as "." whichever alias made it, and IsConnected does not translate
    // the alias it is given.
    EXPECT_FALSE(m_signs.IsConnected("Local"));

    { CLxCmnSS().ConnectService("Elsewhere"); }  // nobody else's business
    // The failed attempt was made by another object, so this one stays on its service and the form
    // without a name still works.
    EXPECT_TRUE(m_signs.BlankSign("Main"));
    EXPECT_FALSE(m_signs.BlankSign("Elsewhere", "Main"));
    EXPECT_EQ(m_signs.GetLastError(), kAway);
    // Naming this computer again is enough to leave the failed choice behind, and the success also
    // clears its text.
    EXPECT_TRUE(m_signs.BlankSign("", "Main"));
    EXPECT_EQ(m_signs.GetLastError(), "");

    m_service.Stop();
    // The connection was in use a moment ago. Its loss gives the text for a missing service, not
    // "Could not blank sign".
    EXPECT_FALSE(m_signs.BlankSign("", "Main"));
    EXPECT_EQ(m_signs.GetLastError(), kAway);
    m_service.Start();
    // No ConnectService is needed after the restart: the form with the server's name connects
    // anew.
    EXPECT_TRUE(m_signs.BlankSign("", "Main"));
}

TEST_F(SignFacadeApart, EveryFailureHasItsText) {
    Start();
    Target t{.sign = "Nobody", .input = 99, .bulbs = "x"};
    // Needed for the forms without a server's name in the loop below.
    ASSERT_TRUE(m_signs.ConnectService("."));
    for (const Operation& operation : kOperations) {
        EXPECT_FALSE(operation.here(m_signs, t)) << operation.name;
        // No reason follows the text, even for operations that can add one about a file. Week.SDX
        // was not even saved here, yet "Could not run schedule" stands alone: the unknown sign
        // decides.
        EXPECT_EQ(m_signs.GetLastError(), operation.failure) << operation.name;
        EXPECT_FALSE(operation.on(m_signs, t, "local")) << operation.name;
        EXPECT_EQ(m_signs.GetLastError(), operation.failure) << operation.name;
    }
    m_service.Stop();
    // Without a service, what the operation was no longer counts: every entry gives the same text.
    // Only the form with the server's name is tried.
    for (const Operation& operation : kOperations) {
        EXPECT_FALSE(operation.on(m_signs, t, "")) << operation.name;
        EXPECT_EQ(m_signs.GetLastError(), kAway) << operation.name;
    }
}

TEST_F(SignFacadeApart, FilesPlayByTheirKind) {
    Start();
    ASSERT_TRUE(m_signs.ConnectService("."));
    // The kind is read from the ending whatever its case, and "AVI" goes the same way as "SQX", so
    // both give the text of PlaySequence.
    for (const char* file : {"C:\\Missing.AVI", "C:\\Missing.sqx"}) {
        EXPECT_FALSE(m_signs.PlayFile("Main", file, LX_PLAY_CONTINUOUS, 0));
        EXPECT_EQ(m_signs.GetLastError(), "Could not play sequence: The file was not found.");
    }
    EXPECT_FALSE(m_signs.PlayFile("Main", "C:\\Missing.SDX", LX_PLAY_CONTINUOUS, 0));
    EXPECT_EQ(m_signs.GetLastError(), "Could not run schedule: The file was not found.");
    // The file exists but holds no sequence, which has to give another reason than a missing file.
    platform::WriteWhole("C:\\Other.SQX", "text");
    EXPECT_FALSE(m_signs.QueueSequence("Main", "C:\\Other.SQX", LX_PLAY_CONTINUOUS, 0));
    EXPECT_EQ(m_signs.GetLastError(), "Could not queue sequence: The file is cut off, or made for something else.");
    // A folder with a sequence's name exists but can't be read as a file. This brings about the
    // reason for unreadable files without touching any permissions.
    platform::MakeFolder("C:\\Closed.SQX");
    EXPECT_FALSE(m_signs.PlaySequence("Main", "C:\\Closed.SQX", LX_PLAY_CONTINUOUS, 0));
    EXPECT_EQ(m_signs.GetLastError(),
              "Could not play sequence: The sign service may not read it. Copy it to the data folder.");
    // A script is accepted without a look at its file, so a missing one succeeds where a sequence
    // or schedule would fail.
    EXPECT_TRUE(m_signs.PlayFile("Main", "C:\\Missing.SCX", LX_PLAY_CONTINUOUS, 0));
    EXPECT_TRUE(m_signs.EndScript("Main"));
    EXPECT_FALSE(m_signs.PlayFile("", "Main", "C:\\Intro.txt", LX_PLAY_CONTINUOUS, 0));
    EXPECT_EQ(m_signs.GetLastError(), "");

    // A buffer of 10 is enough for success, one of 0 is refused.
    OutBytes picture(10), none(0);
    EXPECT_TRUE(m_signs.GetDIB("Main", picture));
    EXPECT_FALSE(m_signs.GetDIB("Main", none));
    EXPECT_EQ(m_signs.GetLastError(), "Could not get DIB from sign service");
}

TEST_F(SignFacadeApart, FramesAreRefusedWithAReason) {
    Start();
    ASSERT_TRUE(m_signs.PlaySequence("", "Main", kIntro, LX_PLAY_SEL_FRAME, 1));
    // The loop below asks until the sign has taken up the sequence and reports how many frames it
    // has; before that there is no last frame to select.
    SignFrameStatus status;
    while (m_signs.GetFrameStatus("Main", status) && status.frameCount == 0) platform::Sleep(10);
    // Frame numbers include the count itself: in a sequence of 3 frames, 3 would be the last one
    // allowed.
    EXPECT_TRUE(m_signs.SelectFrame("Main", status.frameCount));
    EXPECT_FALSE(m_signs.SelectFrame("Main", 77));
    EXPECT_EQ(m_signs.GetLastError(),
              platform::Format("Could not show selected frame: The sequence has %d frames.", status.frameCount));
    // The sign still plays as "Sel Frame". Stepping is refused for the mode, not for the number of
    // steps.
    EXPECT_FALSE(m_signs.SingleStep("Main", 1));
    EXPECT_EQ(m_signs.GetLastError(), "Could not single step: The sign does not play \"Single Step\".");
}

// A service that says whatever a test wants, and remembers what it was told.
class ScriptedSigns : public testing::Test {
protected:
    // Registers the answers first, then starts the server, then connects. The checks are EXPECT
    // because ASSERT returns from its function with a statement that constructors don't allow.
    ScriptedSigns() {
        using namespace signclient;
        // One answer serves all calls that reply with text. It reads m_reply when called, so a
        // test can change the reply between two operations.
        const auto text = [this](Text, OutBytes& reply) { return reply.SetText(m_reply); };
        m_server.Answer(lxssPing, [] {});
        m_server.Answer(lxssGetStatus, text);
        m_server.Answer(lxssGetConfig, text);
        m_server.Answer(lxssGetQueue, text);
        m_server.Answer(lxssListWindows, text);
        // Refuses without filling in anything, for the test that a failure keeps what the caller
        // had.
        m_server.Answer(lxssGetFrameStatus, [](Text, OutBytes&, Long&, Long&, Long&, Long&, Long&) { return false; });
        // Notes the order even when it then refuses it, so that tests see what was sent and not
        // only what worked.
        m_server.Answer(lxssWindowEnable, [this](Text, Long window, Long open) {
            m_told.push_back({window, open});
            return m_obeys;
        });
        // Refuses each move, so SetWindowState can succeed only where it sends none.
        m_server.Answer(lxssWindowMove, [this](Text, Long, Long row, Long column) {
            m_told.push_back({row, column});
            return false;
        });
        // Keeps the mode as the number that arrived, to show what a bool becomes on the way.
        m_server.Answer(lxssSetRTDPreviewMode, [this](Long input, Long mode) { m_told.push_back({input, mode}); });
        // Counts the calls that are being answered at the same moment. The sleep holds each one
        // long enough for another to overlap, if the facade let it. std::max<int> is spelled out
        // because an atomic and an int give no common type to deduce.
        m_server.Answer(lxssNextItem, [this](Text) {
            m_mostAtOnce = std::max<int>(m_mostAtOnce, ++m_atOnce);
            platform::Sleep(1);
            --m_atOnce;
        });
        EXPECT_EQ(m_server.Start(), 0u);
        EXPECT_TRUE(m_signs.ConnectService({}));
    }

    // Declared first, so it is there before the server starts and goes after it.
    platform::TestRoot m_root;
    platform::CallServer m_server{signclient::kSignService};
    CLxCmnSS m_signs;
    std::string m_reply;
    bool m_obeys = true;
    // What was ordered, in the order of arrival. The meaning of a pair depends on the call: window
    // and open, row and column, or input and mode.
    std::vector<std::pair<int, int>> m_told;
    std::atomic<int> m_atOnce = 0, m_mostAtOnce = 0;
};

TEST_F(ScriptedSigns, ShowNothingWhileNoneOfTheirScheduleCanBeRead) {
    // The reply names both a schedule and a sequence, but only the schedule reaches the caller;
    // the sequence comes out empty.
    m_reply = "C:\\Week.SDX\tC:\\Temp\\LxSign\\Main.SQX\t1\t1\t0\t0";
    SignPlayStatus status;
    ASSERT_TRUE(m_signs.GetSignStatus("Main", status));
    EXPECT_EQ(status.schedule, "C:\\Week.SDX");
    EXPECT_EQ(status.sequence, "");
}

TEST_F(ScriptedSigns, NumbersOutOfRangeCountAsOthers) {
    // The mode in the reply, and what the caller must get: 12 passes unchanged, 13 and -1 lie
    // outside the range and become 1, and text that is no number becomes 0.
    const std::pair<const char*, int> modes[] = {{"13", 1}, {"-1", 1}, {"0", 0}, {"12", 12}, {"x", 0}};
    for (auto [text, mode] : modes) {
        m_reply = std::string("\t\t7\t") + text + "\t8\t0";
        // Filled beforehand, to show that the empty fields of the reply overwrite older names
        // instead of leaving them.
        SignPlayStatus status{.schedule = "a", .sequence = "b"};
        ASSERT_TRUE(m_signs.GetSignStatus("Main", status));
        EXPECT_EQ(status.schedule + status.sequence, "");
        EXPECT_EQ(status.frame, 7);
        EXPECT_EQ(status.mode, mode) << text;
        EXPECT_EQ(status.count, 8);
    }

    SignSetup setup;
    // The last two numbers, 300 and -100, must come out as 255 and -64, so the facade keeps these
    // limits even if a service does not.
    m_reply = "16\t80\t16\t4\t\t6\t0\t300\t-100";
    ASSERT_TRUE(m_signs.GetSignConfig("Main", setup));
    EXPECT_EQ(setup.color, LX_MONO1);
    EXPECT_EQ(setup.pixelTech, LX_INCANDESCENT);
    EXPECT_EQ(setup.dimMode, LX_DIM_MANUAL_DIM);
    EXPECT_EQ(setup.dimLevel, 255);
    EXPECT_EQ(setup.dimOffset, -64);

    m_reply = "24\t96";  // a short reply leaves the rest as it was
    ASSERT_TRUE(m_signs.GetSignConfig("Main", setup));
    EXPECT_EQ(setup.rows, 24);
    // This is the 255 from the reply before, since the same setup is passed again and only the
    // fields that arrived are written.
    EXPECT_EQ(setup.dimLevel, 255);
}

TEST_F(ScriptedSigns, AFailureLeavesWhatWasKnown) {
    // Holds values as from an earlier success. Whoever polls can keep showing them when one call
    // fails.
    SignFrameStatus status{.sequence = "A.SQX", .frame = 3, .mode = LX_PLAY_CONTINUOUS};
    EXPECT_FALSE(m_signs.GetFrameStatus("Main", status));
    EXPECT_EQ(status.sequence, "A.SQX");
    EXPECT_EQ(status.frame, 3);
    EXPECT_EQ(status.mode, LX_PLAY_CONTINUOUS);
}

TEST_F(ScriptedSigns, AQueueEndsWhereItIsCut) {
    // One entry to a line, its fields between tabs. The third line has one field fewer than the
    // second, so the list ends before it, with two entries. In the first, the 5 is delivered as 1.
    m_reply = "2\t3\t5\n1\tA.SQX\t4\t9\n1\tB.SQX\t4\n";
    std::vector<LX_DISPLAY_QUEUE> queue;
    ASSERT_TRUE(m_signs.GetQueue("Main", queue));
    ASSERT_EQ(queue.size(), 2u);
    EXPECT_EQ(queue[0].nArg1, 1);
    EXPECT_EQ(queue[1].szSequence, "A.SQX");
}

TEST_F(ScriptedSigns, WindowsCountFromOne) {
    // One window to a line: sign, open, row and column, the places counted from 0. The second
    // line, with 0 and 9, is therefore window 2 at row 1 and column 10. The third is cut off and
    // does not count as a window.
    m_reply = " \t0\t0\t0\nNorth\t1\t0\t9\nSouth\t1\n";
    SignWindow window;
    ASSERT_TRUE(m_signs.GetWindowState("Main", 2, window));
    EXPECT_EQ(window.sign, "North");
    EXPECT_TRUE(window.isOpen);
    EXPECT_EQ(window.row, 1);
    EXPECT_EQ(window.column, 10);
    // 0 and -1 lie before the first window, 3 is the line that was cut off, and 4 and 17 lie
    // behind the end.
    for (int missing : {0, 3, 4, 17, -1}) {
        EXPECT_FALSE(m_signs.GetWindowState("Main", missing, window)) << missing;
        EXPECT_EQ(m_signs.GetLastError(), "");
    }

    // A row of 0 means no move: only the pair (4, 1) is sent. The next call does the same with a
    // column of 0 and sends (4, 0).
    EXPECT_TRUE(m_signs.SetWindowState("Main", 4, true, 0, 5));
    EXPECT_TRUE(m_signs.SetWindowState("Main", 4, false, 5, 0));
    // Both places are given, so the opening (4, 1) is followed by the move (0, 4), which the
    // server refuses.
    EXPECT_FALSE(m_signs.SetWindowState("Main", 4, true, 1, 5));
    EXPECT_EQ(m_signs.GetLastError(), "Could not move window");
    // Now the opening itself is refused and no move may follow, so the list below ends with a
    // single (4, 1).
    m_obeys = false;
    EXPECT_FALSE(m_signs.SetWindowState("Main", 4, true, 1, 5));
    EXPECT_THAT(m_told,
                ElementsAre(std::pair(4, 1), std::pair(4, 0), std::pair(4, 1), std::pair(0, 4), std::pair(4, 1)));
}

TEST_F(ScriptedSigns, PreviewModesKeepAnEarlierText) {
    // The scripted server has no answer for this call, so it fails and leaves a text behind.
    EXPECT_FALSE(m_signs.BlankSign("Main"));
    // The 7 turns into true as a bool and arrives as 1, not as 7.
    EXPECT_TRUE(m_signs.SetRTDPreviewMode(3, 7));
    EXPECT_EQ(m_signs.GetLastError(), "Could not blank sign");
    EXPECT_TRUE(m_signs.SetRTDPreviewMode("", 3, false));
    EXPECT_EQ(m_signs.GetLastError(), "");
    EXPECT_THAT(m_told, ElementsAre(std::pair(3, 1), std::pair(3, 0)));
}

TEST_F(ScriptedSigns, ThreadsWaitForEachOther) {
    std::vector<platform::Thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back("caller", [] {
            // Each thread has an object of its own, as the class demands. What makes the calls
            // wait must therefore be shared by the whole process.
            CLxCmnSS signs;
            for (int k = 0; k < 20; ++k) EXPECT_TRUE(signs.NextItem("", "Main"));
        });
    threads.clear();
    // Read only after the thread objects are gone. With 80 calls from four threads, a single
    // overlap would make it 2 or more.
    EXPECT_EQ(m_mostAtOnce, 1);
}

// "North" is this computer itself, called as another one would be, and stands at the site "Stadium".
TEST(DialledSigns, AreReachedWhileTheirSiteIsConnected) {
    constexpr char kNetwork[] = "Software\\Tavrion\\Orvid\\V5.0\\Network";
    // A loopback address: calls to "North" take the way to another computer but never leave this
    // one.
    constexpr char kAddress[] = "127.0.0.8";
    platform::TestRoot root;
    auto network = platform::SettingsKey::Create(platform::Hive::Machine, kNetwork);
    network->SetText("Address", kAddress);
    // Taken from the process number, between 20000 and 29999, so that tests running side by side
    // seldom meet: process 12345 gets 22345.
    network->SetNumber("Port", 20'000 + getpid() % 10'000);
    platform::SettingsKey::Create(platform::Hive::Machine, std::string(kNetwork) + "\\Machines")
        ->SetText("North", kAddress);
    // The temporary stream closes at the end of this statement. The file has to be complete by
    // then, because the next line leaves it readable by its owner and no longer writable.
    std::ofstream(root.Folder() / "calls.key") << std::string(64, '5');
    std::filesystem::permissions(root.Folder() / "calls.key", std::filesystem::perms::owner_read);

    // Two services take part: one for the signs, and one that is asked which phone-book entries
    // are connected.
    platform::CallServer server(signclient::kSignService), remote(remoteclient::kRemoteService);
    server.Answer(signclient::lxssPing, [] {});
    server.Answer(signclient::lxssBlankSign, [](std::string_view) {});
    // The answer below refers to this variable, so changing it later connects the site without
    // restarting anything.
    bool isConnected = false;
    remote.Answer(remoteclient::lxrsPing, [] {});
    remote.Answer(remoteclient::lxrsListConnectedPhoneEntries,
                  [&](OutBytes& entries) { return entries.SetText(isConnected ? "Stadium" : ""); });
    ASSERT_EQ(server.Start(), 0u);
    ASSERT_EQ(remote.Start(), 0u);

    CLxCmnSS signs;
    EXPECT_TRUE(signs.BlankSign("North", "Main"));
    // Refused although "North" has just answered: the entry behind the line feed decides, not
    // whether the computer can be reached.
    EXPECT_FALSE(signs.BlankSign("North\nStadium", "Main"));
    EXPECT_EQ(signs.GetLastError(), kAway);
    // The refused name has replaced the earlier choice, so the form without a name does not fall
    // back to the connection to "North".
    EXPECT_FALSE(signs.BlankSign("Main"));
    isConnected = true;
    EXPECT_TRUE(signs.BlankSign("North\nStadium", "Main"));
    // All three names for this computer are refused behind an entry, even now that the site is
    // connected. None may quietly reach the local signs instead.
    for (const char* noName : {"Local\nStadium", ".\nStadium", "\nStadium"}) {
        EXPECT_FALSE(signs.BlankSign(noName, "Main")) << "of this computer";
        EXPECT_EQ(signs.GetLastError(), kAway);
    }
}

}  // namespace
