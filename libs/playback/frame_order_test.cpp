/*
 * Checks that the chunk from Next still has its kind even when the source that made it is gone:
 * this source wipes its records as it is destroyed, so a chunk left pointing into them would lose
 * its "end ".
 */
#include "libs/playback/frame_order.h"

#include <algorithm>
#include <array>

#include <gtest/gtest.h>

#include "common/four_cc.h"
#include "libs/datafile/riff_chunk.h"

namespace {

// An empty sequence that takes its records along when it closes.
class PassingSource : public FrameSource {
public:
    explicit PassingSource(std::span<std::byte> memory) : m_memory(memory) {}
    ~PassingSource() override { std::ranges::fill(m_memory, std::byte{0}); }

    uint32_t LastFrame() const override { return 0; }
    FrameChunk Frame(uint32_t number) override { return MakeEnd(m_memory, number); }
    bool StaysOpen() const override { return true; }

private:
    const std::span<std::byte> m_memory;
};

TEST(FrameOrderTest, GivesTheLastRecordOfAClosedSequence) {
    // Both arrays stand before the order, so they outlive the source, whose destructor writes into
    // itsOwn.
    std::array<std::byte, 256> memory{}, itsOwn{};
    FrameOrder order([](std::string_view) { return nullptr; }, memory);
    order.Begin("C:\\Intro.SQX", std::make_unique<PassingSource>(itsOwn));
    EXPECT_EQ(ChunkWalk(order.Next()).Kind(), FourCC("end "));
}

}  // namespace
