// What a link does that somebody else has put into a folder of all operators.
#include <filesystem>
#include <fstream>
#include <random>

#include <fcntl.h>
#include <grp.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/base/root.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/files/readers.h"
#include "platform/files/trash.h"
#include "platform/service/shared_root.h"
#include "platform/store/record_set.h"
#include "platform/testing/other_process.h"
#include "platform/testing/test_root.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

constexpr gid_t kOperators = 12'340, kStrangers = 12'341;
constexpr uid_t kServices = 12'342, kAnna = 12'343, kBert = 12'344, kAnybody = 12'345;  // operators, but for the first

class OthersLinks : public testing::Test {
protected:
    void SetUp() override {
        if (geteuid() != 0) GTEST_SKIP() << "only the administrator can become others";
        if (ShareRootFolder(kServices, kOperators) == EOPNOTSUPP) GTEST_SKIP() << "no lists of rights";
        fs::permissions(m_elsewhere.Folder(), fs::perms(0755));
    }

    static bool Become(uid_t user) {
        const gid_t group = kOperators;
        // The groups come first, since after setuid the process may no longer change them. User 0
        // stays as it is, with its own groups.
        return user == 0 || (setgroups(1, &group) == 0 && setgid(group) == 0 && setuid(user) == 0);
    }
    // What `act` gives to one of them.
    static int As(uid_t user, const std::function<int()>& act) {
        // A process cannot take back its setuid, so the act runs in one of its own. A failed
        // change gives -2, which the tests don't take for the 0 they expect.
        return OtherProcess([&] { return Become(user) ? act() : -2; }).Result();
    }

    // Members are made in this order, so the drive is asked for when both test roots exist.
    TestRoot m_elsewhere, m_root;
    const fs::path m_drive = RootFolder("drive_c");
};

// The values serve as bit numbers: reading and listing together are 1 << 0 | 1 << 3, which is 9.
enum Act { kRead, kWrite, kMake, kList };
constexpr Act kActs[] = {kRead, kWrite, kMake, kList};

// Whether the system lets this process do it, or something to the same effect.
bool Can(Act act, const fs::path& path) {
    // access() asks for the real user, which setuid has changed too when root called it.
    const auto can = [](const fs::path& item, int rights) { return access(item.c_str(), rights) == 0; };
    struct stat there, above;
    if (stat(path.c_str(), &there)) return false;
    if (act == kMake || act == kList) return S_ISDIR(there.st_mode) && can(path, (act == kMake ? W_OK : R_OK) | X_OK);
    // Who may write in the folder can put another file in place of this one, which comes to the
    // same as writing it. A sticky folder does not count: a file of 0640 that a user can just read
    // is writable for him in a folder of 0777, but not in one of 01777.
    const bool canReplace = stat(path.parent_path().c_str(), &above) == 0 && !(above.st_mode & S_ISVTX) &&
                            can(path.parent_path(), W_OK | X_OK);
    return S_ISREG(there.st_mode) && can(path, R_OK) && (act == kRead || can(path, W_OK) || canReplace);
}

bool Does(Act act, const std::string& path) {
    if (act == kList) return !Find(path + "\\here").empty();
    if (act != kMake) return !File().Open(path, act == kRead ? Access::Read : Access::ReadWrite, Share::ReadWrite);
    const std::string fresh = path + "\\fresh";
    // The folder goes away again, so that the next one who tries finds the name free.
    return !MakeFolder(fresh) && !rmdir(NativePath(fresh)->c_str());
}

// Walks the path name by name and looks at each link itself, not at its target. A link of root or
// of the user is followed in turn: from /a/l, the target ../b gives /a/../b, while an absolute /b
// replaces the folder before it. The recursion ends because the test makes links only to items
// that exist already, so they form no ring.
bool IsLed(const fs::path& path, uid_t user) {
    fs::path at = "/";
    for (const fs::path& name : path.relative_path()) {
        struct stat about;
        if (lstat((at /= name).c_str(), &about) || !S_ISLNK(about.st_mode)) continue;
        if ((about.st_uid != 0 && about.st_uid != user) || IsLed(at.parent_path() / fs::read_symlink(at), user))
            return true;
    }
    return false;
}

