/*
 * Runs a thread that looks which configured phone entries are connected, asks the sign services
 * behind them for their file servers, and publishes the result for Now. It wakes on a change in
 * the folder of open lines or when a pause runs out; in the latter case it refreshes the local
 * network instead. The slow questions are asked before m_lock is taken, so Now does not wait for
 * them.
 */
#include "services/remote/open_lines.h"

#include <algorithm>
#include <iterator>

#include "libs/datafile/registry.h"
#include "libs/facades/sign_service.h"
#include "platform/base/text.h"
#include "platform/files/slow_folders.h"
#include "platform/service/console.h"
#include "platform/service/dial_up.h"
#include "platform/time/folder_watch.h"

namespace remoteservice {

namespace {

using platform::ConsoleStatus;

constexpr int kRow = 1;  // of the console
// After 10,000 the counter goes back to 0, so a smaller number can be the later one.
constexpr int32_t kLastChange = 10'000;

// Milliseconds
constexpr int kPatienceWithService = 10'000;
constexpr int kFirstPause = 100;
constexpr int kPauseAfterChange = 60'000;
constexpr int kPause = 600'000;

// Dialogs offer the file servers of a service that they find in the settings.
void AskForServers(const std::string& service, const std::string& network) {
    CLxCmnSS signs;
    platform::OutBytes servers(10'000);
    const bool isKnown =
        signs.On(service, [&] { return signclient::lxssListServers(signs.Service(), servers, 1) == 0; });
    // A failed or empty answer leaves the servers in the settings as they were.
    if (isKnown && !servers.Text().empty())
        std::ignore = CLxRegistry::SetRegistryServers(servers.Text(), service, network);
}

// A service that hangs holds up no other.
void RefreshServers(const std::string& service, const std::string& network) {
    if (CLxCmnSS::MachineOf(service) == ".") return;
    platform::DoInFolder(
        "\\\\" + service + "\\", [=] { AskForServers(service, network); }, kPatienceWithService);
}

}  // namespace

void OpenLines::Start(platform::Priority priority) {
    m_thread = {"connections", [this] { ConnectionThread(); }, platform::Thread::Running, priority};
}

// The thread looks at m_exit in its waits and between the services of the local network, but not
// within FindConnections, so the end can take as long as the questions there.
bool OpenLines::Stop(int milliseconds) {
    m_exit.Set();
    return m_thread.Join(milliseconds);
}

OpenLines::Reached OpenLines::Now() const {
    platform::Guard guard(m_lock);
    return m_reached;
}

void OpenLines::ConnectionThread() {
    platform::FolderWatch lines(platform::OpenLinesFolder());
    enum : int { kExit, kChange };
    // A first pause that runs out counts as a change, so lines that are already open are found at
    // the start.
    int event = m_exit.Wait(kFirstPause) ? kExit : kChange;
    while (event != kExit) {
        const bool hasChanged = event == kChange;
        ConsoleStatus(40, kRow, hasChanged ? "+" : "T");
        if (hasChanged) {
            // Armed before the look, so that a line that opens during it still ends the wait
            // below.
            lines.Arm();
            FindConnections();
        } else {
            platform::ForgetDroppedLines();
            RefreshLocalNetwork();
        }
        ConsoleStatus(40, kRow, "W ");
        // The order of the events must match kExit and kChange; another result means that the
        // pause ran out.
        event = platform::WaitAny({&m_exit, &lines.Changed()}, hasChanged ? kPauseAfterChange : kPause);
    }
    ConsoleStatus(27, kRow, "Done    ");
}

// Whoever hears of the change finds the file servers in the settings.
void OpenLines::FindConnections() {
    const std::vector<std::string> open = platform::ConnectedPhoneEntries();
    Reached reached;
    for (const std::string& phoneEntry : ConfiguredPhoneEntries()) {
        const auto isIt = [&](const std::string& one) { return platform::EqualNoCase(one, phoneEntry); };
        std::vector<std::string> services;
        CLxRegistry::GetRegistryServices(services, phoneEntry);
        // An open entry without services in the settings is not reported at all.
        if (services.empty() || std::ranges::none_of(open, isIt)) continue;
        reached.phoneEntries.push_back(phoneEntry);
        for (const std::string& service : services) RefreshServers(service, phoneEntry);
        std::ranges::move(services, std::back_inserter(reached.services));
    }
    {
        platform::Guard guard(m_lock);
        reached.changes = m_reached.changes == kLastChange ? 0 : m_reached.changes + 1;
        m_reached = std::move(reached);
    }
    // Only after m_reached is in place, so that whoever wakes and asks gets the new state.
    m_notification.Set();
    m_notification.Reset();
}

void OpenLines::RefreshLocalNetwork() {
    std::vector<std::string> services;
    CLxRegistry::GetRegistryServices(services);
    for (const std::string& service : services) {
        if (m_exit.IsSet()) return;
        RefreshServers(service, kLocalNetwork);
    }
}

}  // namespace remoteservice
