/*
 * Tests the real main window from the outside: commands are run by number, text is typed into
 * controls by number, and results are read back from the database file. Each test gets a computer
 * of its own, with a data folder, and a window without a database. A second connection to the same
 * file, mostly called other, plays the part of another person or of the signs. Dialogs block the
 * caller, so the code that answers them is registered before the command that opens them. Answers
 * gives the replies to message boxes and collects their texts while it exists.
 */
#include "apps/runlog/main_frame.h"

#include <QCheckBox>
#include <QComboBox>
#include <QElapsedTimer>
#include <QLineEdit>
#include <QMdiSubWindow>
#include <QRadioButton>
#include <QTest>
#include <QTimeEdit>

#include <gmock/gmock.h>

#include "apps/runlog/command_numbers.h"
#include "libs/datafile/registry.h"
#include "libs/runlog/replicas.h"
#include "libs/runlog/runlog.h"
#include "platform/files/file.h"
#include "platform/files/slow_folders.h"
#include "platform/testing/quiet_share.h"
#include "platform/testing/test_root.h"
#include "platform/window/standard_commands.h"
#include "platform/window/testing/window_testing.h"

namespace runlog {
namespace {

using namespace platform;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Lies in the data folder that ComputerWithLog registers, so it is the configured log, the one
// path that may be opened before the file exists.
constexpr char kLog[] = "C:\\Data\\LXRTL.mdb";

struct ComputerWithLog : TestRoot {
    ComputerWithLog() {
        EXPECT_TRUE(CLxRegistry::SetFileLocations("C:\\Data", "C:\\Data"));
        EXPECT_EQ(MakeFolder("C:\\Data"), 0u);
    }
};

// The window is shown but nothing is open. A test that needs rows from plays calls Play, and most
// call Open before they run editor commands.
class RunLogTool : public testing::Test {
protected:
    RunLogTool() { m_window.show(); }

    // False means that the command was not available. A command that ran and was refused by a
    // message box still gives true, so such tests look at the texts as well.
    bool Do(int command) { return m_window.GetCommands().Run(command); }

    // Accepts the path that the dialog offers, and fails the test unless a database is open
    // afterwards.
    void Open() {
        InNextDialog([](QDialog& dialog) {
            SavePicture(dialog, "runlog_open");
            Click(dialog, 1);
        });
        ASSERT_TRUE(m_window.OpenDatabase());
    }
    // For paths that are expected to fail, too: the result of OpenDatabase is left unchecked, and
    // the test looks at the messages instead.
    void OpenAt(const char* path) {
        InNextDialog([path](QDialog& dialog) {
            Control<QRadioButton>(dialog, 1002)->click();
            Type(dialog, 1003, path);
            Click(dialog, 1);
        });
        m_window.OpenDatabase();
    }

    // The window in front.
    QWidget& Editor() { return *dynamic_cast<QWidget*>(m_window.ActiveView()); }
    void Fill(int control, std::string_view text) { Type(Editor(), control, text); }
    std::string Text(int control) { return FromQt(Control<QLineEdit>(Editor(), control)->text()); }

    // Reads through a connection of its own, so it sees only what has been saved, not what is
    // merely typed. Each row becomes one text with bars between the columns: Bob and York give
    // "Bob|York", and Ann without a city gives "Ann|". A bar is added only behind text, so an
    // empty first column leaves none.
    static std::vector<std::string> Rows(const char* table, std::initializer_list<const char*> columns,
                                         const char* path = kLog) {
        Database log;
        EXPECT_EQ(log.Open(path, DbOpen::Read), 0u) << log.Message();
        RecordSet rows(log);
        EXPECT_EQ(rows.Open(table), 0u);
        std::vector<std::string> all;
        for (; !rows.AtEnd(); rows.MoveNext()) {
            all.emplace_back();
            for (const char* column : columns) all.back() += (all.back().empty() ? "" : "|") + rows.GetText(column);
        }
        return all;
    }

    // Writes one play of a file as a sign would, and creates the log when there is none yet.
    // Playing the same file again raises the count of its event and adds no row. The time is
    // fixed, so results don't depend on the day of the test.
    void Play(const char* file) {
        Database log;
        ASSERT_EQ(OpenRunTimeLog(log, RunLog::Counts, kLog), 0u);
        LogEntry entry = {"Main", file, 5000, {}};
        strptime("2026-01-31 12:00:00", "%Y-%m-%d %H:%M:%S", &entry.time);
        ASSERT_EQ(WriteLogEntries(log, RunLog::Counts, {&entry, 1}, m_own), 0u);
    }

