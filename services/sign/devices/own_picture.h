// Has the video unit of a sign, if there is one, show the sign's own picture as long as this exists.
#pragma once

#include "services/sign/devices/video_link.h"

namespace signservice {

class OwnPicture {
public:
    OwnPicture(SignBase& sign, CRavexLink& videoLink);
    ~OwnPicture();
    OwnPicture(const OwnPicture&) = delete;
    OwnPicture& operator=(const OwnPicture&) = delete;

private:
    SignBase& m_sign;
    CRavexLink& m_videoLink;
    const bool m_hasUnit;
};

}  // namespace signservice
