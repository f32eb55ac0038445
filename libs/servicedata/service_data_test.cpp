#include "libs/servicedata/service_data.h"

#include <gtest/gtest.h>

#include "platform/link/call_server.h"
#include "services/sign/data/rtd_testing.h"
#include "services/sign/managers.h"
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
    ASSERT_TRUE(input.Start(computer.Service(), 1));
    ASSERT_TRUE(input.SetDisplayData(3, std::string_view("\x81\x00 12", 5), true));
    platform::CallServer server(signclient::kSignService);
    StartRpcServer(server, computer.Service());

    EXPECT_FALSE(data.ShowsSamples());
    EXPECT_TRUE(data.TestAndClearChange(0));
    EXPECT_FALSE(data.TestAndClearChange(0));
    ASSERT_TRUE(data.GetData(0, 3, 5, text));
    EXPECT_EQ(text, std::string("\x81\x00 12", 5));
    EXPECT_FALSE(data.GetData(0, 30, 5, text)) << "beyond its end";
    EXPECT_FALSE(data.GetData(9, 0, 1, text)) << "an input that is not in use";
    EXPECT_EQ(data.GetTemperatureFreq(99), 0u);
    StopRpcServer(server, computer.Service());
    EXPECT_TRUE(data.ShowsSamples());
}

}  // namespace
