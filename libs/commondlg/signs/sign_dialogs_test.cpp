// The dialogs that ask a sign service and tell it what to do.
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QSlider>
#include <QTest>

#include <gmock/gmock.h>

#include "libs/commondlg/signs/dimming_dialog.h"
#include "libs/commondlg/signs/sign_rows.h"
#include "libs/commondlg/signs/window_control_dialog.h"
#include "libs/signclient/signclient.h"
#include "platform/base/text.h"
#include "platform/link/call_server.h"
#include "platform/testing/test_root.h"
#include "platform/time/event.h"
#include "platform/window/loop.h"
#include "platform/window/spin_box.h"
#include "platform/window/testing/window_testing.h"

namespace {

using namespace platform;
using namespace signclient;
using testing::ElementsAre;
using testing::IsEmpty;

TEST(SignRows, AreFoundByTheNameThatIsTyped) {
    SignRows rows;
    for (const char* row : {"Local", "    Main", "    Hall", "North (2)", "    Haven"})
        rows.appendRow(new QStandardItem(ToQt(row)));
    // The search begins at row 1 and wraps round, so "l" reaches row 0 last of all, and "ha" finds
    // row 2 before row 4. "north (" shows that a bracket is taken literally and not as part of a
    // pattern, and "a" that only the beginning of a name counts: the a in Main is no match.
    for (const auto& [typed, found] : {std::pair("hav", 4), {"m", 1}, {"north (", 3}, {"ha", 2}, {"l", 0}, {"a", -1}}) {
        const auto matches =
            rows.match(rows.index(1, 0), Qt::DisplayRole, ToQt(typed), 1, Qt::MatchStartsWith | Qt::MatchWrap);
        EXPECT_EQ(matches.isEmpty() ? -1 : matches[0].row(), found) << typed;
    }
}

// Runs a sign service inside the test. Its handlers answer with fixed texts and note in m_told
// what a dialog has told them; the event and m_refuses let a test hold back or refuse an answer.
class SignDialogs : public testing::Test {
protected:
    SignDialogs() {
        m_service.Answer(lxssPing, [] {});
        m_service.Answer(lxssGetConfig, [this](std::string_view sign, OutBytes& config) {
            m_mayAnswer.Wait();
            return config.SetText(sign == "Annex" ? "16\t32\t1\t1\t\t0\t0\t0\t0" : m_config);
        });
        m_service.Answer(lxssSetDimming, [this](std::string_view sign, int32_t mode, int32_t value) {
            m_told.push_back(Format("%s %d %d", std::string(sign).c_str(), mode, value));
            // Set after the note is made, so a test that sees the flag knows the note is there
            // without reading m_told from another thread.
            m_isDimmed = true;
            return !m_refuses;
        });
        m_service.Answer(lxssListWindows, [](std::string_view, OutBytes& windows) {
            // Window 1 shows Annex at row 2 and column 8 counted from 0, which the dialog shows as
            // 3 and 9. The other fifteen have a blank for a name, which Read trims to nothing.
            std::string text = "Annex\t1\t2\t8\n";
            for (int i = 1; i < 16; ++i) text += " \t0\t0\t0\n";
            return windows.SetText(text);
        });
        m_service.Answer(lxssWindowEnable, [this](std::string_view, int32_t window, int32_t enable) {
            // Closing is not noted, so windows that stay closed leave no trace in m_told; nor does
            // a move to 0 0 below.
            if (enable) m_told.push_back(Format("open %d", window));
        });
        m_service.Answer(lxssWindowMove, [this](std::string_view, int32_t window, int32_t row, int32_t column) {
            if (row || column) m_told.push_back(Format("move %d %d %d", window, row, column));
        });
        EXPECT_EQ(m_service.Start(), 0u);
    }
    // Comes before the members are destroyed, as work still under way may use them.
    ~SignDialogs() override { FinishWork(); }

