// Lines for whoever looks for a fault in a running system. Nobody gets them until a hook is set.
#pragma once

#include <functional>
#include <string_view>

namespace platform {

using TraceHook = std::function<void(std::string_view line)>;

[[gnu::format(printf, 1, 2)]] void Trace(const char* format, ...);

// Replaces the hook and gives back the former one. The hook may be called from any thread.
TraceHook SetTraceHook(TraceHook hook);

}  // namespace platform
