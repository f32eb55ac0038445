/*
 * Tests that PlacedFrames puts pictures of one sign on another with the right place, size and
 * colour, and that times, fields and texts come along. Pictures are written as rows of letters:
 * Drawn turns them into bulbs for the source, and ArtOf turns the fetched bulbs back for
 * comparison. The fixture holds a source and a target sequence; Create has to set up both before
 * Fetch runs a batch from one into the other.
 */
#include "apps/designer/fetch/placed_frames.h"

#include <gmock/gmock.h>

#include "apps/designer/designer_testing.h"
#include "libs/datafile/data_frame.h"
#include "libs/datafile/frames_testing.h"

namespace designer {
namespace {

using Art = std::vector<std::string>;  // a letter for each bulb: the colour in which it is lit

// The values stand in the order blue, green, red, white, and 1 means lit. Drawn multiplies them by
// the highest level of the colour in use. No two letters light the same lamps, so ArtOf finds at
// most one match.
constexpr std::pair<char, SLxBulbValue> kLetters[] = {
    {'.', {0, 0, 0, 0}}, {'R', {0, 0, 1, 0}}, {'G', {0, 1, 0, 0}}, {'Y', {0, 1, 1, 0}},
    {'B', {1, 0, 0, 0}}, {'W', {1, 1, 1, 0}}, {'L', {0, 0, 0, 1}},  // the white lamp of a square
};

// Takes the number of columns from the first row, so there must be at least one row and the others
// must be as long.
BulbPicture Drawn(const Art& art, tag_LX_SIGN_COLOR color) {
    BulbPicture picture(static_cast<uint32_t>(art.size()), static_cast<uint32_t>(art[0].size()), color);
    const auto most = static_cast<uint8_t>(MaxLevel(color));
    for (uint32_t row = 0; row < picture.layout.rows; ++row)
        for (uint32_t column = 0; column < picture.layout.columns; ++column)
            for (const auto& [letter, lit] : kLetters)
                if (letter == art[row][column]) {
                    const auto level = [most](uint8_t of) { return static_cast<uint8_t>(of * most); };
                    picture.layout.SetBulbPixel(row, column, picture.bulbs.data(),
                                                {level(lit.blue), level(lit.green), level(lit.red), level(lit.white)});
                }
    return picture;
}

// Compares only which lamps are lit, not how brightly, so the same letters fit signs with
// different numbers of levels. A mixture without a letter, such as blue with red, stays '?' and
// fails the comparison.
Art ArtOf(const ConstBulbView& picture) {
    Art art(picture.layout.rows, std::string(picture.layout.columns, '?'));
    for (uint32_t row = 0; row < picture.layout.rows; ++row)
        for (uint32_t column = 0; column < picture.layout.columns; ++column) {
            SLxBulbValue value;
            picture.layout.GetBulbPixel(row, column, picture.bulbs, value);
            for (const auto& [letter, lit] : kLetters)
                if (!value.blue == !lit.blue && !value.green == !lit.green && !value.red == !lit.red &&
                    !value.white == !lit.white)
                    art[row][column] = letter;
        }
    return art;
}

class PlacedFramesTest : public DesignerTest {
protected:
    // Takes only size and colour from the picture, not its bulbs. ASSERT_TRUE needs a function
    // that returns nothing, and a failure leaves this function but not the test that called it.
    static void Create(CLxSequenceFile& file, const char* path, const BulbPicture& like) {
        const SLxBulbLayout& layout = like.layout;
        ASSERT_TRUE(file.OpenCreate(path, static_cast<uint16_t>(layout.rows), static_cast<uint16_t>(layout.columns),
                                    layout.color, LX_LED));
    }
    void Fetch(const std::vector<int>& numbers, const PictureArea& place) {
        FrameBatch batch(m_made);
        batch.Make(PlacedFrames(m_source, numbers, m_made.Sign(), place));
        batch.Insert(-1);
    }
    CLxSequenceFile m_source, m_made;
};

struct Case {
    const char* name;
    tag_LX_SIGN_COLOR from, to;
    Art source;
    // Left, top, right and bottom on a target of 4 rows and 8 columns, the last two just outside.
    // {2, 1, 5, 3} is 3 wide and 2 high like its picture, which is therefore not scaled. An area
    // may reach beyond the sign: {-1, 3, 2, 5} loses the first column and the second row, and only
    // GB is left in the bottom row.
    BulbRect area;
    BulbCopy how;
    Art fetched;
};

class PlacedPictures : public PlacedFramesTest, public testing::WithParamInterface<Case> {};
// Doubled makes 2 by 2 bulbs of each one, and HalfAsLarge one of each 2 by 2. In the last two
// cases a square of 2 by 2 bulbs acts as one unit: it moves whole with pairMode, or becomes a
// single bulb with mergeQuads. There red, blue and green in the upper left square add up to W, and
// the red alone below it gives R.
INSTANTIATE_TEST_SUITE_P(Fetch, PlacedPictures,
                         testing::ValuesIn(std::vector<Case>{
                             {"InTheMiddle",
                              LX_RGB16M,
                              LX_RGB64,
                              {"RGB", "WYR"},
                              {2, 1, 5, 3},
                              {},
                              {"........", "..RGB...", "..WYR...", "........"}},
                             {"PartlyOutside",
                              LX_RGB32KB,
                              LX_RGB16MB,
                              {"RGB", "WYR"},
                              {-1, 3, 2, 5},
                              {},
                              {"........", "........", "........", "GB......"}},
                             {"Doubled",
                              LX_MONO1,
                              LX_MONO64,
                              {"R.R", ".R."},
                              {0, 0, 6, 4},
                              {},
                              {"RR..RR..", "RR..RR..", "..RR....", "..RR...."}},
                             {"HalfAsLarge",
                              LX_TRI256,
                              LX_TRI3,
                              {"RRGGYY..", "RRGGYY..", "....RRRR", "....RRRR"},
                              {0, 0, 4, 2},
                              {},
                              {"RGY.....", "..RR....", "........", "........"}},
                             {"SquaresStayTogether",
                              LX_QUAD16,
                              LX_QUAD256,
                              {"RB..", "GL..", "R...", "...L"},
                              {4, 0, 8, 4},
                              {.pairMode = true},
                              {"....RB..", "....GL..", "....R...", ".......L"}},
                             {"SquaresBecomeBulbs",
                              LX_QUAD256,
                              LX_RGB16M,
                              {"RB..", "G...", "R...", "...."},
                              {0, 0, 2, 2},
                              {.mergeQuads = true},
                              {"W.......", "R.......", "........", "........"}},
                         }),
                         [](const auto& each) { return std::string(each.param.name); });

TEST_P(PlacedPictures, FillTheirArea) {
    const Case& wanted = GetParam();
    const BulbPicture picture = Drawn(wanted.source, wanted.from);
    Create(m_source, "C:\\From.SQX", picture);
    Create(m_made, "C:\\To.SQX", BulbPicture(4, 8, wanted.to));
    // The bulbs can go in as plain bytes because the source was created with the size and colour
    // of this very picture.
    std::ranges::copy(std::as_bytes(std::span(picture.bulbs)), AddFrame<CLxGphFrame>(m_source, "grp ").BulbData());
    Fetch({1}, {wanted.area, wanted.how});
    ASSERT_EQ(m_made.FrameCount(), 1);
    // Kept in a variable because the view given to ArtOf only points at these bytes.
    const std::vector<std::byte> fetched = m_made.Picture(1);
    EXPECT_EQ(ArtOf({SLxBulbLayout(4, 8, wanted.to), fetched.data()}), wanted.fetched);
}

TEST_F(PlacedFramesTest, KeepTheirTimesFieldsAndData) {
    Create(m_source, "C:\\From.SQX", BulbPicture(16, 80, LX_MONO1));
    Create(m_made, "C:\\To.SQX", BulbPicture(32, 100, LX_RGB4K));
    auto& data = AddFrame<CLxDataFrame>(m_source, "dat ");
    data.GphHdr()->entryEffect = 8;
    data.GphHdr()->holdTime = 77;
    tag_LX_DATA_FLD& field = data.DataHdr()->fields[2];
    field.kind = 2;
    field.row = 3;
    field.column = 11;
    data.SetFieldSampleText(2, "12:34");
    data.SetTemplateName(1, "Scores");
    AddFrame<CLxTxdFrame>(m_source, "txd ").TxdFrame()->holdTime = 78;
    // Saves the source and opens it again for reading, so that what is fetched comes from the
    // stored file.
    ASSERT_TRUE(m_source.Update() && m_source.Open("C:\\From.SQX", LxOpenRead));

    // The numbers are out of order on purpose: the made frames follow the list, so the text frame
    // comes first and the data frame second. The area is 80 by 16 like the source, so nothing is
    // scaled and the field only shifts, from row 3 to 3 + 8 = 11 and from column 11 to 11 + 10 =
    // 21.
    Fetch({2, 1}, {{10, 8, 90, 24}, {}});
    ASSERT_EQ(m_made.FrameCount(), 2);
    EXPECT_EQ(dynamic_cast<CLxTxdFrame&>(*m_made.Frame(1)).TxdFrame()->holdTime, 78u);
    const auto& made = dynamic_cast<CLxDataFrame&>(*m_made.FrameToEdit(2));
    EXPECT_EQ(made.GphHdr()->entryEffect, 8);
    EXPECT_EQ(made.GphHdr()->holdTime, 77u);
    const tag_LX_DATA_FLD placed = made.DataHdr()->fields[2];
    EXPECT_EQ(std::pair(placed.row + 0, placed.column + 0), std::pair(11, 21));
    EXPECT_EQ(platform::Color(placed.textColor), (platform::Color{15, 15, 15, 0}));  // black letters could not be seen
    EXPECT_EQ(made.GetPtrToFieldSampleText(2), "12:34");
    EXPECT_EQ(made.GetPtrToTemplateName(1), "Scores");
}

// Levels are scaled by the highest level of each sign and rounded: 128 of 255 becomes 7.5 of 15,
// thus 8. What is lit stays lit, so 9 of 255 becomes 1 and not 0. The value 255 in all four parts
// is no level of a sign that ends at 15, and passes unchanged.
TEST_F(PlacedFramesTest, LettersOfFieldsKeepTheirShareOfTheLight) {
    using platform::Color;
    const struct {
        tag_LX_SIGN_COLOR from, to;
        Color color, expected;
    } cases[] = {
        {LX_RGB4K, LX_RGB16MB, {0, 0, 15}, {0, 0, 255}},
        {LX_RGB16MB, LX_RGB4K, {0, 128, 255}, {0, 8, 15}},
        {LX_RGB16M, LX_RGB64, {0, 0, 9}, {0, 0, 1}},
        {LX_TRI3, LX_TRI256, {0, 1, 0}, {0, 15, 0}},
        {LX_MONO1, LX_MONO64, {0, 0, 1}, {0, 0, 63}},
        {LX_QUAD16, LX_QUAD256, {0, 0, 1, 1}, {0, 0, 3, 3}},
        {LX_RGB4K, LX_RGB16MB, {255, 255, 255, 255}, {255, 255, 255, 255}},  // as new fields have it
        {LX_RGB16M, LX_MONO16, {0, 255, 0}, {0, 15, 15}},                    // would be dark
    };
    for (const auto& test : cases) {
        // Both files are created again in each round, so frame 1 of the target belongs to the case
        // at hand.
        Create(m_source, "C:\\From.SQX", BulbPicture(16, 32, test.from));
        Create(m_made, "C:\\To.SQX", BulbPicture(16, 32, test.to));
        tag_LX_DATA_FLD& field = AddFrame<CLxDataFrame>(m_source, "dat ").DataHdr()->fields[0];
        field.kind = 2;
        field.textColor = test.color;
        // The area is the whole sign and both signs are equally large, which leaves the colour as
        // the only thing to change.
        Fetch({1}, {{0, 0, 32, 16}, {}});
        const auto& made = dynamic_cast<CLxDataFrame&>(*m_made.FrameToEdit(1));
        EXPECT_EQ(Color(made.DataHdr()->fields[0].textColor), test.expected)
            << kSignColorNames[test.from] << " to " << kSignColorNames[test.to];
    }
}

}  // namespace
}  // namespace designer
