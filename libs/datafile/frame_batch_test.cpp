/*
 * Makes batches of recognizable pictures and checks the sequence that results, both in memory and
 * after saving. Each drawn picture carries its number twice, as hold time and in the first half of
 * its bytes, so a frame that got another one's picture shows up as 0. The tests go through the
 * order of frames, the ways in which a batch ends early, copies between files of different
 * compression, and repeated edits of one frame among others.
 */
#include "libs/datafile/frame_batch.h"

#include <algorithm>
#include <atomic>
#include <cstring>
#include <random>
#include <set>
#include <thread>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "common/bulb_layout.h"
#include "libs/datafile/data_frame.h"
#include "libs/datafile/text_frame.h"
#include "platform/testing/test_root.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

constexpr char kPath[] = "C:\\Intro.SQX";

class FrameBatches : public testing::Test {
protected:
    static void Create(CLxSequenceFile& file, tag_LX_SIGN_COLOR color, int level, const char* path = kPath) {
        ASSERT_TRUE(file.OpenCreate(path, 64, 128, color, LX_LED));
        // Set before frames are added, since a batch reads the packing level when Make begins.
        file.RiffHdr()->compression = level;
    }
    // Pictures whose first bytes are their number; then whatever follows `how`.
    static void Draw(CLxGphFrame& frame, int number, uint32_t seed = 0) {
        const size_t size = frame.GetBulbObj()->CalcSize();
        std::mt19937 random(seed + static_cast<uint32_t>(number));
        // Without a seed no noise is drawn. With one, the whole picture is filled and the first
        // half is then overwritten by the number, so the second half remains hard to pack.
        std::generate_n(frame.BulbData(), seed ? size : 0, [&] { return std::byte(random()); });
        std::fill_n(frame.BulbData(), size / 2, std::byte(number));
        frame.GphHdr()->holdTime = static_cast<uint32_t>(number);
    }
    // Frames with these numbers; 0 fails.
    static FrameBatch::Source Numbered(std::vector<int> numbers) {
        // The position lives in the lambda, hence mutable: a source is used up by one batch.
        return [numbers = std::move(numbers), next = size_t{0}]() mutable -> FrameBatch::Work {
            if (next == numbers.size()) return {};
            return [number = numbers[next++]](LooseFrame& frame) {
                if (number == 0) return frame.Fail("The film ends in the middle of a picture.");
                // Numbers 1, 4, 7 and so on give way to other threads, which makes it likelier
                // that frames are finished out of order.
                if (number % 3 == 1) std::this_thread::yield();
                Draw(frame.Begin<CLxGphFrame>(), number, 7);
            };
        };
    }
    static std::vector<int> Upto(int count) {
        std::vector<int> numbers(static_cast<size_t>(count));
        std::iota(numbers.begin(), numbers.end(), 1);
        return numbers;
    }
    // By hold time; 0 for a frame whose picture is another one's.
    static std::vector<int> Marks(CLxSequenceFile& file) {
        std::vector<int> marks;
        for (int i = 1; i <= file.FrameCount(); ++i) {
            const int mark = static_cast<int>(dynamic_cast<CLxGphFrame&>(*file.Frame(i)).GphHdr()->holdTime);
            const std::vector<std::byte> picture = file.Picture(i);
            // Only the first half is compared, as the rest may be noise.
            const bool isWhole = std::all_of(picture.begin(), picture.begin() + static_cast<long>(picture.size() / 2),
                                             [&](std::byte value) { return value == std::byte(mark); });
            marks.push_back(isWhole ? mark : 0);
        }
        return marks;
    }
    static std::string Stored(const char* path = kPath) {
        std::string bytes;
        return platform::ReadWhole(path, bytes) ? "none" : bytes;
    }

    platform::TestRoot m_root;
};

