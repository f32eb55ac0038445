/*
 * Exercises the client functions against a real call server that lives in the same process as the
 * test. A call goes through the client connection to the server, which acts on the service of the
 * fixture. The tests then compare the returned error with the signs' state, or read the result
 * back with a second call. Settings, signs, input and sequence file have to exist before the
 * server opens, and the client connects last.
 */
#include "services/sign/sign_calls.h"

#include <gtest/gtest.h>

#include "libs/datafile/sequence_file.h"
#include "libs/signclient/signclient.h"
#include "platform/link/call_server.h"
#include "platform/store/settings.h"
#include "platform/testing/test_root.h"
#include "services/sign/data/rtd_messages.h"
#include "services/sign/service_context.h"
#include "services/sign/sign.h"

namespace signservice {

namespace {

using namespace signclient;

constexpr char kFile[] = "C:\\Intro.SQX";

// A service with two signs, whose threads wait, one that was not started, and one input without a port.
class SignCalls : public testing::Test {
protected:
    // Start and StartInput are given no sizes, so the settings are written before them. The
    // sequence file is created with the same 16 rows and 80 columns as the signs. A failed ASSERT
    // leaves SetUp at once and the test body is skipped, but TearDown still runs.
    void SetUp() override {
        SetNumbers("Signs\\Main", {{"Rows", 16}, {"Cols", 80}, {"Color_Tech", LX_MONO1}, {"Pixel_Tech", LX_LED}});
        SetNumbers("Signs\\North", {{"Rows", 16}, {"Cols", 80}, {"Color_Tech", LX_MONO1}, {"Pixel_Tech", LX_LED}});
        SetNumbers("RTD\\Input1",
                   {{"Source_Type", 0}, {"Source_Protocol", 0}, {"Size", 32}, {"Baud_Rate", 9600}, {"Data_Bits", 8}});
        for (const char* name : {"Name", "Source", "Parity", "Default_Input_Tpl"}) Key("RTD\\Input1").SetText(name, "");

        // The sign at index 1 stays unstarted between the two others, so whatever walks through
        // the signs has to step over it: the list expected further down is "Main\nNorth".
        for (int i = 0; i < 3; ++i) m_service.signs.push_back(std::make_unique<CSign>(m_service));
        ASSERT_TRUE(m_service.signs[0]->Start("Main", 1));
        ASSERT_TRUE(m_service.signs[2]->Start("North", 3));
        ASSERT_TRUE(StartInput(m_service, 1));

        CLxSequenceFile file;
        ASSERT_TRUE(file.OpenCreate(kFile, 16, 80, LX_MONO1, LX_LED));
        ASSERT_TRUE(file.Update());

        StartRpcServer(m_server, m_service);
        ASSERT_EQ(lxssConnectSign("."), 0u);
    }
    // The server closes while the signs still run. The ping before the disconnect shows that a
    // connected client gets an error from a closed server instead of waiting. The connection
    // belongs to the client library and not to the fixture, so it has to be given up here for the
    // next test to connect afresh.
    void TearDown() override {
        StopRpcServer(m_server, m_service);
        EXPECT_EQ(lxssPing(), platform::kRpcServerUnavailable);
        lxssDisconnectSign();
        m_service.SignalStop();
        m_service.inputs[0].Stop();
    }

    static platform::SettingsKey Key(std::string_view path) {
        return *platform::SettingsKey::Create(platform::Hive::Machine,
                                              std::string(platform::kProductKey) + "\\" + std::string(path));
    }
    static void SetNumbers(std::string_view path, std::initializer_list<std::pair<const char*, uint32_t>> values) {
        auto key = Key(path);
        for (const auto& [name, value] : values) key.SetNumber(name, value);
    }

