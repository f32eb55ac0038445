/*
 * Tests sequence properties from the record up to the windows: the form of keywords, the pictures
 * of frames, the sheet for a path, the sheet for a program's open file, and the pane. The window
 * tests make small sequences in kLibrary, work the fields by their control numbers and mostly read
 * the files again with Stored(). Reading and storing end later than the calls that start them, so
 * the tests wait with qWaitFor() or FinishWork() before they check the outcome.
 */
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QSpinBox>
#include <QTest>

#include <gmock/gmock.h>

#include "libs/commondlg/files/servers_testing.h"
#include "libs/commondlg/sequences/frame_bulbs.h"
#include "libs/commondlg/sequences/properties_sheet.h"
#include "libs/datafile/datafile.h"
#include "platform/window/testing/window_testing.h"

namespace {

using namespace platform;
using testing::ElementsAre;

const std::string kLibrary = "C:\\Orvid\\16x80.Mono1.I.Sign\\Default.Lib\\";
const std::string kIntro = kLibrary + "Intro.SQX", kWelcome = kLibrary + "Welcome.SQX";

class SequenceProperties : public ServersTest {
protected:
    // With a picture frame of each of these times in seconds, and the bulb (0, n) lit in frame n + 1.
    static void Make(const std::string& path, const std::vector<uint32_t>& seconds,
                     const std::vector<std::string>& includes = {}) {
        CLxSequenceFile file;
        ASSERT_TRUE(file.OpenCreate(path, 16, 80, LX_MONO1, LX_LED));
        for (size_t i = 0; i < seconds.size(); ++i) {
            // Frames count from 1, so FrameCount() + 1 puts the new one at the end.
            const int number = file.AddFrame(FourCC("grp "), file.FrameCount() + 1);
            auto* frame = dynamic_cast<CLxGphFrame*>(file.Frame(number));
            frame->GphHdr()->holdTime = seconds[i] * kFrameTicksPerSecond;
            // Frame 1 gets 0x80, frame 2 gets 0x40, frame 3 gets 0x20. All share the first byte,
            // which has room for eight frames.
            frame->BulbData()[0] = static_cast<std::byte>(0x80 >> i);
        }
        if (!includes.empty()) {
            auto* frame = dynamic_cast<CLxIncFrame*>(file.Frame(file.AddFrame(FourCC("inc "), file.FrameCount() + 1)));
            for (const std::string& included : includes) {
                const int field = frame->AddField();
                // An include that starts with '-' gets its field, but the field is switched off.
                EXPECT_TRUE(frame->SetFieldPath(field, included) && frame->EnableField(field, included[0] != '-'));
            }
        }
        // Without the separator that FormatKeyWords() would add, so a test can tell an untouched
        // file from one that the sheet has stored.
        file.SetKeywordsString("home");
        ASSERT_TRUE(file.Update()) << file.GetPtrToErrorString();
    }

    static CLxCmnSeqFileProperties Stored(const std::string& path) {
        CLxSequenceFile file;
        EXPECT_TRUE(file.Open(path, LxOpenRead)) << path;
        // A file that cannot be read gives default values, so the comparisons fail instead of the
        // test crashing.
        return GetSeqFileInfo(file, path).value_or(CLxCmnSeqFileProperties());
    }

