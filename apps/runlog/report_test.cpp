/*
 * Tests reports from the text file to the printed page. The Bills tests write plays, customers and
 * rates into a log within a test root, run the billing report over it and compare each group as
 * one line of text. The ReportPages tests need no log: they hand made-up groups to the printout
 * and look at the number of pages or the texts that get printed.
 */
#include "apps/runlog/report.h"

#include <algorithm>
#include <thread>

#include <gmock/gmock.h>

#include "apps/runlog/billing_dialog.h"
#include "apps/runlog/report_pages.h"
#include "libs/runlog/replicas.h"
#include "libs/runlog/runlog.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/testing/quiet_share.h"
#include "platform/testing/test_root.h"
#include "platform/time/event.h"
#include "platform/window/testing/printed_texts.h"
#include "platform/window/testing/window_testing.h"

namespace runlog {
namespace {

using namespace platform;
using testing::ElementsAre;

class Bills : public testing::Test {
protected:
    // Expectations rather than assertions, because a fatal assertion returns from its function
    // with a value, which a constructor can't do.
    Bills() {
        EXPECT_TRUE(MakeBillingReport("C:"));
        EXPECT_EQ(OpenRunTimeLog(m_log, RunLog::Counts, "C:\\LXRTL.mdb"), 0u);
    }

    // A failed assertion leaves just this function; the test that called it goes on, and the
    // message of the database tells what was wrong.
    static void Run(Database& log, const std::string& sql) { ASSERT_EQ(log.Run(sql), 0u) << log.Message(); }

    static void Play(Database& log, const char* file, const char* time, int times = 1) {
        // The time starts out as zeros, so a day given without an hour counts as midnight.
        LogEntry entry = {"Main", file, 5000, {}};
        strptime(time, "%Y-%m-%d %H:%M:%S", &entry.time);
        OwnCounts own;
        ASSERT_EQ(WriteLogEntries(log, RunLog::Counts, std::vector(times, entry), own), 0u);
    }

    // A line for each group: what stands above it, its rows, its totals.
    static std::vector<std::string> Bill(Database& log) {
        const auto report = ReadReport("C:\\lxrtl.rpt");
        const ReportResult result = RunReport(log, report.value());
        EXPECT_EQ(result.failure, "");
        std::vector<std::string> groups;
        // Empty texts at the start vanish, later ones leave a second blank. That is why a row
        // without an amount ends in "none " and totals read "4  0.68", with the empty price
        // between them.
        const auto join = [](const std::vector<std::string>& texts) {
            std::string all;
            for (const std::string& text : texts) all += all.empty() ? text : " " + text;
            return all;
        };
        for (const ReportGroup& group : result.groups) {
            std::string text = join(group.above);
            for (const auto& row : group.rows) text += " | " + join(row);
            groups.push_back(text + " =" + join(group.totals));
        }
        return groups;
    }