    TestRoot m_root;
    std::string m_config = "32\t128\t1\t1\t\t1\t1\t200\t-5";  // manual bright
    Event m_mayAnswer{Event::Manual, true};
    std::vector<std::string> m_told;  // by other threads, until they have been answered
    std::atomic<bool> m_isDimmed = false;
    std::atomic<bool> m_refuses = false;
    // Declared last and so destroyed first, while the event, the flags and m_told that its
    // handlers use still exist.
    CallServer m_service{kSignService};
};

TEST_F(SignDialogs, DimASign) {
    Answers answers;
    CLxCmnDlgDimmingCtrl dialog("Local", "Main");
    InNextDialog([&](QDialog& open) {
        ASSERT_TRUE(QTest::qWaitFor([&] { return Control<QRadioButton>(open, 1111)->isChecked(); }));
        EXPECT_EQ(Control<QSlider>(open, 1115)->value(), 200);
        EXPECT_FALSE(Control<QWidget>(open, 1116)->isEnabled());
        EXPECT_FALSE(Control<QWidget>(open, 3)->isEnabled());
        SavePicture(open, "dimming");
        Click(open, 1113);
        Click(open, 3);
        EXPECT_TRUE(QTest::qWaitFor([&] { return m_isDimmed.load(); }));
        EXPECT_FALSE(Control<QWidget>(open, 3)->isEnabled());

        Click(open, 1112);
        Control<QSlider>(open, 1116)->setValue(-20);
        // The refused attempt still appears in m_told, because the handler makes its note before
        // it answers.
        m_refuses = true;
        Click(open, 1);
        EXPECT_TRUE(QTest::qWaitFor([&] { return answers.Texts().size() == 1; }));
        EXPECT_TRUE(open.isVisible()) << "the sign has not taken it";
        m_refuses = false;
        Click(open, 1111);
        Click(open, 1);
        EXPECT_TRUE(QTest::qWaitFor([&] { return !open.isVisible(); }));
    });
    EXPECT_EQ(dialog.exec(), QDialog::Accepted);
    EXPECT_THAT(m_told, ElementsAre("Main 3 0", "Main 2 -20", "Main 5 200"));
}

TEST_F(SignDialogs, TellNothingThatNobodyHasChosen) {
    // Keeps the setup from arriving before OK is clicked, so the dialog has no choice to pass on.
    m_mayAnswer.Reset();
    CLxCmnDlgDimmingCtrl dialog("Local", "Main");
    InNextDialog([&](QDialog& open) { Click(open, 1); });
    EXPECT_EQ(dialog.exec(), QDialog::Accepted);
    // Must come before FinishWork, since the handler may still be waiting at the event.
    m_mayAnswer.Set();
    FinishWork();
    EXPECT_THAT(m_told, IsEmpty());
}

TEST_F(SignDialogs, MoveWindows) {
    Answers answers;
    CLxCmnDlgWindowControl dialog("Local", "Main");
    InNextDialog([&](QDialog& open) {
        ASSERT_TRUE(QTest::qWaitFor([&] { return Control<QWidget>(open, 1)->isEnabled(); }));
        auto *row = Control<SpinBox>(open, 1031), *column = Control<SpinBox>(open, 1039);
        EXPECT_EQ(row->value(), 3);
        EXPECT_EQ(column->value(), 9);
        SavePicture(open, "window_control");
        // An even row fails on this quad sign, 33 lies past the last row 31, and the third try
        // passes. Annex has 16 rows, so the least row is 2 - 16 = -14, moved to the odd -13. The
        // service is told places counted from 0, hence -14 and -8.
        row->setValue(4);
        Click(open, 1);
        row->setValue(33);
        Click(open, 1);
        row->setValue(-13);
        column->setValue(-7);
        Click(open, 1);
        EXPECT_TRUE(QTest::qWaitFor([&] { return !open.isVisible(); }));
    });
    EXPECT_EQ(dialog.exec(), QDialog::Accepted);
    EXPECT_THAT(answers.Texts(), ElementsAre("For Quad color signs, row must be on odd boundry",
                                             "Enter a whole number from -13 to 31."));
    EXPECT_THAT(m_told, ElementsAre("open 1", "move 1 -14 -8"));
}

TEST(WindowPlaces, LieOnTheGrid) {
    for (const auto& [typed, nearest] : std::map<int, int>{{12, 9}, {13, 17}, {-5, -7}, {1, 1}, {-7, -7}})
        EXPECT_EQ(NearestWindowColumn(typed), nearest) << typed;
    EXPECT_EQ(NearestWindowRow(LX_QUAD16, 4), 5);
    EXPECT_EQ(NearestWindowRow(LX_MONO1, 4), 4);
    const struct {
        int place, step, next;
    } steps[] = {{1, 8, 9}, {9, -8, 1}, {1, -8, -7}, {5, 2, 7}, {5, -2, 3}, {5, 1, 6}, {5, -1, 4}};
    for (const auto& s : steps) EXPECT_EQ(NextWindowPlace(s.place, s.step), s.next) << s.place << " " << s.step;
    EXPECT_EQ(WindowPlaceFault(LX_MONO1, 2, 2), "Columns must be on boundries of 8. (1 based)");
    EXPECT_EQ(WindowPlaceFault(LX_MONO1, 2, -7), "");
    // A picture 16 columns wide gives 8 - 16 = -8. That is a limit and not itself a place on the
    // grid: the arrows stop at -7.
    EXPECT_EQ(RangeOfWindow({.rows = 32, .columns = 128, .color = LX_QUAD16}, 16, 16).leastColumn, -8);
    EXPECT_EQ(RangeOfWindow({.rows = 32, .columns = 128}, 16, 16).leastRow, -14) << "its last row is seen";
}

}  // namespace
