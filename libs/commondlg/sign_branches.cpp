#include "libs/commondlg/sign_branches.h"

#include <algorithm>

#include "libs/commondlg/file_branches.h"
#include "libs/datafile/file_names.h"
#include "libs/datafile/registry.h"
#include "libs/facades/remote_service.h"
#include "libs/facades/sign_service.h"
#include "platform/base/text.h"

using platform::EqualNoCase;

namespace {

std::vector<Branch> ServicesOf(SignSource source, const std::string& entry) {
    std::vector<std::string> names;
    CLxRegistry::GetRegistryServices(names, entry);
    std::vector<Branch> services;
    for (std::string& name : names) {
        if (name.empty() || name == "." || EqualNoCase(name, "Local")) name = "Local";
        if (source == SignSource::Settings && name != "Local") continue;
        Branch service = entry.empty() ? Branch{name, name} : Branch{name + '\n' + entry, "(" + entry + ")   " + name};
        if (std::ranges::find(services, service) == services.end()) services.push_back(std::move(service));
    }
    return services;
}

// "16x80.Mono1.L", as the sign's folder is called; empty when nobody knows.
std::string TypeOf(SignSource source, CLxCmnSS& services, std::string_view service, const std::string& sign) {
    if (source == SignSource::Settings) return TypeOfLocalSign(sign);
    SignSetup setup;
    if (!services.GetSignConfig(service, sign, setup)) return {};
    return CLxFiles().BuildSign(setup.rows, setup.columns, setup.color, setup.pixelTech);
}

}  // namespace

std::string GetService(std::string_view key) {
    return std::string(key.substr(0, key.find('\n')));
}

std::string GetPhoneEntry(std::string_view key) {
    const size_t end = key.find('\n');
    return end == key.npos ? "" : std::string(key.substr(end + 1));
}

std::vector<Branch> SignServices(SignSource source) {
    return ServicesOf(source, {});
}

std::vector<Branch> DialledSignServices(SignSource source) {
    std::vector<std::string> entries;
    CLxCmnRS().GetConnectedPhoneEntries(entries);
    std::vector<Branch> services;
    for (const std::string& entry : entries) std::ranges::move(ServicesOf(source, entry), std::back_inserter(services));
    return services;
}

std::vector<Branch> SignsOf(SignSource source, const std::string& service) {
    CLxCmnSS services;
    std::vector<std::string> names;
    source == SignSource::Services ? services.GetSignList(service, names) : CLxRegistry::GetLocalSignList(names);
    std::vector<Branch> signs;
    for (const std::string& name : names) {
        const std::string type = TypeOf(source, services, service, name);
        signs.push_back({name, type.empty() ? name : name + "   (" + type + ")"});
    }
    return signs;
}

std::vector<Branch> FileServersOf(const std::string& service) {
    std::vector<std::string> names;
    CLxRegistry::GetRegistryServers(names, GetService(service), GetPhoneEntry(service));
    std::vector<Branch> servers;
    for (const std::string& name : names) servers.push_back({name, name});
    return servers;
}

std::vector<Branch> LibrariesOf(SignSource source, const std::string& service, const std::string& sign,
                                std::string_view server) {
    CLxCmnSS services;
    const std::string type = TypeOf(source, services, service, sign);
    return type.empty() ? std::vector<Branch>() : Libraries(server, type);
}
