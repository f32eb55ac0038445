/*
 * Tests the search for files, first through FileSearch and Narrow and then through the dialogs
 * built on them. The fixture adds a second server, North, to the folders that ServersTest
 * provides. Results of a search are compared without regard to order where several files are
 * expected, since the places are searched at the same time. The dialog tests steer controls by
 * their numbers and register a handler for a dialog before the step that opens it.
 */
#include "libs/commondlg/files/find_files.h"

#include <QComboBox>
#include <QLineEdit>
#include <QTest>

#include <gmock/gmock.h>

#include "libs/commondlg/files/file_selection_dialog.h"
#include "libs/commondlg/files/find_dialog.h"
#include "libs/commondlg/files/search_root_dialog.h"
#include "libs/commondlg/files/servers_testing.h"
#include "libs/datafile/datafile.h"
#include "platform/time/clock.h"
#include "platform/window/testing/window_testing.h"

namespace {

using namespace platform;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

const FilePlace kServer{"C:\\Orvid"}, kNorth{"C:\\North"};

// Relative paths start at C:\Orvid, so "..\\North" lands in C:\North, the folder of kNorth.
class FindFiles : public ServersTest {
protected:
    FindFiles() {
        Write("..\\North\\48x80.Mono1.I.Sign\\Default.Lib\\Intro.SQX", 3000);
        Write("..\\North\\8x80.Mono1.I.Sign\\Default.Lib\\Intro small.SQX", 3000);
    }

