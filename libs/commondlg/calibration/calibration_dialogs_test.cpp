/*
 * Runs the dialogs that delete and assign calibration files, and the filter behind them, on a
 * small set of files and signs. The fixture writes the signs' settings and the files anew for each
 * test. Answers supplies the replies to prompts in order and keeps their texts, so a test checks
 * both what was asked and what became of the files. Left gives the names of the calibration files
 * that remain, and the tests compare its size with the five that the fixture makes.
 */
#include <QAction>
#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QListWidget>
#include <algorithm>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "libs/commondlg/calibration/active_files_dialog.h"
#include "libs/commondlg/calibration/calibration_files.h"
#include "libs/commondlg/calibration/delete_calibration_dialog.h"
#include "libs/commondlg/signs/select_sign_dialog.h"
#include "libs/datafile/registry.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/testing/test_root.h"
#include "platform/time/clock.h"
#include "platform/window/loop.h"
#include "platform/window/testing/window_testing.h"

namespace {

using namespace platform;

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

constexpr int kDelete = 3, kMatchSign = 1401, kSign = 1402, kSelectSign = 1403, kMatchDate = 1404, kDate = 1405,
              kDateMenu = 1406, kAll = 1407;

class CalibrationFiles : public testing::Test {
protected:
    CalibrationFiles() {
        setenv("XDG_DATA_HOME", m_root.Folder().c_str(), 1);  // the trash
        MakeFolder("C:\\Data");
        EXPECT_TRUE(CLxRegistry::SetFileLocations("C:\\Orvid", "C:\\Data"));
        for (const char* sign : {"Main", "Main.East", "Main2", "N/B"})
            EXPECT_TRUE(CLxRegistry::SetSignConfig(sign, {}));
        // Five of the six are calibration files; the .TXT must not be found or deleted. Names
        // differ in case and share beginnings ("Main", "Main.East", "Main2"), so that a loose
        // comparison would pick up the wrong ones.
        for (const char* file : {"Main.28Feb27.FA.R01.CAX", "main.01Mar27.FB.R02.cax", "Main.East.01Mar27.FA.R01.CAX",
                                 "Main2.01Mar27.FA.R01.CAX", "North.27Feb27.FA.R01.CAX", "Main.28Feb27.FA.R01.TXT"})
            EXPECT_EQ(WriteWhole(Join("C:\\Data", file), "x"), 0u);
        SignCalibrationFiles files;
        // The share leads to the same folder as C:\Data. Main2 thus uses main.01Mar27.FB.R02.cax,
        // a file named after another sign, by a path that differs in both folder and case.
        EXPECT_TRUE(MapDrive("\\\\north\\data", m_root.Folder() / "drive_c/Data"));
        files.paths[1] = "\\\\north\\data\\Main.01Mar27.FB.R02.CAX";
        EXPECT_TRUE(CLxRegistry::SetSignCalibration("Main2", files));
    }
    // Runs before m_root is destroyed, so work still under way finishes while the folder exists.
    ~CalibrationFiles() override { FinishWork(); }

    static std::vector<std::string> Names(const std::vector<std::string>& paths) {
        std::vector<std::string> names;
        for (const std::string& path : paths) names.emplace_back(FileName(path));
        // Sorted, so the comparisons do not depend on the order in which files are found.
        std::ranges::sort(names);
        return names;
    }
    static std::vector<std::string> Left() { return Names(CalibrationFilter().Find()); }

