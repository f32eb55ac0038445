// The unit that puts video on a sign.
#pragma once

#include <string>

#include "libs/datafile/configuration.h"
#include "platform/window/pages.h"

namespace shell {

class VideoLinkPage : public platform::Page {
public:
    enum { kName = 1001, kPort, kChangesGamma, kFirstGamma, kLastGamma = kFirstGamma + 3 };

    explicit VideoLinkPage(std::string sign);

    void Accept() override;

private:
    std::string m_sign;
    VideoLinkSettings m_settings, m_former;
};

}  // namespace shell