    // The order matters: the computer must exist before the window looks for folders, and as
    // members are destroyed in reverse, the window goes while its computer is still there.
    ComputerWithLog m_computer;
    OwnCounts m_own;
    CMainFrame m_window;
};

// Follows the customer editor through a whole session: entering, refusing a nameless record,
// saving, deleting, and closing first the editor and then the database.
TEST_F(RunLogTool, KeepsCustomersOneByOne) {
    EXPECT_FALSE(Do(kCustomers));  // nothing is open yet
    Open();
    ASSERT_TRUE(Do(kCustomers));
    Fill(1002, "Bob");
    Fill(1005, "York");
    ASSERT_TRUE(Do(kNextRecord));  // behind the last one is a new one
    {
        Answers answers;
        // The command runs but leads nowhere: the record in the window has no name yet, so it has
        // to be completed before another one is added.
        ASSERT_TRUE(Do(kAddRecord));
        EXPECT_THAT(answers.Texts(), ElementsAre(HasSubstr("Please fill in the key field : [Cust Name]")));
    }
    Fill(1002, "Ann");
    ASSERT_TRUE(Do(kFileSave));
    EXPECT_THAT(Rows("Customer", {"Cust Name", "City"}), ElementsAre("Bob|York", "Ann|"));
    // Shortcuts work only in an active window. Ctrl+A would select the text in the line edit; the
    // test shows that Add Record gets the key first.
    m_window.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&m_window));
    QTest::keyClick(Control<QLineEdit>(Editor(), 1002), Qt::Key_A, Qt::ControlModifier);
    EXPECT_EQ(Text(1002), "") << "a new record, though the field has the cursor";
    ASSERT_TRUE(Do(kFileClose));  // the editor alone, and the record that never got a name goes
    EXPECT_THAT(Rows("Customer", {"Cust Name"}), ElementsAre("Bob", "Ann"));

    ASSERT_TRUE(Do(kCustomers));
    // Ann was entered second but comes first now, because a newly opened editor sorts the
    // customers.
    EXPECT_EQ(Text(1002), "Ann");  // by name
    {
        Answers answers({PromptAnswer::Yes});
        ASSERT_TRUE(Do(kDeleteRecord));
    }
    EXPECT_EQ(Text(1002), "Bob");
    {
        // Somebody else deletes the record that is being edited.
        Database other;
        ASSERT_EQ(other.Open(kLog, DbOpen::ReadWrite), 0u);
        // The row goes before the edit begins, so the window still shows Bob and finds out only
        // when it saves.
        ASSERT_EQ(other.Run("DELETE FROM [Customer]"), 0u);
        Answers answers;
        Fill(1002, "Bobby");
        ASSERT_TRUE(Do(kFileSave));
        EXPECT_THAT(answers.Texts(), ElementsAre(HasSubstr("Somebody else has deleted it.")));
    }
    EXPECT_EQ(Text(1002), "");
    // With no record left there is no last one to step behind, so Next is unavailable and only Add
    // Record leads to a new one.
    EXPECT_FALSE(Do(kNextRecord));
    ASSERT_TRUE(Do(kAddRecord));
    Fill(1002, "Cid");
    // Closing the editor saves Cid without a separate save. The next close finds no editor and
    // closes the database, after which the editors are unavailable.
    ASSERT_TRUE(Do(kFileClose));
    EXPECT_THAT(Rows("Customer", {"Cust Name"}), ElementsAre("Cid"));
    ASSERT_TRUE(Do(kFileClose));
    EXPECT_FALSE(Do(kCustomers));
}

// Browsing changes nothing, not even what the lists don't offer.
TEST_F(RunLogTool, ChangesOnlyWhatPeopleChange) {
    // The plays create the rows that are browsed: two files without a customer, and one time slot
    // with the rate code UNKNOWN and no start.
    Play("C:\\A.SQX");
    Play("C:\\B.SQX");
    Open();
    ASSERT_TRUE(Do(kTimeSlots));
    ASSERT_TRUE(Do(kNextRecord));
    ASSERT_TRUE(Do(kFirstRecord));
    ASSERT_TRUE(Do(kFiles));
    ASSERT_TRUE(Do(kNextRecord));
    ASSERT_TRUE(Do(kCloseAll));
    // A time field can't show an empty start. Had browsing saved the record, a time would stand
    // between the bars.
    EXPECT_THAT(Rows("Time Slot", {"Rate Code", "Start", "Active", "s_Generation"}), ElementsAre("UNKNOWN||0|0"));
    EXPECT_THAT(Rows("File", {"Cust Acct", "s_Generation"}), ElementsAre("0|0", "0|0"));

    // Signs play while a file gets its customer.
    ASSERT_TRUE(Do(kCustomers));
    Fill(1002, "Ann");
    ASSERT_TRUE(Do(kFiles));
    Control<QComboBox>(Editor(), 1003)->setCurrentIndex(1);
    // The file gets its new customer in the window while a sign writes to the same log. Saving
    // must keep both: the customer in the file's row and the second play in the count.
    Play("C:\\A.SQX");
    SavePicture(m_window, "runlog_files");
    ASSERT_TRUE(Do(kNextRecord));
    EXPECT_THAT(
        Rows("File", {"Filename", "Cust Acct"}),
        testing::Contains(testing::AllOf(testing::StartsWith("C:\\A.SQX|"), testing::Not(testing::EndsWith("|0")))));
    EXPECT_THAT(Rows("Event", {"Count"}), ElementsAre("2", "1"));

    // A file that people enter before it plays is the one that the signs find, also those of other computers.
    ASSERT_TRUE(Do(kAddRecord));
    Fill(1002, "C:\\Ne");
    ASSERT_TRUE(Do(kFileSave));  // as when somebody looks elsewhere for the rest of the name
    // The record was already saved under the shorter name. Its key is made from the name, so the
    // key has to change with it, or a sign would not find the row later.
    Fill(1002, "C:\\New.SQX");
    ASSERT_TRUE(Do(kAddRecord));
    EXPECT_THAT(Rows("File", {"FID"}), testing::Contains(std::to_string(KeyOf("C:\\New.SQX"))));
    Play("C:\\NEW.SQX");
    // The four are A, B, New and the empty record just added. If the play in capitals had not
    // found New, there would be five.
    EXPECT_EQ(Rows("File", {"FID"}).size(), 4u);
    // The first pass gives the name to the empty record, which is then saved as Other. The second
    // pass tries to rename Other, a record that is already complete. Both are refused, although
    // a.sqx differs from A.SQX in case.
    for (const char* file : {"a new one", "one that was entered before"}) {
        Answers answers;
        Fill(1002, "C:\\a.sqx");
        ASSERT_TRUE(Do(kFileSave));
        EXPECT_THAT(answers.Texts(), ElementsAre(HasSubstr("There is a record of this file already."))) << file;
        Fill(1002, "C:\\Other.SQX");
        ASSERT_TRUE(Do(kFileSave));
    }
}

