// Pictures in files: that they come back as they were, whatever their format and however they came into the file.
#include <algorithm>
#include <array>
#include <cstring>
#include <functional>
#include <random>
#include <utility>
#include <vector>

#include <gtest/gtest.h>

#include "common/bulb_layout.h"
#include "libs/datafile/datafile.h"
#include "libs/datafile/frame_batch.h"
#include "platform/files/file.h"
#include "platform/testing/test_root.h"

namespace {

using Picture = std::vector<std::byte>;

constexpr char kPath[] = "C:\\Intro.SQX", kOther[] = "C:\\Other.SQX";
constexpr int kFrames = 6;
// Each level occurs once as the former and once as the next, so every level is both left and
// reached.
constexpr std::pair<int, int> kLevels[] = {  // a former one and the next
    {LX_COMPRESS_LOSSLESS, LX_COMPRESS_OFF},
    {LX_COMPRESS_LOSSY, LX_COMPRESS_LOSSLESS},
    {LX_COMPRESS_OFF, LX_COMPRESS_LOSSY}};

// Areas of one colour each, more from picture to picture.
Picture PictureFor(const SignSize& sign, int number) {
    Picture picture(sign.FrameBytes());
    // The seed depends only on colour and number, so the tests can make the same picture again to
    // compare with, instead of keeping it.
    std::mt19937 random(static_cast<uint32_t>(100 * sign.color + number));
    if (!IsPacked(sign.color)) {
        // A byte mostly repeats the one before it, and about one in 40 is drawn anew, below 50 in
        // the first picture and below 250 in the fifth. The long runs give the packing something
        // to save.
        for (size_t i = 0; i < picture.size(); ++i)
            picture[i] =
                i && random() % 40 ? picture[i - 1] : std::byte(random() % (50 * static_cast<uint32_t>(number)));
        return picture;
    }
    const size_t pixel = PlanesOf(sign.color) / 8, row = PackedRowBytes(sign.columns, PlanesOf(sign.color));
    // Each area reaches from its corner to the bottom right and covers what was there. Corners lie
    // on multiples of four, at 0, 4 or 8 with 12 rows, so edges coincide with the 4x4 blocks of
    // Cinepak.
    for (int area = 0; area < 3 * number; ++area) {
        const uint32_t top = random() % (sign.rows / 4) * 4, left = random() % (sign.columns / 4) * 4;
        // Two-byte pixels have three parts of five bits; the mask keeps the unused top bit zero,
        // which matters where pictures are compared exactly.
        const uint32_t color = random() & (pixel == 2 ? 0x7FFF : 0xFFFFFF);
        for (uint32_t y = top; y < sign.rows; ++y)
            for (uint32_t x = left; x < sign.columns; ++x) std::memcpy(&picture[y * row + x * pixel], &color, pixel);
    }
    return picture;
}

CLxGphFrame& Graphic(CLxFrame* frame) {
    // The cast to a reference throws if the frame is of another kind, so a test fails there
    // instead of going on with a null pointer.
    return dynamic_cast<CLxGphFrame&>(*frame);
}

// Returns void because the ASSERT macros of GoogleTest leave the function with a plain return.
void Create(CLxSequenceFile& file, const char* path, const SignSize& sign, int level) {
    ASSERT_TRUE(file.OpenCreate(path, static_cast<uint16_t>(sign.rows), static_cast<uint16_t>(sign.columns), sign.color,
                                LX_LED));
    // The level has to be in the header before Update saves the pictures.
    file.RiffHdr()->compression = level;
}

void SaveNew(const char* path, const SignSize& sign, int level) {
    CLxSequenceFile file;
    Create(file, path, sign, level);
    for (int number = 1; number <= kFrames; ++number) {
        // Frames count from 1, and the number returned shows that each one went in behind the
        // others.
        ASSERT_EQ(file.AddFrame(FourCC("grp "), number), number);
        std::ranges::copy(PictureFor(sign, number), Graphic(file.Frame(number)).BulbData());
    }
    ASSERT_TRUE(file.Update()) << file.GetPtrToErrorString();
}

// Ways in which a file at kPath comes to have pictures that are packed at a level.
struct Way {
    const char* name;
    // Leaves a file at kPath with the pictures of PictureFor. A way that starts from an existing
    // file saves that one at `former` first.
    std::function<void(const SignSize& sign, int level, int former)> write;
};
const Way kWays[] = {
    {"new", [](const SignSize& sign, int level, int) { SaveNew(kPath, sign, level); }},
    {"packed anew",
     [](const SignSize& sign, int level, int former) {
         SaveNew(kPath, sign, former);
         CLxSequenceFile file;
         ASSERT_TRUE(file.Open(kPath, LxOpenEdit));
         file.RiffHdr()->compression = level;
         // KeepPacked goes before the save and TakePacked after it. The change to frame 2 then
         // gives a second save something to do, which shows that the pictures taken over can be
         // stored as well.
         file.KeepPacked();
         ASSERT_TRUE(file.Update());
         file.TakePacked();
         Graphic(file.Frame(2)).GphHdr()->holdTime = 7;
         ASSERT_TRUE(file.Update());
     }},
    {"drawn on",
     [](const SignSize& sign, int level, int former) {
         SaveNew(kPath, sign, former);
         CLxSequenceFile file;
         ASSERT_TRUE(file.Open(kPath, LxOpenEdit));
         file.RiffHdr()->compression = level;
         // Every frame is made ready for drawing but no pixel changes, so the result can still be
         // compared with PictureFor.
         for (int number = 1; number <= kFrames; ++number) ASSERT_TRUE(file.FrameToDraw(number));
         ASSERT_TRUE(file.Update());
     }},
    {"copied",
     [](const SignSize& sign, int level, int former) {
         // The source lies in a file of its own at the former level, while the target is created
         // at the new one.
         SaveNew(kOther, sign, former);
         CLxSequenceFile source, file;
         ASSERT_TRUE(source.Open(kOther, LxOpenRead));
         Create(file, kPath, sign, level);
         FrameBatch batch(file);
         batch.Make(CopiesOf(source));
         // Goes into an empty file, so the first copy must become frame 1.
         ASSERT_EQ(batch.Insert(1), 1);
         ASSERT_TRUE(file.Update());
     }},
};

// The largest difference of two levels.
int Difference(const Picture& a, const Picture& b, tag_LX_SIGN_COLOR color) {
    // More than two bytes can differ by, so pictures of unequal size fail at any limit.
    if (a.size() != b.size()) return 256;
    int most = 0;
    if (color == LX_RGB32KB) {
        // Joins two bytes, low one first, and compares the five-bit parts separately: 0x7C00 and
        // 0x7800 differ by 1, in the top part. Comparing bytes would split the middle part.
        for (size_t i = 0; i + 1 < a.size(); i += 2) {
            const auto pixel = [i](const Picture& of) {
                return static_cast<int>(of[i]) | static_cast<int>(of[i + 1]) << 8;
            };
            for (const int shift : {0, 5, 10})
                most = std::max(most, std::abs((pixel(a) >> shift & 31) - (pixel(b) >> shift & 31)));
        }
        return most;
    }
    for (size_t i = 0; i < a.size(); ++i)
        most = std::max(most, std::abs(static_cast<int>(a[i]) - static_cast<int>(b[i])));
    return most;
}

TEST(StoredPictures, ComeBackInEveryFormatAndHoweverTheyWereWritten) {
    platform::TestRoot root;
    std::array<int, 2> lengths{};  // of Cinepak frames: how many are even, and how many odd
    for (int color = LX_MONO1; color <= LX_RGB16MB; ++color) {
        const auto format = static_cast<tag_LX_SIGN_COLOR>(color);
        // Both sides of the packed size are multiples of four, so that lossy packing can take
        // place; the other size has odd rows and a width that does not fill whole bytes.
        const SignSize sign = IsPacked(format) ? SignSize{12, 20, format} : SignSize{31, 50, format};
        for (const Way& way : kWays) {
            for (const auto& [former, level] : kLevels) {
                SCOPED_TRACE(testing::Message()
                             << kSignColorNames[color] << ", " << way.name << " at " << level << " after " << former);
                way.write(sign, level, former);
                // A loss at the former level remains after packing without loss, so either level
                // counts. The comparison needs LX_COMPRESS_LOSSY to be the largest of the levels.
                // For a new file, which ignores the former level, the limit is merely wider.
                const bool hasLoss = IsPacked(format) && std::max(level, former) == LX_COMPRESS_LOSSY;
                CLxSequenceFile file;
                ASSERT_TRUE(file.Open(kPath, LxOpenRead));
                ASSERT_EQ(file.FrameCount(), kFrames);
                for (int number = 1; number <= kFrames; ++number) {
                    EXPECT_LE(Difference(file.Picture(number), PictureFor(sign, number), format), hasLoss ? 8 : 0)
                        << "frame " << number;
                    const CLxGphFrame& frame = Graphic(file.Frame(number));
                    // The picture starts with a bitmap header of 40 bytes. The Cinepak frame
                    // behind it has one byte of flags and then its length in three bytes, highest
                    // first, so the byte at 3 tells even from odd.
                    if (frame.GphHdr()->bulbMethod == LX_BULB_CINEPAK)
                        ++lengths[static_cast<size_t>(frame.BulbData()[40 + 3]) & 1];
                }
            }
        }
    }
    // Chunks of odd length are followed by a filling byte. Unless both kinds occurred, the
    // comparisons above would not have covered that case.
    EXPECT_GT(lengths[0], 0);
    EXPECT_GT(lengths[1], 0);
}

// Whatever else happens to the sequence.
TEST(StoredPictures, StayAsTheyAreStoredWhereTheyAreTooDamagedToBeUnpacked) {
    platform::TestRoot root;
    const SignSize sign{32, 48, LX_RGB16MB};
    SaveNew(kPath, sign, LX_COMPRESS_LOSSY);
    std::string bytes;
    ASSERT_EQ(platform::ReadWhole(kPath, bytes), 0u);
    size_t code = bytes.find("cvid");
    // The code "cvid" stands 16 bytes into a bitmap header, so stepping back from its second
    // occurrence gives the start of the header.
    code = bytes.find("cvid", code + 1) - 16;  // the bitmap header of the second picture
    const size_t end = bytes.find("LIST", code);
    // Spares the 40 bytes of the header, so the picture still passes for Cinepak and only
    // unpacking it fails. The next "LIST" begins the third frame and bounds the damage.
    std::ranges::fill(bytes.begin() + static_cast<long>(code) + 40, bytes.begin() + static_cast<long>(end), '\xA5');
    const std::string damaged = bytes.substr(code, end - code);
    ASSERT_EQ(platform::WriteWhole(kPath, bytes), 0u);

    CLxSequenceFile file;
    ASSERT_TRUE(file.Open(kPath, LxOpenEdit));
    // Drawing needs the unpacked picture and is refused, while FrameToEdit below still has to work
    // for the same frame.
    EXPECT_FALSE(file.FrameToDraw(2));
    for (const int level : {LX_COMPRESS_LOSSLESS, LX_COMPRESS_OFF, LX_COMPRESS_LOSSY}) {
        SCOPED_TRACE(level);
        // Both frames are touched before each save: the first can be packed anew, the second can
        // only be carried over.
        ASSERT_TRUE(file.FrameToDraw(1) && file.FrameToEdit(2));
        file.RiffHdr()->compression = level;
        file.KeepPacked();
        ASSERT_TRUE(file.Update());
        file.TakePacked();
        ASSERT_EQ(platform::ReadWhole(kPath, bytes), 0u);
        // Header and damaged data must be found in the file byte for byte, whichever level was
        // asked for.
        EXPECT_NE(bytes.find(damaged), bytes.npos);
        CLxSequenceFile stored;
        ASSERT_TRUE(stored.Open(kPath, LxOpenRead));
        EXPECT_EQ(Graphic(stored.Frame(2)).GphHdr()->bulbMethod, LX_BULB_CINEPAK);
        // The damage must not spread: the other pictures stay within the usual limit through all
        // three saves.
        for (const int number : {1, 3, 4, 5, 6})
            EXPECT_LE(Difference(stored.Picture(number), PictureFor(sign, number), sign.color), 8) << number;
    }
}

// Where people draw a little and save, again and again.
TEST(StoredPictures, DoNotFadeWhenTheyArePackedAgainAndAgain) {
    platform::TestRoot root;
    for (const tag_LX_SIGN_COLOR color : {LX_RGB16MB, LX_RGB32KB}) {
        const SignSize sign{32, 48, color};
        SaveNew(kPath, sign, LX_COMPRESS_LOSSY);
        CLxSequenceFile file;
        ASSERT_TRUE(file.Open(kPath, LxOpenEdit));
        for (int save = 0; save < 30; ++save) {
            // Makes all frames ready for drawing again before each of the 30 saves, with the same
            // file open throughout.
            for (int number = 1; number <= kFrames; ++number) ASSERT_TRUE(file.FrameToDraw(number));
            ASSERT_TRUE(file.Update());
        }
        // Compares with the first pictures, not with those of the save before, so small losses
        // that add up would show. The limit is the same as after a single save.
        for (int number = 1; number <= kFrames; ++number)
            EXPECT_LE(Difference(file.Picture(number), PictureFor(sign, number), color), 8) << number;
    }
}

// Neither those of palettes nor those of signs whose sides the codec refuses. They take less room all the same.
TEST(StoredPictures, OfSomeSizesHaveNoLoss) {
    platform::TestRoot root;
    for (const SignSize& sign : {SignSize{16, 16, LX_RGB16MB}, {15, 60, LX_RGB16MB}, {16, 62, LX_RGB32KB}}) {
        SaveNew(kPath, sign, LX_COMPRESS_LOSSY);
        CLxSequenceFile file;
        ASSERT_TRUE(file.Open(kPath, LxOpenRead));
        // Lossy packing was asked for, yet each byte must come back.
        for (int number = 1; number <= kFrames; ++number) EXPECT_EQ(file.Picture(number), PictureFor(sign, number));
        // Falling back to a method without loss must still pack: less than half of the plain
        // picture may be stored.
        EXPECT_LT(Graphic(file.Frame(1)).GetBulbObj()->GetSize(), sign.FrameBytes() / 2);
    }
}

}  // namespace
