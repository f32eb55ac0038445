/*
 * Runs the whole window against a small mirror file and checks what it leaves behind: copied
 * files, lines in the log, the saved mirrors and the texts of its prompts. Commands are run by
 * number, as a menu would run them. Answers holds the replies to prompts in order, and
 * InNextDialog the steps for a dialog, so both must be set up before the command that needs them.
 * Work goes on outside the test's own thread of control, so results are awaited with qWaitFor,
 * while a fixed run of the window loop is used to show that something does not happen.
 */
#include "apps/mirror/main_frame.h"

#include <QApplication>
#include <QCheckBox>
#include <QTest>
#include <thread>

#include <gmock/gmock.h>
#include <sys/stat.h>

#include "apps/mirror/listing.h"
#include "libs/mirror/agreed_mirrors.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/testing/quiet_share.h"
#include "platform/testing/test_root.h"
#include "platform/time/clock.h"
#include "platform/time/event.h"
#include "platform/window/dialog.h"
#include "platform/window/loop.h"
#include "platform/window/property_sheet.h"
#include "platform/window/standard_commands.h"
#include "platform/window/testing/window_testing.h"

namespace mirror {

namespace {

using namespace platform;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

class MirrorProgram : public testing::Test {
protected:
    // Only Disk can start by itself: it copies everything from C:\From to C:\To, where a.txt is
    // the first file to arrive. Other has no flags, so it is not enabled.
    MirrorProgram() {
        for (const char* folder : {"C:\\From", "C:\\To"}) MakeFolder(folder);
        WriteWhole("C:\\From\\a.txt", "1");
        Mirrors file;
        CLxMirrorDef& disk = *file.AddMirror("Disk", MirrorType::Disk);
        disk.source = "C:\\From";
        disk.destination = "C:\\To";
        disk.extensions = "*";
        file.AddMirror("Other", MirrorType::Registry)->flags = 0;
        file.SaveMirrors("C:\\Main.MRX");
    }

    // Runs before m_root is destroyed, so work that is still under way ends while its folders
    // exist.
    ~MirrorProgram() override { FinishWork(); }

    // Reads the file anew, so it shows what was saved and not what a window holds in memory. A
    // name that is not there gives an empty definition, which is how a test sees that a mirror is
    // gone.
    static CLxMirrorDef Stored(const char* name) {
        Mirrors file;
        file.LoadMirrors("C:\\Main.MRX");
        const CLxMirrorDef* mirror = file.FindMirror(name);
        return mirror ? *mirror : CLxMirrorDef();
    }
    static std::string Log() {
        std::string text;
        ReadWhole("C:\\Main.log", text);
        return text;
    }
    // The first row with exactly this text at any depth, or null. Look it up again after each
    // change, because refilling the tree deletes its rows.
    static QTreeWidgetItem* Row(const QWidget& window, const char* text) {
        const auto rows =
            Control<QTreeWidget>(window, 1068)->findItems(ToQt(text), Qt::MatchExactly | Qt::MatchRecursive);
        return rows.isEmpty() ? nullptr : rows.front();
    }

