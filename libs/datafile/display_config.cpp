/*
 * Reads the categories and the group name, and stores changes without undoing those of others. Two
 * copies are kept: m_read is the state last read or stored, m_now carries the edits. Storing reads
 * the file anew within ChangeText, lays the differences between the two copies over it and writes
 * the outcome, which then becomes both copies.
 */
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

CLxFileDCConfig::Contents CLxFileDCConfig::Read(const platform::ProfileText& text) const {
    Contents contents{text.Get("GROUP", "FILENAME").value_or("Default"), {}};
    for (int n = 0; n < kMaxCategories; ++n) {
        Category category;
        SectionReader values(text, BuildSectionName(n));
        ListCategory(values, category);
        // Sections without a name, and later ones with a name already taken, are skipped. So an
        // index is a place in the list, not a section number: with only CATEGORY1 and CATEGORY3
        // named, they get 0 and 1.
        if (!category.name.empty() && !Find(contents.categories, category.name))
            contents.categories.push_back(std::move(category));
    }
    return contents;
}

bool CLxFileDCConfig::Write(Contents& contents, platform::ProfileText& text) const {
    bool ok = text.Set("GROUP", "FILENAME", contents.groupName);
    for (int n = 0; n < kMaxCategories; ++n) {
        const std::string section = BuildSectionName(n);
        if (Category* category = ItemAt(contents.categories, n)) {
            SectionWriter values(text, section);
            ListCategory(values, *category);
            ok &= values.Ok();
        } else if (!text.GetSection(section).empty()) {
            text.SetSection(section, {});
        }
    }
    return ok;
}

void CLxFileDCConfig::ReadConfigData() {
    m_now = m_read = Read(ReadText());
}

void CLxFileDCConfig::PutChangesInto(Contents& stored) {
    if (m_now.groupName != m_read.groupName) stored.groupName = m_now.groupName;
    // Deleted here means read before and missing now. What others have added was never in m_read,
    // so it stays. A renamed category goes under its old name and comes in below as a new one.
    std::erase_if(stored.categories, [this](const Category& category) {
        return Find(m_read.categories, category.name) && !Find(m_now.categories, category.name);
    });
    for (const Category& category : m_now.categories) {
        const Category* read = Find(m_read.categories, category.name);
        if (read && *read == category) continue;
        // A new category is measured against the presets: if others have stored one of that name
        // as BOLD, an untouched NORMAL here leaves it BOLD.
        const Category former = read ? *read : Category{category.name};
        Category* target = Find(stored.categories, category.name);
        if (!target) target = &stored.categories.emplace_back(former);
        if (category.style != former.style) target->style = category.style;
        if (category.bkColor != former.bkColor) target->bkColor = category.bkColor;
        if (category.textColor != former.textColor) target->textColor = category.textColor;
    }
}

bool CLxFileDCConfig::WriteConfigData() {
    Contents stored;
    const bool isWritten = ChangeText([&](platform::ProfileText& text) {
        stored = Read(text);
        PutChangesInto(stored);
        return stored.categories.size() <= kMaxCategories && Write(stored, text);
    });
    // After a failure both copies stay as they are, so the edits are kept for another try.
    if (isWritten) m_now = m_read = stored;
    return isWritten;
}

int CLxFileDCConfig::AddCategory(std::string_view name) {
    if (GetNumCategories() == kMaxCategories) return -1;
    m_now.categories.push_back({std::string(name)});
    return 1;
}

CLxFileDCConfig::Category* CLxFileDCConfig::Find(std::vector<Category>& categories, std::string_view name) {
    const auto found = std::ranges::find(categories, name, &Category::name);
    return found == categories.end() ? nullptr : &*found;
}

int CLxFileDCConfig::GetCategoryIndex(std::string_view name) const {
    auto found = std::ranges::find(m_now.categories, name, &Category::name);
    return found == m_now.categories.end() ? -1 : static_cast<int>(found - m_now.categories.begin());
}

const CLxFileDCConfig::Category& CLxFileDCConfig::GetCategory(int n) const {
    // The style is empty here, not NORMAL. The object is static because a reference to it is
    // returned.
    static const Category none{{}, {}};
    const Category* category = ItemAt(m_now.categories, n);
    return category ? *category : none;
}
