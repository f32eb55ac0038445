/*
 * Drives the text import through the designer's window: a file is written, the question for a file
 * is answered by a hook, and clicks in the dialog do the rest. The tests compare stored frames
 * with what the designer draws, and follow page counts, prompts, encodings and the limit of
 * frames. Controls are found by the numbers that the dialog gives them.
 */
#include "apps/designer/import_text/text_import_dialog.h"

#include <QLabel>
#include <QPlainTextEdit>

#include <gmock/gmock.h>

#include "apps/designer/arrivals/arrivals_part.h"
#include "apps/designer/arrivals/arriving_frames.h"
#include "apps/designer/main_frame_testing.h"
#include "libs/datafile/text_frame.h"
#include "platform/window/spin_box.h"
#include "platform/window/standard_commands.h"

namespace designer {
namespace {

using namespace platform;
using testing::ElementsAre;
using testing::HasSubstr;
using namespace std::string_view_literals;

constexpr int kOkButton = 1, kCloseButton = 2;
constexpr int kText = 2853, kPage = 2773, kPageCount = 2681, kGrab = 2781, kUndoGrab = 2782, kRefresh = 2760;
constexpr int kCapture = 2758, kSettings = 2780, kCenter = 2784;
constexpr int kFrameType = 2839, kWordWrap = 2721, kFill = 2814, kOutline = 2815, kManualLines = 2807, kLines = 2808;

class TextImports : public DesignerWindow {
protected:
    // The hook is taken off even when a test ends early, so that it doesn't answer for a later
    // one.
    ~TextImports() override { SetFileHook(nullptr); }

