// Saving in bad moments: the process dies, the disk is full.
#include <chrono>
#include <cstring>
#include <random>
#include <thread>

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sched.h>
#include <sys/mount.h>
#include <unistd.h>

#include "libs/datafile/datafile.h"
#include "platform/files/path.h"
#include "platform/testing/other_process.h"
#include "platform/testing/test_root.h"

namespace {

using platform::OtherProcess;

constexpr char kPath[] = "C:\\Intro.SQX";

std::string Stored() {
    std::string bytes;
    return platform::ReadWhole(kPath, bytes) ? "none" : bytes;
}

TEST(SequenceSave, AKilledSaveLeavesTheOldFileOrTheNewOne) {
    platform::TestRoot root;
    // Two versions, one with many more frames than the other.
    std::string versions[2];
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
            for (int version = i;; ++version) save(file, version % 2);
        });
        std::this_thread::sleep_for(std::chrono::microseconds(random() % 8000));
        editor.Kill();
        const std::string stored = Stored();
        ASSERT_TRUE(stored == versions[0] || stored == versions[1]) << stored.size() << " bytes";
    }
}

// Puts a disk of 4 MB under C:, for this process alone. Not every machine lets everybody do that.
bool MountSmallDisk(const std::filesystem::path& folder) {
    const uid_t user = getuid();
    if (unshare(CLONE_NEWNS | (user ? CLONE_NEWUSER : 0)) != 0) return false;
    if (user) {
        const std::string map = std::to_string(user) + ' ' + std::to_string(user) + " 1";
        const int file = open("/proc/self/uid_map", O_WRONLY | O_CLOEXEC);
        const bool mapped = write(file, map.data(), map.size()) == static_cast<ssize_t>(map.size());
        close(file);
        if (!mapped) return false;
    }
    return mount(nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0 &&
           mount("none", folder.c_str(), "tmpfs", 0, "size=4m") == 0;
}

int SaveOnAFullDisk(const std::filesystem::path& disk) {
    if (!MountSmallDisk(disk)) return 77;
    auto fill = [] {
        platform::File filler;
        filler.Open("C:\\filler", platform::Access::ReadWrite, platform::Share::None,
                    platform::Disposition::OpenAlways);
        filler.Seek(filler.Size());
        const std::string bytes(4096, 'x');
        while (filler.Write(bytes.data(), bytes.size()) == 0) {
        }
    };
    CLxSequenceFile file;
    EXPECT_TRUE(file.OpenCreate(kPath, 16, 80, LX_MONO1, LX_LED));
    EXPECT_EQ(file.AddFrame(FourCC("txt "), 1), 1);
    EXPECT_TRUE(file.Update());
    const std::string before = Stored();

    auto& frame = dynamic_cast<CLxTextFrame&>(*file.Frame(1));
    frame.SetTextString("worth keeping");
    fill();
    EXPECT_FALSE(file.Update());
    EXPECT_EQ(file.GetLastFileError(), 112u);
    EXPECT_EQ(file.GetPtrToErrorString(), "There is not enough space on the disk.\nPlease save to another location.\n");
    EXPECT_EQ(Stored(), before);

    // Nor is there room for more frames; those that are there stay as they are.
    int added;
    while ((added = file.AddFrame(FourCC("dat "), -1)) > 0) {
    }
    EXPECT_EQ(added, -1);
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
            if (std::exchange(isDone, true)) return {};
            return [&](LooseFrame& loose) {
                auto& copy = dynamic_cast<CLxGphFrame&>(*loose.Open(*file.Frame(1)));
                copy.BulbData()[i] = std::byte{7};
            };
        });
        EXPECT_EQ(drawn.Count(), 1);
        drawn.Replace(std::vector{1});
    }

    EXPECT_EQ(platform::Delete("C:\\filler"), 0u);
    EXPECT_TRUE(file.Update()) << file.GetPtrToErrorString();
    EXPECT_TRUE(file.Open(kPath, LxOpenRead));
    EXPECT_EQ(dynamic_cast<CLxTextFrame&>(*file.Frame(1)).GetPtrToTextString(), "worth keeping");
    EXPECT_EQ(std::ranges::count(file.Picture(1), std::byte{7}), 100);
    return testing::Test::HasFailure();
}

TEST(SequenceSave, AFullDiskLosesNothing) {
    platform::TestRoot root;
    const std::filesystem::path disk = *platform::NativePath("C:\\");
    const int result = OtherProcess([&] { return SaveOnAFullDisk(disk); }).Result();
    if (result == 77) GTEST_SKIP() << "this machine lets nobody mount a disk";
    EXPECT_EQ(result, 0);
}

}  // namespace
