/*
 * Drives the template editor's window by keys, commands and clicks on column titles, then checks
 * the cells shown, the undo text and the files in the data folder. The fixture answers questions
 * for a file from m_chosen. Other dialogs are worked by functions that must be handed to
 * InNextDialog or EnterText before the step that opens the dialog. An Answers object replies to
 * prompts while it lives and keeps their texts for checking.
 */
#include "apps/templates/main_frame.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QHeaderView>
#include <QListWidget>
#include <QPrinter>
#include <QTest>

#include <gmock/gmock.h>

#include "apps/templates/command_numbers.h"
#include "apps/templates/field_view.h"
#include "libs/commondlg/enter_text_dialog.h"
#include "libs/datafile/data_folder_testing.h"
#include "platform/base/text.h"
#include "platform/window/standard_commands.h"
#include "platform/window/testing/window_testing.h"

namespace templates {
namespace {

using namespace platform;
using testing::ElementsAre;
using testing::HasSubstr;

class TemplateEditor : public DataFolderTest {
protected:
    TemplateEditor() {
        m_window.resize(1000, 600);
        m_window.show();
        // The hook reads m_chosen through this, so the destructor has to put the former hook back
        // while the members still exist.
        m_former = SetFileHook([this](const FileQuestion&) { return m_chosen; });
    }
    ~TemplateEditor() override { SetFileHook(m_former); }

    CLxTplEdtView& Grid() { return *Control<CLxTplEdtView>(m_window, CLxTplEdtView::kNumber); }
    // Hands on what Run returns, so that a test can also check that a command is refused.
    bool Do(int command) {
        Grid().setFocus();
        return m_window.GetCommands().Run(command);
    }
    std::string UndoText() { return m_window.GetCommands().State(kEditUndo).text; }
    void Press(Qt::Key key, Qt::KeyboardModifiers with = Qt::NoModifier) { QTest::keyClick(&Grid(), key, with); }
    void ClickTitle(int column) {
        const QHeaderView& titles = *Grid().header();
        // Aims five pixels inside the left edge of the column, counted in the viewport, so that
        // the place is right even when the titles are scrolled.
        QTest::mouseClick(titles.viewport(), Qt::LeftButton, {}, {titles.sectionViewportPosition(column) + 5, 5});
    }
    // Joins a column from top to bottom with a blank after each cell. An empty cell is itself
    // shown as one blank, so "Home Guests   " ends with the separator, the empty name and its
    // separator.
    std::string Shown(int column) {
        std::string texts;
        for (int row = 0; row < Grid().RowCount(); ++row) texts += Grid().GetCellText(row, column) + " ";
        return texts;
    }

    // A new template with a description and fields of these names.
    void Begin(std::initializer_list<const char*> names) {
        // Every field is 10 long, so fields start at items 1, 11, 21 and so on. The tests count on
        // these numbers.
        std::string text = Format("[TEMPLATE]\r\nDESCRIPTION=Board\r\nNUMFIELDS=%zu\r\n", names.size());
        for (int number = 1; const char* name : names)
            text += Format("[FIELD%d]\r\nNAME=%s\r\nLENGTH=10\r\n", number++, name);
        Write("Board.itf", text);
        EXPECT_TRUE(m_window.OpenDocument("C:\\Data\\Board.itf"));
    }
    static void EnterText(const char* text) {
        InNextDialog([text](QDialog& dialog) {
            Type(dialog, CLxCmnDlgGetString::kText, text);
            Click(dialog, 1);
        });
    }

