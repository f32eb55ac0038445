#include "libs/datafile/display_config.h"

#include <algorithm>

#include "libs/datafile/profile_section.h"

template <class Values>
void CLxFileDCConfig::ListCategory(Values& values, Category& category) {
    values.Text("NAME", category.name);
    values.Text("STYLE", category.style);
    values.Number("BACKGROUNDCOLOR", category.bkColor);
    values.Number("TEXTCOLOR", category.textColor);
}

CLxFileDCConfig::CLxFileDCConfig() : CLxFileDsplyCtrl(InDataFolder({"Config.dc"}), "CATEGORY") {
    ReadConfigData();
}

void CLxFileDCConfig::ReadConfigData() {
    const platform::ProfileText text = ReadText();
    m_groupName = text.Get("GROUP", "FILENAME").value_or("Default");
    m_categories.clear();
    for (int n = 0; n < kMaxCategories; ++n) {
        Category category;
        SectionReader values(text, BuildSectionName(n));
        ListCategory(values, category);
        if (!category.name.empty()) m_categories.push_back(std::move(category));
    }
}

bool CLxFileDCConfig::WriteConfigData() {
    return ChangeText([this](platform::ProfileText& text) {
        bool ok = text.Set("GROUP", "FILENAME", m_groupName);
        for (int n = 0; n < kMaxCategories; ++n) {
            const std::string section = BuildSectionName(n);
            if (Category* category = ItemAt(m_categories, n)) {
                SectionWriter values(text, section);
                ListCategory(values, *category);
                ok &= values.Ok();
            } else if (!text.GetSection(section).empty()) {
                text.SetSection(section, {});
            }
        }
        return ok;
    });
}

int CLxFileDCConfig::AddCategory(std::string_view name) {
    if (GetNumCategories() == kMaxCategories) return -1;
    m_categories.push_back({std::string(name)});
    return 1;
}

int CLxFileDCConfig::GetCategoryIndex(std::string_view name) const {
    auto found = std::ranges::find(m_categories, name, &Category::name);
    return found == m_categories.end() ? -1 : static_cast<int>(found - m_categories.begin());
}

const CLxFileDCConfig::Category& CLxFileDCConfig::GetCategory(int n) const {
    static const Category none{{}, {}};
    const Category* category = ItemAt(m_categories, n);
    return category ? *category : none;
}
