/*
 * Types, moves and draws through the public methods of the text and compares the stored string,
 * the caret, the messages and the bulbs with fixed results. Most tests start from Text, which sets
 * the looks in the order that the leading codes need, so the first letter lands at 15. The layout
 * is also tested alone, against the measured width and height of one letter.
 */
#include "apps/designer/drawing/text_edit.h"

#include <algorithm>
#include <string>
#include <vector>

#include <gtest/gtest.h>

#include "apps/designer/drawing/drawn_testing.h"
#include "platform/base/prompt.h"

namespace designer {
namespace {

const platform::FontRecord kFive{.height = -5, .face = "Lx Fixed  5 Wide"};
const platform::FontRecord kArial{.height = -11, .face = "Arial"};
const BulbPattern kRed(LX_RGB64, {.red = 3}), kGreen(LX_RGB64, {.green = 3}), kDark(LX_RGB64);

// A text ready for typing. Without these calls the string would be shorter than the leading codes
// and InsertChar would refuse each key.
struct Text : CLxTextEdit {
    explicit Text(const platform::FontRecord& font = kFive, const BulbPattern& color = kRed) : CLxTextEdit(LX_RGB64) {
        SetFont(font);
        SetJustification(1);
        // These are the values that hold without a code, so nothing is written and the colour code
        // follows right behind the justification.
        SetSpacing(0, 0, 0, 1);
        SetForegroundColor(color);
        StartAt({0, 0});
    }
    // Goes through InsertChar, so slashes get doubled as they do from the keyboard.
    Text& Type(std::string_view keys) {
        for (char key : keys) InsertChar(key);
        return *this;
    }
};

TEST(TextEdit, WritesLooksIntoTheText) {
    Text text;
    EXPECT_EQ(text.GetText(), "/fn00/tj01/cr00");
    EXPECT_TRUE(text.IsEmpty()) << "nothing to see";
    text.Type("A/B");
    EXPECT_EQ(text.GetText(), "/fn00/tj01/cr00A//B");
    // Fifteen for the codes, one each for A and B, and two for the slash.
    EXPECT_EQ(text.GetCaret(), 19u);
    EXPECT_FALSE(text.IsEmpty());

    text.SetFont(kFive);  // is in force
    text.SetForegroundColor(kRed);
    EXPECT_EQ(text.GetText(), "/fn00/tj01/cr00A//B");
    text.SetForegroundColor(kGreen);
    // Green took slot 1 and keeps it although its code is replaced, so dark gets slot 2. That is
    // why green comes back as "/cr01" further down.
    text.SetForegroundColor(kDark);   // takes the place of the code before the caret
    text.SetBackgroundColor(kGreen);  // the other button's
    text.SetSpacing(2, 0, 0, 1);
    EXPECT_EQ(text.GetText(), "/fn00/tj01/cr00A//B/cr02/ct51");
    // In force already, so the string gets no second "/ct51".
    text.SetSpacing(2, 0, 0, 1);
    text.InsertColorChange(kGreen);
    EXPECT_EQ(text.GetText(), "/fn00/tj01/cr00/cr01A//B/cr02/ct51");

    // Dark text can be typed like any other.
    EXPECT_EQ(Text(kFive, kDark).Type("x").GetText(), "/fn00/tj01/cr00x");
}

TEST(TextEdit, KeysGoByWholeCodesAndSlashes) {
    Text text;
    text.Type("a/");
    text.SetForegroundColor(kGreen);
    text.Type("b");
    const std::string before = text.GetText();
    EXPECT_EQ(before, "/fn00/tj01/cr00a///cr01b");
    std::vector<size_t> stops;
    for (int i = 0; i < 5; ++i) text.CaretLeft(), stops.push_back(text.GetCaret());
    // From 24 the caret passes b, the colour code, the doubled slash and a; the fifth key finds it
    // at the leading codes and leaves it there.
    EXPECT_EQ(stops, (std::vector<size_t>{23, 18, 16, 15, 15})) << "before the first letter one can still type";
    for (int i = 0; i < 3; ++i) text.CaretRight();
    EXPECT_EQ(text.GetCaret(), 23u);
    // The first key removes the whole colour code and the second both slashes, which leaves the
    // caret between a and b.
    text.DeleteBack();
    text.DeleteBack();
    EXPECT_EQ(text.GetText(), "/fn00/tj01/cr00ab");
    text.DeleteBack();
    text.DeleteBack();
    EXPECT_EQ(text.GetText(), "/fn00/tj01/cr00b") << "the first codes stay";

    // Slashes of texts from elsewhere are single.
    text.SetText("/fn00/tj01/cr00/y");
    // The text is now "x/y" behind the codes. The slash is too short for a code and counts as one
    // letter, so one DeleteBack removes it alone.
    text.Type("x");
    text.CaretLineEnd();
    text.CaretLeft();
    text.DeleteBack();
    EXPECT_EQ(text.GetText(), "/fn00/tj01/cr00xy");

    text.ToggleInsertMode();
    text.CaretLineStart();
    text.Type("QR");
    // Two keys replaced x and y, and the length stayed the same.
    EXPECT_EQ(text.GetText(), "/fn00/tj01/cr00QR");
}

TEST(TextEdit, WordsAndLinesAreReachedWithOneKey) {
    Text text;
    text.Type("one  two\nthree");
    // Places are counted from the first letter: "two" begins at 5, the line feed is at 8, "three"
    // begins at 9 and the text ends at 14.
    const auto after = [&](auto move) { return (text.*move)(), text.GetCaret() - 15; };
    EXPECT_EQ(after(&CLxTextEdit::CaretPrevWord), 9u);
    EXPECT_EQ(after(&CLxTextEdit::CaretLineUp), 0u);
    EXPECT_EQ(after(&CLxTextEdit::CaretNextWord), 5u);
    // The caret stood five letters from the left, which is just where "three" ends.
    EXPECT_EQ(after(&CLxTextEdit::CaretLineDown), 14u) << "the end of a shorter line";
    EXPECT_EQ(after(&CLxTextEdit::CaretLineStart), 9u);
    EXPECT_EQ(after(&CLxTextEdit::CaretLineUp), 0u);
    EXPECT_EQ(after(&CLxTextEdit::CaretLineEnd), 8u);
    EXPECT_EQ(after(&CLxTextEdit::CaretPrevWord), 5u);
    EXPECT_EQ(after(&CLxTextEdit::CaretPrevWord), 0u);
    EXPECT_EQ(after(&CLxTextEdit::CaretPrevWord), 0u);
}

TEST(TextEdit, SaysWhenThereIsNoRoomForAColour) {
    std::vector<std::string> said;
    // Collects the messages and answers each with its preset. The former hook has to be put back,
    // or later tests would call into a vector that is gone.
    const auto former = platform::SetPromptHook([&](const platform::Prompt& prompt) {
        said.push_back(prompt.text);
        return prompt.preset;
    });
    Text text;
    // The numbers used here all give different patterns, so no colour is found in a slot by
    // chance.
    const auto chooseColor = [&text](uint32_t i) {
        BulbPattern color(LX_RGB64);
        color.Set(0, i % 16, {.green = 1, .red = static_cast<uint8_t>(1 + i / 16 % 3)});
        color.Set(1, i / 48, {.blue = 1});
        text.SetForegroundColor(color);
    };
    const auto chooseFont = [&text](uint32_t i) {
        text.SetFont({.height = -10 - static_cast<int>(i), .face = "Arial"});
    };
    for (uint32_t i = 200; i < 400; ++i) chooseColor(i);
    for (uint32_t i = 200; i < 400; ++i) chooseFont(i);
    // Each choice replaces the code of the one before, so when the slots are full there is still
    // one that no code names, and it is used again.
    EXPECT_EQ(said.size(), 0u) << "nothing was written with them";
    // Slot 0 is not given out again and slot 1 is named by the last choice above, which leaves 98.
    // The letter after each pair keeps its codes from being replaced.
    for (uint32_t i = 0; i < CLxTextEdit::kSlots - 2; ++i) chooseColor(i), chooseFont(i), text.Type("A");
    const std::string before = text.GetText();
    // Turned away for its format before a slot is looked for, so its message comes first and
    // differs from the one for full slots.
    text.SetForegroundColor(BulbPattern(LX_MONO1));
    chooseColor(500);
    chooseFont(500);
    platform::SetPromptHook(former);
    EXPECT_EQ(said, (std::vector<std::string>{"Incorrect Data Size", "Too Many Colors specified",
                                              "Too Many Fonts specified"}));
    // What was refused left no trace in the string.
    EXPECT_EQ(text.GetText(), before);
}

TEST(TextLayout, PlacesLinesTabsAndSpacing) {
    const std::vector<platform::FontRecord> fonts(100, kFive);
    const int letter = platform::Font(kFive).Width("A"), height = platform::Font(kFive).Metrics().height;
    ASSERT_GE(letter, 4);
    // With a letter narrower than 8, the tab after the first one leads to column 8, as the third
    // case expects.
    ASSERT_LT(letter, 8);

    struct Case {
        const char* text;
        int width, height;
    };
    // Spacing counts from 49: 48 takes one bulb from each of two letters, 52 adds three at the one
    // blank, and 51 adds two between two lines. A line feed at the end opens another line of full
    // height. A slash at the end has no width, while broken codes are as wide as all their
    // characters.
    const Case cases[] = {{"", 0, height},
                          {"A", letter, height},
                          {"A\tA", 8 + letter, height},
                          {"/ct48AA", 2 * letter - 2, height},
                          {"/wt52A A", 3 * letter + 3, height},
                          {"/lt51A\nA", letter, 2 * height + 2},
                          {"A\n", letter, 2 * height},
                          {"A/", letter, height},
                          {"/xA", 3 * letter, height},
                          {"/fn-1A", 6 * letter, height}};
    for (const Case& c : cases) {
        const TextLayout layout(c.text, fonts);
        EXPECT_EQ(layout.Width(), c.width) << c.text;
        EXPECT_EQ(layout.Height(), c.height) << c.text;
    }

    const TextLayout lines("/tj02A/tj03\nAA\n/tj01A", fonts);
    const int width = lines.Width();
    // The block is two letters wide, so a single letter on the right begins one letter in; in the
    // middle it would be half of that.
    EXPECT_EQ(lines.LeftOf(lines.Lines()[0], width), letter) << "the last code of a line holds";
    EXPECT_EQ(lines.Lines()[1].justify, Justify::Right) << "and for the next line, too";
    EXPECT_EQ(lines.LeftOf(lines.Lines()[2], width), 0);
}

TEST(TextEdit, SlantedLettersAreWholeWhereverTheyStand) {
    platform::FontRecord slanted = kArial;
    slanted.italic = 1;
    const BulbRect sign{0, 0, 64, 16};
    size_t lit = 0;
    for (const int justification : {1, 2, 3}) {
        Text text(slanted);
        text.SetTextArea(sign.Height(), sign.Width());
        text.SetJustification(justification);
        text.Type("Tag!");
        // The line now ends with the code of an upright font, and the slanted letter before it
        // still has to be whole.
        text.SetFont(kArial);
        const std::string drawn = Drawn(text, sign);
        const auto count = static_cast<size_t>(std::ranges::count(drawn, '#'));
        if (justification == 1) lit = count;
        // The letters move but do not change, so the number of lit bulbs has to match that of the
        // line on the left; fewer would mean that a letter was cut off.
        EXPECT_EQ(count, lit) << drawn;
    }
}

TEST(TextEdit, MeetsTheFrameByItsDrawMode) {
    const SLxBulbLayout layout(16, 32, LX_RGB64);
    const auto drawn = [&](uint32_t mode) {
        FramePicture picture(layout);
        // Five green rows lie under the letter, so each mode shows what it does to bulbs that are
        // already lit.
        picture.Paint({{0, 0, 32}, {1, 0, 32}, {2, 0, 32}, {3, 0, 32}, {4, 0, 32}}, kGreen);
        picture.Settle();
        Text text;
        text.Type("L");
        text.SetDrawMode(mode);
        text.StartAt({2, 0});
        text.Draw(picture);
        std::string colors;
        for (uint32_t column = 0; column < 12; ++column) {
            // Row 2 crosses the upright stroke of the L, which is a single bulb at column 3.
            const SLxBulbValue value = ColorAt(picture.Shown(), 2, column);
            colors += value.red && value.green ? '+' : value.red ? 'R' : value.green ? 'g' : '.';
        }
        return colors;
    };
    // Mode 0 replaces the whole block, so columns 2 to 7 lose their green. Mode 1 adds red to it,
    // and mode 2 darkens just the bulbs beside the stroke.
    EXPECT_EQ(drawn(0), "gg.R....gggg");
    EXPECT_EQ(drawn(1), "ggg+gggggggg");
    EXPECT_EQ(drawn(2), "gg.R.ggggggg");
    EXPECT_EQ(drawn(3), "gggggggggggg");
    EXPECT_EQ(drawn(5), "ggg+gggggggg");
}

}  // namespace
}  // namespace designer
