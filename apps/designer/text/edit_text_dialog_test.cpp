/*
 * Tests the text dialog and the spell check through their controls, found by number as the program
 * numbers them. The fixture opens dialogs on one sample text and collects what they hand over,
 * while Answers supplies the replies to prompts and records their texts. Dialogs that block are
 * driven by a function given to InNextDialog before the click or call that opens them.
 */
#include "apps/designer/text/edit_text_dialog.h"

#include <QTest>
#include <QToolButton>

#include <gmock/gmock.h>

#include "apps/designer/designer_testing.h"
#include "apps/designer/text/spell_dialog.h"
#include "libs/commondlg/font_choice.h"
#include "platform/window/testing/window_testing.h"

namespace designer {
namespace {

using namespace platform;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

// The sample texts begin with these codes, and the results are expected to begin with them again.
constexpr char kHead[] = "/fn00/tj01/cr00";
constexpr int kWordBox = 1001, kChange = 1003, kIgnoreAll = 1005, kAdd = 1006;

class EditText : public DesignerTest {
protected:
    void SetUp() override {
        m_bench.palette.SetFormat(LX_RGB16M);
        m_text.text = std::string(kHead) + "/fn01Welcome to /fn02Orvid\n/tj02Have a nice day at the lake";
        // Fonts 0 and 1 are equal and 2 differs, so a change to one word must yield a further
        // font.
        m_text.fonts[0] = m_text.fonts[1] = {.height = -11, .face = "Arial"};
        m_text.fonts[2] = {.height = -15, .weight = 700, .face = "Arial"};
    }

    std::unique_ptr<CDlgTextFrameEdit> Open() {
        return std::make_unique<CDlgTextFrameEdit>(
            m_text, BulbSize{96, 32}, m_bench, [this](const CodedText& text, const std::optional<BulbPattern>& color) {
                // Every call is kept, but only the colour of the latest, so a later update without
                // a colour empties m_color again.
                m_taken.push_back(text);
                m_color = color;
            });
    }
    static TextPad& Pad(CDlgTextFrameEdit& dialog) { return *dialog.Control<TextPad>(2906); }