    static std::vector<std::string> Names(const FoundFiles& found) {
        std::vector<std::string> names;
        for (const FoundFile& file : found.files) names.push_back(file.name);
        return names;
    }
    static FoundFiles Search(const std::vector<FilePlace>& places, const FindCriteria& criteria) {
        Progress progress;
        const FileSearch search;
        search.Run(places, criteria, progress);
        return search.Found();
    }
    // Writes a real sequence in place of the file at the path, since keywords can be read only
    // from one that opens. A failed ASSERT leaves just this helper; the test that called it runs
    // on.
    static void SetKeywords(const std::string& path, std::string_view keywords) {
        Delete(path);
        CLxSequenceFile file;
        ASSERT_TRUE(file.OpenCreate(path, 16, 80, LX_MONO1, LX_LED));
        file.SetKeywordsString(keywords);
        ASSERT_TRUE(file.Update());
    }
};

TEST_F(FindFiles, ByNameTypeSizeAndSign) {
    const FilePlace sign{"C:\\Orvid", "16x80.Mono1.I"}, games{"C:\\Orvid", "16x80.Mono1.I", "Games"};
    // Criteria left empty mean sequences of any size and date. A pattern sets the extension aside,
    // which is why "*e*.s?x" also finds Week, an SDX file. "Intro" is expected twice because both
    // servers have one. The last case is a server that does not exist: it gives no files, and the
    // search still ends.
    const struct {
        std::vector<FilePlace> places;
        FindCriteria criteria;
        std::vector<std::string> found;
    } cases[] = {
        {{kServer}, {}, {"Exit 52 closed", "Goal", "Intro", "Welcome"}},
        {{kServer, kNorth}, {.pattern = "intro*"}, {"Intro", "Intro", "Intro small"}},
        {{kServer}, {.pattern = "*e*.s?x"}, {"Exit 52 closed", "Week", "Welcome"}},
        {{sign}, {.extension = "SDX"}, {"Week"}},
        {{games}, {}, {"Goal"}},
        {{kServer}, {.extension = "SCX"}, {"Morning"}},
        {{kServer}, {.extension = "SPX", .signType = "Palette.Mono1.I"}, {"Grays"}},
        {{kServer}, {.size = FindCriteria::AtLeast, .kilobytes = 5}, {"Goal"}},
        {{kServer}, {.size = FindCriteria::AtMost, .kilobytes = 4}, {"Exit 52 closed", "Intro", "Welcome"}},
        {{kNorth}, {.signType = "8x80.Mono1.I"}, {"Intro small"}},
        {{{"C:\\Gone"}}, {}, {}},
    };
    for (const auto& c : cases) {
        EXPECT_THAT(Names(Search(c.places, c.criteria)), testing::UnorderedElementsAreArray(c.found))
            << c.criteria.pattern << " " << c.criteria.extension;
    }
}

// The progress is cancelled before Run, so the first Report ends each search with nothing handed
// over. Run has to return nevertheless, as the works still count their places.
TEST_F(FindFiles, UntilThePersonCancels) {
    Progress progress;
    progress.Cancel();
    const FileSearch search;
    search.Run({kServer, kNorth}, {}, progress);
    EXPECT_THAT(Names(search.Found()), IsEmpty());
}

// Goes through Narrow, which applies the same date check as a search but takes rows made up here,
// so no files with old dates are needed on the disk.
TEST_F(FindFiles, ByDate) {
    std::tm now = LocalTimeNow();
    // Months count back, while days are added, so the past needs a negative number. The time is
    // the last second of the day.
    auto file = [&](int months, int days) {
        std::tm time = now;
        time.tm_mon -= months;
        time.tm_mday += days;
        // With -1 mktime finds out by itself whether daylight saving time applies on that date.
        time.tm_hour = 23, time.tm_min = 59, time.tm_sec = 59, time.tm_isdst = -1;
        const time_t normal = std::mktime(&time);
        localtime_r(&normal, &time);
        FoundFile found;
        // The extension has to be SQX, the default of the criteria, or the row would fail before
        // its date is looked at.
        found.path = "C:\\Orvid\\A.SQX";
        found.writeTime = FileTimeOf(time);
        return found;
    };
    auto fits = [](const FoundFile& found, const FindCriteria& criteria) {
        return Narrow({found}, {}, criteria).files.size() == 1;
    };
    std::tm yesterday = now;
    --yesterday.tm_mday;
    // Brings a day 0 into the month before. DayNumber needs that: 0 March would count as 62, but
    // 28 February as 59.
    const time_t normal = std::mktime(&yesterday);
    localtime_r(&normal, &yesterday);
    // Both ends are the same day and belong to the range, so just the files of yesterday fit.
    const FindCriteria between{.date = FindCriteria::Between, .firstDay = yesterday, .lastDay = yesterday};
    EXPECT_FALSE(fits(file(0, -2), between));
    EXPECT_TRUE(fits(file(0, -1), between));
    EXPECT_FALSE(fits(file(0, 0), between));

    const FindCriteria month{.date = FindCriteria::LastMonths, .count = 1};
    EXPECT_TRUE(fits(file(0, 0), month));
    // Holds at the end of a month too. On 30 April, two months back is 30 February, which becomes
    // 2 March in a common year: one month and a begun one still make 2, more than the count.
    EXPECT_FALSE(fits(file(2, 0), month));
    const FindCriteria days{.date = FindCriteria::LastDays, .count = 2};
    EXPECT_TRUE(fits(file(0, -2), days));
    // The last second of the day four days ago is more than three days past, so the division gives
    // 3 and the count of 2 is exceeded. Two days ago gives 1.
    EXPECT_FALSE(fits(file(0, -4), days));
}

TEST_F(FindFiles, ByKeywords) {
    const std::string library = "C:\\Orvid\\16x80.Mono1.I.Sign\\Default.Lib\\";
    SetKeywords(library + "Intro.SQX", "Home; opening; ");
    SetKeywords(library + "Welcome.SQX", "home; ");
    // Contains "home" only as part of a longer word, which must not count.
    SetKeywords(library + "Exit 52 closed.SQX", "homeless");
    auto find = [](const char* keywords, bool all) {
        return Search({kServer}, {.keywords = keywords, .needsAllKeywords = all});
    };
    // Neither the case nor the order of the words matters, and a blank separates them as well as a
    // comma does.
    EXPECT_THAT(Names(find("OPENING home", true)), ElementsAre("Intro"));
    EXPECT_THAT(Names(find("opening, home", false)), UnorderedElementsAre("Intro", "Welcome"));
    // Separators alone are no keywords and find nothing, even where all are needed.
    EXPECT_THAT(Names(find(" ;", true)), IsEmpty());
    // Goal is the one sequence not rewritten above. It cannot be opened as one, so it is reported
    // instead of being dropped silently.
    EXPECT_THAT(find("home", true).unreadable, ElementsAre("C:\\Orvid\\16x80.Mono1.I.Sign\\Games.Lib\\Goal.SQX"));
}

// The files exist only as paths: without keywords in the criteria Narrow opens none of them.
TEST_F(FindFiles, AmongThoseThatWereFound) {
    std::vector<FoundFile> files;
    for (const char* path :
         {"C:\\Orvid\\16x80.Mono1.I.Sign\\A.Lib\\XABYCD.SQX", "C:\\Orvid\\16x80.Mono1.I.Sign\\B.Lib\\ABXXXCD.SQX",
          "C:\\North\\8x80.Mono1.I.Sign\\A.Lib\\CDAB.SQX"}) {
        files.emplace_back().path = path;
    }
    auto count = [&](const FilePlace& place, const char* pattern) {
        return Narrow(files, place, {.pattern = pattern}).files.size();
    };
    EXPECT_EQ(count({}, ""), 3u);
    EXPECT_EQ(count({}, "AB*CD"), 2u);
    // "?" merely separates pieces here, so the three characters between AB and CD in "ABXXXCD" do
    // no harm. "CDAB" fails because its pieces come in the wrong order.
    EXPECT_EQ(count({}, "AB?CD"), 2u);
    EXPECT_EQ(count(kServer, ""), 2u);
    // The library is given by its name without the ".Lib" of its folder.
    EXPECT_EQ(count({"C:\\Orvid", "16x80.Mono1.I", "A"}, ""), 1u);
}

// Follows a file from the search to the result of the selection dialog. The handlers are nested
// because each dialog opens while the one before is still waiting; nothing runs until
// DoFileSelection opens the first.
TEST_F(FindFiles, TheDialogLeadsToTheFile) {
    Answers answers;
    CLxCmnDlgFileSel dialog;
    dialog.SetPath("C:\\Orvid");
    InNextDialog([](QDialog& open) {
        InNextDialog([](QDialog& find) {
            EXPECT_EQ(FromQt(Control<QLineEdit>(find, 1204)->text()), "C:\\Orvid\\");
            InNextDialog([](QDialog& tree) {
                SeesRows(*Control<QTreeWidget>(tree, 1001), {"File Servers", "  C:\\Orvid", "  C:\\North"});
                // The top row stands for all servers, which widens the search from C:\Orvid to
                // North.
                Control<QTreeWidget>(tree, 1001)->setCurrentItem(Control<QTreeWidget>(tree, 1001)->topLevelItem(0));
                SavePicture(tree, "search_root");
                Click(tree, 1);
            });
            Click(find, 1205);
            EXPECT_EQ(FromQt(Control<QLineEdit>(find, 1204)->text()), "File Servers\\");
            Type(find, 1202, "*o*");
            QTest::keyClick(Control<QWidget>(find, 1202), Qt::Key_Return);
            auto* files = Control<List<FoundFile>>(find, 1004);
            // Five from Orvid, among them the script Morning from the server's own folder, and the
            // two that the fixture wrote to North.
            EXPECT_EQ(files->RowCount(), 7);
            SavePicture(find, "find_name");
            Click(find, 1084);
            Type(find, 1202, "goal");
            Click(find, 1072);
            ASSERT_EQ(files->RowCount(), 1);
            find.findChild<QTabWidget*>()->setCurrentIndex(1);
            SavePicture(find, "find_sign");
            find.findChild<QTabWidget*>()->setCurrentIndex(2);
            SavePicture(find, "find_size");
            files->SelectRow(0);
            files->setFocus();
            find.activateWindow();
            // The key press relies on the list having the focus, which it gets only in an active
            // window.
            ASSERT_TRUE(QTest::qWaitForWindowActive(&find));
            QTest::keyClick(files, Qt::Key_Return);
        });
        Click(open, 3);
    });
    EXPECT_EQ(dialog.DoFileSelection(), "C:\\Orvid\\16x80.Mono1.I.Sign\\Games.Lib\\Goal.SQX");
    EXPECT_THAT(answers.Texts(), IsEmpty());
}

// The kind of file is set from outside, and the check box limits the search to one kind of sign;
// one palette is left.
TEST_F(FindFiles, TheDialogLooksForPalettesOfAKindOfSign) {
    CLxCmnDlgFind dialog;
    dialog.SetFileType("SPX");
    dialog.show();
    Control<QAbstractButton>(dialog, 1210)->setChecked(true);
    Click(dialog, 1072);
    EXPECT_EQ(Control<List<FoundFile>>(dialog, 1004)->RowCount(), 1);
}

// The two boxes are set to a pair that does not go together. The search has to answer with a
// message, which Answers records instead of showing it to a person.
TEST_F(FindFiles, TheDialogRefusesAKindOfSignThatThereIsNot) {
    Answers answers;
    CLxCmnDlgFind dialog;
    dialog.show();
    Control<QAbstractButton>(dialog, 1210)->setChecked(true);
    Control<QComboBox>(dialog, 1213)->setCurrentIndex(LX_QUAD16);
    Control<QComboBox>(dialog, 1214)->setCurrentIndex(LX_LED - 1);
    Click(dialog, 1072);
    EXPECT_THAT(answers.Texts(), ElementsAre("Color and pixel technology are invalid."));
}

// Leaves a changed keyword in the open property sheet and closes the search dialog over it. The
// one question has to be answered with Yes, and the file must then hold the new keyword.
TEST_F(FindFiles, ClosingTheDialogAsksAboutChangedProperties) {
    const std::string library = "C:\\Orvid\\16x80.Mono1.I.Sign\\Games.Lib";
    // Goal must be a real sequence here, or it would have no keywords to edit.
    SetKeywords(library + "\\Goal.SQX", "home");
    Answers answers({PromptAnswer::Yes});
    CLxCmnDlgFind dialog;
    dialog.SetSearchPath(library);
    dialog.show();
    Click(dialog, 1072);
    auto* files = Control<List<FoundFile>>(dialog, 1004);
    ASSERT_EQ(files->RowCount(), 1);
    files->SelectRow(0);
    const auto actions = dialog.findChildren<QAction*>();
    QAction* properties = *std::ranges::find(actions, ToQt("P&roperties"), &QAction::text);
    // The action is not enabled at once after the row is selected; waiting lets the pending events
    // run.
    ASSERT_TRUE(QTest::qWaitFor([&] { return properties->isEnabled(); }));
    properties->trigger();
    // Found as a child of the search dialog, so the cast holds only while the sheet is the first
    // dialog among its children.
    auto* sheet = static_cast<CLxCmnDlgFileProp*>(dialog.findChild<QDialog*>());
    ASSERT_TRUE(QTest::qWaitFor([&] { return sheet->isVisible(); }));
    sheet->SetActive(2);
    Type(*sheet, 1259, "away");

    Click(dialog, 2);
    EXPECT_EQ(answers.Texts().size(), 1u);
    // Has to come before the file is opened, so that work still under way cannot be missed by the
    // check below.
    FinishWork();
    CLxSequenceFile file;
    ASSERT_TRUE(file.Open(library + "\\Goal.SQX", LxOpenRead));
    // Keywords are stored with a separator after each, the last one included.
    EXPECT_EQ(file.GetPtrToKeywords(), "away; ");
}

}  // namespace
