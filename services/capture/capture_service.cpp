#include "services/capture/capture_service.h"

#include <algorithm>

#include "libs/datafile/registry.h"
#include "platform/base/text.h"
#include "services/capture/calls.h"
#include "services/capture/events.h"

namespace captureservice {

namespace {

using platform::ConsoleStatus;
using platform::EventType;
using platform::ServiceState;

platform::Priority ReadPriority(const std::vector<std::string>& arguments) {
    const bool isNormal = std::any_of(arguments.begin() + 1, arguments.end(), [](const std::string& argument) {
        return platform::EqualNoCase(argument, "-NOT_REAL_TIME") || platform::EqualNoCase(argument, "/NOT_REAL_TIME");
    });
    return isNormal ? platform::Priority::Normal : platform::Priority::High;
}

}  // namespace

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
    const platform::Priority priority = ReadPriority(arguments);
    std::vector<std::string> files;
    CLxRegistry::GetActiveCRtdFiles(files);
    Captures captures;
    for (const std::string& file : files) {
        ReportStatus(ServiceState::StartPending, 3000);
        captures.emplace_back(file, priority);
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