    CMainFrame m_window;
    FileHook m_former;
    std::optional<std::string> m_chosen;
};

TEST_F(TemplateEditor, MakesATemplateOfWhatIsTyped) {
    // The document is named Scores.itf although a .txt file is chosen, since the extension is
    // replaced.
    m_chosen = "C:\\Data\\Scores.txt";
    EnterText("Scoreboard");
    ASSERT_TRUE(m_window.GetCommands().Run(kFileNew));
    // The description may reach the title after the command has returned, so the test waits for
    // it.
    ASSERT_TRUE(QTest::qWaitFor([&] { return m_window.ActiveDocument()->Title() == "Scores.itf -- Scoreboard"; }));

    const auto add = [&](int command, const char* name, const char* length) {
        InNextDialog([=](QDialog& dialog) {
            Type(dialog, 1000, name);
            Type(dialog, 1002, length);
            Control<QComboBox>(dialog, 1005)->setCurrentIndex(3);
            SavePicture(dialog, "template_field");
            Click(dialog, 1);
        });
        ASSERT_TRUE(Do(command));
    };
    add(kAddField, "Guests", "20");
    // Inserting puts Home in front of Guests, while adding appends. The starts follow from the
    // lengths: 1, then 1 + 7 = 8, then 8 + 20 = 28.
    add(kInsertField, "Home", "7");
    add(kAddField, "", "3");
    EXPECT_EQ(Shown(kName), "Home Guests   ");
    EXPECT_EQ(Shown(kItem), "1 8 28 ");
    EXPECT_EQ(UndoText(), "Undo Add");
    SavePicture(m_window, "template_editor");
    ASSERT_TRUE(Do(kFileSave));
    EXPECT_FALSE(m_window.ActiveDocument()->IsModified());

    // Reads the file afresh, so that the checks see what was written and not what the window
    // holds.
    const CLxFileInputTemplate stored("Scores.itf");
    EXPECT_EQ(stored.GetTemplateDesc(), "Scoreboard");
    ASSERT_EQ(stored.GetNumFields(), 3);
    // The second field starts at 8 and is 20 long, and 24 is 8 + 20 - 4.
    EXPECT_EQ(stored.GetFieldItemNumber(1, 4), 24);
}

TEST_F(TemplateEditor, ChangesTheSelectedCells) {
    Begin({"a", "b", "c"});
    Grid().SelectCell(0, 0);
    Press(Qt::Key_Right);
    Press(Qt::Key_Right);
    // Extends the selection to the second row, so the keys that follow change two cells at once.
    Press(Qt::Key_Down, Qt::ShiftModifier);
    Press(Qt::Key_Plus);
    Press(Qt::Key_Plus, Qt::KeypadModifier);
    // Only one of the two presses counts: 10 becomes 11 and not 12. The starts move along, to 1 +
    // 11 = 12 and 12 + 11 = 23.
    EXPECT_EQ(Shown(kLength), "11 11 10 ");
    EXPECT_EQ(Shown(kItem), "1 12 23 ");
    EXPECT_FALSE(Do(kDelete)) << "only cells are selected";

    Answers answers;
    InNextDialog([&](QDialog& dialog) {
        // The first two lengths are refused and leave the dialog open, so one function can try all
        // three. The limit of six characters lets 100000 be typed at all.
        for (const char* length : {"0", "100000", "99999"}) {
            Control<QLineEdit>(dialog, CLxCmnDlgGetString::kText)->setMaxLength(6);
            Type(dialog, CLxCmnDlgGetString::kText, length);
            Click(dialog, 1);
        }
    });
    Press(Qt::Key_Return);
    EXPECT_THAT(answers.Texts(), ElementsAre("Length must be greater than 0.", "Length must be less than 100,000"));
    EXPECT_EQ(Shown(kLength), "99999 99999 10 ");

    Press(Qt::Key_Right);
    Press(Qt::Key_R);
    // With Control held, the letter leaves the cells as they are, so R is still there.
    Press(Qt::Key_C, Qt::ControlModifier);
    EXPECT_EQ(Shown(kJustification), "R R N ");
    Press(Qt::Key_Right);
    EXPECT_EQ(Grid().SelectedColumn(), kSampleText);
    EnterText("12");
    Press(Qt::Key_Return);
    EXPECT_EQ(Shown(kSampleText), "12 12   ");

    // Back at the first cell, Return opens the dialog for the whole field, where the sample text
    // typed above has to turn up.
    Press(Qt::Key_Home, Qt::ControlModifier);
    InNextDialog([](QDialog& field) {
        EXPECT_EQ(FromQt(Control<QLineEdit>(field, 1008)->text()), "12");
        Type(field, 1000, "first");
        Click(field, 1);
    });
    Press(Qt::Key_Return);
    EXPECT_EQ(Shown(kName), "first b c ");
    m_window.ActiveDocument()->SetModified(false);
}

TEST_F(TemplateEditor, TakesBackTheLastStep) {
    Begin({"a", "b", "c", "d"});
    EXPECT_EQ(UndoText(), "Can't Undo ");
    // Picks the rows of b and c, which count from 0 here but are fields 2 and 3 in the template.
    Grid().SelectRows([](int row) { return row == 1 || row == 2; });
    {
        // Answers the question before deleting with No. The fields stay and there is nothing to
        // undo, yet the rows are already on the clipboard. The answer holds for this block alone.
        Answers answers({PromptAnswer::No});
        Press(Qt::Key_Delete);
        EXPECT_EQ(Shown(kName), "a b c d ");
        EXPECT_FALSE(Do(kEditUndo));
        EXPECT_TRUE(QGuiApplication::clipboard()->text().startsWith(QStringLiteral(" 2|b|10|N|11| |")));
    }
    ASSERT_TRUE(Do(kEditCut));
    EXPECT_EQ(Shown(kName), "a d ");
    ASSERT_TRUE(Do(kEditUndo));
    EXPECT_EQ(Shown(kName), "a b c d ");

    Grid().SelectCell(0, 0);
    ASSERT_TRUE(Do(kEditPaste));
    // Pasted fields go in front of the selected row and stay beside the ones they were copied
    // from.
    EXPECT_EQ(Shown(kName), "b c a b c d ");
    EXPECT_EQ(UndoText(), "Undo Insert/Paste");
    // One click sorts by name, here from last to first. While the rows are sorted, commands that
    // insert or delete are refused, but undo still runs and brings back the fields' own order.
    ClickTitle(kName);
    EXPECT_EQ(Shown(kName), "d c c b b a ");
    for (int command : {int{kEditPaste}, int{kInsertField}, int{kDelete}, int{kInsertTemplate}})
        EXPECT_FALSE(Do(command)) << command;
    ASSERT_TRUE(Do(kEditUndo));
    EXPECT_EQ(Shown(kName), "a b c d ");
    m_window.ActiveDocument()->SetModified(false);
}

TEST_F(TemplateEditor, TellsOfEqualNamesAndOfChangesByOthers) {
    Begin({"a", "x", "b", "c", "x"});
    // Saving tells of both fields named x, each with the number of the other, counted from 1.
    InNextDialog([](QDialog& dialog) {
        const auto* list = Control<QListWidget>(dialog, 1006);
        ASSERT_EQ(list->count(), 2);
        EXPECT_EQ(FromQt(list->item(0)->text()), "Field 2:     x     (Field 5)");
        EXPECT_EQ(FromQt(list->item(1)->text()), "Field 5:     x     (Field 2)");
        SavePicture(dialog, "template_duplicates");
        Click(dialog, 1);
    });
    ASSERT_TRUE(Do(kFileSave));

    // Cutting one x leaves four fields with different names, so the later saves have no duplicates
    // to tell of.
    Grid().SelectRow(1);
    ASSERT_TRUE(Do(kEditCut));
    const std::string others = "[TEMPLATE]\r\nDESCRIPTION=Others\r\n";
    Write("Board.itf", others);
    // After No the file keeps what the others wrote and the document stays modified, although the
    // command itself has run. After Yes it is written over with the four fields.
    Answers answers({PromptAnswer::No, PromptAnswer::Yes});
    ASSERT_TRUE(Do(kFileSave));
    EXPECT_EQ(Contents("Board.itf"), others);
    EXPECT_TRUE(m_window.ActiveDocument()->IsModified());
    ASSERT_TRUE(Do(kFileSave));
    EXPECT_THAT(answers.Texts(), testing::Each(HasSubstr("was changed by somebody else")));
    EXPECT_EQ(CLxFileInputTemplate("Board.itf").GetNumFields(), 4);
}

TEST_F(TemplateEditor, TakesFieldsOfOtherFiles) {
    Begin({"a", "b"});
    Write("Other.itf", "[TEMPLATE]\r\nNUMFIELDS=1\r\n[FIELD1]\r\nNAME=o\r\nLENGTH=2\r\nSAMPLE_TEXT=s\r\n");
    Grid().SelectCell(1, 0);
    // The folder and the extension typed do not matter: Other.itf is taken from the data folder.
    // Its field goes in front of the selected row, so b moves from 11 to 11 + 2 = 13.
    EnterText("D:\\Anywhere\\Other.txt");
    ASSERT_TRUE(Do(kInsertTemplate));
    EXPECT_EQ(Shown(kName), "a o b ");
    EXPECT_EQ(Shown(kItem), "1 11 13 ");

    Answers answers;
    // The first file fails by its extension, the second has a fitting one but does not exist. The
    // command counts as run both times, and afterwards there is nothing to undo.
    for (const char* file : {"C:\\Data\\Fields.txt", "C:\\Data\\Missing.rtd"}) {
        m_chosen = file;
        ASSERT_TRUE(Do(kInsertFieldFile));
    }
    EXPECT_THAT(answers.Texts(), ElementsAre("Illegal file extension!", "Could not open file!"));
    EXPECT_FALSE(Do(kEditUndo));
    m_window.ActiveDocument()->SetModified(false);
}

TEST_F(TemplateEditor, DoesNotOpenWhatItCannotRead) {
    Write("Held.itf", "[TEMPLATE]\r\nNUMFIELDS=1\r\n[FIELD1]\r\nNAME=a\r\n");
    File held;
    // Holding the file open without sharing makes reading it fail, so opening the document must
    // fail too, with one prompt.
    ASSERT_EQ(held.Open("C:\\Data\\Held.itf", Access::ReadWrite, Share::None), 0u);
    Answers answers;
    EXPECT_FALSE(m_window.OpenDocument("C:\\Data\\Held.itf")) << "it would be empty, and so would the file once saved";
    EXPECT_EQ(answers.Texts().size(), 1u);
}

}  // namespace
}  // namespace templates
