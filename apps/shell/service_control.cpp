/*
 * Asks the person before a service is stopped: first about the service itself, then, if active
 * services depend on it, about those by name.
 */
#include "apps/shell/service_control.h"

#include <string>

#include "platform/base/prompt.h"

namespace shell {

using platform::ServiceEntry;
using platform::ServiceManager;
using platform::ServiceState;

namespace {

// Cancel counts as No, since only Yes gives true.
bool SaysYes(std::string text) {
    return platform::Ask({std::move(text), "", platform::PromptIcon::Question, platform::PromptButtons::YesNoCancel,
                          platform::PromptAnswer::Yes}) == platform::PromptAnswer::Yes;
}

}  // namespace

bool AgreesToStop(const SuiteService& service) {
    if (ServiceManager::State(service.name) == ServiceState::Stopped) return true;
    // A refusal here ends it, so the dependents are neither looked up nor asked about.
    if (!SaysYes(std::string(service.stopQuestion))) return false;
    std::string others;
    for (const ServiceEntry& entry : ServiceManager::ActiveDependents(service.name)) others += entry.displayName + '\n';
    return others.empty() ||
           SaysYes("The following services will also be stopped:\n\n" + others + "\nDo you wish to continue?");
}

}  // namespace shell
