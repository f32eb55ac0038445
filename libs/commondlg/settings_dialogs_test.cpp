/*
 * Takes both dialogs through one story: loading when there are no sets, saving after two refused
 * names, and loading the saved name again.
 */
#include "libs/commondlg/settings_dialogs.h"

#include <QListWidget>

#include <gmock/gmock.h>

#include "libs/datafile/registry_key.h"
#include "platform/testing/test_root.h"
#include "platform/window/testing/window_testing.h"

namespace {

using namespace platform;
using testing::ElementsAre;

TEST(SettingsDialogs, LoadAndSaveByName) {
    TestRoot root;
    Answers answers;
    const std::string key = "Software\\Test\\Sets";
    {
        CLxCmnDlgLoadSettings none(nullptr, key);
        // Has to be set up before the call below, which does not return until the dialog has
        // ended.
        InNextDialog([](QDialog& dialog) {
            Click(dialog, 1);
            EXPECT_TRUE(dialog.isVisible()) << "there is nothing to load";
        });
        EXPECT_FALSE(none.DoLoadSettings());
    }
    CLxCmnDlgSaveSettings save(nullptr);
    // Three tries: an empty name, one with a backslash, and one whose trailing blank must be cut
    // off.
    InNextDialog([](QDialog& dialog) {
        Click(dialog, 1);
        Type(dialog, 2532, "a\\b");
        Click(dialog, 1);
        Type(dialog, 2532, "Night games ");
        SavePicture(dialog, "save_settings");
        Click(dialog, 1);
    });
    ASSERT_TRUE(save.DoSaveSettings());
    EXPECT_THAT(answers.Texts(), ElementsAre("You must enter a name before saving.", "A name cannot contain a \\."));
    CLxRegistryKey settings;
    // The save dialog only delivers a name, so the test makes the keys itself.
    for (const std::string& name : {save.m_strName, std::string("Bright")})
        ASSERT_TRUE(settings.CreateRegistryKey(Hive::User, key + "\\" + name));

    CLxCmnDlgLoadSettings load(nullptr, key);
    InNextDialog([](QDialog& dialog) {
        // "Bright" is listed first although it was made last. Taking the second row shows that the
        // choice counts and not the preset first name.
        Control<QListWidget>(dialog, 2531)->setCurrentRow(1);
        SavePicture(dialog, "load_settings");
        Click(dialog, 1);
    });
    EXPECT_TRUE(load.DoLoadSettings());
    EXPECT_EQ(load.m_strName, "Night games");
}

}  // namespace
