/*
 * Tries the file functions on real files below a TestRoot, which each test gets anew. Holds and
 * crashes need OtherProcess: a child opens or writes, then rests or loops until it is killed, and
 * the parent looks at what remains. Contents, Names and Mode turn a file or folder into a value to
 * compare, and RefusedWays does the same for share modes, checked against kWays. Where the stored
 * paths would hide something, a test looks at the native folder instead. Tests that need two users
 * or a second disk skip themselves where there are none.
 */
#include "platform/files/file.h"

#include <csignal>
#include <fstream>

#include <fcntl.h>
#include <gmock/gmock.h>
#include <grp.h>
#include <gtest/gtest.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/base/descriptor.h"
#include "platform/files/copy_while.h"
#include "platform/files/next_content.h"
#include "platform/files/path.h"
#include "platform/testing/other_process.h"
#include "platform/testing/test_root.h"
#include "platform/testing/with_mounts.h"
#include "platform/time/clock.h"

namespace platform {
namespace {

using testing::ElementsAre;
using testing::UnorderedElementsAre;

class Files : public testing::Test {
protected:
    // An error comes back as text, "error 2" for a missing file, so that a failed read cannot pass
    // for an empty file in a comparison.
    static std::string Contents(std::string_view path) {
        std::string bytes;
        Error error = ReadWhole(path, bytes);
        return error ? "error " + std::to_string(error) : bytes;
    }
    // The order is the folder's own, so tests that expect several names compare them without
    // regard to order.
    static std::vector<std::string> Names(std::string_view pattern, FindWhat what = FindWhat::Both) {
        std::vector<std::string> names;
        for (FileInfo& info : Find(pattern, what)) names.push_back(info.name);
        return names;
    }
    // The rights with the set-ID and sticky bits but without the file type. It is 0 when stat
    // fails, because the structure starts zeroed.
    static mode_t Mode(std::string_view path) {
        struct stat status {};
        stat(NativePath(path)->c_str(), &status);
        return status.st_mode & 07777;
    }

