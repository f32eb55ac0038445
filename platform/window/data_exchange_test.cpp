/*
 * Tests the binding of moments, decimals and list choices on real dialogs: values are bound and
 * shown, and what is saved from the controls is compared. The last test binds values to unfit
 * controls and expects the program to end with a message that names the control.
 */
#include "platform/window/data_exchange.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDateEdit>
#include <QDoubleSpinBox>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QTimeEdit>

#include <gmock/gmock.h>

#include "platform/testing/test_root.h"
#include "platform/window/dialog.h"
#include "platform/window/testing/window_testing.h"

namespace platform {
namespace {

using testing::ElementsAre;

TEST(DataExchange, KeepsThePartOfAMomentThatTheControlDoesNotShow) {
    TestRoot root;
    Dialog dialog(1, "Start");
    dialog.SetContents(Column({Make<QDateEdit>(1001), Make<QTimeEdit>(1002)}));
    std::tm date{};
    date.tm_year = 124, date.tm_mon = 1, date.tm_mday = 29, date.tm_hour = 23, date.tm_min = 59, date.tm_sec = 58;
    std::tm time{};
    time.tm_hour = 6;
    dialog.Bind(1001, date);
    dialog.Bind(1002, time);
    dialog.ShowData();
    EXPECT_EQ(dialog.Control<QDateEdit>(1001)->date(), QDate(2024, 2, 29));
    EXPECT_EQ(dialog.Control<QTimeEdit>(1002)->time(), QTime(6, 0)) << "a time without a date";
    dialog.Control<QDateEdit>(1001)->setDate(QDate(2025, 3, 1));
    dialog.Control<QTimeEdit>(1002)->setTime(QTime(7, 30));
    EXPECT_TRUE(dialog.SaveData());
    // 1 March 2025 is a Saturday, 6 counted from Sunday as 0, and 31 + 28 days of that year come
    // before it, hence 59.
    EXPECT_THAT((std::vector{date.tm_year, date.tm_mon, date.tm_mday, date.tm_wday, date.tm_yday}),
                ElementsAre(125, 2, 1, 6, 59));
    EXPECT_EQ(date.tm_hour, 23);
    EXPECT_EQ(time.tm_hour * 60 + time.tm_min, 7 * 60 + 30);
    // The time control shows no date, so day 0 has to come through saving unchanged.
    EXPECT_EQ(time.tm_mday, 0);
}

TEST(DataExchange, TakesDecimalsWithinTheirRange) {
    TestRoot root;
    Answers answers;
    Dialog dialog(1, "Gamma");
    dialog.SetContents(Column({Make<QLineEdit>(1001), Make<QDoubleSpinBox>(1002)}));
    double gamma = 0.1;
    double offset = -5.5;
    dialog.Bind(1001, gamma, 0.1, 4);
    dialog.Bind(1002, offset, -12, 14);
    dialog.ShowData();
    EXPECT_EQ(FromQt(dialog.Control<QLineEdit>(1001)->text()), "0.1");
    EXPECT_EQ(dialog.Control<QDoubleSpinBox>(1002)->value(), -5.5);
    // 4.01 is just above the upper bound; the others give no number that lies in the range.
    for (const char* wrong : {"4.01", "", "two", "nan"}) {
        Type(dialog, 1001, wrong);
        EXPECT_FALSE(dialog.SaveData()) << wrong;
    }
    EXPECT_EQ(answers.Texts().back(), "Enter a number from 0.1 to 4.");
    Type(dialog, 1001, "2.2");
    EXPECT_TRUE(dialog.SaveData());
    EXPECT_EQ(gamma, 2.2);
}

TEST(DataExchange, TakesWhatIsChosenInLists) {
    TestRoot root;
    Dialog dialog(1, "Signs");
    dialog.SetContents(Column({Make<QListWidget>(1001), Make<QListWidget>(1002), Make<QListWidget>(1003)}));
    for (int number : {1001, 1002, 1003}) {
        dialog.Control<QListWidget>(number)->addItems({ToQt("Main"), ToQt("North"), ToQt("South")});
    }
    auto& several = *dialog.Control<QListWidget>(1003);
    several.setSelectionMode(QAbstractItemView::ExtendedSelection);
    int row = 1;
    std::string name = "South";
    std::vector<int> rows = {0, 2};
    dialog.Bind(1001, row);
    dialog.Bind(1002, name);
    dialog.Bind(1003, rows);
    dialog.ShowData();
    // Spoils the variables, so that the right values afterwards can only have come from the
    // controls.
    row = -1, name = "", rows = {};
    EXPECT_TRUE(dialog.SaveData());
    EXPECT_EQ(row, 1);
    EXPECT_EQ(name, "South");
    EXPECT_THAT(rows, ElementsAre(0, 2));
    // Nothing chosen is a valid state: the row becomes -1 and the vector empty.
    several.clearSelection();
    dialog.Control<QListWidget>(1001)->clearSelection();
    EXPECT_TRUE(dialog.SaveData());
    EXPECT_EQ(row, -1);
    EXPECT_TRUE(rows.empty());
}

TEST(DataExchangeDeathTest, AValueStopsAtAControlThatCannotHoldIt) {
    // This style runs the test program anew for each death instead of going on from a fork, which
    // matters once threads are running.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    int number = 0;
    double decimal = 0;
    bool yes = false;
    std::tm time{};
    auto bind = [](auto& value) {
        Dialog dialog(1, "Signs");
        dialog.SetContents(Column({Make<QCheckBox>(1001), Make<QComboBox>(1002), Make<QLabel>(1003)}));
        // The type picks the unfit control: int the check box, bool the label, double and tm the
        // combo box. decltype gives reference types here, since value is a reference parameter.
        const int control = std::is_same_v<decltype(value), int&>    ? 1001
                            : std::is_same_v<decltype(value), bool&> ? 1003
                                                                     : 1002;
        dialog.Bind(control, value);
    };
    EXPECT_DEATH(bind(number), "\"Signs\": control 1001 is a QCheckBox, which cannot hold a whole number");
    EXPECT_DEATH(bind(decimal), "control 1002 is a QComboBox, which cannot hold a decimal number");
    EXPECT_DEATH(bind(yes), "control 1003 is a QLabel, which cannot hold yes or no");
    // Bind for a moment asks Control for a QDateTimeEdit outright, so the search for the control
    // ends the program, with a message of its own.
    EXPECT_DEATH(bind(time), "no control 1002 that is a QDateTimeEdit");
}

}  // namespace
}  // namespace platform
