/*
 * Runs backup, restore, import and report against the settings and folders of the Configuration
 * fixture, and judges them by the files written, the settings left and the texts of the prompts.
 * An Answers object made within a test takes over the prompts from then on, so its texts start
 * with the first prompt after it was made, while the fixture's own object keeps the earlier ones.
 * That makes the place where it is declared part of what a test checks. Most of the restoring
 * tests go through the dialogs; others call the import directly to see its error codes.
 */
#include "apps/shell/config/config_files.h"

#include <filesystem>

#include <gmock/gmock.h>
#include <unistd.h>

#include "apps/shell/config/config_report.h"
#include "apps/shell/config/config_testing.h"
#include "apps/shell/config/download_files.h"
#include "apps/shell/text_report.h"
#include "platform/base/root.h"
#include "platform/testing/quiet_share.h"
#include "platform/time/clock.h"

namespace shell {
namespace {

using namespace platform;
using testing::ElementsAre;
using testing::HasSubstr;

TEST_F(Configuration, ABackupGivesEverythingBack) {
    FillSettings();
    MakeFolder("C:\\Orvid");
    MakeFolder("C:\\Orvid\\Data");
    const auto before = ExportSettings(Hive::Machine, "");
    BackUpConfiguration();
    // The three changes differ in kind: a sign is overwritten, a driver is deleted and a whole key
    // is gone. The restore has to undo each to make the two exports equal.
    CLxRegistry::SetSignConfig("North", {.rows = 8});
    CLxRegistry::DeleteDriver("Mavec_0");
    CLxRegistry::DeleteRegistryKey(Hive::Machine, CLxRegistry::BuildRegistryKey("Sign Control"), "Services");
    // Declared after the backup, so that the fixture's answers hold just the message about saving,
    // and these hold the question and the result of the restore.
    const Answers yes({PromptAnswer::Yes});
    RestoreConfiguration("C:\\Orvid\\Data\\Lx_V5_10_Machine.reg");
    EXPECT_EQ(ExportSettings(Hive::Machine, ""), before);
    EXPECT_THAT(answers.Texts(), ElementsAre(HasSubstr("Machine.reg")));
    EXPECT_THAT(yes.Texts(), ElementsAre(HasSubstr("Do you wish to continue?"), HasSubstr("has been restored")));
}

TEST_F(Configuration, ABackupWaitsForNoFolderThatHangs) {
    QuietShare share;
    if (!share.IsThere()) GTEST_SKIP() << "this machine lets nobody mount a share";
    ASSERT_TRUE(CLxRegistry::SetFileLocations("C:\\Orvid", "S:\\Data"));
    share.Hang();
    const int64_t start = Ticks();
    BackUpConfiguration();
    SendReport(nullptr, "Report.Txt", "", {}, ReportTo::File);
    // The limit covers both calls together, the backup and the report, each of which has to give
    // up on the folder in time.
    EXPECT_LT(Ticks() - start, 8 * kTicksPerSecond);
    EXPECT_THAT(answers.Texts(), testing::Each(HasSubstr("The folder does not answer.")));
    // Each() also accepts an empty list, so the count is what proves that both calls told the
    // person.
    EXPECT_EQ(answers.Texts().size(), 2u);
}

// A window or a drive that was added to what the backup holds would make it another thing.
TEST_F(Configuration, ABackupReplacesWhatItHolds) {
    FillSettings();
    CLxRegistry::SetActiveCRtdFiles(std::array{std::string("C:\\Scores.crt")});
    const std::string backup = *CLxRegistry::ExportConfiguration(Hive::Machine);
    // The window, the second file and the drive are absent from the backup. An import that merely
    // wrote its own values over them would leave them behind, and the export below would differ.
    CLxRegistry::SetSignWindow("North", 4, {"South", 1, 1, true});
    CLxRegistry::SetActiveCRtdFiles(std::array{std::string("C:\\Times.crt"), std::string("C:\\Scores.crt")});
    std::array<std::string, 26> drives;
    drives[7] = "E:\\Later";
    CLxRegistry::SetDriveConversions(drives);
    EXPECT_EQ(CLxRegistry::ImportConfiguration(backup), 0u);
    EXPECT_EQ(CLxRegistry::ExportConfiguration(Hive::Machine), backup);

    CLxRegistry::SetSignConfig("Later", {.rows = 8});
    CLxRegistry::SetSignConfig("North", {.rows = 8});
    const auto before = CLxRegistry::ExportConfiguration(Hive::Machine);
    // Starts with an empty text and then cuts behind one line break after another, so that no half
    // line gives the damage away. The loop ends before a cut that lacks no more than the last two
    // characters.
    for (size_t end = 0; end + 2 < backup.size(); end = backup.find('\n', end) + 1)  // it was copied only so far
        ASSERT_EQ(CLxRegistry::ImportConfiguration(backup.substr(0, end)), kErrorInvalidData) << end;
    // Later and the changed North are still as they were, so none of the refused texts was taken
    // in by half.
    EXPECT_EQ(CLxRegistry::ExportConfiguration(Hive::Machine), before);
    EXPECT_EQ(CLxRegistry::ImportConfiguration(backup), 0u);
    SignSettings sign;
    // The import replaces what the backup holds, but a sign that the backup doesn't know stays.
    EXPECT_TRUE(CLxRegistry::GetSignConfig("Later", sign)) << "it was added since";
}

TEST_F(Configuration, DamagedSettingsReplaceNoBackup) {
    FillSettings();
    CLxRegistry::SetFileLocations("C:\\Orvid", "C:\\Data");
    MakeFolder("C:\\Data");
    BackUpConfiguration();
    const std::vector<std::string> files = {"C:\\Data\\Lx_V5_10_Machine.reg", "C:\\Data\\Lx_V5_10_User.reg"};
    // A mark in place of the real text shows whether the next backup writes to either file.
    for (const std::string& file : files) ASSERT_EQ(WriteWhole(file, "good"), 0u);
    // The user's settings need a file to be damaged, as resize_file throws when there is none.
    ASSERT_TRUE(SettingsKey::Create(Hive::User, "Own"));
    ForgetRootFolder();
    std::filesystem::resize_file(RootFolder() / "users" / std::to_string(geteuid()) / "settings/settings.db", 100);
    // The machine's settings are still sound and are exported first. Its file must stay all the
    // same, because the user's export fails before anything is written.
    BackUpConfiguration();
    for (const std::string& file : files) {
        std::string text;
        EXPECT_EQ(ReadWhole(file, text), 0u);
        EXPECT_EQ(text, "good") << file;
    }
    EXPECT_THAT(answers.Texts(), ElementsAre(HasSubstr("has been saved"), HasSubstr("Nothing was saved.")));
}

TEST_F(Configuration, SignsGoOnWithWhatTheyPlayAfterABackupIsBack) {
    const auto plays = [](const char* sign) {
        SignPlaySettings play;
        CLxRegistry::GetAdvSignConfig(sign, play);
        return play.powerFailSequence;
    };
    for (const char* sign : {"North", "South", "West"}) {
        CLxRegistry::SetSignConfig(sign, {.rows = 16});
        CLxRegistry::SetAdvSignConfig(sign, {.powerFailSequence = "C:\\Winter.SQX"});
    }
    const std::string backup = *CLxRegistry::ExportConfiguration(Hive::Machine);
    CLxRegistry::DeleteRegistryKey(Hive::Machine, CLxRegistry::BuildRegistryKey("Signs"), "South");
    // North is given another sequence, South is deleted and West gets a blank mode without a
    // sequence. After the import, signs that still exist keep what they have now, even if that is
    // no sequence, and just the deleted South takes Winter from the backup.
    CLxRegistry::SetAdvSignConfig("North", {.powerFailSequence = "C:\\Summer.SQX"});
    CLxRegistry::SetAdvSignConfig("West", {.powerFailMode = LX_PLAY_BLANK});
    ASSERT_EQ(CLxRegistry::ImportConfiguration(backup), 0u);
    EXPECT_EQ(plays("North"), "C:\\Summer.SQX");
    EXPECT_EQ(plays("South"), "C:\\Winter.SQX");
    EXPECT_EQ(plays("West"), "") << "it was made dark";
}

// A new computer gets the backup of the former one with the data folder.
TEST_F(Configuration, ABackupOfOtherSignsIsReplacedOnlyOnPurpose) {
    CLxRegistry::SetFileLocations("C:\\Orvid", "C:\\Data");
    MakeFolder("C:\\Data");
    const std::string path = "C:\\Data\\Lx_V5_10_Machine.reg";
    CLxRegistry::SetSignConfig("North", {.rows = 16});
    CLxRegistry::SetSignWindow("North", 1, {"South", 1, 1, true});
    BackUpConfiguration();
    // A window that was emptied is no lost sign, so the second backup replaces the first without a
    // question.
    CLxRegistry::SetSignWindow("North", 1, {});
    BackUpConfiguration();
    std::string backup, now;
    ASSERT_EQ(ReadWhole(path, backup), 0u);
    EXPECT_THAT(answers.Texts(), ElementsAre(HasSubstr("has been saved"), HasSubstr("has been saved")));

    CLxRegistry::DeleteRegistryKey(Hive::Machine, CLxRegistry::BuildRegistryKey("Signs"), "North");
    // No has to come first: after Yes the file no longer holds North, and there would be nothing
    // left to ask about.
    for (const auto answer : {PromptAnswer::No, PromptAnswer::Yes}) {
        const Answers asked({answer});
        BackUpConfiguration();
        // The line breaks around North show that it is the last name in the list, with the blank
        // line of the next paragraph behind it.
        EXPECT_THAT(asked.Texts().front(), HasSubstr("doesn't have:\nNorth\n"));
        ASSERT_EQ(ReadWhole(path, now), 0u);
        EXPECT_EQ(now == backup, answer == PromptAnswer::No);
    }
}

TEST_F(Configuration, ABackupBringsItsSignsToAnotherComputer) {
    CLxRegistry::SetFileLocations("C:\\Orvid", "C:\\Data");
    MakeFolder("C:\\Data");
    SignSettings sign{.rows = 32, .columns = 128, .device = "\\\\.\\Mavec_0"};
    sign.epldFile = ProposeDownloadFile(sign).name;
    CLxRegistry::SetSignConfig("North", sign);
    BackUpConfiguration();
    // The settings name the download file, but nothing has put it among the programs so far. Its
    // presence after the restore is therefore the work of the restore.
    EXPECT_FALSE(Exists("C:\\Orvid\\" + sign.epldFile));
    const Answers yes({PromptAnswer::Yes});
    RestoreConfiguration("C:\\Data\\Lx_V5_10_Machine.reg");
    EXPECT_EQ(DownloadFileFault(sign, "C:\\Orvid"), "");
    EXPECT_EQ(yes.Texts().back().find("data folder"), std::string::npos);
    // The settings in the backup still name C:\Data, so restoring from the copy leads to a data
    // path that isn't there.
    ASSERT_EQ(Move("C:\\Data", "C:\\Copy"), 0u);
    const Answers again({PromptAnswer::Yes});
    RestoreConfiguration("C:\\Copy\\Lx_V5_10_Machine.reg");
    // The line break after C:\Data comes from the paragraph that follows, on signs without a card
    // of their own: no driver was set up here for Mavec_0.
    EXPECT_THAT(again.Texts().back(), HasSubstr("The data folder is missing. Copy it to\nC:\\Data\n"));
}

TEST_F(Configuration, ABackupTellsWhichSignsHaveTheSameCard) {
    CLxRegistry::SetFileLocations("C:\\Orvid", "C:\\Data");
    MakeFolder("C:\\Data");
    for (const char* card : {"Mavec_0", "Mavec_1"}) CLxRegistry::SetDriverConfig(card, {.board = 1});
    CLxRegistry::SetSignConfig("North", {.device = "\\\\.\\Mavec_0"});
    CLxRegistry::SetSignConfig("South", {.device = "\\\\.\\Mavec_1"});
    BackUpConfiguration();
    CLxRegistry::DeleteRegistryKey(Hive::Machine, CLxRegistry::BuildRegistryKey("Signs"), "North");
    // Entrance takes the card that North had. Once the backup brings North back, both claim
    // Mavec_0, and both are to be named.
    CLxRegistry::SetSignConfig("Entrance", {.device = "\\\\.\\Mavec_0"});
    const Answers yes({PromptAnswer::Yes});
    RestoreConfiguration("C:\\Data\\Lx_V5_10_Machine.reg");
    EXPECT_THAT(yes.Texts(), ElementsAre(HasSubstr("continue?"), HasSubstr("gone:\nEntrance\nNorth")));
}

// Every operator can write a file that looks like a backup.
TEST_F(Configuration, ABackupHoldsNothingElse) {
    const std::string services = "SYSTEM\\CurrentControlSet\\Services\\";
    for (const std::string& key : {services + "LxSign", services + "Mavec", services + "Mavec\\Mavec_0",
                                   std::string("Software\\Tavrion\\Orvid\\V5.0x"), std::string("Other")}) {
        const std::string start = "REGEDIT4\r\n\r\n[HKEY_LOCAL_MACHINE\\";
        const std::string sound = start + std::string(kProductKey) + "]\r\n\"RTL_Purge_Time\"=dword:00000003\r\n";
        // The sound key stands before the foreign one, so an import that wrote while it was still
        // reading would leave RTL_Purge_Time behind.
        EXPECT_EQ(CLxRegistry::ImportConfiguration(sound + start.substr(start.find('[')) + key + "]\r\n"),
                  kErrorAccessDenied)
            << key;
        EXPECT_FALSE(ReadNumber(Hive::Machine, kProductKey, "RTL_Purge_Time")) << key;
        // The same text without the foreign key is accepted, which shows that this key alone
        // caused the refusal. The tree is then deleted, or the next round would find the value
        // already there.
        EXPECT_EQ(CLxRegistry::ImportConfiguration(sound), 0u);
        SettingsKey::Open(Hive::Machine, kProductKey)->DeleteTree();
    }
}

TEST_F(Configuration, TheReportNamesAllOfIt) {
    FillSettings();
    std::string report;
    for (const std::string& line : ConfigurationReport()) report += line + "\n";
    // Lines were joined with line breaks, so a text that ends in one also fixes where its line
    // ends. The literals are split after \xB0 because F and C are hexadecimal digits and would
    // become part of the escape.
    for (const char* text :
         {"Data Path:  C:\\Orvid\\Data\n", " 2:  D:\\Signs\n", "Mavec_0     1     Jumpers: W1=OFF, W2=OFF\n",
          "Sign Name:     North                      Row List:    48,16,0,0,0,0,0,0 ", "Rows x Cols:    64x256 ",
          "Epld File:   RGBP24c.mav", "   Ravex port: COM77\n", "   Window 3 : Enabled\n", "   No Windows Configured\n",
          "   2:     \\\\.\\Sepra_9      -19.0\xB0"
          "F -10.6\xB0"
          "C -95\n",
          "  5:  Scores                     COM           COM78                   Custom      14400  MARK 8  4096 ",
          "  2:                             IP            1024 ", "  G:     -->     E:\\Removed\n"})
        EXPECT_THAT(report, HasSubstr(text));
}

TEST_F(Configuration, EveryEditorReadsTheLettersOfReports) {
    CLxRegistry::SetFileLocations("C:\\Orvid", "C:\\Data");
    MakeFolder("C:\\Data");
    const Answers answers({PromptAnswer::Ok});
    SendReport(nullptr, "Signs.Txt", "Signs", {"M\xFCnchen 21\xB0"}, ReportTo::File);
    std::string text;
    EXPECT_EQ(ReadWhole("C:\\Data\\Signs.Txt", text), 0u);
    // The line went in with one byte for each letter. The file has a byte order mark, two bytes
    // each for \xFC and \xB0, and a line end of two characters.
    EXPECT_EQ(text, "\xEF\xBB\xBFM\xC3\xBCnchen 21\xC2\xB0\r\n");
}

}  // namespace
}  // namespace shell
