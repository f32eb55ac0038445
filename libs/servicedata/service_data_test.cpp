/*
 * Checks what ServiceData knows of a service that runs in this same process. The first test puts a
 * sign computer behind a call server, the second a server with made-up answers that can be held
 * back. As news arrives in the background, the tests wait with qWaitFor, which keeps the event
 * loop running meanwhile, before they compare.
 */
#include "libs/servicedata/service_data.h"

#include <QTest>

#include <gtest/gtest.h>

#include "libs/signclient/signclient.h"
#include "platform/link/call_server.h"
#include "platform/time/event.h"
#include "platform/window/loop.h"
#include "services/sign/data/rtd_testing.h"
#include "services/sign/sign_calls.h"
#include "services/sign/sign_testing.h"

namespace {

using namespace signservice;

TEST(ServiceData, IsWhatTheSignsOfThisComputerShow) {
    SignComputer computer;
    ServiceData data;
    std::string text;
    EXPECT_TRUE(data.ShowsSamples());
    EXPECT_FALSE(data.GetData(0, 0, 1, text));
    EXPECT_FALSE(data.TestAndClearChange(0));

    CLxRegistry::SetInputParams(1, {.size = 32});
    CRtdInput& input = computer.Service().inputs[0];
    ASSERT_TRUE(StartInput(computer.Service(), 1));
    // The length is given because the text has a zero as its second byte. It lies at offset 3,
    // where it is read again below.
    ASSERT_TRUE(input.SetDisplayData(3, std::string_view("\x81\x00 12", 5), true));
    platform::CallServer server(signclient::kSignService);
    StartRpcServer(server, computer.Service());

    EXPECT_TRUE(QTest::qWaitFor([&] { return !data.ShowsSamples(); }));
    EXPECT_TRUE(data.TestAndClearChange(0));
    EXPECT_FALSE(data.TestAndClearChange(0));
    ASSERT_TRUE(data.GetData(0, 3, 5, text));
    EXPECT_EQ(text, std::string("\x81\x00 12", 5));
    // Bytes 30 to 34 are asked for, but the input has 32.
    EXPECT_FALSE(data.GetData(0, 30, 5, text)) << "beyond its end";
    EXPECT_FALSE(data.GetData(9, 0, 1, text)) << "an input that is not in use";
    EXPECT_EQ(data.GetTemperatureFreq(99), 0u);

    ASSERT_TRUE(input.SetDisplayData(3, "13", true));
    // The new text arrives with later news, so the flag has to come before the text is read.
    EXPECT_TRUE(QTest::qWaitFor([&] { return data.TestAndClearChange(0); }));
    ASSERT_TRUE(data.GetData(0, 3, 2, text));
    EXPECT_EQ(text, "13");
    StopRpcServer(server, computer.Service());
    EXPECT_TRUE(QTest::qWaitFor([&] { return data.ShowsSamples(); }));
    platform::FinishWork();
}

TEST(ServiceData, KeepsWhatIsKnownWhileTheServiceHangs) {
    platform::TestRoot root;
    CLxRegistry::SetInputParams(1, {.size = 2});
    platform::Event mayAnswer(platform::Event::Manual, true);
    platform::CallServer server(signclient::kSignService);
    server.Answer(signclient::lxssPing, [&] { mayAnswer.Wait(); });
    server.Answer(signclient::lxssGetRTDChangeFlag, [](int32_t, int32_t& changes) { changes = 7; });
    server.Answer(signclient::lxssGetRealTimeDataEx,
                  [](int32_t, platform::OutBytes& data, int32_t, int32_t) { return data.SetBytes("42"); });
    server.Answer(signclient::lxssGetTemperatureFreq, [](int32_t sensor, int32_t& value) { value = 100 * sensor; });
    ASSERT_EQ(server.Start(), 0u);
    ServiceData data;
    EXPECT_TRUE(QTest::qWaitFor([&] { return !data.ShowsSamples(); }));
    EXPECT_EQ(data.GetTemperatureFreq(3), 300u) << "though nobody has looked before";
    // Sensor 27 is not among kSensors. Asking for it has it read in a later round, which gives 100
    // * 27 = 2700.
    EXPECT_TRUE(QTest::qWaitFor([&] { return data.GetTemperatureFreq(27) == 2700; }));

    mayAnswer.Reset();
    std::string text;
    const int64_t start = platform::Ticks();
    // A call that waited for the service would be stuck here, as the event is set again only after
    // the loop.
    for (int picture = 0; picture < 100; ++picture) {
        EXPECT_FALSE(data.ShowsSamples());
        data.TestAndClearChange(0);
        EXPECT_TRUE(data.GetData(0, 0, 2, text));
        EXPECT_EQ(data.GetTemperatureFreq(27), 2700u);
        QCoreApplication::processEvents();
    }
    EXPECT_LT(platform::Ticks() - start, platform::kTicksPerSecond);
    // Lets a ping that still waits end before the server and the event go.
    mayAnswer.Set();
    platform::FinishWork();
}

}  // namespace
