/*
 * Checks colours at three levels: the master table with its mono and other set-ups, the palettes
 * and ramps that processes share, and the functions that turn single bulbs into colours and back.
 * Expected colours are written as 0xRRGGBB and go through Rgb. SetColorValues changes the colours
 * of the whole process, so a test that calls it has to put them back for those that follow.
 */
#include <numeric>

#include <gtest/gtest.h>

#include "libs/bulbconv/bulb_testing.h"
#include "libs/bulbconv/master_colors.h"
#include "libs/bulbconv/shared_colors.h"
#include "platform/base/trace.h"
#include "platform/testing/other_process.h"
#include "platform/testing/test_root.h"

using platform::Color;

namespace {

// Color lists blue first, so the lowest byte comes first: 0x123456 becomes blue 0x56, green 0x34,
// red 0x12.
constexpr Color Rgb(uint32_t rgb) {
    return {static_cast<uint8_t>(rgb), static_cast<uint8_t>(rgb >> 8), static_cast<uint8_t>(rgb >> 16)};
}

// Compares successive entries from `first` on and goes on after a mismatch, so that one run shows
// all wrong entries.
void ExpectEntries(const MasterColors& colors, size_t first, std::initializer_list<uint32_t> expected) {
    for (uint32_t rgb : expected) {
        EXPECT_EQ(colors[first], Rgb(rgb)) << "entry " << first;
        ++first;
    }
}

// These entries skip levels that formats of 4 bits have already. Red rises by 4 from 0x01 to 0x15
// and then jumps to 0x1D, because the level between them, 0x190B08, is entry 16.
TEST(MasterColors, LevelsOf6BitsFollowFromThoseOf4) {
    ExpectEntries(MasterColors(), 64,
                  {0x010002, 0x050103, 0x090304, 0x0D0505, 0x110706, 0x150907, 0x1D0D09, 0x210F0A, 0x25110B, 0x381A13,
                   0x3E1D15, 0x442017});
}

TEST(MasterColors, MonoBulbsHaveTheColorThatTheUserPicked) {
    MasterColors colors;
    colors.SetUpForMono(kMonoRed);
    colors.BuildMasterColorTable();
    ExpectEntries(colors, 1, {0xFF0000, 0, 0, 0, 0xE18C00, 0xAA0000, 0, 0, 0, 0x550000, 0, 0, 0, 0xFF0A00, 0x80C800});
    ExpectEntries(colors, 16, {0x110000, 0x220000});
    ExpectEntries(colors, 28, {0x250000});
    // The same gap as above: red rises by 2 up to 0x0F and goes on at 0x13, as 0x11 is in entry
    // 16.
    ExpectEntries(colors, 64,
                  {0x050000, 0x070000, 0x090000, 0x0B0000, 0x0D0000, 0x0F0000, 0x130000, 0x150000, 0x170000});

    // 7 is no BulbMonoColor. The full level in entry 1 turns black, while entry 16 keeps the red
    // of the set-up before.
    colors.SetUpForMono(7);
    ExpectEntries(colors, 1, {0});
    ExpectEntries(colors, 16, {0x110000});

    // Marks two neighbours to find where SetUpForOthers stops: entry 29 gets its colour back,
    // entry 30 keeps the mark.
    colors.Set(29, Rgb(1));
    colors.Set(30, Rgb(2));
    colors.SetUpForOthers();
    ExpectEntries(colors, 16, {0x190B08});
    ExpectEntries(colors, 29, {0x490000, 0x000002});
}

TEST(MasterColors, FormatsShareTheirLevels) {
    // Kept to be restored below, since later tests in this process expect the usual level,
    // 0x190B08.
    const BulbLevelColors former = *GetColorValues(1, LX_MONO16);
    const Color color = Rgb(0x123456);
    // Level 7 of 6 bits and level 1 of 4 bits are one entry, so a change through one format shows
    // in the others.
    SetColorValues(7, LX_MONO64, {{}, {}, {}, color});
    EXPECT_EQ(GetColorValues(1, LX_MONO16)->white, color);
    // Only the lowest 4 bits of the level count here: 17 is read as 1.
    EXPECT_EQ(GetColorValues(1 + 16, LX_QUAD64K)->white, color);
    SetColorValues(1, LX_MONO16, former);

    // Level 8 has no counterpart among the levels of 4 bits. It is computed from them, so setting
    // it has no effect.
    const Color computed = GetColorValues(8, LX_MONO64)->white;
    SetColorValues(8, LX_MONO64, {{}, {}, {}, color});
    EXPECT_EQ(GetColorValues(8, LX_MONO64)->white, computed);
    EXPECT_FALSE(GetColorValues(1, LX_TRI3));
    EXPECT_EQ(GetColorValues(2, LX_QUAD256)->green, Rgb(0x24B242));
}

// The other process takes the lock and rests without giving it back. The test gets past the
// constructor only if SharedColors does not wait for the lock forever.
TEST(SharedColors, AreThereThoughAStoppedProcessKeepsTheirLock) {
    platform::TestRoot root;
    platform::OtherProcess stopped([]() -> int {
        platform::NamedLock lock("LxBulbCv");
        lock.LockFor(0);
        platform::OtherProcess::Rest();
    });
    SharedColors colors;
    EXPECT_EQ(colors.RGB64()[63], (Color{255, 255, 255}));
    EXPECT_EQ(colors.Ramps([](LevelRamps& ramps) { ramps[0][0] = 7; })[0][0], 7);
}

TEST(SharedColors, ProcessesHaveOnePalette) {
    platform::TestRoot root;
    std::vector<std::string> lines;
    // The hook refers to `lines`, so the former one has to return before this test ends, but after
    // the last SharedColors has written its line.
    auto former = platform::SetTraceHook([&](std::string_view line) { lines.emplace_back(line); });
    {
        platform::OtherProcess other([] {
            SharedColors colors;
            platform::OtherProcess::LetGoOn();
            platform::OtherProcess::Rest();
            return 0;
        });
        // Attaches while the other process holds the palette, hence the line about data already
        // initialized.
        SharedColors colors;
        EXPECT_EQ(colors.Tri256()[0x1F], Rgb(0x2DD200));
        EXPECT_EQ(colors.Tri256()[0xF1], Rgb(0xFF2A00));
        EXPECT_EQ(colors.RGB64()[0b110110], Rgb(0xFF55AA));
        LevelRamps ramps = colors.Ramps([](LevelRamps& shared) { shared[1][2] = 3; });
        EXPECT_EQ(ramps[1][2], 3);
        // A killed process never signs off, so the count still says 1 when `colors` goes. The
        // memory is gone with its last user all the same, and the next SharedColors starts afresh.
        other.Kill();  // its lock and its share end with it
    }
    { SharedColors colors; }
    platform::SetTraceHook(former);
    EXPECT_EQ(lines, (std::vector<std::string>{"LxBulbCv.dll  Shared data already initialized. \n",
                                               "LxBulbCv.dll  The are 1 processes still attached. \n",
                                               "LxBulbCv.dll  Initializing shared data. \n",
                                               "LxBulbCv.dll  All processes are detached. \n"}));
}

TEST(SingleColors, BulbsShowColors) {
    platform::TestRoot root;
    // Level 0 is black even in an unknown format; other levels have no colour there. Packed levels
    // put their first colour in the highest bits: 0x12F in LX_RGB4K is blue 1, green 2, red 15,
    // shown as 0xF02010. In LX_RGB64, 0b110110 is red 3, green 1, blue 2, in steps of 85.
    struct {
        int format;
        uint32_t position, packed;
        std::optional<Color> color;
    } const cases[] = {
        {99, 0, 0, Rgb(0)},
        {99, 0, 1, std::nullopt},
        {LX_MONO4, 2, 3, Rgb(0xFAF2E6)},
        {LX_QUAD256, 3, 2, Rgb(0xB4A789)},
        {LX_QUAD256, 1, 2, Rgb(0x24B242)},
        {LX_TRI3, 0, 2, Rgb(0xFF0A00)},
        {LX_TRI256, 0, 0x1F, Rgb(0x2DD200)},
        {LX_RGB64, 0, 0b110110, Rgb(0xFF55AA)},
        {LX_RGB4K, 0, 0x12F, Rgb(0xF02010)},
        {LX_RGB32KB, 0, 31 << 10 | 1, Rgb(0xF80008)},
        {LX_RGB16M, 0, 0x123456, Rgb(0x563412)},
    };
    for (const auto& test : cases)
        EXPECT_EQ(GetRGBValue(static_cast<tag_LX_SIGN_COLOR>(test.format), test.position, test.packed), test.color)
            << test.format << " " << test.packed;
    // 7 is cut to the 2 bits of LX_RGB64, which leaves 3, the full level.
    EXPECT_EQ(Bulb2RGB(LX_RGB64, 0, {.red = 7}), Rgb(0xFF0000));  // higher bits are ignored
    EXPECT_EQ(Bulb2RGB(LX_NO_COLOR, 0, {}), std::nullopt);
}

TEST(SingleColors, ColorsBecomeLevels) {
    platform::TestRoot root;
    // Both types list blue first: the colour has red 200 and the result red 12.
    EXPECT_EQ(ConvRGB2Bulb(LX_MONO16, {50, 100, 200}), (SLxBulbValue{1, 5, 12, 3}));
    EXPECT_EQ(ConvRGB2Bulb(LX_QUAD16, platform::kWhite), (SLxBulbValue{1, 1, 1, 1}));
    EXPECT_EQ(ConvRGB2Bulb(LX_QUAD256, {10, 10, 10}), SLxBulbValue{});
    // Position 1 is green, so the answer is the level for 100 alone.
    EXPECT_EQ(GetColorLevel(LX_QUAD64K, 1, {50, 100, 200}), 5u);
    EXPECT_EQ(GetColorLevel(LX_NO_COLOR, 1, {50, 100, 200}), std::nullopt);

    // What a colour becomes shows that colour again, as well as the format can.
    const Color color = Rgb(0xC86432);
    // RGB formats drop low bits instead of rounding: red 200 becomes 200 >> 6 = 3 in LX_RGB64 and
    // is shown as 0xFF, though 0xAA would be nearer. LX_TRI256 has no blue to show.
    for (auto [format, shown] : {std::pair{LX_RGB16M, 0xC86432u},
                                 {LX_RGB16MB, 0xC86432u},
                                 {LX_RGB64, 0xFF5500u},
                                 {LX_RGB4K, 0xC06030u},
                                 {LX_RGB32KB, 0xC86030u},
                                 {LX_TRI256, 0xD26600u}})
        EXPECT_EQ(GetRGBValue(format, 0, *GetColorLevel(format, 0, color)), Rgb(shown)) << kSignColorNames[format];
}

TEST(SingleColors, ExactColorsAreFound) {
    platform::TestRoot root;
    // A colour that is off by one in blue finds nothing in LX_MONO1, and a level of LX_QUAD256
    // need not exist in LX_QUAD64K. LX_RGB4K has too many colours for an exact search and takes 1,
    // 3, 5 for 0x123456.
    struct {
        tag_LX_SIGN_COLOR format;
        uint32_t color;
        SLxBulbValue value;
    } const cases[] = {
        {LX_MONO1, 0xFAF2E6, {.red = 1}},
        {LX_MONO1, 0xFAF2E5, {}},
        {LX_MONO16, 0x190B08, {.red = 1}},
        {LX_QUAD256, 0x24B242, {.green = 2}},
        {LX_QUAD64K, 0x24B242, {}},
        {LX_QUAD64K, 0xCD0000, {.red = 10}},
        {LX_TRI3, 0xFF0A00, {.red = 1}},
        {LX_TRI256, 0x2DD200, {.green = 15, .red = 1}},
        {LX_RGB64, 0xFF55AA, {.blue = 2, .green = 1, .red = 3}},
        {LX_RGB4K, 0x123456, {.blue = 5, .green = 3, .red = 1}},
    };
    for (const auto& test : cases)
        EXPECT_EQ(RGB2Bulb(test.format, Rgb(test.color)), test.value) << kSignColorNames[test.format];
    // No value at all, unlike the zeros for a known format that lacks the colour.
    EXPECT_EQ(RGB2Bulb(LX_NO_COLOR, {}), std::nullopt);
}

}  // namespace
