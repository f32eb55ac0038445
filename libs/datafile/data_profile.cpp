#include "libs/datafile/data_profile.h"

#include <algorithm>
#include <utility>

#include "libs/datafile/registry.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"

std::string CLxFileDsplyCtrl::InDataFolder(std::initializer_list<std::string_view> names) {
    std::string path;
    CLxRegistry::GetDataPath(path);
    if (path.empty() || !std::ranges::all_of(names, platform::IsPlainFileName)) return {};
    for (std::string_view name : names) path = platform::Join(path, name);
    return path;
}

std::set<int> CLxFileDsplyCtrl::NumberedSections(const platform::ProfileText& text) const {
    std::set<int> numbers;
    for (const std::string& name : text.SectionNames()) {
        const int n = platform::LeadingInt(name.substr(std::min(m_sectionBase.size(), name.size()))) - 1;
        if (n >= 0 && platform::EqualNoCase(name, BuildSectionName(n))) numbers.insert(n);
    }
    return numbers;
}

platform::ProfileText CLxFileDsplyCtrl::ReadText() {
    struct Reading {
        platform::ProfileText text;
        platform::Error error = platform::kErrorNoAnswer;
    };
    Reading reading = platform::ReadInTime(m_path, [path = m_path] {
        Reading read;
        read.error = platform::ReadProfile(path, read.text);
        return read;
    });
    m_readError = reading.error;
    return std::move(reading.text);
}

bool CLxFileDsplyCtrl::ChangeText(const std::function<bool(platform::ProfileText&)>& change) {
    return m_readError == 0 && platform::ChangeProfile(m_path, change) == 0;
}
