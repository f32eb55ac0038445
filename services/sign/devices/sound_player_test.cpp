#include "services/sign/devices/sound_player.h"

#include <gtest/gtest.h>

#include "platform/files/file.h"
#include "platform/sound/recording_device.h"
#include "services/sign/sign_testing.h"

namespace signservice {

namespace {

using platform::kTicksPerSecond;

constexpr platform::SoundFormat kFormat{8000, 1};

class SoundPlayer : public testing::Test {
protected:
    SoundPlayer() {
        for (const int16_t level : {1, 2})
            platform::WriteWhole(File(level), platform::WaveFile(kFormat, std::vector<int16_t>(80'000, level * 8192)));
        platform::SetSoundDevice(device);
        player.Start(computer.Service());
    }
    ~SoundPlayer() override {
        player.StopThread();
        platform::SetSoundDevice(nullptr);
    }

    // Ten seconds each.
    static std::string File(int level) { return "C:\\" + std::to_string(level) + ".wav"; }

    // What was played, as "level from-to" in tenths of seconds since the test began.
    std::string Played() const {
        std::string text;
        for (const auto& sound : device->sounds) {
            const auto tenths = [&](int64_t time) { return std::to_string((time - start) * 10 / kTicksPerSecond); };
            text += std::to_string(static_cast<int>(sound.samples.front() * 4)) + " " + tenths(sound.start) + "-" +
                    (sound.end ? tenths(sound.end) : "") + " ";
        }
        return text;
    }

    int64_t In(double seconds) const { return start + static_cast<int64_t>(seconds * kTicksPerSecond); }

    SignComputer computer{{.isDriven = true}};
    std::shared_ptr<platform::RecordingDevice> device = std::make_shared<platform::RecordingDevice>();
    CSoundPlayer player;
    const int64_t start = platform::Ticks();
};

TEST_F(SoundPlayer, SoundsBeginWhenTheirFrameIsShown) {
    EXPECT_TRUE(player.PlayFile(File(1), In(0.3), 1, 1));
    EXPECT_TRUE(player.PlayFile(File(2), In(2), 1, 2));
    platform::SleepUntil(In(1));
    EXPECT_EQ(Played(), "1 3- ");
    platform::SleepUntil(In(20));
    ASSERT_EQ(Played(), "1 3-20 2 20-122 ");
    EXPECT_EQ(device->sounds[1].samples.size(), 80'000u);

    EXPECT_TRUE(player.PlayFile(File(1), In(5), 1, 1)) << "late is at once";
    platform::Sleep(100);
    EXPECT_EQ(Played(), "1 3-20 2 20-122 1 200- ");
}

TEST_F(SoundPlayer, ASignStopsItsOwnSound) {
    player.PlayFile(File(1), 0, 1, 1);
    player.Stop(In(1), 2);
    platform::SleepUntil(In(2));
    player.PlayFile(File(2), 0, 2, 2);  // leaves the other one alone
    player.PlayFile("C:\\Missing.wav", 0, 1, 2);
    platform::SleepUntil(In(3));
    EXPECT_EQ(Played(), "1 0- ");
    player.PlayFile({}, In(4), 0, 1);
    platform::SleepUntil(In(5));
    EXPECT_EQ(Played(), "1 0-40 ");
}

TEST_F(SoundPlayer, TellOfFilesThatCannotBePlayed) {
    const auto faultAfter = [&](const std::string& content) {
        platform::WriteWhole("C:\\Horn.wav", content);
        player.PlayFile("C:\\Horn.wav", 0, 2, 1, "Main");  // not heard beside another
        player.PlayFile(File(1), 0, 1, 1, "Main");
        platform::Sleep(1000);
        return computer.Service().FaultsOf("Main");
    };
    EXPECT_EQ(faultAfter("damaged"), "The sound \"C:\\Horn.wav\" cannot be played.");
    EXPECT_EQ(faultAfter(platform::WaveFile(kFormat, std::vector<int16_t>(800, 9))), "");

    player.Stop(0, 1);
    device->isTaken = true;
    EXPECT_EQ(faultAfter("damaged"), "The sound \"C:\\1.wav\" cannot be played. Another program has the sound card.");
    device->isTaken = false;
    EXPECT_EQ(faultAfter("damaged"), "The sound \"C:\\Horn.wav\" cannot be played.");
}

TEST_F(SoundPlayer, SoundsThatAreDueLaterHoldNobodyUp) {
    player.PlayFile(File(1), In(30), 1, 1);
    player.PlayFile(File(2), In(40), 1, 2);
    player.PlayFile(File(2), In(1), 1, 2);
    platform::SleepUntil(In(20));
    EXPECT_EQ(Played(), "2 10-112 ");
    player.Stop(In(25), 1);
    player.PlayFile(File(1), In(50), 1, 1);  // asked for after the stop
    platform::SleepUntil(In(55));
    EXPECT_EQ(Played(), "2 10-112 2 400-500 1 500- ");
}

TEST_F(SoundPlayer, TheSoundCardMayComeLaterAndAgain) {
    device->isThere = false;
    player.Start(computer.Service());
    player.PlayFile(File(1), 0, 1, 1);
    for (int i = 0; i < 2; ++i) {
        platform::Sleep(6000);
        device->isThere = true;
        platform::Sleep(6000);
        player.PlayFile(File(2), 0, 1, 1);
        platform::Sleep(100);
        ASSERT_EQ(std::ssize(device->sounds), i + 1);
        device->isThere = false;
    }
}

std::string Record(size_t size, uint32_t length) {
    return std::string(4, '\0') + platform::WaveFormat(kFormat, 1, 8) + std::string(4, '\0') +
           std::string(reinterpret_cast<const char*>(&length), 4) + std::string(24, '\0') + std::string(size, '\xC0');
}

TEST_F(SoundPlayer, SamplesOfASequenceFollowEachOther) {
    for (int second = 0; second < 6; ++second) {
        EXPECT_TRUE(player.PlayData(Record(8000, second ? 8000 : 0x3FFFF), 0, 1)) << second;
        platform::Sleep(1);
    }
    EXPECT_FALSE(player.PlayData(Record(8000, 8000), 0, 1)) << "four play, two wait";
    platform::SleepUntil(In(10));
    ASSERT_EQ(Played(), "2 0-62 ");
    EXPECT_EQ(device->sounds[0].samples.size(), 48'000u);

    EXPECT_FALSE(player.PlayData(Record(0x40000, 0x40000), 0, 1));
    EXPECT_FALSE(player.PlayData("short", 0, 1));
}

// From the file to the card and the sound device.
TEST(SoundOfASequence, BeginsWithThePictureThatFollowsIt) {
    SignComputer computer{{.isDriven = true}};
    const auto device = std::make_shared<platform::RecordingDevice>();
    platform::SetSoundDevice(device);
    platform::WriteWhole("C:\\Horn.wav", platform::WaveFile(kFormat, std::vector<int16_t>(800, 8192)));
    computer.SetSign("Main", {.hasCard = true});
    SaveSequence("C:\\Goal.SQX", computer.ConfigOf("Main"), 2, [](int number, CLxGphFrame& frame) {
        *frame.BulbData() = std::byte(number);
        frame.GphHdr()->holdTime = 120;
    });
    CLxSequenceFile file;
    ASSERT_TRUE(file.Open("C:\\Goal.SQX", LxOpenEdit));
    ASSERT_EQ(file.AddFrame(FourCC("snd "), 2), 2);
    tag_LX_SND_FRM& sound = *dynamic_cast<CLxSndFrame&>(*file.Frame(2)).SndFrame();
    SetFieldText(sound.path, "C:\\Horn.wav");
    sound.mode = 1;
    ASSERT_TRUE(file.Update());

    CSign& sign = computer.StartSign("Main");
    computer.Service().sound.Start(computer.Service());
    computer.Resume();
    int64_t shown = 0;
    computer.CardOf("Main")->Watch([&](const SignPicture& picture) {
        if (!picture.bulbs.empty() && picture.bulbs[0] == std::byte{2}) shown = picture.since;
    });
    platform::Sleep(10'000);
    sign.PlaySequence("C:\\Goal.SQX", LX_PLAY_NUM_TIMES, 1, Store::No);
    platform::Sleep(5000);
    computer.CardOf("Main")->Watch({});
    ASSERT_EQ(device->sounds.size(), 1u);
    EXPECT_NEAR(static_cast<double>(device->sounds[0].start), static_cast<double>(shown), kTicksPerSecond / 200);
    EXPECT_EQ(device->sounds[0].samples.size(), 800u);
    computer.Service().sound.StopThread();
    platform::SetSoundDevice(nullptr);
}

}  // namespace

}  // namespace signservice
