#include "services/group/local_files.h"

#include <algorithm>

#include "libs/datafile/file_names.h"
#include "libs/datafile/registry.h"
#include "libs/facades/sign_service.h"
#include "platform/base/text.h"
#include "platform/files/path.h"

namespace groupservice {

namespace {

std::optional<std::string> FirstFileServer() {
    std::vector<std::string> servers;
    if (!CLxRegistry::GetRegistryServers(servers) || servers.empty() || servers.front().empty()) return std::nullopt;
    return servers.front();
}

}  // namespace

bool ArePlainNames(std::string_view library, std::string_view file) {
    return platform::IsPlainFileName(library) && platform::IsPlainFileName(file);
}

std::optional<std::string> PathInLibrary(CLxCmnSS& signs, const std::string& sign, std::string_view library,
                                         std::string_view file) {
    const auto server = FirstFileServer();
    SignSetup setup;
    if (!server || !ArePlainNames(library, file) || !signs.GetSignConfig(".", sign, setup)) return std::nullopt;
    const std::string folder = CLxFiles().BuildSign(setup.rows, setup.columns, setup.color, setup.pixelTech) + ".Sign";
    return platform::Join(platform::Join(platform::Join(*server, folder), std::string(library) + ".Lib"), file);
}

bool IsBelowFileServer(std::string_view path) {
    const auto server = FirstFileServer();
    if (!server) return false;
    const std::string folder = platform::Join(*server, "");
    if (!platform::StartsWithNoCase(path, folder)) return false;
    return std::ranges::all_of(platform::SplitFields(path.substr(folder.size()), '\\'), platform::IsPlainFileName);
}

}  // namespace groupservice
