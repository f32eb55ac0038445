/*
 * These tests drive property sheets and wizards as a person would, by keys, clicks and typed text,
 * and check which page is in front, what the bound values hold and which pages were accepted. The
 * pages write into a Sheet, which each test declares before the dialog so that it outlives the
 * pages. Typed values reach the Sheet when a page is left or the dialog is applied or closed, and
 * the record of accepted values shows which pages were asked, and in what order.
 */
#include "platform/window/property_sheet.h"

#include <QApplication>
#include <QComboBox>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QTabBar>
#include <QTest>

#include <gmock/gmock.h>

#include "platform/testing/test_root.h"
#include "platform/window/spin_box.h"
#include "platform/window/testing/window_testing.h"
#include "platform/window/wizard_sheet.h"

namespace platform {
namespace {

using testing::ElementsAre;

// Both references point outside the page, so the int and the vector must live as long as the page
// does.
class NumberPage : public Page {
public:
    NumberPage(int& value, std::vector<int>& accepted) : Page(210), m_value(value), m_accepted(accepted) {
        SetContents(Column({Form({{"&Number of frames:", Make<SpinBox>(1001)}}), Stretch()}));
        // The range is what the tests use to hold a page in front: 9 may be left, while 10 and 77
        // may not.
        Bind(1001, m_value, 1, 9);
    }
    // Records the value instead of the page, so one vector tells which pages were asked, in what
    // order, and what they had saved by then.
    void Accept() override { m_accepted.push_back(m_value); }

private:
    int& m_value;
    std::vector<int>& m_accepted;
};

// The values start out different, 1, 2 and 3, so that a number found later tells which page it
// came from.
struct Sheet {
    TestRoot root;
    Answers answers;
    int values[3] = {1, 2, 3};
    std::vector<int> accepted;

