// Starts and stops services with those that need them, and waits until it is done, or one gives no sign for ten
// seconds.
#pragma once

#include <string>
#include <string_view>

namespace platform {

bool StartServiceAndWait(std::string_view name);        // true when it has left the start behind
bool StopServiceWithDependents(std::string_view name);  // true when it stands still

// What ran before runs again afterwards. False when the service did not run, or goes on as it was.
bool RestartServiceWithDependents(std::string_view name);

// Why a service has ended that was to run, for people to read; empty when it doesn't tell.
std::string WhyServiceEnded(std::string_view name);

}  // namespace platform
