#include "platform/window/help.h"

#include <utility>

namespace platform {
namespace {

HelpHook g_hook;

}  // namespace

void RequestHelp(const HelpRequest& request) {
    if (g_hook) g_hook(request);
}

HelpHook SetHelpHook(HelpHook hook) {
    return std::exchange(g_hook, std::move(hook));
}

}  // namespace platform