    // At most three pages, as there are three titles and three values.
    void AddPages(Pages& sheet, int count) {
        static constexpr std::string_view kTitles[] = {"General", "Advanced", "Thumbnail"};
        for (int i = 0; i < count; ++i) {
            // The page is made later, when it is first shown. Hence `i` is copied, and the Sheet
            // must stay where it is.
            sheet.AddPage(kTitles[i], [this, i] { return new NumberPage(values[i], accepted); });
        }
    }
};

// A combo box takes keys for text.
TEST(PropertySheet, KeysAndAListOfTitlesLeadToOtherPages) {
    Sheet pages;
    PropertySheet sheet(150, "Properties");
    pages.AddPages(sheet, 2);
    std::string color = "Green";
    sheet.AddPage("Color", [&] {
        auto* page = new Page(211);
        auto* choice = Make<QComboBox>(1001);
        TakeTyped(*choice);
        choice->addItems({ToQt("Amber"), ToQt("Red"), ToQt("Green")});
        page->SetContents(Column({choice}));
        page->Bind(1001, color);
        return page;
    });
    sheet.ListTitles();
    // With page 1 out of reach, Ctrl+Tab has to go from 0 to 2, and from there round to 0.
    sheet.EnablePage(1, false);
    sheet.show();
    // Without an active window no widget has the focus, and focusWidget() below would give null.
    ASSERT_TRUE(QTest::qWaitForWindowActive(&sheet));
    // Looks up the focus at each press, since a change of page moves it.
    const auto press = [](Qt::Key key, Qt::KeyboardModifiers with = Qt::NoModifier) {
        QTest::keyClick(QApplication::focusWidget(), key, with);
    };
    press(Qt::Key_Tab, Qt::ControlModifier);
    EXPECT_EQ(sheet.ActiveIndex(), 2);
    press(Qt::Key_Tab, Qt::ControlModifier);
    EXPECT_EQ(sheet.ActiveIndex(), 0);

    auto* titles = sheet.findChild<QListWidget*>();
    titles->setCurrentRow(2);
    EXPECT_EQ(sheet.ActiveIndex(), 2);
    titles->setCurrentRow(0);
    // 77 is beyond 9, so the sheet must refuse the new row and also set the list back to row 0,
    // where the list itself had already moved on.
    Type(*sheet.ActivePage(), 1001, "77");
    titles->setCurrentRow(2);
    EXPECT_EQ(sheet.ActiveIndex(), 0) << "the page in front has a value that does not do";
    EXPECT_EQ(titles->currentRow(), 0);
    Type(*sheet.ActivePage(), 1001, "7");
    titles->setCurrentRow(2);

    // Return is pressed with the text of the combo box selected. It must close the sheet from
    // there and leave the entry alone.
    FocusAndSelect(*Control<QComboBox>(*sheet.ActivePage(), 1001));
    press(Qt::Key_Return);
    EXPECT_FALSE(sheet.isVisible());
    EXPECT_EQ(color, "Green") << "Enter takes no other entry for the selected text";
}

TEST(PropertySheet, MakesPagesWhenTheyAreShownAndAsksOnlyThose) {
    Sheet pages;
    PropertySheet sheet(150, "Properties", nullptr, {kOk, kCancel, kApply});
    pages.AddPages(sheet, 3);
    sheet.show();
    // Goes past page 1, whose function is therefore never called; PageAt(1) stays null.
    EXPECT_TRUE(sheet.SetActive(2));
    EXPECT_FALSE(sheet.PageAt(1));
    SavePicture(sheet, "property_sheet");
    Type(*sheet.ActivePage(), 1001, "7");
    Click(sheet, 1);
    EXPECT_FALSE(sheet.isVisible());
    // 1 comes from the first page and 7 from the third. The 2 of the page that was never made is
    // missing.
    EXPECT_THAT(pages.accepted, ElementsAre(1, 7));
}

TEST(PropertySheet, StaysOnAPageThatRefusesToBeLeft) {
    Sheet pages;
    PropertySheet sheet(150, "Properties");
    pages.AddPages(sheet, 2);
    sheet.show();
    // One above the upper limit.
    Type(*sheet.ActivePage(), 1001, "10");
    // Changes the tab widget directly, not through SetActive(), so the sheet has to notice the
    // change and turn it back.
    sheet.findChild<QTabWidget*>()->setCurrentIndex(1);
    EXPECT_EQ(sheet.ActiveIndex(), 0);
    EXPECT_EQ(sheet.findChild<QTabWidget*>()->currentIndex(), 0);
    // Matches the whole list, so a second message for the same refusal would fail here.
    EXPECT_THAT(pages.answers.Texts(), ElementsAre("Enter a whole number from 1 to 9."));
    // The same value also keeps the sheet from closing with button 1.
    Click(sheet, 1);
    EXPECT_TRUE(sheet.isVisible());
    Type(*sheet.ActivePage(), 1001, "9");
    sheet.findChild<QTabWidget*>()->setCurrentIndex(1);
    EXPECT_EQ(sheet.ActiveIndex(), 1);
    // The page in front is the one that goes, so its neighbour has to take its place.
    sheet.RemovePage(1);
    EXPECT_EQ(sheet.ActiveIndex(), 0);
    sheet.reject();
    // Page 0 had saved its 9 when it was left, but saving is not accepting.
    EXPECT_TRUE(pages.accepted.empty());
}

TEST(PropertySheet, GivesBackAtCancelWhatItsPagesHadSaved) {
    Sheet pages;
    PropertySheet sheet(150, "Properties", nullptr, {kOk, kCancel, kApply});
    pages.AddPages(sheet, 3);
    auto* apply = sheet.Control<QPushButton>(kApply.number);
    sheet.show();
    EXPECT_FALSE(apply->isEnabled());
    Type(*sheet.ActivePage(), 1001, "4");
    EXPECT_TRUE(apply->isEnabled()) << "a change is enough";
    // From here on, Cancel leads back to 4 and no longer to the 1 that the page began with.
    Click(sheet, kApply.number);
    EXPECT_FALSE(apply->isEnabled());
    Type(*sheet.ActivePage(), 1001, "5");
    EXPECT_TRUE(sheet.SetActive(1));
    Type(*sheet.ActivePage(), 1001, "6");
    EXPECT_TRUE(sheet.SetActive(2));
    // Leaving a page writes its value at once, before anything is applied: 5 and 6 are there, and
    // the third page is unchanged.
    EXPECT_THAT(pages.values, ElementsAre(5, 6, 3)) << "other pages can go by them";
    sheet.RemovePage(1);
    Click(sheet, 2);
    // The first value returns to the 4 that was applied, the second to its original 2, although
    // its page was removed before Cancel.
    EXPECT_THAT(pages.values, ElementsAre(4, 2, 3));
}

TEST(PropertySheet, TakesPagesInBetweenAndAfterTheLastWasTakenOut) {
    Sheet pages;
    PropertySheet sheet(150, "Properties");
    // `value` is copied because the function may run after add() has returned, when the parameter
    // is gone.
    auto add = [&](int index, int value) {
        sheet.InsertPage(index, "Page", [&, value] { return new NumberPage(pages.values[value], pages.accepted); });
    };
    add(0, 2);
    sheet.show();
    Page* last = sheet.ActivePage();
    // Two pages go in before the one in front. It must remain the same object while its index
    // grows from 0 to 2.
    add(0, 0);
    add(1, 1);
    EXPECT_EQ(sheet.ActivePage(), last);
    EXPECT_EQ(sheet.ActiveIndex(), 2);
    EXPECT_TRUE(sheet.EnablePage(0, false));
    // Page 2 is in front and page 0 is already disabled, so only page 1 can follow.
    EXPECT_TRUE(sheet.EnablePage(2, false));
    EXPECT_EQ(sheet.ActiveIndex(), 1) << "the first page cannot be shown";
    EXPECT_FALSE(sheet.EnablePage(1, false)) << "no other is left";
    while (sheet.PageCount() > 0) sheet.RemovePage(0);
    // The sheet is still open but empty, so the new page has to come to the front without being
    // asked for.
    add(0, 1);
    ASSERT_TRUE(sheet.ActivePage());
    EXPECT_EQ(sheet.ActivePage()->Control<SpinBox>(1001)->value(), 2);
    Click(sheet, 1);
    // Only the page added last is accepted; those taken out before leave no entry.
    EXPECT_THAT(pages.accepted, ElementsAre(2));
}

// A page that has a field of its own and two NumberPages in tabs within it. Their controls use
// 1001 again, so tests must address them through the inner ActivePage().
class OutputPage : public TabbedPage {
public:
    OutputPage(int& rows, Sheet& pages) : TabbedPage(220) {
        SetContents(Column({Form({{"&Rows:", Make<SpinBox>(1010)}}), Tabs(), Make<QPushButton>(1011, "&Clear")}));
        Bind(1010, rows, 0, 99);
        pages.AddPages(*this, 2);
    }
};

TEST(PropertySheet, HasPagesWithPagesOfTheirOwn) {
    Sheet pages;
    int rows = 16;
    PropertySheet sheet(150, "Properties", nullptr, {kOk, kCancel, kApply});
    sheet.AddPage("&Output", [&] { return new OutputPage(rows, pages); });
    sheet.AddPage("&Last", [&] { return new NumberPage(pages.values[2], pages.accepted); });
    sheet.show();
    SavePicture(sheet, "pages_in_page");
    EXPECT_FALSE(sheet.Control<QPushButton>(kApply.number)->isEnabled());
    // The cast throws if another page is in front, which ends the test here.
    auto& output = dynamic_cast<OutputPage&>(*sheet.ActivePage());
    // The outer page's own field is fine. The refusal must come up from the page inside it.
    Type(*output.ActivePage(), 1001, "10");
    EXPECT_FALSE(sheet.SetActive(1)) << "the page within refuses";
    Type(*output.ActivePage(), 1001, "7");
    // A change on an inner page must reach the Apply button of the outer sheet.
    EXPECT_TRUE(sheet.Control<QPushButton>(kApply.number)->isEnabled());
    EXPECT_TRUE(output.SetActive(1));
    Type(*output.ActivePage(), 1001, "8");
    Type(output, 1010, "17");
    EXPECT_TRUE(sheet.SetActive(1));
    // Leaving the outer page saves both inner pages, 7 and 8, along with its own field.
    EXPECT_THAT(pages.values, ElementsAre(7, 8, 3));
    EXPECT_EQ(rows, 17);
    Click(sheet, 2);
    // Cancel reaches just as deep and restores the inner values and the rows.
    EXPECT_THAT(pages.values, ElementsAre(1, 2, 3));
    EXPECT_EQ(rows, 16);
    // The sheet is used again after Cancel, and its pages must then accept the restored values.
    sheet.show();
    Click(sheet, 1);
    EXPECT_THAT(pages.accepted, ElementsAre(1, 2, 3)) << "pages within come first";
}

// What the Tab key reaches, each as its number or the text of its tab.
std::vector<std::string> TabOrder() {
    std::vector<std::string> order;
    QWidget* first = QApplication::focusWidget();
    // Presses Tab until the focus is back where it began, so a caller can go on from the same
    // widget. The limit of 20 ends the loop if the focus never returns.
    do {
        QWidget* at = QApplication::focusWidget();
        auto* tabs = qobject_cast<QTabBar*>(at);
        order.push_back(tabs ? FromQt(tabs->tabText(tabs->currentIndex())) : std::to_string(NumberOf(*at)));
        QTest::keyClick(at, Qt::Key_Tab);
    } while (QApplication::focusWidget() != first && order.size() < 20);
    return order;
}

TEST(PropertySheet, TabLeadsFromTheTabToTheFieldsToTheButtons) {
    Sheet pages;
    int rows = 16;
    PropertySheet sheet(150, "Properties");
    sheet.AddPage("First", [&] { return new NumberPage(pages.values[2], pages.accepted); });
    sheet.AddPage("Output", [&] { return new OutputPage(rows, pages); });
    // Set up before exec(), which does not return until the dialog is closed.
    InNextDialog([](QDialog&) {
        EXPECT_THAT(TabOrder(), ElementsAre("1001", "1", "2", "First"));
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Tab, Qt::ControlModifier);
        // The inner tab and its field stand between the two controls of the outer page; the outer
        // tab comes last.
        EXPECT_THAT(TabOrder(), ElementsAre("1010", "General", "1001", "1011", "1", "2", "Output"));
    });
    sheet.exec();
}

// Nothing that is hidden takes the focus.
TEST(PropertySheet, TabLeadsRoundWhereThereAreNoTabs) {
    Sheet pages;
    int rows = 16;
    // Takes the common base, so the sheet and the wizard get the same pages.
    const auto addPages = [&](Pages& sheet) {
        sheet.AddPage("First", [&] { return new NumberPage(pages.values[2], pages.accepted); });
        sheet.AddPage("Second", [&] { return new OutputPage(rows, pages); });
    };
    PropertySheet sheet(150, "Properties");
    addPages(sheet);
    sheet.ListTitles();
    // Gives the list a number by which TabOrder() can name it.
    SetNumber(*sheet.findChild<QListWidget*>(), 1000);
    InNextDialog([](QDialog&) {
        EXPECT_THAT(TabOrder(), ElementsAre("1001", "1", "2", "1000"));
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Tab, Qt::ControlModifier);
        EXPECT_THAT(TabOrder(), ElementsAre("1010", "General", "1001", "1011", "1", "2", "1000"));
    });
    sheet.exec();

