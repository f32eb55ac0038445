/*
 * Checks the settings store from outside, through its public calls and through the files it leaves
 * on disk. The fixture holds a TestRoot, and the tests look below its folder for the machine hive
 * in settings/settings.db and for the user hive in users/<uid>/settings/settings.db. Tests of
 * damage first build a good store, then change its files directly; ForgetRootFolder beforehand or
 * afterwards makes the next call open the store anew. KeepSettings, CheckSettings and
 * TakeBackSettings follow in the order of a recovery: keep a copy while all is well, find the
 * damage, put the copy in its place. Where several programs share a store, OtherProcess runs the
 * second one.
 */
#include "platform/store/settings.h"

#include <fstream>
#include <list>

#include <gmock/gmock.h>
#include <unistd.h>

#include "platform/base/root.h"
#include "platform/store/settings_copy.h"
#include "platform/store/settings_watch.h"
#include "platform/testing/other_process.h"
#include "platform/testing/plain_sqlite.h"
#include "platform/testing/test_root.h"
#include "platform/time/clock.h"

namespace platform {
namespace {

using testing::ElementsAre;

// Keeps the order in which Values() lists them, so that ElementsAre also tests the order.
std::vector<std::string> ValueNames(const SettingsKey& key) {
    std::vector<std::string> names;
    for (const Setting& setting : key.Values()) names.push_back(setting.name);
    return names;
}

class Settings : public testing::Test {
protected:
    // Opens the key when it is already there, which the tests use to get fresh handles. The result
    // is taken without a look, so this is for paths that must succeed; expected failures call
    // SettingsKey::Create themselves.
    SettingsKey Make(std::string_view path, Hive hive = Hive::User) { return *SettingsKey::Create(hive, path); }

