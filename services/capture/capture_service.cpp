#include "services/capture/capture_service.h"

#include "libs/datafile/registry.h"
#include "services/capture/calls.h"
#include "services/capture/events.h"

namespace captureservice {

using platform::ConsoleStatus;
using platform::EventType;
using platform::ServiceState;

CaptureService::CaptureService()
    : ServiceHost({.name = kServiceName,
                   .displayName = "Orvid Custom RTD",
                   .banner = "LxCRtdS",
                   .runLock = "LXCRTDS_RUN",
                   .dependsOn = {"LxSign"},
                   .automatic = true,
                   .events = CaptureEventTexts()}) {}

void CaptureService::ServiceStart(const std::vector<std::string>& arguments) {
    ReportEvent(EventType::Information, kServiceStarting);
    const bool isRealTime = !platform::HasOption(arguments, "NOT_REAL_TIME");
    std::vector<std::string> files;
    CLxRegistry::GetActiveCRtdFiles(files);
    Captures captures;
    for (const std::string& file : files) {
        ReportStatus(ServiceState::StartPending, 3000);
        captures.emplace_back(file, isRealTime ? platform::Priority::High : platform::Priority::Normal);
    }

    platform::CallServer calls(captureclient::kCaptureService);
    AnswerCaptureCalls(calls, captures);
    ConsoleStatus(0, 22,
                  calls.Start() == 0 ? "LxCRtd Waiting for client calls." : "LxCRtd RpcServerUseProtseq() failed!");
    ReportStatus(ServiceState::Running);
    ReportEvent(EventType::Information, kServiceStarted);
    StopEvent().Wait();

    ReportStatus(ServiceState::StopPending, 5000);
    const platform::EndOfCalls nobodyWaits;
    ConsoleStatus(0, 23, "Waiting for LxCRtd RPC thread to exit.");
    if (calls.Stop(500)) ConsoleStatus(0, 24, "Exited LxCRtd RPC thread!");
    ConsoleStatus(40, 23, "Done waiting.");
    for (CLxCRtdCommThread& capture : captures) capture.BeginStop();
    while (!captures.empty()) {
        ReportStatus(ServiceState::StopPending, 5000);
        captures.pop_front();
    }
}

}  // namespace captureservice
