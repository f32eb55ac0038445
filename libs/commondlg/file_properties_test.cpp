/*
 * Checks how keywords are tidied, then leads one sheet through two sequences and a path without a
 * file. The sequences are real files below a TestRoot, and what was saved is read back with
 * ReadProperties. Since the sheet reads in the background, the test waits for a text, title, pixel
 * or message before it goes on. The steps build on each other and cannot change places.
 */
#include "libs/commondlg/file_properties.h"

#include <QLabel>
#include <QTest>

#include <gmock/gmock.h>

#include "libs/bulbview/bulb_view.h"
#include "libs/datafile/graphic_frame.h"
#include "libs/datafile/sequence_file.h"
#include "platform/testing/test_root.h"
#include "platform/window/testing/window_testing.h"

namespace {

using namespace platform;

constexpr char kIntro[] = "C:\\Intro.SQX", kOther[] = "C:\\Other.SQX";

void MakeSequence(const char* path) {
    CLxSequenceFile file;
    ASSERT_TRUE(file.OpenCreate(path, 16, 80, LX_QUAD256, LX_LED));
    for (int number : {1, 2}) {
        ASSERT_EQ(file.AddFrame(FourCC("grp "), -1), number);
        auto& frame = dynamic_cast<CLxGphFrame&>(*file.Frame(number));
        // The two frames hold for 240 together, which must come out as the 2.00 seconds awaited
        // below.
        frame.GphHdr()->holdTime = 120;
        // Frame 1 is dark and frame 2 is not, so a pixel brighter than black shows that the
        // picture has changed.
        std::fill_n(frame.BulbData(), 160, number == 2 ? std::byte{0xFF} : std::byte{0});
    }
    file.AddFrame(FourCC("cmd "), -1);
    ASSERT_TRUE(file.Update());
}

TEST(SequenceProperties, HaveTidyKeywords) {
    CLxCmnSeqFileProperties file;
    // The second text is tidy already and must stay as it is; the third has nothing but separators
    // and becomes empty.
    for (const auto& [typed, kept] : std::vector<std::pair<const char*, const char*>>{
             {"red, green blue;;", "red; green; blue; "}, {"red; green; ", "red; green; "}, {" ;,", ""}}) {
        file.keywords = typed;
        file.FormatKeyWords();
        EXPECT_EQ(file.keywords, kept);
    }
}

TEST(SequenceProperties, AreSavedBeforeTheNextFileIsShown) {
    TestRoot root;
    MakeSequence(kIntro);
    MakeSequence(kOther);
    auto* sheet = new CLxCmnDlgFileProp;
    const auto shows = [&](const char* duration) {
        return QTest::qWaitFor(
            [&] { return sheet->isVisible() && FromQt(sheet->Control<QLabel>(1256)->text()) == duration; });
    };
    sheet->ShowFileProperties(kIntro);
    EXPECT_TRUE(shows("2.00 Seconds"));
    EXPECT_EQ(FromQt(sheet->Control<QLabel>(1252)->text()), "16 x 80");
    SavePicture(*sheet, "properties");

    ASSERT_TRUE(sheet->SetActive(1));
    Type(*sheet, 1261, "2");
    auto* picture = sheet->Control<BulbView>(1264);
    EXPECT_TRUE(QTest::qWaitFor([&] { return qGray(picture->Picture().pixel(0, 0)) > 0; }));
    SavePicture(*sheet, "thumbnail");
    ASSERT_TRUE(sheet->SetActive(2));
    Type(*sheet, 1259, "red,green");
    // Neither OK nor Apply was pressed: going on to the next file must save the keywords and the
    // frame by itself.
    sheet->ShowFileProperties(kOther);
    EXPECT_TRUE(QTest::qWaitFor([&] { return sheet->windowTitle() == QStringLiteral("Properties for Other.SQX"); }));
    const auto saved = ReadProperties(kIntro);
    EXPECT_EQ(saved->keywords, "red; green; ");
    EXPECT_EQ(saved->thumbnailFrame, 2);
    // The 2 chosen for the first file must not carry over.
    EXPECT_EQ(ReadProperties(kOther)->thumbnailFrame, 1);

    Type(*sheet, 1259, "blue");
    {
        // Answering No must bring exactly one question and leave the file's keywords empty.
        Answers answers({PromptAnswer::No});
        sheet->reject();
        EXPECT_EQ(answers.Texts().size(), 1u);
    }
    EXPECT_EQ(ReadProperties(kOther)->keywords, "");
    Answers answers;
    // The sheet was closed by reject and must stay closed, with one message, when the file cannot
    // be read.
    sheet->ShowFileProperties("C:\\None.SQX");
    EXPECT_TRUE(QTest::qWaitFor([&] { return answers.Texts().size() == 1; }));
    EXPECT_FALSE(sheet->isVisible());
    delete sheet;
}

}  // namespace
