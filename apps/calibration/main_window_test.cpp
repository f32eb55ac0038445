#include "apps/calibration/main_window.h"

#include <QTest>
#include <QTreeWidget>
#include <algorithm>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "libs/datafile/registry.h"
#include "platform/link/call_server.h"
#include "platform/window/loop.h"
#include "platform/window/standard_commands.h"
#include "platform/window/testing/window_testing.h"
#include "services/sign/sign_calls.h"
#include "services/sign/sign_testing.h"

namespace calibration {
namespace {

using namespace platform;

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

// A sign on a card, with its service. One of its modules has lost a fifth of its light.
class CalibrationWindow : public testing::Test {
protected:
    CalibrationWindow() {
        m_computer.SetSign("Main", {.color = LX_RGB16MB, .hasCard = true});
        const WeakLamps weak[] = {
            {.row = 8, .column = 16, .rows = 8, .columns = 8, .red = 204, .green = 204, .blue = 255}};
        SetWeakLamps(0, weak);
        CLxRegistry::SetRegistryServers("C:\\Orvid\n");  // of the service "Local"
        m_computer.StartSign("Main");
        m_computer.Resume();
        signservice::StartRpcServer(m_calls, m_computer.Service());
        RunWindows(20'000);
        m_window.emplace();
        m_window->show();
        m_window->activateWindow();
    }
    ~CalibrationWindow() override {
        m_window.reset();
        FinishWork();
    }

    bool Do(int command) { return m_window->GetCommands().Run(command); }
    void Press(std::string_view keys) { QTest::keyClicks(m_window->focusWidget(), ToQt(keys)); }
    void Press(Qt::Key key) { QTest::keyClick(m_window->focusWidget(), key); }
    std::string Text(int label) { return FromQt(Control<QLabel>(*m_window, label)->text()); }

    void SelectSign() {
        InNextDialog([](QDialog& dialog) {
            RunWindows(1000);
            auto* tree = dialog.findChild<QTreeWidget*>();
            ASSERT_TRUE(tree->topLevelItem(0) && tree->topLevelItem(0)->childCount() == 1);
            tree->setCurrentItem(tree->topLevelItem(0)->child(0));
            Click(dialog, 1);
        });
        EXPECT_TRUE(Do(CLxCalExDlg::kSelectSign));
        RunWindows(3000);
        ASSERT_EQ(Text(CLxCalExDlg::kSignInfo), "16x80 RGB16MB  LED");
    }

    std::vector<std::byte> Lamps() { return m_computer.CardOf("Main")->Picture().bulbs; }
    bool AreAlike() {
        const auto lamps = Lamps();
        return !lamps.empty() && std::ranges::all_of(lamps, [&](std::byte lamp) { return lamp == lamps[0]; });
    }

    signservice::SignComputer m_computer{{.isDriven = true}};
    CallServer m_calls{signclient::kSignService};
    std::optional<CLxCalExDlg> m_window;
};

TEST_F(CalibrationWindow, MakesLampsAlikeByKeys) {
    Answers answers;
    SelectSign();
    EXPECT_TRUE(Do(kFileNew));
    Press("4oh");  // white, without marks
    Press(Qt::Key_Right);
    Press(Qt::Key_Right);
    Press(Qt::Key_Down);
    RunWindows(1000);
    EXPECT_EQ(Text(CLxCalExDlg::kArea), "9, 17    8 x 8");
    EXPECT_FALSE(AreAlike());

    Press(std::string(65, 'q') + "a" + std::string(64, 'w'));
    EXPECT_EQ(Text(CLxCalExDlg::kRedValue), "+64");
    RunWindows(3900);
    EXPECT_FALSE(AreAlike()) << "the person may not be done";
    RunWindows(6000);
    EXPECT_TRUE(AreAlike());
    SavePicture(*m_window, "calibration");

    EXPECT_TRUE(Do(CLxCalExDlg::kSetActive));
    EXPECT_THAT(answers.Texts(), ElementsAre(HasSubstr("as the active file for Main on Face A?")));
    SignCalibrationFiles files;
    CLxRegistry::GetSignCalibration("Main", files);
    CLxCalDocument stored;
    EXPECT_TRUE(stored.Open(files.paths[0], 16, 80));
    PixelCorrection value;
    EXPECT_TRUE(stored.GetAreaAverage({16, 8, 24, 16}, value));
    EXPECT_EQ(value, (PixelCorrection{0, 64, 64}));

    EXPECT_TRUE(m_window->close());
    m_window.reset();
    RunWindows(3000);
    EXPECT_TRUE(AreAlike() && Lamps()[0] == std::byte{0}) << "the sign is dark";
    EXPECT_EQ(m_computer.CardOf("Main")->Faces(), 0xFF);
}

TEST_F(CalibrationWindow, AsksForWhatIsMissing) {
    {
        Answers answers({PromptAnswer::No});
        EXPECT_TRUE(Do(kFileNew));
        EXPECT_FALSE(Do(kFileSave));
        EXPECT_THAT(answers.Texts(), Contains(HasSubstr("Must have a valid Orvid sign")));
    }
    SelectSign();
    Answers answers({PromptAnswer::Yes, PromptAnswer::Cancel, PromptAnswer::No});
    Press("q");
    EXPECT_THAT(answers.Texts(), Contains(HasSubstr("No calibration file is currently loaded.")));
    Press("q");
    EXPECT_THAT(FromQt(m_window->windowTitle()), HasSubstr(".CAX*"));
    EXPECT_FALSE(m_window->close());
    EXPECT_TRUE(m_window->close());
    EXPECT_THAT(answers.Texts().back(), HasSubstr("Do you wish to save the changes?"));
}

}  // namespace
}  // namespace calibration
