/*
 * Checks how paths are taken apart and which files SiteFiles brings from C:\Data to C:\Site, both
 * in a root folder made for the test. The fixture lays out one library with two files and a script
 * beside the sign, and Write gives each file a chosen hour, so that older and newer are certain.
 * The carry function serves as the hook into a running copy: through it the tests change files,
 * stop the sending or hold a process that is to be killed.
 */
#include "services/remote/site_files.h"

#include <fstream>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "libs/datafile/registry.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/store/record_set.h"
#include "platform/testing/other_process.h"
#include "platform/testing/test_root.h"
#include "platform/time/clock.h"

namespace remoteservice {

namespace {

// Both end with a backslash, so a file name can be put right behind them.
constexpr char kFrom[] = "C:\\Data\\16x80.Mono1.I.Sign\\Default.Lib\\";
constexpr char kTo[] = "C:\\Site\\16x80.Mono1.I.Sign\\Default.Lib\\";

TEST(UpdatePaths, HaveTheirParts) {
    const auto parts = [](std::string_view path) {
        const UpdatePath found = ParseUpdatePath(path);
        return found.share + "|" + found.sign + "|" + found.library + "|" + found.file;
    };
    EXPECT_EQ(parts("C:\\Data\\Main.sign\\News.lib\\Intro.sqx"), "C:\\Data|MAIN|News|Intro.sqx");
    EXPECT_EQ(parts("\\\\North\\Data\\Main.Sign\\News.Lib\\Week.SDX"), "\\\\North\\Data|MAIN|News|Week.SDX");
    EXPECT_EQ(parts("C:\\Data\\Main.Sign\\News.Lib"), "C:\\Data|MAIN|News|");
    EXPECT_EQ(parts("C:\\Data\\Main.Sign\\Intro.SQX"), "C:\\Data|MAIN||Intro.SQX");
    EXPECT_EQ(parts("C:\\Data"), "C:\\Data|||");
    // A library that lies in no sign's folder is not recognised, so all of it is share.
    EXPECT_EQ(parts("C:\\News.Lib\\Intro.SQX"), "C:\\News.Lib\\Intro.SQX|||");
    // Endings count only as a whole: .Signs and .Library are ordinary folders and belong to the
    // share.
    EXPECT_EQ(parts("C:\\City.Signs\\My.Library\\Main.Sign\\News.Lib\\a.avi"),
              "C:\\City.Signs\\My.Library|MAIN|News|a.avi");
}

class SiteFilesTest : public testing::Test {
protected:
    SiteFilesTest() {
        for (const char* folder :
             {"C:\\Site", "C:\\Data", "C:\\Data\\16x80.Mono1.I.Sign", "C:\\Data\\16x80.Mono1.I.Sign\\Default.Lib"})
            platform::MakeFolder(folder);
        Write(std::string(kFrom) + "A.SQX", "new A", 2);
        Write(std::string(kFrom) + "B.SQX", "new B", 2);
        Write("C:\\Data\\Night.SCX", "script", 2);
    }
    // Files of some hour of the same day.
    static void Write(const std::string& path, std::string_view text, int64_t hour) {
        EXPECT_EQ(platform::WriteWhole(path, text), 0u);
        // Set after the writing, which would otherwise leave the present time.
        EXPECT_EQ(platform::SetWriteTime(path, 0x01DC000000000000 + hour * 3600 * platform::kTicksPerSecond), 0u);
    }
    static std::string Read(const std::string& path) {
        std::string text;
        // "none" stands for a file that cannot be read, so no test file may have that content.
        return platform::ReadWhole(path, text) ? "none" : text;
    }
    void Send(const char* source, const char* option) {
        // Each call has a SiteFiles of its own, so neither a stop nor the list of sent files
        // carries over; only the failures add up.
        SiteFiles([](size_t) { return true; }, m_failures).SendItem(source, "C:\\Site", option);
    }

