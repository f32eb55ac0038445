/*
 * Plays the part of a person at a designer window with the text tool chosen, and checks the coded
 * text, its bounds, the edit records and the controls on the bars. The fixture opens a sign of 32
 * rows and 128 columns and chooses the tool; a test then clicks to place a text and sends keys to
 * the view. Commands, bars and dialogs are used between the keys, because a choice made there has
 * to show in the letters typed after it.
 */
#include "apps/designer/tools/text_tool.h"

#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QTest>

#include <gtest/gtest.h>

#include "apps/designer/command_numbers.h"
#include "apps/designer/drawing/text_edit.h"
#include "apps/designer/drawing/tool_numbers.h"
#include "apps/designer/main_frame_testing.h"
#include "apps/designer/tools/text_bars.h"
#include "apps/designer/view/frame_commands.h"
#include "platform/window/spin_box.h"
#include "platform/window/standard_commands.h"

namespace designer {
namespace {

using namespace platform;

class TextToolTest : public DesignerWindow {
protected:
    TextToolTest() {
        Open("32x128.RGB16M.L");
        Do(kTextTool);
    }
    void Type(const char* text) { QTest::keyClicks(&View(), QString::fromLatin1(text)); }
    void Press(Qt::Key key, Qt::KeyboardModifiers held = {}) { QTest::keyClick(&View(), key, held); }
    // Leaves out the first 15 characters of the coded text, so that a test compares only what
    // follows them. A shorter text would make substr throw; without an active text the answer is
    // "none".
    std::string Text() { return View().ActiveText() ? View().ActiveText()->GetText().substr(15) : "none"; }
    std::string Shown(int control) { return FromQt(Control<QLabel>(*m_window, control)->text()); }
};

TEST_F(TextToolTest, TypesWhereThePointerWas) {
    // A drag that ends where it began is a click. It starts a text whose left edge is at the
    // column clicked, here 20.
    Drag({20, 5}, {20, 5});
    Type("Cat 5/3");
    // A single slash begins a code such as /fn01, so a typed slash is stored doubled.
    EXPECT_EQ(Text(), "Cat 5//3");
    EXPECT_EQ(View().ActiveText()->GetBounds().left, 20);
    EXPECT_GT(LitBulbs(), 30);
    EXPECT_EQ(Shown(2837), "Carriage Return");

    Press(Qt::Key_Home);
    Press(Qt::Key_Delete);
    Type("R");
    Press(Qt::Key_End);
    Press(Qt::Key_Delete);  // there is nothing after it
    Press(Qt::Key_Return);
    Type("x");
    EXPECT_EQ(Text(), "Rat 5//3\nx");
    Press(Qt::Key_Insert);
    EXPECT_EQ(Shown(2772), "OverWrite");
    // The caret goes back before the x, and in overwriting the y takes the place of the x instead
    // of pushing it on.
    Press(Qt::Key_Left);
    Type("y");
    EXPECT_EQ(Text(), "Rat 5//3\ny");

    // Keys of commands are none of the text.
    Press(Qt::Key_Right, Qt::AltModifier);
    // With Alt held the arrow moves the whole text by one bulb, from column 20 to 21, and leaves
    // the caret alone.
    EXPECT_EQ(View().ActiveText()->GetBounds().left, 21);
    Drag({100, 25}, {100, 25});
    // The click has begun a second text, but the frame still holds one record: a text without
    // letters is not recorded.
    EXPECT_EQ(View().Sequence().Edits(1)->Records().size(), 1u);
    Type("w");
    Press(Qt::Key_Plus, Qt::KeypadModifier);
    EXPECT_EQ(Text(), "w+") << "it chooses no tool here";
    // One undo takes back the whole second text, not just its last letter.
    Do(kEditUndo);
    EXPECT_EQ(Text(), "none");
    EXPECT_EQ(View().Sequence().Edits(1)->Records().size(), 1u);
    EXPECT_TRUE(Do(kEditRedo)) << "what was typed is not lost";
    EXPECT_EQ(View().Sequence().Edits(1)->Records().size(), 2u);
}

TEST_F(TextToolTest, TheBarsChangeWhatIsTypedNextAndTellWhatWasTyped) {
    Drag({4, 2}, {4, 2});
    Type("a");
    Do(kBold);
    Type("b");
    Control<SpinBox>(*m_window, 2681)->setValue(2);
    Do(kAlignRight);
    QTest::mouseClick(Control<CPaletteButton>(*m_window, 1034 + 6), Qt::LeftButton);
    Type("c");
    // Each choice puts its code before the next letter typed, in the order in which the choices
    // were made.
    EXPECT_EQ(Text(), "a/fn01b/ct51/tj03/cr01c");
    EXPECT_EQ(m_window->GetCommands().State(kBold).isChecked, true);

    // The caret goes back to before the code for bold, so the button and the box must now tell the
    // looks that hold there.
    for (int i = 0; i < 6; ++i) Press(Qt::Key_Left);
    EXPECT_FALSE(m_window->GetCommands().State(kBold).isChecked);
    EXPECT_TRUE(m_window->GetCommands().State(kAlignRight).isChecked) << "it holds for the whole line";
    EXPECT_EQ(Control<SpinBox>(*m_window, 2681)->value(), 0);
    EXPECT_EQ(Text(), "a/fn01b/ct51/tj03/cr01c") << "showing it changes nothing";

    // What was chosen last is for the next text, too.
    Drag({60, 2}, {60, 2});
    EXPECT_TRUE(m_window->GetCommands().State(kBold).isChecked);
    auto* sizes = Control<QComboBox>(*m_window, 2511);
    sizes->setEditText(QStringLiteral("100"));
    QTest::keyClick(sizes, Qt::Key_Return);
    Type("d");
    // 100 points at 96 pixels per inch are 100 * 96 / 72 = 133.3, cut to 133. The minus sign marks
    // a height of letters rather than of cells, as usual for Windows fonts.
    EXPECT_EQ(View().ActiveText()->GetFont(1).height, -133);
    sizes->setEditText(QStringLiteral("9999"));
    QTest::keyClick(sizes, Qt::Key_Return);
    EXPECT_EQ(sizes->currentText(), QStringLiteral("100")) << "no letters are as large";
}

TEST_F(TextToolTest, LettersKeepTheirColoursWhateverElseIsChosen) {
    const auto choose = [this](int cell, Qt::MouseButton button) {
        QTest::mouseClick(Control<CPaletteButton>(*m_window, 1034 + cell), button);
    };
    choose(2, Qt::LeftButton);
    Drag({4, 2}, {4, 2});
    Type("a");
    choose(4, Qt::LeftButton);
    Type("b");
    const std::string typed = Text();
    Press(Qt::Key_Home);
    // The paste style, the right button's colour, the outline and the other sequence opened below
    // are all changes that must leave the codes of the typed letters as they are.
    Do(2568);  // another paste style
    choose(6, Qt::RightButton);
    InNextDialog([](QDialog& dialog) {
        platform::Type(dialog, 2476, "2");
        Click(dialog, 1);
    });
    Do(kPreferences);
    EXPECT_EQ(View().ActiveText()->GetOutlineSize(), 2);
    // Kept to prove that closing the other sequence brings back this very view, and not a new one
    // with the same contents.
    CLxeditView& first = View();
    ASSERT_TRUE(m_window->OpenOrCreate(PathFor("16x80.Mono1.L")));
    Do(kFileClose);
    ASSERT_EQ(&View(), &first);
    EXPECT_EQ(Text(), typed);
}

TEST_F(TextToolTest, WhatIsTypedAfterAChoiceIsForThePicture) {
    Drag({4, 2}, {4, 2});
    const auto use = [&](int control, const char* keys) {
        auto* box = Control<QWidget>(*m_window, control);
        box->setFocus();
        box->findChild<QLineEdit*>()->selectAll();
        // The focused widget is asked for anew with each key, since a key may move the focus. With
        // "2a" the box takes the 2, and the a, which is no number, lands in the text.
        for (const char* key = keys; *key; ++key) QTest::keyClick(m_window->focusWidget(), *key);
    };
    use(2681, "2a");
    use(2511, "36b");
    EXPECT_EQ(Text(), "/ct51a/fn01b");
    // Return ends the entry and gives the focus back to the view, so the c needs no click first.
    use(2681, "4\r");
    Type("c");
    EXPECT_EQ(Text(), "/ct51a/fn01b/ct53c");
    EXPECT_EQ(m_window->focusWidget(), &View());

    View().Sequence().InsertFrame(FourCC("cmd "), 2);
    Do(kLastFrame);
    // The new frame is edited as plain text and takes the focus when clicked. Going back to the
    // picture must return it, or the next keys would be lost to the text tool.
    QTest::mouseClick(View().findChild<QPlainTextEdit*>()->viewport(), Qt::LeftButton);
    Do(kFirstFrame);
    EXPECT_EQ(m_window->focusWidget(), &View());
}

TEST_F(TextToolTest, ASaveDoesNotDisturbWhoTypes) {
    Drag({20, 5}, {20, 5});
    Type("iii");
    const BulbRect before = View().ActiveText()->GetBounds();
    ASSERT_TRUE(Do(kFileSave));
    Type("i");
    // After the save a new text begins where the old one ended, so its left edge is the right edge
    // of the three letters.
    EXPECT_EQ(View().ActiveText()->GetBounds().left, before.right);
    Do(kLineTool);
    Do(kTextTool);
    Type("i");
    // Three equal letters were typed, so a third of their width is the way that one more letter
    // moves the caret on.
    EXPECT_EQ(View().ActiveText()->GetBounds().left, before.right + before.Width() / 3) << "nor does another tool";
    EXPECT_EQ(View().ActiveText()->GetBounds().top, before.top);
    const int last = View().ActiveText()->GetBounds().left;
    Do(kAddFrame);
    Type("i");
    EXPECT_EQ(View().ActiveText()->GetBounds().left, last) << "below the former frame's";
}

TEST_F(TextToolTest, AClickPutsTheCaretAndADragMovesTheText) {
    Drag({10, 5}, {10, 5});
    Type("iiii");
    const BulbRect before = View().ActiveText()->GetBounds();
    // A click on the left edge of the text puts the caret before its first letter, so the W goes
    // to the front.
    Drag({before.left, 10}, {before.left, 10});
    Type("W");
    EXPECT_EQ(Text(), "Wiiii");
    // The pointer goes 10 columns and 3 rows, which takes the corner from 10, 5 to 20, 8.
    Drag({12, 10}, {22, 13});
    EXPECT_EQ(View().ActiveText()->GetBounds().left, 20);
    EXPECT_EQ(View().ActiveText()->GetBounds().top, 8);
    Press(Qt::Key_J, Qt::ControlModifier);
    const BulbRect centred = View().ActiveText()->GetBounds();
    EXPECT_EQ(centred.left, (128 - centred.Width()) / 2);
    EXPECT_EQ(Text(), "Wiiii");
}

}  // namespace
}  // namespace designer
