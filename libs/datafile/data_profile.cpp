#include "libs/datafile/data_profile.h"

#include <algorithm>

#include "libs/datafile/registry.h"
#include "platform/files/path.h"

std::string CLxFileDsplyCtrl::InDataFolder(std::initializer_list<std::string_view> names) {
    std::string path;
    CLxRegistry::GetDataPath(path);
    if (path.empty() || !std::ranges::all_of(names, platform::IsPlainFileName)) return {};
    for (std::string_view name : names) path = platform::Join(path, name);
    return path;
}

platform::ProfileText CLxFileDsplyCtrl::ReadText() const {
    return platform::ReadProfile(m_path);
}

bool CLxFileDsplyCtrl::ChangeText(const std::function<bool(platform::ProfileText&)>& change) {
    return platform::ChangeProfile(m_path, change) == 0;
}
