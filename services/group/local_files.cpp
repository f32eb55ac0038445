/*
 * Leads names from the network to one path below the first file server, and judges paths that come
 * whole. PathInLibrary puts server, folder of the sign's kind, library and file together, and
 * EnsureLibrary makes the last two folders of such a path. Nothing is kept between calls: each
 * asks for the list of servers again.
 */
#include "services/group/local_files.h"

#include <algorithm>

#include "libs/datafile/file_names.h"
#include "libs/datafile/registry.h"
#include "libs/facades/sign_service.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/files/sql_journals.h"

namespace groupservice {

namespace {

// Only the first entry counts. If it is empty there is no server, even when others follow it.
std::optional<std::string> FirstFileServer() {
    std::vector<std::string> servers;
    if (!CLxRegistry::GetRegistryServers(servers) || servers.empty() || servers.front().empty()) return std::nullopt;
    return servers.front();
}

// Sequences, schedules, scripts, download lists, palettes, films, sounds and pictures
constexpr std::string_view kPlayed[] = {".SQX", ".SEQ", ".SDX", ".SCX", ".DLX", ".SPX",  ".AVI", ".WAV", ".BMP",
                                        ".CMP", ".DIB", ".EPS", ".GIF", ".JPG", ".JPEG", ".MAC", ".PCD", ".PCT",
                                        ".PCX", ".PNG", ".PSD", ".TGA", ".TIF", ".TIFF", ".WPG"};

}  // namespace

// Whoever opens "Week.SDX" believes what lies beside it as "Week.SDX-journal", on some disks also in capitals.
bool ArePlainNames(std::string_view library, std::string_view file) {
    return platform::IsPlainFileName(library) && platform::IsPlainFileName(file) &&
           !platform::IsSqlJournal(platform::Lower(file));
}

std::optional<std::string> PathInLibrary(CLxCmnSS& signs, const std::string& sign, std::string_view library,
                                         std::string_view file) {
    const auto server = FirstFileServer();
    SignSetup setup;
    if (!server || !ArePlainNames(library, file) || !signs.GetSignConfig(".", sign, setup)) return std::nullopt;
    // The sign's name has no part in the folder: signs of the same rows, columns, colour and pixel
    // technology share their libraries.
    const std::string folder = CLxFiles().BuildSign(setup.rows, setup.columns, setup.color, setup.pixelTech) + ".Sign";
    return platform::Join(platform::Join(platform::Join(*server, folder), std::string(library) + ".Lib"), file);
}

bool IsBelowFileServer(std::string_view path) {
    const auto server = FirstFileServer();
    if (!server) return false;
    // The folder has to end in a separator here. Otherwise "C:\Orvid\Data2\X.SQX" would pass as
    // lying below "C:\Orvid\Data".
    const std::string folder = platform::Join(*server, "");
    if (!platform::StartsWithNoCase(path, folder)) return false;
    return std::ranges::all_of(platform::SplitFields(path.substr(folder.size()), '\\'), platform::IsPlainFileName);
}

bool IsPlayedBySigns(std::string_view path) {
    const std::string_view kind = platform::ExtensionOf(path);
    return std::ranges::any_of(kPlayed,
                               [kind](std::string_view played) { return platform::EqualNoCase(kind, played); });
}

platform::Error EnsureLibrary(std::string_view path) {
    const std::string library(platform::FolderOf(path)), signs(platform::FolderOf(library));
    // The outer folder comes first, since the library lies in it. The server's own folder is not
    // made.
    for (const std::string& folder : {signs, library}) {
        if (platform::Exists(folder)) continue;
        if (const platform::Error error = platform::MakeFolder(folder)) return error;
    }
    return 0;
}

platform::Error TryToReplace(std::string_view path) {
    platform::File file;
    const platform::Error error = file.Open(path, platform::Access::ReadWrite, platform::Share::None);
    // Only a missing file in an existing folder turns into success; other errors go back as they
    // are.
    const bool isNew = error == platform::kErrorFileNotFound && platform::Exists(platform::FolderOf(path));
    return isNew ? platform::Error() : error;
}

}  // namespace groupservice
