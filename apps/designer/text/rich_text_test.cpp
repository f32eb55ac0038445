/*
 * Checks what coded texts become on their way through a TextPad and back. Many cases go through
 * After, which puts a text into a pad, reads it again and cuts off the head that every read text
 * begins with. The others work on a pad directly, to cut, paste, type and undo. Widths are
 * multiples of a measured letter, so that the number of letters in a line is known.
 */
#include "apps/designer/text/rich_text.h"

#include <QTextBlock>

#include <gtest/gtest.h>

#include "apps/designer/text/text_pad.h"
#include "platform/window/qt_text.h"

namespace designer {
namespace {

using platform::FontRecord;

// What CodeWriter begins with: three codes of five characters, the 15 that After cuts off.
constexpr char kHead[] = "/fn00/tj01/cr00";
const FontRecord kFive{.height = -7, .face = "Lx Fixed  5 Wide"};
const FontRecord kArial{.height = -11, .weight = 700, .italic = 1, .face = "Arial"};

CodedText Coded(const std::string& body) {
    CodedText coded{kHead + body, {}};
    // Slots 0 and 1 are equal on purpose: text in the standard font still has to come back with a
    // slot of its own.
    coded.fonts[0] = coded.fonts[1] = kFive;
    coded.fonts[2] = kArial;
    return coded;
}

// What a text becomes when somebody opens it and presses OK.
std::string After(const std::string& body, int columns = 1000) {
    TextPad pad({columns, 100});
    pad.SetCodedText(Coded(body));
    const std::string text = pad.GetCodedText().text;
    EXPECT_EQ(text.substr(0, 15), kHead);
    return text.substr(15);
}

TEST(RichText, ComesBackAsItWas) {
    // Where the two sides differ, the text is put in order: the first letter gets a font code,
    // justification moves to the start of its line, a lone slash is doubled and a carriage return
    // goes.
    const std::pair<const char*, const char*> cases[] = {
        {"", ""},
        {"/fn01ab/fn02c", "/fn01ab/fn02c"},
        {"/fn01a//b/fn02////", "/fn01a//b/fn02////"},
        {"plain", "/fn01plain"},
        {"/fn01one\n/tj02two\nthree\n/tj01four", "/fn01one\n/tj02two\nthree\n/tj01four"},
        {"/fn01one/tj03", "/fn01/tj03one"},
        {"/fn01a/cr02b\n/cr00c", "/fn01a/cr02b\n/cr00c"},
        {"/fn01/ct51a/wt40b c\nd/lt52\n/ct49e", "/fn01/ct51a/wt40b c\nd/lt52\n/ct49e"},
        {"/fn01a\n\n/fn02\nb", "/fn01a\n\n/fn02\nb"},  // so do the heights of empty lines
        {"/fn01http:/x\r", "/fn01http://x"},
        {"/fn01a\tb", "/fn01a\tb"}};
    for (const auto& [before, after] : cases) EXPECT_EQ(After(before), after) << before;
}

TEST(RichText, LinesEndWhereTheSignDoes) {
    const int letter = platform::Font(kFive).Width("a");
    const auto fit = [&](int letters) { return letters * letter; };
    // "aa aa" fills the five letters, and the space after it gives way to the line break.
    EXPECT_EQ(After("/fn01aa aa aa", fit(5)), "/fn01aa aa\naa");
    EXPECT_EQ(After("/fn01aa aa   aa", fit(5)), "/fn01aa aa\naa") << "no spaces are left at the end";
    EXPECT_EQ(After("/fn01aaaaaaa", fit(3)), "/fn01aaa\naaa\na");
    EXPECT_EQ(After("/fn01a aaaa a", fit(3)), "/fn01a\naaa\na a");
    EXPECT_EQ(After("/fn01aaa/fn02aa", fit(3)), "/fn01aaa\n/fn02aa") << "the next line's font is none of this one";
    EXPECT_EQ(After("/fn01aaa /fn02 /cr02a", fit(4)), "/fn01aaa\n/fn02/cr02a");
    EXPECT_EQ(After("/fn01aa\n/fn02a a", 0), "/fn01a\na\n/fn02a\na") << "a line has one letter at least";

    // On the screen, too.
    TextPad pad({fit(5), 100});
    pad.SetCodedText(Coded("/fn01aa aa aa aa aa"));
    pad.resize(400, 400);
    // Painting makes the hidden pad lay out its lines. The second one starts at 6, after "aa aa"
    // and its space.
    pad.grab();
    ASSERT_EQ(pad.document()->begin().layout()->lineCount(), 3);
    EXPECT_EQ(pad.document()->begin().layout()->lineAt(1).textStart(), 6);
}

TEST(RichText, PiecesKeepTheirLooks) {
    TextPad pad({1000, 100});
    pad.SetCodedText(Coded("/fn01ab/fn02cd"));
    QTextCursor cursor = pad.textCursor();
    // Takes "bc", across the change of font. "ad" stays, and with "bc" at the end each letter
    // differs in font from the one before, hence slots 1 to 4.
    cursor.setPosition(1);
    cursor.setPosition(3, QTextCursor::KeepAnchor);
    pad.setTextCursor(cursor);
    pad.cut();
    pad.moveCursor(QTextCursor::End);
    pad.paste();
    EXPECT_EQ(pad.GetCodedText().text, std::string(kHead) + "/fn01a/fn02d/fn03b/fn04c");
    EXPECT_EQ(pad.GetCodedText().fonts[3], kFive);

    pad.selectAll();
    pad.ChangeFont([](FontRecord& font) { font.underline = 1; });
    const CodedText underlined = pad.GetCodedText();
    EXPECT_EQ(underlined.fonts[1].height, kFive.height) << "only the underline is new";
    EXPECT_EQ(underlined.fonts[4].underline, 1);
    // One step takes the underline from all four letters.
    pad.undo();
    EXPECT_EQ(pad.GetCodedText().fonts[4], kArial);
}

TEST(RichText, BeginsInTheFontOfTheText) {
    TextPad pad({1000, 100});
    // There is no letter here to carry the looks, so they must pass to what is typed next.
    CodedText empty{"/fn02/tj02/cr00", {}};
    empty.fonts[2] = kArial;
    pad.SetCodedText(empty);
    EXPECT_EQ(pad.GetFont(), kArial);
    pad.insertPlainText(platform::ToQt("a"));
    EXPECT_EQ(pad.GetCodedText().text, std::string(kHead) + "/fn01/tj02a");
    EXPECT_EQ(pad.GetCodedText().fonts[1], kArial);
}

TEST(RichText, GoesOnWithEqualFontsWhenAllSlotsAreTaken) {
    std::string body;
    // The font changes at each letter, so letter i takes slot i + 1: the a at 97 gets 98 and the b
    // at 98 gets 99, the last one. Later letters have to share these slots, and none may be lost.
    for (int i = 0; i < 130; ++i) body += i % 2 ? "/fn01a" : "/fn02b";
    const std::string text = After(body);
    EXPECT_EQ(std::count(text.begin(), text.end(), 'a'), 65);
    EXPECT_NE(text.find("/fn98a/fn99b"), std::string::npos) << text;
    EXPECT_EQ(text.find("/fn00"), std::string::npos);
}

}  // namespace
}  // namespace designer
