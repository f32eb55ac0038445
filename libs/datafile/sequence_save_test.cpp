// Saving in bad moments: the process dies, the disk is full.
#include <chrono>
#include <cstring>
#include <random>
#include <thread>

#include <gtest/gtest.h>
#include <pthread.h>

#include "libs/datafile/datafile.h"
#include "platform/files/path.h"
#include "platform/testing/other_process.h"
#include "platform/testing/test_root.h"
#include "platform/testing/with_mounts.h"
#include "platform/time/event.h"
#include "platform/time/thread.h"

namespace {

using platform::OtherProcess;

// Update must replace the stored file as a whole or leave it alone. The tests kill a process while
// it saves, fill the disk, keep threads from starting and let the replacing step hang, and then
// look at what Stored reads from kPath. After a failed save they also go on with the same
// CLxSequenceFile, whose changes must still be there and must reach the disk once that is
// possible.
constexpr char kPath[] = "C:\\Intro.SQX";

// A file that cannot be read gives "none", so that it is not taken for an empty one.
std::string Stored() {
    std::string bytes;
    return platform::ReadWhole(kPath, bytes) ? "none" : bytes;
}

TEST(SequenceSave, AKilledSaveLeavesTheOldFileOrTheNewOne) {
    platform::TestRoot root;
    // Two versions, one with many more frames than the other.
    std::string versions[2];
    // Version 0 has 1 frame and version 1 has 301. The added frames are left blank, so a version
    // depends only on its count and can be compared byte by byte.
    auto save = [](CLxSequenceFile& file, int version) {
        while (file.FrameCount() > 1 + 300 * version) file.RemoveFrame(1);
        while (file.FrameCount() < 1 + 300 * version) file.AddFrame(FourCC("grp "), 1);
        return file.Update();
    };
    {
        CLxSequenceFile file;
        ASSERT_TRUE(file.OpenCreate(kPath, 32, 128, LX_MONO1, LX_LED));
        for (int version : {0, 1}) {
            ASSERT_TRUE(save(file, version));
            versions[version] = Stored();
        }
    }

    std::mt19937 random(1);
    for (int i = 0; i < 40; ++i) {
        // One save follows the other, so that one is under way when the process dies.
        OtherProcess editor([&] {
            CLxSequenceFile file;
            if (!file.Open(kPath, LxOpenEdit) || !save(file, i % 2)) return 1;
            OtherProcess::LetGoOn();
            // Has no end; only Kill stops it. The first round repeats the version just saved, and
            // after that each save adds or removes 300 frames.
            for (int version = i;; ++version) save(file, version % 2);
        });
        // Up to 8 ms, so that the kill falls into different steps of a save. The seed is fixed, so
        // the delays are the same in each run.
        std::this_thread::sleep_for(std::chrono::microseconds(random() % 8000));
        editor.Kill();
        const std::string stored = Stored();
        ASSERT_TRUE(stored == versions[0] || stored == versions[1]) << stored.size() << " bytes";
    }
}

int SaveOnAFullDisk(const std::filesystem::path& disk) {
    CLxSequenceFile file;
    EXPECT_TRUE(file.OpenCreate(kPath, 16, 80, LX_MONO1, LX_LED));
    EXPECT_EQ(file.AddFrame(FourCC("txt "), 1), 1);
    EXPECT_TRUE(file.Update());
    const std::string before = Stored();

    auto& frame = dynamic_cast<CLxTextFrame&>(*file.Frame(1));
    // Changed before the disk is filled, so the save that fails has something to lose.
    frame.SetTextString("worth keeping");
    platform::FillDisk(disk);
    EXPECT_FALSE(file.Update());
    // 112 is the Windows error for a full disk.
    EXPECT_EQ(file.GetLastFileError(), 112u);
    EXPECT_EQ(file.GetPtrToErrorString(), "There is not enough space on the disk.\nPlease save to another location.\n");
    EXPECT_EQ(Stored(), before);

    // Nor is there room for more frames; those that are there stay as they are.
    int added;
    // New frames take room on the disk too, so this ends. They go to the end, and frame 1 keeps
    // its number.
    while ((added = file.AddFrame(FourCC("dat "), -1)) > 0) {
    }
    EXPECT_EQ(added, -1);
    // The reference from before the adding must still be good.
    EXPECT_EQ(frame.GetPtrToTextString(), "worth keeping");
    EXPECT_FALSE(CLxSequenceFile().Open(kPath, LxOpenEdit));
    FrameBatch more(file);
    more.Make(CopiesOf(file, std::vector<int>(4000, 1)));
    EXPECT_EQ(more.Reason(), "Error inserting frame.\nThere is not enough space on the disk.\n");
    more.Insert(-1);

    // But what is there can be drawn on.
    for (int i = 0; i < 100; ++i) {
        FrameBatch drawn(file, FrameBatch::Changing);
        drawn.Make([&, isDone = false]() mutable -> FrameBatch::Work {
            // Make asks for work until it gets none: the first call hands out one job, the second
            // an empty one.
            if (std::exchange(isDone, true)) return {};
            return [&](LooseFrame& loose) {
                auto& copy = dynamic_cast<CLxGphFrame&>(*loose.Open(*file.Frame(1)));
                // Each round starts from the frame that the last one put in place, so bytes 0 to
                // 99 are 7 in the end, the 100 counted below.
                copy.BulbData()[i] = std::byte{7};
            };
        });
        EXPECT_EQ(drawn.Count(), 1);
        drawn.Replace(std::vector{1});
    }

    platform::EmptyDisk(disk);
    EXPECT_TRUE(file.Update()) << file.GetPtrToErrorString();
    EXPECT_TRUE(file.Open(kPath, LxOpenRead));
    EXPECT_EQ(dynamic_cast<CLxTextFrame&>(*file.Frame(1)).GetPtrToTextString(), "worth keeping");
    EXPECT_EQ(std::ranges::count(file.Picture(1), std::byte{7}), 100);
    // 0 means that all expectations held.
    return testing::Test::HasFailure();
}

TEST(SequenceSave, AFullDiskLosesNothing) {
    platform::TestRoot root;
    const std::filesystem::path disk = *platform::NativePath("C:\\");
    platform::TestOnSmallDisk(disk, 4, [&] { return SaveOnAFullDisk(disk); });
}

TEST(SequenceSave, SavesWhereNoThreadCanBegin) {
    platform::TestRoot root;
    CLxSequenceFile file;
    ASSERT_TRUE(file.OpenCreate(kPath, 16, 80, LX_MONO1, LX_LED));
    file.SetProgress([](uint64_t, uint64_t) { return true; });
    pthread_attr_t usual, huge;
    ASSERT_EQ(pthread_getattr_default_np(&usual), 0);
    ASSERT_EQ(pthread_getattr_default_np(&huge), 0);
    // No thread can get such a stack, so starting one fails; the next check makes sure of it. The
    // default holds for the whole process and is therefore put back below.
    pthread_attr_setstacksize(&huge, size_t{1} << 60);  // more than there is for all memory
    ASSERT_EQ(pthread_setattr_default_np(&huge), 0);
    EXPECT_FALSE(platform::Thread("none", [] {}).Exists());
    EXPECT_TRUE(file.Update()) << file.GetPtrToErrorString();
    pthread_setattr_default_np(&usual);
    EXPECT_NE(Stored(), "none");
}

TEST(SequenceSave, WhoeverGivesItUpLeavesADiskThatDoesNotAnswer) {
    platform::TestRoot root;
    platform::DrivenClock clock;
    CLxSequenceFile file;
    ASSERT_TRUE(file.OpenCreate(kPath, 16, 80, LX_MONO1, LX_LED));
    ASSERT_TRUE(file.Update());
    const std::string before = Stored();
    ASSERT_EQ(file.AddFrame(FourCC("grp "), 1), 1);

    platform::Event answers;
    bool isWaiting = false;
    // Stands in for a disk that hangs: the new file is not put in place until the event is set.
    file.SetMoment([&](const std::function<platform::Error()>& replace) {
        isWaiting = true;
        answers.Wait();
        return replace();
    });
    // Lets the save run until it hangs and only then gives it up.
    file.SetProgress([&](uint64_t, uint64_t) { return !isWaiting; });
    EXPECT_FALSE(file.Update());
    EXPECT_EQ(file.GetLastFileError(), platform::kErrorOperationAborted);
    file.SetMoment({});
    file.SetProgress({});
    // The first save still hangs here, and saving elsewhere must work all the same.
    EXPECT_TRUE(file.UpdateAs("C:\\Other.SQX")) << file.GetPtrToErrorString();
    EXPECT_EQ(Stored(), before);
    // Closed before the event is set, so the late answer comes when the sequence has already let
    // go of the file.
    file.Close();
    answers.Set();
    platform::Sleep(100);
    EXPECT_TRUE(file.Open(kPath, LxOpenEdit)) << "nobody holds it any more";
}

}  // namespace
