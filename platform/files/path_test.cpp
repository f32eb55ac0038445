/*
 * Checks against real folders on disk that stored paths lead to native ones and back. The tests
 * that use the fixture have a root of their own, in which "drive_c" stands for C: and "drives"
 * holds what MapDrive links. Some compare tables of paths, others change a folder between two
 * lookups to catch answers that are out of date, and two limit the processor time in large
 * folders. The tests for plugged-in disks and for closed folders depend on mounts and on a change
 * of account.
 */
#include "platform/files/path.h"

#include <ctime>
#include <fstream>

#include <gtest/gtest.h>
#include <sys/fsuid.h>
#include <sys/mount.h>

#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/testing/test_root.h"
#include "platform/testing/with_mounts.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

class Path : public testing::Test {
protected:
    // Must stay before m_c, which asks it for the folder while it is initialized.
    TestRoot m_root;
    fs::path m_c = m_root.Folder() / "drive_c";
};

TEST_F(Path, LeadsToWhatIsThereWhateverTheLetterCase) {
    // The disk has this letter in UTF-8, whereas the stored paths below have it as the single byte
    // \xEF, or \xCF as a capital. The first two cases thus cover the conversion and letter case
    // beyond ASCII.
    fs::create_directories(m_c / "Orvid/Na\u00EFve.Lib");
    std::ofstream(m_c / "Orvid/Na\u00EFve.Lib/Intro.SQX");

    struct {
        const char* path;
        const char* native;  // below drive_c; null: leads nowhere
    } cases[] = {
        {"C:\\Orvid\\Na\xEFve.Lib\\Intro.SQX", "Orvid/Na\u00EFve.Lib/Intro.SQX"},
        {"c:\\ORVID\\NA\xCFVE.LIB\\INTRO.sqx", "Orvid/Na\u00EFve.Lib/Intro.SQX"},
        {"C:\\orvid\\\\NewName.SQX", "Orvid/NewName.SQX"},
        {"C:\\Orvid\\..\\ORVID\\.\\Missing\\..\\x", "Orvid/x"},
        {"C:\\..\\..\\orvid\\..\\..\\..", ""},  // never above the drive
        {"C:\\Missing\\x", nullptr},
        {"C:\\Orvid\\Na\xEFve.Lib\\Intro.SQX\\x", nullptr},  // below a file
        {"C:\\Orvid/x", nullptr},
        {"C:\\../x", nullptr},
        {"D:\\x", nullptr},
        {"\\\\north\\data\\x", nullptr},
        {"\\\\..\\..\\x", nullptr},
        {"\\\\.\\Mavec_0", nullptr},
        {"COM2", nullptr},
        {"Intro.SQX", nullptr},
        {"", nullptr},
    };
    for (auto& c : cases) {
        auto native = NativePath(c.path);
        // Stops the test on a mismatch, since a null `native` could not be joined to a path below.
        ASSERT_EQ(native.has_value(), c.native != nullptr) << c.path;
        if (native) {
            // The added "" gives both sides a slash at the end; otherwise the case with an empty
            // `native` would differ from the drive's folder by that slash alone.
            EXPECT_EQ(*native / "", m_c / c.native / "") << c.path;
        }
    }
    using namespace std::string_view_literals;
    // The suffix keeps the length. As a plain C string the path would end at "C:\Orvid", which
    // exists, and the lookup would succeed.
    EXPECT_FALSE(NativePath("C:\\Orvid\0\\x"sv));
}

