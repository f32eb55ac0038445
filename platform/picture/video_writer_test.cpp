/*
 * Writes short videos and reads them back in two ways: through a player from elsewhere, which
 * shows that others understand the file, and through VideoFile, which shows single numbers. The
 * fixture makes pictures that depend on their number, so each check can make the expected one
 * again instead of storing it. The last test writes to a device that is always full and follows
 * the error through Write to End.
 */
#include "platform/picture/video_writer.h"

#include <gtest/gtest.h>

#include "platform/base/descriptor.h"
#include "platform/picture/picture_testing.h"
#include "platform/picture/player_testing.h"
#include "platform/picture/video_file.h"
#include "platform/testing/test_root.h"

namespace platform {
namespace {

class VideoWriting : public testing::Test {
protected:
    static constexpr int64_t kLength = 90;
    // With gaps and neighbours: the first picture stands for three numbers, the second for one,
    // the third from 4 to 49, and the last from 50 up to kLength.
    static constexpr int64_t kNumbers[] = {0, 3, 4, 50};

    // Of an odd size, so that rows have to be filled up.
    static Bitmap Picture(int64_t number) {
        Bitmap picture = Gradient(31, 17);
        // The red part tells the pictures apart: 0, 15, 20 and 250 for kNumbers. From number 52 on
        // it wraps around.
        Fill(picture, {0, 0, 16, 8}, picture.PixelFor({static_cast<uint8_t>(number * 5), 0, 250}));
        return picture;
    }

    void Write(VideoPacking packing, uint32_t rate = 30, uint32_t scale = 1) {
        // Declared before the writer, so the descriptor is still open when that is destroyed.
        const OwnedFd file(open(m_path.c_str(), O_RDWR | O_CREAT | O_TRUNC, 0600));
        const auto video =
            VideoWriter::Begin(*file, {.width = 31, .height = 17, .rate = rate, .scale = scale, .packing = packing});
        ASSERT_TRUE(video);
        for (const int64_t number : kNumbers) ASSERT_EQ(video->Write(video->Pack(Picture(number)), number), 0u);
        ASSERT_EQ(video->End(kLength), 0u);
    }

    TestRoot m_root;
    const std::filesystem::path m_path = m_root.Folder() / "video.avi";
};

TEST_F(VideoWriting, OtherPlayersSeeEveryPictureInItsTime) {
    const struct {
        VideoPacking packing;
        int loss;
        uint32_t rate, scale;
    } cases[] = {{VideoPacking::None, 0, 30, 1}, {VideoPacking::Png, 0, 2997, 100}, {VideoPacking::Jpeg, 24, 120, 1}};
    for (const auto& [packing, loss, rate, scale] : cases) {
        SCOPED_TRACE(rate);
        Write(packing, rate, scale);
        const PlayedVideo played = PlayElsewhere(m_path);
        // In nanoseconds: number 3 at 2997 / 100 pictures a second is due after 300 / 2997 s,
        // about 100,100,100 ns. The checks allow 0.1 ms either way.
        const auto timeOf = [rate = rate, scale = scale](int64_t number) {
            return double(number) * scale / rate * 1e9;
        };
        EXPECT_NEAR(double(played.length), timeOf(kLength), 1e5);
        ASSERT_EQ(played.pictures.size(), std::size(kNumbers));
        for (size_t i = 0; i < std::size(kNumbers); ++i) {
            EXPECT_NEAR(double(played.pictures[i].from), timeOf(kNumbers[i]), 1e5);
            EXPECT_LE(Difference(played.pictures[i].picture, Picture(kNumbers[i])), loss);
        }
    }
}

TEST_F(VideoWriting, WhatStandsTakesNoRoom) {
    Write(VideoPacking::None);
    // A picture has 31 * 17 * 3 = 1581 bytes before its rows are filled up, so the limit is 17905,
    // while ninety whole pictures would take over 142000.
    EXPECT_LT(std::filesystem::file_size(m_path), 5 * 31 * 17 * 3 + 10000u);
    const auto video = VideoFile::Open(*OwnedFd(open(m_path.c_str(), O_RDONLY)));
    ASSERT_TRUE(video);
    EXPECT_EQ(video->Info().length, kLength);
    for (const auto& [number, shown] : {std::pair(2, 0), {3, 3}, {49, 4}, {89, 50}})
        EXPECT_EQ(Difference(*video->Picture(static_cast<uint32_t>(number)), Picture(shown)), 0) << number;
}

TEST_F(VideoWriting, AFullDiskIsTold) {
    // Opening it works, but every write fails for want of room.
    const OwnedFd full(open("/dev/full", O_RDWR));
    const auto video = VideoWriter::Begin(*full, {.width = 31, .height = 17});
    ASSERT_TRUE(video);
    Error error = 0;
    // Ends at the first error, as writing need not fail with the first picture.
    for (int64_t number = 0; number < 100 && !error; ++number)
        error = video->Write(video->Pack(Picture(number)), number);
    EXPECT_EQ(error, kErrorDiskFull);
    EXPECT_EQ(video->End(100), kErrorDiskFull);
}

}  // namespace
}  // namespace platform
