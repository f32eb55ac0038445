/*
 * Checks the trash on a small disk, on one where none can be made, and with a share that stops
 * answering. WithSmallDisk points XDG_DATA_HOME to a folder of the test, so that the user's own
 * trash lies there; its work returns another number for each group of checks that can fail. The
 * disk's own trash is ".Trash-" with the user's number, and a plain file of that name keeps it
 * from being made.
 */
#include "platform/files/trash.h"

#include <array>
#include <fstream>
#include <functional>

#include <gtest/gtest.h>
#include <sys/inotify.h>

#include "platform/base/descriptor.h"
#include "platform/testing/quiet_share.h"
#include "platform/testing/test_root.h"
#include "platform/testing/with_mounts.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

// The work gets the folder in which a person has his own trash, and a disk of 20 MB, and gives 0 when all is right.
void WithSmallDisk(const std::function<int(const fs::path& home, const fs::path& disk)>& work) {
    TestRoot root;
    const fs::path home = root.Folder() / "home", disk = root.Folder() / "disk";
    for (const fs::path& folder : {home, disk}) fs::create_directory(folder);
    TestOnSmallDisk(disk, 20, [&] {
        setenv("XDG_DATA_HOME", home.c_str(), 1);
        return work(home, disk);
    });
}

TEST(Trash, GivesUpWhatProgramsKeepThereWhenRoomIsNeeded) {
    WithSmallDisk([](const fs::path&, const fs::path& disk) {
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
        // Four files of 4 MB leave less than 4 of the 20 free. 6 MB and the twentieth need 7, so
        // "first" has to go; about 8 are free then, which is also enough for the fifteenth, and
        // "second" stays.
        if (!MakeRoom(disk, 6 << 20) || fs::exists(trash / "first") || !fs::exists(trash / "second")) return 3;
        // Even without the other two no more than 16 MB are free, because what a person deleted
        // has no mark and stays.
        if (MakeRoom(disk, 17 << 20) || fs::exists(trash / "third") || !fs::exists(trash / "by a person")) return 4;
        return 0;
    });
}

// Operators share some disks.
TEST(Trash, LosesNothingToWhichOthersHaveLedIt) {
    WithSmallDisk([](const fs::path& home, const fs::path& disk) {
        const fs::path trash = disk / (".Trash-" + std::to_string(geteuid())), diary = home / "diary";
        std::ofstream(disk / "diary") << std::string(4 << 20, 'x');
        if (KeepInTrash(disk / "diary", TrashOf::ItsDisk)) return 1;
        std::ofstream(diary) << "dear diary";
        fs::rename(trash / "files", trash / "former");
        // The note of "diary" is still in "info". Whoever followed this link would delete the
        // diary in the home folder for it, and put ".profile" beside that.
        fs::create_symlink(home, trash / "files");
        // 18 MB don't fit beside the 4 of the former "diary", so the trash has to be searched.
        std::ignore = MakeRoom(disk, 18 << 20);
        std::ofstream(disk / ".profile") << "1";
        if (!KeepInTrash(disk / ".profile", TrashOf::ItsDisk)) return 2;
        return fs::exists(diary) && !fs::exists(home / ".profile") ? 0 : 3;
    });
}

// Nobody may write there but into a folder, or it is another computer's.
TEST(Trash, TakesCopiesFromDisksWithoutOne) {
    WithSmallDisk([](const fs::path& home, const fs::path& disk) {
        std::ofstream(disk / (".Trash-" + std::to_string(geteuid()))) << "no folder";
        std::ofstream(disk / "Intro 1%.SQX") << "1";
        if (!KeepInTrash(disk / "Intro 1%.SQX", TrashOf::ItsDisk)) return 1;
        if (KeepInTrash(disk / "Intro 1%.SQX", TrashOf::AnyDisk) || fs::exists(disk / "Intro 1%.SQX")) return 2;
        std::ofstream(disk / "by a person") << "1";
        if (!MoveToTrash(disk / "by a person") || !fs::exists(home / "Trash/files/by a person")) return 4;
        std::ifstream info(home / "Trash/info/Intro 1%.SQX.trashinfo");
        std::string line;
        std::getline(info, line);
        std::getline(info, line);
        // The user's own trash notes the full path. The folder is compared as it is, which holds
        // as long as its path has only characters that need no encoding.
        return fs::exists(home / "Trash/files/Intro 1%.SQX") && line == "Path=" + disk.string() + "/Intro%201%25.SQX"
                   ? 0
                   : 3;
    });
}

TEST(Trash, LeavesFilesWhereTheyAreWhenItCannotBeRead) {
    const TestRoot root;
    const fs::path home = root.Folder() / "home", files = home / "Trash/files", file = root.Folder() / "a";
    for (const fs::path& folder : {files, root.Folder() / "behind"}) fs::create_directories(folder);
    setenv("XDG_DATA_HOME", home.c_str(), 1);
    QuietShare share(root.Folder() / "behind", files, 60);
    if (!share.IsThere()) GTEST_SKIP() << "this machine lets nobody mount a share";
    std::ofstream(file) << "a";
    EXPECT_TRUE(fs::exists(files)) << "which the system remembers";
    share.Fail();
    // That nobody can tell whether the name is taken must not count as a free name.
    EXPECT_FALSE(MoveToTrash(file));
    EXPECT_TRUE(fs::exists(file));
    unsetenv("XDG_DATA_HOME");
}

// Or the servers of shares refuse to delete it.
TEST(Trash, HasClosedWhatItDeletes) {
    WithSmallDisk([](const fs::path&, const fs::path& disk) {
        std::ofstream(disk / (".Trash-" + std::to_string(geteuid()))) << "no folder";
        const fs::path file = disk / "Intro.SQX";
        std::ofstream(file) << "1";
        const OwnedFd events(inotify_init1(IN_NONBLOCK));
        if (inotify_add_watch(*events, file.c_str(), IN_CLOSE_NOWRITE | IN_ATTRIB) < 0) return 1;
        if (KeepInTrash(file, TrashOf::AnyDisk)) return 2;
        // Events of a watched file itself carry no name, so each fills just one element. Those
        // that stay empty have the mask 0 and are skipped below.
        std::array<inotify_event, 20> told = {};
        if (read(*events, told.data(), sizeof told) < 0) return 3;
        std::string order;
        for (const inotify_event& one : told)
            if (one.mask == IN_CLOSE_NOWRITE || one.mask == IN_ATTRIB) order += one.mask == IN_ATTRIB ? 'd' : 'c';
        // Deleting changes the number of links, which is told as IN_ATTRIB. Were the file still
        // open then, its closing would come later, and the order would end with 'c'.
        return order.ends_with('d') ? 0 : 4;
    });
}

TEST(Trash, TakesFilesWithTheLongestNames) {
    TestRoot root;
    setenv("XDG_DATA_HOME", root.Folder().c_str(), 1);
    // Both have 255 bytes, one nearly all in its stem and one in its ending, so ".trashinfo" fits
    // only after cutting. The second round finds the name taken and needs the time in it too.
    for (const std::string& name : {std::string(251, 'x') + ".SQX", "x." + std::string(253, 'x')})
        for (int i = 0; i < 2; ++i) {
            std::ofstream(root.Folder() / name) << i;
            EXPECT_TRUE(MoveToTrash(root.Folder() / name));
        }
}

}  // namespace
}  // namespace platform
