/*
 * Checks which changes in a folder set the watch's event, and when the watch admits that it cannot
 * see them all. Tells waits for the event and arms the watch again, which keeps one change apart
 * from the next. The last case lowers a limit of the system in a process of its own.
 */
#include "platform/time/folder_watch.h"

#include <fstream>

#include <gtest/gtest.h>
#include <sched.h>

#include "platform/testing/other_process.h"
#include "platform/testing/test_root.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

void Write(const fs::path& file, const char* text) {
    // Appending does not cut an existing file first, and an empty text still makes a missing one.
    std::ofstream(file, std::ios::app) << text;
}

// What the system tells reaches the threads before a driven clock moves, so a wait that ends by its time-out shows that
// there was nothing to tell.
bool Tells(FolderWatch& watch) {
    bool told = watch.Changed().Wait(1000);
    watch.Arm();
    return told;
}

TEST(FolderWatch, TellsOfFilesAndNotOfAttributes) {
    TestRoot root;
    DrivenClock clock;
    const fs::path& folder = root.Folder();
    Write(folder / "a", "first");
    FolderWatch watch(folder);
    ASSERT_TRUE(watch.IsWatching());

    // They run in this order and build on one another: `b` is made, renamed to `c` and deleted,
    // and `inner` must exist before the file in it.
    struct {
        const char* what;
        bool counts;
        std::function<void()> change;
    } cases[] = {
        {"nothing", false, [] {}},
        {"written", true, [&] { Write(folder / "a", "more"); }},
        {"read", false, [&] { std::ifstream(folder / "a").get(); }},
        {"made read-only", false, [&] { fs::permissions(folder / "a", fs::perms::owner_read); }},
        {"cut", true, [&] { fs::resize_file(folder / "a", 2); }},
        {"made", true, [&] { Write(folder / "b", ""); }},
        {"renamed", true, [&] { fs::rename(folder / "b", folder / "c"); }},
        {"deleted", true, [&] { fs::remove(folder / "c"); }},
        {"folder made", false, [&] { fs::create_directory(folder / "inner"); }},
        {"file in a sub-folder", false, [&] { Write(folder / "inner/d", "x"); }},
    };
    for (auto& c : cases) {
        c.change();
        EXPECT_EQ(Tells(watch), c.counts) << c.what;
    }
}

TEST(FolderWatch, KeepsWhatHappensUntilItIsArmed) {
    TestRoot root;
    DrivenClock clock;
    FolderWatch watch(root.Folder());
    Write(root.Folder() / "a", "x");
    EXPECT_TRUE(watch.Changed().Wait(1000));
    // Nobody reads the descriptor while the event is set, so this news stays in the system until
    // Arm.
    Write(root.Folder() / "b", "x");
    watch.Arm();
    EXPECT_TRUE(watch.Changed().IsSet());
    watch.Arm();
    EXPECT_FALSE(watch.Changed().IsSet());
}

TEST(FolderWatch, FollowsNoLinkThatTakesThePlaceOfAFolder) {
    TestRoot root, elsewhere;
    DrivenClock clock;
    FolderWatch watch(root.Folder(), true, true);
    fs::create_directory(root.Folder() / "new");
    fs::remove(root.Folder() / "new");
    // If the link stands there when the news of the folder is read, Add must not open what is
    // behind it, or the write below would be told.
    fs::create_directory_symlink(elsewhere.Folder(), root.Folder() / "new");
    EXPECT_TRUE(Tells(watch));
    Write(elsewhere.Folder() / "a", "x");
    EXPECT_FALSE(Tells(watch));
}

TEST(FolderWatch, FollowsSubfolders) {
    TestRoot root, elsewhere;
    DrivenClock clock;
    const fs::path& folder = root.Folder();
    fs::create_directories(folder / "old/deep");
    FolderWatch files(folder, true), folders(folder, true, true);

    Write(folder / "old/deep/a", "x");
    EXPECT_TRUE(Tells(files));
    EXPECT_TRUE(Tells(folders));

    fs::create_directories(folder / "new/deep");
    // The new folders hold no files, so they count only where folders count; yet both are watched
    // from now on.
    EXPECT_FALSE(Tells(files));
    EXPECT_TRUE(Tells(folders));
    Write(folder / "new/deep/a", "x");
    EXPECT_TRUE(Tells(files));

    // Leaving the tree drops the watches of `new` and of all below it, so the next write there is
    // not told.
    fs::rename(folder / "new", elsewhere.Folder() / "new");
    EXPECT_TRUE(Tells(files));
    Write(elsewhere.Folder() / "new/deep/a", "x");
    EXPECT_FALSE(Tells(files));

    Write(elsewhere.Folder() / "new/b", "x");
    // Add finds `b` in the returning folder, which counts as made.
    fs::rename(elsewhere.Folder() / "new", folder / "back");
    EXPECT_TRUE(Tells(files));
    fs::remove(folder / "back/b");
    EXPECT_TRUE(Tells(files));
}

TEST(FolderWatch, SaysWhenItCannotWatch) {
    TestRoot root;
    DrivenClock clock;
    EXPECT_FALSE(FolderWatch(root.Folder() / "missing").IsWatching());
    fs::create_directory(root.Folder() / "folder");
    FolderWatch watch(root.Folder() / "folder");
    // The root's own watch ends with the folder, which sets the event and turns IsWatching off.
    fs::remove(root.Folder() / "folder");
    EXPECT_TRUE(Tells(watch));
    EXPECT_FALSE(watch.IsWatching());

    fs::create_directories(root.Folder() / "large/one");
    fs::create_directories(root.Folder() / "large/two");
    OtherProcess limited([&] {
        // The new user namespace allows two watches, but `large`, `one` and `two` need three.
        // Where the system refuses the namespace or the limit, the result is 0 as well; the flush
        // makes a failed write show at once.
        if (unshare(CLONE_NEWUSER) != 0 || !(std::ofstream("/proc/sys/user/max_inotify_watches") << 2 << std::flush))
            return 0;
        return FolderWatch(root.Folder() / "large", true).IsWatching() ? 1 : 0;
    });
    EXPECT_EQ(limited.Result(), 0) << "the system lets it watch two folders of three";
}

}  // namespace
}  // namespace platform
