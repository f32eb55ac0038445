// The other windows in which files are seen and chosen.
#include "libs/commondlg/files/file_list.h"

#include <QListWidget>
#include <QPushButton>
#include <QTest>
#include <ctime>
#include <fstream>

#include <gmock/gmock.h>

#include "libs/commondlg/date_dialog.h"
#include "libs/commondlg/files/display_files_dialog.h"
#include "libs/commondlg/files/file_tree_popup.h"
#include "libs/commondlg/files/servers_testing.h"
#include "libs/datafile/data_folder_testing.h"
#include "platform/files/path.h"
#include "platform/time/clock.h"
#include "platform/window/testing/window_testing.h"

namespace {

using namespace platform;
using testing::ElementsAre;
using testing::IsEmpty;

using FileLists = ServersTest;

TEST_F(FileLists, ShowAFolderAsTheDesktopDoes) {
    // The small letters matter: the file still has to match "SQX" and be named as a sequence.
    Write("Mixed\\Intro.sqx", 1500);
    Write("Mixed\\Notes.txt", 1000);
    Write("Mixed\\Odd.qqq", 1);
    Write("Mixed\\Plain", 1);
    std::tm time = {};
    time.tm_year = 101, time.tm_mon = 2, time.tm_mday = 5, time.tm_hour = 14, time.tm_min = 7;
    SetWriteTime("C:\\Orvid\\Mixed\\Intro.sqx", FileTimeOf(time));

    CLxCmnDlgFileListCtrl files(1286);
    // FinishWork waits for the reading, and RunWindows then lets its result reach the list.
    // Without both, the rows of the call before could still be there.
    auto names = [&](const char* extensions) {
        files.Refresh("C:\\Orvid\\Mixed", extensions);
        FinishWork();
        RunWindows(20);
        std::vector<std::string> rows;
        for (int row = 0; row < files.List().RowCount(); ++row) rows.push_back(files.List().GetCellText(row, 0));
        return rows;
    };
    EXPECT_THAT(names("SQX;SDX"), ElementsAre("Intro.sqx"));
    EXPECT_EQ(files.List().GetCellText(0, 1), "    1 KB");
    EXPECT_EQ(files.List().GetCellText(0, 2), "Orvid Seq");
    EXPECT_EQ(files.List().GetCellText(0, 3), "3/05/01 14:07");
    // No extensions means no files, not even "Plain", which has none itself.
    EXPECT_THAT(names(""), IsEmpty());
    EXPECT_THAT(names("*"), ElementsAre("Intro.sqx", "Notes.txt", "Odd.qqq", "Plain"));
    // Row 2 is Odd.qqq, whose ending neither the suite nor the desktop knows, so its type is made
    // from the ending.
    EXPECT_EQ(files.List().GetCellText(2, 2), "QQQ File");
    EXPECT_EQ(files.List().GetCellText(3, 2), "File");
    files.resize(500, 200);
    SavePicture(files, "file_list");
    files.List().SelectRow(1);
    EXPECT_THAT(files.SelectedPaths(), ElementsAre("C:\\Orvid\\Mixed\\Notes.txt"));
}

TEST_F(FileLists, ShowThousandsOfFilesAsQuicklyAsTheyReadThem) {
    Write("Many\\Odd.qqq", 1);
    const auto folder = *NativePath("C:\\Orvid\\Many");
    // Counts from 1 to 1,999; with Odd.qqq that makes 2,000 files.
    for (int i = 1; i < 2'000; ++i) std::ofstream(folder / Format("%d.qqq", i));
    CLxCmnDlgFileListCtrl files(1286);
    files.show();
    const std::clock_t start = std::clock();
    files.Refresh("C:\\Orvid\\Many", "*");
    FinishWork();
    RunWindows(20);
    const std::clock_t read = std::clock();
    EXPECT_EQ(files.List().RowCount(), 2'000);
    files.Show(ListLook::Names);
    RunWindows(20);
    // Compares processor time with processor time, so the limit fits slow and fast machines: if
    // reading took 0.2 seconds, the change of look may take less than 1. Looking up the icon anew
    // for each file would endanger this.
    EXPECT_LT(std::clock() - read, 5 * (read - start));
}

TEST_F(FileLists, DropDownAsATree) {
    QPushButton button;
    button.show();
    std::string chosen;
    CLxCmnDlgLxFileTree popup(&button, "Software\\Test");
    popup.SetSignDirectory(16, 80, LX_MONO1, LX_INCANDESCENT);
    popup.OnChosen([&](const std::string& path) { chosen = path; });
    popup.ShowBelow(button);
    auto* tree = popup.findChild<QTreeWidget*>();
    // Two blanks stand for each level: server, sign type, library.
    SeesRows(*tree, {"C:\\Orvid", "  16x80.Mono1.I", "    Default", "    Games", "C:\\North"});
    const std::string path = "C:\\Orvid\\16x80.Mono1.I.Sign\\Games.Lib\\Goal.SQX";
    // A library can be selected, but Return on it must not choose anything.
    popup.SetSelectedFile("C:\\Orvid\\16x80.Mono1.I.Sign\\Games.Lib");
    SeesRows(*tree, {"C:\\Orvid", "  16x80.Mono1.I", "    Default", "    Games", "C:\\North"});
    QTest::keyClick(tree, Qt::Key_Return);
    EXPECT_EQ(chosen, "") << "a library is no file";
    popup.SetSelectedFile(path);
    // Selecting a file opens its library, so Goal is now a row below Games.
    SeesRows(*tree, {"C:\\Orvid", "  16x80.Mono1.I", "    Default", "    Games", "      Goal", "C:\\North"});
    SavePicture(popup, "file_tree");
    popup.resize(popup.width(), 240);
    QTest::keyClick(tree, Qt::Key_Return);
    EXPECT_EQ(chosen, path);
    EXPECT_FALSE(popup.isVisible());
    popup.ShowBelow(button);
    // The height a person gave the popup outlasts its closing.
    EXPECT_EQ(popup.height(), 240);
}

using DisplayFiles = DataFolderTest;

TEST_F(DisplayFiles, WaitForADisk) {
    // No drive is mapped in this test, so sending has no disk to go to and its button is off. The
    // dialog is a temporary that lives to the end of the statement, long enough for isEnabled.
    EXPECT_FALSE(Control<QWidget>(CLxCmnDlgDsplyFileMgr(LX_DSPLYFM_SEND), 1)->isEnabled());
    EXPECT_TRUE(Control<QWidget>(CLxCmnDlgDsplyFileMgr(LX_DSPLYFM_REMOVE), 1)->isEnabled());
}

TEST_F(DisplayFiles, GoToAFloppyAndBack) {
    std::filesystem::create_directory(m_root.Folder() / "floppy");
    ASSERT_TRUE(MapDrive("A:", m_root.Folder() / "floppy"));
    // The dialog shows one .dcp file and one .dcg file in separate lists; the text file must
    // appear in neither and must not be copied.
    for (const char* name : {"Main.dcp", "All.dcg", "Other.txt"}) Write(name, "x");
    Answers answers;  // one file is there already when they come back
    // The order matters: sending puts both files on the disk, and getting brings them back from
    // there.
    for (LX_DSPLYFM_MODE mode : {LX_DSPLYFM_SEND, LX_DSPLYFM_GET}) {
        CLxCmnDlgDsplyFileMgr dialog(mode);
        InNextDialog([](QDialog& open) {
            EXPECT_TRUE(QTest::qWaitFor([&] {
                return Control<QListWidget>(open, 1245)->count() == 1 && Control<QListWidget>(open, 1246)->count() == 1;
            }));
            Click(open, 1247);
            SavePicture(open, "display_files");
            Click(open, 1);
        });
        EXPECT_EQ(dialog.exec(), QDialog::Accepted);
        EXPECT_TRUE(Exists("A:\\Main.dcp") && Exists("A:\\All.dcg"));
        EXPECT_FALSE(Exists("A:\\Other.txt"));
        // Deleting succeeds only if the file is there. After sending, this takes it away; after
        // getting, it proves that it came back. All.dcg is left in place, which is why there is a
        // question the second time.
        EXPECT_EQ(Delete("C:\\Data\\Main.dcp"), 0u);  // the second time it has come back
    }
}

TEST(DateDialog, GivesTheChosenDay) {
    TestRoot root;
    CLxCmnDlgDate dialog;
    // A leap day, which a dialog that reckoned with 28 days in February could not keep.
    dialog.SetStartDate(29, 2, 2028);
    // Far to the right of any usual screen, so the dialog has to move itself back into sight.
    dialog.SetStartLocation(100'000, 10);
    InNextDialog([](QDialog& open) {
        EXPECT_LT(open.x(), 100'000) << "it can be seen";
        SavePicture(open, "date");
        Click(open, 1);
    });
    EXPECT_EQ(dialog.exec(), QDialog::Accepted);
    // Packs the date into one number for a single comparison: 29 + 200 + 20,280,000 is 20280229.
    EXPECT_EQ(dialog.GetDay() + 100 * dialog.GetMonth() + 10000 * dialog.GetYear(), 20280229);
}

}  // namespace
