/*
 * Works the designer's window and its properties sheet as a person would, by clicks, keys and
 * commands, and then looks at the frames' records, at saved files and at what a sign plays. The
 * fixture owns the window; its helpers look up the view and the sheet anew at each call, because
 * closing, opening and moving on replace them. Answers replies to prompts and counts them, and
 * InNextDialog must be called before the click that opens a dialog. Controls are found by their
 * numbers.
 */
#include "apps/designer/properties/properties_sheet.h"

#include <QAbstractSlider>
#include <QApplication>
#include <QClipboard>
#include <QComboBox>
#include <QLineEdit>
#include <QPushButton>
#include <QSpinBox>
#include <QTest>
#include <optional>

#include "apps/designer/designer_testing.h"
#include "apps/designer/drawing/tool_numbers.h"
#include "apps/designer/main_frame.h"
#include "apps/designer/properties/line_list.h"
#include "apps/designer/properties/properties_part.h"
#include "apps/designer/properties/raw_edit.h"
#include "apps/designer/view/frame_commands.h"
#include "apps/designer/view/preview_part.h"
#include "common/record_text.h"
#include "libs/cmdpages/field_form.h"
#include "libs/datafile/command_frame.h"
#include "libs/datafile/data_frame.h"
#include "libs/datafile/include_frame.h"
#include "libs/transitions/effects.h"
#include "platform/window/formats.h"
#include "platform/window/list_view.h"
#include "platform/window/standard_commands.h"
#include "platform/window/testing/window_testing.h"
#include "services/sign/sign_testing.h"

namespace designer {
namespace {

using namespace platform;
constexpr int kOkButton = 1, kCancelButton = 2;

class PropertiesSheet : public DesignerTest {
protected:
    PropertiesSheet() {
        m_window.emplace();
        m_window->resize(1000, 700);
        m_window->show();
    }

    CLxeditView& Open(const std::string& path) {
        EXPECT_TRUE(m_window->OpenOrCreate(path));
        return View();
    }
    CLxeditView& View() { return *Control<CLxeditView>(*m_window, CLxeditView::kNumber); }
    CLxPSFrameParams& Sheet() { return *View().Properties(); }
    bool Do(int command) { return m_window->GetCommands().Run(command); }

    template <class Kind>
    Kind& Frame(int number) {
        // A frame of another kind makes the cast throw, which fails the test.
        return dynamic_cast<Kind&>(*View().Sequence().Frame(number));
    }
    // A copy, so that a test can compare it with the header later on.
    tag_LX_GRP_HDR Header(int number) { return *Frame<CLxGphFrame>(number).GphHdr(); }

    void Choose(int list, const char* text) {
        auto* box = Control<QComboBox>(Sheet(), list);
        const int row = box->findText(ToQt(text));
        // This leaves Choose but not the test that called it.
        ASSERT_GE(row, 0) << text;
        box->setCurrentIndex(row);
    }

