// What the files of sections and keys in the data folder have in common: display pages, interfaces, input templates.
#pragma once

#include <functional>
#include <initializer_list>
#include <set>
#include <string>
#include <string_view>

#include "platform/store/profile_file.h"

class CLxFileDsplyCtrl {
public:
    platform::Error ReadError() const { return m_readError; }  // why it could not be read last

protected:
    explicit CLxFileDsplyCtrl(std::string path, std::string_view sectionBase = {})
        : m_path(std::move(path)), m_sectionBase(sectionBase) {}

    // Names of pages and the like come from people and from other files. Where one would lead out of its folder the
    // path is empty: such a file reads as if it were missing and refuses to be written.
    static std::string InDataFolder(std::initializer_list<std::string_view> names);

    // Numbered sections count from 1: cell 0 lies in "CELL1".
    std::string BuildSectionName(int n) const { return m_sectionBase + std::to_string(n + 1); }
    std::set<int> NumberedSections(const platform::ProfileText& text) const;  // those that are there, from 0

    // While the file cannot be read it seems to be empty, and refuses to be written: what it holds would be lost.
    platform::ProfileText ReadText();
    [[nodiscard]] bool ChangeText(const std::function<bool(platform::ProfileText&)>& change);  // in one step

    std::string m_path;

private:
    std::string m_sectionBase;
    platform::Error m_readError = 0;
};
