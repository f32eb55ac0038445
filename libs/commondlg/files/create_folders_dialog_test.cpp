/*
 * Tests the rounding of sign sizes and the dialog that makes sign folders, working its controls by
 * number as a person would. Where exec() runs the dialog, the steps are handed to InNextDialog
 * beforehand, because exec() returns only when the dialog has closed. The other tests set the
 * controls directly and read back the labels, the enabled states and the texts that Answers has
 * gathered.
 */
#include "libs/commondlg/files/create_folders_dialog.h"

#include <QComboBox>
#include <QLabel>
#include <QListWidget>
#include <QTest>

#include <gmock/gmock.h>

#include "libs/commondlg/files/servers_testing.h"
#include "platform/window/spin_box.h"
#include "platform/window/testing/window_testing.h"

namespace {

using namespace platform;
using testing::ElementsAre;
using testing::StartsWith;

TEST(SignSizes, AreRoundedAndChecked) {
    // Rows go in steps of 8 and columns in steps of 16, and a tie goes up: 100 lies midway between
    // 96 and 104, so it gives 104 rows, but only 96 columns, as 112 is further off. The ends are
    // 2048 rows and 16384 columns, and 7 rows stay 7.
    const struct {
        int typed, rows, columns;
    } kCases[] = {{3, 0, 0},      {7, 7, 0},       {9, 8, 16},         {12, 16, 16},
                  {100, 104, 96}, {104, 104, 112}, {3000, 2048, 3008}, {2147483647, 2048, 16384}};
    for (const auto& [typed, rows, columns] : kCases) {
        EXPECT_EQ(NearestRows(typed), rows) << typed;
        EXPECT_EQ(NearestColumns(typed), columns) << typed;
    }
    // A value that is a multiple already moves a whole step on (8 gives 16), while 20 going down
    // stops at 16, not at 12.
    EXPECT_THAT((std::vector{NextMultiple(7, 8), NextMultiple(8, 8), NextMultiple(16, -8), NextMultiple(20, -8)}),
                ElementsAre(8, 16, 8, 16));
    // 2048 x 4096 is exactly 8388608, which is still allowed; 16 more columns go over it.
    EXPECT_THAT(SizeFaults(2048, 4096, 16), ElementsAre());
    EXPECT_THAT(SizeFaults(2048, 4112, 16), ElementsAre("Rows x Cols cannot be > 8388608"));
}

class CreateFolders : public ServersTest {
protected:
    static bool IsFolder(const std::string& path) {
        FileInfo info;
        return GetInfo(path, info) == 0 && info.isFolder;
    }
};

TEST_F(CreateFolders, MakesThemOnTheServersThatAreTicked) {
    Answers answers;
    CLxCmnDlgCreateSignFolders dialog;
    InNextDialog([](QDialog& open) {
        Type(open, 1015, "16");
        Type(open, 1017, "96");
        Control<QComboBox>(open, 1014)->setCurrentIndex(LX_MONO4);
        // The pixel list begins with the value 1, so an index is the enum value less one.
        Control<QComboBox>(open, 1021)->setCurrentIndex(LX_LED - 1);
        // No server is ticked yet, so this OK brings only the message, and the dialog stays open
        // for the second one.
        Click(open, 1);
        auto* servers = Control<QListWidget>(open, 1022);
        ASSERT_EQ(servers->count(), 2);
        servers->item(1)->setCheckState(Qt::Checked);
        SavePicture(open, "create_folders");
        Click(open, 1);
        EXPECT_TRUE(QTest::qWaitFor([&] { return !open.isVisible(); }));
    });
    EXPECT_EQ(dialog.exec(), QDialog::Accepted);
    EXPECT_THAT(answers.Texts(), ElementsAre("No servers selected."));
    EXPECT_TRUE(IsFolder("C:\\North\\16x96.Mono4.L.Sign\\Default.Lib"));
    // A folder for palettes of the same colour and pixels is made along with the one for the size.
    EXPECT_TRUE(IsFolder("C:\\North\\Palette.Mono4.L.Sign\\Default.Lib"));
    EXPECT_FALSE(IsFolder("C:\\Orvid\\16x96.Mono4.L.Sign"));
    EXPECT_THAT(MakeSignFolder("C:\\North", {16, 96, LX_MONO4, LX_LED}),
                StartsWith(" Error Creating Folder: C:\\North\\16x96.Mono4.L.Sign\n "))
        << "it exists";
}

TEST_F(CreateFolders, KeepsColoursAndPixelsThatGoTogether) {
    Answers answers;
    CLxCmnDlgCreateSignFolders dialog;
    dialog.show();
    auto* pixels = dialog.Control<QComboBox>(1021);
    pixels->setCurrentIndex(LX_LED - 1);
    // Quad16 does not go with LED, so the pixels fall back to incandescent. This happens silently:
    // the one message found below comes from choosing LED by hand afterwards.
    dialog.Control<QComboBox>(1014)->setCurrentIndex(LX_QUAD16);
    EXPECT_EQ(pixels->currentIndex(), LX_INCANDESCENT - 1);
    pixels->setCurrentIndex(LX_LED - 1);
    EXPECT_THAT(answers.Texts(), ElementsAre("LED pixel technology is not valid for Quad16 color technology."));
    EXPECT_EQ(pixels->currentIndex(), LX_INCANDESCENT - 1);
    EXPECT_EQ(dialog.Control<QLabel>(1048)->text(), QStringLiteral("8x16.Quad16.I.Sign"));
    Click(dialog, 1267);
    EXPECT_EQ(dialog.Control<QLabel>(1048)->text(), QStringLiteral("Palette.Quad16.I.Sign"));
    EXPECT_FALSE(dialog.Control<QWidget>(1015)->isEnabled());
}

TEST_F(CreateFolders, MayBeFixedToOneSign) {
    CLxCmnDlgCreateSignFolders dialog;
    dialog.Initialize(16, 96, LX_MONO1, LX_LED, true);
    for (int number : {1014, 1015, 1017, 1021}) EXPECT_FALSE(dialog.Control<QWidget>(number)->isEnabled()) << number;
    // A sign of an unknown colour cannot be fixed, or the person would be stuck with it.
    dialog.Initialize(16, 96, static_cast<tag_LX_SIGN_COLOR>(20), LX_LED, true);
    EXPECT_TRUE(dialog.Control<QWidget>(1014)->isEnabled()) << "there is no such colour";
}

TEST_F(CreateFolders, RoundsWhatWasTypedWhenThePersonGoesOn) {
    CLxCmnDlgCreateSignFolders dialog;
    InNextDialog([](QDialog& open) {
        // Rounding waits until the field loses the focus, which needs an active window.
        ASSERT_TRUE(QTest::qWaitForWindowActive(&open));
        auto* rows = Control<SpinBox>(open, 1015);
        rows->setFocus();
        Type(open, 1015, "12");
        QTest::keyClick(rows, Qt::Key_Tab);
        EXPECT_TRUE(QTest::qWaitFor([&] { return rows->value() == 16; }));
        // From the rounded 16, one step up is 24.
        QTest::keyClick(rows, Qt::Key_Up);
        EXPECT_EQ(rows->value(), 24);
    });
    dialog.exec();
}

}  // namespace