    std::optional<CMainFrame> m_window;
};

// The sheet takes its copy of the records when kAddDataFrame opens it. The field that is written
// afterwards goes back on Cancel, while the line drawn meanwhile stays in the picture.
TEST_F(PropertiesSheet, CancelTakesBackWhatPagesWroteAndNothingElse) {
    CLxeditView& view = Open(PathFor("16x80.RGB16M.L"));
    ASSERT_TRUE(Do(kAddDataFrame));
    ASSERT_EQ(view.CurrentFrame(), 2);
    const auto field = [this]() -> tag_LX_DATA_FLD& { return Frame<CLxDataFrame>(2).DataHdr()->fields[3]; };
    field().row = 5;
    view.Sequence().Changed(2);

    ASSERT_TRUE(Do(kPencilTool));
    const auto place = [&](int column) { return view.PlaceOf({column, 5, 1, 1}).center(); };
    QTest::mousePress(view.viewport(), Qt::LeftButton, {}, place(10));
    QTest::mouseMove(view.viewport(), place(19));
    QTest::mouseRelease(view.viewport(), Qt::LeftButton, {}, place(19));
    const QImage drawn = view.Picture();
    // The file now has row 5. Cancel brings 0 back, so at the end the sequence differs from its
    // file and counts as modified.
    ASSERT_TRUE(Do(kFileSave));

    Click(Sheet(), kCancelButton);
    EXPECT_FALSE(view.Properties());
    EXPECT_EQ(field().row, 0);
    EXPECT_EQ(view.Picture(), drawn);
    // Column 15 lies on the line drawn from 10 to 19 in row 5, the corner doesn't: the pencil did
    // leave something.
    EXPECT_NE(drawn.pixel(15, 5), drawn.pixel(0, 0));
    EXPECT_TRUE(view.Sequence().IsModified());
}

// Saving has packed it, as its header tells.
TEST_F(PropertiesSheet, CancelLeavesASavedPictureAsItIsPacked) {
    CLxeditView& view = Open(PathFor("16x80.RGB16M.L"));
    Frame<CLxGphFrame>(1).GphHdr()->holdTime = 10 * kFrameTicksPerSecond;
    ASSERT_TRUE(Do(kFrameProperties));
    ASSERT_TRUE(Do(kPencilTool));
    QTest::mouseClick(view.viewport(), Qt::LeftButton, {}, view.PlaceOf({10, 5, 1, 1}).center());
    const QImage drawn = view.Picture();
    Type(Sheet(), 2633, "2");
    // Saving takes the typed 2 into the frame, so Cancel has a hold time to put back.
    ASSERT_TRUE(Do(kFileSave));

    const Answers no({PromptAnswer::No});
    Click(Sheet(), kCancelButton);
    EXPECT_EQ(Header(1).holdTime, 10 * kFrameTicksPerSecond);
    // The preview shows the frame as it is stored, so a header that no longer matched the packed
    // picture would show here.
    ASSERT_TRUE(Do(kPreview));
    RunWindows(200);
    EXPECT_EQ(view.Picture(), drawn);
}

// Moving to another frame makes new pages, and a page that refuses keeps the window where it is.
TEST_F(PropertiesSheet, FollowsTheWindow) {
    CLxeditView& view = Open(PathFor("16x80.RGB16M.L"));
    for (const int command : std::initializer_list<int>{kAddFrame, kAddCommandFrame}) ASSERT_TRUE(Do(command));
    EXPECT_TRUE(FindControl(Sheet(), 2833));
    // An open sheet turns these commands off; for kFrameProperties it is the bench's pointer that
    // decides.
    EXPECT_FALSE(Do(kAddFrame));
    EXPECT_FALSE(Do(kDeleteFrame));
    EXPECT_FALSE(Do(kFrameProperties));

    ASSERT_TRUE(Do(kPreviousFrame));
    EXPECT_FALSE(FindControl(Sheet(), 2833));
    Choose(2425, "ROLL");
    Click(Sheet(), 150);
    const Answers answers;
    // The command itself runs, so Do gives true, yet the refusing page keeps frame 2 on show.
    EXPECT_TRUE(Do(kFirstFrame));
    EXPECT_EQ(view.CurrentFrame(), 2) << "nothing was checked for the range";
    EXPECT_EQ(answers.Texts().size(), 1u);
    // The second click on 150 gives the range up again, and the page can be applied.
    Click(Sheet(), 150);
    EXPECT_TRUE(Do(kFirstFrame));
    EXPECT_EQ(view.CurrentFrame(), 1);
    EXPECT_EQ(Header(2).entryEffect, kTransRollLeft) << "it was taken over";

    Choose(2425, "ROLL");
    // Takes away the very frame whose page is open. Frame 2 becomes frame 1, and the ROLL below is
    // the one stored in it before.
    view.Sequence().RemoveFrames(1, 1);  // as another window may
    EXPECT_TRUE(view.Properties());
    EXPECT_EQ(Control<QComboBox>(Sheet(), 2425)->currentText(), QStringLiteral("ROLL"));
    Click(Sheet(), kOkButton);
    m_window->close();
}

TEST_F(PropertiesSheet, EditsTheTextAtHand) {
    Open(PathFor("16x80.RGB16M.L"));
    ASSERT_TRUE(Do(kFrameProperties));
    const auto* button = Control<QPushButton>(Sheet(), 2892);
    EXPECT_FALSE(button->isEnabled());
    ASSERT_TRUE(Do(kTextTool));
    EXPECT_TRUE(button->isEnabled());
    std::string title;
    InNextDialog([&](QDialog& dialog) { title = FromQt(dialog.windowTitle()); });
    Click(Sheet(), 2892);
    EXPECT_EQ(title, "Text Frame Edit");
}

TEST_F(PropertiesSheet, WhatIsLeftAloneStaysAsItWas) {
    CLxRegistry::SetFileLocations("C:\\Data", "C:\\Data");
    MakeFolder("C:\\Data");
    MakeFolder("C:\\Data\\Transitions");
    // The second name has 16 letters and must not turn up in the list, as the count of 2 below
    // shows.
    for (const char* mask : {"Clouds.bmp", "ANameOfSixteenCh.bmp"})
        WriteWhole(std::string("C:\\Data\\Transitions\\") + mask, "");
    Open(PathFor("16x80.RGB16M.L"));
    // The hold of 15 ticks is 0.125 seconds at 120 ticks per second, and the mask Elsewhere has no
    // file: a page that wrote back a rounded or known value would change them.
    tag_LX_GRP_HDR odd = Header(1);
    odd.entryEffect = kTransGradient;
    SetFieldText(odd.gradientMap, "Elsewhere");
    odd.entryDelay = 1234;
    odd.holdTime = 15;
    odd.exitEffect = kTransFade;
    *Frame<CLxGphFrame>(1).GphHdr() = odd;
    View().Sequence().SetModified(false);

    ASSERT_TRUE(Do(kFrameProperties));
    Click(Sheet(), kOkButton);
    EXPECT_FALSE(View().Sequence().IsModified());
    ASSERT_TRUE(Do(kFrameProperties));
    const auto* masks = Control<QComboBox>(Sheet(), 2453);
    EXPECT_EQ(masks->count(), 2) << "those with a name that a frame can hold, and its own";
    EXPECT_EQ(masks->currentText(), QStringLiteral("Elsewhere"));
    Choose(2407, "FLASH");
    Choose(2455, "ON");
    Click(Sheet(), kOkButton);
    odd.holdEffect = kHoldFlashOn;
    const tag_LX_GRP_HDR stored = Header(1);
    // Comparing all bytes shows that only holdEffect has changed.
    EXPECT_EQ(std::memcmp(&stored, &odd, sizeof odd), 0);
}

TEST_F(PropertiesSheet, RangesGetWhatIsChecked) {
    Open(PathFor("16x80.RGB16M.L"));
    for (int i = 0; i < 3; ++i) ASSERT_TRUE(Do(kAddFrame));
    const tag_LX_GRP_HDR former = Header(1);
    ASSERT_TRUE(Do(kFrameProperties));
    Choose(2425, "SCROLL");
    Type(Sheet(), 2633, "2");
    Click(Sheet(), 150);
    Type(Sheet(), 2422, "2");
    Type(Sheet(), 2423, "3");
    // Checks the hold time alone; SCROLL was chosen too but isn't checked, so no entry effect
    // changes.
    Click(Sheet(), 2431);
    Click(Sheet(), kOkButton);
    for (int number = 1; number <= 4; ++number) {
        const bool isMeant = number == 2 || number == 3;
        // 2 seconds at 120 ticks are 240. Frame 1, whose sheet it was, lies outside 2 to 3 and
        // keeps its own.
        EXPECT_EQ(Header(number).holdTime, isMeant ? 240 : former.holdTime) << number;
        EXPECT_EQ(Header(number).entryEffect, former.entryEffect) << number;
    }

    // A value that no other frame has: a new frame 4 with 77 would have got what belonged to the
    // removed one.
    Frame<CLxGphFrame>(4).GphHdr()->holdTime = 77;
    View().GoTo(1);
    ASSERT_TRUE(Do(kFrameProperties));
    Type(Sheet(), 2633, "5");
    Click(Sheet(), 150);
    Type(Sheet(), 2422, "3");
    Click(Sheet(), 2431);
    ASSERT_TRUE(Do(kFileSave));
    // 5 seconds at 120 ticks, stored by the save while the sheet stays open.
    EXPECT_EQ(Header(3).holdTime, 600u);
    // Frame 4 goes, and 46 new ones take the numbers 4 to 49. Cancel must go by the frames and not
    // by their numbers, and leave the new ones alone.
    ASSERT_TRUE(View().Sequence().RemoveFrames(4, 4));
    for (int number = 4; number < 50; ++number)
        ASSERT_EQ(View().Sequence().InsertFrame(FourCC("grp "), number), number);
    const Answers no({PromptAnswer::No});
    Click(Sheet(), kCancelButton);
    EXPECT_EQ(Header(3).holdTime, 240u) << "as before, though it was saved meanwhile";
    for (int number = 4; number < 50; ++number) EXPECT_EQ(Header(number).holdTime, former.holdTime) << number;
    // The file has 600 in frame 3 and the sequence 240 again.
    EXPECT_TRUE(View().Sequence().IsModified());
}

TEST_F(PropertiesSheet, NothingTypedIsLostWithItsWindow) {
    const std::string path = PathFor("16x80.RGB16M.L");
    CLxeditDoc& sequence = Open(path).Sequence();
    ASSERT_TRUE(Do(kAddSoundFrame));
    Click(Sheet(), kOkButton);
    ASSERT_TRUE(Do(kFileSave));

    ASSERT_TRUE(Do(kFrameProperties));
    EXPECT_FALSE(sequence.IsModified());
    Type(Sheet(), 2681, "C:\\Goal.wav");
    EXPECT_TRUE(sequence.IsModified());
    ASSERT_TRUE(Do(kFileSave));
    EXPECT_FALSE(sequence.IsModified());
    EXPECT_EQ(FieldText(Frame<CLxSndFrame>(2).SndFrame()->path), "C:\\Goal.wav");

    ASSERT_TRUE(Do(kFirstFrame));
    Type(Sheet(), 2633, "2");
    Click(Sheet(), 150);
    {
        const Answers answers;
        // Saving runs but can't take over the page, so the sequence stays modified.
        ASSERT_TRUE(Do(kFileSave));
        EXPECT_TRUE(sequence.IsModified()) << "nothing was checked for the range";
        EXPECT_EQ(answers.Texts().size(), 1u);
    }
    Click(Sheet(), 150);
    const Answers yes({PromptAnswer::Yes});
    ASSERT_TRUE(Do(kFileClose));
    EXPECT_EQ(yes.Texts().size(), 1u);

    Open(path);
    EXPECT_EQ(Header(1).holdTime, 240u);
    ASSERT_TRUE(Do(kNewWindow));
    ASSERT_TRUE(Do(kFrameProperties));
    // Two windows show the sequence now, so the sheet is taken from the active view and not by
    // Sheet().
    Type(*dynamic_cast<CLxeditView&>(*m_window->ActiveView()).Properties(), 2633, "3");
    ASSERT_TRUE(Do(kFileClose));
    // Closing one of two windows passes the typed 3 seconds on to the frame, 3 times 120 ticks.
    EXPECT_EQ(Header(1).holdTime, 360u) << "the other window still shows the frame";

    ASSERT_TRUE(Do(kFrameProperties));
    Type(Sheet(), 2633, "4");
    const Answers no({PromptAnswer::No});
    m_window->close();
    // The window was closed already, so this mustn't ask a second time.
    QApplication::closeAllWindows();  // as at the end of the program
    EXPECT_EQ(no.Texts().size(), 1u);
    View().Sequence().SetModified(false);
}

TEST_F(PropertiesSheet, IncludedSequencesCountWithAllThatTheyInclude) {
    const std::string server = "C:\\Orvid", folder = server + "\\16x80.Mono1.I.Sign";
    for (const std::string& made : {server, folder, folder + "\\Default.Lib"}) MakeFolder(made);
    CLxRegistry::SetRegistryServers(server + "\n");
    const auto begin = [&, this](const std::string& name, uint32_t seconds) {
        Open(folder + "\\Default.Lib\\" + name + ".SQX");
        Frame<CLxGphFrame>(1).GphHdr()->holdTime = seconds * kFrameTicksPerSecond;
    };
    const auto include = [this](const char* name) {
        InNextDialog([name](QDialog& dialog) {
            // The list fills after the dialog has opened, so the name waits for the first row.
            const auto isThere = [&] { return Control<ListView>(dialog, 1062)->RowCount() > 0; };
            EXPECT_TRUE(QTest::qWaitFor(isThere));
            Type(dialog, 1008, name);
            Click(dialog, kOkButton);
        });
        Click(Sheet(), 108);
    };
    const auto end = [this] {
        if (View().Properties()) Click(Sheet(), kOkButton);
        ASSERT_TRUE(Do(kFileSave));
        ASSERT_TRUE(Do(kFileClose));
    };
    begin("Inner", 3);
    end();
    begin("Outer", 20);
    ASSERT_TRUE(Do(kAddIncludeFrame));
    include("Inner");
    include("Inner");
    Click(Sheet(), 115);  // not the second one
    // 20 seconds of its own and 3 of the enabled Inner; the disabled one doesn't count.
    EXPECT_EQ(View().Sequence().RunTimeLater()(), 23000u);
    Control<LineList>(Sheet(), 2589)->selectAll();
    Click(Sheet(), 2801);
    end();

    begin("All", 100);
    ASSERT_TRUE(Do(kAddIncludeFrame));
    include("Outer");
    // Outer is the current line, so the pasted entries go before it and keep their marks.
    Click(Sheet(), 2802);
    const auto& frame = Frame<CLxIncFrame>(2);
    std::string entries;
    for (int i = 0; i < frame.GetFieldCount(); ++i)
        entries.append(frame.GetPtrToFieldPath(i)).append(frame.GetFieldStatus(i) ? " " : "- ");
    EXPECT_EQ(entries, "Inner.SQX Inner.SQX- Outer.SQX ");
    // 100 seconds, 3 for the enabled Inner and 23 for Outer with its own Inner.
    EXPECT_EQ(View().Sequence().RunTimeLater()(), 126000u);

    // What the clipboard of another program may hold.
    auto* data = new QMimeData;
    // The length is given because the data holds zero bytes, where a string from the literal alone
    // would end.
    AddFormat(*data, "LxIncludeFld", std::string("\x3\0\0\0\1\0\0\0\5A.SQX\1\0\0\0\xFF", 19));
    QGuiApplication::clipboard()->setMimeData(data);
    Click(Sheet(), 2802);
    // The 3 entries from before and the one that could be read whole.
    EXPECT_EQ(frame.GetFieldCount(), 4);
    const Answers no({PromptAnswer::No});
    Click(Sheet(), kCancelButton);
    EXPECT_EQ(frame.GetFieldCount(), 0);
}

TEST_F(PropertiesSheet, IncludesStayWhatTheyAreInOtherLibraries) {
    const std::string path = PathFor("16x80.Mono1.I");
    const std::string games = "C:\\16x80.Mono1.I.Sign\\Games.Lib";
    MakeFolder(games);
    const auto entries = [this] {
        std::string entries;
        const auto& frame = Frame<CLxIncFrame>(2);
        for (int i = 0; i < frame.GetFieldCount(); ++i) entries.append(frame.GetPtrToFieldPath(i)).append(" ");
        return entries;
    };
    Open(path);
    ASSERT_TRUE(Do(kAddIncludeFrame));
    auto* includes = dynamic_cast<CLxIncFrame*>(View().Sequence().FrameToEdit(2));
    for (const char* file : {"Logo.SQX", "..\\Games.Lib\\Goal.SQX"}) includes->SetFieldPath(includes->AddField(), file);
    Control<LineList>(Sheet(), 2589)->selectAll();
    {
        const Answers answers;
        // A save that fails must leave the paths relative to the old folder.
        EXPECT_FALSE(View().Sequence().Save("C:\\None.Lib\\Copy.SQX"));
        EXPECT_EQ(entries(), "Logo.SQX ..\\Games.Lib\\Goal.SQX ");
    }
    ASSERT_TRUE(View().Sequence().Save(games + "\\Copy.SQX"));
    // Seen from Games.Lib, Logo lies in the neighbouring folder and Goal beside the sequence.
    EXPECT_EQ(entries(), "..\\Default.Lib\\Logo.SQX Goal.SQX ");
    EXPECT_EQ(Control<LineList>(Sheet(), 2589)->topLevelItem(1)->text(1), QStringLiteral("Goal.SQX"));
    const Answers no({PromptAnswer::No});
    Click(Sheet(), kCancelButton);
    EXPECT_EQ(entries(), "..\\Default.Lib\\Logo.SQX Goal.SQX ") << "Cancel leaves them as they were saved";
    // Read from the file, since the window's frame says nothing about what was stored.
    CLxSequenceFile stored;
    ASSERT_TRUE(stored.Open(games + "\\Copy.SQX", LxOpenRead));
    EXPECT_EQ(dynamic_cast<CLxIncFrame&>(*stored.Frame(2)).GetPtrToFieldPath(1), "Goal.SQX");
}

TEST_F(PropertiesSheet, SoundsAndDataAreStoredAsTyped) {
    Open(PathFor("16x80.Mono1.I"));
    ASSERT_TRUE(Do(kAddSoundFrame));
    Choose(2691, "Play");
    Type(Sheet(), 2693, "1500");
    // The record holds 365 letters of a path; the rest of the 400 is cut off.
    Type(Sheet(), 2681, std::string(400, 'x'));
    Type(Sheet(), 2633, "0.5");
    Click(Sheet(), kOkButton);
    const tag_LX_SND_FRM sound = *Frame<CLxSndFrame>(2).SndFrame();
    // The delay is stored as typed, the hold of 0.5 seconds as 60 ticks.
    EXPECT_EQ(std::tuple(sound.mode, uint32_t{sound.delayTime}, uint32_t{sound.holdTime}), std::tuple(1, 1500u, 60u));
    EXPECT_EQ(FieldText(sound.path), std::string(365, 'x'));

    ASSERT_TRUE(Do(kAddTransmitFrame));
    Choose(2660, "Output 3");
    Choose(2662, "Standard RTD");
    auto* data = Control<CLxRawCharEdit>(Sheet(), 2658);
    // Leaves A with the cursor behind it: Left goes before C, and Delete takes C away.
    QTest::keyClicks(data, QStringLiteral("AC"));
    QTest::keyClick(data, Qt::Key_Left);
    QTest::keyClick(data, Qt::Key_Delete);
    // Keys that would otherwise edit or move on must arrive as bytes of the data.
    for (const auto& [key, code] : {std::pair(Qt::Key_Return, '\r'),
                                    {Qt::Key_Tab, '\t'},
                                    {Qt::Key_Backspace, '\b'},
                                    {Qt::Key_nobreakspace, '\xA0'}})
        QTest::sendKeyEvent(QTest::Click, data, key, QChar::fromLatin1(code), {});
    EXPECT_EQ(FromQt(Control<QPlainTextEdit>(Sheet(), 2659)->toPlainText()), " 00    41 0D 09 08 A0");
    Click(Sheet(), kOkButton);
    const tag_LX_TXD_FRM& sent = *Frame<CLxTxdFrame>(3).TxdFrame();
    // Output 3 is stored as 2, counted from zero.
    EXPECT_EQ(std::tuple(sent.output, int32_t{sent.protocol}, sent.byteCount), std::tuple(2, 2, 5));
    // The view is made without a length and so ends at a zero byte: one must follow the five.
    EXPECT_EQ(std::string_view(reinterpret_cast<const char*>(sent.data)), "A\r\t\b\xA0");
    ASSERT_TRUE(Do(kFrameProperties));
    EXPECT_EQ(Control<CLxRawCharEdit>(Sheet(), 2658)->Bytes(), "A\r\t\b\xA0");
    Click(Sheet(), kCancelButton);
    View().Sequence().SetModified(false);
}

TEST_F(PropertiesSheet, AnEditorForBytesKeepsEachOfThem) {
    std::string bytes;
    for (int i = 0; i < 256; ++i) bytes += static_cast<char>(i);
    CLxRawCharEdit editor(1);
    editor.SetBytes(bytes);
    EXPECT_EQ(editor.Bytes(), bytes);
    EXPECT_FALSE(editor.HasUnknownLetters());
    // A letter beyond 255 doesn't fit into a byte.
    editor.insertPlainText(QString(QChar(0x416)));
    EXPECT_TRUE(editor.HasUnknownLetters());
}

TEST_F(PropertiesSheet, ACommandThatGrowsTooLongIsNotLost) {
    Open(PathFor("16x80.Mono1.I"));
    ASSERT_TRUE(Do(kAddCommandFrame));
    auto& frame = Frame<CLxCmdFrame>(2);
    std::string line = "PlaySequence Local THIS C:\\.SQX N 1";
    // Fills the name until the line has exactly kMaxLength letters. Turning the last 1 into 10 in
    // the wizard then makes it one too long.
    line.insert(line.find(".SQX"), CLxCmdFrame::kMaxLength - line.size(), 'x');
    ASSERT_EQ(frame.AddCommand(line), 0);
    Click(Sheet(), kOkButton);
    ASSERT_TRUE(Do(kFrameProperties));

    const Answers answers;
    InNextDialog([](QDialog& wizard) {
        const auto press = [&] { QTest::keyClick(wizard.focusWidget(), Qt::Key_Return); };
        for (int page = 0; page < 3; ++page) press();
        const Page* mode = dynamic_cast<PropertySheet&>(wizard).ActivePage();
        mode->Control<QSpinBox>(FieldForm::NumberOf(1))->setValue(10);
        press();
        press();
    });
    bool isOpenAgain = false;
    // Waits for the dialog after the first one: the wizard, back after the message.
    InNextDialog([&](QDialog&) { isOpenAgain = true; });
    Click(Sheet(), 2829);
    EXPECT_TRUE(isOpenAgain);
    EXPECT_EQ(answers.Texts().size(), 1u);
    EXPECT_EQ(frame.GetPtrToCommandString(0), line);
    View().Sequence().SetModified(false);
}

// --- From the wizard to the sign

// Through the wizard by keyboard, with one number on the way.
void WriteCommand(const QWidget& sheet, int button, const char* name, int value) {
    InNextDialog([=](QDialog& wizard) {
        const auto press = [&] { QTest::keyClick(wizard.focusWidget(), Qt::Key_Return); };
        // Without a name the wizard keeps the command that it was opened with.
        if (*name) QTest::keyClicks(wizard.focusWidget(), ToQt(name));
        press();
        Control<QAbstractSlider>(wizard, FieldForm::NumberOf(1))->setValue(value);
        press();
        press();
    });
    Click(sheet, button);
}

TEST(CommandFrame, IsCarriedOutWhenTheNextPictureIsDue) {
    signservice::SignComputer computer{{.isDriven = true}};
    computer.SetSign("Main", {.color = LX_MONO1, .pixelTech = LX_LED});
    const std::string folder = "C:\\16x80.Mono1.L.Sign", path = folder + "\\Default.Lib\\Dim.SQX";
    MakeFolder(folder);
    MakeFolder(folder + "\\Default.Lib");

    CMainFrame window;
    window.show();
    ASSERT_TRUE(window.OpenOrCreate(path));
    const auto run = [&](int command) { ASSERT_TRUE(window.GetCommands().Run(command)); };
    auto& view = *Control<CLxeditView>(window, CLxeditView::kNumber);
    static_cast<CLxGphFrame*>(view.Sequence().Frame(1))->GphHdr()->holdTime = 20 * kFrameTicksPerSecond;
    run(kAddCommandFrame);
    const QWidget& sheet = *view.Properties();
    const Answers yes({PromptAnswer::Yes});
    WriteCommand(sheet, 2830, "SetDimming", 50);
    WriteCommand(sheet, 2830, "SetDimming", 9);
    Click(sheet, 2831);
    WriteCommand(sheet, 2829, "", 7);
    const auto& frame = static_cast<const CLxCmdFrame&>(*view.Sequence().Frame(2));
    EXPECT_EQ(frame.GetCommandCount(), 1);
    EXPECT_EQ(frame.GetPtrToCommandString(0), "SetDimming Local THIS M 7");
    Click(sheet, kOkButton);
    // The picture after the command frame, at whose turn the command has to be carried out.
    run(kAddFrame);
    static_cast<CLxGphFrame*>(view.Sequence().Frame(3))->GphHdr()->holdTime = 20 * kFrameTicksPerSecond;
    run(kFileSave);
    run(kFileClose);

    signservice::CSign& sign = computer.StartSign("Main");
    computer.Resume();
    ASSERT_TRUE(sign.PlaySequence(path, LX_PLAY_CONTINUOUS, 0, signservice::Store::No));
    // At 19 seconds the first picture, held for 20, is still on show and the command must wait. At
    // 22 it is over.
    Sleep(19'000);
    EXPECT_NE(sign.Dimming()->level, 7);
    Sleep(3'000);
    EXPECT_EQ(sign.Dimming()->level, 7);
}

}  // namespace
}  // namespace designer
