/*
 * Encodes made-up pictures, decodes them into a second bitmap and measures how far the two lie
 * apart. The codec loses detail, so the checks allow a small difference instead of asking for
 * equal pixels.
 */
#include "platform/picture/cinepak.h"

#include <gtest/gtest.h>

#include "platform/picture/picture_testing.h"

namespace platform {
namespace {

TEST(Cinepak, APictureComesBackNearlyTheSame) {
    for (int bits : {16, 24}) {
        for (auto [width, height] : {std::pair{96, 16}, {160, 80}, {640, 12}}) {
            Bitmap picture = Gradient(width, height, bits), back(width, height, bits);
            std::string bytes = EncodeCinepak(picture);
            ASSERT_FALSE(bytes.empty());
            EXPECT_TRUE(DecodeCinepak(bytes, back));
            EXPECT_LE(Difference(picture, back), 24) << bits << " bits, " << width << " columns";
        }
    }
}

TEST(Cinepak, OneBlockIsEnough) {
    Bitmap picture(4, 4, 24), back(4, 4, 24);
    Fill(picture, {0, 0, 4, 4}, picture.PixelFor({40, 120, 200}));
    ASSERT_TRUE(DecodeCinepak(EncodeCinepak(picture), back));
    EXPECT_LE(Difference(picture, back), 4);
}

TEST(Cinepak, TheBottomRowMayComeFirst) {
    Bitmap picture = Gradient(32, 32), back(32, 32, 24);
    ASSERT_TRUE(DecodeCinepak(EncodeCinepak(ConstPixels(picture).UpsideDown()), Pixels(back).UpsideDown()));
    EXPECT_LE(Difference(picture, back), 24);
}

// In turn a height of 7 and a width of 98, which are no multiples of four, a depth of 8 bits, and
// a bitmap without pixels.
TEST(Cinepak, RefusesSizesItCannotHold) {
    EXPECT_EQ(EncodeCinepak(Gradient(96, 7)), "");
    EXPECT_EQ(EncodeCinepak(Gradient(98, 16)), "");
    EXPECT_EQ(EncodeCinepak(Gradient(96, 16, 8)), "");
    EXPECT_EQ(EncodeCinepak(Bitmap()), "");
}

// The second target has neither the size nor the depth of the encoded picture. Results are ignored
// inside the loop, because changed bytes may still decode.
TEST(Cinepak, DamagedBytesAreHarmless) {
    std::string bytes = EncodeCinepak(Gradient(64, 32));
    Bitmap back(64, 32, 24), other(16, 8, 16);
    Damage(bytes, 400, [&](const std::string& bad) {
        DecodeCinepak(bad, back);
        DecodeCinepak(bad, other);
    });
    EXPECT_FALSE(DecodeCinepak("", back));
    EXPECT_FALSE(DecodeCinepak("0123456789", back));
}

}  // namespace
}  // namespace platform
