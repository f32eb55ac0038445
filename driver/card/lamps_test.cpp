/*
 * Checks what worn lamps and corrections make of a picture, on a sign small enough to work out by
 * hand. The helpers fill the sign with one colour and read single lamps back. In the tests Prepare
 * works out the gains for a format, then Shine changes the picture in place. Planes, packed bytes,
 * packed words and one-coloured signs take part, and at the end pictures whose bits don't fit
 * their colour.
 */
#include "driver/card/lamps.h"

#include <algorithm>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "common/bulb_layout.h"

namespace {

using testing::ElementsAre;

constexpr uint32_t kRows = 2, kColumns = 16;

using Bulbs = std::vector<std::byte>;

// Two rows of lamps, of which the lowest bits of every colour are set where `bits` says so.
Bulbs MakeBulbs(tag_LX_SIGN_COLOR color, std::initializer_list<int> levels) {
    // A plane holds one bit of one colour for the whole sign, the lowest bit first. Red 200 is
    // 0b11001000 and so fills planes 3, 6 and 7.
    Bulbs bulbs(BulbBytes(kRows, kColumns, color));
    const size_t colours = levels.size(), bits = PlanesOf(color) / colours;
    const size_t plane = bulbs.size() / PlanesOf(color);
    for (size_t colour = 0; colour < colours; ++colour)
        for (size_t bit = 0; bit < bits; ++bit)
            if (levels.begin()[colour] >> bit & 1)
                std::fill_n(bulbs.begin() + static_cast<ptrdiff_t>((colour * bits + bit) * plane), plane,
                            std::byte{0xFF});
    return bulbs;
}

// Red, green and blue of one lamp.
std::vector<int> LevelsAt(const SignPicture& picture, size_t row, size_t column) {
    const size_t colours = picture.colour == LX_MONO4 ? 1 : 3, bits = picture.bitsPerBulb / colours;
    const size_t plane = picture.bulbs.size() / picture.bitsPerBulb;
    std::vector<int> levels(colours);
    // Plane i has bit i % bits of colour i / bits. The leftmost lamp is the highest bit: column 9
    // is bit 6 of a line's second byte.
    for (size_t i = 0; i < colours * bits; ++i)
        levels[i / bits] |= (int(picture.bulbs[i * plane + row * kColumns / 8 + column / 8]) >> (7 - column % 8) & 1)
                            << i % bits;
    return levels;
}

SignPicture MakePicture(tag_LX_SIGN_COLOR color, std::initializer_list<int> levels) {
    return {.rows = kRows,
            .columns = kColumns,
            .bitsPerBulb = PlanesOf(color),
            .colour = color,
            .bulbs = MakeBulbs(color, levels)};
}

TEST(Lamps, AgeApartAndAreEvenedOut) {
    Lamps lamps;
    SignPicture picture = MakePicture(LX_RGB16M, {200, 100, 0});
    lamps.Prepare(picture, {});
    EXPECT_FALSE(lamps.ChangePictures());

    // The first part reaches beyond the sign and covers just columns 8 to 15 of row 1, where red
    // becomes 200 * 204 / 255 = 160. In column 15 the second one wins.
    const WeakLamps weak[] = {{.row = 1, .column = 8, .rows = 9, .columns = 99, .red = 204, .green = 255, .blue = 255},
                              {.row = 1, .column = 15}};
    lamps.SetWeak(weak);
    lamps.Prepare(picture, {});
    lamps.Shine(picture);
    EXPECT_THAT(LevelsAt(picture, 0, 15), ElementsAre(200, 100, 0));
    EXPECT_THAT(LevelsAt(picture, 1, 7), ElementsAre(200, 100, 0));
    EXPECT_THAT(LevelsAt(picture, 1, 8), ElementsAre(160, 100, 0));
    EXPECT_THAT(LevelsAt(picture, 1, 15), ElementsAre(0, 0, 0)) << "dead";

    // A quarter more red and, of the others, a fifth less; what is dark stays dark.
    const Bulbs corrections = MakeBulbs(LX_RGB16M, {64, 256 - 51, 127});
    // The second frame is too short for the sign and must change nothing. Corrections are signed
    // parts of 256: worn red gives 160 * 320 / 256 = 200, green 100 * 205 / 256 = 80.
    const Lamps::Correction frames[] = {{0xFF, corrections}, {0xFF, std::span(corrections).first(8)}};
    picture = MakePicture(LX_RGB16M, {200, 100, 0});
    lamps.Prepare(picture, frames);
    lamps.Shine(picture);
    EXPECT_THAT(LevelsAt(picture, 1, 8), ElementsAre(200, 80, 0));
    EXPECT_THAT(LevelsAt(picture, 0, 0), ElementsAre(250, 80, 0));
}

// A correction of 85 comes in two parts where bulbs have less than 8 bits for a colour.
TEST(Lamps, EveryFormatIsCorrected) {
    // 85 is 0x55, so both halves are 5. With 341 / 256 the level 9 rounds to 12 and 3 to 4, while
    // 15 is already the highest of 4 bits.
    const Bulbs high = MakeBulbs(LX_RGB4K, {5, 5, 5}), low = high;
    const Lamps::Correction parts[] = {{0xF0, high}, {0x0F, low}};
    SignPicture planes = MakePicture(LX_RGB4K, {9, 3, 15});
    Lamps lamps;
    lamps.Prepare(planes, parts);
    lamps.Shine(planes);
    EXPECT_THAT(LevelsAt(planes, 0, 0), ElementsAre(12, 4, 15));

    const auto packed = [](tag_LX_SIGN_COLOR color, std::initializer_list<int> pixel) {
        Bulbs bulbs;
        while (bulbs.size() < BulbBytes(kRows, kColumns, color))
            for (const int byte : pixel) bulbs.push_back(static_cast<std::byte>(byte));
        return SignPicture{
            .rows = kRows, .columns = kColumns, .bitsPerBulb = PlanesOf(color), .colour = color, .bulbs = bulbs};
    };
    // Blue comes first in a pixel. 30 * 341 / 256 rounds to 40, and red with -85 gives 90 * 171 /
    // 256, about 60.
    SignPicture bytes = packed(LX_RGB16MB, {30, 60, 90});
    const Bulbs blueAndRed = packed(LX_RGB16MB, {85, 0, 256 - 85}).bulbs;
    const Lamps::Correction whole[] = {{0xFF, blueAndRed}};
    lamps.Prepare(bytes, whole);
    lamps.Shine(bytes);
    EXPECT_EQ(bytes.bulbs, packed(LX_RGB16MB, {40, 60, 60}).bulbs);

    // Words of 5:5:5. Red gets 80 and 5, which stand in the upper bits of their frames; green and blue nothing.
    const auto words = [&](int word) { return packed(LX_RGB32KB, {word & 0xFF, word >> 8}); };
    SignPicture pixels = words(12 << 10 | 12 << 5 | 7);
    // In five bits 80 becomes 10, and 5 moves up by 2 to 20. Together they are 85 again, which
    // takes red from 12 to 16.
    const Bulbs upper = words(80 >> 3 << 10).bulbs, lower = words(5 << 2 << 10).bulbs;
    const Lamps::Correction halves[] = {{0xF8, upper}, {0x07, lower}};
    lamps.Prepare(pixels, halves);
    lamps.Shine(pixels);
    EXPECT_EQ(pixels.bulbs, words(16 << 10 | 12 << 5 | 7).bulbs);

    SignPicture mono = MakePicture(LX_MONO4, {3});
    const WeakLamps weak[] = {{.columns = 1, .red = 85}, {.column = 1, .columns = 1}};
    lamps.SetWeak(weak);
    lamps.Prepare(mono, {});
    lamps.Shine(mono);
    EXPECT_THAT(LevelsAt(mono, 0, 0), ElementsAre(1));
    EXPECT_THAT(LevelsAt(mono, 0, 1), ElementsAre(0));
    EXPECT_THAT(LevelsAt(mono, 0, 2), ElementsAre(3));
}

// As when a driver was told another format than the pictures have: the lamps show what came.
TEST(Lamps, PicturesOfAnotherFormatStayAsTheyAre) {
    const WeakLamps weak[] = {{.rows = kRows, .columns = kColumns}};
    Lamps lamps;
    lamps.SetWeak(weak);
    // With dead lamps a gain applied here would darken 0x5A. The first two buffers are also
    // smaller than their colour calls for, 32 bytes instead of 96 and 48 instead of 64.
    for (const auto& [color, bits] : {std::pair(LX_RGB16MB, 8u), {LX_RGB32KB, 12u}, {LX_NO_COLOR, 24u}}) {
        const Bulbs bulbs(kRows * kColumns * bits / 8, std::byte{0x5A});
        SignPicture picture{.rows = kRows, .columns = kColumns, .bitsPerBulb = bits, .colour = color, .bulbs = bulbs};
        lamps.Prepare(picture, {});
        lamps.Shine(picture);
        EXPECT_EQ(picture.bulbs, bulbs);
    }
}

}  // namespace
