/*
 * Lets a second process write pictures without a pause while this one reads them, and checks that
 * no picture read is a mixture of two.
 */
#include "driver/card/sign_view.h"

#include <algorithm>

#include <gtest/gtest.h>

#include "platform/testing/other_process.h"
#include "platform/testing/test_root.h"
#include "platform/time/thread.h"

namespace {

constexpr char kCard[] = "\\\\.\\Mavec_0";

TEST(SignView, AnotherProcessSeesWholePictures) {
    const platform::TestRoot root;
    const SignView view(kCard);
    EXPECT_FALSE(view.Look());
    platform::OtherProcess card([] {
        SignView sign(kCard);
        SignPicture picture{.rows = 64, .columns = 256, .bitsPerBulb = 24, .colour = LX_RGB16MB};
        for (;;) {
            // Every byte carries the low byte of the number, so bytes of another picture would be
            // missing from the count below.
            picture.bulbs.assign(64 * 256 * 3, static_cast<std::byte>(++picture.number));
            sign.Show(picture);
            if (picture.number == 1) platform::OtherProcess::LetGoOn();
        }
        return 0;
    });
    uint64_t last = 0;
    for (int i = 0; i < 100; ++i) {
        const auto picture = view.Look();
        if (!picture) continue;  // the card was quicker each time
        ASSERT_EQ(picture->bulbs.size(), 64u * 256 * 3);
        ASSERT_EQ(std::ranges::count(picture->bulbs, static_cast<std::byte>(picture->number)), 64 * 256 * 3);
        last = picture->number;
    }
    // Misses are allowed, but if all 100 looks missed, the loop would have checked nothing.
    EXPECT_GT(last, 0u);
}

}  // namespace
