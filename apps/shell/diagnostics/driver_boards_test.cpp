/*
 * Checks the arithmetic of driver boards and the pictures that LampTest draws, largely by tables
 * of cases. The pictures go to a SignCanvas in memory, and Shown() reads them back as text with
 * '#' for a lit lamp, so that they can be compared as strings. Rows and columns count from 0 on
 * the canvas, but from 1 in DriverOf(), PlaceOnDriver() and Moved().
 */
#include "apps/shell/diagnostics/driver_boards.h"

#include <gmock/gmock.h>

#include "apps/shell/diagnostics/lamp_tests.h"

namespace shell {
namespace {

using testing::ElementsAre;

// The cases lie on both sides of a board's edge: row 16 is the last of the second board 8 high,
// row 17 the first of the third.
TEST(DriverBoards, TellWhereALampIs) {
    const struct {
        LampPlace lamp;
        DriverSize size;
        LampPlace driver, onDriver;
    } cases[] = {
        {{17, 33}, {8, 16}, {3, 3}, {1, 1}},
        {{16, 32}, {8, 16}, {2, 2}, {8, 16}},
        {{1, 1}, {16, 32}, {1, 1}, {1, 1}},
        {{17, 64}, {16, 32}, {2, 2}, {1, 32}},
    };
    for (const auto& [lamp, size, driver, onDriver] : cases) {
        EXPECT_EQ(DriverOf(lamp, size), driver);
        EXPECT_EQ(PlaceOnDriver(lamp, size), onDriver);
    }
}

// Boards are 32 lamps here and the sign 80, so its last board is cut: from 70 the next start would
// be 97, and the step ends at 80.
TEST(DriverBoards, AreSteppedOver) {
    const struct {
        int from, direction;
        Stride stride;
        int to;
    } cases[] = {
        {1, 1, Stride::Driver, 33},  {31, 1, Stride::Driver, 33},  {32, 1, Stride::Driver, 65},
        {40, -1, Stride::Driver, 1}, {70, -1, Stride::Driver, 33}, {9, -1, Stride::Driver, 1},
        {70, 1, Stride::Driver, 80}, {5, 1, Stride::Edge, 80},     {5, -1, Stride::Edge, 1},
        {80, 1, Stride::Lamp, 80},   {1, -1, Stride::Lamp, 1},     {7, 1, Stride::Lamp, 8},
    };
    for (const auto& [from, direction, stride, to] : cases)
        EXPECT_EQ(Moved(from, direction, stride, 32, 80), to) << from << " " << direction;
}

// The end to is not included. A lamp counts as lit when one of its channels is not zero, so its
// level is not seen.
std::string Shown(const SignCanvas& canvas, int row, int from, int to) {
    std::string lamps;
    for (int column = from; column < to; ++column) {
        SLxBulbValue value;
        canvas.Layout().GetBulbPixel(static_cast<uint32_t>(row), static_cast<uint32_t>(column), canvas.Bulbs().data(),
                                     value);
        lamps += value.red || value.green || value.blue || value.white ? '#' : '.';
    }
    return lamps;
}

TEST(LampTest, MarksDriverBoards) {
    const SignSetup sign{.rows = 16, .columns = 48, .color = LX_RGB16MB, .pixelTech = LX_LED};
    SignCanvas canvas(16, 48, sign.color);
    // The lines are the last columns of whole boards, from 0: boards 16 wide end at 15, 31 and 47,
    // while 48 columns hold just one whole board of 32.
    for (const auto& [drivers, lines] :
         {std::pair(kDriverSizes[0], std::vector{15, 31, 47}), std::pair(kDriverSizes[1], std::vector{31})}) {
        const LampTest test(LampTest::Drivers, sign, drivers);
        EXPECT_EQ(test.Draw(canvas, 0), "Driver Pattern-Normal");
        std::vector<std::string> rows;
        for (int row = 0; row < 16; ++row) rows.push_back(Shown(canvas, row, 0, 48));
        std::vector<int> lit;
        // Only a column lit in all 16 rows counts as a line, which leaves out columns that letters
        // light in part.
        for (int column = 0; column < 48; ++column)
            if (std::ranges::all_of(rows, [&](const std::string& row) { return row[size_t(column)] == '#'; }))
                lit.push_back(column);
        EXPECT_EQ(lit, lines);
        EXPECT_GT(std::ranges::count(rows[4], '#'), std::ssize(lines)) << "letters";
        EXPECT_EQ(test.Draw(canvas, 1), "Driver Pattern-Inverted");
        for (int row = 0; row < 16; ++row) {
            std::string inverted = Shown(canvas, row, 0, 48);
            for (char& lamp : inverted) lamp = lamp == '#' ? '.' : '#';
            EXPECT_EQ(inverted, rows[size_t(row)]);
        }
    }
}

// Times of sequences are in 1/120 seconds.
TEST(LampTest, GoesThroughAllLevels) {
    // A period of 3333 is about 27.8 seconds and a hold of 400 about 3.3.
    const struct {
        tag_LX_SIGN_COLOR color;
        int count, period, hold;
        const char* last;
    } cases[] = {
        {LX_MONO1, 2, 3333, 400, "White--Intensity: 1"},    {LX_QUAD16, 8, 3333, 400, "White--Intensity: 1"},
        {LX_TRI256, 48, 666, 80, "Amber--Intensity: 15"},   {LX_RGB16M, 1024, 34, 4, "White--Intensity: 255"},
        {LX_QUAD16M, 256, 158, 19, "White--Intensity: 63"},
    };
    for (const auto& [color, count, period, hold, last] : cases) {
        const SignSetup sign{.rows = 16, .columns = 80, .color = color, .pixelTech = LX_LED};
        const LampTest test(LampTest::Colors, sign, kDriverSizes[0]);
        SignCanvas canvas(16, 80, color);
        EXPECT_EQ(test.Count(), count);
        EXPECT_EQ(test.Period(), period);
        EXPECT_EQ(test.HoldTime(), hold);
        EXPECT_EQ(test.Draw(canvas, count - 1), last);
        EXPECT_EQ(Shown(canvas, KindOf(color) == BulbKind::Quad, 0, 4), KindOf(color) == BulbKind::Quad   ? ".#.#"
                                                                        : KindOf(color) == BulbKind::Mono ? "#.#."
                                                                                                          : "####");
    }
}

TEST(LampTest, GradientsRiseOverTheWholeSign) {
    for (int color = LX_MONO1; color < LX_NO_COLOR; ++color)
        for (int columns = 16; columns <= 512; columns += 16) {
            const std::vector<int> levels = GradientLevels(columns, tag_LX_SIGN_COLOR(color));
            EXPECT_TRUE(std::ranges::is_sorted(levels)) << color << " " << columns;
            // The last column may miss the greatest level by about a sixteenth: 240 + 15 still
            // reaches 255.
            EXPECT_GE(levels.back() + levels.back() / 16, int(MaxLevel(tag_LX_SIGN_COLOR(color))))
                << color << " " << columns;
        }
    // The expected levels fit one column for each of 0 to 47 and two for each of 48 to 63, which
    // makes 48 + 32 = 80 columns.
    const std::vector<int> levels = GradientLevels(80, LX_MONO64);
    EXPECT_EQ(levels[47], 47);
    EXPECT_THAT(std::vector(levels.end() - 4, levels.end()), ElementsAre(62, 62, 63, 63));
}

}  // namespace
}  // namespace shell
