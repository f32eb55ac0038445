// Signs that play from a share which stops answering.
#include "platform/testing/quiet_share.h"

#include <gtest/gtest.h>

#include "libs/datafile/frames_testing.h"
#include "libs/facades/sign_service.h"
#include "libs/schedulefile/schedule_reader.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"
#include "platform/link/call_server.h"
#include "platform/sound/recording_device.h"
#include "services/sign/playing/frame_gen.h"
#include "services/sign/playing/sequence_loader.h"
#include "services/sign/schedule/schedule_testing.h"
#include "services/sign/sign_calls.h"
#include "services/sign/sign_testing.h"
#include "services/sign/sign_workers.h"

namespace signservice {

namespace {

using platform::kTicksPerMillisecond;
using platform::Ticks;

// The share is reached as S:, while files saved under B: appear on it even when it hangs, so a
// test can prepare them without waiting. The share is optional so that TearDown can remove it
// while the computer still exists.
class QuietShareTest : public testing::Test {
protected:
    void SetUp() override {
        if (!share->IsThere()) GTEST_SKIP() << "this machine lets nobody mount a share";
    }

    // Whoever still waits learns that the share is gone.
    void TearDown() override {
        share.reset();
        platform::Sleep(200);
        // Work in a local folder has to go through again, or threads left waiting for the share
        // would disturb the tests that follow.
        EXPECT_TRUE(platform::DoInFolder("C:\\", [] {}));
    }

    // Whatever waits for the share waits as long as it hangs, and other things are done soon, also on a busy machine.
    static constexpr int64_t kSoon = 60'000 * kTicksPerMillisecond;

    // The condition is asked again every 2 ms, so one that gives an order gives it each time. The
    // result tells whether the minute had passed, not what the condition said last.
    template <class Condition>
    static bool Comes(Condition condition) {
        const int64_t end = Ticks() + kSoon;
        while (!condition() && Ticks() < end) platform::Sleep(2);
        return Ticks() < end;
    }
    // The time is measured only after the act returns; one that never returns holds up the test
    // itself.
    template <class Act>
    static bool IsDoneSoon(Act act) {
        const int64_t start = Ticks();
        act();
        return Ticks() - start < kSoon;
    }

