/*
 * Drives the calibration dialogs as a person would, by setting controls and clicking buttons by
 * number, and then checks files, lists and prompts. The fixture gives every test a folder and a
 * fresh document of the largest size. File lists fill in the background, so tests wait for their
 * rows before relying on them. Prompts are answered by an Answers object, which also keeps their
 * texts, and dialogs that block are handled by a function set up with InNextDialog beforehand.
 */
#include <QAbstractButton>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QTest>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "apps/calibration/commands.h"
#include "apps/calibration/data_dialog.h"
#include "apps/calibration/import_dialog.h"
#include "apps/calibration/load_dialog.h"
#include "apps/calibration/named_settings.h"
#include "apps/calibration/output_list.h"
#include "apps/calibration/settings_sheets.h"
#include "libs/datafile/registry.h"
#include "platform/files/path.h"
#include "platform/testing/quiet_share.h"
#include "platform/testing/test_root.h"
#include "platform/window/key_box.h"
#include "platform/window/loop.h"
#include "platform/window/property_sheet.h"
#include "platform/window/spin_box.h"
#include "platform/window/testing/window_testing.h"

namespace calibration {
namespace {

using namespace platform;

using testing::HasSubstr;

constexpr uint32_t kRows = 256, kColumns = 512;  // of the largest sign

// Creating the document already leaves a file in the folder, so an import in these tests makes the
// second one. The folder has to exist before that.
class CalibrationDialogs : public testing::Test {
protected:
    CalibrationDialogs() {
        MakeFolder("C:\\Data");
        CLxRegistry::SetFileLocations("C:\\Orvid", "C:\\Data");
        EXPECT_TRUE(m_document.New(m_face, kRows, kColumns));
    }
    // Runs before the members go, so that no background work outlives the folders and the document
    // it may use.
    ~CalibrationDialogs() override { FinishWork(); }

