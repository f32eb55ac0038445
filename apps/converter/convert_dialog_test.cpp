/*
 * Drives the converter's window as a person would, by typing folders, marking rows and clicking,
 * and checks the questions, files and frames that come of it. The fixture lays out a source folder
 * and a sign folder, and its helpers open the window, fill in both folders and run the event loop
 * until a conversion has ended. Answers have to be set up before the click that leads to the
 * question, because questions come up while the helpers run. Converted frames are read back from
 * the sequence files and compared with frames made directly from the pictures, or with what the
 * preview showed.
 */
#include "apps/converter/convert_dialog.h"

#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QMenuBar>
#include <QPushButton>
#include <fstream>
#include <random>

#include <gmock/gmock.h>

#include "apps/converter/question_dialogs.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/picture/picture_file.h"
#include "platform/picture/picture_testing.h"
#include "platform/picture/video_testing.h"
#include "platform/testing/test_root.h"
#include "platform/time/clock.h"
#include "platform/window/loop.h"
#include "platform/window/spin_box.h"
#include "platform/window/testing/find_part.h"
#include "platform/window/testing/window_testing.h"

namespace converter {

using namespace platform;
using testing::ElementsAre;
using testing::StartsWith;

namespace {

// The folder name carries the sign: 16 rows, 80 columns, RGB16M. The frames expected below are
// made for the same size, so both have to change together.
constexpr char kOut[] = "C:\\16x80.RGB16M.L.Sign\\Default.Lib";

class ConvertDialog : public testing::Test {
protected:
    ConvertDialog() {
        for (const char* folder : {"C:\\In", "C:\\16x80.RGB16M.L.Sign", kOut}) EXPECT_EQ(MakeFolder(folder), 0u);
        WriteWhole("C:\\In\\1.bmp", WriteBmp(Gradient(160, 100)));
        WriteWhole("C:\\In\\2.bmp", WriteBmp(Gradient(90, 20)));
        // Four pictures give three frames, as the first picture of a film is left out; the frame
        // label below counts "(of 3)".
        WriteWhole("C:\\In\\3.avi", Clip{.pictures = std::vector(4, Clip::Raw(Gradient(32, 16)))}.File());
        // Of no kind that the list shows: the tests count three rows, not four.
        WriteWhole("C:\\In\\none.txt", "text");
    }

    ~ConvertDialog() override {
        // The window goes first, then the work it may have started is finished, and only after
        // this body do the members with the test folders go.
        m_window.reset();
        FinishWork();
    }

    void Open() {
        m_window = std::make_unique<CConvertDialog>();
        m_window->show();
        RunWindows(100);
    }
    void Choose(const std::string& destination = kOut) {
        Open();
        Type(*m_window, CConvertDialog::kSource, "C:\\In");
        // The signal is sent by hand, as if the person had left the field, so that the list is
        // read before the destination is typed.
        m_window->Control<QLineEdit>(CConvertDialog::kSource)->editingFinished();
        Type(*m_window, CConvertDialog::kDestination, destination);
        RunWindows(100);
    }
    bool IsEnabled(int number) { return m_window->Control<QWidget>(number)->isEnabled(); }
    void Convert() {
        Click(*m_window, CConvertDialog::kConvert);
        // The list is disabled while a conversion runs, so its coming back marks the end. The
        // number of rounds is bounded, so a conversion that hangs fails the check below instead of
        // blocking the test.
        for (int i = 0; i < 200 && !IsEnabled(CConvertDialog::kFiles); ++i) RunWindows(20);
        EXPECT_TRUE(IsEnabled(CConvertDialog::kFiles));
    }
    // Finds the dialog among the top-level windows, since the click hands back no pointer. Hidden
    // ones are passed over, and nullptr means that none is open.
    CAdjustDialog* Adjust() {
        Click(*m_window, CConvertDialog::kAdjust);
        for (QWidget* window : QApplication::topLevelWidgets())
            if (auto* dialog = dynamic_cast<CAdjustDialog*>(window); dialog && dialog->isVisible()) return dialog;
        return nullptr;
    }
    // Frames are numbered from 1, so this is the first frame of the sequence.
    static std::vector<std::byte> Picture(const std::string& name) {
        CLxSequenceFile sequence;
        EXPECT_TRUE(sequence.Open(kOut + ("\\" + name), LxOpenRead)) << name;
        return sequence.Picture(1);
    }

