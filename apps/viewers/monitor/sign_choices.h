// What the list of the monitor offers to watch: the signs of all services, by service.
#pragma once

#include <string>
#include <vector>

#include "apps/viewers/monitor/sign_watch.h"
#include "libs/commondlg/signs/known_services.h"

namespace monitor {

inline constexpr char kTrackChoice[] = "Track Display Program";

struct SignChoice {
    std::string text;          // signs are indented
    WatchedSign watched = {};  // empty for tracking
    bool isChoosable = true;
};

std::vector<SignChoice> SignChoices(const KnownServices& services);

}  // namespace monitor
