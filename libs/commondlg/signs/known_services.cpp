/*
 * Builds a list of sign services that fills up while their answers arrive. Start clears the
 * result, asks the configured services for their signs and the remote service for further names,
 * which then go through the same Ask. Each answer finds its row in m_found by name, and m_changed
 * tells the owner. All questions run under m_asker, by which AwaitsService knows those that are
 * still open.
 */
#include "libs/commondlg/signs/known_services.h"

#include <algorithm>

#include "libs/asking/ask_service.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"

std::vector<std::string> ConfiguredServices(std::string_view phoneEntry) {
    std::vector<std::string> names, services;
    CLxRegistry::GetRegistryServices(names, phoneEntry);
    // Renaming comes before the search for duplicates, so "." and "Local" end as one entry, at the
    // place of the first.
    for (std::string& name : names) {
        if (CLxCmnSS::MachineOf(name) == ".") name = "Local";
        if (std::ranges::find(services, name) == services.end()) services.push_back(std::move(name));
    }
    return services;
}

void ServiceSearch::Start() {
    m_found = {};
    Ask(&KnownServices::local, ConfiguredServices());
    // The open question's callback fills m_found.remote of the new result, so nothing is lost by
    // leaving here.
    if (AwaitsService<CLxCmnRS>(&m_asker)) return;
    AskService(
        &m_asker, [](CLxCmnRS& remote, std::vector<std::string>& names) { return remote.GetRemoteServices(names); },
        [this](std::vector<std::string> names) {
            // "Local" at another site names no computer there.
            std::erase_if(names, [](const std::string& name) { return CLxCmnSS::MachineOf(name) == "."; });
            m_found.remote.clear();
            Ask(&KnownServices::remote, std::move(names));
            m_changed();
        },
        [this](const std::string&) { m_changed(); });
}

// A service that still owes an answer is not asked again.
void ServiceSearch::Ask(std::vector<ServiceSigns> KnownServices::*list, std::vector<std::string> names) {
    for (std::string& name : names) {
        (m_found.*list).push_back({name});
        if (AwaitsService(&m_asker, name)) continue;
        // Holds the name, not a position or pointer: Start may have replaced both lists by the
        // time the answer comes. A failure arrives as no signs and still makes the service known.
        const auto hear = [this, name](std::optional<std::vector<std::string>> signs) {
            for (auto* services : {&m_found.local, &m_found.remote}) {
                const auto found = std::ranges::find(*services, name, &ServiceSigns::service);
                if (found != services->end()) *found = {name, true, signs};
            }
            m_changed();
        };
        AskService(
            &m_asker, name, [](CLxCmnSS& service, std::vector<std::string>& signs) { return service.FindSigns(signs); },
            [=](std::vector<std::string> signs) { hear(std::move(signs)); }, [=](const std::string&) { hear({}); });
    }
}

bool ServiceSearch::IsOver() const {
    const auto areKnown = [](const auto& services) { return std::ranges::all_of(services, &ServiceSigns::isKnown); };
    return !AwaitsService<CLxCmnRS>(&m_asker) && areKnown(m_found.local) && areKnown(m_found.remote);
}
