/*
 * Drives a ring of 1000 bytes to its edge cases: the return to the start, the refusal of a chunk,
 * the endless round and the event for a chunk that comes into an empty ring. Chunks are recognised
 * by their last byte, and their lengths give the offsets directly.
 */
#include "services/sign/playing/frame_ring.h"

#include <vector>

#include <gtest/gtest.h>

#include "platform/base/bytes.h"
#include "services/sign/perf_counters.h"

namespace signservice {

namespace {

class FrameRingTest : public testing::Test {
protected:
    FrameRingTest() { EXPECT_TRUE(ring.SetSize(1000, 0)); }

    // A chunk of that length whose data repeats a number.
    bool Put(size_t length, int number, bool isLast = false) {
        // The length must be above 8, as the head takes the first 8 bytes and Peek reads the last
        // one. The number must not be 0, which stands for no chunk.
        std::vector<std::byte> chunk(length, static_cast<std::byte>(number));
        platform::Store32(&chunk[4], static_cast<uint32_t>(length - 8));
        return ring.PutRingFrame(chunk, isLast);
    }

    // The number of a chunk; 0 when there is none.
    int Peek(int n = 0) const {
        std::span<const std::byte> chunk = ring.PeekRingFrame(n);
        return chunk.empty() ? 0 : static_cast<int>(chunk.back());
    }
    int Get() {
        int number = Peek();
        EXPECT_EQ(ring.GetRingFrame(), number != 0);
        return number;
    }

    // Has the next chunk written at `write`, with the reader at `read` behind it.
    void FillUpTo(size_t write, size_t read) {
        ASSERT_TRUE(Put(read, 101) && Put(write - read, 102));
        ASSERT_EQ(Get(), 101);
    }

    platform::Event filled;
    PerfSlot slot{};
    PerfSlot* counters = &slot;
    // Declared last, since it keeps references to the event and to the pointer.
    FrameRing ring{filled, counters};
};

TEST_F(FrameRingTest, ChunksGoRoundTheEnd) {
    FillUpTo(900, 200);
    EXPECT_TRUE(ring.HasRingRoom(150));
    EXPECT_FALSE(ring.HasRingRoom(200));
    EXPECT_TRUE(Put(150, 1));
    EXPECT_FALSE(Put(50, 9)) << "a byte stays free";
    // The writer is at 150 and the reader at 200: 150 + 49 = 199 leaves one byte, while 50 would
    // make both equal.
    EXPECT_TRUE(Put(49, 2, true));
    EXPECT_FALSE(ring.IsFullyLoaded()) << "the first chunk is gone";
    EXPECT_EQ(Peek(1), 1);
    EXPECT_EQ(Peek(2), 2);
    EXPECT_EQ(Peek(3), 0);
    EXPECT_EQ(ring.Count(), 3u);

    EXPECT_EQ(Get(), 102);
    EXPECT_EQ(Get(), 1);
    EXPECT_TRUE(Put(700, 3));
    EXPECT_EQ(Get(), 2);
    EXPECT_EQ(Get(), 3);
    EXPECT_EQ(Get(), 0);
}

TEST_F(FrameRingTest, AFullRingChangesNothing) {
    FillUpTo(900, 100);
    // 900 + 100 is not below 1000, and 100 is not below the reader's 100.
    EXPECT_FALSE(Put(100, 1)) << "neither up to the end nor up to the reader";
    EXPECT_EQ(Get(), 102);
    EXPECT_EQ(Get(), 0);
    EXPECT_TRUE(Put(800, 2)) << "the empty ring takes what fits before the reader";
    EXPECT_EQ(Get(), 2);
}

TEST_F(FrameRingTest, AFullyLoadedRingGoesRound) {
    ASSERT_TRUE(Put(20, 1) && Put(40, 2));
    EXPECT_EQ(Get(), 1);
    ASSERT_TRUE(Put(60, 3, true));
    for (int number : {2, 3, 1, 2, 3, 1}) EXPECT_EQ(Get(), number);
    EXPECT_EQ(Peek(4), 3);
    // Chunk 1 was taken before the last one came, so two stay counted however often all three go
    // round.
    EXPECT_EQ(ring.Count(), 2u);

    ring.ResetRing();
    EXPECT_EQ(Peek(), 0);
    EXPECT_FALSE(ring.IsFullyLoaded());
}

TEST_F(FrameRingTest, TellsWhenItIsNoLongerEmpty) {
    ASSERT_TRUE(Put(20, 1));
    EXPECT_TRUE(filled.IsSet());
    // Cleared by hand, to show that a second chunk in a ring that is not empty leaves the event
    // alone.
    filled.Reset();
    ASSERT_TRUE(Put(20, 2));
    EXPECT_FALSE(filled.IsSet());
    EXPECT_EQ(slot.framesBuffered, 2u);

    Get();
    Get();
    EXPECT_EQ(slot.framesBuffered, 0u);
    ASSERT_TRUE(Put(20, 3));
    EXPECT_TRUE(filled.IsSet());
}

}  // namespace

}  // namespace signservice