    // The order of these members matters: they are destroyed from the last to the first. The
    // server goes before the service and its signs, and after the SignalStop in TearDown, as
    // StopRpcServer demands. The root outlives both.
    platform::TestRoot m_root;
    ServiceContext m_service;
    platform::CallServer m_server{kSignService};
};

TEST_F(SignCalls, UnknownModesPlayContinuously) {
    const struct {
        Long mode;
        uint32_t request;
    } cases[] = {{-1, LX_PLAY_CONTINUOUS}, {0, LX_PLAY_CONTINUOUS}, {13, LX_PLAY_CONTINUOUS}, {4, LX_PLAY_NUM_TIMES}};
    for (const auto& one : cases) {
        // "MAIN" reaches the sign started as "Main", so case does not count in names. The request
        // can be read from the state as soon as the call returns. Modes -1, 0 and 13 become
        // continuous play, yet the 3 is kept as the value in each case.
        EXPECT_EQ(lxssPlaySequence("MAIN", kFile, one.mode, 3), 0u);
        EXPECT_EQ(m_service.signs[0]->State()->request.code, one.request);
        EXPECT_EQ(m_service.signs[0]->State()->request.value, 3u);
        EXPECT_EQ(lxssSetDefaultSequence("Main", kFile, one.mode, 3), 0u);
        EXPECT_EQ(m_service.signs[0]->State()->defaultSequence.code, one.request);
    }
}

TEST_F(SignCalls, RefusedFilesAreTwoAndAllElseIs87) {
    Long frequency;
    const struct {
        const char* what;
        // The calls are made while the table is being built, from top to bottom, so the stop at
        // the end runs after all the refusals. The loop below only compares.
        Error result, expected;
    } cases[] = {
        {"play", lxssPlaySequence("Main", "C:\\None.SQX", 1, 1), 2},
        {"queue", lxssQueueSequence("Main", "C:\\None.SQX", 1, 1), 2},
        {"default", lxssSetDefaultSequence("Main", "C:\\None.SQX", 1, 1), 2},
        {"check", lxssCheckSequence("Main", "C:\\None.SQX"), 2},
        {"schedule", lxssRunSchedule("Main", "C:\\None.SDX", 0), 2},
        {"file, unknown sign", lxssPlaySequence("South", kFile, 1, 1), 87},
        {"unnamed sign", lxssBlankSign(""), 87},
        {"window", lxssWindowEnable("Main", 17, 1), 87},
        {"dimming mode", lxssSetDimming("Main", -1, 0), 87},
        {"picture of the wrong size", lxssShowFrame("Main", "x"), 87},
        {"calibration file", lxssSendCalibrationFile("Main", 9), 87},
        {"sensor", lxssGetTemperatureFreq(4, frequency), 87},
        {"stop", lxssStopSequence("Main"), 0},
    };
    for (const auto& one : cases) EXPECT_EQ(one.result, one.expected) << one.what;
}

TEST_F(SignCalls, TellWhatOtherProgramsOrdered) {
    Long playing, schedule, dimming;
    // A negative age is not recent, nor is one of 60,000 or more.
    const auto isRecent = [](Long age) { return age >= 0 && age < 60'000; };
    EXPECT_EQ(lxssBlankSign("Main"), 0u);
    EXPECT_EQ(lxssGetOrderAges("Main", playing, schedule, dimming), 0u);
    EXPECT_FALSE(isRecent(playing) || isRecent(schedule) || isRecent(dimming)) << "of its own or none";

    // All calls of this test come from one program, so an order of another one has to be written
    // straight into the sign.
    m_service.signs[0]->orders->schedule = m_service.signs[0]->orders->playing = {"other", platform::Ticks()};
    // Orders of the asking program neither count for it nor hide those of others: the dimming
    // stays without a recent age, and the schedule keeps the one of "other" although it was just
    // ended from here.
    EXPECT_EQ(lxssSetDimming("Main", LX_DIM_MANUAL_LEVEL, 9), 0u);
    EXPECT_EQ(lxssEndSchedule("Main"), 0u);
    EXPECT_EQ(lxssGetOrderAges("Main", playing, schedule, dimming), 0u);
    EXPECT_TRUE(isRecent(playing) && isRecent(schedule) && !isRecent(dimming)) << "whatever it has told since";

    *m_service.signs[0]->orders.Hold() = {};
    EXPECT_EQ(lxssPlaySequence("Main", "C:\\None.SQX", LX_PLAY_CONTINUOUS, 0), 2u);
    EXPECT_EQ(m_service.signs[0]->orders->playing.program, "") << "it was refused";
}

TEST_F(SignCalls, TextsEndWhereTheBufferDoes) {
    Key("Sign Control\\Services\\Local Network\\Local").SetText("Servers", "\\\\A\\Orvid\nD:\\Orvid\n\\\\B\\Orvid");
    // Each line has 8 characters, so 16 windows make 128, and 129 with the closing zero. With room
    // for 128 one whole line is dropped and 120 characters remain.
    std::string windows;
    for (int i = 0; i < 16; ++i) windows += " \t0\t0\t0\n";

    const auto signs = [](OutBytes& text) { return lxssListSigns(text); };
    // The sign is captured by value because the inner function runs in the loop below, long after
    // the parameter of the outer one is gone.
    const auto windowsOf = [](const char* sign) { return [=](OutBytes& text) { return lxssListWindows(sign, text); }; };
    const auto servers = [](Long flag) { return [=](OutBytes& text) { return lxssListServers(text, flag); }; };
    const auto statusOf = [](const char* sign) { return [=](OutBytes& text) { return lxssGetStatus(sign, text); }; };
    const auto queueOf = [](const char* sign) { return [=](OutBytes& text) { return lxssGetQueue(sign, text); }; };
    const auto configOf = [](const char* sign) { return [=](OutBytes& text) { return lxssGetConfig(sign, text); }; };
    const struct {
        int line;
        std::function<Error(OutBytes&)> call;
        // Room includes the closing zero. "Main\nNorth" has 10 characters and needs 11; with 10
        // only "Main" is left. The first two servers take 9 + 1 + 8 characters, so 19 just holds
        // them, and error 8 tells that the third is missing.
        size_t room;
        Error result;
        std::string text;  // without its closing zero
    } cases[] = {
        {__LINE__, signs, 11, 0, "Main\nNorth"},
        {__LINE__, signs, 10, 0, "Main"},
        {__LINE__, signs, 5, 87, ""},
        {__LINE__, signs, 0, 87, "none"},
        {__LINE__, windowsOf("Main"), 129, 0, windows},
        {__LINE__, windowsOf("Main"), 128, 0, windows.substr(8)},
        {__LINE__, windowsOf("South"), 129, 87, ""},
        {__LINE__, servers(0), 100, 0, "\\\\A\\Orvid\nD:\\Orvid\n\\\\B\\Orvid"},
        {__LINE__, servers(1), 100, 0, "\\\\A\\Orvid\n\\\\B\\Orvid"},
        {__LINE__, servers(0), 19, 8, "\\\\A\\Orvid\nD:\\Orvid"},
        {__LINE__, servers(0), 0, 87, "none"},
        {__LINE__, statusOf("South"), 100, 87, "ERROR"},
        {__LINE__, statusOf("South"), 5, 87, ""},
        {__LINE__, statusOf("Main"), 1, 0, ""},
        {__LINE__, queueOf("South"), 100, 87, "ERROR"},
        {__LINE__, queueOf("Main"), 100, 0, ""},
        {__LINE__, configOf("Main"), 31, 0, ""},
        {__LINE__, configOf("Main"), 0, 0, "none"},
    };
    for (const auto& one : cases) {
        OutBytes text(one.room);
        EXPECT_EQ(one.call(text), one.result) << one.line;
        // The closing zero is part of the comparison, which tells an empty text (one zero byte)
        // from no text at all, written as "none" in the table.
        EXPECT_EQ(text.All(), one.text == "none" ? std::string() : one.text + '\0') << one.line;
    }
}

TEST_F(SignCalls, TheVideoLinkIsAskedOnlyWithinItsRanges) {
    // What a value within its range gives here, as no unit answers. It differs from 87, so the
    // test can tell a call that passed the range check from one that was turned away: brightness
    // 255 gives 4, brightness 256 gives 87.
    constexpr Error kNoUnit = 4;
    const struct {
        const char* what;
        const platform::Procedure<Error(Text, Long)>& send;
        Long most;
    } cases[] = {{"brightness", lxssRxSendBrightness, 255}, {"contrast", lxssRxSendContrast, 127},
                 {"saturation", lxssRxSendSaturation, 127}, {"hue", lxssRxSendHue, 255},
                 {"format", lxssRxSendFormat, 3},           {"input", lxssRxSendInput, 8},
                 {"source", lxssRxSendSource, 3},           {"frame mode", lxssRxSendFrameMode, 6},
                 {"de-interlacing", lxssRxSendDeintMode, 3}};
    for (const auto& one : cases) {
        EXPECT_EQ(one.send("Main", one.most), kNoUnit) << one.what;
        EXPECT_EQ(one.send("Main", one.most + 1), 87u) << one.what;
        EXPECT_EQ(one.send("Main", -1), 87u) << one.what;
        // The value 1 lies within each range of the table, so only the unknown sign can be the
        // reason.
        EXPECT_EQ(one.send("South", 1), 87u) << one.what;
    }
}

TEST_F(SignCalls, RealTimeDataGoesWhereItIsSent) {
    // The input holds 32 characters and the calls start at 28, so four are left: "shown" is stored
    // as "show". Input 0 of the calls is the one started as number 1.
    OutBytes data(4);
    auto textOf = [&](Long source) {
        EXPECT_EQ(lxssGetRealTimeDataEx(0, data, 28, source), 0u);
        return std::string(data.All());
    };
    EXPECT_EQ(lxssSetRealTimeDataEx(0, "shown", 28, 0), 0u);  // cut
    EXPECT_EQ(lxssSetRealTimeDataEx(0, "next", 28, 1), 0u);
    EXPECT_EQ(textOf(0), "show");
    EXPECT_EQ(textOf(1), "next");

    // One of the two is enough: the text in preparation takes nothing that is too long.
    EXPECT_EQ(lxssSetRealTimeDataEx(0, "both!", 28, 2), 0u);
    EXPECT_EQ(textOf(0), "both");
    EXPECT_EQ(textOf(1), "next");
    EXPECT_EQ(lxssSetRealTimeDataEx(0, "next!", 28, 1), 87u);
    EXPECT_EQ(lxssBlankRealTimeData(0, 4, 28, 1), 0u);
    EXPECT_EQ(textOf(0), "both");
    EXPECT_EQ(textOf(1), "    ");

    // The nearest values outside 0 (shown), 1 (in preparation) and 2 (both).
    for (Long target : {-1, 3}) {
        EXPECT_EQ(lxssSetRealTimeDataEx(0, "x", 0, target), 87u);
        EXPECT_EQ(lxssGetRealTimeDataEx(0, data, 0, target), 87u);
        EXPECT_EQ(lxssBlankRealTimeData(0, 1, 0, target), 87u);
    }
    for (Long input : {-1, 1, 16}) EXPECT_EQ(lxssSetRealTimeData(input, "x", 0), 87u);
    EXPECT_EQ(lxssGetRealTimeData(0, data, -2), 87u);
}

TEST_F(SignCalls, GenericCommandsGiveNothingBackHoweverMuchRoomThereIs) {
    OutBytes reply, reply2;
    EXPECT_EQ(lxssGenericCommandOut2(1, "data", reply, reply2), 0u);
    EXPECT_EQ(reply.Size() + reply2.Size(), 0u);
    EXPECT_EQ(lxssGenericCommand(2, "data", reply), 87u);
}

}  // namespace

}  // namespace signservice