    TestRoot m_root;
};

TEST_F(Files, OpenAsTheDispositionSays) {
    using enum Disposition;
    struct {
        Disposition disposition;
        Error missing;
        Error existing;
        const char* contents;  // of the existing one afterwards
    } cases[] = {
        {OpenExisting, 2, 0, "old"}, {OpenAlways, 0, 0, "old"}, {CreateNew, 0, 80, "old"}, {CreateAlways, 0, 0, ""}};
    for (auto& c : cases) {
        File file;
        // OpenAlways has created this file in the turn before CreateNew, which must find it
        // missing. The result is ignored, as in the first turn there is nothing to delete.
        Delete("C:\\missing");
        EXPECT_EQ(file.Open("C:\\missing", Access::ReadWrite, Share::None, c.disposition), c.missing);
        ASSERT_EQ(WriteWhole("C:\\there", "old"), 0u);
        EXPECT_EQ(file.Open("C:\\there", Access::ReadWrite, Share::None, c.disposition), c.existing);
        // Share::None would refuse Contents as well, since holds count within one process, too.
        file.Close();
        EXPECT_EQ(Contents("C:\\there"), c.contents);
    }
    File file;
    EXPECT_EQ(file.Open("C:\\no folder\\x", Access::Read, Share::Read, CreateAlways), kErrorPathNotFound);
    EXPECT_EQ(file.Open("C:\\", Access::Read, Share::Read), kErrorAccessDenied);
    EXPECT_EQ(file.Open("Z:\\dev\\null", Access::Read, Share::Read), kErrorAccessDenied);  // not a plain file
}

TEST_F(Files, ReadWriteAndCut) {
    File file;
    ASSERT_EQ(file.Open("C:\\x", Access::ReadWrite, Share::Read, Disposition::CreateNew), 0u);
    EXPECT_EQ(file.Write("0123456789", 10), 0u);
    EXPECT_EQ(file.SetSize(8), 0u);
    // Cut from 10 bytes to 8, the file now ends before the position. After the Seek to 5 three
    // bytes are left, so the read for ten gets "567".
    EXPECT_EQ(file.Position(), 10u);
    EXPECT_EQ(file.Seek(5), 0u);
    char bytes[10];
    size_t got;
    EXPECT_EQ(file.Read(bytes, sizeof bytes, got), 0u);
    EXPECT_EQ(std::string(bytes, got), "567");

    // The same object is opened again. It must let go of its former hold first: that one writes,
    // which Share::Read denies, and the Open would be refused.
    ASSERT_EQ(file.Open("C:\\x", Access::Read, Share::Read), 0u);
    EXPECT_EQ(file.Write("x", 1), kErrorAccessDenied);
    EXPECT_EQ(file.SetSize(0), kErrorAccessDenied);
    EXPECT_EQ(file.Size(), 8u);
}

// The ways to open a file, and which second one each refuses.
struct Way {
    Access access;
    Share share;
    // The n-th character is for a second opening in the n-th way of this table, and a dot means
    // admitted. "..x..x" says that a reader who shares everything refuses just the two ways with
    // Share::None, since those would deny him his reading.
    const char* refused;  // x, for each of the six ways
} const kWays[] = {
    {Access::Read, Share::ReadWrite, "..x..x"}, {Access::Read, Share::Read, "..xxxx"},
    {Access::Read, Share::None, "xxxxxx"},      {Access::ReadWrite, Share::ReadWrite, ".xx.xx"},
    {Access::ReadWrite, Share::Read, ".xxxxx"}, {Access::ReadWrite, Share::None, "xxxxxx"},
};

// Each File closes before the next way is tried, so that only a holder elsewhere can refuse. An
// error other than a sharing violation gives '?', which occurs in no row of the table and so fails
// the comparison.
std::string RefusedWays(std::string_view path) {
    std::string refused;
    for (const Way& way : kWays) {
        File file;
        Error error = file.Open(path, way.access, way.share);
        refused += error == 0 ? '.' : error == kErrorSharingViolation ? 'x' : '?';
    }
    return refused;
}

TEST_F(Files, ShareModesBindOtherProcessesUntilTheHolderDies) {
    ASSERT_EQ(WriteWhole("C:\\x", "text"), 0u);
    for (const Way& way : kWays) {
        OtherProcess holder([&] {
            File file;
            if (file.Open("C:\\x", way.access, way.share)) return 1;
            OtherProcess::Rest();
        });
        // Asked for in the other case: the hold belongs to the file and not to the spelling of its
        // path.
        EXPECT_EQ(RefusedWays("C:\\X"), way.refused);
        // Refused under all six ways, even by a reader with Share::ReadWrite: sharing covers
        // reading and writing, but not taking away the name.
        EXPECT_EQ(Delete("C:\\x"), kErrorSharingViolation);
        EXPECT_EQ(Move("C:\\x", "C:\\y"), kErrorSharingViolation);
        // Killed, the child runs no destructor, so its hold has to end with the process itself.
        holder.Kill();
        EXPECT_EQ(RefusedWays("C:\\x"), "......");

        File file;  // the same within one process
        ASSERT_EQ(file.Open("C:\\x", way.access, way.share), 0u);
        EXPECT_EQ(RefusedWays("C:\\x"), way.refused);
    }
}

TEST_F(Files, AProgramStartedByTheHolderDoesNotKeepTheFile) {
    OtherProcess holder([] {
        File file;
        if (file.Open("C:\\x", Access::ReadWrite, Share::None, Disposition::CreateNew)) return 1;
        // The program runs on for a second after the holder is killed. If it inherited the open
        // descriptor through exec, the hold would live on with it and the last Open would still be
        // refused.
        OtherProcess program([] {
            prctl(PR_SET_PDEATHSIG, 0);  // it outlives the holder,
            close(STDOUT_FILENO);        // and nobody waits for its output
            close(STDERR_FILENO);
            return execl("/bin/sleep", "sleep", "1", nullptr);
        });
        OtherProcess::Rest();
    });
    File file;
    EXPECT_EQ(file.Open("C:\\x", Access::Read, Share::ReadWrite), kErrorSharingViolation);
    holder.Kill();
    EXPECT_EQ(file.Open("C:\\x", Access::Read, Share::ReadWrite), 0u);
}

TEST_F(Files, ShareModesHoldBetweenComputersThatShareAFolder) {
    std::filesystem::path folder = *NativePath("C:\\");
    File file;
    ASSERT_EQ(file.Open("C:\\x", Access::ReadWrite, Share::Read, Disposition::CreateNew), 0u);
    TestRoot other;
    ASSERT_TRUE(MapDrive("\\\\north\\data", folder));
    // The same file is reached through a second root and a share name, so the hold must be found
    // by the file and not by the path. The holder writes and shares reading, which admits only a
    // reader who shares everything.
    EXPECT_EQ(RefusedWays("\\\\north\\data\\x"), ".xxxxx");
}

TEST_F(Files, OfManyWhoWantAFileAloneEachGetsItOnce) {
    constexpr int kProcesses = 4, kTurns = 300;
    ASSERT_EQ(WriteWhole("C:\\count", std::string(sizeof(int), '\0')), 0u);
    // Reading, adding one and writing back are separate steps, which only Share::None keeps
    // together. A refused Open is tried again without using up a turn. Four processes with 300
    // turns each must reach 1200, and two holders at once could lose a step and end below that.
    auto count = [] {
        for (int turn = 0; turn < kTurns;) {
            File file;
            Error error = file.Open("C:\\count", Access::ReadWrite, Share::None);
            if (error == kErrorSharingViolation) continue;
            int value;
            size_t got;
            if (error || file.Read(&value, sizeof value, got) || got != sizeof value) return 1;
            ++value;
            // Reading has moved the position behind the number; without Seek the new value would
            // be appended.
            if (file.Seek(0) || file.Write(&value, sizeof value)) return 2;
            ++turn;
        }
        return 0;
    };
    std::vector<std::unique_ptr<OtherProcess>> processes;
    for (int i = 0; i < kProcesses; ++i)
        processes.push_back(std::make_unique<OtherProcess>([&] {
            OtherProcess::LetGoOn();
            return count();
        }));
    for (auto& process : processes) EXPECT_EQ(process->Result(), 0);
    int expected = kProcesses * kTurns;
    EXPECT_EQ(Contents("C:\\count"), std::string(reinterpret_cast<char*>(&expected), sizeof expected));
}

TEST_F(Files, ReadOnlyFilesAreReadButNotChangedEvenByTheSuperuser) {
    ASSERT_EQ(WriteWhole("C:\\x", "old"), 0u);
    ASSERT_EQ(WriteWhole("C:\\new", "new"), 0u);
    mode_t before = Mode("C:\\x");
    ASSERT_EQ(SetReadOnly("C:\\x", true), 0u);

    File file;
    FileInfo info;
    EXPECT_EQ(GetInfo("C:\\X", info), 0u);
    EXPECT_TRUE(info.isReadOnly);
    EXPECT_EQ(file.Open("C:\\x", Access::ReadWrite, Share::Read), kErrorAccessDenied);
    // CreateAlways empties an existing file, so the refusal must come before the cut. Contents
    // still finds "old" below.
    EXPECT_EQ(file.Open("C:\\x", Access::ReadWrite, Share::Read, Disposition::CreateAlways), kErrorAccessDenied);
    EXPECT_EQ(file.Open("C:\\x", Access::Read, Share::Read), 0u);
    // Closed, so that the refusals that follow come from the attribute, as 5, and not from this
    // hold, as 32.
    file.Close();
    EXPECT_EQ(Delete("C:\\x"), kErrorAccessDenied);
    EXPECT_EQ(WriteWhole("C:\\x", "new"), kErrorAccessDenied);
    EXPECT_EQ(Replace("C:\\new", "C:\\x"), kErrorAccessDenied);
    EXPECT_EQ(Copy("C:\\new", "C:\\x", true), kErrorAccessDenied);
    EXPECT_EQ(Contents("C:\\x"), "old");

    EXPECT_EQ(SetReadOnly("C:\\x", false), 0u);
    // Clearing the attribute must give back exactly the former rights, so setting it may not touch
    // those of group and others.
    EXPECT_EQ(Mode("C:\\x"), before);
    EXPECT_EQ(WriteWhole("C:\\x", "new"), 0u);
}

TEST_F(Files, AReadOnlyFolderTakesFilesAsBefore) {
    ASSERT_EQ(MakeFolder("C:\\16x80.Mono1.I.Sign"), 0u);
    ASSERT_EQ(SetReadOnly("C:\\16x80.Mono1.I.Sign", true), 0u);
    EXPECT_TRUE(Find("C:\\*.Sign").at(0).isReadOnly);
    // If the mark were a missing write right, as it is on files, an ordinary user could make
    // neither of these.
    EXPECT_EQ(MakeFolder("C:\\16x80.Mono1.I.Sign\\Default.Lib"), 0u);
    EXPECT_EQ(WriteWhole("C:\\16x80.Mono1.I.Sign\\x", ""), 0u);
    EXPECT_EQ(SetReadOnly("C:\\16x80.Mono1.I.Sign", false), 0u);
    EXPECT_FALSE(Find("C:\\*.Sign").at(0).isReadOnly);
}

TEST_F(Files, ReplaceKeepsTheTargetsRightsAndItsReaders) {
    ASSERT_EQ(WriteWhole("C:\\x", "old"), 0u);
    ASSERT_EQ(WriteWhole("C:\\new", "new"), 0u);
    ASSERT_EQ(chmod(NativePath("C:\\x")->c_str(), 0640), 0);
    // Only a privileged user can give a file away. For others the file keeps the group it was made
    // with, and the check below expects their own.
    bool canGiveAway = chown(NativePath("C:\\x")->c_str(), 12345, 12346) == 0;
    // Reading with Share::ReadWrite is the one way of holding a file that admits a replacement.
    File reader;
    ASSERT_EQ(reader.Open("C:\\x", Access::Read, Share::ReadWrite), 0u);

    // Both paths differ in case from the names on the disk. The target keeps its old spelling, and
    // the source is used up, so that a single "x" remains.
    ASSERT_EQ(Replace("C:\\NEW", "C:\\X"), 0u);
    EXPECT_THAT(Names("C:\\*"), UnorderedElementsAre("x"));
    EXPECT_EQ(Contents("C:\\x"), "new");
    EXPECT_EQ(Mode("C:\\x"), 0640u);
    struct stat status;
    ASSERT_EQ(stat(NativePath("C:\\x")->c_str(), &status), 0);
    EXPECT_EQ(status.st_gid, canGiveAway ? 12346u : getegid());
    char bytes[4];
    size_t got;
    // The open file is still the old one, although its name now leads to the new content.
    EXPECT_EQ(reader.Read(bytes, sizeof bytes, got), 0u);
    EXPECT_EQ(std::string(bytes, got), "old");
}

TEST_F(Files, WhoeverSharesAFileThroughItsGroupStillCanAfterAColleagueWroteIt) {
    // Static, because the lambda for the colleague captures nothing and yet takes its address.
    static constexpr gid_t kGroup = 12346;
    constexpr uid_t kColleague = 12347;
    ASSERT_EQ(WriteWhole("C:\\x", "old"), 0u);
    std::string x = *NativePath("C:\\x"), folder = *NativePath("C:\\");
    if (chown(x.c_str(), 12345, kGroup) != 0) GTEST_SKIP() << "Only the superuser can be two people.";
    // The results are joined, so that one failure is enough to stop. The colleague makes the new
    // file beside the old one and therefore needs the write right on the folder, and he must be
    // able to pass through the root.
    ASSERT_EQ(chmod(x.c_str(), 0664) | chmod(folder.c_str(), 0777) | chmod(m_root.Folder().c_str(), 0755), 0);
    OtherProcess colleague([] {
        // The order matters: after setuid the process is no longer privileged and could not change
        // its groups.
        if (setgroups(1, &kGroup) || setgid(kColleague) || setuid(kColleague)) return 1;
        return static_cast<int>(WriteWhole("C:\\x", "new"));
    });
    EXPECT_EQ(colleague.Result(), 0);
    struct stat status;
    ASSERT_EQ(stat(x.c_str(), &status), 0);
    // A file the colleague makes would get his own group, 12347, so the old one must have been
    // handed on to it.
    EXPECT_EQ(status.st_gid, kGroup);
    EXPECT_EQ(Mode("C:\\x"), 0664u);
}

TEST_F(Files, ReplaceIsRefusedByWhoeverWritesOrDeniesWriting) {
    ASSERT_EQ(WriteWhole("C:\\x", "old"), 0u);
    ASSERT_EQ(WriteWhole("C:\\new", "new"), 0u);
    for (const Way& way : kWays) {
        bool admits = way.access == Access::Read && way.share == Share::ReadWrite;
        // This holder would let the replacement through, which would change C:\x and use up C:\new
        // for the other five ways.
        if (admits) continue;
        OtherProcess holder([&] {
            File file;
            if (file.Open("C:\\x", way.access, way.share)) return 1;
            OtherProcess::Rest();
        });
        EXPECT_EQ(Replace("C:\\new", "C:\\x"), kErrorSharingViolation);
        EXPECT_EQ(WriteWhole("C:\\x", "new"), kErrorSharingViolation);
    }
    EXPECT_EQ(Contents("C:\\x"), "old");
}

TEST_F(Files, AWholeFileComesWhenItsMomentHasCome) {
    File editor;
    ASSERT_EQ(WriteWhole("C:\\x", "old"), 0u);
    ASSERT_EQ(editor.Open("C:\\x", Access::ReadWrite, Share::Read), 0u);
    const auto write = [](File& next) { return next.Write("new", 3); };
    // Returns without calling its step, so the finished content must vanish. That C:\y has not
    // appeared is checked in `later`, which finds only "x" in the folder.
    const auto never = [](const std::function<Error()>&) { return kErrorOperationAborted; };
    const auto later = [](const std::function<Error()>& replace) {
        // The new content is complete by now, but lies where no stored path leads, so Find doesn't
        // show it.
        EXPECT_THAT(Names("C:\\*", FindWhat::Files), ElementsAre("x"));
        EXPECT_EQ(Contents("C:\\x"), "old");
        return replace();
    };
    EXPECT_EQ(WriteWhole("C:\\y", write, never), kErrorOperationAborted);
    EXPECT_EQ(WriteWhole(editor, write, never), kErrorOperationAborted);
    EXPECT_EQ(WriteWhole("C:\\y", write, later), 0u);
    EXPECT_EQ(Contents("C:\\y"), "new");
    // Gone again before the next save, because `later` expects "x" to be the only file.
    ASSERT_EQ(Delete("C:\\y"), 0u);
    EXPECT_EQ(WriteWhole(editor, write, later), 0u);
    EXPECT_EQ(Contents("C:\\x"), "new");
}

TEST_F(Files, AnEditorKeepsItsHoldOverEverySave) {
    ASSERT_EQ(WriteWhole("C:\\x", "0"), 0u);
    File editor;
    ASSERT_EQ(editor.Open("C:\\x", Access::ReadWrite, Share::Read), 0u);
    // Tries without a pause to become the second editor. Anything but a sharing violation ends it
    // with 1, a missing file as well, so it can catch a moment between the hold on the old file
    // and that on the new one. C:\end tells it to stop.
    OtherProcess rival([] {
        OtherProcess::LetGoOn();
        for (;;) {
            File file;
            Error error = file.Open("C:\\x", Access::ReadWrite, Share::Read);
            if (error != kErrorSharingViolation) return 1;
            if (Exists("C:\\end")) return 0;
        }
    });
    for (int i = 0; i < 100; ++i) {
        std::string text = std::to_string(i);
        // Odd turns write through the editor's own file and even ones put a finished file in its
        // place, as both have to carry the hold over.
        if (i % 2) {
            ASSERT_EQ(WriteWhole(editor, text), 0u);
        } else {
            ASSERT_EQ(WriteWhole("C:\\scratch", text), 0u);
            ASSERT_EQ(Replace("C:\\scratch", editor), 0u);
        }
        ASSERT_EQ(Contents("C:\\x"), text);
    }
    char bytes[4];
    size_t got;
    // The last turn wrote "99". It is read without a Seek, since each save leaves the editor at
    // the start of the new content.
    EXPECT_EQ(editor.Read(bytes, sizeof bytes, got), 0u);
    EXPECT_EQ(std::string(bytes, got), "99");
    EXPECT_EQ(WriteWhole("C:\\end", ""), 0u);
    EXPECT_EQ(rival.Result(), 0);
}

TEST_F(Files, ACrashWhileWritingLeavesTheOldOrTheNewFile) {
    // They differ in letter and length, so that a mixture or a cut file equals neither.
    const std::string first(300'000, 'a'), second(500'000, 'b');
    ASSERT_EQ(MakeFolder("C:\\Lib"), 0u);
    ASSERT_EQ(WriteWhole("C:\\Lib\\x", first), 0u);
    int unfinished = 0;
    for (int i = 0; i < 60; ++i) {
        OtherProcess writer([&] {
            OtherProcess::LetGoOn();
            for (;;)
                if (WriteWhole("C:\\Lib\\x", second) || WriteWhole("C:\\Lib\\x", first)) return 1;
        });
        // The kill comes after 0 to 2999 microseconds, at another point each time: 131 for i = 1,
        // 2882 for i = 22, and 13 for i = 23, where 3013 wraps around.
        usleep(static_cast<useconds_t>(i * 131 % 3000));
        writer.Kill();
        std::string now = Contents("C:\\Lib\\x");
        ASSERT_TRUE(now == first || now == second) << now.size();
        ASSERT_THAT(Names("C:\\Lib\\*"), ElementsAre("x"));
        // Find has just shown "x" alone, but the native folder also contains what a killed writer
        // left. More than one entry means that the kill came in the middle of a save.
        auto native = std::filesystem::directory_iterator(*NativePath("C:\\Lib"));
        unfinished += std::distance(begin(native), end(native)) > 1;
    }
    EXPECT_GT(unfinished, 0);  // some were caught in the middle
    // Leftovers of the killed writers must not hinder the next save.
    EXPECT_EQ(WriteWhole("C:\\Lib\\x", "whole"), 0u);
    EXPECT_EQ(Contents("C:\\Lib\\x"), "whole");
}

TEST_F(Files, WhatACrashLeftDoesNotKeepAFolder) {
    ASSERT_EQ(MakeFolder("C:\\Lib"), 0u);
    // The child rests inside `change`, so the kill comes while ChangeWhole is still at work and
    // cannot clean up. RemoveFolder then has to take the remains along instead of refusing with
    // 145.
    OtherProcess writer(
        [] { return static_cast<int>(ChangeWhole("C:\\Lib\\x", [](std::string&) -> bool { OtherProcess::Rest(); })); });
    writer.Kill();
    ASSERT_FALSE(std::filesystem::is_empty(*NativePath("C:\\Lib")));
    EXPECT_EQ(RemoveFolder("C:\\Lib"), 0u);
}

// Another computer, on a share that tells it nothing of turns.
TEST_F(Files, AChangeKeepsWhatSomebodyElseHasWrittenMeanwhile) {
    int calls = 0;
    const auto change = [&](std::string& bytes) {
        // Only the first call writes behind the back of ChangeWhole. Its own result, " and ours"
        // on an empty file, is dropped, and the second call starts from "theirs". Writing in each
        // call would make every attempt stale.
        EXPECT_EQ(++calls == 1 ? WriteWhole("C:\\Scores.txt", "theirs") : Error(), 0u);
        bytes += " and ours";
        return true;
    };
    EXPECT_EQ(ChangeWhole("C:\\Scores.txt", change), 0u);
    std::string bytes;
    EXPECT_EQ(ReadWhole("C:\\Scores.txt", bytes), 0u);
    EXPECT_EQ(bytes, "theirs and ours");
}

TEST_F(Files, WhatACrashLeftGoesAfterAWhile) {
    const std::filesystem::path left = *NativePath("C:\\") / "Scores.txt\u2192new";
    const auto isThereAfter = [&](int hours) {
        // Moves the clock ahead by that many hours. Find is called for its side effect, as it
        // clears away old leftovers in the folder it reads.
        const DrivenClock later(FileTimeNow() + hours * 3600 * kTicksPerSecond);
        Find("C:\\*");
        return std::filesystem::exists(left);
    };
    std::ofstream(left) << "half";
    // The write time is far in the past, as on a copy that has taken over the time of its source.
    // It must not count as the leftover's age, or the file would be gone after one hour already.
    std::filesystem::last_write_time(left, std::filesystem::file_time_type::clock::now() - std::chrono::hours(1000));
    EXPECT_TRUE(isThereAfter(1)) << "the next moment this copy of an old file may be in its place";
    EXPECT_FALSE(isThereAfter(25));
    EXPECT_EQ(WriteWhole("C:\\Scores.txt",
                         [&](File&) {
                             // The content being written goes by the very name of the leftover, so
                             // age alone may not decide: it has to stay while its writer is at
                             // work.
                             EXPECT_TRUE(isThereAfter(25)) << "somebody writes it";
                             return Error();
                         }),
              0u);
}

TEST_F(Files, AFullDiskKeepsTheOldFile) {
    ASSERT_EQ(WriteWhole("C:\\x", "old"), 0u);
    OtherProcess writer([] {
        // A limit on file size stands in for the full disk. Going beyond it raises SIGXFSZ, which
        // would end the process; ignored, it lets the write fail with an error instead. The limit
        // stays in the child and doesn't bind the other tests.
        rlimit limit{100'000, 100'000};
        setrlimit(RLIMIT_FSIZE, &limit);
        signal(SIGXFSZ, SIG_IGN);
        return static_cast<int>(WriteWhole("C:\\x", std::string(200'000, 'x')));
    });
    EXPECT_EQ(writer.Result(), static_cast<int>(kErrorDiskFull));
    EXPECT_EQ(Contents("C:\\x"), "old");
    EXPECT_THAT(Names("C:\\*"), ElementsAre("x"));
}

// Others write there, too.
TEST_F(Files, ACopyThatDoesNotFitLeavesTheRoomAsItIs) {
    ASSERT_EQ(WriteWhole("C:\\x", ""), 0u);
    // Grown without writing anything: the file has its full size but takes up hardly any room
    // here.
    std::filesystem::resize_file(*NativePath("C:\\x"), 2 << 20);
    ASSERT_EQ(MakeFolder("C:\\Disk"), 0u);
    TestOnSmallDisk(*NativePath("C:\\Disk"), 1, [] {
        bool isBegun = false;
        // The callback sets the flag and returns true, so it would let the copy go on. It must not
        // be called at all, which shows that the room is checked before the first piece is
        // carried.
        const Error error = CopyWhile("C:\\x", "C:\\Disk\\x", {}, [&](size_t) { return isBegun = true; });
        return error == kErrorDiskFull && !isBegun ? 0 : 1;
    });
}

// Over a slow line a copy takes hours.
TEST_F(Files, WhoeverSavesAFileWaitsForNoCopyThatIsToReplaceIt) {
    ASSERT_EQ(WriteWhole("C:\\x", "copy"), 0u);
    const auto save = [](size_t) { return WriteWhole("C:\\y", "saved") == 0; };
    // The save succeeds in the middle of the copy, which shows that the target isn't held
    // meanwhile. The copy then finds another file than before and gives way.
    EXPECT_EQ(CopyWhile("C:\\x", "C:\\y", {}, save), kErrorIoIncomplete);
    EXPECT_EQ(Contents("C:\\y"), "saved");
    // Counted in the native folder, where an abandoned copy would show up as a third entry.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(*NativePath("C:\\")), {}), 2);
}

// Two offices may send a site the same file: whoever has decided by what was there looks again at the last moment.
TEST_F(Files, ACopyReplacesOnlyWhatWasSeen) {
    ASSERT_EQ(WriteWhole("C:\\x", "copy"), 0u);
    ASSERT_EQ(WriteWhole("C:\\y", "saved since"), 0u);
    // The empty FileInfo stands for a target that was not there. One is there, so the copy must
    // not replace it.
    EXPECT_EQ(CopyWhile("C:\\x", "C:\\y", {}, [](size_t) { return true; }), kErrorIoIncomplete);

    FileInfo seen;
    Place target;
    NextContent next;
    ASSERT_EQ(GetInfo("C:\\y", seen), 0u);
    ASSERT_EQ(target.Find("C:\\y"), 0u);
    ASSERT_EQ(next.Begin(target), 0u);
    // Saves after the moment has been chosen but before the step is taken. The version must
    // therefore be compared within the step itself, as an earlier look would still find the file
    // that was seen.
    const auto saveBefore = [](const std::function<Error()>& replace) {
        EXPECT_EQ(WriteWhole("C:\\y", "at the last moment"), 0u);
        return replace();
    };
    EXPECT_EQ(next.PutInPlace({.version = VersionOf(seen)}, saveBefore), kErrorIoIncomplete);
    EXPECT_EQ(Contents("C:\\y"), "at the last moment");
}

// Logs of plays are written more often than a copy of them takes.
TEST_F(Files, ACopyOfALogHasWhatWasWrittenMeanwhile) {
    ASSERT_EQ(WriteWhole("C:\\Log", std::string(200'000, 'x')), 0u);
    size_t carried = 0;
    const auto writeNowAndThen = [&](size_t bytes) {
        carried += bytes;
        // After every 90,000 bytes carried the log changes in two places: at its start, which the
        // copy has already passed, and at its end. A copy that went through once from front to
        // back would miss "first".
        if (carried < 90'000) return true;
        carried = 0;
        File log;
        log.Open("C:\\Log", Access::ReadWrite, Share::ReadWrite);
        log.Write("first", 5);
        log.Seek(log.Size());
        return log.Write("last", 4) == 0;
    };
    // Stays like this if the callback is never called, and fails the check below.
    Error result = kErrorIoPending;
    FileInfo copied;
    CopyBatch copies;
    copies.Add("C:\\Log", *NativePath("C:\\Copy"), writeNowAndThen, {}, [&](Error error, const FileInfo& source) {
        result = error;
        copied = source;
    });
    copies.Finish();
    EXPECT_EQ(result, 0u);
    // "first" overwrites five bytes and adds none, while "last" was appended twice: 200,000 + 2 *
    // 4. The size reported is that of the source as it was finally copied, not as it was at the
    // beginning.
    EXPECT_EQ(copied.size, 200'008u);
    EXPECT_EQ(Contents("C:\\Copy"), Contents("C:\\Log"));
}

// As somebody leaves a database who is about to change it, and holds it as SQLite does.
OwnedFd BeginTransaction(std::string_view path) {
    // The byte that SQLite locks when a connection means to write while others may still read.
    constexpr ByteRange kReserved{0x40000001, 1};
    EXPECT_EQ(WriteWhole(path, "SQLite format 3: half"), 0u);
    EXPECT_EQ(WriteWhole(std::string(path) + "-journal", "x"), 0u);
    // An F_OFD lock belongs to the open file and not to the process, so the transaction lasts as
    // long as the caller keeps the returned descriptor, and also counts against other descriptors
    // in this process.
    OwnedFd writer(open(NativePath(path)->c_str(), O_RDWR | O_CLOEXEC));
    EXPECT_TRUE(LockBytes(*writer, F_OFD_SETLK, F_WRLCK, kReserved));
    return writer;
}

TEST_F(Files, ACopyOfADatabaseWaitsForTheEndOfATransaction) {
    const OwnedFd writer = BeginTransaction("C:\\Log");
    const auto endWhileItWaits = [](size_t bytes) {
        // A call with 0 bytes comes while the copy waits and carries nothing. Then the content is
        // completed and the journal deleted, which is how SQLite commits. The lock stays until the
        // end of the test, so the copy has to go by the journal.
        if (bytes > 0) return true;
        std::ofstream(*NativePath("C:\\Log"), std::ios::app) << ", whole";
        return Delete("C:\\Log-journal") == 0;
    };
    CopyBatch copies;
    copies.Add("C:\\Log", *NativePath("C:\\Copy"), endWhileItWaits, {},
               [](Error error, const FileInfo&) { EXPECT_EQ(error, 0u); });
    copies.Finish();
    EXPECT_EQ(Contents("C:\\Copy"), "SQLite format 3: half, whole");
}

TEST_F(Files, ACopyOfADatabaseStaysWhileATransactionGoesOn) {
    // The copy waits up to ten seconds for the transaction; on a driven clock they need not really
    // pass.
    DrivenClock clock;
    const OwnedFd writer = BeginTransaction("C:\\Log");
    ASSERT_EQ(WriteWhole("C:\\Copy", "whole"), 0u);
    const auto goesOn = [](size_t) { return true; };
    FileInfo copy;
    // With the true state of the target given, a refusal can come only from the transaction and
    // not from a target that has changed.
    ASSERT_EQ(GetInfo("C:\\Copy", copy), 0u);
    EXPECT_EQ(CopyWhile("C:\\Log", "C:\\Copy", copy, goesOn), kErrorIoIncomplete);
    EXPECT_EQ(Copy("C:\\Log", "C:\\Copy", true), kErrorIoIncomplete);
    EXPECT_EQ(Contents("C:\\Copy"), "whole");

    ASSERT_EQ(WriteWhole("C:\\Log-journal", std::string(1, '\0')), 0u);  // its transaction has ended
    // The lock is still held, but a journal that starts with zeros no longer counts. `copy` still
    // describes the target, since both refusals have left it alone.
    EXPECT_EQ(CopyWhile("C:\\Log", "C:\\Copy", copy, goesOn), 0u);
}

// After a crash it tells of the former database, and would be believed about the next one.
TEST_F(Files, ADatabaseComesWithoutTheFormerOnesJournal) {
    ASSERT_EQ(WriteWhole("C:\\Log", "SQLite format 3: whole"), 0u);
    ASSERT_EQ(WriteWhole("C:\\Text", "text"), 0u);
    ASSERT_EQ(WriteWhole("C:\\Copy-journal", "x"), 0u);
    EXPECT_EQ(Copy("C:\\Text", "C:\\Copy"), 0u);
    EXPECT_TRUE(Exists("C:\\Copy-journal")) << "anybody may name a file like this";
    // First the database replaces an older copy, then it comes where only a journal is left. The
    // journal has to be written anew, as the first turn removed it.
    for (const bool isNew : {false, true}) {
        if (isNew) std::ignore = Delete("C:\\Copy");
        ASSERT_EQ(WriteWhole("C:\\Copy-journal", "x"), 0u);
        EXPECT_EQ(Copy("C:\\Log", "C:\\Copy", true), 0u);
        EXPECT_FALSE(Exists("C:\\Copy-journal"));
    }
}

TEST_F(Files, CopyAndMove) {
    constexpr int64_t kTime = 0x01C0000012345670;
    ASSERT_EQ(WriteWhole("C:\\x", "x"), 0u);
    ASSERT_EQ(SetWriteTime("C:\\x", kTime), 0u);
    ASSERT_EQ(WriteWhole("C:\\y", "y"), 0u);

    EXPECT_EQ(Copy("C:\\x", "C:\\y"), kErrorFileExists);
    EXPECT_EQ(Move("C:\\x", "C:\\Y"), kErrorAlreadyExists);
    EXPECT_EQ(Copy("C:\\x", "C:\\X", true), kErrorSharingViolation);  // onto itself
    EXPECT_EQ(Contents("C:\\y"), "y");

    ASSERT_EQ(SetReadOnly("C:\\x", true), 0u);
    EXPECT_EQ(Copy("C:\\x", "C:\\y", true), 0u);
    FileInfo info;
    ASSERT_EQ(GetInfo("C:\\y", info), 0u);
    EXPECT_EQ(info.writeTime, kTime);
    EXPECT_TRUE(info.isReadOnly);

    // The file is still read-only, which hinders neither this move nor the next one.
    EXPECT_EQ(Move("C:\\x", "C:\\X"), 0u);  // only spelled anew
    EXPECT_THAT(Names("C:\\*"), UnorderedElementsAre("X", "y"));
    ASSERT_EQ(MakeFolder("C:\\Lib"), 0u);
    EXPECT_EQ(Move("C:\\X", "C:\\lib\\x"), 0u);
    EXPECT_EQ(RemoveFolder("C:\\Lib"), kErrorDirNotEmpty);
    EXPECT_EQ(Move("C:\\Lib", "C:\\Other"), 0u);
    EXPECT_EQ(Contents("C:\\Other\\x"), "x");
}

TEST_F(Files, APipeThatComesMeanwhileHoldsNobodyUp) {
    const std::string path = m_root.Folder() / "drive_c" / "x";
    OtherProcess changes([&]() -> int {
        OtherProcess::LetGoOn();
        // The name is in turn a plain file, nothing, a pipe and nothing again, so that the kind of
        // file can change between a look at it and its opening.
        for (;; unlink(path.c_str())) {
            std::ofstream{path};
            unlink(path.c_str());
            mkfifo(path.c_str(), 0666);
        }
    });
    // Opening a pipe can block until somebody opens its other end. The results don't matter, as
    // the source may be missing or a pipe at that moment; the test passes by coming to its end.
    for (int i = 0; i < 2000; ++i) std::ignore = Replace("C:\\x", "C:\\y");
}

TEST_F(Files, FilesGoToOtherDisks) {
    std::filesystem::path disk = "/dev/shm";
    struct stat here, there;
    // A rename cannot cross from one device to another, so these calls have to carry the contents
    // over. On a single device the test would show nothing of that.
    if (stat(m_root.Folder().c_str(), &here) || stat(disk.c_str(), &there) || here.st_dev == there.st_dev)
        GTEST_SKIP() << "There is no second disk.";
    // Named after the test root, so that runs side by side don't share the folder.
    disk /= m_root.Folder().filename();
    ASSERT_TRUE(std::filesystem::create_directory(disk));
    ASSERT_TRUE(MapDrive("D:", disk));

    ASSERT_EQ(WriteWhole("C:\\x", "x"), 0u);
    EXPECT_EQ(Move("C:\\x", "D:\\x"), 0u);
    ASSERT_EQ(WriteWhole("C:\\y", "y"), 0u);
    EXPECT_EQ(Replace("C:\\y", "D:\\x"), 0u);
    EXPECT_EQ(Contents("D:\\x"), "y");
    File editor;
    ASSERT_EQ(editor.Open("D:\\x", Access::ReadWrite, Share::Read), 0u);
    ASSERT_EQ(WriteWhole("C:\\z", "z"), 0u);
    EXPECT_EQ(Replace("C:\\z", editor), 0u);
    EXPECT_EQ(Contents("D:\\x"), "z");
    // The editor now holds a file newly made on the other disk, and its hold must refuse the same
    // ways as before.
    EXPECT_EQ(RefusedWays("D:\\x"), ".xxxxx");
    EXPECT_THAT(Names("C:\\*"), ElementsAre());
    std::filesystem::remove_all(disk);
}

TEST_F(Files, FindTellsFilesFromFolders) {
    for (const char* folder : {"C:\\16x80.Mono1.I.Sign", "C:\\Date Names"}) ASSERT_EQ(MakeFolder(folder), 0u);
    for (const char* file : {"C:\\a.SQX", "C:\\b.sqx", "C:\\c"}) ASSERT_EQ(WriteWhole(file, "12"), 0u);
    EXPECT_THAT(Names("c:\\*.Sqx"), UnorderedElementsAre("a.SQX", "b.sqx"));
    EXPECT_THAT(Names("C:\\*.*", FindWhat::Files), UnorderedElementsAre("a.SQX", "b.sqx", "c"));
    EXPECT_THAT(Names("C:\\*.*.*.Sign", FindWhat::Folders), ElementsAre("16x80.Mono1.I.Sign"));
    EXPECT_THAT(Names("C:\\Missing\\*"), ElementsAre());
    EXPECT_EQ(Find("C:\\c").at(0).size, 2u);
}

// "*.*" and "Intro.*" also match names without a dot. In "xaxxbab" the first b after the a leaves
// "ab" over, so the matcher must go back and let the star take more. The pair \xE4 and \xC4 shows
// that case is ignored beyond ASCII, too.
TEST(Patterns, Match) {
    struct {
        const char *pattern, *name;
        bool matches;
    } cases[] = {
        {"*.*", "Intro", true},
        {"*.*", "a.b.c", true},
        {"*.*.*.Sign", "8x80.RGB64.L.SIGN", true},
        {"*.*.*.Sign", "Old.Sign", false},
        {"SQX*.tmp", "sqx00A1.TMP", true},
        {"*.SQX", "a.sqx.bak", false},
        {"?.a", "b.a", true},
        {"?.a", ".a", false},
        {"*a*b", "xaxxbab", true},
        {"*a*b", "xaxxba", false},
        {"Intro.*", "Intro", true},
        {"\xE4*", "\xC4x", true},
        {"", "", true},
        {"", "a", false},
    };
    for (auto& c : cases) EXPECT_EQ(MatchesPattern(c.name, c.pattern), c.matches) << c.pattern << " " << c.name;
}

TEST_F(Files, TempFilesAreMadeEmptyAndUnique) {
    std::string first, second;
    ASSERT_EQ(MakeTempFile("SQX", first), 0u);
    // The first file still exists, so the second call has to find another name.
    ASSERT_EQ(MakeTempFile("SQX", second), 0u);
    EXPECT_NE(first, second);
    EXPECT_EQ(Names(TempFolder() + "SQX*.tmp").size(), 2u);
    EXPECT_EQ(Contents(first), "");
}

TEST_F(Files, DiskSpaceOfARoot) {
    DiskSpace space;
    EXPECT_EQ(GetDiskSpace("C:\\", space), 0u);
    EXPECT_GT(space.FreeBytes(), 0u);
    // No disk is mapped to Q:, in contrast to C:, which the test root provides.
    EXPECT_EQ(GetDiskSpace("Q:\\", space), kErrorPathNotFound);
}

}  // namespace
}  // namespace platform
