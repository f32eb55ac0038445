#include "apps/viewers/monitor/sign_choices.h"

#include <utility>

#include "libs/datafile/registry.h"
#include "libs/facades/remote_service.h"

namespace monitor {

namespace {

constexpr char kIndent[] = "    ";

void AddServices(const std::vector<ServiceSigns>& services, const char* heading, const char* none,
                 std::vector<SignChoice>& choices) {
    choices.push_back({heading, {}, false});
    if (services.empty()) choices.push_back({none, {}, false});
    for (const ServiceSigns& known : services) {
        choices.push_back({known.service, {known.service, {}}});
        if (!known.isKnown) continue;
        if (!known.signs) choices.push_back({std::string(kIndent) + "<No Signs>", {}, false});
        for (const std::string& sign : known.signs.value_or(std::vector<std::string>()))
            choices.push_back({kIndent + sign, {known.service, sign}});
    }
}

std::vector<ServiceSigns> Unasked(std::vector<std::string> names) {
    std::vector<ServiceSigns> services;
    for (std::string& name : names) services.push_back({name.empty() || name == "." ? "Local" : std::move(name)});
    return services;
}

}  // namespace

std::vector<SignChoice> SignChoices(const KnownServices& services) {
    std::vector<SignChoice> choices = {{kTrackChoice}};
    AddServices(services.local, "***** Local Services *****", "<No Local Services>", choices);
    AddServices(services.remote, "***** Remote Services *****", "<No Remote Services>", choices);
    return choices;
}

KnownServices LocalServices() {
    std::vector<std::string> names;
    CLxRegistry::GetRegistryServices(names);
    return {Unasked(std::move(names)), {}};
}

void AskServices(KnownServices services, const std::function<void(const KnownServices&)>& tell) {
    CLxCmnSS asked;
    const auto ask = [&](std::vector<ServiceSigns>& list) {
        for (ServiceSigns& known : list) {
            std::vector<std::string> signs;
            if (asked.GetSignList(known.service, signs)) known.signs = std::move(signs);
            known.isKnown = true;
            tell(services);
        }
    };
    ask(services.local);
    std::vector<std::string> remote;
    CLxCmnRS().GetRemoteServices(remote);
    services.remote = Unasked(std::move(remote));
    ask(services.remote);
}

}  // namespace monitor
