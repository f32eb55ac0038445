/*
 * Reads and writes page names by section number, going to the file with each call and keeping one
 * name in memory.
 */
#include "libs/datafile/display_group.h"

CLxFileDCGroup::CLxFileDCGroup(std::string_view groupName)
    : CLxFileDsplyCtrl(InDataFolder({std::string(groupName).append(".dcg")}), "PAGE") {}

bool CLxFileDCGroup::ReadPage(int n) {
    if (n < 0 || n >= GetNumPages()) return false;
    m_pageName = ReadText().Get(BuildSectionName(n), "NAME").value_or("");
    return true;
}

std::vector<std::string> CLxFileDCGroup::ReadPageNames() {
    const platform::ProfileText text = ReadText();
    std::vector<std::string> names;
    for (int n = 0; n < GetNumPages(); ++n) names.push_back(text.Get(BuildSectionName(n), "NAME").value_or(""));
    return names;
}

bool CLxFileDCGroup::WritePage(int n) {
    if (n < 0 || n >= GetNumPages()) return false;
    return ChangeText([&](platform::ProfileText& text) {
        const std::string section = BuildSectionName(n);
        // Emptying the section first removes all its old lines. Without a name the bare header
        // remains, as [PAGE1] for page 0.
        return text.SetSection(section, {}) && (m_pageName.empty() || text.Set(section, "NAME", m_pageName));
    });
}
