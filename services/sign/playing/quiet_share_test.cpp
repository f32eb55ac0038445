// Signs that play from a share which stops answering.
#include "platform/testing/quiet_share.h"

#include <filesystem>

#include <gtest/gtest.h>

#include "libs/facades/sign_service.h"
#include "platform/base/root.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"
#include "platform/link/call_server.h"
#include "platform/sound/recording_device.h"
#include "services/sign/sign_calls.h"
#include "services/sign/sign_testing.h"

namespace signservice {

namespace {

using platform::kTicksPerMillisecond;
using platform::Ticks;

class QuietShareTest : public testing::Test {
protected:
    QuietShareTest() {
        for (const auto& folder : {behind, at}) std::filesystem::create_directories(folder);
        platform::MapDrive("B:", behind);
        platform::MapDrive("S:", at);
        share.emplace(behind, at);
    }
    void SetUp() override {
        if (!share->IsThere()) GTEST_SKIP() << "this machine lets nobody mount a share";
    }

    // Whoever still waits learns that the share is gone.
    void TearDown() override {
        share.reset();
        platform::Sleep(200);
        EXPECT_TRUE(platform::DoInFolder("C:\\", [] {}));
    }

    template <class Condition>
    static int64_t MillisecondsUntil(Condition condition) {
        const int64_t start = Ticks();
        while (!condition() && Ticks() - start < 20'000 * kTicksPerMillisecond) platform::Sleep(2);
        return (Ticks() - start) / kTicksPerMillisecond;
    }

    SignComputer computer;
    const std::filesystem::path behind = platform::RootFolder() / "behind", at = platform::RootFolder() / "share";
    std::optional<platform::QuietShare> share;
};

TEST_F(QuietShareTest, HoldsUpNoOrderThatDoesWithoutIt) {
    computer.SetSign("Main");
    const auto save = [&](const char* path, int frames) {
        SaveSequence(path, computer.ConfigOf("Main"), frames,
                     [](int, CLxGphFrame& frame) { frame.GphHdr()->holdTime = 1; });
    };
    save("B:\\Film.SQX", 2000);
    save("C:\\Local.SQX", 3);
    CSign& sign = computer.StartSign("Main");
    computer.Resume();
    const auto play = [&](const char* path) { return sign.PlaySequence(path, LX_PLAY_CONTINUOUS, 0, Store::No); };
    const auto plays = [&](const char* path) {
        return [&sign, path] { return sign.State()->currentSequence == path; };
    };
    ASSERT_TRUE(play("S:\\Film.SQX"));
    MillisecondsUntil(plays("S:\\Film.SQX"));
    share->Hang();
    const auto starves = [&] { return sign.Ring().Count() == 0; };
    ASSERT_LT(MillisecondsUntil(starves), 15'000);

    EXPECT_TRUE(play("C:\\Local.SQX"));
    EXPECT_LT(MillisecondsUntil(plays("C:\\Local.SQX")), 500);
    EXPECT_LT(MillisecondsUntil([&] { return !play("S:\\Film.SQX"); }), 4000);
    EXPECT_LT(MillisecondsUntil([&] { return !play("S:\\Film.SQX"); }), 500);
    platform::CallServer server(signclient::kSignService);
    StartRpcServer(server, computer.Service());
    CLxCmnSS signs;
    EXPECT_FALSE(signs.PlaySequence(".", "Main", "S:\\Film.SQX", LX_PLAY_CONTINUOUS, 0));
    EXPECT_EQ(signs.GetLastError(), "Could not play sequence: The folder does not answer.");
    EXPECT_FALSE(signs.PlaySequence(".", "Main", "C:\\Film.SQX", LX_PLAY_CONTINUOUS, 0));
    EXPECT_EQ(signs.GetLastError(), "Could not play sequence: The file was not found.");
    StopRpcServer(server, computer.Service());
    share->Answer();
    EXPECT_LT(MillisecondsUntil([&] { return play("S:\\Film.SQX"); }), 1000);
    MillisecondsUntil(plays("S:\\Film.SQX"));
    share->Hang();
    MillisecondsUntil(starves);
    EXPECT_LT(MillisecondsUntil([&] {
                  computer.Service().Stop();
                  return true;
              }),
              3000);
}

TEST_F(QuietShareTest, HoldsUpNoServiceThatKeepsItsDataThere) {
    CLxRegistry::SetFileLocations("C:\\ORVID", "S:\\Data");
    computer.Service().log.Start(0);
    share->Hang();
    computer.Service().log.AddLogEntry("Main", "C:\\A.SQX", 1000);
    platform::Sleep(500);
    EXPECT_LT(MillisecondsUntil([&] {
                  computer.Service().Stop();
                  return true;
              }),
              6000);
}

TEST_F(QuietShareTest, SilencesNoOtherSound) {
    const platform::SoundFormat format{8000, 1};
    for (const char* path : {"B:\\Horn.wav", "C:\\Bell.wav"})
        platform::WriteWhole(path,
                             platform::WaveFile(format, std::vector<int16_t>(800, path[0] == 'B' ? 8192 : 16384)));
    const auto device = std::make_shared<platform::RecordingDevice>();
    platform::SetSoundDevice(device);
    CSoundPlayer& player = computer.Service().sound;
    player.Start(computer.Service());
    share->Hang();
    player.PlayFile("S:\\Horn.wav", 0, 1, 1);
    platform::Sleep(100);
    player.PlayFile("C:\\Bell.wav", 0, 1, 2);
    platform::Sleep(1000);
    EXPECT_LT(MillisecondsUntil([&] {
                  player.StopThread();
                  return true;
              }),
              500);
    platform::SetSoundDevice(nullptr);
    ASSERT_EQ(device->sounds.size(), 1u);
    EXPECT_EQ(device->sounds[0].samples.front(), 0.5f);
}

// Which would stay silent as long as it plays.
TEST_F(QuietShareTest, EndsASoundThatComesToNoEnd) {
    const auto save = [](const char* path, size_t seconds) {
        const std::vector<int16_t> samples(seconds * 8000, 8192);
        ASSERT_EQ(platform::WriteWhole(path, platform::WaveFile({8000, 1}, samples)), 0u);
    };
    save("B:\\March.wav", 600);
    save("C:\\Bell.wav", 1);
    const auto device = std::make_shared<platform::RecordingDevice>();
    platform::SetSoundDevice(device);
    CSoundPlayer& player = computer.Service().sound;
    player.Start(computer.Service());
    player.PlayFile("S:\\March.wav", 0, 1, 1);
    MillisecondsUntil([&] { return device->soundCount > 0; });
    share->Hang();
    const int64_t silent = MillisecondsUntil([&] {
        player.PlayFile("C:\\Bell.wav", 0, 2, 2);
        platform::Sleep(100);
        return device->soundCount == 2;
    });
    EXPECT_GT(silent, 3000) << "a moment without an answer is no end";
    EXPECT_LT(silent, 12'000);
    player.StopThread();
    platform::SetSoundDevice(nullptr);
}

}  // namespace

}  // namespace signservice