    Workbench m_bench;
    CodedText m_text;
    std::vector<CodedText> m_taken;
    std::optional<BulbPattern> m_color;
};

TEST_F(EditText, GivesTheTextInItsNewLooks) {
    // The first accept meets No and must leave everything open; the second meets Yes.
    Answers answers({PromptAnswer::No, PromptAnswer::Yes});
    const auto dialog = Open();
    dialog->show();
    SavePicture(*dialog, "edit-text");
    TextPad& pad = Pad(*dialog);
    QTextCursor cursor = pad.textCursor();
    // Selects "Welcome" alone. Italic then applies to this word, but the alignment to its whole
    // paragraph.
    cursor.movePosition(QTextCursor::EndOfWord, QTextCursor::KeepAnchor);
    pad.setTextCursor(cursor);
    Click(*dialog, 2896);  // italic
    Click(*dialog, 2901);  // right
    dialog->accept();
    EXPECT_TRUE(m_taken.empty()) << "the person didn't want it yet";
    EXPECT_TRUE(dialog->isVisible());
    dialog->accept();
    ASSERT_EQ(m_taken.size(), 1u);
    // Fonts are numbered anew in order of use: italic is 1, the plain " to" becomes 2 and the bold
    // "Orvid" moves from 2 to 3. Right alignment appears as tj03. The space before "Orvid" has
    // become a line break.
    EXPECT_THAT(m_taken[0].text,
                StartsWith(std::string(kHead) + "/fn01/tj03Welcome/fn02 to\n/fn03Orvid\n/tj02Have a nice"));
    EXPECT_EQ(m_taken[0].fonts[1].italic, 1);
    EXPECT_EQ(m_color, std::nullopt);
    EXPECT_THAT(answers.Texts(), ElementsAre("Proceed with Converting to text frame?", testing::_));
}

TEST_F(EditText, KeepsColoursUnlessAnotherIsChosen) {
    Answers answers({PromptAnswer::Yes, PromptAnswer::Yes, PromptAnswer::Yes});
    m_text.text = std::string(kHead) + "/fn01R/cr01G";
    const auto dialog = Open();
    dialog->show();
    Click(*dialog, 2922);  // update
    // Set up before the click, because the colour dialog blocks until it is closed.
    InNextDialog([&](QDialog& colors) {
        QTest::mouseClick(Control<CPaletteButton>(colors, 1034 + 4), Qt::LeftButton);
        colors.accept();
    });
    Click(*dialog, 2904);
    Click(*dialog, 2922);
    ASSERT_EQ(m_taken.size(), 2u);
    EXPECT_EQ(m_taken[0].text, m_text.text);
    // The first update kept cr01 within the text. After the choice that code is gone, and the
    // colour comes separately.
    EXPECT_EQ(m_taken[1].text, std::string(kHead) + "/fn01RG");
    EXPECT_EQ(m_color, m_bench.palette.Slot(4));

    const auto again = Open();
    again->show();
    // Accepts without picking. The palette still has slot 4 from the first dialog, and an update
    // with no chosen colour would have reset m_color to nothing.
    InNextDialog([](QDialog& colors) { colors.accept(); });
    Click(*again, 2904);
    Click(*again, 2922);
    EXPECT_EQ(m_color, m_bench.palette.Slot(4)) << "the dialog showed it as the chosen one";
}

TEST_F(EditText, TellsWhichLettersSignsCannotShow) {
    const Answers answers;
    const auto dialog = Open();
    dialog->show();
    Pad(*dialog).setPlainText(QStringLiteral("Why? Gy\u0151r \u20AC"));
    dialog->accept();
    EXPECT_TRUE(m_taken.empty());
    EXPECT_THAT(answers.Texts(), ElementsAre("Signs can't show the selected letters."));
    EXPECT_EQ(Pad(*dialog).textCursor().selectedText(), QStringLiteral("\u0151"));
}

TEST_F(EditText, RefusesWhatAFrameCannotHold) {
    Answers answers;
    const auto dialog = Open();
    dialog->show();
    // The new letters alone number 2048, and the old text and its codes come on top. The 2048
    // looked for in the message is thus the limit, not the length.
    Pad(*dialog).insertPlainText(ToQt(std::string(2048, 'x')));
    dialog->accept();
    EXPECT_TRUE(m_taken.empty());
    EXPECT_THAT(answers.Texts(), ElementsAre(HasSubstr("2048")));
    EXPECT_TRUE(dialog->isVisible());
}

class Words : public SpellChecker {
public:
    // Learnt words stay unknown here, so the test can tell that a second "day" is asked about
    // again.
    bool Knows(const std::string& word) override { return word == "Have" || word == "lake"; }
    std::vector<std::string> SuggestionsFor(const std::string& word) override { return {word + "!"}; }
    void Learn(const std::string& word) override { learnt.push_back(word); }
    std::vector<std::string> learnt;
};

TEST_F(EditText, AsksAboutEachWordThatIsNotKnown) {
    QTextEdit text;
    // "2nd" and "2" are unknown to Words as well, yet the check passes over them.
    text.setPlainText(ToQt("Have 2nd 2 hte lake hte day day"));
    Words words;
    std::vector<std::string> asked;
    InNextDialog([&](QDialog& dialog) {
        const auto word = [&] { asked.push_back(FromQt(text.textCursor().selectedText())); };
        word();
        // Change mends only this one place, so the second "hte" comes up next and is ignored. The
        // first "day" is added. For the last one nothing is typed, and Change takes the suggestion
        // "day!".
        Type(dialog, kWordBox, "the");
        Click(dialog, kChange);
        word();
        Click(dialog, kIgnoreAll);
        word();
        Click(dialog, kAdd);
        word();
        Click(dialog, kChange);
    });
    EXPECT_TRUE(CheckSpelling(text, words));
    EXPECT_THAT(asked, ElementsAre("hte", "hte", "day", "day"));
    EXPECT_THAT(words.learnt, ElementsAre("day"));
    EXPECT_EQ(FromQt(text.toPlainText()), "Have 2nd 2 the lake hte day day!");
}

TEST_F(EditText, KnowsEnglish) {
    const auto words = MakeSpellChecker();
    ASSERT_TRUE(words);
    EXPECT_TRUE(words->Knows("Welcome"));
    EXPECT_FALSE(words->Knows("Welcom"));
    EXPECT_THAT(words->SuggestionsFor("Welcom"), testing::Contains("Welcome"));
    // Needs a store in which "Orvid" hasn't been learnt before.
    EXPECT_FALSE(words->Knows("Orvid"));
    words->Learn("Orvid");
    // A new checker must know the word, so learning has to outlast the object that learnt it.
    EXPECT_TRUE(MakeSpellChecker()->Knows("Orvid"));
}

}  // namespace
}  // namespace designer
