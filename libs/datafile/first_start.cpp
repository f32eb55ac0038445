/*
 * Gives a computer without recorded locations a default program folder and data folder, records
 * both, and then sees that a list of servers exists. A location that the registry already holds is
 * neither created nor replaced, so later starts leave it as it is.
 */
#include "libs/datafile/first_start.h"

#include <string>
#include <vector>

#include "libs/datafile/registry.h"
#include "platform/files/file.h"
#include "platform/files/path.h"

namespace {

bool Make(std::string_view folder) {
    return platform::Exists(folder) || platform::MakeFolder(folder) == 0;
}

}  // namespace

bool MakeSuiteFolders() {
    std::string programs, data;
    const bool hasPrograms = CLxRegistry::GetExePath(programs), hasData = CLxRegistry::GetDataPath(data);
    if (!hasPrograms) programs = "C:\\Orvid";
    if (!hasData) data = "C:\\Orvid\\Data";
    if (!hasPrograms && !Make(programs)) return false;
    // The parent comes first: the default needs C:\Orvid before C:\Orvid\Data, even when the
    // programs already have a place elsewhere and nothing was made above.
    if (!hasData && !(Make(platform::FolderOf(data)) && Make(data))) return false;
    if (!(hasPrograms && hasData) && !CLxRegistry::SetFileLocations(programs, data)) return false;

    std::vector<std::string> servers;
    return CLxRegistry::GetRegistryServers(servers) || CLxRegistry::SetRegistryServers(data + "\n");
}
