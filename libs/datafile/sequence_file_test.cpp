/*
 * Tests sequences from end to end: most cases write a file, open it again for reading or editing,
 * and compare frames, pictures, error texts or the stored bytes. Files come either from the class
 * itself, through the fixture's Save, or are put together byte by byte with the helpers of
 * sequence_testing.h, for contents that the class would not write. Sharing between programs is
 * tested with real second processes. Many cases depend on their order, since one CLxSequenceFile
 * object is opened, changed and saved several times in a test.
 */
#include "libs/datafile/sequence_file.h"

#include <cstring>
#include <fstream>
#include <random>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "common/bulb_layout.h"
#include "libs/datafile/datafile.h"
#include "libs/datafile/sequence_testing.h"
#include "platform/base/bytes.h"
#include "platform/files/path.h"
#include "platform/picture/cinepak.h"
#include "platform/testing/other_process.h"
#include "platform/testing/test_root.h"
#include "platform/time/clock.h"

namespace {

using platform::OtherProcess;
using testing::HasSubstr;

constexpr char kPath[] = "C:\\Intro.SQX";

class SequenceFile : public testing::Test {
protected:
    // A saved sequence of graphic frames for a sign of 16 by 80.
    static void Save(int frames, std::string_view path = kPath) {
        // The object ends with this function, and with it its hold on the file, so a test can open
        // the file for editing afterwards. ASSERT_ macros need a function that returns void; a
        // failure here leaves Save, but not the test that called it.
        CLxSequenceFile file;
        ASSERT_TRUE(file.OpenCreate(path, 16, 80, LX_MONO1, LX_LED));
        for (int i = 0; i < frames; ++i) ASSERT_GT(file.AddFrame(FourCC("grp "), -1), 0);
        ASSERT_TRUE(file.Update()) << file.GetPtrToErrorString();
    }
    static std::string Stored(std::string_view path = kPath) {
        std::string bytes;
        // ReadWhole gives an error code, 0 for success. A file that can't be read becomes "none",
        // so that a comparison fails with something legible.
        return platform::ReadWhole(path, bytes) ? "none" : bytes;
    }
    static std::string Kinds(CLxSequenceFile& file) {
        std::string kinds;
        // Starts at the start record and ends at the first null, behind the end record. The result
        // therefore holds four characters for each record, with "sos " first and "end " last in an
        // intact file.
        for (int i = 0; CLxFrame* frame = file.Frame(i); ++i) kinds += Number(frame->Type(), 4);
        return kinds;
    }

