// The tools that speak with a unit at a serial line of this computer.
#include <QComboBox>
#include <QLabel>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QSpinBox>
#include <algorithm>

#include <gmock/gmock.h>

#include "apps/video/debugger_dialog.h"
#include "apps/video/port_dialog.h"
#include "apps/video/serial_unit.h"
#include "common/testing/video_unit.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/link/serial.h"
#include "platform/testing/test_root.h"
#include "platform/time/clock.h"
#include "platform/window/loop.h"
#include "platform/window/prompts.h"
#include "platform/window/testing/window_testing.h"

namespace video {

namespace {

using namespace platform;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::SizeIs;

// The unit at COM6 and the clock are simulated, so a test can wait out long silences without
// spending that time.
class SerialTools : public testing::Test {
protected:
    // Members are destroyed after this body, so work still running ends while the unit and the
    // clock exist. The window of a derived fixture is already gone by then.
    ~SerialTools() override { FinishWork(); }

    static void Choose(QWidget& window, int number, const char* text) {
        auto* choice = Control<QComboBox>(window, number);
        choice->setCurrentText(ToQt(text));
        // Qt emits activated for a person's choice and not for one made by code, so it is emitted
        // by hand; the windows would otherwise not notice the port.
        Q_EMIT choice->activated(choice->currentIndex());
    }
    static std::string TextOf(QWidget& window, int number) {
        if (auto* label = qobject_cast<QLabel*>(FindControl(window, number))) return FromQt(label->text());
        return FromQt(Control<QPlainTextEdit>(window, number)->toPlainText());
    }

    TestRoot m_root;
    DrivenClock m_clock;
    VirtualVideoUnit m_unit{"COM6"};
};

// The window has chosen COM6 before a test begins, and holds that line from then on.
class Debugger : public SerialTools {
protected:
    Debugger() {
        m_window.show();
        Choose(m_window, CRxDebuggerDlg::kPort, "COM6");
    }
    std::string Transcript() { return TextOf(m_window, CRxDebuggerDlg::kTranscript); }
    void Send(std::string_view command) {
        Type(m_window, CRxDebuggerDlg::kCommand, command);
        Click(m_window, CRxDebuggerDlg::kSend);
    }