    platform::TestRoot m_root;
    Failures m_failures;
};

TEST_F(SiteFilesTest, BringWhatIsMissingOrOlder) {
    Send("C:\\Data\\16x80.Mono1.I.Sign\\Default.Lib\\A.SQX", "NEWER");
    EXPECT_EQ(Read(std::string(kTo) + "A.SQX"), "new A");
    EXPECT_EQ(Read(std::string(kTo) + "B.SQX"), "none");

    // "old A" is as long as "new A", so the size cannot mark it as torn. Its time is cut to the
    // whole second, as some shares do, and it must pass for equally new and stay.
    Write(std::string(kTo) + "A.SQX", "old A", 2);
    platform::FileInfo info;
    platform::GetInfo(std::string(kTo) + "A.SQX", info);
    platform::SetWriteTime(std::string(kTo) + "A.SQX", info.writeTime - info.writeTime % platform::kTicksPerSecond);
    // Equal in length again, so only the hour, 1 against 2, makes it go.
    Write(std::string(kTo) + "B.SQX", "older", 1);
    Send("C:\\Data", "NEWER");
    EXPECT_EQ(Read(std::string(kTo) + "A.SQX"), "old A");
    EXPECT_EQ(Read(std::string(kTo) + "B.SQX"), "new B");
    EXPECT_EQ(Read("C:\\Site\\Night.SCX"), "script");

    platform::GetInfo(std::string(kFrom) + "B.SQX", info);
    EXPECT_EQ(platform::WriteWhole(std::string(kFrom) + "B.SQX", "saved twice in a second"), 0u);
    // The source is now a millisecond newer than the time it had when it was sent, and longer as
    // well.
    platform::SetWriteTime(std::string(kFrom) + "B.SQX", info.writeTime + platform::kTicksPerMillisecond);
    Send("C:\\Data", "NEWER");
    EXPECT_EQ(Read(std::string(kTo) + "B.SQX"), "saved twice in a second");

    Write(std::string(kTo) + "B.SQX", "", 2);  // lost in a power cut
    platform::GetInfo(std::string(kFrom) + "B.SQX", info);
    // With the very time of the source the file is not older; that it is empty has to be enough.
    platform::SetWriteTime(std::string(kTo) + "B.SQX", info.writeTime);
    Send("C:\\Data", "NEWER");
    EXPECT_EQ(Read(std::string(kTo) + "B.SQX"), "saved twice in a second");

    // An empty file is replaced even when it is newer, 3 against 2.
    Write(std::string(kTo) + "B.SQX", "", 3);  // with the time when it came
    Send("C:\\Data", "NEWER");
    EXPECT_EQ(Read(std::string(kTo) + "B.SQX"), "saved twice in a second");

    // A hundred years ahead: by plain comparison it would be newer for good and never replaced.
    Write(std::string(kTo) + "B.SQX", "by a clock that was wrong", 24 * 365 * 100);
    Send("C:\\Data", "NEWER");
    EXPECT_EQ(Read(std::string(kTo) + "B.SQX"), "saved twice in a second");

    // A.SQX was left alone until now because it was not older; ALWAYS replaces it all the same.
    Send("C:\\Data\\16x80.Mono1.I.Sign", "ALWAYS");
    EXPECT_EQ(Read(std::string(kTo) + "A.SQX"), "new A");
    EXPECT_EQ(m_failures.count, 0) << m_failures.first;
}

// At the site it would be taken for one of the next schedule of that name.
TEST_F(SiteFilesTest, LeaveTheJournalsOfSchedulesHere) {
    Write(std::string(kFrom) + "Week.SDX-journal", "half of a change", 2);
    // ALWAYS skips the comparison of times, so only the check for journals can keep the file here.
    Send("C:\\Data", "ALWAYS");
    EXPECT_EQ(Read(std::string(kTo) + "A.SQX"), "new A");
    EXPECT_FALSE(platform::Exists(std::string(kTo) + "Week.SDX-journal"));
}

TEST_F(SiteFilesTest, BringAScheduleWhoseSaveWasCutOff) {
    platform::DrivenClock clock;
    const std::string week = std::string(kFrom) + "Week.SDX";
    platform::Database schedule;
    ASSERT_EQ(schedule.Open(week, platform::DbOpen::Create), 0u);
    ASSERT_EQ(schedule.Run("CREATE TABLE [LxSched] ([Index] TEXT)"), 0u);
    schedule.Close();
    ASSERT_EQ(platform::SetWriteTime(week, 0x01D0000000000000), 0u);
    // The journal beside the schedule must neither keep the schedule from being sent nor count as
    // a failure.
    Write(week + "-journal", "half of a change", 2);
    Send("C:\\Data", "NEWER");
    EXPECT_TRUE(platform::Exists(std::string(kTo) + "Week.SDX"));
    EXPECT_EQ(m_failures.count, 0) << m_failures.first;
}

TEST_F(SiteFilesTest, BringEveryFileToThePlaceThatItHasHere) {
    // Makes C:\Data a share that ShareOf finds. Otherwise the folder Transitions would be the
    // share, and Door.bmp would land directly in C:\Site.
    CLxRegistry::SetFileLocations("C:\\Orvid", "C:\\Data");
    platform::MakeFolder("C:\\Data\\Transitions");
    for (const char* file : {"16x80.Mono1.I.Sign\\Default.Lib\\Film.avi", "Night.SCX", "Transitions\\Door.bmp"}) {
        // Each file holds its own path, so one that landed in the place of another would show.
        Write(std::string("C:\\Data\\") + file, file, 2);
        Send((std::string("C:\\Data\\") + file).c_str(), "NEWER");
        EXPECT_EQ(Read(std::string("C:\\Site\\") + file), file);
    }
    // Outside the data folder the file's own folder is the share, so only the name is kept.
    Write("C:\\Elsewhere.spx", "palette", 2);
    Send("C:\\Elsewhere.spx", "NEWER");
    EXPECT_EQ(Read("C:\\Site\\Elsewhere.spx"), "palette");
    EXPECT_EQ(m_failures.count, 0) << m_failures.first;
}

TEST_F(SiteFilesTest, GoOnAfterAFileThatCannotBeSent) {
    Write("C:\\Site\\Night.SCX", "theirs", 1);
    // Makes the folders at the site, which the next two files need.
    Send("C:\\Data\\16x80.Mono1.I.Sign", "NEWER");
    Write(std::string(kTo) + "A.SQX", "protected", 1);
    Write(std::string(kTo) + "B.SQX", "older", 1);
    // It is older and so due to be sent, but cannot be replaced. B.SQX comes after it in the order
    // of names and shows that the sending went on.
    platform::SetReadOnly(std::string(kTo) + "A.SQX", true);
    Send("C:\\Data\\16x80.Mono1.I.Sign\\Default.Lib", "NEWER");
    EXPECT_EQ(Read(std::string(kTo) + "A.SQX"), "protected");
    EXPECT_EQ(Read(std::string(kTo) + "B.SQX"), "new B");
    EXPECT_EQ(m_failures.count, 1);
    EXPECT_THAT(m_failures.first, testing::StartsWith(std::string(kFrom) + "A.SQX to "));
    m_failures = {};
    const auto library = *platform::NativePath(std::string(kFrom));
    // Written by its native path, since the name cannot be expressed in the letters that signs
    // know.
    std::ofstream(library / "\u0141\u00F3d\u017A.SQX") << "a name that signs do not know";
    Send("C:\\Data", "NEWER");
    // A.SQX is still protected and fails again, but Read reports the name before any file of the
    // library is copied, so that is the first failure.
    EXPECT_THAT(m_failures.first, testing::HasSubstr("Rename it."));
    platform::MakeFolder("C:\\Films");
    // The first does not exist and fails at the start of SendItem; the second exists but holds
    // nothing of a sign. Either way there is exactly one message.
    for (const char* lacking : {"C:\\Data\\None.Sign", "C:\\Films"}) {
        m_failures = {};
        Send(lacking, "NEWER");
        EXPECT_EQ(m_failures.count, 1) << lacking;
    }
}

TEST_F(SiteFilesTest, BringNothingHalfOfWhatIsStillBeingWritten) {
    const platform::DrivenClock clock;
    int pieces = 0, most = 3;
    const auto send = [&] {
        // The first calls, up to the number in most, each add a plus to the source, so it grows
        // under the copy. The call with 0 before each look counts among them.
        SiteFiles files(
            [&](size_t) {
                platform::File writer;
                if (++pieces > most) return true;
                writer.Open(std::string(kFrom) + "A.SQX", platform::Access::ReadWrite, platform::Share::ReadWrite);
                writer.Seek(writer.Size());
                return writer.Write("+", 1) == 0;
            },
            m_failures);
        files.SendItem(std::string(kFrom) + "A.SQX", "C:\\Site", "ALWAYS");
    };
    send();
    // Three calls have added three pluses; the attempt that meets no further change brings the
    // whole file.
    EXPECT_EQ(Read(std::string(kTo) + "A.SQX"), "new A+++");
    EXPECT_EQ(m_failures.count, 0) << m_failures.first;
    // Far more than ten attempts use up, so the source never comes to rest. The copy of the first
    // round must remain at the site.
    most = 1000;
    send();
    EXPECT_EQ(Read(std::string(kTo) + "A.SQX"), "new A+++");
    EXPECT_EQ(m_failures.first, std::string(kFrom) + "A.SQX: It is still being written.");
}

TEST_F(SiteFilesTest, LeaveWhatTheSiteHasSavedMeanwhile) {
    const platform::DrivenClock clock;
    Write("C:\\Site\\Night.SCX", "older", 1);
    const auto save = [](size_t bytes) {
        // Not at the call with 0, which comes before the times are compared: the file has to
        // change after CopyNow has decided to send.
        if (bytes) Write("C:\\Site\\Night.SCX", "saved there", 3);
        return true;
    };
    SiteFiles(save, m_failures).SendItem("C:\\Data\\Night.SCX", "C:\\Site", "NEWER");
    EXPECT_EQ(Read("C:\\Site\\Night.SCX"), "saved there");
    // Yielding to the newer file is no failure.
    EXPECT_EQ(m_failures.count, 0) << m_failures.first;
}

TEST_F(SiteFilesTest, BringAFileAgainThatAnotherOfficeHasReplacedByAnOlderOne) {
    const platform::DrivenClock clock;
    // One object for both steps, because it remembers what it has sent.
    SiteFiles files([](size_t) { return true; }, m_failures);
    files.SendItem("C:\\Data", "C:\\Site", "NEWER");
    // Of the three files sent, one is now older there and goes again, one is newer and stays, and
    // one is gone here and is passed over.
    Write(std::string(kTo) + "A.SQX", "older", 1);
    Write(std::string(kTo) + "B.SQX", "newer", 3);
    platform::Delete("C:\\Data\\Night.SCX");
    files.LookAgainAtSent();
    EXPECT_EQ(Read(std::string(kTo) + "A.SQX"), "new A");
    EXPECT_EQ(Read(std::string(kTo) + "B.SQX"), "newer");
    EXPECT_EQ(m_failures.count, 0) << m_failures.first;
}

// Whether it is stopped or killed, the next one finds the old file and brings the new one.
TEST_F(SiteFilesTest, LeaveTheOldFileWhenTheyAreCutOff) {
    Send("C:\\Data", "NEWER");
    const std::string big(100'000, 'x');
    Write(std::string(kFrom) + "A.SQX", big, 3);
    int pieces = 0;
    // A.SQX comes first: call 1 is the look, call 2 a piece, and call 3 stops. The other files
    // return at m_isStopped without asking, so the count stays at 3.
    SiteFiles([&](size_t) { return ++pieces < 3; }, m_failures).SendItem("C:\\Data", "C:\\Site", "ALWAYS");
    EXPECT_EQ(pieces, 3) << "nothing is sent after a stop";
    EXPECT_EQ(Read(std::string(kTo) + "A.SQX"), "new A");

    platform::OtherProcess killed([] {
        Failures failures;
        // The process rests in its first call of carry and never returns, so the kill finds it
        // inside SendItem.
        SiteFiles([](size_t) -> bool { platform::OtherProcess::Rest(); }, failures)
            .SendItem("C:\\Data", "C:\\Site", "NEWER");
        return 0;
    });
    killed.Kill();
    EXPECT_EQ(Read(std::string(kTo) + "A.SQX"), "new A");
    // Nothing that the stopped or the killed one left behind may hinder the next sending.
    Send("C:\\Data", "NEWER");
    EXPECT_EQ(Read(std::string(kTo) + "A.SQX"), big);
}

}  // namespace

}  // namespace remoteservice
