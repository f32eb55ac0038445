/*
 * Checks the hold effects on small signs, mostly with one plane filled with a single byte. Raw
 * output bytes are compared, so the padding at the end of a row counts too.
 */
#include <bit>
#include <vector>

#include <gtest/gtest.h>

#include "common/bulb_layout.h"
#include "libs/transitions/effects.h"
#include "libs/transitions/render.h"

namespace {

using Buffer = std::vector<uint8_t>;

Buffer Hold(uint32_t rows, uint32_t cols, int32_t hold, uint32_t step, uint8_t held) {
    const Buffer picture(PlaneBytes(rows, cols), held);
    Buffer shown(picture);
    TransPlaneRenderHoldPlanes(rows, cols, 1, hold, step, picture.data(), shown.data());
    return shown;
}

// 30 and 39 lie just outside the hold effects and must stay steady. 20 columns take 4 bytes a row,
// so 4 rows are 16 bytes.
TEST(Hold, FlashesAtEveryOtherStep) {
    struct {
        int32_t hold;
        uint8_t odd;
    } cases[] = {{kHoldFlashOff, 0}, {kHoldFlashOn, 0xFF}, {kHoldFlashInvert, 0xC3}, {0, 0x3C}, {30, 0x3C}, {39, 0x3C}};
    for (const auto& c : cases) {
        for (uint32_t step = 0; step < 4; ++step)
            EXPECT_EQ(Hold(4, 20, c.hold, step, 0x3C), Buffer(16, step % 2 ? c.odd : 0x3C)) << TransHoldName(c.hold);
    }
}

TEST(Hold, TwinkleDarkensOneOfEightBulbsEverywhereAtOnce) {
    const Buffer held(4 * PlaneBytes(16, 64), 0xFF);
    Buffer shown(held), before;
    // `before` is empty at step 0 and then holds the former step, from which the new one must
    // differ.
    for (uint32_t step = 0; step < 3; ++step, before = shown) {
        TransPlaneRenderHoldPlanes(16, 64, 4, kHoldTwinkle, step, held.data(), shown.data());
        for (const uint8_t byte : shown) ASSERT_EQ(std::popcount(byte), 7);
        EXPECT_TRUE(std::equal(shown.begin(), shown.begin() + 128, shown.end() - 128)) << "planes differ";
        EXPECT_NE(shown, before);
    }
    // Dark bulbs stay dark: twinkling only takes light away.
    EXPECT_EQ(Hold(16, 64, kHoldTwinkle, 5, 0), Buffer(128, 0));
}

TEST(Hold, DotsRunAroundTheBorder) {
    struct {
        int32_t hold;
        uint32_t rows, step;
        std::vector<uint16_t> shown;
    } cases[] = {
        {kHoldBijouCW, 8, 0, {0x8888, 1, 0, 0, 0x8000, 1, 0, 0x2222}},
        {kHoldBijouCW, 8, 1, {0x4444, 0, 1, 0x8000, 0, 0, 1, 0x4444}},
        {kHoldBijouCCW, 8, 0, {0x1111, 0x8000, 0, 0, 1, 0x8000, 0, 0x4444}},
        {kHoldBijouDblCW, 8, 0, {0xC0C0, 0xC0C0, 3, 3, 0, 0, 0x3030, 0x3030}},
        {kHoldBijouDblCCW, 8, 0, {0x0303, 0x0303, 0xC000, 0xC000, 0, 0, 0x0C0C, 0x0C0C}},
        {kHoldBijouCW, 1, 0, {0x4444}},
        {kHoldBijouDblCW, 1, 0, {0xC0C0}},
    };
    // Each row is two bytes, read as one number with the leftmost bulb as its highest bit. From
    // step 0 to 1 clockwise, the top goes from 0x8888 to 0x4444 and the bottom from 0x2222 to
    // 0x4444, so they run opposite ways.
    for (const auto& c : cases) {
        const Buffer shown = Hold(c.rows, 16, c.hold, c.step, 0);
        for (size_t y = 0; y < c.rows; ++y)
            EXPECT_EQ(shown[2 * y] << 8 | shown[2 * y + 1], c.shown[y])
                << TransHoldName(c.hold) << ' ' << c.step << ' ' << y;
    }
}

}  // namespace