    SignComputer computer;
    std::optional<platform::QuietShare> share{std::in_place};
};

TEST_F(QuietShareTest, HoldsUpNoOrderThatDoesWithoutIt) {
    computer.SetSign("Main");
    const auto save = [&](const char* path, int frames) {
        SaveSequence(path, computer.ConfigOf("Main"), frames,
                     [](int, CLxGphFrame& frame) { frame.GphHdr()->holdTime = 1; });
    };
    // Long enough that the sign has to go on reading while it plays. A short film might be in
    // memory as a whole before the share hangs.
    save("B:\\Film.SQX", 2000);
    save("C:\\Local.SQX", 3);
    CSign& sign = computer.StartSign("Main");
    computer.Resume();
    const auto play = [&](const char* path) { return sign.PlaySequence(path, LX_PLAY_CONTINUOUS, 0, Store::No); };
    // The path is captured by value because the inner function is used after the outer one has
    // returned.
    const auto plays = [&](const char* path) { return [&sign, path] { return sign.State()->current.file == path; }; };
    ASSERT_TRUE(play("S:\\Film.SQX"));
    ASSERT_TRUE(Comes(plays("S:\\Film.SQX")));
    share->Hang();
    // An empty ring means that everything read so far has been used, so the sign now depends on
    // the silent share.
    const auto starves = [&] { return sign.Ring().Count() == 0; };
    ASSERT_TRUE(Comes(starves));

    EXPECT_TRUE(play("C:\\Local.SQX"));
    EXPECT_TRUE(Comes(plays("C:\\Local.SQX")));
    // The order may be accepted until the folder is known not to answer, so it is repeated until
    // it is refused. The client call below relies on that.
    EXPECT_TRUE(Comes([&] { return !play("S:\\Film.SQX"); }));
    platform::CallServer server(signclient::kSignService);
    StartRpcServer(server, computer.Service());
    CLxCmnSS signs;
    EXPECT_FALSE(signs.PlaySequence(".", "Main", "S:\\Film.SQX", LX_PLAY_CONTINUOUS, 0));
    EXPECT_EQ(signs.GetLastError(), "Could not play sequence: The folder does not answer.");
    // A missing local file keeps its own message, which shows that the silent share does not
    // colour other errors.
    EXPECT_FALSE(signs.PlaySequence(".", "Main", "C:\\Film.SQX", LX_PLAY_CONTINUOUS, 0));
    EXPECT_EQ(signs.GetLastError(), "Could not play sequence: The file was not found.");
    StopRpcServer(server, computer.Service());
    share->Answer();
    EXPECT_TRUE(Comes([&] { return play("S:\\Film.SQX"); }));
    EXPECT_TRUE(Comes(plays("S:\\Film.SQX")));
    share->Hang();
    EXPECT_TRUE(Comes(starves));
    // Stopping is tried at the worst moment, with the ring empty and the reader waiting for the
    // share.
    EXPECT_TRUE(IsDoneSoon([&] { computer.Service().Stop(); }));
}

TEST_F(QuietShareTest, DrivesOutNothingThatWasAskedForSinceACommandBegan) {
    computer.SetSign("Main");
    for (const char* file : {"B:\\Next.SQX", "C:\\Local.SQX"}) SaveSequence(file, computer.ConfigOf("Main"), 1);
    CSign& sign = computer.StartSign("Main");
    const std::string command = "PlaySequence Local THIS S:\\Next.SQX C 0";
    // Run once while the share answers, to show that the command does set the request. Otherwise
    // the last check could pass with a command that does nothing.
    sign.RunCommand(command);
    EXPECT_EQ(sign.State()->request.file, "S:\\Next.SQX");
    share->Hang();
    // The first command waits for the share and the second is queued behind it, so both are older
    // than the order given below.
    for (const std::string& line : {command, std::string("BlankSign Local THIS")})
        sign.Workers().AddTimedCommand(0, line);
    sign.Workers().Resume();
    platform::Sleep(100);
    EXPECT_TRUE(sign.PlaySequence("C:\\Local.SQX", LX_PLAY_CONTINUOUS, 0, Store::Yes));
    share->Answer();
    platform::Sleep(300);
    // Once the share answers, both old commands can go on, but neither may replace or blank what
    // was ordered after they began.
    EXPECT_EQ(sign.State()->request.file, "C:\\Local.SQX");
}

TEST_F(QuietShareTest, HidesNothingThatIsCorrectedElsewhere) {
    computer.SetSign("Main");
    SaveLitFrames("B:\\Remote.SQX", {{1}});
    SaveLitFrames("C:\\Local.SQX", {{2}});
    // One sequence that takes its parts from both sides, so a look for changes touches the silent
    // share as well as the local file.
    SaveLitFrames("C:\\Both.SQX", {{0, "Local.SQX"}, {0, "S:\\Remote.SQX"}});
    CSign& sign = computer.StartSign("Main");
    computer.Resume();
    const auto hasPassed = [&] { return sign.State()->shown.passes > 0; };
    ASSERT_TRUE(sign.PlaySequence("C:\\Both.SQX", LX_PLAY_CONTINUOUS, 0, Store::No));
    ASSERT_TRUE(Comes(hasPassed));
    share->Hang();
    platform::Sleep(1500);  // it is looked for changes meanwhile
    SaveLitFrames("C:\\Local.SQX", {{80}});
    EXPECT_TRUE(Comes([&] {
        bool isLit = false;
        sign.FrameGen().Pictures().ReadAt(
            Ticks(), [&](const ShownPicture& picture) { isLit = picture.bulbs[9] != std::byte{0}; });
        return isLit;
    }));
    // Without this check the test would also pass if the change had been found only after the
    // share came back.
    EXPECT_TRUE(platform::IsHeldUp("S:\\")) << "it shows only since the share answers again";
}

TEST_F(QuietShareTest, ReadsOnceWhatTakesLongerThanASignWaits) {
    computer.SetSign("Main");
    const SignConfig config = computer.ConfigOf("Main");
    SaveSequence("B:\\Late.SQX", config, 1);
    SequenceLoader loader(config, config.maxFrameRate, computer.StartSign("Main").Ring());
    const auto play = [&] { return loader.Play("S:\\Late.SQX", {}, [] { return false; }); };
    share->Hang();
    EXPECT_FALSE(play());
    // The failed attempt leaves a read under way. This condition tells when it has brought the
    // file, and must not be true while the share hangs.
    const auto hasCome = loader.HasChanged({"S:\\Late.SQX", false});
    EXPECT_FALSE(hasCome());
    share->Answer();
    EXPECT_TRUE(Comes(hasCome));
    share->Hang();
    // The share hangs again, so this can succeed only with what the late read brought.
    EXPECT_TRUE(play());
}

TEST_F(QuietShareTest, PlaysTheDefaultSequenceThatWasChosenWhileTheFormerWasRead) {
    computer.SetSign("Main");
    for (const char* file : {"B:\\Former.SQX", "C:\\Local.SQX"}) SaveSequence(file, computer.ConfigOf("Main"), 1);
    CSign& sign = computer.StartSign("Main");
    computer.Resume();
    const auto setDefault = [&](const char* path) {
        return sign.SetDefaultSequence(path, LX_PLAY_CONTINUOUS, 0, Store::No);
    };
    ASSERT_TRUE(setDefault("S:\\Former.SQX"));
    share->Hang();
    // Stopping makes the sign turn to its default sequence, which lies on the silent share.
    // Waiting until the stop is taken makes sure that the new default is chosen after that.
    sign.StopSequence(Store::Yes);
    ASSERT_TRUE(Comes([&] { return sign.State()->taken.code == LX_PLAY_STOP; }));
    EXPECT_TRUE(setDefault("C:\\Local.SQX"));
    share->Answer();
    // The former sequence can be read now as well, but its late arrival must not win over the
    // newer choice.
    EXPECT_TRUE(Comes([&] { return sign.State()->current.file == "C:\\Local.SQX"; }));
}

TEST_F(QuietShareTest, BringsAScheduleThatTakesLongerThanAnybodyWaits) {
    ASSERT_EQ(SaveSchedule("B:\\Week.SDX", Rows({"SQX A.SQX 8:00 17:00"})), 0u);
    // The old share is removed before the new one is made, so that the two never exist together.
    share.reset();
    share.emplace(3600);
    share->Hang();
    EXPECT_FALSE(ReadScheduleInTime("S:\\Week.SDX"));
    share->Answer();
    // Waits until work in the folder gets through again before the share is made to hang once
    // more.
    EXPECT_TRUE(Comes([] { return platform::DoInFolder("S:\\", [] {}); }));
    share->Hang();
    // Succeeds during the second hang because the read that came too late for the first call has
    // been kept.
    EXPECT_TRUE(ReadScheduleInTime("S:\\Week.SDX"));
    platform::Thread answer("answer", [&] {
        // Answers half a second after the usual patience has run out, so an ordered schedule has
        // to be waited for longer than that.
        platform::Sleep(platform::kFolderPatience + 500);
        share->Answer();
    });
    ASSERT_EQ(SaveSchedule("B:\\Day.SDX", Rows({"SQX A.SQX 8:00 17:00"})), 0u);
    EXPECT_TRUE(ReadOrderedSchedule("S:\\Day.SDX"));
}

TEST_F(QuietShareTest, HoldsUpNoServiceThatKeepsItsDataThere) {
    CLxRegistry::SetFileLocations("C:\\ORVID", "S:\\Data");
    // The log starts while the share still answers; the entry comes during the hang, so Stop meets
    // one that cannot be written yet.
    computer.Service().log.Start(0);
    share->Hang();
    computer.Service().log.AddLogEntry("Main", "C:\\A.SQX", 1000);
    platform::Sleep(500);
    EXPECT_TRUE(IsDoneSoon([&] { computer.Service().Stop(); }));
}

TEST_F(QuietShareTest, SilencesNoOtherSound) {
    const std::vector<int16_t> samples(800);
    ASSERT_EQ(platform::WriteWhole("B:\\Horn.wav", platform::WaveFile({8000, 1}, samples)), 0u);
    // The two files differ in their rate, by which the last check tells which of them reached the
    // device.
    ASSERT_EQ(platform::WriteWhole("C:\\Bell.wav", platform::WaveFile({11025, 1}, samples)), 0u);
    const auto device = std::make_shared<platform::RecordingDevice>();
    platform::SetSoundDevice(device);
    CSoundPlayer& player = computer.Service().sound;
    player.Start(computer.Service());
    share->Hang();
    // Ordered first and left waiting for its file, so the bell succeeds only if it does not have
    // to wait behind it.
    player.PlayFile("S:\\Horn.wav", 0, 1, 1);
    platform::Sleep(100);
    player.PlayFile("C:\\Bell.wav", 0, 1, 2);
    EXPECT_TRUE(Comes([&] { return device->soundCount > 0; }));
    EXPECT_TRUE(IsDoneSoon([&] { player.StopThread(); }));
    // The device is set for the whole process, so it is taken away again before the test ends.
    platform::SetSoundDevice(nullptr);
    ASSERT_EQ(device->sounds.size(), 1u);
    EXPECT_EQ(device->sounds[0].format.rate, 11025u);
}

// Which would stay silent as long as it plays.
TEST_F(QuietShareTest, EndsASoundThatComesToNoEnd) {
    const auto save = [](const char* path, size_t seconds) {
        const std::vector<int16_t> samples(seconds * 8000, 8192);
        ASSERT_EQ(platform::WriteWhole(path, platform::WaveFile({8000, 1}, samples)), 0u);
    };
    // Ten minutes are 4.8 million samples, far more than are likely to be read before the share
    // hangs, so the sound runs dry in the middle.
    save("B:\\March.wav", 600);
    save("C:\\Bell.wav", 1);
    const auto device = std::make_shared<platform::RecordingDevice>();
    platform::SetSoundDevice(device);
    CSoundPlayer& player = computer.Service().sound;
    player.Start(computer.Service());
    player.PlayFile("S:\\March.wav", 0, 1, 1);
    ASSERT_TRUE(Comes([&] { return device->soundCount > 0; }));
    share->Hang();
    const int64_t start = Ticks();
    EXPECT_TRUE(Comes([&] {
        // The bell is ordered again every 100 ms until the device gets a second sound, which
        // happens only after the stalled one has been given up.
        player.PlayFile("C:\\Bell.wav", 0, 2, 2);
        platform::Sleep(100);
        return device->soundCount == 2;
    }));
    // A lower bound as well: giving up within three seconds would cut off sounds at every short
    // delay of a share.
    EXPECT_GT(Ticks() - start, 3000 * kTicksPerMillisecond) << "a moment without an answer is no end";
    player.StopThread();
    platform::SetSoundDevice(nullptr);
}

}  // namespace

}  // namespace signservice
