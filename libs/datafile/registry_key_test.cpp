/*
 * Checks CLxRegistryKey on settings that the tests write themselves: how paths are built, which
 * values can be read back, in what order lists return, how sub-keys are filtered and how far a
 * deletion reaches. Within a test the steps build on one another, since later expectations rest on
 * the keys and values written before them.
 */
#include "libs/datafile/registry_key.h"

#include <gmock/gmock.h>

#include "platform/testing/test_root.h"

namespace {

using platform::Hive;
using platform::SettingType;
using testing::ElementsAre;
using testing::IsEmpty;

class RegistryKey : public testing::Test {
protected:
    // Declared before m_key, so it is constructed first and outlives the key that a test holds
    // open.
    platform::TestRoot m_root;
    CLxRegistryKey m_key;
};

TEST_F(RegistryKey, PathsLieBelowTheProduct) {
    const std::string root = "Software\\Tavrion\\Orvid\\V5.0";
    EXPECT_EQ(CLxRegistryKey::BuildRegistryKey(), root);
    EXPECT_EQ(CLxRegistryKey::BuildRegistryKey(""), root + "\\");
    EXPECT_EQ(CLxRegistryKey::BuildRegistryKey("Signs", std::string("North")), root + "\\Signs\\North");

    ASSERT_TRUE(m_key.CreateUserRegistryKey("Signs", "North"));
    ASSERT_TRUE(m_key.SetRegistryDword("Rows", 16));
    // The key was made for the user, so the same path is not found under the machine.
    EXPECT_FALSE(m_key.OpenMachineRegistryKey("Signs", "North"));
    EXPECT_FALSE(m_key.SetRegistryDword("Rows", 8));  // the failure has let go of the former key
    // A whole path must not begin with a backslash; opening and creating both refuse it.
    EXPECT_FALSE(m_key.OpenRegistryKey(Hive::User, "\\" + root));
    EXPECT_FALSE(m_key.CreateRegistryKey(Hive::User, "\\" + root));
    ASSERT_TRUE(m_key.OpenRegistryKey(Hive::User, root + "\\Signs\\North"));
    int rows = 0;
    EXPECT_TRUE(m_key.GetRegistryDword("Rows", rows));
    EXPECT_EQ(rows, 16);
}

TEST_F(RegistryKey, OnlyValuesOfTheRightTypeAndSizeAreRead) {
    ASSERT_TRUE(m_key.CreateMachineRegistryKey("Types"));
    m_key.SetRegistryDword("Number", 7);
    m_key.SetRegistryString("Text", "seven");
    // Four bytes: the three given and the zero that ends the literal, which is just the size of
    // `record` below.
    m_key.SetRegistryBinary("Record", "\1\2\3", 4);

    for (const char* name : {"Number", "Text", "Record", "Missing"}) {
        uint32_t number = 1;
        std::string text = "one";
        char record[] = "one", small[] = "on";
        const std::string type = name;
        EXPECT_EQ(m_key.GetRegistryDword(name, number), type == "Number");
        EXPECT_EQ(number, type == "Number" ? 7 : 1);
        EXPECT_EQ(m_key.GetRegistryString(name, text), type == "Text");
        EXPECT_EQ(text, type == "Text" ? "seven" : "one");
        EXPECT_EQ(m_key.GetRegistryBinary(name, record, sizeof record), type == "Record");
        EXPECT_STREQ(record, type == "Record" ? "\1\2\3" : "one");
        // `small` has 3 bytes and the stored record 4, so even the right type is refused here.
        EXPECT_FALSE(m_key.GetRegistryBinary(name, small, sizeof small));
    }
}

TEST_F(RegistryKey, ListsAreReadInTheOrderOfWritingWhateverTheNames) {
    ASSERT_TRUE(m_key.CreateMachineRegistryKey("Lists"));
    // By name, "Z" would come after "Font00001"; being written first, it has to be read first.
    m_key.SetRegistryString("Z", "first");
    EXPECT_TRUE(m_key.SetStringArray(std::vector<std::string>{"second", "third"}, "Font"));
    EXPECT_TRUE(m_key.SetDwordArray(std::vector<uint32_t>{1, 2, 3}, "Number"));
    EXPECT_TRUE(m_key.SetBinaryArray(std::as_bytes(std::span("abcdef", 6)), 2, "Record"));
    // Three bytes do not match a record size of 2, so this value is passed over and "gh" follows
    // "ef" directly.
    m_key.SetRegistryBinary("Long", "xyz", 3);
    m_key.SetRegistryBinary("Last", "gh", 2);
    std::string name;
    EXPECT_TRUE(m_key.GetRegistryString("Font00002", name));
    EXPECT_EQ(name, "third");

    std::vector<std::string> texts = {"kept"};
    EXPECT_TRUE(m_key.GetStringArray(texts));
    EXPECT_THAT(texts, ElementsAre("kept", "first", "second", "third"));
    uint32_t two[2] = {}, four[4] = {9, 9, 9, 9};
    EXPECT_TRUE(m_key.GetDwordArray(two));
    EXPECT_THAT(two, ElementsAre(1, 2));
    EXPECT_TRUE(m_key.GetDwordArray(four));
    EXPECT_THAT(four, ElementsAre(1, 2, 3, 9));
    std::string records = "123456789";
    // Four records of 2 bytes fill 8 of the 9; the last byte keeps its "9".
    EXPECT_TRUE(m_key.GetBinaryArray(std::as_writable_bytes(std::span(records)), 2));
    EXPECT_EQ(records, "abcdefgh9");
}

TEST_F(RegistryKey, SubKeysAreListedByWhatTheirNamesContain) {
    const std::string drivers = "SYSTEM\\Drivers";
    for (const char* name : {"Mavec_1", "MAVEC_0", "Enum"})
        m_key.CreateRegistryKey(Hive::Machine, drivers + "\\" + name);
    std::vector<std::string> names = {"kept"};
    EXPECT_FALSE(CLxRegistryKey::EnumerateKeys("SYSTEM\\Missing", names));
    EXPECT_THAT(names, ElementsAre("kept"));
    // The filter ignores case, and "kept" is gone: when the key exists, the list is replaced, not
    // added to.
    EXPECT_TRUE(CLxRegistryKey::EnumerateKeys(drivers, names, "Mavec"));
    EXPECT_THAT(names, ElementsAre("MAVEC_0", "Mavec_1"));
    ASSERT_TRUE(m_key.OpenRegistryKey(Hive::Machine, drivers));
    EXPECT_TRUE(m_key.EnumerateKeys(names));
    EXPECT_EQ(names.size(), 3u);
    EXPECT_FALSE(m_key.EnumerateKeys(names, "Sepra"));
    EXPECT_THAT(names, IsEmpty());
}

TEST_F(RegistryKey, AKeyIsDeletedWithOneLevelBelowIt) {
    for (const char* path : {"A\\Flat\\1", "A\\Flat\\2", "A\\Deep\\1\\2"}) m_key.CreateRegistryKey(Hive::User, path);
    // The cases run in order: Flat goes with its two sub-keys and is still reported gone the
    // second time. Deep is refused because 1 holds 2, while a missing parent or an empty name
    // gives false.
    const struct {
        const char* parent;
        const char* name;
        bool isGone;
    } cases[] = {{"A", "Flat", true},  {"A", "Flat", true}, {"A", "Deep", false},
                 {"B", "Flat", false}, {"A", "", false},    {"A\\Deep", "1", true}};
    for (auto& c : cases) {
        EXPECT_EQ(CLxRegistryKey::DeleteRegistryKey(Hive::User, c.parent, c.name), c.isGone) << c.parent << c.name;
    }
    EXPECT_FALSE(m_key.OpenRegistryKey(Hive::User, "A\\Flat"));
    EXPECT_TRUE(m_key.OpenRegistryKey(Hive::User, "A\\Deep"));
}

}  // namespace