    WizardSheet wizard(151, "New Command");
    addPages(wizard);
    InNextDialog([](QDialog& dialog) {
        // No tab is listed for the wizard's own pages. On the first page 12324 is reached; on the
        // last, 12323 and 12325 are there instead.
        EXPECT_THAT(TabOrder(), ElementsAre("1001", "12324", "2"));
        Click(dialog, kNext.number);
        EXPECT_THAT(TabOrder(), ElementsAre("1010", "General", "1001", "1011", "12323", "12325", "2"));
    });
    wizard.exec();
}

// A wizard whose first page decides how many pages follow it.
class GrowingWizard : public WizardSheet {
public:
    explicit GrowingWizard(Sheet& pages) : WizardSheet(151, "New Command"), m_pages(pages) {
        m_pages.AddPages(*this, 1);
    }

private:
    void Advance(int from) override {
        // Only leaving the first page rebuilds the rest. Doing so from a later page would remove
        // that page while it is in use.
        if (from > 0) return;
        while (PageCount() > 1) RemovePage(1);
        // The titles and values start again at 0, so the first page added shares values[0] with
        // the page that asked for the number.
        m_pages.AddPages(*this, m_pages.values[0]);
    }

    Sheet& m_pages;
};

TEST(WizardSheet, ChangesThePagesThatFollow) {
    Sheet pages;
    GrowingWizard wizard(pages);
    wizard.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&wizard));  // or keys are no shortcuts
    Type(*wizard.ActivePage(), 1001, "2");
    Click(wizard, kNext.number);
    Click(wizard, kBack.number);
    Type(*wizard.ActivePage(), 1001, "1");
    Click(wizard, kNext.number);
    // First two pages followed, then one. Three or more here would mean that the pages of the
    // first round were still there.
    EXPECT_EQ(wizard.PageCount(), 2);
    SavePicture(wizard, "wizard");
    QTest::keyClick(wizard.ActivePage(), Qt::Key_Tab, Qt::ControlModifier);
    EXPECT_EQ(wizard.ActiveIndex(), 1) << "pages follow each other";
    // What is typed takes the place of what the first field holds, after a message, too.
    QTest::keyClicks(wizard.focusWidget(), ToQt("99"));
    Click(wizard, kFinish.number);
    EXPECT_TRUE(wizard.isVisible());
    QTest::keyClicks(wizard.focusWidget(), ToQt("5"));
    Click(wizard, kFinish.number);
    EXPECT_FALSE(wizard.isVisible());
    // Two pages are accepted, and both read values[0], which the second page had set to 5.
    EXPECT_THAT(pages.accepted, ElementsAre(5, 5));
}

}  // namespace
}  // namespace platform
