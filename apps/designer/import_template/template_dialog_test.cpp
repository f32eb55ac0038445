/*
 * Drives the template dialog as a person would, then checks the frames it adds to the sequence and
 * the .TIX files it leaves in the data folder; one test calls MakeTemplateFrame directly. The
 * steps for a dialog are handed to InNextDialog before the command or click that opens it. Prompts
 * take their replies from Answers in the order given, and the file hook stands in for the question
 * for a file. Controls go by number: 2971 is the grid, 2972 the list of names, 2976 imports, 1
 * accepts and 2 cancels.
 */
#include "apps/designer/import_template/template_dialog.h"

#include <gmock/gmock.h>

#include "apps/designer/arrivals/arrivals_part.h"
#include "apps/designer/import_template/template_frame.h"
#include "apps/designer/main_frame_testing.h"
#include "libs/bulbdraw/bulb_pattern.h"
#include "platform/picture/picture_file.h"
#include "platform/picture/raster.h"

namespace designer {
namespace {

using namespace platform;
using testing::ElementsAre;
using testing::HasSubstr;

// Red is the last of the three numbers: a picture filled with {0, 0, 255} is read back as "r"
// below.
constexpr Color kRed{0, 0, 255}, kGreen{0, 255, 0};

// Replaces a picture that is already there, by which a test changes Red.bmp between two imports.
void SavePicture(const std::string& path, int width, int height, Color color) {
    Bitmap picture(width, height, 24);
    Fill(picture, {0, 0, width, height}, picture.PixelFor(color));
    WriteWhole(path, WriteBmp(picture));
}

class Templates : public DesignerWindow {
protected:
    Templates() {
        MakeFolder("C:\\ORVID");
        SavePicture("C:\\Red.bmp", 40, 20, kRed);
        SavePicture("C:\\Green.bmp", 40, 20, kGreen);
    }

