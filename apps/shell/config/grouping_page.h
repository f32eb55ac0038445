// How the group services of several computers find each other.
#pragma once

#include "apps/shell/config/config_page.h"
#include "libs/datafile/configuration.h"

namespace shell {

class GroupingPage : public ConfigPage {
public:
    enum { kControlPort = 1001, kMulticastAddress, kEditGroups, kService, kFileDownload };

    GroupingPage();

    void Enter() override;
    bool Leave() override;  // stores what has changed

private:
    GroupingSettings m_settings, m_stored;
};

}  // namespace shell
