// Which mirrors begin with the person's session, and whether their file lies on the desktop.
#pragma once

#include <string>

#include "apps/shell/config/config_page.h"

namespace shell {

class MirrorsPage : public ConfigPage {
public:
    enum { kFile = 1001, kBrowse, kAtStart, kOnDesktop };

    MirrorsPage();

    void Enter() override;
    bool Leave() override;  // makes the shortcuts, or takes them away

private:
    std::string m_file;
    bool m_isAtStart = false;
    bool m_isOnDesktop = false;
};

}  // namespace shell