// A small world of folders, files and links of several people. Where a link of somebody else is on the way, a person
// can do what he and any other operator could do there, and else what he could. Services see what every operator sees.
TEST_F(OthersLinks, LeadNobodyFurtherThanEveryOperatorCouldGo) {
    std::mt19937 random(std::random_device{}());
    const auto oneOf = [&](const auto& all) { return *(std::begin(all) + random() % std::size(all)); };
    constexpr uid_t kOwners[] = {0, kAnna, kBert, kServices};
    constexpr gid_t kGroups[] = {kOperators, kStrangers};
    constexpr mode_t kFolderRights[] = {0700, 0750, 0755, 0770, 0775, 0777, 01777},
                     kRights[] = {0600, 0640, 0664, 0666};
    // New items go into one of the folders, links lead to one of all, and ways are the paths in
    // the drive that get tested.
    std::vector<fs::path> folders = {m_elsewhere.Folder()}, all = folders, ways;
    std::ofstream(folders[0] / "here");
    for (int i = 0; i < 40; ++i) {
        // The remainder chooses the kind: 0 a folder, 1 a file, 2 a link outside the root, 3 a
        // link in the drive. So item 6 is a link in one of the folders, and 7 one in the drive.
        const fs::path folder = oneOf(folders), item = (i % 4 == 3 ? m_drive : folder) / std::to_string(i);
        if (i % 4 == 0) {
            fs::create_directory(item);
            std::ofstream(item / "here");
            folders.push_back(item);
        } else if (i % 4 == 1) {
            std::ofstream(item) << i;
        } else {
            fs::create_symlink(random() % 2 ? oneOf(all) : oneOf(all).lexically_relative(item.parent_path()), item);
        }
        // lchown gives away the link itself, whose owner IsLed looks at. The rights below are set
        // for folders and files alone, since for a link they would go to its target.
        ASSERT_EQ(lchown(item.c_str(), oneOf(kOwners), oneOf(kGroups)), 0);
        if (i % 4 < 2) fs::permissions(item, fs::perms(i % 4 ? oneOf(kRights) : oneOf(kFolderRights)));
        all.push_back(item);
        if (i % 4 == 3) ways.push_back(item);
    }
    std::error_code nowhere;
    // The number of links is taken beforehand, because the list grows in the loop. What is found
    // keeps the link in its path, as in "7/here"; a link to a file adds nothing.
    for (size_t i = 0, links = ways.size(); i < links; ++i)
        for (const auto& entry : fs::directory_iterator(ways[i], nowhere)) ways.push_back(entry.path());

    for (const fs::path& way : ways) {
        const fs::path place = fs::canonical(way, nowhere);
        if (nowhere) continue;
        const auto others = [&] {
            int can = 0;
            for (Act act : kActs) can |= Can(act, place) << act;
            return can;
        };
        // This user owns nothing here, so his bits tell what an operator can do by the rights of
        // the group and of others alone.
        const int anybody = As(kAnybody, others);
        for (const uid_t user : {uid_t{0}, kBert, kServices}) {
            const auto compare = [&] {
                if (user == kServices) ReadOnlyFor(kOperators);
                int wrong = 0;
                for (Act act : kActs) {
                    // Can also counts replacing a file as writing, but Does opens the file itself,
                    // so that needs the right to write it.
                    const bool can = Can(act, way) && access(way.c_str(), act == kWrite ? W_OK : F_OK) == 0;
                    // Outside the root a service changes what it can see.
                    const Act needed = user == kServices && act == kWrite ? kRead : act;
                    const bool isFree = user == kServices ? act == kMake : !IsLed(way, user);
                    // With anybody at 9, which is reading and listing, Bert may read through a
                    // link of Anna (9 >> 0 & 1 is 1) but not write (9 >> 1 & 1 is 0).
                    const bool may = can && (isFree || (anybody >> needed & 1));
                    wrong |= (Does(act, *StoredPath(way)) != may) << act;
                }
                return wrong;
            };
            EXPECT_EQ(As(user, compare), 0) << user << " at " << way << ", which is " << place;
        }
    }
}