// Typed prices and times must arrive in the tables exactly, even when the last window is saved
// only by closing the tool.
TEST_F(RunLogTool, PricesAndSlotsAreKept) {
    Play("C:\\A.SQX");
    Open();
    ASSERT_TRUE(Do(kRates));
    Fill(1002, "DAY");
    {
        Answers answers;
        Fill(1003, "much");
        // The record can't be left with a price that is no number, so the window stays on it and
        // the next lines can correct it.
        ASSERT_TRUE(Do(kNextRecord));
        EXPECT_THAT(answers.Texts(), ElementsAre("Enter a number from 0 to 1000000."));
    }
    // Nothing saves this explicitly: opening the time slots leaves the window, which does. The
    // third decimal has to survive although the field may show only two.
    Fill(1003, "0.335");
    ASSERT_TRUE(Do(kTimeSlots));
    ASSERT_TRUE(Do(kAddRecord));
    Control<QComboBox>(Editor(), 1002)->setCurrentIndex(0);
    Control<QComboBox>(Editor(), 1005)->setCurrentIndex(0);
    auto *start = Control<QTimeEdit>(Editor(), 1003), *end = Control<QTimeEdit>(Editor(), 1004);
    // The click sets the cursor at a distance x from the left edge, and the keys then go to the
    // time field as a whole. So the text lands in whichever part was clicked.
    const auto clickAndType = [](QTimeEdit& field, int x, const char* text) {
        auto* edit = field.findChild<QLineEdit*>();
        QTest::mouseClick(edit, Qt::LeftButton, {}, {x, edit->height() / 2});
        QTest::keyClicks(&field, QString::fromLatin1(text));
    };
    FocusAndSelect(*start);
    QTest::keyClicks(start, QStringLiteral("22:30:00"));
    // Typed without leading zeros, this has to become 23:05:01.
    clickAndType(*end, end->width() / 2, "23:5:1");
    // The width of "22:3" puts the click inside the minutes, so 45 replaces only them and 22:30:00
    // becomes 22:45:00.
    clickAndType(*start, start->fontMetrics().horizontalAdvance(QStringLiteral("22:3")), "45");
    for (const int flag : {1006, 1013}) Control<QCheckBox>(Editor(), flag)->click();
    SavePicture(m_window, "runlog_slots");
    ASSERT_TRUE(m_window.close());
    EXPECT_THAT(Rows("Rates", {"Rate Code", "Price"}), ElementsAre("DAY|0.335"));
    // Control 1006 sets Active and 1013 sets Saturday, while Friday stays off. The slot that came
    // with the play keeps its empty times.
    EXPECT_THAT(Rows("Time Slot", {"Rate Code", "Start", "End", "Active", "Fri", "Sat"}),
                testing::UnorderedElementsAre("UNKNOWN|||0|0|0", "DAY|22:45:00|23:05:01|1|0|1"));
}

TEST_F(RunLogTool, TellsOfTimeSlotsWithoutPlays) {
    Play("C:\\A.SQX");
    Open();
    ASSERT_TRUE(Do(kTimeSlots));
    // The order counts, as each slot is saved before the next. 8 to 18 holds, and 18 to 8 holds
    // across midnight. 12 to 13 lies wholly within the first slot, so it gets no plays, and 7 to 9
    // has no days at all.
    const struct {
        int start, end;  // hours
        bool hasDays, isIdle;
    } slots[] = {{8, 18, true, false}, {18, 8, true, false}, {12, 13, true, true}, {7, 9, false, true}};
    for (const auto& slot : slots) {
        Answers answers;
        ASSERT_TRUE(Do(kAddRecord));
        Control<QComboBox>(Editor(), 1002)->setCurrentIndex(0);
        Control<QTimeEdit>(Editor(), 1003)->setTime(QTime(slot.start, 0));
        Control<QTimeEdit>(Editor(), 1004)->setTime(QTime(slot.end, 0));
        Control<QCheckBox>(Editor(), 1006)->setChecked(true);
        for (int day = 1007; day <= 1013; ++day) Control<QCheckBox>(Editor(), day)->setChecked(slot.hasDays);
        ASSERT_TRUE(Do(kFileSave));
        EXPECT_EQ(answers.Texts().size(), slot.isIdle ? 1u : 0u) << slot.start;
    }
    // One slot came with the play and four were entered; the message only informs and prevents
    // nothing.
    EXPECT_EQ(Rows("Time Slot", {"TID"}).size(), 5u) << "they are kept all the same";
}

