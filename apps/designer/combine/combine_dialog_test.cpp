/*
 * Drives the dialog through the real window of the designer. InNextDialog is given the steps
 * beforehand, and Do opens the dialog, so the checks inside the lambda run before those after Do.
 * Each source frame carries its own hold time as a mark, which later shows where a combined frame
 * came from and where it was put.
 */
#include "apps/designer/combine/combine_dialog.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QPushButton>
#include <QSignalSpy>
#include <QSpinBox>
#include <QTest>
#include <QTimer>

#include <gmock/gmock.h>

#include "apps/designer/arrivals/arrivals_part.h"
#include "apps/designer/main_frame_testing.h"
#include "libs/datafile/frames_testing.h"
#include "libs/datafile/registry.h"
#include "platform/window/testing/find_part.h"

namespace designer {
namespace {

using namespace platform;
using testing::ElementsAre;
using enum CDlgCombineFrames::Number;

constexpr int kFileName = 1008, kFolder = 1011;  // of the dialog that chooses files

class CombineDialog : public DesignerWindow {
protected:
    // Frames with these hold times.
    CLxeditView& Make(std::initializer_list<uint32_t> marks) {
        CLxeditView& view = Open("16x80.Mono1.L");
        int number = 1;
        for (const uint32_t mark : marks) {
            // The opened sequence already has its first frame, so only those from the second on
            // are inserted.
            if (number > 1) view.Sequence().InsertFrame(FourCC("grp "), number);
            static_cast<CLxGphFrame*>(view.Sequence().Frame(number++))->GphHdr()->holdTime = mark;
        }
        return view;
    }
    static std::vector<uint32_t> Marks(const CLxeditDoc& document) {
        std::vector<uint32_t> marks;
        for (int number = 1; number <= document.FrameCount(); ++number) marks.push_back(MarkOf(document.Frame(number)));
        return marks;
    }
};

// Ten frames are asked for, but the background has only 11, 12 and 13, so the run ends after
// three. With the warning unticked, the second press adds 13 once more. These four land behind
// frame 1: 11, then 11, 12, 13, 13, then the old 12 and 13.
TEST_F(CombineDialog, MakesARunOfFramesAndKeepsThem) {
    CLxeditView& view = Make({11, 12, 13});
    // Compared again at the end, as the session must leave no temporary file behind.
    const std::vector<std::string> before = CLxRiffFile::FindTmpLxFiles();
    const Answers answers;
    InNextDialog([](QDialog& dialog) {
        Control<QCheckBox>(dialog, kRepeat)->setChecked(true);
        Control<QCheckBox>(dialog, kWarn)->setChecked(true);
        Type(dialog, kCount, "10");
        Click(dialog, CDlgCombineFrames::kForeground.movements[1]);
        SavePicture(dialog, "combine");
        Click(dialog, kCombine);
        EXPECT_EQ(Control<QLabel>(dialog, kMade)->text(), QStringLiteral("3"));
        EXPECT_FALSE(Control<QWidget>(dialog, kCombine)->isEnabled()) << "nothing is left";
        Control<QCheckBox>(dialog, kWarn)->setChecked(false);
        Click(dialog, kCombine);
        // Escape keeps the frames: reject ends with Accepted once something was made.
        QTest::keyClick(&dialog, Qt::Key_Escape);
    });
    ASSERT_TRUE(Do(kCombineFromThis));
    EXPECT_THAT(answers.Texts(), ElementsAre("The BG Last frame has been combined"));
    EXPECT_THAT(Marks(view.Sequence()), ElementsAre(11, 11, 12, 13, 13, 12, 13));
    EXPECT_EQ(CLxRiffFile::FindTmpLxFiles(), before);
}

TEST_F(CombineDialog, StaysWhenItsMenuIsLeft) {
    CLxeditView& view = Make({11});
    InNextDialog([](QDialog& dialog) {
        Click(dialog, kCombine);
        auto* close = Control<QPushButton>(dialog, kCloseMenu);
        // Set up before the click, because the open menu runs an event loop of its own and the key
        // has to arrive from within it.
        QTimer::singleShot(0, close->menu(), [close] { QTest::keyClick(close->menu(), Qt::Key_Escape); });
        QSignalSpy clicks(close, &QPushButton::clicked);
        close->animateClick();  // as its key does
        EXPECT_TRUE(clicks.count() || clicks.wait());
        EXPECT_TRUE(dialog.isVisible());
        // Passes by reject, so the one frame made is dropped and the document still holds only 11.
        dialog.done(QDialog::Rejected);
    });
    ASSERT_TRUE(Do(kCombineFromThis));
    EXPECT_THAT(Marks(view.Sequence()), ElementsAre(11));
}

TEST_F(CombineDialog, MovesLayersByKeysAndRefusesPlacesBeyondThem) {
    Make({11});
    const Answers answers;
    InNextDialog([](QDialog& dialog) {
        const CDlgCombineFrames::Layer& above = CDlgCombineFrames::kForeground;
        Click(dialog, kAdvanced);
        auto* x = Control<QSpinBox>(dialog, above.x);
        auto* preview = FindPart<BulbView>(*FindControl(dialog, above.browse)->parentWidget());
        // An arrow moves by 1 and with Ctrl by 4, so right and then Ctrl with left give 1 - 4 =
        // -3.
        QTest::keyClick(preview, Qt::Key_Right);
        QTest::keyClick(preview, Qt::Key_Left, Qt::ControlModifier);
        EXPECT_EQ(x->value(), -3);
        // One beyond the 80 columns: Combine tells it, puts 0 back and makes nothing.
        Type(dialog, above.x, "81");
        Click(dialog, kCombine);
        EXPECT_EQ(x->value(), 0);
        SavePicture(dialog, "combine_advanced");
    });
    ASSERT_TRUE(Do(kCombineFromThis));
    EXPECT_THAT(answers.Texts(), ElementsAre("Foreground X Position must be between -80 and 80."));
}

TEST_F(CombineDialog, MovesByWholeSquaresOfLamps) {
    Open("16x80.Quad16.L");
    InNextDialog([](QDialog& dialog) {
        const CDlgCombineFrames::Layer& above = CDlgCombineFrames::kForeground;
        auto* x = Control<QSpinBox>(dialog, above.x);
        auto* preview = FindPart<BulbView>(*FindControl(dialog, above.browse)->parentWidget());
        // The least step is 2 on this sign. The arrow's 1 becomes 2, the 4 with Ctrl is taken as
        // it is and gives 6, and the arrow of the box adds 2 more.
        QTest::keyClick(preview, Qt::Key_Right);
        EXPECT_EQ(x->value(), 2);
        QTest::keyClick(preview, Qt::Key_Right, Qt::ControlModifier);
        EXPECT_EQ(x->value(), 6);
        x->stepUp();
        EXPECT_EQ(x->value(), 8);
    });
    ASSERT_TRUE(Do(kCombineFromThis));
}

TEST_F(CombineDialog, MakesANewSequence) {
    const std::string folder = "C:\\Orvid\\16x80.Mono1.L.Sign\\Default.Lib";
    // Makes the folders from the outside in: the first 8 characters, then up to the last
    // backslash, then the whole path.
    for (const size_t end : {size_t{8}, folder.rfind('\\'), folder.size()}) MakeFolder(folder.substr(0, end));
    CLxRegistry::SetRegistryServers("C:\\Orvid\n");
    auto* document = static_cast<CLxeditDoc*>(m_window->OpenOrCreate(folder + "\\Intro.SQX"));
    static_cast<CLxGphFrame*>(document->Frame(1))->GphHdr()->holdTime = 11;
    InNextDialog([&](QDialog& dialog) {
        Click(dialog, kCombine);
        // The first round leaves the file dialog without a file and must lead back with the frame
        // still there; the second saves that same frame.
        for (const bool isSaved : {false, true}) {
            InNextDialog([&](QDialog& files) {
                const auto* shown = Control<QLineEdit>(files, kFolder);
                // Wait for the folder to be shown before the name is typed.
                EXPECT_TRUE(QTest::qWaitFor([&] { return shown->text() == ToQt(folder + "\\"); }));
                Type(files, kFileName, "Laid");
                Click(files, isSaved ? 1 : 2);
            });
            Control<QPushButton>(dialog, kCloseMenu)->menu()->actions().at(1)->trigger();
            EXPECT_EQ(dialog.isVisible(), !isSaved) << "without a file it leads back";
        }
    });
    ASSERT_TRUE(Do(kCombineFromThis));
    EXPECT_EQ(m_window->Documents().size(), 2u);
    const auto* made = static_cast<CLxeditDoc*>(m_window->ActiveDocument());
    EXPECT_EQ(made->Path(), folder + "\\Laid.SQX");
    EXPECT_THAT(Marks(*made), ElementsAre(11));
}

}  // namespace
}  // namespace designer