TEST_F(Path, DrivesAndSharesLeadToTheirFolders) {
    fs::path disk = m_root.Folder() / "disk";
    fs::create_directories(disk / "Data");
    EXPECT_TRUE(MapDrive("d:", disk));
    EXPECT_TRUE(MapDrive("\\\\North\\Data$", disk / "Data"));
    // The fixed drives, and texts that are not exactly one letter or one share.
    for (const char* wrong : {"", "C:", "z:", "D:\\", "D", "\\\\north", "\\\\..\\..", "\\\\north\\data\\x"})
        EXPECT_FALSE(MapDrive(wrong, disk)) << wrong;

    struct {
        const char* path;
        fs::path native;
    } cases[] = {
        {"C:\\", m_c},
        {"C:\\x", m_c / "x"},
        {"D:\\x", disk / "x"},
        {"\\\\NORTH\\DATA$\\x", disk / "Data/x"},
        {"\\\\NORTH\\DATA$\\", disk / "Data"},
        {"Z:\\usr\\bin", "/usr/bin"},
    };
    // The table is read both ways, so its paths are spelled as StoredPath gives them, with shares
    // in capitals. "disk/Data" lies below D: too, but the share's folder is deeper and has to win.
    for (auto& c : cases) {
        EXPECT_EQ(NativePath(c.path), c.native);
        EXPECT_EQ(StoredPath(c.native), c.path);
    }
    // Stands apart from the table because the way back would give the spelling on disk.
    EXPECT_EQ(NativePath("z:\\USR\\Bin"), "/usr/bin");
    EXPECT_EQ(StoredPath(m_c / "\u0416"), std::nullopt);  // not in the code page: no path leads back
    EXPECT_EQ(StoredPath(""), std::nullopt);

    // A letter that is mapped already takes the new folder.
    ASSERT_TRUE(MapDrive("D:", disk / "Data"));
    EXPECT_EQ(NativePath("D:\\x"), disk / "Data/x");
}

TEST_F(Path, LeadToWhatIsPluggedIn) {
    TestWithMounts([this] {
        const fs::path media = m_root.Folder() / "media", stick = media / "Old films";
        // The order matters: a mount hides what its folder held before, so the stick's folder is
        // made after the small disk is there. A tmpfs ignores its source, and "/dev/stick" is
        // given because RemovableDrives passes over sources outside "/dev/".
        const bool isMounted = fs::create_directory(media) && MountSmallDisk(media, 1) && fs::create_directory(stick) &&
                               mount("/dev/stick", stick.c_str(), "tmpfs", 0, nullptr) == 0;
        if (!isMounted) return kNoSmallDisk;
        // A: and B: lead nowhere yet, so the stick is the one entry, by its path below Z:.
        EXPECT_EQ(RemovableDrives(), std::vector{*StoredPath(stick)});
        MapDrive("A:", stick);
        // The same stick must not appear a second time by its path.
        EXPECT_EQ(RemovableDrives(), std::vector<std::string>{"A:"});
        // Becomes 1 after a failed expectation and 0 otherwise.
        return int{testing::Test::HasFailure()};
    });
}

TEST_F(Path, AreFoundBesideDrivesThatThePersonMayNotRead) {
    const fs::path drives = m_root.Folder() / "drives", others = drives / "NORTH";
    fs::create_directories(others);
    // The other account has to get as far as "drives", so that "NORTH" is the one folder closed to
    // it.
    for (const fs::path& folder : {m_root.Folder(), drives}) fs::permissions(folder, fs::perms(0755));
    fs::permissions(others, fs::perms::none);
    // Changes the account for file access alone and returns the former one, which is put back
    // below before the rights are.
    const int self = setfsuid(65534);  // the administrator may read everything
    EXPECT_EQ(StoredPath("/usr/bin"), "Z:\\usr\\bin");
    setfsuid(self);
    fs::permissions(others, fs::perms::owner_all);
}

TEST_F(Path, NamesInOtherLettersAreFoundQuicklyInALargeFolder) {
    constexpr int kFiles = 5000;
    fs::create_directories(m_c / "Big");
    for (int i = 0; i < kFiles; ++i) std::ofstream(m_c / "Big" / Format("Frame%d.sqx", i));

    auto timeFor = [](const char* format) {
        const std::clock_t start = std::clock();  // of this process, however busy the computer is
        for (int i = 0; i < kFiles; ++i) {
            File file;
            // `file` is closed at the end of each turn, so no more than one is open at a time.
            EXPECT_EQ(file.Open(Format(format, i), Access::Read, Share::Read), 0u);
        }
        return std::clock() - start;
    };
    // This spelling is found by the single look at the whole path and serves as the measure, which
    // makes the limit independent of the computer's speed.
    auto asSpelled = timeFor("C:\\Big\\Frame%d.sqx");
    auto inCapitals = timeFor("C:\\BIG\\FRAME%d.SQX");
    EXPECT_LT(inCapitals, asSpelled * 10);  // about 2; looking through the folder each time makes it hundreds
}

