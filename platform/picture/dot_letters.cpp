/*
 * Turns letters drawn as text into rows of bits, in one table of 256 characters for five rows and
 * another for seven. Read first collects what the sheets draw, then gives the characters from 0x80
 * on that are still empty the shape of a plainer one from kLike. Only the seven-row table also
 * gets the marks of kMarks, which WithMark puts in. Each table is built at the first call for it
 * and kept, so the references handed out stay good while the program runs.
 */
#include "platform/picture/dot_letters.h"

#include <algorithm>
#include <span>

namespace platform {
namespace {

// Letters side by side, each in a field of six columns whose first one is empty.
struct Sheet {
    // In the order of their fields, up to the closing zero. The letter at place i owns the columns
    // from i * 6 to i * 6 + 5 of every row, so a new letter needs its field in all rows.
    const char* letters;
    // A sheet with fewer rows leaves the last pointers null, and Read stops at the first null.
    const char* rows[7];
};
// One empty column and five for dots: the letter at place 2 starts at column 12 and has its dots
// in columns 13 to 17.
constexpr int kField = 6;

// clang-format off
constexpr Sheet kSevenRows[] = {
    {"!\"#$%&'()*+,-./0",
     {"   #    # #   # #    #   ##  #  ##     #      #   #                                      #  ### ",
      "   #    # #   # #   #### ##  # #  #    #     #     #     #     #                         # #   #",
      "   #    # #  ##### # #      #  # #     #    #       #  # # #   #                        #  #  ##",
      "   #          # #   ###    #    #           #       #   ###  #####       #####         #   # # #",
      "   #         #####   # #  #    # # #        #       #  # # #   #     ##               #    ##  #",
      "              # #  ####  #  ## #  #          #     #     #     #      #         ##   #     #   #",
      "   #          # #    #   #  ##  ## #          #   #                  #          ##   #      ### "}},
    {"123456789:;<=>?@",
     {"   #    ###  #####    #  #####   ##  #####  ###   ###                 #         #     ###   ### ",
      "  ##   #   #    #    ##  #      #        # #   # #   #  ##    ##     #           #   #   # #   #",
      "   #       #   #    # #  ####  #        #  #   # #   #  ##    ##    #    #####    #      # # ###",
      "   #      #     #  #  #      # ####    #    ###   ####             #               #    #  # # #",
      "   #     #       # #####     # #   #  #    #   #     #  ##    ##    #    #####    #    #   # ###",
      "   #    #    #   #    #  #   # #   #  #    #   #    #   ##     #     #           #         #    ",
      "  ###  #####  ###     #   ###   ###   #     ###   ##          #       #         #      #    ####"}},
    {"ABCDEFGHIJKLMNOP",
     {"  ###  ####   ###  ####  ##### #####  ###  #   #  ###    ### #   # #     #   # #   #  ###  #### ",
      " #   # #   # #   # #   # #     #     #   # #   #   #      #  #  #  #     ## ## #   # #   # #   #",
      " #   # #   # #     #   # #     #     #     #   #   #      #  # #   #     # # # ##  # #   # #   #",
      " ##### ####  #     #   # ####  ####  # ### #####   #      #  ##    #     # # # # # # #   # #### ",
      " #   # #   # #     #   # #     #     #   # #   #   #      #  # #   #     #   # #  ## #   # #    ",
      " #   # #   # #   # #   # #     #     #   # #   #   #   #  #  #  #  #     #   # #   # #   # #    ",
      " #   # ####   ###  ####  ##### #      #### #   #  ###   ##   #   # ##### #   # #   #  ###  #    "}},
    {"QRSTUVWXYZ[\\]^_`",
     {"  ###  ####   #### ##### #   # #   # #   # #   # #   # #####  ###  #      ###    #          #   ",
      " #   # #   # #       #   #   # #   # #   # #   # #   #     #  #    #        #   # #          #  ",
      " #   # #   # #       #   #   # #   # #   #  # #   # #     #   #     #       #  #   #          # ",
      " #   # ####   ###    #   #   # #   # # # #   #     #     #    #      #      #                   ",
      " # # # # #       #   #   #   # #   # # # #  # #    #    #     #       #     #                   ",
      " #  #  #  #      #   #   #   #  # #  ## ## #   #   #   #      #        #    #                   ",
      "  ## # #   # ####    #    ###    #   #   # #   #   #   #####  ###      #  ###        #####      "}},
    {"abcdefghijklmnop",
     {"       #               #         ##        #       #      #  #      ##                          ",
      "       #               #        #  #       #                 #       #                          ",
      "  ###  ####   ###   ####  ###   #     #### ####   ##     ##  #  #    #   ## #  ####   ###  #### ",
      "     # #   # #     #   # #   # ###   #   # #   #   #      #  # #     #   # # # #   # #   # #   #",
      "  #### #   # #     #   # #####  #     #### #   #   #      #  ##      #   # # # #   # #   # #### ",
      " #   # #   # #   # #   # #      #        # #   #   #   #  #  # #     #   # # # #   # #   # #    ",
      "  #### ####   ###   ####  ###   #     ###  #   #  ###   ##   #  #   ###  # # # #   #  ###  #    "}},
    {"qrstuvwxyz{|}~",
     {"                    #                                           #    #    #         ",
      "                    #                                          #     #     #        ",
      "  #### # ##   #### ###   #   # #   # #   # #   # #   # #####   #     #     #    #   ",
      " #   # ##  # #      #    #   # #   # #   #  # #  #   #    #   #      #      #  # # #",
      "  #### #      ###   #    #   # #   # # # #   #    ####   #     #     #     #      # ",
      "     # #         #  #  # #  ##  # #  # # #  # #      #  #      #     #     #        ",
      "     # #     ####    ##   ## #   #    # #  #   #  ###  #####    #    #    #         "}},
    {"\x80\x8C\x95\x9C\xA1\xA2\xA3\xA5\xA7\xA9\xAB\xAE\xB0\xB1\xB2\xB3",
     {"   ##   ####               #     #     ##  #   #  ###   ###         ###   ##     #   ###   ###  ",
      "  #  # # #                      ####  #  #  # #  #     #   #   # # #   # #  #    #     #    ##  ",
      " ###   # #    ###   # #    #   # #    #    #####  ##   # ###  # #  ####  #  #  #####  #      #  ",
      "  #    # ###  ###  # # #   #   # #   ###     #   #  #  # #   # #   # # #  ##     #   ###   ###  ",
      " ###   # #    ###  # ###   #   # #    #    #####  ##   # ###  # #  ####          #              ",
      "  #  # # #         # #     #    ####  #  #   #      #  #   #   # # # # #                        ",
      "   ##   ####        # ##   #     #   ## #    #   ###    ###         ###        #####            "}},
    {"\xB5\xB7\xB9\xBB\xBC\xBD\xBF\xC6\xD0\xD7\xD8\xDE\xDF\xE6\xF0\xF7",
     {"              #          #   # #   #   #    ####  ###         ###  #      ##          ##        ",
      "             ##    # #   #  #  #  #        # #    #  # #   # #  ## ####  #  #          ##    #  ",
      " #   #        #     # #  # #   # #     #   # #    #  #  # #  # # # #   # #  #  ## #   ###       ",
      " #   #   #    #      # #  # #   ###   #    ##### ### #   #   # # # #   # # #     # # #   # #####",
      " ##  #              # #  # ##  #   # #     # #    #  #  # #  # # # ####  #  #   #### #   #      ",
      " # ##              # #     ###   ##  #   # # #    #  # #   # ##  # #     #  #  # #   #   #   #  ",
      " #                          #    ###  ###  # ###  ###         ###  #     # #    ####  ###       "}},
    {"\xF8\xFE",
     {"            ",
      "       #    ",
      "  ###  #### ",
      " #  ## #   #",
      " # # # #### ",
      " ##  # #    ",
      "  ###  #    "}},
};

// Six strings a sheet, so the seventh pointer is null. Fewer characters from 0x80 on are drawn
// here than above, and the others go through kLike: 0xA9 has a drawing of its own in seven rows
// but becomes a small c in five.
constexpr Sheet kFiveRows[] = {
    {"!\"#$%&'()*+,-./0",
     {" #     # #    # #   ###  #  #   #    #      #    #     # #                             #   ###  ",
      " #     # #   ##### # #      #  # #   #     #      #     #     #                        #   # #  ",
      " #            # #   ##    ##    #          #      #    # #   ###         ###          #    # #  ",
      "             #####  # #  #     # #         #      #           #     #                #     # #  ",
      " #            # #  ###   #  #   # #         #    #                 #           #     #     ###  ",
      "                                                                                                "}},
    {"123456789:;<=>?@",
     {"  #    ###   ###   # #   ###   ###   ###   ###   ###                 #         #     ##     ##  ",
      " ##      #     #   # #   #     #       #   # #   # #   #      #     #    ###    #      #   # ## ",
      "  #    ###    ##   ###   ###   ###     #   ###   ###               #             #    #    # ## ",
      "  #    #       #     #     #   # #    #    # #     #   #      #     #    ###    #          #    ",
      "  #    ###   ###     #   ###   ###    #    ###   ###         #       #         #      #     ##  ",
      "                                                                                                "}},
    {"ABCDEFGHIJKLMNOP",
     {"  #    ##     ##   ##    ###   ###    ###  # #   #       #   # #   #     #   # #  #   ##   ##   ",
      " # #   # #   #     # #   #     #     #     # #   #       #   # #   #     ## ## ## #  #  #  # #  ",
      " ###   ##    #     # #   ##    ##    # ##  ###   #       #   ##    #     # # # # ##  #  #  ##   ",
      " # #   # #   #     # #   #     #     #  #  # #   #     # #   # #   #     #   # #  #  #  #  #    ",
      " # #   ##     ##   ##    ###   #      ###  # #   #      #    # #   ###   #   # #  #   ##   #    ",
      "                                                                                                "}},
    {"QRSTUVWXYZ[\\]^_`",
     {"  ##   ##     ##   ###   # #   # #   #   # # #   # #   ###   ##    #     ##     #          #    ",
      " #  #  # #   #      #    # #   # #   #   # # #   # #     #   #     #      #    # #          #   ",
      " #  #  ##     #     #    # #   # #   # # #  #     #     #    #      #     #                     ",
      " # #   # #     #    #    # #   # #   ## ## # #    #    #     #       #    #                     ",
      "  # #  # #   ##     #    ###    #    #   # # #    #    ###   ##      #   ##          ###        ",
      "                                                                                                "}},
    {"abcdefghijklmnop",
     {"       #             #          #          #     #      #    #     #                            ",
      "  ##   ##     ##    ##    #    #      ##   ##                # #   #     ####  ##     #    ##   ",
      " # #   # #   #     # #   ###   ##    # #   # #   #      #    ##    #     # # # # #   # #   # #  ",
      " # #   # #   #     # #   #     #     # #   # #   #      #    ##    #     # # # # #   # #   # #  ",
      "  ##   ##     ##    ##    ##   #      ##   # #   #      #    # #   #     # # # # #    #    ##   ",
      "                                     ##                #                                   #    "}},
    {"qrstuvwxyz{|}~",
     {"                   #                                          ##   #     ##         ",
      "  ##   # #    ##   ##    # #   # #   # # # # #   # #   ###    #    #      #     # # ",
      " # #   ##    ##    #     # #   # #   # # #  #    # #    ##   ##    #      ##   # #  ",
      " # #   #      ##   #     # #   # #   # # #  #    # #   #      #    #      #         ",
      "  ##   #     ##     #     ##    #     # #  # #    ##   ###    ##   #     ##         ",
      "   #                                             ##                                 "}},
    {"\x80\xA1\xA2\xA3\xA5\xA7\xAB\xB0\xB1\xB7\xBB\xBF\xC6\xD7\xD8\xDF",
     {"  ##   #      #     ##   # #    ##    # #  ##     #          # #    #     ####        ###  ##   ",
      " ##          ###   #     # #   ##    # #   ##    ###          # #        # #   # #   # ##  # #  ",
      " #     #     #     ##     #    # #    # #         #    #     # #    #    #####  #    #  #  ##   ",
      " ##    #     ###   #     ###    ##                                 #     # #   # #   ## #  # #  ",
      "  ##   #      #    ###    #    ##                ###                ##   # ###       ###   ##   ",
      "                                                                                                "}},
    {"\xE6\xF7\xF8",
     {"        #         ",
      " ####         ##  ",
      "  #### ###   # #  ",
      " # #         # #  ",
      "  ####  #    ##   ",
      "                  "}},
};
// clang-format on

// What stands for the characters from 0x80 on that have no drawing of their own, and the mark above or below it.
constexpr char kLike[] =
    "E ,f\".++^%S<O Z  ''\"\".--~ts>o zY"
    " !cLoY|S\"ca<--R-o+23'uP.,1o>113?"
    "AAAAAAACEEEEIIIIDNOOOOOxOUUUUYPs"
    "aaaaaaaceeeeiiiidnooooo-ouuuuypy";
// Read at the same place as kLike, with a space for no mark: 0xC7 finds C in the one and a comma
// in the other. Places of characters that have a drawing are not looked at, so changing them there
// shows nothing.
constexpr char kMarks[] =
    "          v   v           v   v:"
    "                                "
    "`'^~:o ,`'^:`'^: ~`'^~:  `'^:'  "
    "`'^~:o ,`'^:`'^: ~`'^~:  `'^:' :";
// 128 characters and the closing zero. One character lost or added in the middle would shift all
// that follow it onto the wrong letters.
static_assert(sizeof kLike == 129 && sizeof kMarks == 129);

struct Mark {
    char name;
    // The two topmost rows of the finished letter, with the leftmost dot in bit 7 as in DotLetter.
    uint8_t rows[2];
};
// Dots fill bits 7 to 3, so 0x20 is the middle column. The roof has 0x20 above 0x50, one dot in
// the middle and then one on either side of it. The comma is not listed, as it goes below the
// letter.
constexpr Mark kMarkDots[] = {{'`', {0x40, 0x20}}, {'\'', {0x10, 0x20}}, {'^', {0x20, 0x50}}, {'~', {0x68, 0xB0}},
                              {':', {0x50, 0x00}}, {'o', {0x20, 0x20}},  {'v', {0x50, 0x20}}};

using Letters = std::array<DotLetter, 256>;

// Small letters have two rows above them. Capitals lose their second and sixth row, which only repeat others.
DotLetter WithMark(DotLetter letter, bool isCapital, char mark) {
    // The eighth row is free, since Read fills seven at most. No entry of kMarkDots bears this
    // name, so the loop then changes nothing, and the letter keeps its full height. The same holds
    // for a space.
    if (mark == ',') letter[7] = 0x20;
    for (const Mark& dots : kMarkDots) {
        if (dots.name != mark) continue;
        // Seven rows have to fit into five below the mark. Rows 1, 3, 4, 5 and 7 move down to rows
        // 3 to 7: an E keeps its three bars and a piece of stem between each two. The new letter
        // is complete before it is assigned, so no row is overwritten before it has been read.
        if (isCapital) letter = {0, 0, letter[0], letter[2], letter[3], letter[4], letter[6]};
        // Replaces both rows instead of adding to them. That takes the dot off a small i before it
        // gets its mark: its first row 0x20 becomes 0x50 for two dots.
        std::copy(std::begin(dots.rows), std::end(dots.rows), letter.begin());
    }
    return letter;
}

// Two passes, and the order matters: the second copies letters that the first must have drawn. All
// of kLike lies below 0x80, so no copy is made of another copy.
Letters Read(std::span<const Sheet> sheets, bool withMarks) {
    Letters letters{};
    for (const Sheet& sheet : sheets) {
        for (size_t i = 0; sheet.letters[i]; ++i) {
            // A char may be signed; without the cast 0x80 could become a negative index.
            DotLetter& letter = letters[static_cast<uint8_t>(sheet.letters[i])];
            for (size_t y = 0; y < 7 && sheet.rows[y]; ++y) {
                for (size_t x = 0; x < kField - 1; ++x) {
                    // Skips the empty column of the field. The top row of # in seven rows has dots
                    // in columns 14 and 16, which are x = 1 and x = 3, hence 0x40 and 0x10,
                    // together 0x50.
                    if (sheet.rows[y][i * kField + 1 + x] == '#') letter[y] |= static_cast<uint8_t>(0x80 >> x);
                }
            }
        }
    }
    for (size_t c = 128; c < 256; ++c) {
        // No dots at all counts as not drawn. What a sheet draws therefore wins over kLike and
        // kMarks.
        if (letters[c] != DotLetter{}) continue;
        // For 0xC4 place 68 holds an A and a colon, so the seven-row letter is an A with two dots.
        // The five-row one stays a bare A, because its capitals begin in the topmost row and leave
        // no room for a mark.
        const char base = kLike[c - 128], mark = withMarks ? kMarks[c - 128] : ' ';
        letters[c] = WithMark(letters[static_cast<uint8_t>(base)], base >= 'A' && base <= 'Z', mark);
    }
    return letters;
}

}  // namespace

const DotLetter& FiveRowLetter(uint8_t c) {
    static const Letters letters = Read(kFiveRows, false);
    return letters[c];
}

const DotLetter& SevenRowLetter(uint8_t c) {
    // Initialised once, even when several threads ask at the same time, and only read afterwards.
    static const Letters letters = Read(kSevenRows, true);
    return letters[c];
}

}  // namespace platform
