/*
 * Checks the palette through its public methods: the standard colours of several formats, what
 * outlives the object, stepping, and loading own colours. Expected colours are mostly compared as
 * the text from TextOf, so these tests lean on palette_cell as well. Settings and paths come from
 * the fixture DesignerTest.
 */
#include "apps/designer/colors/palette.h"

#include "apps/designer/colors/palette_cell.h"
#include "apps/designer/designer_testing.h"

namespace designer {
namespace {

class PaletteTest : public DesignerTest {
protected:
    static int Colors(const Palette& palette) {
        int count = 0;
        for (int slot = 0; slot < Palette::kSlots; ++slot) count += !palette.Slot(slot).IsEmpty();
        return count;
    }

    Palette m_palette{[](Choice) {}};
};

// Slot 15 of the Mono and Quad formats has all bits set and so shows the highest level, while slot
// 1 lights half the bulbs of the even rows and reads "Pattern". Slot 2 is red in LX_RGB16MB but
// blue in LX_RGB16M, where red and blue are exchanged.
TEST_F(PaletteTest, HasStandardColoursForEachFormat) {
    const struct {
        tag_LX_SIGN_COLOR format;
        int colors, slot;
        const char* text;
    } cases[] = {
        {LX_MONO16, 16, 15, "Intensity: 15"},
        {LX_MONO16, 16, 1, "Pattern"},
        {LX_QUAD256, 16, 15, "R: 3\nG: 3\nB: 3\nW: 3"},
        {LX_TRI3, 4, 1, "R: 1\nG: 0"},
        {LX_TRI256, 16, 7, "R: 5\nG: 15"},
        {LX_RGB64, 16, 3, "R: 2\nG: 0\nB: 0"},
        {LX_RGB4K, 16, 12, "R: 0\nG: 15\nB: 15"},
        {LX_RGB16M, 16, 2, "R: 0\nG: 0\nB: 255"},
        {LX_RGB16MB, 16, 2, "R: 255\nG: 0\nB: 0"},
        {LX_RGB32KB, 16, 14, "R: 16\nG: 16\nB: 16"},
    };
    for (const auto& each : cases) {
        m_palette.SetFormat(each.format);
        EXPECT_EQ(Colors(m_palette), each.colors) << each.format;
        EXPECT_EQ(TextOf(m_palette.Slot(each.slot)), each.text) << each.format;
        // Holds because the colours fill the slots from 0 without a gap: 4 colours end at slot 3.
        EXPECT_EQ(m_palette.SlotOf(kForeground), each.colors - 1) << "the brightest";
        EXPECT_EQ(m_palette.SlotOf(kBackground), 0);
    }
}

// A second palette can know the choices from the settings alone, so it proves that they were
// stored, and under separate keys for the two formats.
TEST_F(PaletteTest, KeepsWhatWasChosenForEachFormat) {
    m_palette.SetFormat(LX_TRI3);
    m_palette.Select(kForeground, 3);
    m_palette.Select(kBackground, 9);  // no colour there
    EXPECT_EQ(m_palette.SlotOf(kBackground), 0);
    // Foreground 3 and background 0 change places, which is what `later` must find below.
    m_palette.Swap();
    m_palette.SetFormat(LX_RGB64);
    const BulbPattern mixed(LX_RGB64, SLxBulbValue{1, 2, 3, 0});
    m_palette.SetColor(kForeground, mixed);
    EXPECT_EQ(m_palette.SlotOf(kForeground), -1);
    m_palette.SetColor(kBackground, m_palette.Slot(5));
    EXPECT_EQ(m_palette.SlotOf(kBackground), 5) << "a colour of the palette is known again";

    Palette later([](Choice) {});
    later.SetFormat(LX_TRI3);
    EXPECT_EQ(later.SlotOf(kForeground), 0);
    EXPECT_EQ(later.SlotOf(kBackground), 3);
    later.SetFormat(LX_RGB64);
    EXPECT_EQ(later.Color(kForeground), mixed);
    EXPECT_EQ(later.SlotOf(kBackground), 5);
}

// The foreground starts at slot 3, the last of four, so the first step already wraps to 0 past the
// empty slots.
TEST_F(PaletteTest, StepsThroughColoursAndLevels) {
    m_palette.SetFormat(LX_TRI3);
    for (const int slot : {0, 1, 2, 3}) {
        m_palette.SelectNext(kForeground, true);
        EXPECT_EQ(m_palette.SlotOf(kForeground), slot);
    }
    m_palette.SetFormat(LX_QUAD256);
    m_palette.Select(kForeground, 0);
    // Five steps up end at 3, the highest level of this format, and the step down from 0 stays at
    // 0.
    for (int i = 0; i < 5; ++i) m_palette.Adjust(kForeground, &SLxBulbValue::green, 1);
    m_palette.Adjust(kForeground, &SLxBulbValue::red, -1);
    m_palette.Adjust(kForeground, &SLxBulbValue::white, 1);
    EXPECT_EQ(TextOf(m_palette.Color(kForeground)), "R: 0\nG: 3\nB: 0\nW: 1");
}

TEST_F(PaletteTest, TakesColoursFromASequence) {
    const auto make = [](const std::string& path, uint16_t columns) {
        CLxSequenceFile file;
        ASSERT_TRUE(file.OpenCreate(path, 16, columns, LX_MONO4, LX_LED));
        file.RiffHdr()->compression = LX_COMPRESS_LOSSLESS;
        // 32 bytes are one bit for each of 16 x 16 bulbs. Setting just these gives level 1 of the
        // 3 that the format has.
        for (int i = 1; i <= 3; ++i)
            std::fill_n(dynamic_cast<CLxGphFrame&>(*file.Frame(file.AddFrame(FourCC("grp "), i))).BulbData(), 32,
                        std::byte{0xFF});
        ASSERT_TRUE(file.Update());
    };
    const std::string colors = PathFor("16x16.Mono4.L", "Colors"), wide = PathFor("16x80.Mono4.L", "Wide");
    make(colors, 16);
    make(wide, 80);
    m_palette.SetFormat(LX_MONO4);
    // A refused file must leave the own slots empty, hence still 16 colours.
    EXPECT_FALSE(m_palette.LoadCustom(wide).empty());
    EXPECT_EQ(Colors(m_palette), 16);
    EXPECT_EQ(m_palette.LoadCustom(colors), "");
    // Slot 18 has frame 3, the last one made. Slot 19 would have frame 4, which doesn't exist, and
    // turns dark.
    EXPECT_EQ(TextOf(m_palette.Slot(18)), "Intensity: 1");
    EXPECT_EQ(TextOf(m_palette.Slot(19)), "Intensity: 0");
    m_palette.SetFormat(LX_MONO1);
    EXPECT_EQ(m_palette.LoadCustom(colors),
              "Its colours are for signs of the type Mono4, and the palette on show is for Mono1.");
}

}  // namespace
}  // namespace designer