// A record without a name is either left over or being filled in by somebody at this moment. The
// tool may take up the first kind but must not touch the second.
TEST_F(RunLogTool, LeavesNewRecordsOfOthersAlone) {
    Open();
    Database other;
    ASSERT_EQ(other.Open(kLog, DbOpen::ReadWrite), 0u);
    // Both records lack a name, so only the keys differ: a fresh one from NewKey stands for
    // somebody at work, and 7 for a record that was left.
    const int64_t left = 7, theirs = NewKey();
    ASSERT_EQ(other.Run("INSERT INTO [Customer] ([Cust Acct]) VALUES (?), (?)", {left, theirs}), 0u);
    Database office;
    ASSERT_EQ(MakeReplica(other, "C:\\Office.mdb"), 0u);
    ASSERT_EQ(OpenRunTimeLog(office, RunLog::Counts, "C:\\Office.mdb"), 0u);
    // The replica deletes both records before the window changes one of them, which sets up the
    // conflict that synchronizing has to settle at the end.
    ASSERT_EQ(office.Run("DELETE FROM [Customer]"), 0u);
    office.Close();
    ASSERT_TRUE(Do(kCustomers));
    {
        Answers answers;
        ASSERT_TRUE(Do(kAddRecord));  // leads to the one that was left
        EXPECT_EQ(answers.Texts().size(), 1u);
    }
    Fill(1002, "Ann");
    ASSERT_TRUE(Do(kAddRecord));
    Fill(1002, "Bob");
    ASSERT_TRUE(Do(kAddRecord));
    ASSERT_TRUE(Do(kCloseAll));
    // Ann went into the record that was left and Bob into a new one. The last, unused record of
    // this window went on closing, while the other person's nameless one stayed.
    EXPECT_THAT(Rows("Customer", {"Cust Name"}), testing::UnorderedElementsAre("Ann", "", "Bob"));
    ASSERT_EQ(Synchronize(other, "C:\\Office.mdb"), 0u);
    // Only the nameless record follows the deletion in the replica. Ann's was deleted there as
    // well, but has been filled in here since and stays.
    EXPECT_THAT(Rows("Customer", {"Cust Name"}), testing::UnorderedElementsAre("Ann", "Bob"));
}

TEST_F(RunLogTool, ShowsWhatOthersEnterMeanwhile) {
    Open();
    Database other;
    ASSERT_EQ(other.Open(kLog, DbOpen::ReadWrite), 0u);
    ASSERT_EQ(other.Run("INSERT INTO [Customer] ([Cust Name]) VALUES ('Bob')"), 0u);
    ASSERT_TRUE(Do(kCustomers));
    Fill(1005, "York");
    // Changes the city, which is being edited in the window, and the ZIP code, which is not.
    ASSERT_EQ(other.Run("UPDATE [Customer] SET [City] = 'Leeds', [ZIP] = '4'"), 0u);
    {
        // No gives up the own entry and shows Leeds. After the next conflict Yes keeps York in
        // place of Hull, and the ZIP code 4 of the other person stays as well.
        Answers answers({PromptAnswer::No, PromptAnswer::Yes});
        ASSERT_TRUE(Do(kFileSave));
        EXPECT_EQ(Text(1005), "Leeds");
        Fill(1005, "York");
        ASSERT_EQ(other.Run("UPDATE [Customer] SET [City] = 'Hull'"), 0u);
        ASSERT_TRUE(Do(kFileSave));
        EXPECT_THAT(answers.Texts(), testing::Each(HasSubstr("Somebody else has changed this record, too.")));
    }
    EXPECT_THAT(Rows("Customer", {"Cust Name", "City", "ZIP"}), ElementsAre("Bob|York|4"));

    // The person comes back to the window.
    const auto comeBack = [&] {
        QWidget elsewhere;
        elsewhere.show();
        elsewhere.activateWindow();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&elsewhere));
        m_window.activateWindow();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&m_window));
    };
    CLxRTLSet others(other, EditorKind::Customers);
    ASSERT_EQ(others.Open(), 0u);
    ASSERT_EQ(others.Add(), 0u);
    // The window comes back once while the other person's record has no name yet, and again when
    // it is complete.
    comeBack();
    ASSERT_EQ(others.SaveRecord({{"Cust Name", "Ann"}}), 0u);
    comeBack();
    EXPECT_EQ(Text(1002), "Bob");
    // The window stays on Bob, but Ann now sorts before him, so he moves from first to second
    // place.
    EXPECT_EQ(FromQt(Control<QLabel>(Editor(), 1030)->text()), "2 of 2");
    ASSERT_TRUE(Do(kPreviousRecord));
    EXPECT_EQ(Text(1002), "Ann");
    ASSERT_TRUE(Do(kNextRecord));
    ASSERT_EQ(other.Run("DELETE FROM [Customer] WHERE [Cust Name] = 'Bob'"), 0u);
    // The record shown no longer exists, so the window has to move to one that does.
    comeBack();
    EXPECT_EQ(Text(1002), "Ann");
}

