#include "apps/designer/drawing/bulb_divisions.h"

#include <gtest/gtest.h>

#include "libs/bulbdraw/bulb_picture.h"

namespace designer {
namespace {

// A photograph of 5 x 7 lamps, 10 bulbs apart, that leans to one side. Each lamp's red is its row, its green its
// column.
TEST(DivideImage, GivesEveryLampItsColour) {
    BulbPicture photo(90, 120, LX_RGB16MB);
    const auto lean = [](int y) { return y / 10; };
    for (int y = 20; y < 70; ++y) {
        for (int x = 30; x < 100; ++x) {
            const SLxBulbValue color{.green = static_cast<uint8_t>(x / 10 - 2),
                                     .red = static_cast<uint8_t>(y / 10 - 1)};
            photo.layout.SetBulbPixel(static_cast<uint32_t>(y), static_cast<uint32_t>(x + lean(y)), photo.bulbs.data(),
                                      color);
        }
    }
    // Marks after each two rows and three columns, and at the ends.
    TiePoints marks{4, 4, {}};
    for (int y : {20, 40, 60, 70})
        for (int x : {30, 60, 90, 100}) marks.points.push_back({x - 1 + lean(y), y - 1});
    const std::optional<TiePoints> read = TiePoints::Read(marks.Text(), 4, 4);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->At(1, 2).x, 93);
    EXPECT_FALSE(TiePoints::Read(marks.Text(), 4, 5));

    const DivisionPlan plan{
        .rows = 5, .columns = 7, .rowMarks = 4, .rowsBetweenMarks = 2, .columnMarks = 4, .columnsBetweenMarks = 3};
    ASSERT_TRUE(plan.IsPossible());
    const std::vector<DivisionLevels> lamps = DivideImage(photo, *read, plan);
    ASSERT_EQ(lamps.size(), 35u);
    for (int i = 0; i < 35; ++i) {
        const DivisionLevels& lamp = lamps[static_cast<size_t>(i)];
        EXPECT_NEAR(lamp.red, i / 7 + 1, 0.2) << i;
        EXPECT_NEAR(lamp.green, i % 7 + 1, 0.3) << i;
        EXPECT_NEAR(lamp.count, 100, 25) << i;
    }
    // The lamp in the third row and the sixth column, brighter by 9 * 32.
    EXPECT_EQ(ColorAt(photo, 45, 89), (SLxBulbValue{32, 38, 35, 0}));
    EXPECT_EQ(ColorAt(photo, 69, 30), SLxBulbValue{}) << "beside the leaning edge";
}

}  // namespace
}  // namespace designer
