/*
 * Writes small wave files and bare samples and checks what comes back as floats. One test goes
 * through the disk and damages the file byte by byte at known places; the other hands over format
 * records and samples in memory. Both drain a source with the same helper and compare whole lists.
 */
#include "platform/sound/sound_source.h"

#include <gtest/gtest.h>

#include "platform/files/file.h"
#include "platform/sound/recording_device.h"
#include "platform/testing/test_root.h"

namespace platform {
namespace {

// Stops at the first 0, so it fits only sources that are never late: those give 0 before their end
// as well.
std::vector<float> ReadAll(SoundSource& sound) {
    std::vector<float> all, some(100);
    while (const size_t count = sound.Read(some))
        all.insert(all.end(), some.begin(), some.begin() + static_cast<ptrdiff_t>(count));
    return all;
}

TEST(SoundSource, ADamagedFileGivesWhatItHas) {
    const TestRoot root;
    const SoundFormat format{8000, 2};
    const std::string file = WaveFile(format, {0, 16384, -16384, 8192});
    std::unique_ptr<SoundSource> sound;
    const auto open = [&](const std::string& bytes) {
        // The last source goes first, so that nothing it may hold of the file stands in the way of
        // writing it anew.
        sound.reset();
        EXPECT_EQ(WriteWhole("C:\\Sound.wav", bytes), 0u);
        sound = OpenSoundFile("C:\\Sound.wav");
        return sound != nullptr;
    };
    ASSERT_TRUE(open(file));
    EXPECT_EQ(sound->Format(), format);
    EXPECT_EQ(ReadAll(*sound), (std::vector{0.0f, 0.5f, -0.5f, 0.25f}));

    std::string longer = file;
    Store32(longer.data() + 42, 0xFFFFFFF0);  // the length of the samples
    ASSERT_TRUE(open(longer));
    EXPECT_EQ(ReadAll(*sound), (std::vector{0.0f, 0.5f, -0.5f, 0.25f}));

    for (const uint16_t channels : {0, 9, 0xFFFF}) {
        std::string other = file;
        // The record begins at 20, behind 12 bytes of file header and 8 of chunk header, and the
        // channels are 2 bytes into it.
        Store16(other.data() + 22, channels);
        EXPECT_FALSE(open(other)) << channels << " channels";
    }
    for (size_t size = 0; size < file.size(); size += 5) {
        EXPECT_LE(open(file.substr(0, size)) ? ReadAll(*sound).size() : 0, 4u);
    }
    EXPECT_FALSE(OpenSoundFile("C:\\Missing.wav"));
}

TEST(SoundSource, BareSamplesAreReadByTheirFormat) {
    // Integers of 8 bits have their zero at 80, so C0 gives 64/128 = 0.5. Those of 16 bits are
    // signed: 4000 gives 16384/32768 = 0.5, and the lone 'x' is half a sample and is dropped.
    const struct {
        uint16_t coding;
        uint32_t bits;
        std::string samples;
        std::vector<float> expected;
    } cases[] = {
        {1, 8, {'\x80', '\xC0', '\0'}, {0, 0.5f, -1}},
        {1, 16, {'\0', '\x40', '\0', '\x80', 'x'}, {0.5f, -1}},
        {3, 32, {'\0', '\0', '\0', '\x3F'}, {0.5f}},
    };
    for (const auto& c : cases) {
        const auto sound = OpenSamples(WaveFormat({11025, 1}, c.coding, c.bits), c.samples);
        ASSERT_TRUE(sound) << c.bits;
        EXPECT_EQ(sound->Format(), (SoundFormat{11025, 1}));
        EXPECT_EQ(ReadAll(*sound), c.expected);
    }
    const std::string samples(100, '\0');
    for (const std::string& format :
         {WaveFormat({11025, 1}, 1, 7), WaveFormat({11025, 1}, 85, 16), std::string("short"),
          WaveFormat({11025, 0}, 1, 8), WaveFormat({0, 1}, 1, 8), WaveFormat({UINT32_MAX, 1}, 1, 8)})
        EXPECT_FALSE(OpenSamples(format, samples));
}

}  // namespace
}  // namespace platform
