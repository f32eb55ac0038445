/*
 * Changes parts of a real settings store in a fresh TestRoot and checks which watches hear of
 * them. The changes come from the test itself, from another process or from another thread. A
 * watch takes its state of comparison when it is made and again at Arm, so each test sets up its
 * keys before it makes the watches. The event is set on a thread of the watch, which is why a
 * change that is expected gets a wait with a limit instead of a plain look.
 */
#include "platform/store/settings_watch.h"

#include <fstream>

#include <gtest/gtest.h>

#include "platform/base/root.h"
#include "platform/testing/other_process.h"
#include "platform/testing/test_root.h"
#include "platform/time/thread.h"

namespace platform {
namespace {

// Opens the key when it is there already, and that is no change: "nothing to delete" goes through
// here and must stay quiet.
SettingsKey Make(std::string_view path) {
    return *SettingsKey::Create(Hive::Machine, path);
}

// What each change does to a watch of the key "Sign Control", alone and with all below it.
TEST(SettingsWatch, FiresForItsOwnPartOfTheTree) {
    TestRoot root;
    // "Sign Control 2" begins like the watched path but is a key beside it, so a watch that
    // compared paths as mere prefixes would fail the "value beside" case.
    Make("Sign Control\\Current Sign\\Deep").SetNumber("Rows", 1);
    Make("Sign Control 2");
    const struct {
        const char* change;
        std::function<void()> make;
        bool key, subtree;
    } cases[] = {
        {"value written", [] { Make("sign control").SetNumber("A", 1); }, true, true},
        {"value written as it was", [] { Make("Sign Control").SetNumber("A", 1); }, true, true},
        {"value deleted", [] { Make("Sign Control").DeleteValue("A"); }, true, true},
        {"sub-key made", [] { Make("Sign Control\\New"); }, true, true},
        {"sub-key deleted", [] { Make("Sign Control").DeleteSubKey("New"); }, true, true},
        {"value below", [] { Make("Sign Control\\Current Sign").SetNumber("A", 1); }, false, true},
        {"value far below", [] { Make("Sign Control\\Current Sign\\Deep").SetNumber("A", 1); }, false, true},
        {"key far below deleted", [] { Make("Sign Control\\Current Sign\\Deep").DeleteTree(); }, false, true},
        {"value beside", [] { Make("Sign Control 2").SetNumber("A", 1); }, false, false},
        {"key above", [] { Make("").SetNumber("A", 1); }, false, false},
        {"other hive", [] { SettingsKey::Create(Hive::User, "Sign Control")->SetNumber("A", 1); }, false, false},
        {"nothing to delete", [] { Make("Sign Control").DeleteValue("None"); }, false, false},
        {"itself deleted", [] { Make("Sign Control").DeleteTree(); }, true, true},
        {"itself made again", [] { Make("Sign Control"); }, true, true},
    };
    SettingsWatch key(Hive::Machine, "Sign Control", false), subtree(Hive::Machine, "Sign Control", true);
    SettingsWatch all(Hive::Machine, "", true);  // fires last: what the others were to hear they have heard by then
    // The cases build on each other and must stay in order: "value deleted" needs the A written
    // before it, "sub-key deleted" needs New, and "itself made again" needs the deletion.
    for (auto& c : cases) {
        c.make();
        // Gives `all` something to hear even after "other hive" or "nothing to delete", which
        // change nothing in its hive. The same 1 is written each time, which counts as a change
        // too.
        Make("Last").SetNumber("A", 1);
        ASSERT_TRUE(all.Changed().Wait(5000));
        // A change that must not be heard gets a wait of 0, so the quiet cases cost no time.
        EXPECT_EQ(key.Changed().Wait(c.key ? 5000 : 0), c.key) << c.change;
        EXPECT_EQ(subtree.Changed().Wait(c.subtree ? 5000 : 0), c.subtree) << c.change;
        for (SettingsWatch* watch : {&key, &subtree, &all}) {
            watch->Arm();
            EXPECT_FALSE(watch->Changed().IsSet()) << c.change;
        }
    }
}

// Another process counts up. Whoever arms, then reads, then waits sees the last number in the end.
TEST(SettingsWatch, MissesNothingThatAnotherProcessWritesWhileItReads) {
    constexpr uint32_t kLast = 500;
    TestRoot root;
    Make("Key").SetNumber("N", 0);
    OtherProcess writer([] {
        OtherProcess::LetGoOn();
        for (uint32_t i = 1; i <= kLast; ++i) Make("Key").SetNumber("N", i);
        return 0;
    });
    SettingsWatch watch(Hive::Machine, "Key", false);
    for (;;) {
        watch.Arm();
        // If 500 is written before the Arm, this read finds it; if it is written after, the event
        // gets set. Were the read first, the last write could fall between the two, and the wait
        // would run out.
        uint32_t seen = *ReadNumber(Hive::Machine, "Key", "N");
        if (seen == kLast) break;
        ASSERT_TRUE(watch.Changed().Wait(5000)) << "after " << seen;
    }
}

TEST(SettingsWatch, IsQuietOverADamagedHive) {
    TestRoot root;
    Make("Key");
    ForgetRootFolder();  // as a program that starts later
    std::ofstream(root.Folder() / "settings" / "settings.db") << "something else, long enough to be taken for a page";
    SettingsWatch watch(Hive::Machine, "Key", true);
    EXPECT_FALSE(watch.Changed().Wait(50));
    watch.Arm();
    // Arm has looked at the hive anew, so the quiet is checked a second time.
    EXPECT_FALSE(watch.Changed().Wait(50));
}

TEST(SettingsWatch, TellsBeforeADrivenClockMovesOn) {
    TestRoot root;
    DrivenClock clock;
    SettingsWatch watch(Hive::Machine, "Key", false);
    int64_t start = Ticks();
    Thread writer("writer", [] {
        Sleep(1000);
        Make("Key").SetNumber("N", 1);
    });
    EXPECT_TRUE(watch.Changed().Wait(60'000));
    // Were the clock to move on before the watch tells, it could run to the limit of 60 seconds;
    // the exact second shows that it stood still.
    EXPECT_EQ(Ticks() - start, kTicksPerSecond);
}

}  // namespace
}  // namespace platform