    TestRoot m_root;
};

TEST_F(CalibrationFiles, CriteriaMeanOneSignAndOneDay) {
    const struct {
        CalibrationFilter filter;
        const char* pattern;
        std::vector<std::string> files;
    } cases[] = {
        {{"main", ""}, "C:\\Data\\main.*.CAX", {"Main.28Feb27.FA.R01.CAX", "main.01Mar27.FB.R02.cax"}},
        {{"Main", "01Mar27"}, "C:\\Data\\Main.01Mar27*.CAX", {"main.01Mar27.FB.R02.cax"}},
        {{"Main.East", ""}, "C:\\Data\\Main.East.*.CAX", {"Main.East.01Mar27.FA.R01.CAX"}},
        {{"", "28Feb27"}, "C:\\Data\\*.28Feb27*.CAX", {"Main.28Feb27.FA.R01.CAX"}},
        {{"N/B", ""}, "C:\\Data\\N_B.*.CAX", {}},
    };
    for (const auto& [filter, pattern, files] : cases) {
        EXPECT_EQ(filter.Pattern(), pattern);
        EXPECT_EQ(Names(filter.Find()), files) << pattern;
    }
    EXPECT_EQ(Left().size(), 5u);
    // The settings hold the path over the share, so this passes only if both paths are recognized
    // as one file.
    EXPECT_EQ(UsedCalibrationFiles().SignOf("C:\\Data\\main.01Mar27.FB.R02.cax"), "Main2");
    EXPECT_EQ(UsedCalibrationFiles().SignOf("C:\\Data\\Main.28Feb27.FA.R01.CAX"), "");
}

TEST_F(CalibrationFiles, AsksBeforeASignLosesItsFile) {
    CDlgDeleteFiles dialog(nullptr, "English", "", "Main");
    EXPECT_EQ(FromQt(Control<QLabel>(dialog, kSign)->text()), "Local\\Main");
    SavePicture(dialog, "delete_calibration");
    {
        // Two files match Main. Yes agrees to the criteria, No spares the one that Main2 uses, and
        // the last Yes answers the prompt about the trash. One file goes, and 5 - 1 = 4 are left.
        Answers answers({PromptAnswer::Yes, PromptAnswer::No, PromptAnswer::Yes});
        Click(dialog, kDelete);
        EXPECT_THAT(answers.Texts(), ElementsAre(HasSubstr("criteria \"C:\\Data\\Main.*.CAX\"?"),
                                                 HasSubstr("configured for the\nsign Main2!"), HasSubstr("trash")));
    }
    EXPECT_EQ(Left().size(), 4u);
    EXPECT_THAT(Left(), testing::Contains("main.01Mar27.FB.R02.cax"));

    // With everything chosen the criteria no longer count, so their controls must be disabled.
    Click(dialog, kAll);
    for (const int control : {kMatchSign, kSign, kSelectSign, kMatchDate, kDate, kDateMenu})
        EXPECT_FALSE(Control<QWidget>(dialog, control)->isEnabled());
    Answers answers({PromptAnswer::Yes, PromptAnswer::Yes, PromptAnswer::Yes});
    Click(dialog, kDelete);
    EXPECT_THAT(answers.Texts()[0], HasSubstr("all calibration files in C:\\Data."));
    EXPECT_THAT(Left(), IsEmpty());
    EXPECT_TRUE(Exists("C:\\Data\\Main.28Feb27.FA.R01.TXT"));
}

TEST_F(CalibrationFiles, RefusesCriteriaThatMeanNothing) {
    CDlgDeleteFiles dialog(nullptr);
    Answers answers;
    Click(dialog, kMatchSign);
    Click(dialog, kDelete);
    // The second click turns the sign's criterion off again, so that the next refusal comes from
    // the date alone.
    Click(dialog, kMatchSign);
    Click(dialog, kMatchDate);
    Control<QComboBox>(dialog, kDate)->setEditText(ToQt("..\\28"));
    Click(dialog, kDelete);
    EXPECT_THAT(answers.Texts(), ElementsAre("Must select a sign!", HasSubstr("cannot contain")));
    EXPECT_EQ(Left().size(), 5u);
}

TEST_F(CalibrationFiles, FacesGetTheirFiles) {
    constexpr int kSetFile = 3, kRemoveFile = 4, kFaces = 1423;
    // Reads the stored settings rather than the dialog, and just the first three faces, which are
    // the ones changed here.
    const auto paths = [] {
        SignCalibrationFiles files;
        CLxRegistry::GetSignCalibration("Main2", files);
        return std::vector<std::string>(files.paths.begin(), files.paths.begin() + 3);
    };
    CDlgActiveFiles dialog(nullptr, "Main2");
    auto* faces = Control<QListWidget>(dialog, kFaces);
    SavePicture(dialog, "active_files");
    EXPECT_EQ(FromQt(faces->item(1)->text()), "Face B:     Main.01Mar27.FB.R02.CAX");
    // No face is selected yet, so there is nothing to set the file for.
    EXPECT_FALSE(Control<QWidget>(dialog, kSetFile)->isEnabled());
    faces->item(0)->setSelected(true);
    faces->item(2)->setSelected(true);
    Click(dialog, kSetFile);
    faces->clearSelection();
    faces->item(1)->setSelected(true);
    Click(dialog, kRemoveFile);
    // After No the dialog object still holds its changes, so the second reject asks again, and Yes
    // then saves them.
    Answers answers({PromptAnswer::No, PromptAnswer::Yes});
    dialog.reject();
    EXPECT_EQ(paths()[1], "\\\\north\\data\\Main.01Mar27.FB.R02.CAX") << "nothing was saved";
    dialog.reject();
    // Faces A and C were selected together and got the one file of Main2; face B was emptied.
    EXPECT_THAT(paths(), ElementsAre("C:\\Data\\Main2.01Mar27.FA.R01.CAX", "", "C:\\Data\\Main2.01Mar27.FA.R01.CAX"));
}

TEST_F(CalibrationFiles, AnotherSignDoesNotHideThatNothingWasSaved) {
    constexpr int kRemoveFile = 4, kSelectOther = 1422, kFaces = 1423;
    CDlgActiveFiles dialog(nullptr, "Main2");
    Control<QListWidget>(dialog, kFaces)->item(1)->setSelected(true);
    Click(dialog, kRemoveFile);
    // The sign's key is deleted behind the dialog's back, so that saving the removed file must
    // fail.
    ASSERT_TRUE(CLxRegistry::DeleteRegistryKey(Hive::Machine, CLxRegistry::BuildRegistryKey("Signs"), "Main2"));
    // Set up before the click, because the click does not return until the selection dialog has
    // closed.
    InNextDialog([](QDialog& signs) {
        dynamic_cast<CLxCmnDlgSelectSign&>(signs).m_strService = "Local";
        dynamic_cast<CLxCmnDlgSelectSign&>(signs).m_strSign = "Main";
        signs.done(QDialog::Accepted);
    });
    Answers answers;
    Click(dialog, kSelectOther);
    EXPECT_THAT(answers.Texts(), ElementsAre("The settings of the sign Main2 cannot be written."));
    // The label still names Main2: the other sign was not loaded over changes that could not be
    // saved.
    EXPECT_EQ(FromQt(Control<QLabel>(dialog, 1421)->text()), "Local\\Main2");
}

TEST_F(CalibrationFiles, OffersTheLastDays) {
    std::tm day{};
    day.tm_mday = 1;
    day.tm_mon = 2;
    // Years count from 1900 and months from 0, so this is 1 March 2028.
    day.tm_year = 128;  // a leap year
    // Must exist before the dialog, which fills its list of days when it is made.
    const DrivenClock clock(FileTimeOf(day));
    CDlgDeleteFiles dialog(nullptr);
    auto* dates = Control<QComboBox>(dialog, kDate);
    EXPECT_EQ(dates->count(), 10);
    // Two days before the clock's day, with 29 February in between; a list that skipped the leap
    // day would show another date here.
    EXPECT_EQ(FromQt(dates->itemText(1)), "28Feb28");
    dates->setEditText(ToQt("x"));
    // The menu's action is found by its text, with the ampersand of its shortcut. It has to
    // replace the "x" typed before with the clock's day.
    for (QAction* action : dialog.findChildren<QAction*>())
        if (FromQt(action->text()) == "&Today") action->trigger();
    EXPECT_EQ(FromQt(dates->currentText()), "01Mar28");
}

}  // namespace
