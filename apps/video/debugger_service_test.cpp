#include <QComboBox>
#include <QPlainTextEdit>

#include "apps/video/debugger_dialog.h"
#include "apps/video/video_testing.h"

namespace video {

namespace {

using namespace platform;

// The line belongs to the service, which has commands of its own for the unit.
TEST_F(VideoUnitTest, TheDebuggerReachesTheUnitThroughItsSign) {
    StartService({});
    CRxDebuggerDlg window;
    window.show();
    RunWindows(60'000);
    EXPECT_EQ(Control<QComboBox>(window, CRxDebuggerDlg::kSign)->currentText().trimmed(), u"Main");
    Type(window, CRxDebuggerDlg::kCommand, "VB 50");
    Click(window, CRxDebuggerDlg::kSend);
    RunWindows(10'000);
    EXPECT_EQ(Control<QPlainTextEdit>(window, CRxDebuggerDlg::kTranscript)->toPlainText(), u">VB 50\n<\nOK\n");
    EXPECT_EQ(m_unit.Setting("VB"), "50");
}

}  // namespace

}  // namespace video
