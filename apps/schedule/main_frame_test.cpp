/*
 * Drives the whole schedule editor as a user would, with keys, clicks and typed fields, and checks
 * the cells, the messages and the saved files. The fixture makes a folder and a window; its
 * helpers reach the list by control number and run commands on it. Because a modal dialog holds up
 * the command that opens it, a test hands over what to do in the dialog first and runs the command
 * afterwards. Answers does the same for message boxes and records their texts. The longest test
 * also plays the saved schedule on a sign and compares it, minute by minute, with what
 * verification foretold.
 */
#include "apps/schedule/main_frame.h"

#include <QCalendarWidget>
#include <QClipboard>
#include <QGuiApplication>
#include <QHeaderView>
#include <QLabel>
#include <QRadioButton>
#include <QScreen>
#include <QTest>
#include <algorithm>
#include <map>
#include <set>

#include <gmock/gmock.h>

#include "apps/schedule/schedule_view.h"
#include "apps/schedule/verification_view.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/window/program.h"
#include "platform/window/standard_commands.h"
#include "platform/window/testing/printed_texts.h"
#include "platform/window/testing/window_testing.h"
#include "services/sign/playing/frame_gen.h"
#include "services/sign/sign_testing.h"

namespace schedule {
namespace {

using namespace platform;
using testing::ElementsAre;

constexpr char kPath[] = "C:\\Main.Lib\\Week.SDX";

class ScheduleEditor : public testing::Test {
protected:
    // The locale comes first, since it decides how hours are shown and entered. Setting it for
    // each test also undoes the American one that a test below chooses.
    ScheduleEditor() {
        QLocale::setDefault(QLocale::C);  // with hours to 24
        MakeFolder("C:\\Main.Lib");
        m_window.emplace();
        m_window->resize(1000, 600);
        m_window->show();
    }

    CLxSchedView& Open(const char* path = kPath) {
        EXPECT_TRUE(m_window->OpenOrCreate(path));
        return *Control<CLxSchedView>(*m_window, CLxSchedView::kNumber);
    }
    // Looked up anew at each call, so it stays right after m_window has been replaced by another
    // window.
    CLxSchedView& List() { return *Control<CLxSchedView>(*m_window, CLxSchedView::kNumber); }
    // The list gets the focus first, because a dialog or another view may have it. The result
    // tells whether the command could run, not whether it succeeded: a save that ends in an error
    // message still gives true.
    bool Do(int command) {
        List().setFocus();
        return m_window->GetCommands().Run(command);
    }
    std::string MenuText(int command) {
        // Texts such as "&Copy Time" depend on the selected cell, so they are brought up to date
        // before they are read.
        m_window->GetCommands().Update();
        return FromQt(m_window->GetCommands().Action(command)->text());
    }
    void Press(Qt::Key key, Qt::KeyboardModifiers with = Qt::NoModifier) { QTest::keyClick(&List(), key, with); }
    void DoubleClick(int row, int column) {
        // A cell outside the visible part has no place that a click could hit, so it is scrolled
        // into view before its rectangle is taken.
        List().scrollTo(List().Model().index(row, column));
        const QPoint place = List().visualRect(List().Model().index(row, column)).center();
        QTest::mouseClick(List().viewport(), Qt::LeftButton, {}, place);
        QTest::mouseDClick(List().viewport(), Qt::LeftButton, {}, place);
    }
    std::string Cell(int row, int column) { return List().GetCellText(row, column); }
    std::string Column(int column) {
        std::string texts;
        // A space follows each cell, the last one included. An empty cell therefore shows as two
        // spaces in a row, or as a leading one.
        for (int row = 0; row < List().RowCount(); ++row) texts += Cell(row, column) + " ";
        return texts;
    }

    // Fields by their numbers, and what is typed into them.
    static auto Enter(std::vector<std::pair<int, const char*>> texts, int button = 1027) {
        // The list is copied into the function, as the dialog opens only later. The texts
        // themselves are plain pointers and must live until then. Fields are filled in the order
        // given, which matters where one value changes what another field accepts.
        return [=](QDialog& dialog) {
            for (const auto& [number, text] : texts) Type(dialog, number, text);
            Click(dialog, button);
        };
    }
    void Add(const char* kind, const char* file, const char* startHour, const char* stopHour) {
        std::vector<std::pair<int, const char*>> texts = {{1109, kind}, {1050, startHour}};
        // Empty arguments leave the dialog's own value alone instead of clearing the field.
        if (*file) texts.push_back({1101, file});
        if (*stopHour) texts.push_back({1046, stopHour});
        InNextDialog(Enter(texts));
        EXPECT_TRUE(Do(kAddItem));
    }

