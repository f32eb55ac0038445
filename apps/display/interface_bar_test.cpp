/*
 * Drives the bar with real clicks on files in a test folder and compares the fields with what was
 * clicked. Two interfaces hold the same teams and players, so a value taken from the wrong side or
 * a stale list shows up in the team or number. The fixture writes the files first, then builds the
 * bar and asks for two fields; the test then mixes actions at random.
 */
#include "apps/display/interface_bar.h"

#include <QMainWindow>
#include <QTest>
#include <random>

#include <gtest/gtest.h>

#include "apps/display/console_commands.h"
#include "platform/files/file.h"
#include "platform/testing/test_root.h"
#include "platform/window/testing/window_testing.h"
#include "services/sign/sign_testing.h"

namespace display {
namespace {

using namespace platform;

// Two sources of data with a team in common.
class InterfaceBarTest : public testing::Test {
protected:
    InterfaceBarTest() {
        signservice::SuiteKey("File Locations").SetText("DataPath", "C:\\Data");
        for (const char* folder : {"C:\\Data", "C:\\Data\\Stats Interface"}) MakeFolder(folder);
        for (const char* interface : {"Hockey", "Baseball"}) {
            // Folder() and AddTeam() work on m_interface, so it is set first; after the loop it is
            // Baseball, which is shown at the start.
            m_interface = interface;
            MakeFolder(Folder());
            // This makes the name of the chosen file the value of the field Team, while Number
            // comes from the column of that title.
            WriteWhole(Folder() + "\\Interface.ini", "[Configuration]\nComboBoxField=Team\n");
            for (const char* team : {"Bears", "Lions"}) AddTeam(team);
        }
        // The command must exist before the bar binds its Accept button to it.
        m_commands.Add({{kAcceptFields}});
        m_bar = new InterfaceBar(m_commands);
        m_window.setCentralWidget(m_bar);
        m_window.resize(800, 400);
        Look(m_interface);
        m_window.show();
        m_bar->AskForFields({"Team", "Number"}, {"", ""});
    }

    std::string Folder() const { return "C:\\Data\\Stats Interface\\" + m_interface; }
    void AddTeam(const std::string& team) {
        WriteWhole(Folder() + "\\" + team + ".lci", "Number\tName\n7\tSmith\n12\tJones\n28\tBrown\n");
    }
    void Look(const std::string& interface) {
        m_interface = interface;
        m_bar->ShowLists(interface);
    }
    QComboBox& Teams(int side) { return *Control<QComboBox>(m_window, InterfaceBar::kFirstFiles + side); }
    void ChooseTeam(int side, int team) {
        Teams(side).setCurrentIndex(team);
        // setCurrentIndex alone does not emit activated, which the bar waits for.
        Q_EMIT Teams(side).activated(team);
    }
    void ClickRow(int side, int row) {
        auto* list = Control<ListView>(m_window, InterfaceBar::kFirstRows + side);
        const QRect place = list->visualRect(list->model()->index(row, 0));
        QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, place.center());
    }
    std::string Asked() {
        std::vector<std::string> values = {"", ""};
        m_bar->Fields().CollectValues(values);
        return values[0] + " " + values[1];
    }

    TestRoot m_root;
    QMainWindow m_window;
    Commands m_commands{m_window};
    InterfaceBar* m_bar = nullptr;
    std::string m_interface;
};

// In whatever order the operator clicks, looks at other pages in between, and the source sends lists of more teams.
TEST_F(InterfaceBarTest, AsksForThePlayerThatWasClickedLast) {
    const char* numbers[] = {"7", "12", "28"};
    std::map<std::string, std::array<std::string, 2>> shown;
    // A fixed seed repeats the same steps in every run, so a failing step can be found again by
    // its number.
    std::mt19937 random(7);
    const auto any = [&](int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
    for (int step = 0; step < 300; ++step) {
        SCOPED_TRACE(step);
        const int side = any(2), action = any(16);
        // Step 5 would add "Ants 295". By alphabet that stands before Bears, so a choice kept by
        // index instead of name would slip to another team.
        if (action == 0) AddTeam(Format("Ants %d", 300 - step));
        if (action < 3) {
            // Actions 1 and 2 change to the other interface; action 0 shows Baseball, which may be
            // the one already shown.
            Look(action > 0 && m_interface == "Baseball" ? "Hockey" : "Baseball");
            for (int each : {0, 1}) {
                const std::string& team = shown[m_interface][static_cast<size_t>(each)];
                // Empty means that this interface has not been recorded yet, so there is nothing
                // to compare.
                ASSERT_TRUE(team.empty() || team == FromQt(Teams(each).currentText())) << team;
            }
        } else if (action == 3) {
            ChooseTeam(side, any(Teams(side).count()));
        } else {
            const int row = any(3);
            ClickRow(side, row);
            // Clicking row 1 beside Lions must give "Lions 12", whichever side was used before.
            ASSERT_EQ(Asked(), FromQt(Teams(side).currentText()) + " " + numbers[row]);
        }
        shown[m_interface] = {FromQt(Teams(0).currentText()), FromQt(Teams(1).currentText())};
    }
}

}  // namespace
}  // namespace display