// It would go with the records that were never completed, and his files would have no owner.
TEST_F(RunLogTool, ACustomerKeepsAName) {
    Open();
    Database other;
    ASSERT_EQ(other.Open(kLog, DbOpen::ReadWrite), 0u);
    ASSERT_EQ(other.Run("INSERT INTO [Customer] ([Cust Acct], [Cust Name]) VALUES (7, 'Ann')"), 0u);
    ASSERT_TRUE(Do(kCustomers));
    // A blank alone counts as no name.
    Fill(1002, " ");
    {
        Answers answers;
        // The command runs, but the editor stays open because its record can't be saved.
        ASSERT_TRUE(Do(kFileClose));
        EXPECT_THAT(answers.Texts(), ElementsAre(HasSubstr("Please fill in the key field : [Cust Name]")));
    }
    // Leaving the window saves quietly. The blank name is refused here too, without a message, and
    // Ann remains in the table.
    ASSERT_TRUE(Do(kFiles));  // the window that is left can't save it either
    EXPECT_THAT(Rows("Customer", {"Cust Name"}), ElementsAre("Ann"));
    ASSERT_TRUE(Do(kCustomers));
    Fill(1002, "Anna");
    ASSERT_TRUE(Do(kFileSave));
    EXPECT_THAT(Rows("Customer", {"Cust Name"}), ElementsAre("Anna"));
}

// Deleting a record can take plays off the bills. The question must say how many, here the two
// plays of one file, for each of the four editors.
TEST_F(RunLogTool, TellsWhatBillsWillLack) {
    Play("C:\\A.SQX");
    Play("C:\\A.SQX");
    Database other;
    ASSERT_EQ(other.Open(kLog, DbOpen::ReadWrite), 0u);
    // Completes the chain from play to price: the file belongs to customer 7, its slot has the
    // rate UNKNOWN, and customer 7 has a price for that rate. Each deletion below breaks one link
    // of it.
    for (const char* sql : {"INSERT INTO [Customer] ([Cust Acct], [Cust Name]) VALUES (7, 'Ann'), (8, 'Bob')",
                            "INSERT INTO [Rates] ([Cust Acct], [Rate Code], [Price]) VALUES (7, 'UNKNOWN', 1)",
                            "UPDATE [File] SET [Cust Acct] = 7"})
        ASSERT_EQ(other.Run(sql), 0u) << other.Message();
    Open();
    const auto refused = [&](int editor, int command) {
        EXPECT_TRUE(Do(editor));
        // No keeps the record, so the chain is whole again for the next editor.
        Answers answers({PromptAnswer::No});
        EXPECT_TRUE(Do(command));
        return answers.Texts().at(0);
    };
    EXPECT_THAT(refused(kCustomers, kDeleteRecord), HasSubstr("\n\nPlays that will have no customer on the bills: 2"));
    EXPECT_THAT(refused(kFiles, kDeleteRecord), HasSubstr("no name and customer on the bills: 2"));
    EXPECT_THAT(refused(kRates, kDeleteAll), HasSubstr("no price on the bills: 2"));
    EXPECT_THAT(refused(kTimeSlots, kDeleteRecord), HasSubstr("no sign and price on the bills: 2"));
    ASSERT_TRUE(Do(kCloseAll));
    EXPECT_TRUE(Do(kCustomers));
    EXPECT_TRUE(Do(kNextRecord));
    Answers answers({PromptAnswer::Yes});
    EXPECT_TRUE(Do(kDeleteRecord));
    // No file belongs to Bob, so the question has no count of plays.
    EXPECT_THAT(answers.Texts(), ElementsAre("Are you sure you want to delete the current record?")) << "Bob has none";
}

