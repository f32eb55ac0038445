// A root that a group shares, as on a computer that operators work with one after another.
#include "platform/service/shared_root.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <utility>
#include <vector>

#include <gmock/gmock.h>
#include <grp.h>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/xattr.h>

#include "platform/base/root.h"
#include "platform/files/file.h"
#include "platform/files/native.h"
#include "platform/files/path.h"
#include "platform/files/readers.h"
#include "platform/link/call_server.h"
#include "platform/link/local_socket.h"
#include "platform/link/machines.h"
#include "platform/service/event_log.h"
#include "platform/service/opening_notes.h"
#include "platform/service/phone_book.h"
#include "platform/service/service_record.h"
#include "platform/store/settings.h"
#include "platform/testing/other_process.h"
#include "platform/testing/test_root.h"
#include "platform/testing/with_mounts.h"
#include "platform/time/named.h"

namespace platform {
namespace {

using testing::HasSubstr;

// Numbers alone are enough here, since chown and setgroups need no entry in the lists of accounts.
// Where no account has the number of a file's owner, getpwuid gives null, and MayBeShared lets the
// group have the file.
constexpr gid_t kOperators = 12'340, kStrangers = 12'341;
// Passed as `owner` to ShareRootFolder, so it owns the root and the folder of settings, and also
// the account that the tests start services with.
constexpr uid_t kServices = 12'342;

// The order counts: once setuid has given up root, the process can't change its groups any more.
// `user` is also its main group, and `group` a further one, so what it makes belongs to the
// operators only where the folder hands its group on. The umask would take the right to write from
// the group, unless the folder has a default list, which Linux then uses instead. There is no way
// back, so it is called in a process of its own.
bool BecomeUser(uid_t user, gid_t group) {
    umask(022);
    return setgroups(1, &group) == 0 && setgid(user) == 0 && setuid(user) == 0;
}

// What an operator's program does: 0 when all of it works.
int Operate(uid_t user) {
    // Each step has its own number, so that a failed expectation tells how far the program came.
    // The calls that give an error count as failed when it isn't 0, those that give an object or a
    // bool when it is empty or false.
    if (!BecomeUser(user, kOperators)) return 1;
    if (!RootRefusal().empty()) return 2;
    auto key = SettingsKey::Create(Hive::Machine, "Signs\\Main");
    if (!key || key->SetNumber("Rows", user)) return 3;
    if (!SettingsKey::Create(Hive::User, "Own")) return 4;
    // The result isn't looked at, since the second operator finds the folder of the first. Were it
    // missing, the next line would fail.
    MakeFolder("C:\\Data");
    // Writes over what another operator may have left under this name, which takes the group's
    // right to write the file or to replace it in its folder.
    if (WriteWhole("C:\\Data\\Intro.SQX", std::to_string(user))) return 5;
    NamedLock lock("LXSTDIO");
    if (!lock.LockFor(1000)) return 6;
    lock.unlock();
    if (!NamedEvent("event").IsShared()) return 7;
    if (!ServiceRun::Begin("LxSign")) return 8;
    return 0;
}

// Goes through a root from the first sharing on: what root had made before, the key, then
// operators one after another and at the same time, and at last somebody of another group.
TEST(SharedRoot, BelongsToItsGroup) {
    if (geteuid() != 0) GTEST_SKIP() << "only the administrator can become others";
    TestRoot root;
    // At first nobody but its owner can enter the root, so what the operators reach below they owe
    // to ShareRootFolder.
    chmod(root.Folder().c_str(), 0700);
    ASSERT_TRUE(SettingsKey::Create(Hive::Machine, "Signs"));
    ASSERT_EQ(WriteWhole("C:\\Data.txt", "by the administrator"), 0u);
    const std::filesystem::path key = root.Folder() / "calls.key";
    std::ofstream(key) << std::string(64, '5');
    // The key starts without any right for the group. ShareRootFolder sets it last, through Give
    // with 0640 and root as owner, after the walk over a new root may have given it to `owner`
    // like the rest.
    chmod(key.c_str(), 0600);
    // On a disk that keeps no such lists setxattr in GiveToGroup fails with EOPNOTSUPP, and
    // ShareRootFolder hands that number on. The test can't say anything there.
    if (const int why = ShareRootFolder(kServices, kOperators); why == EOPNOTSUPP) GTEST_SKIP() << "no lists of rights";

    for (const uid_t user : {kServices, 12'343u})
        EXPECT_EQ(OtherProcess([&] { return !BecomeUser(user, kOperators) || !ReadCallKey(); }).Result(), 0) << user;
    EXPECT_EQ(std::filesystem::status(key).permissions(), std::filesystem::perms(0640));

    // Runs as root and keeps the event open, so the operators below meet one that none of them has
    // made.
    OtherProcess holder([]() -> int {
        NamedEvent event("event");
        OtherProcess::Rest();
    });
    // The first comes back after the second, so each of them has to change what the other one
    // wrote, and not only what he made himself.
    for (uid_t user : {12'343, 12'344, 12'343})
        EXPECT_EQ(OtherProcess([&] { return Operate(user); }).Result(), 0) << user;

    // The listener has to live in a process that rests, since its socket would be closed with it.
    // It is opened after the change of user, so it belongs to 12'343.
    OtherProcess server([&] {
        LocalListener listener;
        if (!BecomeUser(12'343, kOperators) || listener.Open("calls", SOCK_STREAM)) return 1;
        OtherProcess::Rest();
    });
    // To connect to a socket in a folder, Linux asks for the right to write it, and this one is
    // another operator's.
    EXPECT_EQ(OtherProcess([&] {
                  OwnedFd socket;
                  return !BecomeUser(12'344, kOperators) || ConnectLocal("calls", socket);
              }).Result(),
              0);

    // Here success is the failure: a stranger must get a refusal, and neither open the settings
    // that exist nor make new ones. The root ends with 02750, which leaves others nothing.
    EXPECT_EQ(OtherProcess([&] {
                  if (!BecomeUser(12'345, kStrangers)) return 1;
                  if (RootRefusal().empty()) return 2;
                  if (SettingsKey::Open(Hive::Machine, "Signs")) return 3;
                  return SettingsKey::Create(Hive::Machine, "Strange") ? 4 : 0;
              }).Result(),
              0);
}

// Otherwise the next process took itself for the first one, and emptied what this one still reads.
TEST(SharedRoot, KeepsTheSettingsLockedThatAreOpen) {
    if (geteuid() != 0) GTEST_SKIP() << "only the administrator can become others";
    TestRoot root;
    // Leaves the settings open in this process, so ShareRootFolder works on files that are locked
    // at that time.
    ASSERT_TRUE(SettingsKey::Create(Hive::Machine, "Signs"));
    if (ShareRootFolder(kServices, kOperators) == EOPNOTSUPP) GTEST_SKIP() << "no lists of rights";
    for (const char* name : {"settings.db", "settings.db-shm"}) {
        // Only asks whether the whole file could be locked for writing, and takes no lock itself.
        // 1 means that somebody holds one.
        const auto isLocked = [&] {
            const OwnedFd file = OpenRootFile(root.Folder() / "settings" / name, O_RDWR);
            return LockBytes(*file, F_OFD_GETLK, F_WRLCK, kWholeFile) ? 1 : 0;
        };
        // Has to be asked from another process: `file` is closed at the end of the question, and
        // closing it here would set free the very locks that are looked for.
        EXPECT_EQ(OtherProcess(isLocked).Result(), 1) << name;
    }
}

// Most tools that restore files leave out the lists that give new ones to the group.
TEST(SharedRoot, IsSharedAgainAfterItWasRestored) {
    if (geteuid() != 0) GTEST_SKIP() << "only the administrator can become others";
    TestRoot root;
    if (ShareRootFolder(kServices, kOperators) == EOPNOTSUPP) GTEST_SKIP() << "no lists of rights";
    // The walk leaves out the folder it starts from, so the root keeps its list, and ShareWhatCame
    // doesn't take it for one that was replaced. The modes stay as they were: a folder with 02770
    // already counts as shared in GiveRightsToGroup, and gets its list back only because
    // HasRightsOfNew is asked too.
    for (const auto& entry : std::filesystem::recursive_directory_iterator(root.Folder()))
        removexattr(entry.path().c_str(), "system.posix_acl_default");
    const auto shares = [](uid_t user, const char* name) {
        return OtherProcess([=] { return !BecomeUser(user, kOperators) || SharedBlock().Open(name, 16); }).Result() ==
               0;
    };
    // Made while its folder has no list, so the umask of BecomeUser counts and can keep the group
    // from writing. ShareWhatCame has to repair this one itself, while `new` gets its rights from
    // the list that is back by then.
    EXPECT_TRUE(shares(12'343, "old"));
    EXPECT_EQ(ShareWhatCame(kServices, kOperators), 0);
    EXPECT_TRUE(shares(12'343, "new"));
    for (const char* const name : {"old", "new"}) EXPECT_TRUE(shares(12'344, name)) << name;
}

TEST(SharedRoot, IsGivenBackAfterSomebodyChangedAllRights) {
    if (geteuid() != 0) GTEST_SKIP() << "only the administrator can become others";
    namespace fs = std::filesystem;
    TestRoot root;
    ASSERT_TRUE(SettingsKey::Create(Hive::Machine, "Signs"));
    if (ShareRootFolder(kServices, kOperators) == EOPNOTSUPP) GTEST_SKIP() << "no lists of rights";
    // 0600 has to come first. MayBeShared keeps a file of root closed when others can't read it,
    // and before the first round there is nothing yet of what Operate makes on the drive. Later
    // rounds find such files, but with 0644 or more. Worked through for 0644: the owner's 0600,
    // the same for the group, gives 0660; a folder gets 02770 whatever it had.
    for (const mode_t rights : {0600, 0644, 0755, 0777}) {
        // ShareWhatCame sets the rights of `users` and touches nothing below it. If this folder
        // stayed, it would belong to root after the lines below, and its user couldn't enter it.
        fs::remove_all(root.Folder() / "users/12343");  // which is his alone
        std::vector<fs::path> all = {root.Folder()};
        for (const auto& entry : fs::recursive_directory_iterator(root.Folder())) all.push_back(entry.path());
        // The root is among them, and loses its group and its S_ISGID too. Its default list stays,
        // as chmod doesn't touch that, and by this list ShareWhatCame still knows the root as one
        // to repair.
        for (const fs::path& path : all) {
            ASSERT_EQ(lchown(path.c_str(), 0, 0), 0);
            ASSERT_EQ(chmod(path.c_str(), rights), 0);
        }
        EXPECT_EQ(ShareWhatCame(kServices, kOperators), 0);
        EXPECT_EQ(OtherProcess([] { return Operate(12'343); }).Result(), 0) << rights;
        EXPECT_EQ(fs::status(root.Folder()).permissions() & fs::perms::others_all, fs::perms::none) << rights;
    }
}

TEST(SharedRoot, HasServicesThatNobodyKeepsFromOthers) {
    if (geteuid() != 0) GTEST_SKIP() << "only the administrator can become others";
    TestRoot root;
    if (ShareRootFolder(kServices, kOperators) == EOPNOTSUPP) GTEST_SKIP() << "no lists of rights";
    const Interface control{"control", 0, g_serviceControl};
    OtherProcess service([&] {
        CallServer calls(control);
        // Answers without stopping anything, so the service is still there for whoever asks next.
        calls.Answer(RequestStop, [] { return true; });
        if (!BecomeUser(kServices, kOperators) || calls.Start()) return 1;
        OtherProcess::Rest();
    });
    OtherProcess greedy([&] {
        // One operator holds as many connections as he gets, and the vector keeps them open while
        // the process rests. Whether each succeeds isn't looked at, since the service may turn
        // some away. What counts is that another operator gets his answer below.
        std::vector<OwnedFd> all(600);
        if (!BecomeUser(12'343, kOperators)) return 1;
        for (OwnedFd& one : all) std::ignore = ConnectLocal(control.endpoint, one);
        OtherProcess::Rest();
    });
    EXPECT_EQ(OtherProcess([&] {
                  Binding binding;
                  binding.Bind(".", control);
                  // -1 stands for a failed change of user, so that it can't pass for the 0 that is
                  // expected from the call.
                  return BecomeUser(12'344, kOperators) ? static_cast<int>(RequestStop(binding)) : -1;
              }).Result(),
              0);
}

// What an operator's program can still do with the root itself.
int Tamper(const std::filesystem::path& root) {
    // Here a call that works against the root is the failure. Taking a name out of a folder, or
    // putting one in, needs the right to write the folder, and the root and `settings` have 02750:
    // the group may only look and enter.
    if (!BecomeUser(12'343, kOperators)) return 1;
    for (const auto& entry : std::filesystem::directory_iterator(root))
        if (!rename(entry.path().c_str(), (root / "drive_c/taken").c_str())) return 2;
    for (const auto& entry : std::filesystem::directory_iterator(root / "settings"))
        if (!unlink(entry.path().c_str())) return 2;
    if (!symlink("/etc", (root / "link").c_str())) return 3;
    // The other half of the rule: what the files say can be changed by the group, though it can't
    // delete them.
    if (SettingsKey::Open(Hive::Machine, "Signs")->SetNumber("Rows", 16)) return 6;
    // Since the root takes no new names, the phone book must be changed in place. The second entry
    // is shorter than the first, so nothing of `Speed` may be left behind, and `Arena`, which root
    // has written, must still be found.
    if (KeepPhoneEntry({"Stadium", {"Speed=3000"}}) || KeepPhoneEntry({"Stadium", {}})) return 4;
    if (!FindPhoneEntry("Arena") || FindPhoneEntry("Stadium")->Get("Speed") != "") return 5;
    // The log is over its limit now. A member can't rename it in the root, so its text has to get
    // into the file for the old log, which ShareRootFolder has made beforehand.
    ReportEvent("LxSign", EventType::Error, 0, {"The first line of a new log."});
    return 0;
}

TEST(SharedRoot, HoldsWhatItHolds) {
    if (geteuid() != 0) GTEST_SKIP() << "only the administrator can become others";
    namespace fs = std::filesystem;
    TestRoot root;
    // Five bytes that the operator's link leads to. The size tells later whether an event was
    // written through it.
    const fs::path outside = root.Folder() / "outside";
    std::ofstream(outside) << "whole";
    ASSERT_TRUE(SettingsKey::Create(Hive::Machine, "Signs"));
    ForgetRootFolder();  // others open the settings anew
    // As earlier versions left it, with a link of an operator.
    if (ShareRootFolder(kServices, kOperators) == EOPNOTSUPP) GTEST_SKIP() << "no lists of rights";
    // With 02770 the group may write in both folders, which lets the operator below put his link
    // there.
    for (const char* folder : {".", "settings"}) chmod((root.Folder() / folder).c_str(), 02770);
    fs::remove(root.Folder() / "events.log");
    ASSERT_EQ(OtherProcess([&] {
                  return !BecomeUser(12'343, kOperators) ||
                         symlink(outside.c_str(), (root.Folder() / "events.log").c_str());
              }).Result(),
              0);
    ReportEvent("LxSign", EventType::Error, 0, {"Lost."});
    // RemoveForeignLinks takes away links that root doesn't own, so this one goes, and the log is
    // then made anew with O_EXCL. Were the link still there, that would end with EEXIST and leave
    // no log of the root's own.
    ASSERT_EQ(ShareRootFolder(kServices, kOperators), 0);
    EXPECT_EQ(fs::file_size(outside), 5u);

    ASSERT_EQ(KeepPhoneEntry({"Arena", {}}), 0u);
    // 16 MiB and a line end make 16,777,217 bytes, the size that the old log must have below. The
    // stream empties the file but keeps its owner and rights, so the operators can still write it.
    std::ofstream(EventLogFile()) << std::string(16 << 20, 'x') << '\n';
    EXPECT_EQ(OtherProcess([&] { return Tamper(root.Folder()); }).Result(), 0);
    EXPECT_LT(fs::file_size(EventLogFile()), 200u);
    EXPECT_EQ(fs::file_size(root.Folder() / "events.old.log"), (16u << 20) + 1);
}

TEST(SharedRoot, LetsServicesStartWhateverIsInTheirWay) {
    if (geteuid() != 0) GTEST_SKIP() << "only the administrator can become others";
    namespace fs = std::filesystem;
    TestRoot root;
    if (ShareRootFolder(kServices, kOperators) == EOPNOTSUPP) GTEST_SKIP() << "no lists of rights";
    // Just the names that `start` needs: the first for ServiceRun::Begin, the next two for the
    // listener, the last for the shared block. They have to match its calls, or the obstacles
    // would lie beside the way.
    const std::vector<fs::path> names = {RootFolder("services") / "lxsign", RootFolder("sockets") / "lxssrpc.lock",
                                         RootFolder("sockets") / "lxssrpc", RootFolder("shared") / "signs"};
    const auto start = [] {
        if (!BecomeUser(kServices, kOperators)) return 1;
        if (!ServiceRun::Begin("LxSign")) return 2;
        if (LocalListener().Open("lxssrpc", SOCK_STREAM)) return 3;
        return SharedBlock().Open("signs", 16) ? 4 : 0;
    };
    // What can lie in the place of a file: a folder that isn't empty, so rmdir can't remove it, a
    // link to a file of the system, a file that the service may not open, and a pipe, where an
    // open can wait for the other end.
    const struct {
        const char* what;
        bool (*put)(const fs::path& path);
    } kCases[] = {
        {"folder",
         [](const fs::path& path) { return !mkdir(path.c_str(), 0700) && !mkdir((path / "in").c_str(), 0700); }},
        {"link", [](const fs::path& path) { return symlink("/etc/passwd", path.c_str()) == 0; }},
        {"closed file", [](const fs::path& path) { return std::ofstream(path) && chmod(path.c_str(), 0) == 0; }},
        {"pipe", [](const fs::path& path) { return mkfifo(path.c_str(), 0660) == 0; }},
    };
    for (const auto& [what, put] : kCases) {
        EXPECT_EQ(OtherProcess([&] {
                      if (!BecomeUser(12'343, kOperators)) return 1;
                      // From the second round on the names are taken by what the service has made.
                      // An operator can delete that, since the group may write in these folders.
                      // unlink fails for a folder, so the service must also have put something
                      // else in the place of the first obstacle.
                      for (const fs::path& name : names)
                          if ((unlink(name.c_str()) && errno != ENOENT) || !put(name)) return 2;
                      return 0;
                  }).Result(),
                  0);
        EXPECT_EQ(OtherProcess(start).Result(), 0) << what;
    }
}

// A service reads and writes for operators what these can, though its account may do more.
TEST(SharedRoot, ServicesDoWithFilesWhatOperatorsMay) {
    if (geteuid() != 0) GTEST_SKIP() << "only the administrator can become others";
    namespace fs = std::filesystem;
    TestRoot root;
    if (ShareRootFolder(kServices, kOperators) == EOPNOTSUPP) GTEST_SKIP() << "no lists of rights";
    // The service's account owns each file and folder, so by itself it could read them all. What
    // decides is what the operators have: by the rights of others in `open`, by those of the group
    // in `shared`. The last case has a file that everybody could read, in a folder that they can't
    // enter.
    const struct {
        const char* name;
        mode_t folder, file;
        gid_t group;
        Error error;
    } kCases[] = {
        {"open", 0755, 0644, kServices, 0},
        {"shared", 0770, 0660, kOperators, 0},
        {"secret", 0755, 0600, kServices, kErrorAccessDenied},
        {"of another group", 0755, 0640, kStrangers, kErrorAccessDenied},
        {"in a closed folder", 0700, 0644, kServices, kErrorAccessDenied},
    };
    for (const auto& [name, folder, file, group, error] : kCases) {
        const fs::path way = RootFolder("drive_c") / name, path = way / "file";
        fs::create_directory(way);
        std::ofstream(path) << name;
        // What is made on the drive gets its group and rights from the drive's own, so each case
        // sets them by number afterwards.
        for (const auto& [item, rights] : {std::pair(way, folder), {path, file}}) {
            ASSERT_EQ(chown(item.c_str(), kServices, group), 0);
            ASSERT_EQ(chmod(item.c_str(), rights), 0);
        }
        const auto copies = [&] {
            if (!BecomeUser(kServices, kOperators)) return Error{1};
            ReadOnlyFor(kOperators);
            // The target is the same for each case, and `open` and `shared` must both succeed, so
            // the second has to write over the first.
            return Copy("C:\\" + std::string(name) + "\\file", "C:\\copy", true);
        };
        EXPECT_EQ(OtherProcess([&] { return static_cast<int>(copies()); }).Result(), static_cast<int>(error)) << name;
    }
    // Names the root in the way of the programs, to reach files that lie beside the drive.
    const std::string inRoot = *StoredPath(root.Folder()) + "\\";
    const auto keepsWhatIsTheirs = [&] {
        if (!BecomeUser(kServices, kOperators)) return 1;
        ReadOnlyFor(kOperators);
        const std::string open = "C:\\open\\file", key = inRoot + "calls.key";
        if (Copy(open, key, true) != kErrorAccessDenied || Copy(open, inRoot + "new", true) != kErrorAccessDenied)
            return 2;
        // The account owns the root and may delete and rename there, so it is ReadOnlyFor that has
        // to refuse this.
        if (Delete(key) != kErrorAccessDenied || Move(key, "C:\\key") != kErrorAccessDenied) return 3;
        // The link is root's and may be followed, but leads to a file with 0640: the account that
        // owns it could write it, the operators only read it.
        if (File().Open("C:\\link", Access::ReadWrite, Share::None) != kErrorAccessDenied) return 4;
        // Shows that the root isn't closed as a whole: this file is one of those that the group
        // may write.
        return WriteWhole(inRoot + "connected.groups", "1") ? 5 : 0;
    };
    const fs::path kept = root.Folder() / "settings.kept";
    for (const fs::path& file : {root.Folder() / "calls.key", kept}) {
        std::ofstream(file) << "secret";
        ASSERT_EQ(chmod(file.c_str(), 0640), 0);
    }
    ASSERT_EQ(chown(kept.c_str(), kServices, kOperators), 0);
    fs::create_symlink(kept, RootFolder("drive_c") / "link");
    EXPECT_EQ(OtherProcess(keepsWhatIsTheirs).Result(), 0);

    // What the service keeps in memory for itself must stay open to it, even while it acts with
    // the rights of operators.
    const auto readsItsOwn = [] {
        if (!BecomeUser(kServices, kOperators)) return false;
        ReadOnlyFor(kOperators);
        const std::string folder = MemoryFolder() + "lists", path = Join(folder, "list");
        std::string text;
        return !MakeFolder(folder) && !WriteWhole(path, "what plays") && !ReadWhole(path, text);
    };
    EXPECT_EQ(OtherProcess([&] { return readsItsOwn() ? 0 : 1; }).Result(), 0);
    fs::remove_all(NativeMemoryFolder());
}

// As the system keeps it: a version, and entries with a kind, rights, and the number of whom they name.
struct ListForOneMore {
    // 44 bytes: the version and five entries of 8, in the order that Linux asks for. UINT32_MAX
    // stands where an entry names nobody. The group has no rights, but the mode shows the most
    // that anybody named may have, here 7, so it reads 0770. That is why GiveRightsToGroup can't
    // go by the mode, and GiveToGroupInList looks for the entry of kind 4.
    uint32_t version = 2;
    struct {
        uint16_t kind, rights;
        uint32_t number;
    } owner{1, 7, UINT32_MAX}, named{2, 7, 12'350}, group{4, 0, UINT32_MAX}, most{0x10, 7, UINT32_MAX},
        others{0x20, 0, UINT32_MAX};
};

TEST(SharedRoot, OpensToAllWhatOneCopiesThere) {
    if (geteuid() != 0) GTEST_SKIP() << "only the administrator can become others";
    namespace fs = std::filesystem;
    TestRoot root;
    if (ShareRootFolder(kServices, kOperators) == EOPNOTSUPP) GTEST_SKIP() << "no lists of rights";
    const fs::path drive = RootFolder("drive_c"), secret = root.Folder() / "secret", library = drive / "News.Lib";
    std::ofstream(secret) << "secret";
    fs::permissions(secret, fs::perms::owner_read);
    const int copied = OtherProcess([&] {
                           if (!BecomeUser(12'343, kOperators)) return 1;
                           fs::create_directory(library);
                           // Like a copy that brings its rights along. This also takes S_ISGID
                           // from the folder, so the files below get the main group of their
                           // maker, and ShareWhatCame has to change it.
                           fs::permissions(library, fs::perms(0755));
                           // Marks the folder with S_ISUID. GiveRightsToGroup keeps that bit, so
                           // the folder ends with 06770 and still counts as read-only at the end
                           // of the test.
                           if (SetReadOnly("C:\\News.Lib", true)) return 2;
                           for (const char* name : {"Own.SQX", "ReadOnly.SQX", "Listed.SQX", "Crashed.SQX\u2192new"})
                               std::ofstream(library / name) << name;
                           const ListForOneMore list;
                           const fs::path listed = library / "Listed.SQX";
                           if (setxattr(listed.c_str(), "system.posix_acl_access", &list, sizeof list, 0)) return 3;
                           fs::permissions(library / "Own.SQX", fs::perms(0600));
                           // The owner may only read, which is the mark of a read-only file.
                           // GiveRightsToGroup makes 0460 of it: the group may write, and the mark
                           // is still there.
                           fs::permissions(library / "ReadOnly.SQX", fs::perms(0444));
                           fs::create_symlink(secret, library / "Link.SQX");
                           return 0;
                       }).Result();
    ASSERT_EQ(copied, 0);
    EXPECT_EQ(ShareWhatCame(kServices, kOperators), 0);
    EXPECT_EQ(OtherProcess([&] {
                  if (!BecomeUser(12'344, kOperators)) return 1;
                  File file;
                  if (file.Open("C:\\News.Lib\\Own.SQX", Access::ReadWrite, Share::None)) return 2;
                  if (file.Open("C:\\News.Lib\\Listed.SQX", Access::ReadWrite, Share::None)) return 11;
                  if (file.Open("C:\\News.Lib\\ReadOnly.SQX", Access::Read, Share::None)) return 3;
                  // The group's bit alone would allow this, so the refusal has to come from the
                  // mark.
                  if (!file.Open("C:\\News.Lib\\ReadOnly.SQX", Access::ReadWrite, Share::None)) return 4;
                  if (WriteWhole("C:\\News.Lib\\New.SQX", "new")) return 5;
                  if (Copy("C:\\News.Lib\\New.SQX", "C:\\News.Lib\\Crashed.SQX", true)) return 6;
                  // Linux lets only the owner or root change a mode, and this operator is neither.
                  // The text is read afterwards, since it has to outlast whatever is done to take
                  // the mark away.
                  if (SetReadOnly("C:\\News.Lib\\ReadOnly.SQX", false)) return 7;
                  std::string text;
                  if (ReadWhole("C:\\News.Lib\\ReadOnly.SQX", text) || text != "ReadOnly.SQX") return 8;
                  if (Delete("C:\\News.Lib\\ReadOnly.SQX")) return 9;
                  FileInfo folder;
                  return GetInfo("C:\\News.Lib", folder) || !folder.isReadOnly ? 10 : 0;
              }).Result(),
              0);
    // The walk opens a link as such and goes past it, so what it leads to keeps its mode.
    EXPECT_EQ(fs::status(secret).permissions(), fs::perms::owner_read);
    chmod(secret.c_str(), 0600);
    // Asked as root, who could write the file itself after the chmod. Only the link, which an
    // operator made, is left as a reason to refuse.
    EXPECT_EQ(File().Open("C:\\News.Lib\\Link.SQX", Access::ReadWrite, Share::None), kErrorAccessDenied);
}

// What the administrator is told when the root is shared once more.
std::string Renew() {
    std::string notes;
    EXPECT_EQ(ShareRootFolder(kServices, kOperators, &notes), 0);
    return notes;
}

TEST(SharedRoot, GivesEverybodyHisOwnSettings) {
    if (geteuid() != 0) GTEST_SKIP() << "only the administrator can become others";
    namespace fs = std::filesystem;
    TestRoot root;
    if (ShareRootFolder(kServices, kOperators) == EOPNOTSUPP) GTEST_SKIP() << "no lists of rights";
    const fs::path users = root.Folder() / "users", others = users / "12344", own = users / "12343";
    // Both folders belong to 12'343, so one carries the number of its owner and the other doesn't.
    for (const fs::path& folder : {others, own}) {
        fs::create_directory(folder);
        std::ofstream(folder / "file");
        ASSERT_EQ(chown(folder.c_str(), 12'343, kOperators), 0);
    }
    EXPECT_THAT(Renew(), HasSubstr(others.string() + ".1 now"));
    EXPECT_TRUE(fs::exists(others.string() + ".1/file"));
    EXPECT_TRUE(fs::exists(own / "file"));
    EXPECT_EQ(OtherProcess([] {
                  return !BecomeUser(12'344, kOperators) || !SettingsKey::Create(Hive::User, "Own");
              }).Result(),
              0);
    // Nothing is left to tell: 12344 belongs to its user now, and `12344.1` isn't only digits, so
    // SetAsideFoldersOfOthers passes over it.
    EXPECT_EQ(Renew(), "");
}

TEST(SharedRoot, KeepsClosedWhatMayBelongToOthers) {
    if (geteuid() != 0) GTEST_SKIP() << "only the administrator can become others";
    namespace fs = std::filesystem;
    TestRoot root;
    if (ShareRootFolder(kServices, kOperators) == EOPNOTSUPP) GTEST_SKIP() << "no lists of rights";
    constexpr uid_t kDaemon = 1;  // is known on every computer, and operates no signs
    // A quote, a space and a line end in one name put QuotedForShell to the test. The command is
    // cut out below up to the next line end, so the name must not bring one of its own.
    const fs::path drive = root.Folder() / "drive_c", folder = drive / "It's \nother";
    fs::create_directory(folder);
    // First the folder alone, then the drive above it. In the second round the folder itself is
    // open, and operators still can't work there, which is why OperatorsMay is asked about it both
    // times.
    for (const fs::path& closed : {folder, drive}) {
        ASSERT_EQ(chown(closed.c_str(), kDaemon, kDaemon), 0);
        fs::permissions(closed, fs::perms(0700));
        const std::string told = Renew();
        EXPECT_EQ(fs::status(closed).permissions(), fs::perms(0700)) << closed;
        EXPECT_FALSE(OperatorsMay(folder, S_IWOTH)) << closed;
        const size_t line = told.find("find ");
        ASSERT_NE(line, told.npos) << told;
        const std::string command = "bash -c \"" + told.substr(line, told.find('\n', line) - line) + "\"";
        ASSERT_EQ(std::system(command.c_str()), 0) << command;
        EXPECT_EQ(Renew(), "");
        EXPECT_EQ(fs::status(closed).permissions(), fs::perms(02770)) << closed;
        EXPECT_TRUE(OperatorsMay(folder, S_IWOTH)) << closed;
    }

    // MayBeShared goes by what others could read before: 0644 hides nothing and becomes 0660,
    // while 0600 and 0640 stay as they are and are named in the notes.
    const std::pair<fs::path, fs::perms> kFiles[] = {{drive / "secret", fs::perms(0600)},
                                                     {drive / "of a group", fs::perms(0640)},
                                                     {drive / "copied", fs::perms(0644)}};
    for (const auto& [file, rights] : kFiles) {
        std::ofstream(file) << "what root left in the folder of an operator";
        ASSERT_EQ(chown(file.c_str(), 0, 0), 0);
        fs::permissions(file, rights);
    }
    const fs::path forOne = drive / "for one";
    std::ofstream{forOne};
    const ListForOneMore list;
    ASSERT_EQ(setxattr(forOne.c_str(), "system.posix_acl_access", &list, sizeof list, 0), 0);
    const std::string told = Renew();
    for (const auto& [file, rights] : kFiles) {
        const bool isForAll = rights == fs::perms(0644);
        EXPECT_EQ(fs::status(file).permissions(), isForAll ? fs::perms(0660) : rights) << file;
        EXPECT_EQ(told.find("-samefile " + QuotedForShell(file)) == told.npos, isForAll) << file;
    }
    // This file has the operators' group from its folder, and its mode looks shared already. Yet
    // root owns it, so GiveRightsToGroup leaves the list alone, and the group's entry without
    // rights still keeps operators out.
    EXPECT_EQ(OtherProcess([&] { return BecomeUser(12'343, kOperators) && std::ifstream(forOne); }).Result(), 0);
}

// The system doesn't tell whose a file is to a process that has opened all that it may.
TEST(SharedRoot, KeepsClosedWhatLiesDeeperThanAProcessCanReach) {
    if (geteuid() != 0) GTEST_SKIP() << "only the administrator can become others";
    namespace fs = std::filesystem;
    TestRoot root;
    if (ShareRootFolder(kServices, kOperators) == EOPNOTSUPP) GTEST_SKIP() << "no lists of rights";
    std::vector<fs::path> secrets;
    // 150 levels, each with a file of somebody else, go well beyond the 100 at which ShareWhatCame
    // turns back.
    for (fs::path folder = root.Folder() / "drive_c"; secrets.size() < 150; folder /= "d") {
        fs::create_directory(folder);
        std::ofstream(secrets.emplace_back(folder / "secret")) << "of somebody else";
        ASSERT_EQ(chown(secrets.back().c_str(), 1, 1), 0);
        fs::permissions(secrets.back(), fs::perms(0600));
    }
    // Each level of the walk holds two descriptors, one for the folder and one for reading its
    // names, so 100 levels take about 200. An odd and an even limit would run out at different
    // steps if the walk went on.
    for (const rlim_t most : {255, 256}) {
        const rlimit limit = {most, most};
        EXPECT_EQ(OtherProcess([&] {
                      return setrlimit(RLIMIT_NOFILE, &limit) ? -1 : ShareWhatCame(kServices, kOperators);
                  }).Result(),
                  0);
        for (const fs::path& secret : secrets) EXPECT_EQ(fs::status(secret).permissions(), fs::perms(0600)) << secret;
    }
}

TEST(SharedRoot, TellsCommandsThatOperatorsCannotLeadElsewhere) {
    if (geteuid() != 0) GTEST_SKIP() << "only the administrator can become others";
    namespace fs = std::filesystem;
    TestRoot elsewhere, root;
    if (ShareRootFolder(kServices, kOperators) == EOPNOTSUPP) GTEST_SKIP() << "no lists of rights";
    const fs::path folder = root.Folder() / "drive_c" / "x", secret = elsewhere.Folder() / "secret";
    fs::create_directory(folder);
    for (const fs::path& file : {folder / "secret", secret}) {
        std::ofstream{file};
        fs::permissions(file, fs::perms(0600));
        ASSERT_EQ(chown(file.c_str(), 0, 0), 0);
    }
    // Taken before the folder is exchanged, as when an administrator reads the lines and runs them
    // later.
    const std::string told = LinesToOpen(folder / "secret", kOperators);
    fs::rename(folder, folder.native() + ".old");
    fs::create_symlink(elsewhere.Folder(), folder);
    // The commands must end well and still leave alone the file that the name leads to now.
    EXPECT_EQ(std::system(told.c_str()), 0) << told;
    struct stat about;
    ASSERT_EQ(stat(secret.c_str(), &about), 0);
    EXPECT_EQ(about.st_gid, 0u);
    fs::permissions(elsewhere.Folder(), fs::perms(0700));
    EXPECT_EQ(LinesToOpen(folder / "secret", kOperators), told);  // nothing that opens the folder there
}

// Whoever has tried the suite before may still own what was moved here.
TEST(SharedRoot, TakesOverNothingThatAFormerOwnerLeadsTo) {
    if (geteuid() != 0) GTEST_SKIP() << "only the administrator can become others";
    namespace fs = std::filesystem;
    TestRoot elsewhere, root;
    fs::permissions(elsewhere.Folder(), fs::perms(0755));
    const fs::path drive = root.Folder() / "drive_c", secret = elsewhere.Folder() / "secret";
    std::ofstream{secret};
    fs::permissions(secret, fs::perms(0600));
    OtherProcess owner([&] {
        const fs::path shown = drive / "Lib", hidden = drive / "Other";
        fs::create_directories(shown);
        std::ofstream(shown / "secret");
        fs::create_symlink(elsewhere.Folder(), hidden);
        // He owns the drive, so he can exchange names in it while root walks through. Share keeps
        // an owner that isn't root, so he can go on doing so in later rounds.
        for (const fs::path& item : {root.Folder(), drive, shown, shown / "secret"})
            if (chown(item.c_str(), 12'343, kStrangers)) return 1;
        if (!BecomeUser(12'343, kStrangers)) return 2;
        OtherProcess::LetGoOn();
        // Exchanges both names in one step, so neither is ever missing: `Lib/secret` is his own
        // file at one moment and root's at the next. Failures don't matter, as while the root is
        // closed to him.
        for (;;) renameat2(AT_FDCWD, shown.c_str(), AT_FDCWD, hidden.c_str(), RENAME_EXCHANGE);
    });
    // Whether an exchange falls between two steps of the walk is chance, hence many rounds.
    for (int i = 0; i < 200; ++i) {
        fs::permissions(root.Folder(), fs::perms(0755));  // as if it came anew
        if (ShareRootFolder(kServices, kOperators) == EOPNOTSUPP) GTEST_SKIP() << "no lists of rights";
    }
    owner.Kill();
    struct stat about;
    ASSERT_EQ(stat(secret.c_str(), &about), 0);
    EXPECT_EQ(about.st_uid, 0u);
    EXPECT_EQ(about.st_mode & 0777, 0600u);
}

// Members could once put a link in the place of the drive.
TEST(SharedRoot, GoesOnWithALargerDisk) {
    if (geteuid() != 0) GTEST_SKIP() << "only the administrator can become others";
    namespace fs = std::filesystem;
    TestRoot elsewhere, root;
    if (ShareRootFolder(kServices, kOperators) == EOPNOTSUPP) GTEST_SKIP() << "no lists of rights";
    fs::permissions(elsewhere.Folder(), fs::perms(0755));
    const fs::path drive = root.Folder() / "drive_c", disk = elsewhere.Folder() / "disk", file = disk / "file";
    // A link stays where each operator can write and delete: by the group in the first case, by
    // the rights of others in the second. With 01777 the sticky bit keeps them from deleting what
    // others made, and with 0755 they can't write. Commands are told only in the last case, since
    // TakeOverDriveLink gives none for a folder that root owns.
    const struct {
        uid_t owner;
        mode_t rights;
        bool stays;
        const char* told;
    } kCases[] = {{0, 02775, true, ""},
                  {0, 0777, true, ""},
                  {0, 01777, false, "empty folder now.\n"},
                  {0, 0755, false, "empty folder now.\n"},
                  {12'343, 0755, false, "    ln -sT "}};
    for (const auto& [owner, rights, stays, told] : kCases) {
        // Removes just the link if there is one, not what it leads to, so the disk has to be
        // removed by itself.
        fs::remove_all(drive);
        fs::remove_all(disk);
        fs::create_directory(disk);
        std::ofstream(file) << "x";
        ASSERT_EQ(chown(disk.c_str(), owner, rights & S_ISGID ? kOperators : kStrangers), 0);
        ASSERT_EQ(chown(file.c_str(), 12'343, kStrangers), 0);
        fs::permissions(file, fs::perms(0600));
        fs::permissions(disk, fs::perms(rights));
        fs::create_symlink(disk, drive);
        // TakeOverDriveLink leaves links of the administrator alone, so this one must belong to an
        // operator. Where it stays, a link of root's has taken its place.
        ASSERT_EQ(lchown(drive.c_str(), 12'343, kOperators), 0);
        EXPECT_THAT(Renew(), HasSubstr(told));
        EXPECT_EQ(fs::is_symlink(drive), stays) << rights;
        EXPECT_EQ(fs::status(file).permissions(), fs::perms(stays ? 0660 : 0600)) << rights;
    }
}

// An administrator mounts it where the data lies.
TEST(SharedRoot, OpensADiskOnceItIsForTheOperators) {
    if (geteuid() != 0) GTEST_SKIP() << "only the administrator can become others";
    TestRoot root;
    if (ShareRootFolder(kServices, kOperators) == EOPNOTSUPP) GTEST_SKIP() << "no lists of rights";
    const std::filesystem::path data = RootFolder("drive_c") / "Data", file = data / "file";
    std::filesystem::create_directory(data);
    TestOnSmallDisk(data, 1, [&] {
        // The mounted disk has another st_dev than the drive, so ShareWhatCame asks whether
        // operators may already write there. With 0755 and root's group they may not, and the
        // notes name it.
        std::filesystem::permissions(data, std::filesystem::perms(0755));
        std::ofstream(file) << "x";
        const auto isOpen = [&] { return std::filesystem::status(file).permissions() == std::filesystem::perms(0660); };
        if (Renew().find("-samefile " + data.string()) == std::string::npos || isOpen()) return 1;
        // Having the operators' group is enough for the next walk to go in. The file is root's,
        // but others could read it, so it becomes 0660.
        if (chown(data.c_str(), 0, kOperators)) return 2;
        return !Renew().empty() || !isOpen() ? 3 : 0;
    });
}

TEST(Root, IsForItsOwnerAloneHoweverItIsNamed) {
    TestRoot root;
    const std::string folder = (root.Folder() / "new").string();
    // The slash at the end must not get into the name that RootFolder gives. The folder doesn't
    // exist yet, so the rights checked below are those it is made with.
    setenv("ORVID_ROOT", (folder + "/").c_str(), 1);
    ForgetRootFolder();
    EXPECT_EQ(RootFolder(), folder);
    EXPECT_EQ(std::filesystem::status(folder).permissions(), std::filesystem::perms::owner_all);
}

TEST(Root, FollowsTheAdministratorsLinkToALargerDisk) {
    TestOnSmallDisk("/var/lib", 1, [] {
        mkdir("/var/lib/disk", 0700);
        // mkdir doesn't take S_ISGID from its mode, so chmod sets it, to the same 02750 that
        // ShareRootFolder gives a root.
        chmod("/var/lib/disk", 02750);
        // A relative target counts from the folder of the link, so it means /var/lib/disk, and
        // RootFolder has to give that name and not the link's.
        std::filesystem::create_symlink("disk", "/var/lib/orvid");
        unsetenv("ORVID_ROOT");
        ForgetRootFolder();
        return RootFolder() == "/var/lib/disk" && IsRootShared() ? 0 : 1;
    });
}

}  // namespace
}  // namespace platform
