// Tests that mount disks and shares of their own, in a second process that nobody else sees them in.
#pragma once

#include <filesystem>
#include <functional>

#include <gtest/gtest.h>

#include "platform/testing/other_process.h"
#include "platform/testing/small_disk.h"

namespace platform {

// The work gives 0 when all is right, and kNoSmallDisk where the machine lets nobody mount: the test is skipped then.
// To be called last in a test.
inline void TestWithMounts(const std::function<int()>& work) {
    OtherProcess process(work);
    const int result = process.Result();
    if (result == kNoSmallDisk) GTEST_SKIP() << "nobody may mount anything here";
    EXPECT_EQ(result, 0);
}

// The same with a disk of so many megabytes over the folder.
inline void TestOnSmallDisk(const std::filesystem::path& folder, int megabytes, const std::function<int()>& work) {
    TestWithMounts([&] { return MountSmallDisk(folder, megabytes) ? work() : kNoSmallDisk; });
}

}  // namespace platform
