#include "apps/rtdtest/main_frame.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>
#include <QListWidget>
#include <QSpinBox>
#include <QTest>

#include <gmock/gmock.h>

#include "apps/rtdtest/command_numbers.h"
#include "apps/rtdtest/test_view.h"
#include "platform/files/file.h"
#include "platform/testing/test_root.h"
#include "platform/testing/virtual_line.h"
#include "platform/window/testing/window_testing.h"

namespace rtdtest {

namespace {

using namespace platform;
using View = CLxRtdTestView;

constexpr int kOkButton = 1;

void Choose(QWidget& window, int number, int row) {
    auto* box = Control<QComboBox>(window, number);
    box->setCurrentIndex(row);
    Q_EMIT box->activated(row);
}

TEST(RtdTestProgram, SendsWhatAPersonChooses) {
    TestRoot root;
    VirtualLine line("COM1");
    CMainFrame window;
    window.show();
    EXPECT_FALSE(window.GetCommands().Run(kBlankSign)) << "the legacy protocol has no such message";

    InNextDialog([](QDialog& dialog) {
        Type(dialog, 1005, "12");
        Click(dialog, kOkButton);
    });
    ASSERT_TRUE(window.GetCommands().Run(kSendRtd));
    EXPECT_EQ(line.Receive(11), "\r10020  12\x04");

    Choose(window, View::kProtocol, 1);
    InNextDialog([](QDialog& dialog) {
        Type(dialog, 1008, "3");
        Click(dialog, kOkButton);
    });
    ASSERT_TRUE(window.GetCommands().Run(kBlankSign));
    EXPECT_EQ(line.Receive(19), BuildRtdMessage(kRtdBlankSign, "03", 2));
    line.Send(BuildRtdReply(kRtdDone, 2));
    auto* list = Control<QListWidget>(window, View::kList);
    ASSERT_TRUE(QTest::qWaitFor([=] { return list->count() == 3; }));
    EXPECT_EQ(FromQt(list->item(0)->text()), "<CR>10020  12<EOT>");
    EXPECT_EQ(FromQt(list->item(2)->text()).substr(0, 25), "<SYN>20000000<SOH>90000<E");
    SavePicture(window, "rtd_test");

    Choose(window, View::kSourceType, kFile);
    EXPECT_EQ(Control<QComboBox>(window, View::kProtocol)->currentIndex(), 0);
    EXPECT_FALSE(window.GetCommands().Run(kBlankSign)) << "files have live data alone";
}

TEST(RtdTestProgram, CountsOnWhileItsSourceStaysTheSame) {
    TestRoot root;
    CMainFrame window;
    Click(window, View::kStartTimer);
    Q_EMIT Control<QComboBox>(window, View::kSource)->lineEdit()->editingFinished();
    EXPECT_TRUE(Control<QWidget>(window, View::kStopTimer)->isEnabled());
}

TEST(RtdTestProgram, TellsOnceOfANumberThatWontDo) {
    TestRoot root;
    CMainFrame window;
    Type(window, View::kRed, "7");
    const Answers answers;
    Click(window, View::kStartTimer);
    RunWindows(500);
    EXPECT_EQ(answers.Texts().size(), 1u);
    EXPECT_FALSE(Control<QWidget>(window, View::kStopTimer)->isEnabled());
    EXPECT_FALSE(window.ActiveDocument()->Save("C:\\Scores.rcg")) << "it would lack what was typed";
    Type(window, View::kRed, "3");
    EXPECT_TRUE(window.ActiveDocument()->Save("C:\\Scores.rcg"));
}

TEST(RtdTestProgram, TellsWhatCannotBeOpened) {
    TestRoot root;
    CMainFrame window;
    // Among other lines: the port of this machine that is chosen at first may be there, missing or in use.
    const auto isTold = [&](const char* text) {
        auto* list = Control<QListWidget>(window, View::kList);
        const bool isThere =
            QTest::qWaitFor([=] { return !list->findItems(QString::fromLatin1(text), Qt::MatchExactly).isEmpty(); });
        list->clear();
        return isThere;
    };
    const auto choose = [&](const char* name) {
        auto* source = Control<QComboBox>(window, View::kSource);
        source->setCurrentText(ToQt(name));
        Q_EMIT source->lineEdit()->editingFinished();
    };
    choose("COM77");
    EXPECT_TRUE(isTold("This computer has no port COM77."));
    Choose(window, View::kSourceType, kFile);
    choose("C:\\Scores.rtd");
    EXPECT_TRUE(isTold("C:\\Scores.rtd: The file was not found."));
    InNextDialog([](QDialog& dialog) { Click(dialog, kOkButton); });
    ASSERT_TRUE(window.GetCommands().Run(kSendRtd));
    EXPECT_TRUE(isTold("C:\\Scores.rtd: The file was not found.")) << "a person tried again";
}

TEST(RtdTestProgram, KeepsSettingsInDocuments) {
    TestRoot root;
    CMainFrame window;
    Choose(window, View::kSourceType, kIpSocket);
    Type(window, View::kAddress, "10.0.0.7");
    Type(window, View::kRed, "1");
    Control<QCheckBox>(window, View::kSendsColor)->setChecked(true);
    ASSERT_TRUE(window.ActiveDocument()->Save("C:\\Scores.rcg"));

    CMainFrame other;
    ASSERT_TRUE(other.OpenDocument("C:\\Scores.rcg"));
    EXPECT_EQ(Control<QComboBox>(other, View::kSourceType)->currentIndex(), kIpSocket);
    EXPECT_EQ(FromQt(Control<QLineEdit>(other, View::kAddress)->text()), "10.0.0.7");
    EXPECT_EQ(FromQt(Control<QSpinBox>(other, View::kRed)->text()), "1");
    EXPECT_TRUE(Control<QCheckBox>(other, View::kSendsColor)->isChecked());

    std::string bytes;
    ASSERT_EQ(ReadWhole("C:\\Scores.rcg", bytes), 0u);
    ASSERT_EQ(WriteWhole("C:\\Short.rcg", bytes.substr(0, 20)), 0u);
    Answers answers;
    EXPECT_TRUE(other.OpenDocument("C:\\Short.rcg"));
    EXPECT_THAT(answers.Texts(), testing::IsEmpty()) << "what it has counts";
}

}  // namespace

}  // namespace rtdtest
