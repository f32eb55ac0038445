/*
 * Drives the real calibration window against a simulated sign computer and compares what the
 * window says with the lamps, the card, the registry and the stored files. The fixture starts a
 * sign and its service first and opens the window on them; a test then sends commands and keys,
 * lets time pass with RunWindows, and looks at both sides. Corrections reach the sign with a
 * delay, so the lamps can only be judged after such a wait. A second fixture takes random steps on
 * several faces and keeps its own record of the expected files and values, which is compared with
 * the window after each step.
 */
#include "apps/calibration/main_window.h"

#include <QAbstractButton>
#include <QComboBox>
#include <QLineEdit>
#include <QListWidget>
#include <QTest>
#include <QTreeWidget>
#include <algorithm>
#include <csignal>
#include <map>
#include <random>
#include <set>

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/resource.h>

#include "libs/datafile/registry.h"
#include "libs/facades/sign_service.h"
#include "platform/files/path.h"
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
    // The sign and its weak lamps are set up before the service starts, and the window opens last.
    // Rows and columns count from 0 here but from 1 in the window, so the weak module at row 8,
    // column 16 is shown as "9, 17". Its red and green give 204 of 255, which is four fifths.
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
    // The window goes while the sign computer and the call server still exist, and FinishWork runs
    // only once it is gone.
    ~CalibrationWindow() override {
        m_window.reset();
        FinishWork();
    }

    // The result tells whether the command could run, not whether it achieved anything: New still
    // gives true when the person declines to select a sign.
    bool Do(int command) { return m_window->GetCommands().Run(command); }
    void Press(std::string_view keys) { QTest::keyClicks(m_window->focusWidget(), ToQt(keys)); }
    void Press(Qt::Key key) { QTest::keyClick(m_window->focusWidget(), key); }
    std::string Text(int label) { return FromQt(Control<QLabel>(*m_window, label)->text()); }

    // Another command may be passed that needs a sign and offers to select one, such as New. The
    // dialog opens while the command runs, so what is to be done in it has to be handed over
    // beforehand.
    void SelectSign(int command = CLxCalExDlg::kSelectSign) {
        InNextDialog([](QDialog& dialog) {
            // The tree needs time to fill with what the service reports. Exactly one sign is
            // expected below the first entry.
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

    // Three bytes for each column, with red as the third.
    std::vector<std::byte> Lamps() { return m_computer.CardOf("Main")->Picture().bulbs; }
    // Compares every byte with the first, across the colors too, so it holds for an even white and
    // also for a dark sign. Without a picture it is false, so a false result alone does not prove
    // that the lamps differ.
    bool AreAlike() {
        const auto lamps = Lamps();
        return !lamps.empty() && std::ranges::all_of(lamps, [&](std::byte lamp) { return lamp == lamps[0]; });
    }

    signservice::SignComputer m_computer{{.isDriven = true}};
    CallServer m_calls{signclient::kSignService};
    // Optional, so that a test can end the window and start another as a new run of the program
    // would. It is declared last and so is destroyed before the computer and the server it talks
    // to.
    std::optional<CLxCalExDlg> m_window;
};

TEST_F(CalibrationWindow, MakesLampsAlikeByKeys) {
    Answers answers;
    SelectSign();
    EXPECT_TRUE(Do(kFileNew));
    // The outline and the cross would themselves make the lamps differ, so they have to be off
    // before AreAlike can say anything.
    Press("4oh");  // white, without marks
    Press(Qt::Key_Right);
    Press(Qt::Key_Right);
    Press(Qt::Key_Down);
    RunWindows(1000);
    EXPECT_EQ(Text(CLxCalExDlg::kArea), "9, 17    8 x 8");
    EXPECT_FALSE(AreAlike());

    // 65 steps up and one down leave red at +64, and green gets 64 steps up. Light of 204 needs a
    // quarter more to be 255 again, and the lamps do come out alike at +64.
    Press(std::string(65, 'q') + "a" + std::string(64, 'w'));
    EXPECT_EQ(Text(CLxCalExDlg::kRedValue), "+64");
    // Changes are held back while keys may still follow. After 3900 nothing may have been sent
    // yet; after 6000 more it must have arrived.
    RunWindows(3900);
    EXPECT_FALSE(AreAlike()) << "the person may not be done";
    RunWindows(6000);
    EXPECT_TRUE(AreAlike());
    SavePicture(*m_window, "calibration");

    EXPECT_TRUE(Do(CLxCalExDlg::kSetActive));
    EXPECT_THAT(answers.Texts(), ElementsAre(HasSubstr("as the active file for Main on Face A?")));
    // The file is found through the registry and read anew from the disk, which shows that making
    // it active also saved it.
    SignCalibrationFiles files;
    CLxRegistry::GetSignCalibration("Main", files);
    CLxCalDocument stored;
    EXPECT_TRUE(stored.Open(files.paths[0], 16, 80));
    PixelCorrection value;
    // The area is given as left, top, right and bottom, from 0 and without the last column and
    // row: columns 16 to 23 and rows 8 to 15, the weak module. The value has blue first and red
    // last.
    EXPECT_TRUE(stored.GetAreaAverage({16, 8, 24, 16}, value));
    EXPECT_EQ(value, (PixelCorrection{0, 64, 64}));

    EXPECT_TRUE(m_window->close());
    m_window.reset();
    RunWindows(3000);
    EXPECT_TRUE(AreAlike() && Lamps()[0] == std::byte{0}) << "the sign is dark";
    // One bit for each of the eight faces. While the window works only the selected face is on,
    // and closing it turns all of them on again.
    EXPECT_EQ(m_computer.CardOf("Main")->Faces(), 0xFF);
}

TEST_F(CalibrationWindow, CopiedCorrectionsReachTheSign) {
    Answers answers;
    SelectSign();
    EXPECT_TRUE(Do(kFileNew));
    Press("oh");
    // Looks at the top row: column 1 lies in the first module and has its red at byte 5, column 9
    // lies in the second with its red at byte 29.
    const auto redAt = [&](size_t column) { return Lamps().at(column * 3 + 2); };
    Press(std::string(40, 'a'));
    RunWindows(10'000);
    EXPECT_LT(redAt(1), redAt(9));
    // Marks the second module and goes back to the first, which was lowered by 40. Copying makes
    // both alike, and the lamps have to show that without a further key being pressed.
    Press(Qt::Key_Right);
    EXPECT_TRUE(Do(CLxCalExDlg::Keyed(kMark)));
    Press(Qt::Key_Left);
    EXPECT_TRUE(Do(CLxCalExDlg::Keyed(kCopy)));
    RunWindows(10'000);
    EXPECT_EQ(redAt(1), redAt(9));
}

TEST_F(CalibrationWindow, AFileThatTakesThePlaceOfADeletedOneIsOnTheLamps) {
    Answers answers;
    SelectSign();
    EXPECT_TRUE(Do(kFileNew));
    Press("q");
    EXPECT_TRUE(Do(CLxCalExDlg::kSetActive));
    EXPECT_TRUE(Do(CLxCalExDlg::kFaceA + 1));
    RunWindows(20'000);
    SignCalibrationFiles files;
    CLxRegistry::GetSignCalibration("Main", files);
    // The registry still names the deleted file for face A. The new file gets that same path, so
    // the path alone cannot tell that the contents changed from +1 to 0.
    ASSERT_EQ(Delete(files.paths[0]), 0u);
    EXPECT_TRUE(Do(CLxCalExDlg::kFaceA));
    EXPECT_TRUE(Do(kFileNew));
    EXPECT_TRUE(Exists(files.paths[0])) << "under the same name";
    EXPECT_TRUE(Do(CLxCalExDlg::kFaceA + 1));
    RunWindows(20'000);
    EXPECT_THAT(m_computer.CardOf("Main")->Calibration(0, 0xFF), testing::Each(std::byte{0}));
}

TEST_F(CalibrationWindow, GoesOnWithAFileFromAStickInTheDataFolder) {
    // The file is made for face B in a folder other than the data folder, but is opened while face
    // A is selected.
    const FaceOfSign onStick{"Main", 1, "C:\\Stick"};
    ASSERT_EQ(MakeFolder(onStick.folder), 0);
    ASSERT_TRUE(CLxCalDocument().New(onStick, 16, 80));
    SelectSign();
    // Ends with one step of red, so there is always an unsaved change for the next save, face
    // change or activation to deal with.
    const auto open = [&] {
        InNextDialog([&](QDialog& dialog) {
            Control<QLineEdit>(dialog, 1003)->setText(ToQt(onStick.folder));
            RunWindows(1000);
            Click(dialog, 1);
        });
        EXPECT_TRUE(Do(kFileOpen));
        Press("q");
    };
    Answers answers;
    open();
    EXPECT_TRUE(Do(kFileSave));  // beside the one that was opened
    EXPECT_TRUE(Do(CLxCalExDlg::kSetActive));
    SignCalibrationFiles files;
    CLxRegistry::GetSignCalibration("Main", files);
    EXPECT_EQ(FolderOf(files.paths[0]), DataFolder());
    EXPECT_TRUE(Exists(files.paths[0]));

    open();
    // Coming back to face A opens the file in use there, which lies in the data folder. What is
    // saved next must go by that file and not by the folder chosen in the dialog before.
    for (const int face : {1, 0}) EXPECT_TRUE(Do(CLxCalExDlg::kFaceA + face));
    Press("q");
    EXPECT_TRUE(Do(CLxCalExDlg::kSetActive));
    CLxRegistry::GetSignCalibration("Main", files);
    EXPECT_EQ(FolderOf(files.paths[0]), DataFolder()) << "from where it was opened last";

    open();
    // The folder gets another name while its file is open and changed, so the save finds nothing
    // to write beside and has to turn to the data folder.
    ASSERT_EQ(Move(onStick.folder, "C:\\Pocket"), 0);
    EXPECT_TRUE(Do(kFileSave));
    EXPECT_THAT(answers.Texts().back(), HasSubstr("C:\\Stick\nis gone"));
    EXPECT_THAT(answers.Texts().back(), HasSubstr("Your corrections are in\n" + DataFolder()));
}

TEST_F(CalibrationWindow, TellsWhetherTheSignKeepsTheCorrections) {
    Answers answers;
    SelectSign();
    // An empty notice means that the corrections on show are kept by the sign. The wait lets the
    // window learn from the service what the last step changed.
    const auto areKeptAfter = [&](const std::function<void()>& step) {
        step();
        RunWindows(10'000);
        return Text(CLxCalExDlg::kNotice).empty();
    };
    const auto press = [&] { Press("q"); };
    const auto run = [&](int command) { return [this, command] { EXPECT_TRUE(Do(command)); }; };
    EXPECT_FALSE(areKeptAfter(run(kFileNew)));
    EXPECT_TRUE(areKeptAfter(run(CLxCalExDlg::kSetActive)));
    EXPECT_TRUE(areKeptAfter(press)) << "when they are saved";
    EXPECT_TRUE(areKeptAfter(run(kFileSave)));
    // Face B has no file of its own, so the one from face A stays open but is not in use here.
    // Going back to A opens A's file afresh, and from then on a save makes another file, which is
    // not the active one.
    EXPECT_FALSE(areKeptAfter(run(CLxCalExDlg::kFaceA + 1)));
    EXPECT_TRUE(areKeptAfter(run(CLxCalExDlg::kFaceA)));
    EXPECT_FALSE(areKeptAfter(press)) << "they go to another file";
    EXPECT_FALSE(areKeptAfter(run(kFileSave)));
}

// By the keys that everybody has at first.
TEST_F(CalibrationWindow, TheAreaFollowsItsKeys) {
    SelectSign();
    constexpr int kLeft = Qt::Key_Left, kRight = Qt::Key_Right, kUp = Qt::Key_Up, kDown = Qt::Key_Down;
    constexpr Qt::KeyboardModifiers none, ctrl = Qt::ControlModifier, shift = Qt::ShiftModifier;
    // Each step starts from the area that the one before left. On 16 x 80 lamps, Ctrl goes to the
    // edge: 80 - 8 + 1 is column 73. Shift moves the right or lower edge, Ctrl with Shift the left
    // or upper one. F2, F4 and F3 leave the area as it is and set how far the next arrow goes: 1
    // (33 to 34), 24 (34 to 58) and 8 (58 to 66).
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
    // Three up and one down give red +2; green and blue get one step each.
    Press("qqqawe");
    EXPECT_EQ(red() + Text(CLxCalExDlg::kGreenValue) + Text(CLxCalExDlg::kBlueValue), "+2+1+1");
    Press("sdm");
    Press(Qt::Key_Right);
    EXPECT_EQ(red(), "+0");
    Press("x");  // with the marked area
    EXPECT_EQ(red(), "+2");
    // The exchange left 0 in the first area and +2 here. The copy goes from the selected area to
    // the marked one, so the first area reads +2 again after Left.
    Press("c");
    Press(Qt::Key_Left);
    EXPECT_EQ(red(), "+2");
    Press(Qt::Key_Delete);
    EXPECT_EQ(red(), "+0");
    // Brings red from 0 to +1, so that the +0 below can only come from the key that follows.
    Press("q");
    Press("l");
    EXPECT_EQ(red(), "+0") << "as in the new file";
    // Takes the mark away. The number of questions is noted first, because x must then neither
    // change anything nor ask.
    QTest::keyClick(m_window->focusWidget(), Qt::Key_M, Qt::ShiftModifier);
    const size_t asked = answers.Texts().size();
    Press("x");
    EXPECT_EQ(answers.Texts().size(), asked) << "nothing is marked";

    // State is asked by the menu number of each command, so this checks that a key and its menu
    // entry act on the same thing.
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
    // The new window reads the keys when it is made. Z took the place of Q for red, so only one of
    // the two keys counts; with both it would be +2.
    Press("zq");
    EXPECT_EQ(red(), "+1");
}

TEST_F(CalibrationWindow, NamedSettingsHaveThemAll) {
    Answers answers;
    const auto name = [](QDialog& dialog) {
        Control<QComboBox>(dialog, 1001)->setCurrentText(ToQt("Night"));
        Click(dialog, 1);
    };
    InNextDialog(name);
    EXPECT_TRUE(Do(CLxCalExDlg::kSaveSettings));
    // All three groups are changed after "Night" was saved, so the values expected at the end can
    // only come from loading it: types goes from 1 back to 15, and both switches to true.
    EXPECT_TRUE(Save(CLxCalColorAdjSettings{.isOffset = false}));
    CLxCalOutputSettings output;
    output.types = 1;
    CLxCalImportSettings import;
    import.merges = false;
    EXPECT_TRUE(Save(output) && Save(import));
    InNextDialog(name);
    EXPECT_TRUE(Do(CLxCalExDlg::kLoadSettings));
    EXPECT_TRUE(Loaded<CLxCalColorAdjSettings>().isOffset);
    EXPECT_EQ(Loaded<CLxCalOutputSettings>().types, 15u);
    EXPECT_TRUE(Loaded<CLxCalImportSettings>().merges);
}

TEST_F(CalibrationWindow, NamedSettingsAreNotSavedInPart) {
    const Answers answers;
    // Writing beyond the limit raises SIGXFSZ, which ends the process by default. When it is
    // ignored, the write fails with an error that the program can report.
    signal(SIGXFSZ, SIG_IGN);
    rlimit former{};
    ASSERT_EQ(getrlimit(RLIMIT_FSIZE, &former), 0);
    // The hard limit stays as it was, since the soft one can only be raised again up to that
    // value.
    const rlimit full{3000, former.rlim_max};  // there is room for a short file, but not in the store
    setrlimit(RLIMIT_FSIZE, &full);
    EXPECT_TRUE(Do(CLxCalExDlg::kSaveSettings));
    // Lifted before anything is checked, because the limit holds for the whole process and would
    // also hit whatever is written later.
    setrlimit(RLIMIT_FSIZE, &former);
    EXPECT_THAT(answers.Texts(), ElementsAre("The settings cannot be stored."));
}

// Corrections for the former size would land on other lamps.
TEST_F(CalibrationWindow, ASignOfAnotherSizeIsCalibratedAnew) {
    const Answers answers({PromptAnswer::Yes});
    SelectSign();
    EXPECT_TRUE(Do(kFileNew));
    Press("q");
    RunWindows(10'000);
    // The running sign is dropped and started again from the registry with 64 columns, while the
    // window still has it selected with an unsaved change.
    m_computer.Service().signs.clear();
    SignSettings sign;
    CLxRegistry::GetSignConfig("Main", sign);
    sign.columns = 64;
    CLxRegistry::SetSignConfig("Main", sign);
    m_computer.StartSign("Main").Resume();
    RunWindows(20'000);
    EXPECT_THAT(answers.Texts(), ElementsAre(HasSubstr("Do you wish to save the changes?")));
    EXPECT_EQ(Text(CLxCalExDlg::kSignInfo), "16x64 RGB16MB  LED");
    EXPECT_EQ(Text(CLxCalExDlg::kFile), "");
    // A dark sign would have all its bytes alike, so this shows that the sign got a picture again
    // after its restart.
    EXPECT_FALSE(AreAlike()) << "it is lit, but for the marks";
}

TEST_F(CalibrationWindow, FacesThatAKilledProgramLeftOffAreOnAfterTheNextOne) {
    CLxCmnSS signs;
    // The mask 4 is bit 2, so only the third face is on, as a window that never got to close would
    // leave it. The next window must end with all faces on, not with the mask it found.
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
    EXPECT_TRUE(card.Calibration(2, 0xFF).empty());
    EXPECT_THAT(FromQt(m_window->windowTitle()), HasSubstr("[Edit]"));
    // The card gets the corrections through the sign's own settings here, not from the window,
    // which is why all faces stay on until edit mode ends.
    EXPECT_TRUE(Do(CLxCalExDlg::kSetActive));
    RunWindows(8000);
    EXPECT_FALSE(card.Calibration(2, 0xFF).empty()) << "but the sign goes by its settings";
    EXPECT_EQ(card.Faces(), 0xFF);
    EXPECT_TRUE(Do(CLxCalExDlg::kEditMode));
    EXPECT_THAT(FromQt(m_window->windowTitle()), Not(HasSubstr("[Edit]")));
    RunWindows(8000);
    EXPECT_EQ(card.Faces(), 4);
    EXPECT_TRUE(card.Calibration(0, 0xFF).empty());
}

// Somebody tries things out on the faces of a sign, and keeps some of it. Beside him a record of what he expects.
class FacesOfASign : public CalibrationWindow {
protected:
    static constexpr int kFaces = 3, kModules = 3;
    using Reds = std::array<int, kModules>;  // of the modules at the upper left

    // The seed is fixed, so each run takes the same steps and a failure can be repeated by its
    // step number.
    explicit FacesOfASign(uint32_t seed = 1) : m_random(seed) {
        SelectSign();
        CLxRegistry::GetDataPath(m_folder);
    }

    // Does one random thing in the window and notes in the record what should follow. The answer
    // to a possible question is drawn before the step, and the same one serves for whatever is
    // asked.
    void TakeStep() {
        constexpr PromptAnswer kAnswers[] = {PromptAnswer::Yes, PromptAnswer::No, PromptAnswer::Cancel};
        const PromptAnswer answer = kAnswers[Pick(3)];
        const Answers answers({answer});
        // To be called after a command that leaves the open file. Exactly one question is expected
        // if there were changes and none otherwise. Yes notes them as saved, No lets them go, and
        // Cancel gives false: the file and its changes stay.
        const auto leavesFile = [&] {
            EXPECT_EQ(answers.Texts().size(), m_isChanged ? 1u : 0u);
            if (!m_isChanged) return true;
            if (answer == PromptAnswer::Yes) NoteSaved();
            return answer != PromptAnswer::Cancel;
        };
        m_step = Pick(10);
        switch (m_step) {
            case 0:
                m_module = Pick(kModules);
                // Starts from the left edge, so the module depends only on the number of steps:
                // two to the right lead to column 17, module 2.
                QTest::keyClick(m_window->focusWidget(), Qt::Key_Left, Qt::ControlModifier);
                for (int i = 0; i < m_module; ++i) Press(Qt::Key_Right);
                break;
            case 1:
            case 2:
                // Without a file the keys would ask for one instead of changing a value.
                if (m_open.empty()) break;
                Press(m_step == 1 ? "qqq" : "a");
                m_reds[static_cast<size_t>(m_module)] += m_step == 1 ? 3 : -1;
                m_isChanged = true;
                break;
            case 3:
            case 4: {
                const int face = Pick(kFaces);
                EXPECT_TRUE(Do(CLxCalExDlg::kFaceA + face));
                // Choosing the face that is already selected leaves nothing and must not ask, so
                // leavesFile is not called then.
                if (face == m_face || !leavesFile()) break;
                m_face = face;
                m_behind.erase(face);
                // A face without a file of its own goes on with the one that is open, but as it
                // was last saved.
                if (!Used().empty()) m_open = Used();
                NoteOpened();
                break;
            }
            case 5:
                EXPECT_TRUE(Do(kFileNew));
                if (!leavesFile()) break;
                m_open = Text(CLxCalExDlg::kFile);
                // The name has to be new to the record; a new file must not take the place of one
                // that exists.
                EXPECT_TRUE(m_files.emplace(m_open, Reds()).second) << m_open;
                NoteOpened();
                m_isOwn = true;
                break;
            case 6:
                if (Do(kFileSave)) NoteSaved();
                break;
            case 7:
                if (m_open.empty()) break;
                EXPECT_TRUE(Do(CLxCalExDlg::kSetActive));
                if (answer != PromptAnswer::Yes) break;
                // Has to come before the file is noted as used, since saving may give the open
                // file another name.
                if (m_isChanged) NoteSaved();
                Used() = m_open;
                break;
            case 8:
                m_window->close();
                if (!leavesFile()) break;
                EXPECT_FALSE(m_window->isVisible());
                m_window.emplace();
                m_window->show();
                m_window->activateWindow();
                m_behind.clear();
                m_face = m_module = 0;
                m_open = Used();
                NoteOpened();
                SelectSign();
                break;
            case 9: {
                const int face = Pick(kFaces);
                // With no files the list would be empty, and Pick cannot choose among none.
                if (m_files.empty()) break;
                InNextDialog([&](QDialog& dialog) {
                    auto* files = Control<QComboBox>(dialog, 1424);
                    files->setCurrentIndex(Pick(files->count()));
                    Control<QListWidget>(dialog, 1423)->item(face)->setSelected(true);
                    const bool isRemoved = Pick(2);
                    // Noted inside the dialog, as only there the chosen name is known. The file
                    // open in the window stays the same, even if the selected face gets another
                    // one.
                    m_used.at(static_cast<size_t>(face)) = isRemoved ? "" : FromQt(files->currentText());
                    Click(dialog, isRemoved ? 4 : 3);
                    Click(dialog, kOk.number);
                });
                EXPECT_TRUE(Do(CLxCalExDlg::kActiveFiles));
                if (face != m_face) m_behind.insert(face);
                break;
            }
        }
    }

    // Compares the whole folder, not just the open file, so a step that writes to a wrong file or
    // leaves an extra one is noticed.
    void Check() {
        EXPECT_EQ(Text(CLxCalExDlg::kFile), m_open);
        EXPECT_EQ(LeadingInt(Text(CLxCalExDlg::kRedValue)), m_reds[static_cast<size_t>(m_module)]);
        EXPECT_EQ(Stored(), m_files);
        SignCalibrationFiles files;
        CLxRegistry::GetSignCalibration("Main", files);
        for (size_t face = 0; face < kFaces; ++face) EXPECT_EQ(FileName(files.paths[face]), m_used[face]);
    }

    void CheckLamps() {
        RunWindows(20'000);
        const VirtualCard& card = *m_computer.CardOf("Main");
        EXPECT_EQ(card.Faces(), 1 << m_face);
        for (int face = 0; face < kFaces; ++face) {
            const std::string& used = m_used[static_cast<size_t>(face)];
            // Two cases have no certain expectation: the selected face without an open file, and a
            // face that is off and got another file meanwhile. Otherwise the selected face shows
            // its values even if unsaved, and the others show their stored files, or zeros without
            // one.
            if (face == m_face ? m_open.empty() : m_behind.contains(face)) continue;
            const Reds expected = face == m_face ? m_reds : used.empty() ? Reds() : m_files[used];
            EXPECT_EQ(RedsOf(card.Calibration(face, 0xFF)), expected) << face;
        }
    }

    int m_step = 0;

private:
    // Taken by remainder and not by a standard distribution, whose results may differ between
    // libraries. The bound has to be above 0.
    int Pick(int below) { return static_cast<int>(m_random() % static_cast<uint32_t>(below)); }
    // Goes by the face selected at the time of the call, so m_face has to be set before it is
    // used.
    std::string& Used() { return m_used[static_cast<size_t>(m_face)]; }

    static Reds RedsOf(std::span<const std::byte> corrections) {
        // One lamp in the top row stands for its module, since the keys change the whole area
        // alike. The reds are at bytes 2, 26 and 50 and are signed, so 0xFF is -1. No corrections
        // at all count as zeros.
        Reds reds{};
        for (size_t i = 0; i < kModules && !corrections.empty(); ++i)
            reds[i] = static_cast<int8_t>(corrections[i * 8 * 3 + 2]);
        return reds;
    }
    std::map<std::string, Reds> Stored() const {
        std::map<std::string, Reds> files;
        for (const FileInfo& file : Find(Join(m_folder, "*.CAX"), FindWhat::Files)) {
            CLxCalDocument document;
            EXPECT_TRUE(document.Open(Join(m_folder, file.name), 16, 80)) << file.name;
            files[file.name] = RedsOf(document.GetBytes());
        }
        return files;
    }

    // Unsaved changes are gone, and the file counts as merely opened, so that the next save is
    // expected to make another one.
    void NoteOpened() {
        m_reds = m_files.contains(m_open) ? m_files[m_open] : Reds();
        m_isChanged = m_isOwn = false;
    }
    // What was there before stays.
    void NoteSaved() {
        const auto stored = Stored();
        const auto isNew = [this](const auto& file) { return !m_files.contains(file.first); };
        // The first save after opening goes to another file. Its name is the window's choice, so
        // it is found as the one in the folder that the record does not know yet.
        if (const auto made = std::ranges::find_if(stored, isNew); !m_isOwn && made != stored.end())
            m_open = made->first;
        m_isOwn = true;
        m_files[m_open] = m_reds;
        m_isChanged = false;
    }

    std::mt19937 m_random;
    std::string m_folder;
    std::map<std::string, Reds> m_files;  // by name
    std::array<std::string, kFaces> m_used;
    std::string m_open;
    Reds m_reds{};
    bool m_isChanged = false;  // since it was saved
    bool m_isOwn = false;      // saved since it was opened
    std::set<int> m_behind;    // faces that are off, and follow their new files when they are on again
    int m_face = 0, m_module = 0;
};

TEST_F(FacesOfASign, KeepTheirOwnCorrections) {
    // Stops at the first failure, because the record and the window would disagree in every step
    // after it. The lamps are checked only at every third step, so the steps between follow one
    // another before changes are sent.
    for (int step = 0; step < 120 && !HasFailure(); ++step) {
        TakeStep();
        SCOPED_TRACE(testing::Message() << "step " << step << ": " << m_step);
        Check();
        if (step % 3 == 0) CheckLamps();
    }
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
    // This button makes the command window stay, so the same click beside it that closed it before
    // now leaves it open.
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
        // New finds no sign, offers to select one, and makes the file once that is done, without
        // being chosen a second time.
        SelectSign(kFileNew);  // goes on when there is a sign
        EXPECT_THAT(FromQt(m_window->windowTitle()), HasSubstr(".FA.R01.CAX"));
        EXPECT_TRUE(Do(kFileClose));
    }
    // Used up in this order: Yes to making a file at the first q, Cancel at the first close, which
    // keeps the window open, and No at the second, which closes it and drops the change.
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
