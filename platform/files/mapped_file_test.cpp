/*
 * Tries MappedFile on real files below a test root: growing and cutting, refusals, the marks that
 * protect a mapped file, full and read-only disks, and a share that stops answering. Results are
 * compared as error values, with 0 for success. Where another process has to hold a mapping, an
 * OtherProcess does so until it is killed. Bodies that need a disk of their own run through
 * WithSmallDisk and return 0, or the number of the step that failed.
 */
#include "platform/files/mapped_file.h"

#include <cstring>
#include <filesystem>
#include <functional>

#include <gtest/gtest.h>
#include <sys/mount.h>

#include "platform/files/path.h"
#include "platform/testing/other_process.h"
#include "platform/testing/quiet_share.h"
#include "platform/testing/test_root.h"
#include "platform/testing/with_mounts.h"
#include "platform/time/clock.h"

namespace platform {
namespace {

// That is 16 pages of 4096 bytes, so a cut at a multiple of it falls on a page border and the next
// byte lies on a page wholly beyond the end.
constexpr uint64_t kPage = 65'536;

class Mapping : public testing::Test {
protected:
    TestRoot m_root;
};

TEST_F(Mapping, GrowsInPlaceAndOutlivesItsFile) {
    File file;
    MappedFile mapped;
    ASSERT_EQ(file.Open("C:\\x", Access::ReadWrite, Share::None, Disposition::CreateNew), 0u);
    ASSERT_EQ(mapped.Map(file, kPage, true), 0u);
    file.Close();
    std::byte* base = mapped.Base();
    // The sizes run from 1 to 1000 pages in 28 rounds, up to 65,536,000 bytes, well within the 16
    // GiB of addresses that Map reserves. Writing the last byte shows that the new end is reached
    // through the old base.
    for (uint64_t pages = 1; pages <= 1000; pages += 37) {
        ASSERT_EQ(mapped.Resize(pages * kPage), 0u);
        ASSERT_EQ(mapped.Base(), base);
        base[pages * kPage - 1] = std::byte(pages);
    }
    // Byte kPage - 1 has held 1 since the first round; cutting to 3 bytes has to lose it.
    ASSERT_EQ(mapped.Resize(3), 0u);
    ASSERT_EQ(mapped.Resize(kPage), 0u);
    EXPECT_EQ(base[kPage - 1], std::byte(0));  // what was cut off does not come back
    std::memcpy(base, "new", 3);
    // Without this cut, ReadWhole would give 65,536 bytes and not three.
    ASSERT_EQ(mapped.Resize(3), 0u);
    EXPECT_EQ(mapped.Flush(), 0u);
    mapped.Unmap();
    std::string bytes;
    EXPECT_EQ(ReadWhole("C:\\x", bytes), 0u);
    EXPECT_EQ(bytes, "new");
}

TEST_F(Mapping, IsRefusedWhereItCannotBe) {
    File file;
    MappedFile mapped;
    EXPECT_EQ(mapped.Map(file, 0, false), kErrorInvalidHandle);
    ASSERT_EQ(WriteWhole("C:\\x", ""), 0u);
    ASSERT_EQ(file.Open("C:\\x", Access::Read, Share::ReadWrite), 0u);
    // Size 0 stands for the file's own size, which is 0 here too. The writable attempt fails on
    // how the file was opened, before any space is taken.
    EXPECT_EQ(mapped.Map(file, 0, false), kErrorInvalidData);
    EXPECT_EQ(mapped.Map(file, 1, false), kErrorHandleEof);
    EXPECT_EQ(mapped.Map(file, 1, true), kErrorAccessDenied);
    EXPECT_EQ(mapped.Resize(1), kErrorAccessDenied);
}

TEST_F(Mapping, KeepsItsFileFromBeingReplacedOrCut) {
    ASSERT_EQ(WriteWhole("C:\\x", "old"), 0u);
    ASSERT_EQ(WriteWhole("C:\\new", "new"), 0u);
    // Runs twice, with the mapping in another process and then in this one, so it must leave both
    // files as they were.
    auto expectRefusals = [] {
        File file;
        EXPECT_EQ(Replace("C:\\new", "C:\\x"), kErrorUserMappedFile);
        EXPECT_EQ(WriteWhole("C:\\x", ""), kErrorUserMappedFile);
        EXPECT_EQ(file.Open("C:\\x", Access::ReadWrite, Share::Read, Disposition::CreateAlways), kErrorUserMappedFile);
        ASSERT_EQ(file.Open("C:\\x", Access::ReadWrite, Share::Read), 0u);
        EXPECT_EQ(Replace("C:\\new", file), kErrorUserMappedFile);
        EXPECT_EQ(file.SetSize(1), kErrorUserMappedFile);
        // Closed first, or the violation from Delete could stem from this open file and not from
        // the mapping.
        file.Close();
        EXPECT_EQ(Delete("C:\\x"), kErrorSharingViolation);
    };
    OtherProcess player([] {
        File file;
        MappedFile mapped;
        if (file.Open("C:\\x", Access::Read, Share::ReadWrite) || mapped.Map(file, 0, false)) return 1;
        file.Close();
        OtherProcess::Rest();
    });
    expectRefusals();
    // The killed process never unmaps; its marks have to go with it, or the last Replace would
    // fail.
    player.Kill();
    {
        File file;
        MappedFile first, second;
        ASSERT_EQ(file.Open("C:\\x", Access::Read, Share::ReadWrite), 0u);
        ASSERT_EQ(first.Map(file, 0, false), 0u);
        ASSERT_EQ(second.Map(file, 0, false), 0u);
        // Each Map opens the file anew and marks that descriptor, so the first mapping keeps its
        // mark when the second ends.
        second.Unmap();
        expectRefusals();
        EXPECT_EQ(std::memcmp(first.Base(), "old", 3), 0);
    }
    EXPECT_EQ(Replace("C:\\new", "C:\\x"), 0u);
}

TEST_F(Mapping, CanLetOthersReplaceItsFile) {
    ASSERT_EQ(WriteWhole("C:\\x", "old"), 0u);
    File file;
    MappedFile mapped;
    ASSERT_EQ(file.Open("C:\\x", Access::Read, Share::ReadWrite), 0u);
    ASSERT_EQ(mapped.Map(file, 0, false), 0u);
    // Only the mark goes. The mapping still refers to the old file, which lives on without its
    // name once another takes its place.
    mapped.LetReplace();
    EXPECT_EQ(WriteWhole("C:\\x", "new"), 0u);
    EXPECT_EQ(std::memcmp(mapped.Base(), "old", 3), 0);
}

// Also when the mapping ends while the refusal is on its way.
TEST_F(Mapping, ARefusalNamesItsReason) {
    ASSERT_EQ(WriteWhole("C:\\x", "old"), 0u);
    OtherProcess player([] {
        OtherProcess::LetGoOn();
        // Both objects go out of scope in each round, so the writer meets the mapping at ever
        // different moments.
        for (;;) {
            File file;
            MappedFile mapped;
            if (file.Open("C:\\x", Access::Read, Share::ReadWrite) || mapped.Map(file, 0, false)) return 1;
        }
    });
    for (int i = 0; i < 3000; ++i) {
        // 0 is right when no mapping was in the way, 1224 when one was; a plain sharing violation
        // would hide the reason.
        const Error error = WriteWhole("C:\\x", "new");
        ASSERT_TRUE(error == 0 || error == kErrorUserMappedFile) << error;
    }
    player.Kill();
}

TEST_F(Mapping, WhatOtherProgramsCutOffReadsAsZeros) {
    ASSERT_EQ(WriteWhole("C:\\x", std::string(10 * kPage, 'x')), 0u);
    File file;
    MappedFile mapped;
    ASSERT_EQ(file.Open("C:\\x", Access::Read, Share::ReadWrite), 0u);
    ASSERT_EQ(mapped.Map(file, 0, false), 0u);
    // Goes to the native file directly, past the marks by which SetSize would be refused. Without
    // the watch that Map sets up, reading Base()[kPage] would then raise SIGBUS.
    std::filesystem::resize_file(m_root.Folder() / "drive_c" / "x", kPage);
    EXPECT_EQ(mapped.Base()[kPage - 1], std::byte('x'));
    EXPECT_EQ(mapped.Base()[kPage], std::byte(0));
    EXPECT_EQ(mapped.Base()[10 * kPage - 1], std::byte(0));
}

// Runs `body` in a process that has a disk of 1 MB as D:.
void WithSmallDisk(const std::filesystem::path& disk, const std::function<int()>& body) {
    std::filesystem::create_directory(disk);
    MapDrive("D:", disk);
    TestOnSmallDisk(disk, 1, body);
}

TEST_F(Mapping, AFullDiskIsAnErrorAndNotACrash) {
    WithSmallDisk(m_root.Folder() / "disk", [] {
        File file;
        MappedFile mapped;
        if (file.Open("D:\\x", Access::ReadWrite, Share::None, Disposition::CreateNew)) return 1;
        // 2 << 20 bytes are 2 MiB, twice the disk. The size of 0 shows that TakeSpace has cut off
        // again what it had added.
        if (mapped.Map(file, 2 << 20, true) != kErrorDiskFull || file.Size() != 0) return 2;
        if (mapped.Map(file, 8 * kPage, true)) return 3;
        if (mapped.Resize(32 * kPage) != kErrorDiskFull) return 4;
        if (mapped.Size() != 8 * kPage || file.Size() != 8 * kPage) return 5;
        // Touches each mapped byte, as a hole that the disk cannot fill would end the process
        // here. The 768 KiB asked for next fit only if the failed Resize to 2 MiB gave its space
        // back.
        std::memset(mapped.Base(), 1, mapped.Size());
        return mapped.Resize(12 * kPage) ? 6 : 0;
    });
}

TEST_F(Mapping, AProtectedDiskIsRead) {
    std::filesystem::path disk = m_root.Folder() / "disk";
    WithSmallDisk(disk, [&] {
        File file;
        MappedFile mapped;
        if (WriteWhole("D:\\x", "text") || mount(nullptr, disk.c_str(), nullptr, MS_REMOUNT | MS_RDONLY, nullptr))
            return 1;
        if (file.Open("D:\\x", Access::ReadWrite, Share::Read) != kErrorWriteProtect) return 2;
        // The file is found in spite of the capital X, and a mapping for reading opens it with
        // O_RDONLY, which a read-only disk allows.
        if (file.Open("D:\\X", Access::Read, Share::Read) || mapped.Map(file, 0, false)) return 3;
        return std::memcmp(mapped.Base(), "text", 4) ? 4 : 0;
    });
}

TEST_F(Mapping, IsReadOnWhileItsShareHangs) {
    QuietShare share;
    if (!share.IsThere()) GTEST_SKIP() << "this machine lets nobody mount a share";
    // These 6,553,601 bytes are fetched in pieces of at most 1 MiB, and the odd byte puts the end
    // on a page of its own, which has to come along.
    const std::string bytes(100 * kPage + 1, 'a');
    ASSERT_EQ(WriteWhole("B:\\x", bytes), 0u);
    File file;
    MappedFile mapped;
    ASSERT_EQ(file.Open("S:\\x", Access::Read, Share::ReadWrite), 0u);
    ASSERT_EQ(mapped.Map(file, 0, false), 0u);
    const std::byte* base = mapped.Base();
    // Has to happen while the share still answers; `base` was noted before, so the copy must lie
    // at the same address.
    mapped.FetchFromShare();
    file.Close();
    share.Hang();
    const int64_t start = Ticks();
    // A page still on the share would block here. Unmap then has no descriptor left to close, as
    // the fetch has given it up.
    EXPECT_EQ(std::memcmp(base, bytes.data(), bytes.size()), 0);
    mapped.Unmap();
    EXPECT_LT(Ticks() - start, 3 * kTicksPerSecond);
}

}  // namespace
}  // namespace platform
