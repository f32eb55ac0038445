#include "apps/calibration/main_window.h"

#include <QAbstractButton>
#include <QTest>
#include <QTreeWidget>
#include <algorithm>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "libs/datafile/registry.h"
#include "libs/facades/sign_service.h"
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
using testing::Not;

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

    void SelectSign(int command = CLxCalExDlg::kSelectSign) {
        InNextDialog([](QDialog& dialog) {
            RunWindows(1000);
            auto* tree = dialog.findChild<QTreeWidget*>();
            ASSERT_TRUE(tree->topLevelItem(0) && tree->topLevelItem(0)->childCount() == 1);
            tree->setCurrentItem(tree->topLevelItem(0)->child(0));
            Click(dialog, 1);
        });
        EXPECT_TRUE(Do(command));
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

TEST_F(CalibrationWindow, CopiedCorrectionsReachTheSign) {
    Answers answers;
    SelectSign();
    EXPECT_TRUE(Do(kFileNew));
    Press("oh");
    const auto redAt = [&](size_t column) { return Lamps().at(column * 3 + 2); };
    Press(std::string(40, 'a'));
    RunWindows(10'000);
    EXPECT_LT(redAt(1), redAt(9));
    Press(Qt::Key_Right);
    EXPECT_TRUE(Do(CLxCalExDlg::Keyed(kMark)));
    Press(Qt::Key_Left);
    EXPECT_TRUE(Do(CLxCalExDlg::Keyed(kCopy)));
    RunWindows(10'000);
    EXPECT_EQ(redAt(1), redAt(9));
}

// By the keys that everybody has at first.
TEST_F(CalibrationWindow, TheAreaFollowsItsKeys) {
    SelectSign();
    constexpr int kLeft = Qt::Key_Left, kRight = Qt::Key_Right, kUp = Qt::Key_Up, kDown = Qt::Key_Down;
    constexpr Qt::KeyboardModifiers none, ctrl = Qt::ControlModifier, shift = Qt::ShiftModifier;
    const struct {
        int key;
        Qt::KeyboardModifiers with;
        const char* area;  // row, column, height x width
    } steps[] = {
        {kRight, none, "1, 9    8 x 8"},          {kDown, none, "9, 9    8 x 8"},
        {kLeft, none, "9, 1    8 x 8"},           {kUp, none, "1, 1    8 x 8"},
        {kRight, ctrl, "1, 73    8 x 8"},         {kDown, ctrl, "9, 73    8 x 8"},
        {kLeft, ctrl, "9, 1    8 x 8"},           {kUp, ctrl, "1, 1    8 x 8"},
        {kRight, shift, "1, 1    8 x 16"},        {kDown, shift, "1, 1    16 x 16"},
        {kUp, shift, "1, 1    8 x 16"},           {kLeft, shift, "1, 1    8 x 8"},
        {Qt::Key_Home, none, "1, 33    8 x 8"},   {kLeft, ctrl | shift, "1, 25    8 x 16"},
        {kRight, ctrl | shift, "1, 33    8 x 8"}, {kDown, none, "9, 33    8 x 8"},
        {kUp, ctrl | shift, "1, 33    16 x 8"},   {kDown, ctrl | shift, "9, 33    8 x 8"},
        {Qt::Key_End, none, "1, 33    8 x 8"},    {Qt::Key_F2, none, "1, 33    8 x 8"},
        {kRight, none, "1, 34    8 x 8"},         {Qt::Key_F4, none, "1, 34    8 x 8"},
        {kRight, none, "1, 58    8 x 8"},         {Qt::Key_F3, none, "1, 58    8 x 8"},
        {kRight, none, "1, 66    8 x 8"},
    };
    for (const auto& [key, with, area] : steps) {
        QTest::keyClick(m_window->focusWidget(), static_cast<Qt::Key>(key), with);
        EXPECT_EQ(Text(CLxCalExDlg::kArea), area) << "after " << FromQt(QKeySequence(key | int(with)).toString());
    }
}

TEST_F(CalibrationWindow, MarksCorrectionsAndColorsHaveKeys) {
    SelectSign();
    Answers answers;
    EXPECT_TRUE(Do(kFileNew));
    const auto red = [&] { return Text(CLxCalExDlg::kRedValue); };
    Press("qqqawe");
    EXPECT_EQ(red() + Text(CLxCalExDlg::kGreenValue) + Text(CLxCalExDlg::kBlueValue), "+2+1+1");
    Press("sdm");
    Press(Qt::Key_Right);
    EXPECT_EQ(red(), "+0");
    Press("x");  // with the marked area
    EXPECT_EQ(red(), "+2");
    Press("c");
    Press(Qt::Key_Left);
    EXPECT_EQ(red(), "+2");
    Press(Qt::Key_Delete);
    EXPECT_EQ(red(), "+0");
    Press("q");
    Press("l");
    EXPECT_EQ(red(), "+0") << "as in the new file";
    QTest::keyClick(m_window->focusWidget(), Qt::Key_M, Qt::ShiftModifier);
    const size_t asked = answers.Texts().size();
    Press("x");
    EXPECT_EQ(answers.Texts().size(), asked) << "nothing is marked";

    const std::pair<const char*, Command> choices[] = {
        {"2", kShowGreen}, {"3", kShowBlue},      {"4", kShowWhite},   {"6", kShowCustom},    {"5", kShowAmber},
        {"1", kShowRed},   {"o", kToggleOutline}, {"h", kToggleCross}, {"f", kToggleFullSign}};
    for (const auto& [key, command] : choices) {
        const bool wasChecked = m_window->GetCommands().State(CLxCalExDlg::Keyed(command)).isChecked;
        Press(key);
        EXPECT_NE(m_window->GetCommands().State(CLxCalExDlg::Keyed(command)).isChecked, wasChecked) << key;
    }

    // A key of the person's own holds from the next start on.
    HotKeys keys("LxCalEx", kCommands);
    keys.SetKey(kRedUp, 'Z');
    EXPECT_TRUE(keys.Save());
    m_window.emplace();
    m_window->show();
    SelectSign();
    EXPECT_TRUE(Do(kFileNew));
    Press("zq");
    EXPECT_EQ(red(), "+1");
}

TEST_F(CalibrationWindow, FacesThatAKilledProgramLeftOffAreOnAfterTheNextOne) {
    CLxCmnSS signs;
    ASSERT_TRUE(signs.ConnectService("Local") && signs.SetFaceEnable("Main", 4));
    EXPECT_EQ(m_computer.CardOf("Main")->Faces(), 4);
    SelectSign();
    m_window.reset();
    RunWindows(3000);
    EXPECT_EQ(m_computer.CardOf("Main")->Faces(), 0xFF);
}

// What was corrected meanwhile reaches the selected face, and no other.
TEST_F(CalibrationWindow, FacesAreLeftAloneUntilEditModeEnds) {
    Answers answers;
    m_window.emplace(true);
    m_window->show();
    SelectSign();
    EXPECT_TRUE(Do(CLxCalExDlg::kFaceA + 2));
    EXPECT_TRUE(Do(kFileNew));
    Press("q");
    RunWindows(3000);
    const VirtualCard& card = *m_computer.CardOf("Main");
    EXPECT_EQ(card.Faces(), 0xFF);
    EXPECT_THAT(FromQt(m_window->windowTitle()), HasSubstr("[Edit]"));
    EXPECT_TRUE(Do(CLxCalExDlg::kEditMode));
    EXPECT_THAT(FromQt(m_window->windowTitle()), Not(HasSubstr("[Edit]")));
    RunWindows(8000);
    EXPECT_EQ(card.Faces(), 4);
    EXPECT_FALSE(card.Calibration(2, 0xFF).empty());
    EXPECT_TRUE(card.Calibration(0, 0xFF).empty());
}

TEST_F(CalibrationWindow, TheCommandsGoWithAClickBesideThemUnlessTheyStayOnTop) {
    const auto click = [&] { QTest::mouseClick(Control<QLabel>(*m_window, CLxCalExDlg::kArea), Qt::LeftButton); };
    const auto areThere = [&] {
        RunWindows(100);
        const auto dialogs = m_window->findChildren<QDialog*>();
        return std::ranges::any_of(dialogs, [](const QDialog* dialog) { return dialog->isVisible(); });
    };
    EXPECT_TRUE(Do(CLxCalExDlg::kCommandWindow));
    EXPECT_TRUE(areThere());
    click();
    EXPECT_FALSE(areThere());
    EXPECT_TRUE(Do(CLxCalExDlg::kCommandWindow));
    Control<QAbstractButton>(*m_window->findChildren<QDialog*>().back(), 1006)->click();
    click();
    EXPECT_TRUE(areThere());
}

TEST_F(CalibrationWindow, AsksForWhatIsMissing) {
    {
        Answers answers({PromptAnswer::No});
        EXPECT_TRUE(Do(kFileNew));
        EXPECT_FALSE(Do(kFileSave));
        EXPECT_THAT(answers.Texts(), Contains(HasSubstr("Must have a valid Orvid sign")));
    }
    {
        Answers answers;
        EXPECT_TRUE(Do(CLxCalExDlg::kViewData));
        EXPECT_THAT(answers.Texts(), ElementsAre("Must have a valid calibration file!"));
        SelectSign(kFileNew);  // goes on when there is a sign
        EXPECT_THAT(FromQt(m_window->windowTitle()), HasSubstr(".FA.R01.CAX"));
        EXPECT_TRUE(Do(kFileClose));
    }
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
