// Starts and stops services of this computer, with those that need them, and waits until it is done.
#pragma once

#include <string_view>

class QWidget;

// These wait ten seconds for each service at most, so windows leave them to SwitchService.
bool StartServiceAndWait(std::string_view name);           // true when it has left the start behind
bool StopServiceWithDependents(std::string_view name);     // true when it stands still
bool RestartServiceWithDependents(std::string_view name);  // what ran before runs again; false when the service did not

// Does one of them for a window, which cannot be used meanwhile, and gives its result.
bool SwitchService(QWidget* window, std::string_view name, bool (*change)(std::string_view name));