    // The action is set up before the command, since the command runs the dialog and returns after
    // it has closed. The action therefore has to close the dialog itself.
    void Import(std::string_view text, std::function<void(QDialog&)> act) {
        WriteWhole("C:\\News.txt", text);
        SetFileHook([](const FileQuestion&) { return "C:\\News.txt"; });
        InNextDialog(std::move(act));
        EXPECT_TRUE(Do(kImportText));
    }
    static void Select(QDialog& dialog, int first, int end) {
        QTextCursor cursor = Control<QPlainTextEdit>(dialog, kText)->textCursor();
        cursor.setPosition(first);
        cursor.setPosition(end, QTextCursor::KeepAnchor);
        Control<QPlainTextEdit>(dialog, kText)->setTextCursor(cursor);
    }
    static std::string PageCount(QDialog& dialog) { return FromQt(Control<QLabel>(dialog, kPageCount)->text()); }
};

// However the frame comes to its picture: in the import, or when the designer draws its text anew.
TEST_F(TextImports, ShowWhatSignsShow) {
    for (const char* sign : {"16x80.Mono1.I", "32x128.RGB16M.L", "32x96.Quad16.L"}) {
        CLxeditView& view = Open(sign);
        const CLxeditDoc& document = view.Sequence();
        constexpr struct {
            // Exchanged colors are tried together with a filled ground, where letters and
            // surroundings each have a color of their own.
            bool isFilled, hasOutline, isDark;
        } kLooks[] = {{false, false, false}, {false, true, false}, {true, false, false},
                      {true, true, false},   {true, false, true},  {true, true, true}};
        for (const auto& look : kLooks) {
            const int first = view.CurrentFrame() + 1;
            Import("http://orvid/a or call", [&](QDialog& dialog) {
                Click(dialog, kSettings);
                // The settings dialog is a child of the import dialog and doesn't block it, so
                // both can be clicked in turn.
                QDialog& settings = *dialog.findChild<QDialog*>();
                if (look.isFilled) Click(settings, kFill);
                if (look.hasOutline) Click(settings, kOutline);
                if (look.isDark) QTest::keyClick(&dialog, Qt::Key_F8);  // exchanges the colours
                Click(dialog, kOkButton);
            });
            view.GoTo(first);
            const auto& frame = dynamic_cast<const CLxTextFrame&>(*document.Frame(view.CurrentFrame()));
            // Begins with the stored ground and draws the text over it as the designer would. The
            // result must match, byte for byte, the picture that the import stored.
            std::vector<std::byte> drawn = frame.Combined().Picture();
            FramePicture room(document.Layout());
            view.Sequence().Texts().Draw(frame, drawn.data(), room);
            EXPECT_EQ(drawn, frame.GetBulbObj()->Picture()) << sign << &look - kLooks;
            EXPECT_GT(LitBulbs(), 20) << sign << &look - kLooks;
            // The two slashes of the address are stored as four, since each is doubled on the way
            // into the text.
            EXPECT_THAT(std::string(frame.GetPtrToTextString()), HasSubstr("http:////"));
        }
        EXPECT_TRUE(Do(kFileSave) && Do(kFileClose));
    }
}

TEST_F(TextImports, GrabWhatIsSelected) {
    Open("16x80.Mono1.I");
    // The answers belong to the first refresh, the second refresh and the closing with a captured
    // frame, in this order. Grabbing and its undoing ask nothing.
    Answers answers({PromptAnswer::No, PromptAnswer::Yes, PromptAnswer::Yes});
    Import("one\ntwo\nthree\nfour\nfive", [&](QDialog& dialog) {
        Click(dialog, kSettings);
        QDialog& settings = *dialog.findChild<QDialog*>();
        Click(settings, kWordWrap);
        Click(settings, kManualLines);
        Type(settings, kLines, "2");
        EXPECT_EQ(PageCount(dialog), "of 3");
        // "one\ntwo\n" has 8 letters and makes one page of two lines; the line end behind it adds
        // no page. The next selection, of 14 letters, has three lines and so makes two pages,
        // numbers 5 and 6.
        Select(dialog, 0, 8);  // two lines with their ends
        Click(dialog, kGrab);
        EXPECT_EQ(PageCount(dialog), "of 4");
        Select(dialog, 0, 14);
        Click(dialog, kGrab);
        EXPECT_EQ(PageCount(dialog), "of 6");
        EXPECT_EQ(Control<QSpinBox>(dialog, kPage)->value(), 5);
        Click(dialog, kUndoGrab);
        EXPECT_EQ(PageCount(dialog), "of 4");
        Click(dialog, kRefresh);
        EXPECT_EQ(PageCount(dialog), "of 4") << "the person didn't want to lose what was grabbed";
        Click(dialog, kRefresh);
        EXPECT_EQ(PageCount(dialog), "of 3");
        Click(dialog, kCapture);
        Click(dialog, kCloseButton);
    });
    EXPECT_EQ(answers.Texts().size(), 3u);
    // The captured frame is lost with the closed dialog, so the document keeps the one frame it
    // had.
    EXPECT_EQ(View().Sequence().FrameCount(), 1);
}

TEST_F(TextImports, TellWhichLettersSignsLack) {
    Open("32x128.RGB16M.L");
    constexpr int kUnknown = 2854;
    // Holds an accent behind its letter, which can be joined to it, a real question mark, which
    // isn't reported, and two unknown letters, one of them twice but named once.
    Import("Cafe\u0301 ? \u0416\u2603\u0416", [&](QDialog& dialog) {
        auto* unknown = Control<QLabel>(dialog, kUnknown);
        EXPECT_TRUE(unknown->isVisible());
        EXPECT_TRUE(unknown->text().endsWith(QStringLiteral(": \u0416 \u2603"))) << qUtf8Printable(unknown->text());
        SavePicture(dialog, "unknown_letters");
        Control<QPlainTextEdit>(dialog, kText)->clear();
        Click(dialog, kRefresh);
        EXPECT_FALSE(unknown->isVisible());
        Control<QPlainTextEdit>(dialog, kText)->setPlainText(QStringLiteral("Cafe\u0301"));
        Click(dialog, kRefresh);
        EXPECT_FALSE(unknown->isVisible());
        Click(dialog, kOkButton);
    });
    const CLxeditView& view = View();
    const auto& frame = dynamic_cast<const CLxTextFrame&>(*view.Sequence().Frame(view.CurrentFrame()));
    // E9 is the accented letter in the code page: the two characters of the file have become one
    // byte.
    EXPECT_THAT(std::string(frame.GetPtrToTextString()), HasSubstr("Caf\xE9"));
}

TEST_F(TextImports, ReadWhatEditorsWrite) {
    Answers answers;
    SetFileHook([](const FileQuestion&) { return "C:\\Text.txt"; });
    // The same word in the code page, in UTF-8, in UTF-8 with its mark, and in UTF-16 without one.
    // The mark is a literal of its own, because "Caf" consists of hex digits that would continue
    // the escape. The suffix sv keeps the zeros of the last text, where a plain string would end
    // at the first.
    for (const std::string_view file : {"Caf\xE9"sv, "Caf\xC3\xA9"sv,
                                        "\xEF\xBB\xBF"
                                        "Caf\xC3\xA9"sv,
                                        "C\0a\0f\0\xE9\0"sv}) {
        EXPECT_EQ(WriteWhole("C:\\Text.txt", file), 0u);
        EXPECT_EQ(AskForText(nullptr).value().text, QStringLiteral("Caf\u00E9"));
    }
    SetFileHook(nullptr);
}

TEST_F(TextImports, TellOnceThatTheSequenceIsFull) {
    CLxeditDoc& document = Open("16x80.Mono1.I").Sequence();
    // One frame is there already, so kMaxFrames - 3 copies leave room for 2.
    document.DuplicateFrames({.times = CLxSequenceFile::kMaxFrames - 3});
    ASSERT_EQ(FreeFrames(document), 2);
    Answers answers({PromptAnswer::Ok, PromptAnswer::Ok, PromptAnswer::Ok});
    std::string text;
    for (int line = 0; line < 100; ++line) text += "Nothing new\n";
    Import(text, [](QDialog& dialog) { Click(dialog, kOkButton); });
    EXPECT_EQ(document.FrameCount(), CLxSequenceFile::kMaxFrames);
    // The warning comes when the text is loaded. OK then fills the 2 free places without repeating
    // it.
    EXPECT_EQ(answers.Texts().size(), 1u);
    // The sequence is full now, so the command ends with a message before it asks for a file or
    // opens the dialog.
    EXPECT_TRUE(Do(kImportText));
    EXPECT_THAT(answers.Texts().back(), HasSubstr("Cannot import from a text file"));
}

}  // namespace
}  // namespace designer
