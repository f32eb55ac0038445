/*
 * Plays a generated sequence on a sign whose card notes each picture, then compares times and
 * frame numbers. Save() fills each frame with its number, and the watcher set in Start() reads
 * that number back from the first bulb.
 */
#include "services/sign/frame_gen.h"

#include <algorithm>
#include <vector>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "libs/transitions/effects.h"
#include "services/sign/sign_testing.h"

namespace {

using platform::kTicksPerMillisecond;
using platform::Sleep;
using platform::Ticks;
using testing::ElementsAre;
using testing::Pair;

// Plays on a sign whose card notes what it shows: milliseconds since the first picture, and the number that fills it.
class FrameGenTest : public testing::Test {
protected:
    using Shown = std::vector<std::pair<int64_t, int>>;

    FrameGenTest() { m_computer.SetSign("Main", {.hasCard = true}); }

    CSign& Start() {
        CSign& sign = m_computer.StartSign("Main");
        m_computer.Resume();
        m_computer.CardOf("Main")->Watch([this](const SignPicture& picture) {
            // The first picture noted after a clear sets the zero of time for those that follow.
            if (m_shown.empty()) m_start = picture.since;
            // Half a millisecond is added before the division, so times are rounded to the nearest
            // millisecond and not cut.
            m_shown.emplace_back((picture.since - m_start + kTicksPerMillisecond / 2) / kTicksPerMillisecond,
                                 picture.bulbs.empty() ? 0 : uint8_t(picture.bulbs[0]));
        });
        // What the sign shows after its start is thrown away, so the test's own first picture
        // stands at 0.
        Sleep(10'000);
        m_shown.clear();
        return sign;
    }

    // Frames are filled with their numbers; `edit` gets their headers.
    void Save(const std::string& path, int frames, const std::function<void(int, tag_LX_GRP_HDR&)>& edit) {
        const SignConfig sign = m_computer.ConfigOf("Main");
        SaveSequence(path, sign, frames, [&](int number, CLxGphFrame& frame) {
            std::fill_n(frame.BulbData(), sign.FrameBytes(), std::byte(number));
            edit(number, *frame.GphHdr());
        });
    }

    SignComputer m_computer{{.isDriven = true}};
    Shown m_shown;
    int64_t m_start = 0;
};

TEST_F(FrameGenTest, PlaysFramesForTheirTimes) {
    Save("C:\\A.SQX", 3, [](int number, tag_LX_GRP_HDR& frame) { frame.holdTime = 60 * number; });
    CSign& sign = Start();
    ASSERT_TRUE(sign.PlaySequence("C:\\A.SQX", LX_PLAY_CONTINUOUS, 0, Store::No));
    Sleep(4000);
    // Hold times of 60, 120 and 180 last 500, 1000 and 1500 ms, so the second pass begins at 3000.
    // Its third frame would come at 4500, after the sleep has ended.
    EXPECT_THAT(m_shown, ElementsAre(Pair(0, 1), Pair(500, 2), Pair(1500, 3), Pair(3000, 1), Pair(3500, 2)));
}

}  // namespace