    CRxDebuggerDlg m_window;
};

TEST_F(Debugger, SendsWhatIsTyped) {
    Send("VB 50");
    RunWindows(10'000);
    EXPECT_EQ(Transcript(), ">VB 50\n<\nOK\n");
    EXPECT_EQ(m_unit.Setting("VB"), "50");
    EXPECT_EQ(TextOf(m_window, CRxDebuggerDlg::kStatus), "");

    // From here the unit is silent to VC. Send is disabled while the exchange runs, and has to
    // come back after the failure too.
    m_unit.AnswerWith("VC", "");
    Send("VC 1");
    EXPECT_FALSE(Control<QPushButton>(m_window, CRxDebuggerDlg::kSend)->isEnabled());
    // Has to outlast the forty seconds for which a silent unit is waited for.
    RunWindows(60'000);
    EXPECT_EQ(Transcript(), ">VB 50\n<\nOK\n>VC 1\n") << "there is no answer";
    EXPECT_EQ(TextOf(m_window, CRxDebuggerDlg::kStatus), "Read Echo");
    EXPECT_TRUE(Control<QPushButton>(m_window, CRxDebuggerDlg::kSend)->isEnabled());
}

TEST_F(Debugger, SendsFilesLineByLine) {
    // Both kinds of line end, two blank lines and a last line without an end: three commands come
    // of it, and nothing is sent for the blanks.
    ASSERT_EQ(WriteWhole("C:\\a.txt", "VB 1\r\n\r\n\nVC 2\nVH 3"), 0u);
    // The hook answers the file question in place of a person. The former hook is put back right
    // after the click, so that other tests do not get this file.
    const FileHook former = SetFileHook([](const FileQuestion&) { return "C:\\a.txt"; });
    const int64_t start = Ticks();
    Click(m_window, CRxDebuggerDlg::kSendFile);
    SetFileHook(former);
    EXPECT_LT(Ticks() - start, kTicksPerSecond / 2) << "each line ends with its answer";
    EXPECT_THAT(m_unit.TakeCommands(), ElementsAre("VB 1", "VC 2", "VH 3"));
    EXPECT_EQ(Transcript(), ">VB 1\n<\nOK\n>VC 2\n<\nOK\n>VH 3\n<\nOK\n");
}

TEST_F(Debugger, SendsTablesUntilThePersonCancels) {
    // Has to be set before the click, because the dialog opens and closes while Click runs.
    InNextDialog([](QDialog& dialog) {
        Type(dialog, 1001, "1");
        Click(dialog, 1);
    });
    Click(m_window, CRxDebuggerDlg::kSendGamma);
    std::vector<std::string> commands = m_unit.TakeCommands();
    ASSERT_THAT(commands, SizeIs(256));
    EXPECT_EQ(commands.front(), "XG   0  23");
    EXPECT_EQ(commands.back(), "XG 255 255");
    EXPECT_THAT(Transcript(), HasSubstr("Gamma=1.000000  Cuttof=0\n  0: 23\t  1: 24\t"));

    InNextDialog([](QDialog& dialog) { Click(dialog, 1); });
    Click(m_window, CRxDebuggerDlg::kSendColor);
    commands = m_unit.TakeCommands();
    // One XS command comes first, then three tables of 256 entries. XX is at 1 to 256, XY at 257
    // to 512 and XZ at 513 to 768, so 1 + 256 + 255 is the last of XY. The last entries add up to
    // the full level: 76 + 150 + 29 = 255.
    ASSERT_THAT(commands, SizeIs(1 + 3 * 256));
    EXPECT_EQ(commands[0], "XS 2");
    EXPECT_EQ(commands[1 + 255], "XX 255  76");
    EXPECT_EQ(commands[1 + 256 + 255], "XY 255 150");
    EXPECT_EQ(commands[1 + 512 + 255], "XZ 255  29");

    m_unit.AnswerWith("XX", "");  // each of them would take forty seconds
    const int64_t start = Ticks();
    InNextDialog([](QDialog& dialog) { Click(dialog, 1); });
    // Presses the button numbered 2 in the progress window while the first XX still waits for its
    // answer. Ending within five seconds shows that the running exchange was interrupted and not
    // waited out.
    InNextProgress([](QDialog& dialog) { Click(dialog, 2); });
    Click(m_window, CRxDebuggerDlg::kSendColor);
    EXPECT_LT(Ticks() - start, 5 * kTicksPerSecond);
    m_unit.TakeCommands();
    Send("VB 7");
    RunWindows(10'000);
    EXPECT_EQ(m_unit.Setting("VB"), "7") << "the line can be used again";
}

// No exchange is running when Cancel comes, so Interrupt has nothing to end, and the next Exchange
// has to find the cancelled progress by itself.
TEST_F(SerialTools, WorkThatWasCancelledBetweenTwoCommandsSendsNoMore) {
    SerialUnit unit;
    ASSERT_EQ(unit.Open("COM6", 2400, 40'000), "");
    Progress progress;
    std::string answer;
    EXPECT_EQ(unit.Exchange("VB 1\r", answer, &progress), 0u);
    progress.OnCancel([&] { unit.Interrupt(); });
    progress.Cancel();
    // Exchange looks at the progress before it writes, so VB 2 does not reach the unit.
    EXPECT_NE(unit.Exchange("VB 2\r", answer, &progress), 0u);
    // Without a progress nothing counts as cancelled, and Interrupt has reset its stop event, so
    // the same open line works on.
    EXPECT_EQ(unit.Exchange("VB 3\r", answer), 0u) << "other work goes on";
    EXPECT_THAT(m_unit.TakeCommands(), ElementsAre("VB 1", "VB 3"));
}

TEST_F(Debugger, TellsThatAPortIsInUse) {
    VirtualVideoUnit other("COM7");
    SerialPort holder;
    ASSERT_EQ(holder.Open("COM7", "baud=2400"), 0u);
    CRxDebuggerDlg window;
    window.show();
    Choose(window, CRxDebuggerDlg::kPort, "COM7");
    SavePicture(window, "debugger_in_use");
    EXPECT_EQ(TextOf(window, CRxDebuggerDlg::kStatus), "COM7 is in use by another program.");
    // COM6 is held by the fixture's own window, so a second window is refused there as well.
    Choose(window, CRxDebuggerDlg::kPort, "COM6");
    EXPECT_EQ(TextOf(window, CRxDebuggerDlg::kStatus), "COM6 is in use by another program.");
}

TEST_F(SerialTools, TheBoxIsToldWhatItDoesNotKnow) {
    // The box begins with values that differ from what will be asked for, except CI 0, which
    // already is 0 0.
    for (auto [item, value] :
         {std::pair("CS", "1 1"), {"CD", "0 0 1 1"}, {"CI 0", "0 0"}, {"CI 1", "0 0"}, {"AG", "1"}})
        m_unit.Set(item, value);
    CRxPortDlg window;
    window.show();
    Choose(window, CRxPortDlg::kPort, "COM6");
    Type(window, CRxPortDlg::kRows, "48");
    Type(window, CRxPortDlg::kColumns, "200");
    Type(window, CRxPortDlg::kOutputs, "2");
    Choose(window, CRxPortDlg::kOrientation, "Side by side");
    SavePicture(window, "port");
    Click(window, CRxPortDlg::kApply);
    // CI 0 is not among them since it is right already. The picture is 640 wide, and its height
    // keeps the proportions of the sign: 640 * 48 / 200 is 153 in whole numbers.
    EXPECT_THAT(m_unit.TakeCommands(), ElementsAre("CS 48 200", "CD 163 0 153 640", "CI 1 0 112", "AG 0"));
    EXPECT_EQ(TextOf(window, CRxPortDlg::kState), "The box is set.");
    Click(window, CRxPortDlg::kApply);
    // Apply still asks for the configuration with GC, as the silent GC further down shows; that
    // question is not among the commands taken.
    EXPECT_THAT(m_unit.TakeCommands(), ElementsAre()) << "it knows everything";

    // Fifty more lines in the configuration. Were the answer cut short, settings could seem
    // missing and be sent again.
    for (int i = 10; i < 60; ++i) m_unit.Set(Format("CC %d", i), "16");  // a long answer
    Click(window, CRxPortDlg::kApply);
    EXPECT_THAT(m_unit.TakeCommands(), ElementsAre());
    EXPECT_EQ(TextOf(window, CRxPortDlg::kState), "The box is set.");

    InNextDialog([](QDialog& dialog) { EXPECT_THAT(TextOf(dialog, 1001), HasSubstr("CI 1 0 112\n")); });
    Click(window, CRxPortDlg::kGetConfig);

    // A second dialog opens with the values of the first, which is still open: they were saved
    // before it closed.
    CRxPortDlg again;
    EXPECT_EQ(Control<QComboBox>(again, CRxPortDlg::kOrientation)->currentIndex(), kSideBySide);
    EXPECT_EQ(Control<QSpinBox>(again, CRxPortDlg::kColumns)->value(), 200);

    m_unit.AnswerWith("GC", "");
    Click(window, CRxPortDlg::kApply);
    EXPECT_EQ(TextOf(window, CRxPortDlg::kState), "The box does not answer.");
    SerialPort holder;
    // This succeeds while the port dialog is open, so the dialog, unlike the debugger, does not
    // hold the line between two clicks.
    ASSERT_EQ(holder.Open("COM6", "baud=2400"), 0u);
    Click(window, CRxPortDlg::kApply);
    EXPECT_EQ(TextOf(window, CRxPortDlg::kState), "COM6 is in use by another program.");
}

}  // namespace

}  // namespace video
