#include "apps/display/interface_bar.h"

#include <QMainWindow>
#include <QTest>
#include <random>

#include <gtest/gtest.h>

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
        for (const auto& [interface, teams] : m_teams) {
            const std::string folder = "C:\\Data\\Stats Interface\\" + interface;
            MakeFolder(folder);
            WriteWhole(folder + "\\Interface.ini", "[Configuration]\nComboBoxField=Team\n");
            for (const std::string& team : teams)
                WriteWhole(folder + "\\" + team + ".lci", "Number\tName\n7\tSmith\n12\tJones\n28\tBrown\n");
        }
        m_commands.Add({{InterfaceBar::kAccept}});
        m_bar = new InterfaceBar(m_commands);
        m_window.setCentralWidget(m_bar);
        m_window.resize(800, 400);
        Look("Baseball");
        m_window.show();
        m_bar->AskForFields({"Team", "Number"}, {"", ""});
    }

    void Look(const std::string& interface) {
        m_interface = interface;
        m_bar->ShowLists(interface);
    }
    QComboBox& Teams(int side) { return *Control<QComboBox>(m_window, InterfaceBar::kFirstFiles + side); }
    void ChooseTeam(int side, int team) {
        Teams(side).setCurrentIndex(team);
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

    const std::map<std::string, std::vector<std::string>> m_teams = {{"Baseball", {"Bears", "Lions", "Owls"}},
                                                                     {"Hockey", {"Bears", "Wolves"}}};
    TestRoot m_root;
    QMainWindow m_window;
    Commands m_commands{m_window};
    InterfaceBar* m_bar = nullptr;
    std::string m_interface;
};

// In whatever order the operator clicks, and looks at other pages in between.
TEST_F(InterfaceBarTest, AsksForThePlayerThatWasClickedLast) {
    const char* numbers[] = {"7", "12", "28"};
    std::map<std::string, std::array<std::string, 2>> chosen;
    std::mt19937 random(7);
    const auto any = [&](size_t count) { return static_cast<int>(random() % count); };
    for (int step = 0; step < 300; ++step) {
        const int side = any(2);
        switch (any(8)) {
            case 0:
                Look(m_interface == "Hockey" ? "Baseball" : "Hockey");
                break;
            case 1: {
                const std::vector<std::string>& teams = m_teams.at(m_interface);
                const int team = any(teams.size());
                ChooseTeam(side, team);
                chosen[m_interface][static_cast<size_t>(side)] = teams[static_cast<size_t>(team)];
                break;
            }
            default: {
                const int row = any(3);
                ClickRow(side, row);
                ASSERT_EQ(Asked(), FromQt(Teams(side).currentText()) + " " + numbers[row]) << "step " << step;
            }
        }
        for (int each : {0, 1}) {
            const std::string& team = chosen[m_interface][static_cast<size_t>(each)];
            ASSERT_TRUE(team.empty() || team == FromQt(Teams(each).currentText())) << team << " in step " << step;
        }
    }
}

}  // namespace
}  // namespace display