    // Declared before the log, so it is destroyed after it: the log is closed while the test root
    // still exists.
    TestRoot m_root;
    Database m_log;
};

TEST_F(Bills, CountEachPlayOnceToTheCent) {
    // This file never gets a customer below, so its play must show up under those without one.
    Play(m_log, "C:\\Lib\\Never.SQX", "2026-01-01 12:00:00");
    Run(m_log,
        "INSERT INTO [Customer] ([Cust Acct], [Cust Name], [Address Line 1], [City], [ZIP]) VALUES "
        "(7, 'Ann', '1 Main Street', 'York', '4'), (8, 'Bob', NULL, NULL, NULL)");
    // A rate entered twice, one in another spelling, and one of somebody else.
    Run(m_log,
        "INSERT INTO [Rates] ([Cust Acct], [Rate Code], [Price]) VALUES (7, 'NIGHT', 0.335), (7, 'night', 0.335), "
        "(7, 'NIGHT', 0.2), (8, 'DAY', 9)");
    // The slot begins on a Saturday evening and reaches over midnight into Sunday.
    Run(m_log,
        "INSERT INTO [Time Slot] ([SID], [Rate Code], [Start], [End], [Sat], [Active]) SELECT [SID], 'NIGHT', "
        "'22:00:00', '02:00:00', 1, 1 FROM [Sign]");
    for (const char* file : {"C:\\Lib\\A.SQX", "C:\\Lib\\B.SQX"}) {
        // One second apart, these plays fall into the same slot but into different months. So the
        // night rate must hold for both, while each month is billed by itself.
        Play(m_log, file, "2026-01-31 23:59:59", 3);  // a Saturday
        Play(m_log, file, "2026-02-01 00:00:00", 1);
    }
    // Sunday noon lies outside the slot: the rate is UNKNOWN, there is no price, and the plays
    // count without costing anything.
    Play(m_log, "C:\\Lib\\A.SQX", "2026-02-01 12:00:00", 2);
    // Falls into the night slot, but Bob has a price for DAY only. His bill shows the five plays
    // with "none" and a total of 0.00.
    Play(m_log, "C:\\Lib\\Bobs.SQX", "2026-02-01 00:30:00", 5);
    // Done after the plays, as it is they that bring the files into the table.
    Run(m_log,
        "UPDATE [File] SET [Cust Acct] = CASE WHEN [Filename] LIKE '%Bobs%' THEN 8 ELSE 7 END WHERE [Filename] "
        "NOT LIKE '%Never%'");

    // Three plays for 0.335 are 1.005, and the rows are what adds up.
    const std::vector<std::string> bill = Bill(m_log);
    // The doubled rate must not double the plays. In February two rows of 0.34 make 0.68, where 2
    // times 0.335 would be 0.67; in January 1.01 twice makes 2.02.
    EXPECT_THAT(bill,
                ElementsAre("Ann 1 Main Street York 4 Account 7 February 2026 | A.SQX Main NIGHT 1 0.3350 0.34 | A.SQX "
                            "Main UNKNOWN 2 none  | B.SQX Main NIGHT 1 0.3350 0.34 =4  0.68",
                            "Bob Account 8 February 2026 | Bobs.SQX Main NIGHT 5 none  =5  0.00",
                            "Ann 1 Main Street York 4 Account 7 January 2026 | A.SQX Main NIGHT 3 0.3350 1.01 | B.SQX "
                            "Main NIGHT 3 0.3350 1.01 =6  2.02",
                            "Plays without a customer January 2026 | Never.SQX Main UNKNOWN 1 none  =1  0.00"));

    // What people deleted is billed to nobody, but still there; a replica says the same after both have changed.
    Database replica;
    // The replica is made before either side changes, so Synchronize has to bring together a
    // deletion here, a new price there and plays on both sides.
    ASSERT_EQ(MakeReplica(m_log, "C:\\Replica.mdb"), 0u);
    ASSERT_EQ(OpenRunTimeLog(replica, RunLog::Counts, "C:\\Replica.mdb"), 0u);
    Run(m_log, "DELETE FROM [Customer] WHERE [Cust Acct] = 8");
    Run(replica, "UPDATE [Rates] SET [Price] = 0.5 WHERE [Cust Acct] = 7");
    // Both files get ten plays for the same second, and they must add up instead of passing for
    // the same ones.
    for (Database* log : {&m_log, &replica}) Play(*log, "C:\\Lib\\A.SQX", "2026-01-31 23:00:00", 10);
    ASSERT_EQ(Synchronize(replica, "C:\\LXRTL.mdb"), 0u);
    const std::vector<std::string> later = Bill(m_log);
    // 3 plays from before and 10 from each side are 23, at 0.50 each 11.50; with 1.50 for the
    // other file this makes 13.00. The new price also applies to plays that were there before.
    EXPECT_EQ(later[2],
              "Ann 1 Main Street York 4 Account 7 January 2026 | A.SQX Main NIGHT 23 0.50 11.50 | B.SQX Main NIGHT 3 "
              "0.50 1.50 =26  13.00");
    // Bob's plays keep their rate code and their count, though his record is deleted.
    EXPECT_EQ(later[1], "Plays without a customer February 2026 | Bobs.SQX Main NIGHT 5 none  =5  0.00");
    // Opened for reading alone, which must be enough for a bill.
    ASSERT_EQ(replica.Open("C:\\Replica.mdb", DbOpen::Read), 0u);
    EXPECT_EQ(Bill(replica), later);
}

TEST_F(Bills, TellFromWhichDayAPurgedMonthIsBilled) {
    for (const char* day : {"2026-01-14", "2026-01-15", "2026-02-14"}) Play(m_log, "C:\\A.SQX", day);
    std::tm today{};
    strptime("2026-02-15", "%Y-%m-%d", &today);
    // Purging on February 15 with one month kept removes the play of January 14 and keeps that of
    // the 15th. The bill for January is thus incomplete and has to say so, while that for February
    // needs no remark.
    ASSERT_EQ(PurgeRunTimeLog(m_log, RunLog::Counts, today, 1), 0u);
    EXPECT_THAT(Bill(m_log),
                ElementsAre("Plays without a customer February 2026 | A.SQX Main UNKNOWN 1 none  =1  0.00",
                            "Plays without a customer January 2026, from day 15 on | A.SQX Main UNKNOWN 1 none  =1  "
                            "0.00"));
}

TEST_F(Bills, ComeFromFilesThatPeopleMayChange) {
    std::string text, former;
    ASSERT_EQ(ReadWhole("C:\\lxrtl.rpt", text), 0u);
    former = text;
    // Turns the current text into one that differs as a former version does: each step removes
    // what begins with the first text and ends just before the second.
    for (const auto& [from, to] : {std::pair{" Of a month", "\n"}, {" || coalesce((", " AS Month"}}) {
        const size_t at = former.find(from);
        former.erase(at, former.find(to, at) - at);
    }
    ASSERT_EQ(WriteWhole("C:\\lxrtl.rpt", former), 0u);
    EXPECT_TRUE(MakeBillingReport("C:"));
    ASSERT_EQ(ReadWhole("C:\\lxrtl.rpt", former), 0u);
    EXPECT_EQ(former, text) << "as that of the version before";
    // The length is given because the text holds zeros, at which a plain literal would end. The
    // file must be replaced, but what it held has to survive under the name with .old.
    const std::string old("\xD0\xCF\x11\xE0\0\0", 6);
    ASSERT_EQ(WriteWhole("C:\\lxrtl.rpt", old), 0u);
    EXPECT_TRUE(MakeBillingReport("C:"));
    ASSERT_EQ(ReadWhole("C:\\lxrtl.rpt", former), 0u);
    EXPECT_EQ(former, text) << "in the place of one of former years";
    ASSERT_EQ(ReadWhole("C:\\lxrtl.rpt.old", former), 0u);
    EXPECT_EQ(former, old);

    ASSERT_EQ(WriteWhole("C:\\lxrtl.rpt", "mine"), 0u);
    EXPECT_TRUE(MakeBillingReport("C:"));
    EXPECT_FALSE(ReadReport("C:\\lxrtl.rpt"));  // it stays, but is no report

    // None of these files has a [Report] section, so title and groups can be left out. A second
    // line in the first query shows that lines are joined with something between them.
    const struct {
        const char* columns;
        const char* query;
        const char* failure;  // null: no report at all
    } cases[] = {
        {"n=Number, 5, number", "SELECT 1 AS n\nWHERE 1 = 1", ""},
        {"n=Number, 5, number", "SELECT 1 AS m", "The query has no column n."},
        {"n=Number, 5", "DELETE FROM File", "Access is denied."},
        {"n=Number, 5", "SELECT", "incomplete input"},
        {"n=Number, 5", "SELECT count(*) AS n FROM [Time Slot Query]", ""},
        {"n=Number, 5, picture", "SELECT 1 AS n", nullptr},
        {"n=Number", "SELECT 1 AS n", nullptr},
        {"n=Number, 5", "", nullptr},
    };
    for (const auto& c : cases) {
        ASSERT_EQ(WriteWhole("C:\\own.rpt", Format("[Columns]\n%s\n[Query]\n%s\n", c.columns, c.query)), 0u);
        const auto report = ReadReport("C:\\own.rpt");
        // ReadReport refuses an unknown kind, a missing share and an empty query. A deletion or a
        // wrong column gets past it, since these come to light when the query runs.
        ASSERT_EQ(report.has_value(), c.failure != nullptr) << c.query;
        if (!report) continue;
        EXPECT_EQ(RunReport(m_log, *report).failure, c.failure) << c.query;
    }
    ASSERT_EQ(WriteWhole("C:\\own.rpt",
                         "[Report]\nTitle=B\u00FCro\n[Columns]\nh=Hours, 5, number, total\n[Query]\n"
                         "SELECT 1.5 AS h UNION ALL SELECT 1.1 UNION ALL SELECT 0.15"),
              0u);
    const Report own = ReadReport("C:\\own.rpt").value();
    // The letter is written to the file as the compiler encodes it and must come back as the
    // single byte FC, so the reading has converted it.
    EXPECT_EQ(own.title, "B\xFCro");
    const auto hours = RunReport(m_log, own);
    // Without group columns all rows form one group: 15,000, 11,000 and 1,500 parts are 27,500,
    // which reads 2.75 without trailing zeros.
    EXPECT_THAT(hours.groups.at(0).totals, ElementsAre("2.75"));
}

TEST_F(Bills, DoNotWaitForAFolderThatHangs) {
    QuietShare share;
    if (!share.IsThere()) GTEST_SKIP() << "this machine lets nobody mount a share";
    share.Hang();
    Event isOver;
    bool wasInTime = false;
    // Lets the share answer once the test is over, or after 15 seconds at the latest, so a call
    // that does wait can't block the test for good. Expectations are used until the join, as
    // leaving with the thread still running would end the whole program.
    std::thread server([&] {
        wasInTime = isOver.Wait(15'000);
        share.Answer();
    });
    EXPECT_FALSE(MakeBillingReport("S:"));
    const CLxRTLBillingDlg reports("S:", "C:\\LXRTL.mdb", nullptr);
    CLxRTLBillingDlg bills("C:", "S:\\Office.mdb", nullptr);
    // Set up before the click, because the progress window opens while Click is still running.
    InNextProgress([](QDialog& progress) { progress.reject(); });
    Click(bills, 1004);
    // Must come before the join, which would otherwise wait out the 15 seconds and make wasInTime
    // false.
    isOver.Set();
    server.join();
    // Read after the join, so the thread has finished writing it.
    EXPECT_TRUE(wasInTime);
}

TEST(ReportPages, LongGroupsGoOnWithTheirTotalsAtTheEnd) {
    const Report report{"Bills", {}, {}, {{"n", "Number", 1, ReportColumn::Kind::Number, true}}, ""};
    // The small groups need a page each. The large one takes five where 42 rows fit on a page,
    // which makes seven; the limits leave room for other paper.
    const ReportGroup small{{"Ann"}, {{"1"}}, {"1"}},
        large{{"Bob"}, std::vector(200, std::vector<std::string>{"1"}), {"200"}};
    QPrinter printer;
    const Printout pages = ReportPages(report, {small, large, small});
    const int count = pages.countPages(printer);
    EXPECT_GT(count, 5);
    EXPECT_LT(count, 9);
    // A report without groups still prints a page.
    EXPECT_EQ(ReportPages(report, {}).countPages(printer), 1);
    QImage paper(printer.width(), printer.height(), QImage::Format_RGB32);
    // Compares nothing: it takes each page through the painting, with the first, middle and last
    // part of the long group among them.
    for (int page = 1; page <= count; ++page) {
        paper.fill(Qt::white);
        QPainter painter(&paper);
        DrawPage(pages, painter, page);
    }
}

// A bill with cut figures is a wrong one.
TEST(ReportPages, ShowEveryFigureWhole) {
    Report report{"Bills", {}, {}, {}, ""};
    // The names of the columns stay empty, as the pages use just heading, share, kind and whether
    // a column is added up.
    report.columns = {{"", "File", 34},
                      {"", "Rate", 12},
                      {"", "Plays", 10, ReportColumn::Kind::Number, true},
                      {"", "Amount", 14, ReportColumn::Kind::Money, true}};
    const std::vector<std::string> row = {"A sequence with a long name for the market in town.SQX", "WEEKDAYS12",
                                          "2678400", "12345678.90"},
                                   totals = {"", "", "133920000", "617283945.00"};
    // Fifty rows don't fit on one page even on upright Letter paper: 49 lines less 8 leave 41. So
    // the group goes on in each of the four layouts.
    const Printout pages = ReportPages(report, {{{"Ann", "May 2026"}, std::vector(50, row), totals}});
    for (const auto size : {QPageSize::Letter, QPageSize::A5})
        for (const auto orientation : {QPageLayout::Portrait, QPageLayout::Landscape}) {
            const std::vector<std::string> texts = PrintedTexts(pages, size, orientation);
            // Starts at 1, as the long file name in column 0 may be shortened. A shortened figure
            // would be a different text and bring the count below 50.
            for (size_t column = 1; column < row.size(); ++column)
                EXPECT_EQ(std::ranges::count(texts, row[column]), 50) << row[column] << " on " << size;
            // "Ann" comes from the first page, and "Ann, May 2026" from a page on which the group
            // goes on. The totals are longer than the figures in the rows and bold, so they decide
            // the width of their columns.
            for (const char* total : {"133920000", "617283945.00", "Ann", "Ann, May 2026"})
                EXPECT_THAT(texts, testing::Contains(total));
        }
}

}  // namespace
}  // namespace runlog