    static std::string Title(const QWidget& window) { return FromQt(window.windowTitle()); }
};

TEST_F(SequenceProperties, KeywordsGetOneForm) {
    // Nothing but separators, which leaves no word at all.
    const std::string many(200, ',');
    std::string pairs;
    // These 300 characters would grow to 400, above the limit of 255, and therefore stay as typed.
    for (int i = 0; i < 100; ++i) pairs += "ab ";
    for (const auto& [typed, formatted] : std::map<std::string, std::string>{
             {"red, green blue;;", "red; green; blue; "}, {"red; ", "red; "}, {many, ""}, {pairs, pairs}}) {
        CLxCmnSeqFileProperties properties{.keywords = typed};
        properties.FormatKeyWords();
        EXPECT_EQ(properties.keywords, formatted);
    }
}

TEST_F(SequenceProperties, FramesHaveTheirPictures) {
    Make(kIntro, {1, 1, 1}, {"Welcome.SQX"});
    // The same bulbs have to come out at both levels.
    for (int32_t compression : {LX_COMPRESS_OFF, LX_COMPRESS_LOSSLESS}) {
        CLxCmnSeqFileProperties properties = Stored(kIntro);
        properties.compression = compression;
        ASSERT_EQ(SaveSeqFileInfo(properties), "");
        for (int number : {3, 1, 2}) {  // in any order
            CLxSequenceFile file;
            ASSERT_TRUE(file.Open(kIntro, LxOpenRead));
            const std::vector<std::byte> bulbs = FrameBulbs(file, number);
            // 16 x 80 are 1280 bulbs, at eight to a byte 160 bytes.
            ASSERT_EQ(bulbs.size(), 160u);
            // Make() shifts 0x80 by an index from 0, and the number is one higher: frame 3 has
            // 0x100 >> 3, which is 0x20.
            EXPECT_EQ(bulbs[0], static_cast<std::byte>(0x100 >> number));
            EXPECT_TRUE(FrameBulbs(file, 4).empty()) << "it includes others";
            // The frames run from 1 to 4, so both numbers lie outside.
            EXPECT_TRUE(FrameBulbs(file, 0).empty() && FrameBulbs(file, 6).empty());
        }
    }
}

TEST_F(SequenceProperties, TheSheetFollowsAndStores) {
    Make(kIntro, {1, 2});
    Make(kWelcome, {1, 2, 3, 4});
    int saved = 0;
    CLxCmnDlgFileProp sheet;
    sheet.OnSaved([&] { ++saved; });
    sheet.ShowFileProperties(kIntro);
    // The title changes only when the file has been read.
    ASSERT_TRUE(QTest::qWaitFor([&] { return Title(sheet) == "Properties for Intro.SQX"; }));
    EXPECT_EQ(FromQt(Control<QLabel>(sheet, 1252)->text()), "16 x 80");
    EXPECT_EQ(FromQt(Control<QLabel>(sheet, 1253)->text()), "Mono1");
    EXPECT_EQ(FromQt(Control<QLabel>(sheet, 1257)->text()), "LED");
    // The two frames hold for 1 and 2 seconds; the pattern leaves the decimals open.
    EXPECT_THAT(FromQt(Control<QLabel>(sheet, 1256)->text()), testing::MatchesRegex("3\\.[0-9]+ Seconds"));
    SavePicture(sheet, "properties_general");
    sheet.SetActive(1);
    Control<QSpinBox>(sheet, 1261)->setValue(2);
    // Gives the picture of frame 2 time to be drawn.
    RunWindows(100);
    SavePicture(sheet, "properties_thumbnail");
    sheet.SetActive(2);
    Type(sheet, 1259, "away, Home");
    Control<QPlainTextEdit>(sheet, 1260)->setPlainText(ToQt("For the finals"));
    SavePicture(sheet, "properties_advanced");

    // The first call names the file already shown and changes nothing. The second stores Intro.SQX
    // and moves to a file that does not exist. The third replaces that path while the storing is
    // still under way, so the missing file is never read and brings no message.
    for (const std::string& path : {kIntro, kLibrary + "Exit 52 closed.SQX", kWelcome}) sheet.ShowFileProperties(path);
    ASSERT_TRUE(QTest::qWaitFor([&] { return Title(sheet) == "Properties for Welcome.SQX"; }));
    // Three calls, but only the one that left the changed file had something to store.
    EXPECT_EQ(saved, 1);
    const CLxCmnSeqFileProperties intro = Stored(kIntro);
    EXPECT_EQ(intro.thumbnailFrame, 2);
    EXPECT_EQ(intro.keywords, "away; Home; ");
    EXPECT_EQ(intro.comments, "For the finals");
    // Welcome.SQX shows its own keyword as stored, since reading does not format it.
    EXPECT_EQ(FromQt(Control<QLineEdit>(sheet, 1259)->text()), "home");

    // Taken back, kept, applied.
    Answers answers({PromptAnswer::No, PromptAnswer::Yes});
    // Button 2 cancels. The first question gets No and "lost" is dropped; the second gets Yes, so
    // "kept" is stored and saved becomes 2.
    for (const char* text : {"lost", "kept"}) {
        Type(sheet, 1259, text);
        Click(sheet, 2);
        EXPECT_FALSE(sheet.isVisible());
        sheet.show();
    }
    EXPECT_EQ(answers.Texts().size(), 2u);
    Control<QComboBox>(sheet, 1258)->setCurrentIndex(1);
    Click(sheet, 0x3021);
    // Apply is disabled at once, without waiting for the file to be stored.
    EXPECT_FALSE(Control<QPushButton>(sheet, 0x3021)->isEnabled());
    // Intro.SQX, "kept" and the compression just applied make three.
    ASSERT_TRUE(QTest::qWaitFor([&] { return saved == 3; }));
    EXPECT_EQ(Stored(kWelcome).keywords, "kept; ");
    EXPECT_EQ(Stored(kWelcome).compression, LX_COMPRESS_LOSSLESS);
    Click(sheet, 2);
    EXPECT_EQ(answers.Texts().size(), 2u) << "nothing has changed since";
}

TEST_F(SequenceProperties, WhatCannotBeStoredStaysInTheSheet) {
    Make(kIntro, {1});
    Answers answers;
    CLxCmnDlgFileProp sheet;
    sheet.ShowFileProperties(kIntro);
    ASSERT_TRUE(QTest::qWaitFor([&] { return Title(sheet) == "Properties for Intro.SQX"; }));
    sheet.SetActive(2);
    Type(sheet, 1259, "new");
    // While this holds the file open for editing, the sheet cannot open it to store.
    CLxSequenceFile editor;
    ASSERT_TRUE(editor.Open(kIntro, LxOpenEdit));
    Click(sheet, 0x3021);
    // After the failure the former record counts as stored again, so the typed text is a change
    // once more.
    ASSERT_TRUE(QTest::qWaitFor([&] { return sheet.GetModifiedFlag(); }));
    EXPECT_THAT(answers.Texts(), ElementsAre(testing::StartsWith(kIntro + "\n")));
    editor.Close();
    // OK stores the text typed before, now that the file is free; nothing is typed again.
    Click(sheet, 1);
    FinishWork();  // nobody may read the file while it is replaced
    EXPECT_EQ(Stored(kIntro).keywords, "new; ");

    sheet.show();
    // This test never made Welcome.SQX, so reading it fails, and the sheet closes after the
    // message.
    sheet.ShowFileProperties(kLibrary + "Welcome.SQX");
    EXPECT_TRUE(QTest::qWaitFor([&] { return !sheet.isVisible(); })) << "it is no sequence";
    EXPECT_EQ(answers.Texts().back(), "Error opening Sequence: " + kWelcome + "\n");
}

TEST_F(SequenceProperties, ARenamedFileGetsWhatWasChanged) {
    Make(kIntro, {1});
    CLxCmnDlgFileProp sheet;
    sheet.ShowFileProperties(kIntro);
    ASSERT_TRUE(QTest::qWaitFor([&] { return Title(sheet) == "Properties for Intro.SQX"; }));
    sheet.SetActive(2);
    for (const char* text : {"first", "second"}) {
        // The first round moves Intro.SQX to first.SQX, the second moves that on to second.SQX.
        const std::string from = *text == 'f' ? kIntro : kLibrary + "first.SQX", to = kLibrary + text + ".SQX";
        Type(sheet, 1259, text);
        // The file moves after the typing and before Apply, so the sheet still knows only the
        // former path. The second round shows that the file is followed anew after it has been
        // stored once.
        ASSERT_EQ(Move(from, to), 0u);
        Click(sheet, 0x3021);  // Apply
        FinishWork();
        EXPECT_EQ(Stored(to).keywords, text + std::string("; "));
        // Storing must not bring the file back under its former name.
        EXPECT_FALSE(Exists(from));
    }
}

TEST_F(SequenceProperties, AProgramShowsItsOwnSequence) {
    Make(kWelcome, {4});
    Make(kIntro, {1, 2}, {"Welcome.SQX"});
    CLxSequenceFile file;
    ASSERT_TRUE(file.Open(kIntro, LxOpenEdit));
    CLxCmnPSProperties sheet;
    sheet.ShowFileProperties(file, *GetSeqFileInfo(file, kIntro), [&](int frame) { return FrameBulbs(file, frame); });
    // Has to be set up before exec(), which does not return until the dialog is closed.
    InNextDialog([&](QDialog& dialog) {
        // 1 and 2 seconds of its own and 4 from the included Welcome.SQX.
        EXPECT_TRUE(QTest::qWaitFor([&] { return FromQt(Control<QLabel>(dialog, 1256)->text()) == "7.00 Seconds"; }));
        sheet.SetActive(2);
        Type(dialog, 1259, "own,one");
        Click(dialog, 1);
    });
    EXPECT_EQ(sheet.exec(), QDialog::Accepted);
    // Nothing was stored here, so the record still differs from the one the program gave.
    EXPECT_TRUE(sheet.GetModifiedFlag());
    EXPECT_EQ(sheet.GetFileProperties().keywords, "own; one; ");
    EXPECT_EQ(file.GetPtrToKeywords(), "home") << "the program stores it";
}

TEST_F(SequenceProperties, ThePaneFollowsAndStores) {
    Make(kIntro, {1, 2});
    Make(kWelcome, {1});
    {
        CLxCmnDlgFileSelPrev pane;
        pane.show();
        pane.UpdateSelection(kIntro);
        auto shows = [&](const std::string& path) { return FromQt(Control<QLineEdit>(pane, 1251)->text()) == path; };
        ASSERT_TRUE(QTest::qWaitFor([&] { return shows(kIntro); }));
        SavePicture(pane, "properties_pane");
        Type(pane, 1259, "one");
        // Moving to another file stores "one" in the former.
        pane.UpdateSelection(kWelcome);
        ASSERT_TRUE(QTest::qWaitFor([&] { return shows(kWelcome); }));
        // No other file is selected after this; the end of the block destroys the pane, and that
        // has to store the text.
        Type(pane, 1259, "two");
    }
    FinishWork();
    EXPECT_EQ(Stored(kIntro).keywords, "one; ");
    EXPECT_EQ(Stored(kWelcome).keywords, "two; ");
}

}  // namespace
