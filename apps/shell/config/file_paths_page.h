// Where the programs and the data of the suite lie. The only page that waits for OK.
#pragma once

#include <string>

#include "apps/shell/config/config_page.h"

namespace shell {

class FilePathsPage : public ConfigPage {
public:
    enum { kPrograms = 1001, kBrowsePrograms, kData, kBrowseData };

    FilePathsPage();

    bool Leave() override;  // asks about folders that don't do
    void Accept() override;

private:
    std::string m_programs, m_data;
    std::string m_storedPrograms, m_storedData;
};

}  // namespace shell
