/*
 * Drives a whole designer window with keys, drags and commands, and checks the text codes, the
 * count of lit bulbs and the stored pictures of text frames. The tests type over a drawing, save
 * and reopen, change colours and tools behind the text's back, and go through the dialog. Some
 * write straight into a frame's bytes to imitate a text made with a font that is missing here,
 * then make the sequence forget the text so that it is read again.
 */
#include "apps/designer/text/text_frame_part.h"

#include <QTest>
#include <random>

#include <gtest/gtest.h>

#include "apps/designer/command_numbers.h"
#include "apps/designer/drawing/text_edit.h"
#include "apps/designer/drawing/tool_numbers.h"
#include "apps/designer/main_frame_testing.h"
#include "apps/designer/text/text_pad.h"
#include "apps/designer/tools/text_bars.h"
#include "apps/designer/view/frame_commands.h"
#include "apps/designer/view/preview_part.h"
#include "common/record_text.h"
#include "platform/window/standard_commands.h"

namespace designer {
namespace {

using namespace platform;

class TextFrames : public DesignerWindow {
protected:
    TextFrames() { Open("32x128.RGB16M.L"); }

    void Type(const char* text) { QTest::keyClicks(&View(), QString::fromLatin1(text)); }
    // Answers "none" where no text can be typed into, so that a comparison fails with a readable
    // message instead of a crash.
    std::string Text() { return View().ActiveText() ? View().ActiveText()->GetText() : "none"; }
    // The cast is to a reference, so a frame of another kind throws instead of giving null.
    const CLxTextFrame& Frame(int number) {
        return dynamic_cast<const CLxTextFrame&>(*View().Sequence().Frame(number));
    }
};

TEST_F(TextFrames, AreTypedOverTheirPicture) {
    EXPECT_FALSE(Do(kEditText)) << "only with the Text tool";
    ASSERT_TRUE(Do(kAddTextFrame));
    EXPECT_EQ(View().CurrentFrame(), 2);
    EXPECT_EQ(Text(), "/fn00/tj01/cr00");
    Type("Late");
    EXPECT_EQ(Text(), "/fn00/tj01/cr00Late");
    const int letters = LitBulbs();
    EXPECT_GT(letters, 20);

    // Clicks go into the text; other tools draw below it.
    Drag({0, 5}, {0, 5});
    // The press at column 0 has put the caret before the L, so the B lands in front of it.
    Type("B");
    EXPECT_EQ(Text(), "/fn00/tj01/cr00BLate");
    Do(kPencilTool);
    Drag({100, 30}, {110, 30});
    // The stroke from column 100 to 110 lights 11 bulbs. The B adds some of its own, hence "at
    // least" here and exact counts of 11 further down.
    const int all = LitBulbs();
    EXPECT_GE(all, letters + 11);
    Do(kShowTexts);
    EXPECT_EQ(LitBulbs(), 11);
    Do(kShowTexts);
    EXPECT_EQ(LitBulbs(), all);
    Do(kEditUndo);
    // Only the pencil stroke is undone; the letters stay.
    EXPECT_EQ(LitBulbs(), all - 11);
    Do(kEditRedo);

    // The same after it was saved, and from the file.
    const QImage drawn = View().Picture();
    ASSERT_TRUE(Do(kFileSave));
    EXPECT_EQ(View().Picture(), drawn);
    // Copied before the window is replaced, as the sequence goes away with it.
    const std::string path = View().Sequence().Path();
    m_window.emplace();
    m_window->show();
    ASSERT_TRUE(m_window->OpenDocument(path));
    Do(kLastFrame);
    EXPECT_EQ(View().Picture(), drawn);
    EXPECT_FALSE(View().Sequence().IsModified()) << "it was only looked at";
    Do(kTextTool);
    EXPECT_EQ(Text(), "/fn00/tj01/cr00BLate");
    // Moves nothing but the caret, which must not count as a change.
    QTest::keyClick(&View(), Qt::Key_End);
    EXPECT_FALSE(View().Sequence().IsModified());
    EXPECT_EQ(View().Picture(), drawn);
    Type("r");
    EXPECT_NE(View().Picture(), drawn);
    QTest::keyClick(&View(), Qt::Key_Backspace);
    EXPECT_EQ(View().Picture(), drawn) << "a letter that is gone again leaves nothing behind";
}

TEST_F(TextFrames, BeginInTheColourThatIsChosenWhenTheyAreTyped) {
    Do(kAddTextFrame);
    Do(kSwapColors);
    Do(kSwapColors);
    Do(kBold);
    // The third swap leaves the colours exchanged. As no letter has been typed yet, the swaps
    // leave no code in the text: it still begins with /cr00, and only the swap after the B adds
    // /cr01.
    Do(kSwapColors);
    Do(kTextTool);
    Type("B");
    Do(kSwapColors);
    Type("W");
    EXPECT_EQ(Text(), "/fn00/tj01/cr00B/cr01W");
    Do(kPencilTool);
    Do(kSwapColors);  // is not for the text
    Do(kTextTool);
    EXPECT_EQ(Text(), "/fn00/tj01/cr00B/cr01W");
    EXPECT_EQ(View().ActiveText()->GetFont(0).weight, 700);
}

TEST_F(TextFrames, StayAsTheyAreWhileSomethingElseIsInUse) {
    Do(kAddTextFrame);
    Do(kTextTool);
    Type("A");
    Do(kFileSave);
    // Kept because View() goes over to the other sequence once that is opened.
    CLxeditView& first = View();
    const std::string text = Text();

    Do(kPreview);
    Do(kSwapColors);
    Do(kBold);
    Do(kStopPreview);
    EXPECT_EQ(Text(), text);
    EXPECT_LT(first.ActiveText()->GetFont(0).weight, 700);

    // One sign of the same colour format, where the palette would fit this text, and one of
    // another, where it would not.
    for (const char* sign : {"32x128.RGB16M.L", "16x80.Mono1.L"}) {
        ASSERT_TRUE(m_window->OpenOrCreate(PathFor(sign, "Other")));
        Do(kSwapColors);
        Do(kTextTool);
        EXPECT_EQ(first.ActiveText()->GetText(), text) << sign;
        Do(kFileClose);
        EXPECT_EQ(first.ActiveText()->GetText(), text) << sign;
    }
    EXPECT_FALSE(first.Sequence().IsModified());
}

TEST_F(TextFrames, BehindASequenceOfAnotherFormatAskForNoColour) {
    Do(kAddTextFrame);
    const Answers answers;
    ASSERT_TRUE(m_window->OpenOrCreate(PathFor("16x80.Mono1.L", "Other")));
    for (const int tool : {kPencilTool, kTextTool}) Do(tool);
    Do(kFileClose);
    // An empty text takes on the palette's colour when the tool changes, but not from a palette of
    // another format, so nobody is asked anything.
    EXPECT_TRUE(answers.Texts().empty());
    Type("A");
    EXPECT_EQ(Text(), "/fn00/tj01/cr00A");
}

TEST_F(TextFrames, AreDrawnAsTheyWereMadeUntilTheyAreChanged) {
    Do(kAddTextFrame);
    Do(kTextTool);
    Type("Old");
    Do(kFileSave);
    // As if the letters came from a font that this computer lacks.
    ASSERT_TRUE(View().Sequence().File().FrameToDraw(2));
    // A mark in the stored picture that drawing the letters again would not produce; at the end it
    // is gone for that reason. As long as it is there, the stored lamps are in use.
    Frame(2).BulbData()[1] = std::byte{0x80};
    FontRecord font = Frame(2).TextHdr()->fonts[0];
    SetFieldText(font.face, "Of nobody's making");
    Frame(2).TextHdr()->fonts[0] = font;
    // The text was read before the font was renamed. Once forgotten, it is read again from the
    // changed header.
    View().Sequence().Texts().Forget(&Frame(2));
    Do(kFirstFrame);
    Do(kLastFrame);
    const QImage made = View().Picture();
    Do(kFileSave);
    EXPECT_EQ(Frame(2).GetBulbObj()->Picture()[1], std::byte{0x80});
    EXPECT_EQ(View().Picture(), made);
    const int letters = LitBulbs();
    Do(kPencilTool);
    Drag({100, 30}, {110, 30});
    Do(kFileSave);
    EXPECT_EQ(LitBulbs(), letters + 11);
    EXPECT_EQ(Frame(2).GetBulbObj()->Picture()[1], std::byte{0x80})
        << "what is drawn below the text is no change of it";
    Do(kTextTool);
    // Now the text itself differs, so it is drawn with the fonts at hand and the mark disappears.
    Type("er");
    Do(kFileSave);
    EXPECT_EQ(Frame(2).GetBulbObj()->Picture()[1], std::byte{0});
}

// The pictures with and without the text are packed by themselves, and differ everywhere.
TEST_F(TextFrames, WhatIsDrawnBesideAForeignTextStaysInPicturesThatArePackedWithLoss) {
    const std::string path = PathFor("64x512.RGB16MB.L");
    Do(kFileClose);
    ASSERT_TRUE(m_window->OpenOrCreate(path));
    Do(kAddTextFrame);
    Do(kTextTool);
    Type("Old");
    Do(kFileSave);
    CLxSequenceFile& file = View().Sequence().File();
    file.RiffHdr()->compression = LX_COMPRESS_LOSSY;
    ASSERT_TRUE(file.FrameToDraw(2));
    const ConstBulbView ground(View().Sequence().Layout(), Frame(2).CombinedBulbData());
    // A fixed seed gives the same noise in each run.
    std::mt19937 random(1);
    for (uint32_t row = 0; row < 64; ++row) {
        for (uint32_t column = 0; column < 512; ++column) {
            // Red stays within 40 to 195, green within 20 to 112 and blue within 27 to 119. No
            // bulb comes out black, none overflows its byte, and a green above 200 can't come from
            // this noise.
            const SLxBulbValue color{static_cast<uint8_t>(40 + row * 2 + random() % 30),
                                     static_cast<uint8_t>(20 + column / 8 + random() % 30),
                                     static_cast<uint8_t>(90 - row + random() % 30)};
            const ConstBulbView played(ground.layout, Frame(2).BulbData());
            // Fills only the dark bulbs of the picture with the text, so the letters stay, while
            // the ground below gets the noise everywhere.
            if (ColorAt(played, row, column) == SLxBulbValue())
                ground.layout.SetBulbPixel(row, column, Frame(2).BulbData(), color);
            ground.layout.SetBulbPixel(row, column, Frame(2).CombinedBulbData(), color);
        }
    }
    FontRecord font = Frame(2).TextHdr()->fonts[0];
    SetFieldText(font.face, "Of nobody's making");
    Frame(2).TextHdr()->fonts[0] = font;
    View().Sequence().Texts().Forget(&Frame(2));
    // The bytes were written past the document, which has to be told of the change.
    View().Sequence().SetModified();
    Do(kFileSave);

    // Replaces the window, so references into the old sequence, such as `file`, must not be used
    // afterwards. A failed ASSERT in here leaves only the lambda, not the test.
    const auto reopen = [&] {
        m_window.emplace();
        m_window->show();
        ASSERT_TRUE(m_window->OpenDocument(path));
        Do(kLastFrame);
    };
    reopen();
    // Unless the picture really was packed with loss, the rest would prove nothing.
    ASSERT_EQ(Frame(2).GetBulbObj()->GetCompressMethod(), LX_BULB_CINEPAK);
    Do(kPencilTool);
    Drag({80, 5}, {120, 5});  // of the rows that are packed together with the text
    Do(kFileSave);
    reopen();
    const std::vector<std::byte> played = Frame(2).GetBulbObj()->Picture();
    // The stroke must still be bright after packing; the noise reaches 112 at most.
    for (uint32_t column = 80; column <= 120; ++column)
        EXPECT_GT(ColorAt({View().Sequence().Layout(), played.data()}, 5, column).green, 200) << column;
}

TEST_F(TextFrames, TheDialogEditsTheTextAtHand) {
    Answers answers({PromptAnswer::Yes, PromptAnswer::Yes});
    Do(kTextTool);
    const auto edit = [&](const char* text) {
        // Set up before the command, because the dialog holds up Do until it is closed.
        InNextDialog([&](QDialog& dialog) {
            SavePicture(dialog, "edit-text-frame");
            Control<TextPad>(dialog, 2906)->insertPlainText(QString::fromLatin1(text));
            dialog.accept();
        });
        EXPECT_TRUE(Do(kEditText));
    };
    edit("One");  // on a graphic frame a text begins where the caret is
    EXPECT_EQ(Text(), "/fn00/tj01/cr00/fn01One");
    Do(kAddTextFrame);
    EXPECT_EQ(View().Sequence().Edits(1)->Records().size(), 1u);
    edit("Two");
    EXPECT_EQ(Text(), "/fn00/tj01/cr00/fn01Two");
    EXPECT_GT(LitBulbs(), 20);
    // The pad opens with its cursor at the start, so the new word goes before the old one.
    edit("Three ");
    EXPECT_EQ(Text(), "/fn00/tj01/cr00/fn01Three Two");
}

TEST_F(TextFrames, StayAsTheyAreWhenTheDialogIsCancelled) {
    Do(kAddTextFrame);
    Do(kTextTool);
    Type("A");
    Do(kFileSave);
    const std::string text = Text();
    InNextDialog([&](QDialog& dialog) {
        // The inner step has to be ready before the click that opens the second dialog. Its
        // colours are accepted there, but the outer dialog is rejected, so none of it may reach
        // the text.
        InNextDialog([&](QDialog& colors) {
            QTest::mouseClick(Control<CPaletteButton>(colors, 1034 + 4), Qt::LeftButton);
            colors.accept();
        });
        Click(dialog, 2904);
        dialog.reject();
    });
    EXPECT_TRUE(Do(kEditText));
    EXPECT_EQ(Text(), text);
    EXPECT_FALSE(View().Sequence().IsModified());
}

TEST_F(TextFrames, RefuseMoreThanTheyHold) {
    Answers answers;
    Do(kAddTextFrame);
    Do(kTextTool);
    // The codes take 15 characters, and with 2032 letters that makes 2047. The y fills the text up
    // to 2048, the z is refused, and one message appears.
    View().ActiveText()->SetText("/fn00/tj01/cr00" + std::string(2032, 'x'));
    QTest::keyClick(&View(), Qt::Key_End);
    Type("yz");
    EXPECT_EQ(Text().size(), 2048u);
    EXPECT_EQ(answers.Texts().size(), 1u);
    Do(kFileSave);
    EXPECT_EQ(Frame(2).GetPtrToTextString().size(), 2048u);
}

}  // namespace
}  // namespace designer
