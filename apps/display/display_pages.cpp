/*
 * Reads the pages of the current group from their files and lists the names of files in the data
 * folder.
 */
#include "apps/display/display_pages.h"

#include "libs/commondlg/files/file_rows.h"
#include "libs/datafile/display_config.h"
#include "libs/datafile/display_group.h"
#include "libs/datafile/registry.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"

namespace display {

// name is declared before file, so it is already filled when file is built from it.
DisplayPage::DisplayPage(std::string pageName) : name(std::move(pageName)), file(name) {
    file.SetFastReadMode(true);
    file.ReadPageData();
}

std::optional<Pages> ReadPages() {
    const CLxFileDCConfig config;
    CLxFileDCGroup group(config.GetGroupName());
    const std::vector<std::string> names = group.ReadPageNames();
    // An unreadable group must not pass for one without pages, so both errors are checked before a
    // list is returned.
    if (config.ReadError() || group.ReadError()) return std::nullopt;
    Pages pages;
    for (const std::string& name : names)
        if (!name.empty()) pages.push_back(std::make_shared<DisplayPage>(name));
    return pages;
}

std::vector<std::string> NamesInDataFolder(const std::string& extension) {
    std::string folder;
    CLxRegistry::GetDataPath(folder);
    std::vector<std::string> names;
    const auto read = [=] { return ReadFiles(folder, extension); };
    for (FileRow& file : platform::ReadInTime(platform::Join(folder, "*"), read)) names.push_back(std::move(file.name));
    return names;
}

}  // namespace display
