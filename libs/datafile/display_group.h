// A group of display pages: a file "<group>.dcg" that names up to ten of them.
//
//     [PAGE1]    NAME=Scores
//     …
//     [PAGE10]
#pragma once

#include <string>
#include <vector>

#include "libs/datafile/data_profile.h"

class CLxFileDCGroup : public CLxFileDsplyCtrl {
public:
    explicit CLxFileDCGroup(std::string_view groupName);

    // Pages count from 0. The object holds the name of one of them: the last that was read or set, empty for no page.
    static int GetNumPages() { return 10; }
    bool ReadPage(int n);
    std::vector<std::string> ReadPageNames();  // of all of them at once, for folders that take their time
    [[nodiscard]] bool WritePage(int n);       // makes the file when it is missing
    bool IsPageValid() const { return !m_pageName.empty(); }
    const std::string& GetPageName() const { return m_pageName; }
    void SetPageName(std::string name) { m_pageName = std::move(name); }
    void ClearPage() { m_pageName.clear(); }

private:
    std::string m_pageName;
};
