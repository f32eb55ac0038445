// How windows show and switch the services of this computer.
#pragma once

#include <string_view>

#include "platform/service/service_manager.h"
#include "platform/service/switch_services.h"

class QWidget;

using platform::RestartServiceWithDependents;
using platform::StartServiceAndWait;
using platform::StopServiceWithDependents;

std::string_view GetServiceStateText(platform::ServiceState state);  // "Running"

// Does one of them for a window, which cannot be used meanwhile, and gives its result.
bool SwitchService(QWidget* window, std::string_view name, bool (*change)(std::string_view name));

// After a start: says so, and why, where it does not run.
void TellWhetherItRuns(std::string_view name);