    // gtest makes a new fixture for every test, so each one begins with a root of its own.
    platform::TestRoot m_root;
};

// The clock is set before the file is made, because the creation date is taken from it. Months
// count from 0 and years from 1900 in std::tm, so 4 and 101 are May 2001. Until Update there is
// nothing under the path.
TEST_F(SequenceFile, ANewOneIsThereOnceItIsSaved) {
    std::tm today{};
    today.tm_mday = 22;
    today.tm_mon = 4;
    today.tm_year = 101;
    platform::DrivenClock clock(platform::FileTimeOf(today));
    CLxSequenceFile file;
    ASSERT_TRUE(file.OpenCreate(kPath, 16, 80, LX_MONO1, LX_LED));
    EXPECT_EQ(file.FrameCount(), 0);
    EXPECT_EQ(Kinds(file), "sos end ");
    EXPECT_EQ(file.GetPtrToSoftware(), "Orvid Sequence Designer");
    EXPECT_EQ(file.GetPtrToCreationDate(), "2001-05-22");
    EXPECT_FALSE(platform::Exists(kPath));
    EXPECT_TRUE(file.Update());
    EXPECT_TRUE(platform::Exists(kPath));
    EXPECT_EQ(file.GetPtrToErrorString(), "");
}

// Each case adds to what the ones before it left, so their order matters. A number from 1 up to
// one past the last frame is taken as it is; 0, negative and larger ones mean the end.
TEST_F(SequenceFile, FramesTakeTheirPlaces) {
    CLxSequenceFile file;
    ASSERT_TRUE(file.OpenCreate(kPath, 16, 80, LX_MONO1, LX_LED));
    struct {
        const char (&kind)[5];
        int number;
        int result;
    } cases[] = {{"grp ", 1, 1},  {"txt ", 99, 2}, {"dat ", 1, 1},         {"inc ", 0, 4},  {"cmd ", -1, 5},
                 {"snd ", -7, 6}, {"txd ", 6, 6},  {"grp ", INT32_MAX, 8}, {"nope", 1, -1}, {"LIST", 1, -1}};
    // "txd " at 6 pushes "snd " from there to 7, which is why the last "grp " gets 8. The two
    // kinds that are no frames give -1 and leave no trace in the list below.
    for (auto& c : cases) EXPECT_EQ(file.AddFrame(FourCC(c.kind), c.number), c.result) << c.kind;
    EXPECT_EQ(Kinds(file), "sos dat grp txt inc cmd txd snd grp end ");

    EXPECT_FALSE(file.RemoveFrame(0));
    // With 8 frames, 9 is the end record. Like the start record at 0 it can't be removed.
    EXPECT_FALSE(file.RemoveFrame(9));
    EXPECT_TRUE(file.RemoveFrame(2));
    EXPECT_EQ(Kinds(file), "sos dat txt inc cmd txd snd grp end ");

    // A copy holds everything, and goes its own way.
    dynamic_cast<CLxTextFrame&>(*file.Frame(2)).SetTextString("Hello");
    // The copy goes in before its own source, which moves from 2 to 3. The text is then changed in
    // 3 and must stay as it was in 1.
    EXPECT_EQ(file.AddFrame(*file.Frame(2), 1), 1);
    dynamic_cast<CLxTextFrame&>(*file.Frame(3)).SetTextString("Bye");
    EXPECT_EQ(dynamic_cast<CLxTextFrame&>(*file.Frame(1)).GetPtrToTextString(), "Hello");
    // Adding and removing don't renumber the frames behind; CalcRunTime does.
    file.CalcRunTime();
    EXPECT_EQ(file.Frame(3)->GetFrameNumber(), 3);
}

// 4999 stored frames leave room for exactly one. After that both ways of adding give -2, which
// tells a full sequence from a frame that can't be added.
TEST_F(SequenceFile, HoldsFiveThousandFrames) {
    Save(4999);
    CLxSequenceFile file;
    ASSERT_TRUE(file.Open(kPath, LxOpenEdit));
    EXPECT_EQ(file.AddFrame(FourCC("snd "), 1), 1);
    EXPECT_EQ(file.AddFrame(FourCC("snd "), 1), -2);
    EXPECT_EQ(file.AddFrame(*file.Frame(1), 1), -2);
    EXPECT_EQ(file.FrameCount(), 5000);
}

// The source is packed and only as long as its contents. The copy has to come out raw, with its
// picture intact and with room for the longest text and the last colour field that are tried
// below.
TEST_F(SequenceFile, FramesOfOtherFilesAreTakenOverRaw) {
    CLxSequenceFile stored, file;
    ASSERT_TRUE(stored.OpenCreate(kPath, 16, 80, LX_MONO1, LX_LED));
    stored.RiffHdr()->compression = LX_COMPRESS_LOSSLESS;
    auto& frame = dynamic_cast<CLxTextFrame&>(*stored.Frame(stored.AddFrame(FourCC("txt "), 1)));
    // A picture of 16 by 80 lamps in one colour has 160 bytes, so this is the last one, which a
    // copy that is too short would lose.
    frame.BulbData()[159] = std::byte{7};
    frame.SetTextString("short");
    ASSERT_TRUE(stored.Update());
    ASSERT_TRUE(stored.Open(kPath, LxOpenRead));
    ASSERT_NE(dynamic_cast<CLxGphFrame&>(*stored.Frame(1)).GphHdr()->bulbMethod, LX_BULB_RAW);

    ASSERT_TRUE(file.OpenCreate("C:\\x.SQX", 16, 80, LX_MONO1, LX_LED));
    ASSERT_EQ(file.AddFrame(*stored.Frame(1), 1), 1);
    auto& copy = dynamic_cast<CLxTextFrame&>(*file.Frame(1));
    EXPECT_EQ(copy.GphHdr()->bulbMethod, LX_BULB_RAW);
    EXPECT_EQ(copy.BulbData()[159], std::byte{7});
    EXPECT_TRUE(copy.SetTextString(std::string(2048, 'x')));
    EXPECT_TRUE(copy.SetColorEnableFlag(99, 1));

    // Now a raw picture has 320 bytes and the copy only 160, so it is taken out again and no frame
    // is left behind.
    ASSERT_TRUE(file.OpenCreate("C:\\x.SQX", 32, 80, LX_MONO1, LX_LED));
    EXPECT_EQ(file.AddFrame(*stored.Frame(1), 1), -1);  // made for a smaller sign
    EXPECT_EQ(file.FrameCount(), 0);
}

// The times are in ticks of 1/120 second, rounded down to milliseconds. The first case is the 4
// ticks of a frame without any time of its own: 33 ms. Effect 7 takes 80 steps of 4 ticks here,
// which with a hold of 240 makes 560 ticks or 4666 ms; a multiplier of 2 halves the effect alone,
// for 400 ticks or 3333 ms.
TEST_F(SequenceFile, TellsItsRunTime) {
    CLxSequenceFile file;
    ASSERT_TRUE(file.OpenCreate(kPath, 16, 80, LX_MONO1, LX_LED));
    file.AddFrame(FourCC("grp "), 1);
    struct {
        int entry, delay, multiplier;
        uint32_t hold;
        int exit, exitDelay, exitMultiplier;
        uint32_t milliseconds;
    } cases[] = {
        {0, 0, 0, 0, 0, 0, 0, 33},
        {7, 0, 1, 240, 0, 0, 1, 4666},
        {7, 0, 2, 240, 0, 0, 1, 3333},
        {7, 0, 3, 240, 0, 0, 1, 4666},  // 2, 4 and 8 are the only multipliers
        {6, 0, 2, 0, 0, 0, 1, 266},     // the first effects are not divided
        {31, 0, 2, 0, 0, 0, 1, 166},    // nor are those from 31 to 49
        {50, 0, 2, 0, 0, 0, 1, 800},
        {1, 0, 0, 0, 8, 4, 4, 1333},
        {7, INT32_MAX, 1, UINT32_MAX, 8, INT32_MAX, 1, 4'294'967'291},  // as long as there is,
        {7, INT32_MIN, 1, 0, 0, 0, 1, 0},
    };
    // All cases use the same frame and set every field that counts, so nothing is left over from
    // the one before. The last two reach the limits of the sum: the most that fits into 32 bits,
    // and 0 where a negative delay would give a negative time.
    for (auto& c : cases) {
        tag_LX_GRP_HDR& header = *dynamic_cast<CLxGphFrame&>(*file.Frame(1)).GphHdr();
        header.entryEffect = c.entry;
        header.entryDelay = c.delay;
        header.entryMultiplier = static_cast<uint16_t>(c.multiplier);
        header.holdTime = c.hold;
        header.exitEffect = c.exit;
        header.exitDelay = c.exitDelay;
        header.exitMultiplier = static_cast<uint16_t>(c.exitMultiplier);
        EXPECT_EQ(file.CalcRunTime(), c.milliseconds) << "entry " << c.entry << ", exit " << c.exit;
    }
}

// The same picture is saved lossy once and lossless once, and both files are then saved as lossy.
// Equal sizes show that the lossless picture was packed again and not just copied.
TEST_F(SequenceFile, AHigherCompressionPacksStoredPicturesAnew) {
    size_t sizes[2];
    for (const int former : {LX_COMPRESS_LOSSY, LX_COMPRESS_LOSSLESS}) {
        CLxSequenceFile file;
        ASSERT_TRUE(file.OpenCreate(kPath, 64, 512, LX_MONO4, LX_LED));
        file.RiffHdr()->compression = former;
        file.AddFrame(FourCC("grp "), 1);
        // Seeded anew in each round, so that both files get the same picture.
        std::mt19937 random(7);
        auto* bulbs = reinterpret_cast<uint8_t*>(dynamic_cast<CLxGphFrame&>(*file.Frame(1)).BulbData());
        for (size_t i = 0; i < BulbBytes(64, 512, LX_MONO4); ++i) bulbs[i] = random() % 2 ? 0 : 0xFF;
        ASSERT_TRUE(file.Update());
        ASSERT_TRUE(file.Open(kPath, LxOpenEdit));
        file.RiffHdr()->compression = LX_COMPRESS_LOSSY;
        ASSERT_TRUE(file.Update());
        // The comparison serves as the index: 1 for the file that was lossy from the start, 0 for
        // the other one.
        sizes[former == LX_COMPRESS_LOSSY] = Stored().size();
    }
    EXPECT_EQ(sizes[0], sizes[1]);
}

// They are compressed side by side and written a few at a time.
TEST_F(SequenceFile, ManyLargePicturesKeepTheirOrder) {
    constexpr int kFrames = 80;
    CLxSequenceFile file;
    ASSERT_TRUE(file.OpenCreate(kPath, 240, 320, LX_RGB16MB, LX_LED));
    file.RiffHdr()->compression = LX_COMPRESS_LOSSLESS;
    const size_t size = BulbBytes(240, 320, LX_RGB16MB);
    auto lit = [&](int number) { return size * number / kFrames; };
    for (int number = 1; number <= kFrames; ++number) {
        ASSERT_EQ(file.AddFrame(FourCC("grp "), number), number);
        std::memset(dynamic_cast<CLxGphFrame&>(*file.Frame(number)).BulbData(), number, lit(number));
    }
    ASSERT_TRUE(file.Update());
    ASSERT_TRUE(file.Open(kPath, LxOpenRead));
    std::vector<std::byte> buffer(size + 10);
    for (int number = 1; number <= kFrames; ++number) {
        ASSERT_TRUE(dynamic_cast<CLxGphFrame&>(*file.Frame(number)).GetBulbObj()->CopyEx(buffer, 0, 1));
        // What CopyEx writes has 8 bytes before the picture, and the buffer has 2 more behind it.
        EXPECT_EQ(std::ranges::count(buffer.begin() + 8, buffer.begin() + 8 + size, std::byte(number)), lit(number));
    }
}

// The highest row of lamps is the lowest one of the stored bitmap, as the codec of others has it.
TEST_F(SequenceFile, LossyColorPicturesAreCinepakFrames) {
    constexpr int kRows = 16, kColumns = 32;
    for (tag_LX_SIGN_COLOR color : {LX_RGB32KB, LX_RGB16MB}) {
        CLxSequenceFile file;
        ASSERT_TRUE(file.OpenCreate(kPath, kRows, kColumns, color, LX_LED));
        file.RiffHdr()->compression = LX_COMPRESS_LOSSY;
        file.AddFrame(FourCC("grp "), 1);
        // The same view is laid over the lamps, the decoded bitmap and the expanded copy; all of
        // them have the format of the sign.
        auto pixels = [&](std::byte* picture) {
            int bits = static_cast<int>(PlanesOf(color));
            return platform::Pixels(picture, kColumns * bits / 8, kColumns, kRows, bits);
        };
        // Ever brighter from row to row.
        auto level = [&](const platform::Pixels& picture, int row) {
            // One colour part of the lamp in column 10, on a scale of 8 bits: in the format with
            // two bytes a lamp the lowest five bits are moved up by 3.
            return color == LX_RGB16MB ? picture.Row(row)[10 * 3] : (picture.Row(row)[10 * 2] & 31) << 3;
        };
        platform::Pixels made = pixels(dynamic_cast<CLxGphFrame&>(*file.Frame(1)).BulbData());
        for (int y = 0; y < kRows; ++y) {
            for (int x = 0; x < kColumns; ++x) {
                if (color == LX_RGB16MB) std::memset(made.Row(y) + 3 * x, y * 16, 3);
                // 0x421 has a one at the bottom of each of the three fields of five bits, so the
                // product is a grey of level y * 2. Moved up by 3 that is y * 16, the same as in
                // the other format, and 30 for the last row still fits into five bits.
                if (color == LX_RGB32KB) platform::Store16(made.Row(y) + 2 * x, static_cast<uint16_t>(y * 2 * 0x421));
            }
        }
        ASSERT_TRUE(file.Update());

        ASSERT_TRUE(file.Open(kPath, LxOpenRead));
        auto& frame = dynamic_cast<CLxGphFrame&>(*file.Frame(1));
        ASSERT_EQ(frame.GphHdr()->bulbMethod, LX_BULB_CINEPAK);
        std::string_view stored(reinterpret_cast<char*>(frame.BulbData()), frame.GetBulbObj()->GetSize());
        // The stored picture begins with a BITMAPINFOHEADER: its size of 40, width, height, one
        // plane, 24 bits and the code of the codec. The frame's data follow behind these 40 bytes.
        EXPECT_EQ(stored.substr(0, 20),
                  Number(40, 4) + Number(kColumns, 4) + Number(kRows, 4) + Number(1, 2) + Number(24, 2) + "cvid");
        std::vector<std::byte> bitmap(kRows * kColumns * 3), expanded(kRows * kColumns * 3 + 10);
        ASSERT_TRUE(platform::DecodeCinepak(stored.substr(40), pixels(bitmap.data())));
        ASSERT_TRUE(frame.GetBulbObj()->CopyEx(expanded, 0, 1));
        for (int y = 0; y < kRows; ++y) {
            // Lossy coding may be off by as much as one row's step of 16. The direct decoding is
            // read from the bottom up, while the copy has the rows of lamps in their own order.
            EXPECT_NEAR(level(pixels(bitmap.data()), kRows - 1 - y), y * 16, 16);
            EXPECT_NEAR(level(pixels(&expanded[8]), y), y * 16, 16);
        }
    }
}

// The editor has to be another process, and it is killed instead of closing its file: its claim
// must go with it, or nobody could edit the file afterwards. Readers are let in all the while, but
// can't save.
TEST_F(SequenceFile, ReadersAndOneEditorShareAFile) {
    Save(3);
    OtherProcess editor([] {
        CLxSequenceFile file;
        if (!file.Open(kPath, LxOpenEdit)) return 1;
        OtherProcess::Rest();
    });
    CLxSequenceFile reader, second;
    EXPECT_TRUE(reader.Open(kPath, LxOpenRead));
    EXPECT_TRUE(second.Open(kPath, LxOpenRead));
    EXPECT_FALSE(reader.Update());
    EXPECT_EQ(reader.GetPtrToErrorString(), "File is not writeable");

    EXPECT_FALSE(second.Open(kPath, LxOpenEdit));
    EXPECT_EQ(second.GetLastFileError(), platform::kErrorSharingViolation);
    EXPECT_EQ(second.GetPtrToErrorString(), platform::ErrorText(platform::kErrorSharingViolation));
    editor.Kill();
    EXPECT_TRUE(second.Open(kPath, LxOpenEdit));
}

// A reader in another process stops the save to that path and nothing else. The edited frames
// survive the refusal, so they can be saved under another name at once and under the first one
// later.
TEST_F(SequenceFile, ASequenceThatPlaysIsNotReplaced) {
    Save(3);
    const std::string before = Stored();
    CLxSequenceFile file;
    ASSERT_TRUE(file.Open(kPath, LxOpenEdit));
    file.AddFrame(FourCC("txt "), 1);
    {
        OtherProcess player([] {
            CLxSequenceFile playing;
            if (!playing.Open(kPath, LxOpenRead)) return 1;
            OtherProcess::Rest();
        });
        EXPECT_FALSE(file.Update());
        EXPECT_EQ(file.GetLastFileError(), 1224u);
        EXPECT_EQ(file.GetPtrToErrorString(),
                  "Sequence is running.  Could not save.\n"
                  "Either stop the sequence and try again\n"
                  "     or save to a different name.\n");
        EXPECT_EQ(Stored(), before);

        // SetOriginalPath changes where Update writes, while the frames stay those of the open
        // file.
        ASSERT_TRUE(file.SetOriginalPath("C:\\Other.SQX"));
        EXPECT_TRUE(file.Update());
        ASSERT_TRUE(file.SetOriginalPath(kPath));
    }
    // The other process ended with the block above, so the same call succeeds now.
    EXPECT_TRUE(file.Update());
    EXPECT_EQ(file.GetPtrToErrorString(), "");
    EXPECT_EQ(Stored(), Stored("C:\\Other.SQX"));

    // Whoever saves keeps others from editing, from the first save on.
    CLxSequenceFile other;
    // The claim follows the path saved last. `file` went back to the first path, so `other` is
    // refused there but gets the second one, where it then keeps `file` from saving.
    EXPECT_FALSE(other.Open(kPath, LxOpenEdit));
    EXPECT_TRUE(other.Open("C:\\Other.SQX", LxOpenEdit));
    ASSERT_TRUE(file.SetOriginalPath("C:\\Other.SQX"));
    EXPECT_FALSE(file.Update());
    EXPECT_EQ(file.GetPtrToErrorString(), platform::ErrorText(platform::kErrorSharingViolation) +
                                              "Could not save.\nPlease save to another location.\n");
    EXPECT_TRUE(platform::Find("C:\\Temp\\*").empty());  // where others could change the working copies
}

// The callback calls the work off by returning false. It is tried halfway through opening and at
// the very start of saving; the stored file must be unchanged each time, and the same object must
// still work once the callback is taken away.
TEST_F(SequenceFile, OpeningAndSavingCanBeCalledOff) {
    Save(3);
    const std::string before = Stored();
    CLxSequenceFile file;
    file.SetProgress([](uint64_t done, uint64_t total) { return done < total / 2; });
    EXPECT_FALSE(file.Open(kPath, LxOpenEdit));
    EXPECT_EQ(file.GetLastFileError(), platform::kErrorOperationAborted);
    file.SetProgress({});
    ASSERT_TRUE(file.Open(kPath, LxOpenEdit));
    file.AddFrame(FourCC("txt "), 1);
    file.SetProgress([](uint64_t, uint64_t) { return false; });
    EXPECT_FALSE(file.Update());
    EXPECT_EQ(file.GetLastFileError(), platform::kErrorOperationAborted);
    EXPECT_EQ(Stored(), before);
    file.SetProgress({});
    EXPECT_TRUE(file.Update());
    EXPECT_NE(Stored(), before);
}

// As a string, so that pictures can be compared and joined with ==  and +. It is empty for a frame
// without a picture.
std::string PictureOf(CLxSequenceFile& file, int number) {
    const std::vector<std::byte> picture = file.Picture(number);
    return {reinterpret_cast<const char*>(picture.data()), picture.size()};
}

// Goes from packed to raw and back to packed. Between KeepPacked and TakePacked a save keeps its
// results, and the file then goes on with these in place of its former frames.
TEST_F(SequenceFile, AnotherCompressionPacksEverythingOnce) {
    constexpr int kFrames = 6;
    CLxSequenceFile file;
    ASSERT_TRUE(file.OpenCreate(kPath, 64, 128, LX_RGB16MB, LX_LED));
    std::mt19937 random(1);
    std::vector<std::string> pictures;
    for (int number = 1; number <= kFrames; ++number) {
        std::string picture(BulbBytes(64, 128, LX_RGB16MB), '\0');
        // Single random bytes between runs of zeros up to 499 long: easy to pack, yet different in
        // every frame.
        for (size_t i = 0; i < picture.size(); i += 1 + random() % 500) picture[i] = static_cast<char>(random());
        ASSERT_EQ(file.AddFrame(FourCC("grp "), number), number);
        std::ranges::copy(picture, reinterpret_cast<char*>(dynamic_cast<CLxGphFrame&>(*file.Frame(number)).BulbData()));
        pictures.push_back(picture);
    }
    ASSERT_TRUE(file.Update() && file.Open(kPath, LxOpenEdit));
    // Puts frames into three states before the first change of compression: 2 has room but keeps
    // its picture as stored, 3 is unpacked, and the others are untouched.
    ASSERT_TRUE(file.FrameToEdit(2) && file.FrameToDraw(3));
    for (const int level : {LX_COMPRESS_LOSSLESS, LX_COMPRESS_OFF, LX_COMPRESS_LOSSLESS}) {
        SCOPED_TRACE(level);
        file.RiffHdr()->compression = level;
        file.KeepPacked();
        ASSERT_TRUE(file.Update());
        file.TakePacked();
        const auto isRaw = [&](CLxSequenceFile& of, int number) {
            return dynamic_cast<CLxGphFrame&>(*of.Frame(number)).GetBulbObj()->GetCompressMethod() == LX_BULB_RAW;
        };
        EXPECT_EQ(isRaw(file, 5), level == LX_COMPRESS_OFF) << "the next save has nothing to pack";
        // A change of the header alone must reach the file without the picture being packed again,
        // so the size stays the same.
        dynamic_cast<CLxGphFrame&>(*file.Frame(4)).GphHdr()->holdTime = 77;
        const size_t size = Stored().size();
        ASSERT_TRUE(file.Update());
        EXPECT_EQ(Stored().size(), size);
        CLxSequenceFile stored;
        ASSERT_TRUE(stored.Open(kPath, LxOpenRead));
        for (int number = 1; number <= kFrames; ++number) {
            EXPECT_EQ(isRaw(stored, number), level == LX_COMPRESS_OFF) << number;
            EXPECT_EQ(PictureOf(stored, number), pictures[static_cast<size_t>(number) - 1]) << number;
        }
        EXPECT_EQ(dynamic_cast<CLxGphFrame&>(*stored.Frame(4)).GphHdr()->holdTime, 77u);
    }
}

// Frames written by another program have to keep their bytes when the file is edited, even if a
// header is changed, a picture is looked at or a frame is added before them.
TEST_F(SequenceFile, WhatNobodyTouchedStaysAsItIsStored) {
    const std::string code = Number(16, 4) + "\x8F\x3C", raw(16, '\x0F');
    const std::string foreign = Foreign({{LX_BULB_RLE, code}, {LX_BULB_RLE, code}, {LX_BULB_RAW, raw}});
    ASSERT_EQ(platform::WriteWhole(kPath, foreign), 0u);
    CLxSequenceFile file;
    ASSERT_TRUE(file.Open(kPath, LxOpenEdit));
    dynamic_cast<CLxGphFrame&>(*file.Frame(2)).GphHdr()->holdTime = 0x7A7A7A;
    // The packed form in `code` stands for 16 bytes of 0x3C. Looking at it must not unpack the
    // stored frame.
    EXPECT_EQ(PictureOf(file, 1), std::string(16, '\x3C'));
    ASSERT_EQ(file.AddFrame(FourCC("grp "), 2), 2);
    ASSERT_TRUE(file.Update()) << file.GetPtrToErrorString();

    const size_t first = foreign.find("LIST");
    std::string second = foreign.substr(first, foreign.find("LIST", first + 4) - first), bytes = Stored();
    // The expected bytes are the old ones with two changes in the frame's header, 8 bytes behind
    // the start of its chunk: the number, now 3 as a frame went in before it, and the hold time
    // set above.
    second.replace(second.find("grph") + 8, 2, Number(3, 2));
    second.replace(second.find("grph") + 8 + 34, 4, Number(0x7A7A7A, 4));
    EXPECT_NE(bytes.find(second), bytes.npos);
    EXPECT_NE(bytes.find("more"), bytes.npos);

    // Another compression is for all of them.
    file.RiffHdr()->compression = LX_COMPRESS_LOSSLESS;
    // The raw picture must be gone after the first save and must not come back with the second
    // one, where nothing has changed.
    for (int save : {1, 2}) {
        ASSERT_TRUE(file.Update()) << save;
        EXPECT_EQ(Stored().find(raw), std::string::npos);
    }
    ASSERT_TRUE(file.Open(kPath, LxOpenEdit));
    file.RiffHdr()->compression = LX_COMPRESS_OFF;
    ASSERT_TRUE(file.Update() && file.Open(kPath, LxOpenRead));
    EXPECT_EQ(dynamic_cast<CLxGphFrame&>(*file.Frame(1)).GphHdr()->bulbMethod, LX_BULB_RAW);
    // Frame 4 is the former third one, moved by the frame that was added.
    EXPECT_EQ(PictureOf(file, 1) + PictureOf(file, 4), std::string(16, '\x3C') + raw);
}

// Each difference is XORed with the picture before it: 1, then 1 ^ 2 = 3 and 3 ^ 4 = 7; a raw
// picture starts anew with 0x10, and 0x10 ^ 0x20 = 0x30.
TEST_F(SequenceFile, PicturesThatBuildOnOthersStandForThemselvesWhileTheyAreEdited) {
    const auto differs = [](char by) { return std::pair(int{LX_BULB_XOR_RLE}, Number(16, 4) + '\x8F' + by); };
    ASSERT_EQ(platform::WriteWhole(kPath, Foreign({{LX_BULB_RAW, std::string(16, '\x01')},
                                                   differs('\x02'),
                                                   differs('\x04'),
                                                   {LX_BULB_RAW, std::string(16, '\x10')},
                                                   differs('\x20')})),
              0u);
    CLxSequenceFile file;
    ASSERT_TRUE(file.Open(kPath, LxOpenRead));
    // Read from the back, so that the picture unpacked last is never the one that the next one
    // needs.
    for (int number : {5, 3, 2}) EXPECT_EQ(PictureOf(file, number)[0], "\x01\x03\x07\x10\x30"[number - 1]);
    ASSERT_TRUE(file.Open(kPath, LxOpenEdit));
    // From the highest number down, as a removal moves the frames behind it. Frames 3 and 5 are
    // left, and they lose all that they were built on.
    for (int number : {4, 2, 1}) ASSERT_TRUE(file.RemoveFrame(number));
    ASSERT_TRUE(file.Update() && file.Open(kPath, LxOpenRead));
    EXPECT_EQ(PictureOf(file, 1) + PictureOf(file, 2), std::string(16, '\x07') + std::string(16, '\x30'));
}

// With other frames between them.
TEST_F(SequenceFile, ColoursOfTextsBuildOnThoseOfTheTextBefore) {
    const auto text = [](int method, const std::string& color) {
        tag_LX_TEXT_HDR header{};
        header.colorCount = 1;
        header.colorMethod[0] = method;
        header.colorEnabled[0] = 1;
        return List("txt ", Chunk("grph", Zeros(80)) +
                                Chunk("txth", {reinterpret_cast<const char*>(&header), sizeof header}) +
                                Chunk("bulb", Zeros(16)) + Chunk("tblb", Zeros(16)) + TextChunk("ttxt", "Go") +
                                List("tinf", Chunk("tclr", color)));
    };
    std::string bytes = Foreign({{LX_BULB_RAW, std::string(16, '\x01')}});
    const std::string between = bytes.substr(bytes.find("LIST"), bytes.find("end ") - bytes.find("LIST"));
    const std::string differs = Number(32, 4) + "\x9F\x03";
    bytes.replace(bytes.find("LIST"), between.size(),
                  text(LX_BULB_RAW, std::string(768, '\x05')) + between + text(LX_BULB_XOR_RLE, differs) + between +
                      text(LX_BULB_XOR_RLE, differs));
    // The size of a RIFF chunk leaves out its own first 8 bytes. The count of objects in the
    // header is set to 8: the header itself, the start record, five frames and the end record.
    platform::Store32(&bytes[4], static_cast<uint32_t>(bytes.size() - 8));
    platform::Store32(&bytes[bytes.find("lxhd") + 8 + 520], 8);
    ASSERT_EQ(platform::WriteWhole(kPath, bytes), 0u);
    for (const LxOpenFlags mode : {LxOpenRead, LxOpenEdit}) {
        CLxSequenceFile file;
        ASSERT_TRUE(file.Open(kPath, mode));
        ASSERT_EQ(file.FrameCount(), 5);
        for (const auto& [number, color] : {std::pair{5, 5}, {3, 6}, {1, 5}}) {
            file.UnpackBefore(number);
            // The difference covers 32 bytes, so index 31 is the last one that it changes.
            EXPECT_EQ(dynamic_cast<CLxTextFrame&>(*file.Frame(number)).GetFieldColor(0).at(31), std::byte(color));
        }
    }
}

// The stored file is overwritten behind the editor's back. Its frames must not depend on that file
// any more, so the save brings back all 300 of them, byte for byte.
TEST_F(SequenceFile, AFileThatIsLostWhileItIsEditedCostsNobodyAFrame) {
    Save(300);
    const std::string before = Stored();
    CLxSequenceFile file;
    ASSERT_TRUE(file.Open(kPath, LxOpenEdit));
    // By a program that knows nothing of what the suite agrees on.
    std::ofstream(*platform::NativePath(kPath), std::ios::trunc) << "rubbish";
    ASSERT_TRUE(file.Update()) << file.GetPtrToErrorString();
    EXPECT_EQ(Stored(), before);
}

// Whatever can't be read of a damaged file would be lost for good if the rest were saved over it.
// Update refuses that and leaves the file as it is, but UpdateAs may write the rest elsewhere,
// after which saving works as usual.
TEST_F(SequenceFile, ADamagedOneIsNotReplacedByWhatIsLeftOfIt) {
    Save(5);
    const std::string whole = Stored();
    size_t frame = whole.find("LIST", whole.find("sos "));
    for (int i = 1; i < 3; ++i) frame = whole.find("LIST", frame + 1);
    for (const size_t byte : {frame, frame + 6, frame + 8}) {  // the kind of the third frame, its size, its list's kind
        std::string damaged = whole;
        // '!' in the third byte of the size makes it at least 0x210000, far more than this small
        // file holds.
        damaged[byte] = '!';
        ASSERT_EQ(platform::WriteWhole(kPath, damaged), 0u);
        CLxSequenceFile file;
        ASSERT_TRUE(file.Open(kPath, LxOpenEdit));
        EXPECT_TRUE(file.LacksChunks());
        EXPECT_FALSE(file.Update());
        EXPECT_THAT(file.GetPtrToErrorString(), HasSubstr("save to another location"));
        EXPECT_EQ(Stored(), damaged);
        ASSERT_TRUE(file.UpdateAs("C:\\Rest.SQX")) << file.GetPtrToErrorString();
        EXPECT_FALSE(file.LacksChunks());
        EXPECT_TRUE(file.Update());
    }
}

// Cases without a text expect the system's message for invalid data: an empty file, and one whose
// start record names 2049 rows. The others are well formed or cut short, but not a whole "seqx"
// file.
TEST_F(SequenceFile, WhatIsNoSequenceIsRefused) {
    const std::string end = Chunk("end ", Zeros(32)), large = Number(2049, 2) + Number(16, 2);
    const std::string start = Chunk("sos ", Zeros(16) + Number(7, 2) + Number(16, 2) + Zeros(28));
    struct {
        std::string bytes;
        const char* text;
    } cases[] = {{"", nullptr},
                 {"RIFF", "No RIFF chunk"},
                 {Chunk("RIFF", "WAVE" + start + end), "No RIFF chunk"},
                 {Chunk("JUNK", "seqx" + start + end), "No RIFF chunk"},
                 {Chunk("RIFF", "seqx" + start + end).substr(0, 60), "No RIFF chunk"},
                 {Chunk("RIFF", "seqx" + Chunk("sos ", Zeros(16) + large + Zeros(28)) + end), nullptr}};
    for (auto& c : cases) {
        ASSERT_EQ(platform::WriteWhole(kPath, c.bytes), 0u);
        for (LxOpenFlags mode : {LxOpenRead, LxOpenEdit}) {
            CLxSequenceFile file;
            EXPECT_FALSE(file.Open(kPath, mode)) << c.bytes.size() << " bytes";
            EXPECT_EQ(file.GetPtrToErrorString(), c.text ? c.text : platform::ErrorText(platform::kErrorInvalidData));
            // `file` still exists here, so the deletion also shows that a refused Open lets go of
            // the file. It is written anew for the next mode.
            EXPECT_EQ(platform::Delete(kPath), 0u) << "still held";
            ASSERT_EQ(platform::WriteWhole(kPath, c.bytes), 0u);
        }
    }
    EXPECT_TRUE(platform::Find("C:\\Temp\\*").empty());
    CLxSequenceFile file;
    EXPECT_FALSE(file.Open("C:\\none.SQX", LxOpenRead));
    EXPECT_EQ(file.GetLastFileError(), platform::kErrorFileNotFound);
    EXPECT_FALSE(file.Open(kPath, static_cast<LxOpenFlags>(4)));
}

// The file has neither texts nor header nor end record, and a chunk of an unknown kind between its
// frames. Editing adds what is missing, and that chunk counts as no frame.
TEST_F(SequenceFile, MissingPartsAreAddedForEditing) {
    const std::string start = Chunk("sos ", Zeros(16) + Number(7, 2) + Number(16, 2) + Zeros(28));
    const std::string sound = Chunk("snd ", Zeros(400)), unknown = Chunk("what", "odd");
    ASSERT_EQ(platform::WriteWhole(kPath, Chunk("RIFF", "seqx" + start + sound + unknown + sound)), 0u);
    CLxSequenceFile file;
    ASSERT_TRUE(file.Open(kPath, LxOpenEdit));
    EXPECT_EQ(Kinds(file), "sos snd snd end ");
    EXPECT_TRUE(file.SetCommentsString("mended"));
    ASSERT_TRUE(file.Update()) << file.GetPtrToErrorString();
    ASSERT_TRUE(file.Open(kPath, LxOpenRead));
    EXPECT_EQ(Kinds(file), "sos snd snd end ");
    EXPECT_EQ(file.GetPtrToComments(), "mended");

    file.Close();
    EXPECT_EQ(file.SosData(), nullptr);
    ASSERT_EQ(platform::WriteWhole(kPath, Chunk("RIFF", "seqx" + sound)), 0u);
    EXPECT_FALSE(file.Open(kPath, LxOpenRead));
    // A file without a start record opens for editing only. Each call that needs the record then
    // has its own answer: null, 0, 255, -1 or a failed save.
    ASSERT_TRUE(file.Open(kPath, LxOpenEdit));
    EXPECT_EQ(file.SosData(), nullptr);
    EXPECT_EQ(file.CalcRunTime(), 0u);
    EXPECT_EQ(file.IsPreviewOnly(), 255);
    EXPECT_EQ(file.AddFrame(FourCC("snd "), 1), -1);
    EXPECT_FALSE(file.Update());
    EXPECT_EQ(file.GetPtrToErrorString(), "Update error");
}

// Cuts the list out of a saved file. It begins at 12, behind "RIFF", the size and "seqx"; its own
// size is at 16 and doesn't count the 8 bytes before its contents.
TEST_F(SequenceFile, CanBeWithoutItsListOfTexts) {
    Save(3);
    std::string bytes = Stored();
    const size_t size = platform::Load32(&bytes[16]) + 8;
    ASSERT_EQ(bytes.substr(20, 4), "INFO");
    bytes.erase(12, size);
    platform::Store32(&bytes[4], static_cast<uint32_t>(bytes.size() - 8));
    CLxRiffHdr header;
    ASSERT_TRUE(header.AttachToFile(std::as_writable_bytes(std::span(bytes)).subspan(12)));
    // The header counts the list as an object. With the list gone, 6 objects minus 3 give the
    // three frames.
    --header.Get()->objectCount;
    ASSERT_EQ(platform::WriteWhole(kPath, bytes), 0u);
    for (LxOpenFlags mode : {LxOpenRead, LxOpenEdit}) {
        CLxSequenceFile file;
        ASSERT_TRUE(file.Open(kPath, mode));
        EXPECT_EQ(Kinds(file), "sos grp grp grp end ");
        EXPECT_EQ(file.FrameCount(), 3);
    }
}

// Each change is refused with its usual failure value. The run time is still worked out, 8 ticks
// or 66 ms for two empty frames, but not written to the file.
TEST_F(SequenceFile, NothingChangesInAFileOpenedForReading) {
    Save(2);
    const std::string before = Stored();
    CLxSequenceFile file;
    ASSERT_TRUE(file.Open(kPath, LxOpenRead));
    EXPECT_FALSE(file.SetCommentsString("x"));
    EXPECT_FALSE(file.SetPreviewOnly(true));
    EXPECT_FALSE(file.Frame(1)->SetFrameNumber(7));
    EXPECT_EQ(file.AddFrame(FourCC("grp "), 1), -1);
    EXPECT_FALSE(file.RemoveFrame(1));
    EXPECT_FALSE(file.SetOriginalPath("C:\\x"));
    EXPECT_EQ(file.CalcRunTime(), 66u);
    EXPECT_EQ(Stored(), before);
}

// The expected pages are multiples of the raw picture: 16 times 160 bytes for the smallest sign, 8
// times 1,572,864 for the largest. A sign without rows has no picture size and gets the default of
// 65536.
TEST_F(SequenceFile, TheWorkingCopyGrowsWithTheSign) {
    struct {
        int rows, columns;
        tag_LX_SIGN_COLOR color;
        uint64_t page;
    } cases[] = {{16, 80, LX_MONO1, 2560},
                 {256, 512, LX_RGB16M, 6'291'456},
                 {240, 320, LX_RGB16MB, 3'686'400},
                 {512, 1024, LX_RGB16M, 12'582'912},
                 {0, 80, LX_MONO1, 65536}};
    for (auto& c : cases) {
        CLxSequenceFile file;
        ASSERT_TRUE(
            file.OpenCreate(kPath, static_cast<uint16_t>(c.rows), static_cast<uint16_t>(c.columns), c.color, LX_LED));
        platform::FileInfo info;
        // The working copy begins with 65536 bytes whatever the sign. Frames are added until it
        // first grows, as only then does the page size show in its length.
        do {
            ASSERT_GT(file.AddFrame(FourCC("inc "), 1), 0);
            ASSERT_TRUE(file.GetFileInformation(info));
        } while (info.size == 65536);
        EXPECT_EQ(info.size % c.page, 0u) << c.rows << " rows";
        EXPECT_LT(info.size, 65536 + 36'676 + c.page);
    }
}

}  // namespace
