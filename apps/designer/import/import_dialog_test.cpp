/*
 * Drives the import commands through the designer's window, from the file question to the finished
 * frames. The fixture answers file questions from m_files and m_saved, and Import writes the
 * source, arranges what happens in the dialog and then runs the command. The film's pictures
 * differ in brightness, so the first byte of a frame tells which picture it came from. The last
 * test leaves the window's commands aside and calls MadeFrames directly.
 */
#include "apps/designer/import/import_dialog.h"

#include <QCheckBox>
#include <QSpinBox>

#include "apps/designer/arrivals/arriving_frames.h"
#include "apps/designer/export/export_part.h"
#include "apps/designer/fetch/fetch_source.h"
#include "apps/designer/import/import_part.h"
#include "apps/designer/import/scan_dialogs.h"
#include "apps/designer/main_frame_testing.h"
#include "apps/designer/properties/properties_part.h"
#include "libs/datafile/frames_testing.h"
#include "platform/base/text.h"
#include "platform/camera/scanner_testing.h"
#include "platform/files/slow_folders.h"
#include "platform/picture/picture_testing.h"
#include "platform/picture/raster.h"
#include "platform/picture/video_testing.h"
#include "platform/testing/quiet_share.h"
#include "platform/window/prompts.h"
#include "platform/window/standard_commands.h"

namespace designer {
namespace {

using namespace platform;
using Dialog = CDlgImportControl;

// 60 pictures, as bright as four times their number, at 25 a second.
std::string Film() {
    Clip clip;
    clip.rate = 25;
    for (int i = 0; i < 60; ++i) {
        Bitmap picture(32, 16, 24);
        // The product repeats one byte in all three channels: picture 5 has 20, or 0x14, and
        // becomes 0x141414. The last, 59, has 236 and still fits into a byte.
        Fill(picture, {0, 0, 32, 16}, static_cast<uint32_t>(i * 4) * 0x010101);
        clip.pictures.push_back(Clip::Raw(picture));
    }
    clip.sound = std::string(800, '\x70');
    return clip.File();
}

// Replaces the file question for the length of a test and puts the former hook back at the end.
// Questions for saving get m_saved; the others use up m_files from the back, and an empty list
// acts as Cancel.
class ImportDialog : public DesignerWindow {
protected:
    ImportDialog() {
        m_former = SetFileHook([this](const FileQuestion& question) -> std::optional<std::string> {
            if (question.kind == FileQuestion::Save) return m_saved;
            if (m_files.empty()) return {};
            const std::string file = m_files.back();
            m_files.pop_back();
            return file;
        });
        MakeFolder("C:\\Sounds");
    }
    ~ImportDialog() override { SetFileHook(m_former); }

    // Runs the command, chooses the file and does in the dialog, if one is to open, what `act` does.
    void Import(const std::string& bytes, std::function<void(QDialog&)> act) {
        // Pictures and films alike go into a .bin file, so the name gives no hint of what is
        // inside.
        EXPECT_EQ(WriteWhole("C:\\Source.bin", bytes), 0u);
        m_files = {"C:\\Source.bin"};
        // Has to be arranged before the command runs, because Do comes back after the modal dialog
        // has closed.
        if (act) InNextDialog(std::move(act));
        EXPECT_TRUE(Do(kImportImage));
    }
    std::vector<uint32_t> Marks() {  // of the frames behind the first
        std::vector<uint32_t> marks;
        for (int number = 2; number <= View().Sequence().FrameCount(); ++number)
            marks.push_back(MarkOf(View().Sequence().Frame(number)));
        return marks;
    }
    static void Enter(QDialog& dialog, int number, const char* text) {
        Type(dialog, number, text);
        Control<QSpinBox>(dialog, number)->interpretText();  // as when the field is left
    }

