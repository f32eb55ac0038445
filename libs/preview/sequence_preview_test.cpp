/*
 * Plays short sequences and checks which pictures are shown, and when. In the first two tests the
 * callbacks compare each picture with a driven clock while RunWindows lets the timers run. The
 * third looks only at what is on show right after Go, before and after a share hangs.
 */
#include "libs/preview/sequence_preview.h"

#include <cmath>

#include <gtest/gtest.h>

#include "libs/datafile/frames_testing.h"
#include "platform/testing/quiet_share.h"
#include "platform/testing/test_root.h"
#include "platform/time/clock.h"
#include "platform/window/testing/window_testing.h"

namespace {

struct NoData : LiveData {
    bool TestAndClearChange(uint32_t) override { return false; }
    bool GetData(uint32_t, uint32_t, uint32_t, std::string&) override { return false; }
    uint32_t GetTemperatureFreq(uint32_t) override { return 0; }
};

// Ten frames of 0.1 s and a tick, which are no whole number of milliseconds.
TEST(SequencePreview, ShowsEveryPictureWhenItIsDue) {
    platform::TestRoot root;
    platform::DrivenClock clock;
    constexpr char kPath[] = "C:\\A.SQX";
    constexpr uint32_t kHold = 13;
    SaveLitFrames(kPath, std::vector<LitFrame>(10, {1}));
    CLxSequenceFile file;
    ASSERT_TRUE(file.Open(kPath, LxOpenEdit));
    for (int number = 1; number <= 10; ++number)
        dynamic_cast<CLxGphFrame&>(*file.Frame(number)).GphHdr()->holdTime = kHold;

    for (const bool skips : {false, true}) {
        NoData live;
        int64_t begun = 0;
        std::vector<uint32_t> frames;
        bool hasEnded = false;
        // Empty until both callbacks exist, since they refer to it.
        std::optional<SequencePreview> preview;
        const auto shown = [&] {
            const uint32_t frame = preview->Shown().frame;
            frames.push_back(frame);
            const double late = static_cast<double>(platform::Ticks() - begun) / platform::kTicksPerSecond -
                                (frame - 1) * double{kHold} / kFrameTicksPerSecond;
            // Frame n is due n - 1 holds after Go. Frame 4 comes at about 0.325 s and keeps the
            // window busy until 0.575 s, past frames 5 and 6, due at 0.433 s and 0.542 s. When
            // skipping, 5 is left out, 6 is late and 7 is in time again at 0.65 s; otherwise all
            // after 4 may be late.
            EXPECT_TRUE(std::abs(late) < 0.0015 || frame == 6 || (frame > 4 && !skips)) << frame << " " << late;
            if (frame == 4) platform::Sleep(250);  // a window that is busy
        };
        const auto ended = [&] {
            hasEnded = true;
            preview->End();
        };
        preview.emplace(live, shown, ended);
        preview->Begin(file, kPath, CLxPreviewEngine::Passes::One);
        // Taken before Go, which may show the first picture itself.
        begun = platform::Ticks();
        preview->Go(skips);
        platform::RunWindows(2000);
        EXPECT_TRUE(hasEnded);
        EXPECT_EQ(frames, skips ? std::vector<uint32_t>({1, 2, 3, 4, 6, 7, 8, 9, 10})
                                : std::vector<uint32_t>({1, 2, 3, 4, 5, 6, 7, 8, 9, 10}));
    }
}

TEST(SequencePreview, HasItsLiveDataBeforeAPictureIsDrawn) {
    platform::TestRoot root;
    platform::DrivenClock clock;
    constexpr char kPath[] = "C:\\A.SQX";
    SaveLitFrames(kPath, std::vector<LitFrame>(3, {1}));
    CLxSequenceFile file;
    ASSERT_TRUE(file.Open(kPath, LxOpenEdit));
    for (int number = 1; number <= 3; ++number)
        dynamic_cast<CLxGphFrame&>(*file.Frame(number)).GphHdr()->holdTime = 5 * kFrameTicksPerSecond;

    // Data are on their way for 20 ms after each Refresh.
    struct : NoData {
        int64_t Age() const { return (platform::Ticks() - asked) / platform::kTicksPerMillisecond; }
        void Refresh() override { asked = platform::Ticks(); }
        bool IsRefreshing() override { return Age() < 20; }
        int64_t asked = 0;
    } live;
    int shown = 0;
    SequencePreview preview(
        live,
        [&] {
            ++shown;
            // No picture may come while its data are on their way, nor with data much older than
            // the 100 ms by which they are asked for ahead: of the 5 s between two pictures,
            // Refresh comes after 4.9 s.
            EXPECT_GE(live.Age(), 20);
            EXPECT_LE(live.Age(), 110);
        },
        [&] { preview.End(); });
    preview.Begin(file, kPath, CLxPreviewEngine::Passes::One);
    preview.Go(true);
    EXPECT_EQ(shown, 0);
    // Three pictures of 5 s take 15 s, and the first data 20 ms more.
    platform::RunWindows(16'000);
    EXPECT_EQ(shown, 3);
}

TEST(SequencePreview, GoesOnWithoutWhatLiesOnAShareThatHangs) {
    platform::TestRoot root;
    platform::QuietShare share;
    if (!share.IsThere()) GTEST_SKIP() << "this machine lets nobody mount a share";
    SaveLitFrames("B:\\Part.SQX", {{1}});
    constexpr char kPath[] = "C:\\A.SQX";
    SaveLitFrames(kPath, {{0, "S:\\Part.SQX"}, {2}});
    CLxSequenceFile file;
    ASSERT_TRUE(file.Open(kPath, LxOpenRead));

    NoData live;
    SequencePreview preview(
        live, [] {}, [] {});
    const auto firstShown = [&] {
        preview.Begin(file, kPath);
        preview.Go(true);
        return preview.Shown().included;
    };
    EXPECT_EQ(firstShown(), "S:\\Part.SQX");
    EXPECT_EQ(preview.Title(), " <Part.SQX> : 2.00 sec");
    share.Hang();
    const int64_t begin = platform::Ticks();
    // The first picture is no longer one of the included file, and the run time is still below 0,
    // so Title has neither a name nor a time to give.
    EXPECT_EQ(firstShown(), "");
    EXPECT_EQ(preview.Title(), "") << "nobody knows how long it takes";
    EXPECT_LT(platform::Ticks() - begin, 10 * platform::kTicksPerSecond);
}

}  // namespace
