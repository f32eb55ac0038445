#include "services/sign/devices/own_picture.h"

#include "services/sign/card/card_control.h"
#include "services/sign/sign.h"

namespace signservice {

namespace {

constexpr int kSwitchTime = 1000;  // milliseconds

}  // namespace

OwnPicture::OwnPicture(CSign& sign) : m_sign(sign), m_hasUnit(sign.VideoLink().IsOpen()) {
    if (!m_hasUnit) return;
    TellStep(sign, "RxV");
    CRavexLink::Value format = 0, input = 0, source = 0;
    sign.VideoLink().ReadFmtInpSrc(format, input, source);
    if (source >= 0) m_source = source;
    sign.VideoLink().SendSource(0);
    sign.Pause(kSwitchTime);
}

OwnPicture::~OwnPicture() {
    if (!m_hasUnit) return;
    TellStep(m_sign, "RxRstr");
    m_sign.VideoLink().SendSource(m_source);
}

}  // namespace signservice
