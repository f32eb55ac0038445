// The languages in which signs show dates, and their names for months and days.
#pragma once

#include "apps/shell/config/config_page.h"

namespace shell {

class LanguagesPage : public ConfigListPage {
public:
    enum { kLanguages = 1001, kAdd, kEdit, kDelete };
    enum { kSystemLanguages = 1001 };                       // of the dialog for a new one
    enum { kFirstName = 1001, kFirstAbbreviation = 1021 };  // of the pages for its names

    LanguagesPage();

private:
    void AddLanguage();
    void EditLanguage();
    void DeleteLanguage();
    void ShowLanguages();

    platform::List<std::string>* m_list;
};

}  // namespace shell