    // One letter for each color that is lit, so a dark bulb gives "". Rows and columns count from
    // 0.
    static std::string ColorOf(const void* bulbs, const SLxBulbLayout& sign, uint32_t row, uint32_t column) {
        const SLxBulbValue value = ColorAt({sign, bulbs}, row, column);
        return std::string(value.red ? "r" : "") + (value.green ? "g" : "") + (value.blue ? "b" : "");
    }
};

TEST_F(Templates, PlaceTheirPictures) {
    // Odd widths are filled to the last column.
    const SignSize sign{20, 90, LX_RGB16M};
    // The first covers rows 5 to 14 and would reach column 109, but the sign ends at 89. The
    // second has 8 rows, and its offset leaves 30 of 40 pixels, so it ends at column 29 although
    // its width is 60. The third has numbers at the limits of their type: once they are bounded,
    // its offset leaves nothing of the picture, so it must change no bulb and overflow nowhere.
    std::vector<CLxTemplateEntry> entries{{.path = "C:\\Red.bmp", .row = 5, .column = 10, .height = 10, .width = 100},
                                          {.path = "C:\\Green.bmp",
                                           .row = 0,
                                           .column = 0,
                                           .height = 8,
                                           .width = 60,
                                           .columnOffset = 10,
                                           .isUnscaled = true},
                                          {.path = "C:\\Red.bmp",
                                           .row = INT32_MAX,
                                           .column = INT32_MIN,
                                           .height = INT32_MAX,
                                           .width = INT32_MAX,
                                           .rowOffset = INT32_MAX}};
    std::string problem;
    const auto goesOn = [](int) { return true; };
    const std::vector<std::byte> bulbs = MakeTemplateFrame(entries, sign, goesOn, problem);
    ASSERT_EQ(bulbs.size(), sign.FrameBytes());
    const SLxBulbLayout layout(sign);
    const auto at = [&](uint32_t row, uint32_t column) { return ColorOf(bulbs.data(), layout, row, column); };
    EXPECT_EQ(at(4, 50), "");
    EXPECT_EQ(at(5, 89), "r");
    EXPECT_EQ(at(14, 10), "r");
    EXPECT_EQ(at(15, 10), "");
    EXPECT_EQ(at(7, 29), "g") << "over the other one";
    EXPECT_EQ(at(7, 30), "r") << "no more is left of the picture";
    // It was 0, and is filled in from the picture when the frame is made.
    EXPECT_EQ(entries[0].sourceWidth, 40);

    // Where a new one has no place yet.
    problem.clear();
    // Height and width are still 0, so nothing can be seen and there are no bulbs, though the
    // picture itself can be read.
    std::vector<CLxTemplateEntry> added{{.path = "C:\\Red.bmp"}};
    EXPECT_TRUE(MakeTemplateFrame(added, sign, goesOn, problem).empty());
    EXPECT_THAT(problem, HasSubstr("height or width"));

    // One picture that cannot be read is enough to give no frame, even with good ones before and
    // after it.
    entries[1].path = "C:\\Gone.bmp";
    EXPECT_TRUE(MakeTemplateFrame(entries, sign, goesOn, problem).empty());
    EXPECT_THAT(problem, HasSubstr("Gone.bmp"));
}

// Two of three imports succeed. The one made last, in green, must come directly before the red
// one, and the failed one must add nothing.
TEST_F(Templates, BecomeFramesTheNewestFirst) {
    WriteWhole("C:\\ORVID\\Cup.TIX", WriteTemplate({{.path = "C:\\Red.bmp", .height = 32, .width = 128}}));
    WriteWhole("C:\\ORVID\\Bad.TIX", WriteTemplate({{.path = "C:\\Gone.bmp", .height = 32, .width = 128}}));
    CLxeditView& view = Open("32x128.RGB16M.L");
    Answers answers;
    InNextDialog([&](QDialog& dialog) {
        auto* names = Control<QComboBox>(dialog, 2972);
        // Qt emits activated() only for a choice by the person, not for setCurrentText(), so the
        // test has to emit it.
        const auto choose = [&](const char* name) {
            names->setCurrentText(ToQt(name));
            Q_EMIT names->activated(names->currentIndex());
        };
        // The names have to be in the list before one can be chosen.
        FinishWork();
        RunWindows(10);
        choose("Cup.TIX");
        Click(dialog, 2976);
        // The same template gives another frame now, as its picture is read anew for each import,
        // while the frame already made stays red.
        SavePicture("C:\\Red.bmp", 40, 20, kGreen);
        Click(dialog, 2976);
        choose("Bad.TIX");
        Click(dialog, 2976);
        EXPECT_THAT(answers.Texts(), ElementsAre(HasSubstr("Gone.bmp")));
        // The name is still in the list, so choosing it makes the dialog read a file that is gone.
        Delete("C:\\ORVID\\Cup.TIX");
        choose("Cup.TIX");
        EXPECT_EQ(FromQt(names->currentText()), "Bad.TIX") << "what could not be read has not taken its place";
        Click(dialog, 1);
    });
    ASSERT_TRUE(Do(kImportTemplate));
    const CLxeditDoc& document = view.Sequence();
    // The two imported frames are 2 and 3: green, the newer, then red. Bulb 31, 127 is the last
    // one of a sign of 32 by 128.
    ASSERT_EQ(document.FrameCount(), 3);
    EXPECT_EQ(view.CurrentFrame(), 3);
    EXPECT_EQ(ColorOf(document.Played(2), document.Layout(), 0, 0), "g");
    EXPECT_EQ(ColorOf(document.Played(3), document.Layout(), 31, 127), "r");
}

// Another program changes the file after the dialog has read it. Saving must then ask again, and a
// No must keep both the foreign file and the dialog.
TEST_F(Templates, ReplaceNoWorkOfOthersUnasked) {
    const std::string cup = "C:\\ORVID\\Cup.TIX", others = WriteTemplate({{.path = "C:\\Blue.bmp"}});
    WriteWhole(cup, WriteTemplate({{.path = "C:\\Red.bmp"}}));
    Open("32x128.RGB16M.L");
    SetFileHook([](const FileQuestion&) { return "C:\\Red.bmp"; });
    // Yes, save the changes; No, do not replace what somebody else wrote; then, at the second
    // attempt, No, do not save at all.
    Answers answers({PromptAnswer::Yes, PromptAnswer::No, PromptAnswer::No, PromptAnswer::No});
    InNextDialog([&](QDialog& dialog) {
        FinishWork();
        RunWindows(10);
        auto* names = Control<QComboBox>(dialog, 2972);
        names->setCurrentText(ToQt("Cup.TIX"));
        Q_EMIT names->activated(names->currentIndex());
        auto& grid = *Control<CTemplateGridCtrl>(dialog, 2971);
        // Row 1 is the first empty one below the single picture of Cup.TIX, and column 1 holds the
        // path. Return there asks for a file, which the hook answers.
        grid.SelectCell(1, 1);
        QTest::keyClick(&grid, Qt::Key_Return);
        WriteWhole(cup, others);
        Click(dialog, 1);
        EXPECT_TRUE(dialog.isVisible());
        Click(dialog, 1);
    });
    Do(kImportTemplate);
    SetFileHook(nullptr);
    EXPECT_THAT(answers.Texts(), ElementsAre(HasSubstr("modified"), HasSubstr("somebody else"), HasSubstr("modified")));
    std::string bytes;
    ReadWhole(cup, bytes);
    EXPECT_EQ(bytes, others);
}

// Leaving with changes asks whether to save them, and both a Cancel there and a Cancel at the name
// must keep the dialog open. The second half leaves while a number is still being typed, which
// must be saved as well.
TEST_F(Templates, AreSavedBeforeTheyAreLeft) {
    Open("32x128.RGB16M.L");
    SetFileHook([](const FileQuestion&) { return "C:\\Red.bmp"; });
    Answers answers({PromptAnswer::Cancel, PromptAnswer::Yes, PromptAnswer::Yes});
    InNextDialog([&](QDialog& dialog) {
        auto& grid = *Control<CTemplateGridCtrl>(dialog, 2971);
        const auto choosePicture = [&](int row) {
            grid.SelectCell(row, 1);
            QTest::keyClick(&grid, Qt::Key_Return);
        };
        choosePicture(0);
        // Column 9 is the width of the source, known as soon as the picture is chosen.
        EXPECT_EQ(grid.GetCellText(0, 9), "40");
        Click(dialog, 2);
        EXPECT_TRUE(dialog.isVisible()) << "the question was left without an answer";
        // Answers the dialog for the name, which opens during the next click because the template
        // has none yet.
        InNextDialog([](QDialog& name) { Click(name, 2); });
        Click(dialog, 1);
        EXPECT_TRUE(dialog.isVisible()) << "nobody has given it a name";
        choosePicture(1);
        InNextDialog([](QDialog& name) {
            name.findChild<QLineEdit*>()->setText(ToQt("Cup"));
            Click(name, 1);
        });
        Click(dialog, 1);
        EXPECT_FALSE(dialog.isVisible());
    });
    ASSERT_TRUE(Do(kImportTemplate));
    SetFileHook(nullptr);
    std::string bytes;
    ReadWhole("C:\\ORVID\\Cup.TIX", bytes);
    // The name was typed as "Cup", so the extension has been added.
    EXPECT_EQ(ReadTemplate(bytes).size(), 2u);

    InNextDialog([&](QDialog& dialog) {
        auto* names = Control<QComboBox>(dialog, 2972);
        ASSERT_TRUE(QTest::qWaitFor([&] { return names->count() > 0; }));
        names->setCurrentText(ToQt("Cup.TIX"));
        Q_EMIT names->activated(names->currentIndex());
        auto& grid = *Control<CTemplateGridCtrl>(dialog, 2971);
        // Keys are sent to the widget with the focus, and there is one only while the window is
        // active.
        dialog.activateWindow();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
        const auto type = [&](const char* row) {
            // Column 2 is the row on the frame, here of the second picture. Return opens its
            // editor, which then takes the keys.
            grid.SelectCell(1, 2);
            QTest::keyClick(&grid, Qt::Key_Return);
            QTest::keyClicks(QApplication::focusWidget(), ToQt(row));
        };
        type("5");
        // The editor is still open at this click, so importing has to take over its number first.
        Click(dialog, 2976);
        EXPECT_EQ(grid.GetCellText(1, 2), "5") << "as it was imported";
        type("7");
        Answers yes({PromptAnswer::Yes});
        dialog.close();
    });
    ASSERT_TRUE(Do(kImportTemplate));
    ReadWhole("C:\\ORVID\\Cup.TIX", bytes);
    EXPECT_EQ(ReadTemplate(bytes)[1].row, 7) << "it was still being typed";
}

}  // namespace
}  // namespace designer