// A change that alters bills for past plays needs a question, even when somebody else made the
// difference. Giving a play its first customer or first price needs none.
TEST_F(RunLogTool, ChangesNoBillUnseen) {
    Play("C:\\A.SQX");
    Database other;
    ASSERT_EQ(other.Open(kLog, DbOpen::ReadWrite), 0u);
    for (const char* sql : {"INSERT INTO [Customer] ([Cust Acct], [Cust Name]) VALUES (7, 'Ann')",
                            "INSERT INTO [Rates] ([Cust Acct]) VALUES (7)"})
        ASSERT_EQ(other.Run(sql), 0u) << other.Message();
    Open();
    ASSERT_TRUE(Do(kFiles));
    // The window still shows a file without a customer. Going by that, the save would look like a
    // first assignment; the stored customer 8 makes it a change of bills.
    ASSERT_EQ(other.Run("UPDATE [File] SET [Cust Acct] = 8"), 0u);  // which the window doesn't show yet
    {
        Answers answers;
        Control<QComboBox>(Editor(), 1003)->setCurrentIndex(1);
        ASSERT_TRUE(Do(kFileSave));
        EXPECT_THAT(answers.Texts(), ElementsAre(HasSubstr("Bills for plays of the past will change, too: 1 plays.")));
    }
    ASSERT_TRUE(Do(kCloseAll));
    ASSERT_EQ(other.Run("UPDATE [File] SET [Cust Acct] = 0"), 0u);
    Answers answers({PromptAnswer::No, PromptAnswer::Yes});
    ASSERT_TRUE(Do(kFiles));
    // The file has no customer now, so this is the first one. It is saved without a question when
    // the rates are opened.
    Control<QComboBox>(Editor(), 1003)->setCurrentIndex(1);
    ASSERT_TRUE(Do(kRates));
    const auto enter = [&](const char* price) {
        Fill(1003, price);
        EXPECT_TRUE(Do(kFileSave));
        return Rows("Rates", {"Price"});
    };
    Fill(1002, "UNKNOWN");
    EXPECT_THAT(enter("0"), ElementsAre("0"));
    EXPECT_THAT(answers.Texts(), IsEmpty()) << "the first price of all plays";
    // A price of 0 is a price, so going from 0 to 0.7 changes bills. The answer is No: the table
    // keeps 0 and the field returns to it. The Yes that follows lets 0.8 through.
    EXPECT_THAT(enter("0.7"), ElementsAre("0")) << "they were free";
    EXPECT_EQ(Text(1003), "0.00");
    EXPECT_THAT(enter("0.8"), ElementsAre("0.8"));
    Fill(1003, "0.9");
    // Leaving the window saves quietly. As this price would need a question, it isn't saved and
    // stays typed in the window.
    ASSERT_TRUE(Do(kFiles));  // which is no moment for questions
    EXPECT_THAT(Rows("Rates", {"Price"}), ElementsAre("0.8"));
    ASSERT_EQ(other.Run("UPDATE [Rates] SET [Price] = 1"), 0u);  // somebody else at the same time
    // Billing saves all windows first, which brings the third question. It gets no Yes, so the
    // price of 0.9 isn't saved and the billing dialog doesn't open.
    ASSERT_TRUE(Do(kBilling));
    EXPECT_EQ(answers.Texts().size(), 3u) << "before there is a bill";
    EXPECT_THAT(answers.Texts(), testing::Each(HasSubstr("Bills for plays of the past will change, too: 1 plays.")));

    // A second price beside the first one.
    Answers none;
    ASSERT_TRUE(Do(kRates));
    ASSERT_TRUE(Do(kAddRecord));
    Control<QComboBox>(Editor(), 1001)->setCurrentIndex(1);
    // Rate codes are compared without regard to case, so this is a second price for UNKNOWN and is
    // refused. Under the name NEW the same record can be saved.
    Fill(1002, "unknown");
    Fill(1003, "2");
    ASSERT_TRUE(Do(kFileSave));
    Fill(1002, "NEW");
    ASSERT_TRUE(Do(kFileSave));
    EXPECT_THAT(none.Texts(), ElementsAre(HasSubstr("This customer has a price for this rate code already.")));
    EXPECT_THAT(Rows("Rates", {"Rate Code", "Price"}), ElementsAre("UNKNOWN|1", "NEW|2"));
    // The window still shows customer 7, who has a price for UNKNOWN. The row now belongs to
    // customer 8, who has none, so the save must go by the stored customer and succeed.
    ASSERT_EQ(other.Run("UPDATE [Rates] SET [Cust Acct] = 8 WHERE [Rate Code] = 'NEW'"), 0u);
    Fill(1002, "UNKNOWN");
    ASSERT_TRUE(Do(kFileSave));
    EXPECT_THAT(Rows("Rates", {"Cust Acct", "Rate Code"}), ElementsAre("7|UNKNOWN", "8|UNKNOWN"));
}

