// Has the video unit of a sign, if there is one, show the sign's own picture as long as this exists.
#pragma once

#include "services/sign/video_link.h"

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
