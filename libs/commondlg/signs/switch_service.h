// Starts and stops services of this computer while a window waits.
#pragma once

#include <string_view>

#include "platform/service/switch_services.h"

class QWidget;

using platform::RestartServiceWithDependents;
using platform::StartServiceAndWait;
using platform::StopServiceWithDependents;

// Does one of them for a window, which cannot be used meanwhile, and gives its result.
bool SwitchService(QWidget* window, std::string_view name, bool (*change)(std::string_view name));
