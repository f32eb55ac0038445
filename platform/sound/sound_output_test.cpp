/*
 * Plays made-up sounds through SoundOutput and checks how long they take, what the device receives
 * and when streams end. The first tests run on a driven clock with the silent or the recording
 * device. The later ones open a card through ALSA settings of their own, or with no descriptors to
 * be had.
 */
#include "platform/sound/sound_output.h"

#include <cstdlib>
#include <fstream>

#include <gtest/gtest.h>
#include <sys/resource.h>

#include "platform/sound/recording_device.h"
#include "platform/sound/sound_card.h"
#include "platform/testing/test_root.h"

namespace platform {
namespace {

constexpr SoundFormat kFormat{44100, 2};

// Gives the same value in each sample; 16384 of 32768 is read back as 0.5, which the tests below
// compare with.
std::unique_ptr<SoundSource> Sound(const SoundFormat& format, double seconds, int16_t value = 0) {
    const std::vector<int16_t> samples(static_cast<size_t>(format.rate * seconds) * format.channels, value);
    return OpenSamples(WaveFormat(format, 1, 16), {reinterpret_cast<const char*>(samples.data()), samples.size() * 2});
}

// Until nothing plays any more; gives the seconds that it took.
double PlayToEnd(SoundOutput& output) {
    const int64_t start = Ticks();
    int64_t next = output.Feed();
    // IsPlaying ends the loop, not the moment that Feed gives: that is still the end of the tail
    // when the last sound has been written.
    for (; output.IsPlaying(); next = output.Feed()) SleepUntil(next);
    return static_cast<double>(Ticks() - start) / kTicksPerSecond;
}

TEST(SoundOutput, SoundsTakeTheirTimeByTheClock) {
    const DrivenClock clock;
    const auto silent = OpenSoundDevice();
    SoundOutput output(*silent);
    ASSERT_TRUE(output.Play(Sound(kFormat, 60)));
    ASSERT_TRUE(output.Play(Sound(kFormat, 1.5)));
    EXPECT_EQ(output.SoundsLeft(), 2u);
    // The last sleep goes on to the end of the tail, 0.2 seconds after the sound, so about 61.7 is
    // measured and the tolerance has to be wider than that.
    EXPECT_NEAR(PlayToEnd(output), 61.5, 0.25);
    EXPECT_EQ(output.SoundsLeft(), 0u);

    output.Play(Sound(kFormat, 60));
    // One call fills the device's buffer only, so most of the minute is still queued when Stop
    // drops it.
    output.Feed();
    EXPECT_TRUE(output.IsPlaying());
    output.Stop();
    EXPECT_FALSE(output.IsPlaying());
}

TEST(SoundOutput, AnotherFormatEndsWhatPlays) {
    const DrivenClock clock;
    RecordingDevice device;
    SoundOutput output(device);
    output.Play(Sound(kFormat, 60));
    output.Feed();
    Sleep(1000);
    output.Play(Sound({8000, 1}, 1, 16384));
    EXPECT_NEAR(PlayToEnd(output), 1, 0.25);
    ASSERT_EQ(device.sounds.size(), 2u);
    // The recording stream notes its end when it is destroyed, which the second Play does. Only
    // the sleep moved the clock between, so it is exactly one second.
    EXPECT_EQ(device.sounds[0].end - device.sounds[0].start, kTicksPerSecond);
    EXPECT_EQ(device.sounds[1].samples, std::vector(8000, 0.5f));
}

class SoundCard : public testing::TestWithParam<const char*> {};

// The sound system writes to a file what a card would play. It names a bare device first, and the one that programs
// share may be closed to this one.
TEST_P(SoundCard, GetsTheSamples) {
    const TestRoot root;
    const auto file = root.Folder() / "played.raw", settings = root.Folder() / "asound.conf";
    // With "default" the fourth entry replaces the third. With "sysdefault" the third stays and
    // leads to card 31, so the search has to go on to the other name.
    std::ofstream(settings) << "pcm.nowhere { type null }\n"
                            << "pcm.bare { type plug slave.pcm nowhere }\n"
                            << "pcm.default { type hw card 31 }\n"
                            << "pcm.!" << GetParam() << " { type file slave.pcm nowhere format raw file " << file
                            << " }\n"
                            << "ctl.!default { type hw card 0 }\n";
    // Has to come before OpenSoundCard, which makes ALSA read its settings.
    setenv("ALSA_CONFIG_PATH", settings.c_str(), 1);
    {
        const auto card = OpenSoundCard();
        ASSERT_TRUE(card);
        SoundOutput output(*card);
        ASSERT_TRUE(output.Play(Sound(kFormat, 0.1, 16384)));
        PlayToEnd(output);
    }
    unsetenv("ALSA_CONFIG_PATH");

    std::ifstream played(file, std::ios::binary);
    // Has room for 44100 samples, more than are expected, so that surplus ones would be noticed.
    std::vector<float> samples(kFormat.rate);
    played.read(reinterpret_cast<char*>(samples.data()), static_cast<std::streamsize>(samples.size() * 4));
    samples.resize(static_cast<size_t>(played.gcount()) / 4);
    // 0.1 seconds are 4410 frames, and two channels make 8820 samples.
    EXPECT_EQ(samples, std::vector(8820, 0.5f));
}

INSTANTIATE_TEST_SUITE_P(Shared, SoundCard, testing::Values("default", "sysdefault"));

// Whoever looks for a card at that moment goes on without one.
TEST(SoundOutput, FindsNoCardWhileTooManyFilesAreOpen) {
    rlimit former;
    ASSERT_EQ(getrlimit(RLIMIT_NOFILE, &former), 0);
    // Only the soft limit drops to 0. The hard one stays, so the process may raise the soft one
    // again.
    const rlimit none{0, former.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
    const auto card = OpenSoundCard();
    // Restored before the check, so that a failure is reported with files available again.
    setrlimit(RLIMIT_NOFILE, &former);
    EXPECT_EQ(card, nullptr);
}

}  // namespace
}  // namespace platform
