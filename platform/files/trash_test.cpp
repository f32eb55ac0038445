#include "platform/files/trash.h"

#include <fstream>

#include <gtest/gtest.h>

#include "platform/testing/other_process.h"
#include "platform/testing/small_disk.h"
#include "platform/testing/test_root.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

TEST(Trash, GivesUpWhatProgramsKeepThereWhenRoomIsNeeded) {
    TestRoot root;
    OtherProcess process([&] {
        const fs::path home = root.Folder() / "home", disk = root.Folder() / "disk";
        for (const fs::path& folder : {home, disk}) fs::create_directory(folder);
        setenv("XDG_DATA_HOME", home.c_str(), 1);
        if (!MountSmallDisk(disk, 20)) return kNoSmallDisk;
        const fs::path trash = disk / (".Trash-" + std::to_string(geteuid())) / "files";
        const auto make = [&](const char* name) {
            std::ofstream(disk / name) << std::string(4 << 20, 'x');
            return disk / name;
        };
        if (!MoveToTrash(make("by a person"))) return 1;
        for (const char* name : {"first", "second", "third"}) {
            if (KeepInTrash(make(name), TrashOf::ItsDisk)) return 2;
            usleep(10'000);  // the system's times move in steps
        }
        if (!MakeRoom(disk, 6 << 20) || fs::exists(trash / "first") || !fs::exists(trash / "second")) return 3;
        if (MakeRoom(disk, 17 << 20) || fs::exists(trash / "third") || !fs::exists(trash / "by a person")) return 4;
        return 0;
    });
    const int result = process.Result();
    if (result == kNoSmallDisk) GTEST_SKIP() << "nobody may mount anything here";
    EXPECT_EQ(result, 0);
}

// Nobody may write there but into a folder, or it is another computer's.
TEST(Trash, TakesCopiesFromDisksWithoutOne) {
    TestRoot root;
    OtherProcess process([&] {
        const fs::path home = root.Folder() / "home", disk = root.Folder() / "disk";
        for (const fs::path& folder : {home, disk}) fs::create_directory(folder);
        setenv("XDG_DATA_HOME", home.c_str(), 1);
        if (!MountSmallDisk(disk, 20)) return kNoSmallDisk;
        std::ofstream(disk / (".Trash-" + std::to_string(geteuid()))) << "no folder";
        std::ofstream(disk / "Intro 1%.SQX") << "1";
        if (!KeepInTrash(disk / "Intro 1%.SQX", TrashOf::ItsDisk)) return 1;
        if (KeepInTrash(disk / "Intro 1%.SQX", TrashOf::AnyDisk) || fs::exists(disk / "Intro 1%.SQX")) return 2;
        std::ifstream info(home / "Trash/info/Intro 1%.SQX.trashinfo");
        std::string line;
        std::getline(info, line);
        std::getline(info, line);
        return fs::exists(home / "Trash/files/Intro 1%.SQX") && line == "Path=" + disk.string() + "/Intro%201%25.SQX"
                   ? 0
                   : 3;
    });
    const int result = process.Result();
    if (result == kNoSmallDisk) GTEST_SKIP() << "nobody may mount anything here";
    EXPECT_EQ(result, 0);
}

}  // namespace
}  // namespace platform