    std::vector<std::string> m_files;  // that are chosen, the last one first
    std::string m_saved = "C:\\Sounds\\Anthem.wav";
    FileHook m_former;
};

// Goes through the colour kinds of signs, with a photo whose left half is white and whose right
// half is black.
TEST_F(ImportDialog, EveryKindOfSignGetsThePicture) {
    Bitmap photo(160, 32, 24);
    Fill(photo, {0, 0, 80, 32}, 0xFFFFFF);
    for (int color = 0; color < LX_NO_COLOR; ++color) {
        const std::string sign = Format("16x80.%s.I", kSignColorNames[static_cast<size_t>(color)]);
        SCOPED_TRACE(sign);
        CLxeditView& view = Open(sign);
        Import(WritePng(photo), [](QDialog& dialog) {
            Click(dialog, CapturePanel::kConstrain);
            // The whole width of the photo goes onto 80 columns, two photo columns to one of the
            // sign. The edge thus falls at column 40, with 10 on the bright side and 70 on the
            // dark.
            Enter(dialog, CapturePanel::kWidth, "160");
            Enter(dialog, CapturePanel::kLeft, "0");
            Enter(dialog, CapturePanel::kTop, "0");
            Click(dialog, Dialog::kAccept);
        });
        EXPECT_EQ(view.CurrentFrame(), 2);
        const QImage picture = view.Picture();
        EXPECT_NE(picture.pixel(10, 8), picture.pixel(70, 8));
        EXPECT_EQ(picture.pixel(70, 8), qRgb(0, 0, 0));
        EXPECT_TRUE(Do(kFileSave) && Do(kFileClose));
    }
}

TEST_F(ImportDialog, FilmsComeWithTheirTimesAndSound) {
    CLxeditView& view = Open("16x32.RGB16MB.I");
    // A value that the film does not produce: if it turned up among the marks, the frames would
    // have taken the document's default instead of their own times.
    view.Bench().settings.defaultHeader.holdTime = 99;
    const Answers answers;
    Import(Film(), [](QDialog& dialog) {
        // First behind last: pictures 6, 5, 4 and 3 are to come in that order.
        Enter(dialog, FilmPanel::kFrom, "6");
        Enter(dialog, FilmPanel::kTo, "3");
        Click(dialog, FilmPanel::kSaveSound);
        Click(dialog, FilmPanel::kAddTransmitFrame);
        SavePicture(dialog, "film");
        Click(dialog, Dialog::kAccept);
    });
    CLxeditDoc& document = view.Sequence();
    // The 0 belongs to the transmit frame. The four pictures last equally long in the film, yet
    // get 5, 5, 4 and 5, so the times are not rounded one by one.
    EXPECT_EQ(Marks(), (std::vector<uint32_t>{0, 5, 5, 4, 5}));
    // Frame 1 was there before and frame 2 is the transmit frame, so the film begins at 3. Its
    // pictures count from 0: number 6 has brightness 24, followed by 20, 16 and 12.
    for (int i = 0; i < 4; ++i) EXPECT_EQ(static_cast<int>(document.Bulbs(3 + i).at(0)), (6 - i) * 4) << i;

    EXPECT_EQ(view.CurrentFrame(), 6) << "the last picture";
    // The transmit frame stands ahead of the film, at the number that was next when the import
    // began, and bears the file's name without folder and ending.
    const auto* transmit = dynamic_cast<CLxTxdFrame*>(document.Frame(2));
    ASSERT_TRUE(transmit);
    EXPECT_STREQ(transmit->TxdFrame()->description, "Anthem");
    EXPECT_EQ(transmit->TxdFrame()->protocol, 1);
    std::string sound;
    EXPECT_EQ(ReadWhole("C:\\Sounds\\Anthem.wav", sound), 0u);
    EXPECT_EQ(sound.substr(0, 4), "RIFF");
}

// Leaves the dialog by its close button after two captures, once answering No and once Yes, and
// then once without any capture.
TEST_F(ImportDialog, CapturedFramesAreKeptOrNot) {
    struct Case {
        PromptAnswer answer;
        size_t frames;
    };
    Open("16x32.RGB16MB.I");
    size_t count = 0;
    for (const Case& test : {Case{PromptAnswer::No, 0}, {PromptAnswer::Yes, 2}}) {
        const Answers answers({test.answer});
        Import(Film(), [](QDialog& dialog) {
            Click(dialog, Dialog::kCapture);
            Enter(dialog, FilmPanel::kFrame, "7");
            // Follows the new number at once, so picture 7 may not have arrived yet; Capture then
            // has to read it itself rather than take the one on show.
            Click(dialog, Dialog::kCapture);
            // Number 2 is the button that leads to reject, where the question about the captured
            // frames is asked.
            Click(dialog, 2);
        });
        EXPECT_EQ(answers.Texts().size(), 1u);
        // The total carries over from round to round: 0 after No, 2 after Yes.
        EXPECT_EQ(Marks().size(), count += test.frames);
    }
    // Frame 3 is the second capture, picture 7, with brightness 7 * 4 = 28.
    EXPECT_EQ(static_cast<int>(View().Sequence().Bulbs(3).at(0)), 28);

    const Answers answers;  // nothing was captured: no question
    Import(Film(), [](QDialog& dialog) { Click(dialog, 2); });
    EXPECT_TRUE(answers.Texts().empty());
    EXPECT_EQ(Marks().size(), count);
}

TEST_F(ImportDialog, ScansComeTheSameWay) {
    CLxeditView& view = Open("16x32.RGB16MB.I");
    {
        const TestScanner scanner({}, TestScanner::Absent);
        const Answers answers;
        EXPECT_TRUE(Do(kSelectScanner) && Do(kScan));
        // One message for each of the two commands.
        EXPECT_EQ(answers.Texts(), std::vector<std::string>(2, "Twain Source Manager driver not installed."));
    }
    const TestScanner scanner;
    InNextDialog([](QDialog& dialog) { Click(dialog, 1); });
    EXPECT_TRUE(Do(kSelectScanner));
    InNextDialog([](QDialog& dialog) {
        SavePicture(dialog, "scan");
        Control<QDoubleSpinBox>(dialog, CDlgScan::kWidth)->setValue(50.8);
        // Arranged from within the scan dialog, before the click that closes it, because the
        // import dialog opens straight after.
        InNextDialog([](QDialog& opened) {
            // A new source begins with the area in the middle: the scan is 300 wide and the sign
            // 32, which leaves 134 on the left.
            EXPECT_EQ(Control<QSpinBox>(opened, CapturePanel::kLeft)->value(), (300 - 32) / 2);
            Click(opened, Dialog::kAccept);
        });
        Click(dialog, 1);
    });
    EXPECT_TRUE(Do(kScan));
    EXPECT_EQ(view.CurrentFrame(), 2);
    EXPECT_GT(LitBulbs(), 0);
}

TEST_F(ImportDialog, OneMessageWhenSomethingIsWrong) {
    Open("16x32.RGB16MB.I");
    {
        const Answers answers;
        // No dialog may open. After the warning the hook has no file left, so Open gives up and
        // returns false.
        Import("no picture", {});  // and no other file is chosen
        ASSERT_EQ(answers.Texts().size(), 1u);
        EXPECT_TRUE(answers.Texts()[0].starts_with("ERROR : Could not load C:\\Source.bin\nThe file is either"));
    }
    {
        const Answers answers;
        Import(Film(), [](QDialog& dialog) {
            // Cuts the file short while the dialog has it open, which is why both sides must share
            // writing.
            File film;
            EXPECT_EQ(film.Open("C:\\Source.bin", Access::ReadWrite, Share::ReadWrite), 0u);
            // A picture takes 32 * 16 * 3 = 1536 bytes. Two of them, with what stands before them,
            // lie within 5000 bytes, and the third is no longer whole.
            EXPECT_EQ(film.SetSize(5000), 0u);
            Click(dialog, Dialog::kAccept);
        });
        // The reason and the count come in one message, not one for each of the 58 frames that
        // failed.
        EXPECT_EQ(answers.Texts(),
                  (std::vector<std::string>{"C:\\Source.bin\ncan no longer be read.\n2 of 60 frames were added."}));
        // The two frames that could be made are kept, and OK closes the dialog.
        EXPECT_EQ(Marks(), (std::vector<uint32_t>{5, 5}));
    }
}

// Lets a share stop answering and checks that each progress window can still be left with Cancel:
// converting a film, opening a source, exporting pictures and exporting a film.
TEST_F(ImportDialog, AShareThatHangsCanBeLeft) {
    // An optional, so that the share can be taken away before the test ends.
    std::optional<QuietShare> share(std::in_place);
    if (!share->IsThere()) GTEST_SKIP() << "this machine lets nobody mount a share";
    Clip film{.width = 64, .height = 48, .pictures = std::vector(400, Clip::Raw(Gradient(64, 48)))};
    // Files are written through B: and read through S:.
    ASSERT_EQ(WriteWhole("B:\\Film.avi", film.File()), 0u);
    CLxSequenceFile large;
    ASSERT_TRUE(large.OpenCreate("B:\\Large.SQX", 480, 1000, LX_RGB16M, LX_LED));
    large.RiffHdr()->compression = LX_COMPRESS_OFF;
    for (int i = 0; i < 3; ++i) AddFrame<CLxGphFrame>(large, "grp ");
    ASSERT_TRUE(large.Update());
    large.Close();

    Open("16x32.RGB16MB.I");
    // Opened before the share hangs; the check near the end still gets a picture from it.
    const FetchSource source = OpenFetchSource("S:\\Large.SQX", nullptr);
    m_files = {"S:\\Film.avi"};
    InNextDialog([&](QDialog& dialog) {
        share->Hang();
        // The click below returns when the conversion is over, so the answer to its progress
        // window has to be ready beforehand.
        InNextProgress([](QDialog& progress) { Click(progress, kCancel.number); });
        Click(dialog, Dialog::kAccept);
        // Cancel makes ConvertFilm give no frames, so Accept returns without closing the dialog.
        EXPECT_TRUE(dialog.isVisible());
        // Nothing was captured, so closing asks no question.
        Click(dialog, kClose.number);
    });
    EXPECT_TRUE(Do(kImportImage));
    InNextProgress([](QDialog& progress) { Click(progress, kCancel.number); });
    EXPECT_FALSE(OpenFetchSource("S:\\Other.SQX", nullptr).file);
    InNextDialog([](QDialog& dialog) {
        constexpr int kFolder = 2868;
        Type(dialog, kFolder, "S:\\");
        InNextProgress([](QDialog& progress) { Click(progress, kCancel.number); });
        Click(dialog, kOk.number);
        EXPECT_TRUE(dialog.isVisible());
    });
    EXPECT_TRUE(Do(kExportStillImages));
    // The film export is sent to the hanging share as well.
    m_saved = "S:\\Out.avi";
    InNextDialog([](QDialog& rate) {
        InNextProgress([](QDialog& progress) { Click(progress, kCancel.number); });
        Click(rate, kOk.number);
    });
    EXPECT_TRUE(Do(kExportAvi));
    EXPECT_FALSE(ReadInTime("C:\\", [&] { return source.file->Picture(2); }).empty()) << "what is open goes on";
    share.reset();  // whoever still waits learns that it is gone
    Sleep(200);
}

TEST_F(ImportDialog, NoMoreThanTheDocumentHasRoomFor) {
    const auto made = CreateTempSequence(Open("16x32.RGB16MB.I").Sequence());
    // Room for three in all: one goes in singly, two of the next hundred follow, and the last
    // single one is refused.
    MadeFrames frames(*made, 3);
    // 16 * 32 * 3 bytes, the size of one picture on this sign, all zero.
    const std::vector<std::byte> bulbs(1536);
    const Answers answers;
    EXPECT_TRUE(frames.Add(bulbs, 1));
    const auto make = [&](uint32_t, LooseFrame& frame) { MadeFrames::Fill(frame, bulbs, 2); };
    EXPECT_EQ(frames.AddMany(100, make, nullptr), 2);
    EXPECT_FALSE(frames.Add(bulbs, 3));
    EXPECT_EQ(frames.Count(), 3);
    const std::string isFull = "Cannot add a frame because the frame limit has been reached.";
    // AddMany appends its count to the reason, while Add tells the reason alone.
    EXPECT_EQ(answers.Texts(), (std::vector<std::string>{isFull + "\n2 of 100 frames were added.", isFull}));
}

}  // namespace
}  // namespace designer
