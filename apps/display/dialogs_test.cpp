// The dialogs in which the operator sets up pages, cells and scripts.
#include <QClipboard>
#include <QComboBox>
#include <QLineEdit>
#include <QTabWidget>
#include <ranges>

#include <gmock/gmock.h>

#include "apps/display/categories_dialog.h"
#include "apps/display/configure_cell_dialog.h"
#include "apps/display/console_testing.h"
#include "apps/display/edit_page_dialog.h"
#include "apps/display/edit_script_dialog.h"
#include "apps/display/page_config_dialog.h"
#include "apps/display/window_dialog.h"
#include "libs/commondlg/groups/group_branches.h"
#include "libs/commondlg/groups/group_edit_dialog.h"
#include "platform/testing/quiet_share.h"

namespace display {
namespace {

using testing::ElementsAre;
using Dialogs = ConsolePages;

// Each dialog here is accepted and the cell then read again, so the expectations look at what was
// stored and not at the controls.
TEST_F(Dialogs, SayWhatACellPlays) {
    CLxFileDCPage page("Scores");
    page.ReadPageData();
    CLxDsplyDlgConfigureCell dialog(page, 0, CLxFileDCConfig());
    dialog.show();
    RunWindows(300);
    auto* mode = dialog.Control<QComboBox>(1006);
    EXPECT_FALSE(dialog.Control<QWidget>(1007)->isEnabled());
    // The list of modes has the order of DisplayMode, so the enumerator serves as its index:
    // NumTimes is 2, which is stored as "# Times". The count in 1007 belongs to it and starts out
    // disabled.
    mode->setCurrentIndex(static_cast<int>(DisplayMode::NumTimes));
    Type(dialog, 1007, "7");
    SavePicture(dialog, "cell sequence");
    Type(dialog, 1004, "C:\\Goal.SQX");
    dialog.accept();
    page.ReadCell(0);
    EXPECT_EQ(page.GetCellName(), "Goal") << "the name was that of the former file";
    EXPECT_EQ(page.GetCellMode(), "# Times");
    EXPECT_EQ(page.GetCellNumTimes(), 7);
    EXPECT_EQ(page.GetCellCategory(), "Sponsors");
}

TEST_F(Dialogs, SayWhichWindowACellMoves) {
    CLxFileDCPage page("Scores");
    page.ReadPageData();
    CLxDsplyDlgConfigureCell dialog(page, 5, CLxFileDCConfig());
    dialog.show();
    dialog.Control<QTabWidget>(1003)->setCurrentIndex(1);
    auto* window = dialog.Control<QComboBox>(1010);
    window->setCurrentIndex(2);
    // setCurrentIndex does not emit activated, which Qt keeps for a choice by the user, so the
    // test emits it. Index 2 is window 3, as windows count from 1.
    Q_EMIT window->activated(2);
    EXPECT_EQ(dialog.Control<QLineEdit>(1001)->text(), QStringLiteral("Open Window 3"));
    Click(dialog, 1014);
    RunWindows(300);
    {
        Answers answers;
        // A column has to be 1 more than a multiple of 8. 12 is not. 89 is 1 + 11 * 8 and passes
        // that check, but lies beyond column 80, so the two inputs meet different messages.
        Type(dialog, 1016, "12");
        dialog.accept();
        Type(dialog, 1016, "89");
        dialog.accept();
        EXPECT_THAT(answers.Texts(),
                    ElementsAre("Window column must be on boundary of 8. (1 based)", testing::HasSubstr("to 80.")));
    }
    Type(dialog, 1016, "9");
    SavePicture(dialog, "cell window");
    dialog.accept();
    page.ReadCell(5);
    const SCell& cell = page.GetCell();
    EXPECT_THAT((std::vector{cell.winNum, cell.row, cell.col}), ElementsAre(3, 1, 9));
    EXPECT_EQ(cell.mode, "Open");
}

TEST_F(Dialogs, KeepWhatACellSaysBesides) {
    CLxFileDCPage page("Scores");
    page.ReadPageData();
    // The category Deleted is not configured: ColorCategories finds just one there, Sponsors.
    // Accepting the dialog has to keep it all the same.
    SCell cell{"Window Control", "Hall", "Deleted", "", "Open"};
    cell.winNum = 2;
    cell.row = 3;
    cell.col = 9;
    Write(page, 5, cell);
    CLxDsplyDlgConfigureCell dialog(page, 5, CLxFileDCConfig());
    dialog.show();
    Answers answers;
    Type(dialog, 1015, "0");
    dialog.accept();
    EXPECT_THAT(answers.Texts(), ElementsAre(testing::StartsWith("Row 0 would leave the window where it is.")));
    Type(dialog, 1015, "-1");
    dialog.accept();
    page.ReadCell(5);
    EXPECT_EQ(page.GetCellCategory(), "Deleted");
    EXPECT_EQ(page.GetCellRow(), -1);
}

TEST_F(Dialogs, ColorCategories) {
    CLxDsplyDlgCategories dialog;
    dialog.show();
    SavePicture(dialog, "categories");
    // Gives InNextDialog what to do in the question for a name. It has to be set before the click,
    // because the click opens the question and returns after it is closed.
    const auto enter = [](const char* name) {
        return [=](QDialog& question) {
            Type(question, 1053, name);
            Click(question, 1);
        };
    };
    Answers answers;
    InNextDialog(enter("Sponsors"));
    Click(dialog, 1002);
    EXPECT_THAT(answers.Texts(), ElementsAre("\"Sponsors\" category already exists."));
    InNextDialog(enter(" Players "));
    Click(dialog, 1002);
    EXPECT_EQ(CLxFileDCConfig().GetNumCategories(), 1) << "only OK saves";
    EXPECT_TRUE(CLxFileDCGroup("Training").WritePage(0));
    // This dialog is built while the new category is still unsaved, and it saves the group after
    // the categories are stored. Both have to be there in the end, so neither dialog may write
    // back an older state of the other's settings.
    CLxDsplyDlgPageConfig pages;
    auto* groups = pages.Control<QComboBox>(1002);
    dialog.accept();
    groups->setCurrentText(ToQt("Training"));
    Q_EMIT groups->activated(groups->currentIndex());
    const CLxFileDCConfig stored;
    EXPECT_EQ(stored.GetGroupName(), "Training");
    EXPECT_EQ(stored.GetCategoryIndex("Players"), 1);
    EXPECT_EQ(stored.GetCategoryBkColor(1), CLxFileDCConfig::kNoColor);
}

TEST_F(Dialogs, PutPagesTogether) {
    CLxDsplyDlgPageConfig dialog;
    dialog.show();
    auto* places = dialog.Control<ListView>(1003);
    EXPECT_EQ(places->GetCellText(1, 1) + places->GetCellText(7, 1), "ScoresOpening");
    SavePicture(dialog, "pages");
    places->SelectRow(1);  // which is taken
    InNextDialog([](QDialog& name) {
        auto* names = Control<QComboBox>(name, 1001);
        // Existing names in the box must not complete "Score" to "Scores"; Return has to take what
        // was typed.
        QTest::keyClicks(names, QStringLiteral("Score"));  // the beginning of another
        InNextDialog([](QDialog& page) {
            Click(page, 1);
            // OK does not close the properties at once: they first ask the service of the sign for
            // its size, and the click returns before the answer.
            Await("the size of the sign", [&] { return !page.isVisible(); });
        });
        QTest::keyClick(names, Qt::Key_Return);
    });
    Click(dialog, 1011);
    EXPECT_EQ(places->GetCellText(0, 1), "Score");
    EXPECT_EQ(places->GetCellText(1, 1), "Scores");
    EXPECT_EQ(places->GetCellText(0, 3), "18");
    const CLxFileDCPage page = DisplayPage("Score").file;
    EXPECT_EQ(page.GetSignName(), "Hall");
    EXPECT_EQ(page.GetSignCols(), 80u);

    places->SelectRow(1);
    Answers answers({PromptAnswer::Yes});
    Click(dialog, 1014);
    EXPECT_EQ(places->GetCellText(1, 1), "");
    // Clearing a place takes the page out of the group; its file stays in the data folder.
    EXPECT_THAT(NamesInDataFolder("dcp"), ElementsAre("Opening", "Score", "Scores"));
}

TEST_F(Dialogs, PutPagesTogetherThatOthersChangeAsWell) {
    CLxDsplyDlgPageConfig dialog;
    dialog.show();
    auto* places = dialog.Control<ListView>(1003);
    places->SelectRow(1);
    CLxFileDCGroup group("Game");
    group.SetPageName("Opening");
    // The group is changed behind the open dialog, which still shows Scores at place 1. Clearing
    // has to notice this and leave Opening alone.
    EXPECT_TRUE(group.WritePage(1));
    Answers answers({PromptAnswer::Yes});
    Click(dialog, 1014);
    EXPECT_EQ(places->GetCellText(1, 1), "Opening");
    InNextDialog([](QDialog& page) {
        // The page is changed after its properties have read it and before OK. Save compares what
        // is stored with what was read at the start, so it gives up: the 7 rows stay and the 2
        // columns are not written.
        DisplayPage others("Opening");
        others.file.SetGridRows(7);
        EXPECT_TRUE(others.file.WritePageData());
        Type(page, 1004, "2");
        Click(page, 1);
    });
    Click(dialog, 1013);
    EXPECT_EQ(places->GetCellText(1, 3), "7");
    const std::string told = "The page has been changed elsewhere. It is shown as it is now.";
    EXPECT_THAT(answers.Texts(), ElementsAre("Clear page Scores?", told, told));
}

TEST_F(Dialogs, ClearCellsOfAnotherKindOnlyWhenTold) {
    const auto cellName = [] {
        CLxFileDCPage page("Scores");
        page.ReadCell(0);
        return page.GetCellName();
    };
    {
        CLxDsplyDlgEditPage untouched("Game", 1, "Scores", false);
        untouched.show();
        // The list starts with the stored sign alone, so 2 entries mean that the service has
        // answered. Refilling the list must not count as a change by the user, hence no question
        // on reject.
        Await("signs", [&] { return untouched.Control<QComboBox>(1006)->count() == 2; });
        const Answers none;
        untouched.reject();
        EXPECT_THAT(none.Texts(), testing::IsEmpty());
    }
    MakeFolder("C:\\Orvid\\Data\\Stats Interface");
    MakeFolder("C:\\Orvid\\Data\\Stats Interface\\Baseball");
    CLxDsplyDlgEditPage dialog("Game", 1, "Scores", false);
    dialog.show();
    Await("signs", [&] { return dialog.Control<QComboBox>(1006)->count() == 2; });
    SavePicture(dialog, "page properties");
    dialog.Control<QComboBox>(1002)->setCurrentIndex(2);
    EXPECT_EQ(FromQt(dialog.Control<QComboBox>(1007)->currentText()), "Baseball");
    dialog.Control<QComboBox>(1002)->setCurrentIndex(1);
    {
        // A scripting page needs no answer from a service, so accept has finished when it returns.
        // No puts the type back to 0 and leaves the dialog open with the cells as they were.
        Answers answers({PromptAnswer::No});
        dialog.accept();
        EXPECT_TRUE(dialog.isVisible());
        EXPECT_EQ(dialog.Control<QComboBox>(1002)->currentIndex(), 0);
        EXPECT_EQ(cellName(), "Intro");
    }
    dialog.Control<QComboBox>(1002)->setCurrentIndex(1);
    Answers answers({PromptAnswer::Yes});
    dialog.accept();
    EXPECT_TRUE(dialog.IsSaved());
    EXPECT_EQ(cellName(), "");
}

TEST_F(Dialogs, EditScripts) {
    CLxDsplyDlgEditScript dialog("C:\\Blank.SCX");
    dialog.show();
    auto* lines = dialog.Control<QListWidget>(1031);
    const auto stored = [] {
        std::string text;
        ReadWhole("C:\\Blank.SCX", text);
        return text;
    };
    lines->clearSelection();
    lines->item(0)->setSelected(true);
    lines->item(2)->setSelected(true);
    SavePicture(dialog, "edit script");
    // This takes the selected lines out, here the first and the third, and keeps them for 1061.
    // The file is written at once, without an OK.
    Click(dialog, 1059);
    EXPECT_EQ(stored(), "Pause\r\n");
    lines->clearSelection();
    Click(dialog, 1061);
    EXPECT_EQ(stored(), "Pause\r\nBlankSign Local Main\r\nBlankSign Local Nowhere\r\n");

    File other;
    // As long as this handle shares nothing, the dialog cannot write the file. The line that was
    // to be deleted has to stay in the list, which would otherwise differ from the file.
    ASSERT_EQ(other.Open("C:\\Blank.SCX", Access::ReadWrite, Share::None), 0u);
    Answers answers({PromptAnswer::Ok});
    Click(dialog, 1027);
    EXPECT_EQ(answers.Texts().size(), 2u) << "the question, and that it cannot be saved";
    EXPECT_EQ(lines->count(), 3);
}

TEST_F(Dialogs, GiveUpOnScriptsWhoseFolderHangs) {
    QuietShare share;
    if (!share.IsThere()) GTEST_SKIP() << "this machine lets nobody mount a share";
    share.Hang();
    // Set before the dialog is built, because the constructor already reads the script and waits
    // for the folder. Giving up leaves an empty list.
    InNextProgress([](QDialog& waiting) { Click(waiting, 2); });
    const int64_t start = Ticks();
    CLxDsplyDlgEditScript dialog("S:\\Blank.SCX");
    EXPECT_EQ(dialog.Control<QListWidget>(1031)->count(), 0);
    EXPECT_LT(Ticks() - start, 5 * kTicksPerSecond);
}

TEST_F(Dialogs, DoNotWaitForADataFolderThatHangs) {
    QuietShare share;
    if (!share.IsThere()) GTEST_SKIP() << "this machine lets nobody mount a share";
    ASSERT_TRUE(CLxRegistry::SetFileLocations("C:\\Orvid", "S:\\"));
    share.Hang();
    const Answers answers({PromptAnswer::Ok});
    const int64_t start = Ticks();
    // Three users of the data folder follow one another within a single limit of 5 seconds, and
    // one notice in all comes of it.
    EXPECT_EQ(GroupKey(1), "");
    OpenGroupEditor(nullptr);
    CLxDsplyDlgPageConfig pages;
    EXPECT_LT(Ticks() - start, 5 * kTicksPerSecond);
    EXPECT_THAT(answers.Texts(), ElementsAre("The groups cannot be read. The folder does not answer."));
}

TEST_F(Dialogs, EditScriptsThatOthersEditAsWell) {
    CLxDsplyDlgEditScript dialog("C:\\Blank.SCX"), other("C:\\Blank.SCX");
    const auto shown = [](const QDialog& shown) {
        std::string lines;
        for (const auto* list = Control<QListWidget>(shown, 1031); const int row : std::views::iota(0, list->count()))
            lines += FromQt(list->item(row)->text()) + "\r\n";
        return lines;
    };
    const auto stored = [](const char* path) {
        std::string text;
        ReadWhole(path, text);
        return text;
    };
    dialog.show();
    other.show();
    Click(other, 1059);
    RunWindows(200);
    const std::string cut = "Pause\r\nBlankSign Local Nowhere\r\n";
    const char* changed = "C:\\Blank.SCX\nhas been changed elsewhere. It is shown as it is now.";
    // They are used up in order: the notice for 1026, the question whether to delete, the notice
    // after it, then No and Yes to replacing Other.SCX.
    Answers answers({PromptAnswer::Ok, PromptAnswer::Ok, PromptAnswer::Ok, PromptAnswer::No, PromptAnswer::Yes});
    Click(dialog, 1026);  // no wizard comes for a line that may have gone
    EXPECT_THAT(answers.Texts(), ElementsAre(changed));
    EXPECT_EQ(shown(dialog), cut);
    Click(other, 1061);
    // The change is noticed after the question, so Pause is not deleted: the dialog shows the file
    // with the line that the other one has put back.
    Click(dialog, 1027);
    EXPECT_THAT(answers.Texts(), ElementsAre(changed, "Delete Line:\n\nPause", changed));
    EXPECT_EQ(stored("C:\\Blank.SCX"), "BlankSign Local Main\r\n" + cut);
    EXPECT_EQ(shown(dialog), stored("C:\\Blank.SCX"));

    WriteWhole("C:\\Orvid\\Data\\Other.SCX", "Pause\r\n");
    const auto saveAsOther = [&] {
        InNextDialog([](QDialog& script) {
            // The blank at the end is dropped, a bare name goes to the data folder, and on Windows
            // other.scx is the existing Other.SCX, so the question comes.
            Type(script, 1049, "other.scx ");
            Click(script, 1);
        });
        Click(dialog, 1035);
    };
    saveAsOther();
    EXPECT_EQ(stored("C:\\Orvid\\Data\\Other.SCX"), "Pause\r\n") << "not to be replaced";
    EXPECT_EQ(FromQt(dialog.windowTitle()), "Edit Script - C:\\Blank.SCX");
    saveAsOther();
    EXPECT_EQ(stored("C:\\Orvid\\Data\\Other.SCX"), "BlankSign Local Main\r\n" + cut);

    // The dialog now works on Other.SCX. A change from outside, also to an empty file, is shown
    // instead of pasting into lines that are out of date.
    for (const char* changed : {"", "Pause\r\n"}) {
        WriteWhole("C:\\Orvid\\Data\\Other.SCX", changed);
        Click(dialog, 1061);
        EXPECT_EQ(shown(dialog), changed);
    }
    dialog.Control<QListWidget>(1031)->selectAll();
    Click(dialog, 1061);
    EXPECT_EQ(shown(dialog), "BlankSign Local Main\r\nPause\r\n");
}

TEST_F(Dialogs, SwitchTheWindowsOfASign) {
    for (int window : {2, 3}) CLxRegistry::SetSignWindow("Main", window, {.sign = "Hall", .row = 1, .column = 9});
    m_service.Stop();
    m_service.Start();
    CLxDsplyDlgWindowControl dialog("Local", "Main");
    dialog.show();
    auto* windows = dialog.Control<CWindowListCtrl>(1110);
    Await("windows", [&] { return windows->RowCount() == 16; });
    EXPECT_EQ(windows->GetCellText(1, 2), "Hall");
    SavePicture(dialog, "windows");
    const QRect enabled = windows->visualRect(windows->Model().index(1, 1));
    QTest::mouseClick(windows->viewport(), Qt::LeftButton, {}, enabled.center());
    EXPECT_TRUE(windows->IsModified());
    QTest::mouseClick(windows->viewport(), Qt::LeftButton, {},
                      windows->visualRect(windows->Model().index(1, 4)).center());
    // accept has to take over the text of the open editor. 17 is 1 + 2 * 8, a column on the
    // boundary.
    QTest::keyClicks(dialog.focusWidget(), QStringLiteral("17"));  // and no Enter
    CLxCmnSS signs;
    // Window 3 is opened by another client after the dialog has read it. accept may send just what
    // was changed here, or it would close window 3 again.
    EXPECT_TRUE(signs.SetWindowState("Local", "Main", 3, true, 0, 0));
    dialog.accept();
    Await("it closes", [&] { return !dialog.isVisible(); });
    SignWindow window;
    ASSERT_TRUE(signs.GetWindowState("Local", "Main", 3, window));
    EXPECT_TRUE(window.isOpen) << "somebody else has opened it meanwhile";
    ASSERT_TRUE(signs.GetWindowState("Local", "Main", 2, window));
    EXPECT_TRUE(window.isOpen);
    EXPECT_EQ(window.column, 17);
    EXPECT_TRUE(signs.PutWindow("Main", 2, true, 0, 9)) << "one row above the sign";
    ASSERT_TRUE(signs.GetWindowState("Local", "Main", 2, window));
    EXPECT_EQ(window.row, 0);
}

}  // namespace
}  // namespace display
