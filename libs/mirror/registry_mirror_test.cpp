/*
 * Runs registry mirrors between two keys of this machine and judges them by the keys and the exact
 * lines of the log. The keys are filled before a mirror starts; one test then changes values, the
 * other one the definition.
 */
#include "libs/mirror/registry_mirror.h"

#include <gmock/gmock.h>

#include "libs/mirror/mirror_testing.h"

namespace mirror {

namespace {

using platform::Sleep;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

class KeyMirrorTest : public MirrorTest {
protected:
    // Makes the key where it is missing, so even a look at one creates it.
    static platform::SettingsKey Key(const std::string& path) {
        return *platform::SettingsKey::Create(platform::Hive::Machine, path);
    }
    static CLxMirrorDef Keys(uint32_t flags) {
        CLxMirrorDef mirror;
        mirror.name = "Keys";
        mirror.type = MirrorType::Registry;
        mirror.flags = flags;
        mirror.source = "From";
        mirror.destination = "To";
        return mirror;
    }
};

TEST_F(KeyMirrorTest, FollowsAKey) {
    Key("From").SetNumber("Level", 1);
    Key("From").SetText("Name", "Main");
    Key("From").SetText("Chosen", "x");
    Key("To").SetText("Kept", "y");
    // By kind only numbers are mirrored. Chosen is a text and comes along because valueNames has
    // it, though in another case; Name is a text, too, and stays behind.
    CLxMirrorDef mirror = Keys(MIRROR_RECURSIVE | MIRROR_REG_DWORDS);
    mirror.valueNames = {"chosen"};
    Start(mirror);
    TakeLog();
    Key("From").SetNumber("Level", 17);
    Sleep(1000);
    EXPECT_THAT(TakeLog(),
                ElementsAre("12 Keys             Changing registry key --\nLevel  Changed from 0x00000001 (1)  to  "
                            "0x00000011 (17)\nOn machine  LOCAL  and key location  HKEY_LOCAL_MACHINE\\To"));
    Key("From\\Sub").SetNumber("New", 2);
    Sleep(1000);
    EXPECT_THAT(TakeLog(), ElementsAre("13 Keys             New Key Created --\nSub  Created in location  To",
                                       HasSubstr("New  Created with a value of  0x00000002 (2)")));
    Key("To").SetNumber("Level", 1);  // that computer has got its settings back from a backup
    // From does not change here, so the number has to be put back without any news from there.
    Sleep(3'601'000);
    EXPECT_EQ(Key("To").GetNumber("Level"), 17u);
    EXPECT_EQ(Key("To").GetText("Chosen"), "x");
    EXPECT_EQ(Key("To").GetText("Kept"), "y");
    EXPECT_EQ(Key("To").GetText("Name"), std::nullopt);
}

TEST_F(KeyMirrorTest, LeavesKeysWithOtherKindsOfValuesAlone) {
    Key("From").SetNumber("Level", 1);
    // The 4 keeps the closing zero in the value; without it the string would end before that.
    Key("From").Set("Path", platform::SettingType::ExpandText, std::string("%x%\0", 4));
    Key("From\\Sub").SetText("Name", "MAIN");
    Key("To\\Sub").SetText("Name", "Main");
    Key("To\\Sub").SetText("Other", "x");
    Start(Keys(MIRROR_RECURSIVE | MIRROR_REG_DWORDS | MIRROR_REG_STRINGS));
    EXPECT_THAT(m_log, ElementsAre("7 Starting mirror Keys"));
    CLxMirrorDef mirror = Keys(MIRROR_RECURSIVE);
    mirror.destination = "From\\Copy";
    // Called to make the key: it lies below its own source, and the recursive mirror must not copy
    // it into itself.
    Key("From\\Copy");
    Start(mirror);
    EXPECT_THAT(Key("From\\Copy").SubKeys(), ElementsAre("Sub"));
    mirror.destinationMachine = "North";
    Start(mirror);
    EXPECT_THAT(m_log, Contains(HasSubstr("Invalid Destination Key  ( Error Code:1722 )\nIs North on")));
}

}  // namespace

}  // namespace mirror
