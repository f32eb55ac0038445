/*
 * Pastes clips between folders of the test servers and compares the names on both sides
 * afterwards. Answers replies to the questions and keeps their texts, so a test can also show that
 * nothing was asked. The later tests add trouble: a writer killed in the middle of a change, a
 * server with two names, a folder that cannot be read, a file in use and one that cannot be
 * replaced. Throughout, cut sources may go only when they have arrived.
 */
#include "libs/commondlg/files/file_clip.h"

#include <filesystem>

#include <gmock/gmock.h>

#include "libs/commondlg/files/file_rows.h"
#include "libs/commondlg/files/servers_testing.h"
#include "platform/store/record_set.h"
#include "platform/testing/other_process.h"
#include "platform/testing/quiet_share.h"
#include "platform/window/testing/window_testing.h"

namespace {

using namespace platform;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

const std::string kSign = "16x80.Mono1.I";
const FilePlace kDefault{"C:\\Orvid", kSign, "Default"}, kGames{"C:\\Orvid", kSign, "Games"};
const FilePlace kWholeSign{"C:\\Orvid", kSign}, kNorth{"C:\\North"};
const std::string kNorthSign = "C:\\North\\16x80.Mono1.I.Sign";

class FileClips : public ServersTest {
protected:
    static std::vector<std::string> Names(const std::string& folder) {
        std::vector<std::string> names;
        for (const FileInfo& file : Find(folder + "\\*.*")) names.push_back(file.name);
        // Sorted, so that the comparisons do not depend on the order in which the folder is read.
        std::ranges::sort(names);
        return names;
    }
};

TEST_F(FileClips, StayWithSignsOfTheirType) {
    // The kind of a clip follows from what is empty: without files it is a library, without a
    // library as well it is a whole sign folder, and the script has files but no sign type.
    const FileClip files{kDefault, {"Intro.SQX"}}, library{kDefault}, sign{kWholeSign},
        script{{"C:\\Orvid"}, {"A.SCX"}};
    const FilePlace otherSign{"C:\\Orvid", "32x160.RGB16M.L", "Default"};
    const struct {
        FilePlace selected;
        // Whether each of the four clips fits when this place is selected. A server alone takes
        // all of them. Below a sign type the script drops out, because it has none, and inside
        // Games only the files are left, since the copied library is called Default. The last row
        // shows that case does not matter.
        bool files, library, sign, script;
    } cases[] = {
        {{}, false, false, false, false},
        {kNorth, true, true, true, true},
        {kWholeSign, true, true, true, false},
        {kDefault, true, true, false, false},
        {kGames, true, false, false, false},
        {otherSign, false, false, false, false},
        {{"C:\\Orvid", "16X80.mono1.i"}, true, true, true, false},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(files.FitsInto(c.selected), c.files) << c.selected.Folder();
        EXPECT_EQ(library.FitsInto(c.selected), c.library) << c.selected.Folder();
        EXPECT_EQ(sign.FitsInto(c.selected), c.sign) << c.selected.Folder();
        EXPECT_EQ(script.FitsInto(c.selected), c.script) << c.selected.Folder();
    }
    EXPECT_FALSE(FileClip().FitsInto(kNorth));
}

TEST_F(FileClips, AreCopiedAndMoved) {
    // The single No is meant for the question about replacing. The first two pastes must not ask
    // anything, or they would use it up.
    Answers answers({PromptAnswer::No});
    FileClip clip{kDefault, {"Intro.SQX", "Week.SDX"}};
    EXPECT_TRUE(Paste(clip, kDefault)) << "they are there already";
    EXPECT_TRUE(Paste(clip, kGames));
    EXPECT_THAT(Names(kGames.Folder()), ElementsAre("Goal.SQX", "Intro.SQX", "Week.SDX"));

    // Both files have been in Games since the copy above, so the cut asks about 2 files. After the
    // No it returns false, and the sources stay.
    clip.isCut = true;
    EXPECT_FALSE(Paste(clip, kGames)) << "the person keeps the older ones";
    EXPECT_TRUE(Exists(kDefault.Folder() + "\\Intro.SQX"));
    clip.files = {"Welcome.SQX"};
    EXPECT_TRUE(Paste(clip, kGames));
    EXPECT_THAT(Names(kDefault.Folder()), ElementsAre("Exit 52 closed.SQX", "Intro.SQX", "Week.SDX"));
    EXPECT_THAT(answers.Texts(), ElementsAre(StartsWith("2 of these files exist already in\n")));

    // A script has no sign type, so it lands in the server's folder itself and no sign folder is
    // made on the way.
    EXPECT_TRUE(Paste({{"C:\\Orvid"}, {"Morning.SCX"}, true}, kNorth));
    EXPECT_THAT(Names("C:\\North"), ElementsAre("Morning.SCX"));
}

TEST_F(FileClips, MissingFoldersAreMadeWhenThePersonAgrees) {
    // Messages take a reply as well as questions: Cancel refuses the sign type, the first Ok
    // closes the message about it, the second agrees to the sign type, and the last Cancel refuses
    // the library. The remaining two texts get the default reply, which agrees.
    Answers answers({PromptAnswer::Cancel, PromptAnswer::Ok, PromptAnswer::Ok, PromptAnswer::Cancel});
    EXPECT_FALSE(Paste({kDefault}, kNorth));
    EXPECT_FALSE(Paste({kDefault}, kNorth));
    // The sign folder from the second attempt is there, though empty, which is why the third
    // attempt asks about the library alone.
    EXPECT_THAT(Names(kNorthSign), IsEmpty());
    EXPECT_TRUE(Paste({kDefault}, kNorth));
    EXPECT_EQ(Names(kNorthSign + "\\Default.Lib"), Names(kDefault.Folder()));
    const std::string library = "Create Library: \n" + kNorthSign + "\\Default.Lib\\?";
    EXPECT_THAT(answers.Texts(), ElementsAre("Create Sign Type: \n" + kNorthSign + "\\?",
                                             "Cannot paste files -- Sign Type not specified",
                                             "Create Sign Type: \n" + kNorthSign + "\\?", library,
                                             "Cannot paste files -- Library not specified", library));
}

TEST_F(FileClips, WholeSignFoldersMove) {
    Answers answers;
    MakeFolder(kNorthSign);
    EXPECT_TRUE(Paste({kWholeSign, {}, true}, kNorth));
    // Each library goes after its files have arrived, and then the emptied sign folder itself.
    EXPECT_FALSE(Exists(kWholeSign.Folder()));
    EXPECT_THAT(Names(kNorthSign), ElementsAre("Default.Lib", "Games.Lib"));
    EXPECT_THAT(Names(kNorthSign + "\\Games.Lib"), ElementsAre("Goal.SQX"));
}

TEST_F(FileClips, MoveWhatWasBeforeAChangeThatACrashHasCutOff) {
    const std::string week = kDefault.Folder() + "\\Week.SDX", moved = kNorthSign + "\\Default.Lib\\Week.SDX";
    // Runs in another process: it commits 100 rows, begins to delete them and rests there until it
    // is killed. The numbers returned tell which step went wrong.
    const auto crash = [&] {
        Database own;
        if (own.Open(week, DbOpen::Create) || own.Run("CREATE TABLE T (filling TEXT)") || own.Begin()) return 1;
        for (int row = 0; row < 100; ++row)
            if (own.Run("INSERT INTO T VALUES (?)", {std::string(4000, 'x')})) return 2;
        // With so small a cache SQLite has to write changed pages into the file before any commit,
        // keeping the old ones in the journal. The file alone is then no longer what was
        // committed.
        if (own.Commit() || own.Run("PRAGMA cache_size = 1") || own.Begin() || own.Run("DELETE FROM T")) return 3;
        OtherProcess::Rest();
    };
    MakeFolder(kNorthSign);
    MakeFolder(kNorthSign + "\\Default.Lib");
    std::ignore = Delete(week);
    Answers answers;
    // Once as a single file and once as a whole library, whose listing leaves journals out. The
    // library comes second because moving it removes the source folder.
    for (const FileClip& clip : {FileClip{kDefault, {"Week.SDX"}, true}, {kDefault, {}, true}}) {
        OtherProcess(crash).Kill();
        for (const std::string& file : {week, week + "-journal"}) SetWriteTime(file, 0x01D0000000000000);
        EXPECT_TRUE(Paste(clip, kNorth));
        {
            // The inner scope closes the database before the moved file is deleted, which clears
            // the way for the next round.
            Database database;
            ASSERT_EQ(database.Open(moved, DbOpen::Read), 0u) << database.Message();
            RecordSet rows(database);
            EXPECT_EQ(rows.Open("T"), 0u);
            // All 100 rows are back, so the deletion that was never committed has been undone.
            EXPECT_EQ(rows.Count(), 100u);
        }
        EXPECT_EQ(Delete(moved), 0u);
    }
}

TEST_F(FileClips, StayWhereTheyAreBetweenTwoNamesOfAServer) {
    // The link makes C:\Again a second name for C:\Orvid, so source and target have different
    // paths but are one folder.
    std::filesystem::create_directory_symlink(*NativePath("C:\\Orvid"), *NativePath("C:\\") / "Again");
    const std::vector<std::string> all = Names(kDefault.Folder());
    Answers answers;
    // All three are cuts, where taking the two names for two folders would cost the sources. Paste
    // returns true, as everything is in its place already.
    for (const FileClip& clip : {FileClip{kDefault, {"Intro.SQX"}, true}, {kDefault, {}, true}, {kWholeSign, {}, true}})
        EXPECT_TRUE(Paste(clip, {"C:\\Again"}));
    EXPECT_EQ(Names(kDefault.Folder()), all);
    EXPECT_THAT(answers.Texts(), IsEmpty());
}

TEST_F(FileClips, SayWhatCannotBeReadInsteadOfLeavingItOut) {
    QuietShare share(*NativePath("C:\\North"), *NativePath(kDefault.Folder()));
    if (!share.IsThere()) GTEST_SKIP() << "this machine lets nobody mount a share";
    share.Fail();
    const Answers answers;
    // The library is read before the target is looked at, so the one text is the failure and there
    // is no question about missing folders.
    EXPECT_FALSE(Paste({kDefault}, kNorth));
    EXPECT_THAT(answers.Texts(),
                ElementsAre("Paste failed\n" + kDefault.Folder() + "\nThe device could not be read.\n"));
}

TEST_F(FileClips, NothingIsLostWhenOneFails) {
    // With the target folders made beforehand, no question about them comes between the texts that
    // are compared.
    MakeFolder(kNorthSign);
    MakeFolder(kNorthSign + "\\Default.Lib");
    const std::vector<std::string> all = Names(kDefault.Folder());
    const std::string used = kDefault.Folder() + "\\Week.SDX";
    {
        File open;
        // Opened without sharing, so nobody else can read or delete the file until this scope
        // ends.
        ASSERT_EQ(open.Open(used, Access::ReadWrite, Share::None), 0u);
        Answers answers;
        EXPECT_FALSE(Paste({kDefault, {}, true}, kNorth));
        EXPECT_THAT(answers.Texts(),
                    ElementsAre(AllOf(StartsWith("Paste failed\n" + used + "\n"), HasSubstr("in use"))));
        // One file that cannot be copied keeps all the sources in place, including those that
        // could have been copied.
        EXPECT_EQ(Names(kDefault.Folder()), all);

        FileWork work;
        // Deleting a folder is all or nothing here: the files that nobody uses must still be
        // there, too.
        EXPECT_FALSE(lxcmnDeleteFile(kDefault.Folder(), kDeleteWithoutAsking, &work)) << "somebody uses what is in it";
        EXPECT_THAT(work.failure, StartsWith(used + "\n"));
        EXPECT_EQ(Names(kDefault.Folder()), all);
    }
    // What cannot be replaced.
    Answers answers({PromptAnswer::Yes});
    // Clears away what the failed paste may have left, so the results do not matter.
    Delete(kNorthSign + "\\Default.Lib\\Exit 52 closed.SQX");
    Delete(kNorthSign + "\\Default.Lib\\Welcome.SQX");
    ASSERT_EQ(WriteWhole(kNorthSign + "\\Default.Lib\\Intro.SQX", "theirs"), 0u);
    // The person says Yes to replacing, but the file is read-only, so the copy fails after the
    // question. The older file must keep its contents, and the cut source must stay.
    ASSERT_EQ(SetReadOnly(kNorthSign + "\\Default.Lib\\Intro.SQX", true), 0u);
    EXPECT_FALSE(Paste({kDefault, {"Intro.SQX"}, true}, kNorth));
    EXPECT_THAT(answers.Texts().back(), StartsWith("Paste failed\n" + kDefault.Folder() + "\\Intro.SQX\n"));
    std::string theirs;
    EXPECT_EQ(ReadWhole(kNorthSign + "\\Default.Lib\\Intro.SQX", theirs), 0u);
    EXPECT_EQ(theirs, "theirs");
    EXPECT_EQ(Names(kDefault.Folder()), all);
}

}  // namespace
