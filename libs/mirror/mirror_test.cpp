/*
 * Runs mirrors between C:\From and C:\To and checks what becomes of the files, and what is logged.
 * A test lays out both folders, calls Start, whose first pass is done when it returns, then
 * changes files, sleeps to let the worker notice, and compares the result of Tree. Tree gives a
 * folder as its name with the contents in brackets and a file as name=content, capitals first.
 * C:\From has an empty Sub from the outset, hence the Sub() in so many results. The last number
 * given to Write is the file's time in seconds, which decides which side is newer.
 */
#include <ctime>
#include <filesystem>
#include <fstream>

#include <gmock/gmock.h>

#include "libs/mirror/mirror_file.h"
#include "libs/mirror/mirror_testing.h"
#include "platform/time/folder_watch.h"

namespace mirror {

namespace {

using platform::Sleep;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

TEST_F(MirrorTest, FollowsAFolder) {
    Write("C:\\From\\a.txt", "1");
    Write("C:\\From\\Sub\\b.txt", "1");
    Write("C:\\To\\old.txt", "1");
    Start(Disk(kAll));
    EXPECT_EQ(Tree("C:\\To"), "Sub(b.txt=1) a.txt=1");
    EXPECT_THAT(TakeLog(), ElementsAre("7 Starting mirror Disk",
                                       "8 Disk             Creating New Directory --\nC:\\To\\Sub   created",
                                       HasSubstr("1 Disk             Copying New File --\nC:\\From\\a.txt"),
                                       HasSubstr("C:\\From\\Sub\\b.txt    copied to\nC:\\To\\Sub"),
                                       "2 Disk             Deleting File --\nC:\\To\\old.txt   deleted"));
    // A second newer than its copy, and of the same size.
    Write("C:\\From\\Sub\\b.txt", "2", 1);
    platform::Delete("C:\\From\\a.txt");
    // This mirror goes one way, so a stranger in the destination is deleted while it runs, as
    // old.txt was at the start.
    Write("C:\\To\\theirs.txt", "1");
    Sleep(1000);
    EXPECT_EQ(Tree("C:\\To"), "Sub(b.txt=2)");
    platform::Delete("C:\\From\\Sub\\b.txt");
    platform::RemoveFolder("C:\\From\\Sub");
    Sleep(1000);
    EXPECT_EQ(Tree("C:\\To"), "");
    platform::MakeFolder("C:\\From\\New");
    // The file follows shortly after its folder, so the worker must also notice changes inside a
    // folder that was not there when it started.
    Sleep(50);
    Write("C:\\From\\New\\c.txt", "3");
    Sleep(1000);
    EXPECT_EQ(Tree("C:\\To"), "New(c.txt=3)");
    m_worker->Stop();
    EXPECT_EQ(m_log.back(), "7 Stopping mirror Disk");
}

// The system tells of each file in it, and then of the folder.
TEST_F(MirrorTest, DeletesAFolderOfManyFilesAsQuicklyAsItCopiesThem) {
    const auto folder = *platform::NativePath("C:\\From\\Sub");
    for (int i = 0; i < 500; ++i) std::ofstream(folder / std::to_string(i));
    // Processor time, not time that passes, so the second of sleep below does not count.
    const std::clock_t start = std::clock();
    Start(Disk(kAll));
    const std::clock_t copied = std::clock();
    std::filesystem::remove_all(folder);
    Sleep(1'000);
    EXPECT_EQ(Tree("C:\\To"), "");
    // The first copy is the yardstick, so the test does not depend on the speed of the machine.
    // Walking the whole folder again for each of the 500 notices could exceed it.
    EXPECT_LT(std::clock() - copied, 5 * (copied - start));
}

TEST_F(MirrorTest, TakesTheFilesThatItsFilterNames) {
    // Extensions match without regard to case, and both semicolon and comma part them. A star
    // takes everything only when it stands alone: in a list it matches nothing here. An empty
    // filter takes no files, but folders are still made.
    const std::pair<const char*, const char*> kCases[] = {
        {"txt;LOG", "B.log=1 Sub() a.txt=1"},
        {"*", "B.log=1 Sub() a.txt=1 c.dat=1"},
        {"dat, *", "Sub() c.dat=1"},
        {"", "Sub()"},
    };
    for (const char* name : {"a.txt", "B.log", "c.dat"}) Write(std::string("C:\\From\\") + name, "1");
    // Missing from each expected result: this folder is left out whatever the filter says.
    platform::MakeFolder("C:\\From\\.cache");
    for (const auto& [extensions, expected] : kCases) {
        // Each case begins with an empty destination, so files copied under the last filter cannot
        // pass for copies of this one.
        std::filesystem::remove_all(m_root.Folder() / "drive_c/To");
        platform::MakeFolder("C:\\To");
        Start(Disk(kAll, extensions));
        EXPECT_EQ(Tree("C:\\To"), expected) << extensions;
    }
}

TEST_F(MirrorTest, ReplacesOlderFilesOnly) {
    // The copy in To has time 10, the source 10 + newer. True means that the source replaced it.
    const auto isCopied = [this](int newer, bool toleratesFat) {
        m_toleratesFat = toleratesFat;
        Write("C:\\To\\a", "old", 10);
        Write("C:\\From\\a", "new", 10 + newer);
        Start(Disk(kAll));
        return Tree("C:\\To").starts_with("Sub() a=new");
    };
    EXPECT_TRUE(isCopied(1, false));
    EXPECT_FALSE(isCopied(0, false));
    EXPECT_FALSE(isCopied(-5, false));
    EXPECT_THAT(m_log.back(), HasSubstr("stays: it is not older than\nC:\\From\\a"));
    // With the tolerance on, 3 seconds still count as the same time and 4 do not. FAT keeps times
    // in steps of two seconds.
    EXPECT_FALSE(isCopied(3, true));
    EXPECT_TRUE(isCopied(4, true));

    m_toleratesFat = false;
    constexpr int kSixtyYears = 60 * 365 * 24 * 3600;  // ahead: the clock was wrong
    // By time alone the source would lose, being far older. A copy so far ahead is not believed.
    Write("C:\\To\\a", "old", 10 + kSixtyYears);
    Write("C:\\From\\a", "new", 10);
    Start(Disk(kAll));
    EXPECT_EQ(Tree("C:\\To"), "Sub() a=new");
    // Times are equal here, so the empty file has to give way to the one with content, in both
    // modes.
    for (const uint32_t flags : {0u, uint32_t{MIRROR_BIDIRECTIONAL}}) {
        Write("C:\\To\\a", "", 10);  // its content was lost in a power cut
        Write("C:\\From\\a", "new", 10);
        Start(Disk(kAll | flags));
        EXPECT_EQ(Tree("C:\\To"), "Sub() a=new");
    }
    // Now the source is the empty one. One way, it must not overwrite the good copy, and both
    // ways, the good copy must come back to From.
    for (const int64_t step : {int64_t{1}, platform::kTicksPerSecond / 100, 2 * platform::kTicksPerSecond}) {
        Write("C:\\From\\a", "", 10);
        platform::FileInfo info;
        ASSERT_EQ(platform::GetInfo("C:\\From\\a", info), 0u);
        // Whole division rounds down: with a step of 2, a time of 7 becomes 6. The good copy may
        // thus look older than the empty file, and must win all the same.
        platform::SetWriteTime("C:\\To\\a", info.writeTime / step * step);  // as memory sticks round it
        Start(Disk(kAll));
        EXPECT_EQ(Tree("C:\\To"), "Sub() a=new") << step;
        Start(Disk(kAll | MIRROR_BIDIRECTIONAL));
        EXPECT_EQ(Tree("C:\\From"), "Sub() a=new") << step;
    }
}

TEST_F(MirrorTest, NoticesFilesThatAreSavedTwiceInASecond) {
    const auto write = [](std::string_view text, int64_t ticks) {
        platform::WriteWhole("C:\\From\\a", text);
        platform::SetWriteTime("C:\\From\\a", 0x01D0000000000000 + ticks);
        Sleep(1000);
        EXPECT_EQ(Tree("C:\\To"), "Sub() a=" + std::string(text));
    };
    Start(Disk(kAll));
    write("first", 0);
    // A tenth of a second later, so times must not be compared by whole seconds.
    write("second", platform::kTicksPerSecond / 10);
    // The same time as the last version, so the size has to tell: 14 characters instead of 6.
    write("the rest of it", platform::kTicksPerSecond / 10);  // the system's times move in steps
}

// Pictures of one sign have one size, and unpacked ones one time.
TEST_F(MirrorTest, NoticesAFileThatTakesThePlaceOfOneOfTheSameTimeAndSize) {
    // Each file holds the first letter of its name, so Tuesday and Today begin with the same
    // content.
    for (const char* day : {"Monday", "Tuesday", "Today"}) Write(std::string("C:\\From\\") + day, std::string(1, *day));
    for (const uint32_t flags : {kAll, kAll | MIRROR_BIDIRECTIONAL}) {
        Start(Disk(flags));
        // Neither time nor size changes, so nothing but the content shows that this is another
        // picture.
        Write("C:\\From\\Today", "M");
        Sleep(1'000);
        EXPECT_EQ(Tree("C:\\To"), "Monday=M Sub() Today=M Tuesday=T");
        Write("C:\\From\\Today", "T");
        Sleep(1'000);
        EXPECT_EQ(Tree("C:\\To"), "Monday=M Sub() Today=T Tuesday=T");
    }
    // When both ways are open, the older picture must not have come back from To either.
    EXPECT_EQ(Tree("C:\\From"), Tree("C:\\To"));
}

TEST_F(MirrorTest, LeavesLargeFilesSomeRest) {
    // Writes 20 MB and, a second later, gives the first character of the copy, which tells the
    // version.
    const auto write = [](const char* text, int time) {
        Write("C:\\From\\Log", text + std::string(20'000'000, ' '), time);
        Sleep(1000);
        std::string copy;
        platform::ReadWhole("C:\\To\\Log", copy);
        return copy.substr(0, 1);
    };
    Start(Disk(kAll));
    EXPECT_EQ(write("1", 1), "1");
    // The first version has just been copied, so this one and the next have to wait.
    EXPECT_EQ(write("2", 2), "1");
    EXPECT_EQ(write("3", 3), "1");
    // When the wait is over the latest version goes across. The second never does, which is why
    // the log has just two copies.
    Sleep(10'000);
    EXPECT_EQ(TakeLog().size(), 4u) << "the mirror, a folder, and two copies";
    std::string copy;
    platform::ReadWhole("C:\\To\\Log", copy);
    EXPECT_EQ(copy[0], '3');
    // After another rest, a new version is again copied within the second.
    Sleep(10'000);
    EXPECT_EQ(write("4", 4), "4");
}

TEST_F(MirrorTest, CopiesWhatChangesWhileALargeFileIsOnItsWay) {
    // An older copy gives the worker two times to compare for the film, and so a reason to ask the
    // hook below.
    Write("C:\\To\\film", "old");
    Write("C:\\From\\film", std::string(20'000'000, 'x'), 1);
    Write("C:\\From\\note", "1");
    MirrorHost host = m_host;
    host.usesFatTolerance = [] {  // asked for just before the film is copied
        // The watch has to exist before the changes, or it could miss them.
        platform::FolderWatch watch(*platform::NativePath("C:\\From"));
        platform::Delete("C:\\From\\note");
        Write("C:\\From\\schedule", "1");
        // Holds the worker here until the system has reported the changes, so they are there to be
        // found before the film is copied.
        watch.Changed().Wait(10'000);
        return false;
    };
    // Without MIRROR_RECURSIVE no Sub is made, which keeps the log to three lines.
    m_worker = CLxMirrorWorker::Make(Disk(kAll & ~MIRROR_RECURSIVE), host);
    EXPECT_TRUE(m_worker->Start());
    // The schedule overtakes the film, though it was made later. The note was there at the start,
    // but is gone before its turn and is neither copied nor reported as an error.
    EXPECT_THAT(m_log, ElementsAre(HasSubstr("Starting"), HasSubstr("From\\schedule "), HasSubstr("From\\film ")));
}

TEST_F(MirrorTest, CopiesLogsOfPlaysMoreSeldomTheLargerTheyAre) {
    const auto copyAfter = [](const char* text, int time, int seconds) {
        Write("C:\\From\\LXRTL.mdb", text + std::string(10'000'000, ' '), time);
        Sleep(seconds * 1000);
        std::string copy;
        platform::ReadWhole("C:\\To\\LXRTL.mdb", copy);
        return copy.substr(0, 1);
    };
    Start(Disk(kAll));
    // The second version is still waiting after 30 seconds, and the third is there after 45. The
    // plain file of 20 MB above needed less than 13, although it is twice as large.
    EXPECT_EQ(copyAfter("1", 1, 1), "1");
    EXPECT_EQ(copyAfter("2", 2, 30), "1");
    EXPECT_EQ(copyAfter("3", 3, 15), "3");
}

// A computer that is back within seconds was never missed.
TEST_F(MirrorTest, CopiesAgainWhatTheOtherSideLostWithItsPower) {
    Start(Disk(kAll));
    Write("C:\\From\\a", "text");
    Write("C:\\From\\b", "text");
    Sleep(1000);
    // Empty, but with the time of the good copy, so a comparison of times alone would find nothing
    // to do.
    Write("C:\\To\\a", "");
    platform::Delete("C:\\To\\b");
    // Nothing changes in From, so the worker has to find the damage by looking at To.
    Sleep(70'000);
    EXPECT_EQ(Tree("C:\\To"), "Sub() a=text b=text");
}

TEST_F(MirrorTest, LeavesReadOnlyFilesAlone) {
    Write("C:\\From\\a", "new", 5);
    Write("C:\\To\\a", "old");
    Write("C:\\To\\b", "old");
    for (const char* path : {"C:\\To\\a", "C:\\To\\b"}) platform::SetReadOnly(path, true);
    Start(Disk(kAll));
    EXPECT_EQ(Tree("C:\\To"), "Sub() a=old b=old");
    EXPECT_THAT(m_log, Contains(HasSubstr("4 Disk             Error Copying Newer File --")));
    // The flag allows read-only files to be deleted, so b goes. It does not allow them to be
    // overwritten: a stays old.
    Start(Disk(kAll | MIRROR_DELETE_READONLY));
    EXPECT_EQ(Tree("C:\\To"), "Sub() a=old");
}

// Nobody can tell what was made while it did not run from what was deleted then.
TEST_F(MirrorTest, BeginsWithAllThatIsOnEitherSide) {
    Write("C:\\From\\a", "1");
    platform::MakeFolder("C:\\To\\Made");
    for (const char* path : {"C:\\To\\b", "C:\\To\\Made\\c"}) Write(path, "1");
    // The first pass of a two-way mirror joins both sides and deletes nothing.
    Start(Disk(kAll | MIRROR_BIDIRECTIONAL));
    for (const char* folder : {"C:\\From", "C:\\To"}) EXPECT_EQ(Tree(folder), "Made(c=1) Sub() a=1 b=1");
    // From now on the worker knows that both sides had b, so its absence is a deletion and not a
    // new file in To.
    platform::Delete("C:\\From\\b");
    Sleep(1000);
    EXPECT_EQ(Tree("C:\\To"), "Made(c=1) Sub() a=1");
}

TEST_F(MirrorTest, SendsChangesBothWays) {
    const auto await = [](const char* folder, const char* expected) {
        Sleep(1000);
        EXPECT_EQ(Tree(folder), expected);
    };
    Write("C:\\From\\a", "1");
    Write("C:\\To\\new", "1");  // while nobody mirrored
    platform::MakeFolder("C:\\To\\lost+found");
    Start(Disk(kAll | MIRROR_BIDIRECTIONAL));
    EXPECT_EQ(Tree("C:\\From"), "Sub() a=1 new=1");
    // Success shows that the folder was still there. It is missing from the tree of From above, so
    // it was neither copied nor deleted.
    EXPECT_EQ(platform::RemoveFolder("C:\\To\\lost+found"), 0u) << "the disk's own";
    // This file came from To. Deleting it here must delete the original, not fetch it again.
    platform::Delete("C:\\From\\new");
    await("C:\\To", "Sub() a=1");
    Write("C:\\To\\b", "1");
    Write("C:\\To\\a", "2", 1);
    await("C:\\From", "Sub() a=2 b=1");
    platform::Delete("C:\\From\\a");
    await("C:\\To", "Sub() b=1");
    platform::Delete("C:\\To\\b");
    await("C:\\From", "Sub()");
    Write("C:\\To\\c", "1");
    Write("C:\\From\\d", "1");
    await("C:\\From", "Sub() c=1 d=1");
    await("C:\\To", "Sub() c=1 d=1");
    // Both sides change from file to folder in the same way, which must not count as a conflict.
    // Removing the folder afterwards still has to reach the other side.
    for (const char* file : {"C:\\From\\c", "C:\\To\\c"}) {  // another mirror brings a folder in its place
        platform::Delete(file);
        platform::MakeFolder(file);
    }
    await("C:\\To", "Sub() c() d=1");
    platform::RemoveFolder("C:\\To\\c");
    await("C:\\From", "Sub() d=1");
}

// Renamed, or a drive that is away: its files were not deleted.
TEST_F(MirrorTest, WaitsForAFolderThatIsLost) {
    Write("C:\\From\\a", "1");
    Start(Disk(kAll));
    // Empties the log, so that the next check sees just the loss of the folder.
    TakeLog();
    platform::Move("C:\\From", "C:\\Away");
    Sleep(10'000);
    EXPECT_EQ(Tree("C:\\To"), "Sub() a=1");
    EXPECT_THAT(TakeLog(), ElementsAre("10 Disk             Disk notification has been terminated with\nC:\\From   "
                                       "Mirror execution has been suspended."));
    platform::Move("C:\\Away", "C:\\From");
    Sleep(10'000);
    EXPECT_THAT(TakeLog(), ElementsAre("7 Disk             Disk notification has been recovered with\nC:\\From   "
                                       "Mirror execution is resumed."));
    // The worker must follow the folder again after it has come back, not just report that it has.
    Write("C:\\From\\b", "1");
    Sleep(1000);
    EXPECT_EQ(Tree("C:\\To"), "Sub() a=1 b=1");
}

TEST_F(MirrorTest, TouchesNothingWhenASideIsMissing) {
    Write("C:\\To\\a", "1");
    CLxMirrorDef mirror = Disk(kAll);
    // Three sources that cannot be used: a folder that does not exist, a computer that cannot be
    // reached, and none at all. An absent source must not be read as an empty one, or a would be
    // deleted.
    mirror.source = "C:\\None";
    Start(mirror);
    mirror.source = "\\\\North\\Data";
    Start(mirror);
    mirror.source = "";
    Start(mirror);
    EXPECT_EQ(Tree("C:\\To"), "a=1");
    // Drops the lines about starting and stopping, which the test does not check.
    std::erase_if(m_log, [](const std::string& line) { return !line.starts_with("10 Error"); });
    EXPECT_THAT(m_log, ElementsAre(HasSubstr("Disk  -- Invalid Source  ( Error Code:2 )\nC:\\None   The file"),
                                   HasSubstr("Disk  -- Could not open network connection\n\\\\North\\Data   "),
                                   "10 Error Starting mirror Disk  -- No Source Specified"));
}

TEST_F(MirrorTest, TakesUpAFolderThatComesLate) {
    platform::Move("C:\\From", "C:\\Away");
    Write("C:\\To\\old", "1");
    Start(Disk(kAll));
    Sleep(60'000);
    EXPECT_EQ(Tree("C:\\To"), "old=1");
    EXPECT_THAT(TakeLog(), testing::SizeIs(3)) << "it is told once";
    Write("C:\\Away\\a", "1");
    // From here on it is an ordinary first pass: a is copied, and old is deleted as it has no
    // source.
    platform::Move("C:\\Away", "C:\\From");
    Sleep(6'000);
    EXPECT_EQ(Tree("C:\\To"), "Sub() a=1");
}

// A disk that is not mounted, or new.
TEST_F(MirrorTest, TakesAnEmptyFolderForNoProofThatFilesWereDeleted) {
    // From is left with a folder of the system's, an empty folder and a database with its journal.
    // None of these proves that the disk with the real files is there.
    platform::Move("C:\\From\\Sub", "C:\\From\\System Volume Information");
    platform::MakeFolder("C:\\From\\Lib");
    Write("C:\\From\\LxGroup.mdb", "1");
    Write("C:\\From\\LxGroup.mdb-journal", "1");
    Write("C:\\To\\a", "1");
    Write("C:\\To\\b", "1");
    Start(Disk(kAll));
    // The loss of a journal must not count as a sign that files are being deleted.
    platform::Delete("C:\\From\\LxGroup.mdb-journal");
    Sleep(60'000);
    EXPECT_EQ(Tree("C:\\To"), "Lib() LxGroup.mdb=1 a=1 b=1");
    // One real file does not condemn the rest: a has not been seen in From, so it stays.
    Write("C:\\From\\b", "1");
    Sleep(1'000);
    EXPECT_EQ(Tree("C:\\To"), "Lib() LxGroup.mdb=1 a=1 b=1") << "they are being copied back";
    // The worker has seen b in From, so this deletion is real and passes on. After it, From again
    // has no files to go by, and a survives the restart too.
    platform::Delete("C:\\From\\b");
    Sleep(1'000);
    EXPECT_EQ(Tree("C:\\To"), "Lib() LxGroup.mdb=1 a=1") << "this one was";
    Start(Disk(kAll));
    EXPECT_EQ(Tree("C:\\To"), "Lib() LxGroup.mdb=1 a=1");

    // Both ways, what is missing in From is fetched from To.
    Write("C:\\To\\c", "1");
    Start(Disk(kAll | MIRROR_BIDIRECTIONAL));
    EXPECT_EQ(Tree("C:\\From"), "Lib() LxGroup.mdb=1 System Volume Information() a=1 c=1");
}

TEST_F(MirrorTest, WhatWasDeletedWhileASideWasAwayStaysAway) {
    for (const char* folder : {"Old", "Both", "Kept"}) {
        platform::MakeFolder(std::string("C:\\From\\") + folder);
        for (const char* file : {"1", "2"}) Write(std::string("C:\\From\\") + folder + "\\" + file, "1");
    }
    for (const char* file : {"a", "b", "c"}) Write(std::string("C:\\From\\") + file, "1");
    Start(Disk(kAll | MIRROR_BIDIRECTIONAL));
    const auto deleteAll = [](const std::string& folder) {
        for (const char* file : {"\\1", "\\2"}) platform::Delete(folder + file);
        EXPECT_EQ(platform::RemoveFolder(folder), 0u);
    };
    for (const char* side : {"C:\\To", "C:\\From"}) {
        platform::Move(side, "C:\\Away");
        Sleep(10'000);
        // Made a std::string to compare the text, since two pointers to characters would compare
        // addresses.
        const std::string here = side == std::string("C:\\To") ? "C:\\From\\" : "C:\\To\\";
        // Each side deletes something while they are apart: a and Old go here, b and Both on the
        // side that is away. The worker must remember what both had, or it would bring these back
        // as new files.
        platform::Delete(here + "a");
        platform::Delete("C:\\Away\\b");
        deleteAll(here + "Old");
        deleteAll("C:\\Away\\Both");
        // Both was deleted on one side and got a new file on the other. The folder survives for
        // the new file, but its old files 1 and 2 do not.
        Write(here + "Both\\new", "1");
        platform::MakeFolder("C:\\Away\\Made");
        platform::Move("C:\\Away", side);
        Sleep(10'000);
        for (const char* folder : {"C:\\From", "C:\\To"})
            EXPECT_EQ(Tree(folder), "Both(new=1) Kept(1=1 2=1) Made() Sub() c=1") << folder << " after " << side;

        // Once more from the other side.
        platform::RemoveFolder("C:\\From\\Made");
        platform::Delete("C:\\From\\Both\\new");
        // Brings back what was deleted, partly from this side and partly from the other. Names
        // that were deleted before must now pass as new, and the second round needs the tree it
        // began with.
        for (const char* file : {"a", "b", "Both\\1", "Both\\2"}) Write(std::string("C:\\From\\") + file, "1", 1);
        platform::MakeFolder("C:\\To\\Old");
        for (const char* file : {"1", "2"}) Write(std::string("C:\\To\\Old\\") + file, "1", 1);
        Sleep(10'000);
        EXPECT_EQ(Tree("C:\\From"), "Both(1=1 2=1) Kept(1=1 2=1) Old(1=1 2=1) Sub() a=1 b=1 c=1");
        EXPECT_EQ(Tree("C:\\To"), Tree("C:\\From"));
    }
}

TEST_F(MirrorTest, TellsOnceWhatItCannotCopyAndTriesAgain) {
    Write("C:\\From\\a", "new", 5);
    Write("C:\\To\\a", "old");
    platform::SetReadOnly("C:\\To\\a", true);
    // Made by its native path, as the mirror has no way to write this letter and logs a question
    // mark for it. The filter of the first run takes one of the two files and not the other.
    std::ofstream(*platform::NativePath("C:\\From") / "\u0416.txt");
    std::ofstream(*platform::NativePath("C:\\From") / "\u0416.dat");
    Start(Disk(kAll, "txt;"));
    // Gone before the log is emptied, so that nothing it says on its way out is counted below.
    m_worker.reset();
    EXPECT_THAT(m_log, Contains(HasSubstr("C:\\From\\?.txt\nIts name has letters")));
    TakeLog();
    Start(Disk(kAll));
    // The copy fails for an hour, yet the log does not grow. That the worker still tries shows
    // when the file becomes writable and is replaced within 65 seconds.
    Sleep(3'600'000);
    EXPECT_THAT(TakeLog(), testing::SizeIs(4)) << "an hour long";
    platform::SetReadOnly("C:\\To\\a", false);
    Sleep(65'000);
    EXPECT_EQ(Tree("C:\\To"), "Sub() a=new");
}

// A person puts one into the place of the other, or a link where a folder was.
TEST_F(MirrorTest, PutsFilesInThePlaceOfFoldersWhereOneSideHasChanged) {
    for (const char* name : {"One", "Both"}) {
        platform::MakeFolder(std::string("C:\\From\\") + name);
        Write(std::string("C:\\From\\") + name + "\\a", "1");
    }
    Write("C:\\From\\file", "1");
    Start(Disk(kAll | MIRROR_BIDIRECTIONAL));
    for (const char* name : {"One", "Both"}) {
        // In To both folders give way to files. One has not changed in From, so there the file
        // wins on both sides.
        std::filesystem::remove_all(*platform::NativePath(std::string("C:\\To\\") + name));
        Write(std::string("C:\\To\\") + name, "2");
    }
    // Now Both has changed on either side, so neither version may replace the other. They stay as
    // they are, and the log tells of it.
    Write("C:\\From\\Both\\b", "3");
    platform::Delete("C:\\From\\file");
    platform::MakeFolder("C:\\From\\file");
    Write("C:\\From\\file\\c", "4");
    std::filesystem::rename(*platform::NativePath("C:\\From\\Sub"), m_root.Folder() / "larger");
    // The link takes the place of Sub, and its target lies outside the mirrored folders. Tree
    // follows it and shows d in From, but the worker does not, and the old Sub stays in To.
    std::filesystem::create_symlink(m_root.Folder() / "larger", *platform::NativePath("C:\\From") / "Sub");
    Write("C:\\From\\Sub\\d", "5");
    Sleep(2'000);
    EXPECT_EQ(Tree("C:\\From"), "Both(a=1 b=3) One=2 Sub(d=5) file(c=4)");
    EXPECT_EQ(Tree("C:\\To"), "Both=2 One=2 Sub() file(c=4)");
    EXPECT_THAT(m_log, Contains(HasSubstr("C:\\From\\Both\nis a file on one side, and a folder on the other.")));
    EXPECT_THAT(m_log, Contains(HasSubstr("C:\\From\\Sub\nis a link to another folder, which is not mirrored.")));
}

TEST_F(MirrorTest, KeepsCopiesOfWhatLinksLeadToWhileItsDiskIsAway) {
    platform::MakeFolder("C:\\Disk");
    Write("C:\\Disk\\Film", "1");
    const auto link = *platform::NativePath("C:\\From") / "Film";
    // A link to a file is followed: To gets the content of Film.
    std::filesystem::create_symlink(*platform::NativePath("C:\\Disk\\Film"), link);
    Write("C:\\From\\Sub\\a", "1");
    Start(Disk(kAll));
    platform::Move("C:\\From\\Sub", "C:\\Disk\\Sub");
    std::filesystem::create_symlink(*platform::NativePath("C:\\Disk\\Sub"), link.parent_path() / "Sub");
    // Both links now lead nowhere. That must not pass for a deletion, even after two hours.
    platform::Move("C:\\Disk", "C:\\Away");
    Sleep(2 * 3'600'000);
    EXPECT_EQ(Tree("C:\\To"), "Film=1 Sub(a=1)");
    // Removing the link itself is a deletion, so its copy goes. The link for Sub is still there,
    // and so is the copy of Sub.
    std::filesystem::remove(link);
    Sleep(1'000);
    EXPECT_EQ(Tree("C:\\To"), "Sub(a=1)");
}

TEST_F(MirrorTest, LeavesTwoOfANameAloneThatDifferInCapitals) {
    const auto from = *platform::NativePath("C:\\From");
    Write("C:\\From\\A.txt", "1");
    Start(Disk(kAll | MIRROR_BIDIRECTIONAL));
    // The second of the pair is left alone when it appears and also when it changes.
    for (const char* contents : {"2", "3"}) {
        std::ofstream(from / "a.txt") << contents;
        platform::SetWriteTime("C:\\From\\a.txt", 0x01D0000000000000 + 50'000'000);
        Sleep(1'000);
        EXPECT_EQ(Tree("C:\\To"), "A.txt=1 Sub()");
    }
    EXPECT_THAT(m_log, Contains(HasSubstr("There are two of this name, but for capitals.")));
    Start(Disk(kAll | MIRROR_BIDIRECTIONAL));
    EXPECT_EQ(Tree("C:\\To"), "A.txt=1 Sub()");
    // With its rival gone, a.txt is copied. The file in To keeps the spelling it had, so the
    // content is 3 under the name A.txt.
    std::filesystem::remove(from / "A.txt");
    Sleep(1'000);
    EXPECT_EQ(Tree("C:\\To"), "A.txt=3 Sub()");
    for (const bool isThere : {true, false, true}) {
        m_log.clear();
        // The casts give both branches the type void. The call to remove finds the one in
        // std::filesystem through its argument.
        isThere ? static_cast<void>(std::ofstream(from / "A.txt")) : static_cast<void>(remove(from / "A.txt"));
        Sleep(1'000);
        // One line when the second file appears, none when it goes, and one again when it returns.
        EXPECT_EQ(m_log.size(), isThere) << "it is told each time";
    }
}

TEST_F(MirrorTest, LeavesTheLogsOfMirrorsAndTheJournalsOfDatabasesAlone) {
    // Main.log and Main.old.log belong to the Main.MRX beside them and are not copied. Other.log
    // has no such file, so it is an ordinary one.
    for (const char* file : {"Main.MRX", "Main.log", "Main.old.log", "Other.log", "Plays.mdb-journal"})
        Write(std::string("C:\\From\\") + file, "1");
    Write("C:\\To\\Theirs.MRX", "1");
    Write("C:\\To\\Theirs.log", "1");
    // Without MIRROR_DELETE the files that only To has are kept.
    Start(Disk(kAll & ~MIRROR_DELETE));
    EXPECT_EQ(Tree("C:\\To"), "Main.MRX=1 Other.log=1 Sub() Theirs.MRX=1 Theirs.log=1");
}

TEST_F(MirrorTest, NeverCopiesAFolderIntoItself) {
    Write("C:\\From\\a", "1");
    // Through this link the destination lies inside the source although the two paths do not show
    // it.
    std::filesystem::create_symlink(*platform::NativePath("C:\\From"), m_root.Folder() / "drive_c/Link");
    CLxMirrorDef mirror = Disk(kAll);
    mirror.destination = "C:\\From\\Sub";
    // Sub must get a and not a Sub of its own, or each pass would go one level deeper.
    for (const char* source : {"C:\\From", "C:\\Link"}) {
        mirror.source = source;
        Start(mirror);
        EXPECT_EQ(Tree("C:\\From"), "Sub(a=1) a=1") << source;
    }
    // Now the source lies inside the destination, which is still reached through the link. Sub has
    // no counterpart in the source, but deleting it as a leftover would delete the source itself.
    std::swap(mirror.source, mirror.destination);
    Start(mirror);
    EXPECT_EQ(Tree("C:\\From"), "Sub(a=1) a=1");
}

TEST_F(MirrorTest, RunsAllThatAreEnabledInAFile) {
    Write("C:\\From\\a", "1");
    Mirrors file;
    *file.AddMirror("Disk", MirrorType::Disk) = Disk(kAll);
    // No flags, so it is not started and the log does not mention it.
    file.AddMirror("Off", MirrorType::Disk)->flags = 0;
    // It has no source, so it is started but fails, and does not count among those that run.
    file.AddMirror("Bad", MirrorType::Disk);
    CLxMirrorWorkerList mirrors;
    int running = -1;
    mirrors.StartAll(file.Slots(), m_host, [&](int count) { running = count; });
    Sleep(100);
    EXPECT_EQ(running, 1);
    // Stops just the one that runs: the log has no such line for Bad.
    mirrors.StopAll();
    EXPECT_THAT(m_log, ElementsAre("7 Starting mirror Disk", HasSubstr("Creating"), HasSubstr("Copying"),
                                   "7 Starting mirror Bad", HasSubstr("No Source"), "7 Stopping mirror Disk"));
}

}  // namespace

}  // namespace mirror