TEST_F(FrameBatches, FramesComeInTheirOrderWhoeverMadeThem) {
    CLxSequenceFile file;
    Create(file, LX_RGB16M, LX_COMPRESS_LOSSLESS);
    for (int number : {201, 202})
        Draw(dynamic_cast<CLxGphFrame&>(*file.Frame(file.AddFrame(FourCC("grp "), -1))), number);

    FrameBatch batch(file);
    std::vector<int> told;
    std::set<std::thread::id> makers;
    batch.Make(Numbered(Upto(200)), [&](int made) {
        // Filled from several threads without a lock of its own; this relies on Make reporting one
        // frame at a time.
        told.push_back(made);
        makers.insert(std::this_thread::get_id());
        return true;
    });
    EXPECT_EQ(told, Upto(200));
    EXPECT_EQ(file.FrameCount(), 2) << "before they are inserted";
    // The batch goes in front of the second frame, so 201 stays first and 202 moves to the end.
    EXPECT_EQ(batch.Insert(2), 2);
    EXPECT_EQ(batch.Reason(), "");
    std::vector<int> expected = Upto(200);
    expected.insert(expected.begin(), 201);
    expected.push_back(202);
    EXPECT_EQ(Marks(file), expected);
    // The same order must come back from the disk, not just from the working copy.
    ASSERT_TRUE(file.Update() && file.Open(kPath, LxOpenRead)) << file.GetPtrToErrorString();
    EXPECT_EQ(Marks(file), expected);
}

TEST_F(FrameBatches, WhatWasMadeStaysWhateverEndsIt) {
    CLxSequenceFile file;
    Create(file, LX_MONO1, LX_COMPRESS_LOSSLESS);
    FrameBatch cancelled(file);
    // The report for frame 30 is the first to answer false, and that frame still counts.
    cancelled.Make(Numbered(Upto(100)), [](int made) { return made < 30; });
    EXPECT_TRUE(cancelled.IsCancelled());
    EXPECT_EQ(cancelled.Reason(), "Cancelled.  30 frames were added.");
    EXPECT_EQ(cancelled.Insert(1), 1);
    EXPECT_EQ(Marks(file), Upto(30));

    FrameBatch failed(file);
    // Frame 34 may well be made by another thread, but it comes after the failure and must not get
    // in.
    failed.Make(Numbered({31, 32, 0, 34}));
    EXPECT_EQ(failed.Reason(), "The film ends in the middle of a picture.");
    EXPECT_EQ(failed.Insert(31), 31);
    EXPECT_EQ(Marks(file), Upto(32));

    FrameBatch full(file);
    // The file has 32 frames by now, so 4968 of the 6000 copies fit below the limit of 5000.
    full.Make(CopiesOf(file, std::vector<int>(6000, 1)));
    EXPECT_EQ(full.Reason(), "Cannot add a frame because the frame limit has been reached.");
    full.Insert(-1);
    EXPECT_EQ(file.FrameCount(), 5000);
    FrameBatch more(file);
    // With no room at all, the very first work is already refused.
    more.Make(CopiesOf(file, {1}));
    EXPECT_EQ(more.Count(), 0);
    EXPECT_FALSE(more.Reason().empty());
}