    // Declared first and so destroyed last, after the document whose file lies in it.
    TestRoot m_root;
    const FaceOfSign m_face{"Main", 1, "C:\\Data"};
    CLxCalDocument m_document;
};

// Imports green, then green again, then blue into the same file, and at last red in a second
// dialog, to show which values add up and which begin anew.
TEST_F(CalibrationDialogs, MeasuredLampsGoOnTopOfWhatIsEdited) {
    std::string measured;
    for (uint32_t row = 0; row < kRows; ++row) {
        // Even places read 98 and odd ones 102, around a mean of 100. The checks below expect 5
        // for the first and -5 for the second.
        for (uint32_t column = 0; column < kColumns; ++column) measured += column % 2 ? "102 " : "98 ";
        measured += "\r\n";
    }
    EXPECT_EQ(WriteWhole("C:\\Data\\Green.txt", measured), 0u);
    // The sign starts with 7 in red everywhere, which must survive the import of another color.
    m_document.SetAreaValue({0, 0, 512, 256}, {.red = 7});
    Answers answers;
    CDlgImportData dialog(nullptr, m_document, m_face, kRows, kColumns, [](LogType, bool, const std::string&) {});
    dialog.show();
    // The folder is read aside; a click before the file is listed would find no source.
    ASSERT_TRUE(QTest::qWaitFor([&] { return Control<QListWidget>(dialog, 1005)->count() == 1; }));
    SavePicture(dialog, "import");
    Control<QComboBox>(dialog, 1010)->setCurrentIndex(kImportGreen);
    Click(dialog, 3);
    EXPECT_THAT(answers.Texts()[0], HasSubstr("Adjust Green calibration values"));
    // R01 belongs to the fixture's document, so the import gets R02.
    const auto made = Find("C:\\Data\\Main.*.R02.CAX");
    ASSERT_EQ(made.size(), 1u);
    EXPECT_TRUE(made[0].isReadOnly);
    CLxCalDocument stored;
    ASSERT_TRUE(stored.Open("C:\\Data\\" + made[0].name, kRows, kColumns));
    // PixelCorrection lists blue, green, red: green came from the import and the 7 in red from the
    // edited document.
    EXPECT_EQ(stored.GetData()[0], (PixelCorrection{0, 5, 7}));
    EXPECT_EQ(stored.GetData()[1], (PixelCorrection{0, -5, 7}));

    // Once more, in the place of the first one.
    Click(dialog, 3);
    // Still the fixture's file and one import: the second click replaced R02 instead of adding
    // R03.
    EXPECT_EQ(Find("C:\\Data\\Main.*.CAX").size(), 2u);
    Control<QComboBox>(dialog, 1010)->setCurrentIndex(kImportBlue);
    Click(dialog, 3);
    ASSERT_TRUE(stored.Open("C:\\Data\\" + made[0].name, kRows, kColumns));
    // Blue was added to the file that already held green. Green stays at 5, as only the imported
    // color begins anew.
    EXPECT_EQ(stored.GetData()[0], (PixelCorrection{5, 5, 7})) << "colors add up";
    // An imported file is read-only, so that has to be lifted before it can be spoiled.
    EXPECT_EQ(SetReadOnly("C:\\Data\\" + made[0].name, false), 0u);
    EXPECT_EQ(WriteWhole("C:\\Data\\" + made[0].name, "cut off"), 0u);
    // The other colors can't be taken from a spoiled file, so the import is refused and its own
    // new file removed. That leaves R03 free for the next dialog.
    Click(dialog, 3);
    EXPECT_THAT(answers.Texts().back(), HasSubstr(made[0].name + "\ncannot be read"));

    // Red on top of it, in a dialog of its own.
    CDlgImportData next(nullptr, stored, m_face, kRows, kColumns, [](LogType, bool, const std::string&) {});
    next.show();
    ASSERT_TRUE(QTest::qWaitFor([&] { return Control<QListWidget>(next, 1005)->count() == 1; }));
    Control<QComboBox>(next, 1010)->setCurrentIndex(kImportRed);
    Click(next, 3);
    CLxCalDocument all;
    ASSERT_TRUE(all.Open("C:\\Data\\" + Find("C:\\Data\\Main.*.R03.CAX").at(0).name, kRows, kColumns));
    EXPECT_EQ(all.GetData()[0], (PixelCorrection{5, 5, 12}));
}

TEST_F(CalibrationDialogs, AnUnknownColorOfTheImportIsRed) {
    CLxCalImportSettings settings;
    // One past kImportWhite, the last color there is.
    settings.color = 4;
    EXPECT_TRUE(Save(settings));
    EXPECT_EQ(WriteWhole("C:\\Data\\Red.txt", "1"), 0u);
    // No ends the import at its last question, whose text names the color; a second prompt would
    // fail the check.
    Answers answers({PromptAnswer::No});
    CDlgImportData dialog(nullptr, m_document, m_face, 1, 1, [](LogType, bool, const std::string&) {});
    dialog.show();
    ASSERT_TRUE(QTest::qWaitFor([&] { return Control<QListWidget>(dialog, 1005)->count() == 1; }));
    Click(dialog, 3);
    EXPECT_THAT(answers.Texts(), testing::ElementsAre(HasSubstr("Adjust Red calibration values")));
}

TEST_F(CalibrationDialogs, FilesOfTheFaceAreOfferedFromEveryFolder) {
    MakeFolder("C:\\Old");
    // With Main.East known as a sign, its file isn't taken for one of Main, though the name begins
    // the same way.
    CLxRegistry::SetSignConfig("Main.East", {});
    // Of these, only the first fits: the second is for another face and the third for another
    // sign.
    for (const char* path : {"C:\\Old\\Main.25Dec26.FA.R01.CAX", "C:\\Old\\Main.25Dec26.FB.R01.CAX",
                             "C:\\Old\\Main.East.25Dec26.FA.R01.CAX"})
        EXPECT_EQ(WriteWhole(path, "corrections"), 0u);
    EXPECT_EQ(WriteWhole("C:\\Old\\Main.26Dec26.FA.R01.CAX", ""), 0u);  // its saving was cut short
    CDlgLoadCalFile dialog(nullptr, m_face, "");
    dialog.show();
    auto* files = Control<QListWidget>(dialog, 1005);
    ASSERT_TRUE(QTest::qWaitFor([&] { return files->count() == 1; }));
    SavePicture(dialog, "load");
    EXPECT_EQ(FromQt(files->item(0)->text()), FileName(m_document.GetPath()));
    // Two changes in a row: whatever the search of the first folder gives must not show up under
    // the second.
    Control<QLineEdit>(dialog, 1003)->setText(ToQt("C:\\Nowhere"));
    Control<QLineEdit>(dialog, 1003)->setText(ToQt("C:\\Old"));
    Answers answers;
    // Clicked before the new list has arrived. The old files are gone at once, so there is nothing
    // to load.
    Click(dialog, 1);
    EXPECT_THAT(answers.Texts(), testing::ElementsAre("Please select a calibration file to load"));
    ASSERT_TRUE(QTest::qWaitFor([&] { return files->count() == 1; }));
    Click(dialog, 1);
    EXPECT_EQ(Join(dialog.GetFolder(), dialog.GetFile()), "C:\\Old\\Main.25Dec26.FA.R01.CAX");
}

TEST_F(CalibrationDialogs, LampsAreFoundByRowAndColumn) {
    // Left comes before top, counted from zero: the area begins at column 9 and row 17 in the
    // dialog's counting.
    m_document.SetAreaValue({8, 16, 16, 24}, {.blue = -3});
    CDlgCalData dialog(nullptr, m_document, {.moduleHeight = 10, .moduleWidth = 8});
    dialog.show();
    SavePicture(dialog, "data");
    auto* list = Control<ListView>(dialog, 1002);
    const auto lamp = [&] {
        std::string text;
        for (int column = 0; column < 5; ++column) text += list->GetCellText(list->SelectedRow(), column) + " ";
        return text;
    };
    EXPECT_EQ(list->RowCount(), int(kRows * kColumns));
    Control<SpinBox>(dialog, 1003)->setValue(24);
    Control<SpinBox>(dialog, 1004)->setValue(13);
    EXPECT_EQ(lamp(), "24 13 0 0 -3 ");
    // Module mode pulls row 24 to 21, with modules 10 high, and column 13 to 9, with modules 8
    // wide.
    Control<QAbstractButton>(dialog, 1006)->click();
    EXPECT_EQ(lamp(), "21 9 0 0 -3 ");
    // Column 8 is the last of the first module, so it goes back to 1, left of the changed area.
    Control<SpinBox>(dialog, 1004)->setValue(8);
    EXPECT_EQ(lamp(), "21 1 0 0 0 ");
    // 241 begins a module, the first step reaches 251, and the second is cut to 256 and falls back
    // to 251.
    Control<SpinBox>(dialog, 1003)->setValue(241);
    for (int i = 0; i < 2; ++i) Control<SpinBox>(dialog, 1003)->stepUp();
    EXPECT_EQ(lamp(), "251 1 0 0 0 ") << "the last modules end with the sign";
}

TEST_F(CalibrationDialogs, SettingsAreKeptUnderNames) {
    HotKeys keys("LxCalEx", kCommands);
    SupplyKeys(keys);
    CLxCalDisplaySettings display;
    // Set up before Customize, which returns only after its dialog has closed.
    InNextDialog([](QDialog& dialog) {
        auto& sheet = dynamic_cast<PropertySheet&>(dialog);
        Control<QAbstractButton>(dialog, 1064)->click();  // no outline
        EXPECT_FALSE(Control<QWidget>(dialog, 1065)->isEnabled());
        sheet.SetActive(1);
        SavePicture(dialog, "keyboard");
        auto* commands = Control<QListWidget>(dialog, 1081);
        commands->setCurrentItem(commands->findItems(ToQt("Area Mark"), Qt::MatchExactly).at(0));
        // Q belongs to the red increment among the presets. The label tells so before the key is
        // taken over.
        Control<KeyBox>(dialog, 1084)->SetKey('Q');
        EXPECT_EQ(FromQt(Control<QLabel>(dialog, 1086)->text()), "Assigned To: Adjust Red Increment");
        Click(dialog, 1085);
        Click(dialog, 1);
    });
    EXPECT_TRUE(Customize(display, keys, nullptr));
    EXPECT_FALSE(display.showsOutline);
    EXPECT_EQ(keys.FindCommand('Q'), kMark);

    Answers answers;
    InNextDialog([](QDialog& dialog) {
        // The reserved name is refused and the dialog stays open, so the second name can be
        // entered in the same one.
        Control<QComboBox>(dialog, 1001)->setEditText(ToQt("default"));
        Click(dialog, 1);
        Control<QComboBox>(dialog, 1001)->setEditText(ToQt("North side"));
        Click(dialog, 1);
    });
    EXPECT_EQ(SaveNamedSettings(nullptr), "North side");
    EXPECT_THAT(answers.Texts()[0], HasSubstr("reserved name"));
    // Loading changes what is stored, so the keys and the display settings have to be read again
    // afterwards.
    const auto load = [&](const std::string& name) {
        InNextDialog([](QDialog& dialog) { Click(dialog, 1); });
        EXPECT_EQ(LoadNamedSettings(nullptr, name), name);
        keys.Load();
        Load(display);
    };
    load(kDefaultSettings);
    EXPECT_EQ(keys.FindCommand('Q'), kRedUp);
    load("North side");
    EXPECT_EQ(keys.FindCommand('Q'), kMark);
    EXPECT_FALSE(display.showsOutline);
}

TEST_F(CalibrationDialogs, DefaultSettingsOnAShareThatHangsAreNotTakenForMissing) {
    QuietShare share;
    if (!share.IsThere()) GTEST_SKIP() << "this machine lets nobody mount a share";
    // The share must still answer while it becomes the data folder; it hangs only after that.
    ASSERT_TRUE(CLxRegistry::SetFileLocations("C:\\Orvid", "S:\\"));
    share.Hang();
    const Answers answers;
    InNextDialog([](QDialog& dialog) { Click(dialog, 1); });
    EXPECT_EQ(LoadNamedSettings(nullptr, kDefaultSettings), "");
    EXPECT_THAT(answers.Texts(), testing::ElementsAre(HasSubstr("The folder does not answer.")));
}

TEST_F(CalibrationDialogs, TheOutputTellsOnceWhenItsFileCannotBeWritten) {
    EXPECT_TRUE(Save(CLxCalOutputSettings{.logPath = "C:\\Away\\Log.txt", .logsToFile = true}));
    CLxOutputList output(1);
    output.AddMessage(LogType::File, true, "Saved");
    // The failure comes first as a row of its own, and the message itself isn't lost.
    ASSERT_EQ(output.RowCount(), 2);
    EXPECT_FALSE(output.Rows()[0].isWell);
    EXPECT_THAT(output.Rows()[0].text, HasSubstr("C:\\Away\\Log.txt  cannot be written: "));
    EXPECT_EQ(output.Rows()[1].text, "Saved");
}

}  // namespace
}  // namespace calibration
