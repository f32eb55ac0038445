#include "services/capture/capture_service.h"

#include <cstdio>
#include <filesystem>

#include <gmock/gmock.h>
#include <unistd.h>

#include "libs/datafile/registry.h"
#include "libs/facades/capture_service.h"
#include "libs/facades/sign_service.h"
#include "platform/testing/other_process.h"
#include "platform/testing/virtual_line.h"
#include "services/capture/capture_testing.h"
#include "services/sign/sign_testing.h"

namespace captureservice {

namespace {

using testing::ElementsAre;

template <class Condition>
bool Await(const Condition& condition) {
    const int64_t until = platform::Ticks() + 30 * platform::kTicksPerSecond;
    while (!condition() && platform::Ticks() < until) platform::Sleep(10);
    return condition();
}

// A program of its own, which can be killed at any moment.
int RunProgram(const char* name) {
    const std::string program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / name;
    return std::freopen("/dev/null", "w", stdout) ? execl(program.c_str(), name, "-debug", nullptr) : 1;
}

TEST(CaptureServiceProgram, GoesOnWhenTheSignServiceIsBack) {
    signservice::SignComputer computer;
    computer.SetSign("Main");
    CLxRegistry::SetInputParams(1, {.size = 32});
    platform::VirtualLine line("COM1");
    const std::string file = TestCapture{.input = Port(CLxFileCRtdPort::kSerial, 1),
                                         .outputs = {Port(CLxFileCRtdPort::kSerial, 60)},
                                         .transmissions = {Framed({"SendRealTimeData 1 1 Local 1 0"})}}
                                 .Save("C:\\Scores.cpx");
    CLxRegistry::SetActiveCRtdFiles(std::vector{file});

    CLxCmnSS signs;
    const auto shows = [&signs](std::string_view text) {
        platform::OutBytes data(text.size());
        return signs.GetRealTimeData("Local", 0, data, 0, 0) && data.All() == text;
    };
    std::optional<platform::OtherProcess> signService([] { return RunProgram("LXSS"); });
    const platform::OtherProcess captureService([] { return RunProgram("LxCRtdS"); });
    CLxCRtdClient captures;
    EXPECT_TRUE(Await([&] { return signs.ConnectService("Local") && captures.Connect(); }));
    std::string status;
    std::vector<std::string> statuses;
    EXPECT_TRUE(captures.GetInputStatus(file, status));
    EXPECT_EQ(status, "COM1,9600,8,N");
    EXPECT_TRUE(captures.GetOutputStatus(file, statuses));
    EXPECT_THAT(statuses, ElementsAre("Error: COM60 Failed to open"));
    EXPECT_FALSE(captures.GetInputStatus("C:\\SCORES.cpx", status)) << "names count as they were stored";
    EXPECT_EQ(captures.GetLastError(), "Could not get file input status.");

    line.Send(
        "\x02"
        "A\x03");
    EXPECT_TRUE(Await([&] { return shows("A"); }));
    signService->Kill();
    line.Send(
        "\x02"
        "B\x03");
    signService.emplace([] { return RunProgram("LXSS"); });
    EXPECT_TRUE(Await([&] { return shows("B"); }));
}

}  // namespace

}  // namespace captureservice