// Copies are neither unpacked nor packed, and others' frames fit the file that they come into.
TEST_F(FrameBatches, CopiesStayAsTheyAre) {
    CLxSequenceFile made, file;
    Create(made, LX_RGB16MB, LX_COMPRESS_LOSSY, "C:\\Made.SQX");
    Draw(dynamic_cast<CLxGphFrame&>(*made.Frame(made.AddFrame(FourCC("grp "), -1))), 2);
    auto& text = dynamic_cast<CLxTextFrame&>(*made.Frame(made.AddFrame(FourCC("txt "), -1)));
    text.SetTextString("Hello");
    ASSERT_TRUE(made.Update() && made.Open("C:\\Made.SQX", LxOpenRead));
    // Taken after saving and reopening, so this is the picture with the losses of its packing,
    // which the copies must match exactly.
    const std::vector<std::byte> lossy = made.Picture(1);

    for (int level : {LX_COMPRESS_LOSSY, LX_COMPRESS_LOSSLESS, LX_COMPRESS_OFF}) {
        Create(file, LX_RGB16MB, level);
        FrameBatch batch(file);
        // The change is called for the text frame too. The cast of a reference would throw if that
        // were not also a CLxGphFrame.
        batch.Make(CopiesOf(made, [](CLxFrame& copy) { dynamic_cast<CLxGphFrame&>(copy).GphHdr()->holdTime = 77; }));
        ASSERT_EQ(batch.Insert(1), 1);
        ASSERT_TRUE(file.Update() && file.Open(kPath, LxOpenRead));
        const auto& copy = dynamic_cast<CLxGphFrame&>(*file.Frame(1));
        EXPECT_EQ(copy.GphHdr()->holdTime, 77u);
        // Only a file with the same lossy level keeps the Cinepak data; for the others the picture
        // is stored in another way, but with the same bulbs.
        EXPECT_EQ(copy.GphHdr()->bulbMethod == LX_BULB_CINEPAK, level == LX_COMPRESS_LOSSY);
        EXPECT_EQ(file.Picture(1), lossy);
        EXPECT_EQ(dynamic_cast<CLxTextFrame&>(*file.Frame(2)).GetPtrToTextString(), "Hello");
    }

    // With 32 instead of 64 the picture sizes differ, so Take gives null and nothing is kept.
    ASSERT_TRUE(file.OpenCreate(kPath, 32, 128, LX_RGB16MB, LX_LED));
    FrameBatch other(file);
    other.Make(CopiesOf(made, {1}));
    EXPECT_EQ(other.Count(), 0) << "made for another sign";
}

TEST_F(FrameBatches, OnlyChangedPicturesArePackedAnew) {
    CLxSequenceFile file;
    Create(file, LX_RGB16MB, LX_COMPRESS_LOSSY);
    for (int number : {1, 2, 3})
        Draw(dynamic_cast<CLxGphFrame&>(*file.Frame(file.AddFrame(FourCC("grp "), -1))), number, 9);
    ASSERT_TRUE(file.Update() && file.Open(kPath, LxOpenEdit));
    // Read after the first lossy save. Frames 1 and 3 must still be equal to this at the end.
    const std::vector<std::byte> first = file.Picture(1), second = file.Picture(2), last = file.Picture(3);

    std::vector<std::byte> drawn = second;
    for (int save = 1; save <= 5; ++save) {
        FrameBatch batch(file, FrameBatch::Changing);
        batch.Make([&, isDone = false]() mutable -> FrameBatch::Work {
            // Gives one piece of work and then none: exchange returns false the first time and
            // true from then on.
            if (std::exchange(isDone, true)) return {};
            return [&](LooseFrame& frame) {
                auto& copy = dynamic_cast<CLxGphFrame&>(*frame.Open(*file.Frame(2)));
                // Compared before this round's change, so round 3 proves that the bytes set in
                // rounds 1 and 2 survived being packed, kept and saved.
                EXPECT_EQ(copy.GetBulbObj()->Picture(), drawn) << "what was drawn is kept in full while it is edited";
                // The same byte is set in the copy and in the expected picture, which keeps the
                // two in step.
                copy.BulbData()[save] = drawn[static_cast<size_t>(save)] = std::byte(save);
            };
        });
        batch.Replace(std::vector{2});
        ASSERT_TRUE(file.Update());
    }
    ASSERT_TRUE(file.Open(kPath, LxOpenRead));
    // Had each of the five saves packed the neighbours anew, the losses could have added up and
    // changed them.
    EXPECT_EQ(file.Picture(1), first);
    EXPECT_EQ(file.Picture(3), last);
    // Kept without loss during the edits, the changed frame is nevertheless lossy in the saved
    // file.
    EXPECT_EQ(dynamic_cast<CLxGphFrame&>(*file.Frame(2)).GphHdr()->bulbMethod, LX_BULB_CINEPAK);
}

}  // namespace