    TestRoot m_root;
    DrivenClock m_clock;
    std::unique_ptr<CConvertDialog> m_window;
};

TEST_F(ConvertDialog, MarkedFilesAreConverted) {
    Choose();
    auto& files = *m_window->Control<List<SourceFile>>(CConvertDialog::kFiles);
    EXPECT_EQ(files.RowCount(), 3);
    EXPECT_FALSE(IsEnabled(CConvertDialog::kConvert));
    files.SelectRow(1);
    // Row 1 alone was marked, so inverting leaves rows 0 and 2: 1.bmp and 3.avi.
    Click(*m_window, CConvertDialog::kSelectInvert);
    {
        Answers answers({PromptAnswer::Ok});
        Convert();
        EXPECT_THAT(answers.Texts(), ElementsAre("Convert 2 files?", "Conversion Complete!"));
    }
    EXPECT_TRUE(Exists(std::string(kOut) + "\\3.SQX"));
    EXPECT_FALSE(Exists(std::string(kOut) + "\\2.SQX"));

    // Again: the first one is there, and stays.
    Answers answers({PromptAnswer::Ok});
    // Has to be registered before Convert, because the overwrite dialog opens while that runs.
    InNextDialog([](QDialog& dialog) {
        EXPECT_EQ(FromQt(dialog.windowTitle()), "Overwrite File?");
        SavePicture(dialog, "overwrite");
        // The box is ticked before button 2 closes the dialog. Together they are a "No" for all
        // files, which ends the run: 3.SQX is not asked about, and no completion message follows.
        Click(dialog, COverwriteDialog::kForAll);
        Click(dialog, 2);
    });
    Convert();
    EXPECT_THAT(answers.Texts(), ElementsAre("Convert 2 files?"));

    // The folders come back.
    m_window.reset();
    Open();
    // Nothing was typed into this new window, so the three rows can only come from the remembered
    // source folder.
    EXPECT_EQ(m_window->Control<List<SourceFile>>(CConvertDialog::kFiles)->RowCount(), 3);
}

TEST_F(ConvertDialog, MessagesArePassedOver) {
    // Written before the window reads the folder, so that they are listed: 0.msg becomes row 0 and
    // 4.MSG the last of five rows.
    for (const char* name : {"0.msg", "4.MSG"}) WriteWhole("C:\\In\\" + std::string(name), "older");
    Choose();
    Click(*m_window, CConvertDialog::kSelectAll);
    Answers answers({PromptAnswer::Ok, PromptAnswer::Ok, PromptAnswer::Ok});
    Convert();
    for (const char* name : {"\\1.SQX", "\\2.SQX", "\\3.SQX"})
        EXPECT_TRUE(Delete(kOut + std::string(name)) == 0) << name;
    m_window->Control<List<SourceFile>>(CConvertDialog::kFiles)->SelectRow(0);
    Convert();
    // The first run converts three files and names the two it passed over. The second has only
    // 0.msg, so its message does not speak of a completed conversion.
    EXPECT_THAT(answers.Texts(),
                ElementsAre("Convert 5 files?", "Conversion Complete!\n\nThese files cannot be converted: 0.msg, 4.MSG",
                            "Convert 1 files?", "These files cannot be converted: 0.msg"));
}

TEST_F(ConvertDialog, EscapeStopsNoConversionUnasked) {
    Choose();
    m_window->Control<List<SourceFile>>(CConvertDialog::kFiles)->SelectRow(0);
    Answers answers({PromptAnswer::Ok, PromptAnswer::No});
    // The helper Convert would wait for the end; here the window must be closed while the
    // conversion is still running. The "No" keeps it open, and the later reject, with nothing
    // running, closes it without a question.
    Click(*m_window, CConvertDialog::kConvert);
    m_window->reject();
    EXPECT_TRUE(m_window->isVisible());
    for (int i = 0; i < 200 && !IsEnabled(CConvertDialog::kFiles); ++i) RunWindows(20);
    EXPECT_THAT(answers.Texts(),
                ElementsAre("Convert 1 files?", StartsWith("Files are being converted."), "Conversion Complete!"));
    m_window->reject();
    EXPECT_FALSE(m_window->isVisible());
}

TEST_F(ConvertDialog, AnotherFolderHasOtherFiles) {
    MakeFolder("C:\\Other");
    WriteWhole("C:\\Other\\9.bmp", WriteBmp(Gradient(160, 100)));
    // Goes through the native path because the letter lies outside the names that the program can
    // work with. Such a file gets no row, but the label below the list names it.
    std::ofstream(*NativePath("C:\\Other") / "\u0416.bmp");
    Choose();
    auto& files = *m_window->Control<List<SourceFile>>(CConvertDialog::kFiles);
    files.SelectRow(0);
    RunWindows(20);
    EXPECT_TRUE(IsEnabled(CConvertDialog::kConvert));
    Type(*m_window, CConvertDialog::kSource, "C:\\Other");
    EXPECT_FALSE(IsEnabled(CConvertDialog::kConvert)) << "the marked file lies in the former one";
    // The list is emptied when the folder changes and filled later. If it still held the three
    // former rows, the loop would end at once and the count below would fail.
    for (int i = 0; i < 100 && files.RowCount() == 0; ++i) RunWindows(20);
    ASSERT_EQ(files.RowCount(), 1);
    EXPECT_EQ(files.Rows()[0].name, "9.bmp");
    EXPECT_TRUE(m_window->Control<QLabel>(CConvertDialog::kForeign)->text().endsWith(QStringLiteral(": \u0416.bmp")));
}

TEST_F(ConvertDialog, WhatWasAdjustedHoldsForAllFiles) {
    Choose();
    auto& files = *m_window->Control<List<SourceFile>>(CConvertDialog::kFiles);
    // A left edge of 40 is the middle for the first picture, (160 - 80) / 2, and so tells that it
    // has been read. Switching off the aspect lets the width become 20 while the height stays 16.
    const auto adjust = [&] {
        CAdjustDialog* dialog = Adjust();
        while (dialog->Control<SpinBox>(CapturePanel::kLeft)->value() != 40) RunWindows(10);  // it is being read
        Click(*dialog, CapturePanel::kKeepAspect);
        Type(*dialog, CapturePanel::kWidth, "20");
        // Makes the spin box take the typed text now instead of when it loses the focus.
        dialog->Control<SpinBox>(CapturePanel::kWidth)->interpretText();
        SavePicture(*dialog, "adjust");
        return dialog;
    };
    // The expected frame, made without the dialog from a picture and an area given as left, top,
    // width and height.
    const auto frameOf = [](const Bitmap& picture, const CaptureArea& area) {
        FrameMaker maker({16, 80, LX_RGB16M});
        maker.SetPicture(std::make_shared<const Bitmap>(picture));
        CaptureSettings settings;
        settings.area = area;
        return maker.Make(settings);
    };

    Answers answers(std::vector(6, PromptAnswer::Ok));
    files.SelectRow(0);
    Click(*adjust(), 2);  // Cancel
    Convert();
    // The cancelled width of 20 left no trace: the area is sign-sized again and in the middle,
    // with (100 - 16) / 2 = 42 as its top.
    EXPECT_EQ(Picture("1.SQX"), frameOf(Gradient(160, 100), {40, 42, 80, 16}));
    // Otherwise the next conversion would ask whether to overwrite it.
    Delete(std::string(kOut) + "\\1.SQX");

    adjust();
    files.SelectRow(1);  // a smaller one is looked at meanwhile
    RunWindows(100);
    Click(*m_window, CConvertDialog::kSelectAll);
    Convert();
    EXPECT_EQ(Picture("1.SQX"), frameOf(Gradient(160, 100), {40, 42, 20, 16}));
    // Only 20 rows high, this picture has no row 42, so the top becomes 0, neither the middle at 2
    // nor the last fitting row 4. The left edge of 40 still fits and stays.
    EXPECT_EQ(Picture("2.SQX"), frameOf(Gradient(90, 20), {40, 0, 20, 16}));  // there is nothing at 42
}

// Whatever a person does to the area, and on whichever of the pictures.
TEST_F(ConvertDialog, MakesWhatItsPreviewShows) {
    Choose();
    auto& files = *m_window->Control<List<SourceFile>>(CConvertDialog::kFiles);
    // A fixed seed, so a failing run can be repeated.
    std::mt19937 random(8);
    const auto upTo = [&](int most) { return static_cast<int>(random() % static_cast<unsigned>(most + 1)); };
    // Two for each of the six runs, the question and the completion message.
    Answers answers(std::vector(12, PromptAnswer::Ok));
    for (int run = 0; run < 6; ++run) {
        files.SelectRow(upTo(1));
        CAdjustDialog* adjust = Adjust();
        const auto isSecond = [&] { return files.SelectedRows().front() == 1; };
        // A change of row shows in the dialog only once the picture is read. A limit of 90 means
        // 2.bmp, one of 160 means 1.bmp; acting earlier would change the area against the wrong
        // picture.
        const auto read = [&] {  // the field has the width of the picture as its limit
            while (adjust->Control<SpinBox>(CapturePanel::kLeft)->maximum() != (isSecond() ? 90 : 160)) RunWindows(1);
        };
        read();
        std::string done;
        // One to five steps; the start value is drawn once.
        for (int step = upTo(4); step >= 0; --step) {
            // Actions 0 to 3 set a field, 4 to 6 click a box, 7 picks the size mode, 8 resets and
            // 9 changes the picture. Numbers up to 170 also reach past both picture widths.
            const int what = upTo(9), number = upTo(170);
            done += " " + std::to_string(what) + ":" + std::to_string(number);
            if (what < 4) {
                constexpr int kFields[] = {CapturePanel::kLeft, CapturePanel::kTop, CapturePanel::kWidth,
                                           CapturePanel::kHeight};
                adjust->Control<SpinBox>(kFields[what])->setValue(number);
            } else if (what < 7) {
                constexpr int kChecks[] = {CapturePanel::kKeepAspect, CapturePanel::kAutoCenter,
                                           CapturePanel::kConstrain};
                Click(*adjust, kChecks[what - 4]);
            } else if (what == 7) {
                adjust->Control<QComboBox>(CapturePanel::kSizeMode)->setCurrentIndex(number % 2);
            } else if (what == 8) {
                for (QAction* action : adjust->layout()->menuBar()->actions().front()->menu()->actions())
                    if (action->text() == ToQt("&Reset")) action->trigger();
            } else {
                files.SelectRow(upTo(1));
                read();
            }
        }
        // Asked after the steps, because one of them may have changed the marked row.
        const std::string name = isSecond() ? "2.SQX" : "1.SQX";
        const std::vector<std::byte> shown = FindPart<FramePreview>(*adjust)->Bulbs();
        Convert();
        EXPECT_TRUE(Picture(name) == shown) << run << ":" << done;
        // A sequence left behind would bring up an overwrite question in a later run.
        Delete(kOut + ("\\" + name));
    }
}

TEST_F(ConvertDialog, FilmsAreSeenPictureByPicture) {
    Choose("C:\\Elsewhere");
    m_window->Control<List<SourceFile>>(CConvertDialog::kFiles)->SelectRow(2);
    {
        Answers answers;
        Click(*m_window, CConvertDialog::kPreview);
        EXPECT_EQ(answers.Texts().size(), 1u);  // it is no folder of a sign
        // The button must not stay pressed when no preview could be opened.
        EXPECT_FALSE(m_window->Control<QPushButton>(CConvertDialog::kPreview)->isChecked());
    }
    Type(*m_window, CConvertDialog::kDestination, kOut);
    Click(*m_window, CConvertDialog::kPreview);
    RunWindows(200);
    EXPECT_EQ(FromQt(m_window->Control<QLabel>(SourcePreview::kFrameLabel)->text()), "&Frame: (of 3)");
    SavePicture(*m_window, "preview");
}

}  // namespace
}  // namespace converter
