#include "apps/rtdtest/main_frame.h"

#include "apps/rtdtest/command_numbers.h"
#include "apps/rtdtest/test_view.h"
#include "libs/commondlg/about_dialog.h"
#include "platform/window/program.h"
#include "platform/window/standard_commands.h"
#include "platform/window/status_bar.h"

namespace rtdtest {

using namespace platform;

CMainFrame::CMainFrame()
    : SingleDocumentWindow(
          "LxRtdTest", {[] { return std::make_unique<CLxRtdTestDoc>(); },
                        [](Document& document) { return new CLxRtdTestView(static_cast<CLxRtdTestDoc&>(document)); },
                        {"LxRtdTest Files", "*.rcg"},
                        8}) {
    GetCommands().Add({
        {kBlankSign, "&Blank Sign"},
        {kDimSign, "&Dim Sign"},
        {kStartSequence, "&Start Sequence"},
        {kSelectFrame, "Select &Frame"},
        {kSendRtd, "Send &RTD"},
        {kCaptureRtd, "&Capture RTD"},
        {kStartSchedule, "Start Sc&hedule"},
        {kEndSchedule, "&End Schedule"},
        {kBlankRtd, "B&lank RTD"},
        {kStartLongSequence, "Start Long Name Sequence"},
        {kStartLongSchedule, "Start Long Name Schedule"},
        {kCaptureLongRtd, "Capture Long Name RTD"},
        {kSendTsd, "Send &TSD"},
        {kSendInterface, "Send Interface Config Data"},
        {kSendList, "Send Interface List Data"},
        {kMonitor, "&Monitor"},
        {kClear, "&Clear"},
        {kToolbar},
        {kStatusBar},
        {kAbout, "&About LxRtdTest...", "", "", [this] { CLxCmnDlgAbout("LxRtdTest", 1, 0, "", this).exec(); }},
    });
    AddMenu("&File");
    AddMenu("&Command", {kBlankSign, kDimSign, kStartSequence, kSelectFrame, kSendRtd, kCaptureRtd, kStartSchedule,
                         kEndSchedule, kBlankRtd, 0, kStartLongSequence, kStartLongSchedule, kCaptureLongRtd, 0,
                         kSendTsd, kSendInterface, kSendList});
    AddMenu("&View", {kMonitor, kClear});
    AddMenu("&Help");
    HandleBar(kToolbar, AddBar(128, "Toolbar", {kFileNew, kFileOpen, kFileSave}));
    auto* status = new StatusBar;
    status->AddLockKeys();
    setStatusBar(status);
    HandleBar(kStatusBar, status);
    if (Program::Files().empty()) NewDocument();
}

}  // namespace rtdtest
