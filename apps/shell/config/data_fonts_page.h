// The sixteen fonts from which data fields of sequences choose theirs.
#pragma once

#include <array>

#include "apps/shell/config/config_page.h"
#include "platform/picture/font_record.h"

namespace shell {

struct FontRow {
    int number;
    platform::FontRecord font;  // without a face when there is none
};

class DataFontsPage : public ConfigListPage {
public:
    enum { kFonts = 1001, kEdit, kClear };

    DataFontsPage();

private:
    void ShowFonts();
    void EditFont(const std::function<bool(platform::FontRecord&)>& edit);  // the selected one

    platform::List<FontRow>* m_list;
};

}  // namespace shell
