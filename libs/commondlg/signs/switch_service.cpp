/*
 * Turns service states into text, and runs a change of a service behind a progress window, giving
 * its result as a bool. TellWhetherItRuns looks up the state itself and warns only if it is
 * Stopped.
 */
#include "libs/commondlg/signs/switch_service.h"

#include <string>

#include "libs/commondlg/warn.h"
#include "platform/window/progress.h"

std::string_view GetServiceStateText(platform::ServiceState state) {
    constexpr std::string_view kTexts[] = {"Not Installed", "Stopped",    "Starting", "Stopping",
                                           "Running",       "Restarting", "Pausing",  "Paused"};
    // The texts stand in the order of ServiceState; a value past the last one gives an empty text.
    const auto index = static_cast<size_t>(state);
    return index < std::size(kTexts) ? kTexts[index] : std::string_view();
}

bool SwitchService(QWidget* window, std::string_view name, bool (*change)(std::string_view name)) {
    const std::string title = platform::ServiceManager::DisplayName(name);
    const auto work = [title, change, service = std::string(name)](platform::Progress& progress) {
        progress.Report(0, 0, title);
        return change(service);
    };
    // A run that ends without a value counts as a failed change.
    return platform::RunWithProgress(window, title, work).value_or(false);
}

void TellWhetherItRuns(std::string_view name) {
    if (platform::ServiceManager::State(name) != platform::ServiceState::Stopped) return;
    const std::string why = platform::WhyServiceEnded(name);
    Warn(platform::ServiceManager::DisplayName(name) + " did not start." + (why.empty() ? "" : "\n\n" + why));
}