    TestRoot m_root;
};

// A group that shares the folder makes the difference: before that nothing is asked. Saving
// through the document agrees to its mirrors, so the next start is silent as well.
TEST_F(MirrorProgram, AsksBeforeItStartsWhatOthersHaveChanged) {
    const std::string path = "C:\\Main.MRX";
    Answers answers({PromptAnswer::No, PromptAnswer::Yes});
    CLxMirrorDoc document;
    ASSERT_TRUE(document.Open(path));
    EXPECT_TRUE(MayStartByItself(path, document)) << "nobody else writes here";
    chmod(m_root.Folder().c_str(), 02750);  // operators share it
    ASSERT_TRUE(document.Save(path));
    EXPECT_TRUE(MayStartByItself(path, document));
    EXPECT_TRUE(answers.Texts().empty());
    document.FindMirror("Disk")->source = "C:\\Private";
    // The changed source is asked about twice: No gives false, Yes gives true. The third call
    // gives true without a prompt, since the Yes is remembered; hence two texts for three calls.
    for (const bool starts : {false, true, true}) EXPECT_EQ(MayStartByItself(path, document), starts);
    EXPECT_EQ(answers.Texts().size(), 2u);
}

// a.txt shows the copying at the start, b.txt that the mirror goes on watching, and c.txt that
// after a stop only a reflection copies.
TEST_F(MirrorProgram, StartsTheMirrorsOfItsFileOnceAndReflectsOne) {
    CMainFrame window(true);
    ASSERT_TRUE(window.OpenDocument("C:\\Main.MRX"));
    EXPECT_TRUE(QTest::qWaitFor([] { return Exists("C:\\To\\a.txt"); }));
    WriteWhole("C:\\From\\b.txt", "1");
    EXPECT_TRUE(QTest::qWaitFor([] { return Exists("C:\\To\\b.txt"); }));
    {
        // A file that cannot be opened must leave the running mirrors alone, which the refused
        // start below confirms.
        Answers answers;
        EXPECT_FALSE(window.OpenDocument("C:\\Missing.MRX"));
    }
    EXPECT_FALSE(window.GetCommands().Run(CMainFrame::kStart)) << "they still run";
    EXPECT_TRUE(window.GetCommands().Run(CMainFrame::kStop));
    // Stopping ends later than the command returns, so c.txt may be written only when the log has
    // told of it.
    EXPECT_TRUE(QTest::qWaitFor([] { return Log().find("Stopping mirror Disk\r\n") != std::string::npos; }));
    EXPECT_THAT(Log(), HasSubstr("00000   START ALL MIRRORS FOR  C:\\Main.MRX\r\n00001   Starting mirror Disk\r\n"));

    WriteWhole("C:\\From\\c.txt", "1");
    RunWindows(300);
    EXPECT_FALSE(Exists("C:\\To\\c.txt"));
    EXPECT_TRUE(window.GetCommands().Run(CMainFrame::kReflect));
    EXPECT_TRUE(QTest::qWaitFor([] { return Log().find("REFLECTION FOR  Disk  COMPLETE") != std::string::npos; }));
    EXPECT_TRUE(Exists("C:\\To\\c.txt"));
    SavePicture(window, "mirrors");
}

// The driven clock lets a minute pass without waiting for it. The window is still hidden after
// 50,000 and must show itself by 65,000, while it keeps looking for the file.
TEST_F(MirrorProgram, StartsTheMirrorsOfAFileWhoseDiskComesLate) {
    const DrivenClock clock;
    const std::vector<std::string> files = {"C:\\Disk\\Main.MRX"};
    CMainFrame window(true);
    EXPECT_TRUE(window.WaitsForFile(files));
    RunWindows(50'000);
    EXPECT_FALSE(window.isVisible());
    RunWindows(15'000);
    EXPECT_TRUE(window.isVisible()) << "nobody would ever know";
    // The file arrives while the dialog is open and may not be opened beneath it. Once the dialog
    // has closed, the same span of 6,000 is enough to open it and start its mirrors.
    InNextDialog([&](QDialog&) {
        MakeFolder("C:\\Disk");
        ASSERT_EQ(Copy("C:\\Main.MRX", files[0]), 0u);
        RunWindows(6'000);
        EXPECT_FALSE(Exists("C:\\To\\a.txt")) << "the dialog may be about the file that is open";
    });
    EXPECT_TRUE(window.GetCommands().Run(CMainFrame::kPreferences));
    RunWindows(6'000);
    EXPECT_TRUE(Exists("C:\\To\\a.txt"));
    EXPECT_FALSE(window.WaitsForFile(files));
}

// The window may start mirrors by itself, but that holds for the awaited file only. Opening
// another by hand must not start that one.
TEST_F(MirrorProgram, StartsNoOtherFileThatIsOpenedWhileItWaits) {
    const DrivenClock clock;
    {
        CMainFrame window(true);
        EXPECT_TRUE(window.WaitsForFile({"C:\\Disk\\Main.MRX"}));
        EXPECT_TRUE(window.OpenDocument("C:\\Main.MRX"));
        RunWindows(10'000);
        EXPECT_FALSE(Exists("C:\\To\\a.txt"));
    }
    // The fixture finishes work too, but only after this local clock is gone. The inner block has
    // ended the window by then.
    FinishWork();  // before the clock goes
}

// The commands follow each other with no turn of the window loop between them, so each must be
// accepted while the work of the former may still be going on. The last start wins, and after the
// refused close the mirrors still copy b.txt.
TEST_F(MirrorProgram, StartsAgainWhileItStillStartsAndAsksBeforeItCloses) {
    CMainFrame window(false);
    ASSERT_TRUE(window.OpenDocument("C:\\Main.MRX"));
    for (const int command :
         {CMainFrame::kReflect, CMainFrame::kStopReflection, CMainFrame::kStart, CMainFrame::kStop, CMainFrame::kStart})
        EXPECT_TRUE(window.GetCommands().Run(command)) << command;
    EXPECT_TRUE(QTest::qWaitFor([] { return Exists("C:\\To\\a.txt"); }));
    Answers answers({PromptAnswer::No});
    EXPECT_FALSE(window.close()) << "they would end with it";
    RunWindows(300);
    WriteWhole("C:\\From\\b.txt", "1");
    EXPECT_TRUE(QTest::qWaitFor([] { return Exists("C:\\To\\b.txt"); }));
}

// The mirror file is written under B: and opened under S:, the side that can hang. Its log lies
// there too, while the mirrored folders do not, so copying and stopping must not wait for the log.
TEST_F(MirrorProgram, GoesOnWhileTheFolderOfItsLogDoesNotAnswer) {
    QuietShare share;
    if (!share.IsThere()) GTEST_SKIP() << "this machine lets nobody mount a share";
    ASSERT_EQ(Copy("C:\\Main.MRX", "B:\\Main.MRX"), 0u);
    const auto window = std::make_unique<CMainFrame>(false);
    ASSERT_TRUE(window->OpenDocument("S:\\Main.MRX"));
    share.Hang();
    Event hasStopped;
    bool wasInTime = false;
    // Answers after 3,000 even if the window is stuck, so a failure ends the test instead of
    // hanging it. The result is read after join, when the thread no longer writes it.
    std::thread server([&] {
        wasInTime = hasStopped.Wait(3'000);
        share.Answer();
    });
    EXPECT_TRUE(window->GetCommands().Run(CMainFrame::kStart));
    EXPECT_TRUE(QTest::qWaitFor([] { return Exists("C:\\To\\a.txt"); }));
    EXPECT_TRUE(window->GetCommands().Run(CMainFrame::kStop));
    hasStopped.Set();
    server.join();
    EXPECT_TRUE(wasInTime);
}

TEST_F(MirrorProgram, StopsAMirrorThatIsDisabledOrDeletedWhileItRuns) {
    for (const int command : {CMainFrame::kEnable, CMainFrame::kDelete}) {
        Answers answers({PromptAnswer::Yes, PromptAnswer::Yes});
        CMainFrame window(true);
        ASSERT_TRUE(window.OpenDocument("C:\\Main.MRX"));
        ASSERT_TRUE(QTest::qWaitFor([] { return Exists("C:\\To\\a.txt"); }));
        Control<QAbstractItemView>(window, 1066)->selectAll();
        ASSERT_TRUE(window.GetCommands().Run(command));
        EXPECT_THAT(answers.Texts(), Contains(HasSubstr("Do you wish to restart the mirrors now?")));
        // Clears both folders for the second round: a.txt must be copied afresh to prove that the
        // mirrors started, and a b.txt left behind would be copied at that start. A file that is
        // not there is no failure here.
        std::ignore = Delete("C:\\To\\a.txt");
        WriteWhole("C:\\From\\b.txt", "1");
        RunWindows(300);
        EXPECT_FALSE(Exists("C:\\To\\b.txt"));
        std::ignore = Delete("C:\\From\\b.txt");
    }
}

TEST_F(MirrorProgram, ChangesMirrorsInDialogsAndInTheTree) {
    Answers answers;
    CMainFrame window(false);
    ASSERT_TRUE(window.OpenDocument("C:\\Main.MRX"));
    window.show();
    RunWindows(50);
    // The dialogs are nested: confirming the name opens the property sheet, so the steps for the
    // sheet are set before that click. The spaces around Night must be gone when it is stored.
    InNextDialog([](QDialog& dialog) {
        Type(dialog, 1001, " Night ");
        InNextDialog([](QDialog& sheet) {
            Type(sheet, 1001, "C:\\Night");
            dynamic_cast<PropertySheet&>(sheet).SetActive(2);
            Control<QCheckBox>(sheet, 1024)->click();
            Click(sheet, 1);
        });
        Click(dialog, 1);
    });
    window.GetCommands().Run(CMainFrame::kAddMirror);

    window.GetCommands().Run(CMainFrame::kShowTree);
    // Names are compared without regard to case and after trimming, so the first two are taken and
    // the third is empty. Each pass lets the posted refill bring back the text Disk, by which the
    // next pass finds the row.
    for (const char* refused : {"night", "Night ", "  "}) {
        Row(window, "Disk")->setText(0, ToQt(refused));
        RunWindows(50);
    }
    ASSERT_TRUE(Row(window, "Disk"));
    Row(window, "Disk")->setText(0, QStringLiteral("Day"));
    RunWindows(50);
    Row(window, "Recursive")->setCheckState(0, Qt::Checked);
    RunWindows(50);
    window.GetCommands().Run(kFileSave);
    const char* taken = "The specified mirror name already exists!";
    EXPECT_THAT(answers.Texts(), ElementsAre(taken, taken, "You must type a name for the mirror!"));
    EXPECT_EQ(Stored("Night").source, "C:\\Night");
    EXPECT_EQ(Stored("Night").extensions, "*") << "else it copies nothing";
    EXPECT_TRUE(Stored("Night").Has(MIRROR_DELETE));
    EXPECT_TRUE(Stored("Day").Has(MIRROR_RECURSIVE));
    EXPECT_EQ(Stored("Disk").name, "");
}

// The text is still in the open editor when the command comes, so saving and closing must first
// take it over. The later call to RunWindows lets posted changes arrive, which must not mark the
// saved file as modified again.
TEST_F(MirrorProgram, SavesWhatIsStillBeingTypedIntoTheTree) {
    CMainFrame window(false);
    ASSERT_TRUE(window.OpenDocument("C:\\Main.MRX"));
    window.show();
    window.GetCommands().Run(CMainFrame::kShowTree);
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    const auto type = [&](const char* former, const char* text) {
        Control<QTreeWidget>(window, 1068)->editItem(Row(window, former));
        QTest::keyClicks(QApplication::focusWidget(), ToQt(text));
    };
    type("C:\\To", "C:\\Night");
    window.GetCommands().Run(kFileSave);
    EXPECT_EQ(Stored("Disk").destination, "C:\\Night");
    RunWindows(50);
    EXPECT_FALSE(window.isWindowModified());
    type("C:\\Night", "C:\\Day");
    Answers answers({PromptAnswer::Yes});
    EXPECT_TRUE(window.close());
    EXPECT_EQ(answers.Texts().size(), 1u);
    EXPECT_EQ(Stored("Disk").destination, "C:\\Day");
}

TEST_F(MirrorProgram, ShowsItsLogInTheLettersThatAreChosen) {
    CMainFrame window(false);
    InNextDialog([](QDialog& sheet) {
        dynamic_cast<PropertySheet&>(sheet).SetActive(1);
        const auto choose = [&](int number, int row) {
            auto* box = Control<QComboBox>(sheet, number);
            box->setCurrentIndex(row);
            // Setting the index does not emit activated, which Qt keeps for a choice by the user,
            // so it is emitted here.
            box->activated(row);
        };
        choose(1071, 1);
        choose(1080, 2);
        Click(sheet, 2);
    });
    window.GetCommands().Run(CMainFrame::kPreferences);
    EXPECT_EQ(Control<QWidget>(window, 1067)->font().family(), QStringLiteral("Courier New"));
}

TEST_F(MirrorProgram, ListsItsMirrorsInWords) {
    Mirrors file;
    file.AddMirror("Disk", MirrorType::Disk)->extensions = "txt";
    file.AddMirror("Keys", MirrorType::Registry)->valueNames = {"Level", "Name"};
    const std::vector<std::string> lines = Listing("C:\\Main.MRX", file);
    EXPECT_EQ(lines.front(), "C:\\Main.MRX");
    // Further value names get lines of their own, indented by 20 columns to stand under the first.
    for (const char* line : {"FILE EXTENSIONS  :  txt", "COPY TO DEST     :  TRUE", "DEST MACHINE     :  LOCAL",
                             "MIRROR VALUES    :  Level", "                    Name"})
        EXPECT_THAT(lines, Contains(line));
}

}  // namespace

}  // namespace mirror