    // Declared before the window, so it is destroyed after it.
    signservice::SignComputer m_computer{{.isDriven = true}};
    std::optional<CMainFrame> m_window;
};

constexpr int kFile = kScheduleEvent, kStart = kScheduleStartTime, kStop = kScheduleStopTime;

// --- From the first event to the lamps of a sign

class ScheduledSign {
public:
    explicit ScheduledSign(signservice::SignComputer& computer) {
        computer.SetSign("Main");
        const signservice::SignConfig config = computer.ConfigOf("Main");
        // Each sequence has one frame, held for 20 seconds, with its own number in every byte. One
        // lamp byte is thus enough to know the file: 3 means 3.SQX. The fourth file is not in the
        // schedule and should not turn up.
        for (int number = 1; number <= 4; ++number)
            SaveSequence(Format("C:\\Main.Lib\\%d.SQX", number), config, 1, [&](int, CLxGphFrame& frame) {
                std::fill_n(frame.BulbData(), config.FrameBytes(), std::byte(number));
                frame.GphHdr()->holdTime = 20 * kFrameTicksPerSecond;
            });
        m_sign = &computer.StartSign("Main");
        computer.Resume();
        // Level 0 goes with scheduled dimming, so IsDim can take a level of 0 as the sign that a
        // DIM event is in force.
        EXPECT_TRUE(m_sign->SetDimming(LX_DIM_SCHEDULED, 0));
        EXPECT_TRUE(m_sign->RunSchedule(kPath));
    }

