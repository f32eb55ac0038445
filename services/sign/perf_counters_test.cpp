/*
 * Claims slots through several PerfCounters and checks the shared block by raw offsets, which pins
 * the layout that watching programs read. The names cover cutting, prefixes, a character outside
 * ASCII and a full table.
 */
#include "services/sign/perf_counters.h"

#include <gtest/gtest.h>

#include "platform/base/bytes.h"
#include "platform/testing/test_root.h"

namespace signservice {

namespace {

TEST(PerfCounters, EachSignFindsItsSlotAgain) {
    platform::TestRoot root;
    platform::SharedBlock watcher;
    // Held open through the whole test, so the block outlives the first two owners.
    ASSERT_EQ(watcher.Open(kPerfDataName, sizeof(PerfData)), 0u);
    const auto word = [&](size_t offset) { return platform::Load32(watcher.Data() + offset); };
    const std::string longName = "_PREVIEW_" + std::string(70, 'x');
    {
        PerfCounters first, second;
        PerfSlot* main = first.Claim("Main");
        ASSERT_TRUE(main);
        EXPECT_EQ(word(0), 1u);
        EXPECT_EQ(word(4), 12u);
        EXPECT_EQ(word(8), 192u);
        main->framesWritten = 7;
        main->framesBuffered = 8;
        ASSERT_TRUE(second.Claim(longName));
        EXPECT_EQ(word(0), 2u);
        // The name starts 4 bytes into the second slot. The upper half of this word is the
        // terminating zero.
        EXPECT_EQ(word(192 + 4 + 62 * 2), uint32_t{'x'});  // cut to 63 characters
    }
    PerfCounters again;
    ASSERT_TRUE(again.Claim(longName));
    PerfSlot* main = again.Claim("Main");
    ASSERT_TRUE(main);
    EXPECT_EQ(word(0), 2u);
    // The first slot begins at 12; its framesWritten has survived the new claim.
    EXPECT_EQ(word(12 + 140), 7u);
    EXPECT_EQ(main->framesBuffered, 0u);

    ASSERT_TRUE(again.Claim("M"));        // a beginning is not the name
    ASSERT_TRUE(again.Claim("\x80uro"));  // U+20AC
    EXPECT_EQ(word(0), 4u);
    // Fourth slot: the first character is in the low half of the word, 'u' in the high half.
    EXPECT_EQ(word(12 + 3 * 180 + 4), 0x0075'20ACu);
    // Four slots are used, and 28 more names fill all 32.
    for (int i = 4; i < 32; ++i) ASSERT_TRUE(again.Claim(std::to_string(i)));
    EXPECT_FALSE(again.Claim("one too many"));
    // A name that has its slot is found even when none is free.
    EXPECT_TRUE(again.Claim("31"));
}

}  // namespace

}  // namespace signservice