// Renaming a table makes it unreadable while the window is open. Messages must name the table
// concerned, and the editor must work again once the name is back.
TEST_F(RunLogTool, SaysWhichTablesCannotBeRead) {
    Play("C:\\A.SQX");
    Open();
    Database other;
    ASSERT_EQ(other.Open(kLog, DbOpen::ReadWrite), 0u);
    const auto rename = [&](const char* from, const char* to) {
        ASSERT_EQ(other.Run(std::string("ALTER TABLE [") + from + "] RENAME TO [" + to + "]"), 0u) << other.Message();
    };
    {
        Answers answers;
        rename("Time Slot", "Slots");
        ASSERT_TRUE(Do(kTimeSlots));
        ASSERT_TRUE(Do(kAddRecord));
        rename("Sign", "Signs");
        rename("Slots", "Time Slot");
        // The slots can be read again, but their editor also needs the signs, so the message names
        // that table now.
        ASSERT_TRUE(Do(kNewWindow));
        const auto isNamed = [](const char* table) {
            return HasSubstr(std::string("Could not open record set\nno such table: ") + table);
        };
        EXPECT_THAT(answers.Texts(), ElementsAre(isNamed("Time Slot"), isNamed("Time Slot"), isNamed("Sign")));
    }
    rename("Signs", "Sign");
    ASSERT_TRUE(Do(kAddRecord));
    // The slot from the play and the new one. The new one was never completed and goes when the
    // editor closes, which leaves one.
    EXPECT_EQ(Rows("Time Slot", {"TID"}).size(), 2u);
    ASSERT_TRUE(Do(kCloseAll));
    EXPECT_EQ(Rows("Time Slot", {"TID"}).size(), 1u);

    ASSERT_EQ(other.Run("INSERT INTO [Customer] ([Cust Name]) VALUES ('Ann'), ('Bob'), ('Cid')"), 0u);
    ASSERT_TRUE(Do(kCustomers));
    {
        rename("Customer", "Customers");
        // Unlike an empty table, one that can't be read brings a question. After No the editor
        // stays, and it finds its records again when the table is back.
        Answers answers({PromptAnswer::No});
        ASSERT_TRUE(Do(kNextRecord));
        EXPECT_THAT(answers.Texts(), ElementsAre(HasSubstr("could not be read.\nno such table: Customer")));
        rename("Customers", "Customer");
    }
    ASSERT_TRUE(Do(kLastRecord));
    EXPECT_EQ(Text(1002), "Cid");
    Fill(1002, "Dan");
    rename("Customer", "Customers");
    // No keeps the window open with its unsaved name. Yes gives the name up, so a broken table
    // can't keep the tool from ending.
    Answers answers({PromptAnswer::No, PromptAnswer::Yes});
    EXPECT_FALSE(m_window.close());
    EXPECT_TRUE(m_window.close()) << "not held up for ever";
    EXPECT_THAT(answers.Texts(), testing::Each(HasSubstr("Close without saving it?")));
}

// A log that is locked by others must not freeze the window for long, and what was typed must
// survive the failed save.
TEST_F(RunLogTool, TellsSoonThatSomebodyElseHasTheLogToHimself) {
    Open();
    ASSERT_TRUE(Do(kCustomers));
    Fill(1002, "Ann");
    Database other;
    ASSERT_EQ(other.Open(kLog, DbOpen::ReadWrite), 0u);
    ASSERT_EQ(other.Run("BEGIN EXCLUSIVE"), 0u);
    Answers answers;
    QElapsedTimer time;
    time.start();
    ASSERT_TRUE(Do(kFileSave));
    // One wait for the lock is limited to 500 milliseconds, so even ten of them in one click stay
    // within 5000.
    EXPECT_LT(time.elapsed(), 5000);
    EXPECT_THAT(answers.Texts(), ElementsAre(HasSubstr("in use by another program")));
    other.Rollback();
    // Nothing is typed again: the name is still in the window and is saved once the lock is gone.
    ASSERT_TRUE(Do(kFileSave));
    EXPECT_THAT(Rows("Customer", {"Cust Name"}), ElementsAre("Ann"));
}

// A wrong choice must bring the right message and leave no trace: no new file for a path that
// doesn't exist, and no change in a foreign database.
TEST_F(RunLogTool, OpensOnlyRunTimeLogs) {
    const DrivenClock clock;
    Database other;
    ASSERT_EQ(other.Open("C:\\Other.mdb", DbOpen::Create), 0u);
    ASSERT_EQ(other.Run("CREATE TABLE [Zoo] (a)"), 0u);
    other.Close();
    Answers answers;
    OpenAt("C:\\Other.mdb");
    OpenAt("C:\\None.mdb");
    constexpr char kShared[] = "\\\\north\\data\\lxrtl.mdb";
    OpenAt(kShared);
    // Shared with the work in the folder, which goes on after DoInFolder has given up on it, so
    // the event must not end with either side alone.
    const auto answer = std::make_shared<Event>();
    EXPECT_FALSE(DoInFolder(kShared, [answer] { answer->Wait(); }));
    OpenAt(kShared);  // silent, it may still answer later
    // Lets the work that was held up finish before the test ends.
    answer->Set();
    Sleep(1);
    const auto isOfOthers = HasSubstr("Signs of another computer may write");
    EXPECT_THAT(answers.Texts(),
                ElementsAre("The database  C:\\Other.mdb  does not appear to be a valid Run Time Logging database!",
                            HasSubstr("could not be opened!"), isOfOthers, isOfOthers));
    EXPECT_FALSE(Exists("C:\\None.mdb"));
    EXPECT_EQ(Rows("Zoo", {"a"}, "C:\\Other.mdb").size(), 0u);
}

