/*
 * Builds the flat list of what can be watched: tracking first, then local and remote services
 * under headings, with the signs below their service. Headings and notices are entries too, marked
 * as not choosable, so indexes into the result count them.
 */
#include "apps/viewers/monitor/sign_choices.h"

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
        // Absent signs and an empty list read the same; a service that is not known gets no such
        // line, by the check above.
        if (!known.signs || known.signs->empty()) choices.push_back({std::string(kIndent) + "<No Signs>", {}, false});
        for (const std::string& sign : known.signs.value_or(std::vector<std::string>()))
            choices.push_back({kIndent + sign, {known.service, sign}});
    }
}

}  // namespace

std::vector<SignChoice> SignChoices(const KnownServices& services) {
    std::vector<SignChoice> choices = {{kTrackChoice}};
    AddServices(services.local, "***** Local Services *****", "<No Local Services>", choices);
    AddServices(services.remote, "***** Remote Services *****", "<No Remote Services>", choices);
    return choices;
}

}  // namespace monitor