TEST_F(Path, FindsANameThatCameAfterTheFolderWasSearched) {
    fs::create_directories(m_c / "Lib");
    std::ofstream(m_c / "Lib/One");
    // This lookup has to search the folder. Neither the file added next nor the changed spelling
    // of "One" may then be answered from what it saw.
    EXPECT_EQ(NativePath("C:\\LIB\\ONE"), m_c / "Lib/One");
    std::ofstream(m_c / "Lib/Two");
    fs::rename(m_c / "Lib/One", m_c / "Lib/one");
    EXPECT_EQ(NativePath("C:\\LIB\\TWO"), m_c / "Lib/Two");
    EXPECT_EQ(NativePath("C:\\LIB\\ONE"), m_c / "Lib/one");
}

TEST(PathPieces, AreCutAtSeparators) {
    struct {
        const char *path, *folder, *name, *extension;
    } cases[] = {
        {"C:\\Orvid\\Intro.SQX", "C:\\Orvid", "Intro.SQX", ".SQX"},
        {"C:\\Intro", "C:\\", "Intro", ""},
        {"C:Intro.a.b", "C:", "Intro.a.b", ".b"},
        {"\\\\north\\data\\x.Lib\\y", "\\\\north\\data\\x.Lib", "y", ""},
        {"Intro.SQX", "", "Intro.SQX", ".SQX"},
        {"C:\\Orvid\\", "C:\\Orvid", "", ""},
        {"", "", "", ""},
    };
    for (auto& c : cases) {
        EXPECT_EQ(FolderOf(c.path), c.folder) << c.path;
        EXPECT_EQ(FileName(c.path), c.name) << c.path;
        EXPECT_EQ(ExtensionOf(c.path), c.extension) << c.path;
    }
    EXPECT_EQ(Join("C:\\", "x"), "C:\\x");
    EXPECT_EQ(Join("C:\\a", "\\x"), "C:\\a\\x");
    // "..x" merely begins like the way up, and "\xE4" lies above the ASCII range; both are
    // ordinary names.
    for (const char* name : {"Intro.SQX", "a b", "..x", "\xE4"}) EXPECT_TRUE(IsPlainFileName(name)) << name;
    for (const char* name : {"", ".", "..", "a\\b", "a/b", "C:x", "a*", "a\nb"})
        EXPECT_FALSE(IsPlainFileName(name)) << name;
}

// Whoever else works there: nothing may be remembered of how it was a moment ago.
TEST_F(Path, FindsNamesInFoldersWithThousandsOfThem) {
    const fs::path big = m_c / "Big", former = m_c / "Former";
    // A name that isn't there comes back as it was asked for. "NEWS7" for "NEWS7" therefore means
    // not found, and "News7" means found.
    const auto find = [](const char* name) { return NativePath(std::string("C:\\Big\\") + name)->filename().string(); };
    fs::create_directories(big);
    for (int i = 0; i < 3'000; ++i) std::ofstream(big / ("Intro" + std::to_string(i)));
    const std::clock_t start = std::clock();
    // Every name is looked up before it exists and then created, so the folder has changed before
    // each next lookup. Reading its thousands of names anew each time would exceed the limit
    // below.
    for (int i = 0; i < 1'000; ++i) {
        const std::string name = "News" + std::to_string(i);
        ASSERT_EQ(find(name.c_str()), name);
        std::ofstream(big / name) << name;
    }
    EXPECT_LT(std::clock() - start, CLOCKS_PER_SEC / 2);

    EXPECT_EQ(find("NEWS7"), "News7");
    fs::rename(big / "News7", big / "nEWS8000");
    EXPECT_EQ(find("NEWS7"), "NEWS7");
    EXPECT_EQ(find("NEWS8000"), "nEWS8000");
    fs::remove(big / "nEWS8000");
    EXPECT_EQ(find("NEWS8000"), "NEWS8000");
    // Another folder now has the same path, so an answer remembered by path alone would be wrong,
    // here and again when the former one returns.
    fs::rename(big, former);
    fs::create_directory(big);
    std::ofstream(big / "New");
    EXPECT_EQ(find("NEWS8"), "NEWS8");
    EXPECT_EQ(find("NEW"), "New");
    fs::remove_all(big);
    fs::rename(former, big);
    EXPECT_EQ(find("NEWS8"), "News8");
}

}  // namespace
}  // namespace platform