    // GoogleTest builds a new fixture object for each test, so each one gets a TestRoot of its
    // own.
    TestRoot m_root;
};

TEST_F(Settings, EveryKindOfValueComesBackAsItWasStored) {
    // With all 256 values, the zero and those above 0x7F included, a store that stops at a zero or
    // converts the bytes as text would be found out.
    std::string allBytes;
    for (int i = 0; i < 256; ++i) allBytes += static_cast<char>(i);
    // The lengths keep the last zero, which a plain literal would lose: "the key's own" has 13
    // characters and is stored as 14 bytes. The order counts too, since the listing is compared
    // with this array index by index.
    const Setting settings[] = {
        {"", SettingType::Text, std::string("the key's own\0", 14)},
        {"Caf\xE9 / \x80", SettingType::Text, std::string("21\xB0 \x9F\0", 6)},
        {"No byte", SettingType::Text, ""},
        {"No zero", SettingType::Text, "open"},
        {"Two zeros", SettingType::Text, std::string("a\0b\0", 4)},
        {"Expand", SettingType::ExpandText, std::string("%TEMP%\0", 7)},
        {"Record", SettingType::Binary, allBytes},
        {"Empty record", SettingType::Binary, ""},
        {"Number", SettingType::Number, "\xFE\xFF\xFF\xFF"},
        {"Short number", SettingType::Number, "\x01"},
        {"List", SettingType::MultiText, std::string("a\0b\0\0", 5)},
        {"Other type", static_cast<SettingType>(11), "12345678"},
    };
    SettingsKey key = Make("Types");
    for (const Setting& s : settings) EXPECT_EQ(key.Set(s.name, s.type, s.data), 0u);

    std::vector<Setting> listed = key.Values();
    ASSERT_EQ(listed.size(), std::size(settings));
    for (size_t i = 0; i < listed.size(); ++i) {
        auto got = key.Get(settings[i].name);
        ASSERT_TRUE(got) << settings[i].name;
        // Single reading and listing must agree in name, type and bytes.
        for (const Setting& s : {*got, listed[i]}) {
            EXPECT_EQ(s.name, settings[i].name);
            EXPECT_EQ(s.type, settings[i].type) << s.name;
            EXPECT_EQ(s.data, settings[i].data) << s.name;
        }
    }
    // The bytes FE FF FF FF have the lowest one first, which makes 0xFFFFFFFE; the number is
    // unsigned.
    EXPECT_EQ(key.GetNumber("Number"), 0xFFFFFFFEu);
    EXPECT_EQ(key.GetText(""), "the key's own");
    // The typed readers convert nothing. One byte is no number, text without any byte is no text,
    // and text to be expanded is not handed out as plain text.
    for (const char* name : {"Short number", "Record", "No byte", "Expand", "Missing"}) {
        EXPECT_FALSE(key.GetNumber(name)) << name;
        EXPECT_FALSE(key.GetText(name)) << name;
    }
}

TEST_F(Settings, NamesFoldAndKeepTheirFirstSpelling) {
    // The last "\" adds no key, and "/" is an ordinary character of a name.
    SettingsKey key = Make("Signs\\\xC9toile / North\\");
    EXPECT_EQ(key.SetNumber("H\xF6he", 1), 0u);
    // F6 and D6 are the small and capital form of one letter, so this overwrites the value instead
    // of adding a second one.
    EXPECT_EQ(key.SetNumber("H\xD6HE", 2), 0u);
    // The doubled "\" holds an empty name, which is left out.
    EXPECT_EQ(ReadNumber(Hive::User, "SIGNS\\\\\xE9TOILE / north", "h\xF6he"), 2u);
    EXPECT_THAT(ValueNames(key), ElementsAre("H\xF6he"));

    bool existed = false;
    Make("signs\\\xC9toile / North");
    ASSERT_TRUE(SettingsKey::Create(Hive::User, "signs\\\xE9TOILE / NORTH", &existed));
    EXPECT_TRUE(existed);
    // Two calls have spelled the key otherwise since, yet the spelling that made it stays.
    EXPECT_THAT(Make("signs").SubKeys(), ElementsAre("\xC9toile / North"));
}

TEST_F(Settings, SubKeysAreSortedAndValuesStandInTheOrderOfTheirFirstWriting) {
    // "Z\below" makes Z on the way, so Z is listed although nobody asked for it alone.
    for (const char* name : {"b2", "\xE9t\xE9", "B10", "a", "Z\\below", "\xC8re"}) Make(std::string("Order\\") + name);
    SettingsKey key = Make("Order");
    // Case doesn't count, and digits compare one by one: "B10" stands before "b2" because 1 is
    // less than 2.
    EXPECT_THAT(key.SubKeys(), ElementsAre("a", "B10", "b2", "Z", "\xC8re", "\xE9t\xE9"));

    for (const char* name : {"Font00002", "Font00001", "X", "Font00003"}) key.SetNumber(name, 1);
    // Overwriting keeps the place, even in another spelling. Deleting gives it up: Font00001 was
    // second and comes back as the last.
    key.SetText("FONT00002", "again");
    key.DeleteValue("Font00001");
    key.SetNumber("Font00001", 2);
    EXPECT_THAT(ValueNames(key), ElementsAre("Font00002", "X", "Font00003", "Font00001"));
}

TEST_F(Settings, KeysGoOnlyWithoutSubKeysOrAsAWhole) {
    Make("Signs\\North\\Window1").SetNumber("Rows", 16);
    Make("Signs\\North 2").SetNumber("Rows", 7);  // sorts between the key and what is below it
    // Both handles are taken before the deletion, so that the calls on window below show what a
    // handle does once its key is gone.
    SettingsKey signs = Make("Signs"), window = Make("Signs\\North\\Window1");
    EXPECT_EQ(signs.DeleteSubKey("North"), kErrorAccessDenied);
    EXPECT_EQ(signs.DeleteSubKey("South"), kErrorFileNotFound);
    // An empty name means no subkey, and must not be taken for Signs itself.
    EXPECT_EQ(signs.DeleteSubKey(""), kErrorFileNotFound);

    EXPECT_EQ(Make("Signs\\North").DeleteTree(), 0u);
    EXPECT_THAT(signs.SubKeys(), ElementsAre("North 2"));
    EXPECT_EQ(ReadNumber(Hive::User, "Signs\\North 2", "Rows"), 7u);

    EXPECT_FALSE(window.GetNumber("Rows"));
    // Writing through the old handle fails instead of bringing the deleted key back.
    EXPECT_EQ(window.SetNumber("Rows", 1), kErrorFileNotFound);
    EXPECT_EQ(window.DeleteValue("Rows"), kErrorFileNotFound);
    EXPECT_FALSE(Make("Signs\\North\\Window1").GetNumber("Rows"));  // made again, it is empty

    EXPECT_EQ(signs.DeleteSubKey("north 2"), 0u);
    EXPECT_FALSE(SettingsKey::Open(Hive::User, "Signs\\North 2"));
    EXPECT_FALSE(SettingsKey::Open(Hive::Machine, "Signs"));
}

TEST_F(Settings, OtherProgramsOfSqliteFindTheStoreSound) {
    // E4 and C4 are one letter in two cases, so five writes leave four values. SQLite's own NOCASE
    // folds just the 26 ASCII letters and would keep both.
    for (const char* name : {"Sign_B", "SignA", "sign\xE4", "SIGN\xC4", "Sign 1"}) Make("Signs").SetNumber(name, 1);
    for (const char* name : {"Z", "a", "_", "\x80", "\xC4"}) Make(std::string("Signs\\") + name);
    EXPECT_THAT(ValueNames(Make("Signs")), ElementsAre("Sign_B", "SignA", "sign\xE4", "Sign 1"));
    // That "_" follows "Z" shows that letters are compared as capitals: "_" is 0x5F, between "Z"
    // at 0x5A and "a" at 0x61.
    EXPECT_THAT(Make("Signs").SubKeys(), ElementsAre("a", "Z", "_", "\x80", "\xC4"));
    const auto file = m_root.Folder() / "users" / std::to_string(geteuid()) / "settings" / "settings.db";
    // integrity_check also tests whether the entries of an index stand in order, so it notices an
    // order that the tables don't declare.
    EXPECT_EQ(AskPlainSqlite(file, "PRAGMA integrity_check"), "ok");
}

// Others may share the folders in which they lie.
TEST_F(Settings, AreNeverThoseBehindALink) {
    namespace fs = std::filesystem;
    const fs::path folder = m_root.Folder() / "settings", file = folder / "settings.db",
                   other = m_root.Folder() / "other";
    ASSERT_TRUE(SettingsKey::Create(Hive::Machine, "Signs"));
    // Otherwise the next call could go on with the file that is already open, and would not meet
    // the link.
    ForgetRootFolder();
    fs::rename(file, other);
    fs::create_symlink(other, file);
    EXPECT_NE(CheckSettings(Hive::Machine), 0u);
    // SQLite puts its log beside the file it opens. One beside the target would mean that the
    // database was opened through the link.
    EXPECT_FALSE(fs::exists(other.string() + "-wal"));
    fs::remove(file);
    fs::rename(other, file);
    fs::remove(folder / "changed");
    // The database is back in its place, so this link points to nothing. Creating a file through
    // it would make "other" appear, which the last check rules out.
    fs::create_symlink(other, folder / "changed");
    EXPECT_FALSE(SettingsKey::Create(Hive::Machine, "Signs\\Main"));
    EXPECT_FALSE(fs::exists(other));

    const fs::path own = m_root.Folder() / "users" / std::to_string(geteuid());
    fs::create_directories(own);
    // Needs the rights of root, hence the skip. The folder then belongs to another user, and the
    // store must not be made in it.
    if (chown(own.c_str(), 12'345, 12'345)) GTEST_SKIP() << "only the administrator can give folders away";
    EXPECT_FALSE(SettingsKey::Create(Hive::User, "Own"));
}

TEST_F(Settings, RunNothingThatOthersHavePutThere) {
    SettingsKey signs = Make("Signs", Hive::Machine);
    const auto file = m_root.Folder() / "settings" / "settings.db";
    // If the trigger ran, RAISE(FAIL) would turn the update of state into an error, and the write
    // below could not return 0.
    EXPECT_EQ(AskPlainSqlite(file, "CREATE TRIGGER theirs BEFORE UPDATE ON state BEGIN SELECT RAISE(FAIL, 'no'); END"),
              "");
    EXPECT_EQ(signs.SetNumber("Value", 1), 0u);
}

TEST_F(Settings, AStoreOfAnOlderVersionIsTakenOver) {
    const auto folder = m_root.Folder() / "settings";
    std::filesystem::create_directory(folder);
    // The last SELECT gives "made" as proof that the script ran to its end. The data covers what
    // has to be converted: keys spelled in two ways, text in UTF-8, a number kept as an integer
    // and bytes kept as a blob.
    EXPECT_EQ(
        AskPlainSqlite(folder / "settings.db",
                       "PRAGMA journal_mode = WAL;"
                       "CREATE TABLE keys (parent TEXT NOT NULL COLLATE NOCASE, name TEXT NOT NULL COLLATE NOCASE, "
                       "changed INTEGER NOT NULL, PRIMARY KEY (parent, name)) WITHOUT ROWID;"
                       "CREATE TABLE items (key TEXT NOT NULL COLLATE NOCASE, name TEXT NOT NULL COLLATE NOCASE, "
                       "place INTEGER NOT NULL, type INTEGER NOT NULL, data NOT NULL, PRIMARY KEY (key, name)) "
                       "WITHOUT ROWID;"
                       "CREATE TABLE state (stamp INTEGER NOT NULL);"
                       "INSERT INTO keys VALUES ('', '', 1), ('', 'Signs', 2), ('\\Signs', 'North', 3);"
                       "INSERT INTO items VALUES ('\\signs\\north', 'Rows', 2, 4, 16), ('\\Signs\\North', 'Device', 1, "
                       "1, 'Caf\xC3\xA9'), ('\\Signs\\North', 'Faces', 3, 3, x'00FF');"
                       "INSERT INTO state VALUES (7); SELECT 'made';"),
        "made");
    // Opening is enough to take the store over; nothing has to be written first.
    const SettingsKey north = *SettingsKey::Open(Hive::Machine, "SIGNS\\NORTH");
    // The order comes from the column place, 1, 2 and 3, and neither from the order of insertion
    // nor from the names, which would put Faces before Rows.
    EXPECT_THAT(ValueNames(north), ElementsAre("Device", "Rows", "Faces"));
    // The two bytes C3 A9 of UTF-8 become the single byte E9.
    EXPECT_EQ(north.GetText("Device"), "Caf\xE9");
    EXPECT_EQ(north.GetNumber("ROWS"), 16u);
    EXPECT_EQ(north.Get("Faces")->data, std::string("\0\xFF", 2));
    EXPECT_THAT(SettingsKey::Open(Hive::Machine, "signs")->SubKeys(), ElementsAre("North"));
    // The stamp goes on from the old one, as a start from the beginning could repeat stamps that
    // were already seen.
    EXPECT_EQ(SettingsStamp(Hive::Machine), 7u);
    EXPECT_EQ(AskPlainSqlite(folder / "settings.db", "PRAGMA integrity_check"), "ok");
}

TEST_F(Settings, ADamagedStoreIsNoEmptyOneAndStaysAsItIs) {
    Make("Kept", Hive::Machine).SetNumber("Value", 1);
    auto file = m_root.Folder() / "settings" / "settings.db";
    // An empty or absent file could pass for a store that was never made. These cases check that
    // it is reported as damaged instead. The harms add up, as nothing is repaired between them.
    const struct {
        const char* damage;
        std::function<void()> harm;
    } cases[] = {
        {"overwritten", [&] { std::ofstream(file) << "something else, long enough to be taken for a whole page"; }},
        {"cut to nothing", [&] { std::filesystem::resize_file(file, 0); }},
        {"gone", [&] { std::filesystem::remove(file); }},
    };
    for (auto& c : cases) {
        ForgetRootFolder();  // as a process that starts later
        c.harm();
        // An absent file counts as 0 bytes here and below, so a store made anew in its place would
        // show as growth.
        auto size = std::filesystem::exists(file) ? std::filesystem::file_size(file) : 0;
        EXPECT_EQ(CheckSettings(Hive::Machine), kErrorInvalidData) << c.damage;
        EXPECT_FALSE(SettingsKey::Open(Hive::Machine, "Kept")) << c.damage;
        EXPECT_FALSE(SettingsKey::Create(Hive::Machine, "Kept")) << c.damage;
        // The path of the hive itself can still be opened; the damage shows when something is
        // written through it.
        EXPECT_EQ(SettingsKey::Open(Hive::Machine, "")->SetNumber("Value", 2), kErrorInvalidData) << c.damage;
        EXPECT_EQ(std::filesystem::exists(file) ? std::filesystem::file_size(file) : 0, size) << c.damage;
    }
    // The user's hive is a file of its own and is not touched by this.
    EXPECT_EQ(CheckSettings(Hive::User), 0u);
}

TEST_F(Settings, AreNotWrittenWhereTheirTableOfKeysIsDamaged) {
    Make("Signs", Hive::Machine);
    // Brings the contents from the log into the main file, so that there are pages to harm.
    WriteBackSettings();
    const auto file = m_root.Folder() / "settings/settings.db";
    // Starts behind page 0, the first 4096 bytes. A file of 16384 bytes would have pages 1 to 3
    // overwritten, one more in each round, while the earlier ones stay damaged.
    for (size_t page = 1; page < std::filesystem::file_size(file) / 4096; ++page) {
        ForgetRootFolder();
        // Opened for reading and writing, because writing alone would empty the file first.
        std::fstream(file, std::ios::in | std::ios::out).seekp(page * 4096) << std::string(4096, '\x55');
        EXPECT_FALSE(SettingsKey::Create(Hive::Machine, "Signs\\Main\\Window1")) << page;
    }
}

TEST_F(Settings, ACopyTakesThePlaceOfADamagedStore) {
    namespace fs = std::filesystem;
    const fs::path folder = m_root.Folder() / "settings", file = folder / "settings.db";
    Make("Kept", Hive::Machine).SetNumber("Value", 1);
    fs::resize_file(file, 100);
    EXPECT_FALSE(TakeBackSettings()) << "there is none";
    EXPECT_EQ(CheckSettings(Hive::Machine), kErrorInvalidData);

    // With the whole folder gone the store may start anew, unlike in the test above, where the
    // database alone was missing.
    fs::remove_all(folder);
    ForgetRootFolder();
    Make("Kept", Hive::Machine).SetNumber("Value", 2);
    KeepSettings();
    OtherProcess reader([]() -> int {  // which has an index of a log that is gone
        ForgetRootFolder();
        if (!ReadNumber(Hive::Machine, "Kept", "Value")) return 1;
        OtherProcess::Rest();
    });
    // Written after the copy was made, so the store is now ahead of it.
    Make("Kept", Hive::Machine).SetNumber("More", 2);
    const std::function<void()> harms[] = {[&] { fs::resize_file(folder / "settings.db-wal", 0); },
                                           [&] { fs::resize_file(file, 0); }, [&] { fs::remove(file); }};
    for (const auto& harm : harms) {
        harm();
        // Must not replace the good copy by the damaged store; if it did, Value could not be 2
        // again below.
        KeepSettings();
        EXPECT_EQ(CheckSettings(Hive::Machine), kErrorInvalidData);
        EXPECT_TRUE(TakeBackSettings());
        EXPECT_EQ(CheckSettings(Hive::Machine), 0u);
        EXPECT_EQ(ReadNumber(Hive::Machine, "Kept", "Value"), 2u);
        // The store that came back takes writes, and is ahead of the copy again when the next harm
        // comes.
        EXPECT_EQ(Make("Kept", Hive::Machine).SetNumber("More", 3), 0u);
    }
    EXPECT_TRUE(fs::exists(m_root.Folder() / "settings.damaged"));
}

// What they store after that must not go into the damaged one.
TEST_F(Settings, ThoseThatRunGoOnWithTheCopy) {
    Make("Kept", Hive::Machine).SetNumber("Value", 1);
    KeepSettings();
    // The store now has 2 and the copy 1, so the number read later tells which of them is in use.
    Make("Kept", Hive::Machine).SetNumber("Value", 2);
    SettingsWatch watch(Hive::Machine, "Kept", true);
    OtherProcess service([&] {
        ForgetRootFolder();
        std::filesystem::resize_file(m_root.Folder() / "settings/settings.db", 0);
        return TakeBackSettings() && ReadNumber(Hive::Machine, "Kept", "Value") == 1u ? 0 : 1;
    });
    ASSERT_EQ(service.Result(), 0);
    // This process hasn't called ForgetRootFolder, so it must notice by itself that its open file
    // was replaced.
    EXPECT_EQ(ReadNumber(Hive::Machine, "Kept", "Value"), 1u);
    // The replacement alone has to wake the watch, though nobody wrote to the key.
    EXPECT_TRUE(watch.Changed().Wait(5000));
    watch.Arm();
    EXPECT_EQ(Make("Kept", Hive::Machine).SetNumber("Value", 3), 0u);
    EXPECT_TRUE(watch.Changed().Wait(5000));
    // Opening anew shows that the 3 went into the file now in place, and not into the old one that
    // was still open.
    ForgetRootFolder();
    EXPECT_EQ(ReadNumber(Hive::Machine, "Kept", "Value"), 3u);
}

// As after a damaged sector in the log, behind which all is lost.
TEST_F(Settings, OlderOnesThanTheCopyAreDamaged) {
    namespace fs = std::filesystem;
    const fs::path file = m_root.Folder() / "settings/settings.db", former = m_root.Folder() / "former";
    Make("Signs", Hive::Machine);
    // Without this, part of the contents could still be in the log, and copying the main file
    // would miss it. The empty log confirms it.
    WriteBackSettings();
    EXPECT_EQ(fs::file_size(file.string() + "-wal"), 0u);
    fs::copy_file(file, former);
    Make("Signs\\Main", Hive::Machine);
    KeepSettings();
    ForgetRootFolder();
    fs::copy_file(former, file, fs::copy_options::overwrite_existing);
    // The store is readable but older than the copy, which has Signs\Main. Keeping it now would
    // lose that key for good.
    KeepSettings();
    EXPECT_EQ(CheckSettings(Hive::Machine), kErrorInvalidData);
    EXPECT_TRUE(TakeBackSettings());
    EXPECT_TRUE(SettingsKey::Open(Hive::Machine, "Signs\\Main"));

    // A damaged copy says nothing about them, and changes none.
    fs::copy_file(former, file, fs::copy_options::overwrite_existing);
    // Offset 5000 lies behind the first 4096 bytes, so the copy still begins as before and is
    // harmed further in.
    std::fstream(m_root.Folder() / "settings.kept", std::ios::in | std::ios::out).seekp(5000) << "damage";
    ForgetRootFolder();
    EXPECT_EQ(CheckSettings(Hive::Machine), 0u);
    fs::resize_file(file, 0);
    // A copy that cannot be used must not be put in place, even where the store is worse off; the
    // file keeps its 0 bytes.
    EXPECT_FALSE(TakeBackSettings());
    EXPECT_EQ(fs::file_size(file), 0u);
}

TEST_F(Settings, SeveralServicesTakeTheCopyAtOnce) {
    namespace fs = std::filesystem;
    Make("Kept", Hive::Machine);
    KeepSettings();
    fs::resize_file(m_root.Folder() / "settings/settings.db", 0);
    const std::string names[] = {"1", "2", "3", "4"};
    // A list needs no move of its elements as it grows, which a vector would.
    std::list<OtherProcess> services;
    for (const std::string& name : names)
        services.emplace_back([&] {
            ForgetRootFolder();
            // Each process looks for the damage before it waits for the file "go", and that file
            // comes after all four were started. This way they restore at about the same time.
            const bool isDamaged = CheckSettings(Hive::Machine) == kErrorInvalidData;
            OtherProcess::LetGoOn();
            while (!fs::exists(m_root.Folder() / "go")) Sleep(1);
            if (!isDamaged || !TakeBackSettings()) return 1;
            // The exit codes tell the failures apart: 1 when no damage was seen or no copy was
            // taken, 2 when the write failed.
            return SettingsKey::Open(Hive::Machine, "Kept")->SetNumber(name, 1) ? 2 : 0;
        });
    std::ofstream(m_root.Folder() / "go");
    for (OtherProcess& service : services) EXPECT_EQ(service.Result(), 0);
    ForgetRootFolder();
    // All four values must be there: a process that restores later must not wipe out what another
    // has written since. Who comes first is open, hence no order.
    EXPECT_THAT(ValueNames(Make("Kept", Hive::Machine)), testing::UnorderedElementsAreArray(names));
}

TEST_F(Settings, TheStampGrowsWithEveryChangeOfItsHive) {
    SettingsKey key = Make("Key");
    // The second change writes the number that is already there, and counts as a change all the
    // same.
    const std::function<void()> changes[] = {
        [&] { key.SetNumber("A", 1); }, [&] { key.SetNumber("A", 1); },   [&] { key.DeleteValue("A"); },
        [&] { Make("Key\\Sub"); },      [&] { key.DeleteSubKey("Sub"); }, [&] { key.DeleteTree(); },
    };
    for (auto& change : changes) {
        uint64_t before = SettingsStamp(Hive::User);
        change();
        // The difference of the pointers is the index of the change, for the message.
        EXPECT_GT(SettingsStamp(Hive::User), before) << &change - changes;
    }
    uint64_t before = SettingsStamp(Hive::User);
    Make("Elsewhere", Hive::Machine);
    // Each hive has a stamp of its own.
    EXPECT_EQ(SettingsStamp(Hive::User), before);
}

TEST_F(Settings, AProgramKeepsItsOwnBelowTheProduct) {
    ProgramSettings program("LxPrevu");
    EXPECT_EQ(program.GetText("Dialogs\\Find", "WindowPos", "none"), "none");
    // The fallback comes back as given, negative numbers included. The "/" does not divide the
    // path.
    EXPECT_EQ(program.GetNumber("Local/North", "Zoom", -9999), -9999);
    EXPECT_TRUE(program.SetText("Dialogs\\Find", "WindowPos", "1,2"));
    EXPECT_TRUE(program.SetNumber("Local/North", "Zoom", -3));
    EXPECT_EQ(program.GetText("Dialogs\\Find", "WindowPos", "none"), "1,2");
    // The sign survives, although SetNumber of a key takes numbers such as 0xFFFFFFFF.
    EXPECT_EQ(program.GetNumber("Local/North", "Zoom", 0), -3);
    // Reading by the full path pins the place in the hive, which other programs may rely on.
    EXPECT_EQ(ReadText(Hive::User, "Software\\Tavrion\\Orvid\\V5.0\\LxPrevu\\Dialogs\\Find", "WindowPos"), "1,2");
}

// Compared byte for byte with an export, so it also fixes the order: the values of a key first,
// then its subkeys. "Open" is text without a last zero, and is written as hex because quotes would
// add one.
constexpr char kExported[] =
    "REGEDIT4\r\n"
    "; The last line is \"; End\".\r\n"
    "\r\n"
    "[HKEY_CURRENT_USER\\App]\r\n"
    "@=\"own\"\r\n"
    "\"C:\\\\ \\\"x\\\"\"=\"one\\ntwo \xB0\"\r\n"
    "\"Count\"=dword:0000002a\r\n"
    "\"Record\"=hex:00,01,02,03,04,05,06,07,08,09,0a,0b,0c,0d,0e,0f,10,11,12,13,14,15,\\\r\n"
    "  16,17\r\n"
    "\"Open\"=hex(1):61\r\n"
    "\"None\"=hex(b):\r\n"
    "\r\n"
    "[HKEY_CURRENT_USER\\App\\Empty]\r\n"
    "\r\n"
    "[HKEY_CURRENT_USER\\App\\Sub]\r\n"
    "\"N\"=dword:ffffffff\r\n"
    "\r\n"
    "; End\r\n";

TEST_F(Settings, AnExportCanBeReadAndImported) {
    SettingsKey app = Make("App");
    app.SetText("", "own");
    app.SetText("C:\\ \"x\"", "one\ntwo \xB0");
    app.SetNumber("Count", 42);
    std::string record;
    // 24 bytes are enough to make the line break once.
    for (int i = 0; i < 24; ++i) record += static_cast<char>(i);
    app.Set("Record", SettingType::Binary, record);
    app.Set("Open", SettingType::Text, "a");
    app.Set("None", static_cast<SettingType>(11), "");
    Make("App\\Sub").SetNumber("N", 0xFFFFFFFF);
    // Made after Sub and exported before it, as subkeys are sorted.
    Make("App\\Empty");
    EXPECT_EQ(ExportSettings(Hive::User, "App"), kExported);
    // A missing key gives an empty text and not the missing result that stands for a damaged
    // store.
    EXPECT_EQ(ExportSettings(Hive::User, "Missing"), "");

    app.DeleteTree();
    // An import by path adds to what is there, so this value must outlive it. It is removed
    // afterwards to let the second export match exactly.
    Make("App").SetNumber("Stays", 1);
    EXPECT_EQ(ImportSettings(Hive::User, "App", kExported), 0u);
    EXPECT_EQ(Make("App").GetNumber("Stays"), 1u);
    Make("App").DeleteValue("Stays");
    EXPECT_EQ(ExportSettings(Hive::User, "App"), kExported);
}

TEST_F(Settings, AnImportIsAllOrNothingAndStaysWhereItMay) {
    using namespace std::string_literals;
    // Good on its own, so each case below fails because of what is added to it or cut from it.
    // substr(10) takes away the 8 letters of the header and its line end.
    const std::string start = "REGEDIT4\r\n\r\n[HKEY_CURRENT_USER\\App\\Sub]\r\n\"A\"=dword:00000001\r\n";
    const struct {
        std::string text;
        Error error;
    } cases[] = {
        {"", kErrorInvalidData},
        {"REGEDIT4\r\n", kErrorInvalidData},
        {start.substr(10), kErrorInvalidData},
        {start + "\"B\"=dword:000001", kErrorInvalidData},
        {start + "\"B\"=dword:0000000g", kErrorInvalidData},
        {start + "\"B\"=\"cut", kErrorInvalidData},
        {start + "\"B\"=\"cut\\", kErrorInvalidData},
        {start + "\"B\"=\"a\\q\"", kErrorInvalidData},
        {start + "\"B\"=hex:01,0", kErrorInvalidData},
        {start + "\"B\"=hex:01,", kErrorInvalidData},
        {start + "\"B\"=hex:01,\\\r\n", kErrorInvalidData},
        {start + "\"B\"=hex(:01", kErrorInvalidData},
        {start + "B", kErrorInvalidData},
        {start + "[HKEY_CURRENT_USER\\App", kErrorInvalidData},
        {"REGEDIT4\n\"A\"=dword:00000001", kErrorInvalidData},
        {start + "[HKEY_CURRENT_USER\\App2]", kErrorAccessDenied},
        {start + "[HKEY_CURRENT_USER]", kErrorAccessDenied},
        {start + "[HKEY_LOCAL_MACHINE\\App]", kErrorAccessDenied},
        {start + "[-HKEY_CURRENT_USER\\App]", kErrorAccessDenied},
    };
    for (auto& c : cases) {
        EXPECT_EQ(ImportSettings(Hive::User, "App\\", c.text), c.error) << c.text;
        // The start alone would make App\Sub, and App with it. That App is absent shows that
        // nothing was written before the fault was met.
        EXPECT_FALSE(SettingsKey::Open(Hive::User, "App")) << c.text;
    }
    // What a person's editor makes of it
    EXPECT_EQ(ImportSettings(Hive::User, "App", "REGEDIT4\n; saved\n[hkey_current_user\\APP]\n\"A\"=hex:01,\\\n 02"),
              0u);
    EXPECT_EQ(Make("App").Get("A")->data, "\x01\x02");

    // The byte order mark and then each character as two bytes, the low one first. This holds for
    // codes below 256, and the "s" keeps the literal's closing zero out of the loop.
    std::string later("\xFF\xFE");  // and what later editors export
    for (const char c :
         "Windows Registry Editor Version 5.00\r\n\r\n[HKEY_CURRENT_USER\\App]\r\n\"B\"=\"Z\xFCrich\"\r\n"s)
        later.append({c, '\0'});
    EXPECT_EQ(ImportSettings(Hive::User, "App", later), 0u);
    EXPECT_EQ(Make("App").GetText("B"), "Z\xFCrich");
}

}  // namespace
}  // namespace platform
