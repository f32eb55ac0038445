/*
 * Tests how two layers are combined: the modes on small pictures, colours that are left out, whole
 * squares in a quad format, the steps of a run, and what a made frame takes from each layer. The
 * fixture builds sequences with Make, pairs them with Lay, and sends the states through
 * CombinedFrames and FrameBatch in Made; PictureOf then reads from the sequence that Made filled
 * last.
 */
#include "apps/designer/combine/combination.h"

#include <array>
#include <random>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "libs/bulbdraw/bulb_pattern.h"
#include "libs/datafile/data_frame.h"
#include "libs/datafile/frames_testing.h"
#include "platform/testing/test_root.h"

namespace designer {
namespace {

using Rows = std::array<std::string, 3>;
const Rows kUnder{"#######.",  //
                  "##.####.",  //
                  "#######."};
// One bulb lies over the hole of kUnder at column 2, the other over a lit bulb at column 6, so
// that a mode shows its effect on both.
const Rows kAbove{"........",  //
                  "..#...#.",  //
                  "........"};

Rows RowsOf(const ConstBulbView& picture) {
    Rows rows;
    // The size is fixed, so the picture must have at least 3 rows and 8 columns. A bulb counts as
    // lit when one of its levels is above 0.
    for (uint32_t row = 0; row < 3; ++row)
        for (uint32_t column = 0; column < 8; ++column)
            rows[row] += ColorAt(picture, row, column) == SLxBulbValue() ? '.' : '#';
    return rows;
}

class Combining : public testing::Test {
protected:
    // Frames with their hold times.
    std::shared_ptr<CLxSequenceFile> Make(const Rows& rows, std::initializer_list<uint32_t> times) {
        // The counter gives each sequence a name of its own, as a test needs two of them at once.
        auto file = std::make_shared<CLxSequenceFile>();
        EXPECT_TRUE(file->OpenCreate("C:\\" + std::to_string(++m_files) + ".SQX", 3, 8, LX_MONO1, LX_LED));
        for (const uint32_t time : times) Fill(AddFrame<CLxGphFrame>(*file, "grp "), rows, time);
        return file;
    }
    // In LX_MONO1 the level of a bulb is passed in red.
    static void Fill(CLxGphFrame& frame, const Rows& rows, uint32_t time) {
        for (uint32_t row = 0; row < 3; ++row)
            for (uint32_t column = 0; column < 8; ++column)
                SLxBulbLayout(3, 8, LX_MONO1)
                    .SetBulbPixel(row, column, frame.BulbData(), {.red = uint8_t(rows[row][column] == '#')});
        frame.GphHdr()->holdTime = time;
    }
    Combination Lay(std::shared_ptr<CLxSequenceFile> under, std::shared_ptr<CLxSequenceFile> above) {
        Combination combination;
        combination.sign = {3, 8, LX_MONO1};
        combination.background.Take(std::move(under));
        combination.foreground.Take(std::move(above));
        return combination;
    }
    std::vector<CLxFrame*> Made(const std::vector<Combination>& frames) {
        // HasFiveModes calls this once for each case, so the former sequence is closed first. The
        // frames returned belong to m_made and must not be used after the next call.
        m_made.Close();
        EXPECT_TRUE(m_made.OpenCreate("C:\\Made.SQX", 3, 8, LX_MONO1, LX_LED));
        FrameBatch batch(m_made);
        batch.Make(CombinedFrames(frames));
        batch.Insert(1);
        EXPECT_EQ(batch.Reason(), "");
        std::vector<CLxFrame*> made;
        for (int number = 1; number <= m_made.FrameCount(); ++number) made.push_back(m_made.Frame(number));
        return made;
    }
    Rows PictureOf(int number) {
        const std::vector<std::byte> bulbs = m_made.Picture(number);
        return RowsOf({{3, 8, LX_MONO1}, bulbs.data()});
    }