    bool IsDim() const { return m_sign->Dimming()->level == 0; }
    std::string Shown() const {
        // Stays 0 if there is no picture to read, and is 0 for a dark one as well. Both give an
        // empty name.
        int number = 0;
        m_sign->FrameGen().Pictures().ReadAt(
            Ticks(), [&](const signservice::ShownPicture& picture) { number = static_cast<int>(picture.bulbs[0]); });
        return number ? Format("%d.SQX", number) : "";
    }

private:
    signservice::CSign* m_sign;
};

TEST_F(ScheduleEditor, MakesWhatASignPlaysAsForetold) {
    Open();
    Add("SQX", "1.SQX", "6", "20");
    Add("SQX", NativePath("C:\\Main.Lib\\2.SQX")->c_str(), "8", "17");  // as file managers show it
    Add("DIM", "", "17", "23");
    Add("BRIGHT", "", "0", "16");
    InNextDialog(Enter({{1109, "ROT"}, {1101, "3.SQX"}, {1050, "9"}, {1046, "15"}, {1002, "2"}}));
    // Insert puts the new event above the selected row, so the rotation comes first although it
    // was entered last.
    List().SelectCell(0, 0);
    Press(Qt::Key_Insert);
    EXPECT_EQ(Column(kScheduleEventType), "ROT SQX SQX DIM BRIGHT ");

    // Turns the DIM event in row 3 into a BLANK one. Its file cell must be empty afterwards, hence
    // the joined text is just "BLANK".
    InNextDialog(Enter({{1109, "BLANK"}, {1050, "12"}, {1046, "13"}}));
    List().SelectCell(3, 0);
    Press(Qt::Key_Return);  // what was to dim the sign
    EXPECT_EQ(Cell(3, kScheduleEventType) + Cell(3, kFile), "BLANK");
    // A stop hour covers its last minute, so 13 was entered as 13:59. The three keys bring it to
    // 12:29 and must leave the start alone.
    List().SelectCell(3, kStop);
    for (Qt::Key key : {Qt::Key_Slash, Qt::Key_Minus, Qt::Key_Minus}) Press(key);
    EXPECT_EQ(Cell(3, kStart) + " " + Cell(3, kStop), "12:00 12:29");
    const int today = LocalTimeNow().tm_wday;
    // The double click takes one event off the day after tomorrow. The remainder wraps the week:
    // on a Saturday, 6 + 2 gives 8, and 8 % 7 is Monday's 1.
    DoubleClick(1, kScheduleSunday + (today + 2) % 7);
    EXPECT_EQ(Column(kScheduleSunday + (today + 2) % 7), "x  x x x ");
    // Takes the place of the DIM event that was made into a BLANK one.
    Add("DIM", "", "17", "23");
    // In six days another schedule takes over.
    InNextDialog(Enter({{1109, "SDX"}, {1101, "Night.SDX"}, {1050, "10"}}));
    EXPECT_TRUE(Do(kAddItem));
    // Row 6 is the hand-over just added, after the six events before it. Each Plus moves its first
    // date, which is today, by one day.
    List().SelectCell(6, kScheduleFirstDate);
    for (int day = 0; day < 6; ++day) Press(Qt::Key_Plus);
    SavePicture(*m_window, "schedule");
    // The sign reads the schedule from its file, so it has to be saved before ScheduledSign
    // starts.
    ASSERT_TRUE(Do(kFileSave));

    const EventList events = List().Schedule().Events();
    // Today and the six days after it, so that the hand-over on the last day is foretold too.
    const VerificationPlan plan{{Today(), std::chrono::sys_days(Today()) + std::chrono::days(6)}, false};
    Progress progress;
    const auto told = Verification::Run(events, kPath, plan, progress);
    // Maps the minute in which each foretold stretch starts to its index. If two were to start in
    // the same minute, the later one would stay.
    std::map<int64_t, size_t> moments;  // by the minute
    for (size_t i = 0; i < told.Count(); ++i) moments[FileTimeOf(told.Start(i)) / (60 * kTicksPerSecond)] = i;

    const ScheduledSign sign(m_computer);
    // Waits until five seconds past a full minute: at second 20 it sleeps 45 seconds. Each later
    // look comes a minute after the last, so the sign has had time to follow a change on the
    // minute.
    Sleep(1000 * (65 - LocalTimeNow().tm_sec));
    std::set<std::string> seen;
    int minutes = 0;
    for (; minutes < 7 * kDayMinutes; ++minutes, Sleep(60'000)) {
        const int64_t now = FileTimeOf(LocalTimeNow()) / (60 * kTicksPerSecond);
        // The first start after now; the one before it is in force. With starts at minutes 480 and
        // 1021, minute 600 finds 1021 and goes back to 480. Before the first start nothing is due.
        const auto next = moments.upper_bound(now);
        std::set<std::string> due;
        // Begins with the sign's present state, so a stretch that names neither DIM nor BRIGHT
        // demands no change.
        bool isDim = sign.IsDim(), isOver = false;
        for (const auto& line : next == moments.begin() ? decltype(told.Due(0))() : told.Due(std::prev(next)->second)) {
            isOver = isOver || line.icon == Verification::Icon::Schedule;
            if (line.icon == Verification::Icon::Dim) isDim = true;
            if (line.icon == Verification::Icon::Bright) isDim = false;
            if (line.icon == Verification::Icon::Sequence || line.icon == Verification::Icon::Rotation)
                due.insert(line.text);
        }
        // Leaves before the checks, as the test makes no Night.SDX that could be compared with the
        // sign.
        if (isOver) break;
        const std::tm local = LocalTimeNow();
        // With several sequences due, any one of them will do, since a rotation shows them in
        // turn. With none due the sign must be dark.
        ASSERT_TRUE(due.empty() ? sign.Shown().empty() : due.contains(sign.Shown()))
            << sign.Shown() << " at " << local.tm_mday << " " << local.tm_hour << ":" << local.tm_min;
        ASSERT_EQ(sign.IsDim(), isDim) << local.tm_hour << ":" << local.tm_min;
        seen.insert(sign.Shown());
    }
    // Guards against a loop that ended early and so proved little. Even when started just before
    // midnight, more than five days pass before 10:00 on the sixth day after.
    EXPECT_GT(minutes, 5 * kDayMinutes);
    // All three files and darkness must have occurred. A set is sorted, so the order here is not
    // that of playing.
    EXPECT_THAT(seen, ElementsAre("", "1.SQX", "2.SQX", "3.SQX"));
}

TEST_F(ScheduleEditor, LeavesSchedulesTheirRoomWhileEventsAreDescribed) {
    Open();
    // Lets the layout settle, so that the size taken next is the final one. The same is needed
    // before the second comparison.
    QCoreApplication::processEvents();
    const QSize room = m_window->centralWidget()->size();
    Add("SQX", "1.SQX", "6", "20");
    QCoreApplication::processEvents();
    EXPECT_FALSE(Control<QLabel>(*m_window, 1025)->text().isEmpty());
    EXPECT_EQ(m_window->centralWidget()->size(), room);
}

TEST_F(ScheduleEditor, ShowsAllColumnsAtFirst) {
    Open();
    Add("SQX", "1.SQX", "6", "20");
    ASSERT_TRUE(Do(kFileSave));
    // A new window, without the resize of the fixture, has the width that its constructor chose.
    // The schedule was saved before, so it opens again with its event.
    m_window.emplace();
    m_window->show();
    const QHeaderView& columns = *Open().header();
    // What the window needs beside the columns is taken off the screen's width. On a small screen
    // the columns need only fill what is left.
    const int shown = columns.viewport()->width(), around = m_window->width() - shown;
    EXPECT_GE(shown, std::min(columns.length(), m_window->screen()->availableGeometry().width() - around));
}

// --- Files

TEST_F(ScheduleEditor, LosesNothingWhenASaveFails) {
    Open();
    Add("SQX", "1.SQX", "6", "20");
    ASSERT_TRUE(Do(kFileSave));
    Add("SQX", "2.SQX", "8", "17");
    std::vector<ScheduleRow> rows;
    {
        File other;
        // Shares the file for reading only, so the editor cannot write it while this handle is
        // open. The inner block ends before the next save, which then succeeds.
        ASSERT_EQ(other.Open(kPath, Access::Read, Share::Read), 0u);
        Answers answers({PromptAnswer::Yes});  // save the changes
        m_window->close();
        EXPECT_THAT(answers.Texts(),
                    ElementsAre("Save changes to Week.SDX?", testing::StartsWith("Error saving file.\nC:\\")));
        EXPECT_TRUE(m_window->isVisible());
    }
    // The failed save must leave the old file whole, with its one event. The second event is still
    // in the window and reaches the file with the next save.
    EXPECT_EQ(LoadSchedule(kPath, rows), 0u);
    EXPECT_EQ(rows.size(), 1u);
    ASSERT_TRUE(Do(kFileSave));
    EXPECT_EQ(LoadSchedule(kPath, rows), 0u);
    EXPECT_EQ(rows.size(), 2u);
    {
        // Moving the folder away makes the save fail even without changes. From then on the
        // schedule must count as unsaved, so closing asks, and Cancel keeps the window.
        ASSERT_EQ(Move("C:\\Main.Lib", "C:\\Away.Lib"), 0u);
        Answers answers({PromptAnswer::Ok, PromptAnswer::Cancel});
        ASSERT_TRUE(Do(kFileSave));
        EXPECT_FALSE(m_window->close()) << "it is nowhere else now";
        EXPECT_THAT(answers.Texts(), ElementsAre(testing::_, "Save changes to Week.SDX?"));
        ASSERT_EQ(Move("C:\\Away.Lib", "C:\\Main.Lib"), 0u);
    }

    ASSERT_EQ(WriteWhole("C:\\Main.Lib\\Text.SDX", "Monday: Intro"), 0u);
    Answers answers;
    EXPECT_FALSE(m_window->OpenDocument("C:\\Main.Lib\\Text.SDX"));
    EXPECT_THAT(answers.Texts(), ElementsAre(testing::StartsWith("Error reading file.\nC:\\")));
}

TEST_F(ScheduleEditor, SavesAllThatIsOpen) {
    for (const char* path : {"C:\\Main.Lib\\Day.SDX", "C:\\Main.Lib\\Night.SDX"}) {
        EXPECT_TRUE(m_window->OpenOrCreate(path));
        InNextDialog(Enter({{1101, "1.SQX"}}));
        // Runs the command directly, so it goes to the schedule opened last.
        EXPECT_TRUE(m_window->GetCommands().Run(kAddItem));
    }
    EXPECT_TRUE(m_window->GetCommands().Run(kFileSaveAll));
    std::vector<ScheduleRow> rows;
    for (const char* path : {"C:\\Main.Lib\\Day.SDX", "C:\\Main.Lib\\Night.SDX"}) {
        EXPECT_EQ(LoadSchedule(path, rows), 0u);
        EXPECT_EQ(rows.size(), 1u);
    }
}

TEST_F(ScheduleEditor, SortsWithoutLosingTheNumbers) {
    Open();
    for (const char* hour : {"9", "10", "8"}) Add("SQX", (std::string(hour) + ".SQX").c_str(), hour, "20");
    const auto sortBy = [this](int column) { Q_EMIT List().header()->sectionClicked(column); };
    sortBy(kStart);
    // Sorted by time, not by text: as text, "10:00" would come before "8:00".
    EXPECT_EQ(Column(kFile), "8.SQX 9.SQX 10.SQX ");
    // While the rows are out of number order, adding and verifying are refused. Saving restores
    // the order of entry, so the file has 8.SQX in its last row.
    EXPECT_FALSE(Do(kAddItem) || Do(kVerifyTree));
    ASSERT_TRUE(Do(kFileSave));
    EXPECT_EQ(Column(kFile), "9.SQX 10.SQX 8.SQX ");
    std::vector<ScheduleRow> rows;
    EXPECT_EQ(LoadSchedule(kPath, rows), 0u);
    EXPECT_EQ(rows.at(2)[kFile], "8.SQX");
    EXPECT_TRUE(MenuText(kAddItem).starts_with("&Add"));
}

// --- Clipboard

TEST_F(ScheduleEditor, CopiesEventsAndCells) {
    Open();
    Add("SQX", "1.SQX", "9", "20");
    Add("SQX", "2.SQX", "10", "20");
    List().SelectCell(0, kStart);
    EXPECT_EQ(MenuText(kEditCopy), "&Copy Time");
    EXPECT_TRUE(Do(kEditCopy));
    EXPECT_EQ(QGuiApplication::clipboard()->text(), QStringLiteral("T 9:00"));
    // Row 1 starts at 10:00, so 9:00 cannot be its stop time. Pasting still counts as run, but
    // ends in a message and changes nothing.
    List().SelectCell(1, kStop);
    {
        Answers answers;
        EXPECT_TRUE(Do(kEditPaste));
        EXPECT_THAT(answers.Texts(), ElementsAre("Stop Time must be equal to or later than the Start Time."));
    }
    List().SelectCell(1, kStart);
    EXPECT_EQ(MenuText(kEditPaste), "&Paste Time");
    EXPECT_TRUE(Do(kEditPaste));
    EXPECT_EQ(Column(kStart), "9:00 9:00 ");

    List().SelectCell(1, kFile);
    EXPECT_TRUE(Do(kEditCopy));
    List().SelectCell(0, kFile);
    EXPECT_TRUE(Do(kEditPaste));
    EXPECT_EQ(Column(kFile), "2.SQX 2.SQX ");
    QGuiApplication::clipboard()->setText(QStringLiteral("E Elsewhere"));
    EXPECT_FALSE(Do(kEditPaste)) << "nobody knows which file that is";

    // Whole events are inserted at the selected row rather than put in place of cells. Two events
    // become four, numbered afresh, and the two new ones are selected.
    EXPECT_TRUE(Do(kSelectAll) && Do(kEditCopy));
    List().SelectCell(1, 0);
    EXPECT_TRUE(Do(kEditPaste));
    EXPECT_EQ(Column(kScheduleIndex), "1 2 3 4 ");
    EXPECT_EQ(List().SelectedRows(), (std::vector{1, 2}));
}

TEST_F(ScheduleEditor, PutsBackWhatWasCutOrDeleted) {
    Open();
    for (const char* file : {"1.SQX", "2.SQX", "3.SQX"}) Add("SQX", file, "9", "20");
    List().SelectCell(0, kStart);
    // Selects cells in two rows only, yet cutting must take the events whole.
    Press(Qt::Key_Down, Qt::ShiftModifier);
    EXPECT_TRUE(Do(kEditCut));
    EXPECT_EQ(Column(kFile), "3.SQX ");
    EXPECT_EQ(MenuText(kEditUndo), "&Undo Cut");
    EXPECT_TRUE(QGuiApplication::clipboard()->text().contains(QStringLiteral("2.SQX"))) << "the whole event";
    EXPECT_TRUE(Do(kEditUndo));
    EXPECT_EQ(Column(kFile), "1.SQX 2.SQX 3.SQX ");
    // Undo goes back one step, so nothing is left for a second one.
    EXPECT_FALSE(Do(kEditUndo));

    List().SelectCell(2, 0);
    {
        Answers answers({PromptAnswer::No, PromptAnswer::Yes});
        Press(Qt::Key_Delete);
        EXPECT_EQ(List().RowCount(), 3);
        Press(Qt::Key_Delete);
        EXPECT_EQ(Column(kFile), "1.SQX 2.SQX ");
        EXPECT_EQ(answers.Texts().size(), 2u);
    }
    // The last row is gone, so the selection moves up to the one that is last now.
    EXPECT_EQ(List().SelectedRow(), 1);
    EXPECT_TRUE(Do(kEditUndo));
    EXPECT_EQ(Column(kFile), "1.SQX 2.SQX 3.SQX ");
    // The paste brings 3.SQX, not the two events cut earlier: deleting an event puts it on the
    // clipboard too.
    List().SelectCell(0, kFile);
    EXPECT_TRUE(Do(kEditPaste));
    EXPECT_EQ(Column(kFile), "3.SQX 1.SQX 2.SQX 3.SQX ");

    // An empty list has no row to insert above, but pasting must work there as well.
    EXPECT_TRUE(Do(kSelectAll) && Do(kEditCut));
    EXPECT_EQ(List().RowCount(), 0);
    EXPECT_TRUE(Do(kEditPaste));
    EXPECT_EQ(Column(kFile), "3.SQX 1.SQX 2.SQX 3.SQX ");
}

TEST_F(ScheduleEditor, FindsItsFilesFromWhereverItIsSaved) {
    Open();
    Add("SQX", "1.SQX", "6", "20");
    Add("SQX", "..\\News.Lib\\2.SQX", "8", "17");
    List().SelectCell(1, 0);
    EXPECT_TRUE(Do(kEditCopy));
    MakeFolder("C:\\News.Lib");
    // Paths are kept relative to the schedule's folder. In the new folder 1.SQX needs the way back
    // to Main.Lib, while 2.SQX now lies beside the schedule.
    ASSERT_TRUE(List().Schedule().Save("C:\\News.Lib\\Copy.SDX"));
    EXPECT_EQ(Column(kFile), "..\\Main.Lib\\1.SQX 2.SQX ");
    EXPECT_TRUE(Do(kEditPaste));
    EXPECT_EQ(Column(kFile), "..\\Main.Lib\\1.SQX 2.SQX 2.SQX ") << "copied when it was elsewhere";
}

TEST_F(ScheduleEditor, TellsWhenAnotherEditorHasSaved) {
    Open();
    Add("SQX", "1.SQX", "6", "20");
    ASSERT_TRUE(Do(kFileSave));
    CMainFrame other;
    ASSERT_TRUE(other.OpenDocument(kPath));
    auto& events = Control<CLxSchedView>(other, CLxSchedView::kNumber)->Schedule();
    // Changes the file through a second window, behind the back of the first, which still holds
    // the version it saved.
    events.Events().Insert(1, {NewEvent(Today())});
    ASSERT_TRUE(other.SaveDocument(events));

    Add("SQX", "2.SQX", "6", "20");
    std::vector<ScheduleRow> rows;
    {
        // No leaves the other editor's file alone and the schedule modified. Yes writes over it,
        // and the save after that has nothing to ask.
        Answers answers({PromptAnswer::No, PromptAnswer::Yes});
        EXPECT_TRUE(Do(kFileSave));
        EXPECT_EQ(LoadSchedule(kPath, rows), 0u);
        EXPECT_EQ(rows.at(1)[kFile], " ") << "what the other one saved";
        EXPECT_TRUE(List().Schedule().IsModified());
        EXPECT_TRUE(Do(kFileSave));
        EXPECT_THAT(answers.Texts(), testing::Each(testing::HasSubstr("Week.SDX was changed by somebody else")));
    }
    EXPECT_EQ(LoadSchedule(kPath, rows), 0u);
    EXPECT_EQ(rows.at(1)[kFile], "2.SQX");
    const Answers none;
    EXPECT_TRUE(Do(kFileSave));
    EXPECT_THAT(none.Texts(), ElementsAre());
}

TEST_F(ScheduleEditor, IsChangedByChangesOnly) {
    Open();
    Add("SQX", "1.SQX", "6", "20");
    ASSERT_TRUE(Do(kFileSave));
    // Moving about, and a key without meaning where the cursor ends up, must not mark the schedule
    // as changed.
    for (Qt::Key key : {Qt::Key_Right, Qt::Key_Down, Qt::Key_End, Qt::Key_X}) Press(key);
    EXPECT_FALSE(List().Schedule().IsModified());
    List().SelectCell(0, kStart);
    Press(Qt::Key_Plus);
    EXPECT_TRUE(List().Schedule().IsModified());
}

// --- Dialogs

TEST_F(ScheduleEditor, RefusesWhatIsWrongAndKeepsWhatWasEntered) {
    Open();
    Answers answers;
    InNextDialog([](QDialog& dialog) {
        // One value is put right at a time, and each click reports only the first fault. Hour 25
        // is out of range; with 21 only the file is missing. Stop hour 20 comes before 21, and 22
        // is accepted. The date needs a year of four digits. The missing file comes up whenever
        // the rest is right, so it is checked last.
        for (const auto& [number, text] : std::vector<std::pair<int, const char*>>{
                 {1050, "25"}, {1050, "21"}, {1046, "20"}, {1046, "22"}, {1054, "7/4/26"}, {1054, "7/4/2026"}}) {
            Type(dialog, number, text);
            Click(dialog, 1027);
            EXPECT_TRUE(dialog.isVisible());
        }
        SavePicture(dialog, "event");
        Type(dialog, 1101, "Intro.SQX");
        Click(dialog, 1027);
        EXPECT_FALSE(dialog.isVisible());
    });
    EXPECT_TRUE(Do(kAddItem));
    EXPECT_THAT(answers.Texts(),
                ElementsAre("Start time hour must be between 0 and 23.", "Event must be a SQX file.",
                            "Stop Time must be equal to or later than the Start Time.", "Event must be a SQX file.",
                            "First Date must contain a valid date.\n(month/day/year)", "Event must be a SQX file."));
    EXPECT_EQ(Cell(0, kStart) + " " + Cell(0, kStop) + " " + Cell(0, kScheduleFirstDate), "21:00 22:59 7/4/2026");

    // A hand-over has no end; who thinks better of it finds the end as it was.
    InNextDialog([](QDialog& dialog) {
        Type(dialog, 1109, "SDX");
        EXPECT_FALSE(Control<QWidget>(dialog, 1046)->isEnabled() || Control<QWidget>(dialog, 1099)->isEnabled());
        EXPECT_EQ(FromQt(Control<QSpinBox>(dialog, 1046)->text()), "");
        // Going back to SQX must bring back stop hour 22, which SDX had hidden. The cell below
        // therefore still has 22:59.
        Type(dialog, 1109, "SQX");
        auto* kind = Control<QComboBox>(dialog, 1109);
        FocusAndSelect(*kind);
        QTest::keyClick(kind, Qt::Key_Return);
        EXPECT_FALSE(dialog.isVisible()) << "the first Return is enough";
    });
    EXPECT_TRUE(Do(kEditItem));
    EXPECT_EQ(Cell(0, kStop), "22:59");
}

TEST_F(ScheduleEditor, ShowsHoursAsTheUserHasThem) {
    QLocale::setDefault(QLocale(QLocale::English, QLocale::UnitedStates));
    Open();
    InNextDialog([](QDialog& dialog) {
        Type(dialog, 1101, "1.SQX");
        Type(dialog, 1050, "12");
        // Chooses the afternoon, so that 12 is noon and not midnight.
        Control<QRadioButton>(dialog, 1038)->setChecked(true);
        SavePicture(dialog, "event with half days");
        Click(dialog, 1027);
    });
    EXPECT_TRUE(Do(kAddItem));
    EXPECT_EQ(Cell(0, kStart) + " " + Cell(0, kStop), "12:00 PM 11:59 PM");
    ASSERT_TRUE(Do(kFileSave));
    std::vector<ScheduleRow> rows;
    EXPECT_EQ(LoadSchedule(kPath, rows), 0u);
    // Only the display follows the locale. The file keeps hours to 24, so 11:59 PM is written as
    // 23:59.
    EXPECT_EQ(rows.at(0)[kStart] + rows.at(0)[kStop], " 12:00 23:59");
}

TEST_F(ScheduleEditor, EditsCellsInDialogsOfTheirOwn) {
    Open();
    Add("SQX", "1.SQX", "9", "20");
    InNextDialog(Enter({{1009, "ROT"}, {1012, "3"}}));
    DoubleClick(0, kScheduleEventType);
    EXPECT_EQ(Cell(0, kScheduleEventType) + Cell(0, kScheduleRot), "ROT3");
    InNextDialog(Enter({{1113, "10"}, {1115, "11"}, {1116, "5"}}));
    // One dialog edits both times, whichever of the two cells was clicked. Only the start's hour
    // is entered, so 10:00 keeps its minutes.
    DoubleClick(0, kStop);
    EXPECT_EQ(Cell(0, kStart) + " " + Cell(0, kStop), "10:00 11:05");
    Answers answers;
    InNextDialog([](QDialog& dialog) {
        Control<QCalendarWidget>(dialog, 1268)->setSelectedDate({2020, 1, 1});
        // Set up before the click, because the refused date brings the dialog up once more while
        // the click is still being handled. 2020 lies before the event's first date; 2050 does
        // not.
        InNextDialog([](QDialog& again) {
            Control<QCalendarWidget>(again, 1268)->setSelectedDate({2050, 2, 3});
            Click(again, 1);
        });
        Click(dialog, 1);
    });
    DoubleClick(0, kScheduleLastDate);
    EXPECT_THAT(answers.Texts(), ElementsAre("First Date must be equal to or earlier than the Last Date."));
    EXPECT_EQ(Cell(0, kScheduleLastDate), "2/3/2050");
}

// --- Find and replace

TEST_F(ScheduleEditor, FindsAndReplaces) {
    Open();
    for (const char* file : {"1.SQX", "2.SQX", "1.SQX", "1.SQX"}) Add("SQX", file, "9", "20");
    // The selected cell supplies both the column and the text to look for.
    List().SelectCell(2, kFile);
    EXPECT_TRUE(Do(kFindReplace));
    // This dialog stays open beside the list, so it is fetched from the window instead of being
    // handled by InNextDialog.
    auto& dialog = *m_window->findChild<QDialog*>();
    SavePicture(dialog, "find");
    EXPECT_EQ(FromQt(Control<QComboBox>(dialog, 1084)->currentText()), "1.SQX");
    Click(dialog, 1078);
    // The first search starts at the top: row 0 is found, though row 2 was selected.
    EXPECT_EQ(List().SelectedRow(), 0);
    Type(dialog, 1085, "Intro.SQX");
    // Replaces the event found and goes on to the next match, past 2.SQX in row 1 to row 2. The
    // next button replaces the remaining two, in rows 2 and 3.
    Click(dialog, 1079);
    EXPECT_EQ(Cell(0, kFile), "Intro.SQX");
    EXPECT_EQ(List().SelectedRow(), 2);
    Answers answers({PromptAnswer::Yes, PromptAnswer::Ok});
    Click(dialog, 1080);
    EXPECT_EQ(Column(kFile), "Intro.SQX 2.SQX Intro.SQX Intro.SQX ");
    Click(dialog, 1078);
    EXPECT_EQ(answers.Texts().back(), "Could not find \"1.SQX\" \nin column [Event]!");
    // An empty text must match nothing, and must do so again on the second try.
    Type(dialog, 1084, "");
    for (int i = 0; i < 2; ++i) {
        Click(dialog, 1078);
        EXPECT_EQ(answers.Texts().back(), "Could not find \"\" \nin column [Event]!");
    }
    Click(dialog, 2);
    EXPECT_EQ(Profile().GetText("Schedule_Find\\Event", "Replace001"), "Intro.SQX");
}

// --- Verification

TEST_F(ScheduleEditor, TellsWhatWillPlay) {
    Open();
    Add("SQX", "1.SQX", "8", "17");
    m_computer.SetSign("Main");
    // Run times come from the sequence itself, so its file has to exist before verification. One
    // frame of 20 seconds makes a cycle of 20 seconds.
    signservice::SaveSequence("C:\\Main.Lib\\1.SQX", m_computer.ConfigOf("Main"), 1,
                              [](int, CLxGphFrame& frame) { frame.GphHdr()->holdTime = 20 * kFrameTicksPerSecond; });
    InNextDialog([](QDialog& dialog) {
        SavePicture(dialog, "plan");
        Type(dialog, 1019, "7/4/2026");
        Type(dialog, 1020, "7/4/2026");
        Click(dialog, 1027);
    });
    // Fixed dates make the expected texts independent of the day the test runs. A new event would
    // start today, which need not be the day being verified.
    List().Schedule().Events().Change(0, [&] {
        Event event = List().Schedule().Events()[0];
        event[kScheduleFirstDate] = "7/4/2026", event[kScheduleLastDate] = "7/4/2030", event[kStop] = "17:00";
        return event;
    }());
    EXPECT_TRUE(Do(kVerifyTree));
    auto* tree = Control<CLxSchedVerTreeView>(*m_window, CLxSchedVerTreeView::kNumber);
    ASSERT_EQ(tree->topLevelItemCount(), 2);
    tree->topLevelItem(0)->setExpanded(true);
    SavePicture(*m_window, "verification");
    tree->setCurrentItem(tree->topLevelItem(0)->child(0));
    QTest::keyClick(tree, Qt::Key_Plus);
    EXPECT_EQ(tree->currentItem()->childCount(), 0);
    // The stop minute is played to its end, so 8:00 to 17:00 lasts 9 hours and 1 minute. That is
    // 541 minutes or 32460 seconds, and 32460 / 20 gives 1623 cycles.
    EXPECT_EQ(FromQt(tree->topLevelItem(0)->text(0)),
              "Time: 08:00      Date: 07/04/2026        Duration:   9 Hours  01 Minutes        # Complete Cycles: 1623"
              "      Cycle Time:  0:00:20");
    EXPECT_EQ(FromQt(tree->topLevelItem(0)->child(0)->text(0)),
              "1.SQX         Run Time:   20.00 Seconds       Total Run Time:   9 Hours 1 Minutes 0 Seconds");
    // From 17:01 to midnight nothing plays: 6 hours and 59 minutes, without cycles or sequences
    // below it.
    EXPECT_EQ(FromQt(tree->topLevelItem(1)->text(0)),
              "Time: 17:01      Date: 07/04/2026        Duration:   6 Hours  59 Minutes");
    EXPECT_THAT(PrintedTexts(tree->Pages(), QPageSize::A5),
                ElementsAre("Week.SDX", FromQt(tree->topLevelItem(0)->text(0)),
                            FromQt(tree->topLevelItem(0)->child(0)->text(0)), FromQt(tree->topLevelItem(1)->text(0)),
                            "Page 1"));

    InNextDialog([](QDialog& dialog) {
        Control<QAbstractButton>(dialog, 1030)->click();  // no run times
        Click(dialog, 1);
    });
    // Run without Do, which would first give the focus to the list and not to the tree.
    EXPECT_TRUE(m_window->GetCommands().Run(kPreferences));
    m_window->activateWindow();
    tree->setFocus();
    QCoreApplication::processEvents();
    // The same stretch of time, now without the cycles, as these are worked out from run times.
    EXPECT_EQ(FromQt(tree->topLevelItem(0)->text(0)),
              "Time: 08:00      Date: 07/04/2026        Duration:   9 Hours  01 Minutes");
}

}  // namespace
}  // namespace schedule