// An operator changes folder and link all the time, while a service or the administrator works in the folder.
TEST_F(OthersLinks, ChangedMeanwhileLeadNowhereElse) {
    const fs::path closed = m_elsewhere.Folder() / "closed", key = m_root.Folder() / "calls.key",
                   own = closed / "calls.key";
    fs::create_directory(closed);
    for (const fs::path& file : {key, own}) std::ofstream(file) << "secret";
    for (const fs::path& folder : {m_root.Folder(), closed}) {
        std::ofstream(folder / "empty");
        fs::permissions(folder / "empty", fs::perms(0600));
        // The service owns "empty" and has the right to write it, so the rights of the file would
        // not keep a database out to which a link had led.
        ASSERT_EQ(chown((folder / "empty").c_str(), kServices, kOperators), 0);
    }
    for (const fs::path& item : {closed, key, own}) fs::permissions(item, fs::perms(0700));
    for (const auto& [user, folder] : {std::pair(kServices, m_root.Folder()), {0, closed}}) {
        OtherProcess changes([&] {
            if (!Become(kAnna)) return 1;
            const fs::path shown = m_drive / "Lib", hidden = m_drive / "Other";
            fs::create_directory(shown);
            fs::create_symlink(folder, hidden);
            OtherProcess::LetGoOn();
            // The exchange is one step, so "Lib" is there at each moment, now as a folder and now
            // as a link. The loop ends when the process is killed.
            for (;;) renameat2(AT_FDCWD, shown.c_str(), AT_FDCWD, hidden.c_str(), RENAME_EXCHANGE);
        });
        const auto work = [&] {
            if (user == kServices) ReadOnlyFor(kOperators);
            setenv("XDG_DATA_HOME", (m_drive / "home").c_str(), 1);
            const std::string file = "C:\\Lib\\calls.key";
            int done = 0, refused = 0;  // both, as soon as the other process has had its turn
            // At least 100 rounds run, and up to 10,000 while nothing has been done yet or nothing
            // refused.
            for (int i = 0; i < 100 || (i < 10'000 && !(done && refused)); ++i) {
                ++(WriteWhole(file, "planted") ? refused : done);
                ++(Copy("C:\\Intro.SQX", file, true) ? refused : done);
                ++(Move(file, "C:\\taken") ? refused : done);
                ++(Delete(i % 2 ? "C:\\taken" : file) ? refused : done);
                if (const auto native = NativePath(file)) ++(KeepInTrash(*native, TrashOf::AnyDisk) ? refused : done);
                Database database;
                const Error unopened = database.Open("C:\\Lib\\empty", DbOpen::Create);
                // Creating a table makes the database write, which would show in the size of
                // "empty".
                ++(unopened || database.Run("CREATE TABLE Planted (Name)") ? refused : done);
            }
            return done && refused ? 0 : 1;
        };
        std::ofstream(m_drive / "Intro.SQX") << "planted";
        EXPECT_EQ(As(user, work), 0) << "it was not tried";
        // The exchange has to stop before the files are checked and both names removed.
        changes.Kill();
        // A file that was overwritten reads "planted" and one that was moved or deleted reads as
        // empty, so the comparison finds both.
        for (const fs::path& file : {key, own}) {
            std::string text;
            std::ifstream(file) >> text;
            EXPECT_EQ(text, "secret") << file << " by " << user;
            EXPECT_EQ(fs::file_size(file.parent_path() / "empty"), 0u) << file << " by " << user;
        }
        // remove_all takes away a link without following it. The names must be free for the next
        // pair, which makes them anew.
        for (const char* name : {"Lib", "Other"}) fs::remove_all(m_drive / name);
    }
}

}  // namespace
}  // namespace platform
