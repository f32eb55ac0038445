/*
 * Gathers what a person can browse: servers from removable drives and the registry, then the sign
 * folders and libraries found on one server. Folders are found by wildcard and lose their ending,
 * so a sign folder's name, such as 16x80.Mono1.I, is the sign type that Libraries() takes. Titles
 * start out as the names, and those of sign folders may gain the local signs of that type.
 */
#include "libs/commondlg/files/file_branches.h"

#include <algorithm>

#include "libs/commondlg/files/file_place.h"
#include "libs/datafile/file_names.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"

using platform::EqualNoCase;

namespace {

constexpr std::string_view kSign = ".Sign", kLibrary = ".Lib";

// An empty network means the local one; otherwise it is a phone-book entry.
void AddServers(std::vector<std::string>& servers, std::string_view network) {
    std::vector<std::string> services;
    CLxRegistry::GetRegistryServices(services, network);
    for (const std::string& service : services) {
        std::vector<std::string> found;
        CLxRegistry::GetRegistryServers(found, service, network);
        for (const std::string& folder : found) {
            std::string server = ServerName(folder);
            // A server that differs only in case from one already listed is left out, and the
            // earlier spelling stays. What the caller put in before, such as drives, counts too.
            auto isSame = [&](const std::string& other) { return EqualNoCase(server, other); };
            if (std::ranges::none_of(servers, isSame)) servers.push_back(std::move(server));
        }
    }
}

std::vector<Branch> FoldersLike(std::string_view folder, std::string_view pattern, std::string_view ending) {
    std::vector<std::string> names;
    CLxFiles::FindFiles(names, platform::Join(folder, pattern), true);
    std::vector<Branch> branches;
    for (std::string& name : names) {
        // Cuts by length, so the pattern has to end in the same characters as the ending:
        // "Default.Lib" loses 4 and leaves "Default".
        name.resize(name.size() - ending.size());
        branches.push_back({name, name});
    }
    return branches;
}

}  // namespace

std::vector<std::string> LocalServers() {
    std::vector<std::string> servers = platform::RemovableDrives();
    AddServers(servers, {});
    return servers;
}

std::vector<std::string> DialledServers(const std::vector<std::string>& phoneEntries) {
    // One list for all entries, so a server reached through two of them appears once.
    std::vector<std::string> servers;
    for (const std::string& entry : phoneEntries) AddServers(servers, entry);
    return servers;
}

bool IsPaletteType(std::string_view signType) {
    return signType.find("Palette") != signType.npos;
}

std::vector<Branch> SignFolders(std::string_view server, const SignFilter& filter) {
    std::vector<Branch> folders = FoldersLike(server, "*.*.*.Sign", kSign);
    std::erase_if(folders, [&](const Branch& folder) {
        return IsPaletteType(folder.name) != filter.palettes || (filter.signType && folder.name != *filter.signType);
    });
    // The type of a local sign begins with its size, as in 16x80, so none belongs to a palette
    // folder and the registry need not be read.
    if (filter.palettes) return folders;
    std::vector<std::string> signs;
    CLxRegistry::GetLocalSignList(signs);
    for (const std::string& sign : signs) {
        // Empty for a sign that is not configured, which matches no folder.
        const std::string type = TypeOfLocalSign(sign);
        for (Branch& folder : folders) {
            // Only the title grows, since the name is still needed for paths. Two signs of one
            // type give "16x80.Mono1.I , (A) , (B)".
            if (EqualNoCase(type, folder.name)) folder.title += " , (" + sign + ")";
        }
    }
    return folders;
}

std::vector<Branch> AllSignFolders(std::string_view server) {
    std::vector<Branch> folders = SignFolders(server, {});
    std::ranges::move(SignFolders(server, {.palettes = true}), std::back_inserter(folders));
    return folders;
}

std::string TypeOfLocalSign(std::string_view sign) {
    SignSettings settings;
    if (!CLxRegistry::GetSignConfig(sign, settings)) return {};
    return CLxFiles().BuildSign(settings.rows, settings.columns, settings.color, settings.pixelTech);
}

std::vector<Branch> Libraries(std::string_view server, std::string_view signType) {
    return FoldersLike(platform::Join(server, std::string(signType) + ".Sign"), "*.Lib", kLibrary);
}
