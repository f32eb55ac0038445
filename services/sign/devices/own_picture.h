// Has the video unit of a sign, if there is one, show the sign's own picture as long as this exists.
#pragma once

#include "services/sign/devices/video_link.h"

namespace signservice {

class OwnPicture {
public:
    explicit OwnPicture(CSign& sign);
    ~OwnPicture();
    OwnPicture(const OwnPicture&) = delete;
    OwnPicture& operator=(const OwnPicture&) = delete;

private:
    CSign& m_sign;
    const bool m_hasUnit;
    CRavexLink::Value m_source = 3;  // that it showed
};

}  // namespace signservice
