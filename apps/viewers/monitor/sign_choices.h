// What the list of the monitor offers to watch: the signs of all services, by service.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "apps/viewers/monitor/sign_watch.h"

namespace monitor {

inline constexpr char kTrackChoice[] = "Track Display Program";

struct SignChoice {
    std::string text;          // signs are indented
    WatchedSign watched = {};  // empty for tracking
    bool isChoosable = true;
};

struct ServiceSigns {
    std::string service;
    bool isKnown = false;                                // whether it has been asked
    std::optional<std::vector<std::string>> signs = {};  // none when it did not answer
};

// Those of this network and those that are reached by dialling.
struct KnownServices {
    std::vector<ServiceSigns> local;
    std::vector<ServiceSigns> remote;
};

std::vector<SignChoice> SignChoices(const KnownServices& services);

KnownServices LocalServices();  // by the settings alone

// Asks every service for its signs, and for those that are reached by dialling. Tells what it knows after each answer.
void AskServices(KnownServices services, const std::function<void(const KnownServices&)>& tell);

}  // namespace monitor
