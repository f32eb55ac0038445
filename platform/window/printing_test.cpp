/*
 * Runs printing, the preview and the printer setup as a whole, and checks the pages drawn, the
 * file left behind and the messages shown. PdfFile puts a printer of the test's own behind the
 * printer hook, so Print() needs no dialog to choose one; tests without it go through the print
 * dialog. A dialog holds up its caller until it closes, so InNextDialog() has to be given its
 * steps before the call that opens one. Several tests wrap drawPage to note page numbers in locals
 * held by reference, which works because the drawing is over when Print() returns.
 */
#include "platform/window/printing.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QTest>
#include <algorithm>
#include <csignal>
#include <fstream>

#include <cups/cups.h>
#include <gmock/gmock.h>
#include <sys/resource.h>

#include "platform/base/text.h"
#include "platform/testing/quiet_share.h"
#include "platform/testing/test_root.h"
#include "platform/time/clock.h"
#include "platform/window/pages.h"
#include "platform/window/print_preview.h"
#include "platform/window/spin_box.h"
#include "platform/window/table_pages.h"
#include "platform/window/testing/printed_texts.h"
#include "platform/window/testing/window_testing.h"

namespace platform {
namespace {

using testing::ElementsAre;

// Prints into a file of the test's computer.
class PdfFile {
public:
    // The hook keeps the address of this object and the destructor puts the former hook back.
    // Nested ones must therefore end in the reverse order of their making, as locals do.
    PdfFile() {
        m_former = SetPrinterHook([this] {
            auto printer = std::make_unique<QPrinter>(QPrinter::HighResolution);
            printer->setOutputFileName(QString::fromStdString(m_path.string()));
            printer->setPageSize(QPageSize(QPageSize::Letter));
            printer->setPageMargins({0.25, 0.25, 0.25, 0.25}, QPageLayout::Inch);
            // Comes last, so that a test can replace the file name, paper or margins set above.
            if (prepare) prepare(*printer);
            return printer;
        });
    }
    ~PdfFile() { SetPrinterHook(m_former); }

    bool Exists() const { return exists(m_path); }

