/*
 * Checks hot keys in two steps: first the table of keys with its way into the settings and back,
 * then the filter on a dialog that is really shown. The second test sends keys to an edit field,
 * because text that arrives there proves that the filter let the key pass.
 */
#include "libs/commondlg/hot_keys.h"

#include <QApplication>
#include <QLineEdit>
#include <QTest>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "libs/datafile/registry_key.h"
#include "platform/testing/test_root.h"
#include "platform/window/dialog.h"

namespace {

using testing::ElementsAre;

constexpr HotKeyCommand kCommands[] = {{"Move Left"}, {"Move Right"}, {"Clear"}};
constexpr platform::KeyCode kLeft = 0x80025, kCtrlF5 = 0x20074, kAltX = 0x40058;

TEST(HotKeys, HaveOneCommandEach) {
    platform::TestRoot root;
    HotKeys keys("LxCalEx", kCommands);
    EXPECT_EQ(keys.GetKeyText(0), "None");
    EXPECT_EQ(keys.FindCommand(0), HotKeys::kNoCommand);
    keys.SetKey(0, kLeft);
    keys.SetKey(1, kCtrlF5);
    // Command 0 had this key and loses it, so the key now leads to command 2 alone.
    keys.SetKey(2, kLeft);
    EXPECT_EQ(keys.GetKey(0), 0u);
    EXPECT_EQ(keys.FindCommand(kLeft), 2);
    // A key is compared with its modifiers, so Shift makes another key of it.
    EXPECT_EQ(keys.FindCommand(kLeft | platform::kWithShift), HotKeys::kNoCommand);
    EXPECT_TRUE(keys.Save());

    CLxRegistryKey settings;
    ASSERT_TRUE(settings.OpenUserRegistryKey("LxCalEx", "HotKeys"));
    uint32_t stored = 0;
    EXPECT_TRUE(settings.GetRegistryDword("Clear", stored));
    EXPECT_EQ(stored, kLeft);
    // Written past HotKeys, as if the settings had held a key with Alt. It is loaded and shown as
    // text, but it never leads to a command.
    EXPECT_TRUE(settings.SetRegistryDword("Clear", kAltX));
    keys.Load();
    EXPECT_EQ(keys.GetKeyText(2), "Alt+X");
    EXPECT_EQ(keys.FindCommand(kAltX), HotKeys::kNoCommand);
    // A new object reads what Save wrote above; under a key where nothing was saved, the caller's
    // own text for "no key" appears.
    EXPECT_EQ(HotKeys("LxCalEx", kCommands).GetKeyText(1), "Ctrl+F5");
    EXPECT_EQ(HotKeys("LxShell\\Diagnostics\\Calibration", kCommands).GetKeyText(1, "No Hot Key"), "No Hot Key");
}

TEST(HotKeys, RunWhateverHasTheFocus) {
    platform::TestRoot root;
    HotKeys keys("LxCalEx", kCommands);
    keys.SetKey(0, kLeft);
    keys.SetKey(2, 'C');
    platform::Dialog dialog(1, "Calibration");
    auto* edit = platform::Make<QLineEdit>(1001);
    dialog.SetContents(platform::Column({edit}));
    bool isOn = true;
    std::vector<int> commands;
    // Declared after the keys and the dialog, so it goes before them; the filter refers to both.
    const platform::KeyFilter filter(
        dialog, TakeHotKeys(
                    keys, [&](int command) { commands.push_back(command); }, [&] { return isOn; }));
    dialog.show();
    dialog.activateWindow();
    QApplication::processEvents();
    // Only "c" has a command, yet "a" and "b" do not reach the field either. Left then runs
    // command 0, and Escape is taken without closing the dialog, which leaves {2, 0}.
    QTest::keyClicks(edit, platform::ToQt("abc"));
    QTest::keyClick(edit, Qt::Key_Left);
    QTest::keyClick(edit, Qt::Key_Escape);
    EXPECT_THAT(commands, ElementsAre(2, 0));
    EXPECT_EQ(platform::FromQt(edit->text()), "");
    isOn = false;
    QTest::keyClicks(edit, platform::ToQt("abc"));
    EXPECT_EQ(platform::FromQt(edit->text()), "abc");
    isOn = true;
    // The filter is on again, but Enter passes it and closes the dialog, so the count of commands
    // stays at 2.
    QTest::keyClick(edit, Qt::Key_Return);
    EXPECT_FALSE(dialog.isVisible()) << "Enter is the window's";
    EXPECT_EQ(commands.size(), 2u);
}

}  // namespace
