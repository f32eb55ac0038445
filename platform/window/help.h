// Requests for help, by number, through one replaceable hook. Without a hook they open the page that lies beside the
// program under its name with ".html" added, at the anchor that the topic's number names.
#pragma once

#include <cstdint>
#include <functional>

namespace platform {

enum class HelpKind { Topic = 1, Popup = 8, Contents = 11 };

struct HelpRequest {
    HelpKind kind;
    uint32_t number;  // of the topic; with Contents, of the part of the help to open
};

using HelpHook = std::function<void(const HelpRequest&)>;

void RequestHelp(const HelpRequest& request);

// Replaces the hook and gives back the former one.
HelpHook SetHelpHook(HelpHook hook);

}  // namespace platform
