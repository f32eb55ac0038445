/*
 * Tests the export commands through the designer's window: the dialogs are filled in by control
 * number, and the files that result are read back. A hook answers the question for a file with the
 * film's path, and Answers stands in for the person at prompts. MakeFrames gives the tests a small
 * sequence whose bytes can be counted.
 */
#include "apps/designer/export/export_part.h"

#include <QComboBox>
#include <QRadioButton>

#include "apps/designer/main_frame_testing.h"
#include "platform/files/path.h"
#include "platform/picture/picture_file.h"
#include "platform/picture/video_file.h"
#include "platform/window/prompts.h"

namespace designer {
namespace {

using namespace platform;

// The numbers by which the tests find controls in the dialogs.
constexpr int kName = 2867, kFolder = 2868, kType = 2870, kFirst = 2871, kLast = 2872, kApplyToAll = 2876;
constexpr int kBlackTransparent = 2959, kLevel = 2961;
constexpr char kImages[] = "C:\\Images";

class Exports : public DesignerWindow {
protected:
    Exports() {
        // The lambda reads film through this when it is asked. The destructor has to put the
        // former hook back, or the next question would reach a fixture that is gone.
        former = SetFileHook([this](const FileQuestion&) { return std::optional(film); });
    }
    ~Exports() override { SetFileHook(former); }

    // Frames: red, a command, black and white. Each stays for a second.
    void MakeFrames() {
        CLxeditDoc& document = Open("16x80.RGB16M.L").Sequence();
        document.InsertFrame(FourCC("cmd "), 2);
        document.InsertFrame(FourCC("grp "), 3);
        const auto fill = [&](int number, std::initializer_list<size_t> colors) {
            auto* frame = dynamic_cast<CLxGphFrame*>(document.FrameToEdit(number));
            frame->GphHdr()->entryEffect = 0;
            frame->GphHdr()->holdTime = 120;
            const size_t plane = document.Layout().planeStride;
            // A colour has eight planes, one for each bit of its brightness. Ten bytes of ones in
            // a plane light the 80 bulbs of the first row, so the eight planes together give them
            // 255.
            for (const size_t color : colors)  // the first row
                for (size_t bit = 0; bit < 8; ++bit)
                    std::fill_n(frame->BulbData() + (color * 8 + bit) * plane, 10, std::byte{255});
            document.Changed(number);
        };
        fill(1, {0});
        fill(3, {0, 1, 2});
    }

    // Gives an empty string if the file cannot be read, which makes the comparisons in the tests
    // fail.
    std::string Written(const std::string& name) {
        std::string bytes;
        ReadWhole(kImages + ("\\" + name), bytes);
        return bytes;
    }

