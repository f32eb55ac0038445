/*
 * Supplies the levels of a tree that leads from a sign service by way of a sign and a file server
 * to the libraries. Each level is a function that gets the keys above the opened row: the service
 * first, then the sign, then the server. What this computer knows itself is read aside, the rest
 * is asked of the service, and a failed request shows an empty list.
 */
#include "libs/commondlg/sign_branches.h"

#include "libs/asking/ask_service.h"
#include "libs/commondlg/file_branches.h"
#include "libs/commondlg/known_services.h"
#include "libs/datafile/file_names.h"
#include "libs/datafile/registry.h"

namespace {

// With its type in parentheses where that is known, "16x80.Mono1.L".
Branch SignBranch(const std::string& name, const std::string& type) {
    return {name, type.empty() ? name : name + "   (" + type + ")"};
}

std::vector<Branch> LocalSigns() {
    std::vector<std::string> names;
    CLxRegistry::GetLocalSignList(names);
    std::vector<Branch> signs;
    for (const std::string& name : names) signs.push_back(SignBranch(name, TypeOfLocalSign(name)));
    return signs;
}

// On failure the type is left as it was.
bool GetSignType(CLxCmnSS& service, const std::string& sign, std::string& type) {
    SignSetup setup;
    if (!service.GetSignConfig(sign, setup)) return false;
    type = CLxFiles().BuildSign(setup.rows, setup.columns, setup.color, setup.pixelTech);
    return true;
}

bool GetSigns(CLxCmnSS& service, std::vector<Branch>& signs) {
    std::vector<std::string> names;
    if (!service.GetSignList(names)) return false;
    for (const std::string& name : names) {
        // Made anew for each sign, so that one whose setup cannot be had is listed by its bare
        // name and not with the type of the sign before it.
        std::string type;
        GetSignType(service, name, type);
        signs.push_back(SignBranch(name, type));
    }
    return true;
}

}  // namespace

std::string GetService(std::string_view key) {
    // Without a line feed, find() gives npos and substr() takes the whole key.
    return std::string(key.substr(0, key.find('\n')));
}

std::string GetPhoneEntry(std::string_view key) {
    const size_t end = key.find('\n');
    // npos + 1 would wrap to 0 and return the service's name as the phone-book entry, so this case
    // is handled first.
    return end == key.npos ? "" : std::string(key.substr(end + 1));
}

std::vector<Branch> SignServices(SignSource source, const std::string& phoneEntry) {
    std::vector<Branch> services;
    for (const std::string& name : ConfiguredServices(phoneEntry)) {
        if (source == SignSource::Settings && name != "Local") continue;
        // The key must hold both parts for the levels below, while the title is for reading: key
        // "North\nStadium", title "(Stadium)   North".
        services.push_back(phoneEntry.empty() ? Branch{name, name}
                                              : Branch{name + '\n' + phoneEntry, "(" + phoneEntry + ")   " + name});
    }
    return services;
}

ReadBranches SignsOfService(SignSource source) {
    if (source == SignSource::Settings) return Aside([](const TreeWay&) { return LocalSigns(); });
    return [](QObject* tree, const TreeWay& above, ShowBranches show) {
        // The failure is not told here, but show is still called, with no branches, so that the
        // tree gets an answer either way.
        AskService(tree, above[0], GetSigns, show, [show](const std::string&) { show({}); });
    };
}

ReadBranches ServersOfSign() {
    return Aside([](const TreeWay& above) {
        std::vector<std::string> names;
        // Takes the service's key apart again into its name and phone-book entry.
        CLxRegistry::GetRegistryServers(names, GetService(above[0]), GetPhoneEntry(above[0]));
        std::vector<Branch> servers;
        for (const std::string& name : names) servers.push_back({name, name});
        return servers;
    });
}

ReadBranches LibrariesOfSign(SignSource source) {
    if (source == SignSource::Settings)
        return Aside([](const TreeWay& above) { return Libraries(above[2], TypeOfLocalSign(above[1])); });
    // Takes two steps, since the libraries depend on the sign's type and only the service knows
    // that.
    return [](QObject* tree, const TreeWay& above, ShowBranches show) {
        AskService(
            tree, above[0],
            [sign = above[1]](CLxCmnSS& service, std::string& type) { return GetSignType(service, sign, type); },
            [=](const std::string& type) {
                // Aside() only makes the reading function; it is called at once with the same
                // tree, keys and receiver as the outer one.
                Aside([type](const TreeWay& way) { return Libraries(way[2], type); })(tree, above, show);
            },
            [show](const std::string&) { show({}); });
    };
}