    // May be empty. It is called for each printer that the hook makes, so a test can change it
    // between two prints.
    std::function<void(QPrinter&)> prepare;

private:
    // Has to stand before m_path, which asks it for the folder while the members are being made.
    TestRoot m_root;
    std::filesystem::path m_path = m_root.Folder() / "page.pdf";
    PrinterHook m_former;
};

TEST(Printing, WrapsLongLinesBetweenWords) {
    // A line of nothing but dashes is a rule across the page: it is cut to the width, where the 25
    // letters below go on in further lines.
    EXPECT_THAT(WrapLines({std::string(25, '-')}, 10), testing::ElementsAre("----------"));
    // "to the end" has exactly 10 characters and stays whole. "of the line" would have 11, so
    // "line" moves down. A word of 25 is split into 10, 10 and 5, and a space at the beginning of
    // a line is kept.
    EXPECT_THAT(WrapLines({"", "to the end", "to the end of the line", std::string(25, 'x'), " end"}, 10),
                testing::ElementsAre("", "to the end", "to the end", "of the", "line", "xxxxxxxxxx", "xxxxxxxxxx",
                                     "xxxxx", " end"));
}

TEST(Printing, DrawsTheChosenPagesInTwips) {
    PdfFile file;
    std::vector<int> drawn;
    QSize paper;
    const Printout printout{"Signs", [](const QPrinter&) { return 5; },
                            [&](QPainter& painter, int page) {
                                drawn.push_back(page);
                                paper = PageInTwips(*painter.device());
                                // An inch in twips must come out as an inch in the printer's dots.
                                // Were the scaling below still in force on the next page, this
                                // would give twice as many.
                                const QPoint inch = painter.transform().map(QPoint(kTwipsPerInch, 0));
                                EXPECT_EQ(inch.x(), painter.device()->logicalDpiX());
                                painter.scale(2, 2);  // not for the next page
                            }};
    EXPECT_TRUE(Print(nullptr, printout));
    EXPECT_THAT(drawn, ElementsAre(1, 2, 3, 4, 5));
    // Letter is 8.5 by 11 inches; less a quarter inch on each side, 8 by 10.5 are left, and 8 *
    // 1440 = 11520, 10.5 * 1440 = 15120.
    EXPECT_EQ(paper, QSize(11520, 15120));
    EXPECT_TRUE(file.Exists());

    drawn.clear();
    // Both the range and the order are the printer's, yet Print() has to follow them itself: page
    // 3 is drawn first, then 2, and no others.
    file.prepare = [](QPrinter& printer) {
        printer.setFromTo(2, 3);
        printer.setPageOrder(QPrinter::LastPageFirst);
    };
    EXPECT_TRUE(Print(nullptr, printout));
    EXPECT_THAT(drawn, ElementsAre(3, 2));

    Answers answers;
    file.prepare = [](QPrinter& printer) { printer.setOutputFileName(ToQt("/no/such/folder/page.pdf")); };
    EXPECT_FALSE(Print(nullptr, printout));
    rlimit former;
    ASSERT_EQ(getrlimit(RLIMIT_FSIZE, &former), 0);
    // Files of this process can grow to 500 bytes only, which stands for a disk without room. The
    // hard limit stays as it was, or the former soft one could not be set again.
    const rlimit full{500, former.rlim_max};
    // Going beyond the limit raises this signal, which by default ends the process. When it is
    // ignored, the write fails with an error that Print() can notice.
    const auto signals = signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &full);
    file.prepare = {};
    EXPECT_FALSE(Print(nullptr, printout)) << "on a full disk";
    setrlimit(RLIMIT_FSIZE, &former);
    signal(SIGXFSZ, signals);
    const std::string text = "\"Signs\" could not be printed.";
    // One message for each of the two failures, and none from the prints before them.
    EXPECT_THAT(answers.Texts(), ElementsAre(text, text));
}

TEST(Printing, PrintsTheTypedPages) {
    TestRoot root;
    Answers answers;
    std::vector<int> drawn;
    const Printout printout{"Signs", [](const QPrinter&) { return 6; },
                            [&](QPainter&, int page) { drawn.push_back(page); }};
    for (const bool isReverse : {false, true}) {
        InNextDialog([&](QDialog& dialog) {
            // These controls belong to Qt's own print dialog and are found by the object names
            // that Qt gives them.
            auto* printers = dialog.findChild<QComboBox*>(ToQt("printers"));
            printers->setCurrentIndex(printers->count() - 1);  // a file
            // Each round writes to a file of its own, so the second doesn't meet one that is there
            // already.
            dialog.findChild<QLineEdit*>(ToQt("filename"))
                ->setText(ToQt((root.Folder() / (isReverse ? "reverse.pdf" : "page.pdf")).string()));
            dialog.findChild<QRadioButton*>(ToQt("pagesRadioButton"))->setChecked(true);
            auto* pages = dialog.findChild<QLineEdit*>(ToQt("pagesLineEdit"));
            // Nothing typed, a range without an end, and a page beyond the 6 there are: each must
            // keep the dialog open.
            for (const char* wrong : {"", "3-", "7"}) {
                pages->setText(ToQt(wrong));
                dialog.accept();
                EXPECT_TRUE(dialog.isVisible()) << wrong;
            }
            pages->setText(ToQt("2,4-5"));
            dialog.findChild<QCheckBox*>(ToQt("reverse"))->setChecked(isReverse);
            dialog.accept();
        });
        EXPECT_TRUE(Print(nullptr, printout));
    }
    // The first round gives 2, 4, 5 and the second the same pages backwards, without 3 in either.
    EXPECT_THAT(drawn, ElementsAre(2, 4, 5, 5, 4, 2));
}

TEST(Printing, PutsLinesOnPages) {
    PdfFile file;
    int pages = 0;
    auto print = [&](size_t lines) {
        Printout text = TextPages("Lines", std::vector<std::string>(lines, "A line"));
        pages = 0;
        // The original function is moved out before its place is taken; the new one counts and
        // then calls it. Both live until Print() has returned.
        auto draw = std::move(text.drawPage);
        text.drawPage = [&](QPainter& painter, int page) { ++pages, draw(painter, page); };
        EXPECT_TRUE(Print(nullptr, text));
        return pages;
    };
    // Without any lines there is still one page, an empty one.
    EXPECT_EQ(print(0), 1);
    // Found by trying: one more line is added until a second page is needed, so `full` is the
    // largest number that fits on one.
    size_t full = 1;  // lines of a page
    while (print(full + 1) == 1) ++full;
    // (15120 - 5 * 204) / 204 is about 69.1. One line more or less is allowed for.
    EXPECT_NEAR(static_cast<double>(full), 69, 1) << "15120 twips, less five lines of 204";
    // Exactly two full pages must not bring an empty third; a single line more must.
    EXPECT_EQ(print(2 * full), 2);
    EXPECT_EQ(print(2 * full + 1), 3);
}

TEST(Printing, PutsRowsOfTablesOnPages) {
    PdfFile file;
    int last = 0;
    PrintedTable table{"Schedule", {{"#", 40}, {"Name", 300}, {"Start", 900, Qt::AlignHCenter}}};
    table.text = [&](int row, int column) {
        // Rows count from 0, so 54 is the 55th row: the one that alone goes on to the second page.
        last = row;
        return Format("Column %d", column);
    };
    const auto pages = [&](int rows) {
        table.rows = rows;
        Printout printout = TablePages(table);
        int drawn = 0;
        auto draw = std::move(printout.drawPage);
        printout.drawPage = [&](QPainter& painter, int page) { ++drawn, draw(painter, page); };
        EXPECT_TRUE(Print(nullptr, printout));
        return drawn;
    };
    EXPECT_EQ(pages(0), 1);
    EXPECT_EQ(pages(54), 1);
    EXPECT_EQ(pages(55), 2);
    EXPECT_EQ(last, 54);
    // Turned, the paper has 8 inches of height to print on in place of 10.5.
    file.prepare = [](QPrinter& printer) { printer.setPageOrientation(QPageLayout::Landscape); };
    EXPECT_EQ(pages(54), 2) << "the paper is lower";
}

TEST(Printing, CutsOnlyVeryLongTextsOfTables) {
    PrintedTable table{"Schedule", {{"Name", 130}, {"Path", 2000}}, 80};
    // Six equal columns fill the table up to eight, so that the widths have to be shared out on
    // narrow paper.
    table.columns.resize(8, {"Start", 120});
    const std::string name = "Good Morning", path(200, 'm');
    table.text = [&](int, int column) { return column == 0 ? name : column == 1 ? path : "08:00:00"; };
    // With and without the wide column, on two sizes of paper, upright and turned, the name must
    // come out whole once for each row. One that was cut would not be equal and so not be counted.
    for (const bool hasPath : {true, false}) {
        if (!hasPath) table.columns.erase(table.columns.begin() + 1);
        for (const auto size : {QPageSize::Letter, QPageSize::A5})
            for (const auto orientation : {QPageLayout::Portrait, QPageLayout::Landscape})
                EXPECT_EQ(std::ranges::count(PrintedTexts(TablePages(table), size, orientation), name), table.rows);
    }
}

TEST(Printing, ShowsOnePageAtATimeBefore) {
    TestRoot root;
    std::vector<int> drawn;
    Printout printout = TextPages("Lines", std::vector<std::string>(200, "A line"));
    // The capture copies the old function before the assignment replaces it, so the new one
    // doesn't call itself.
    printout.drawPage = [&, draw = printout.drawPage](QPainter& painter, int page) {
        drawn.push_back(page);
        draw(painter, page);
    };
    InNextDialog([&](QDialog& dialog) {
        auto& preview = dynamic_cast<PrintPreview&>(dialog);
        // The number of pages comes only after the dialog has opened. 200 lines at about 69 a page
        // make 3.
        EXPECT_TRUE(QTest::qWaitFor([&] { return preview.PageCount() == 3; }));
        SavePicture(dialog, "print_preview");
        QTest::keyClick(&dialog, Qt::Key_PageDown);
        dialog.findChild<QSpinBox*>()->setValue(3);
        // There is no page 4, so nothing may be drawn for it. Pages 1 to 3 have each been drawn
        // once, when they were turned to.
        preview.Show(4);
        EXPECT_THAT(drawn, ElementsAre(1, 2, 3));
    });
    ShowPrintPreview(nullptr, printout);
}

TEST(Printing, KeepsWhatWasChosenInThePreview) {
    PdfFile file;
    // Prepares the steps first and then opens the setup, which returns when the click on 1 has
    // closed it.
    const auto setUp = [](auto use) {
        InNextDialog([&](QDialog& dialog) {
            use(*Control<QComboBox>(dialog, 1002));
            Click(dialog, 1);
        });
        SetUpPrinter(nullptr);
    };
    // Runs in the midst of printing from the preview, when the hook is asked for a printer; the
    // setup opens on top of the preview and changes the paper.
    file.prepare = [&](QPrinter&) { setUp([](QComboBox& paper) { paper.setCurrentText(ToQt("A3")); }); };
    InNextDialog([](QDialog& preview) { QTest::keyClick(&preview, Qt::Key_P, Qt::ControlModifier); });
    ShowPrintPreview(nullptr, TextPages("Lines", {"A line"}));
    EXPECT_TRUE(file.Exists());
    // A3 must still be there, and not the paper that the preview had begun with.
    setUp([](QComboBox& paper) { EXPECT_EQ(FromQt(paper.currentText()), "A3"); });
}

TEST(Printing, EndsWhenItIsCancelled) {
    PdfFile file;
    // 100 pages of 20 milliseconds take two seconds, time enough for the dialog to open and be
    // cancelled.
    const Printout slow{"Slow", [](const QPrinter&) { return 100; }, [](QPainter&, int) { QTest::qSleep(20); }};
    InNextDialog([](QDialog& dialog) { dialog.findChild<QPushButton*>()->click(); });
    EXPECT_FALSE(Print(nullptr, slow));
    EXPECT_FALSE(file.Exists()) << "half of it is of no use";
    // Leaves a complete file, which the cancelled print below must not remove or spoil.
    EXPECT_TRUE(Print(nullptr, TextPages("Bill", {"A line"})));
    cupsSetServer("/silent");
    InNextDialog([](QDialog& dialog) { dialog.findChild<QPushButton*>()->click(); });
    EXPECT_FALSE(Print(nullptr, slow));
    EXPECT_TRUE(file.Exists()) << "the former one";
    EXPECT_STREQ(cupsServer(), "/silent") << "a file needs no print server";
    // Null brings back the default server; the setting would otherwise stay for later tests.
    cupsSetServer(nullptr);
}

TEST(Printing, WaitsForNoShareThatHangs) {
    const TestRoot root;
    QuietShare share;
    if (!share.IsThere()) GTEST_SKIP() << "this machine lets nobody mount a share";
    const Answers answers;
    share.Hang();
    // Taken when the share hangs already, so the time covers the dialog, the waiting and the
    // message.
    const int64_t start = Ticks();
    InNextDialog([&](QDialog& dialog) {
        const std::string file = root.Folder() / "share/bill.pdf";
        dialog.findChild<QLineEdit*>(QStringLiteral("filename"))->setText(QString::fromStdString(file));
        dialog.accept();
    });
    EXPECT_FALSE(Print(nullptr, TextPages("Bill", {"1.00"})));
    EXPECT_LT(Ticks() - start, 8 * kTicksPerSecond);
    EXPECT_THAT(answers.Texts(), ElementsAre(testing::EndsWith("bill.pdf\nThe folder does not answer.")));
}

TEST(Printing, RemembersThePaperAndSavesTheProgramsOwnChoices) {
    TestRoot root;
    Answers answers;
    int every = 2;
    class Options : public Page {
    public:
        // A local class can't use the variables of the function around it, so the number is handed
        // in.
        explicit Options(int& every) : Page(1538) {
            setWindowTitle(ToQt("Frames"));
            SetContents(Form({{"Print &every:", Make<SpinBox>(2652)}}));
            Bind(2652, every, 2, 20);
        }
    };
    const auto options = [&] { return new Options(every); };
    InNextDialog([](QDialog& dialog) {
        Control<QComboBox>(dialog, 1002)->setCurrentText(ToQt("A3"));
        Click(dialog, 1004);
        // 1 is below the range of 2 to 20, so accepting must fail and leave the dialog open; 3 is
        // then taken.
        Type(dialog, 2652, "1");
        SavePicture(dialog, "print_setup");
        Click(dialog, 1);
        EXPECT_TRUE(dialog.isVisible());
        Type(dialog, 2652, "3");
        Click(dialog, 1);
    });
    EXPECT_TRUE(SetUpPrinter(nullptr, options));
    EXPECT_EQ(every, 3);
    InNextDialog([](QDialog& dialog) {
        EXPECT_EQ(FromQt(Control<QComboBox>(dialog, 1002)->currentText()), "A3");
        EXPECT_TRUE(Control<QRadioButton>(dialog, 1004)->isChecked());
        // The choice outlives the dialog, so without these two lines A3 and 1004 would reach later
        // tests in this process.
        Control<QComboBox>(dialog, 1002)->setCurrentText(ToQt("A4"));
        Click(dialog, 1003);
        Click(dialog, 1);
    });
    EXPECT_TRUE(SetUpPrinter(nullptr));
}

}  // namespace
}  // namespace platform
