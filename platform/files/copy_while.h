// Copies that may take long and can be ended: over slow lines, by services that have to stop.
#pragma once

#include <cstddef>
#include <functional>
#include <string_view>

#include "platform/base/error.h"

namespace platform {

// Overwrites, and keeps the time of the last write, as Copy does. `goesOn` is asked after each piece, with its size.
// Where it refuses, or the process is killed, the target stays as it was: 995.
Error CopyWhile(std::string_view from, std::string_view to, const std::function<bool(size_t bytes)>& goesOn);

}  // namespace platform
