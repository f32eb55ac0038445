// The display program's own file, "Config.dc": which group of pages it shows, and the colours of its cells. Several
// consoles may change it at the same time.
//
//     [GROUP]       FILENAME=Default
//     [CATEGORY1]   NAME=Sponsors  STYLE=NORMAL  BACKGROUNDCOLOR=255  TEXTCOLOR=-1
//     …
//     [CATEGORY50]
#pragma once

#include <cstdint>
#include <vector>

#include "libs/datafile/data_profile.h"
#include "libs/datafile/item_list.h"

class CLxFileDCConfig : public CLxFileDsplyCtrl {
public:
    static constexpr int kMaxCategories = 50;
    static constexpr uint32_t kNoColor = 0xFFFFFFFF;  // the cell has the colours of any button

    CLxFileDCConfig();  // reads the file

    void ReadConfigData();

    // Only what was changed here since the file was read: all else stays as others have stored it meanwhile, and is
    // here then, too. Nothing is written when there are too many categories by now.
    [[nodiscard]] bool WriteConfigData();

    const std::string& GetGroupName() const { return m_now.groupName; }
    void SetGroupName(std::string name) { m_now.groupName = std::move(name); }

    // Categories count from 0, and each has a name of its own. Gives 1, or -1 when there are 50.
    int AddCategory(std::string_view name);
    bool DeleteCategory(int n) { return RemoveItem(m_now.categories, n); }
    int GetNumCategories() const { return static_cast<int>(m_now.categories.size()); }
    int GetCategoryIndex(std::string_view name) const;  // -1 when there is none

    // Colours are 0xBBGGRR. Without such a category there is no name, style or colour, and nothing to set.
    const std::string& GetCategoryName(int n) const { return GetCategory(n).name; }
    const std::string& GetCategoryStyle(int n) const { return GetCategory(n).style; }
    uint32_t GetCategoryBkColor(int n) const { return GetCategory(n).bkColor; }
    uint32_t GetCategoryTextColor(int n) const { return GetCategory(n).textColor; }
    bool SetCategoryName(int n, std::string_view name) { return SetInItem(m_now.categories, n, &Category::name, name); }
    bool SetCategoryStyle(int n, std::string_view style) {
        return SetInItem(m_now.categories, n, &Category::style, style);
    }
    bool SetCategoryBkColor(int n, uint32_t color) { return SetInItem(m_now.categories, n, &Category::bkColor, color); }
    bool SetCategoryTextColor(int n, uint32_t color) {
        return SetInItem(m_now.categories, n, &Category::textColor, color);
    }

private:
    struct Category {
        std::string name;
        std::string style = "NORMAL";
        uint32_t bkColor = kNoColor;
        uint32_t textColor = kNoColor;

        bool operator==(const Category&) const = default;
    };
    struct Contents {
        std::string groupName;
        std::vector<Category> categories;
    };
    template <class Values>
    static void ListCategory(Values& values, Category& category);
    static Category* Find(std::vector<Category>& categories, std::string_view name);
    const Category& GetCategory(int n) const;

    Contents Read(const platform::ProfileText& text) const;
    bool Write(Contents& contents, platform::ProfileText& text) const;
    void PutChangesInto(Contents& stored);

    Contents m_read;
    Contents m_now;
};
