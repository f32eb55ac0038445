/*
 * Formats a line and hands it to the one hook of the process, if there is one.
 */
#include "platform/base/trace.h"

#include <cstdarg>
#include <mutex>
#include <utility>

#include "platform/base/text.h"

namespace platform {
namespace {

std::mutex g_lock;
TraceHook g_hook;

}  // namespace

void Trace(const char* format, ...) {
    TraceHook hook;
    {
        std::lock_guard guard(g_lock);
        // The copy is called without the lock, so a hook may itself trace or set another hook.
        hook = g_hook;
    }
    if (!hook) return;
    va_list arguments;
    va_start(arguments, format);
    const std::string line = FormatV(format, arguments);
    va_end(arguments);
    hook(line);
}

TraceHook SetTraceHook(TraceHook hook) {
    std::lock_guard guard(g_lock);
    return std::exchange(g_hook, std::move(hook));
}

}  // namespace platform
