/*
 * Plays small files written into a test root and compares what the sources give with what went in.
 * The video cases check cropping, colours, numbers and times. The sequence cases check who may
 * save a file while it is open, whether pictures are whole after any jump, and whether the
 * promised room fits the longest frames. Chunks can lie in the memory that a test passes in, so
 * that has to outlive the source and the frames attached to it.
 */
#include "libs/playback/frame_source.h"

#include <array>
#include <cstring>
#include <random>

#include <gtest/gtest.h>

#include "common/four_cc.h"
#include "libs/datafile/bulb_codecs.h"
#include "libs/datafile/data_frame.h"
#include "libs/datafile/frames_testing.h"
#include "libs/datafile/sequence_testing.h"
#include "libs/datafile/text_frame.h"
#include "platform/base/bytes.h"
#include "platform/files/file.h"
#include "platform/picture/cinepak.h"
#include "platform/picture/raster.h"
#include "platform/picture/video_testing.h"
#include "platform/testing/test_root.h"

namespace {

using platform::Clip;

std::unique_ptr<FrameSource> Open(const Clip& clip, const SignSize& sign, std::vector<std::byte>& memory) {
    EXPECT_EQ(platform::WriteWhole("C:\\Clip.avi", clip.File()), 0u);
    // Sized before the source gets it as a span; resizing it later could leave the source with a
    // dangling one.
    memory.resize(MaxChunkBytes(sign));
    return FrameSource::Open("C:\\Clip.avi", sign, memory);
}

// The sign is lower and wider than the video.
TEST(VideoSource, ShowsTheTopLeftOfThePicture) {
    platform::TestRoot root;
    SignSize sign{8, 48};
    // 31 pixels of 3 bytes make 93, not a multiple of 4, so a mix-up between the row lengths of
    // picture and sign would show. The white pixel in row 8 lies just below the sign and must not
    // appear.
    platform::Bitmap picture(31, 16, 24);
    platform::SetPixel(picture, 0, 0, 0xFF0000);
    platform::SetPixel(picture, 30, 7, 0x0000FF);
    platform::SetPixel(picture, 0, 8, 0xFFFFFF);

    for (const auto& [color, red, blue] :
         {std::tuple{LX_RGB16MB, 0xFF0000u, 0x0000FFu}, {LX_RGB32KB, 0x7C00u, 0x1Fu}}) {
        SCOPED_TRACE(kSignColorNames[color]);
        sign.color = color;
        std::vector<std::byte> memory;
        auto video = Open({.width = picture.Width(), .pictures = {Clip::Raw(picture)}}, sign, memory);
        ASSERT_TRUE(video);
        CLxGphFrame frame;
        ASSERT_TRUE(frame.AttachToFile(video->Frame(1)));

        const size_t pixelBytes = PlanesOf(color) / 8;
        std::vector<std::byte> expected(sign.FrameBytes());
        std::memcpy(&expected[0], &red, pixelBytes);
        // Row 7, column 30: with pixels of 3 bytes and rows of 144 this is 7 * 144 + 30 * 3 =
        // 1098. The other bytes stay 0, also to the right of the video.
        std::memcpy(&expected[7 * PackedRowBytes(48, PlanesOf(color)) + 30 * pixelBytes], &blue, pixelBytes);
        EXPECT_EQ(std::vector(frame.BulbData(), frame.BulbData() + sign.FrameBytes()), expected);
    }
}

TEST(VideoSource, IsASequence) {
    platform::TestRoot root;
    const SignSize sign{64, 128};
    // Hold times count 120ths of a second, and rounding must not add up: at 25 pictures a second
    // the ends lie at 4.8, 9.6 and 14.4, rounded 5, 10 and 14, which gives 5, 5 and 4. At 60 the
    // three pictures share one frame of 6. At 1000 they would last less than one unit, yet the
    // frame holds 4. A rate of 0 plays like one picture a second.
    const struct {
        uint32_t scale, rate;
        std::vector<uint32_t> holdTimes;
        uint32_t runTime;
    } cases[] = {{1, 30, {4, 4, 4}, 100}, {1, 25, {5, 5, 4}, 120},       {1, 60, {6}, 50},
                 {1, 1000, {4}, 3},       {2, 1, {240, 240, 240}, 6000}, {1, 0, {120, 120, 120}, 3000}};
    for (const auto& [scale, rate, holdTimes, runTime] : cases) {
        SCOPED_TRACE(rate);
        std::vector<std::byte> memory;
        const std::string picture = Clip::Raw(platform::Bitmap(32, 16, 24));
        // The middle picture has no data, yet still has to give a frame with its own number and
        // time.
        auto video = Open({.start = 2, .scale = scale, .rate = rate, .pictures = {picture, "", picture}}, sign, memory);
        ASSERT_TRUE(video);
        ASSERT_EQ(video->LastFrame(), holdTimes.size());

        CLxSosFrame start;
        ASSERT_TRUE(start.AttachToFile(video->Frame(0)));
        EXPECT_EQ(start.SosFrame()->frameCount, holdTimes.size());
        EXPECT_EQ(start.SosFrame()->runTime, runTime);
        for (uint16_t number = 1; number <= holdTimes.size(); ++number) {
            CLxGphFrame frame;
            ASSERT_TRUE(frame.AttachToFile(video->Frame(number)));
            EXPECT_EQ(frame.GetFrameNumber(), number);
            EXPECT_EQ(frame.GphHdr()->holdTime, holdTimes[number - 1u]);
        }
        CLxEosFrame end;
        // Beyond the last frame in all cases, also where there is just one; the end record takes
        // the number that was asked for.
        ASSERT_TRUE(end.AttachToFile(video->Frame(4)));
        EXPECT_EQ(end.GetFrameNumber(), 4);
    }
}

TEST(SequenceSource, CanBeSavedWhileItIsPreviewedButNotWhileASignPlaysIt) {
    platform::TestRoot root;
    const std::string path = "C:\\A.SQX";
    SaveLitFrames(path, {{10}});
    const SignSize sign{16, 80, LX_MONO1};
    std::vector<std::byte> memory(MaxChunkBytes(sign));
    CLxSequenceFile edited;
    ASSERT_TRUE(edited.Open(path, LxOpenEdit));
    std::unique_ptr<FrameSource> played = FrameSource::Open(path, sign, memory);
    // The source for the sign holds the file, so saving fails. Once that source is gone, the
    // preview alone must not prevent it.
    EXPECT_FALSE(edited.Update());
    const auto previewed = FrameSource::OpenForPreview(path, sign, memory);
    played.reset();
    EXPECT_TRUE(edited.Update());
    EXPECT_EQ(previewed->LastFrame(), 1u);
}

// Pictures of all kinds, each for itself or as what differs from the one before. The lossy ones are none to build on.
TEST(SequenceSource, PicturesAreWholeWhereverPlayingBegins) {
    platform::TestRoot root;
    const SignSize sign{8, 16, LX_RGB16MB};
    constexpr uint32_t kFrames = 60;
    // The fixed seed makes a failure come again in the same step.
    std::mt19937 random(1);
    std::vector<std::pair<int, std::string>> stored;
    std::vector<std::vector<std::byte>> pictures;
    // Starts dark, so a first frame that is stored as a difference builds on zeros.
    std::vector<std::byte> previous(sign.FrameBytes());
    for (uint32_t i = 0; i < kFrames; ++i) {
        // Differences stand in the list three times, so about half of the frames build on others
        // and chains of them arise.
        const int method = std::array{LX_BULB_XOR_RLE, LX_BULB_XOR_RLE, LX_BULB_XOR_RLE,
                                      LX_BULB_RAW,     LX_BULB_RLE,     LX_BULB_CINEPAK}[random() % 6];
        platform::Bitmap picture(16, 8, 24);
        // Grey has the same value in all three bytes, so their order cannot matter in the
        // comparison.
        platform::Fill(picture, {0, 0, 16, 8}, random() % 256 * 0x010101);
        std::vector<std::byte> bulbs(sign.FrameBytes());
        std::memcpy(bulbs.data(), picture.Data(), bulbs.size());
        std::vector<std::byte> code = bulbs;
        std::string lossy;
        // Packs just where the method matches; otherwise the code stays the raw bulbs.
        EXPECT_TRUE(method != LX_BULB_RLE || CompressRLE(bulbs, code));
        EXPECT_TRUE(method != LX_BULB_XOR_RLE || CompressXOR_RLE(bulbs, previous, code));
        if (method == LX_BULB_CINEPAK)
            lossy = Number(bulbs.size(), 4) + "cvid" + Zeros(8) + platform::EncodeCinepak(picture);
        stored.emplace_back(method,
                            lossy.empty() ? std::string(reinterpret_cast<char*>(code.data()), code.size()) : lossy);
        pictures.push_back(bulbs);
        // A lossy picture is skipped here, so a difference after it refers to the last exact one.
        if (method != LX_BULB_CINEPAK) previous = bulbs;
    }
    ASSERT_EQ(platform::WriteWhole("C:\\A.SQX", Foreign(stored, sign)), 0u);

    std::vector<std::byte> memory(MaxChunkBytes(sign));
    std::unique_ptr<FrameSource> source;
    for (uint32_t number = 1, step = 0; step < 1000; ++step) {
        // A new source has unpacked nothing yet, and the number goes on from before, so it has to
        // start in the middle.
        if (step % 100 == 0) source = FrameSource::Open("C:\\A.SQX", sign, memory);
        // Three steps in four go to the next frame, from 60 back to 1; the others jump anywhere.
        number = random() % 4 ? number % kFrames + 1 : random() % kFrames + 1;
        CLxGphFrame frame;
        ASSERT_TRUE(frame.AttachToFile(source->Frame(number))) << number;
        for (size_t i = 0; i < sign.FrameBytes(); ++i)
            ASSERT_NEAR(static_cast<int>(frame.BulbData()[i]), static_cast<int>(pictures[number - 1][i]),
                        stored[number - 1].first == LX_BULB_CINEPAK ? 4 : 0)
                << "step " << step << ", frame " << number;
    }
}

// The sizes in MaxChunkBytes are plain numbers and have to change along with the frame types. The
// two signs cover both sides of its maximum: 160 bytes of bulbs give 123280 for data against 88326
// for text, 49152 give 172272 against 186310.
TEST(SequenceSource, ThereIsRoomForTheLongestFrames) {
    for (const SignSize& sign : {SignSize{16, 80, LX_MONO1}, {64, 256, LX_RGB16MB}}) {
        SLxBulbCompInfo settings;
        settings.SetSizeAndColor(sign.rows, sign.columns, sign.color);
        CLxDataFrame data;
        CLxTextFrame text;
        for (CLxGphFrame* frame : std::initializer_list<CLxGphFrame*>{&data, &text})
            frame->SetBulbCompInfoPtr(&settings);
        EXPECT_EQ(MaxChunkBytes(sign), std::max(data.BytesRequired(1, 1), text.BytesRequired(1, 1)));
    }
}

}  // namespace