    std::string film = "C:\\Out.avi";
    FileHook former;
};

TEST_F(Exports, PicturesAreNumberedAndOnlyBlackIsTransparent) {
    MakeFrames();
    // The one answer is for the question whether to create the folder, which does not exist yet.
    const Answers answers({PromptAnswer::Ok});
    InNextDialog([&](QDialog& dialog) {
        Type(dialog, kFolder, kImages);
        Type(dialog, kName, "");
        Type(dialog, kFirst, "1");
        Control<QComboBox>(dialog, kType)->setCurrentIndex(3);
        Click(dialog, kBlackTransparent);
        Type(dialog, kLevel, "128");
        Click(dialog, 1);
    });
    ASSERT_TRUE(Do(kExportStillImages));
    EXPECT_EQ(answers.Texts(), std::vector<std::string>{"The directory C:\\Images\ndoes not exist. Create?"});
    // Three frames give two pictures: the command frame has none, and the numbers go on without a
    // gap.
    ASSERT_EQ(Find("C:\\Images\\*").size(), 2u);

    // With 32 bits behind a head of 18 bytes, blue first.
    const std::string red = Written("IMAGE001.tga"), white = Written("IMAGE002.tga");
    const std::optional<Bitmap> picture = ReadPicture(white);
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->ColorAt(0, 0), (Color{128, 128, 128}));  // half of it on black
    // The 80 lit bulbs have 0x80 as their alpha and 0xFF as their red. The dark ones add neither
    // value, so their alpha is not the level of 128.
    EXPECT_EQ(std::ranges::count(red, '\x80'), 80) << "red is seen";
    EXPECT_EQ(std::ranges::count(red, '\xFF'), 80);
    EXPECT_EQ(std::ranges::count(white, '\x80'), 80);
}

TEST_F(Exports, FilesAreKeptAndFailuresTold) {
    MakeFrames();
    MakeFolder(kImages);
    WriteWhole("C:\\Images\\Intro001.bmp", "mine");
    WriteWhole("C:\\Images\\Intro002.bmp", "mine, too");
    // Exports once and gives back what was told as a failure, or an empty string. The dialog is
    // expected to stay open exactly when there was one.
    const auto doExport = [&](bool overwrites, int type = 0) {
        std::string failure;
        InNextDialog([&](QDialog& dialog) {
            const Answers answers;
            Type(dialog, kFolder, kImages);
            Type(dialog, kFirst, "1");
            Control<QComboBox>(dialog, kType)->setCurrentIndex(type);
            // The question about existing files is expected for type 0 alone; type 2 is refused
            // before it. One answer, applied to all, serves for both files.
            if (type == 0) {
                InNextDialog([&](QDialog& question) {
                    Click(question, kApplyToAll);
                    Click(question, overwrites ? 1 : 2);
                });
            }
            Click(dialog, 1);
            for (const std::string& text : answers.Texts()) failure += text;
            EXPECT_EQ(dialog.isVisible(), !failure.empty());
        });
        EXPECT_TRUE(Do(kExportStillImages));
        return failure;
    };
    // The person declines first, so the bytes that were there must remain. The second run replaces
    // them with real pictures.
    EXPECT_EQ(doExport(false), "");
    EXPECT_EQ(Written("Intro002.bmp"), "mine, too");
    EXPECT_EQ(doExport(true), "");
    EXPECT_TRUE(ReadPicture(Written("Intro001.bmp")) && ReadPicture(Written("Intro002.bmp")));

    EXPECT_EQ(doExport(true, 2), "Files of the type \"Lead Compressed\" cannot be written on this computer.");
    // Just the second file is locked, so the message has to name that one and not the first.
    SetReadOnly("C:\\Images\\Intro002.bmp", true);
    EXPECT_EQ(doExport(true), "C:\\Images\\Intro002.bmp\n" + ErrorText(kErrorAccessDenied));
}

TEST_F(Exports, WhatHasNoNumberIsTold) {
    CLxeditDoc& document = Open("16x80.Mono1.L").Sequence();
    while (document.FrameCount() < 1002) document.InsertFrame(FourCC("grp "), 1);
    MakeFolder(kImages);
    const Answers answers({PromptAnswer::Cancel});
    InNextDialog([&](QDialog& dialog) {
        Type(dialog, kFolder, kImages);
        // From frame 2 on, 999 pictures reach up to frame 2 + 998 = 1000, but the sequence goes on
        // to 1002. After the person cancels, the dialog is still open and the folder empty.
        Type(dialog, kFirst, "2");
        Click(dialog, 1);
        EXPECT_TRUE(dialog.isVisible());
    });
    ASSERT_TRUE(Do(kExportStillImages));
    EXPECT_EQ(answers.Texts(),
              std::vector<std::string>{"999 pictures can be written at once, here those up to frame 1000."});
    EXPECT_TRUE(Find("C:\\Images\\*").empty());
}

TEST_F(Exports, AFilmThatCannotBeWrittenLeavesWhatWasThere) {
    MakeFrames();
    const auto doExport = [&] {
        // Accepts the rate dialog as it opens; the path then comes from the hook.
        InNextDialog([](QDialog& dialog) { Click(dialog, 1); });
        EXPECT_TRUE(Do(kExportAvi));
    };
    doExport();
    std::string bytes;
    ASSERT_EQ(ReadWhole(film, bytes), 0u);
    const auto written = VideoFile::Open(std::move(bytes));
    ASSERT_TRUE(written);
    // The two graphic frames hold for 120 each, and the command between them adds nothing.
    EXPECT_EQ(written->Info().length, 240u);

    SetReadOnly(film, true);
    // Made after the first export, so that the message of the second is the one it collects.
    const Answers answers;
    doExport();
    EXPECT_EQ(answers.Texts(), std::vector{film + "\n" + ErrorText(kErrorAccessDenied)});
}

}  // namespace
}  // namespace designer
