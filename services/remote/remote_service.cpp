/*
 * Carries the service from start to stop. ServiceStart closes the lines that were left, starts the
 * updater and then the server for calls, and waits for the stop event; after it the calls end
 * first and the updater last. Lists that fail reach the event log through the callback that the
 * updater is given.
 */
#include "services/remote/remote_service.h"

#include "libs/remoteclient/remoteclient.h"
#include "platform/service/dial_up.h"
#include "services/remote/calls.h"
#include "services/remote/updater.h"

namespace remoteservice {

namespace {

using platform::ConsoleStatus;
using platform::ServiceState;

constexpr uint32_t kListFailed = 0xC0000201;
constexpr platform::EventText kEvents[] = {{kListFailed, "The download list \"%1\" was not carried out in full. %2"}};

// Each round of the last loop waits up to a second. The first 30 renew the report, later ones wait
// on in silence.
constexpr int kPatience = 30;  // seconds for a copy that is to end

}  // namespace

RemoteService::RemoteService()
    : ServiceHost({.name = "LxRemote",
                   .displayName = "Orvid Remote",
                   .banner = "LXRS",
                   .runLock = "LXRS_RUN",
                   .dependsOn = {"LxSign"},
                   .automatic = true,
                   .logsEvents = false,
                   .events = kEvents}) {}

void RemoteService::ServiceStart(const std::vector<std::string>& arguments) {
    ReportStatus(ServiceState::StartPending, 3000);
    // Before the updater starts, so that no line of this run can be among those closed.
    platform::PhoneLine::CloseLeft();

    CLxRsUpdater updater([this](const std::string& list, const std::string& why) {
        ReportEvent(platform::EventType::Error, kListFailed, {list, why});
    });
    const bool isRealTime = !platform::HasOption(arguments, "NOT_REAL_TIME");
    updater.StartUpdater(isRealTime ? platform::Priority::High : platform::Priority::Normal);
    // Declared after the updater and so destroyed before it, as the handlers refer to the updater.
    platform::CallServer calls(remoteclient::kRemoteService);
    AnswerRemoteCalls(calls, updater);
    const auto warn = [this](const std::string& text) { ReportEvent(platform::EventType::Warning, 0, {text}); };
    // A failed start does not end the service: the updater works on until the stop.
    ConsoleStatus(0, 22, calls.Start(warn) == 0 ? "Waiting for client calls." : "RpcServerUseProtseq() failed!");
    ReportStatus(ServiceState::Running);
    StopEvent().Wait();

    ReportStatus(ServiceState::StopPending, 5000);
    ConsoleStatus(0, 23, "Waiting for RPC thread to exit.");
    if (calls.Stop(500)) ConsoleStatus(0, 24, "Exited RPC thread!");
    ConsoleStatus(40, 23, "Done waiting.");
    const platform::EndOfCalls nobodyWaits;
    // A copy ends after its next piece. Should something else hang, the system, which hears nothing any more, ends the
    // service.
    for (int second = 0; !updater.Stop(1000); ++second)
        if (second < kPatience) ReportStatus(ServiceState::StopPending, 5000);
}

}  // namespace remoteservice
