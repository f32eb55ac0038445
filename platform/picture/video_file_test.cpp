/*
 * Checks VideoFile against AVI films that are built in memory, so that the expected picture is
 * known beforehand. Numbered paints a picture's number into its blue value and NumberOn reads it
 * back, which tells which picture came out without comparing pixels. Counting makes films whose
 * pictures stand alone, while Dependent lets libavcodec make films whose pictures need others.
 * Clip turns either into a file, and the tests then ask for pictures in and out of order, cut the
 * file off or damage it. The color test goes past VideoFile and drives the frame converter
 * directly.
 */
#include "platform/picture/video_file.h"

#include <cstdio>
#include <cstring>
#include <numeric>

#include <gtest/gtest.h>
#include <sys/mman.h>
#include <unistd.h>

#include "platform/base/bytes.h"
#include "platform/base/descriptor.h"
#include "platform/picture/cinepak.h"
#include "platform/picture/codec.h"
#include "platform/picture/frame_converter.h"
#include "platform/picture/picture_file.h"
#include "platform/picture/picture_testing.h"
#include "platform/picture/video_testing.h"

namespace platform {
namespace {

// A picture that tells its number.
Bitmap Numbered(int number) {
    // Blue is the number times ten, so 25 is the highest number that fits into its 8 bits.
    Bitmap picture(32, 16, 24);
    Fill(picture, {0, 0, 32, 8}, picture.PixelFor({static_cast<uint8_t>(number * 10), 0, 200}));
    return picture;
}

int NumberOn(const Bitmap* picture) {
    // Rounds to the nearest ten, because Cinepak does not keep colors exactly: a blue of 35 to 44
    // counts as picture 4. No picture gives -1.
    return picture ? (picture->ColorAt(3, 3).blue + 5) / 10 : -1;
}

Clip Counting(int count, const std::string& handler = "DIB ") {
    Clip clip;
    clip.handler = handler;
    for (int i = 0; i < count; ++i)
        clip.pictures.push_back(handler == "cvid" ? EncodeCinepak(Numbered(i)) : Clip::Raw(Numbered(i)));
    return clip;
}

// Pictures that build on others, some of them on later ones, which are then stored first. Unless groups are closed,
// those right behind a key build on the group before it, too.
Clip Dependent(int count, AVCodecID id, const char* handler, bool isClosed) {
    Clip clip;
    clip.handler = handler;
    codec::Owned<AVCodecContext> encoder(avcodec_alloc_context3(avcodec_find_encoder(id)));
    encoder->width = clip.width;
    encoder->height = clip.height;
    encoder->pix_fmt = AV_PIX_FMT_YUV420P;
    encoder->time_base = {1, 30};
    // Short groups, so that a film of 24 pictures has several keys to start from.
    encoder->gop_size = 6;
    encoder->max_b_frames = id == AV_CODEC_ID_FLV1 ? 0 : 2;  // of which it has none
    encoder->flags |= AV_CODEC_FLAG_QSCALE | (isClosed ? AV_CODEC_FLAG_CLOSED_GOP : 0);
    // The finest quantizer, held fixed by the flag above. Neighbors are only 8 steps of grey
    // apart, and the test allows an error of 4.
    encoder->global_quality = FF_QP2LAMBDA;
    encoder->thread_count = 1;
    AVDictionary* options = nullptr;
    // A threshold this high keeps the encoder from setting extra keys where the picture changes.
    // The MPEG encoders also refuse closed groups without it.
    av_dict_set_int(&options, "sc_threshold", 1000000000, 0);
    EXPECT_GE(avcodec_open2(encoder.get(), encoder->codec, &options), 0);
    codec::Owned<AVPacket> packet(av_packet_alloc());
    // One round more than there are pictures: the null frame makes the encoder hand out what it
    // held back while waiting for later ones.
    for (int i = 0; i <= count; ++i) {
        codec::Owned<AVFrame> frame(i < count ? av_frame_alloc() : nullptr);  // null at last: nothing more comes
        if (frame) {
            frame->width = clip.width;
            frame->height = clip.height;
            frame->format = encoder->pix_fmt;
            frame->quality = encoder->global_quality;
            frame->pts = i;
            av_frame_get_buffer(frame.get(), 0);
            // Greys, one step brighter each time.
            std::memset(frame->data[0], 20 + i * 8, static_cast<size_t>(frame->linesize[0] * clip.height));
            // This touches row 0 only, so the place that the test looks at, (9, 9), stays plain
            // grey.
            for (int x = 0; x < clip.width; x += 2) frame->data[0][x] = 255;  // which is cheaper to copy than to draw
            std::memset(frame->data[1], 128, static_cast<size_t>(frame->linesize[1] * clip.height / 2));
            std::memset(frame->data[2], 128, static_cast<size_t>(frame->linesize[2] * clip.height / 2));
        }
        avcodec_send_frame(encoder.get(), frame.get());
        // One frame may yield no packet or several. They come in decoding order and are stored
        // that way without their times, so it is the reader that has to bring them back into the
        // order of showing.
        while (avcodec_receive_packet(encoder.get(), packet.get()) >= 0) {
            clip.pictures.emplace_back(reinterpret_cast<const char*>(packet->data), static_cast<size_t>(packet->size));
            clip.keys.push_back(packet->flags & AV_PKT_FLAG_KEY);
            av_packet_unref(packet.get());
        }
    }
    av_dict_free(&options);
    return clip;
}

TEST(VideoFile, PicturesMayBuildOnOthers) {
    struct Case {
        AVCodecID id;
        const char* handler;
        bool isClosed;
    };
    for (const Case& test : {Case{AV_CODEC_ID_MPEG4, "FMP4", true},
                             {AV_CODEC_ID_MPEG4, "FMP4", false},
                             {AV_CODEC_ID_MPEG2VIDEO, "mpg2", false},
                             {AV_CODEC_ID_FLV1, "FLV1", true}}) {
        // Without an index the reader has to find the pictures, and those where decoding can
        // begin, from the chunks themselves.
        for (const bool hasIndex : {true, false}) {
            Clip clip = Dependent(24, test.id, test.handler, test.isClosed);
            clip.hasIndex = hasIndex;
            auto video = VideoFile::Open(clip.File());
            ASSERT_TRUE(video);
            std::vector<int> numbers(24);
            std::iota(numbers.begin(), numbers.end(), 0);
            // After the straight run come jumps: far back, a single step back from 23 to 22, and
            // places at or next to multiples of 6, the group size.
            for (int number : {20, 4, 23, 22, 13, 6, 0, 7, 12}) numbers.push_back(number);
            for (int number : numbers) {
                const Bitmap* picture = video->Picture(static_cast<uint32_t>(number));
                ASSERT_TRUE(picture);
                // The stored grey is 20 + 8 * number, where black is 16 and white lies 219 steps
                // above it. Picture 20 has 180, which gives 164 * 255 / 219 = 190.
                EXPECT_NEAR(picture->ColorAt(9, 9).green, (4 + number * 8) * 255 / 219, 4)
                    << test.handler << test.isClosed << hasIndex << ", " << number;
            }
        }
    }
}

// Headers are filled in at last: with 0 or any number until then.
TEST(VideoFile, EndsWhereItsPicturesEnd) {
    Clip clip = Counting(8);
    const std::string whole = clip.File();
    clip.hasIndex = false;
    std::string unfinished = clip.File();
    // The length stands 32 bytes behind the start of "vids": 8 bytes of type and handler, then six
    // values of 4 bytes. The same place holds for `whole`, because an index changes no size in
    // front of the pictures.
    const size_t length = unfinished.find("vids") + 32;
    Store32(&unfinished[4], 0);
    for (const uint32_t promised : {0u, 0x40000000u}) {
        Store32(&unfinished[length], promised);
        auto video = VideoFile::Open(unfinished);
        ASSERT_TRUE(video);
        EXPECT_EQ(video->Info().length, 8u);
        EXPECT_FALSE(video->Info().isCutOff) << "all that it had to have is there";
        EXPECT_EQ(NumberOn(video->Picture(7)), 7);
    }
    // A raw picture takes 32 * 16 * 3 = 1536 bytes, and 1544 with the head of its chunk. `first`
    // is where the first chunk begins.
    const size_t picture = clip.pictures[0].size() + 8, first = whole.find("movi") + 4;
    // Five whole pictures, then six less one byte, which again count as five, then the uncut file.
    for (const auto& [size, count] :
         {std::pair(first + 5 * picture, 5u), {first + 6 * picture - 1, 5u}, {whole.size(), 8u}}) {
        auto video = VideoFile::Open(whole.substr(0, size));
        ASSERT_TRUE(video);
        EXPECT_EQ(video->Info().length, count);
        EXPECT_EQ(video->Info().isCutOff, size < whole.size());
        EXPECT_EQ(NumberOn(video->Picture(count - 1)), static_cast<int>(count) - 1);
    }
    EXPECT_FALSE(VideoFile::Open(whole.substr(0, first))) << "no pictures at all";

    // Copies that took their room first: of a short film, and of the second part of a long one.
    std::string parts = whole + Clip::Chunk("RIFF", "AVIX" + Clip::List("movi", std::string(4 * picture, '\0')));
    // Promises 12 pictures: the 8 of the first part and 4 whose room holds nothing but zeros.
    Store32(&parts[length], 12);
    // The file has room for all 8 pictures and its headers promise them, so only the zeros tell
    // that the last three never arrived.
    const std::string copy = whole.substr(0, first + 5 * picture) + std::string(3 * picture, '\0');
    // The last picture lacks 20 of its 1536 bytes. It still counts, but the film is reported as
    // cut off.
    const std::string lacksEnd = whole.substr(0, first + 8 * picture - 20) + std::string(200, '\0');
    // Only the last 40 bytes of the index are gone, two and a half entries of 16 bytes. No picture
    // suffers, so this one is not cut off.
    const std::string lacksIndex = whole.substr(0, whole.size() - 40) + std::string(40, '\0');
    for (const auto& [file, count] : {std::pair(copy, 5u), {parts, 8u}, {lacksEnd, 8u}, {lacksIndex, 8u}}) {
        auto video = VideoFile::Open(file);
        ASSERT_TRUE(video);
        EXPECT_EQ(video->Info().length, count);
        EXPECT_EQ(video->Info().isCutOff, file != lacksIndex);
    }
}

TEST(VideoFile, TellsAboutItsStream) {
    Clip clip = Counting(7);
    clip.start = 5;
    clip.scale = 1001;
    clip.rate = 30000;
    auto video = VideoFile::Open(clip.File());
    ASSERT_TRUE(video);
    EXPECT_EQ(video->Info().start, 5u);
    EXPECT_EQ(video->Info().length, 7u);
    EXPECT_EQ(video->Info().scale, 1001u);
    EXPECT_EQ(video->Info().rate, 30000u);
    EXPECT_EQ(video->Info().width, 32);
    EXPECT_EQ(video->Info().height, 16);
    // Seven pictures from 5 on are numbers 5 to 11, so 4 and 12 lie just outside on either side.
    EXPECT_EQ(NumberOn(video->Picture(4)), -1);
    EXPECT_EQ(NumberOn(video->Picture(5)), 0);
    EXPECT_EQ(NumberOn(video->Picture(11)), 6);
    EXPECT_EQ(NumberOn(video->Picture(12)), -1);
}

TEST(VideoFile, AnyPictureInAnyOrder) {
    for (const char* handler : {"DIB ", "cvid"}) {
        for (bool hasIndex : {true, false}) {
            Clip clip = Counting(20, handler);
            clip.hasIndex = hasIndex;
            auto video = VideoFile::Open(clip.File());
            ASSERT_TRUE(video);
            // Holds the next picture, the same one twice, jumps both ways and the last one, so
            // neither a kept picture nor a kept place in the file may leak into the answer.
            for (uint32_t number : {0, 1, 2, 2, 9, 3, 19, 0, 18, 19, 5}) {
                EXPECT_EQ(NumberOn(video->Picture(number)), static_cast<int>(number)) << handler << hasIndex;
            }
        }
    }
}

TEST(VideoFile, PicturesOutliveTheNextOnes) {
    for (int bits : {8, 24}) {
        Clip clip;
        clip.bits = bits;
        std::vector<Bitmap> pictures;
        for (int i = 0; i < 3; ++i) {
            pictures.emplace_back(32, 16, bits);
            Fill(pictures.back(), {i, 0, 8, 8}, 200);
            clip.pictures.push_back(Clip::Raw(pictures.back()));
        }
        const auto video = VideoFile::Open(clip.File());
        ASSERT_TRUE(video);
        std::vector<std::shared_ptr<const VideoPicture>> decoded;
        // All three are decoded before the first becomes a bitmap. If they shared a buffer, the
        // earlier ones would show what was decoded last.
        for (uint32_t i = 0; i < 3; ++i) decoded.push_back(video->Decode(i));
        for (size_t i = 0; i < 3; ++i) EXPECT_EQ(Difference(decoded[i]->ToBitmap(), pictures[i]), 0) << bits;
        EXPECT_FALSE(video->Decode(3));
    }
}

TEST(VideoFile, PicturesStandUpright) {
    auto video = VideoFile::Open(Counting(1).File());
    ASSERT_TRUE(video && video->Picture(0));
    // Numbered paints the upper half only, so rows in the wrong order would make a difference.
    EXPECT_EQ(Difference(*video->Picture(0), Numbered(0)), 0);
}

TEST(VideoFile, AMissingPictureRepeatsTheOneBefore) {
    for (const size_t sound : {0, 4}) {
        Clip clip = Counting(16);
        // Four bytes over 16 pictures become parts of one byte before pictures 0, 4, 8 and 12. Two
        // of these pictures are missing, so sound stands right beside the gaps and must not be
        // counted as a picture.
        clip.sound.resize(sound);
        clip.soundFormat = std::string("\1\0\1\0\x08\0\0\0\x08\0\0\0\1\0\x08\0", 16);  // 8 bytes a second
        // The empty chunk stays in the file, so the pictures behind it keep their numbers.
        for (const size_t missing : {3, 4, 7, 10, 11, 12}) clip.pictures[missing] = "";
        auto video = VideoFile::Open(clip.File());
        ASSERT_TRUE(video);
        // Picture 4 is asked for once on the way forward and once coming back from 5. For 12 the
        // search has to pass 11 and 10, which are missing too, and ends at 9.
        for (auto [number, shown] : {std::pair{2, 2},
                                     {3, 2},
                                     {4, 2},
                                     {5, 5},
                                     {4, 2},
                                     {7, 6},
                                     {7, 6},
                                     {0, 0},
                                     {15, 15},
                                     {9, 9},
                                     {13, 13},
                                     {14, 14},
                                     {12, 9}}) {
            EXPECT_EQ(NumberOn(video->Picture(static_cast<uint32_t>(number))), shown) << number << ", " << sound;
        }
    }
}

TEST(VideoFile, EachFilmHasColorsOfItsOwn) {
    codec::Silence();
    codec::FrameConverter converter;
    struct Case {
        AVPixelFormat format;
        AVColorSpace space;
        std::array<uint8_t, 3> stored;
        Color shown;
    };
    const Color red{0, 0, 253};
    // Full range has black at 0, the usual range at 16. The same red is stored with other values
    // under BT.709, and a film that names no color space is expected to be read as BT.601.
    const Case cases[] = {{AV_PIX_FMT_YUVJ420P, AVCOL_SPC_UNSPECIFIED, {0, 128, 128}, kBlack},
                          {AV_PIX_FMT_YUV420P, AVCOL_SPC_UNSPECIFIED, {16, 128, 128}, kBlack},
                          {AV_PIX_FMT_YUV420P, AVCOL_SPC_UNSPECIFIED, {82, 90, 240}, red},
                          {AV_PIX_FMT_YUV420P, AVCOL_SPC_BT709, {63, 102, 240}, red}};
    // One converter serves all the cases, so it has to follow when range or color space changes
    // between two frames.
    for (const Case& test : cases) {
        const codec::Owned<AVFrame> frame(av_frame_alloc());
        frame->width = frame->height = 16;
        frame->format = test.format;
        frame->colorspace = test.space;
        ASSERT_EQ(av_frame_get_buffer(frame.get(), 0), 0);
        // The two color planes have half as many rows as the grey one, 8 instead of 16.
        for (size_t i = 0; i < 3; ++i)
            std::memset(frame->data[i], test.stored[i], static_cast<size_t>(frame->linesize[i]) * (i ? 8 : 16));
        Bitmap picture;
        ASSERT_TRUE(converter.Convert(*frame, picture));
        EXPECT_EQ(picture.ColorAt(0, 0), test.shown) << &test - cases;
    }
}

TEST(VideoFile, ReadsFromAnOpenFile) {
    FILE* file = std::tmpfile();
    const std::string bytes = Counting(3).File();
    std::fwrite(bytes.data(), 1, bytes.size(), file);
    // Until the flush, bytes may still lie in the buffer of stdio, where somebody who reads by the
    // descriptor cannot see them.
    std::fflush(file);
    auto video = VideoFile::Open(fileno(file));
    // This ends the descriptor that was handed over, so the picture below has to come by way of
    // the reader's own hold on the file.
    std::fclose(file);
    ASSERT_TRUE(video);
    EXPECT_EQ(NumberOn(video->Picture(2)), 2);
    EXPECT_FALSE(VideoFile::Open(-1));
}

TEST(VideoFile, AFileMayBeCutOffWhileItIsRead) {
    Clip clip = Counting(8);
    clip.keys.assign(8, false);
    clip.keys[5] = true;  // so the way back leads over the beginning of the file
    const std::string bytes = clip.File();
    const OwnedFd file(memfd_create("video", MFD_CLOEXEC));
    ASSERT_EQ(write(*file, bytes.data(), bytes.size()), static_cast<ssize_t>(bytes.size()));
    const auto video = VideoFile::Open(*file);
    ASSERT_TRUE(video);
    EXPECT_EQ(NumberOn(video->Picture(7)), 7);
    // 100 bytes reach just to the list of the video stream, before its header, so no picture data
    // is left.
    ASSERT_EQ(ftruncate(*file, 100), 0);
    // Picture 0 goes first because 7 was shown last and could perhaps be answered without reading
    // the file.
    for (uint32_t number : {0u, 7u}) EXPECT_FALSE(video->Picture(number));
    // Written at offset 0 explicitly, since the descriptor's own position stands behind the first
    // write. The same VideoFile must then work again, so a failed read may not be remembered for
    // good.
    ASSERT_EQ(pwrite(*file, bytes.data(), bytes.size(), 0), static_cast<ssize_t>(bytes.size()));
    for (int number : {7, 0})
        EXPECT_EQ(NumberOn(video->Picture(static_cast<uint32_t>(number))), number) << "whole again";
}

TEST(VideoFile, DamagedFilesAreHarmless) {
    for (const char* handler : {"DIB ", "cvid"}) {
        Damage(Counting(4, handler).File(), 400, [](const std::string& bad) {
            auto video = VideoFile::Open(bad);
            // What comes back is not checked; the calls just have to return. The start is added
            // because damage may have changed it, and plain numbers could then all lie outside the
            // stream.
            for (uint32_t number : {0u, 3u, 1u}) {
                if (video) video->Picture(video->Info().start + number);
            }
        });
    }
    EXPECT_FALSE(VideoFile::Open(std::string()));
    EXPECT_FALSE(VideoFile::Open(WriteBmp(Numbered(1))));

    Clip giant = Counting(1);
    // With 24 bits this picture would need 60000 * 60000 * 3 bytes, more than 10 billion, while
    // its chunk holds 1536. Opening may fail or the picture may be null; either will do.
    giant.width = giant.height = 60000;
    auto video = VideoFile::Open(giant.File());
    EXPECT_FALSE(video && video->Picture(0));
}

}  // namespace
}  // namespace platform
