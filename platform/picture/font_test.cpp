/*
 * Compares text, turned by Drawn into rows of dots and hashes, with rows written out here or with
 * other drawn text. Further tests check measures, the choice of faces, sharing between threads,
 * and extreme positions and sizes. Some go below Font to OutlineStrike to see how unusable or
 * missing files are answered. Liberation and DejaVu fonts must be installed on the machine.
 */
#include "platform/picture/font.h"

#include <algorithm>
#include <clocale>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <set>
#include <string>
#include <thread>
#include <vector>

#include <gtest/gtest.h>
#include <unistd.h>

#include "platform/base/bytes.h"
#include "platform/picture/picture_testing.h"
#include "platform/picture/strike.h"

namespace platform {
namespace {

FontRecord Record(const char* face, int height, int weight = 400) {
    FontRecord record;
    record.height = height;
    record.weight = weight;
    std::string(face).copy(record.face, sizeof record.face);
    return record;
}

using Rows = std::vector<std::string>;

Rows Drawn(const Font& font, std::string_view text) {
    // The mask is just as large as the font says the text is, so a wrong width or height shows up
    // as rows of another size. Pixels beyond it are clipped and not compared.
    Bitmap mask(font.Width(text), font.Metrics().height, 1);
    font.DrawMask(mask, 0, 0, text);
    Rows rows;
    for (int y = 0; y < mask.Height(); ++y) {
        rows.emplace_back();
        for (int x = 0; x < mask.Width(); ++x) rows.back() += mask.ColorAt(x, y) == kBlack ? '.' : '#';
    }
    return rows;
}

struct Word {
    FontRecord font;
    const char* text;
    Rows rows;
};
std::vector<Word> Words() {
    // Height 12 is of the cell, so this word has 12 rows in all; -11 is of the characters and
    // gives 12 with one row above them. The lower-case name must find the same face.
    FontRecord italic = Record("Times New Roman", 12), struck = Record("courier new", -11);
    italic.italic = 1;
    struck.underline = struck.strikeOut = 1;
    return {
        {Record("Arial", -9),
         "Gate 21",
         {".................................", "..###..................###....#..", ".#...#......#.............#..##..",
          ".#.....###.###..##........#...#..", ".#..##....#.#..#..#......#....#..", ".#...#..###.#..####.....#.....#..",
          ".#...#.#..#.#..#.......#......#..", "..###...##.#.#..###....####..###.", ".................................",
          "................................."}},
        {Record("Arial", -16, 700),
         "Ra",
         {".....................", ".....................", ".....................", ".########............",
          ".##########..........", ".##......##...#####..", ".##......##..#######.", ".#########........##.",
          ".#######......######.", ".##...###....#######.", ".##....###...##...##.", ".##.....##...##..###.",
          ".##......##..########", ".##......###..###..##", ".....................", ".....................",
          "....................."}},
        {italic,
         "Tax",
         {".................", ".................", ".#####...........", ".#.#.#...........", "...#.............",
          "...#...####.##..#", "..#...#...#..#.#.", "..#...#..#....#..", "..#...#..#...#.#.", ".###...####.#..##",
          ".................", "................."}},
        {struck,
         "i10",
         {".....................", "...#.................", "..........#.....###..", ".###....###....#...#.",
          "...#......#....#...#.", "...#......#....#.#.#.", "#####################", "...#......#....#...#.",
          ".#####..#####...###..", ".....................", "#####################", "....................."}},
        {Record("Lx Fixed  5 Wide", -8),
         "\xC9lan",
         {"...#...##...............", "..#.....#...............", "#####...#....###..####..",
          "#.......#.......#.#...#.", "####....#....####.#...#.", "#.......#...#...#.#...#.",
          "#####..###...####.#...#.", "........................"}},
        {Record("Of nobody's making", -6),
         "Stop 9",
         {".##.#.............###.", "#...##..#..##.....#.#.", ".#..#..#.#.#.#....###.", "..#.#..#.#.#.#......#.",
          "##...#..#..##.....###.", "...........#.........."}}};
}

// Answers with a bool, since the process that calls it below passes its result on as an exit code.
bool AllWordsAreRight() {
    for (const Word& word : Words()) {
        if (Drawn(Font(word.font), word.text) != word.rows) return false;
    }
    return true;
}

TEST(Font, WordsHaveTheSamePixelsEverywhere) {
    for (const Word& word : Words()) EXPECT_EQ(Drawn(Font(word.font), word.text), word.rows) << word.text;

    // In a process of its own nothing is drawn yet, so its surroundings could have a say.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    auto elsewhere = [] {
        setenv("FREETYPE_PROPERTIES", "truetype:interpreter-version=40", 1);
        setenv("LC_ALL", "C.UTF-8", 1);
        std::setlocale(LC_ALL, "");
        std::exit(AllWordsAreRight() ? 0 : 1);
    };
    EXPECT_EXIT(elsewhere(), testing::ExitedWithCode(0), "");
}

// Codes count from 48, twenty steps to a figure.
TEST(Font, FiguresOfAnOdometerTurnUpwards) {
    // At rest, figure 9 has code 48 + 180 = 228. The codes between figures further down are 0x4E =
    // 78, which is 48 + 30 or one and a half figures, and 0xEE = 238, which is 48 + 190 or nine
    // and a half; there both neighbours show in part.
    const Font odometer(Record("Lx Odometer", -12)), letters(Record("Arial", -12));
    for (int figure = 0; figure < 10; ++figure)
        EXPECT_EQ(Drawn(odometer, std::string(1, static_cast<char>(48 + 20 * figure))),
                  Drawn(letters, std::to_string(figure)));
    // These codes lie below 48 and don't turn.
    EXPECT_EQ(Drawn(odometer, "-, "), Drawn(letters, "-, "));
    // Half a turn from 1 to 2, and from 9 to 0.
    EXPECT_EQ(Drawn(odometer, "\x4E\xEE"),
              (Rows{"..............", "..............", "...#.....##.#.", "...#........#.", "...#....#...#.",
                    ".#####...###..", "..............", "..###....###..", ".#...#..#...#.", ".....#..#...#.",
                    ".....#..#...#.", "..............", "..............", ".............."}));
}

TEST(Font, TextThatIsStoredAsLampsMayHaveAnyInstalledFace) {
    using enum Faces;
    const std::vector<std::string> names = FaceNames(Installed);
    EXPECT_EQ(FaceNames(OfSigns).size(), 7u);
    // A face that signs have may be installed as well, and still must come up just once.
    for (const char* face : {"Arial", "Terminal", "DejaVu Serif"})
        EXPECT_EQ(std::ranges::count(names, face), 1) << face;
    EXPECT_TRUE(HasFace("dejavu serif", Installed) && !HasFace("DejaVu Serif", OfSigns));
    EXPECT_FALSE(HasFace("Of nobody's making", Installed));

    const FontRecord serif = Record("DejaVu Serif", -16), arial = Record("Arial", -16);
    EXPECT_NE(Drawn(Font(serif, Installed), "Rag"), Drawn(Font(arial), "Rag"));
    EXPECT_EQ(Drawn(Font(serif), "Rag"), Drawn(Font(arial), "Rag")) << "signs lack it";
    EXPECT_EQ(Drawn(Font(arial, Installed), "Rag"), Drawn(Font(arial), "Rag")) << "whatever else has that name";

    // Styles that the face lacks are made.
    std::set<Rows> styles;
    for (const int weight : {400, 700}) {
        for (const uint8_t italic : {0, 1}) {
            FontRecord record = Record("DejaVu Sans Mono", -16, weight);
            record.italic = italic;
            // A set keeps equal drawings once, so four entries mean that no style looks like
            // another.
            styles.insert(Drawn(Font(record, Installed), "Rag"));
        }
    }
    EXPECT_EQ(styles.size(), 4u);
}

TEST(Font, OutlinesWithoutHeightsAreNone) {
    std::ifstream whole("/usr/share/fonts/truetype/liberation/LiberationSans-Regular.ttf", std::ios::binary);
    std::string font(std::istreambuf_iterator<char>(whole), {});
    const size_t entry = font.find("OS/2");
    ASSERT_NE(entry, font.npos);
    // An entry of the font's table directory holds tag, checksum, offset and length, four bytes
    // each, so the offset is 8 bytes in. It is stored with the high byte first, hence the swap.
    const size_t table = __builtin_bswap32(Load32(&font[entry + 8]));
    // Bytes 74 to 77 of this table are usWinAscent and usWinDescent. With both at 0 there is no
    // height to scale by, and the answer must be null.
    font.replace(table + 74, 4, 4, '\0');  // above and below the line
    const std::string path = ::testing::TempDir() + "flat" + std::to_string(getpid()) + ".ttf";
    std::ofstream(path, std::ios::binary) << font;
    EXPECT_FALSE(OutlineStrike({path}, 16, 0, 100));
    std::remove(path.c_str());
}

TEST(Font, OutlinesMayComeLate) {
    const std::string path = ::testing::TempDir() + "late" + std::to_string(getpid()) + ".ttf";
    // This failure must not be remembered for the path: FindStrike tries again on a later call and
    // counts on getting the real letters then.
    EXPECT_FALSE(OutlineStrike({path}, 16, 0, 100));
    std::filesystem::create_symlink("/usr/share/fonts/truetype/liberation/LiberationSans-Regular.ttf", path);
    EXPECT_TRUE(OutlineStrike({path}, 16, 0, 100));
    std::remove(path.c_str());
}

TEST(Font, ThreadsMayShareOne) {
    const std::string text = "0123456789 ABCDEFGHIJKLMNOPQRSTUVWXYZ abcdefghijklmnopqrstuvwxyz";
    std::vector<Rows> drawn(4);
    std::vector<std::thread> threads;
    // All four ask for the same strike, in a size that no other test here uses, so they may meet
    // while it is first made. `drawn` has its full size beforehand, so each thread writes to rows
    // of its own that don't move.
    for (Rows& rows : drawn) threads.emplace_back([&] { rows = Drawn(Font(Record("Arial", -23)), text); });
    for (std::thread& thread : threads) thread.join();
    for (const Rows& rows : drawn) EXPECT_EQ(rows, drawn[0]);
}

TEST(Font, HeightsAreOfCharactersOrOfCells) {
    for (const char* face : {"Arial", "Arial Narrow", "Times New Roman", "Courier New"}) {
        for (int height : {12, 16, 31, 100}) {
            // A negative height must be met exactly once the room for accents is taken off; the
            // whole cell may miss a positive one by a row.
            FontMetrics characters = Font(Record(face, -height)).Metrics(), cell = Font(Record(face, height)).Metrics();
            EXPECT_EQ(characters.height - characters.internalLeading, height) << face;
            EXPECT_NEAR(cell.height, height, 1) << face;
        }
    }
    // Everything fits the rows that were asked for.
    for (int height : {5, 6, 7, 8}) EXPECT_EQ(Font(Record("Arial", -height)).Metrics().height, height);
    // Dots come in fixed sizes, so 14 rows become 16.
    EXPECT_EQ(Font(Record("Terminal", -14)).Metrics().height, 16);
}

TEST(Font, WidthsAddUp) {
    Font font(Record("Arial", -12));
    int a = font.Width("A"), b = font.Width("b"), tab = font.Metrics().averageWidth * 8;
    EXPECT_EQ(font.Width("Ab"), a + b);
    // Spacing also follows the last character, so two characters add 6 and not 3.
    EXPECT_EQ(font.Width("Ab", 3), a + b + 6);
    EXPECT_EQ(font.Width("Ab", -2), a + b - 4);
    EXPECT_EQ(font.Width("\t"), tab);
    EXPECT_EQ(font.Width("A\tb"), tab + b);
    // A tab at a stop moves on to the next one, so two give two full tabs.
    EXPECT_EQ(font.Width("\t\tA"), 2 * tab + a);
    EXPECT_EQ(font.Width(""), 0);
    // Both codes must take the room of a space. The length is given because the zero would
    // otherwise end the string.
    EXPECT_EQ(font.Width(std::string_view("\0\x81", 2)), 2 * font.Width(" "));

    FontRecord wide = Record("Arial", -12);
    wide.width = 2 * font.Metrics().averageWidth;
    // Widths are whole pixels, so each of the nine characters may be a little off twice its width;
    // hence the 10.
    EXPECT_NEAR(Font(wide).Width("Wide text"), 2 * font.Width("Wide text"), 10);
}

TEST(Font, SmoothTextTakesTheSameRoomInItsColor) {
    Font font(Record("Arial", -20));
    for (int bits : {16, 24}) {
        Bitmap picture(font.Width("So"), font.Metrics().height, bits);
        font.DrawSmooth(picture, 0, 0, "So", {0, 255, 0});
        int full = 0, partial = 0;
        for (int y = 0; y < picture.Height(); ++y) {
            for (int x = 0; x < picture.Width(); ++x) {
                Color color = picture.ColorAt(x, y);
                EXPECT_EQ(color.red + color.blue, 0);
                // Fully covered pixels must read as 255 in 16 bits too, where green goes only up
                // to 31. Partly covered ones are the smooth rims.
                full += color.green == 255;
                partial += color.green > 0 && color.green < 255;
            }
        }
        EXPECT_GT(full, 20);
        EXPECT_GT(partial, 20);
    }
}

TEST(Font, TextIsClippedAndSizesAreBounded) {
    Bitmap mask(20, 7, 1), picture(20, 7, 24);
    // INT32_MIN has no positive counterpart, and the face below fills its field without a zero at
    // the end, so the constructor has to clamp the one and bound its reading of the other.
    FontRecord huge = Record("Arial", INT32_MIN);
    huge.width = INT32_MAX;
    std::fill(std::begin(huge.face), std::end(huge.face), 'x');
    for (const FontRecord& record : {huge, Record("Terminal", INT32_MAX), Record("", 0), Record("Times", -30, -5)}) {
        Font font(record);
        // The points lie off the left top, near the right bottom corner of 20 x 7, and far outside
        // on either side; spacing of -40 can drive the pen backwards. Nothing is compared: the
        // test is that drawing gets through all of it.
        for (Point at : {Point{-9, -9}, {15, 3}, {500, 500}, {-5000, 0}}) {
            font.DrawMask(mask, at.x, at.y, "W\xFFg", -40);
            font.DrawSmooth(picture, at.x, at.y, "W\xFFg", kWhite, -40);
        }
    }
}

}  // namespace
}  // namespace platform
