/*
 * Checks the tables at their ends, at the cut-off and with coefficients of either sign.
 */
#include "apps/video/color_tables.h"

#include <gmock/gmock.h>

namespace video {

namespace {

using testing::Each;
using testing::Le;

TEST(ColorTables, Gamma) {
    const LevelTable plain = GammaTable(1, 0);
    EXPECT_EQ(plain[0], 23);
    EXPECT_EQ(plain[255], 255);
    const LevelTable cut = GammaTable(2.2, 40);
    EXPECT_EQ(cut[39], 0);
    EXPECT_GT(cut[40], 0);
    // Level 255 would come to 256 without the limit.
    EXPECT_THAT(GammaTable(0.1, 0), Each(Le(255))) << "the unit has no higher level";
}

TEST(ColorTables, Correction) {
    const ColorCorrection none(0, 0);
    EXPECT_EQ(none.signs, 2);
    // 614912 / 1048576 is 0.586, and 255 times that is 149.5, rounded to 150.
    EXPECT_EQ(CorrectionTable(none.green)[255], 150);
    const ColorCorrection turned(-400, -400);
    // Red becomes -648000 / 1048576 = -0.618 and blue is negative too, so bit 0 alone is set.
    EXPECT_EQ(turned.signs, 1);
    EXPECT_EQ(CorrectionTable(turned.red)[255], 158) << "without its sign";
}

}  // namespace

}  // namespace video
