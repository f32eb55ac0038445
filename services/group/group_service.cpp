/*
 * Runs the group service from start to stop. ServiceStart sets up a network, a computer on it, its
 * groups and the server for client calls, each built on the ones before, then blocks until the
 * stop event. After that it takes them down the other way round, so nothing is destroyed while
 * something built on it is still there.
 */
#include "services/group/group_service.h"

#include <optional>

#include "libs/groupclient/groupclient.h"
#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/link/call_server.h"
#include "services/group/group_calls.h"
#include "services/group/group_computer.h"
#include "services/group/group_manager.h"

namespace groupservice {

namespace {

using platform::EventType;
using platform::ServiceState;

constexpr uint32_t kServiceStarting = 0x40000201;
constexpr uint32_t kServiceStarted = 0x40000202;
constexpr platform::EventText kEventTexts[] = {
    {kServiceStarting, "The group service is starting.\n"},
    {kServiceStarted, "The group service is started.\n"},
};

// The last option counts.
platform::Priority ReadPriority(const std::vector<std::string>& arguments) {
    // High stays unless an option matches. Element 0 is skipped, unknown options are ignored, and
    // "/NORMAL /REALTIME" gives RealTime.
    platform::Priority priority = platform::Priority::High;
    for (size_t i = 1; i < arguments.size(); ++i) {
        if (platform::EqualNoCase(arguments[i], "/NORMAL")) priority = platform::Priority::Normal;
        if (platform::EqualNoCase(arguments[i], "/REALTIME")) priority = platform::Priority::RealTime;
    }
    return priority;
}

}  // namespace

GroupService::GroupService()
    : ServiceHost({.name = "LxGroup",
                   .displayName = "Orvid Grouping",
                   .banner = "LXGS",
                   .runLock = "LXGS_RUN",
                   .dependsOn = {"LxSign"},
                   .automatic = true,  // its signs are to be there for the groups of others
                   .setsClock = true,
                   .events = kEventTexts,
                   .color = platform::ConsoleColor::Green}) {}

void GroupService::ServiceStart(const std::vector<std::string>& arguments) {
    ReportEvent(EventType::Information, kServiceStarting);
    ReportStatus(ServiceState::StartPending, 3000);
    IncomingFiles::DeleteLeftFiles();

    const auto warn = [this](const std::string& text) { ReportEvent(EventType::Warning, 0, {text}); };
    UdpNetwork network(warn);
    GroupComputer computer{.network = network, .priority = ReadPriority(arguments)};
    computer.ReadSettings();
    // Without a stored path KeepIn is skipped and the service starts all the same.
    if (const auto folder = platform::StoredPath(platform::RootFolder())) computer.KeepIn(*folder, warn);
    computer.log.Open();
    // An optional, so that the groups can be destroyed by hand below, while the log is still open.
    std::optional<CGsGroupManager> groups(computer);
    // Without a control stack the service goes on with a warning and still answers clients.
    if (!groups->GetControlStack())
        warn(platform::Format("No groups until the service is started again: port %u was not free.",
                              computer.controlPort));
    std::optional<platform::CallServer> calls(groupclient::kGroupService);
    AnswerGroupCalls(*calls, computer, *groups);
    // A failed start, any result but 0, only changes this line; the service reports Running either
    // way.
    platform::ConsoleStatus(
        0, 22, calls->Start(warn) == 0 ? "LXGS Waiting for client calls." : "LXGS RpcServerUseProtseq() failed!");
    ReportStatus(ServiceState::Running);
    ReportEvent(EventType::Information, kServiceStarted);
    StopEvent().Wait();

    // The callback lets the groups ask for another 5 seconds while they are ending.
    groups->EndServedGroups([this] { ReportStatus(ServiceState::StopPending, 5000); });
    ReportStatus(ServiceState::StopPending, 5000);
    const platform::EndOfCalls nobodyWaits;
    platform::ConsoleStatus(0, 23, "Waiting for LxGs RPC thread to exit.");
    if (calls->Stop(500)) platform::ConsoleStatus(0, 24, "Exited LXGS RPC thread!");
    platform::ConsoleStatus(40, 23, "Done waiting.");
    ReportStatus(ServiceState::StopPending, 5000);
    groups->Stop();
    // The calls go before the groups, because their answers were set up with the groups.
    calls.reset();
    groups.reset();
    computer.log.Close();
}

}  // namespace groupservice