// Takes one log through replicating, synchronizing, compacting and repairing. The first two need
// it open, the last two closed.
TEST_F(RunLogTool, MaintainsFiles) {
    Play("C:\\A.SQX");
    Open();
    // Fills in the dialog of one command, accepts it, and returns the messages that followed. The
    // dialog's reply is registered before the command, which returns only when the dialog is done.
    const auto ask = [&](int command, std::vector<std::pair<int, const char*>> fields,
                         std::vector<PromptAnswer> given = {}) {
        Answers answers(std::move(given));
        InNextDialog([&](QDialog& dialog) {
            for (const auto& [number, text] : fields) Type(dialog, number, text);
            SavePicture(dialog, "runlog_maintenance" + std::to_string(command));
            Click(dialog, 1);
        });
        EXPECT_TRUE(Do(command));
        return answers.Texts();
    };
    EXPECT_THAT(ask(kMakeReplica, {{1002, "C:\\Replica.mdb"}}),
                ElementsAre(HasSubstr("successfully\nreplicated into")));
    EXPECT_THAT(ask(kMakeReplica, {{1002, "C:\\Replica.mdb"}}), ElementsAre(HasSubstr("There is a file of this name")));
    // Only the log gets this play; the replica has two files after synchronizing because the new
    // one is carried over.
    Play("C:\\B.SQX");
    EXPECT_THAT(ask(kSynchronize, {{1002, "C:\\Replica.mdb"}}), IsEmpty());
    EXPECT_EQ(Rows("File", {"FID"}, "C:\\Replica.mdb").size(), 2u);
    EXPECT_THAT(ask(kSynchronize, {{1002, kLog}}), ElementsAre(HasSubstr("This is the open database itself")));

    // Compacting is unavailable while the database is open. The close that follows finds no editor
    // and so closes the database itself.
    EXPECT_FALSE(Do(kCompact));
    ASSERT_TRUE(Do(kFileClose));
    // The paths differ only in case and mean the same file, which must not be overwritten with its
    // own copy.
    EXPECT_THAT(ask(kCompact, {{1002, kLog}, {1004, "C:\\data\\lxrtl.MDB"}}),
                ElementsAre("Source and destination databases cannot be the same file!"));
    EXPECT_THAT(ask(kCompact, {{1002, kLog}, {1004, "C:\\Replica.mdb"}}, {PromptAnswer::No}),
                ElementsAre(HasSubstr("Do you want to overwrite C:\\Replica.mdb?")));
    ASSERT_EQ(SetReadOnly("C:\\Replica.mdb", true), 0u);
    // Two messages: the question about overwriting, which is answered with Yes, and then the
    // failure, because the file is read-only.
    EXPECT_THAT(ask(kCompact, {{1002, kLog}, {1004, "C:\\Replica.mdb"}}, {PromptAnswer::Yes}),
                ElementsAre(testing::_, HasSubstr("Make sure that the file is not read-only.")));
    EXPECT_THAT(ask(kCompact, {{1002, kLog}, {1004, "C:\\Small.mdb"}}),
                ElementsAre(HasSubstr("was compacted successfully into")));
    EXPECT_EQ(Rows("File", {"FID"}, "C:\\Small.mdb").size(), 2u);
    EXPECT_THAT(ask(kRepair, {{1002, kLog}}), ElementsAre(HasSubstr("was repaired successfully.")));
    EXPECT_THAT(ask(kRepair, {{1002, "C:\\None.mdb"}}), ElementsAre(HasSubstr("Could not repair database")));
}

// If the destination can't be examined, nobody knows whether a file is there. That must end the
// work with the device's error, not count as a free name.
TEST_F(RunLogTool, CompactsIntoNoFileThatItCannotLookAt) {
    QuietShare share;
    if (!share.IsThere()) GTEST_SKIP() << "this machine lets nobody mount a share";
    Play("C:\\A.SQX");
    share.Fail();
    const Answers answers;
    InNextDialog([](QDialog& dialog) {
        Type(dialog, 1002, kLog);
        Type(dialog, 1004, "S:\\Old.mdb");
        Click(dialog, 1);
    });
    EXPECT_TRUE(Do(kCompact));
    EXPECT_THAT(answers.Texts(), ElementsAre("S:\\Old.mdb\nThe device could not be read."));
}

TEST_F(RunLogTool, ShowsTheBills) {
    Play("C:\\A.SQX");
    Open();
    // The length is given because the text begins with a zero byte, which would otherwise end it
    // at once. It is 8: two control bytes and six letters.
    ASSERT_EQ(WriteWhole("C:\\Data\\Old.rpt", std::string("\0\1binary", 8)), 0u);
    Answers answers;
    InNextDialog([](QDialog& dialog) {
        // The usual report doesn't exist here, so nothing is selected, and the first click asks
        // for a path. The second click tries Old.rpt, which is found in the folder but can't be
        // run.
        EXPECT_EQ(Control<QComboBox>(dialog, 1002)->currentIndex(), -1);  // the usual one is missing
        Click(dialog, 1004);
        Control<QComboBox>(dialog, 1002)->setCurrentIndex(0);
        Click(dialog, 1004);
    });
    ASSERT_TRUE(Do(kBilling));
    EXPECT_THAT(answers.Texts(), ElementsAre("A complete report file path must be specified!",
                                             HasSubstr("This is no report that can be run here.")));
}

}  // namespace
}  // namespace runlog