    platform::TestRoot m_root;
    int m_files = 0;
    CLxSequenceFile m_made;
};

// Outline clears the bulbs around each lit one, which leaves columns 0 and 4 of row 0. Subtract
// turns off column 6 of row 1, mask keeps nothing but that bulb, and invert turns it off and
// lights column 2. Moved by 1, the two bulbs fall on columns 3 and 7; at -8 the layer is outside
// and kUnder remains.
TEST_F(Combining, HasFiveModes) {
    const struct {
        const char* name;
        int mode, outline, x;
        Rows result;
    } cases[] = {
        {"add", 0, 1, 0, {"#######.", "#######.", "#######."}},
        {"outline", 1, 1, 0, {"#...#...", "#.#.#.#.", "#...#..."}},
        {"no outline", 1, 0, 0, {"#######.", "#######.", "#######."}},
        {"subtract", 2, 1, 0, {"#######.", "##.###..", "#######."}},
        {"mask", 3, 1, 0, {"........", "......#.", "........"}},
        {"invert", 4, 1, 0, {"#######.", "######..", "#######."}},
        {"farther right", 4, 1, 1, {"#######.", "##..####", "#######."}},
        {"outside", 0, 1, -8, kUnder},
    };
    for (const auto& [name, mode, outline, x, result] : cases) {
        Combination combination = Lay(Make(kUnder, {1}), Make(kAbove, {1}));
        combination.mode = mode;
        combination.outline = outline;
        combination.foreground.x = x;
        ASSERT_EQ(Made({combination}).size(), 1u);
        EXPECT_EQ(PictureOf(1), result) << name;
    }
}

TEST_F(Combining, LeavesOutColoursOfALayer) {
    CombinedLayer layer;
    auto file = std::make_shared<CLxSequenceFile>();
    ASSERT_TRUE(file->OpenCreate("C:\\Color.SQX", 4, 8, LX_RGB16M, LX_LED));
    AddFrame<CLxGphFrame>(*file, "grp ");
    layer.Take(file);
    layer.hasGreen = false;
    BulbPicture picture(4, 8, LX_RGB16M);
    // The last bulb of the picture is used, so the rectangle that Colored draws must reach the
    // last row and column.
    picture.layout.SetBulbPixel(3, 7, picture.bulbs.data(), {10, 20, 30, 0});
    EXPECT_EQ(ColorAt(layer.Colored(picture), 3, 7), (SLxBulbValue{10, 0, 30, 0}));
}

// Wherever a layer lies on a sign with squares of four lamps: each square has the colours that it had, or those of
// both.
TEST_F(Combining, KeepsSquaresOfLampsTogether) {
    constexpr int kAcross = 9, kDown = 5;
    using Squares = std::array<std::array<uint32_t, kAcross>, kDown>;  // a bit for each lamp
    // The fixed seed gives the same pictures and places each time the test runs.
    std::mt19937 random(4);
    const auto upTo = [&](int most) { return static_cast<int>(random() % static_cast<unsigned>(most + 1)); };
    const SLxBulbLayout sign(2 * kDown, 2 * kAcross, LX_QUAD16);
    const auto drawn = [&](Squares& squares) {
        BulbPicture picture(sign.rows, sign.columns, sign.color);
        for (uint32_t row = 0; row < sign.rows; ++row) {
            for (uint32_t column = 0; column < sign.columns; ++column) {
                uint32_t& square = squares[row / 2][column / 2];
                // Position 0 is the bulb of a square that the loops reach first, so the lamps of
                // the square are drawn by lot there. About two of three squares are made dark, and
                // a few more get 0 from the 16 values.
                if (QuadPosition(row, column) == 0) square = upTo(2) ? 0 : random() % 16;
                if (square >> QuadPosition(row, column) & 1)
                    picture.layout.SetBulbPixel(row, column, picture.bulbs.data(), {1, 1, 1, 1});
            }
        }
        return picture;
    };
    for (int run = 0; run < 300; ++run) {
        Squares under{}, above{};
        const BulbPicture background = drawn(under), foreground = drawn(above);
        Combination combination;
        combination.sign = combination.background.sign = combination.foreground.sign = sign;
        combination.mode = upTo(1);
        combination.outline = upTo(4);
        const int x = combination.foreground.x = upTo(20) - 10, y = combination.foreground.y = upTo(12) - 6;
        const BulbPicture made = combination.Laid(background, foreground);

        // Adding 20 before the division makes it round down below zero, as AreaOn does: x = -3
        // gives -2 squares, where -3 / 2 would give -1.
        const int right = (x + 20) / 2 - 10, lower = (y + 20) / 2 - 10;  // in squares
        const auto aboveAt = [&](int row, int column) {
            const int ownRow = row - lower, ownColumn = column - right;
            const bool isThere = ownRow >= 0 && ownRow < kDown && ownColumn >= 0 && ownColumn < kAcross;
            return isThere ? above[static_cast<size_t>(ownRow)][static_cast<size_t>(ownColumn)] : 0;
        };
        // The outline grows to whole squares, as in Laid: 1 and 2 give one square, 3 and 4 give
        // two.
        const int around = (combination.outline + 1) / 2;
        for (int row = 0; row < kDown; ++row) {
            for (int column = 0; column < kAcross; ++column) {
                bool isCovered = false;
                for (int near = row - around; near <= row + around; ++near)
                    for (int beside = column - around; beside <= column + around; ++beside)
                        isCovered |= aboveAt(near, beside) != 0;
                // The outline belongs to mode 1 and ends at the area of the layer itself, so
                // squares of the background beyond that keep their lamps.
                isCovered &=
                    combination.mode == 1 && BulbRect{0, 0, kAcross, kDown}.Contains(column - right, row - lower);
                const uint32_t expected =
                    aboveAt(row, column) |
                    (isCovered ? 0 : under[static_cast<size_t>(row)][static_cast<size_t>(column)]);
                const SLxBulbValue lit =
                    ColorAt(made, static_cast<uint32_t>(2 * row), static_cast<uint32_t>(2 * column));
                // Back to a bit for each lamp, in the order of QuadPosition: red and blue together
                // give 5.
                const uint32_t lamps = lit.red + lit.green * 2u + lit.blue * 4u + lit.white * 8u;
                ASSERT_EQ(lamps, expected) << x << ", " << y << " mode " << combination.mode << " " << row << column;
            }
        }
    }
}

// The foreground is set to move by 1 column a step. Three background frames give three states;
// without a warning the last Advance leaves x at 2, with one it still goes to 3. When both layers
// stay, the count of 10 ends the run, and x stops at 8, the width of the sign.
TEST_F(Combining, GoesOnUntilALayerEnds) {
    using enum CombinedLayer::Movement;
    const struct {
        CombinedLayer::Movement under, above;
        bool warns;
        size_t made;
        int underNext, aboveNext, aboveX;
        std::vector<std::string> messages;
    } cases[] = {
        {Advance, Stay, false, 3, 3, 1, 2, {}},
        {Advance, Stay, true, 3, 3, 1, 3, {"The BG Last frame has been combined"}},
        {Stay, Reverse, true, 1, 1, 1, 1, {"The FG First frame has been combined"}},
        {Stay, Stay, true, 10, 1, 1, 8, {}},
    };
    for (const auto& [under, above, warns, made, underNext, aboveNext, aboveX, messages] : cases) {
        Combination from = Lay(Make(kUnder, {1, 2, 3}), Make(kAbove, {1, 2}));
        from.background.movement = under;
        from.foreground.movement = above;
        from.foreground.xIncrement = 1;
        const CombinationRun run = PlanRun(from, 10, warns);
        EXPECT_EQ(run.frames.size(), made);
        EXPECT_EQ(run.next.background.frame, underNext);
        EXPECT_EQ(run.next.foreground.frame, aboveNext);
        EXPECT_EQ(run.next.foreground.x, aboveX);
        EXPECT_EQ(run.last.messages, messages);
    }
}

TEST_F(Combining, KeepsTimesOfTheBackgroundAndLiveFields) {
    const auto above = Make(kAbove, {});
    auto& data = AddFrame<CLxDataFrame>(*above, "dat ");
    Fill(data, kAbove, 7);
    data.DataHdr()->fields[0].kind = 1;
    data.DataHdr()->fields[0].row = 2;
    data.DataHdr()->fields[0].column = 3;
    data.SetFieldSampleText(0, "Home");
    data.SetFieldDescription(0, "Score");
    Combination combination = Lay(Make(kUnder, {50}), above);
    // The field at column 3 goes along with its picture by 2 and ends at 5. The hold time is still
    // the 50 of the background, not the 7 of the data frame.
    combination.foreground.x = 2;
    combination.mode = 0;

    // The pointer leads to a frame of m_made, so it stays valid after the returned vector is gone.
    const auto* made = dynamic_cast<CLxDataFrame*>(Made({combination}).at(0));
    ASSERT_TRUE(made);
    EXPECT_EQ(made->GphHdr()->holdTime, 50u);
    EXPECT_EQ(made->GetPtrToFieldSampleText(0), "Home");
    EXPECT_EQ(made->GetPtrToFieldDescription(0), "Score");
    EXPECT_EQ(made->DataHdr()->fields[0].column, 5) << "where its picture is";
}

}  // namespace
}  // namespace designer
